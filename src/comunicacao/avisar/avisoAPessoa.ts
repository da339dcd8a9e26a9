/*
 * Works out which channel to try next for a notice to one person, and what state the notice is in
 * after each outcome. `proximoCanal` picks the channel; `comODesfecho` records what happened there
 * and returns a new notice with plan, attempts and state recalculated, asking `proximoCanal` again
 * whether another channel remains. Nothing is sent or stored here, and the notice received is not
 * altered. The order of the channels lives in one list, which also produces the description of the
 * plan.
 */
import type { AvisoAPessoa, CanalDaPessoa, TentativaDeAviso } from './tipos'

export const ROTULOS_DO_CANAL: Readonly<Record<CanalDaPessoa, string>> = {
  aplicativo: 'Aplicativo',
  whatsapp: 'WhatsApp oficial',
  'whatsapp-qr': 'WhatsApp do escritório',
  email: 'E-mail',
}

export const ESTADOS_DO_AVISO = {
  nova: 'Nova',
  saindo: 'A caminho',
  enviada: 'Enviada',
  'sem-canal': 'Não chegou',
} as const
export type EstadoDoAviso = keyof typeof ESTADOS_DO_AVISO

/**
 * A state that is not in the table is read as "nova". `Object.hasOwn` looks only at the table's
 * own keys, so an inherited name such as "toString" does not pass.
 */
export const estadoDoAviso = ({ estado }: Pick<AvisoAPessoa, 'estado'>): EstadoDoAviso =>
  Object.hasOwn(ESTADOS_DO_AVISO, estado) ? (estado as EstadoDoAviso) : 'nova'

const EM_VOO = 'em-voo'
/** O computador do escritório ainda não a levou. */
const AGUARDANDO = 'aguardando'
const SAIU = 'enviada'
const FALHOU = 'não saiu'

/** A ordem em que se procura a pessoa. */
const CANAIS_DA_PESSOA = ['aplicativo', 'whatsapp', 'whatsapp-qr', 'email'] as const satisfies readonly CanalDaPessoa[]
export type CanalUsado = (typeof CANAIS_DA_PESSOA)[number]

/** "sem-canal": por aqui nem se tentou. */
export interface DesfechoNoCanal {
  houve: 'saiu' | 'em-voo' | 'aguardando' | 'falhou' | 'sem-canal'
  motivo?: string
  forma?: 'modelo'
}

type Aviso = Pick<AvisoAPessoa, 'plano' | 'tentativas' | 'estado' | 'canal' | 'motivoDoEstado'>

/**
 * "sem-canal" has no entry because it produces a discard in the plan and not an attempt.
 */
const ESTADO_DA_TENTATIVA = { saiu: SAIU, 'em-voo': EM_VOO, aguardando: AGUARDANDO, falhou: FALHOU } as const
/**
 * True while the attempt may still reach the person.
 */
const ainda = (estado: string): boolean => estado === EM_VOO || estado === AGUARDANDO

/** O canal seguinte; nulo quando já não há outro, ou quando um deles alcançou a pessoa, ou ainda pode alcançar. */
export function proximoCanal({ tentativas, plano }: Pick<Aviso, 'tentativas' | 'plano'>): CanalUsado | null {
  // Only failures let the search go on. One attempt sent or still pending is enough to stop it, so
  // the person is not sought through two channels at once.
  if (tentativas.some(({ estado }) => estado !== FALHOU)) return null
  // Failed attempts and discarded channels both count as used. With "aplicativo" discarded and
  // "whatsapp" failed, the answer is "whatsapp-qr".
  const vistos = new Set([...tentativas, ...(plano?.descartes ?? [])].map(({ canal }) => canal))
  return CANAIS_DA_PESSOA.find(canal => !vistos.has(canal)) ?? null
}

function comATentativa(
  tentativas: readonly TentativaDeAviso[],
  canal: CanalDaPessoa,
  { houve, motivo, forma }: DesfechoNoCanal & { houve: keyof typeof ESTADO_DA_TENTATIVA },
  agora: string,
): TentativaDeAviso[] {
  // Each channel has at most one attempt: a later outcome replaces the entry instead of adding
  // another.
  const anterior = tentativas.find(tentativa => tentativa.canal === canal)
  // A fila pode contar como acabou antes de se ter anotado que começou.
  if (anterior && ainda(ESTADO_DA_TENTATIVA[houve])) return [...tentativas]
  // An existing attempt keeps its number and its starting time. A new one takes the next number,
  // so after two attempts it becomes 3.
  const { n, em } = anterior ?? { n: tentativas.length + 1, em: agora }
  const nova: TentativaDeAviso = {
    n,
    canal,
    em,
    estado: ESTADO_DA_TENTATIVA[houve],
    ...((forma ?? anterior?.forma) && { forma: 'modelo' }),
    ...(!ainda(ESTADO_DA_TENTATIVA[houve]) && { resultadoEm: agora }),
    ...(motivo && { motivo }),
  }
  return anterior ? tentativas.map(tentativa => (tentativa === anterior ? nova : tentativa)) : [...tentativas, nova]
}

/** O aviso depois do que houve num canal. */
export function comODesfecho<T extends Aviso>(
  aviso: T,
  canal: CanalUsado,
  desfecho: DesfechoNoCanal,
  agora: string,
): T {
  const { houve, motivo = '' } = desfecho
  const { descricao = '', descartes = [] } = aviso.plano ?? {}
  // A channel enters the discards once; if the same outcome is reported again, the first reason is
  // kept.
  const descartado = houve === 'sem-canal' && !descartes.some(descarte => descarte.canal === canal)
  const plano = { descricao, descartes: descartado ? [...descartes, { canal, motivo }] : descartes }
  const tentativas =
    houve === 'sem-canal' ? aviso.tentativas : comATentativa(aviso.tentativas, canal, { ...desfecho, houve }, agora)
  // The checks from here on go in order of strength: an attempt that got through wins over a
  // pending one, a pending one over a channel still to try, and only when none of these exists
  // does the notice end as "sem-canal".
  const chegou = tentativas.find(({ estado }) => estado === SAIU)
  const novo = { ...aviso, plano, tentativas }
  if (chegou) return { ...novo, estado: 'enviada', canal: chegou.canal, motivoDoEstado: '' }
  if (tentativas.some(({ estado }) => ainda(estado))) return { ...novo, estado: 'saindo', motivoDoEstado: '' }
  // `novo` already includes this outcome, so the channel just used is not offered again.
  if (proximoCanal(novo)) return { ...novo, estado: 'nova', motivoDoEstado: '' }
  return { ...novo, estado: 'sem-canal', motivoDoEstado: 'nenhum canal alcançou a pessoa' }
}

export const ROTULO_DA_TENTATIVA: Readonly<Record<string, string>> = {
  [AGUARDANDO]: 'na fila do escritório',
  [EM_VOO]: 'enviando',
}

export const descricaoDoPlano = CANAIS_DA_PESSOA.map(canal => ROTULOS_DO_CANAL[canal]).join(' → ')

const DO_AVISO = 'aviso-'
/** A mensagem que leva um aviso pelo número do escritório: por ela se sabe depois como acabou. */
export const idDaMensagemDoAviso = (avisoId: string): string => DO_AVISO + avisoId
/**
 * Undoes `idDaMensagemDoAviso`: "aviso-a1" gives "a1". Any id without the prefix belongs to some
 * other message and gives null.
 */
export const avisoDaMensagem = (mensagemId: string): string | null =>
  mensagemId.startsWith(DO_AVISO) ? mensagemId.slice(DO_AVISO.length) : null
