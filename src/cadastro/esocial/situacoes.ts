import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje as diaDeHoje, limitesDoPeriodo } from '@/data/calendario/fuso'
import type { EventoEsocial, SituacaoDoEventoEsocial, SituacaoDoLote } from '@/esocial/tipos'

export const SITUACOES_EM_ABERTO: readonly SituacaoDoEventoEsocial[] = [
  'rascunho',
  'aguardando_dependencia',
  'na_fila',
  'enviado',
  'rejeitado',
]

/** Em aberto e fora das mãos da fila: ainda se pode descartar. */
export const SITUACOES_PARADAS: readonly SituacaoDoEventoEsocial[] = ['rascunho', 'aguardando_dependencia', 'rejeitado']

export const LOTES_EM_ABERTO: readonly SituacaoDoLote[] = ['montado', 'enviando', 'enviado']

export const estaEmAberto = ({ situacao }: Pick<EventoEsocial, 'situacao'>): boolean =>
  SITUACOES_EM_ABERTO.includes(situacao)

/** Em aberto, e o governo não o tem nem pode ter: ainda se muda ou se retira. */
export const estaFora = (evento: Pick<EventoEsocial, 'situacao' | 'emDuvida'>): boolean =>
  estaEmAberto(evento) && evento.situacao !== 'enviado' && !evento.emDuvida

/** Do que o governo só recebe a partir de `dia`: aprovado antes, espera por ele na fila. */
export const marcadoPara = (dia: Dia, hoje = diaDeHoje()): Pick<EventoEsocial, 'proximaTentativaEm'> =>
  dia > hoje ? { proximaTentativaEm: limitesDoPeriodo({ de: dia, ate: dia }).de } : {}

type ComDia = Pick<EventoEsocial, 'tentativas' | 'proximaTentativaEm'>

/** O governo só o recebe mais tarde, e por isso ainda não foi nenhuma vez. */
export const temDiaMarcado = ({ tentativas, proximaTentativaEm }: ComDia, agora = agoraEmISO()): boolean =>
  !tentativas && (proximaTentativaEm ?? '') > agora

/** Aprovado, e à espera do primeiro dia em que o governo o recebe: ainda se muda, se descarta e não segura ninguém. */
export const estaMarcado = (evento: ComDia & Pick<EventoEsocial, 'situacao'>, agora?: string): boolean =>
  evento.situacao === 'na_fila' && temDiaMarcado(evento, agora)

export const aindaSeDescarta = (evento: Parameters<typeof estaMarcado>[0]): boolean =>
  SITUACOES_PARADAS.includes(evento.situacao) || estaMarcado(evento)

export const estaDePe = (evento: Pick<EventoEsocial, 'situacao'>): boolean =>
  estaEmAberto(evento) || evento.situacao === 'aceito'

const SAEM_DO_CADASTRO = ['S-1000', 'S-1005', 'S-1010', 'S-1020', 'S-2200', 'S-2205', 'S-2206', 'S-2230', 'S-2299']

/** Ao reenviar, é montado de novo com o cadastro de agora; os outros voltam como estavam. */
export const seRefazDoCadastro = ({ codigo, operacao }: Pick<EventoEsocial, 'codigo' | 'operacao'>): boolean =>
  SAEM_DO_CADASTRO.includes(codigo) && operacao !== 'retificacao'

export const POR_QUE_O_DESLIGAMENTO_NAO_SE_RETIFICA =
  'O desligamento sai do acerto já confirmado: retifique-o no acerto de contas, na aba Saída da ficha.'

export const APROVADOS_POR_PEDIDO = 500
export const MINIMO_DO_MOTIVO = 5
