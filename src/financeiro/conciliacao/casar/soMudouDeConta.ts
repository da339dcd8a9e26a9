import { agruparPor } from '@/data/empresa/agruparPor'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import type { Cadastrado } from '../linhas/donoDoDocumento'
import { contaCitadaNoMemo } from '../linhas/memo'
import { transferenciaJaLancada } from '../linhas/transferenciaJaLancada'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import { distanciaEmDias } from './titulo'

export interface JaTransferido {
  outra: ContaFinanceira
  registro: Transferencia
}

/**
 * Quem acha a transferência que já se registrou, também com um caixa em dinheiro, e cuja ponta nesta conta ainda espera a linha. De
 * duas iguais, a da conta que o banco cita; depois, a da empresa que ele nomeia.
 */
export function procuradorDeTransferencias(livros: Livros) {
  const { contaId, contas = [], transferencias = [], feriadosExtras } = livros
  const porValor = agruparPor(transferencias, ({ valorCentavos }) => valorCentavos)
  return (linha: LinhaPorExplicar, empresas: readonly Cadastrado[]): JaTransferido | null => {
    const doValor = porValor.get(Math.abs(linha.valorCentavos))
    if (!contaId || !doValor) return null
    const citada = contaCitadaNoMemo(linha.memo, contas, contaId)
    const certeza = ({ id, empresaId }: ContaFinanceira) =>
      id === citada?.id ? 2 : Number(empresas.some(um => um.empresaId === empresaId))
    const [achada] = contas
      .filter(({ id }) => id !== contaId)
      .flatMap(outra => {
        const ja = transferenciaJaLancada(linha, contaId, outra.id, doValor, { feriadosExtras })
        return ja ? { outra, registro: ja.registro } : []
      })
      .sort(
        (a, b) =>
          certeza(b.outra) - certeza(a.outra) ||
          distanciaEmDias(a.registro.em, linha.data) - distanciaEmDias(b.registro.em, linha.data),
      )
    return achada ?? null
  }
}
