/*
 * Turns folder paths into one stored form and builds everything else on it: the filter, the tree
 * with its counts and the check of a new folder. A path has up to four names separated by slashes.
 * normalizarPasta gives three kinds of result that callers must tell apart: a usable path, an
 * empty string for no folder, and null for an invalid path.
 */
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import type { Envelope, PastaDeAssinaturas } from '../tipos'

export const LIMITE_DO_NOME_DA_PASTA = 60
const NIVEIS = 4

/**
 * Empty pieces are dropped before the levels are counted, so "a//b" is the two-level path "a/b".
 * The length is measured after the spaces are collapsed. With no names left the check passes, and
 * the result is an empty string and not null.
 */
const normalizar = lembrando((texto): string | null => {
  const niveis = texto
    .split('/')
    .map(nivel => nivel.trim().replace(/\s+/g, ' '))
    .filter(Boolean)
  const serve =
    niveis.length <= NIVEIS && niveis.every(nivel => nivel.length <= LIMITE_DO_NOME_DA_PASTA && !/[\\<>]/.test(nivel))
  return serve ? niveis.join('/') : null
})

/** O caminho como se guarda; "" é nenhuma pasta, e nulo, um caminho que não serve. */
export const normalizarPasta = (texto: unknown): string | null => normalizar(String(texto ?? ''))

/** A escolha de quem procura os documentos sem pasta: nenhum caminho guardado é uma barra. */
export const SEM_PASTA = '/'

/** Se a pasta é a escolhida ou fica dentro dela; sem escolha, todas servem. */
export function pastaDentroDe(pasta: unknown, filtro: string): boolean {
  if (!filtro) return true
  const caminho = normalizarPasta(pasta)
  // The slash added to the filter keeps neighbours out: with "RH", "RH/Admissão" matches and "RHX"
  // does not. The folder is normalised here but the filter is compared as given, so it must
  // already be in stored form.
  return caminho !== null && (caminho === filtro || caminho.startsWith(`${filtro}/`))
}

export interface NoDaArvoreDePastas {
  /** O último nome do caminho. */
  nome: string
  caminho: string
  /** Os documentos desta pasta e das que ficam dentro dela. */
  total: number
  filhos: NoDaArvoreDePastas[]
}

/**
 * Walks the path from the root, creating the nodes that are missing and adding quantos to each one
 * passed. One document in "RH/Admissão" therefore adds 1 to RH and 1 to Admissão, so a parent's
 * total already includes its children. Names must match exactly to share a node.
 */
function plantar(raizes: NoDaArvoreDePastas[], caminho: string, quantos: number): void {
  let nivel = raizes
  let ate = ''
  for (const nome of caminho.split('/')) {
    ate = ate ? `${ate}/${nome}` : nome
    let no = nivel.find(irmao => irmao.nome === nome)
    if (!no) {
      no = { nome, caminho: ate, total: 0, filhos: [] }
      nivel.push(no)
    }
    no.total += quantos
    nivel = no.filhos
  }
}

/**
 * Sorts in place, children first, which is why the result of the recursive call can be ignored.
 */
function emOrdem(nos: NoDaArvoreDePastas[]): NoDaArvoreDePastas[] {
  for (const { filhos } of nos) emOrdem(filhos)
  return nos.sort((a, b) => compararTexto(a.nome, b.nome))
}

/** Um caminho por documento. */
function arvoreDePastas(caminhos: readonly unknown[], criadas: readonly unknown[] = []): NoDaArvoreDePastas[] {
  const raizes: NoDaArvoreDePastas[] = []
  const plantarTodos = (textos: readonly unknown[], quantos: number) => {
    for (const texto of textos) {
      const caminho = normalizarPasta(texto)
      // Both null and the empty string are skipped, so documents with an invalid path or with no
      // folder are not counted anywhere.
      if (caminho) plantar(raizes, caminho, quantos)
    }
  }
  plantarTodos(caminhos, 1)
  // Created folders are planted with 0: they appear even when empty and do not change the count of
  // a folder that documents already use.
  plantarTodos(criadas, 0)
  return emOrdem(raizes)
}

export const arvoreComPastasCriadas = (
  envelopes: readonly Pick<Envelope, 'pasta'>[],
  pastasCriadas: readonly Pick<PastaDeAssinaturas, 'caminho'>[],
): NoDaArvoreDePastas[] =>
  arvoreDePastas(
    envelopes.map(({ pasta }) => pasta),
    pastasCriadas.map(({ caminho }) => caminho),
  )

/**
 * Flattens the tree with each parent before its children, keeping the order of the siblings.
 */
export const caminhosDaArvore = (nos: readonly NoDaArvoreDePastas[]): string[] =>
  nos.flatMap(({ caminho, filhos }) => [caminho, ...caminhosDaArvore(filhos)])

const FALTA_O_NOME = 'Digite o nome da pasta.'

export function conferirNovaPasta(
  texto: string,
  existentes: readonly string[],
): { caminho: string; erro?: undefined } | { erro: string } {
  if (!texto.trim()) return { erro: FALTA_O_NOME }
  const caminho = normalizarPasta(texto)
  if (caminho === null)
    return {
      erro: `Nome inválido: até ${NIVEIS} níveis separados por "/", até ${LIMITE_DO_NOME_DA_PASTA} letras cada, sem \\ < >.`,
    }
  // Reached by text such as "//", which is not blank but has no names in it.
  if (!caminho) return { erro: FALTA_O_NOME }
  const igual = normalizarTexto(caminho)
  // Compares without regard to case or accents, so "rh/admissao" is refused when "RH/Admissão"
  // exists.
  return existentes.some(existente => normalizarTexto(existente) === igual)
    ? { erro: `A pasta "${caminho}" já existe.` }
    : { caminho }
}
