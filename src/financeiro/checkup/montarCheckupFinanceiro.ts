/*
 * Gathers what is pending in contas, faturas, extratos, folha and benefícios into one list of
 * items, gravest first, and a nota from 0 to 100. Five functions each receive the whole dados,
 * read their own lists and return zero or more items; montarCheckupFinanceiro joins, sorts and
 * scores them. Some items sum many records and list them in partes, while others stand for a
 * single record. Nothing is fetched or stored here: the day and the records come from the caller.
 */
import type { CompraEmDobro, ConflitoFolhaPedido } from '@/beneficios/pagar/conflitos'
import { assinaturaDoPedido, idDaContaDoPedido } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import { contaTravada, pedidoPaga, ROTULOS_DOS_BENEFICIOS } from '@/beneficios/pedidos/estados'
import type { CabecalhoDoPedido } from '@/beneficios/pedidos/tipos'
import { type Dia, mesAnterior, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaPrevista } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ItemDoCheckup, ResultadoDoCheckup } from '@/data/ui/pessoas/CartaoDeCheckup'
import { type CreditoDeRetencao, creditoVencendo, MESES_DE_AVISO } from '@/faturamento/creditos/creditosDeRetencao'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { faturaVencida } from '@/faturamento/fatura/vencimento'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { type PedidoDaFolha, pedidoDaFolhaParado } from '@/folha/contas/pedidoDaFolha'
import type { ConciliacaoAberta } from '../conciliacao/abertas'
import { abrirRateios, idDaContaDaLinha } from '../rateio'
import { type ContextoDasPendencias, type PendenciaDaDespesa, pendenciasDaDespesa } from './pendenciasDaDespesa'

/**
 * The lists are optional, and one left out counts as empty: its section yields no item and costs
 * no points.
 */
export interface DadosDoCheckup extends ContextoDasPendencias {
  despesas?: readonly Despesa[]
  faturas?: readonly Fatura[]
  creditos?: readonly CreditoDeRetencao[]
  extratos?: readonly ConciliacaoAberta[]
  lotesDaFolha?: readonly (PedidoDaFolha & { id: string })[]
  pedidosDeBeneficio?: readonly CabecalhoDoPedido[]
  conflitos?: readonly ConflitoFolhaPedido[]
  comprasEmDobro?: readonly CompraEmDobro[]
}

/**
 * Points are lost per item, not per record: ten contas sem categoria form one item and cost 15
 * once. The same numbers decide the order of the list.
 */
const PONTOS_PERDIDOS = { alto: 15, medio: 7, leve: 3 }

/** Cada registro que um item soma, para quem os acompanha um a um. */
interface ParteDoItem {
  /**
   * Used to follow the record over time, so it must not change between runs. Except for faturas,
   * which use their bare id, it carries a prefix that tells apart different matters of one record.
   */
  id: string
  texto: string
  valorCentavos?: number
  /** O primeiro dia em que ficou pendente. */
  desde?: Dia
}

/** `quantos` e `valorCentavos` são os números que o texto diz. */
type Item = ItemDoCheckup & {
  gravidade: keyof typeof PONTOS_PERDIDOS
  quantos?: number
  valorCentavos?: number
  partes?: readonly ParteDoItem[]
}

const TELA_DOS_BENEFICIOS = 'beneficios-pedidos'

/**
 * Being a Record over PendenciaDaDespesa, it refuses to compile until a new code gets its texts
 * here. The key order is also the order of items of equal gravidade, and each key goes into the
 * link as the pend filter. The optional last element changes the wording to "contas pagas".
 */
const DAS_CONTAS: Record<PendenciaDaDespesa, [falta: string, acao: string, Item['gravidade'], quais?: 'pagas']> = {
  'sem-categoria': ['sem categoria', 'Classifique: sem categoria, ficam fora do orçamento.', 'alto'],
  'sem-empresa': ['sem empresa', 'Informe a empresa: hoje entram nos números de todas.', 'medio'],
  'sem-centro-de-custo': [
    'de custo sem posto nem centro de custo',
    'Diga onde se gastou: a margem depende disso.',
    'medio',
  ],
  'pago-sem-conciliacao': ['sem conciliação com o banco', 'Importe o extrato e concilie.', 'leve', 'pagas'],
  'sem-anexo': ['sem comprovante', 'Anexe o documento: o contador vai pedir.', 'leve', 'pagas'],
}

