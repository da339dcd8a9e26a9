/*
 * Gives up queued WhatsApp messages whose signing link no longer has anyone awaited behind it. A
 * write to a document sets it off, and message and person are matched by conversation key.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { desistirDaMensagem } from '@/comunicacao/avisar/servidor/desistirDaMensagem'
import { chaveDaConversa } from '@/comunicacao/conversas/telefone'
import { estaNaLixeira } from '../envelope/guarda'
import { quemEstaNaVez } from '../envelope/situacao'
import type { Envelope } from '../tipos'
import { caminhoDoEnvelope } from './caminhos'
import { mensagensComLink } from './mensagensComLink'

const esperadosPeloWhatsApp = (envelope: Envelope | null): Set<string> =>
  new Set(
    envelope?.situacao === 'em_curso' && !estaNaLixeira(envelope)
      ? quemEstaNaVez(envelope).flatMap(({ canalDoLink, celular }) =>
          canalDoLink === 'whatsapp' ? chaveDaConversa(celular) : [],
        )
      : [],
  )

/** O link pedido à noite só sai de manhã: até lá, a pessoa pode ter respondido, saído, ou o documento acabado. */
export default gatilho<Envelope>({
  colecao: 'assinaturas',
  quando({ antes, depois }) {
    // Only a departure counts: {A, B} to {B} runs, {A} to {A, B} does not. A deleted document
    // leaves an empty set.
    const ainda = esperadosPeloWhatsApp(depois)
    return [...esperadosPeloWhatsApp(antes)].some(chave => !ainda.has(chave))
  },
  async executar({ ambiente, id }, meios) {
    const { banco } = meios
    // Read afresh, because the document may have changed since the event; if it is gone, every
    // message found is given up.
    const esperados = esperadosPeloWhatsApp(await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id)))
    for (const { id: itemId, chave } of await mensagensComLink(banco, ambiente, id))
      if (!esperados.has(chave)) await desistirDaMensagem(meios, ambiente, itemId, 'já não se espera pela resposta')
  },
})
