import type { Filtro } from '@nuvem/comum/consulta'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { notaSemRotulo, numeroDaNota } from '@/data/texto/numeroDaNota'
import { soOAlcance } from '@/sessao/permissoes/limites'
import { mesmoFornecedor } from '../../fornecedores/mesmoFornecedor'
import { saldoAPagar } from '../../saldoDaDespesa'
import { cotacaoVencedora } from '../compras'
import { compraDaConta } from '../receberCompra'
import type { RecebimentoDaCompra } from '../tipos'
import type { CompraNaMesa } from './compraNaMesa'
import { ATENCAO } from './estornarNaCompra'

type Conta = Despesa & { criadoEm?: unknown }

/** As contas do fornecedor do pedido que alguém lançou à mão. */
async function contasAvulsas({ t, raiz, compra, contexto }: CompraNaMesa, ...filtros: Filtro[]): Promise<Conta[]> {
  const { fornecedorId, fornecedorNome } = cotacaoVencedora(compra) ?? {}
  const lidas = await Promise.all(
    Object.entries({ fornecedorId, fornecedorNome }).map(([campo, valor]) =>
      valor ? t.buscar<Conta>(`${raiz}/despesas`, { filtros: [[campo, '==', valor], ...filtros] }) : [],
    ),
  )
  const dele = [...mapaPorId(lidas.flat()).values()].filter(conta =>
    mesmoFornecedor({ fornecedorId, fornecedorNome }, conta),
  )
  const avulsas = dele.filter(({ id, contaFixaId }) => !compraDaConta(id) && !contaFixaId)
  return [...soOAlcance(contexto.ator)('despesas', avulsas)]
}

/** "em 15/12/2026 já se pagaram R$ 3.000,00 a Malharia (Sinal)", para cada conta que se pagou desde que o pedido se aprovou. */
async function adiantamentosDe(mesa: CompraNaMesa, notaFiscal?: string): Promise<string[]> {
  const { aprovadoEm } = mesa.compra
  if (!aprovadoEm) return []
  const nota = numeroDaNota(notaFiscal)
  const { fornecedorNome, valorTotalCentavos = 0 } = cotacaoVencedora(mesa.compra) ?? {}
  // A que se pagou em parte só tem o dia do último pagamento; a que se pagou do caixa, só o da quitação.
  const pagas = await Promise.all(
    ['dataPagamento', 'ultimoPagamentoEm'].map(dia => contasAvulsas(mesa, [dia, '>=', aprovadoEm])),
  )
  // Com o frete, a nota custa mais do que o pedido.
  const cabeNoPedido = ({ referencia, valorPagoCentavos = 0 }: Conta) =>
    valorPagoCentavos <= valorTotalCentavos || (!!nota && numeroDaNota(referencia) === nota)
  return [...mapaPorId(pagas.flat()).values()]
    .filter(cabeNoPedido)
    .flatMap(({ status, dataPagamento, ultimoPagamentoEm, valorPagoCentavos = 0, descricao }) =>
      status !== 'Cancelada' && valorPagoCentavos > 0
        ? `em ${diaBr(dataPagamento || ultimoPagamentoEm)} já se pagaram ${formatarCentavos(valorPagoCentavos)} a ${fornecedorNome} (${descricao})`
        : [],
    )
}

/** O adiantamento é uma conta avulsa: sem isto, a entrega pede o mesmo dinheiro outra vez. */
async function avisoDoAdiantamento(
  mesa: CompraNaMesa,
  { notaFiscal }: RecebimentoDaCompra,
  entrega: number,
): Promise<string | null> {
  const adiantamentos = await adiantamentosDe(mesa, notaFiscal)
  if (!adiantamentos.length) return null
  const seFoi = entrega ? 'Se foi adiantado por esta entrega, e não pela anterior' : 'Se foi por este pedido'
  return `${ATENCAO}: ${adiantamentos.join('; ')}. ${seFoi}, cancele esta conta, ou deixe nela só o resto.`
}

/** O boleto chega muitas vezes antes da mercadoria, e alguém já o lançou. */
async function oQueJaSeDeve(mesa: CompraNaMesa, notaFiscal?: string) {
  const { aprovadoEm, empresaId } = mesa.compra
  const nota = numeroDaNota(notaFiscal)
  const podeSerDesta = (conta: Conta) => {
    const outra = numeroDaNota(conta.referencia)
    if (nota && outra) return nota === outra
    const lancadaEm = diaNoFuso(paraISO(conta.criadoEm))
    return !!aprovadoEm && lancadaEm >= aprovadoEm && passaNaEmpresa(conta.empresaId, empresaId)
  }
  const abertas = (await contasAvulsas(mesa, ['status', '==', 'Pendente']))
    .filter(podeSerDesta)
    .sort((a, b) => ((vencimentoDaDespesa(a) ?? '') < (vencimentoDaDespesa(b) ?? '') ? -1 : 1))
  const [primeira, segunda] = abertas
  if (!primeira) return null
  const { referencia } = primeira
  const vence = `vence em ${diaBr(vencimentoDaDespesa(primeira))}`
  const quais = [referencia && `NF ${notaSemRotulo(referencia)}`, segunda ? `a primeira ${vence}` : vence]
  const quanto = `${formatarCentavos(somaDe(abertas, saldoAPagar))}${segunda ? ` em ${abertas.length} contas` : ''}`
  return {
    aviso: `${ATENCAO}: já há em aberto, para ${cotacaoVencedora(mesa.compra)?.fornecedorNome}, ${quanto} (${quais.filter(Boolean).join(', ')}).`,
    sao: !!segunda,
  }
}

async function avisoDoQueJaSeDeve(mesa: CompraNaMesa, { notaFiscal }: RecebimentoDaCompra): Promise<string | null> {
  const devido = await oQueJaSeDeve(mesa, notaFiscal)
  if (!devido) return null
  const oQueFazer = devido.sao
    ? 'Se são desta entrega, exclua-as, ou exclua esta.'
    : 'Se é desta entrega, exclua uma das duas contas.'
  return `${devido.aviso} ${oQueFazer}`
}

/** O pedido acaba antes de chegar tudo: o que se pagou adiantado ficaria com o fornecedor, e o boleto já lançado pagar-se-ia. */
export async function avisosDoQueNaoVem(mesa: CompraNaMesa): Promise<string> {
  const adiantamentos = await adiantamentosDe(mesa)
  const devido = await oQueJaSeDeve(mesa)
  return [
    adiantamentos.length > 0 &&
      `${ATENCAO}: ${adiantamentos.join('; ')}. Se foi pelo que já não vem, peça o dinheiro de volta.`,
    devido &&
      `${devido.aviso} ${devido.sao ? 'Se são do que já não vem, exclua-as' : 'Se é do que já não vem, exclua-a'}.`,
  ]
    .filter(Boolean)
    .join('\n')
}

/** O que quem paga tem de saber da conta de uma entrega: o mesmo dinheiro pode já ter saído, ou já se dever noutra. */
export async function avisosDaConta(
  mesa: CompraNaMesa,
  recebimento: RecebimentoDaCompra,
  entrega: number,
): Promise<string> {
  const avisos = [await avisoDoAdiantamento(mesa, recebimento, entrega), await avisoDoQueJaSeDeve(mesa, recebimento)]
  return avisos.filter(Boolean).join('\n')
}
