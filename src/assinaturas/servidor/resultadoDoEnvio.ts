/*
 * Sends the links of a newly created envelope and builds the answer for whoever created it. The
 * envelope is read once, before the delivery, so the outcome of each sending comes from what
 * entregar returns and is matched to its person by id. A link that the delivery didn't supply is
 * created on the spot.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { contaComoSignatario, quemEstaNaVez } from '../envelope/situacao'
import type { Envelope, LinkDoSignatario, ResultadoDoEnvio } from '../tipos'
import { caminhoDoEnvelope } from './caminhos'
import { type Entrega, entregar } from './entregarLinks'
import { criarLink } from './links'

/** Entrega os links do documento que acabou de nascer, e diz os de cada um a quem o criou. */
export async function entregarEResponder(meios: Meios, ambiente: string, id: string): Promise<ResultadoDoEnvio> {
  const criado = await meios.banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
  if (!criado) throw recusa('O documento foi criado, mas já não existe.')
  // Only people already marked with saindoEm are handed to entregar; with no signers the list is
  // empty.
  const saindo = criado.signatarios?.filter(({ saindoEm }) => saindoEm).map(pessoa => pessoa.id) ?? []
  const entregas = new Map<string, Entrega>()
  for (const entrega of await entregar(meios, ambiente, id, saindo)) entregas.set(entrega.signatarioId, entrega)

  const naVez = new Set(quemEstaNaVez(criado).map(pessoa => pessoa.id))
  const links: LinkDoSignatario[] = []
  for (const pessoa of criado.signatarios?.filter(contaComoSignatario) ?? []) {
    const { id: signatarioId, nome, canalDoLink: enviadoPor } = pessoa
    // A quem ainda espera a vez, o sistema manda o link quando ela chegar.
    if (enviadoPor === 'painel' || (enviadoPor !== 'link' && !naVez.has(signatarioId))) continue
    const entrega = entregas.get(signatarioId)
    // criarLink runs only when the delivery brought no link, as for someone whose canalDoLink is
    // "link" and who was not in saindo.
    const link = entrega?.link ?? (await criarLink(meios, ambiente, criado, signatarioId))
    // The error of this delivery comes before the one stored in the envelope read earlier.
    const erroNoEnvio = entrega?.erro ?? pessoa.erroNoEnvio
    links.push({ signatarioId, nome, link, enviadoPor, ...(erroNoEnvio && { erroNoEnvio }) })
  }
  return { envelopeId: id, codigoVerificacao: criado.codigoVerificacao ?? '', links }
}
