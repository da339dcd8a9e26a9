import { hoje } from '@/data/calendario/fuso'

/** Coleção `prestadores_links`, com o id do prestador: o que a pessoa fez pelo link de atualização. Só o servidor a lê. */
export interface TentativasDoLink {
  /** Os momentos dos rostos recusados, do mais antigo ao mais novo. */
  recusas?: string[]
  bloqueadoAte?: string | null
  dia?: string
  confirmacoes?: number
  salvamentos?: number
  /** O endereço da foto da última entrada; nulo quando o aparelho não a tirou, ou o pedido que a levava foi decidido. */
  retrato?: string | null
  liberadoEm?: string
  liberadoPor?: string
  motivoDaLiberacao?: string
}

export interface SituacaoDoLinkDeAtualizacao {
  semCpf: boolean
  recusasDeRosto: number
  ultimaRecusaEm: string | null
  bloqueadoAte: string | null
  travadoHoje: boolean
  confirmacoesHoje: number
  tetoConfirmacoes: number
  tetoSalvamentos: number
  liberadoEm: string | null
  liberadoPor: string | null
}

const JANELA_DAS_RECUSAS_MS = 30 * 60_000
const RECUSAS_QUE_FECHAM = 5
const FECHADO_POR_MS = 30 * 60_000
const TETO_DE_CONFIRMACOES = 10
export const TETO_DE_SALVAMENTOS = 5

const recentes = ({ recusas = [] }: TentativasDoLink, agora: number) =>
  recusas.filter(em => Date.parse(em) > agora - JANELA_DAS_RECUSAS_MS)

const doDia = (t: TentativasDoLink) => (t.dia === hoje() ? t : { ...t, confirmacoes: 0, salvamentos: 0 })

export function situacaoDoLink(
  tentativas: TentativasDoLink | null,
  temCpf: boolean,
  agora = Date.now(),
): SituacaoDoLinkDeAtualizacao {
  const guardadas = tentativas ?? {}
  const recusas = recentes(guardadas, agora)
  const { confirmacoes = 0, salvamentos = 0 } = doDia(guardadas)
  const { bloqueadoAte } = guardadas
  return {
    semCpf: !temCpf,
    recusasDeRosto: recusas.length,
    ultimaRecusaEm: recusas.at(-1) ?? null,
    bloqueadoAte: bloqueadoAte && Date.parse(bloqueadoAte) > agora ? bloqueadoAte : null,
    travadoHoje: confirmacoes >= TETO_DE_CONFIRMACOES || salvamentos >= TETO_DE_SALVAMENTOS,
    confirmacoesHoje: confirmacoes,
    tetoConfirmacoes: TETO_DE_CONFIRMACOES,
    tetoSalvamentos: TETO_DE_SALVAMENTOS,
    liberadoEm: guardadas.liberadoEm ?? null,
    liberadoPor: guardadas.liberadoPor ?? null,
  }
}

/** Quem já confirmou o rosto guarda o que preencheu, mesmo que essa confirmação fosse a última do dia. */
export const salvouDemais = (tentativas: TentativasDoLink | null): boolean =>
  (doDia(tentativas ?? {}).salvamentos ?? 0) >= TETO_DE_SALVAMENTOS

/** As consecutivas fecham o link por um tempo: quem insiste com uma foto não descobre o rosto certo por tentativa. */
export function comRecusa(tentativas: TentativasDoLink | null, agora = Date.now()): TentativasDoLink {
  const recusas = [...recentes(tentativas ?? {}, agora), new Date(agora).toISOString()]
  const fecha = recusas.length >= RECUSAS_QUE_FECHAM
  return {
    ...tentativas,
    recusas,
    bloqueadoAte: fecha ? new Date(agora + FECHADO_POR_MS).toISOString() : null,
  }
}

export function comUso(tentativas: TentativasDoLink | null, uso: 'confirmacoes' | 'salvamentos'): TentativasDoLink {
  const { confirmacoes = 0, salvamentos = 0, ...resto } = doDia(tentativas ?? {})
  const contas = { confirmacoes, salvamentos }
  return {
    ...resto,
    ...contas,
    dia: hoje(),
    [uso]: contas[uso] + 1,
    ...(uso === 'confirmacoes' && { recusas: [], bloqueadoAte: null }),
  }
}

export const liberado = (tentativas: TentativasDoLink | null, por: string, motivo: string): TentativasDoLink => ({
  ...tentativas,
  recusas: [],
  bloqueadoAte: null,
  confirmacoes: 0,
  salvamentos: 0,
  liberadoEm: new Date().toISOString(),
  liberadoPor: por,
  motivoDaLiberacao: motivo,
})
