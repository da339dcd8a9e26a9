/*
 * Turns stored states into the Portuguese words shown on screen, signs outgoing messages and tells
 * whether an automatic send is switched on. The functions are pure, and the tables are keyed by
 * the stored values.
 */
import type { EstadoDoEnvio, MensagemDoEscritorio, MensagemWhatsApp, OrigemDaConversa } from '../tipos'

export const rotulosDoEnvio: Readonly<Record<EstadoDoEnvio, string>> = {
  pendente: 'Aguardando',
  enviado: 'Enviado',
  erro: 'Não saiu',
  cancelado: 'Cancelado',
  'sem-destino': 'Sem destinatário',
}

const ROTULOS_DO_MODELO: Readonly<Record<string, string>> = {
  APPROVED: 'Aprovado',
  PENDING: 'Em análise',
  REJECTED: 'Recusado',
  PAUSED: 'Pausado',
  DISABLED: 'Desativado',
}

/**
 * A status missing from the table is shown as it came: "NOVO" stays "NOVO".
 */
export const rotuloDoStatusDoModelo = (status: string | null | undefined): string =>
  status ? (ROTULOS_DO_MODELO[status] ?? status) : 'Não existe na conta'

interface EnviosLigados {
  ligado?: unknown
  itens?: Readonly<Record<string, unknown>>
}

/**
 * Strict comparison with `true`: an absent document, switch or item counts as off.
 */
export const itemDeEnvioLigado = (envios: EnviosLigados | null | undefined, item: string): boolean =>
  envios?.ligado === true && envios.itens?.[item] === true

/** O WhatsApp mostra em negrito quem da equipe escreveu: "*Ana P.:*". */
export function assinarMensagem(nome: string, texto: string, assinar = true): string {
  // Trimming first makes a blank name yield an empty `primeiro`, so the text goes unsigned. A
  // third name is ignored.
  const [primeiro, segundo] = nome.trim().split(/\s+/)
  if (!assinar || !primeiro) return texto.trim()
  const rotulo = segundo ? `${primeiro} ${segundo.charAt(0).toUpperCase()}.` : primeiro
  return `*${rotulo}:*\n${texto.trim()}`
}

/**
 * `semEstado` is required for both numbers because it is the fallback label.
 */
const DA_MENSAGEM: Record<OrigemDaConversa, { semEstado: string } & Readonly<Record<string, string>>> = {
  oficial: { lida: 'lida', entregue: 'entregue', enviada: 'enviada', erro: 'não saiu', semEstado: 'saindo' },
  qr: {
    enviada: 'enviada',
    erro: 'não saiu',
    incerta: 'incerta — confira no celular do chip',
    semEstado: 'na fila',
  },
}

export function rotuloDoEstadoDaMensagem(
  origem: OrigemDaConversa,
  { tipo, status }: Partial<Pick<MensagemWhatsApp | MensagemDoEscritorio, 'tipo' | 'status'>>,
): string {
  // Tested before the status, so a note never shows a delivery state.
  if (tipo === 'nota') return 'nota interna — o contato não vê'
  const rotulos = DA_MENSAGEM[origem]
  return rotulos[status ?? ''] ?? rotulos.semEstado
}
