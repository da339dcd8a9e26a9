/*
 * Covers the pricing of a commute, from the fare and the card that pays it to the integrations
 * that make several rides cheaper. Most cases share one small fare table and one integration rule
 * and vary a single property, so that each expected total can be worked out by hand. The later
 * tests cover who may use the single ticket, how routes are ranked, and the warnings given for
 * rules, cards and fares that don't fit. Amounts are in centavos, and dates are passed in rather
 * than read from the clock.
 */
import { describe, expect, test } from 'vitest'
import type { MudancaDeContrato } from '@/cadastro/contrato/tipos'
import type { TrechoDeVt } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { sistemaDaTarifa } from './cartoes'
import { cartoesDosTrechos, pendenciasDosCartoes } from './cartoesDaRota'
import { cobrancasDaRota, custoDiaDaRota } from './cobrancas'
import { integracoesDaPessoa, validarIntegracao } from './integracoes'
import { melhorRota, ordenarRotas } from './rotaTransporte'
import { acharTarifa } from './tarifas'

const DIA = '2026-06-01'
/**
 * Bus and train share a card system and the VLT has another. The cases that refuse an integration
 * across cards depend on that difference.
 */
const TABELA: TarifaVt[] = [
  { id: 'onibus', nome: 'Ônibus', modo: 'onibus', valorCentavos: 470, sistema: 'riocard' },
  { id: 'trem', nome: 'Trem', modo: 'trem', valorCentavos: 500, sistema: 'riocard' },
  { id: 'vlt', nome: 'VLT', modo: 'vlt', valorCentavos: 470, sistema: 'jae' },
]
/**
 * The stretch's own fare is 0, so any cost in the results comes from the table through tarifaId.
 * The mode stays onibus even for the train fare, which shows that the price follows the id.
 */
const trecho = (tarifaId: string, viagensDia = 2): TrechoDeVt => ({
  id: tarifaId,
  descricao: '',
  modo: 'onibus',
  tarifaId,
  tarifaCentavos: 0,
  viagensDia,
})
/**
 * Two rides for 855 at most. Bus plus train costs 970 at full fare, so the rule saves 115 on each
 * trip where both are taken.
 */
const JUNTAS: IntegracaoVt = {
  id: 'j',
  nome: 'Bilhete',
  tarifaIds: ['onibus', 'trem', 'vlt'],
  conducoes: 2,
  tetoCentavos: 855,
}
const com = (...regras: IntegracaoVt[]) => ({ regras, dia: DIA })

describe('custo do dia', () => {
  // Full fare for bus and train, twice each, is 2 × 970 = 1940, and with the rule 2 × 855 = 1710.
  // If the train is taken once, only one trip is paired: 855 + 470 = 1325. Bus and VLT sit on
  // different cards and stay at 4 × 470 = 1880. A price or a ride count that cannot be used leaves
  // the full fare standing, and a stretch with an unreadable number of trips adds nothing, leaving
  // 940.
  test.each([
    ['sem integração', [trecho('onibus'), trecho('trem')], [], 1940],
    ['duas conduções por um preço', [trecho('onibus'), trecho('trem')], [JUNTAS], 1710],
    ['só na viagem em que as duas acontecem', [trecho('onibus'), trecho('trem', 1)], [JUNTAS], 1325],
    ['em cartões diferentes, tarifas cheias', [trecho('onibus'), trecho('vlt')], [JUNTAS], 1880],
    [
      'o preço ilegível não vira viagem de graça',
      [trecho('onibus'), trecho('trem')],
      [{ ...JUNTAS, tetoCentavos: '8,55' as never }],
      1940,
    ],
    ['sem a condução obrigatória', [trecho('onibus'), trecho('trem')], [{ ...JUNTAS, exigeTarifaId: 'vlt' }], 1940],
    ['o que não é trecho fica fora', [null as never, trecho('onibus'), trecho('trem', 'duas' as never)], [], 940],
    ['integração de uma condução não vale', [trecho('onibus'), trecho('trem')], [{ ...JUNTAS, conducoes: 1 }], 1940],
  ])('%s', (_, trechos, regras, custo) => expect(custoDiaDaRota(trechos, TABELA, com(...regras))).toBe(custo))
})

test('a integração que os cartões impedem é dita', () => {
  const { avisos } = cobrancasDaRota([trecho('onibus'), trecho('vlt')], TABELA, com(JUNTAS))
  expect(avisos).toEqual([expect.stringContaining('Riocard Mais e Jaé')])
})

