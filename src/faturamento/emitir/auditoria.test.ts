/*
 * Checks the findings the billing audit raises for new invoices, for one the routine had held and
 * for additional ones, and how unusable thresholds are normalised. Many cases start from a May
 * invoice identical to April's and change one thing, so the expected finding can be traced to that
 * change. The whole history is passed in as plain objects, with amounts in cents.
 */
import { expect, test } from 'vitest'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura, RetencoesDaFatura } from '../tipos'
import { auditarAdicional, auditarFatura, criarAuditor, type FaturaAAuditar } from './auditoriaDoFaturamento'
import { AUDITORIA_PADRAO, normalizarAuditoria } from './configDaAuditoria'
import type { ItemAFaturar } from './tipos'

/**
 * The amount stays at 1 whatever the rate, so cases built with this differ in the rate alone.
 */
const inss = (pct: number) => ({ itens: [{ id: 'inss', pct, valorCentavos: 1 }] }) as RetencoesDaFatura
/**
 * The defaults agree with `NOVA` in contract, amount and retention, so an April invoice built here
 * gives the audit nothing to report. `resto` is spread last and overrides them. The month doubles
 * as the id, so two invoices of one month share it.
 */
const fatura = (competencia: string, resto: Partial<Fatura> = {}): Fatura => ({
  id: competencia,
  numero: '7',
  status: 'Emitida',
  clienteId: 'c',
  contratoId: 'k',
  competencia,
  valorCentavos: 1000_00,
  retencoes: inss(11),
  medicaoId: 'm',
  ...resto,
})
const POSTO = { postoId: 'p', nome: 'Portaria', valorMensalCentavos: 1000_00 }
/**
 * Invoices from `fatura` point here through `medicaoId: 'm'`, which gives the item cases a
 * previous post of 1000,00 to compare with.
 */
const medicoes = [{ id: 'm', postos: [POSTO] }] as Medicao[]
const NOVA = { contratoId: 'k', competencia: '2026-05', brutoCentavos: 1000_00, retencoes: inss(11) }
const ABRIL = [fatura('2026-04')]
const INSS_DA_NOTA = { ...inss(11).itens[0]!, diaDoFato: '2026-12-20' }

// Against April's 1000,00, a rise to 1100,00 is exactly 10% and passes, while 899,00 is 10,1%
// lower and is reported. At 100,00, a tenth, `salto` comes alone and replaces the variation
// finding. Cancelled, planned and additional invoices do not count as history, so a contract with
// just those is at its first invoice. The deduction case takes 200,00 off 1200,00, about 16,7%,
// and leaves the total equal to April's.
test.each<[string, Partial<FaturaAAuditar>, Fatura[], string[]]>([
  ['no limiar', { brutoCentavos: 1100_00 }, ABRIL, []],
  ['abaixo dele', { brutoCentavos: 899_00 }, ABRIL, ['variacao-total']],
  ['com um zero a menos', { brutoCentavos: 100_00 }, ABRIL, ['salto']],
  [
    'só com canceladas, previstas e adicionais',
    {},
    [
      fatura('2026-04', { status: 'Cancelada' }),
      fatura('2026-03', { status: 'Prevista' }),
      fatura('2026-02', { adicional: true }),
    ],
    ['primeira-fatura'],
  ],
  ['sem a retenção de antes', { retencoes: null }, ABRIL, ['retencao-mudou']],
  ['com outra alíquota', { retencoes: inss(3.5) }, ABRIL, ['retencao-mudou']],
  ['com um mês pulado', {}, [fatura('2026-03')], ['mes-pulado']],
  ['atrás de uma posterior', {}, [fatura('2026-06', { valorCentavos: 1 }), ...ABRIL], ['fora-de-ordem']],
  ['sem um posto', { itens: [] }, ABRIL, ['item-sumido']],
  ['com um posto mais caro', { itens: [{ ...POSTO, valorMensalCentavos: 1200_00 }] }, ABRIL, ['variacao-item']],
  ['com glosa alta', { previstoCentavos: 1200_00, glosaCentavos: 200_00 }, ABRIL, ['glosa']],
])('a fatura %s', (_, mudanca, faturas, tipos) => {
  const { achados, emTriagem } = auditarFatura(
    { ...NOVA, ...mudanca },
    { contratos: [], faturas, medicoes, config: AUDITORIA_PADRAO },
  )
  // Triage must follow exactly from having a finding: no findings, no triage.
  expect([achados.map(({ tipo }) => tipo), emTriagem]).toEqual([tipos, tipos.length > 0])
})

