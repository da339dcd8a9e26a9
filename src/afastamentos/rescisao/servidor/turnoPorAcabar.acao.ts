import { z } from 'zod'
import { acaoDoEsocial, idDeRegistro } from '@/cadastro/esocial/servidor/acao'
import { ehDiaIso } from '@/data/calendario/dias'
import { temTurnoPorAcabar } from './turnoPorAcabar'

/** Para a página dizer, antes de se confirmar, se a pessoa sai já do posto e do relógio. */
export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: idDeRegistro, ultimoDia: z.string().refine(ehDiaIso) }),
  executar: async ({ funcionarioId, ultimoDia }, { ator, banco }) => ({
    porAcabar: await temTurnoPorAcabar({ t: banco, raiz: `orgs/${ator.orgId}`, funcionarioId }, ultimoDia),
  }),
})
