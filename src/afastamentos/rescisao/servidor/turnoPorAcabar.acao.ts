import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { ehDiaIso } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { temTurnoPorAcabar } from './turnoPorAcabar'

/** Para a página dizer, antes de se confirmar, se a pessoa sai já do posto e do relógio. */
export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: umId, ultimoDia: z.string().refine(ehDiaIso) }),
  executar: async ({ funcionarioId, ultimoDia }, { ator, banco }) => ({
    porAcabar: await temTurnoPorAcabar({ t: banco, raiz: `orgs/${ator.orgId}`, funcionarioId }, ultimoDia),
  }),
})
