/*
 * Measures how the face thresholds would treat a base, using its own references as readings.
 * medirBase groups the faces by person, reads each reference against that person's others and
 * against everyone else, and hands the resulting distances and margins to medirLado, which
 * summarises one side. Active references alone serve as candidates, though retired ones are also
 * read, and give the side legitimoAposentadas.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { ehDescritor, emTresCasas, faceDistance } from '@/data/rosto/descritor'
import { REFERENCIA_REPETIDA } from '@/data/rosto/duplicidadeFacial'
import { lerAmostras } from '@/data/rosto/faceAmostras'
import {
  LIMIAR_IDENTIDADE,
  MARGEM_AMBIGUIDADE,
  MARGEM_COM_CPF,
  type VereditoDoConvite,
  vereditoDoConvite,
} from '@/data/rosto/faceLimiar'
import type { BiometriaFacial } from '../../tipos'

export type RostoDaBase = Partial<Pick<BiometriaFacial, 'funcionarioId' | 'descriptor' | 'amostras' | 'ativo'>>

export interface ReferenciasDaPessoa {
  id: string
  refs: { v: number[]; ativa: boolean }[]
}

export interface LeituraDaRegua {
  d: number
  /** Quanto mais longe fica o candidato seguinte. */
  margem: number
}

const QUANTIS = { min: 0, p10: 0.1, p25: 0.25, p50: 0.5, p75: 0.75, p90: 0.9, max: 1 }

export type Quantis = Record<'n' | keyof typeof QUANTIS, number>

export interface MedidaDoLado {
  leituras: number
  distancia: Quantis | null
  margem: Quantis | null
  convite: Record<VereditoDoConvite, number>
  totemAceita: number
  /**
   * For a floor, the two counts add up to the readings within the distance limit; which of them
   * matters depends on the side measured.
   */
  porPiso: { piso: number; legitimasRecusadas: number; impostoresIdentificados: number }[]
}

export interface MedidaDaBase {
  pessoas: number
  pessoasComDuasOuMais: number
  legitimo: MedidaDoLado
  legitimoAposentadas: MedidaDoLado
  impostor: MedidaDoLado
}

/**
 * The Set removes a floor that would repeat if one of today's margins equalled a fixed value.
 */
const PISOS = [...new Set([MARGEM_COM_CPF, 0.075, MARGEM_AMBIGUIDADE, 0.125, 0.15])].sort((a, b) => a - b)

function referenciasDe(rostos: readonly RostoDaBase[]): ReferenciasDaPessoa['refs'] {
  const refs: ReferenciasDaPessoa['refs'] = []
  for (const { descriptor, amostras, ativo } of rostos)
    for (const v of [descriptor, ...lerAmostras(amostras)].filter(ehDescritor)) {
      const mesma = refs.find(ref => faceDistance(ref.v, v) < REFERENCIA_REPETIDA)
      // The first copy's numbers stay, but one active copy makes the reference active. Without
      // this merge, a repeated reading would find its own twin at almost zero and make the
      // legitimate side look better than it is.
      if (mesma) mesma.ativa ||= ativo !== false
      else refs.push({ v, ativa: ativo !== false })
    }
  return refs
}

/**
 * Faces without a usable id, or without a valid descriptor, drop out here and don't count as
 * people.
 */
const referenciasPorPessoa = (rostos: readonly RostoDaBase[]): ReferenciasDaPessoa[] =>
  [...agruparPor(rostos, ({ funcionarioId }) => (typeof funcionarioId === 'string' ? funcionarioId.trim() : ''))]
    .map(([id, daPessoa]) => ({ id, refs: referenciasDe(daPessoa) }))
    .filter(({ id, refs }) => id && refs.length)

export function quantis(valores: readonly number[]): Quantis | null {
  // Infinity and NaN are left out, so n can be smaller than the list received.
  const emOrdem = valores.filter(Number.isFinite).sort((a, b) => a - b)
  if (!emOrdem.length) return null
  const quantil = (q: number) => {
    // Interpolates between neighbours: for 0.2 and 0.4, p10 falls at position 0.1 and gives 0.22.
    const lugar = (emOrdem.length - 1) * q
    const antes = emOrdem[Math.floor(lugar)]!
    const depois = emOrdem[Math.ceil(lugar)]!
    return emTresCasas(antes + (depois - antes) * (lugar % 1))
  }
  const calculados = Object.entries(QUANTIS).map(([nome, q]) => [nome, quantil(q)])
  return { n: emOrdem.length, ...Object.fromEntries(calculados) }
}

