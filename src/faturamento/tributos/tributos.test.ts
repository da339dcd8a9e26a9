/*
 * Checks the tax calculations against worked figures, mostly using the real legal base from
 * fonteDaBase. Where a case needs a value the base lacks or a broken one, baseCom swaps in a
 * single entry. The later tests share the contrato helper and the ENCERRADO closing, which must
 * keep its contract out of both the notices and the estimate.
 */
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Contrato } from '../tipos'
import { alertasTributariosDaProposta } from './alertasTributariosDaProposta'
import { aliquotaEfetivaAnexoIv } from './anexoIv'
import { familiaDoCargo } from './familias'
import { irpjCsllNaMargem, irpjCsllPresumidoDoTrimestre } from './lucroPresumido'
import { avisosDaReforma, estimativaCbsIbs2027 } from './reforma'
import { compararRegimes, ibsCbsDoAno } from './tributosDoRegime'

/**
 * Builds a new base with one value replaced and marked as confirmed, so that readers accept it.
 * The base from fonteDaBase is not modified, and an unknown key changes nothing.
 */
const baseCom = (chave: string, valor: unknown) => ({
  ...fonteDaBase(),
  linhas: fonteDaBase().linhas.map(linha =>
    linha.chave === chave ? { ...linha, valor, situacao: 'confirmado', entraNoCalculo: true } : linha,
  ),
})

// In the first row the base is 64_000_000: IRPJ 9_600_000, additional 5_800_000 on the part above
// 6_000_000, and CSLL 5_760_000, in total 21_160_000. March and May differ because the increase
// reaches IRPJ one quarter before CSLL. In the last row the carried room lifts the limit to the
// whole revenue, so the result returns to the first.
test.each([
  ['antes do acréscimo', '2025-12-31', 0, 64_000_000, 64_000_000, 21_160_000],
  ['com o acréscimo só no IRPJ', '2026-03', 0, 66_400_000, 64_000_000, 21_760_000],
  ['com o acréscimo nos dois', '2026-05-10', 0, 66_400_000, 66_400_000, 21_976_000],
  ['com a folga do anterior', '2026-05-10', 75_000_000, 64_000_000, 64_000_000, 21_160_000],
])(
  'trimestre de R$ 2 milhões %s',
  (_, trimestre, folgaAnteriorCentavos, baseIrpjCentavos, baseCsllCentavos, totalCentavos) =>
    expect(
      irpjCsllPresumidoDoTrimestre({ receitaCentavos: 200_000_000, trimestre, folgaAnteriorCentavos }),
    ).toMatchObject({
      baseIrpjCentavos,
      baseCsllCentavos,
      totalCentavos,
    }),
)

// The rows cover unknown revenue, revenue exactly where the additional would begin, and revenue
// above the LC 224 limit. The unreadable day forces the assumed date, so the results do not depend
// on when the test runs.
test.each([
  [undefined, 10.88, null, 'entre R$ 750 mil e R$ 5 milhões'],
  [75_000_000, 7.68, 7.68, 'na média do ano, 7,68%'],
  [800_000_000, 11.968, 10.988, 'Na margem, 11,97%'],
])('IRPJ e CSLL na margem com receita de %s', (receitaAnualCentavos, margemPct, mediaPct, frase) =>
  expect(irpjCsllNaMargem({ dia: 'ilegível', receitaAnualCentavos })).toMatchObject({
    margemPct,
    mediaPct,
    explicacao: expect.stringContaining(frase),
  }),
)

test('o anexo IV só responde dentro da tabela, e nunca por uma tabela pela metade', () => {
  const efetiva = (receita: number, dia = '2026-06-01', base = fonteDaBase()) =>
    aliquotaEfetivaAnexoIv(receita, dia, base)
  expect(efetiva(30_000_000)).toMatchObject({ faixa: 2, efetivaPct: 6.3, vigencia: '01/01/2018 a 31/12/2026' })
  expect(efetiva(18_000_000)?.faixa).toBe(1)
  // '9,001' has one decimal too many. Revenue of 1 would fit the readable first band, so a null
  // answer proves that the whole table was dropped.
  const faixas = ['4,5', '9,001'].map(aliquota_nominal => ({
    ate_centavos: 100,
    aliquota_nominal,
    deduzir_centavos: 0,
  }))
  const ilegivel = baseCom('federal.simples.anexo_iv.tabela', faixas)
  // One centavo above the last band, the day after the table expires, and the unreadable table;
  // undefined makes the helper use its default day.
  expect([efetiva(480_000_001), efetiva(1, '2027-01-01'), efetiva(1, undefined, ilegivel)]).toEqual([null, null, null])
})

