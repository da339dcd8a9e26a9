import { type Dia, somarDias } from '@/data/calendario/dias'
import { MS_POR_MINUTO } from '../../frequencia/turnosDeBatidas'
import type { Batida } from '../../tipos'

export type BatidaAImportar = Pick<Batida, 'funcionarioId' | 'data' | 'tipo'>

/** Com `acerta`, já está no sistema, importada, e só muda de tipo. */
export type BatidaDoLote = BatidaAImportar & { acerta?: true }

/** Da pessoa e do minuto: a mesma batida, venha no arquivo que vier, cai sempre no mesmo registro. */
export const idDaImportada = ({ funcionarioId, data }: Omit<BatidaAImportar, 'tipo'>): string =>
  `imp_${funcionarioId}_${Math.floor(Date.parse(data) / MS_POR_MINUTO)}`

/** Os ids que estas batidas já ocupam: o do seu minuto e, se o DP a mudou de hora, o com que ela nasceu. */
export const idsOcupados = (batidas: readonly Batida[]): Set<string> =>
  new Set(batidas.flatMap(batida => [batida.id, idDaImportada(batida)]))

/** Desde quando se acerta o tipo: a noite da véspera acaba no período; a do mês anterior já pode estar paga. */
export const acertaDesde = (de: Dia): Dia => (de.endsWith('-01') ? de : somarDias(de, -1))
