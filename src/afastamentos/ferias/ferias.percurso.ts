/*
 * Browser walk through the vacation screen as HR: launch one vacation that needs a release,
 * program two in a batch, then cancel the first. The steps share one database and build on each
 * other, so their order matters. The schedule board is read after the launch and after the
 * cancellation to see the days leave and return.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { letrasNoQuadro } from '@/escalas/relatorios/paraPercursos'
import type { Lotacao } from '@/escalas/tipos'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('o RH lança férias numa sexta, programa um lote e cancela uma', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const [lotacao] = await banco.buscar<Lotacao>(`${RAIZ}/escalas`, { filtros: [['status', '==', 'Ativo']], limite: 1 })
  const { id, postoId, postoNome = '' } = lotacao!
  // Admitted on 2025-02-10, the three completed a work year in February 2026 and are near the
  // limit for taking it.
  for (const [i, nome] of ['Zélia', 'Zuleica', 'Zulmira'].entries()) {
    const ficha = {
      nome: `${nome} Prado`,
      status: 'Ativo',
      vinculo: 'CLT - Prazo Indeterminado',
      admissao: '2025-02-10',
    }
    await banco.gravar(`${RAIZ}/funcionarios/nova-${i}`, ficha)
  }
  // Only Zélia gets a schedule here, since hers is the one read on the board.
  await banco.gravar(`${RAIZ}/escalas/${id}-zelia`, {
    postoId,
    postoNome,
    status: 'Ativo',
    tipoJornada: '5x2',
    funcionarioId: 'nova-0',
    funcionarioNome: 'Zélia Prado',
  })
  // Marked as on vacation with no vacation record, which puts her in the list without a launched
  // period.
  await banco.gravar(`${RAIZ}/funcionarios/iara`, {
    nome: 'Iara Souto',
    status: 'Férias',
    vinculo: 'CLT - Prazo Indeterminado',
    admissao: '2026-03-02',
  })
  const rh = await abrir('rh', '/app/ferias')
  const janela = rh.getByRole('dialog').last()
  const linhas = (lista: RegExp) => rh.getByRole('region', { name: lista }).getByRole('listitem')
  const perto = linhas(/Perto do limite/)
  const programadas = linhas(/Saem nos próximos/)
  // 2027-01-11 is a Monday, a working day in a 5x2 schedule and inside the vacation launched
  // below.
  const naEscala = async () => (await letrasNoQuadro(rh, postoNome, 'Zélia', ['2027-01-11']))[0]
  await expect(linhas(/sem período lançado/)).toHaveCount(1)
  await rh.getByPlaceholder('Buscar pelo nome…').fill('z prado')

  await perto.filter({ hasText: 'Zélia' }).getByRole('button', { name: 'Lançar' }).click()
  // A Friday, two days before the weekly rest on Sunday, so the form asks for a reason before it
  // accepts the date.
  await janela.getByRole('textbox', { name: 'Primeiro dia' }).fill('08/01/2027')
  await janela.getByRole('button', { name: 'Lançar férias' }).click()
  await expect(janela).toContainText('10/01/2027 é domingo')
  await janela.getByRole('button', { name: 'Liberar com motivo' }).click()
  await janela.getByLabel('Motivo').fill('Pedido dela, por escrito')
  await janela.getByRole('button', { name: 'Liberar este dia' }).click()
  await janela.getByRole('button', { name: 'Lançar férias' }).click()
  await expect(programadas.filter({ hasText: 'Zélia' })).toContainText('08/01/2027 a 06/02/2027')
  await expect(rh.getByText('Férias lançadas. Pague até 06/01/2027')).toBeVisible()
  // Os dias saem da escala um instante depois.
  await expect.poll(naEscala).toBe('Fr')

  for (const nome of ['Zuleica', 'Zulmira']) await rh.getByLabel(`Marcar ${nome} Prado para o lote`).check()
  await rh.getByRole('button', { name: 'Programar em lote (2)' }).click()
  await janela.getByRole('button', { name: 'Lançar para 2 pessoas' }).click()
  await expect(programadas.filter({ hasText: 'Zu' })).toHaveCount(2)

  await programadas.filter({ hasText: 'Zélia' }).getByRole('button', { name: 'Cancelar' }).click()
  await rh.getByRole('button', { name: 'Cancelar as férias' }).click()
  await expect(rh.getByText('Férias canceladas.')).toBeVisible()
  // A list with one pattern also demands exactly one row: Zélia is back, and the two from the
  // batch are gone.
  await expect(perto.filter({ hasText: /Zélia|Zul/ })).toHaveText([/Zélia/])
  await expect.poll(naEscala).toBe('T')
})
