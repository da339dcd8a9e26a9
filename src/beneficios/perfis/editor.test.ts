/*
 * Checks the profile editing helpers together: percentage adjustments, discount rules, coverage by
 * role, PAT divergences, giving a profile to a group and keeping removed profiles in the list.
 * Most cases share the profiles `A` and `B` and the small `ficha` builder, so changing their
 * amounts or days changes expected numbers in several tests.
 */
import { describe, expect, test } from 'vitest'
import type { PerfilBeneficio, RegraDeDesconto } from '../tipos'
import { coberturaDasFuncoes, divergenciasNoPat } from './cobertura'
import {
  candidatosAoPerfil,
  FILTROS_DO_GRUPO,
  filtrarGrupo,
  resultadoDoGrupo,
  resumoDoGrupo,
  textoDaConfirmacao,
} from './grupo'
import { perfilNaCompetencia } from './perfis'
import { comOPassadoSalvo, reajustarPerfil } from './reajuste'
import { separarOsRemovidos } from './remocao'
import { descontoNoPerfil } from './valoresDoPerfil'

/**
 * Over 22 days `A` is worth 66000 cents of VR and `B` 55000; the group test relies on that gap of
 * 11000.
 */
const A: PerfilBeneficio = { id: 'a', nome: 'A', cargos: ['Vigia'], vrValorDiaCentavos: 3000, diasMes: 22 }
const B: PerfilBeneficio = { id: 'b', nome: 'B', vrValorDiaCentavos: 2500, diasMes: 22 }
const ficha = (id: string, cargo: string, perfilBeneficioId = '') => ({
  id,
  nome: id,
  cargo,
  perfilBeneficioId,
  empresaId: 'e',
})

describe('reajuste', () => {
  // `A` has no VA value, so of the two fields asked for only VR is expected among the changes.
  const reajustar = (pct: number, perfil = A, aPartirDe = '2026-05') =>
    reajustarPerfil(perfil, { pct, aPartirDe, campos: ['vrValorDiaCentavos', 'vaValorCentavos'] }, { em: '' })
  // 3000 plus 4.5% is 3135. Zero, 101 and -51 are expected to give no result, and so is 0.001,
  // where 3000.03 is still 3000 in whole cents.
  test.each([
    [4.5, 3135],
    [-10, 2700],
    [0, null],
    [101, null],
    [-51, null],
    [0.001, null],
  ])('de %d%%', (pct, depois) =>
    expect(reajustar(pct)?.mudancas ?? null).toEqual(depois && [{ campo: 'vrValorDiaCentavos', antes: 3000, depois }]),
  )
  // The saved value is 3000 and 4000 is typed over it. April keeps 3000, May has 4000 plus 10%,
  // which is 4400, and July adds 10% to that unsaved May value, giving 4840.
  test('o valor digitado e não salvo não vai para os meses de antes; o de uma versão ainda não salva fica', () => {
    const maio = comOPassadoSalvo(reajustar(10, { ...A, vrValorDiaCentavos: 4000 })!.perfil, A)
    const julho = comOPassadoSalvo(reajustar(10, maio, '2026-07')!.perfil, A)
    expect(['2026-04', '2026-05', '2026-07'].map(mes => perfilNaCompetencia(julho, mes).vrValorDiaCentavos)).toEqual([
      3000, 4400, 4840,
    ])
  })
})

// A percentage of 150 is held at 100. For VR a plain percentage goes to `vrCoparticipacaoPct` and
// leaves `vrDesconto` null.
test.each<['VT' | 'VR' | 'VA', RegraDeDesconto | null, object]>([
  ['VT', null, { vtDesconto: null }],
  ['VT', { base: 'usado', pct: 150 }, { vtDesconto: { base: 'usado', pct: 100, fixoCentavos: null } }],
  ['VR', { base: 'usado', pct: 30 }, { vrDesconto: null, vrCoparticipacaoPct: 30 }],
  ['VA', { base: 'fixo', fixoCentavos: 5000 }, { vaDesconto: { base: 'fixo', pct: null, fixoCentavos: 5000 } }],
])('desconto do %s: %j', (vale, regra, mudanca) => expect(descontoNoPerfil(vale, regra)).toEqual(mudanca))

