/*
 * Checks the progress kept for narrated lessons: how much was seen, where to resume, how tracks
 * are ordered and which address leads back to the right step. Most cases use the lesson 'ferias',
 * with two parts of five steps, so each step is worth 10%. Progress is passed in as an object,
 * except at the end, where it goes through a simulated localStorage to test writing and reading
 * together.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { Aula, Trilha } from '../tipos'
import { enderecoDaAula, enderecoDaTrilha, enderecoDeAulasAvulsas } from './enderecos'
import { midiaDaAula } from './midiaDaAula'
import {
  anotarPasso,
  aulasEmAndamento,
  duracaoEmTexto,
  lerProgressoDasAulas,
  ordenarTrilhas,
  type ProgressoDasAulas,
  progressoDaAula,
} from './progressoDasAulas'
import { andar, lerLugar } from './tocar/lugarNaAula'

const aula = (id: string, partes: Record<string, number> = { um: 5, dois: 5 }): Aula => ({
  id,
  titulo: id,
  resumo: '',
  para: '',
  telas: [],
  endereco: `/aulas/${id}/`,
  partes: Object.entries(partes).map(([chave, passos]) => ({
    chave,
    titulo: chave,
    passos: Array.from({ length: passos }, (_, i) => `Passo ${i}`),
  })),
})
const ferias = aula('ferias')
/**
 * The cast lets the cases pass in malformed records, such as a step stored as text.
 */
const de = (daAula: object): ProgressoDasAulas => ({ ferias: daAula }) as ProgressoDasAulas
const ver = (daAula: object, qual = ferias) => progressoDaAula(midiaDaAula(qual), de(daAula))

describe('quanto se viu de uma aula', () => {
  test('nada', () =>
    expect(ver({})).toEqual({ pct: 0, comecou: false, concluida: false, chave: 'um', passo: 1, em: '' }))

  // Out of ten steps, 2.7 counts as 2 and gives 20%; a negative number or a text counts as zero;
  // 99 stops at the part's five steps and gives 50%.
  test.each([
    [2.7, 20],
    [-1, 0],
    ['3', 0],
    [99, 50],
  ])('o passo %j guardado dá %i%%', (passo, pct) => expect(ver({ um: { passo } }).pct).toBe(pct))

  test('continua na parte começada por último, e não na primeira que falta', () => {
    // Both parts are unfinished, so only the dates can make 'dois' win over 'um'.
    const vistas = { um: { passo: 1, em: '2026-11-01' }, dois: { passo: 3, em: '2026-11-02' } }
    expect(ver({ dois: vistas.dois })).toMatchObject({ chave: 'dois', passo: 3 })
    expect(ver(vistas)).toMatchObject({ chave: 'dois', passo: 3, em: '2026-11-02' })
  })

  test('a parte que ganhou passos depois de vista volta a faltar', () => {
    // `de` records how many steps the part had when it was finished. With five it still counts as
    // done; when 'dois' grows to six, the lesson reopens at step 5, the last one seen.
    const vista = { um: { feita: true, de: 5, passo: 5 }, dois: { feita: true, de: 5, passo: 5 } }
    expect(ver(vista)).toMatchObject({ pct: 100, concluida: true })
    expect(ver(vista, aula('ferias', { um: 5, dois: 6 }))).toMatchObject({ concluida: false, chave: 'dois', passo: 5 })
  })

  // Covers broken JSON as well as valid JSON of the wrong shape: both give an empty record and
  // throw nothing.
  test.each(['[1]', '"x"', '{', 'null'])('o registro %s conta como nada visto', texto => {
    expect(lerProgressoDasAulas(texto)).toEqual({})
  })
})

const trilha = (id: string, ...aulas: string[]): Trilha => ({
  id,
  titulo: id,
  resumo: '',
  funcao: '',
  capa: '',
  aulas,
  aprende: [],
})

