/*
 * Records what arrived for a purchase and creates the matching expense, at once or later. receber
 * checks the delivery, enters the goods in stock, builds the receipt and tries the expense; lancar
 * creates it afterwards for a receipt still waiting. Both go through comAConta and identify a
 * delivery by its index in recebimentos, so that order must stay stable. The purchase itself is
 * changed at the end, through mudarACompra.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { gravarDespesas } from '../../servidor/gravarDespesas'
import { esperaEntrega } from '../compras'
import { lancaAContaDaCompra } from '../direitos'
import {
  comAsEntregas,
  despesaDaCompra,
  esperaLancamento,
  idDaEntrega,
  receberCompra,
  valorDaEntrega,
} from '../receberCompra'
import type { RecebimentoDaCompra } from '../tipos'
import { avisosDaConta } from './avisosDaConta'
import { type CompraNaMesa, mudarACompra } from './compraNaMesa'
import { entrarNoEstoque } from './entradaNoEstoque'
import { avisarQueChegou } from './estornarNaCompra'

export const entradaDaEntrega = z.object({
  acao: z.literal('receber'),
  compraId: umId,
  linhas: z
    .array(z.object({ itemId: umId, quantidade: z.number().max(1e9), tamanho: z.string().trim().max(40).optional() }))
    .max(200),
  notaFiscal: z.string().trim().max(60).default(''),
  /** Quantas entregas o pedido tinha na tela: duas pessoas não registram a mesma. */
  entregasVistas: z.int(),
})

export const entradaDoLancamento = z.object({ acao: z.literal('lancar'), compraId: umId, entrega: z.int().min(0) })

/**
 * The expense id derives from the purchase and the delivery index, so a later attempt for the same
 * delivery aims at the same id. When the expense is refused, the receipt comes back unchanged and
 * keeps its pending mark.
 */
async function comAConta(mesa: CompraNaMesa, recebimento: RecebimentoDaCompra, entrega: number) {
  const { t, contexto, compra } = mesa
  const despesaId = idDaEntrega(compra.id, entrega)
  const daCompra = despesaDaCompra(compra, recebimento)
  const aviso = await avisosDaConta(mesa, recebimento, entrega)
  // A single complete delivery (index 0, not partial) carries no estimate note; a partial one, or
  // any from index 1 on, does.
  const estimado =
    (recebimento.parcial || entrega > 0) && 'Valor estimado pelo pedido: confira pela nota do fornecedor.'
  // The warning goes on a line of its own, at the end: avisarQueChegou later looks at just the
  // last line of this text.
  const observacao = [[daCompra.observacao, estimado].filter(Boolean).join(' '), aviso].filter(Boolean).join('\n')
  const campos = { ...daCompra, observacao }
  const { recusas } = await gravarDespesas(t, contexto.ator, [
    { op: 'criar', id: despesaId, campos, seFechadoNoSeguinte: true },
  ])
  const erro = recusas[0]?.erro ?? null
  if (erro) return { erro, recebimento }
  return { erro, aviso, recebimento: { ...recebimento, despesaId, despesaPendente: false } }
}

/** Responde o que quem recebe precisa saber da conta, como quem a lança. */
export async function receber(
  mesa: CompraNaMesa,
  pedido: z.output<typeof entradaDaEntrega>,
): Promise<string | undefined> {
  const { contexto, compra } = mesa
  // This count serves twice: as the check against what the screen showed, and as the index of the
  // new delivery. With 2 already recorded, the new one takes index 2.
  const anteriores = compra.recebimentos.length
  if (anteriores !== pedido.entregasVistas)
    throw recusa('Outra entrega deste pedido acabou de ser registrada. Confira o que ainda falta.')
  if (!esperaEntrega(compra)) throw recusa('Esse passo não é possível agora.')
  // The schema sets no minimum, so zero and negative quantities are dropped here.
  const linhas = pedido.linhas.filter(({ quantidade }) => quantidade > 0)
  const entrega = receberCompra(compra.itens, linhas)
  if (!entrega.aceitos) throw recusa('Informe o que chegou.')

  const doEstoque = await entrarNoEstoque(mesa, entrega.itens, { linhas, notaFiscal: pedido.notaFiscal })
  const valorCentavos = valorDaEntrega(compra, entrega)
  // Any delivery with a value starts as pending; comAConta clears the mark if the expense is
  // created. One worth zero gets no mark and no expense.
  const chegada: RecebimentoDaCompra = {
    em: hoje(),
    notaFiscal: pedido.notaFiscal,
    linhas,
    valorCentavos,
    parcial: entrega.estado !== 'concluido',
    ...(valorCentavos > 0 && { despesaPendente: true }),
  }
  // A mercadoria chegou: se a conta não puder entrar agora, fica à espera do Financeiro.
  const lanca = valorCentavos > 0 && lancaAContaDaCompra(contexto.ator)
  const { recebimento, aviso } = lanca
    ? await comAConta(mesa, chegada, anteriores)
    : { recebimento: chegada, aviso: '' }
  const depois = { itens: entrega.itens, ...comAsEntregas([...compra.recebimentos, recebimento]) }
  // Needs the list with the new receipt already appended, because it takes the last one as what
  // has just arrived.
  await avisarQueChegou(mesa, depois)
  mudarACompra(mesa, { ...depois, estado: entrega.estado })
  return [...doEstoque, aviso].filter(Boolean).join('\n')
}

export async function lancar(
  mesa: CompraNaMesa,
  { entrega }: z.output<typeof entradaDoLancamento>,
): Promise<string | undefined> {
  const { recebimentos } = mesa.compra
  if (!lancaAContaDaCompra(mesa.contexto.ator))
    throw new ErroDaNuvem('permission-denied', 'Lançar a despesa é do Financeiro.')
  const pendente = recebimentos[entrega]
  // An index past the end yields undefined and is refused here, which also keeps the later with()
  // within range.
  if (!pendente || !esperaLancamento(pendente)) throw recusa('Esta entrega não tem despesa por lançar.')
  const { erro, aviso, recebimento } = await comAConta(mesa, pendente, entrega)
  // receber keeps the delivery when the expense is refused; here the expense is the whole request,
  // so the refusal is handed on.
  recusarSe(erro)
  mudarACompra(mesa, comAsEntregas(recebimentos.with(entrega, recebimento)))
  return aviso
}