test('a tabela junta as grafias de uma função e põe primeiro quem está sem perfil', () => {
  const { linhas, totais } = coberturaDasFuncoes({
    perfis: [A],
    cargos: [
      { nome: 'Vigia', ativo: true },
      { nome: 'Copeira', ativo: true },
      { nome: 'Ascensorista', ativo: false },
    ],
    fichas: [ficha('1', 'VIGIA', 'a'), ficha('2', 'vigia ', 'apagado'), ficha('3', 'Vigia'), ficha('4', '')],
  })
  // The id "apagado" matches no profile, so person 2 counts both as without profile and as having
  // a deleted one. The inactive Ascensorista has no records and gets no row.
  expect(linhas.map(l => [l.funcao, l.pessoas, l.semPerfil.length, l.perfilApagado, l.perfil?.id])).toEqual([
    ['Vigia', 3, 2, 1, 'a'],
    ['Sem função na ficha', 1, 1, 0, undefined],
    ['Copeira', 0, 0, 0, undefined],
  ])
  // The one role without profile is Copeira; the row for people with no role is not counted as a
  // role.
  expect(totais).toEqual({ pessoas: 4, comPerfil: 1, semPerfil: 3, funcoesSemPerfil: 1 })
})

test.each([
  ['outro valor', B, {}, 1],
  ['o mesmo valor por mês', { ...A, id: 'b', vrUnidade: 'mes' as const }, {}, 1],
  ['o mesmo valor', { ...A, id: 'b' }, {}, 0],
  ['outro valor, fora do PAT', B, { patPorEmpresa: {} }, 0],
  ['outro valor, com a convenção por cima', B, { cobertoPelaConvencao: () => true }, 0],
])('no PAT, um segundo perfil com %s', (_, outro, mais, quantas) => {
  const fichas = [ficha('1', '', 'a'), ficha('2', '', 'b')]
  // `mais` is spread last so that a case can replace `patPorEmpresa` and take the company out of
  // the PAT.
  expect(divergenciasNoPat({ fichas, perfis: [A, outro], patPorEmpresa: { e: true }, ...mais })).toHaveLength(quantas)
})

describe('dar a um grupo', () => {
  const pessoas = candidatosAoPerfil(
    [
      ficha('Ana', 'Vigia'),
      ficha('Bia', 'Copeira', 'apagado'),
      ficha('Caio', 'Vigia', 'b'),
      ficha('Davi', 'Vigia', 'a'),
    ],
    new Map([['Caio', [{ postoId: 'p', clienteId: 'c' }]]]),
  )
  // Bia's id is not in the set of existing profiles, so the default filter lists her with Ana as
  // having none.
  test.each([
    [{}, 'Ana Bia'],
    [{ perfilHoje: 'outro' }, 'Caio'],
    [{ perfilHoje: 'todos', funcao: 'vigia' }, 'Ana Caio Davi'],
    [{ perfilHoje: 'todos', clienteId: 'c' }, 'Caio'],
    [{ busca: 'copeira' }, 'Bia'],
  ] as const)('filtro %j', (filtros, nomes) =>
    expect(
      filtrarGrupo(pessoas, { ...FILTROS_DO_GRUPO, ...filtros }, 'a', new Set(['a', 'b']))
        .map(({ nome }) => nome)
        .join(' '),
    ).toBe(nomes),
  )
  test('cada pessoa conta uma vez, e quem já tem o perfil não pesa', () => {
    const resumo = resumoDoGrupo({ perfis: [A, B], perfilAlvoId: 'a', pessoas: [...pessoas, ...pessoas] })
    // Ana and Bia have no profile and add 66000 each; Caio moves from `B` to `A` and adds 11000.
    // Davi already has `A` and adds nothing.
    expect(resumo).toMatchObject({ total: 3, trocam: 1, jaTem: 1, diferencaMesCentavos: 2 * 660_00 + 110_00 })
    expect(textoDaConfirmacao(resumo, 'A')).toMatch(/^1 pessoa vai trocar de perfil \(1 de "B"\) para "A"\./)
  })
  test('das falhas, só as primeiras têm nome', () =>
    expect(resultadoDoGrupo('A', 10, [...'1234567'])).toBe(
      'Perfil dado a 3 de 10. Não gravou: 1; 2; 3; 4; 5 … e mais 2',
    ))
})

test('o perfil removido segue na lista que a página grava, até o servidor tirá-lo', () => {
  const [meu, novo] = [
    { ...B, nome: 'meu' },
    { ...A, id: 'novo' },
  ]
  // `A` is missing from the edited list, so it is reported as removed yet kept; for `B` the edited
  // copy takes the place of the saved one.
  expect(separarOsRemovidos([A, B], [meu, novo])).toEqual({ removidos: [A], lista: [A, meu, novo] })
})
