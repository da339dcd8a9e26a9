/*
 * Gathers the reconciliation operations into one table and derives the request types from it. A
 * new entry in the table extends the names, inputs, outputs and the request union by itself.
 */
import type { z } from 'zod'
import { carimbarConciliadoAte, gravarSaldo } from '../../extratos/servidor/naConta'
import { desfazer } from './desfazer'
import { excluirExtrato, importar } from './extratos'
import { ignorar, transferir } from './semTitulo'
import { curar, encerrar, marcarPresenca, sairDaPresenca } from './sessoes'
import { conciliarConjunto, conciliarPar, confirmarBaixas, criarTitulo } from './titulos'

export const OPERACOES = {
  importar,
  excluirExtrato,
  encerrar,
  curar,
  marcarPresenca,
  sairDaPresenca,
  carimbarConciliadoAte,
  gravarSaldo,
  conciliarPar,
  confirmarBaixas,
  conciliarConjunto,
  criarTitulo,
  transferir,
  ignorar,
  desfazer,
}

export type Operacao = keyof typeof OPERACOES
/**
 * What the caller sends, before the schema fills defaults: `entreEmpresas`, for one, may be left
 * out.
 */
export type EntradaDaOperacao<O extends Operacao> = z.input<(typeof OPERACOES)[O]['entrada']>
export type SaidaDaOperacao<O extends Operacao> = Awaited<ReturnType<(typeof OPERACOES)[O]['executar']>>
/**
 * Indexing the mapped type turns it into a union, so `operacao` decides which input fields are
 * accepted.
 */
export type PedidoDeConciliacao = { [O in Operacao]: EntradaDaOperacao<O> & { operacao: O } }[Operacao] & {
  chave?: string
}
