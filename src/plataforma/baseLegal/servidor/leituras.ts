/*
 * Records on a reading which publication a proposal led to, and closes the reading once no
 * proposal is left without one.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { LeituraDaFonte } from '../leitura'
import { LEITURAS } from '../tipos'

/** A proposta publicada sai da conferência; com a última, sai a leitura. */
export async function marcarProposta(
  t: Transacao,
  extracaoId: string,
  indice: number | null,
  publicacaoId: string,
): Promise<void> {
  const caminho = `${LEITURAS}/${extracaoId}`
  // An id with a slash, or an empty one, would change the path, so it counts as not found.
  const leitura = /^[\w-]+$/.test(extracaoId) ? await t.ler<LeituraDaFonte>(caminho) : null
  if (!leitura) return
  const propostas = leitura.propostas.map((proposta, i) => (i === indice ? { ...proposta, publicacaoId } : proposta))
  const acabou = propostas.every(proposta => proposta.publicacaoId)
  t.atualizar(caminho, { propostas, ...(acabou && { situacao: 'publicada' }) })
}