test('a proposta se compara pela vigilância, mas carrega o impedimento da portaria', () => {
  const cargos = ['Porteiro noturno', 'Auxiliar de Serviços Gerais', 'VIGILANTE armado']
  const [simples, presumido, real] = compararRegimes(cargos.map(familiaDoCargo), undefined, { dia: '2026-06-01' })
  expect(simples).toMatchObject({ totalPct: 4.5, impedimento: expect.stringContaining('Portaria') })
  // 19.53 is 3.65 of PIS/COFINS, 5 of ISS and the 10.88 margin for IRPJ and CSLL.
  expect([presumido?.totalPct, presumido?.porFuncao]).toEqual([19.53, undefined])
  // Security pays 3.65 + 5 = 8.65, while the other two families pay 9.25 + 5 = 14.25. The headline
  // total follows security although the doorman comes first in the input.
  expect([real?.totalPct, real?.porFuncao?.map(({ totalPct }) => totalPct)]).toEqual([8.65, [8.65, 14.25, 14.25]])
  expect(compararRegimes([], 2, { dia: '2027-01-01' })[2]?.totalPct).toBe(2)
  expect(ibsCbsDoAno(2027).map(({ pct }) => pct)).toEqual([null, 0.1])
  // The repeated and blank municipalities leave two. The portaria alert is absent because
  // simplesNacional is not set.
  const alertas = alertasTributariosDaProposta({ cargos, regime: 'real', municipios: ['Rio', ' Rio', '', 'Maricá'] })
  expect(alertas.map(({ titulo }) => titulo.slice(0, 12))).toEqual(['Vigilância é', 'Vigilância e', 'Postos em 2 '])
})

/**
 * Minimal active contract; the cast allows the remaining required fields to be left out.
 */
const contrato = (id: string, resto: Partial<Contrato>) =>
  ({ id, status: 'Ativo', valorMensalCentavos: 1_000_000, ...resto }) as Contrato

/** Confirmar o encerramento não muda o status nem a vigência do contrato. */
const ENCERRADO = [{ contratoId: 'encerrado', tipo: 'concluido', quando: '2026-08-31T15:00:00.000Z' }] as const

test('o aviso lista só quem continuaria retendo o percentual digitado', () => {
  const retencoes = { pccRetido: true, pccPct: 4.65 }
  // Apart from 'digitado', each contract has one reason to be left out: already at 1%, following
  // the law, federal body, ending before 2027, or closed.
  const contratos = [
    contrato('digitado', { retencoes }),
    contrato('um', { retencoes: { ...retencoes, pccPct: 1 } }),
    contrato('lei', { retencoes: { ...retencoes, seguirLei: { pccPct: true } } }),
    contrato('federal', { retencoes: { ...retencoes, orgaoFederal: true } }),
    contrato('acaba', { retencoes, vigenciaFim: '2026-12-31' }),
    contrato('encerrado', { retencoes }),
  ]
  // A FAP of 0 is a value and an empty text is not. The last two differ in when the old value
  // ended: a change in force from January 2027 settles the matter, while one from November 2026
  // does not.
  const empresas = [
    { id: 'zero', fap: 0 },
    { id: 'vazio', fap: '' },
    { id: 'atualizado', fap: 1.2, anteriores: [{ campo: 'fap', ate: '2026-12-31', valor: 1 }] },
    { id: 'corrigido', fap: 1.2, anteriores: [{ campo: 'fap', ate: '2026-10-31', valor: 1 }] },
  ] as Empresa[]
  const em = (hoje: string) =>
    avisosDaReforma({ hoje, contratos, encerramentos: ENCERRADO, empresas, retencoesDoAmbiente: retencoes })
  expect(em('2026-12-01')).toMatchObject({
    contratosComPcc: [{ id: 'digitado' }],
    ambienteComPcc: 4.65,
    fapDe2026: [{ id: 'zero' }, { id: 'corrigido' }],
  })
  // Past the last window the full shape is compared, so a notice that outlived its date would fail
  // here.
  expect(em('2028-01-01')).toEqual({
    ativo: false,
    contratosComPcc: [],
    ambienteComPcc: null,
    cbsSemNumero: false,
    fapDe2026: [],
  })
})

test('a estimativa de 2027 espera a referência da CBS, e a vigilância é cumulativa no lucro real', () => {
  const empresas = [
    { id: 'limpeza', regimeTributario: 'real' },
    { id: 'vigilancia', regimeTributario: 'real', cnaePreponderante: '8011-1/01' },
    { id: 'simples', regimeTributario: 'simples' },
    { id: 'sem' },
  ] as Empresa[]
  // One contract per company, sharing its id, so the expected ids below also tell which company
  // was used.
  const contratos = empresas.map(({ id }) => contrato(id, { empresaId: id }))
  const carteira = {
    empresas,
    contratos: [...contratos, contrato('encerrado', { empresaId: 'limpeza' })],
    encerramentos: ENCERRADO,
  }
  // Without the CBS reference no amounts are given, yet the Simples count and the contracts
  // without a regime are still reported.
  expect(estimativaCbsIbs2027(carteira)).toMatchObject({
    contratos: [],
    cbsPct: null,
    doSimples: 1,
    semRegime: ['sem'],
  })
  // A reference of 91_000 ppm less the reduction gives 9%. Same price, opposite signs: security
  // swaps 36_500 for 86_450, cleaning swaps 92_500 for the same 86_450, and the total is 49_950 −
  // 6_050 = 43_900.
  expect(estimativaCbsIbs2027(carteira, baseCom('reforma.cbs.aliquota_referencia_2027_tcu', 91_000))).toMatchObject({
    cbsPct: 9,
    cbsEstimada: true,
    contratos: [
      { id: 'vigilancia', absorvidoCentavos: 49_950 },
      { id: 'limpeza', absorvidoCentavos: -6_050 },
    ],
    absorvidoNoMesCentavos: 43_900,
  })
})
