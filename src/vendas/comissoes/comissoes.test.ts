/*
 * Checks how sales commissions are worked out month by month, mostly for one seller on one
 * contract, with amounts in cents. A test describes rules, invoices and bills already posted,
 * `fontesDo` fills in the rest, and `apurar` returns the seller's commission for a month. Many
 * tests then feed that result to `lancar`, which turns it into a bill, and calculate again with
 * the bill among the sources, so the order matters: the first calculation fixes what counts as
 * posted or paid, and the second shows what is still owed. Smaller groups cover merging rules,
 * validating the rule form and listing months not yet posted.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { apurarComissoes, comissoesPorLancar } from './apurarComissoes'
import { despesaDaComissao } from './despesaDaComissao'
import { REGRA_PADRAO, regraEfetiva } from './regraEfetiva'
import { abrirRegra, errosDaRegra, type FormularioDaRegra } from './salvarRegraDeComissao'
import type { ComissaoDoMes, RegraDeComissao } from './tipos'

const ANA = { vendedorId: 'ana', vendedorNome: 'Ana' }
/**
 * Most expected values rest on this 5%. With `prazoMeses` at 0 the rule has no last month, since
 * `regraVale` then compares against '9999-12'. `resto` is spread last, so a test can override any
 * field, including the id.
 */
const regraDaAna = (resto: Partial<RegraDeComissao> = {}): RegraDeComissao => ({
  ...REGRA_PADRAO,
  ...ANA,
  id: 'r-ana',
  percentualPct: 5,
  prazoMeses: 0,
  desligadoEm: null,
  ...resto,
})
/**
 * The start date makes 2027-01 the first month, which is both where a subscription commission
 * falls and where a term in months begins to count. The monthly fee of 800,000 gives 400,000 at
 * 50%.
 */
const CONTRATO: Contrato = {
  id: 'c1',
  numero: 'C-1',
  clienteId: 'cli',
  empresaId: 'vigilancia',
  valorMensalCentavos: 800_000,
  vigenciaInicio: '2027-01-01',
}
/**
 * The id comes from the month, so a second invoice for the same month needs its own id; paid items
 * are matched to invoices by id and would otherwise mix. The number is the month part, '2027-01'
 * giving '01', and it reappears in texts such as 'Fatura 01'.
 */
const fatura = (mes: string, valorCentavos: number, resto: Partial<Fatura> = {}): Fatura => ({
  id: `f-${mes}`,
  numero: mes.slice(5),
  contratoId: 'c1',
  clienteId: 'cli',
  status: 'Emitida',
  competencia: mes,
  dataEmissao: `${mes}-20`,
  valorCentavos,
  ...resto,
})

/**
 * `regra` adjusts Ana's usual rule, while `regras` replaces the whole list and makes `regra`
 * irrelevant.
 */
interface Caso {
  regra?: Partial<RegraDeComissao>
  regras?: RegraDeComissao[]
  faturas?: Fatura[]
  contas?: Despesa[]
  contratos?: Contrato[]
  fechadoAte?: string
}
/**
 * Every contract in the case is attributed to Ana, whatever seller the contract itself may carry.
 * Omitted lists become empty, except for the contract, which defaults to the usual one.
 */
const fontesDo = ({ regra, regras, faturas = [], contas = [], contratos = [CONTRATO], fechadoAte }: Caso) => ({
  contratos,
  quemVendeu: new Map(contratos.map(({ id }) => [id, ANA])),
  regras: regras ?? [regraDaAna(regra)],
  faturas,
  contas,
  fechadoAte,
})
/**
 * Takes the first commission only, which is enough because Ana is the only seller here. It is
 * undefined when the month has nothing to show, and several tests rely on telling that apart from
 * a total of zero.
 */
const apurar = (mes: string, caso: Caso) => apurarComissoes(fontesDo(caso), mes)[0]
/**
 * An absent commission becomes an empty list, so a test comparing with `[]` accepts a missing
 * commission as well as one without items.
 */
const valores = (comissao: ComissaoDoMes | undefined) =>
  comissao?.itens.map(({ texto, valorCentavos }) => [texto, valorCentavos]) ?? []

