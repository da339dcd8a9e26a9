/*
 * Adds the event collections to the shared Colecoes interface, tying each collection name to the
 * type of its documents. It holds types only and leaves nothing at run time.
 */
import type { AutorizadoresDaTroca } from './autorizadores'
import type {
  DiariaDeEvento,
  ExecucaoDaRota,
  FaturaDeEvento,
  FotoDaRota,
  FotoDeConferencia,
  FotoDoRelatorio,
  FotoEmLista,
  OcorrenciaDoEvento,
  PresencaDeEvento,
  RelatorioDaNoite,
  RelatorioEmLista,
  RemessaDeEvento,
  TentativaDePorta,
  TrocaNaPorta,
  VersaoCongeladaDoRelatorio,
} from './tipos'

declare module '@/data/leituras/colecoes' {
  // Interfaces of the same name merge, so these keys join the ones declared elsewhere. The
  // _em_lista names have types of their own, apart from those of the full documents.
  interface Colecoes {
    eventos_autorizadores_troca: AutorizadoresDaTroca
    eventos_diarias: DiariaDeEvento
    eventos_faturas: FaturaDeEvento
    eventos_fechamentos: RelatorioDaNoite
    eventos_fechamentos_em_lista: RelatorioEmLista
    eventos_fechamento_fotos: FotoDoRelatorio
    eventos_fechamento_versoes: VersaoCongeladaDoRelatorio
    eventos_fotos: FotoDeConferencia
    eventos_fotos_em_lista: FotoEmLista
    eventos_ocorrencias: OcorrenciaDoEvento
    eventos_presencas: PresencaDeEvento
    eventos_remessas: RemessaDeEvento
    eventos_rotas_execucoes: ExecucaoDaRota
    eventos_rota_fotos: FotoDaRota
    eventos_tentativas: TentativaDePorta
    eventos_trocas: TrocaNaPorta
  }
}
