/*
 * Walks through the window for records without a company in a browser, with one expense in a
 * closed month among three records. It shows that the refusal reaches the user and that the other
 * two records are still saved.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('informa-se a empresa do que estava sem ela, menos no mês fechado', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const conta = { status: 'Pendente', valorCentavos: 12_300, dataVencimento: '2026-12-10' }
  const soltos = {
    'despesas/solta': { ...conta, descricao: 'Solta de agora', dataCompetencia: '2026-11-01' },
    'despesas/antiga': { ...conta, descricao: 'Solta antiga', dataCompetencia: '2026-07-01' },
    'faturas/solta': { ...conta, status: 'Emitida', descricao: 'Solta avulsa', competencia: '2026-11' },
  }
  for (const [caminho, dados] of Object.entries(soltos)) await banco.gravar(`${RAIZ}/${caminho}`, dados)
  const pagina = await abrir('financeiro', '/app/painel-financeiro')
  // The window starts from the company selected in the session, so choosing it here spares a
  // choice inside the dialog.
  await pagina.getByRole('button', { name: 'Empresa: Todas' }).click()
  await pagina.getByRole('menuitemradio', { name: /Vigilância/ }).click()
  await pagina.getByRole('button', { name: 'Ver e informar' }).click()
  for (const caixa of ['Solta de agora', 'Solta antiga', 'Solta avulsa'])
    await pagina.getByRole('dialog').getByText(caixa).click()
  await pagina.getByRole('button', { name: 'Informar a empresa' }).click()

  // The July expense is the refused one, so the count is 2 of 3.
  await expect(pagina.getByRole('dialog').getByRole('alert')).toContainText(/2 de 3 gravados.*FECHADA/)
  // Read back from the database in the order of `soltos`, so the `undefined` in the middle is the
  // July expense.
  const lidos = await Promise.all(Object.keys(soltos).map(um => banco.ler<{ empresaId?: string }>(`${RAIZ}/${um}`)))
  expect(lidos.map(lido => lido?.empresaId)).toEqual([VIGILANCIA, undefined, VIGILANCIA])
})