/** A conta como ficou depois de lançada. */
function lancar(comissao: ComissaoDoMes | undefined, mes: string, resto: Partial<Despesa> = {}): Despesa {
  // The `!` only quiets the type checker, so callers must pass a month that really yields a
  // commission.
  const { id, campos } = despesaDaComissao(comissao!, { mes, diaDePagamento: 10, existe: false })
  // The order of the spreads matters: the zero gives way to an amount in `campos`, and `resto`
  // comes last so that a test can turn the pending bill into a paid or cancelled one.
  return { valorCentavos: 0, ...campos, id, status: 'Pendente', ...resto }
}
const PAGA = { status: 'Pago', dataPagamento: '2027-02-10' } as const

// A null in the negotiated rule counts as not stated, so the 90,000 cap comes from the seller's
// rule. The seller comes from the contract, which is why 'ana' wins over the 'bia' written in the
// negotiated rule.
test('a regra negociada vale sobre a do vendedor, e o que ela não diz vem dele', () => {
  const doVendedor = regraDaAna({ tetoNoMesCentavos: 90_000, desligadoEm: '2027-05-01' })
  const negociada = { id: 'n', vendedorId: 'bia', percentualPct: 3, tetoNoMesCentavos: null }
  expect(regraEfetiva({ doContrato: ANA, negociada, doVendedor })).toMatchObject({
    ...ANA,
    id: 'n',
    percentualPct: 3,
    tetoNoMesCentavos: 90_000,
    desligadoEm: '2027-05-01',
  })
  // With no seller on the contract, the one named in the negotiated rule is used, and the term
  // falls back to the default.
  expect(regraEfetiva({ negociada })).toMatchObject({ vendedorId: 'bia', prazoMeses: REGRA_PADRAO.prazoMeses })
  // A default percentage alone names nobody to pay, so there is no effective rule.
  expect(regraEfetiva({ padrao: { percentualPct: 9 } })).toBeNull()
})

/**
 * Billed in January and received in February, with 110,000 withheld by the client. At 5% the gross
 * gives 50,000 and the net 890,000 gives 44,500, so the month and the amount together reveal which
 * base was used.
 */
const RECEBIDA = fatura('2027-01', 1_000_000, {
  status: 'Paga',
  dataPagamento: '2027-02-15',
  recebimentos: [{ em: '2027-02-15', valorCentavos: 890_000 }],
  retencoes: {
    brutoCentavos: 1_000_000,
    totalRetidoCentavos: 110_000,
    liquidoCentavos: 890_000,
  } as Fatura['retencoes'],
})

// The columns are the title, the month asked for, the case and the expected total, where undefined
// means no commission at all. A term of 3 months from 2027-01 ends in 2027-03, so March still pays
// 5% of 100,000 and April pays nothing. In the departure cases the seller left on the 10th and the
// invoice is dated the 20th, so only `aoDesligar: 'continua'` keeps the 50,000.
test.each<[string, string, Caso, number | undefined]>([
  ['o bruto emitido no mês', '2027-01', { faturas: [RECEBIDA] }, 50_000],
  ['sem o que o cliente retém', '2027-01', { faturas: [RECEBIDA], regra: { retencaoEntraNaBase: false } }, 44_500],
  ['o recebido, com o retido', '2027-02', { faturas: [RECEBIDA], regra: { base: 'recebido' } }, 50_000],
  [
    'o recebido, sem o retido',
    '2027-02',
    { faturas: [RECEBIDA], regra: { base: 'recebido', retencaoEntraNaBase: false } },
    44_500,
  ],
  ['uma mensalidade, no primeiro mês', '2027-01', { regra: { base: 'assinatura', percentualPct: 50 } }, 400_000],
  ['e nos outros, nada', '2027-02', { regra: { base: 'assinatura', percentualPct: 50 } }, undefined],
  ['até o teto do mês', '2027-01', { faturas: [RECEBIDA], regra: { tetoNoMesCentavos: 30_000 } }, 30_000],
  ['no último mês do prazo', '2027-03', { faturas: [fatura('2027-03', 100_000)], regra: { prazoMeses: 3 } }, 5_000],
  ['depois do prazo', '2027-04', { faturas: [fatura('2027-04', 100_000)], regra: { prazoMeses: 3 } }, undefined],
  ['de quem já saiu', '2027-01', { faturas: [RECEBIDA], regra: { desligadoEm: '2027-01-10' } }, undefined],
  [
    'de quem saiu e continua recebendo',
    '2027-01',
    { faturas: [RECEBIDA], regra: { desligadoEm: '2027-01-10', aoDesligar: 'continua' } },
    50_000,
  ],
  ['com a regra desligada', '2027-01', { faturas: [RECEBIDA], regra: { ativo: false } }, undefined],
  ['da fatura só prevista', '2027-01', { faturas: [fatura('2027-01', 1, { status: 'Prevista' })] }, undefined],
])('a comissão é %s', (_, mes, caso, total) => expect(apurar(mes, caso)?.totalCentavos).toBe(total))

