/*
 * Finds the field keys written between double braces in a model, with textosDoBloco choosing which
 * texts of each block are searched.
 */
import type { BlocoDoModelo, ModeloDeDocumento } from '../modelo'

/**
 * Spaces inside the braces are accepted, but a key with an accent or a hyphen does not match,
 * since \w covers ASCII letters, digits and underscore.
 */
export const CAMPO_NO_TEXTO = /\{\{\s*([\w.]+)\s*\}\}/g

/** Os textos do bloco que podem ter campos. */
export function textosDoBloco(bloco: BlocoDoModelo): string[] {
  switch (bloco.tipo) {
    case 'titulo':
    case 'texto':
    case 'destaque':
      return [bloco.texto]
    case 'clausula':
      return [bloco.titulo, bloco.texto]
    case 'lista':
      return bloco.itens
    case 'quadro':
      return [bloco.titulo ?? '', ...bloco.linhas.flatMap(({ rotulo, valor }) => [rotulo, valor])]
    case 'assinaturas':
      return bloco.lados.flatMap(({ nome, detalhe = '' }) => [nome, detalhe])
    default:
      return []
  }
}

/**
 * Lowercasing comes before the Set, so {{Empresa.Nome}} and {{empresa.nome}} count as one key,
 * kept in order of first appearance.
 */
const chavesDosTextos = (textos: readonly string[]): string[] => [
  ...new Set(textos.flatMap(texto => Array.from(texto.matchAll(CAMPO_NO_TEXTO), ([, chave]) => chave!.toLowerCase()))),
]

export const chavesDoTexto = (texto: string): string[] => chavesDosTextos([texto])

export const chavesDoModelo = ({
  titulo,
  rodape,
  blocos,
}: Pick<ModeloDeDocumento, 'titulo' | 'rodape' | 'blocos'>): string[] =>
  chavesDosTextos([titulo, rodape, ...blocos.flatMap(textosDoBloco)])

/**
 * Condition keys come out as stored, neither lowercased nor deduplicated.
 */
export const chavesDasCondicoes = (blocos: readonly BlocoDoModelo[]): string[] => blocos.flatMap(({ se }) => se ?? [])