export function medirLado(leituras: readonly LeituraDaRegua[]): MedidaDoLado {
  const convite = { forte: 0, fraca: 0, recusa: 0 }
  for (const { d, margem } of leituras) convite[vereditoDoConvite(d, margem)]++
  // The limit itself is included. The floors are tested on these readings alone, as a wide margin
  // doesn't make up for too great a distance.
  const noLimiar = leituras.filter(({ d }) => d <= LIMIAR_IDENTIDADE)
  const passam = (piso: number) => noLimiar.filter(({ margem }) => margem >= piso).length
  return {
    leituras: leituras.length,
    distancia: quantis(leituras.map(({ d }) => d)),
    margem: quantis(leituras.map(({ margem }) => margem)),
    convite,
    totemAceita: passam(MARGEM_AMBIGUIDADE),
    porPiso: PISOS.map(piso => ({
      piso,
      legitimasRecusadas: noLimiar.length - passam(piso),
      impostoresIdentificados: passam(piso),
    })),
  }
}

function distanciaAte({ refs }: ReferenciasDaPessoa, leitura: number[]): number {
  let menor = Infinity
  // The !== compares identity, not content: it skips the reading itself because medirBase passes
  // the very array held in refs. A copy would match itself at distance zero. With no other active
  // reference the result is Infinity.
  for (const { v, ativa } of refs) if (ativa && v !== leitura) menor = Math.min(menor, faceDistance(leitura, v))
  return menor
}

function duasMaisProximas(pessoas: readonly ReferenciasDaPessoa[], dona: ReferenciasDaPessoa, leitura: number[]) {
  let [primeira, segunda] = [Infinity, Infinity]
  for (const pessoa of pessoas) {
    // Leaving the owner out simulates a base where this person isn't registered.
    if (pessoa === dona) continue
    const distancia = distanciaAte(pessoa, leitura)
    // segunda must be updated first, as it needs the old primeira. With 0.7 and then 0.4, the
    // second turn moves 0.7 to segunda before 0.4 takes first place.
    segunda = Math.min(segunda, Math.max(primeira, distancia))
    primeira = Math.min(primeira, distancia)
  }
  return [primeira, segunda] as const
}

/**
 * With no candidate there is no reading, hence the empty list that flatMap absorbs. With a
 * candidate but no runner-up, the margin is fixed at 1 to keep Infinity out of the numbers.
 */
const leituraDe = (d: number, seguinte: number): LeituraDaRegua[] =>
  d < Infinity ? [{ d, margem: seguinte < Infinity ? seguinte - d : 1 }] : []

/** Compara cada referência com todas as outras: numa base grande, são minutos. */
export function medirBase(
  rostos: readonly RostoDaBase[],
  aoMedirPessoa?: (feitos: number, total: number) => void,
): MedidaDaBase {
  const pessoas = referenciasPorPessoa(rostos)
  const lidas = pessoas.flatMap((pessoa, lugar) => {
    // Reported before the person is read, so the count goes from 0 to the total minus one.
    aoMedirPessoa?.(lugar, pessoas.length)
    return pessoa.refs.map(({ v, ativa }) => {
      const [primeira, segunda] = duasMaisProximas(pessoas, pessoa, v)
      // The nearest other person serves twice: as runner-up to the owner and as the impostor's
      // best match. The legitimate margin is therefore negative when someone else is closer than
      // the owner: 0.5 against 0.4 gives -0.1.
      return { ativa, legitima: leituraDe(distanciaAte(pessoa, v), primeira), impostora: leituraDe(primeira, segunda) }
    })
  })
  return {
    pessoas: pessoas.length,
    pessoasComDuasOuMais: pessoas.filter(({ refs }) => refs.length >= 2).length,
    legitimo: medirLado(lidas.flatMap(({ legitima }) => legitima)),
    legitimoAposentadas: medirLado(lidas.flatMap(({ ativa, legitima }) => (ativa ? [] : legitima))),
    impostor: medirLado(lidas.flatMap(({ impostora }) => impostora)),
  }
}
