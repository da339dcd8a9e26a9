/*
 * Runs a client transaction with a hook that counts each document read, with its estimated size.
 * The hook is set after the caller's options, so it replaces any aoLer they bring.
 */
import type { Banco, RetratoDoDocumento } from '@nuvem/cliente/referencias'
import { type OpcoesDaTransacao, type Transacao, transacao } from '@nuvem/cliente/transacao'
import { contarLeituras } from '../medicao/lote'
import { tamanhoEstimado } from '../medicao/medidor'

function contarLido(lido: RetratoDoDocumento): void {
  try {
    // A throw while measuring ends in the warning below and does not reach the transaction.
    contarLeituras(1, lido.ref.colecao.id, tamanhoEstimado([lido]))
  } catch (erro) {
    console.warn('[medição] leitura da transação não contada', erro)
  }
}

/** A transação do banco, contando o que leu em cada tentativa. */
export const transacaoMedida = <T>(
  banco: Banco,
  corpo: (transacao: Transacao) => Promise<T>,
  opcoes?: OpcoesDaTransacao,
): Promise<T> => transacao(banco, corpo, { ...opcoes, aoLer: contarLido })