test('a nota de crédito e o cancelamento estornam ao percentual com que a fatura rendeu', () => {
  const janeiro = apurar('2027-01', { faturas: [fatura('2027-01', 1_000_000)] })
  const contas = [lancar(janeiro, '2027-01', PAGA)]
  const nota = { id: 'n', seq: 1, descricao: '', motivo: 'glosa', por: 'x', competencia: '2027-02', em: '2027-02-03' }
  const glosada = fatura('2027-01', 1_000_000, { notasCredito: [{ ...nota, valorCentavos: 200_000 }] })
  // The rule drops to 3% after January was paid at 5%. February's own invoice follows the new
  // rate, but the reversal follows what was paid: 200,000 of 1,000,000 takes back 10,000 of the
  // 50,000.
  const regra = { percentualPct: 3 }
  expect(valores(apurar('2027-02', { regra, contas, faturas: [glosada, fatura('2027-02', 1_000_000)] }))).toEqual([
    ['Fatura 02', 30_000],
    ['Estorno da fatura 01', -10_000],
  ])
  // The credit note already reversed 200,000, so cancelling in March undoes only the remaining
  // 800,000, which is 40,000 at the original 5%.
  const cancelada = { ...glosada, status: 'Cancelada' as const, canceladaEm: '2027-03-02T12:00:00Z' }
  expect(valores(apurar('2027-03', { regra, contas, faturas: [cancelada, fatura('2027-02', 1_000_000)] }))).toEqual([
    // Fevereiro fechou em 30.000 menos 10.000, e ainda pode ser lançado.
    ['Estorno da fatura 01', -40_000],
  ])
})

test('um mês no vermelho passa para o seguinte', () => {
  const cancelada = fatura('2027-01', 1_000_000, { status: 'Cancelada', canceladaEm: '2027-02-10T12:00:00Z' })
  const caso = { faturas: [cancelada, fatura('2027-03', 3_000_000)] }
  // January's 50,000 is still waiting to be posted in its own month, so February holds the
  // reversal alone and goes negative. March then lists that debt first, marked with the month it
  // came from, before its own 150,000.
  expect(apurar('2027-02', caso)?.totalCentavos).toBe(-50_000)
  expect(valores(apurar('2027-03', caso))).toEqual([
    ['Estorno da fatura 01 · de 02/2027', -50_000],
    ['Fatura 03', 150_000],
  ])
})

test('a comissão paga não muda, e o que chegou depois entra no mês seguinte, uma vez só', () => {
  const antes = { faturas: [fatura('2027-01', 1_000_000)] }
  const janeiro = lancar(apurar('2027-01', antes), '2027-01')
  // It belongs to January but is absent from the first calculation, and it has its own id so as
  // not to be taken for the invoice already there.
  const tarde = fatura('2027-01', 400_000, { id: 'tarde', numero: '99' })
  const faturas = [...antes.faturas, tarde, fatura('2027-02', 1_000_000)]
  // A posted but unpaid bill does not freeze the month: the late 400,000 joins the 1,000,000, and
  // 5% of both is 70,000.
  expect(apurar('2027-01', { faturas, contas: [janeiro] })).toMatchObject({ totalCentavos: 70_000, lancada: true })

  const paga = { ...janeiro, ...PAGA }
  // Quem vende passou a ganhar menos, e o contrato saiu do prazo: nada disso mexe no que se pagou.
  const regra = { percentualPct: 2 }
  expect(apurar('2027-01', { regra, faturas, contas: [paga] })).toMatchObject({
    totalCentavos: 50_000,
    presa: 'já foi paga',
  })
  // The late invoice was not part of the paid bill, so it earns at the current 2%, giving 8,000,
  // and shows its month of origin. The paid January invoice does not return.
  const fevereiro = apurar('2027-02', { regra, faturas, contas: [paga] })
  expect(valores(fevereiro)).toEqual([
    ['Fatura 99 · de 01/2027', 8_000],
    ['Fatura 02', 20_000],
  ])
  // Once February is paid too, nothing is left over for March. Switching the rule off must not
  // create reversals either, because paid invoices keep the terms stored in their bill items.
  const contas = [paga, lancar(fevereiro, '2027-02', PAGA)]
  expect(apurar('2027-03', { regra, faturas, contas })).toBeUndefined()
  expect(apurar('2027-03', { faturas, contas, regra: { ativo: false } })).toBeUndefined()
})

