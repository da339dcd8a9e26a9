import { ehMapa } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import { recebimentosDaFatura, saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista } from '../fatura/leitura'
import { diaDePagamentoPrevisto } from '../fatura/vencimento'
import type { Fatura, ItemDeRetencao, RetencoesDaFatura } from '../tipos'
import { type PccDaLei, pccDaLeiNoDia, rotuloDoPcc } from './calcularRetencoes'
import { DEZ_REAIS, parteDe, retencoesDosItens } from './contas'
import { semPisCofins } from './parametrosLegais'
import { type ComRegra, regraDoContrato } from './regra'

export interface RetencoesNaBaixa {
  retencoes: RetencoesDaFatura
  mudou: boolean
  motivo: string | null
  pendencia: string | null
}

const ORGAO_FEDERAL_EM_2027 =
  'Pagamento de órgão federal a partir de 01/01/2027: o percentual novo da retenção ainda não foi publicado (Lei 9.430/1996, art. 64, red. LC 214/2025, art. 502) — confira no comprovante o que o órgão reteve.'

const mesmaTaxa = (a: number, b: number) => Math.abs(a - b) < 0.000_001

function mudaPelaLei(item: ItemDeRetencao, lei: PccDaLei): boolean {
  if (item.id !== 'pcc' || item.orgaoFederal) return false
  const segueALei = item.soCsll === true || item.pela === 'lei' || mesmaTaxa(item.pct, 4.65)
  return segueALei && (!mesmaTaxa(item.pct, lei.pct) || (item.soCsll === true) !== lei.soCsll)
}

function refazer({ soCsll: _, ...item }: ItemDeRetencao, lei: PccDaLei, dia: Dia): ItemDeRetencao {
  const valorCentavos = parteDe(item.baseCentavos, lei.pct)
  return {
    ...item,
    pct: lei.pct,
    valorCentavos: valorCentavos > DEZ_REAIS ? valorCentavos : 0,
    pela: 'lei',
    diaDoFato: dia,
    rotulo: rotuloDoPcc(lei.pct, lei.soCsll),
    ...(lei.soCsll && { soCsll: true }),
    explicacao: `Recalculada na baixa pela lei do dia do pagamento (${diaBr(dia)}): ${lei.fonte}.`,
  }
}

const motivoDaMudanca = (lei: PccDaLei, dia: Dia) =>
  lei.soCsll
    ? `Pago em ${diaBr(dia)}: a partir de 01/01/2027 o tomador retém só CSLL 1% (LC 214/2025, arts. 509 e 544, III) — a nota destacou a retenção prevista; a baixa segue a lei do pagamento.`
    : `Pago em ${diaBr(dia)}, antes de 01/01/2027: a retenção da Lei 10.833 ainda é de ${percentualEmTexto(lei.pct)} (arts. 30 e 31) — a baixa segue a lei do pagamento.`

/** O que se retém de quem paga nesse dia, e por que lei. */
export function motivoDaRetencaoEm(dia: Dia): string | null {
  const lei = pccDaLeiNoDia(dia)
  return lei && motivoDaMudanca(lei, dia)
}

/** O que se dispensa por ser pouco fica, a zero: com outro vencimento pode voltar a reter-se. */
function pelaLeiDoDia(gravadas: RetencoesDaFatura, diaDoPagamento: string): RetencoesNaBaixa {
  const bruto = inteiroPositivo(gravadas.brutoCentavos)
  if (!Array.isArray(gravadas.itens)) {
    const totalRetidoCentavos = inteiroPositivo(gravadas.totalRetidoCentavos)
    const retencoes = {
      ...retencoesDosItens(bruto, []),
      totalRetidoCentavos,
      liquidoCentavos: bruto - totalRetidoCentavos,
    }
    return { retencoes, mudou: false, motivo: null, pendencia: null }
  }
  const dia = diaNoFuso(diaDoPagamento)
  const lei = pccDaLeiNoDia(dia)
  const lidos = gravadas.itens
    .filter(item => ehMapa(item))
    .map(item => ({
      ...item,
      valorCentavos: inteiroPositivo(item.valorCentavos),
      baseCentavos: inteiroPositivo(item.baseCentavos) || bruto,
    }))
  const mudou = !!lei && lidos.some(item => mudaPelaLei(item, lei))
  const itens = lidos.map(item => (lei && mudaPelaLei(item, lei) ? refazer(item, lei, dia) : item))
  const legivel = [gravadas.brutoCentavos, gravadas.totalRetidoCentavos, gravadas.liquidoCentavos].every(
    Number.isFinite,
  )
  const creditoInssCentavos = inteiroPositivo(gravadas.creditoInssCentavos)
  return {
    retencoes: mudou || !legivel ? { ...retencoesDosItens(bruto, itens), creditoInssCentavos } : gravadas,
    mudou,
    motivo: mudou ? motivoDaMudanca(lei, dia) : null,
    pendencia: lei?.soCsll && lidos.some(item => item.id === 'pcc' && item.orgaoFederal) ? ORGAO_FEDERAL_EM_2027 : null,
  }
}

