import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ACOES_DO_PORTAL, type RespostaDoPortalMeu } from '../tipos'
import { PARTES_DO_PORTAL } from './partes'
import { type ParteDoPortal, quemPedeNoPortal } from './quemPede'

const PARTES: Readonly<Partial<Record<string, ParteDoPortal<unknown>>>> = PARTES_DO_PORTAL

/** Tudo o que o colaborador vê no portal, uma parte por vez, e só o que é dele. */
export default funcao({
  entrada: z.object({
    acao: z.enum(ACOES_DO_PORTAL),
    mes: z
      .string()
      .regex(/^20\d\d-(0[1-9]|1[0-2])$/)
      .optional(),
  }),
  quem: ator => !!ator.portal,
  async executar({ acao, mes }, contexto): Promise<RespostaDoPortalMeu> {
    const parte = PARTES[acao]
    if (!parte) return { ok: false, motivo: { codigo: 'em-construcao' } }
    const quem = await quemPedeNoPortal(contexto)
    return parte(quem, mes ?? quem.hoje.slice(0, 7))
  },
})