// The contract is active to the end of January, suspended through February and active again from
// March. With January as the last invoice, March has no gap to report. May does, and the single
// finding names March although April has no invoice either.
test('o mês em que o contrato descansou não ficou por faturar; o seguinte, sim', () => {
  const anteriores = [
    { campo: 'status', ate: '2026-01-31', valor: 'Ativo' },
    { campo: 'status', ate: '2026-02-28', valor: 'Suspenso' },
  ]
  const contratos = [{ id: 'k', status: 'Ativo', vigenciaInicio: '2025-01-01', anteriores }] as unknown as Contrato[]
  const achados = (competencia: string) =>
    auditarFatura(
      { ...NOVA, competencia },
      { contratos, faturas: [fatura('2026-01')], medicoes, config: AUDITORIA_PADRAO },
    ).achados.map(({ texto }) => texto)
  expect([achados('2026-03'), achados('2026-05')]).toEqual([[], ['03/2026 ficou sem fatura emitida']])
})

// April's 200,00 for 6 of 30 days is worth 200,00 × 30 / 6 = 1000,00 as a whole month, so a May of
// 1000,00 is no change. The share of days can come from the invoice's `proRata` or from the
// measurement's `montadaCom`; with neither, the same pair is a fivefold jump.
test('depois de um mês cobrado só em parte, compara-se com o que ele valia inteiro', () => {
  const proRata = { dias: 6, diasNoMes: 30, motivo: 'inicio' } as const
  const postos = [{ ...POSTO, valorMensalCentavos: 200_00 }]
  const naMedicao = [{ id: 'm', postos, montadaCom: { valorCentavos: 200_00, dias: 6 } }] as Medicao[]
  const achados = (brutoCentavos: number, abril: Partial<Fatura>, medidas: Medicao[] = []) => {
    const itens = medidas.length ? [{ ...POSTO, valorMensalCentavos: brutoCentavos }] : undefined
    const historico = {
      contratos: [],
      faturas: [fatura('2026-04', { valorCentavos: 200_00, ...abril })],
      medicoes: medidas,
      config: AUDITORIA_PADRAO,
    }
    return auditarFatura({ ...NOVA, brutoCentavos, itens }, historico).achados.map(({ tipo }) => tipo)
  }
  expect([achados(1000_00, { proRata }), achados(1000_00, {}, naMedicao), achados(1000_00, {})]).toEqual([
    [],
    [],
    ['salto'],
  ])
  // Um mês inteiro pelo preço de seis dias passava por igual.
  expect([achados(200_00, { proRata }), achados(200_00, {}, naMedicao)]).toEqual([
    ['salto'],
    ['salto', 'variacao-item'],
  ])
})

// Here the new invoice is the partial one: 1000,00 × 6 / 31 = 193,55, which matches April.
// Charging the full 1000,00 for those six days is reported as a jump.
test('o mês em que o contrato acaba compara-se com tantos dias do anterior', () => {
  const proRata = { dias: 6, diasNoMes: 31, motivo: 'fim' } as const
  const auditor = criarAuditor({
    contratos: [],
    encerramentos: [],
    faturas: ABRIL,
    medicoes: [],
    config: AUDITORIA_PADRAO,
  })
  const achados = (valorCentavos: number) =>
    auditor.daFatura(fatura('2026-05', { status: 'Prevista', valorCentavos, proRata })).achados.map(({ tipo }) => tipo)
  expect([achados(193_55), achados(1000_00)]).toEqual([[], ['salto']])
})

