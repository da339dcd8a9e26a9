/*
 * Takes a purchase request to a draft order. The company's people are turned into purchases, and
 * these into proposals; propostaDeHoje then picks the one belonging to an existing order and
 * discounts what the month's other orders already cover. montarPedidoBeneficio builds a new draft
 * from a proposal, leaving the calculated figures empty until the lines are frozen.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Mes, Periodo } from '@/data/calendario/dias'
import { ajustarAoDireitoDoMes, direitoPelasLinhasDoMes } from './ajusteAoDireito'
import type { BaseDoPedido } from './baseDoPedido'
import { comprasDoMes } from './compraDaPessoa'
import { rotuloDoAvulso } from './pedidoAvulso'
import { prazosDoPedido } from './prazos'
import { proporPedidos } from './proposta'
import type {
  Autoria,
  AvulsoDoPedido,
  CabecalhoDoPedido,
  CompraDaPessoaNoMes,
  PedidoBeneficio,
  PropostaDoPedido,
} from './tipos'

/**
 * A null `periodo` means the whole month. `compraDoPedido` fills `ids` only for orders made from a
 * selection, so the others pick up whoever is in the company when proposed again.
 */
export type CompraPedida = Pick<CabecalhoDoPedido, 'competencia' | 'beneficio' | 'empresaId' | 'operadora'> & {
  ids?: readonly string[] | null
  periodo?: Periodo | null
}

type Comprar = (periodo: Periodo | null) => CompraDaPessoaNoMes[]

/** As propostas de uma empresa (no transporte sem `operadora`, uma por cartão) e o direito do mês inteiro de cada um. */
export function proporDasCompras(base: BaseDoPedido, pedida: CompraPedida, comprar: Comprar) {
  // `comprar` is called once for the whole month and, when there is a period, a second time for
  // it, so it must give consistent results for both.
  const { competencia, beneficio, empresaId, operadora, periodo } = pedida
  const { config } = base.noMes(competencia)
  const contexto = { ...base, config, competencia, beneficio, fornecedoraPorEmpresa: { [empresaId]: operadora } }
  const propor = (dias: Periodo | null) =>
    proporPedidos(comprar(dias), contexto).filter(proposta => !operadora || proposta.operadora === operadora)
  // Calculated even when only a period is being bought, because the entitlement is measured on the
  // full month. For an order covering days 10 to 20, `propostas` holds those days while
  // `direitoDe` still comes from the whole month.
  const doMes = propor(null)
  return {
    propostas: periodo ? propor({ de: periodo.de, ate: periodo.ate }) : doMes,
    direitoDe: direitoPelasLinhasDoMes(doMes),
  }
}

export type CompraProposta = ReturnType<typeof proporDasCompras>

/** Com quem nela estava no mês: o complementar de dezembro de quem se transferiu em janeiro é da empresa de antes. */
export const daEmpresa = (base: BaseDoPedido, empresaId: string, competencia: Mes): BaseDoPedido => ({
  ...base,
  funcionarios: base.funcionarios.filter(func => (empresaNoMes(func, competencia) ?? '') === empresaId),
})

/**
 * Buys for those who belonged to the company in that month, but hands the unfiltered `base` to
 * `proporDasCompras` as context.
 */
export function proporCompra(base: BaseDoPedido, pedida: CompraPedida): CompraProposta {
  const { competencia, beneficio, empresaId, ids } = pedida
  const dela = daEmpresa(base, empresaId, competencia)
  return proporDasCompras(base, pedida, periodo => comprasDoMes(dela, competencia, beneficio, { periodo, ids }))
}

/** O que o pedido compra, como ele foi montado. */
export const compraDoPedido = (pedido: CabecalhoDoPedido): CompraPedida => ({
  ...pedido,
  ids: pedido.recorte === 'selecao' ? pedido.pessoasIds : null,
  periodo: pedido.avulso,
})

