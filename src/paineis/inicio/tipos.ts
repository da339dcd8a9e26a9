import type { Instante } from '@nuvem/comum/valores'

/** Coleção `avisos`: o mural que toda a empresa lê. */
export interface AvisoDoMural {
  id: string
  titulo: string
  mensagem: string
  criadoEm?: Instante
  demo?: true
}

/** Coleção `auditorias`: quanto um posto cumpre do que se combinou com o cliente. */
export interface AuditoriaDeQualidade {
  id: string
  clienteId: string
  postoId: string
  /** De 0 a 100. */
  nota?: number
  /** Um dia, ou um instante, em ISO. */
  data: string
  demo?: true
}
