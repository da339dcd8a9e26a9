/*
 * Decides whether a new face already belongs to someone registered. rostosMaisParecidos reduces
 * the records to one distance per person and keeps the closest person and the runner-up's
 * distance; duplicidadeFacial turns these, plus an optional distance from the second engine, into
 * a verdict with its reason. Smaller distances mean more alike, and Infinity means there was
 * nothing to compare.
 */
import { agruparPor } from '../empresa/agruparPor'
import { type Descritor, faceDistance } from './descritor'
import { lerAmostras } from './faceAmostras'
import { LIMIAR_IDENTIDADE } from './faceLimiar'

/**
 * Inclusive: exactly 0.4 can still bar. Above it and up to LIMIAR_IDENTIDADE the verdict is
 * 'suspeita'.
 */
export const LIMIAR_DE_DUPLICIDADE = 0.4
/** Duas referências mais próximas que isto são a mesma, gravada duas vezes. */
export const REFERENCIA_REPETIDA = 0.01
/** Acima disto, o segundo motor vê outra pessoa. */
const DESACORDO_DO_V2 = 0.8

export interface RegistroDeRosto {
  funcionarioId: string
  nome?: string
  descriptor?: Descritor | null
  amostras?: unknown
}

export interface PessoaParecida {
  funcionarioId: string
  nome?: string
  dist: number
  refs: number
  /**
   * Distance to this person's second closest distinct reference, Infinity when there is just one.
   */
  segundaRef: number
}

export interface RostosParecidos {
  melhor: PessoaParecida | null
  segundaDist: number
  distancias: Map<string, number>
}

/**
 * Without this filter, one reference saved both as descriptor and as sample would count as two and
 * corroborate itself.
 */
function referenciasDistintas(registros: readonly RegistroDeRosto[]): Descritor[] {
  const distintas: Descritor[] = []
  for (const { descriptor, amostras } of registros)
    for (const nova of [descriptor, ...lerAmostras(amostras)])
      if (nova?.length && distintas.every(outra => faceDistance(nova, outra) >= REFERENCIA_REPETIDA))
        distintas.push(nova)
  return distintas
}

export function rostosMaisParecidos(descriptor: Descritor, registros: readonly RegistroDeRosto[]): RostosParecidos {
  const busca: RostosParecidos = { melhor: null, segundaDist: Infinity, distancias: new Map() }
  for (const [funcionarioId, daPessoa] of agruparPor(registros, registro => registro.funcionarioId)) {
    const distancias = referenciasDistintas(daPessoa).map(referencia => faceDistance(descriptor, referencia))
    const [dist, segundaRef = Infinity] = distancias.sort((a, b) => a - b)
    // A person with no usable reference enters neither the ranking nor the map.
    if (dist === undefined) continue
    busca.distancias.set(funcionarioId, dist)
    const daMelhor = busca.melhor?.dist ?? Infinity
    // Keeps the runner-up in a single pass. With people at 0.5, 0.3 and 0.4, it goes Infinity,
    // 0.5, 0.4, while the best ends at 0.3. It must run before busca.melhor is replaced.
    busca.segundaDist = Math.min(busca.segundaDist, Math.max(dist, daMelhor))
    if (dist < daMelhor)
      busca.melhor = { funcionarioId, nome: daPessoa[0]!.nome, dist, refs: distancias.length, segundaRef }
  }
  return busca
}

export interface VereditoDaDuplicidade {
  decisao: 'liberado' | 'barrar' | 'suspeita'
  motivo: string
}

const escrita = (distancia: number): string => (Number.isFinite(distancia) ? distancia.toFixed(3) : '∞')

function motivoDeBarrar({ dist, refs, segundaRef }: PessoaParecida, segundaDist: number): string {
  const apoio = refs > 1 ? `corroborado por 2ª referência (${escrita(segundaRef)})` : 'pessoa com referência única'
  const gemeo = segundaDist <= LIMIAR_DE_DUPLICIDADE ? `, e um SEGUNDO cadastro a ${escrita(segundaDist)}` : ''
  return `distância ${escrita(dist)} (≤ ${LIMIAR_DE_DUPLICIDADE}), ${apoio}${gemeo}, margem ${escrita(segundaDist - dist)}`
}

export function duplicidadeFacial(
  { melhor, segundaDist }: Pick<RostosParecidos, 'melhor' | 'segundaDist'>,
  distanciaV2?: number | null,
): VereditoDaDuplicidade {
  if (!melhor) return { decisao: 'liberado', motivo: 'ninguém parecido na base' }
  const { dist, refs, segundaRef } = melhor
  if (dist > LIMIAR_IDENTIDADE)
    return { decisao: 'liberado', motivo: `mais parecido a ${escrita(dist)} — fora da faixa` }
  if (dist > LIMIAR_DE_DUPLICIDADE)
    return { decisao: 'suspeita', motivo: `distância ${escrita(dist)} acima de ${LIMIAR_DE_DUPLICIDADE}` }
  // A sole reference has nothing to corroborate it, so it counts as firm; with two or more, the
  // second closest must also be within LIMIAR_IDENTIDADE.
  const firme = refs < 2 || segundaRef <= LIMIAR_IDENTIDADE
  // A lone close reference is not enough to bar, unless a second person is also within the limit.
  if (!firme && segundaDist > LIMIAR_DE_DUPLICIDADE)
    return { decisao: 'suspeita', motivo: `só UMA referência das ${refs} ficou perto (2ª a ${escrita(segundaRef)})` }
  if (distanciaV2 && distanciaV2 > DESACORDO_DO_V2)
    return {
      decisao: 'suspeita',
      motivo: `v1 diz mesma pessoa (${escrita(dist)}) mas o motor v2 discorda (${escrita(distanciaV2)}) — não barro com os motores em desacordo`,
    }
  return {
    decisao: 'barrar',
    motivo: firme
      ? motivoDeBarrar(melhor, segundaDist)
      : `DOIS cadastros a menos de ${LIMIAR_DE_DUPLICIDADE} do mesmo rosto (${escrita(dist)} e ${escrita(segundaDist)}) — é a mesma pessoa em fichas separadas`,
  }
}
