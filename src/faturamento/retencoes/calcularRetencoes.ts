/*
 * Calculates the taxes a client withholds from an invoice, following the contract's rule. The day
 * is settled first, then each tax in `TRIBUTOS` goes through its entry in `CONTAS`, which yields
 * items, a notice or a pending matter. These are gathered into one result with totals, and
 * `retencoesDoContrato` reduces it to what may be stored. Only a missing day blocks the result;
 * pending matters travel beside the amounts.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehCredito, TRIBUTOS, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import type { ItemDeRetencao, RetencoesDaFatura } from '../tipos'
import { baseDoInss } from './baseDoInss'
import { DEZ_REAIS, parteDe, retencoesDosItens } from './contas'
import { deducoesDaNota } from './deducoes'
import { percentuaisDoOrgaoFederal, semPisCofins } from './parametrosLegais'
import { type ComRegra, regraDoContrato } from './regra'
import type { RegraDeRetencao } from './tipos'

export type DatasDaNota = Partial<Record<'emissao' | 'vencimento' | 'pagamento', Dia | null>>

export interface ResultadoDasRetencoes
  extends Pick<RetencoesDaFatura, 'brutoCentavos' | 'totalRetidoCentavos' | 'liquidoCentavos' | 'creditoInssCentavos'> {
  retencoes: ItemDeRetencao[]
  avisos: string[]
  pendencias: string[]
  bloqueio: string | null
  diaDoPagamento: Dia | null
}

/**
 * `gravadas` is null both when the contract has no rule and when the calculation is blocked;
 * `bloqueio` tells the two apart.
 */
export interface RetencoesDoContrato extends Pick<ResultadoDasRetencoes, 'avisos' | 'pendencias' | 'bloqueio'> {
  gravadas: RetencoesDaFatura | null
}

export type PccDaLei = { pct: number; soCsll: boolean; fonte: string }

/**
 * Null when the day cannot be read. Otherwise the day alone picks between 1% for CSLL only and
 * 4.65% for the three contributions together.
 */
export function pccDaLeiNoDia(dia: unknown): PccDaLei | null {
  const lido = diaNoFuso(dia)
  if (!lido) return null
  return semPisCofins(lido)
    ? { pct: 1, soCsll: true, fonte: 'Lei 10.833/2003, arts. 30 e 31 (red. LC 214/2025, arts. 509 e 544, III)' }
    : { pct: 4.65, soCsll: false, fonte: 'Lei 10.833/2003, arts. 30 e 31' }
}

export const rotuloDoPcc = (pct: number, soCsll?: boolean): string =>
  `${soCsll ? 'CSLL retida' : 'PIS/COFINS/CSLL'} (${percentualEmTexto(pct)})`

export const MONITORAMENTO_SEM_INSS = {
  texto: 'Monitoramento eletrônico não sofre a retenção de INSS.',
  norma: 'IN RFB 2.110/2022, art. 111, parágrafo único',
}

/**
 * Rounds half up, through the default of `parteDe`: 4.65% of 100_000 gives 4_650. Callers that
 * need another rounding replace `valorCentavos` afterwards.
 */
export const itemSobre = (
  id: ItemDeRetencao['id'],
  rotulo: string,
  base: number,
  pct: number,
  explicacao = '',
): ItemDeRetencao => ({
  id,
  rotulo,
  pct,
  baseCentavos: base,
  valorCentavos: parteDe(base, pct),
  ehCredito: ehCredito(id),
  explicacao,
})

type Nota = { bruto: number; regra: RegraDeRetencao; dia: Dia }
/**
 * An empty object means there is nothing to withhold and nothing to tell.
 */
type Parcela = { itens?: ItemDeRetencao[]; aviso?: string; pendencia?: string }

/**
 * A zero amount gives no notice, since nothing was waived.
 */
const dispensada = (nome: string, valor: number, norma: string): Parcela =>
  valor ? { aviso: `${nome} de ${formatarCentavos(valor)}: valor dispensado, não se retém (${norma}).` } : {}

