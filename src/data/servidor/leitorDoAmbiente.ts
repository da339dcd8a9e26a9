import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Ler } from '../leituras/colecoes'

/** Aos poucos, para que os outros ambientes sejam atendidos entre uma página e outra. */
export const leitorDoAmbiente = (banco: Banco, ambiente: string) =>
  (async <T>(colecao: string, ...filtros: Filtro[]) => {
    const achados: T[] = []
    for await (const pagina of banco.paginas<T>(`orgs/${ambiente}/${colecao}`, { filtros })) achados.push(...pagina)
    return achados
  }) as Ler

/** De uma vez, como o lê também uma transação. */
export const leitorDeUmaVez = (de: Pick<Banco, 'buscar'>, ambiente: string) =>
  ((colecao: string, ...filtros: Filtro[]) => de.buscar(caminhoDaColecao(ambiente, colecao), { filtros })) as Ler
