/*
 * Sums refused attempts into one record per hour and key, so that a repeated refusal updates a
 * record instead of adding one. The two registrar functions return a new queue, or the same one
 * when the input is invalid; nothing is saved here, so the caller must keep the result. Sending
 * takes the items from tentativasPorEnviar, builds each document and id, and then calls
 * marcarComoEnviada with the version that was sent. After a restart, lerFilaDeTentativas rebuilds
 * the queue from stored data and checks each item again.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { cpfValido, mascaraCpf } from '@/data/texto/documento'
import type { TentativaDePorta } from '../tiposDaNoite'
import {
  type AcaoNaPorta,
  ehMotivoDaPessoa,
  ehMotivoSemNome,
  HORA_MS,
  type MotivoDaPessoa,
  type MotivoSemNome,
  type ViaNaPorta,
} from './tentativas'

const MAIOR_CONTAGEM_DA_PESSOA = 1_000
const MAIOR_CONTAGEM_SEM_NOME = 10_000
const CPFS_POR_HORA = 10
const PESSOAS_POR_HORA = 200
/**
 * Measured in hour slots, not exact time: an item exactly 48 slots old is still kept.
 */
export const HORAS_GUARDADAS = 48

/**
 * An item is pending while versao is greater than enviada. Any change to an item must raise
 * versao, or the change will not be sent.
 */
interface NaFila {
  /** Sobe a cada mudança. */
  versao: number
  /** A maior que o servidor já tem. */
  enviada: number
}

type Guardado<T> = Omit<T, 'id' | 'atualizadoEm'> & NaFila
type ItemDaPessoa = Guardado<Extract<TentativaDePorta, { tipo: 'pessoa' }>>
type ItemDoAparelho = Guardado<Omit<Extract<TentativaDePorta, { tipo: 'aparelho' }>, 'cpfsNaoEncontrados'>> & {
  /** Só mascarados. */
  cpfs: string[]
}
export type ItemDaFila = ItemDaPessoa | ItemDoAparelho

/** As negadas que este tablet soma: uma multidão na porta não vira uma gravação por pessoa. */
export interface FilaDeTentativas {
  /**
   * Keyed by chaveDaTentativa of the item itself, so a change to a key field needs a new key.
   */
  itens: Readonly<Record<string, ItemDaFila>>
}

export interface EventoDaTentativa {
  eventoId: string
  eventoData: string
  localId: string
}

export interface TentativaDaPessoa {
  prestadorId: string
  prestadorNome: string
  motivo: MotivoDaPessoa
  acao: AcaoNaPorta
  via: ViaNaPorta
  detalhe?: string
}

export const filaVazia = (): FilaDeTentativas => ({ itens: {} })

/**
 * Numbers the hours since the epoch, so 21:05 and 21:50 UTC share a slot and 22:01 starts the
 * next.
 */
const horaDe = (ms: number): number => Math.floor(ms / HORA_MS)

// Os ids viram partes do id do documento, separadas por "__".
const ehId = (valor: unknown): valor is string =>
  typeof valor === 'string' && valor.length > 0 && valor.length <= 128 && !/\/|__/.test(valor)

const ehDeUmEvento = ({ eventoId, eventoData, localId }: Partial<EventoDaTentativa>): boolean =>
  ehId(eventoId) && ehId(localId) && ehDiaIso(eventoData)

/**
 * Collapses spaces, so ' Ana   Lima ' becomes 'Ana Lima'. An empty or missing name becomes
 * 'Prestador'.
 */
const limparNome = (nome: unknown): string =>
  String(nome ?? '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, 120) || 'Prestador'

/** Nada do que se escreve aqui pode dizer o CPF, o telefone ou o e-mail de alguém. */
const limparDetalhe = (detalhe: unknown): string =>
  String(detalhe ?? '')
    .slice(0, 400)
    .replace(/\S*@\S*/g, '#')
    .replace(/\d{3}\.?\d{3}\.?\d{3}-?\d{2}/g, '#')
    .replace(/\d{9,}/g, '#')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, 80)

