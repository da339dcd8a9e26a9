import type { Banco } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import type { Busca } from '../batidasReunidas'
import { lerRegistrosCom, type RegistrosDoPonto } from '../registrosDoPonto'

/** Os mesmos registros que a página acompanha, de todos ou de uma pessoa; sem os limites de quem pediu. */
export function lerRegistrosDoPonto(
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId?: string,
): Promise<RegistrosDoPonto> {
  async function buscar<T>({ colecao, filtros }: Busca) {
    const achados: T[] = []
    for await (const pagina of banco.paginas<T>(`orgs/${ambiente}/${colecao}`, { filtros })) achados.push(...pagina)
    return achados
  }
  return lerRegistrosCom(buscar, periodo, funcionarioId)
}
