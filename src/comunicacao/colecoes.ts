import type { AvaliacaoDoPosto } from './avaliar/tipos'
import type { AvisoAPessoa, EmailEnviado } from './avisar/tipos'
import type {
  EstadoDoConector,
  GrupoDoWhatsAppQr,
  ItemDeSaidaDoConector,
  RegistroDaConexao,
  ResponsaveisDaConexao,
} from './escritorio/tipos'
import type { ConversaComACentral } from './recados/tipos'
import type {
  ContatoDoWhatsApp,
  ConversaDoEscritorio,
  ConversaWhatsApp,
  ItemDaFilaWhatsApp,
  MensagemDoEscritorio,
  MensagemWhatsApp,
} from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    avisos_a_pessoas: AvisoAPessoa
    emails_enviados: EmailEnviado
    feedbacks: AvaliacaoDoPosto
    mensagens_conversas: ConversaComACentral
    wa_contatos: ContatoDoWhatsApp
    wa_conversas: ConversaWhatsApp
    wa_fila: ItemDaFilaWhatsApp
    wa_mensagens: MensagemWhatsApp
    wa_qr_conversas: ConversaDoEscritorio
    wa_qr_estado: EstadoDoConector
    wa_qr_fila: ItemDeSaidaDoConector
    wa_qr_gestores: ResponsaveisDaConexao
    wa_qr_grupos: GrupoDoWhatsAppQr
    wa_qr_log: RegistroDaConexao
    wa_qr_mensagens: MensagemDoEscritorio
  }
}
