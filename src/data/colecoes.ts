import type { LiberacaoDeTrava } from './gravacao/travas'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    liberacoes_de_trava: LiberacaoDeTrava
  }
}
