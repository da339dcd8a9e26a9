/*
 * Compares an invoice about to go out with the contract's latest issued invoice from an earlier
 * month, and turns differences beyond the configured limits into findings. `criarAuditor` groups
 * the history by contract once, then sends a list row or a stored invoice either to
 * `auditarFatura` or, for a charge on top of the month, to `auditarAdicional`. A finding puts the
 * result in triage, while `informes` merely accompany it. Where the routine had already held the
 * invoice, its old findings come back if the new comparison is silent. `marcaDaAuditoria` then
 * reduces a result to what the invoice stores; nothing is saved here.
 */
import { TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import { type Dia, diasDoMes, type Mes, mesAnterior, mesesEntre, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { contratosAteOEncerramento, deveOMes, type EncerramentoDeContrato } from '../contratos/contratoSituacao'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista, ehNumero, normalizarCompetencia, paraCentavos } from '../fatura/leitura'
import type { ConfigDaAuditoria } from '../fechamento/controle'
import { faturasVivasDoContratoNoMes } from '../fechamento/travaFaturamento'
import type { Medicao, PostoMedido } from '../medir/tipos'
import { retencoesNaBaixa } from '../retencoes/retencoesNaBaixa'
import type { AchadoDaAuditoria, Contrato, Fatura, RetencoesDaFatura } from '../tipos'
import type { ItemAFaturar } from './tipos'

export interface FaturaAAuditar {
  contratoId?: string
  competencia?: Mes
  brutoCentavos: number
  /**
   * Base of the glosa percentage; missing or zero, the glosa yields no finding.
   */
  previstoCentavos?: number
  glosaCentavos?: number
  /** Sem o campo, as retenções não são comparadas; nulo é "nada retido". */
  retencoes?: RetencoesDaFatura | null
  /** Com ele, a alíquota que só a lei mudou não conta como diferença. */
  dataVencimento?: Dia
  /**
   * Compared one by one with the posts of the last measurement; without them that comparison is
   * skipped.
   */
  itens?: readonly Pick<PostoMedido, 'postoId' | 'nome' | 'valorMensalCentavos'>[]
  /** Os que cobra do mês; sem eles, é inteiro. */
  dias?: number | undefined
  /**
   * Taken out of the history, so that a stored invoice is never compared with itself.
   */
  faturaId?: string
}

export interface HistoricoDaAuditoria {
  /** Cada um já passado por `contratoAteOEncerramento`. */
  contratos: readonly Contrato[]
  faturas: readonly Fatura[]
  medicoes: readonly Medicao[]
  config: ConfigDaAuditoria
}

export interface ResultadoDaAuditoria {
  emTriagem: boolean
  achados: AchadoDaAuditoria[]
  /**
   * Said alongside the findings, but they do not put the invoice in triage.
   */
  informes?: string[]
}

const achado = (tipo: string, texto: string): AchadoDaAuditoria[] => [{ tipo, texto }]
const umaCasa = (numero: number) => Math.round(numero * 10) / 10
/**
 * Months are compared and sorted as text further down, so each one goes through the same
 * normalisation first; an empty result counts as having no month.
 */
const mesDe = ({ competencia }: Pick<Fatura, 'competencia'>) => normalizarCompetencia(competencia)
const deParaEmReais = (de: number, para: number) => `${formatarCentavos(de)} → ${formatarCentavos(para)}`

/** "12,5% maior", ou "" dentro do limiar. */
function variacao(de: number, para: number, limiarPct: number): string {
  // Rounded before it meets the limit, and the limit itself still passes: from 100000 to 112500 is
  // 12.5, silent with a limit of 12.5 and reported with 12. A starting value of zero gives no
  // percentage, hence no finding.
  const pct = de > 0 ? umaCasa(((para - de) * 100) / de) : 0
  return Math.abs(pct) > limiarPct ? `${percentualEmTexto(Math.abs(pct))} ${pct > 0 ? 'maior' : 'menor'}` : ''
}

interface Referencia {
  referencia: Fatura
  medida: Medicao | undefined
}

/**
 * Share of the month that is charged: 15 days of a 30-day month give 0.5. Missing or zero days
 * count as the whole month, 1.
 */
const parteDoMes = (mes: Mes, dias: number | undefined) => (dias || diasDoMes(mes).length) / diasDoMes(mes).length

/** O que a última cobrou, como se cobrasse tantos dias como esta: o mês em que o contrato começa, ou acaba, não vale o mesmo. */
function nosMesmosDias(nova: FaturaAAuditar, { referencia, medida }: Referencia): (centavos: number) => number {
  const cobrou = parteDoMes(mesDe(referencia), referencia.proRata?.dias || medida?.montadaCom?.dias)
  const cobra = parteDoMes(mesDe(nova), nova.dias)
  // If the last invoice charged 150000 for half a month (0.5) and this one covers a whole month
  // (1), the comparable value is 300000.
  return centavos => Math.round((centavos * cobra) / cobrou)
}

function doValor(nova: FaturaAAuditar, ultima: Referencia, config: ConfigDaAuditoria): AchadoDaAuditoria[] {
  const { referencia } = ultima
  const { brutoCentavos: bruto } = nova
  const cobrou = brutoDaFatura(referencia)
  const antes = nosMesmosDias(nova, ultima)(cobrou)
  const como = antes === cobrou ? '' : ' pelos mesmos dias'
  const contra = `que o de ${mesBr(mesDe(referencia))}${como} (${deParaEmReais(antes, bruto)})`
  // Takes the larger of the two ratios, so a fall is caught like a rise: 100000 against 10000
  // gives 10 either way. With a zero on either side there is no ratio, and a drop to zero is left
  // to the percentage below, as 100% smaller.
  const vezes = antes > 0 && bruto > 0 ? Math.max(bruto / antes, antes / bruto) : 0
  // A jump returns here, so the same difference is not reported again as a percentage variation.
  // Unlike the percentage limits, reaching the multiple exactly is enough.
  if (vezes >= config.saltoMultiplo)
    return achado(
      'salto',
      `valor ${umaCasa(vezes).toLocaleString('pt-BR')} vezes ${bruto > antes ? 'maior' : 'menor'} ${contra} — confira a vírgula e os zeros`,
    )
  const mudou = variacao(antes, bruto, config.variacaoTotalPct)
  return mudou ? achado('variacao-total', `valor ${mudou} ${contra}`) : []
}

function daGlosa({ previstoCentavos, glosaCentavos = 0 }: FaturaAAuditar, config: ConfigDaAuditoria) {
  const pct = previstoCentavos ? umaCasa((glosaCentavos * 100) / previstoCentavos) : 0
  return pct > config.glosaAcimaPct
    ? achado('glosa', `glosa de ${formatarCentavos(glosaCentavos)}, ${percentualEmTexto(pct)} do valor do mês`)
    : []
}

function dosPostos(nova: FaturaAAuditar, ultima: Referencia, config: ConfigDaAuditoria) {
  const { itens } = nova
  const { medida } = ultima
  if (!itens || !medida) return []
  const deEntao = nosMesmosDias(nova, ultima)
  const deAgora = new Map(itens.map(item => [item.postoId, item.valorMensalCentavos]))
  // Walks the posts of the last measurement, so what is looked for is a post that vanished or
  // changed value; one that appears just in the new invoice yields no finding here.
  return comoLista(medida.postos).flatMap(({ postoId, nome, valorMensalCentavos }) => {
    const [antes, agora] = [deEntao(valorMensalCentavos), deAgora.get(postoId)]
    // Tested against undefined because a post measured at zero is still present: it goes on to the
    // variation, as 100% smaller.
    if (agora === undefined)
      return config.itemSumido ? achado('item-sumido', `o posto ${nome} estava na última fatura e não foi medido`) : []
    const mudou = variacao(antes, agora, config.variacaoItemPct)
    return mudou ? achado('variacao-item', `posto ${nome} com valor ${mudou} (${deParaEmReais(antes, agora)})`) : []
  })
}

function dasRetencoes({ retencoes, dataVencimento = '' }: FaturaAAuditar, referencia: Fatura): AchadoDaAuditoria[] {
  if (retencoes === undefined) return []
  // O dia em que se paga: o vencimento ou, na que já nasce vencida, hoje. O do INSS é o da nota.
  const dia = [dataVencimento, ...comoLista(retencoes?.itens).map(({ diaDoFato }) => diaDoFato ?? '')].sort().at(-1)!
  // The last invoice's retentions are reread for the payment day of this one, so both sides are
  // compared on the same date. That day is the latest of the known dates, compared as text, where
  // an empty one sorts first.
  const deAntes = referencia.retencoes && retencoesNaBaixa(referencia.retencoes, dia).retencoes
  const aliquota = (de: RetencoesDaFatura | null | undefined, tipo: string) => {
    // An item with a zero value counts as not retained, whatever percentage it carries.
    const item = comoLista(de?.itens).find(({ id, valorCentavos }) => id === tipo && valorCentavos > 0)
    return item ? percentualEmTexto(Number(item.pct) || 0) : 'não retido'
  }
  // Goes through the table of taxes rather than the items of either invoice, so a tax that was
  // retained before and is gone now, or the reverse, is noticed too.
  const mudancas = Object.entries(TRIBUTOS_RETIDOS).flatMap(([tipo, { rotulo }]) => {
    const antes = aliquota(deAntes, tipo)
    const agora = aliquota(retencoes, tipo)
    // Says that the old rate shown is not the one stored on the last invoice, but the one obtained
    // by rereading it for the new date.
    const pelaLei = antes === aliquota(referencia.retencoes, tipo) ? '' : ' pela lei de agora'
    return antes === agora ? [] : `${rotulo} ${antes}${pelaLei} → ${agora}`
  })
  return mudancas.length
    ? achado('retencao-mudou', `retenção diferente da de ${mesBr(mesDe(referencia))}: ${mudancas.join(', ')}`)
    : []
}

function daOrdem(
  mes: Mes,
  emitidas: readonly Fatura[],
  referencia: Fatura | undefined,
  contrato: Contrato | undefined,
): AchadoDaAuditoria[] {
  // Relies on the ascending order given by `auditarFatura`: the last element is the latest month,
  // which may be after the one being billed.
  const ultima = emitidas.at(-1)
  if (ultima && mesDe(ultima) > mes)
    return achado('fora-de-ordem', `o contrato já tem fatura de um mês posterior (${mesBr(mesDe(ultima))})`)
  // The months strictly between the two invoices: with a reference in March and a new one in June,
  // April and May.
  const noMeio = referencia ? mesesEntre(proximaCompetencia(mesDe(referencia)), mesAnterior(mes)) : []
  // Without the contract, any month in the gap counts as skipped; with it, just one it owes. The
  // first found is enough for the finding.
  const pulado = noMeio.find(um => !contrato || deveOMes(contrato, um))
  return pulado ? achado('mes-pulado', `${mesBr(pulado)} ficou sem fatura emitida`) : []
}

/**
 * A referência é a última fatura emitida de um mês anterior, sem contar as adicionais. Percorre o que recebe: para muitas
 * faturas, use `criarAuditor`.
 */
export function auditarFatura(
  nova: FaturaAAuditar,
  { contratos, faturas, medicoes, config }: HistoricoDaAuditoria,
): ResultadoDaAuditoria {
  const mes = mesDe(nova)
  if (!config.ligada || !nova.contratoId || !mes) return { emTriagem: false, achados: [] }
  // Removes the invoice itself, the additional ones and those without a month, which could not be
  // ordered. The filters create a new array, so sorting does not disturb the caller's list.
  const emitidas = faturas
    .filter(uma => uma.contratoId === nova.contratoId && uma.id !== nova.faturaId)
    .filter(uma => faturaEmitidaOuPaga(uma) && !uma.adicional && mesDe(uma))
    .sort((a, b) => mesDe(a).localeCompare(mesDe(b)))
  // Strictly earlier: another invoice of the same month does not serve as reference.
  const referencia = emitidas.findLast(uma => mesDe(uma) < mes)
  const medida = medicoes.find(({ id }) => id === referencia?.medicaoId)
  const contrato = contratos.find(({ id }) => id === nova.contratoId)
  // A first invoice means that nothing was issued at all, not merely that a reference is lacking:
  // a contract with just later invoices gets the out-of-order finding instead.
  const achados = [
    ...(config.primeiraFatura && !emitidas.length ? achado('primeira-fatura', 'é a primeira fatura do contrato') : []),
    ...(referencia ? doValor(nova, { referencia, medida }, config) : []),
    ...(referencia ? dosPostos(nova, { referencia, medida }, config) : []),
    ...daGlosa(nova, config),
    ...(referencia && config.retencaoMudou ? dasRetencoes(nova, referencia) : []),
    ...(config.competenciaForaDeOrdem ? daOrdem(mes, emitidas, referencia, contrato) : []),
  ]
  const informes = referencia?.proRata ? [`a fatura de ${mesBr(mesDe(referencia))} cobrou só parte do mês`] : []
  return { emTriagem: achados.length > 0, achados, informes }
}

export function auditarAdicional(
  {
    contratoId = '',
    competencia = '',
    brutoCentavos,
  }: Pick<FaturaAAuditar, 'contratoId' | 'competencia' | 'brutoCentavos'>,
  faturas: readonly Fatura[],
) {
  const vivas = faturasVivasDoContratoNoMes(faturas, contratoId, competencia)
  const semReferencia = { referenciaId: null, referenciaCompetencia: null, referenciaCentavos: null, variacaoPct: null }
  // With no live invoice in the month there is nothing to be charged on top of, so there is no
  // triage; the reference fields still come, as null.
  if (!vivas[0]) return { emTriagem: false, achados: [], ...semReferencia }
  const mes = normalizarCompetencia(competencia)
  const total = vivas.reduce((soma, uma) => soma + paraCentavos(uma.valorCentavos), 0)
  // On a month of 200000, another 50000 gives 25. It is returned unrounded, and just the text
  // rounds it; an unreadable gross or a zero total gives null.
  const variacaoPct = ehNumero(brutoCentavos) && total > 0 ? (brutoCentavos * 100) / total : null
  const parte = variacaoPct === null ? '' : ` (+${percentualEmTexto(umaCasa(variacaoPct))} sobre o mês)`
  const esta = ehNumero(brutoCentavos)
    ? `esta soma mais ${formatarCentavos(brutoCentavos)}${parte}`
    : 'o valor desta está ilegível'
  const numeros = vivas.map(uma => uma.numero || uma.id).join(', ')
  return {
    emTriagem: true,
    achados: achado(
      'adicional',
      `cobrança ADICIONAL em ${mesBr(mes)}: o contrato já tem fatura viva neste mês (${numeros} — ${formatarCentavos(total)}) e ${esta} — diga por que é cobrança A MAIS e não uma segunda fatura do mesmo serviço`,
    ),
    referenciaId: vivas[0].id,
    referenciaCompetencia: mes,
    referenciaCentavos: total,
    variacaoPct,
  }
}

/** A que a rotina segurou espera por uma razão escrita, ainda que a comparação de agora já não ache nada. */
function comAMarcaDaRotina(
  resultado: ResultadoDaAuditoria,
  prevista: Pick<Fatura, 'auditoria'> | undefined,
  { ligada }: ConfigDaAuditoria,
): ResultadoDaAuditoria {
  // Fresh findings take precedence over the stored ones, which return only when the audit is on
  // and the comparison found nothing.
  if (!ligada || resultado.emTriagem || !prevista?.auditoria?.emTriagem) return resultado
  return {
    ...resultado,
    emTriagem: true,
    achados: prevista.auditoria.achados.flatMap(texto => achado('segurada', texto)),
  }
}

interface LidoParaAuditar extends HistoricoDaAuditoria {
  /** Como estão guardados: é aqui que acabam no dia em que se encerraram. */
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
}

/** O mesmo juízo na página e no servidor, com o histórico agrupado por contrato uma vez só. */
export function criarAuditor({ contratos, encerramentos, faturas, medicoes, config }: LidoParaAuditar) {
  // Closures are applied before grouping, because `auditarFatura` expects contracts already cut at
  // their end.
  const contratosDe = agruparPor(contratosAteOEncerramento(contratos, encerramentos), ({ id }) => id)
  const faturasDe = agruparPor(faturas, ({ contratoId }) => contratoId)
  const medicoesDe = agruparPor(medicoes, ({ contratoId }) => contratoId)
  const historico = (contratoId = '') => ({
    contratos: contratosDe.get(contratoId) ?? [],
    faturas: faturasDe.get(contratoId) ?? [],
    medicoes: medicoesDe.get(contratoId) ?? [],
    config,
  })
  return {
    daLinha(item: ItemAFaturar): ResultadoDaAuditoria {
      const dele = historico(item.contratoId)
      // Additional charges do not go through the configuration: they enter triage whenever the
      // month has a live invoice, even with the audit switched off.
      if (item.origem === 'avulsa') return auditarAdicional(item, dele.faturas)
      const { postos: itens, montadaCom } = dele.medicoes.find(({ id }) => id === item.medicaoId) ?? {}
      // The days with which the measurement was built win over those of the row.
      const dias = montadaCom?.dias ?? item.dias
      const resultado = auditarFatura({ ...item, itens, dias, faturaId: item.faturaPrevistaId }, dele)
      // Rows from a measurement keep the result just computed, without the mark stored on a
      // planned invoice.
      if (item.origem === 'medicao') return resultado
      const prevista = dele.faturas.find(({ id }) => id === item.faturaPrevistaId)
      return comAMarcaDaRotina(resultado, prevista, config)
    },
    /** Uma prevista, ou o corpo de uma avulsa. */
    daFatura(fatura: Omit<Fatura, 'id'> & { id?: string }): ResultadoDaAuditoria {
      // Missing retentions become null, not undefined: they are then compared as nothing retained,
      // instead of skipping the comparison.
      const { contratoId, competencia, id: faturaId = '', retencoes = null, dataVencimento } = fatura
      const nova = {
        contratoId,
        competencia,
        faturaId,
        retencoes,
        dias: fatura.proRata?.dias,
        ...(dataVencimento && { dataVencimento }),
        brutoCentavos: brutoDaFatura({ ...fatura, id: faturaId }),
      }
      const dele = historico(contratoId)
      if (fatura.adicional) return auditarAdicional(nova, dele.faturas)
      return comAMarcaDaRotina(auditarFatura(nova, dele), fatura, config)
    },
  }
}

/** O que fica na fatura que a rotina emitiria sozinha: ou ela espera por alguém, ou sai marcada para conferir. */
export function marcaDaAuditoria(
  { emTriagem, achados }: ResultadoDaAuditoria,
  { segurarAutomaticas }: ConfigDaAuditoria,
): NonNullable<Fatura['auditoria']> | null {
  if (!emTriagem) return null
  // Exactly one of the two flags is true: either the invoice is held, or it goes out with an alert
  // that `faturaAConferir` reads until someone checks it.
  return { emTriagem: segurarAutomaticas, alertaAutomatico: !segurarAutomaticas, achados: achados.map(um => um.texto) }
}

export const faturaAConferir = (fatura: Fatura): boolean =>
  !!fatura.auditoria?.alertaAutomatico && !fatura.auditoriaConferida