/** O PIS/COFINS/CSLL segue a lei do dia em que o cliente paga, não a do dia da nota. */
export function retencoesNaBaixa(gravadas: RetencoesDaFatura, diaDoPagamento: string): RetencoesNaBaixa {
  const { retencoes, ...baixa } = pelaLeiDoDia(gravadas, diaDoPagamento)
  if (!baixa.mudou) return { ...baixa, retencoes }
  return {
    ...baixa,
    retencoes: { ...retencoes, itens: retencoes.itens.filter(item => item.id !== 'pcc' || item.valorCentavos > 0) },
  }
}

/** De 2027 em diante, só o comprovante diz quanto o órgão federal reteve; também da fatura que saiu já sem essa previsão. */
export const avisoDoOrgaoFederal = (fatura: Fatura, contrato: ComRegra | null, dia: Dia): string | null =>
  semPisCofins(dia) &&
  !fatura.retencoesInformadas &&
  (regraDoContrato(contrato)?.orgaoFederal || comoLista(fatura.retencoes?.itens).some(item => item.orgaoFederal))
    ? ORGAO_FEDERAL_EM_2027
    : null

/** Pela lei do dia em que, com este vencimento, se espera o pagamento. */
export function retencoesParaVencerEm(
  contadas: RetencoesDaFatura,
  dataVencimento: Dia | undefined,
  hoje: Dia,
): RetencoesDaFatura {
  const { retencoes, mudou } = pelaLeiDoDia(contadas, diaDePagamentoPrevisto({ dataVencimento }, hoje))
  return mudou ? { ...contadas, ...retencoes } : contadas
}

/** A fatura com as retenções que a nota fiscal ainda por sair destaca. */
export function comoANotaARetem(fatura: Fatura, hoje: Dia): Fatura {
  const { retencoes, dataVencimento } = fatura
  if (!retencoes || !faturaEmAberto(fatura) || recebimentosDaFatura(fatura).length) return fatura
  return { ...fatura, retencoes: retencoesParaVencerEm(retencoes, dataVencimento, hoje) }
}

/** Depois do primeiro recebimento a retenção está congelada, e o dia não muda mais nada. */
export function sePagaEm(fatura: Fatura, dia: Dia): Fatura {
  const { retencoes, retencoesNoPagamento } = fatura
  if (!retencoes || retencoesNoPagamento || recebimentosDaFatura(fatura).length) return fatura
  const noDia = retencoesNaBaixa(retencoes, dia)
  return noDia.mudou ? { ...fatura, retencoes: noDia.retencoes } : fatura
}

export const saldoSePagoEm = (fatura: Fatura, dia: Dia): number => saldoDaFatura(sePagaEm(fatura, dia))

/** O que o cliente vai pagar por ela, também pela prevista, com a retenção do dia em que se espera o pagamento. */
export const saldoNoDiaPrevisto = (fatura: Fatura, dia: Dia = hoje()): number =>
  saldoSePagoEm(fatura, diaDePagamentoPrevisto(fatura, dia))

export const saldoEmAbertoDaFatura = (fatura: Fatura, dia?: Dia): number =>
  faturaEmAberto(fatura) ? saldoNoDiaPrevisto(fatura, dia) : 0
