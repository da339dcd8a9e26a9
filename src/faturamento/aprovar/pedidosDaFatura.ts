import { formatarCentavos } from '@/data/texto/dinheiro'
import { brutoDaFatura, recebidoDaFatura } from '../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { paraCentavos } from '../fatura/leitura'
import type { DadosDaNotaDeCredito } from '../fatura/notaDeCredito'
import type { Fatura } from '../tipos'
import { idDoPedidoDoFaturamento } from './alcadaDoFaturamento'
import type { NovoPedidoDoFaturamento, PedidoDeAprovacaoDoFaturamento } from './tipos'

const numeroDe = (fatura: Fatura) => fatura.numero || fatura.id

const sobre = (fatura: Fatura) => ({
  alvoId: fatura.id,
  faturaId: fatura.id,
  brutoCentavos: brutoDaFatura(fatura),
  competencia: competenciaDaFatura(fatura),
  clienteId: fatura.clienteId,
  empresaId: fatura.empresaId,
})

/** Um pedido pendente não muda debaixo de quem vai decidi-lo. */
export function recusaDoPedidoRepetido(
  { acao, alvoId }: NovoPedidoDoFaturamento,
  pedidos: readonly PedidoDeAprovacaoDoFaturamento[],
): string | null {
  const id = idDoPedidoDoFaturamento(acao, alvoId)
  const pendente = pedidos.find(pedido => pedido.id === id && pedido.status === 'pendente')
  return pendente
    ? `Já há um pedido de ${pendente.porNome} aguardando aprovação (${pendente.descricao}) — ele precisa ser decidido ou retirado antes.`
    : null
}

export const pedidoDeCancelamento = (
  fatura: Fatura,
  motivo: string,
  exclusao: boolean,
  cliente?: string,
): NovoPedidoDoFaturamento => ({
  ...sobre(fatura),
  acao: 'cancelar-fatura',
  valorCentavos: paraCentavos(fatura.valorCentavos),
  descricao: `${exclusao ? 'Excluir' : 'Cancelar'} a fatura ${numeroDe(fatura)} — ${cliente || 'cliente'}`,
  motivo,
  dados: {
    exclusao,
    statusAnterior: fatura.status,
    clienteId: fatura.clienteId ?? null,
    recebidoCentavos: recebidoDaFatura(fatura),
  },
})

export const pedidoDeNotaDeCredito = (
  fatura: Fatura,
  nota: DadosDaNotaDeCredito,
  rotuloDoMotivo: string,
): NovoPedidoDoFaturamento => ({
  ...sobre(fatura),
  acao: 'nota-de-credito',
  valorCentavos: nota.valorCentavos,
  descricao: `Nota de crédito de ${formatarCentavos(nota.valorCentavos)} na fatura ${numeroDe(fatura)}`,
  motivo: `${rotuloDoMotivo}: ${nota.descricao}`,
  dados: { ...nota },
})

export const pedidoDeDesconto = (
  fatura: Fatura,
  descontoCentavos: number,
  motivo: string,
): NovoPedidoDoFaturamento => ({
  ...sobre(fatura),
  acao: 'desconto',
  valorCentavos: descontoCentavos,
  descricao: `Desconto de ${formatarCentavos(descontoCentavos)} na fatura ${numeroDe(fatura)}`,
  motivo,
  dados: { descontoCentavos },
})
