import type { EspecieDeChave } from './catalogo'

export interface DonoDaChave {
  id: string
  nome: string
}

/** A chave já é de outro registro. */
export class ChaveDuplicada extends Error {
  override name = 'ChaveDuplicada'
  /** Com código próprio, um nome como "Network Ltda" na frase não passa por falha de rede. */
  readonly code = 'chave-duplicada'
  readonly existenteId: string
  readonly existenteNome: string
  constructor(
    readonly colecao: string,
    readonly especie: EspecieDeChave,
    { id, nome }: DonoDaChave,
  ) {
    super(`Já existe um cadastro com este ${especie.rotulo}: ${nome || 'sem nome'}.`)
    this.existenteId = id
    this.existenteNome = nome
  }
}

export const ehChaveDuplicada = (erro: unknown): erro is ChaveDuplicada => erro instanceof ChaveDuplicada
