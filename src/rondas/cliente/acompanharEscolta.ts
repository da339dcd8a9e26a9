/*
 * Connects the customer's page to the `escoltaPublica` server function, with the link's token as
 * the pass of each call. The server module is mentioned only as a type, so importing this brings
 * none of its code to the browser.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { relatorioPeloLink } from '@/campo/acompanhar/relatorio/relatorioPeloLink'
import { comFrase } from '@/campo/checklists/modelos/tratativa'
import type { BaixaDoCliente } from './baixa'

const pelo = (token: string) =>
  noServidor<typeof import('./servidor/escoltaPublica.funcao')>('escoltaPublica', { passe: token })

export const escoltaPeloLink = relatorioPeloLink(pelo, 'o acompanhamento')

/** Devolve a missão já com a baixa. */
export const darBaixaPeloLink = (token: string, sessao: string, baixa: BaixaDoCliente) =>
  comFrase(
    pelo(token)({ acao: 'baixa', token, sessao, ...baixa }),
    'Não consegui registrar a baixa agora — tente de novo.',
  )

/**
 * Derived from what `abrir` returns, without the null.
 */
export type EscoltaParaOCliente = NonNullable<Awaited<ReturnType<typeof escoltaPeloLink.abrir>>['relatorio']>