type ParteDaChave =
  | Pick<ItemDaPessoa, 'tipo' | 'horaIndice' | 'eventoId' | 'prestadorId' | 'motivo' | 'acao' | 'via'>
  | Pick<ItemDoAparelho, 'tipo' | 'horaIndice' | 'eventoId'>

/**
 * Reason, action and means of identification are part of a person's key, so the same person
 * refused for two reasons has two counts. The device's record uses only hour and event, which
 * gathers its nameless reasons together. Ids are barred from containing the separator, which keeps
 * the parts distinct.
 */
export const chaveDaTentativa = (item: ParteDaChave): string =>
  (item.tipo === 'pessoa'
    ? [item.horaIndice, item.eventoId, item.prestadorId, item.motivo, item.acao, item.via]
    : [item.horaIndice, item.eventoId]
  ).join('__')

/**
 * The device prefix stops two tablets that refuse the same person in the same hour from sharing an
 * id. Resending a grown item yields the same id.
 */
export const idDaTentativa = (dispositivoId: string, item: ParteDaChave): string =>
  `${dispositivoId}__${chaveDaTentativa(item)}`

const semOsVelhos = ({ itens }: FilaDeTentativas, hora: number): Record<string, ItemDaFila> =>
  Object.fromEntries(Object.entries(itens).filter(([, item]) => item.horaIndice >= hora - HORAS_GUARDADAS))

export function registrarTentativaDaPessoa(
  fila: FilaDeTentativas,
  evento: EventoDaTentativa,
  tentativa: TentativaDaPessoa,
  agora: number,
): FilaDeTentativas {
  const { prestadorId, motivo, acao, via, detalhe } = tentativa
  // Values are checked at run time as well as by type, because a bad id or time would end up in
  // the key.
  const vale =
    Number.isFinite(agora) &&
    ehDeUmEvento(evento) &&
    ehId(prestadorId) &&
    ehMotivoDaPessoa(motivo) &&
    ['entrada', 'saida'].includes(acao) &&
    ['rosto', 'cpf'].includes(via)
  if (!vale) return fila
  const horaIndice = horaDe(agora)
  // Old items are dropped on each valid recording, including those not yet sent.
  const itens = semOsVelhos(fila, horaIndice)
  const { eventoId, eventoData, localId } = evento
  const daPessoa = {
    tipo: 'pessoa' as const,
    horaIndice,
    eventoId,
    eventoData,
    localId,
    prestadorId,
    motivo,
    acao,
    via,
  }
  const chave = chaveDaTentativa(daPessoa)
  const antes = itens[chave] as ItemDaPessoa | undefined
  // Counts this hour's person records across all events, so one person with two reasons takes two
  // of the 200.
  const destaHora = Object.values(itens).filter(item => item.tipo === 'pessoa' && item.horaIndice === horaIndice)
  // Only a new key meets the ceiling; an existing record keeps growing. The overflow adds to the
  // device's count and loses the person's identity.
  if (!antes && destaHora.length >= PESSOAS_POR_HORA)
    return registrarTentativaSemNome({ itens }, evento, 'acima_do_teto', agora)
  // The count stops at its maximum, but versao keeps rising, so a newer last time is still sent. A
  // call without a detail keeps the previous one.
  const item: ItemDaPessoa = {
    ...daPessoa,
    prestadorNome: limparNome(tentativa.prestadorNome),
    detalhe: limparDetalhe(detalhe ?? antes?.detalhe),
    contagem: Math.min((antes?.contagem ?? 0) + 1, MAIOR_CONTAGEM_DA_PESSOA),
    primeiraEmMs: antes?.primeiraEmMs ?? Math.floor(agora),
    ultimaEmMs: Math.floor(agora),
    versao: (antes?.versao ?? 0) + 1,
    enviada: antes?.enviada ?? 0,
  }
  return { itens: { ...itens, [chave]: item } }
}

