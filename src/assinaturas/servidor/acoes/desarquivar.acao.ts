/*
 * Clears the archive date and records it; a document that is not archived stays untouched and
 * still answers ok. A cancellation made on archiving remains.
 */
import { z } from 'zod'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'

export default acaoDaAssinatura({
  entrada: z.object({}),
  async executar(_, { contexto, ambiente, envelope, autor }) {
    await naMesa(contexto.banco, ambiente, envelope.id, mesa => {
      if (!mesa.envelope.arquivadoEm) return
      mesa.envelope.arquivadoEm = null
      mesa.anotar({ tipo: 'desarquivado', autor })
    })
    return { ok: true }
  },
})