test('o bilhete único pede cartão habilitado', () => {
  // The programme mark is what brings in the card check; without it the rule needs no enabled
  // card.
  const bui: IntegracaoVt = { ...JUNTAS, programa: 'bui' }
  const cartao = { id: 'c', operadora: 'riocard' as const, bui: true }
  const usar = (cartoes: object[]) =>
    integracoesDaPessoa([bui], { valeTransporte: { cartoes: cartoes as [] } }, DIA, fonteDaBase())
  expect(usar([cartao]).regras).toEqual([bui])
  // An inactive card, or one from another operator, counts as no registration even though its bui
  // flag is true.
  expect(usar([{ ...cartao, inativo: true }]).negadas[0]?.motivo).toBe('sem-cadastro')
  expect(usar([{ ...cartao, operadora: 'jae' }]).negadas[0]?.motivo).toBe('sem-cadastro')
})

test('o cartão escolhido na ficha vale mais que o da tabela', () => {
  const escolhido = { ...trecho('vlt'), cartao: 'riocard' }
  const mapa = cartoesDosTrechos({ trechos: [escolhido], tabela: TABELA, integracoes: com() })
  // The derived system is kept beside the chosen one, so the choice can be told from the table's
  // answer, but payment follows the choice.
  expect(mapa.get('vlt')).toMatchObject({ derivado: 'jae', escolhido: 'riocard', pagoEm: ['riocard'] })
})

// Two consecutive days pin the changeover: the new card applies from 2 August 2025 itself. The
// place is written in mixed case on purpose, since matching must not depend on it.
test.each([
  ['2025-08-01', 'riocard'],
  ['2025-08-02', 'jae'],
])('em %s o ônibus municipal do Rio se paga no %s', (dia, sistema) => {
  const abrangencia = { uf: 'rj', municipio: 'RIO DE JANEIRO', escopo: 'municipal' as const }
  expect(sistemaDaTarifa({ modo: 'onibus', abrangencia }, dia).sistema).toBe(sistema)
})

test('entre as rotas, primeiro as que se sabe quanto custam, da mais barata para a mais cara', () => {
  const rota = (modo: 'onibus' | 'trem' | 'metro', duracaoMin: number) => ({
    trechos: [{ modo, linha: '1', operadora: '' }],
    duracaoMin,
    caminhadaMin: 0,
  })
  const rotas = [rota('metro', 10), rota('trem', 20), rota('onibus', 50), rota('onibus', 40)]
  // The metro has no fare in the table, so it comes last although it is the quickest. The two bus
  // routes cost the same and the 40-minute one goes first, then the train at 500. The indices
  // refer to the order of the input.
  expect(ordenarRotas(rotas, TABELA, com()).map(({ indice }) => indice)).toEqual([3, 2, 1, 0])
  expect([melhorRota(rotas, TABELA)?.indice, melhorRota([], TABELA)]).toEqual([3, null])
})

// The rule with id j is listed first and still loses to a, so the result does not depend on the
// order of the list. The rules are passed here as a bare array, without a day.
test('entre duas integrações que economizam o mesmo, vale a de menor id', () =>
  expect(
    cobrancasDaRota([trecho('onibus'), trecho('trem')], TABELA, [JUNTAS, { ...JUNTAS, id: 'a' }]).cobrancas,
  ).toMatchObject([{ tipo: 'integracao', codigo: 'a', vezes: 2, sistema: 'riocard' }]))

// The limit is inclusive: 320520 passes and one centavo more is refused. A declared income above
// it refuses the ticket even when the salary is below. Having no income at all is not a refusal;
// it only raises a warning.
test.each([
  ['no limite', 320_520, null, undefined, 0],
  ['salário acima', 320_521, null, 'renda-acima', 0],
  ['renda declarada acima', 200_000, 400_000, 'renda-acima', 0],
  ['sem renda nenhuma', undefined, null, undefined, 1],
])('o bilhete único de quem está %s', (_, salarioCentavos, rendaDeclaradaCentavos, motivo, avisos) => {
  const cartoes = [{ id: 'c', operadora: 'riocard' as const, bui: true, rendaDeclaradaCentavos }]
  const pessoa = { salarioCentavos, valeTransporte: { cartoes } }
  const usa = integracoesDaPessoa([{ ...JUNTAS, programa: 'bui' }], pessoa, DIA, fonteDaBase())
  expect([usa.negadas[0]?.motivo, usa.avisos.length]).toEqual([motivo, avisos])
})

