import { type MotivoDeAusencia, motivoDaAusencia } from '@/afastamentos/motivos'
import type { Dia } from '@/data/calendario/dias'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'

export type TipoDeAusencia = MotivoDeAusencia['grupo']

/** O que justifica vale mais que a falta: o atestado costuma chegar depois de ela ter sido lançada. */
const PRIORIDADE: readonly TipoDeAusencia[] = ['saude', 'lei', 'outro', 'falta']

export const tipoDaAusencia = ({ motivo }: Ausencia): TipoDeAusencia | null =>
  motivo ? motivoDaAusencia(motivo).grupo : null

/** Os dias inteiros de ausência de uma pessoa; nulo naquele cujo motivo não se lê. */
export const tiposPorDia = (ausencias: readonly Ausencia[]): Map<Dia, TipoDeAusencia | null> =>
  new Map(
    [...ausenciasPorDia(ausencias)].map(([dia, doDia]) => [
      dia,
      PRIORIDADE.find(tipo => doDia.some(ausencia => tipoDaAusencia(ausencia) === tipo)) ?? null,
    ]),
  )
