import { noServidor, type OpcoesDaChamada } from '@nuvem/cliente/funcoes'
import type { AcaoDaEscolta } from './servidor/acao'

type Arquivo = { default: AcaoDaEscolta }
type EntradaDe<A extends Arquivo> = A['default'] extends AcaoDaEscolta<infer Entrada> ? Entrada : never
type SaidaDe<A extends Arquivo> = A['default'] extends AcaoDaEscolta<unknown, infer Saida> ? Saida : never

/** O caminho de toda ação: `acaoDeEscolta<typeof import('./servidor/salvar.acaoDaEscolta')>({ acao: 'salvar', … })`. */
export const acaoDeEscolta = <A extends Arquivo>(
  pedido: { acao: string } & EntradaDe<A>,
  opcoes?: OpcoesDaChamada,
): Promise<SaidaDe<A>> =>
  noServidor<typeof import('./servidor/escoltaAcao.funcao')>(
    'escoltaAcao',
    opcoes,
  )(pedido as { acao: string }) as Promise<SaidaDe<A>>
