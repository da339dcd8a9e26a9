import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { mudaOsAjustes } from '../../direitos'

/** O servidor mantém a cópia em cada gravação da base; aqui se confere que não falta ninguém antes de um tablet a usar. */
export default funcao({
  entrada: z.object({}),
  quem: mudaOsAjustes,
  async executar(_, { banco, ator }): Promise<{ completo: boolean; total: number }> {
    const raiz = `orgs/${ator.orgId}`
    const naBase = await banco.contar(`${raiz}/biometria_eventos`, { filtros: [['ativo', '==', true]] })
    let total = 0
    for await (const partes of banco.paginas<{ id: string; rostos?: unknown[] }>(`${raiz}/biometria_eventos_leve`))
      for (const { rostos } of partes) total += rostos?.length ?? 0
    return { completo: total === naBase, total }
  },
})
