/*
 * Defines the shape and the size limits of an answer, then hands it to responder, which does the
 * actual work. The schema bounds every text and list before any of them is processed.
 */
import { z } from 'zod'
import { MAXIMO_DE_CAMPOS, maximoDeArquivosPorEnvio } from '../../../envelope/constantes'
import { ROTULOS_DA_RESPOSTA } from '../../../envelope/situacao'
import type { RespostaDoSignatario } from '../../../tipos'
import { acaoDoLink } from '../acaoDoLink'
import { responder } from '../responder'

/**
 * Counted in characters of text, not in bytes of image; the same limit serves the drawn signature
 * and the initials.
 */
const umDesenho = z.string().max(420_000)
const umaConta = z.number().min(0).max(10_000_000)

/** O que a pessoa escreveu confere-se ao responder, com as frases que ela lê. */
const umaAssinatura = z.discriminatedUnion('tipo', [
  z.object({ tipo: z.literal('desenhada'), png: umDesenho }),
  z.object({ tipo: z.literal('digitada'), nome: z.string().max(200) }),
  z.object({ tipo: z.literal('digital') }),
])

/**
 * Takes the answers from the keys of ROTULOS_DA_RESPOSTA, so one added there is accepted here as
 * well.
 */
const umaResposta = z.enum(Object.keys(ROTULOS_DA_RESPOSTA) as [RespostaDoSignatario, ...RespostaDoSignatario[]])

export default acaoDoLink({
  entrada: z.object({
    resposta: umaResposta,
    hashesVistos: z.array(z.string().max(64)).max(maximoDeArquivosPorEnvio),
    leuODocumento: z.boolean(),
    aceitouOsTermos: z.boolean(),
    assinatura: umaAssinatura.nullable(),
    rubrica: umDesenho.nullable(),
    textos: z
      .record(z.string().max(80), z.string().max(2_000))
      .refine(textos => Object.keys(textos).length <= MAXIMO_DE_CAMPOS),
    cpfDigitado: z.string().max(20).nullable(),
    motivo: z.string().max(5_000).nullable(),
    motivoDaLista: z.string().max(500).optional(),
    diasMarcados: z.array(z.string().max(10)).max(40),
    geo: z.null(),
    paginasVistas: umaConta,
    segundos: umaConta,
  }),
  // Passes identifiers rather than the envelope and signer already loaded, along with the
  // confirmed code and the origin of the request.
  executar: (dada, { contexto, ambiente, envelope, signatario, codigo, rede }) =>
    responder(contexto, { ambiente, envelopeId: envelope.id, signatarioId: signatario.id, codigo, rede }, dada),
})
