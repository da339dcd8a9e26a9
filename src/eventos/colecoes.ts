import type { Prestador } from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    prestadores: Prestador
  }
}
