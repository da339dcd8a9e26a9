/*
 * Tells how many people in the caller's environment use a fare, with the same permission and the
 * same count that the removal relies on.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { contarQuemUsa } from './contarQuemUsa'

export default funcao({
  entrada: z.object({ tarifaId: umId }),
  quem: ator => atorPode(ator, 'dpParametros'),
  executar: async ({ tarifaId }, { banco, ator }) => ({ pessoas: await contarQuemUsa(banco, ator.orgId, tarifaId) }),
})
