/*
 * Words the outcome of bringing in the old stock, as texts with a success or error type for the
 * caller to show. A complete answer goes through `frasesDaMigracao`, which gives one or two
 * sentences; a thrown error goes through `fraseDaFalhaAoTrazer`, which gives a single text.
 */
import { motivoDoErro } from '@/sessao/erros/frases'
import type { AcoesDoAlmoxarifado } from '../saldos/acoes'

type Resposta = AcoesDoAlmoxarifado['migrarEstoqueAntigo']['responde']

export interface FraseDaMigracao {
  texto: string
  tipo: 'success' | 'error'
}

const NOMES_A_VISTA = 4

/** O que se diz depois de trazer: o que veio e o que ficou de fora. */
export function frasesDaMigracao({ itens, documentos, naoTrazidos }: Resposta): FraseDaMigracao[] {
  const frases: FraseDaMigracao[] = []
  if (itens > 0) {
    const entradas = documentos.map(({ numero }) => numero).join(', ')
    const trazidos = `${itens} ${itens === 1 ? 'item trazido' : 'itens trazidos'} para o almoxarifado`
    // With no documents the joined text is empty, so the whole clause, dash included, drops out of
    // the sentence.
    const abertura = entradas && ` — entrada de abertura ${entradas}`
    frases.push({ texto: `${trazidos}${abertura}. Confira a categoria e as fotos de cada um.`, tipo: 'success' })
  } else if (!naoTrazidos.length)
    frases.push({ texto: 'O estoque antigo já estava todo no almoxarifado.', tipo: 'success' })
  // Not an alternative to the block above: a partial migration gives a success sentence followed
  // by an error one. When nothing came and something was left out, only the error is returned.
  if (naoTrazidos.length) {
    const ficaram = `${naoTrazidos.length} ${naoTrazidos.length === 1 ? 'item ficou' : 'itens ficaram'} de fora`
    const quais = naoTrazidos.slice(0, NOMES_A_VISTA).map(({ nome, motivo }) => `${nome} (${motivo})`)
    const resto = naoTrazidos.length > NOMES_A_VISTA ? '…' : ''
    frases.push({ texto: `${ficaram}: ${quais.join('; ')}${resto}.`, tipo: 'error' })
  }
  return frases
}

export const fraseDaFalhaAoTrazer = (erro: unknown): string =>
  `Não consegui trazer o estoque antigo: ${motivoDoErro(erro)}. Clique de novo: o que já veio não se repete.`
