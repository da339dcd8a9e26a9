/*
 * Declares, for the type checker alone, which document type each events collection holds.
 * Everything is imported as a type and disappears when compiled, so naming types from server
 * modules loads none of their code.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Prestador } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import type { BibliotecasDosEventos } from './ajustes/bibliotecas'
import type { AlarmeDaNoite } from './aovivo/servidor/alarmarSaidas.rotina'
import type { AutorizadoresDaTroca } from './autorizadores'
import type { rostoParaGravar } from './convite/servidor/rostoDoPedido'
import type { SegredoDaCredencial } from './fornecedores/servidor/terceirosCredenciar.funcao'
import type { LinksDosEventos } from './links/conjuntoDeLinks'
import type { TentativasDoLink } from './links/tentativasDoLink'
import type { ArquivoDaNoite } from './pagar/servidor/arquivoDaNoite'
import type { ParteDaBaseLeve } from './porta/useRostosDaPorta'
import type {
  AcessoDeTerceiro,
  BloqueioDeCadastro,
  CredencialDeTerceiro,
  DadosFiscaisDoPrestador,
  DesenhoDaAssinatura,
  Evento,
  EventoEmLista,
  EventosConfig,
  HistoricoDoPrestador,
  LocalDeEvento,
  ModeloDeEquipe,
  PessoaDeTerceiro,
  PrecoDeEvento,
  RotaDaNoite,
  Terceiro,
  ValoresDoEvento,
} from './tipos'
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
} from './tiposDaNoite'

/**
 * Merges into the interfaces of the existing module instead of replacing them, so other modules
 * can add their own collections. A key declared twice must have the same type in both places.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    biometria_eventos_leve: ParteDaBaseLeve
    cadastro_bloqueios: BloqueioDeCadastro
    eventos: Evento
    eventos_alarmes: AlarmeDaNoite
    eventos_assinaturas: DesenhoDaAssinatura
    eventos_clientes: ClienteDeEvento
    eventos_em_lista: EventoEmLista
    eventos_locais: LocalDeEvento
    eventos_modelos: ModeloDeEquipe
    eventos_precos: PrecoDeEvento
    eventos_rotas: RotaDaNoite
    eventos_valores: ValoresDoEvento
    eventos_autorizadores_troca: AutorizadoresDaTroca
    eventos_diarias: DiariaDeEvento
    eventos_faturas: FaturaDeEvento
    /**
     * Written inline because the document is just a counter: the last number, with no other
     * fields.
     */
    eventos_faturas_numeracao: { ultimo: number }
    eventos_fechamentos: RelatorioDaNoite
    eventos_fechamentos_em_lista: RelatorioEmLista
    eventos_fechamento_fotos: FotoDoRelatorio
    eventos_fechamento_versoes: VersaoCongeladaDoRelatorio
    eventos_fotos: FotoDeConferencia
    eventos_fotos_em_lista: FotoEmLista
    eventos_ocorrencias: OcorrenciaDoEvento
    eventos_presencas: PresencaDeEvento
    eventos_remessas: RemessaDeEvento
    eventos_remessas_arquivos: ArquivoDaNoite
    /** De quem a rota era, até esse dia; quando passou a outro, em milissegundos. */
    eventos_rotas_anteriores: { rotaId: string; supervisorUid: string; ate: Dia; passouEm: number }
    eventos_rotas_execucoes: ExecucaoDaRota
    eventos_rota_fotos: FotoDaRota
    eventos_tentativas: TentativaDePorta
    eventos_trocas: TrocaNaPorta
    prestadores: Prestador
    prestadores_fiscal: DadosFiscaisDoPrestador
    prestadores_historico: HistoricoDoPrestador
    prestadores_links: TentativasDoLink
    terceiros: Terceiro
    terceiros_acessos: AcessoDeTerceiro
    terceiros_credenciais: CredencialDeTerceiro
    terceiros_pessoas: PessoaDeTerceiro
    /**
     * Derived from the function that builds the face, so a change to what it returns reaches this
     * type by itself. The name is added on top.
     */
    terceiros_rostos: ReturnType<typeof rostoParaGravar> & { nome: string }
    terceiros_segredos: SegredoDaCredencial
  }
  // A separate map from the one above, and the same key may mean something else here:
  // eventos_modelos is a ModeloDeEquipe in Colecoes and a BibliotecasDosEventos in this one.
  interface Documentos {
    eventos: EventosConfig
    eventos_links: LinksDosEventos
    eventos_modelos: BibliotecasDosEventos
    /**
     * The flag is optional, so readers must handle its absence as well as true and false.
     */
    recibo_das_diarias: { ligada?: boolean }
    terceiros: { exigirCarteiraAssinada?: boolean }
  }
}