/** O que o pedido compraria se fosse congelado agora, do que `compraDoPedido` propõe hoje. */
export function propostaDeHoje(
  pedido: CabecalhoDoPedido,
  pedidosDoMes: readonly PedidoBeneficio[],
  { propostas, direitoDe }: CompraProposta,
): PropostaDoPedido {
  const { id, chave, competencia, empresaId, empresaNome, beneficio, operadora, operadoraNome } = pedido
  // If today's data no longer yields a proposal with this key, the order becomes an empty one
  // under its own identity, with no lines and a zero total, instead of failing.
  const inteira = propostas.find(proposta => proposta.chave === chave) ?? {
    chave,
    competencia,
    empresaId,
    empresaNome,
    beneficio,
    operadora,
    operadoraNome,
    linhas: [],
    foraDoPedido: [],
    totalCentavos: 0,
    multaPorAtraso: null,
  }
  // `pedidoId` tells the adjustment which of the month's orders is the one being proposed.
  const { proposta, jaComprados } = ajustarAoDireitoDoMes(inteira, pedidosDoMes, { pedidoId: id, direitoDe })
  // People already covered by other orders are not silently dropped: they join those left out,
  // with zero value and the explanation as the reason.
  const comprados = jaComprados.map(({ funcionarioId, nome, texto }) => ({
    funcionarioId,
    nome,
    valorCentavos: 0,
    motivo: texto,
  }))
  return { ...proposta, foraDoPedido: [...proposta.foraDoPedido, ...comprados] }
}

/** Os cancelados também contam: um id nunca volta a ser usado. */
export const proximaSequencia = (chave: string, pedidos: readonly CabecalhoDoPedido[]): number =>
  Math.max(0, ...pedidos.filter(pedido => pedido.chave === chave).map(({ sequencia }) => sequencia)) + 1

interface Montagem extends Pick<CabecalhoDoPedido, 'sequencia' | 'recorte'> {
  forma: CabecalhoDoPedido['formaPagamento']
  config: ParametrosDoDp
  avulso?: AvulsoDoPedido | null
}

/**
 * The id joins key and sequence, so `sequencia` must be unused for that key; `proximaSequencia`
 * gives one above the highest, for example 4 after 1 and 3.
 */
export function montarPedidoBeneficio(
  proposta: PropostaDoPedido,
  { sequencia, recorte, forma, config, avulso }: Montagem,
  autoria: Autoria,
): PedidoBeneficio {
  const { chave, competencia, empresaId, empresaNome, beneficio, operadora, operadoraNome, linhas } = proposta
  // Shared by the totals and the first trail entry, so both show the same starting figures.
  const depois = { pessoas: linhas.length, totalCentavos: proposta.totalCentavos }
  const creditos = linhas.map(({ credito }) => credito)
  const motivo = avulso ? rotuloDoAvulso(avulso) : null
  // `linhasVersao` zero marks an order that was never frozen, and the reader of lines returns null
  // for it. The fine and the purchase mode also start as null and are filled in at freezing.
  return {
    id: `${chave}_${sequencia}`,
    chave,
    sequencia,
    competencia,
    empresaId,
    empresaNome,
    beneficio,
    operadora,
    operadoraNome,
    recorte,
    estado: 'rascunho',
    emAprovacao: false,
    pessoasIds: linhas.map(({ funcionarioId }) => funcionarioId),
    formaPagamento: forma,
    preparadores: [autoria.porUid],
    totais: { estado: 'rascunho', ...depois, descontoCentavos: 0, taxaCentavos: 0, taxaPct: null, ajustes: 0 },
    datas: prazosDoPedido({ competencia, beneficio, operadora, forma, creditos, config, naoAntesDe: avulso?.de }),
    calculados: {},
    integral: {},
    acertos: [],
    cientes: [],
    ajustes: 0,
    linhasVersao: 0,
    arquivos: [],
    multaPorAtraso: null,
    congeladoEm: null,
    modoDeCompra: null,
    envio: null,
    creditadoEm: null,
    aprovadoPorUid: null,
    aprovadoPorNome: null,
    aprovadoEm: null,
    trilha: [{ acao: 'criar', de: null, para: 'rascunho', antes: null, depois, motivo, ...autoria }],
    ...(avulso && { avulso }),
  }
}
