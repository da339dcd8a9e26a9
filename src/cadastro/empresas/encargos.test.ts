/*
 * Checks how a company's payroll charges are chosen, from the percentage the law gives to the
 * source that wins, and when a typed value counts as different from the law. It also covers the
 * apprentice's FGTS and the apprentice quota.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { cotaDeAprendizes } from '@/folha/parametros/cotaDeAprendizes'
import { divergenciasDosEncargos, encargosDaEmpresa, fgtsPctDaPessoa } from './encargos'
import { encargosPelaLei } from './encargosPelaLei'

const VIGILANCIA = { regime: 'presumido', cnae: '8011-1/01', fap: 1 }

// Each row overrides part of VIGILANCIA. A FAP of 1.1234 adds 3 × 0.1234 = 0.3702 to 28.8, giving
// 29.1702; an impossible FAP counts as 1 and leaves a pending note.
test.each([
  ['FAP neutro', {}, 28.8, undefined],
  ['FAP de quatro casas', { fap: 1.1234 }, 29.1702, undefined],
  ['FAP impossível', { fap: 2.5 }, 28.8, 'o FAP digitado (2,5) está fora da faixa possível (0,5000 a 2,0000)'],
  ['atividade fora da tabela', { cnae: '6201501' }, 28.8, 'o CNAE 6201-5/01 não está na tabela'],
  ['Simples dentro do DAS', { regime: 'simples', anexoSimples: 'I-III', cnae: '' }, 0, undefined],
  ['Simples sem anexo nem FAP', { regime: 'simples', fap: null }, 23, 'o anexo do Simples não está na ficha'],
])('o INSS patronal com %s', (_, mais, pct, pendencia) => {
  const lei = encargosPelaLei({ ...VIGILANCIA, ...mais })!
  // Only the start of the first note is compared. When none is expected, slice gets undefined and
  // keeps the whole text, so an unexpected note fails the row.
  expect([lei.inssPatronalPct, lei.estimado, lei.pendencias[0]?.slice(0, pendencia?.length)]).toEqual([
    pct,
    !!pendencia,
    pendencia,
  ])
})

const ALFA = { id: 'alfa', nome: 'Alfa', regimeTributario: 'real', cnaePreponderante: '8121400', fap: 0.5 } as const
/**
 * 26 differs from the law's 27.3 and from the default 20, so the number alone shows which source
 * won.
 */
const NO_DP = { empresas: [{ empresaId: 'alfa', inssPatronalPct: 26 }] }

// In order of precedence. In the second row the record has only the FGTS, yet it still beats the
// parameters.
test.each([
  ['o digitado, ainda que zero', { ...ALFA, encargos: { inssPatronalPct: 0 } }, NO_DP, 0, false],
  ['a lei, se a ficha só tem o FGTS', { ...ALFA, encargos: { fgtsPct: 8 } }, NO_DP, 27.3, true],
  ['os parâmetros do DP', ALFA, NO_DP, 26, false],
  ['o regime', ALFA, null, 27.3, false],
  ['uma estimativa', { id: 'alfa', nome: 'Alfa' }, null, 20, true],
])('nos encargos da empresa vale %s', (_, empresa, parametros, inssPatronalPct, estimado) => {
  const { patronalEstimado, ...encargos } = encargosDaEmpresa([empresa], parametros, 'alfa')
  expect(encargos).toMatchObject({ empresaId: 'alfa', inssPatronalPct, fgtsPct: 8, provisaoFeriasPct: 11.11 })
  expect(!!patronalEstimado).toBe(estimado)
})

test('o FGTS do aprendiz é 2%', () =>
  expect(
    ['Jovem Aprendiz', 'CLT'].map(vinculo => fgtsPctDaPessoa({ fgtsPct: 8 }, { vinculo }, '2026-11', fonteDaBase())),
  ).toEqual([2, 8]))

// 27.304 is 0.004 away and tolerated; 27.295 is 0.005 away and reported.
test.each([
  [27.3, []],
  [27.304, []],
  [27.295, [27.3]],
])('%d digitado contra 27,3 da lei', (inssPatronalPct, daLei) =>
  expect(
    divergenciasDosEncargos({ ...ALFA, encargos: { inssPatronalPct } }).map(({ valorDaLei }) => valorDaLei),
  ).toEqual(daLei),
)

test.each([
  [100, 3, { minimo: 5, maximo: 15, faltam: 2, cumpre: false }],
  [100, 17, { excedem: 2, cumpre: false }],
  [4, 1, { cumpre: true, frase: 'Cota cumprida: 1 aprendiz para um mínimo de 1 (base de 4).' }],
  [0, 0, { frase: 'Nenhum trabalhador na base da cota — nada a cumprir.' }],
])('a cota de %i na base com %i aprendizes', (base, aprendizes, esperado) => {
  const varios = (length: number, pessoa: object) => Array.from({ length }, () => ({ empresaId: 'alfa', ...pessoa }))
  // Four groups of 30 that must not enter the base. The spaces and lower case in ' vigilante '
  // must still match the cargo 'Vigilante'.
  const pessoas = [
    ...varios(base, { cargo: 'Porteiro' }),
    ...varios(aprendizes, { vinculo: 'Jovem Aprendiz' }),
    ...[{ cargo: ' vigilante ' }, { ativo: false }, { empresaId: 'beta' }, { vinculo: 'Freelancer' }].flatMap(deFora =>
      varios(30, deFora),
    ),
  ]
  const cota = cotaDeAprendizes({ cargos: [{ nome: 'Vigilante', contaNaCota: false }], pessoas, empresaId: 'alfa' })
  expect(cota).toMatchObject({ ...esperado, baseContada: base, pessoasForaDaBase: 30 })
})
