/*
 * Closes a mission at the chief's request. One transaction reads it, refuses with the first thing
 * still missing, and otherwise writes the new status together with the matching step.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { faltasParaEncerrar } from '../../escolta/partidaEVolta'
import { abrirEscolta, caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'
import { registrarPasso } from '../../escolta/servidor/eventos'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  async executar({ escoltaId }, { banco, ator }) {
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'chefe')
      recusarSe(faltasParaEncerrar(escolta)[0]?.texto)
      // Taken once, so the mission and its step carry the same time.
      const em = agoraEmISO()
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), { status: 'encerrada', encerradaEm: em })
      registrarPasso(t, ator, escolta, 'encerrada', em)
    })
    return {}
  },
})
