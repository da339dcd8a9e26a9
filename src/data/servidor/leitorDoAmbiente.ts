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
