import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { atorPode } from '@/sessao/permissoes/ator'
import { contarQuemUsa } from './contarQuemUsa'

export default funcao({
  entrada: z.object({ tarifaId: z.string().min(1) }),
  quem: ator => atorPode(ator, 'dpParametros'),
  executar: async ({ tarifaId }, { banco, ator }) => ({ pessoas: await contarQuemUsa(banco, ator.orgId, tarifaId) }),
})
