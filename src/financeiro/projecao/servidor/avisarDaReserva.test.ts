/*
 * Checks the reserve notice from end to end against a test server and a test mail server: who may
 * save its settings, when the letter goes out and what numbers it carries. The tests share one
 * database and one list of letters, and they depend on running in order: the second relies on the
 * alert saved by the first. Dates are passed to the routine, so each expected day and amount can
 * be worked out by hand from the records stored here.
 */
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import type { AjustesDoCaixa } from '../ajustesDoCaixa'

const smtp = await abrirSmtpDeTeste()
/**
 * The mail server has to be open first, because its variables configure this one. Closing goes the
 * other way round: pages, server, mail.
 */
const servidor = await abrirServidorDeTeste({ variaveis: smtp.variaveis })
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
// This person gets the Financeiro role as an extra but is limited to company e1, which separates
// having the role from seeing the whole group.
await guardar(`usuarios/${servidor.uids.Operacional}`, {
  permissoes: { papeisExtras: ['Financeiro'], empresasPermitidas: ['e1'] },
})
const paginas = {
  inteiro: await abrirPagina(servidor, 'Financeiro'),
  limitado: await abrirPagina(servidor, 'Operacional'),
  rh: await abrirPagina(servidor, 'RH'),
}
afterAll(async () => {
  await Promise.all(Object.values(paginas).map(pagina => pagina.fechar()))
  await servidor.fechar()
  await smtp.fechar()
})

/**
 * Amounts are in centavos: the reserve is R$ 500,00.
 */
const alertaCaixa = { ativo: true, emails: ['caixa@exemplo.com.br'], saldoMinimoCentavos: 500_00, carenciaDeDias: 3 }

// The only accepted case is the unrestricted person saving a well-formed alert. The refusals vary
// one thing at a time: a last-notice day sent along, e-mails as a string instead of a list,
// another document id, a person limited to one company, and a person from RH.
test.each([
  ['inteiro', 'caixa', { alertaCaixa }, true],
  ['inteiro', 'caixa', { alertaCaixa, ultimoAvisoEm: '2099-01-01' }, false],
  ['inteiro', 'caixa', { alertaCaixa: { ...alertaCaixa, emails: 'um' } }, false],
  ['inteiro', 'limites', {}, false],
  ['limitado', 'caixa', { alertaCaixa }, false],
  ['rh', 'caixa', { alertaCaixa }, false],
] as const)('quem ajusta o aviso: %s em %s, caso %#', async (quem, id, dados, passa) => {
  const gravacao = gravarDocumento(documentoPorCaminho(paginas[quem].banco, `orgs/alfa/financeiro_config/${id}`), dados)
  expect(
    await gravacao.then(
      () => true,
      () => false,
    ),
  ).toBe(passa)
})

