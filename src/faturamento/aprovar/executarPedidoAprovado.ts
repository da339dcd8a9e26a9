import { lerDocumento } from '@nuvem/cliente/banco'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { paraCentavos } from '../fatura/leitura'
import { pedirCancelamentoDaNfse } from '../notas/nfse'
import type { Fatura } from '../tipos'
import { NINGUEM_APROVA_O_PROPRIO, vencimentoPedido } from './alcadaDoFaturamento'
import { aprovarPedidoDoFaturamento } from './pedidos'
import type { PedidoDeAprovacaoDoFaturamento as Pedido, Quem } from './tipos'

export interface ContextoDaExecucao {
  /** Só a central emite. */
  emitirTriagem?: (pedido: Pedido, nomeDoDecisor: string) => Promise<string>
}

async function conferirTriagem(pedido: Pedido): Promise<void> {
  const { dados, faturaId, valorCentavos } = pedido
  const vencimento = vencimentoPedido(pedido)
  if (vencimento && vencimento < hoje())
    throw new Error(
      `O vencimento pedido (${diaBr(vencimento)}) já passou — recuse este pedido; quem pediu pede de novo com outro.`,
    )
  const corpo = dados?.corpo as Partial<Fatura> | undefined
  if (dados?.origem === 'avulsa' && corpo && paraCentavos(corpo.valorCentavos) !== valorCentavos)
    throw new Error(
      'O valor do pedido não é o valor da fatura avulsa que ele traz — recuse este pedido e peça de novo pelo formulário.',
    )
  if (dados?.origem !== 'fatura') return
  const fatura = (await lerDocumento(docDoAmbiente('faturas', String(dados.faturaId ?? faturaId)))).data() as
    | Fatura
    | undefined
  if (!fatura) throw new Error('A fatura não existe mais — recarregue a lista.')
  const agora = brutoDaFatura(fatura)
  if (agora !== valorCentavos)
    throw new Error(
      `O valor da fatura mudou desde o pedido (${formatarCentavos(valorCentavos)} → ${formatarCentavos(agora)}) — recuse este pedido; quem pediu pede de novo com o valor de agora.`,
    )
}

/** Responde o aviso do que foi feito, ou lança a recusa. */
export async function executarPedidoAprovado(
  pedido: Pedido,
  quem: Quem,
  contexto: ContextoDaExecucao,
): Promise<string> {
  if (pedido.porUid === quem.uid) throw new Error(NINGUEM_APROVA_O_PROPRIO)
  if (pedido.acao === 'cancelar-nfse') {
    await aprovarPedidoDoFaturamento(pedido.id, quem)
    const { texto } = await pedirCancelamentoDaNfse(pedido.alvoId, pedido.motivo)
    return texto || 'Cancelamento da nota pedido à prefeitura (aprovado por você).'
  }
  if (pedido.acao === 'liberar-triagem') {
    if (!contexto.emitirTriagem)
      throw new Error(
        'Aprove a liberação pela Central de Faturamento (Painel ou A faturar) — é lá que a fatura é emitida.',
      )
    await conferirTriagem(pedido)
    if (pedido.status === 'pendente') await aprovarPedidoDoFaturamento(pedido.id, quem)
    return contexto.emitirTriagem(pedido, quem.nome)
  }
  const { texto } = await acaoDaFatura({
    acao: 'executar-pedido',
    faturaId: pedido.faturaId ?? pedido.alvoId,
    pedidoId: pedido.id,
    valorVistoCentavos: pedido.valorCentavos,
  })
  return texto
}
