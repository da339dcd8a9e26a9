/*
 * Checks how a post's rows are validated, which people fall outside the profile their post calls
 * for, how the absence rule reads as text, and how a budget derives its benefit costs from planned
 * headcount. The cases share one small list of profiles and one valid row, and vary them by
 * spreading overrides on top. Expected sums are written out in cents, so a change of rounding, of
 * matching by function or of date limits shows up as a different number.
 */
import { expect, test } from 'vitest'
import type { OutroBeneficio, PerfilBeneficio } from '../tipos'
import { outrosBeneficiosDoOrcado, vtDoOrcado } from './orcado'
import { linhasDoPerfilDoPosto, pessoasForaDoPerfilDoPosto, resumoDaRegraDeAusencia } from './perfilDoPosto'

/**
 * The cast lets a case use any text as the type; the id repeats it, which is enough while no list
 * holds the same type twice.
 */
const outro = (tipo: string, valorCentavos: number, mais = {}) =>
  ({ id: tipo, tipo, desde: '2026-01', valorCentavos, ...mais }) as OutroBeneficio
/**
 * The archived profile comes first on purpose: the budget cases expect A as the first of the list,
 * so archived ones must be passed over. B pays by the month, 26000 over 20 days, which makes 1300
 * a day.
 */
const PERFIS: PerfilBeneficio[] = [
  { id: 'velho', nome: 'Velho', arquivado: true },
  {
    id: 'a',
    nome: 'A',
    cargos: ['Vigia'],
    vtValorDiaCentavos: 1000,
    outros: [
      outro('cesta', 100_00, { desconto: { modo: 'pct', pct: 20 } }),
      outro('saude', 300_00),
      outro('creche', 400_00),
      outro('seguro', 9_00, { ate: '2026-02' }),
    ],
  },
  { id: 'b', nome: 'B', cargos: ['Líder'], vtValorDiaCentavos: 260_00, vtUnidade: 'mes', diasMes: 20 },
]
const LINHA = { perfilId: 'a', motivo: 'contrato' as const, vigenteDe: '2026-01-01' }

// Four of the five rows are bad but three warnings come out, because a row with a blank profile id
// is dropped silently. The surviving row has no id of its own and gets one built from its parts.
test('cada linha torta diz por quê, e as outras valem', () => {
  const avisos: string[] = []
  const linhas = [
    null as never,
    { ...LINHA, perfilId: ' ' },
    { ...LINHA, funcao: 'Vigia', perfilId: 'velho' },
    { ...LINHA, vigenteAte: '2025-01-01' },
    LINHA,
  ]
  expect(linhasDoPerfilDoPosto(linhas, avisos, PERFIS).map(({ id }) => id)).toEqual(['*:a:2026-01-01'])
  expect(avisos).toEqual([
    'Uma linha do perfil do posto está ilegível e não sugere nada.',
    'a linha de Vigia aponta para o perfil "Velho", que está arquivado, e não sugere nada.',
    'a linha de todas as funções termina antes de começar e não sugere nada.',
  ])
})

// In February the Vigia row has not started, so the row for all functions applies and just person
// 3, who has no profile, is outside it. From 1 March the Vigia row wins and the two people holding
// A are outside as well.
test.each([
  ['2026-02-15', [[null, 'a', 1]]],
  [
    '2026-03-10',
    [
      ['Vigia', 'b', 2],
      [null, 'a', 1],
    ],
  ],
])('quem está fora do perfil do posto em %s', (dia, grupos) => {
  const perfisDeBeneficio = [LINHA, { ...LINHA, funcao: 'Vigia', perfilId: 'b', vigenteDe: '2026-03-01' }]
  // Person 2 appears twice and must count once, and the capitals must still match the row for
  // Vigia.
  const pessoas = [...['1', '2', '2'].map(id => ({ id, cargo: 'VIGIA', perfilBeneficioId: 'a' })), { id: '3' }]
  const fora = pessoasForaDoPerfilDoPosto(
    PERFIS,
    { id: 'p', nome: 'P', clienteId: 'c', perfisDeBeneficio },
    pessoas,
    dia,
  )
  expect(fora.map(({ funcao, perfil, pessoas }) => [funcao, perfil.id, pessoas])).toEqual(grupos)
})

// The input names atestado first and VA before VR, yet the text follows the order of the label
// tables.
test('a regra das ausências se lê na ordem das tabelas', () =>
  expect(resumoDaRegraDeAusencia({ motivos: { atestado: { va: false, vr: true }, falta: { vt: true } } })).toBe(
    'falta: VT não desconta · atestado: VR não desconta, VA desconta',
  ))

const vagas = (quantas: Record<string, number>) =>
  Object.entries(quantas).map(([funcao, quantidade]) => ({ funcao, quantidade }))

// The daily figure is weighted by headcount: (2 × 1000 + 1 × 1300) / 3 = 1100. Copeira has no
// profile and borrows A, so (1000 + 1300) / 2 = 1150.
test.each([
  [{ Vigia: 2, Líder: 1 }, 1100, 'funcao', 'Vigia (2) pelo perfil A; Líder (1) pelo perfil B.'],
  [{ Vigia: 2, Líder: 0 }, 1000, 'funcao', '/dia, do perfil A.'],
  [
    { Copeira: 1, Líder: 1 },
    1150,
    'misto',
    'Sem perfil para a função Copeira — usando o primeiro perfil da lista (A).',
  ],
  [{}, 1000, 'recuo', 'não tem colaboradores previstos'],
])('VT do orçado de %j', (quantas, vtValorDiaCentavos, origem, frase) =>
  expect(vtDoOrcado(PERFIS, vagas(quantas))).toMatchObject({
    vtValorDiaCentavos,
    origem,
    texto: expect.stringContaining(frase),
  }),
)

// Cesta costs the company 80% of 10000, times two Vigias, which gives 16000. Saude goes into the
// separate sum, 2 × 30000 = 60000, seguro ended in February, and creche is in neither figure.
test('o orçado soma só a parte da empresa no que vigora, com as adesões à parte', () =>
  expect(outrosBeneficiosDoOrcado(PERFIS, vagas({ Vigia: 2, Copeira: 1 }), '2026-03')).toMatchObject({
    porMesCentavos: 160_00,
    porAdesaoPorMesCentavos: 600_00,
    texto: expect.stringContaining('Sem perfil para Copeira — entram com zero.'),
  }))
