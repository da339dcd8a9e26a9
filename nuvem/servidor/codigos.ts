import type { Banco } from './banco'
import type { DestinoDoLink } from './links'

/** Os códigos de seis números que abrem alguma coisa a quem não tem conta, e a sessão que nasce deles. */
export class Codigos {
  constructor(private readonly banco: Banco) {}

  /** Um código novo para este contato; o anterior deixa de valer. Quem chama o manda, e não o guarda. */
  criar(_destino: DestinoDoLink, _contato: string, _origem: string): Promise<string> {
    throw new Error(`Falta escrever: ${this.banco}`)
  }

  /** Troca o código por uma sessão de `minutos`, que só abre este destino. */
  conferir(
    _destino: DestinoDoLink,
    _contato: string,
    _codigo: string,
    _minutos: number,
    _origem: string,
  ): Promise<string> {
    throw new Error('Falta escrever')
  }

  /** O contato de quem abriu a sessão; lança quando ela não vale neste destino. */
  sessao(_destino: DestinoDoLink, _token: string): Promise<string> {
    throw new Error('Falta escrever')
  }

  /** Derruba o código e as sessões do contato; sem ele, os de todos. */
  encerrar(_destino: DestinoDoLink, _contato?: string): Promise<void> {
    throw new Error('Falta escrever')
  }
}