function juntarCpf(cpfs: readonly string[], motivo: MotivoSemNome, digitado: string): string[] {
  // Only a valid number typed under 'cpf_nao_encontrado' is kept, and only in masked form;
  // otherwise the empty text adds nothing to the list.
  const mascarado = motivo === 'cpf_nao_encontrado' && cpfValido(digitado) ? mascaraCpf(digitado) : ''
  // Repeats and anything beyond ten masks are left out of the list, though the attempt itself is
  // still counted.
  const cabe = mascarado && !cpfs.includes(mascarado) && cpfs.length < CPFS_POR_HORA
  return cabe ? [...cpfs, mascarado] : [...cpfs]
}

export function registrarTentativaSemNome(
  fila: FilaDeTentativas,
  evento: EventoDaTentativa,
  motivo: MotivoSemNome,
  agora: number,
  digitado = '',
): FilaDeTentativas {
  if (!ehMotivoSemNome(motivo) || !Number.isFinite(agora) || !ehDeUmEvento(evento)) return fila
  const horaIndice = horaDe(agora)
  const itens = semOsVelhos(fila, horaIndice)
  const { eventoId, eventoData, localId } = evento
  const doAparelho = { tipo: 'aparelho' as const, horaIndice, eventoId, eventoData, localId }
  const chave = chaveDaTentativa(doAparelho)
  const antes = itens[chave] as ItemDoAparelho | undefined
  // Each reason has its own counter inside the one record, so a new reason leaves the others
  // intact. A first record has versao 1 and enviada 0, which makes it pending.
  const item: ItemDoAparelho = {
    ...doAparelho,
    contagem: {
      ...antes?.contagem,
      [motivo]: Math.min((antes?.contagem[motivo] ?? 0) + 1, MAIOR_CONTAGEM_SEM_NOME),
    },
    cpfs: juntarCpf(antes?.cpfs ?? [], motivo, digitado),
    ultimaEmMs: Math.floor(agora),
    versao: (antes?.versao ?? 0) + 1,
    enviada: antes?.enviada ?? 0,
  }
  return { itens: { ...itens, [chave]: item } }
}

/**
 * Does not convert: the text '3' gives the fallback, not 3.
 */
const numero = (valor: unknown, senao: number): number => (Number.isFinite(valor) ? (valor as number) : senao)
const CPF_MASCARADO = /^\*{3}\.\d{3}\.\d{3}-\*{2}$/

/**
 * Rebuilds a stored item field by field, so unknown fields disappear. It returns null when
 * something essential is wrong, and repairs what can be cut or defaulted.
 */
function limparItem(cru: unknown, hora: number): ItemDaFila | null {
  if (typeof cru !== 'object' || cru === null) return null
  const lido = cru as Partial<ItemDaPessoa> & { cpfs?: unknown }
  const { horaIndice, eventoId, eventoData, localId, ultimaEmMs } = lido
  // A time must fall in the item's own hour slot, or the record would disagree with its key.
  const naHora = (ms: unknown) => Number.isFinite(ms) && horaDe(ms as number) === horaIndice
  if (!Number.isInteger(horaIndice) || horaIndice! < hora - HORAS_GUARDADAS) return null
  if (!ehDeUmEvento(lido) || !naHora(ultimaEmMs)) return null
  // If both counters are unreadable, the defaults 1 and 0 make the item pending, so it is sent
  // again instead of being lost.
  const comum = {
    horaIndice: horaIndice!,
    eventoId: eventoId!,
    eventoData: eventoData!,
    localId: localId!,
    ultimaEmMs: ultimaEmMs!,
    versao: numero(lido.versao, 1),
    enviada: numero(lido.enviada, 0),
  }
  if (lido.tipo === 'pessoa') {
    const { prestadorId, motivo, acao, via, contagem, primeiraEmMs } = lido
    if (!ehId(prestadorId) || !ehMotivoDaPessoa(motivo) || !naHora(primeiraEmMs)) return null
    if ((acao !== 'entrada' && acao !== 'saida') || (via !== 'rosto' && via !== 'cpf')) return null
    if (!(numero(contagem, 0) >= 1)) return null
    // Names and details pass through the same cleaning as on recording, the count is capped again,
    // and the first time cannot be later than the last.
    return {
      ...comum,
      tipo: 'pessoa',
      prestadorId,
      prestadorNome: limparNome(lido.prestadorNome),
      motivo,
      acao,
      via,
      detalhe: limparDetalhe(lido.detalhe),
      contagem: Math.min(Math.floor(contagem!), MAIOR_CONTAGEM_DA_PESSOA),
      primeiraEmMs: Math.min(primeiraEmMs!, ultimaEmMs!),
    }
  }
  if ((cru as { tipo?: unknown }).tipo !== 'aparelho') return null
  // Unknown reasons and non-positive counts are removed one by one; the item is dropped only if
  // none remain.
  const contagem = Object.fromEntries(
    Object.entries((lido.contagem as unknown as Record<string, unknown>) ?? {})
      .filter(([motivo, vezes]) => ehMotivoSemNome(motivo) && numero(vezes, 0) > 0)
      .map(([motivo, vezes]) => [motivo, Math.min(Math.floor(vezes as number), MAIOR_CONTAGEM_SEM_NOME)]),
  )
  if (!Object.keys(contagem).length) return null
  // Only text in the masked shape passes, so a full number in storage is not carried forward.
  const cpfs = (Array.isArray(lido.cpfs) ? lido.cpfs : []).filter(cpf => CPF_MASCARADO.test(String(cpf)))
  return { ...comum, tipo: 'aparelho', contagem, cpfs: [...new Set<string>(cpfs.slice(0, CPFS_POR_HORA))] }
}

