import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { acaoDoEsocial, idDeRegistro } from '@/esocial/servidor/acao'
import { temTurnoPorAcabar } from './turnoPorAcabar'

/** Para a página dizer, antes de se confirmar, se a pessoa sai já do posto e do relógio. */
export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: idDeRegistro, ultimoDia: z.string().refine(ehDiaIso) }),
  executar: async ({ funcionarioId, ultimoDia }, { ator, banco }) => ({
    porAcabar: await temTurnoPorAcabar({ t: banco, raiz: `orgs/${ator.orgId}`, funcionarioId }, ultimoDia),
  }),
})
