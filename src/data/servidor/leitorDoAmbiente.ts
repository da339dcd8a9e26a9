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

/** De uma vez, como o lê também uma transação; `raiz` é o caminho do ambiente. */
export const leitorDaRaiz = (de: Pick<Banco, 'buscar'>, raiz: string) =>
  ((colecao: string, ...filtros: Filtro[]) => de.buscar(`${raiz}/${colecao}`, { filtros })) as Ler

export const leitorDeUmaVez = (de: Pick<Banco, 'buscar'>, ambiente: string) => leitorDaRaiz(de, `orgs/${ambiente}`)
