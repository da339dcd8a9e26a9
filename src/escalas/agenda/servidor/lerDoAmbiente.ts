/*
 * Reads an environment's collections by name, and builds on that to gather a period's absences.
 * `leitorDoAmbiente` fixes the database and the environment, so the function it returns needs only
 * a collection and filters. `lerAusencias` takes such a reader as a parameter and runs its three
 * queries through it in parallel.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import type { LeituraPeloNome } from '@/data/leituras/colecoes'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { buscasDoPonto } from '../../batidas/registrosDoPonto'
import { ausenciasDaFrequencia } from '../rotulosDeAusencia'

export type Ler = LeituraPeloNome<'umaVez', Filtro[]>

/** Aos poucos, para que os outros ambientes sejam atendidos entre uma página e outra. */
export const leitorDoAmbiente = (banco: Banco, ambiente: string) =>
  (async <T>(colecao: string, ...filtros: Filtro[]) => {
    // Pages arrive one by one but accumulate here, so the caller receives the full result in
    // memory; filters are what keep it small.
    const achados: T[] = []
    for await (const pagina of banco.paginas<T>(`orgs/${ambiente}/${colecao}`, { filtros })) achados.push(...pagina)
    return achados
  }) as Ler

/** Também os dias sem trabalho lançados em Frequência. */
export async function lerAusencias(ler: Ler, periodo: Periodo, funcionarioId?: string) {
  const buscas = buscasDoPonto(periodo, funcionarioId)
  const [ocorrencias, ajustes, ferias] = await Promise.all([
    ler('ocorrencias', ...buscas.ocorrencias.filtros),
    ler<AjusteDeFrequencia>('frequencia_ajustes', ...buscas.ajustes.filtros),
    ler('ferias', ...buscas.ferias.filtros),
  ])
  return { ocorrencias: [...ocorrencias, ...ausenciasDaFrequencia(ajustes)], ferias }
}