test('a primeira mensalidade é a de quando o contrato começou, uma vez só', () => {
  const regra = { base: 'assinatura', percentualPct: 50 } as const
  // The raise starts a year after the contract did, so the commission must use the 800,000 in
  // force in the first month and not the current 900,000.
  const reajuste = { em: '2028-01-01', deCentavos: 800_000, paraCentavos: 900_000 }
  const reajustado = { ...CONTRATO, valorMensalCentavos: 900_000, reajustes: [reajuste] } as Contrato
  const janeiro = apurar('2027-01', { regra, contratos: [reajustado] })
  expect(janeiro?.totalCentavos).toBe(400_000)
  // After the subscription is paid, `movimentosDa` gives it a base of zero, so doubling the
  // monthly fee does not produce a second commission or a difference.
  const ampliado = { ...CONTRATO, valorMensalCentavos: 1_600_000 }
  const contas = [lancar(janeiro, '2027-01', PAGA)]
  expect(apurar('2027-06', { regra, contas, contratos: [ampliado] })).toBeUndefined()
})

test.each([
  ['faturado', 'assinatura'],
  ['assinatura', 'faturado'],
] as const)('mudar a regra de %s para %s não paga outra vez os contratos que já renderam', (antes, depois) => {
  const faturas = [fatura('2027-01', 1_000_000), fatura('2027-02', 1_000_000)]
  const janeiro = apurar('2027-01', { faturas, regra: { base: antes } })
  const contas = [lancar(janeiro, '2027-01', PAGA)]
  // `vendasDo` looks at how the contract was already paid. Paid items tied to invoices shut out
  // the subscription, and a paid subscription shuts out the invoices, so changing the base does
  // not pay the same contract by both routes.
  expect(apurar('2027-02', { faturas: faturas.slice(0, 1), contas, regra: { base: depois } })).toBeUndefined()
  // Por lançar ainda, janeiro rende o mesmo, e fevereiro também.
  const mudada = { ...regraDaAna({ base: depois }), anteriores: [{ campo: 'base', ate: '2027-01-31', valor: antes }] }
  // `anteriores` keeps the old base valid until 31 January, and the rules are read as of the first
  // day of each month. January therefore gives exactly the result it had before the change.
  expect(apurar('2027-01', { faturas, regras: [mudada] })).toEqual(janeiro)
  expect(apurar('2027-02', { faturas, regras: [mudada] })).toBeUndefined()
})

test('uma fatura que passou para outro contrato não rende outra vez', () => {
  const faturas = [fatura('2027-01', 1_000_000)]
  const contas = [lancar(apurar('2027-01', { faturas }), '2027-01', PAGA)]
  const contratos = [CONTRATO, { ...CONTRATO, id: 'c2' }]
  // The paid item still names contract c1. `comissoesDevidas` groups paid items by the invoice's
  // present contract, so the payment follows it to c2; grouped by the stored contract, the invoice
  // would look unpaid there.
  const mudada = fatura('2027-01', 1_000_000, { contratoId: 'c2' })
  expect(apurar('2027-02', { faturas: [mudada], contas, contratos })).toBeUndefined()
})

test('a regra que se desligou não encobre a que a substituiu', () => {
  const antiga = regraDaAna({ id: 'antiga', ativo: false })
  const nova = regraDaAna({ id: 'nova', percentualPct: 3 })
  const faturas = [fatura('2027-01', 1_000_000)]
  // Both orders must give 3% of 1,000,000. `aQueValeNoFim` sorts inactive rules first, and the
  // last one written to the map wins, so the position in the input makes no difference.
  for (const regras of [
    [antiga, nova],
    [nova, antiga],
  ])
    expect(apurar('2027-01', { regras, faturas })?.totalCentavos).toBe(30_000)
})

