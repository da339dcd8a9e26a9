/*
 * Lets a person request the invoice of a signed night, and leaves the issuing and sending to
 * faturarAssinado.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import type { RespostaDoFaturamento } from '../faturamentoAssinado'
import { faturarAssinado } from './faturarAssinado'

/** Quem registra a assinatura da casa emite a fatura dela, ainda que não veja valores. */
export default funcao({
  entrada: z.object({ eventoId: umId }),
  quem: ator => leColecaoInteira('eventos', ator) && atorPode(ator, 'editar'),
  async executar({ eventoId }, contexto): Promise<RespostaDoFaturamento> {
    const { banco, ator } = contexto
    // The night is read as this person first, because faturarAssinado starts by reading it by
    // environment alone and may return an invoice already issued without reading it under the
    // person's access.
    await banco.transacao(t => lerNoiteDaPessoa(t, ator, eventoId))
    return faturarAssinado(contexto, ator.orgId, eventoId, ator)
  },
})
