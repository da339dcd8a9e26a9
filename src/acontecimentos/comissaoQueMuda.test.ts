/*
 * Commission rules are saved through the same form functions a user's edit would go through, and
 * the server function is then asked what each month from January to March pays and to whom. With
 * invoices of R$ 10.000,00 a month, each percentage point is worth R$ 100,00, so the amounts tell
 * which rule applied. The tests share one store and build on one another: Ana's rule goes from the
 * first to the second and is switched off in the fourth. The clock matters too, since it supplies
 * the default month of a change.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { abrirRegra, type FormularioDaRegra, salvarRegraDeComissao } from '@/vendas/comissoes/salvarRegraDeComissao'
import type { RegraDeComissao } from '@/vendas/comissoes/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Em 1º de março a comissão da Ana baixa de 5% para 3%, e fevereiro ainda está por lançar: rende o que renderia se se tivesse lançado
 * na véspera.
 */

const { gravar, ler, em } = await abrirCasa('2027-01-10', 'Financeiro')
const comissoesDoMes = noServidor<typeof import('@/vendas/comissoes/servidor/comissoesDoMes.funcao')>('comissoesDoMes')

const vendido = { propostaOrigemId: 'p', vendedorId: 'ana', vendedorNome: 'Ana' }
await gravar('contratos/c1', { clienteId: 'sol', vigenciaInicio: '2027-01-01', ...vendido })
/**
 * Invoices are issued on the 28th, which places February's after both departures tested below, on
 * the 10th and on the 20th.
 */
const faturar = (mes: string, contratoId = 'c1') => {
  const emitida = { status: 'Emitida', competencia: mes, dataEmissao: `${mes}-28`, valorCentavos: 10_000_00 }
  return gravar(`faturas/${contratoId}-${mes}`, { numero: mes, clienteId: 'sol', contratoId, ...emitida })
}
/**
 * Gives Ana's total in reais for January, February and March, with 0 when she does not appear in
 * the month.
 */
const deCadaMes = async () => {
  const lidos = await Promise.all(['2027-01', '2027-02', '2027-03'].map(mes => comissoesDoMes({ mes })))
  return lidos.map(({ comissoes }) => (comissoes.find(um => um.vendedorId === 'ana')?.totalCentavos ?? 0) / 100)
}
/**
 * The default month is worked out at each call, so it follows the clock set by em. The rule is
 * read back by contract, with '' standing for a rule without one, because the next edit must start
 * from what was stored.
 */
async function salvar(guardada: RegraDeComissao | null, mudanca: Partial<FormularioDaRegra>, mes = hoje().slice(0, 7)) {
  const form = { ...abrirRegra(guardada), ...mudanca }
  await salvarRegraDeComissao({ guardada, form, nomeDe: id => id, mes })
  const { contratoId = '' } = form
  return (await ler<RegraDeComissao>('comissoes_regras')).find(um => (um.contratoId ?? '') === contratoId)!
}

test('a regra que muda vale do mês que está na tela em diante, e nunca do que ainda não chegou', async () => {
  const nova = await salvar(null, { vendedorId: 'ana', percentualPct: 50 })
  for (const mes of ['2027-01', '2027-02', '2027-03']) await faturar(mes)
  // No mês em que se fez, era um engano.
  const regra = await salvar(nova, { percentualPct: 5 })
  em('2027-03-01')
  const mudada = await salvar(regra, { percentualPct: 2 })
  // The screen shows April while the clock is in March, so the 3% already counts for March: 300,
  // not the 200 that the 2% would give.
  const outraVez = await salvar(mudada, { percentualPct: 3 }, '2027-04')
  expect(await deCadaMes()).toEqual([500, 500, 300])
  // Saved with February on the screen, the 4% reaches back to February and also replaces March's
  // 3%, while January keeps its 500.
  await salvar(outraVez, { percentualPct: 4 }, '2027-02')
  expect(await deCadaMes()).toEqual([500, 400, 400])
})

