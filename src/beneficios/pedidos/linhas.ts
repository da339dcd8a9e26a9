/*
 * Freezes the lines of a proposed order, derives the header figures from them and applies manual
 * adjustments. congelarLinhas stores the lines with the fares they use and passes them to
 * recalcularCabecalho, which rebuilds the people, maps, totals and deadlines from the same lines,
 * so header and lines agree. ajustarLinha returns a changed copy of one line and leaves the header
 * alone, so its figures have to be recalculated from the new lines afterwards.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { inteiro, inteiroPositivo } from '@/data/texto/numeros'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { diaDaCompetencia } from '../transporte/cartoes'
import { taxaDaOperadora } from '../transporte/taxaDaOperadora'
import { registrosDe } from '../transporte/valeTransporte'
import { mapaDoDireito } from './direito'
import { MINIMO_DO_MOTIVO, motivoEscrito } from './estados'
import { prazosDoPedido } from './prazos'
import type {
  Autoria,
  CabecalhoDoPedido,
  LinhaDoPedido,
  LinhasDoPedido,
  PropostaDoPedido,
  TotaisDoPedido,
} from './tipos'
import { acertosDoPedido, valorNoCartao } from './valorDaLinha'

type Compra = Pick<CabecalhoDoPedido, 'beneficio' | 'operadora' | 'competencia' | 'modoDeCompra'> & {
  config: ParametrosDoDp
}

type Comprado = Pick<PropostaDoPedido, 'beneficio' | 'operadora' | 'competencia' | 'empresaId'>

/** Com o modo em que a empresa compra hoje desta operadora, de que depende a taxa. */
export function compraDeHoje(pedido: Comprado, config: ParametrosDoDp): Compra {
  const { beneficio, operadora, competencia, empresaId } = pedido
  // Purchase modes are looked up for transport alone; for other benefits, or an operator with no
  // mode set, the result is null.
  const modos = beneficio === 'VT' ? config.operadorasPorEmpresa?.[empresaId]?.compraPorSistema : null
  return { beneficio, operadora, competencia, config, modoDeCompra: modos?.[operadora] || null }
}

interface Congelamento {
  versao: number
  forma: CabecalhoDoPedido['formaPagamento']
  config: ParametrosDoDp
  naoAntesDe?: Dia | null
}

/**
 * Sums what goes on the card, as given by `valorNoCartao`. `pessoas` counts the lines with a
 * charge above zero, so it can be lower than the number of lines.
 */
export function totaisDasLinhas(linhas: readonly LinhaDoPedido[], compra: Compra): TotaisDoPedido {
  const { beneficio, operadora, competencia, modoDeCompra, config } = compra
  const cargas = linhas.map(valorNoCartao)
  const totalCentavos = cargas.reduce((a, b) => a + b, 0)
  const modos = { [operadora]: modoDeCompra }
  // The fee is worked out on the order's total and on the day taken from its month, not on today's
  // date. Other benefits have none, which gives zero centavos and a null percentage.
  const taxa =
    beneficio === 'VT'
      ? taxaDaOperadora(operadora, totalCentavos, diaDaCompetencia(competencia), modos, config.taxasDasOperadorasVT)
          .taxa
      : null
  return {
    estado: 'conferencia',
    pessoas: cargas.filter(carga => carga > 0).length,
    totalCentavos,
    descontoCentavos: linhas.reduce((soma, linha) => soma + inteiroPositivo(linha.descontoCentavos), 0),
    taxaCentavos: taxa?.centavos ?? 0,
    taxaPct: taxa?.pct ?? null,
    ajustes: linhas.filter(({ ajuste }) => ajuste).length,
  }
}

/** No transporte, o mês da pessoa em todos os cartões: o pedido de um deles só cobre a sua parte. */
const mesInteiro = ({ vtPessoa, direito, dias, carregarCentavos }: LinhaDoPedido): number =>
  inteiro(vtPessoa ? vtPessoa.valorDiaCentavos * (direito?.dias ?? dias) : (direito?.centavos ?? carregarCentavos))

/**
 * Needs the complete set of lines, not just the changed ones: people, maps and totals are built
 * from scratch, and anyone missing from `linhas` would drop out of the header.
 */
export function recalcularCabecalho(linhas: readonly LinhaDoPedido[], pedido: Compra & Congelamento) {
  const porPessoa = (valor: (linha: LinhaDoPedido) => number) =>
    Object.fromEntries(linhas.map(linha => [linha.funcionarioId, valor(linha)]))
  const totais = totaisDasLinhas(linhas, pedido)
  // When there is no map, both `direito` and `liberadosDireito` are left out of the result instead
  // of being set to null, so spreading it over a header keeps the values already there.
  const direito = mapaDoDireito(linhas, pedido.beneficio)
  return {
    pessoasIds: linhas.map(({ funcionarioId }) => funcionarioId),
    calculados: porPessoa(({ carregarCentavos }) => inteiro(carregarCentavos)),
    integral: porPessoa(mesInteiro),
    ...(direito && { direito, liberadosDireito: Object.keys(direito).filter(id => direito[id]!.liberado) }),
    acertos: acertosDoPedido(linhas),
    totais,
    datas: prazosDoPedido({ ...pedido, creditos: linhas.map(({ credito }) => credito) }),
    modoDeCompra: pedido.modoDeCompra,
    ajustes: totais.ajustes,
    linhasVersao: pedido.versao,
  }
}

