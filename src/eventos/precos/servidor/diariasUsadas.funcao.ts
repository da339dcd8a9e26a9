import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { veValores } from '@/sessao/permissoes/direitos'

/** Quantas diárias cada função já teve: dois anos de noites não cabem numa página só para se contarem. */
export default funcao({
  entrada: z.object({ funcoes: z.array(z.string().max(60)).max(200) }),
  quem: veValores,
  async executar({ funcoes }, { banco, ator }): Promise<Record<string, number>> {
    const contar = (nome: string) =>
      banco.contar(`orgs/${ator.orgId}/eventos_presencas`, { filtros: [['funcao', '==', nome]] })
    return Object.fromEntries(await Promise.all(funcoes.map(async nome => [nome, await contar(nome)] as const)))
  },
})
