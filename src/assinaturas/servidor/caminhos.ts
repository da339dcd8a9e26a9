import { novoId } from '@nuvem/comum/caminhos'
import type { DestinoDoLink } from '@nuvem/servidor/links'

export const caminhoDoEnvelope = (ambiente: string, id: string) => `orgs/${ambiente}/assinaturas/${id}` as const

export const colecaoDoHistorico = (ambiente: string) => `orgs/${ambiente}/assinaturas_historico` as const

/** Tudo o que é do documento no disco: os originais, o final, as assinaturas desenhadas e as provas. */
export const pastaDoEnvelope = (ambiente: string, id: string): string => `orgs/${ambiente}/assinaturas/envelopes/${id}`

/** Cada tentativa guarda num nome só dela: quem apaga o que não entrou no documento nunca leva o que entrou. */
export const pdfNovoDoEnvelope = (ambiente: string, id: string, especie: 'final' | 'digital'): string =>
  `${pastaDoEnvelope(ambiente, id)}/${especie}-${novoId()}.pdf`

export const caminhoDasProvas = (ambiente: string, envelopeId: string, signatarioId: string) =>
  `orgs/${ambiente}/assinaturas_provas/${envelopeId}-${signatarioId}` as const

/** Na raiz: a página de verificação só recebe o código, e ele não se repete em ambiente nenhum. */
export const caminhoDoCodigo = (codigo: string): string => `codigos_de_assinatura/${codigo}`

export const FINALIDADE_DA_ASSINATURA = 'assinatura'

/** Dos links, dos códigos e das sessões de uma pessoa neste documento. */
export const destinoDoSignatario = (ambiente: string, envelopeId: string, signatarioId: string): DestinoDoLink => ({
  ambiente,
  finalidade: FINALIDADE_DA_ASSINATURA,
  alvo: `${envelopeId}/${signatarioId}`,
})
