/*
 * Checks that what the help says still matches the system it describes. The source of the screens
 * is read from disk as text and mined for labels, and the labels quoted in articles, lessons and
 * roteiro steps are looked up among them. The other tests follow references between the lists, the
 * menu and the files in `public`. Most checks filter down to the offenders and compare them with
 * an empty list, so a failure prints exactly what is wrong. Paths are relative, so the tests must
 * run from the folder that holds `src` and `public`.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { telaDoSistema, telasDoMenu } from '@/sessao/permissoes/registro'
import { telaFeita } from '@/shell/inicio/salas'
import { salas } from '@/telas'
import { midiaDaAula } from '../aulas/midiaDaAula'
import type { IndiceDeRetratos } from '../naTela/foto/retratoDaTela'
import { conteudoDaAjuda } from './conteudo'

const { ARTIGOS, AULAS, TRILHAS, ROTEIRO_DE_IMPLANTACAO, artigoDaTela, artigoPorId } = conteudoDaAjuda
/**
 * The phases are flattened, so the checks below, unique ids included, hold across the whole
 * roteiro and not just inside one phase.
 */
const etapas = ROTEIRO_DE_IMPLANTACAO.flatMap(fase => fase.etapas)

/** O que as telas dizem, com as quebras de linha do código desfeitas. */
const daCasa = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter(nome => /\.tsx?$/.test(nome) && !/\.(test|percurso|medida)\.|ajuda\.ts$|ajuda\/conteudo\//.test(nome))
  .map(nome => readFileSync(`src/${nome}`, 'utf8').replace(/\s+/g, ' '))
  .join('\n')

/** Os textos inteiros da tela, e não as mesmas palavras numa frase, nem entre as aspas dela. */
const ROTULOS = new Set(
  Array.from(daCasa.matchAll(/(?:['`>}]|(?<==)") ?([^'"`<>{}$]{1,90})(?=['"`<{$])/g), ([, texto]) =>
    texto!.replace(/ ?\(?$/, ''),
  ),
)

/**
 * Pulls out what stands between double quotes: 'abra "Férias" e aperte "Lançar"' gives Férias and
 * Lançar. Optional texts, such as a task without `dica`, may come in as undefined and give
 * nothing.
 */
const rotulosDe = (textos: readonly (string | undefined)[]) =>
  textos.flatMap(texto => [...(texto ?? '').matchAll(/"([^"]+)"/g)].map(([, rotulo]) => rotulo!))

test('todo rótulo de que a ajuda fala existe em alguma tela', () => {
  // The questions themselves and the titles are left out, so quotes in them are free; answers,
  // steps, tips, symptoms and remedies are checked.
  const citados = [
    ...ARTIGOS.flatMap(({ resumo, tarefas, perguntas = [], problemas = [] }) =>
      rotulosDe([
        resumo,
        ...tarefas.flatMap(({ passos, dica }) => [...passos, dica]),
        ...perguntas.map(({ resposta }) => resposta),
        ...problemas.flatMap(({ sintoma, oQueFazer }) => [sintoma, oQueFazer]),
      ]),
    ),
    ...rotulosDe(AULAS.flatMap(({ partes }) => partes.flatMap(({ passos }) => passos))),
    ...rotulosDe(etapas.flatMap(({ passos, conferir = [] }) => [...passos, ...conferir])),
  ]
  // The match is exact, capitals and accents included, and the Set lists a label once even if many
  // texts quote it.
  expect([...new Set(citados)].filter(rotulo => !ROTULOS.has(rotulo))).toEqual([])
})

test('toda tela do menu tem um artigo', () => {
  // Screens for which `telaFeita` is false are let off, so a menu entry can exist before its
  // article does.
  expect([...telasDoMenu.keys()].filter(chave => telaFeita(salas, chave) && !artigoDaTela(chave))).toEqual([])
})

test('os artigos, as aulas e o roteiro só falam de telas, artigos e aulas que existem', () => {
  const telas = [...ARTIGOS, ...AULAS].flatMap(item => item.telas)
  // `tela`, like `aula` further down, is optional in a step: the empty list makes flatMap drop the
  // steps without one.
  expect([...telas, ...etapas.flatMap(({ tela }) => tela ?? [])].filter(chave => !telaDoSistema(chave))).toEqual([])
  expect(etapas.filter(({ artigo }) => artigo && !artigoPorId(artigo))).toEqual([])
  const aulas = new Set(AULAS.map(({ id }) => id))
  // The cover of a trilha is the id of a lesson, not a path to an image, so it is checked along
  // with the lessons.
  const citadas = [
    ...TRILHAS.flatMap(trilha => [...trilha.aulas, trilha.capa]),
    ...etapas.flatMap(({ aula }) => aula ?? []),
  ]
  expect(citadas.filter(id => !aulas.has(id))).toEqual([])
})

test('nenhum id se repete, e a tela é do primeiro artigo que fala dela', () => {
  for (const lista of [ARTIGOS, AULAS, TRILHAS, etapas])
    expect(new Set(lista.map(({ id }) => id)).size).toBe(lista.length)
  // Tied to the real content: it breaks if another article that mentions 'funcionarios' comes to
  // be sorted ahead of this one.
  expect(artigoDaTela('funcionarios')?.id).toBe('colaboradores')
  expect(artigoDaTela('')).toBeNull()
})

test('toda aula tem capa', () => {
  // `capa` has to start with a slash, because it is joined straight onto `public`.
  expect(AULAS.map(aula => midiaDaAula(aula).capa).filter(capa => !existsSync(`public${capa}`))).toEqual([])
})

test('toda foto de um passo existe, e o passo também', () => {
  // Each photo takes the steps of its own task along, so that its step number can be checked after
  // the flattening.
  const fotos = ARTIGOS.flatMap(({ tarefas }) =>
    tarefas.flatMap(({ fotos = [], passos }) => fotos.map(f => ({ ...f, passos }))),
  )
  const perdidas = fotos.filter(({ tela, passo, passos }) => {
    // `tela` is written folder:key, so 'ferias:lista' would be looked up as 'lista' in the index
    // of public/aulas/ferias/telas. A folder without an index makes the read throw, and the test
    // then fails on the file instead of listing the photo.
    const [pasta, chave = ''] = tela.split(':')
    const daPasta = `public/aulas/${pasta}/telas`
    const indice = JSON.parse(readFileSync(`${daPasta}/telas.v1.json`, 'utf8')) as IndiceDeRetratos
    // `passo` counts from 1, so photo step 1 is passos[0]; 0 or a number past the last step counts
    // as lost.
    return !passos[passo - 1] || !indice[chave] || !existsSync(`${daPasta}/${indice[chave].arquivo}`)
  })
  expect(perdidas.map(({ tela }) => tela)).toEqual([])
})
