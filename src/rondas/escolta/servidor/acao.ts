import { definicaoDeAcao } from '@nuvem/servidor/funcoes/acao'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'

/** Uma ação de `escoltaAcao`. Quem pode fazê-la decide-se em `abrirEscolta`, que toda ação sobre uma missão chama. */
export const acaoDaEscolta = definicaoDeAcao<Contexto>()
