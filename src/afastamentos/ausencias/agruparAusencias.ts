/*
 * Folds absence records into periods, newest start first. Records sharing a grupoId go together,
 * and one without it stands alone under a key built from its id. The earliest record of each group
 * then supplies the label, the status and the other single-valued fields.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'

export interface PeriodoDeAusencia
  extends Pick<Ausencia, 'status' | 'comprovanteUrl' | 'avisoPrevio' | 'observacao' | 'registradoPor'> {
  grupoId: string
  de: Dia
  ate: Dia
  /** Quantos registros. */
  dias: number
  /** Para quem não lê os motivos, a palavra do `status`. */
  motivo: string
  rotulo: string
  itens: Ausencia[]
}

export const rotuloDaAusencia = ({ motivo, status }: Ausencia): string =>
  motivo ? motivoDaAusencia(motivo).rotulo : status

/**
 * A data that is not text becomes '', which sorts first instead of making localeCompare throw.
 */
const diaDe = ({ data }: Ausencia): Dia => (typeof data === 'string' ? data : '')

/** Um período por lançamento, do mais novo ao mais antigo. */
export const agruparAusencias = (ausencias: readonly Ausencia[]): PeriodoDeAusencia[] =>
  [...agruparPor(ausencias, ({ grupoId, id }) => grupoId || `solo-${id}`)]
    .map(([grupoId, doGrupo]) => {
      // Sorting a copy leaves the grouped array as it was. dataFim plays no part in the limits: a
      // lone record from 2025-04-01 with dataFim 2025-04-05 still ends on 2025-04-01.
      const itens = doGrupo.toSorted((a, b) => diaDe(a).localeCompare(diaDe(b)))
      const primeiro = itens[0]!
      const { motivo, status, comprovanteUrl, avisoPrevio, observacao, registradoPor } = primeiro
      return {
        grupoId,
        de: diaDe(primeiro),
        ate: diaDe(itens.at(-1)!),
        dias: itens.length,
        itens,
        motivo: motivo || status,
        rotulo: rotuloDaAusencia(primeiro),
        status,
        comprovanteUrl,
        avisoPrevio,
        observacao,
        registradoPor,
      }
    })
    .sort((a, b) => b.de.localeCompare(a.de))
