import type { DadosCrus } from '@nuvem/comum/valores'
import { ehDiaIso, type Mes, type Periodo } from '@/data/calendario/dias'
import { type Busca, comMargem, filtroDaPessoa, reuniaoPorMes } from '@/escalas/batidas/batidasReunidas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { pagaODia } from '@/escalas/extras/extra'
import type { Extra } from '@/escalas/tipos'
import type { Diaria } from '@/folha/adicionais/semAsDiarias'

/** Coleção `diarias_do_mes`: as diárias de uma pessoa, em qualquer posto. Só o servidor grava. */
export interface DiariasReunidas {
  id: string
  funcionarioId: string
  competencia: Mes
  diarias: Diaria[]
}

export type DiariasPorPessoa = ReadonlyMap<string, readonly Diaria[]>

export const DIARIAS_POR_MES = reuniaoPorMes('diarias', extra =>
  pagaODia(extra as unknown as Extra) && ehDiaIso(extra.data) ? extra.data.slice(0, 7) : null,
)

/** O que o servidor reúne à medida que se grava, tirado de uma lista solta. */
export const reunirDiarias = (extras: readonly Extra[]): DiariasReunidas[] =>
  extras.flatMap(extra => {
    const doMes = DIARIAS_POR_MES.em(extra as unknown as DadosCrus)
    return doMes ? { ...(doMes as unknown as DiariasReunidas), diarias: [extra] } : []
  })

/** Também as dos meses vizinhos que tocam o período: alguém emenda a do dia 1º ao último plantão. */
export function buscaDasDiarias(periodo: Periodo, funcionarioId?: string): Busca<'diarias_do_mes'> {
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
