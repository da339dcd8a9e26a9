import type { Ferias } from '@/afastamentos/tipos'
import type { Dia } from '@/data/calendario/dias'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { type Ausencia, ausenciasPorDia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { type MotivoDeAusencia, motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import { ajustesPorDia, periodosDeFeriasDe } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { AjusteDeFrequencia } from '@/ponto/tipos'

export type TipoDeAusencia = MotivoDeAusencia['grupo']

/** O que justifica vale mais que a falta: o atestado costuma chegar depois de ela ter sido lançada. */
const PRIORIDADE: readonly TipoDeAusencia[] = ['saude', 'lei', 'outro', 'falta']

export const tipoDaAusencia = ({ motivo }: Ausencia): TipoDeAusencia | null =>
  motivo ? motivoDaAusencia(motivo).grupo : null

/** O que diz por que alguém não trabalhou num dia. */
export interface RegistrosDosDias {
  ausencias: readonly Ausencia[]
  /** Os dias que o DP lançou à mão na frequência. */
  ajustes?: readonly AjusteDeFrequencia[]
  ferias?: readonly Ferias[]
}

export function registrosPorPessoa({ ausencias, ajustes = [], ferias = [] }: RegistrosDosDias) {
  const [dasAusencias, dosAjustes, dasFerias] = [porPessoa(ausencias), porPessoa(ajustes), porPessoa(ferias)]
  return (id: string): RegistrosDosDias => ({
    ausencias: dasAusencias.get(id) ?? [],
    ajustes: dosAjustes.get(id),
    ferias: dasFerias.get(id),
  })
}

/** Os dias inteiros que uma pessoa não trabalhou; nulo naquele em que não se esperava por ela, ou cujo motivo não se lê. */
export function tiposPorDia({
  ausencias,
  ajustes = [],
  ferias = [],
}: RegistrosDosDias): Map<Dia, TipoDeAusencia | null> {
  const tipos = new Map(
    [...ausenciasPorDia(ausencias)].map(([dia, doDia]) => [
      dia,
      PRIORIDADE.find(tipo => doDia.some(ausencia => tipoDaAusencia(ausencia) === tipo)) ?? null,
    ]),
  )
  // Como na folha, o que o DP diz do dia vale mais do que as ausências dele.
  for (const [dia, lancado] of ajustesPorDia(ajustes)) {
    const justificado = tipos.get(dia) === 'falta' ? null : tipos.get(dia)
    if (lancado === 'presente' || lancado === 'atraso') tipos.delete(dia)
    else if (lancado === 'folga') tipos.set(dia, null)
    else if (lancado === 'falta') tipos.set(dia, 'falta')
    else tipos.set(dia, justificado ?? (lancado === 'atestado' ? 'saude' : 'outro'))
  }
  for (const { inicio, fim } of periodosDeFeriasDe(ferias))
    for (const dia of datasDoPeriodo(inicio, fim)) tipos.set(dia, null)
  return tipos
}