test('avisa quando a conta entra nos 30 dias, só carimba o que saiu, e respeita a carência', async () => {
  await guardar('financeiro_config/caixa', { alertaCaixa })
  await guardar('contas_financeiras/c', { apelido: 'Banco', saldo: { valorCentavos: 1_000_00, em: '2026-02-01' } })
  const pagamento = { dataPagamento: '2026-02-10', valorPagoCentavos: 200_00, contaBancariaId: 'c' }
  await guardar('despesas/paga', { status: 'Pago', valorCentavos: 200_00, dataCompetencia: '2025-01-01', ...pagamento })
  // The account had R$ 1.000,00 and paid R$ 200,00 on 10 February, leaving R$ 800,00. This expense
  // brings it down to R$ 400,00 on 1 April, under the reserve.
  await guardar('despesas/aberta', { status: 'Pendente', valorCentavos: 400_00, dataVencimento: '2026-04-01' })
  await guardar('empresas/e1', { nome: 'Alfa' })
  // This payroll is already overdue, so the letter must mention it without taking its R$ 13.000,00
  // from the lowest balance.
  const salarios = { origem: ORIGEM_DA_PONTE, status: 'Pendente', categoriaId: 'cus-salario', empresaId: 'e1' }
  const deJaneiro = { dataCompetencia: '2026-01-01', dataVencimento: '2026-02-05' }
  await guardar('despesas/folha', { ...salarios, ...deJaneiro, valorCentavos: 13_000_00 })
  // Gives the total of letters so far and the stored day, so each step shows both effects. The
  // error is swallowed because the run with mail refused is meant to fail.
  async function rodar(dia: string) {
    await servidor.rotinas.rodar('avisarDaReserva', 'alfa', new Date(`2026-03-${dia}T10:00:00Z`)).catch(() => {})
    return [
      smtp.cartas.length,
      (await servidor.banco.ler<AjustesDoCaixa>('orgs/alfa/financeiro_config/caixa'))?.ultimoAvisoEm,
    ]
  }
  // Thirty days from 1 March end on 31 March, one day short of the expense. From 2 March they
  // reach 1 April, but the refused mail must leave no stamp.
  expect(await rodar('01')).toEqual([0, undefined])
  smtp.modo = 'recusa'
  expect(await rodar('02')).toEqual([0, undefined])
  smtp.modo = 'aceita'
  expect(await rodar('03')).toEqual([1, '2026-03-03'])
  expect(smtp.cartas[0]!.texto).toContain('Menor saldo: R$ 400,00, em 01/04/2026')
  expect(smtp.cartas[0]!.texto).toContain('Folha de 01/2026 (Alfa): R$ 13.000,00 venceram em 05/02/2026')
  // Two days after the stamp nothing goes out and the stamp stays; on the third day a second
  // letter leaves.
  expect(await rodar('05')).toEqual([1, '2026-03-03'])
  expect(await rodar('06')).toEqual([2, '2026-03-06'])

  // O papel que a Central escolheu não leva o caixa de todas as empresas a quem só cuida de uma.
  const destinatarios = { 'financeiro.reserva-de-caixa': { papeis: ['Financeiro', 'Operacional'], emails: [] } }
  await guardar('config_privada/comunicacao', { avisos: destinatarios })
  expect(await rodar('09')).toEqual([3, '2026-03-09'])
  expect(smtp.cartas[2]!.para).toEqual([servidor.emailDe('Financeiro')])
})

test('o que já devia ter entrado não paga a folha: conta-se só com o que alguém prometeu a tempo', async () => {
  const { banco } = servidor
  // Clears the expenses of the previous test, whose amounts would otherwise enter the sums below.
  for (const { id } of await banco.buscar('orgs/alfa/despesas')) await banco.apagar(`orgs/alfa/despesas/${id}`)
  await guardar('contas_financeiras/c', { saldo: { valorCentavos: 10_000_00, em: '2026-12-09' } })
  await guardar('despesas/salarios', { status: 'Pendente', valorCentavos: 55_000_00, dataVencimento: '2026-12-20' })
  for (const mes of ['09', '10', '11'])
    await guardar(`faturas/${mes}`, {
      status: 'Emitida',
      clienteId: 'k',
      competencia: `2026-${mes}`,
      valorCentavos: 20_000_00,
      dataVencimento: `2026-${mes}-10`,
    })
  async function carta(dia: string) {
    // Without clearing the stamp, the run of the 11th would fall inside the grace period opened on
    // the 10th, and the last letter would still be the old one.
    await guardar('financeiro_config/caixa', { ultimoAvisoEm: null })
    await servidor.rotinas.rodar('avisarDaReserva', 'alfa', new Date(`2026-12-${dia}T10:00:00Z`))
    return smtp.cartas.at(-1)!.texto
  }
  // None of the three overdue invoices counts, so R$ 10.000,00 less R$ 55.000,00 of salaries is
  // short by R$ 45.000,00.
  expect(await carta('10')).toContain('Sem contar R$ 60.000,00 já vencidos, faltam R$ 45.000,00 em 20/12/2026.')
  await guardar('faturas_cobranca/09', { faturaId: '09', promessaPara: '2026-12-18' })
  // The first promise falls before the 20th and cuts the shortage to R$ 25.000,00. This one falls
  // after it, so it doesn't help that day, yet it leaves the overdue sum, where only November's R$
  // 20.000,00 remains.
  await guardar('faturas_cobranca/10', { faturaId: '10', promessaPara: '2027-01-08' })
  await guardar('contratos/c', { status: 'Ativo', vigenciaInicio: '2026-01-01', valorMensalCentavos: 20_000_00 })
  const comPromessas = await carta('11')
  expect(comPromessas).toContain('Sem contar R$ 20.000,00 já vencidos, faltam R$ 25.000,00 em 20/12/2026.')
  expect(comPromessas).toContain('Falta contar o que os contratos ainda vão faturar: R$ 20.000,00 por mês.')
})
