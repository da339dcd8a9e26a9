import type { Reuniao } from '@nuvem/comum/acesso'
import { ehDiaIso, type Mes, type Periodo } from '@/data/calendario/dias'
import { COM_DIARIA, pagoComoDiaria } from '@/escalas/extras/extraDoTurno'
import type { Turno } from '@/escalas/tipos'
import type { Diaria } from '@/folha/adicionais/semAsDiarias'
import { type Busca, comMargem, filtroDaPessoa, reuniaoPorMes } from './batidasReunidas'
import { porPessoa } from './registrosDoPonto'

/** Coleção `diarias_do_mes`: as diárias de uma pessoa, em qualquer posto. Só o servidor grava. */
export interface DiariasReunidas {
  id: string
  funcionarioId: string
  competencia: Mes
  diarias: Diaria[]
}

export type DiariasPorPessoa = ReadonlyMap<string, readonly Diaria[]>

export const DIARIAS_POR_MES: Reuniao = {
  ...reuniaoPorMes('diarias', turno =>
    ehDiaIso(turno.data) && pagoComoDiaria(turno as unknown as Turno) ? turno.data.slice(0, 7) : null,
  ),
  filtros: [COM_DIARIA],
}

/** Também as dos meses vizinhos que tocam o período: alguém emenda a do dia 1º ao último plantão. */
export function buscaDasDiarias(periodo: Periodo, funcionarioId?: string): Busca {
  const { de, ate } = comMargem(periodo)
  return {
    colecao: 'diarias_do_mes',
    filtros: [
      ...filtroDaPessoa(funcionarioId),
      ['competencia', '>=', de.slice(0, 7)],
      ['competencia', '<=', ate.slice(0, 7)],
    ],
  }
}

export const abrirDiarias = (reunidas: readonly DiariasReunidas[]): DiariasPorPessoa =>
  new Map([...porPessoa(reunidas)].map(([id, dela]) => [id, dela.flatMap(({ diarias }) => diarias)]))