test('as trilhas: a começada, as da pessoa, as outras; sem aula conhecida, não se lista', () => {
  const todas = ['a', 'b', 'c', 'd', 'ferias'].map(id => aula(id))
  const dela = todas.filter(({ id }) => id === 'a' || id === 'b')
  // 'x' is not a known lesson. 'metade' has two of its four lessons among the person's and counts
  // as theirs; 'um-quarto' has only 'a' and does not. 'vazia' has no known lesson left and drops
  // out.
  const trilhas = [
    trilha('um-quarto', 'a', 'c', 'd', 'x'),
    trilha('metade', 'a', 'b', 'c', 'd'),
    trilha('vazia', 'x'),
    trilha('comecada', 'ferias'),
    trilha('dela-e-comecada', 'a', 'ferias'),
  ]
  // Progress exists only in 'ferias', which makes two tracks started; between them, the person's
  // own comes first.
  const ordem = ordenarTrilhas(trilhas, dela, todas, de({ um: { passo: 1 } }))
  expect(ordem.map(({ trilha, daPessoa }) => [trilha.id, daPessoa])).toEqual([
    ['dela-e-comecada', true],
    ['comecada', false],
    ['metade', true],
    ['um-quarto', false],
  ])
})

test('em andamento, a mexida por último primeiro', () => {
  // 'c' has no record and is left out; 'b' has the later date and goes ahead of 'a'.
  const progresso = { a: { um: { passo: 1, em: '2026-01-01' } }, b: { um: { passo: 1, em: '2026-02-01' } } }
  expect(aulasEmAndamento([aula('a'), aula('b'), aula('c')], progresso).map(({ id }) => id)).toEqual(['b', 'a'])
})

// Durations never show less than one minute, and minutes after the hour take two digits: 3,660
// seconds are 61 minutes, written '1 h 01 min'.
test.each([
  [0, '1 min'],
  [59, '1 min'],
  [3_600, '1 h'],
  [3_660, '1 h 01 min'],
  [7_260, '2 h 01 min'],
])('%i segundos são "%s"', (segundos, texto) => expect(duracaoEmTexto(segundos)).toBe(texto))

test('o endereço continua de onde se parou, e leva a empresa', () => {
  // The company goes in the query and the place in the hash; with no progress or no company, that
  // piece is left out altogether.
  expect(enderecoDaAula(ferias, {}, 'alfa')).toBe('/aulas/ferias/?empresa=alfa')
  expect(enderecoDaAula(ferias, de({ dois: { passo: 2 } }), 'alfa')).toBe('/aulas/ferias/?empresa=alfa#dois-2')
  expect(enderecoDaTrilha('rh', '')).toBe('/aulas/trilha/#rh')
  expect(enderecoDeAulasAvulsas(['a', 'b'], 'alfa')).toBe('/aulas/trilha/?empresa=alfa#aulas=a,b')
})

test('os passos seguem de uma parte à outra, e um endereço velho começa do começo', () => {
  // `parte` counts from zero and `passo` from one. Step 9 does not exist in a part of five, so it
  // is brought back to 5, whereas an unknown part returns to the very beginning.
  expect(lerLugar('#dois-9', ferias)).toEqual({ parte: 1, passo: 5 })
  expect(lerLugar('#sumiu-2', ferias)).toEqual({ parte: 0, passo: 1 })
  expect(andar({ parte: 0, passo: 5 }, ferias, 1)).toEqual({ parte: 1, passo: 1 })
  expect(andar({ parte: 1, passo: 1 }, ferias, -1)).toEqual({ parte: 0, passo: 5 })
  // Null marks the end of the lesson: there is no part after the last one.
  expect(andar({ parte: 1, passo: 5 }, ferias, 1)).toBeNull()
})

describe('o que a aula guarda', () => {
  // Backs the simulated localStorage and is emptied before each test, so that no progress passes
  // from one to the next.
  const guardado = new Map<string, string>()
  beforeEach(() => {
    guardado.clear()
    vi.stubGlobal('localStorage', {
      // A missing key gives null, as in the browser, and not the undefined of a Map.
      getItem: (chave: string) => guardado.get(chave) ?? null,
      setItem: (chave: string, valor: string) => guardado.set(chave, valor),
    })
  })

  test('voltar um passo, ou rever uma parte acabada, não desfaz o que se viu', () => {
    const [um] = midiaDaAula(ferias).partes
    // Step 3 followed by step 1 must still count three steps of ten, hence the 30% below.
    anotarPasso('ferias', um!, 3)
    anotarPasso('ferias', um!, 1)
    expect(progressoDaAula(midiaDaAula(ferias), lerProgressoDasAulas()).pct).toBe(30)
    // Reaching the fifth step finishes the part; going back to step 1 afterwards must leave
    // `passo`, `feita` and `de` as they were.
    anotarPasso('ferias', um!, 5)
    anotarPasso('ferias', um!, 1)
    expect(JSON.parse(guardado.get('tarvo-aulas.v1')!).ferias.um).toMatchObject({ passo: 5, feita: true, de: 5 })
  })
})
