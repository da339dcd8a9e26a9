import type { CartaDeApresentacao, ContadorDasCartas } from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    cartas_apresentacao: CartaDeApresentacao
    cartas_apresentacao_numeracao: ContadorDasCartas
  }
}