// The last column is a fragment of the expected message, or false when the form must be accepted.
test.each<[string, Partial<FormularioDaRegra>, string | false]>([
  // Com duas em vigor, uma delas não valia, e a tela dizia que sim.
  ['outra para todos os contratos', {}, 'Ana já tem uma regra em vigor'],
  ['outra, mas por desligar', { ativo: false }, false],
  ['a mesma, que se edita', { percentualPct: 3 }, false],
  ['outra pessoa', { vendedorId: 'bia' }, false],
  ['uma de um contrato que já tem a sua', { contratoId: 'c1' }, 'já tem uma regra em vigor, a de Ana'],
  // A comissão iria para quem o vendeu, com o percentual de outra pessoa.
  ['uma de um contrato que outra pessoa vendeu', { contratoId: 'c2' }, 'Quem vendeu este contrato foi Caio'],
])('a regra nova e as que já há: %s', (caso, mudanca, frase) => {
  const regras = [regraDaAna(), regraDaAna({ id: 'n', contratoId: 'c1' })]
  const contratos = [CONTRATO, { ...CONTRATO, id: 'c2', vendedorId: 'caio', vendedorNome: 'Caio' }]
  // The form starts as a copy of Ana's general rule, so an empty change already describes a
  // duplicate of a rule in force.
  const form = { ...abrirRegra(regras[0]!), ...mudanca }
  // Whether the form edits an existing rule is decided by the title of the case, so renaming the
  // one that starts with 'a mesma' would turn it into a new rule and change the outcome.
  const editada = caso.startsWith('a mesma') ? regras[0]!.id : undefined
  const erro = primeiroErro(errosDaRegra(form, { editada, regras, contratos }))
  if (frase) expect(erro).toContain(frase)
  else expect(erro).toBeFalsy()
})

test('o que se lançou e já não se deve é dito antes de alguém pagar', () => {
  const faturas = [fatura('2027-01', 1_000_000)]
  const contas = [lancar(apurar('2027-01', { faturas }), '2027-01')]
  // `lancadoCentavos` is present only when the posted amount differs from what is owed. After the
  // cancellation within January the total is 0 while the bill still says 50,000, and both numbers
  // are shown.
  expect(apurar('2027-01', { faturas, contas })).not.toHaveProperty('lancadoCentavos')
  const cancelada = { ...faturas[0]!, status: 'Cancelada' as const, canceladaEm: '2027-01-28T12:00:00Z' }
  expect(apurar('2027-01', { faturas: [cancelada], contas })).toMatchObject({
    totalCentavos: 0,
    lancadoCentavos: 50_000,
  })
})

test('o que um mês sem lançamento rendeu depois não se esquece', () => {
  const porLancar = (mes: string, caso: Caso) =>
    comissoesPorLancar(fontesDo(caso), mes).map(({ vendedorNome, mes: de, totalCentavos }) => [
      vendedorNome,
      de,
      totalCentavos,
    ])
  const janeiro = lancar(apurar('2027-01', { faturas: [fatura('2027-01', 1_000_000)] }), '2027-01', PAGA)
  // Each month earns 50,000. January is paid and March is the month being asked about, so only
  // February should be listed.
  const faturas = ['2027-01', '2027-02', '2027-03'].map(mes => fatura(mes, 1_000_000))
  // Fevereiro só se faturou em março, com a data de fevereiro, e ninguém voltou a abri-lo.
  expect(porLancar('2027-03', { faturas, contas: [janeiro] })).toEqual([['Ana', '2027-02', 50_000]])
  // Posting February is enough to take it off the list; the bill is still pending here.
  const fevereiro = lancar(apurar('2027-02', { faturas, contas: [janeiro] }), '2027-02')
  expect(porLancar('2027-03', { faturas, contas: [janeiro, fevereiro] })).toEqual([])
  // Quem ainda nunca lançou comissões por aqui pagou as de antes por fora.
  expect(porLancar('2027-03', { faturas })).toEqual([])
})

