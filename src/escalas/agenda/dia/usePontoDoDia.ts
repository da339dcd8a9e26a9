/*
 * Gathers the records around one day that can show whether people came, and whether the posto has
 * any source of such records. Three reads filtered by person feed presencasPorPessoa, while the
 * dispositivos and the posto's rondas answer the second question on their own.
 */
import { onde } from '@nuvem/cliente/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Lotacao, Posto } from '../../tipos'
import { presencasPorPessoa } from '../../valendo/presenca'
import { postosComFonteDePresenca, type RondaDoPosto } from '../fonteDePresenca'

/** O que pode provar que estas pessoas vieram no dia, em que posto for. */
export function usePontoDoDia(
  posto: Posto,
  data: Dia,
  funcionarioIds: readonly string[],
  agora: number,
  escalas: readonly Lotacao[],
) {
  // With nobody to ask about, or a day still to come, the three reads by person are pointed at
  // `semColecao`. The hooks still run, as React needs the same ones in the same order on each
  // render.
  const haOQueLer = funcionarioIds.length > 0 && data <= diaNoFuso(agora)
  // Sorting a copy gives the same filter for the same people in whatever order they arrive, and
  // leaves the caller's list untouched.
  const destas = onde('funcionarioId', 'in', haOQueLer ? [...funcionarioIds].sort() : [''])
  // Um turno da noite acaba no dia seguinte, e o da véspera, neste.
  const emVolta = { de: somarDias(data, -1), ate: somarDias(data, 1) }
  const limites = limitesDoPeriodo(emVolta)
  const pontos = useCollection(
    haOQueLer ? 'pontos' : semColecao,
    destas,
    onde('data', '>=', limites.de),
    onde('data', '<=', limites.ate),
  )
  const ajustes = useCollection<AjusteDeFrequencia>(
    haOQueLer ? 'frequencia_ajustes' : semColecao,
    destas,
    onde('data', '==', data),
  )
  const feitas = useCollection(
    haOQueLer ? 'rondas_sem_trilha' : semColecao,
    destas,
    onde('data', '>=', emVolta.de),
    onde('data', '<=', emVolta.ate),
  )
  const relogios = useCollection('dispositivos')
  const rondas = useCollection<RondaDoPosto>('rondas', onde('postoId', '==', posto.id))
  const chegaram = [pontos, ajustes, feitas].every(({ carregando }) => !carregando)
  const lidas = chegaram && !pontos.erro && !pontos.semAcesso
  const registrosDe = presencasPorPessoa({
    batidas: pontos.data,
    rondas: feitas.data,
    ajustes: ajustes.data,
    lotacoes: haOQueLer ? escalas.filter(({ funcionarioId }) => funcionarioIds.includes(funcionarioId)) : [],
  })
  // Null means that presence is not known, because the records are still loading or the pontos
  // could not be read; it must not be taken as an absence.
  return {
    registrosDe: (id: string) => (lidas ? registrosDe(id) : null),
    postoSemFonte: !relogios.carregando && !postosComFonteDePresenca([posto], relogios.data, rondas.data).has(posto.id),
  }
}
