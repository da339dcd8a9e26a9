import { julgarLugar, TOLERANCIAS } from '@/data/mapa/lugar'
import type { Posicao } from '@/data/mapa/posicao'
import type { CercaDoPosto } from '@/escalas/tipos'
import type { SeloDeLocal } from '../tipos'

const LIMITE_DE_PRECISAO_M = 50

export interface SeloDoGps {
  selo: SeloDeLocal
  distanciaM: number | null
  foraDoLocal: boolean
  /** A batida tem de ser recusada. */
  bloquear: boolean
  precisaoM: number | null
}

const SEM_RESSALVA = { distanciaM: null, foraDoLocal: false, bloquear: false }

export function seloDoGps(
  posicao: (Posicao & { precisaoM?: number }) | null,
  cerca: CercaDoPosto | null | undefined,
  podeEstarEmTransito = false,
): SeloDoGps {
  const erro = Math.max(0, Math.round(posicao?.precisaoM ?? 0))
  const lida = { ...SEM_RESSALVA, precisaoM: posicao && erro }
  if (!cerca || !Number.isFinite(cerca.lat) || !Number.isFinite(cerca.lng)) return { ...lida, selo: 'Sem Cerca' }
  if (!posicao) return { ...lida, selo: 'Sem Sinal GPS' }
  const { onde, distanciaM } = julgarLugar(cerca, { ...posicao, precisaoM: erro }, TOLERANCIAS.batida)
  const medida = { ...lida, distanciaM: distanciaM === null ? null : Math.round(distanciaM) }
  if (onde === 'aqui') return { ...medida, selo: erro > LIMITE_DE_PRECISAO_M ? 'GPS Impreciso' : 'GPS Validado' }
  if (podeEstarEmTransito) return { ...medida, selo: 'Em Trânsito' }
  // Uma leitura de antena, com quilômetros de erro, não põe ninguém no posto, nem o tira de lá.
  if (onde === 'duvida') return { ...lida, selo: 'Sem Sinal GPS' }
  return { ...medida, selo: 'Fora do Raio', foraDoLocal: true, bloquear: !!cerca.bloquearFora }
}

/** O selo com os nomes que tem na batida. */
export const camposDoSelo = <P>(geo: P, { selo, distanciaM, foraDoLocal }: SeloDoGps) => ({
  geo,
  geolocalizacao: selo,
  distanciaM,
  foraDoLocal,
})
