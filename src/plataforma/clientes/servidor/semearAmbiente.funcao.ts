import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { guardarPadroes } from './padroesDoAmbiente'

/** O que a rotina da madrugada faz em todos os ambientes, agora. */
export default funcao({
  entrada: z.object({ forcar: z.literal(true) }),
  quem: cuidaDaPlataforma,
  async executar(_, { banco }) {
    const resultado: { orgId: string; criados: string[] }[] = []
    for (const { id } of await banco.buscar('orgs'))
      resultado.push({ orgId: id, criados: await guardarPadroes(banco, id) })
    return { ambientes: resultado.length, resultado }
  },
})
