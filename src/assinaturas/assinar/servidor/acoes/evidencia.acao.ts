/*
 * Receives one piece of evidence from a signer who has confirmed a code, either a photo or an
 * attachment, and makes it the current one of its kind. The cheap refusals come first, then the
 * file is stored, then naMesa records it in the proofs and in the history, and at the end the
 * files it replaced are deleted. That order means the proofs do not point to a file that was not
 * stored.
 */
import { createHash } from 'node:crypto'
import { recusarSe } from '@nuvem/comum/erros'
import { reconhecer } from '@nuvem/servidor/arquivos/especies'
import { z } from 'zod'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { ROTULOS_DAS_EVIDENCIAS, TAMANHO_MAXIMO_DA_FOTO, TAMANHO_MAXIMO_DO_ANEXO } from '../../../envelope/provas'
import { caminhoDasProvas, pastaDoEnvelope } from '../../../servidor/caminhos'
import { naMesa } from '../../../servidor/naMesa'
import type { ProvasDoSignatario } from '../../../servidor/provas'
import type { TipoDeEvidencia } from '../../../tipos'
import { acaoDoLink } from '../acaoDoLink'
import { oQueImpede, quemConfirmouNaMesa } from '../podeResponder'

/**
 * Doubles as the list of accepted formats: a type that is not here has no extension, and that is
 * what triggers the refusal.
 */
const EXTENSOES: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'application/pdf': 'pdf',
}

/** Cada um pode ter 5 MB, e nenhum trabalho honesto chega perto disto. */
const MAXIMO_DE_ENVIOS = 40
const TIPOS = Object.keys(ROTULOS_DAS_EVIDENCIAS) as [TipoDeEvidencia, ...TipoDeEvidencia[]]

export default acaoDoLink({
  entrada: z.object({
    tipo: z.enum(TIPOS),
    base64: z.base64(),
    mime: z.string().max(100),
    nomeDoArquivo: z.string().max(200).nullable(),
  }),
  async executar({ tipo, base64, nomeDoArquivo }, { contexto, ambiente, envelope, signatario, codigo, rede, autor }) {
    const { arquivos, banco } = contexto
    const signatarioId = signatario.id
    const bytes = Buffer.from(base64, 'base64')
    // The type is read from the bytes themselves; the mime declared in the request is not used.
    const mime = reconhecer(bytes)?.tipo ?? ''
    const extensao = EXTENSOES[mime]
    const ehAnexo = tipo === 'anexo'
    recusarSe(!signatario.fatores.includes(tipo) && 'Este envio não foi pedido.')
    recusarSe(
      (!extensao || (!ehAnexo && extensao === 'pdf')) &&
        (ehAnexo
          ? 'Envie um arquivo PDF ou uma foto (JPEG ou PNG).'
          : 'A foto não ficou num formato aceito. Tire de novo.'),
    )
    recusarSe(
      bytes.length > (ehAnexo ? TAMANHO_MAXIMO_DO_ANEXO : TAMANHO_MAXIMO_DA_FOTO) && 'O arquivo é grande demais.',
    )
    recusarSe(oQueImpede(envelope, signatario, new Date().toISOString()))
    const delas = caminhoDasProvas(ambiente, envelope.id, signatarioId)
    // Read before storing, so that someone at the limit leaves no further file behind. The count
    // is of submissions, not of files kept: replacing the same photo 40 times uses it up.
    const jaEnviou = (await banco.ler<ProvasDoSignatario>(delas))?.envios ?? 0
    recusarSe(jaEnviou >= MAXIMO_DE_ENVIOS && 'Você já enviou arquivos demais aqui. Fale com quem mandou o documento.')

    const hash = createHash('sha256').update(bytes).digest('hex')
    // The path includes part of the hash, so a different file gets a new path and does not
    // overwrite the one still recorded, while the same bytes land on the same path.
    const caminho = `${pastaDoEnvelope(ambiente, envelope.id)}/${signatarioId}-${tipo}-${hash.slice(0, 16)}.${extensao}`
    await arquivos.guardar({ caminho, bytes, tipo: mime })
    const trocados = await naMesa(banco, ambiente, envelope.id, async mesa => {
      const { t, agora, anotar } = mesa
      // Checked again with the envelope as it is now, since it may have been closed or answered
      // while the file was being stored.
      recusarSe(oQueImpede(mesa.envelope, quemConfirmouNaMesa(mesa, signatarioId, codigo), agora))
      const { evidencias = [], envios = 0 } = (await t.ler<ProvasDoSignatario>(delas)) ?? {}
      const nova = {
        tipo,
        caminho,
        hash,
        bytes: bytes.length,
        mime,
        nomeDoArquivo: ehAnexo && nomeDoArquivo ? nomeSeguroDeArquivo(nomeDoArquivo) : null,
        em: agora,
      }
      // One piece per kind: those of the same tipo give way to the new one, and the other kinds
      // stay.
      const outras = evidencias.filter(evidencia => evidencia.tipo !== tipo)
      t.mesclar(delas, {
        envelopeId: envelope.id,
        signatarioId,
        evidencias: [...outras, nova],
        envios: envios + 1,
      } satisfies ProvasDoSignatario)
      const { caminho: _, em: __, ...dados } = nova
      const substituiu = outras.length < evidencias.length
      anotar({ tipo: 'evidencia', signatarioId, autor, rede, dados: { ...dados, substituiu } })
      // Sending identical bytes again gives the same path, which must stay out of this list or the
      // file just recorded would be deleted.
      return evidencias.filter(evidencia => evidencia.tipo === tipo && evidencia.caminho !== caminho)
    })
    // Runs after the record is done; if naMesa fails, the earlier files are still in place.
    for (const trocado of trocados) await arquivos.apagar(trocado.caminho)
    return { hash }
  },
})
