/*
 * Takes the person's certificates and returns, in base64, the bytes to be signed with their own
 * key, plus the `preparoId` that digitalConcluir needs to finish. The company setting is checked
 * before anything is prepared.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { acaoDoLink } from '../../../assinar/servidor/acaoDoLink'
import { lerMetodosDigitais } from '../../../servidor/config'
import { prepararAssinatura } from '../preparo'

/**
 * Counted in base64 characters, not bytes: 12,000 characters hold at most 9,000 bytes of
 * certificate.
 */
const MAIOR_CERTIFICADO = 12_000

export const umCertificado = z.base64().max(MAIOR_CERTIFICADO)

export default acaoDoLink({
  entrada: z.object({ certificados: z.array(umCertificado).min(1).max(6) }),
  async executar({ certificados }, quem) {
    const { arquivo } = await lerMetodosDigitais(quem.contexto.banco, quem.ambiente)
    recusarSe(!arquivo && 'O arquivo A1 está desligado nesta empresa. Escolha outra forma de assinar.')
    const emDer = certificados.map(texto => new Uint8Array(Buffer.from(texto, 'base64')))
    const { preparoId, paraAssinar } = await prepararAssinatura(quem, emDer)
    return { preparoId, paraAssinar: Buffer.from(paraAssinar).toString('base64') }
  },
})
