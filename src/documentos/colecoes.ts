import type { Envelope } from './assinaturas/tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    assinaturas: Envelope
  }
}
