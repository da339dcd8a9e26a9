import { passaNosFiltros } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { POSTO_ATIVO, POSTO_INATIVO } from '@/cadastro/organizacao/situacaoDoPosto'
import { type ComPassado, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { Posto } from '../../tipos'

export type PostoDeAntes = Pick<Posto, 'id' | 'nome'> &
  Partial<Pick<Posto, 'clienteId' | 'contratoId' | 'status' | 'fechaEm'>> &
  ComPassado

/**
 * Dos que passaram a outro, quem os teve só precisa do nome e de até quando foram dele: o resto é assunto de quem os tem agora, e
 * para ele é como se tivessem fechado.
 */
export default funcao({
  entrada: z.object({}),
  quem: quem => leColecaoInteira('postos', quem) || quem.role === 'Cliente',
  async executar(_, { banco, ator }): Promise<PostoDeAntes[]> {
    const linhas = leituraDe('postos').linhas(ator)
    if (!linhas.length) return []
    const postos = await banco.buscar<Posto>(`orgs/${ator.orgId}/postos`)
    return postos.flatMap(posto => {
      const ultimo = ultimoDiaEmQue(posto, ({ id, ...dados }) => passaNosFiltros(linhas, { id, dados }))
      if (!ultimo) return []
      const anteriores = [
        { campo: 'clienteId', ate: ultimo, valor: naData(posto, ultimo).clienteId },
        { campo: 'status', ate: ultimo, valor: POSTO_ATIVO },
      ]
      return { id: posto.id, nome: posto.nome, status: POSTO_INATIVO, anteriores }
    })
  },
})
