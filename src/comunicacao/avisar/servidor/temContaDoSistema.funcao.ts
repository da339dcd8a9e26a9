import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'

/** Sem ela, o que prova um endereço sai pela conta da empresa, e a central deixa escolher qual. */
export default funcao({
  entrada: z.object({}),
  quem: quem => temPapel(quem, 'Admin'),
  executar: async (_, { correio }) => correio.configurado,
})
