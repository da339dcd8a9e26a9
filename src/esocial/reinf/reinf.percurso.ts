/*
 * Drives the browser as the finance user through one month, from seeded eSocial totals to the
 * closing and the expected guide. The order matters: the closing only goes through after the
 * events were sent and accepted.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'

percurso.use({ agora: '2026-11-30 18:00' })

const TOMADORES = 11

percurso('o Financeiro prepara, envia, consulta e fecha o mês, e vê a guia esperada', async ({ abrir, servidor }) => {
  const totalDoEsocial = (codigo: string, ambiente: string, valores: object, id = `${SERVICOS}_falso_202610`) =>
    servidor.meios.banco.gravar(`${RAIZ}/esocial_totalizadores/${codigo}_${id}`, {
      codigo,
      ambiente,
      valores,
      empresaId: SERVICOS,
      competencia: '2026-10',
    })
  // This total belongs to another environment and has its own id. If it were picked up, the guide
  // checked further down would be far above 150,00.
  await totalDoEsocial('S-5011', 'restrita', { totalCr: 900_000_000 }, 'de-outro-ambiente')
  await totalDoEsocial('S-5011', 'falso', { totalCr: 120_000, salarioFamilia: 20_000 })
  await totalDoEsocial('S-5012', 'falso', { irrf: 15_000 })

  const tela = await abrir('financeiro', '/app/reinf')
  const conferencia = tela.getByRole('region', { name: 'Conferência do INSS retido' })
  // Takes the last match because a name or text can be on screen more than once, and waits for the
  // answer so the next step doesn't start early.
  async function tocar(name: string, resposta: string | RegExp) {
    await tela.getByRole('button', { name, exact: true }).last().click()
    await tela.getByText(resposta).last().waitFor()
  }
  await expect(conferencia.getByText('Não enviado')).toHaveCount(TOMADORES)
  await expect(tela.getByRole('region', { name: 'Faturas que ainda não podem ir' })).toContainText(
    'não tem nota fiscal',
  )

  await tocar('Perfil da EFD-Reinf', 'Vale: 99')
  await tela.getByLabel('Nome do contato').fill('Marta Nunes')
  await tocar('Salvar', 'Perfil da EFD-Reinf salvo.')
  // One R-2020 for each of the 11 service takers plus the company's R-1000 makes 12.
  await tocar('Preparar o mês', `${TOMADORES + 1} evento(s) na fila: R-1000, R-2020 (`)
  await tocar('Enviar', `${TOMADORES + 1} evento(s) enviados à Receita`)
  await tocar('Consultar', `Consulta feita: ${TOMADORES} aceito(s), 0 recusado(s).`)
  await expect(conferencia.getByText('Confere', { exact: true })).toHaveCount(TOMADORES)

  // The first press only shows what is pending; the second one confirms the closing.
  await tocar('Fechar o mês', '1 fatura(s) com pendência')
  await tocar('Fechar o mês', 'Feito.')
  await tocar('Consultar', 'Consulta feita: 1 aceito(s)')
  await expect(conferencia.getByText('Bate com o fechamento da Receita (R-9011).')).toHaveCount(TOMADORES)
  await expect(tela.getByText('Crédito do INSS retido (confirmado)')).toBeVisible()
  // 120_000 less 20_000 of family allowance leaves 100_000, which the withheld credit covers in
  // full. Only the 15_000 centavos of IRRF remain, shown as 150,00.
  await expect(tela.getByText('Valor esperado da guia').locator('..')).toContainText('150,00')

  await tela.getByRole('link', { name: 'Abrir a fatura' }).first().click()
  await tela.getByRole('button', { name: 'Mais', exact: true }).click()
  await tela.getByRole('menuitem', { name: 'Nota emitida fora do sistema' }).click()
  await expect(tela.getByRole('dialog', { name: 'Nota emitida fora do sistema' })).toBeVisible()
})
