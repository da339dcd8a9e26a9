/*
 * Checks which CBO a cargo's name suggests, whether the real catalogue agrees with the package's
 * occupations, and how the official table is loaded. The suggestion tests use small made-up lists;
 * the catalogue and loading tests use the real data. The two loading tests run in order over a
 * server table that is mocked as absent at first.
 */
import { expect, test, vi } from 'vitest'
import { type TabelaCbo, tabelaSeHouver } from '@/data/tabelas/carregadas'
import { normalizarNomeDeCargo } from '../cargos/nomeDeCargo'
import { catalogoDeOcupacoes, type Ocupacao, type TermoAmbiguo, tituloDoCbo } from './catalogoDeOcupacoes'
import * as oficial from './ocupacoesDoPacote'
import { sugerirCbo } from './sugerirCbo'

// Null stands for a server with no table, which leaves the loading to the occupations of the
// package.
vi.mock('@/data/tabelas/carregadas', () => ({ tabelaSeHouver: vi.fn(async () => null) }))

/**
 * The code "33" is too short on purpose: "Porteiro" matches its term and must still bring no
 * candidate.
 */
const OCUPACOES: Ocupacao[] = [
  { codigo: '111111', titulo: 'Vigilante', termos: ['vigilante', 'guarda'] },
  { codigo: '222222', titulo: 'Vigilante da noite', termos: ['vigilante noturno', 'ronda'] },
  { codigo: '33', titulo: 'Incompleta', termos: ['porteiro'] },
]
/**
 * Both entries fit "Líder de área"; the longer term must win, hence the "longa" expected below.
 */
const AMBIGUOS: TermoAmbiguo[] = [
  { termos: ['lider'], candidatos: ['111111', '5'], maisUsado: '111111', porque: 'curta' },
  { termos: ['lider de area'], candidatos: ['222222', '999999'], maisUsado: '999999', porque: 'longa' },
]

// The longer term decides: in "Guarda de ronda", "guarda" has 6 letters and "ronda" 5, so 111111
// comes first. "Vigilantes" gives nothing, because a term must match whole words.
test.each([
  ['Vigilante', '111111', ['111111']],
  ['Vigilante Noturno', '222222', ['222222', '111111']],
  ['Vigilante / Líder', '111111', ['111111']],
  ['Guarda de ronda', '111111', ['111111', '222222']],
  ['Vigilantes', undefined, []],
  ['Porteiro', undefined, []],
  ['  ', undefined, []],
])('"%s" sugere %s', (nome, codigo, candidatos) => {
  const { sugestao, candidatos: achados } = sugerirCbo(nome, OCUPACOES, AMBIGUOS)
  expect([sugestao?.codigo, achados.map(c => c.codigo)]).toEqual([codigo, candidatos])
})

test('dois códigos com termos do mesmo tamanho não sugerem nenhum', () => {
  // "escolta" and "comboio" have 7 letters each, so neither can win, but both remain as
  // candidates.
  const empate = [
    ...OCUPACOES,
    { codigo: '444444', titulo: '', termos: ['escolta'] },
    { codigo: '555555', titulo: '', termos: ['comboio'] },
  ]
  const { sugestao, candidatos } = sugerirCbo('Escolta de comboio', empate, [])
  expect([sugestao, candidatos.length]).toEqual([null, 2])
})

test('um nome ambíguo nunca se preenche sozinho; o código mais usado vem primeiro', () => {
  expect(sugerirCbo('Líder de área', OCUPACOES, AMBIGUOS)).toMatchObject({
    sugestao: null,
    maisUsado: '999999',
    porque: 'longa',
    candidatos: [
      { codigo: '999999', titulo: '' },
      { codigo: '222222', titulo: 'Vigilante da noite' },
    ],
  })
})

test('o catálogo só tem códigos da tabela oficial, com o título dela', () => {
  const titulos = new Map(oficial.ocupacoes.map(o => [o.codigo, o.titulo]))
  const { ocupacoes, ambiguos } = catalogoDeOcupacoes
  expect(ocupacoes.filter(({ codigo, titulo }) => titulos.get(codigo) !== titulo)).toEqual([])
  expect(ambiguos.flatMap(a => a.candidatos).filter(codigo => !tituloDoCbo(codigo))).toEqual([])
  const termos = [...ocupacoes, ...ambiguos].flatMap(({ termos }) => termos)
  // Terms must already be in normalized form and can't repeat, even between the occupations and
  // the ambiguous ones.
  expect(termos.filter((termo, i) => normalizarNomeDeCargo(termo) !== termo || termos.indexOf(termo) !== i)).toEqual([])
  expect(tituloDoCbo('5173-30')).toBe('Vigilante')
})

test('duas telas pedem a tabela uma vez só; o que falhou se tenta de novo', async () => {
  const { carregarTabelaOficial } = await import('./useTabelaOficial')
  let pedidos = 0
  vi.doMock('./ocupacoesDoPacote', () => {
    // The failure comes from the import itself, so the counter shows that two simultaneous calls
    // shared one attempt.
    pedidos++
    throw new Error('sem rede')
  })
  await expect(Promise.all([carregarTabelaOficial(), carregarTabelaOficial()])).rejects.toThrow()
  expect(pedidos).toBe(1)
  vi.doUnmock('./ocupacoesDoPacote')
  const [uma, outra] = await Promise.all([carregarTabelaOficial(), carregarTabelaOficial()])
  // `toBe` compares identity: both calls must receive the same object, not two equal tables.
  expect(uma).toBe(outra)
  expect([uma.titulos.get('517330'), uma.titulos.size > 2_600, uma.inteira]).toEqual(['Vigilante', true, false])
})

test('carregada no servidor, a classificação traz os outros nomes de cada ocupação', async () => {
  // The test before left a table with `inteira` false; getting true here means that one isn't kept
  // as the final answer once the server has its own.
  const { carregarTabelaOficial } = await import('./useTabelaOficial')
  const item = (titulo: string) => [{ codigo: '517330', titulo }]
  vi.mocked(tabelaSeHouver).mockResolvedValue({
    ocupacoes: item('Vigilante'),
    sinonimos: item('Rondante'),
  } as TabelaCbo)
  expect(await carregarTabelaOficial()).toMatchObject({ inteira: true, sinonimos: item('Rondante') })
})