function inss({ bruto, regra }: Nota): Parcela {
  if (!regra.inssRetido) return {}
  if (regra.familia === 'monitoramento')
    return { aviso: `${MONITORAMENTO_SEM_INSS.texto} (${MONITORAMENTO_SEM_INSS.norma})` }
  const { base, ...doCalculo } = baseDoInss(bruto, regra)
  // Truncated, unlike the other taxes: 11% of 10_005 is 1_100.55 and gives 1_100. The minimum is
  // compared with this truncated amount, and exactly 1_000 is withheld.
  const valorCentavos = parteDe(base, regra.inssPct, 'trunca')
  if (valorCentavos < DEZ_REAIS) return dispensada('INSS', valorCentavos, 'IN RFB 2.110/2022, art. 115, I')
  const rotulo = `INSS retido (${percentualEmTexto(regra.inssPct)})`
  // Order matters: the truncated amount must come after `itemSobre` to replace its rounded one,
  // and `doCalculo` then fills in the explanation and any deductions.
  return { itens: [{ ...itemSobre('inss', rotulo, base, regra.inssPct), valorCentavos, ...doCalculo }] }
}

/**
 * One withholding split into two items, `pcc` and `irrf`. Without usable percentages for the day
 * it returns a pending matter and no items, so no amount is made up.
 */
function orgaoFederal({ bruto, regra, dia }: Nota, baseLegal?: BaseParaCalculo): Parcela {
  const comMateriais = regra.contratoDiscriminaMaterial === true && deducoesDaNota(bruto, regra).materialCentavos > 0
  const lei = percentuaisDoOrgaoFederal(dia, comMateriais, baseLegal)
  if (!lei) return { pendencia: `A Base Fiscal não tem a retenção do órgão federal de ${diaBr(dia)}.` }
  if (lei.pendente) return { pendencia: lei.motivo }
  const total = parteDe(bruto, lei.totalPct)
  // Only an explicit false in `pagaPeloSiafi` brings in the ten-real minimum; when it is absent,
  // one centavo is enough to withhold.
  if (total < (regra.pagaPeloSiafi === false ? DEZ_REAIS : 1))
    return dispensada('Retenção do órgão federal', total, 'IN RFB 1.234/2012, art. 3º, §6º')
  const explicacao = `Parte da retenção única de ${percentualEmTexto(lei.totalPct)} do órgão federal — ${lei.fonte}.`
  const marca = { orgaoFederal: true, codigoDarf: lei.codigoDarf, diaDoFato: dia }
  const pcc = itemSobre('pcc', 'CSLL/COFINS/PIS — órgão federal', bruto, lei.pccPct, explicacao)
  const ir = itemSobre('irrf', 'IR — órgão federal', bruto, lei.irPct, explicacao)
  // Income tax takes what remains of the total, so the two items add up exactly. With 4.65% plus
  // 1.2% on 10_010, the total is 586 and the first part 465; rounding 1.2% separately would give
  // 120 and lose a centavo, so the item gets 121.
  return {
    itens: [
      { ...pcc, ...marca },
      { ...ir, ...marca, valorCentavos: total - pcc.valorCentavos },
    ],
  }
}

function pcc({ bruto, regra, dia }: Nota): Parcela {
  if (!regra.pccRetido) return {}
  const lei = regra.pccPela === 'lei' ? pccDaLeiNoDia(dia) : null
  // The contract's percentage is used when it does not follow the law of the day.
  const pct = lei?.pct ?? regra.pccPct
  const explicacao = lei
    ? `Sobre o valor bruto, pela lei do dia do pagamento (${diaBr(dia)}): ${lei.fonte}.`
    : 'Sobre o valor bruto, pela alíquota do contrato (Lei 10.833/2003, arts. 30 e 31).'
  const item = itemSobre('pcc', rotuloDoPcc(pct, lei?.soCsll), bruto, pct, explicacao)
  // The limit itself is waived here, unlike in INSS: 4.65% of 21_516 rounds to 1_000 and is not
  // withheld, while 21_517 gives 1_001 and is.
  if (item.valorCentavos <= DEZ_REAIS)
    return dispensada(item.rotulo, item.valorCentavos, 'Lei 10.833/2003, art. 31, §3º')
  // An item calculated by law records the day it relied on; one at the contract's rate carries no
  // such mark.
  return { itens: [lei ? { ...item, pela: 'lei', diaDoFato: dia, ...(lei.soCsll && { soCsll: true }) } : item] }
}