// The raise from 300000 to 400000 starts on 2026-08-01. In June the earlier salary is still the
// one compared, even when dtEf is a date before June; in September the new one exceeds the limit.
test.each([
  ['2026-06-01', null, []],
  ['2026-06-01', '2026-05-01', []],
  ['2026-09-01', null, ['renda-acima']],
])('o aumento não tira o bilhete único dos meses de antes dele: %s, com efeito desde %s', (dia, dtEf, motivos) => {
  const pessoa = {
    salarioCentavos: 400_000,
    vigenciasContratuais: [
      { aPartirDe: '2026-08-01', dtEf, muda: { salarioCentavos: 400_000 }, antes: { salarioCentavos: 300_000 } },
    ] as unknown as MudancaDeContrato[],
    valeTransporte: { cartoes: [{ id: 'c', operadora: 'riocard' as const, bui: true }] },
  }
  const { negadas } = integracoesDaPessoa([{ ...JUNTAS, programa: 'bui' }], pessoa, dia, fonteDaBase())
  expect(negadas.map(({ motivo }) => motivo)).toEqual(motivos)
})

// Both rules match the same place and day, so neither is more specific. The answer is null with a
// reason, rather than whichever rule happens to come first.
test('duas regras do mesmo lugar com cartões diferentes não escolhem nenhum', () => {
  const regra = { id: 'r', desde: DIA, uf: 'SP', modos: ['trem' as const], fonte: '' }
  const regras = ['jae', 'riocard'].map(sistema => ({ ...regra, sistema }))
  const { sistema, porque } = sistemaDaTarifa(
    { modo: 'trem', abrangencia: { uf: 'SP', escopo: 'municipal' } },
    DIA,
    regras,
  )
  expect([sistema, porque]).toEqual([null, 'o mapa de cartões é ambíguo aqui (Jaé ou Riocard Mais)'])
})

// The warnings are compared in order and in number, so an extra one fails the case too. An id that
// is not in the table does not count as a fare, which leaves the second case with one. In the
// last, 470 is below the 500 of the train, and the required fare is not among those the rule
// covers.
test.each([
  [{}, []],
  [{ tarifaIds: ['onibus', 'removida'] }, ['pelo menos DUAS tarifas']],
  [{ tarifaIds: [], conducoes: 1, tetoCentavos: 0 }, ['Nenhuma tarifa', 'menos de 2 conduções', 'está zerado']],
  [
    { tetoCentavos: 470, exigeTarifaId: 'barca' },
    ['(4.70) é menor que a passagem mais cara que ela cobre (5.00)', 'nunca vai valer'],
  ],
])('a conferência da integração com %j', (parte, avisos) =>
  expect(validarIntegracao({ ...JUNTAS, ...parte }, TABELA)).toEqual(
    avisos.map(aviso => expect.stringContaining(aviso)),
  ),
)

// With only an inactive card, what is missing is an active one. Once an active card exists, the
// questions are about that card and the inactive one is ignored. A card filed under "outra" still
// serves if its written name matches the system.
test.each([
  [[{ inativo: true }], ['ativo']],
  [
    [{ inativo: true }, { bui: true }],
    ['numero', 'renda'],
  ],
  [[{ operadora: 'outra' as const, operadoraNome: 'RioCard', numero: '1' }], []],
])('o que falta nos cartões %j', (partes, campos) => {
  const cartoes = partes.map(parte => ({ id: 'c', operadora: 'riocard' as const, ...parte }))
  expect(pendenciasDosCartoes(cartoes, ['riocard']).map(({ campo }) => campo)).toEqual(campos)
})

// A line number matches whatever its case and decides even when the operator's name fits nothing.
// Without a line match, the operator's name is tried. "Ônibus Real" shares only the generic word
// with the table, and that must not be enough to pick a fare.
test.each([
  ['740d', 'Ônibus Mauá', 'niteroi'],
  ['10', 'Ônibus Costa Verde', 'costa'],
  ['10', 'Ônibus Real', undefined],
])('a tarifa da linha %s, de %s', (linha, operadora, id) => {
  const onibus = TABELA[0]!
  const tabela = [
    onibus,
    { ...onibus, id: 'niteroi', linhas: ['740D'] },
    { ...onibus, id: 'costa', nome: 'Costa Verde' },
  ]
  expect(acharTarifa(tabela, 'onibus', operadora, linha)?.id).toBe(id)
})
