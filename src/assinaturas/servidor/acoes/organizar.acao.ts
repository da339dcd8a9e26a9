/*
 * Replaces the folder and the tags of a document. The request carries the complete list, so a tag
 * left out of it is removed.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { MAXIMO_DE_ETIQUETAS } from '../../envelope/constantes'
import { normalizarPasta } from '../../organizar/pastas'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'

export default acaoDaAssinatura({
  entrada: z.object({ pasta: z.string().max(1_000), etiquetas: z.array(z.string().max(300)).max(50) }),
  async executar({ pasta: pedida, etiquetas: pedidas }, { contexto, ambiente, envelope, autor }) {
    const pasta = normalizarPasta(pedida)
    // Repeats go before the limit is checked: ['a', 'a', 'b'] counts as two.
    const etiquetas = [...new Set(pedidas)]
    // `normalizarPasta` answers null for a folder it does not accept.
    if (pasta === null) throw recusa('Pasta com nível demais (até 4) ou nome grande demais.')
    if (etiquetas.length > MAXIMO_DE_ETIQUETAS)
      throw recusa(`No máximo ${MAXIMO_DE_ETIQUETAS} etiquetas por documento.`)
    await naMesa(contexto.banco, ambiente, envelope.id, mesa => {
      Object.assign(mesa.envelope, { pasta, etiquetas })
      mesa.anotar({ tipo: 'organizado', autor, dados: { pasta, etiquetas } })
    })
    return { ok: true }
  },
})
