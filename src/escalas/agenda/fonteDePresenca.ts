import { ehRelogioDePonto, estaAtivo } from '@/ponto/aparelhos/dispositivo'
import { postosDoRelogio } from '@/ponto/bater/postosDoRelogio'
import type { DispositivoPareado } from '@/ponto/tipos'
import type { Posto } from '../tipos'

export interface RondaDoPosto {
  id: string
  postoId?: string | null
  tipo?: string
  status?: string
}

/** Os postos em que um relógio, ou uma ronda de ponto base, pode dizer que alguém chegou. */
export function postosComFonteDePresenca(
  postos: readonly Posto[],
  dispositivos: readonly DispositivoPareado[],
  rondas: readonly RondaDoPosto[],
): Set<string> {
  const relogios = dispositivos.filter(aparelho => estaAtivo(aparelho) && ehRelogioDePonto(aparelho))
  const clientesInteiros = new Set(relogios.filter(r => !postosDoRelogio(r).length).map(({ clienteId }) => clienteId))
  return new Set([
    ...relogios.flatMap(postosDoRelogio),
    ...postos.filter(({ clienteId }) => clienteId && clientesInteiros.has(clienteId)).map(({ id }) => id),
    ...rondas.flatMap(({ tipo, status, postoId }) => (tipo === 'permanencia' && status !== 'Inativo' && postoId) || []),
  ])
}
