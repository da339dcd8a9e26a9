import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'

/** A chave com que o navegador assina os avisos deste servidor. */
export default funcao({
  entrada: z.object({}),
  quem: ({ role }) => role !== null,
  executar: async (_, { push }) => push.chavePublica,
})