/**
 * An undefined or NaN value counts as zero, so one incomplete record does not turn the whole total
 * into NaN: 50_00, undefined and 20_00 give 70_00.
 */
const somar = <T>(itens: readonly T[], centavos: (item: T) => number) =>
  itens.reduce((soma, item) => soma + (centavos(item) || 0), 0)

/**
 * Takes the lines of one conta that share a pendência. The list must not be empty, since the first
 * line supplies the name, status and dates; the groups made in dasContas have at least one. The
 * value is the sum of the lines received, so a rateio with one pending part shows that part's
 * amount. A paid conta is pending since its payment, any other since its competência, or its
 * vencimento when that is lacking.
 */
function contaNoItem(pendencia: string, linhas: readonly Despesa[]): ParteDoItem {
  const { id, descricao, fornecedorNome, status, dataPagamento, dataCompetencia, dataVencimento } = linhas[0]!
  const valorCentavos = somar(linhas, linha => linha.valorCentavos)
  return {
    // A mesma conta pode ter várias pendências, e cada uma se resolve por si.
    id: `${pendencia}/${idDaContaDaLinha(id)}`,
    texto: `${descricao || fornecedorNome || 'Conta sem descrição'} (${formatarCentavos(valorCentavos)})`,
    valorCentavos,
    desde: (status === 'Pago' && dataPagamento) || dataCompetencia || dataVencimento || undefined,
  }
}

function dasContas(dados: DadosDoCheckup): Item[] {
  // The rateios are opened first, so each part is judged by its own categoria and posto. The
  // pendências are worked out once per line and then read for each of the codes below.
  const revistas = abrirRateios(dados.despesas ?? []).despesas.map(linha => ({
    linha,
    pendencias: pendenciasDaDespesa(linha, dados),
  }))
  return Object.entries(DAS_CONTAS).flatMap(([chave, [falta, acao, gravidade, quais]]) => {
    // A comparison with some is used because chave is a plain string here, which includes would
    // not accept on a list of the narrower type.
    const linhas = revistas.flatMap(({ linha, pendencias }) => (pendencias.some(uma => uma === chave) ? linha : []))
    // Lines go back to the conta they came from, so it is counted once: with two parts of 50_00
    // both sem categoria, quantos is 1 and the value 100_00.
    const partes = [...agruparPor(linhas, ({ id }) => idDaContaDaLinha(id)).values()].map(delas =>
      contaNoItem(chave, delas),
    )
    const quantos = partes.length
    const valorCentavos = somar(linhas, linha => linha.valorCentavos)
    const contas = quais ? pluralizar(quantos, 'conta paga', 'contas pagas') : pluralizar(quantos, 'conta', 'contas')
    const texto = `${contas} ${falta} (${formatarCentavos(valorCentavos)})`
    const item = { chave, texto, acao, gravidade, destino: `despesas?pend=${chave}`, quantos, valorCentavos, partes }
    // An empty array vanishes in flatMap, so a pendência nobody has leaves no item and takes no
    // points.
    return quantos ? item : []
  })
}

/**
 * The day after the vencimento is the first pending one: due on 2025-06-02, it is pending since
 * 2025-06-03. Call it just for faturas that passed faturaVencida, because the date is taken as
 * present. The amount is the open balance on hoje, not the full value.
 */
function faturaVencidaNoItem(fatura: Fatura, hoje: Dia): ParteDoItem {
  const { id, numero, dataVencimento } = fatura
  const valorCentavos = saldoEmAbertoDaFatura(fatura, hoje)
  return {
    id,
    texto: `Fatura ${numero || 'sem número'}, vencida em ${diaBr(dataVencimento)}, com ${formatarCentavos(valorCentavos)} a receber`,
    valorCentavos,
    desde: somarDias(dataVencimento!, 1),
  }
}

/**
 * Agrees with the cut in doFaturamento: a prevista of 2025-03 is pending since 2025-05-01, the
 * first day on which the previous month, 2025-04, is later than its competência. Change one and
 * the other must follow.
 */
