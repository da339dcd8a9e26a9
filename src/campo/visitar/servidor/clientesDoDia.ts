import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { ExecucaoVisita } from '../tipos'

type RotaFeita = Pick<ExecucaoVisita, 'data' | 'postosIds'> & Partial<Pick<ExecucaoVisita, 'paradas'>>

/** De quem eram os postos de cada rota no dia em que ela se fez, diga o telefone o que disser. */
export async function clientesDoDia(
  banco: Pick<Banco, 'buscar'>,
  raiz: string,
  feitas: readonly RotaFeita[],
): Promise<(feita: RotaFeita) => string[]> {
  const citados = [...new Set(feitas.flatMap(({ postosIds }) => postosIds))]
  const postos = mapaPorId(await banco.buscar<Posto>(`${raiz}/postos`, { filtros: [[CAMPO_ID, 'in', citados]] }))
  return ({ data, postosIds, paradas }) => {
    const clientes = postosIds.flatMap(id => {
      const posto = postos.get(id)
      // Do posto que já não existe só a rota sabe.
      const como = posto ? naData(posto, data) : paradas?.find(({ postoId }) => postoId === id)
      return como?.clienteId || []
    })
    return [...new Set(clientes)]
  }
}
