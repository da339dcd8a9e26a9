/*
 * Converts two kinds of record, sent e-mails and WhatsApp queue items, into one row format that
 * the history can filter and draw. Each converter finds the notice in the catalogue, reduces the
 * outcome to one of the SITUACOES and fills gaps with fallbacks. linhasDoHistorico then joins,
 * cuts and sorts the rows. It compares dates as text, so they must share the ISO form; an empty
 * date passes the cut and sorts to the end.
 */
import { nomeDoSetor } from '@/cadastro/clientes/contatosDoCliente'
import type { AreaDeComunicacao, AvisoDoSistema } from '@/data/salas/aviso'
import type { Tom } from '@/data/ui/avisos/Selo'
import { formatarTelefone } from '../../conversas/telefone'
import type { ItemDaFilaWhatsApp } from '../../tipos'
import { avisosPorId, catalogoDeAvisos } from '../catalogoDeAvisos'
import { classificarFalhaDeEmail } from '../classificarFalhaDeEmail'
import { apelidosDeAvisos, type EmailEnviado } from '../tipos'

/**
 * The satisfies check keeps the exact keys, from which SituacaoDoEnvio is derived. A new situation
 * added here therefore widens that type as well.
 */
export const SITUACOES = {
  ok: { rotulo: 'Enviado', tom: 'ok' },
  pendente: { rotulo: 'Na fila', tom: 'aCaminho' },
  bloqueado: { rotulo: 'Desligado', tom: 'atencao' },
  falha: { rotulo: 'Falhou', tom: 'grave' },
} as const satisfies Record<string, { rotulo: string; tom: Tom }>
export type SituacaoDoEnvio = keyof typeof SITUACOES

export interface OrigemDoEnvio {
  tela: string
  rotulo: string
}

export interface LinhaDoEnvio {
  id: string
  canal: 'email' | 'whatsapp'
  /** Uma data ISO, ou "". */
  em: string
  aviso?: AvisoDoSistema
  area: AreaDeComunicacao
  titulo: string
  assunto: string
  para: string
  situacao: SituacaoDoEnvio
  motivo?: string
  /** O erro como veio do servidor. */
  detalhe?: string
  reserva?: string
  de?: string
  origem?: OrigemDoEnvio
  /**
   * Recipients by sector; empty for WhatsApp rows and for e-mails without that division.
   */
  grupos: { setor: string; emails: string[] }[]
}

const EVENTO: OrigemDoEnvio = { tela: 'eventos', rotulo: 'Evento' }
const DO_EVENTO = /^(?:relatorio_noite|conviteEvento|termoAssinado):/

/** O registro que causou um e-mail, pelo começo do motivo dele. */
function origemDoEnvio(
  { motivo }: Pick<EmailEnviado, 'motivo'>,
  aviso: Pick<AvisoDoSistema, 'detalhes'> | undefined,
): OrigemDoEnvio | undefined {
  // The prefixes in motivo are tried before the catalogue because they point to the record itself:
  // 'fatura:123' becomes "Fatura 123". Only when none matches is the notice's general detalhes
  // used.
  const fatura = /^fatura:(.*)$/.exec(motivo)
  if (fatura) return { tela: 'eventos-financeiro', rotulo: `Fatura ${fatura[1]}` }
  if (DO_EVENTO.test(motivo)) return EVENTO
  if (motivo.startsWith('cadastro_prestador:')) return { tela: 'prestadores', rotulo: 'Prestador' }
  return aviso?.detalhes
}

