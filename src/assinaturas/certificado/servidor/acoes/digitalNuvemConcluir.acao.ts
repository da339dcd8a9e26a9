/*
 * Finishes the cloud signature when the person returns from the provider with `code` and `state`.
 * The stored `ida` is consumed first, then its secret opens the certificate, and preparing,
 * signing and concluding follow in one request.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { acaoDoLink } from '../../../assinar/servidor/acaoDoLink'
import { caminhoDasProvas } from '../../../servidor/caminhos'
import type { ProvasDoSignatario } from '../../../servidor/provas'
import { concluirAssinatura, prepararAssinatura } from '../preparo'
import { abrirNaNuvem, acharProvedor } from '../provedoresDeNuvem'

export default acaoDoLink({
  entrada: z.object({ code: z.string().max(2_000), state: z.string().max(200) }),
  async executar({ code, state }, quem) {
    const { contexto, ambiente, envelope, signatario } = quem
    const delas = caminhoDasProvas(ambiente, envelope.id, signatario.id)
    // Uma volta vale para uma ida só: repetida, ou trazida por outro, não assina nada.
    const ida = await contexto.banco.transacao(async t => {
      const guardada = (await t.ler<ProvasDoSignatario>(delas))?.ida
      // A wrong `state` writes nothing, so the stored `ida` still serves the right return.
      if (guardada?.estado !== state) return null
      // Clearing it inside the transaction that read it keeps a repeated return from using it
      // again. It's gone before the provider is called, so a later failure means starting over.
      t.atualizar(delas, { ida: null })
      return guardada
    })
    if (!ida) throw recusa('Esta volta do provedor já não vale. Volte ao documento e comece de novo.')
    const provedor = await acharProvedor(contexto, ida.psc)
    const certificado = await abrirNaNuvem(contexto, provedor, { code, segredo: ida.segredo })
    const { preparoId, paraAssinar } = await prepararAssinatura(quem, [certificado.der])
    const assinatura = await certificado.assinar(paraAssinar)
    const { titular } = await concluirAssinatura(quem, { preparoId, assinatura }, 'certificado-nuvem')
    return { titular }
  },
})
