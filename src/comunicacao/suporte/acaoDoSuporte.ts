import { noServidor } from '@nuvem/cliente/funcoes'
import type { AcoesDoSuporte, Contrato } from '../contratos'

const pedir = noServidor<Contrato<object, unknown>>('acaoDoSuporte')

/** Tudo o que se pede ao suporte da plataforma. A recusa traz a frase do servidor. */
export const acaoDoSuporte = <A extends keyof AcoesDoSuporte>(
  pedido: { acao: A } & AcoesDoSuporte[A]['pede'],
): Promise<AcoesDoSuporte[A]['responde']> => pedir(pedido) as Promise<AcoesDoSuporte[A]['responde']>
