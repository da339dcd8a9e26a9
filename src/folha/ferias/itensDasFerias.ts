/*
 * Turns one month's holiday receipt into the items declared for that month. `itensDasFeriasNoMes`
 * decides whether the month pays or only enjoys the holidays, `partesDoReciboDeFerias` checks and
 * splits the amounts, and one of two builders lists the items. The paying month declares the whole
 * receipt, with later days as an advance; later months declare their days and discount that
 * advance. Problems are pushed into the caller's `pendencias` array, and a null result means there
 * is nothing to declare or the amounts cannot be used.
 */
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { prazoLegalDePagamentoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { ReciboDeFeriasDoMes } from '../calculo/tipos'
import { VERBAS_DA_FOLHA, type VerbaDaFolha, verbaDoDescontoRecorrente } from '../verbas'
import { tercoDe } from './recibo'

/**
 * Amounts are positive in centavos whatever the side; the sign comes from the `lado` of the verba
 * when items are summed.
 */
export interface ItemDeRemuneracao {
  verba: VerbaDaFolha
  vrRubrCentavos: number
  qtdRubr: number | null
  descricao?: string
}

export interface DemonstrativoDeFerias {
  /** O mesmo em todos os meses das mesmas férias. */
  ideDmDev: string
  tipo: 'ferias'
  itens: ItemDeRemuneracao[]
  liquidoCentavos: number
  recibo: { feriasId: string; papel: 'pagamento' | 'gozo' }
}

const MAXIMO_DA_DESCRICAO = 120
const MAXIMO_DO_IDENTIFICADOR = 30

/**
 * These must be present and readable. The ones in `DO_MES` are required only when the month's
 * share is used, and the ones in `OPCIONAIS` count as zero when absent.
 */
const DO_RECIBO = ['diasGozados', 'feriasCentavos', 'tercoCentavos', 'inssCentavos'] as const
const DO_MES = ['diasNoMes', 'baseInssNoMesCentavos', 'inssNoMesCentavos'] as const
const OPCIONAIS = ['abonoCentavos', 'dobraCentavos', 'adiantamento13Centavos', 'irrfCentavos'] as const

/**
 * The negative slice keeps the last 27 characters, which with the prefix makes at most 30. A short
 * id stays whole: `f1` gives `FERf1`.
 */
export const ideDmDevDasFerias = (feriasId: string): string => `FER${feriasId.slice(3 - MAXIMO_DO_IDENTIFICADOR)}`

/**
 * Refuses NaN, infinities, negatives and numbers stored as text, since any of them would spread
 * through the sums.
 */
const legivel = (valor: unknown): boolean => typeof valor === 'number' && Number.isFinite(valor) && valor >= 0

const inicioDe = ({ inicio }: ReciboDeFeriasDoMes): string => (ehDiaIso(inicio) ? diaBr(inicio) : inicio || '?')

/**
 * The returned function records the problem and gives back null, so a caller can note it and leave
 * in one `return`. Without a third argument the problem blocks.
 */
const anotadorDe =
  (funcionarioId: string, pendencias: PendenciaDoEvento[]) =>
  (chave: string, oQueFalta: string, gravidade: PendenciaDoEvento['gravidade'] = 'impede'): null => {
    pendencias.push({ chave, oQueFalta, gravidade, funcionarioId, onde: { tela: 'funcionarios', campo: 'ferias' } })
    return null
  }

type Anotar = ReturnType<typeof anotadorDe>

/**
 * Gives the names of the fields that stop the split, without repeats, for the message.
 */
function camposIlegiveis(recibo: ReciboDeFeriasDoMes, comOMes: boolean): Set<string> {
  return new Set([
    ...[...DO_RECIBO, ...(comOMes ? DO_MES : [])].filter(campo => !legivel(recibo[campo])),
    ...OPCIONAIS.filter(campo => !legivel(recibo[campo] ?? 0)),
    ...(legivel(recibo.pago ? recibo.liquidoCentavos : (recibo.liquidoCentavos ?? 0)) ? [] : ['liquidoCentavos']),
    ...(recibo.descontos?.some(({ valorCentavos }) => !legivel(valorCentavos)) ? ['descontos'] : []),
    ...(recibo.diasGozados === 0 ? ['diasGozados'] : []),
    ...(recibo.tercoCentavos < tercoDe(recibo.abonoCentavos ?? 0) ? ['tercoCentavos'] : []),
  ])
}

/** O recibo nas partes que o eSocial pede: o terço do abono vai com o abono, e o do gozo, com os dias. */
function partesDoReciboDeFerias(
  recibo: ReciboDeFeriasDoMes,
  comOMes: boolean,
  funcionarioId: string,
  pendencias: PendenciaDoEvento[],
) {
  const ilegiveis = camposIlegiveis(recibo, comOMes)
  if (ilegiveis.size)
    return anotadorDe(funcionarioId, pendencias)(
      'folha.ferias_ilegivel',
      `O recibo de férias de ${inicioDe(recibo)} tem valores ilegíveis (${[...ilegiveis].join(', ')}) — confira na aba Férias.`,
    )
  // When the receipt is declared before the holidays begin, no day belongs to the month: the
  // shares are zero and the whole base becomes an advance.
  const [dias, baseAqui, inssAqui] = DO_MES.map(campo => (comOMes ? recibo[campo] : 0)) as [number, number, number]
  const abono = recibo.abonoCentavos ?? 0
  // The third of the sold days is taken out by the same rounding that puts it back in
  // `abonoComTerco`, so no centavo is lost between them.
  const tercoDoGozo = recibo.tercoCentavos - tercoDe(abono)
  // The month's third is proportional to its days, and the cap keeps `feriasAqui` from going below
  // zero. For 10 of 20 days, 66_667 gives 33_334.
  const tercoAqui = Math.min(baseAqui, Math.round((tercoDoGozo * dias) / recibo.diasGozados))
  return {
    dias,
    baseAqui,
    inssAqui,
    tercoAqui,
    gozados: recibo.diasGozados,
    feriasAqui: baseAqui - tercoAqui,
    baseTotal: recibo.feriasCentavos + tercoDoGozo,
    inssTotal: recibo.inssCentavos,
    abonoComTerco: abono + tercoDe(abono),
    dobra: recibo.dobraCentavos ?? 0,
    adiantamento13: recibo.adiantamento13Centavos ?? 0,
    irrf: recibo.irrfCentavos ?? 0,
    liquido: recibo.liquidoCentavos ?? 0,
    descontos: (recibo.descontos ?? []).filter(({ valorCentavos }) => valorCentavos > 0),
  }
}

type Partes = NonNullable<ReturnType<typeof partesDoReciboDeFerias>>

/**
 * Returns a list so that callers can spread it: a zero amount simply adds nothing. A quantity of
 * zero becomes null.
 */
const item = (verba: VerbaDaFolha, vrRubrCentavos: number, dias = 0): ItemDeRemuneracao[] =>
  vrRubrCentavos > 0 ? [{ verba, vrRubrCentavos, qtdRubr: dias > 0 ? dias : null }] : []

const itensDosDiasDoMes = ({ feriasAqui, tercoAqui, inssAqui, dias }: Partes): ItemDeRemuneracao[] => [
  ...item('ferias', feriasAqui, dias),
  ...item('tercoFerias', tercoAqui),
  ...item('inssFerias', inssAqui),
]

const liquidoDe = (itens: readonly ItemDeRemuneracao[]): number =>
  itens.reduce(
    (soma, { verba, vrRubrCentavos }) => soma + vrRubrCentavos * (VERBAS_DA_FOLHA[verba].lado === 'provento' ? 1 : -1),
    0,
  )

const naoPago = ({ estimativa, pago }: ReciboDeFeriasDoMes): boolean => estimativa || !pago

/** O que se registra nas férias não muda a folha que já tinha fechado. */
const porqueEstima = ({ mudouDepoisDeFechar }: ReciboDeFeriasDoMes, registre: string): string =>
  mudouDepoisDeFechar
    ? 'pagaram-se ou cancelaram-se depois de fechada a folha, que ainda tem a ESTIMATIVA delas — na Pré-folha, reabra só esta pessoa e feche-a de novo antes de mandar.'
    : `ainda são ESTIMATIVA (recibo não pago) — ${registre} o pagamento na aba Férias antes de mandar.`

function conferirPagamento(recibo: ReciboDeFeriasDoMes, soma: number, anotar: Anotar): void {
  const asFerias = `As férias de ${inicioDe(recibo)}`
  // An unpaid receipt has no paid amount to match, so the sum is compared only for paid ones.
  if (naoPago(recibo))
    anotar(
      'folha.ferias_estimativa',
      `${asFerias} ${porqueEstima(recibo, 'o eSocial declara o que foi pago; registre')}`,
    )
  else if (soma !== recibo.liquidoCentavos)
    anotar(
      'folha.ferias_soma_nao_fecha',
      `${asFerias}: as verbas somam ${soma} centavos e o recibo pagou ${recibo.liquidoCentavos} — a diferença (${soma - recibo.liquidoCentavos}) não pode ir ao eSocial.`,
    )
  // The first filled date wins: the recorded payment, the deadline in the receipt, or the deadline
  // worked out from the start. Empty text counts as missing.
  const dia = recibo.pagoEm || recibo.pagarAte || prazoLegalDePagamentoDasFerias(recibo.inicio)
  if (!recibo.pagoEm)
    anotar(
      'ferias.dia_do_pagamento_presumido',
      `${asFerias}: o dia do pagamento não foi registrado — o S-1210 usa ${diaBr(dia)} (o prazo do art. 145). Se o dinheiro saiu noutro dia, registre na aba Férias.`,
      'atencao',
    )
  // Compares YYYY-MM as text, which sorts in calendar order.
  if (dia.slice(0, 7) > recibo.inicio.slice(0, 7))
    anotar(
      'ferias.pago_depois_do_inicio',
      `${asFerias} foram pagas DEPOIS do início do gozo (${diaBr(dia)}) — o art. 145 manda pagar antes; o pagamento vai no S-1210 do mês em que saiu. Confira com o contador.`,
      'atencao',
    )
}

/** No mês em que se declara vai o recibo inteiro, com os dias dos meses seguintes como adiantamento. */
function itensDoPagamento(recibo: ReciboDeFeriasDoMes, partes: Partes, anotar: Anotar): ItemDeRemuneracao[] | null {
  // What is left for the later months comes by subtraction, so the two parts add up to the receipt
  // exactly, whatever the rounding: 266_667 − 133_334 = 133_333.
  const baseDepois = partes.baseTotal - partes.baseAqui
  const inssDepois = partes.inssTotal - partes.inssAqui
  if (baseDepois < 0 || inssDepois < 0)
    return anotar(
      'folha.ferias_parte_maior_que_recibo',
      `As férias de ${inicioDe(recibo)}: a parte do mês passa do recibo inteiro (base ou INSS) — o recibo gravado está inconsistente; confira na aba Férias.`,
    )
  const itens = [
    ...itensDosDiasDoMes(partes),
    ...item('adiantamentoFerias', baseDepois, partes.gozados - partes.dias),
    ...item('provisaoInssFerias', inssDepois),
    ...item('abonoFerias', partes.abonoComTerco),
    ...item('dobraDeFerias', partes.dobra),
    ...item('adiantamentoDecimo', partes.adiantamento13),
    ...item('irrfFerias', partes.irrf),
    ...partes.descontos.map(desconto => ({
      verba: verbaDoDescontoRecorrente(desconto),
      vrRubrCentavos: desconto.valorCentavos,
      qtdRubr: null,
      descricao: (desconto.descricao || 'Desconto').slice(0, MAXIMO_DA_DESCRICAO),
    })),
  ]
  if (!itens.length) return null
  // Runs on the finished list, because the sum must include the discounts and the advance.
  conferirPagamento(recibo, liquidoDe(itens), anotar)
  return itens
}

/** Nos meses seguintes vão só os dias deles, menos o que já se adiantou: a soma dá zero. */
function itensDoGozo(recibo: ReciboDeFeriasDoMes, partes: Partes, anotar: Anotar): ItemDeRemuneracao[] | null {
  // The month after the last day of rest has nothing of its own to declare.
  if (!partes.dias || !partes.baseAqui) return null
  const asFerias = `As férias de ${inicioDe(recibo)}`
  // This is the net already paid for these days. With 133_333 of base and 10_000 of INSS, the
  // discount is 123_333 and the month closes at zero.
  const adiantado = partes.baseAqui - partes.inssAqui
  if (adiantado < 0)
    return anotar(
      'folha.ferias_parte_maior_que_recibo',
      `${asFerias}: o INSS do mês passa da base do mês — o recibo gravado está inconsistente.`,
    )
  if (naoPago(recibo)) anotar('folha.ferias_estimativa', `${asFerias} ${porqueEstima(recibo, 'registre')}`)
  return [...itensDosDiasDoMes(partes), ...item('descontoAdiantamentoFerias', adiantado)]
}

/** Sai mesmo com pendências, quando os valores se leem: quem envia decide por elas. */
export function itensDasFeriasNoMes(
  recibo: ReciboDeFeriasDoMes | null | undefined,
  competencia: Mes,
  funcionarioId: string,
  pendencias: PendenciaDoEvento[],
): DemonstrativoDeFerias | null {
  if (!recibo) return null
  const anotar = anotadorDe(funcionarioId, pendencias)
  // Comes before the months are cut out and compared as text below, which only works on
  // well-formed dates.
  if (!ehDiaIso(recibo.inicio) || !ehMes(competencia))
    return anotar(
      'folha.ferias_ilegivel',
      `O recibo de férias de ${recibo.inicio || '?'} tem a data de início (ou a competência) ilegível — confira na aba Férias.`,
    )
  const doInicio = recibo.inicio.slice(0, 7)
  // Receipts are declared in the month they start unless `declaradoEm` names another. Earlier
  // months give null, that month is the payment, and later ones are the rest.
  const doRecibo = recibo.declaradoEm ?? doInicio
  if (competencia < doRecibo) return null
  const papel = competencia === doRecibo ? 'pagamento' : 'gozo'
  const partes = partesDoReciboDeFerias(recibo, competencia >= doInicio, funcionarioId, pendencias)
  // `partes` is null when the amounts were unreadable; the problem is already recorded by then, so
  // nothing more is noted.
  const itens = partes && (papel === 'pagamento' ? itensDoPagamento : itensDoGozo)(recibo, partes, anotar)
  if (!itens) return null
  const { feriasId } = recibo
  // The net comes from the items listed, not from the receipt, and is floored at zero.
  return {
    ideDmDev: ideDmDevDasFerias(feriasId),
    tipo: 'ferias',
    itens,
    liquidoCentavos: Math.max(0, liquidoDe(itens)),
    recibo: { feriasId, papel },
  }
}
