/*
 * Builds the first view of a link, for someone who has not yet confirmed a code: the company's
 * look, the title, the sender, the deadline, the situation and the channels a code can go to.
 * Layout and capabilities are read in parallel, and the rest is derived from the envelope and
 * signer that came with the call.
 */
import { z } from 'zod'
import { primeiroNome } from '@/data/texto/basico'
import { comPadroes } from '@/shell/identidade/identidade'
import { jaRespondeu, situacaoAtual, tituloDo } from '../../../envelope/situacao'
import { capacidadesDoAmbiente } from '../../../servidor/capacidades'
import { contatoDoCanal, contatoPelaMetade } from '../../../servidor/mandarCodigo'
import { acaoAntesDoCodigo } from '../acaoDoLink'
import { esperaAVez } from '../podeResponder'

export default acaoAntesDoCodigo({
  antesDoCodigo: true,
  entrada: z.object({}),
  async executar(_, { contexto, ambiente, envelope, signatario }) {
    const { banco } = contexto
    const [layout, capacidades] = await Promise.all([
      banco.ler(`orgs/${ambiente}/config/layout`),
      capacidadesDoAmbiente(contexto, ambiente),
    ])
    const { nomeExibicao: nome, corPrimaria: cor, logoDataUrl } = comPadroes(layout)
    // Unavailable channels turn into an empty array, which flatMap removes, so the set holds just
    // the usable ones.
    const abertos = new Set(capacidades.canais.flatMap(({ canal, disponivel }) => (disponivel ? canal : [])))
    const situacao = situacaoAtual(envelope, new Date().toISOString())
    const { resposta, respondeuEm, digital, canais } = signatario
    // A channel is listed if the signer has a contact for it and the environment can use it; the
    // contact passes through contatoPelaMetade first. The conditional spreads omit a key entirely
    // when its condition fails.
    return {
      empresa: { nome, cor, logo: logoDataUrl || null },
      titulo: tituloDo(envelope),
      modo: envelope.modo ?? 'assinatura',
      remetente: envelope.criadoPorNome ?? '',
      mensagem: envelope.mensagem ?? '',
      prazoEm: envelope.prazoEm ?? '',
      primeiroNome: primeiroNome(signatario.nome),
      situacao,
      esperaAVez: situacao === 'em_curso' && !jaRespondeu(signatario) ? esperaAVez(envelope, signatario) : null,
      canais: canais.flatMap(canal => {
        const contato = contatoDoCanal(signatario, canal)
        return contato && abertos.has(canal) ? { canal, destino: contatoPelaMetade(contato) } : []
      }),
      ...(situacao === 'concluido' && { concluido: true }),
      ...(resposta &&
        respondeuEm && {
          respondido: { resposta, respondeuEm, codigoVerificacao: envelope.codigoVerificacao ?? '' },
        }),
      ...(digital && { assinaturaDigital: { titular: digital.titular, como: digital.como } }),
    }
  },
})
