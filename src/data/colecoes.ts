/*
 * Adds the record types of two collections to the shared Colecoes interface.
 */
import type { LiberacaoDeTrava } from './gravacao/travas'
import type { EntradaDaTrilha } from './trilha/mudanca'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    liberacoes_de_trava: LiberacaoDeTrava
    logs: EntradaDaTrilha
  }
}