test('a retenção que só a lei mudou não é diferença; a que alguém mudou, sim', () => {
  // Amounts follow from a gross of 10.000,00: at 1% the retained value is 100,00, or 100_00 cents.
  const pcc = (pct: number, soCsll: boolean) =>
    ({
      brutoCentavos: 10_000_00,
      totalRetidoCentavos: pct * 100_00,
      liquidoCentavos: 10_000_00 - pct * 100_00,
      itens: [{ id: 'pcc', pct, baseCentavos: 10_000_00, valorCentavos: pct * 100_00, ...(soCsll && { soCsll }) }],
    }) as RetencoesDaFatura
  const dezembro = [fatura('2026-12', { retencoes: pcc(4.65, false) })]
  // The due date is a parameter because it decides which rule applies. Due in February 2027, the
  // drop from 4,65% to 1% is the law's and raises nothing; due on 2026-12-30, the same 1% is a
  // difference someone made.
  const achados = (retencoes: RetencoesDaFatura | null, dataVencimento: string) =>
    auditarFatura(
      { ...NOVA, competencia: '2027-01', brutoCentavos: 10_000_00, retencoes, dataVencimento },
      { contratos: [], faturas: dezembro, medicoes, config: AUDITORIA_PADRAO },
    ).achados.map(({ texto }) => texto)
  expect(achados(pcc(1, true), '2027-02-10')).toEqual([])
  expect(achados(null, '2027-02-10')).toEqual([expect.stringContaining('1% pela lei de agora → não retido')])
  expect(achados(pcc(1, true), '2026-12-30')).toHaveLength(1)
  // Emitida ainda em dezembro, o dia do INSS é o da nota, e não o do pagamento.
  const comOInss = { ...pcc(1, true), itens: [INSS_DA_NOTA, ...pcc(1, true).itens] }
  // Changes the December invoice that `achados` already closes over, so it has to come after the
  // expectations above, which need it without INSS.
  dezembro[0]!.retencoes!.itens.unshift(INSS_DA_NOTA)
  expect(achados(comOInss, '2027-01-10')).toEqual([])
})

test('a que a rotina segurou só sai com a razão por escrito, enquanto a auditoria estiver ligada', () => {
  const auditoria = { emTriagem: true, achados: ['a empresa já estava desativada'] }
  const segurada = fatura('2026-05', { status: 'Prevista', auditoria })
  const linha = { ...NOVA, origem: 'contrato', faturaPrevistaId: segurada.id } as ItemAFaturar
  // Asks for the verdict by both routes, from the planned invoice itself and from the line that
  // refers to it by `faturaPrevistaId`. They must agree: the stored reason when the audit is on,
  // nothing when it is off.
  const vereditos = (ligada: boolean) => {
    const config = { ...AUDITORIA_PADRAO, ligada }
    const auditor = criarAuditor({ contratos: [], encerramentos: [], faturas: [...ABRIL, segurada], medicoes, config })
    return [auditor.daFatura(segurada), auditor.daLinha(linha)].map(({ achados }) => achados.map(({ texto }) => texto))
  }
  expect([vereditos(true), vereditos(false)]).toEqual([
    [auditoria.achados, auditoria.achados],
    [[], []],
  ])
})

// A cancelled invoice does not make the month live. With a live one of 1000,00, an additional
// 125,00 is described as +12,5% over the month.
test('a adicional só vai à triagem num mês que tem fatura viva', () => {
  const nova = { ...NOVA, brutoCentavos: 125_00 }
  expect(auditarAdicional(nova, [fatura('2026-05', { status: 'Cancelada' })]).emTriagem).toBe(false)
  // The dot after `R$` matches whichever space character the currency format puts there.
  expect(auditarAdicional(nova, [fatura('2026-05')]).achados[0]?.texto).toMatch(
    /05\/2026.*\(7 — R\$.1\.000,00\).*125,00 \(\+12,5% sobre o mês\)/,
  )
})

// NaN falls back to the default, while 0 is a readable number and is raised to the lowest multiple
// accepted, 1.5. The switch is kept as stored.
test('um limiar ilegível volta ao padrão, e um exagerado, ao limite', () => {
  const gravada = { ligada: false, glosaAcimaPct: Number.NaN, saltoMultiplo: 0 }
  expect(normalizarAuditoria(gravada)).toEqual({ ...AUDITORIA_PADRAO, ligada: false, saltoMultiplo: 1.5 })
})