function previstaNoItem(fatura: Fatura): ParteDoItem {
  const competencia = competenciaDaFatura(fatura)
  const valorCentavos = brutoDaFatura(fatura)
  return {
    id: fatura.id,
    texto: `${fatura.descricao || 'Fatura prevista'}, de ${mesBr(competencia)} (${formatarCentavos(valorCentavos)})`,
    valorCentavos,
    desde: somarMeses(`${competencia}-01`, 2),
  }
}

/** De uma fatura pode haver o do INSS e os dos outros tributos. */
const creditoNoItem = ({ faturaId, tipo, valorCentavos, explicacao }: CreditoDeRetencao): ParteDoItem => ({
  id: `creditos/${faturaId}/${tipo ?? 'inss'}`,
  texto: `${formatarCentavos(valorCentavos)}: ${explicacao}`,
  valorCentavos,
})

function doFaturamento({ faturas = [], creditos = [], hoje }: DadosDoCheckup): Item[] {
  const vencidas = faturas.filter(fatura => faturaVencida(fatura, hoje))
  // O mês passado ainda está na hora de faturar.
  const mesPassado = mesAnterior(hoje.slice(0, 7))
  // Months are compared as YYYY-MM text, which sorts like dates. On 2025-06-15 mesPassado is
  // 2025-05, so a prevista of 2025-05 is still left alone and one of 2025-04 is reported.
  const esquecidas = faturas.filter(fatura => faturaPrevista(fatura) && competenciaDaFatura(fatura) < mesPassado)
  const prescrevendo = creditos.filter(creditoVencendo)
  const vencido = somar(vencidas, fatura => saldoEmAbertoDaFatura(fatura, hoje))
  const esquecido = somar(esquecidas, brutoDaFatura)
  const aPrescrever = somar(prescrevendo, um => um.valorCentavos)
  // An empty list makes its entry the number 0 instead of an item, and the filter at the end drops
  // those zeros.
  const itens: (Item | 0)[] = [
    vencidas.length && {
      chave: 'faturas-vencidas',
      destino: 'faturas?f=vencidas',
      gravidade: 'medio',
      quantos: vencidas.length,
      valorCentavos: vencido,
      texto: `${pluralizar(vencidas.length, 'fatura vencida', 'faturas vencidas')}, com ${formatarCentavos(vencido)} a receber`,
      acao: 'Cobre, ou dê a baixa no que já entrou.',
      partes: vencidas.map(fatura => faturaVencidaNoItem(fatura, hoje)),
    },
    esquecidas.length && {
      chave: 'faturas-previstas',
      destino: 'faturas?f=previstas',
      gravidade: 'alto',
      quantos: esquecidas.length,
      valorCentavos: esquecido,
      texto: `${pluralizar(esquecidas.length, 'fatura prevista', 'faturas previstas')} de meses antigos (${formatarCentavos(esquecido)})`,
      acao: 'Emita ou cancele: prevista não é receita.',
      partes: esquecidas.map(previstaNoItem),
    },
    prescrevendo.length && {
      chave: 'creditos',
      destino: 'creditos-retencao',
      gravidade: 'alto',
      quantos: prescrevendo.length,
      valorCentavos: aPrescrever,
      texto: `${formatarCentavos(aPrescrever)} retidos pelos clientes prescrevem em até ${MESES_DE_AVISO} meses`,
      acao: 'Compense antes de perder o crédito.',
      partes: prescrevendo.map(creditoNoItem),
    },
  ]
  return itens.filter(item => item !== 0)
}

/**
 * Each open session is an item of its own and costs its own points, with nivel serving directly as
 * the gravidade. The id is encoded because it goes into a query string.
 */
const dosExtratos = ({ extratos = [] }: DadosDoCheckup): Item[] =>
  extratos.map(({ id, texto, nivel }) => ({
    chave: `extrato:${id}`,
    texto,
    acao: 'Termine a conciliação.',
    gravidade: nivel,
    destino: `conciliacao?sessao=${encodeURIComponent(id)}`,
  }))

/**
 * Lotes and conflitos are not summed: two stopped lotes are two items and cost 30 points. The
 * chave carries the id of the record, so items of the same kind stay distinct.
 */
