import type { Reuniao } from '@nuvem/comum/acesso'
import type { DadosCrus } from '@nuvem/comum/valores'
import { ehDiaIso, type Mes, type Periodo } from '@/data/calendario/dias'
import { COM_DIARIA, pagaSemOTurno, pagoComoDiaria } from '@/escalas/extras/extraDoTurno'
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

const mesDa = ({ data }: DadosCrus): Mes | null => (ehDiaIso(data) ? data.slice(0, 7) : null)

export const DIARIAS_POR_MES: Reuniao = {
  ...reuniaoPorMes('diarias', turno => (pagoComoDiaria(turno as unknown as Turno) ? mesDa(turno) : null)),
  filtros: [COM_DIARIA],
  tambem: {
    colecao: 'extras',
    em: reuniaoPorMes('diarias', extra => (pagaSemOTurno(extra) ? mesDa(extra) : null), '_enviadas').em,
    filtros: [['status', '==', 'enviado']],
  },
}

/** O que o servidor reúne à medida que se grava, tirado de uma lista solta. */
export const reunirDiarias = (turnos: readonly Turno[]): DiariasReunidas[] =>
  turnos.flatMap(turno => {
    const doMes = DIARIAS_POR_MES.em(turno as unknown as DadosCrus)
    return doMes ? { ...(doMes as unknown as DiariasReunidas), diarias: [turno] } : []
  })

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
