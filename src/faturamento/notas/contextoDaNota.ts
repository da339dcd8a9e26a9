/*
 * Gathers from the loaded lists all that a note draft needs about an invoice: contract, company,
 * client and work posts. The page, the preview and the issue start from the same context.
 * Everything comes from memory, with the day received in the lists, so no reading happens here.
 */
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { empresaDaFatura } from '@/data/empresa/faturas'
import type { Posto } from '@/escalas/tipos'
import type { ServicosFiscais } from '../fiscal/tipos'
import { postosDaFatura } from '../retencoes/lei/localDaPrestacao'
import { comoANotaARetem } from '../retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '../tipos'
import { type ContextoDaNota, montarRascunhoDaNota } from './montarRascunhoDaNota'

export interface ListasDaNota {
  contratos: readonly Contrato[]
  empresas: readonly Empresa[]
  clientes: readonly Cliente[]
  postos: readonly Posto[]
  config: ServicosFiscais
  hoje: Dia
}

/**
 * Gives null instead of undefined when the id is missing or unknown, and the draft has to cope
 * with that absence.
 */
const achar = <T extends { id: string }>(lista: readonly T[], id: string | undefined) =>
  lista.find(item => item.id === id) ?? null

export function contextoDaNota(fatura: Fatura, listas: ListasDaNota): ContextoDaNota {
  // Found first because both the company and the posts are worked out with it. Without a contract,
  // new Map(null) is simply an empty map.
  const contrato = achar(listas.contratos, fatura.contratoId)
  // The context carries the invoice as comoANotaARetem returns it for that day, while the company,
  // client and posts are looked up from the original.
  return {
    fatura: comoANotaARetem(fatura, listas.hoje),
    contrato,
    empresa: achar(listas.empresas, empresaDaFatura(fatura, new Map(contrato && [[contrato.id, contrato]]))),
    cliente: achar(listas.clientes, fatura.clienteId),
    ...postosDaFatura(fatura, listas.postos, contrato),
    config: listas.config,
    hoje: listas.hoje,
  }
}

/**
 * Shortcut for whoever needs only the draft and its problems. abrirPreviaDaNota takes the two
 * steps apart because it also uses the company from the context.
 */
export const previaDaNota = (fatura: Fatura, listas: ListasDaNota) =>
  montarRascunhoDaNota(contextoDaNota(fatura, listas))
