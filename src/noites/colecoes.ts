import type {
  FaturaDeEvento,
  FotoDeConferencia,
  OcorrenciaDoEvento,
  PresencaDeEvento,
  RemessaDeEvento,
  TentativaDePorta,
} from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    eventos_faturas: FaturaDeEvento
    eventos_fotos: FotoDeConferencia
    eventos_ocorrencias: OcorrenciaDoEvento
    eventos_presencas: PresencaDeEvento
    eventos_remessas: RemessaDeEvento
    eventos_tentativas: TentativaDePorta
  }
}