export function linhaDoEmail(registro: EmailEnviado): LinhaDoEnvio {
  // The defaults matter for records that lack these fields: the origin lookup calls startsWith on
  // motivo, and the groups are mapped without a further test.
  const { ok, bloqueado, erro, motivo = '', reserva, de, paraPorSetor = [] } = registro
  // A record saved under an old notice id is translated first, so it still finds its current
  // catalogue entry.
  const aviso = avisosPorId.get(apelidosDeAvisos[registro.aviso] ?? registro.aviso)
  const origem = origemDoEnvio({ motivo }, aviso)
  // ok is tested before bloqueado, and a leftover erro on a sent message is ignored. On a failure
  // the classified text goes to motivo and the raw one to detalhe.
  return {
    id: `e-${registro.id}`,
    canal: 'email',
    em: registro.em ?? '',
    ...(aviso && { aviso }),
    area: aviso?.area ?? registro.area ?? 'sistema',
    titulo: aviso?.nome || motivo || 'E-mail',
    assunto: registro.assunto ?? '',
    para: registro.para ?? '',
    situacao: ok ? 'ok' : bloqueado ? 'bloqueado' : 'falha',
    ...(!ok && erro && { motivo: classificarFalhaDeEmail(erro).texto, detalhe: erro }),
    ...(reserva && { reserva: 'Saiu pela conta principal porque o remetente da área falhou.' }),
    ...(de && { de }),
    ...(origem && { origem }),
    grupos: paraPorSetor.map(({ setor, emails }) => ({ setor: nomeDoSetor(setor), emails })),
  }
}

/**
 * States not listed here, such as 'saindo', are shown as 'pendente' by linhaDoWhatsApp.
 */
const SITUACAO_NA_FILA: Readonly<Record<string, SituacaoDoEnvio>> = {
  enviado: 'ok',
  erro: 'falha',
  'sem-destino': 'falha',
  cancelado: 'bloqueado',
} satisfies Partial<Record<ItemDaFilaWhatsApp['estado'], SituacaoDoEnvio>>

/**
 * Keyed by the collection that the queue item refers to. An unlisted collection falls back to
 * EVENTO, whereas an item with no collection gets no origin.
 */
const ORIGENS: Readonly<Record<string, OrigemDoEnvio>> = {
  eventos_faturas: { tela: 'eventos-financeiro', rotulo: 'Fatura do evento' },
  assinaturas: { tela: 'assinaturas', rotulo: 'Documento para assinar' },
  avisos_a_pessoas: { tela: 'canais-comunicacao', rotulo: 'Aviso a uma pessoa' },
  cobrancas_agrupadas: { tela: 'cobrancas-agrupadas', rotulo: 'Cobrança agrupada' },
  faturas: { tela: 'faturas', rotulo: 'Fatura' },
}

export function linhaDoWhatsApp(registro: ItemDaFilaWhatsApp): LinhaDoEnvio {
  const { item, estado, refColecao, nomeContato, telefone, motivo } = registro
  // The test for a filled key is needed because an item without a key would otherwise match the
  // first notice that has none either.
  const aviso = catalogoDeAvisos.find(({ chaveWhatsapp }) => !!chaveWhatsapp && chaveWhatsapp === item)
  const situacao = SITUACAO_NA_FILA[estado] ?? 'pendente'
  // The sending time is preferred and the creation time stands in until there is one, so a waiting
  // item still has its place in the order.
  return {
    id: `w-${registro.id}`,
    canal: 'whatsapp',
    em: registro.enviadoEm || registro.criadoEm || '',
    ...(aviso && { aviso }),
    area: aviso?.area ?? 'eventos',
    titulo: aviso?.nome ?? `WhatsApp (${item || '—'})`,
    assunto: '',
    para: [nomeContato, formatarTelefone(telefone)].filter(Boolean).join(' · '),
    situacao,
    ...(situacao !== 'ok' && motivo && { motivo }),
    ...(refColecao && { origem: ORIGENS[refColecao] ?? EVENTO }),
    grupos: [],
  }
}

/** O mais novo primeiro; o que não diz quando foi fica no fim. */
export const linhasDoHistorico = (
  emails: readonly EmailEnviado[],
  whatsapp: readonly ItemDaFilaWhatsApp[],
  inicio: string,
): LinhaDoEnvio[] =>
  [...emails.map(linhaDoEmail), ...whatsapp.map(linhaDoWhatsApp)]
    .filter(({ em }) => !em || em >= inicio)
    .sort((a, b) => (a.em < b.em ? 1 : a.em > b.em ? -1 : 0))
