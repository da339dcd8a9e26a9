import type {
  FaturaDeEvento,
  FotoDeConferencia,
  FotoEmLista,
  OcorrenciaDoEvento,
  PresencaDeEvento,
  RemessaDeEvento,
  TentativaDePorta,
} from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    eventos_faturas: FaturaDeEvento
    eventos_fotos: FotoDeConferencia
    eventos_fotos_em_lista: FotoEmLista
    eventos_ocorrencias: OcorrenciaDoEvento
    eventos_presencas: PresencaDeEvento
    eventos_remessas: RemessaDeEvento
    eventos_tentativas: TentativaDePorta
  }
}
