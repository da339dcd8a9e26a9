import type { Ativo } from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    ativos: Ativo
  }
}
