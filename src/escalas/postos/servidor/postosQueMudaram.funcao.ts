import { passaNosFiltros } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { type ComPassado, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { Posto } from '../../tipos'

export type PostoDeAntes = Pick<Posto, 'id' | 'nome' | 'clienteId'> & ComPassado

/** Dos que passaram a outro, quem os teve só precisa do nome: o resto é assunto de quem os tem agora. */
export default funcao({
  entrada: z.object({}),
  quem: quem => leColecaoInteira('postos', quem) || quem.role === 'Cliente',
  async executar(_, { banco, ator }): Promise<PostoDeAntes[]> {
    const linhas = leituraDe('postos').linhas(ator)
    if (!linhas.length) return []
    const postos = await banco.buscar<Posto>(`orgs/${ator.orgId}/postos`)
    return postos.flatMap(posto => {
      const ultimo = ultimoDiaEmQue(posto, ({ id, ...dados }) => passaNosFiltros(linhas, { id, dados }))
      return ultimo ? [{ id: posto.id, nome: posto.nome, clienteId: naData(posto, ultimo).clienteId }] : []
    })
  },
})
