/*
 * Adds the instrumentos and sindicatos collections, with their document types, to Colecoes.
 */
import type { Instrumento, Sindicato } from './instrumentos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    instrumentos: Instrumento
    sindicatos: Sindicato
  }
}
