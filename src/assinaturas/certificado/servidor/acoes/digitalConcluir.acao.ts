/*
 * Finishes a signature made with a key the server doesn't hold. The `preparoId` must come from an
 * earlier digitalPreparar call, since concluirAssinatura receives no document here, just that id
 * and the decoded signature.
 */
import { z } from 'zod'
import { acaoDoLink } from '../../../assinar/servidor/acaoDoLink'
import { concluirAssinatura } from '../preparo'
import { umCertificado } from './digitalPreparar.acao'

export default acaoDoLink({
  entrada: z.object({
    preparoId: z.string().max(60),
    assinatura: z.base64().max(1_400),
    certificados: z.array(umCertificado).max(6),
  }),
  async executar({ preparoId, assinatura }, quem) {
    const feita = await concluirAssinatura(
      quem,
      { preparoId, assinatura: Buffer.from(assinatura, 'base64') },
      'certificado-arquivo',
    )
    return { titular: feita.titular, ac: feita.ac }
  },
})
