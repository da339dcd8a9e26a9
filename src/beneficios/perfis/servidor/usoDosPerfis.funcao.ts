/*
 * Gives callers with dpParametros the usage counts by profile id, as a plain object instead of a
 * Map.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { atorPode } from '@/sessao/permissoes/ator'
import { contarUso } from './contarUso'

export default funcao({
  entrada: z.object({}),
  quem: ator => atorPode(ator, 'dpParametros'),
  executar: async (_, { banco, ator }) => Object.fromEntries(await contarUso(banco, ator.orgId)),
})
