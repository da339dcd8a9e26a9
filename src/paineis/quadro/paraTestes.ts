/*
 * Wraps a card in the router, session and panel contexts, with defaults for a panel that has
 * finished loading, is empty, and has its clock fixed at 10:00 (UTC-3) on 10 March 2026.
 */
import { createElement, type ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { type ContextoDoCartao, ContextoDoPainel } from './chao/usePainel'

type Todos<T> = T extends unknown ? Partial<T> : never

/** Um cartão num painel que já leu tudo o que o teste lhe dá, e nada mais. */
export function noPainel(contexto: Todos<ContextoDoCartao>, cartao: ReactNode, ator?: object) {
  // The spread at the end lets the test replace a default. apuraveis follows the funcionarios the
  // test gives, unless the test sets it as well.
  const painel = {
    modo: 'tela',
    estilo: {},
    hoje: '2026-03-10',
    agora: Date.parse('2026-03-10T10:00:00-03:00'),
    pertenceEmpresa: () => true,
    empresaDoRecorte: '',
    linhasNoBloco: 5,
    leitura: { carregando: false, erro: null },
    funcionarios: [],
    apuraveis: contexto.funcionarios ?? [],
    escalas: [],
    postos: [],
    clientes: [],
    contratos: [],
    postoNaEmpresa: () => true,
    aoVivo: null,
    ocorrenciasDeHoje: null,
    batidas: null,
    ...contexto,
  } as ContextoDoCartao
  const noQuadro = createElement(ContextoDoPainel, { value: painel }, cartao)
  const quem = { role: 'Financeiro', ator } as ContextoDaPagina
  return createElement(MemoryRouter, null, createElement(ContextoDeQuemEntrou, { value: quem }, noQuadro))
}
