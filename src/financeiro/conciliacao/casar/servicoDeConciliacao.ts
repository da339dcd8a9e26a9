/*
 * Sends the reconciliation operations to a single server function and gives its refusals back as
 * typed errors. Each method of the service is built by pedir, which adds the operation name to the
 * data, calls conciliar and, when the call fails, rethrows what comoRecusa made of the error.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { RecusaDaConciliacao, RecusaDoJaLancado, RecusaEntreEmpresas } from './recusa'
import type { EntradaDaOperacao, Operacao, SaidaDaOperacao } from './servidor/operacoes'

const conciliar = noServidor<typeof import('./servidor/conciliar.funcao')>('conciliar')

function comoRecusa(erro: unknown): unknown {
  // Any other failure returns unchanged, so callers can tell a refusal of the operation from a
  // call that broke.
  if (!(erro instanceof ErroDaNuvem) || !['failed-precondition', 'permission-denied'].includes(erro.code)) return erro
  const { entreEmpresas, jaLancado } = (erro.details ?? {}) as {
    entreEmpresas?: { bloqueado: boolean }
    jaLancado?: boolean
  }
  // Tested before jaLancado: with both details present, the error is RecusaEntreEmpresas.
  if (entreEmpresas) return new RecusaEntreEmpresas(erro.message, entreEmpresas.bloqueado)
  return jaLancado ? new RecusaDoJaLancado(erro.message) : new RecusaDaConciliacao(erro.message)
}

/**
 * operacao comes after the spread, so a field of that name in dados can't redirect the call.
 */
const pedir =
  <O extends Operacao>(operacao: O) =>
  (dados: EntradaDaOperacao<O>) =>
    conciliar({ ...dados, operacao } as Parameters<typeof conciliar>[0]).catch(erro => {
      throw comoRecusa(erro)
    }) as Promise<SaidaDaOperacao<O>>

/** Cada operação vale inteira ou não vale; a recusa chega como `RecusaDaConciliacao`. */
export const servicoDeConciliacao = {
  importar: pedir('importar'),
  conciliarPar: pedir('conciliarPar'),
  confirmarBaixas: pedir('confirmarBaixas'),
  conciliarConjunto: pedir('conciliarConjunto'),
  criarTitulo: pedir('criarTitulo'),
  transferir: pedir('transferir'),
  ignorar: pedir('ignorar'),
  desfazer: pedir('desfazer'),
  encerrar: pedir('encerrar'),
  excluirExtrato: pedir('excluirExtrato'),
  curar: pedir('curar'),
  marcarPresenca: pedir('marcarPresenca'),
  sairDaPresenca: pedir('sairDaPresenca'),
  carimbarConciliadoAte: pedir('carimbarConciliadoAte'),
  gravarSaldo: pedir('gravarSaldo'),
}
