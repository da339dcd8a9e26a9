import { paraMs } from '@/data/calendario/fuso'
import type { Ponto } from '@/ponto/tipos'
import { ehEntrada } from '../batidas/tiposDeBatida'
import { postoDaBatida } from '../batidas/turnosDeBatidas'
import { MS_POR_HORA } from './turno'

export type BatidaDaPessoa = Pick<Ponto, 'data'> &
  Partial<Pick<Ponto, 'tipo' | 'desconsiderada' | 'postoId' | 'cobertura'>>

export const ANTES_DA_ENTRADA_MS = 3 * MS_POR_HORA
export const DEPOIS_DA_ENTRADA_MS = 8 * MS_POR_HORA

/**
 * Quando a pessoa entrou para o turno que começa neste instante; nulo se não bateu. Com o posto do turno, a batida que diz outro não
 * conta: este continua à espera dela.
 */
export function entradaDoTurno(inicio: number, batidas: readonly BatidaDaPessoa[], postoId = ''): number | null {
  const entradas = batidas
    .filter(({ tipo, desconsiderada }) => !desconsiderada && (!tipo || ehEntrada(tipo)))
    .filter(batida => !postoId || (postoDaBatida(batida) || postoId) === postoId)
    .flatMap(({ data }) => paraMs(data) ?? [])
    .filter(ms => ms >= inicio - ANTES_DA_ENTRADA_MS && ms <= inicio + DEPOIS_DA_ENTRADA_MS)
  return entradas.length ? Math.min(...entradas) : null
}