/** As tarifas vão junto: o arquivo de amanhã tem de dar o valor aprovado hoje. */
export function congelarLinhas(proposta: PropostaDoPedido, como: Congelamento & { pedidoId: string }) {
  const { beneficio, multaPorAtraso } = proposta
  const { pedidoId, versao, config } = como
  const vt = beneficio === 'VT'
  // Ids of the fares cited in the people's route legs. Only these are copied into the frozen
  // table, each without its `anteriores`.
  const usadas = new Set(
    proposta.linhas.flatMap(({ ficha }) => registrosDe(ficha.valeTransporte?.trechos).map(({ tarifaId }) => tarifaId)),
  )
  const linhas: LinhasDoPedido = {
    pedidoId,
    versao,
    linhas: [...proposta.linhas],
    foraDoPedido: [...proposta.foraDoPedido],
    tabela: vt
      ? registrosDe(config.tarifasVT).flatMap(({ anteriores: _, ...tarifa }) => (usadas.has(tarifa.id) ? tarifa : []))
      : [],
    integracoes: vt ? registrosDe(config.integracoesVT) : [],
  }
  // The purchase mode is taken from the configuration at this moment and saved in the header, so
  // later calculations can use the mode that was in force at freezing.
  const cabecalho = recalcularCabecalho(linhas.linhas, { ...como, ...compraDeHoje(proposta, config) })
  // `recalcularCabecalho` does not return the late fine, so it is added here from the proposal.
  return { linhas, cabecalho: { ...cabecalho, multaPorAtraso } }
}

export interface PedidoDeAjuste {
  paraCentavos?: number | null
  paraDias?: number | null
  justificativa: string
}

const MAXIMO_DE_DIAS_DO_AJUSTE = 62
const VALOR_INVALIDO = 'O valor ajustado precisa ser um valor em reais, zero ou mais.'

/**
 * Refuses null, text, NaN and fractions as well as negatives, with no conversion: "10" is not
 * accepted as 10.
 */
const naoNegativo = (valor: unknown): valor is number => Number.isSafeInteger(valor) && Number(valor) >= 0

/**
 * Gives each field a message, or false when it is valid. Transport checks `paraDias` and ignores
 * `paraCentavos`; the other benefits do the opposite.
 */
export function errosDoAjuste(
  { beneficio }: Pick<CabecalhoDoPedido, 'beneficio'>,
  { justificativa, paraDias, paraCentavos }: PedidoDeAjuste,
) {
  const vt = beneficio === 'VT'
  return {
    justificativa:
      !motivoEscrito(justificativa) &&
      `Escreva a justificativa do ajuste (pelo menos ${MINIMO_DO_MOTIVO} letras): ela vai para a aprovação e para a trilha.`,
    para: vt
      ? !(naoNegativo(paraDias) && paraDias <= MAXIMO_DE_DIAS_DO_AJUSTE) &&
        `No vale-transporte o ajuste é em DIAS (um número inteiro de 0 a ${MAXIMO_DE_DIAS_DO_AJUSTE}) — a operadora carrega passagens, não um valor solto.`
      : !naoNegativo(paraCentavos) && VALOR_INVALIDO,
  }
}

/**
 * The calculated `carregarCentavos` is never overwritten; the new value lives in `ajuste`, beside
 * the old one, the justification and the author. A new adjustment replaces the previous one and is
 * again measured from the calculated value.
 */
export function ajustarLinha(
  linha: LinhaDoPedido,
  { beneficio }: Pick<CabecalhoDoPedido, 'beneficio'>,
  { porUid, porNome, em, ...pedido }: PedidoDeAjuste & Autoria,
): { ok: true; linha: LinhaDoPedido } | { ok: false; motivo: string } {
  const recusa = (motivo: string) => ({ ok: false, motivo }) as const
  const erro = primeiroErro(errosDoAjuste({ beneficio }, pedido))
  if (erro) return recusa(erro)
  // Outside transport both are null, so the comparison of days further down always matches and the
  // centavos alone decide.
  const [deDias, paraDias] = beneficio === 'VT' ? [linha.dias, inteiro(pedido.paraDias)] : [null, null]
  // In transport the value follows from the days: 1,000 centavos a day for 20 days gives 20,000.
  const paraCentavos = paraDias === null ? pedido.paraCentavos : inteiro(linha.valorDiaCentavos * paraDias)
  // Checked again because the product depends on the line's daily value, which `errosDoAjuste`
  // does not see.
  if (!naoNegativo(paraCentavos)) return recusa(VALOR_INVALIDO)
  const deCentavos = linha.carregarCentavos
  // Going back to the calculated value removes the adjustment. Days count too: with a daily value
  // of zero, going from 22 to 10 days leaves the centavos equal but is still recorded.
  const ajuste =
    paraCentavos === deCentavos && paraDias === deDias
      ? null
      : { deCentavos, paraCentavos, deDias, paraDias, justificativa: pedido.justificativa.trim(), porUid, porNome, em }
  return { ok: true, linha: { ...linha, ajuste } }
}

export const checarValoresDasLinhas = (linhas: readonly LinhaDoPedido[]): string[] =>
  linhas.flatMap(({ nome, carregarCentavos, ajuste }) => {
    // The calculated value may have a fraction of a centavo here, while an adjusted one must be a
    // whole number. A line with a bad calculated value reports that alone.
    if (!Number.isFinite(carregarCentavos) || carregarCentavos < 0)
      return `${nome}: valor calculado ilegível ou negativo (${carregarCentavos}) — refaça a conferência.`
    return ajuste && !naoNegativo(ajuste.paraCentavos)
      ? `${nome}: ajuste manual ilegível, negativo ou com fração de centavo (${ajuste.paraCentavos}) — refaça o ajuste.`
      : []
  })
