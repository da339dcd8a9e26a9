import { onde } from '@nuvem/cliente/banco'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { MINUTOS_DO_DIA } from '../../jornada/horas'
import type { Posto } from '../../tipos'
import { ANTES_DA_ENTRADA_MS, DEPOIS_DA_ENTRADA_MS } from '../entradaDoTurno'
import { postosComFonteDePresenca, type RondaDoPosto } from '../fonteDePresenca'

/** As batidas que podem ser a entrada destas pessoas no dia, em que relógio for. */
export function usePontoDoDia(posto: Posto, data: Dia, funcionarioIds: readonly string[], agora: number) {
  const haOQueLer = funcionarioIds.length > 0 && data <= diaNoFuso(agora)
  const pontos = useCollection(
    haOQueLer ? 'pontos' : semColecao,
    onde('funcionarioId', 'in', haOQueLer ? [...funcionarioIds].sort() : ['']),
    onde('data', '>=', paraISO(instanteDoDia(data, 0) - ANTES_DA_ENTRADA_MS)),
    onde('data', '<=', paraISO(instanteDoDia(data, MINUTOS_DO_DIA) + DEPOIS_DA_ENTRADA_MS)),
  )
  const relogios = useCollection('dispositivos')
  const rondas = useCollection<RondaDoPosto>('rondas', onde('postoId', '==', posto.id))
  const lidas = !pontos.carregando && !pontos.erro && !pontos.semAcesso
  return {
    batidasDe: (id: string) => (lidas ? pontos.data.filter(({ funcionarioId }) => funcionarioId === id) : null),
    postoSemFonte: !relogios.carregando && !postosComFonteDePresenca([posto], relogios.data, rondas.data).has(posto.id),
  }
}
