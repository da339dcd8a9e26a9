/*
 * Records the central's signed authorisation for a planned mission to leave with vehicles short of
 * crew. The form is checked before the transaction opens, while the mission's status and crew
 * summary are checked inside it, on the mission just read.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { justificativaValida } from '@/data/texto/justificativa'
import {
  faltasDaGuarnicaoReduzida,
  resumoDaGuarnicao,
  termoDaGuarnicaoReduzida,
  VERSAO_DOS_TERMOS,
} from '../liberacoes'
import type { GuarnicaoReduzida } from '../tipos'
import { abrirEscolta, mudarEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'

export default acaoDaEscolta({
  entrada: z.object({
    escoltaId: umId,
    justificativa: z.string().trim().max(1000),
    assinaturaPng: z.string().max(200_000),
    assumo: z.boolean(),
  }),
  async executar({ escoltaId, justificativa, assinaturaPng, assumo }, { banco, ator }) {
    const justificativaBasta = justificativaValida(justificativa)
    // Reports the first shortfall alone; an empty list yields undefined, which lets the call go
    // on.
    recusarSe(faltasDaGuarnicaoReduzida({ justificativaBasta, assinaturaPng, assumo })[0])
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'central')
      recusarSe(escolta.status !== 'planejada' && 'A missão já saiu: não há mais o que autorizar.')
      const resumo = resumoDaGuarnicao(escolta)
      recusarSe(!resumo && 'Todas as viaturas já têm a guarnição completa.')
      // Term, version and summary are stored as they stand now, so later changes to the wording or
      // the crew don't alter what was signed.
      const guarnicaoReduzida: GuarnicaoReduzida = {
        porUid: ator.uid,
        porNome: ator.nome,
        em: agoraEmISO(),
        justificativa,
        assinaturaPng,
        versaoDoTermo: VERSAO_DOS_TERMOS,
        termo: termoDaGuarnicaoReduzida(escolta.codigo, resumo),
        resumo,
      }
      mudarEscolta(t, ator, escolta, { guarnicaoReduzida })
    })
    return {}
  },
})