test('um recebimento que o mês já pago não viu, e um que foi desfeito', () => {
  const regra = { base: 'recebido' } as const
  // Builds the same January invoice with a chosen list of receipts, so that two calculations
  // differ only in what was received. Called with no arguments, it gives an invoice whose receipts
  // were all undone.
  const com = (...dias: [string, number][]) => [
    fatura('2027-01', 1_000_000, { recebimentos: dias.map(([em, valorCentavos]) => ({ em, valorCentavos })) }),
  ]
  const janeiro = apurar('2027-01', { regra, faturas: com(['2027-01-25', 300_000]) })
  const contas = [lancar(janeiro, '2027-01', PAGA)]
  // January was paid on 300,000, and the second receipt raises its base to 400,000.
  // `diferencasDoPago` charges 5% on the extra 100,000, which gives 5,000.
  const tarde = { regra, contas, faturas: com(['2027-01-25', 300_000], ['2027-01-30', 100_000]) }
  expect(valores(apurar('2027-02', tarde))).toEqual([['Recebimento da fatura 01 · de 01/2027', 5_000]])
  // With no receipts left, the base falls by the full 300,000 and the whole 15,000 that was paid
  // is taken back.
  expect(apurar('2027-02', { regra, contas, faturas: com() })?.totalCentavos).toBe(-15_000)
})

test('o que entra atrasado num mês já pago rende o percentual inteiro, até o teto daquele mês', () => {
  const recebendo = (...valoresCentavos: number[]) => [
    fatura('2027-01', 1_000_000, {
      recebimentos: valoresCentavos.map(valorCentavos => ({ em: '2027-01-25', valorCentavos })),
    }),
  ]
  const regra = { base: 'recebido', percentualPct: 1 } as const
  // De 49 centavos, a comissão arredondou para zero.
  const contas = [lancar(apurar('2027-01', { regra, faturas: recebendo(49) }), '2027-01', PAGA)]
  // The paid month had a base of 49 and a commission of 0. Scaling the new 500,000 by that ratio
  // would give nothing, so increases use the percentage: 1% is 5,000. January used none of its
  // cap, so a cap of 3,000 leaves exactly 3,000.
  const tarde = { contas, faturas: recebendo(49, 500_000) }
  expect(apurar('2027-02', { ...tarde, regra })?.totalCentavos).toBe(5_000)
  expect(apurar('2027-02', { ...tarde, regra: { ...regra, tetoNoMesCentavos: 3_000 } })?.totalCentavos).toBe(3_000)
})

test('a conta excluída não conta como paga, e a de um mês fechado não muda mais', () => {
  const faturas = [fatura('2027-01', 1_000_000)]
  const janeiro = lancar(apurar('2027-01', { faturas }), '2027-01')
  const excluida = { ...janeiro, status: 'Cancelada' as const }
  // A cancelled bill leaves January open to be posted again with the same 50,000, yet February
  // does not pick the amount up by itself.
  expect(apurar('2027-01', { faturas, contas: [excluida] })).toMatchObject({ totalCentavos: 50_000, lancada: false })
  expect(apurar('2027-02', { faturas, contas: [excluida] })).toBeUndefined()
  // The bill is still pending, but its month is closed, so it is treated like a paid one. The
  // invoice grew from 1,000,000 to 1,200,000, and February receives 5% of the 200,000 difference.
  const depois = { contas: [janeiro], fechadoAte: '2027-01', faturas: [fatura('2027-01', 1_200_000)] }
  expect(apurar('2027-02', depois)?.totalCentavos).toBe(10_000)
})

test('o que se fatura depois de a conta se excluir, porque nada se devia, entra no mês seguinte, e só isso', () => {
  const janeiro = fatura('2027-01', 1_000_000)
  const dezembro = fatura('2026-12', 100_000)
  const paga = lancar(apurar('2026-12', { faturas: [dezembro] }), '2026-12', PAGA)
  const excluida = lancar(apurar('2027-01', { faturas: [janeiro] }), '2027-01', { status: 'Cancelada' })
  const contas = [paga, excluida]
  const cancelada = { ...janeiro, status: 'Cancelada' as const, canceladaEm: '2027-01-28T12:00:00Z' }
  // Replaces the cancelled January invoice after the bill was excluded. It is the only sale the
  // excluded bill did not cover, so February gets 5% of 900,000, which is 45,000.
  const refeita = fatura('2027-01', 900_000, { id: 'refeita', numero: '77' })
  const fevereiro = (faturas: Fatura[], regra = {}) => valores(apurar('2027-02', { faturas, contas, regra }))
  const seguinte = [['Fatura 77 · de 01/2027', 45_000]]
  expect(fevereiro([dezembro, cancelada, refeita])).toEqual(seguinte)
  // O que se excluiu de propósito não volta com o que chega tarde, nem por a regra mudar.
  expect(fevereiro([dezembro, janeiro, refeita])).toEqual(seguinte)
  // With no late invoice, lowering the rate to 3% must not bring out a difference against
  // December, already paid, or January, deliberately excluded.
  expect(fevereiro([dezembro, janeiro], { percentualPct: 3 })).toEqual([])
})

