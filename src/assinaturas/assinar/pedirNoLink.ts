import { noServidor } from '@nuvem/cliente/funcoes'
import type { AcoesDoLink, Atende, ChamadaDoLink, Contrato } from '../contratos'
import type { LinkDeQuemAssina } from './arquivosDoLink'

/** Faz um pedido pelo link: a ação, com o que ela pede. */
export type PedirNoLink = <A extends keyof AcoesDoLink>(
  pedido: { acao: A } & AcoesDoLink[A]['pede'],
) => Promise<AcoesDoLink[A]['responde']>

type AssinaturaPublica = Contrato<ChamadaDoLink, AcoesDoLink[keyof AcoesDoLink]['responde']>

/** Um anexo de 5 MB numa rede de rua leva minutos. */
const PRAZO_MS = 180_000

export function pedirPeloLink({ orgId, token }: LinkDeQuemAssina): PedirNoLink {
  const chamar = noServidor<Atende<AssinaturaPublica>>('assinaturaPublica', { prazoMs: PRAZO_MS, passe: token })
  // O que volta é o que a ação promete: o servidor a escreve pelo mesmo contrato.
  return pedido => chamar({ orgId, token, pedido } as ChamadaDoLink) as never
}
