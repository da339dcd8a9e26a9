/*
 * Marks an issued letter as cancelled inside one transaction, recording who did it, when and why.
 * The letter is loaded through cartaNaMesa, which refuses one out of the actor's reach, and is
 * then updated rather than deleted, so its number stays taken.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { podeMexerNasCartas } from '../direitos'
import { LIMITES_DA_CARTA } from '../motivosDaCarta'
import { caminhoDaCarta, cartaNaMesa } from './cartaNaMesa'

export default funcao({
  entrada: z.object({ cartaId: z.string().regex(/^\d{1,9}$/), motivo: z.string().max(2000) }),
  quem: podeMexerNasCartas,
  async executar({ cartaId, motivo }, { banco, ator }) {
    // Trimmed before the emptiness test, so a reason made only of spaces is refused; a long one is
    // cut to the limit.
    const motivoCancelamento = motivo.trim().slice(0, LIMITES_DA_CARTA.motivoCancelamento)
    if (!motivoCancelamento) throw recusa('Diga por que a carta está sendo cancelada — fica no registro.')
    await banco.transacao(async t => {
      const carta = await cartaNaMesa(t, ator, cartaId)
      if (carta.situacao === 'cancelada') throw recusa('Esta carta já está cancelada.')
      t.atualizar(caminhoDaCarta(ator, cartaId), {
        situacao: 'cancelada',
        canceladaEmISO: agoraEmISO(),
        canceladaPor: { uid: ator.uid, nome: ator.nome.slice(0, 120) },
        motivoCancelamento,
      })
    })
  },
})
