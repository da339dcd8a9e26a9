import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Ler } from '@/data/leituras/colecoes'
import type { Ator } from '@/sessao/permissoes/ator'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { soOAlcance } from '@/sessao/permissoes/limites'

/** Lê no servidor o que a própria pessoa leria; a quem não vê a folha, tudo responde vazio. */
export const buscarAoAlcance = (leitor: Pick<Banco, 'buscar'>, quem: Ator): Ler => {
  const leAFolha = leColecaoInteira('folhas_fechadas', quem)
  const alcanca = soOAlcance(quem)
  return (async <T>(colecao: string, ...filtros: Filtro[]) => {
    if (!leAFolha || !leColecaoInteira(colecao, quem)) return []
    const lidos = await leitor.buscar<T>(caminhoDaColecao(quem.orgId, colecao), { filtros })
    return [...alcanca(colecao as ColecaoConhecida, lidos)]
  }) as Ler
}
