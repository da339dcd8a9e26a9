import type { FaturaDeEvento, FotoDeConferencia, PresencaDeEvento, RemessaDeEvento, TentativaDePorta } from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    eventos_faturas: FaturaDeEvento
    eventos_fotos: FotoDeConferencia
    eventos_presencas: PresencaDeEvento
    eventos_remessas: RemessaDeEvento
    eventos_tentativas: TentativaDePorta
  }
}