const daFolha = ({ lotesDaFolha = [], conflitos = [], hoje }: DadosDoCheckup): Item[] => [
  ...lotesDaFolha
    .filter(lote => pedidoDaFolhaParado(lote, hoje))
    .map(
      ({ id, competencia, totalCentavos, preparadoEm }): Item => ({
        chave: `folha:${id}`,
        destino: `prefolha?mes=${competencia}`,
        gravidade: 'alto',
        valorCentavos: totalCentavos,
        texto: `A folha de ${mesBr(competencia)} (${formatarCentavos(totalCentavos)}) espera desde ${diaBr(preparadoEm)}`,
        acao: 'O DP já preparou: falta lançar no Contas a Pagar.',
      }),
    ),
  ...conflitos.map(
    ({ tipo, competencia, pedidoId, texto }): Item => ({
      chave: `${tipo}:${pedidoId}`,
      texto,
      destino: `prefolha?mes=${competencia}`,
      gravidade: 'alto',
    }),
  ),
]

function dosBeneficios({ pedidosDeBeneficio = [], comprasEmDobro = [], despesas = [] }: DadosDoCheckup): Item[] {
  // Lets a pedido that has no contaAPagar recorded still be matched, through the despesa id
  // derived from the pedido's own id.
  const contas = new Set(despesas.map(({ id }) => id))
  // A locked conta is reported whatever the rest says. When there is a contaAPagar, its assinatura
  // must equal the one computed from the pedido as it is now, so a pedido changed afterwards shows
  // up. Without one, the despesa itself must be in the list. The last two cases matter just for
  // pedidos that pedidoPaga accepts.
  const desencontrados = pedidosDeBeneficio.filter(pedido => {
    if (contaTravada(pedido)) return true
    if (pedido.contaAPagar) return pedido.contaAPagar.assinatura !== assinaturaDoPedido(pedido) && pedidoPaga(pedido)
    return pedidoPaga(pedido) && !contas.has(idDaContaDoPedido(pedido.id))
  })
  // The const assertion keeps 'alto' as a literal, which gravidade requires once this is spread
  // into the items.
  const comum = { destino: TELA_DOS_BENEFICIOS, gravidade: 'alto' } as const
  const semConta = {
    ...comum,
    chave: 'pedidos-sem-conta',
    acao: 'Abra o pedido e acerte a conta dele.',
    quantos: desencontrados.length,
    texto: `${pluralizar(desencontrados.length, 'pedido', 'pedidos')} de benefício com a conta a pagar faltando ou desatualizada`,
    partes: desencontrados.map(({ id, beneficio, operadoraNome, competencia, empresaNome }) => ({
      id: `pedidos-sem-conta/${id}`,
      texto: `${ROTULOS_DOS_BENEFICIOS[beneficio]} ${operadoraNome} de ${mesBr(competencia)}, ${empresaNome}: a conta a pagar falta ou está desatualizada`,
    })),
  }
  // semConta is built even with nothing in it, so the count decides here whether it enters. Each
  // compra em dobro is a separate item, keyed by the pedidos involved.
  return [
    ...(desencontrados.length ? [semConta] : []),
    ...comprasEmDobro.map(({ pedidos, texto }) => ({ ...comum, chave: `dobro:${pedidos.join()}`, texto })),
  ]
}

/**
 * The sort is stable, so items of equal gravidade keep the order of the five sections. The nota
 * stops at zero: seven alto items would take 105 points. With no items it is 100. The return type
 * widens the card's items so callers can also read gravidade, quantos and partes.
 */
export function montarCheckupFinanceiro(dados: DadosDoCheckup): Omit<ResultadoDoCheckup, 'itens'> & { itens: Item[] } {
  const itens = [dasContas, doFaturamento, dosExtratos, daFolha, dosBeneficios]
    .flatMap(conferir => conferir(dados))
    .sort((a, b) => PONTOS_PERDIDOS[b.gravidade] - PONTOS_PERDIDOS[a.gravidade])
  return {
    itens,
    nota: Math.max(
      0,
      itens.reduce((nota, { gravidade }) => nota - PONTOS_PERDIDOS[gravidade], 100),
    ),
  }
}
