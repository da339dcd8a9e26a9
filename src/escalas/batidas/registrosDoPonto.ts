/*
 * Gathers, by person, what the punches, occurrences, adjustments and holidays say about a period.
 * `lerRegistrosCom` starts the queries together through the `ler` it receives, then opens the
 * punches one person at a time; `lerAlemDasBatidas` reads the rest without them. The lookup
 * helpers take either a grouped map or a flat list, so callers need not care which they hold.
 */
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ler } from '@/data/leituras/colecoes'
import { emFatias } from '@/data/trabalho/emFatias'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import {
  abridorDasBatidas,
  type BatidasPorPessoa,
  type Busca,
  buscasDasBatidas,
  filtroDaPessoa,
} from './batidasReunidas'

/** Tudo o que diz se alguém trabalhou num período, por pessoa, tenha acontecido no posto em que for. */
export interface RegistrosDoPonto {
  pontos: BatidasPorPessoa
  ocorrencias: ReadonlyMap<string, readonly Ocorrencia[]>
  ajustes: ReadonlyMap<string, readonly AjusteDeFrequencia[]>
  ferias: ReadonlyMap<string, readonly Ferias[]>
}

/** O que começou antes disto já acabou. */
const FERIAS_MAIS_LONGAS = 60
const AUSENCIA_MAIS_LONGA = 120

/** O que se lê além das batidas. */
export function buscasDoPonto({ de, ate }: Periodo, funcionarioId?: string) {
  // Both ends are inclusive, and only the start is pushed back: for a period from 2026-05-01,
  // occurrences are read from 2026-01-01, holidays from 2026-03-02 and adjustments from 2026-05-01
  // itself.
  const busca = <Nome extends string>(colecao: Nome, campo: string, diasAntes: number): Busca<Nome> => ({
    colecao,
    filtros: [...filtroDaPessoa(funcionarioId), [campo, '>=', somarDias(de, -diasAntes)], [campo, '<=', ate]],
  })
  // `satisfies` stops a new field of `RegistrosDoPonto` from compiling until it has its query
  // here.
  return {
    ocorrencias: busca('ocorrencias_do_ponto', 'data', AUSENCIA_MAIS_LONGA),
    ajustes: busca('frequencia_ajustes', 'data', 0),
    ferias: busca('ferias', 'inicio', FERIAS_MAIS_LONGAS),
  } satisfies Record<Exclude<keyof RegistrosDoPonto, 'pontos'>, Busca>
}

export const porPessoa = <T extends { funcionarioId: string }>(registros: readonly T[]): Map<string, T[]> =>
  agruparPor(registros, ({ funcionarioId }) => funcionarioId)

/** De várias pessoas: já separados por pessoa, ou numa lista só. */
export type Registros<T> = ReadonlyMap<string, readonly T[]> | readonly T[]

/**
 * Arrays have no `get`, so its presence tells the map apart. A flat list is scanned whole on each
 * call.
 */
export const daPessoa = <T extends { funcionarioId: string }>(registros: Registros<T>, id: string): readonly T[] =>
  'get' in registros ? (registros.get(id) ?? []) : registros.filter(({ funcionarioId }) => funcionarioId === id)

/** Para quem vai percorrer muitas pessoas. */
export const separados = <T extends { funcionarioId: string }>(
  registros: Registros<T>,
): ReadonlyMap<string, readonly T[]> => ('get' in registros ? registros : porPessoa(registros))

export async function lerRegistrosCom(ler: Ler, periodo: Periodo, funcionarioId?: string): Promise<RegistrosDoPonto> {
  // The rest element collects both punch queries, by month and by month turn, after the other
  // records.
  const [outros, ...reunidas] = await Promise.all([
    lerAlemDasBatidas(ler, periodo, funcionarioId),
    ...buscasDasBatidas(periodo, funcionarioId).map(({ colecao, filtros }) => ler(colecao, ...filtros)),
  ])
  const abrir = abridorDasBatidas(periodo)
  // Both queries can bring the same punch, so a person's records are joined before `abrir`, which
  // keeps one per id.
  const pontos = await emFatias([...porPessoa(reunidas.flat())], ([id, dela]) => [id, abrir(id, dela)] as const)
  return { pontos: new Map(pontos), ...outros }
}

export async function lerAlemDasBatidas(
  ler: Ler,
  periodo: Periodo,
  funcionarioId?: string,
): Promise<Omit<RegistrosDoPonto, 'pontos'>> {
  const buscas = buscasDoPonto(periodo, funcionarioId)
  const [ocorrencias, ajustes, ferias] = await Promise.all([
    ler(buscas.ocorrencias.colecao, ...buscas.ocorrencias.filtros),
    ler(buscas.ajustes.colecao, ...buscas.ajustes.filtros),
    ler(buscas.ferias.colecao, ...buscas.ferias.filtros),
  ])
  // Someone without records has no key in these maps, not an empty list.
  return { ocorrencias: porPessoa(ocorrencias), ajustes: porPessoa(ajustes), ferias: porPessoa(ferias) }
}