function irrf({ bruto, regra: { irrfRetido, irrfPct } }: Nota): Parcela {
  if (!irrfRetido) return {}
  const explicacao = 'Sobre o valor bruto, pela alíquota do contrato; antecipa o imposto de renda da empresa.'
  const item = itemSobre('irrf', `IRRF (${percentualEmTexto(irrfPct)})`, bruto, irrfPct, explicacao)
  return item.valorCentavos > DEZ_REAIS
    ? { itens: [item] }
    : dispensada('IRRF', item.valorCentavos, 'Lei 9.430/1996, art. 67')
}

/**
 * There is no minimum amount for this one: whatever the percentage gives is withheld.
 */
function iss({ bruto, regra: { issRetido, issPct } }: Nota): Parcela {
  const explicacao = 'Sobre o valor bruto; o tomador recolhe o imposto ao município no lugar da empresa.'
  const item = itemSobre('iss', `ISS retido (${percentualEmTexto(issPct)})`, bruto, issPct, explicacao)
  return issRetido ? { itens: [item] } : {}
}

const CONTAS: Record<TributoRetido, (nota: Nota, baseLegal?: BaseParaCalculo) => Parcela> = {
  inss,
  // For a federal body this entry returns the income tax item too, which is why the next one must
  // stay empty.
  pcc: (nota, baseLegal) => (nota.regra.orgaoFederal ? orgaoFederal(nota, baseLegal) : pcc(nota)),
  // A do órgão federal já leva o imposto de renda.
  irrf: nota => (nota.regra.orgaoFederal ? {} : irrf(nota)),
  iss,
}

export function resultadoDosItens(bruto: number, retencoes: ItemDeRetencao[]): ResultadoDasRetencoes {
  const { itens, ...totais } = retencoesDosItens(bruto, retencoes)
  return { ...totais, retencoes: itens, avisos: [], pendencias: [], bloqueio: null, diaDoPagamento: null }
}

/** Sem o pagamento, o vencimento ou a emissão fazem a previsão; a baixa refaz a conta pelo dia de verdade. */
export function calcularRetencoes(
  brutoCentavos: number,
  regra: RegraDeRetencao,
  datas: DatasDaNota = {},
  baseLegal?: BaseParaCalculo,
): ResultadoDasRetencoes {
  const bruto = inteiroPositivo(brutoCentavos)
  const dia = diaNoFuso(datas.pagamento) || diaNoFuso(datas.vencimento) || diaNoFuso(datas.emissao)
  // Only the federal body's rule and PIS/COFINS/CSLL by law depend on the day. A contract with
  // just INSS or ISS is calculated even without dates.
  if (!dia && (regra.orgaoFederal || (regra.pccRetido && regra.pccPela === 'lei')))
    return {
      ...resultadoDosItens(bruto, []),
      bloqueio: 'A retenção deste contrato depende do dia do pagamento: informe o vencimento ou a emissão da fatura.',
    }
  const nota = { bruto, regra, dia }
  const parcelas = TRIBUTOS.map(tributo => CONTAS[tributo](nota, baseLegal))
  const itens = parcelas.flatMap(parcela => parcela.itens ?? [])
  // The spread comes first because it brings empty notices and pending matters, which the gathered
  // lists must replace.
  return {
    ...resultadoDosItens(bruto, itens),
    avisos: parcelas.flatMap(({ aviso }) => aviso ?? []),
    pendencias: parcelas.flatMap(({ pendencia }) => pendencia ?? []),
    diaDoPagamento: dia || null,
  }
}

/** O que se grava na fatura. Com `bloqueio`, ela não pode ser criada. */
export function retencoesDoContrato(
  brutoCentavos: number,
  contrato: ComRegra | null | undefined,
  datas: DatasDaNota = {},
  baseLegal?: BaseParaCalculo,
): RetencoesDoContrato {
  const regra = regraDoContrato(contrato)
  if (!regra) return { gravadas: null, avisos: [], pendencias: [], bloqueio: null }
  const conta = calcularRetencoes(brutoCentavos, regra, datas, baseLegal)
  const { avisos, pendencias, bloqueio } = conta
  // Pending matters do not stop `gravadas` from being filled, so the caller has to look at them
  // separately. The stored part carries items and totals, without the notices.
  return {
    gravadas: bloqueio ? null : retencoesDosItens(conta.brutoCentavos, conta.retencoes),
    avisos,
    pendencias,
    bloqueio,
  }
}
