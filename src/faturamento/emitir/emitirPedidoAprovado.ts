/*
 * Issues the invoice behind an approved request. The stored request is first translated into one
 * of the issue request types, according to its origin, then sent as a batch of one. Outcomes that
 * leave the invoice unissued become exceptions, and success becomes a sentence for the approver.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { vencimentoPedido } from '../aprovar/alcadaDoFaturamento'
import type { PedidoDeAprovacaoDoFaturamento as Pedido } from '../aprovar/tipos'
import type { Fatura } from '../tipos'
import { emitirUmaFatura } from './emitirFaturas'
import { chaveDeIdempotenciaDoPedido } from './idempotencia'
import { emissaoDeuCerto } from './resultadoDaEmissao'
import type { PedidoDeEmissao } from './tipos'

/** Vai sem justificativa: a aprovação é a liberação. */
function emissaoDoPedido(pedido: Pick<Pedido, 'id' | 'criadoEm' | 'faturaId' | 'dados'>): PedidoDeEmissao {
  const { origem, chave, faturaId, corpo } = pedido.dados ?? {}
  const dataVencimento = vencimentoPedido(pedido)
  // Spreading an empty object leaves the due date out altogether when the request chose none.
  const escolhas = dataVencimento ? { dataVencimento } : {}
  // The id stored in the request's data wins over the one on the request itself.
  if (origem === 'fatura') return { tipo: 'prevista', faturaId: String(faturaId ?? pedido.faturaId), ...escolhas }
  if (origem === 'avulsa') {
    if (!ehMapa(corpo)) throw new Error('O pedido não trouxe a fatura avulsa — peça de novo pelo formulário.')
    // The idempotency key is derived from the request. The two flags need a literal `true`: a
    // missing value or the text "true" becomes false.
    return {
      tipo: 'avulsa',
      corpo: corpo as unknown as Omit<Fatura, 'id'>,
      idempotencia: chaveDeIdempotenciaDoPedido(pedido),
      adicional: corpo.adicional === true,
      cobraOMes: corpo.cobraOMes === true,
    }
  }
  // `contrato:abc:2025-03` yields `contrato`, `abc` and `2025-03`. An id containing a colon
  // doesn't match, and neither does a missing key, which becomes the text "undefined"; both leave
  // the parts undefined.
  const [, tipo, id, competencia] = /^(contrato|medicao):([^:]+):(\d{4}-\d{2})$/.exec(String(chave)) ?? []
  if (!id || !competencia)
    throw new Error('Este pedido não diz qual linha do "a faturar" emitir — peça de novo pela Central.')
  // A measurement is identified by its id alone, so its month is checked above but not sent.
  return tipo === 'contrato'
    ? { tipo, contratoId: id, competencia, ...escolhas }
    : { tipo: 'medicao', medicaoId: id, ...escolhas }
}

export async function emitirPedidoAprovado(pedido: Pedido): Promise<string> {
  // A malformed request throws while being translated, before the server is called.
  const resultado = await emitirUmaFatura(emissaoDoPedido(pedido))
  // An invoice that was already out ends the approval normally, with the server's text and without
  // claiming it was issued now.
  if (resultado.estado === 'ja-estava') return resultado.texto
  if (resultado.estado === 'em-triagem' || resultado.estado === 'precisa-aprovacao')
    // Aprovado, só fica na triagem se o valor mudou; e quem pediu não pede outra vez enquanto este estiver de pé.
    throw new Error(
      `${resultado.texto} O pedido é de ${formatarCentavos(pedido.valorCentavos)}: se a fatura já vale outra coisa, recuse-o, e quem pediu pede de novo.`,
    )
  if (!emissaoDeuCerto(resultado)) throw new Error(resultado.texto)
  return `Liberada e emitida (aprovada por você): ${resultado.texto}`
}
