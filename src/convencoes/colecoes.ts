import type { Instrumento, Sindicato } from './instrumentos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    instrumentos: Instrumento
    sindicatos: Sindicato
  }
}
