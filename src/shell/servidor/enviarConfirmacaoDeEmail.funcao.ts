/*
 * Sends the signed-in account its confirmation e-mail and reports the outcome as flags. An account
 * already verified returns early and nothing is sent. A missing setting comes back as
 * `naoConfigurado` with its message, while other failures are rethrown.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'

interface Resposta {
  jaConfirmado: boolean
  naoConfigurado: boolean
  mensagem?: string
}

const ehFaltaDeAjuste = (erro: unknown): erro is ErroDaNuvem =>
  erro instanceof ErroDaNuvem && !!(erro.details as { naoConfigurado?: string } | undefined)?.naoConfigurado

export default funcao({
  entrada: z.object({ voltarPara: z.string().max(500), origem: z.string().max(200).optional() }),
  quem: ({ tipo }) => tipo !== 'anonima',
  async executar({ voltarPara, origem }, { ator, contas, confirmacao }): Promise<Resposta> {
    if ((await contas.ler(ator.uid))?.emailVerificado) return { jaConfirmado: true, naoConfigurado: false }
    try {
      // An absent or empty `origem` is left out of the object, not passed as undefined.
      await confirmacao.enviar(ator.uid, { voltarPara, ...(origem ? { origem } : {}) })
      return { jaConfirmado: false, naoConfigurado: false }
    } catch (erro) {
      if (!ehFaltaDeAjuste(erro)) throw erro
      return { jaConfirmado: false, naoConfigurado: true, mensagem: erro.message }
    }
  },
})
