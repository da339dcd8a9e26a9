/*
 * Refuses to switch the banks' test mode, answering platform staff with SEM_AGREGADOR whether
 * ligado is true or false.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { SEM_AGREGADOR } from '../bancos'

export default funcao({
  entrada: z.object({ ligado: z.boolean() }),
  quem: cuidaDaPlataforma,
  executar: async (): Promise<Record<string, never>> => {
    throw recusa(SEM_AGREGADOR)
  },
})
