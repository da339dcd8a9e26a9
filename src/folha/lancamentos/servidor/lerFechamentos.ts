import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { ehMes } from '@/data/calendario/dias'
import { type IdDeEmpresa, idsDosFechamentos } from '@/escalas/mesFechado/mesFechado'
import type { CabecalhoDaFolha } from '../../folhaFechada'

/** Lidos na transação: se alguém fechar o mês antes do commit, ela roda de novo e o encontra fechado. */
export async function lerFechamentos(
  t: Transacao,
  ambiente: string,
  competencias: readonly string[],
  empresaIds: readonly IdDeEmpresa[],
): Promise<CabecalhoDaFolha[]> {
  const ids = idsDosFechamentos([...new Set(competencias)].filter(ehMes), [...new Set(empresaIds)])
  if (!ids.length) return []
  return t.buscar(caminhoDaColecao(ambiente, 'folhas_fechadas'), { filtros: [[CAMPO_ID, 'in', ids]] })
}