test('o que se combina com quem saiu vale desde a saída, ainda que só se escreva no mês seguinte', async () => {
  const [regra] = await ler<RegraDeComissao>('comissoes_regras')
  const saiu = await salvar(regra!, { desligadoEm: '2027-02-20' })
  expect(await deCadaMes()).toEqual([500, 0, 0])
  // The clock is still in March, yet February goes from 0 back to 400: the agreement counts from
  // the departure on the 20th, not from the month in which it is written.
  await salvar(saiu, { aoDesligar: 'continua' })
  expect(await deCadaMes()).toEqual([500, 400, 400])
})

test('a carteira que passa a outra pessoa não leva os meses que a primeira ainda tem a receber, até o dia em que saiu', async () => {
  em('2027-01-10')
  // No seller comes with this contract, so whoever receives for it comes from the rule saved
  // below.
  await gravar('contratos/c2', { clienteId: 'sol', vigenciaInicio: '2027-01-01' })
  for (const mes of ['2027-01', '2027-02', '2027-03']) await faturar(mes, 'c2')
  const deQuem = async () => {
    const lidos = await Promise.all(['2027-01', '2027-02', '2027-03'].map(mes => comissoesDoMes({ mes })))
    return lidos.map(({ comissoes }) =>
      comissoes.flatMap(({ vendedorId, itens }) => (itens.some(um => um.contratoId === 'c2') ? vendedorId : [])),
    )
  }
  const regra = await salvar(null, { contratoId: 'c2', vendedorId: 'bia', percentualPct: 5 })
  em('2027-03-01')
  await salvar(regra, { vendedorId: 'caio', vendedorNome: 'Caio' })
  expect(await deQuem()).toEqual([['bia'], ['bia'], ['caio']])
  await gravar('funcionarios/ficha', { nome: 'Bia', status: 'Desligado', desligamentoEm: '2027-02-10' })
  await gravar('usuarios/bia', { nome: 'Bia', funcionarioId: 'ficha' })
  // Bia's user record leads to the staff record that says she left on 10 February. February then
  // goes to nobody; it does not pass to Caio, whose turn starts in March.
  expect(await deQuem()).toEqual([['bia'], [], ['caio']])
})

test('a regra feita em lugar de outra, que se desliga, também só vale desde esse mês', async () => {
  const antiga = (await ler<RegraDeComissao>('comissoes_regras')).find(um => um.vendedorId === 'ana')!
  // Switching the rule off in March empties March only; the two earlier months keep what they
  // paid.
  await salvar(antiga, { ativo: false })
  expect(await deCadaMes()).toEqual([500, 400, 0])
  // The new rule is a separate record, so nothing in it mentions the old one. January and February
  // must still pay 5% and 4%, and only March the 6%.
  await salvar(null, { vendedorId: 'ana', percentualPct: 6 })
  expect(await deCadaMes()).toEqual([500, 400, 600])
})

test('do contrato que nasceu sem vendedor, o lead que depois passa a alguém não leva a comissão que já se combinou', async () => {
  em('2027-01-10')
  await gravar('oportunidades/lead', { nome: 'Sol' })
  await gravar('propostas/doLead', { status: 'Aceita', oportunidadeId: 'lead' })
  // The contract leads to the lead through its proposal, and at this point the lead has nobody
  // responsible.
  await gravar('contratos/c3', { clienteId: 'sol', vigenciaInicio: '2027-01-01', propostaOrigemId: 'doLead' })
  await faturar('2027-01', 'c3')
  await salvar(null, { contratoId: 'c3', vendedorId: 'dora', percentualPct: 5 })
  const deQuem = async () =>
    (await comissoesDoMes({ mes: '2027-01' })).comissoes.flatMap(({ vendedorId, itens }) =>
      itens.some(um => um.contratoId === 'c3') ? vendedorId : [],
    )
  expect(await deQuem()).toEqual(['dora'])
  // Ana now becomes responsible for the lead behind the contract, but the contract's own rule
  // still decides, and January stays with Dora.
  await gravar('oportunidades/lead', { responsavelUid: 'ana', responsavel: 'Ana' })
  expect(await deQuem()).toEqual(['dora'])
})
