import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { soOAlcance } from '@/sessao/permissoes/limites'
import type { Buscar } from '../../diferencas/lerPagamentos'

/** Lê no servidor o que a própria pessoa leria; a quem não vê a folha, tudo responde vazio. */
export const buscarAoAlcance = (leitor: Pick<Banco, 'buscar'>, quem: Ator): Buscar => {
  const leAFolha = leColecaoInteira('folhas_fechadas', quem)
  const alcanca = soOAlcance(quem)
  return async <T>(colecao: string, ...filtros: Parameters<Buscar>[1][]) => {
    if (!leAFolha || !leColecaoInteira(colecao, quem)) return []
    const lidos = await leitor.buscar<T>(caminhoDaColecao(quem.orgId, colecao), { filtros })
    return [...alcanca(colecao as ColecaoConhecida, lidos)]
  }
}