test('o estorno de uma venda cuja comissão se excluiu não desconta o que ninguém recebeu', () => {
  const janeiro = fatura('2027-01', 1_000_000)
  const excluida = lancar(apurar('2027-01', { faturas: [janeiro] }), '2027-01', { status: 'Cancelada' })
  const cancelada = { ...janeiro, status: 'Cancelada' as const, canceladaEm: '2027-02-02T12:00:00Z' }
  const nota = { id: 'n', seq: 1, descricao: '', motivo: 'glosa', por: 'x', em: '2027-02-03', valorCentavos: 200_000 }
  // The note is dated February but counts for January, whereas the cancellation falls in February.
  // Neither may reduce February's 5,000, since the January commission was never paid out.
  const glosada = { ...janeiro, notasCredito: [{ ...nota, competencia: '2027-01' }] }
  const fevereiro = fatura('2027-02', 100_000)
  for (const desfeita of [cancelada, glosada])
    expect(valores(apurar('2027-02', { faturas: [desfeita, fevereiro], contas: [excluida] }))).toEqual([
      ['Fatura 02', 5_000],
    ])
})

test('o teto é o do mês em que se recebe, ainda que a fatura seja de antes de ele mudar', () => {
  const recebidaEmMarco = (mes: string) =>
    fatura(mes, 1_000_000, { recebimentos: [{ em: '2027-03-10', valorCentavos: 1_000_000 }] })
  // Both invoices are received in March and earn 50,000 each, 100,000 together before any cap.
  const faturas = ['2027-02', '2027-03'].map(recebidaEmMarco)
  // `era` is the cap up to the end of February and the second argument the one from March on. The
  // result follows the second in both directions, because `pendenteDe` takes the rule of the month
  // of receipt even for the invoice billed in February.
  const comTeto = (era: number | null, tetoNoMesCentavos: number | null) => {
    const anteriores = [{ campo: 'tetoNoMesCentavos', ate: '2027-02-28', valor: era }]
    const regras = [{ ...regraDaAna({ base: 'recebido', tetoNoMesCentavos }), anteriores }]
    return apurar('2027-03', { faturas, regras })?.totalCentavos
  }
  expect(comTeto(null, 60_000)).toBe(60_000)
  expect(comTeto(60_000, null)).toBe(100_000)
})

test('o contrato sem mensalidade, que nada rendeu pela assinatura, rende pelas faturas desde que a regra muda', () => {
  const regras = [{ ...regraDaAna(), anteriores: [{ campo: 'base', ate: '2027-01-31', valor: 'assinatura' }] }]
  const faturas = [fatura('2027-02', 1_000_000)]
  // With no monthly fee, the first instalment is zero and `rendePelaAssinatura` is false, so
  // February's invoice earns its 50,000. The usual contract did earn by subscription in January,
  // and the same invoice then yields nothing.
  const porMedicao = { ...CONTRATO, valorMensalCentavos: 0 }
  expect(apurar('2027-02', { regras, faturas, contratos: [porMedicao] })?.totalCentavos).toBe(50_000)
  expect(apurar('2027-02', { regras, faturas })).toBeUndefined()
})

