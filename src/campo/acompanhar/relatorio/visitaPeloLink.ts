/*
 * Binds the generic link calls to the visit's public server function, which is the same whatever
 * the token.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { relatorioPeloLink } from './relatorioPeloLink'

const publico = noServidor<typeof import('../servidor/relatorioDaVisitaPublico.funcao')>('relatorioDaVisitaPublico')

export const visitaPeloLink = relatorioPeloLink(() => publico)

export type RelatorioPublicoDaVisita = NonNullable<Awaited<ReturnType<typeof visitaPeloLink.abrir>>['relatorio']>
