/*
 * Turns the stored balance of an item, a map of locations to sizes to quantities, into the figures
 * shown for it. The item total and the per-size table both pick locations with locaisDe and add
 * them with somar, so availability follows the same rule in both. Sizes are keyed by
 * chaveDoTamanho, the rule that requests and balances must share for their lines to meet. A
 * separate step grades a balance against its minimum.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado, SaldoDoTamanho } from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'

/** O tamanho, nos saldos, de um item que não tem tamanhos. */
export const SEM_TAMANHO = 'unico'

/**
 * Uses || rather than ??, so an empty string falls under SEM_TAMANHO just as null does.
 */
export const chaveDoTamanho = (tamanho: string | null | undefined): string => tamanho || SEM_TAMANHO

/** O item e o tamanho de uma linha, numa chave só. */
export const chaveDaLinha = ({ itemId, tamanho }: { itemId: string; tamanho?: string | null }): string =>
  `${itemId}|${chaveDoTamanho(tamanho)}`

type Saldo = Pick<SaldoDoAlmoxarifado, 'porLocal'> | null | undefined

export interface QuantidadesDoItem extends SaldoDoTamanho {
  disponivel: number
}

/**
 * Missing fields count as zero. The difference may be negative: saldo 2 with reservado 5 gives
 * disponivel -3.
 */
const somar = (quantidades: readonly Partial<SaldoDoTamanho>[]): QuantidadesDoItem => {
  const saldo = emMilesimos(quantidades.reduce((soma, q) => soma + (q.saldo ?? 0), 0))
  const reservado = emMilesimos(quantidades.reduce((soma, q) => soma + (q.reservado ?? 0), 0))
  return { saldo, reservado, disponivel: emMilesimos(saldo - reservado) }
}

/**
 * An omitted or empty localId keeps every location; an unknown one gives an empty list, which
 * somar turns into zeros.
 */
const locaisDe = (saldo: Saldo, localId?: string) =>
  Object.entries(saldo?.porLocal ?? {})
    .filter(([id]) => !localId || id === localId)
    .map(([, porTamanho]) => porTamanho)

/** De todos os tamanhos; sem o local, de todos os almoxarifados. */
export const saldoDoItem = (saldo: Saldo, localId?: string): QuantidadesDoItem =>
  somar(locaisDe(saldo, localId).flatMap(porTamanho => Object.values(porTamanho)))

/**
 * Reads a single cell and yields zeros when the item, location or size has no record yet.
 */
export const saldoNoLocalETamanho = (
  saldo: Saldo,
  localId: string,
  tamanho: string | null | undefined,
): SaldoDoTamanho => {
  const { saldo: quanto = 0, reservado = 0 } = saldo?.porLocal?.[localId]?.[chaveDoTamanho(tamanho)] ?? {}
  return { saldo: quanto, reservado }
}

export interface SaldoPorTamanho {
  tamanho: string | null
  saldo: number
  disponivel: number
}

/** Os tamanhos da grade e, depois deles, os que saíram dela e ainda têm registro. */
export function saldosPorTamanho(
  { grade }: Pick<ItemDoAlmoxarifado, 'grade'>,
  saldo: Saldo,
  localId?: string,
): SaldoPorTamanho[] {
  const daGrade = (grade ?? []).filter(Boolean)
  const locais = locaisDe(saldo, localId)
  // The Set keeps insertion order and drops repeats: grade P, M with records for M and G gives P,
  // M, G. Without a grade, SEM_TAMANHO comes first, so there is at least one row.
  const chaves = new Set([...(daGrade.length ? daGrade : [SEM_TAMANHO]), ...locais.flatMap(Object.keys)])
  return [...chaves].map(chave => {
    const { saldo: quanto, disponivel } = somar(locais.map(porTamanho => porTamanho[chave] ?? {}))
    return { tamanho: chave === SEM_TAMANHO ? null : chave, saldo: quanto, disponivel }
  })
}

export type SituacaoDoSaldo = 'negativo' | 'zerado' | 'abaixo' | 'ok' | 'sem_minimo'

/**
 * The Record type demands an entry for each SituacaoDoSaldo, so a new situation won't compile
 * without its labels.
 */
export const SITUACOES_DO_SALDO: Readonly<Record<SituacaoDoSaldo, { rotulo: string; curto: string; tom: Tom }>> = {
  negativo: { rotulo: 'Saldo negativo', curto: 'Negativo', tom: 'grave' },
  zerado: { rotulo: 'Sem saldo', curto: 'Zerado', tom: 'grave' },
  abaixo: { rotulo: 'Abaixo do mínimo', curto: 'Repor', tom: 'atencao' },
  ok: { rotulo: 'Em dia', curto: 'Em dia', tom: 'ok' },
  sem_minimo: { rotulo: 'Sem mínimo definido', curto: 'Sem mínimo', tom: 'neutro' },
}

/** Um saldo negativo ou zerado aparece como tal mesmo sem um mínimo. */
export function situacaoDoSaldo(saldo: number, minimo: number | null | undefined): SituacaoDoSaldo {
  if (saldo < 0) return 'negativo'
  if (saldo === 0) return 'zerado'
  // Reached only with a positive balance. A minimum of 0 counts as none; with a minimum of 5, a
  // balance of 4 is abaixo and 5 is already ok.
  if (!minimo || minimo < 0) return 'sem_minimo'
  return saldo < minimo ? 'abaixo' : 'ok'
}