/** O que o tablet guardou, sem o que se estragou ou já passou do prazo. */
export function lerFilaDeTentativas(guardada: unknown, agora: number): FilaDeTentativas {
  // Accepts JSON text or an already parsed object; text that cannot be parsed gives an empty
  // queue.
  let lida = guardada
  try {
    if (typeof guardada === 'string') lida = JSON.parse(guardada)
  } catch {
    return filaVazia()
  }
  const itens = (lida as Partial<FilaDeTentativas> | null)?.itens
  if (typeof itens !== 'object' || itens === null || !Number.isFinite(agora)) return filaVazia()
  // A null result becomes an empty list, so a damaged item vanishes without affecting the others.
  const limpos = Object.values(itens).flatMap(item => limparItem(item, horaDe(agora)) ?? [])
  // Stored keys are ignored and computed again from the cleaned items; if two items give the same
  // key, the later one wins.
  return { itens: Object.fromEntries(limpos.map(item => [chaveDaTentativa(item), item])) }
}

/** As mais velhas primeiro: são as que o tablet larga antes. */
export const tentativasPorEnviar = ({ itens }: FilaDeTentativas): ItemDaFila[] =>
  Object.values(itens)
    .filter(({ versao, enviada }) => versao > enviada)
    .sort((a, b) => a.horaIndice - b.horaIndice || a.ultimaEmMs - b.ultimaEmMs)

/**
 * Pass the version that was sent, not the current one: if version 1 was sent and the item has
 * reached 2, it remains pending.
 */
export function marcarComoEnviada(fila: FilaDeTentativas, chave: string, versao: number): FilaDeTentativas {
  // The own-property check keeps an inherited name such as 'toString' from being taken for an
  // item.
  const item = Object.hasOwn(fila.itens, chave) ? fila.itens[chave] : undefined
  // The item may have been pruned while its send was in progress; the confirmation then changes
  // nothing.
  if (!item) return fila
  // Taking the maximum keeps a late confirmation of an older version from undoing a newer one.
  return { itens: { ...fila.itens, [chave]: { ...item, enviada: Math.max(item.enviada, versao) } } }
}

/** O que vai para `eventos_tentativas`, com o id de `idDaTentativa`. */
export function documentoDaTentativa(
  dispositivoId: string,
  { versao, enviada, ...item }: ItemDaFila,
): Omit<TentativaDePorta, 'id'> {
  if (item.tipo === 'pessoa') return { ...item, dispositivoId }
  const { cpfs, ...doAparelho } = item
  // The queue's counters are already stripped by the parameter pattern. The masks change name
  // here, and the field is absent when there are none.
  return { ...doAparelho, dispositivoId, ...(cpfs.length && { cpfsNaoEncontrados: cpfs }) }
}
