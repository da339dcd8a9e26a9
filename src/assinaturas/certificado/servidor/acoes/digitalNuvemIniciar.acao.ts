/*
 * Starts the cloud signature: checks that this person may sign, by this method, in this company,
 * then builds the provider address where the browser goes next. What it stores is what
 * digitalNuvemConcluir needs to accept the return.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { soDigitos } from '@/data/texto/basico'
import { acaoDoLink } from '../../../assinar/servidor/acaoDoLink'
import { caminhoDasProvas } from '../../../servidor/caminhos'
import { lerMetodosDigitais } from '../../../servidor/config'
import { recusarQuemNaoPode } from '../arquivoDigital'
import { acharProvedor, novaIda } from '../provedoresDeNuvem'

export default acaoDoLink({
  entrada: z.object({ psc: z.string().max(100) }),
  async executar({ psc }, { contexto, ambiente, envelope, signatario }) {
    recusarQuemNaoPode(envelope, signatario)
    recusarSe(!signatario.metodos?.includes('certificado') && 'Este documento não se assina com certificado.')
    const { nuvem } = await lerMetodosDigitais(contexto.banco, ambiente)
    recusarSe(!nuvem && 'O certificado em nuvem está desligado nesta empresa. Escolha outra forma de assinar.')
    const provedor = await acharProvedor(contexto, psc)
    const { ida, url } = novaIda(contexto, provedor, soDigitos(signatario.cpf))
    // Saved before the address goes out, because the return is matched against `ida.estado` and
    // needs `ida.psc` and `ida.segredo`.
    await contexto.banco.mesclar(caminhoDasProvas(ambiente, envelope.id, signatario.id), {
      envelopeId: envelope.id,
      signatarioId: signatario.id,
      ida,
    })
    return { url }
  },
})
