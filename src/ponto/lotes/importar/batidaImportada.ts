import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import type { Batida } from '../../tipos'

export interface BatidaAImportar extends Pick<Batida, 'funcionarioId' | 'data' | 'tipo'> {
  /** No minuto dela já há outra batida: quem acaba um turno e começa logo outro bate as duas. */
  segunda?: true
}

/** Com `acerta`, já está no sistema, importada, e só muda de tipo. */
export type BatidaDoLote = BatidaAImportar & { acerta?: true }

export const minutoDe = (ms: number): number => Math.floor(ms / MS_POR_MINUTO)

const DA_SEGUNDA = '_2'

/** Da pessoa e do minuto: a mesma batida, venha no arquivo que vier, cai sempre no mesmo registro. */
export const idDaImportada = ({ funcionarioId, data, segunda }: Omit<BatidaAImportar, 'tipo'>): string =>
  `imp_${funcionarioId}_${minutoDe(Date.parse(data))}${segunda ? DA_SEGUNDA : ''}`

/** O id da primeira batida do minuto em que esta nasceu. */
export const idDaPrimeira = (id: string): string => (id.endsWith(DA_SEGUNDA) ? id.slice(0, -DA_SEGUNDA.length) : id)

/** Os ids que estas batidas já ocupam: o do seu minuto e, se o DP a mudou de hora, o com que ela nasceu. */
export const idsOcupados = (batidas: readonly Batida[]): Set<string> =>
  new Set(
    batidas.flatMap(batida =>
      batida.id === idDaImportada({ ...batida, segunda: true }) ? batida.id : [batida.id, idDaImportada(batida)],
    ),
  )

/** O período de um lote com a véspera, cuja noite acaba nele, e o dia em que acaba a última. */
export const limitesDoLote = ({ de, ate }: Periodo) =>
  limitesDoPeriodo({ de: somarDias(de, -1), ate: somarDias(ate, 1) })

/** Desde quando se acerta o tipo: a noite da véspera acaba no período; a do mês anterior já pode estar paga. */
export const acertaDesde = (de: Dia): Dia => (de.endsWith('-01') ? de : somarDias(de, -1))
