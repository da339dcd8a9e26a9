/*
 * Takes a photo or an attachment that the signer was asked for, stores it under a path derived
 * from its content and records it as the current evidence of its kind. Validation works on the
 * decoded bytes, and whether the signer may still act is checked twice: before storing, and again
 * inside naMesa against the current state. What naMesa returns is the list of replaced files,
 * deleted as the last step.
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
import { oQueImpede } from '../podeResponder'

const EXTENSOES: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'application/pdf': 'pdf',
}

/**
 * Object.keys is typed as string[], while z.enum wants a list known to have at least one item,
 * hence the cast.
 */
const TIPOS = Object.keys(ROTULOS_DAS_EVIDENCIAS) as [TipoDeEvidencia, ...TipoDeEvidencia[]]

export default acaoDoLink<'evidencia'>()({
  entrada: z.object({
    tipo: z.enum(TIPOS),
    base64: z.base64(),
    mime: z.string().max(100),
    nomeDoArquivo: z.string().max(200).nullable(),
  }),
  async executar({ tipo, base64, nomeDoArquivo }, { contexto, ambiente, envelope, signatario, rede, autor }) {
    const { arquivos, banco } = contexto
    const signatarioId = signatario.id
    const bytes = Buffer.from(base64, 'base64')
    const mime = reconhecer(bytes)?.tipo ?? ''
    // Undefined for an unrecognised or unaccepted type. A PDF has an extension here but passes
    // only as an 'anexo'.
    const extensao = EXTENSOES[mime]
    // Decides the accepted formats, the size limit and the refusal sentence, and also whether the
    // file name is kept: a photo is recorded without one.
    const ehAnexo = tipo === 'anexo'
    recusarSe(!signatario.fatores.includes(tipo) && 'Este envio não foi pedido.')
    recusarSe(
      (!extensao || (!ehAnexo && extensao === 'pdf')) &&
        (ehAnexo
          ? 'Envie um arquivo PDF ou uma foto (JPEG ou PNG).'
          : 'A foto não ficou num formato aceito. Tire de novo.'),
    )
    // Measured on the decoded bytes, since base64 text is about a third longer than the file it
    // carries.
    recusarSe(
      bytes.length > (ehAnexo ? TAMANHO_MAXIMO_DO_ANEXO : TAMANHO_MAXIMO_DA_FOTO) && 'O arquivo é grande demais.',
    )
    recusarSe(oQueImpede(envelope, signatario, new Date().toISOString()))

    const hash = createHash('sha256').update(bytes).digest('hex')
    const caminho = `${pastaDoEnvelope(ambiente, envelope.id)}/${signatarioId}-${tipo}-${hash.slice(0, 16)}.${extensao}`
    // Stored before the record is written, so that a failure here leaves the earlier evidence
    // untouched.
    await arquivos.guardar({ caminho, bytes, tipo: mime })
    const trocados = await naMesa(banco, ambiente, envelope.id, async ({ t, agora, anotar, ...mesa }) => {
      // The earlier check used the envelope loaded with the call; this one uses what naMesa holds,
      // in case the situation changed in between.
      recusarSe(oQueImpede(mesa.envelope, mesa.signatario(signatarioId), agora))
      const delas = caminhoDasProvas(ambiente, envelope.id, signatarioId)
      const { evidencias = [] } = (await t.ler<ProvasDoSignatario>(delas)) ?? {}
      const nova = {
        tipo,
        caminho,
        hash,
        bytes: bytes.length,
        mime,
        nomeDoArquivo: ehAnexo && nomeDoArquivo ? nomeSeguroDeArquivo(nomeDoArquivo) : null,
        em: agora,
      }
      const outras = evidencias.filter(evidencia => evidencia.tipo !== tipo)
      t.mesclar(delas, {
        envelopeId: envelope.id,
        signatarioId,
        evidencias: [...outras, nova],
      } satisfies ProvasDoSignatario)
      // The history entry keeps the hash, size, type and name, but leaves out the storage path and
      // the time.
      const { caminho: _, em: __, ...dados } = nova
      anotar({ tipo: 'evidencia', signatarioId, autor, rede, dados })
      // Leaves out the path just written: with a photo sent twice unchanged, both records share
      // it, and deleting it would lose the current file.
      return evidencias.filter(evidencia => evidencia.tipo === tipo && evidencia.caminho !== caminho)
    })
    for (const trocado of trocados) await arquivos.apagar(trocado.caminho)
    return { hash }
  },
})
