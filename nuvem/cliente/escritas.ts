/*
 * Builds the plain `Escrita` objects that describe a change to one document, taking the path from
 * its reference and encoding the data on the way; nothing is sent or stored here.
 */
import type { Escrita } from '../comum/escrita'
import { codificar, type DadosCrus } from '../comum/valores'
import type { ReferenciaDoDocumento } from './referencias'

export type OpcoesDaEscrita = Pick<Escrita, 'conta'>
export interface OpcoesDoGravar extends OpcoesDaEscrita {
  /**
   * Picks the op: true gives 'mesclar', false or absent gives 'gravar'.
   */
  merge?: boolean
}

const crus = (dados: object): DadosCrus => codificar(dados) as DadosCrus
/**
 * A falsy `conta` leaves the key out entirely instead of setting it to undefined.
 */
const seConta = ({ conta }: OpcoesDaEscrita): OpcoesDaEscrita => (conta ? { conta } : {})

export const gravacao = (
  { caminho }: ReferenciaDoDocumento,
  dados: object,
  { merge = false, ...opcoes }: OpcoesDoGravar = {},
): Escrita => ({ op: merge ? 'mesclar' : 'gravar', caminho, dados: crus(dados), ...seConta(opcoes) })

export const criacao = ({ caminho }: ReferenciaDoDocumento, dados: object, opcoes: OpcoesDaEscrita = {}): Escrita => ({
  op: 'criar',
  caminho,
  dados: crus(dados),
  ...seConta(opcoes),
})

export const atualizacao = (
  { caminho }: ReferenciaDoDocumento,
  patch: object,
  opcoes: OpcoesDaEscrita = {},
): Escrita => ({ op: 'atualizar', caminho, dados: crus(patch), ...seConta(opcoes) })

/**
 * Has no `dados` key, so the queue, which tests `'dados' in e`, takes only the document's id from
 * it.
 */
export const exclusao = ({ caminho }: ReferenciaDoDocumento, opcoes: OpcoesDaEscrita = {}): Escrita => ({
  op: 'apagar',
  caminho,
  ...seConta(opcoes),
})