test('o desconto que deixou um mês sem nada a pagar não se perde com a conta que por isso se excluiu', () => {
  const dezembro = fatura('2026-12', 1_000_000)
  const paga = lancar(apurar('2026-12', { faturas: [dezembro] }), '2026-12', PAGA)
  const nota = { id: 'n', seq: 1, descricao: '', motivo: 'glosa', por: 'x', em: '2027-01-03', competencia: '2027-01' }
  const glosada = { ...dezembro, notasCredito: [{ ...nota, valorCentavos: 400_000 }] }
  const janeiro = fatura('2027-01', 1_000_000)
  // January earns 50,000 and loses 20,000 to the note, which takes back 400,000 of the 1,000,000
  // paid in December.
  const deJaneiro = apurar('2027-01', { faturas: [glosada, janeiro], contas: [paga] })
  const contas = [paga, lancar(deJaneiro, '2027-01', { status: 'Cancelada' })]
  const cancelada = { ...janeiro, status: 'Cancelada' as const, canceladaEm: '2027-01-28T12:00:00Z' }
  const refeita = fatura('2027-01', 900_000, { id: 'refeita', numero: '77' })
  // The excluded bill carried the 20,000 deduction, which must survive it. The replacement invoice
  // earns 45,000, and 25,000 remains.
  expect(apurar('2027-02', { faturas: [glosada, cancelada, refeita], contas })?.totalCentavos).toBe(25_000)
})

test('a conta que se excluiu por o mês ter ficado no vermelho não leva o que nela se ganhou, quando mais uma fatura chega tarde', () => {
  const dezembro = fatura('2026-12', 2_000_000)
  const paga = lancar(apurar('2026-12', { faturas: [dezembro] }), '2026-12', PAGA)
  const janeiro = fatura('2027-01', 1_000_000)
  const excluida = lancar(apurar('2027-01', { faturas: [dezembro, janeiro], contas: [paga] }), '2027-01', {
    status: 'Cancelada',
  })
  // Cancelling the December invoice in January reverses the 100,000 paid for it, more than the
  // 50,000 January earned.
  const desfeita = { ...dezembro, status: 'Cancelada' as const, canceladaEm: '2027-01-28T12:00:00Z' }
  const fevereiro = (...tarde: Fatura[]) =>
    apurar('2027-02', { faturas: [desfeita, janeiro, ...tarde], contas: [paga, excluida] })?.totalCentavos
  // January's 50,000 still counts against the reversal although its bill was excluded, leaving
  // -50,000. A late invoice of 1,200,000 adds 60,000 and brings the total to 10,000; without the
  // earlier gain it would stay negative.
  expect(fevereiro()).toBe(-50_000)
  expect(fevereiro(fatura('2027-01', 1_200_000, { id: 'tarde' }))).toBe(10_000)
})

test('sobre o recebido, o mês segue a regra dele; a fatura que já começou a render fica com o percentual, pago ou por lançar', () => {
  const recebida = (id: string, ...meses: string[]) => {
    const recebimentos = meses.map(mes => ({ em: `${mes}-10`, valorCentavos: 100_000 }))
    return fatura('2027-02', 1_000_000, { id, numero: id, recebimentos })
  }
  const faturas = [recebida('a', '2027-02', '2027-03'), recebida('b', '2027-03')]
  // Builds a single rule whose given field held `valor` until the end of February and takes the
  // value in `resto` from March on.
  const mudada = (campo: keyof RegraDeComissao, valor: unknown, resto: Partial<RegraDeComissao>) => [
    { ...regraDaAna({ base: 'recebido', ...resto }), anteriores: [{ campo, ate: '2027-02-28', valor }] },
  ]
  const regras = mudada('percentualPct', 5, { percentualPct: 3 })
  const paga = lancar(apurar('2027-02', { faturas, regras }), '2027-02', PAGA)
  // Invoice a first earned in February at 5% and keeps that rate in March, while b starts in March
  // at 3%. The unpaid run gets the rate from `regraAoRender` and the paid run from the stored
  // item, and the two must agree.
  for (const contas of [[], [paga]])
    expect(valores(apurar('2027-03', { faturas, regras, contas }))).toEqual([
      ['Recebimento da fatura a', 5_000],
      ['Recebimento da fatura b', 3_000],
    ])
  // Keeping its rate does not keep an invoice earning: `pendenteDe` also requires the rule of the
  // month of receipt to be active, so March pays nothing, even for invoice a.
  const desligada = mudada('ativo', true, { ativo: false })
  expect(apurar('2027-02', { faturas, regras: desligada })?.totalCentavos).toBe(5_000)
  expect(apurar('2027-03', { faturas, regras: desligada })).toBeUndefined()
})
