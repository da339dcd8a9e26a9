/*
 * Answers with the pending items that still hold back a mission's departure, for anyone opening it
 * as 'envolvido'; it only reads.
 */
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { comoSaiHoje, type PendenciaDaEscolta, pendenciasDaMissao, pendenciasQueSeguram } from '../pendencias'
import { abrirEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'
import { contextoDaEscolta } from './contextoDaEscolta'

/** O que ainda segura a saída: a guarnição não lê os cadastros, e ouve daqui. */
export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  async executar({ escoltaId }, { banco, ator }): Promise<{ faltas: PendenciaDaEscolta[] }> {
    const escolta = await abrirEscolta(banco, ator, escoltaId, 'envolvido')
    // Past the planned state no departure is left to hold, so the registers are not read.
    if (escolta.status !== 'planejada') return { faltas: [] }
    // Pending items are computed on the copy for today, then filtered against the mission as
    // stored.
    const saindo = comoSaiHoje(escolta, hoje())
    const pendencias = pendenciasDaMissao(saindo, await contextoDaEscolta(banco, ator.orgId, saindo))
    return { faltas: pendenciasQueSeguram(pendencias, escolta) }
  },
})
