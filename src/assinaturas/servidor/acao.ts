import type { Registro } from '@nuvem/servidor/banco'
import { definicaoDeAcao } from '@nuvem/servidor/funcoes/acao'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Envelope } from '../tipos'

export interface DocumentoDaAcao {
  contexto: Contexto & { ator: Ator }
  ambiente: string
  /** Como estava ao chegar o pedido; a mudança lê-o de novo, em `naMesa`. */
  envelope: Registro<Envelope>
  /** Quem age, como o histórico o diz. */
  autor: { tipo: 'usuario'; nome: string }
}

export interface RegraDaAcao {
  /** Além de enviar documentos; sem isto, basta. */
  quem?: (ator: Ator, envelope: Envelope) => boolean
  /** Vale também num documento que está na lixeira. */
  naLixeira?: true
}

/** Uma ação de `assinaturaAcao`, que tem também uma linha em `AcoesDoDocumento`. */
export const acaoDaAssinatura = definicaoDeAcao<DocumentoDaAcao, RegraDaAcao>()
