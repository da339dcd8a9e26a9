import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { juntarLancamentos } from '../lancamentosDoMes'
import type { LancamentoDaPrevia } from '../tipos'

/** Os gravados para o mês e todos os que repetem, na mesma ordem em que a página os lê. */
export async function lerLancamentosDoMes(
  de: Banco | Transacao,
  ambiente: string,
  competencia: Mes,
): Promise<LancamentoDaPrevia[]> {
  const buscar = (filtro: Filtro) =>
    de.buscar<LancamentoDaPrevia>(caminhoDaColecao(ambiente, 'lancamentos_previa'), { filtros: [filtro] })
  return juntarLancamentos(await buscar(['competencia', '==', competencia]), await buscar(['recorrente', '==', true]))
}
