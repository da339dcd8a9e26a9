/*
 * Gives a temporary address for one stored PDF, found by its path. A path inside an envelope
 * folder is checked against that envelope: the caller must sign it or have reach over it, and the
 * path must be one of its PDFs. Other paths go through the general read rule for files. When the
 * download is part of a batch review, the visit is also recorded as a viewing by the signer.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Registro } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { AssinaturaBaixar } from '../contratos'
import { recebeDocumentos } from '../direitos'
import { estaNaLixeira } from '../envelope/guarda'
import { nomeDe } from '../envelope/situacao'
import { chavesDoAtor, minhaVez } from '../minhas/servidor/meusDocumentos'
import type { Envelope } from '../tipos'
import { alcancaDocumento } from './alcance'
import { caminhoDoEnvelope } from './caminhos'
import { naMesa } from './naMesa'

const MINUTOS = 5
const DO_DOCUMENTO = /^orgs\/([^/]+)\/assinaturas\/envelopes\/([^/]+)\//

const naoAchei = () => new ErroDaNuvem('not-found', 'Este arquivo não existe mais.')

/** Quem vai assinar muitos de uma vez não abre o link de cada um, e é por ele que se sabe quem viu o documento. */
async function anotarQueViu(
  { ator, banco, origem: ip, navegador: userAgent }: Contexto,
  envelope: Registro<Envelope>,
  chaves: readonly string[],
): Promise<void> {
  // A first look at the envelope already read, which avoids opening it for writing when there is
  // nothing to record. The same test is repeated inside naMesa, because another request may have
  // marked the person as having seen it in between.
  const espera = minhaVez(envelope, chaves, new Date().toISOString())
  if (!espera || espera.vistoEm) return
  await naMesa(banco, ator.orgId, envelope.id, mesa => {
    const eu = minhaVez(mesa.envelope, chaves, mesa.agora)
    if (!eu || eu.vistoEm) return
    eu.vistoEm = mesa.agora
    mesa.anotar({
      tipo: 'visualizado',
      signatarioId: eu.id,
      autor: { tipo: 'signatario', nome: nomeDe(eu) },
      rede: { ip, ...(userAgent && { userAgent }) },
    })
  })
}

/** Os PDFs de um documento, a quem o envia e a quem o assina; as provas só saem no dossiê. */
export default funcao({
  entrada: z.object({ caminho: z.string().max(500), revisaoDoLote: z.boolean().optional() }),
  quem: recebeDocumentos,
  async executar({ caminho, revisaoDoLote }, contexto): Promise<AssinaturaBaixar['responde']> {
    const { ator, banco, arquivos } = contexto
    const [, org, id] = DO_DOCUMENTO.exec(caminho) ?? []
    if (!id) await arquivos.regraPara(ator, caminho, 'le')
    else {
      // A path from another environment gives null without a read, and so ends in the same
      // not-found answer as a missing document.
      const envelope = org === ator.orgId ? await banco.ler<Envelope>(caminhoDoEnvelope(org, id)) : null
      const { documentos = [], final, digital, pessoas = [] } = envelope ?? {}
      const chaves = chavesDoAtor(ator)
      const assina = !!envelope && !estaNaLixeira(envelope) && chaves.some(chave => pessoas.includes(chave))
      // Being in the right folder is not enough: drawn signatures and proofs live there too, and
      // they match none of these paths.
      const ehPdfDele = [...documentos, final, digital].some(arquivo => arquivo?.caminho === caminho)
      if (!envelope || !ehPdfDele || !(assina || alcancaDocumento(ator, envelope))) throw naoAchei()
      if (revisaoDoLote) await anotarQueViu(contexto, envelope, chaves)
    }
    const guardado = await arquivos.ler(caminho).catch(() => {
      throw naoAchei()
    })
    // The address expires 5 × 60,000 = 300,000 ms after this call.
    return { url: arquivos.endereco(guardado, new Date(Date.now() + MINUTOS * 60_000)) }
  },
})
