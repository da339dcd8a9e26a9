/*
 * Reads dated legal parameters from the legal base and shapes them for the withholding calculation
 * and for on-screen text. Every reading goes through `valorNoDia`, which gives null when the base
 * has no usable answer for that day, and callers turn that null into a pendency, a null result or
 * a missing rate. Rates are stored in parts per million; `percentualDoPpm` converts them to
 * percentages for the federal body and for IBS and CBS, while `aliquotasDoPcc` keeps them in
 * millionths. The last day of PIS and COFINS is the dividing line for both PCC and federal
 * withholding.
 */
import { consultarBaseNaData, resultadoUtilizavel } from '@/data/base/consulta'
import { ULTIMO_DIA_DO_PIS_COFINS } from '@/data/base/embutida/montagem'
import { fonteDaBase } from '@/data/base/fonte'
import { type BaseParaCalculo, linhaConfirmada } from '@/data/base/linhas'
import { numeroDaBase, percentualDoPpm } from '@/data/base/valorDaChave'
import { type Dia, ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { taxaEmTexto } from '@/data/texto/numeros'

export function valorNoDia(chave: string, dia: Dia, baseLegal?: BaseParaCalculo): unknown {
  const resposta = consultarBaseNaData(chave, dia, baseLegal)
  return resultadoUtilizavel(resposta) ? resposta.valor : null
}

function ppmNoDia(chave: string, dia: Dia, baseLegal?: BaseParaCalculo): number | null {
  const valor = valorNoDia(chave, dia, baseLegal)
  return typeof valor === 'number' ? valor : null
}

/**
 * The last day itself still has PIS and COFINS; the change begins the day after.
 */
export const semPisCofins = (dia: Dia): boolean => dia > ULTIMO_DIA_DO_PIS_COFINS

/** Em milionésimos, as do tempo em que os três tributos existem: a linha em aberto da Base já é a da CSLL sozinha. */
export function aliquotasDoPcc(baseLegal?: BaseParaCalculo): Record<'total' | 'csll' | 'cofins' | 'pis', number> {
  // Read on the last day of the three taxes, not today. In 2027 the current line of the total is
  // already 10_000, which would no longer match the sum of the parts.
  const ler = (parte: string) =>
    numeroDaBase(valorNoDia(`retencao.csrf.aliquota_${parte}`, ULTIMO_DIA_DO_PIS_COFINS, baseLegal))
  return { total: ler('total'), csll: ler('csll'), cofins: ler('cofins'), pis: ler('pis') }
}

/**
 * Percentage and DARF code come from the same column, so a rate cannot be paired with the other
 * column's code.
 */
export function chavesDoOrgaoFederal(comMateriais: boolean): { percentual: string; codigoDarf: string } {
  const coluna = comMateriais ? 'com_materiais' : 'vigilancia_limpeza_mo'
  return {
    percentual: `retencao.orgao_federal.percentual_${coluna}`,
    codigoDarf: `retencao.orgao_federal.codigo_darf_${coluna}`,
  }
}

export type PercentuaisDoOrgaoFederal =
  | { pendente: true; fonte: string; motivo: string }
  | { pendente: false; totalPct: number; irPct: number; pccPct: number; codigoDarf: string; fonte: string }

/**
 * Three outcomes: null when the payment day is unreadable or the base lacks a needed piece,
 * pending when there is no rate to apply, or the split percentages.
 */
export function percentuaisDoOrgaoFederal(
  diaDoPagamento: unknown,
  comMateriais: boolean,
  baseLegal?: BaseParaCalculo,
): PercentuaisDoOrgaoFederal | null {
  const dia = diaNoFuso(diaDoPagamento)
  if (!dia) return null
  const chaves = chavesDoOrgaoFederal(comMateriais)
  const total = ppmNoDia(chaves.percentual, dia, baseLegal)
  // The date is tested as well as the rate, so a line still open in the base does not carry the
  // old percentage past the end of PIS and COFINS.
  if (semPisCofins(dia) || total === null)
    return {
      pendente: true,
      fonte: 'Lei 9.430/1996, art. 64 (red. LC 214/2025, art. 502)',
      motivo:
        'A retenção de órgão federal para pagamentos a partir de 01/01/2027 ainda não tem percentual publicado (nova IN da Receita).',
    }
  const pcc = ppmNoDia('retencao.csrf.aliquota_total', dia, baseLegal)
  const codigoDarf = valorNoDia(chaves.codigoDarf, dia, baseLegal)
  if (pcc === null || (codigoDarf !== '6190' && codigoDarf !== '6147')) return null
  return {
    pendente: false,
    totalPct: percentualDoPpm(total),
    irPct: percentualDoPpm(total - pcc),
    pccPct: percentualDoPpm(pcc),
    codigoDarf,
    fonte: `IN RFB 1.234/2012, Anexo I (código ${codigoDarf}${comMateriais ? ', serviço com emprego de materiais' : ''})`,
  }
}

export function textoDaRetencaoDoOrgaoFederal(baseLegal: BaseParaCalculo = fonteDaBase()): string {
  const { percentual } = chavesDoOrgaoFederal(false)
  const linhas = baseLegal.linhas.filter(({ chave }) => chave === percentual)
  // Among confirmed lines with a numeric rate and an end date, the one that ends last wins. An
  // open-ended line is left out because the sentence states until when the rate holds. The sort
  // acts on the filtered copy and leaves the base in its order.
  const publicada = linhas
    .filter(linha => linhaConfirmada(linha) && typeof linha.valor === 'number' && linha.vigencia.fim)
    .sort((a, b) => String(a.vigencia.fim).localeCompare(String(b.vigencia.fim)))
    .at(-1)
  if (!publicada) return 'retenção única do órgão federal (IN 1.234)'
  const fim = String(publicada.vigencia.fim)
  // An unconfirmed line starting after that end is the sign of a rate still to be published; its
  // year goes into the sentence.
  const proximo = linhas.find(linha => !linhaConfirmada(linha) && (linha.vigencia.inicio ?? '') > fim)?.vigencia.inicio
  const porPublicar = proximo ? `; o percentual de ${proximo.slice(0, 4)} ainda não foi publicado` : ''
  const norma = publicada.fonte ? `${publicada.fonte}; ` : ''
  return `retenção única do órgão federal ${taxaEmTexto(Number(publicada.valor))} até ${diaBr(fim)} (${norma}IN 1.234${porPublicar})`
}

export interface AliquotasIbsCbs {
  ano: number
  cbsPct: number | null
  ibsUfPct: number | null
  ibsMunPct: number | null
  teste: boolean
  fonte: string
}

/**
 * Tries the periods in order: before any charge, the test year, 2027 and 2028, then years with
 * nothing published. Which period applies is decided by the lines the base has for that year, not
 * by fixed years after 2026.
 */
export function aliquotasIbsCbsDoAno(ano: number, baseLegal?: BaseParaCalculo): AliquotasIbsCbs {
  const resposta = (ppms: (number | null)[], fonte: string, teste = false): AliquotasIbsCbs => {
    // The order is CBS, state IBS, municipal IBS. A shorter list leaves the remaining rates null,
    // so an empty one means that no rate is known.
    const [cbsPct = null, ibsUfPct = null, ibsMunPct = null] = ppms.map(n => (n === null ? n : percentualDoPpm(n)))
    return { ano, cbsPct, ibsUfPct, ibsMunPct, teste, fonte }
  }
  // Also refuses NaN and fractions. The range keeps the year at four digits, which the date built
  // from it below depends on.
  if (!Number.isInteger(ano) || ano < 1900 || ano > 2999)
    return resposta([], `ano ilegível (${ano}) — sem alíquota de IBS/CBS`)
  if (ano < 2026)
    return resposta(
      [0, 0, 0],
      'LC 214/2025, arts. 343 e 346 — a cobrança de teste começa em 2026; antes, não havia IBS nem CBS',
    )
  // Read on the last day of the year, so a rate that starts during the year is the one found.
  const ler = (chave: string) => ppmNoDia(`reforma.${chave}`, `${ano}-12-31`, baseLegal)
  const deTeste = [
    'cbs.aliquota_teste_2026',
    'ibs.aliquota_teste_2026_estadual',
    'ibs.aliquota_teste_2026_municipal',
  ].map(ler)
  // All three test rates must be present; one missing is enough to move on to the next period.
  if (!deTeste.includes(null))
    return resposta(
      deTeste,
      'LC 214/2025, arts. 343 (IBS 0,1%) e 346 (CBS 0,9%) — ano de teste; Ato Conjunto RFB/CGIBS 4/2026',
      true,
    )
  const ibs = ['ibs.aliquota_2027_2028_estadual', 'ibs.aliquota_2027_2028_municipal'].map(ler)
  if (ibs.includes(null))
    return resposta(
      [],
      'LC 214/2025, arts. 14, 15, 18, II, 349, II e 360 a 365 (alíquotas de 2029 em diante ainda não publicadas)',
    )
  const referencia = ler('cbs.aliquota_referencia_2027')
  const reducao = ler('cbs.reducao_2027_2028')
  // The reduction comes off the reference rate and stops at zero. If either is missing, CBS stays
  // null while the IBS rates are still returned.
  const cbs = referencia === null || reducao === null ? null : Math.max(0, referencia - reducao)
  return resposta([cbs, ...ibs], 'LC 214/2025, art. 344 (IBS); LC 214/2025, art. 347 (CBS)')
}

/** De que mês é a alíquota efetiva que o tomador retém de ISS de quem é do Simples. */
export function mesDaAliquotaDoIssDoSimples(
  competencia: string,
  baseLegal?: BaseParaCalculo,
): { mes: Mes; regra: 'mes-da-prestacao' | 'mes-anterior'; fonte: string } | null {
  // Accepts a full date as well as a month, since the first seven characters are kept.
  const mes = competencia.slice(0, 7)
  if (!ehMes(mes)) return null
  const regra = valorNoDia('iss.retencao.simples.aliquota', `${mes}-01`, baseLegal)
  // The base decides which month applies. Under the previous-month rule 2026-01 gives 2025-12,
  // while 2027-01 gives itself. An unrecognised rule gives null rather than a guess.
  if (regra === 'aliquota_efetiva_iss_do_mes_da_prestacao')
    return {
      mes,
      regra: 'mes-da-prestacao',
      fonte: 'LC 123/2006, art. 21 §4º, I (red. LC 227/2026, art. 169; efeitos pelo art. 182, I, b)',
    }
  return regra === 'aliquota_efetiva_iss_do_mes_anterior'
    ? { mes: mesAnterior(mes), regra: 'mes-anterior', fonte: 'LC 123/2006, art. 21 §4º, I (red. LC 155/2016)' }
    : null
}
