/*
 * Answers platform staff with a fixed state, neither configured nor in test mode, without
 * consulting database or vault.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import type { SituacaoDosBancos } from '../bancos'

export default funcao({
  entrada: z.object({}),
  quem: cuidaDaPlataforma,
  executar: async (): Promise<SituacaoDosBancos> => ({ configurado: false, modoDeTeste: false }),
})
