/*
 * Links an issued letter to the signature envelope created for it. Letter and envelope are read in
 * the same transaction that writes the link, so the checks and the write rest on the same state. A
 * letter takes one envelope only: once envelopeId is set, a second call is refused.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoDoEnvelope } from '@/assinaturas/servidor/caminhos'
import type { Envelope } from '@/assinaturas/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { podeMexerNasCartas } from '../direitos'
import { caminhoDaCarta, cartaNaMesa } from './cartaNaMesa'

export default funcao({
  entrada: z.object({ cartaId: z.string().regex(/^\d{1,9}$/), envelopeId: umId }),
  quem: podeMexerNasCartas,
  async executar({ cartaId, envelopeId }, { banco, ator }) {
    await banco.transacao(async t => {
      const carta = await cartaNaMesa(t, ator, cartaId)
      if (carta.situacao !== 'emitida') throw recusa('Esta carta está cancelada — não vai para assinatura.')
      if (carta.assinatura?.envelopeId) throw recusa('Esta carta já foi enviada para assinatura.')
      const envelope = await t.ler<Envelope>(caminhoDoEnvelope(ator.orgId, envelopeId))
      // A missing envelope leaves origem undefined, which fails the first test below and gets the
      // same refusal as an envelope of another kind or person.
      const { origem } = envelope ?? {}
      if (origem?.tipo !== 'papel' || origem.funcionarioId !== carta.funcionarioId)
        throw recusa('O documento enviado para assinar não é desta carta.')
      t.atualizar(caminhoDaCarta(ator, cartaId), {
        assinatura: { envelopeId, enviadaEmISO: agoraEmISO(), enviadaPor: ator.nome.slice(0, 120) },
      })
    })
  },
})
