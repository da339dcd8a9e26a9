import { definicaoDeAcao } from '@nuvem/servidor/funcoes/acao'
import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import type { LinkAberto } from '../../servidor/links'
import type { CanalDoCodigo, EventoDoHistorico } from '../../tipos'

/** Por onde a pessoa provou quem é. */
export interface CodigoConfirmado {
  canal: CanalDoCodigo
  contato: string
}

export interface QuemAssina extends LinkAberto {
  contexto: ContextoPublico
  /** Como o histórico diz de onde veio. */
  rede: NonNullable<EventoDoHistorico['rede']>
  /** Como o histórico diz quem foi. */
  autor: { tipo: 'signatario'; nome: string }
}

export type QuemConfirmou = QuemAssina & { codigo: CodigoConfirmado }

export interface RegraDaAcao {
  antesDoCodigo?: true
}

/** Uma ação de `assinaturaPublica`, que tem também uma linha em `AcoesDoLink`; a sessão é conferida antes, e não chega a ela. */
export const acaoDoLink = definicaoDeAcao<QuemConfirmou, RegraDaAcao>()

/** Uma que já vale ao abrir o link. */
export const acaoAntesDoCodigo = definicaoDeAcao<QuemAssina, Required<RegraDaAcao>>()
