/*
 * Checks the appearance rules from stored data to the warning given on saving: what
 * normalizarAparencia keeps, which model modeloDaPessoa picks, which colours montarTema derives
 * and which contrasts it complains about. Most cases run against the real ready themes, so
 * changing a colour there can break the expectations here.
 */
import { expect, test } from 'vitest'
import { misturarCores } from '@/data/ui/cor'
import { modeloDaPessoa, normalizarAparencia } from './aparencia'
import { dificeisDeLer, montarTema, problemasDeContraste } from './montarTema'
import { temaPronto, temasProntos } from './temasProntos'

/**
 * Has just the four fields montarTema reads; a null radius means the ready theme's own.
 */
const modelo = (base: string, cores = {}, raio: number | null = null) => ({ base, cores, nome: 'Nosso', raio })

test('do que está guardado fica só o que vale', () => {
  const { modelos, padraoId, pessoaPodeTrocar } = normalizarAparencia({
    modelos: [
      { id: 'noite', nome: 'Não pode ter o nome de um pronto' },
      { id: ' x ', nome: '  ', base: 'noite', raio: 40, cores: { acento: '#ff00aa', topo: 'red', barra: '#12345' } },
      { id: 'x' },
      'lixo',
      { id: 'y', base: 'sumiu', raio: -3, mostrarLogo: false, cores: { texto: '#FFFFFF' } },
      { id: 'z', raio: '10' },
    ],
    padraoId: 'apagado',
    pessoaPodeTrocar: 'sim',
  })
  const vazio = { nome: 'Modelo da empresa', base: 'classico', cores: {}, mostrarLogo: true }
  // The first entry falls because "noite" is a ready theme's id. " x " is trimmed to "x", which
  // makes the next entry a duplicate, and the loose string is no map. A radius of 40 drops to 28,
  // -3 rises to 0 and the text "10" becomes null. "red" and the five-digit code are refused, and
  // "texto" is not a colour a model may change.
  expect(modelos).toEqual([
    { ...vazio, id: 'x', base: 'noite', raio: 28, cores: { acento: '#FF00AA' } },
    { ...vazio, id: 'y', raio: 0, mostrarLogo: false },
    { ...vazio, id: 'z', raio: null },
  ])
  // Only a literal true lets people switch, so "sim" counts as false.
  expect({ padraoId, pessoaPodeTrocar }).toEqual({ padraoId: 'classico', pessoaPodeTrocar: false })
  expect(normalizarAparencia('lixo').modelos).toEqual([])
})

test('a escolha da pessoa vale enquanto a empresa deixa e o modelo existe', () => {
  const aparencia = { modelos: [], padraoId: 'grafite', pessoaPodeTrocar: true }
  expect(modeloDaPessoa(aparencia, 'noite').id).toBe('noite')
  expect(modeloDaPessoa(aparencia, 'apagado').id).toBe('grafite')
  expect(modeloDaPessoa({ ...aparencia, pessoaPodeTrocar: false }, 'noite').id).toBe('grafite')
})

test('as cores que dependem das trocadas vão atrás delas, e as outras ficam', () => {
  const noite = temaPronto('noite')!.cor
  const claro = montarTema(modelo('noite', { acento: '#FFFFFF' }, 4))
  expect(claro).toMatchObject({ id: 'noite', nome: 'Nosso', raio: 4, escura: true })
  expect(claro.cor.acentoTexto).toBe('#0F172A')
  // The weight is 0.2 because this theme is dark; a light one would use 0.12.
  expect(claro.cor.acentoFundo).toBe(misturarCores(noite.cartao, '#FFFFFF', 0.2).toUpperCase())
  // No other colour is derived from fundo, so it alone differs. The equality also needs the ready
  // theme's hex codes to be in capitals already.
  expect(montarTema(modelo('noite', { fundo: '#000000' })).cor).toEqual({ ...noite, fundo: '#000000' })
})

test('avisa do que não se lê, e nenhum tema pronto tem do que avisar', () => {
  expect(temasProntos.flatMap(({ id }) => problemasDeContraste(modelo(id)))).toEqual([])
  expect(problemasDeContraste(modelo('classico', { cartao: '#0F172A' }))).toEqual([
    'O texto fica difícil de ler sobre os cartões (contraste 1,0; o mínimo para ler bem é 4,5).',
    'O texto mais claro some sobre os cartões (contraste 2,4; o mínimo para ler bem é 4,5).',
  ])
})

test('ao salvar, só pergunta pelo modelo que alguém pode vir a usar', () => {
  const aparencia = normalizarAparencia({
    modelos: [
      { id: 'bom', nome: 'Bom' },
      { id: 'ruim', nome: 'Ruim', cores: { fundo: '#0F172A' } },
    ],
    padraoId: 'bom',
  })
  const frase =
    '"Ruim": O texto fica difícil de ler sobre o fundo da tela (contraste 1,0; o mínimo para ler bem é 4,5).'
  // "Ruim" is neither the default nor open to choice here, so it is not reported.
  expect(dificeisDeLer(aparencia)).toEqual([])
  expect(dificeisDeLer({ ...aparencia, padraoId: 'ruim' })).toEqual([frase])
  expect(dificeisDeLer({ ...aparencia, pessoaPodeTrocar: true })).toEqual([frase])
})
