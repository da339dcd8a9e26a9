import { noServidor, type OpcoesDaChamada } from '@nuvem/cliente/funcoes'
import type { Acao } from '@nuvem/servidor/funcoes/acao'
import type { EntradaDe, SaidaDe } from '@nuvem/servidor/funcoes/funcao'

/** O caminho de toda ação: `acaoDeEscolta<typeof import('./servidor/salvar.acao')>({ acao: 'salvar', … })`. */
export const acaoDeEscolta = <A extends { default: Acao }>(
  pedido: { acao: string } & EntradaDe<A['default']>,
  opcoes?: OpcoesDaChamada,
): Promise<SaidaDe<A['default']>> =>
  noServidor<typeof import('./servidor/escoltaAcao.funcao')>(
    'escoltaAcao',
    opcoes,
  )(pedido as { acao: string }) as Promise<SaidaDe<A['default']>>
