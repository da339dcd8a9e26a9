import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { type RespostaDasChaves, SEM_AGREGADOR } from '../bancos'

/** Guardar uma chave que nada usa só a poria em risco. */
export default funcao({
  entrada: z.object({ clientId: z.string().min(1).max(500), clientSecret: z.string().min(1).max(2_000) }),
  quem: cuidaDaPlataforma,
  executar: async (): Promise<RespostaDasChaves> => {
    throw recusa(SEM_AGREGADOR)
  },
})
