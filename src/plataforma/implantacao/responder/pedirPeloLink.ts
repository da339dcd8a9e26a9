import { noServidor } from '@nuvem/cliente/funcoes'
import type { PedirPeloLink } from './contrato'
import { guardarSessao, lerSessao } from './guardadosNoAparelho'

export interface CanalDoLink {
  pedir: PedirPeloLink
  /** Abre as áreas protegidas; vazia, fecha-as. */
  usarSessao: (sessao: string) => void
}

export function canalDoLink(token: string): CanalDoLink {
  const chamar = noServidor<typeof import('./servidor/implantacaoPublica.funcao')>('implantacaoPublica', {
    passe: token,
  })
  let sessao = lerSessao(token)
  return {
    // O que volta é o que a ação promete: o servidor responde pelo mesmo contrato.
    pedir: pedido => chamar({ ...pedido, token, ...(sessao && { sessao }) } as Parameters<typeof chamar>[0]) as never,
    usarSessao(nova) {
      sessao = nova
      guardarSessao(token, nova)
    },
  }
}
