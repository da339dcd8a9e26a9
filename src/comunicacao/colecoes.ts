/*
 * Tells the shared database typings what the collections and configuration documents of this area
 * hold. The imported shapes stay beside the code that uses them, and the three merged interfaces
 * tie them to names: `Colecoes` for collections, `Documentos` for single documents,
 * `AlemDoRegistro` for values that accompany a write. All of it is types, so it checks code that
 * uses these names but validates no stored data.
 */
import type { PapelRespondido, ResumoDoPapelRespondido } from '@/data/papel/papeisRespondidos'
import type { RoteiroGuardado } from './ajuda/tipos'
import type { ConfigDoAtendimentoWa } from './atender/robo/atendimento'
import type { EventoDoWhatsApp } from './atender/servidor/eventos'
import type { AvaliacaoDoPosto } from './avaliar/tipos'
import type { CanaisGuardados } from './avisar/canais'
import type { CartasDoDia, EnderecosComCodigo } from './avisar/servidor/cartasDoDia'
import type {
  AvisoAPessoa,
  ConfigDaComunicacao,
  ConfigReservada,
  ContaDeEmailPrincipal,
  EmailEnviado,
} from './avisar/tipos'
import type { ConexaoGuardada, EnviosPeloWhatsApp } from './conversas/conexao'
import type {
  AjustesDoConector,
  EstadoDoConector,
  GrupoDoWhatsAppQr,
  ItemDeSaidaDoConector,
  RegistroDaConexao,
  ResponsaveisDaConexao,
} from './escritorio/tipos'
import type { PontoDoRastro } from './posicao/compartilhar'
import type { PingDeLocalizacao, PosicaoAoVivo } from './posicao/posicaoAoVivo'
import type { AdesaoAoContracheque } from './publicados/adesao'
import type { DocumentoPublicado } from './publicados/publicado'
import type { RespostaAnterior, RespostaDoPublicado } from './publicados/respostas'
import type { ConversaComACentral, MensagemDeCampo } from './recados/tipos'
import type { AvisoDaEquipe } from './telefone/AlarmeDaCentral'
import type {
  ContatoDoWhatsApp,
  ConversaDoEscritorio,
  ConversaWhatsApp,
  ItemDaFilaWhatsApp,
  MensagemDoEscritorio,
  MensagemWhatsApp,
} from './tipos'

declare module '@nuvem/comum/colecoes' {
  // The property name is the collection's name and the value is the type of one document in it.
  // Renaming a key here changes what the compiler accepts, not where existing data lives. Where `&
  // { id: string }` is written, the id is joined to the imported shape.
  interface Colecoes {
    avisos_a_pessoas: AvisoAPessoa
    config_privada: ConfigReservada
    contracheques_adesao: AdesaoAoContracheque
    documentos_publicados: DocumentoPublicado & { id: string }
    emails_com_codigo: EnderecosComCodigo & { id: string }
    emails_do_dia: CartasDoDia & { id: string }
    emails_enviados: EmailEnviado
    equipe_avisos: AvisoDaEquipe
    equipe_localizacoes: PosicaoAoVivo & { id: string }
    equipe_pings: PingDeLocalizacao & { id: string }
    equipe_rastro: PontoDoRastro & { id: string }
    feedbacks: AvaliacaoDoPosto
    mensagens: MensagemDeCampo
    mensagens_conversas: ConversaComACentral
    papeis_respondidos: PapelRespondido
    papeis_respondidos_resumos: ResumoDoPapelRespondido
    portal_respostas_anteriores: RespostaAnterior
    respostas_dos_publicados: RespostaDoPublicado
    wa_contatos: ContatoDoWhatsApp
    wa_conversas: ConversaWhatsApp
    wa_eventos: EventoDoWhatsApp & { id: string }
    wa_fila: ItemDaFilaWhatsApp
    wa_mensagens: MensagemWhatsApp
    wa_qr_ajustes: AjustesDoConector & { id: string }
    wa_qr_conversas: ConversaDoEscritorio
    wa_qr_estado: EstadoDoConector
    wa_qr_fila: ItemDeSaidaDoConector
    wa_qr_gestores: ResponsaveisDaConexao
    wa_qr_grupos: GrupoDoWhatsAppQr
    wa_qr_log: RegistroDaConexao
    wa_qr_mensagens: MensagemDoEscritorio
  }
  // The keys `whatsapp` and `whatsapp_envios` must match the constants in `conversas/conexao`,
  // which name the same documents. `comunicacao` is `Partial`, so its readers have to cope with
  // absent fields.
  interface Documentos {
    canais: CanaisGuardados
    comunicacao: Partial<ConfigDaComunicacao>
    email: ContaDeEmailPrincipal
    roteiro_de_implantacao: RoteiroGuardado
    whatsapp: ConexaoGuardada
    whatsapp_atendimento: ConfigDoAtendimentoWa
    whatsapp_envios: EnviosPeloWhatsApp
  }
  // Extra values sent with a change to the named collection. For `wa_conversas`, `juntaLeitura`
  // compares `lidaAte` with the stored `janelaClienteEm` and leaves it out of the fields it
  // returns.
  interface AlemDoRegistro {
    /** O `criadoEm` do aviso que se leu. */
    equipe_avisos: { leuODe: string }
    /** Até onde se tinha lido o cliente. */
    wa_conversas: { lidaAte: string }
  }
}
