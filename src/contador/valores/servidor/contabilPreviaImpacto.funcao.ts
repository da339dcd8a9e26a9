/*
 * Computes what publishing a lot would change, without writing: the plan and the environment's
 * records are read side by side, and impactoDaTroca compares them as of today. Impediments are
 * returned with the result rather than thrown, so a lot that can't be published yet still gets its
 * preview.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { ehAdminDoAmbiente, ehContadorAdmitido } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { registrosDaCentral } from '../../trava/servidor/registrosDaCentral'
import { impactoDaTroca } from '../impacto'
import { pedidoDeDesfazer } from '../lote'
import type { PreviaDeImpacto } from '../tipos'
import { lerLote } from './lotes'
import { planejar } from './plano'

/** De um lote já publicado, a prévia é a de o desfazer. */
export default funcaoDaCentral({
  entrada: z.object({ loteId: umId }),
  quem: ator => ehContadorAdmitido(ator) || ehAdminDoAmbiente(ator),
  async executar({ loteId }, contexto): Promise<PreviaDeImpacto> {
    const { banco, ator } = contexto
    const lote = await lerLote(banco, contexto, loteId)
    if (lote.situacao === 'desfeito') throw recusa('Este lote já foi desfeito.')
    const [plano, registros] = await Promise.all([
      planejar(banco, ator.orgId, lote.situacao === 'publicado' ? pedidoDeDesfazer(lote, ator.uid) : lote),
      registrosDaCentral(banco, ator.orgId),
    ])
    // registrosDaCentral covers the whole environment, so the other companies' records are dropped
    // before the impact is worked out.
    const daEmpresa = registros.filter(({ empresaId }) => empresaId === lote.empresaId)
    const { impedimentos, esperaOAdministrador } = plano
    return { ...impactoDaTroca(plano, daEmpresa, hoje()), impedimentos, esperaOAdministrador }
  },
})
