/*
 * Calculates the average receiving and paying terms and the financial cycle. prazosMedios first
 * narrows invoices and expenses by the filters, then makes two independent readings of them.
 * mesAMes takes the balance reading, open balance over movement for each month, and lerUmLado
 * takes the realised one, grouping the payments made in the period by client or supplier. The last
 * functions put the cycle and the days into words for whoever displays them.
 */
import { type Dia, diasEntre, ehDiaIso, type Mes, mesesEntre, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { competenciaDaDespesa, type Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ultimosMeses } from '@/faturamento/central/periodoDaCentral'
import { dsoNaData, MESES_DO_DSO } from '@/faturamento/central/recebiveis'
import type { Fatura } from '@/faturamento/tipos'
import { saldoDaDespesaNaData, valorDevidoDaDespesa } from '../saldoDaDespesa'
import { documentoDaDespesa, documentoDaFatura } from './documentos'
import { chaveDoFornecedor, type NomesDosRelatorios, nomeDoCliente, nomeDoFornecedor } from './nomes'
import {
  type BaixaMedida,
  doQueMaisDemora,
  medirBaixas,
  type PrazoDoGrupo,
  type PrazoRealizado,
  prazoRealizado,
} from './prazoRealizado'
import { type PedidoDosPrazos, recortarParaPrazos } from './recorteDosPrazos'

/**
 * The result travels with the figures it came from, so that the formula can be shown and checked.
 * In the PMP, dias is null when nothing was booked in the window, which differs from a term of 0
 * days.
 */
export interface PrazoDeBalanco {
  dias: number | null
  abertoCentavos: number
  movimentoCentavos: number
  diasDoPeriodo: number
  medidoEm: Dia
  formula: string
}

export interface PrazoDaCompetencia {
  competencia: Mes
  pmr: PrazoDeBalanco
  pmp: PrazoDeBalanco
  cicloDias: number | null
}

export interface RelatorioDePrazos {
  meses: PrazoDaCompetencia[]
  atual: PrazoDaCompetencia | null
  recebimento: PrazoRealizado
  pagamento: PrazoRealizado
  porCliente: PrazoDoGrupo[]
  porFornecedor: PrazoDoGrupo[]
  avisos: string[]
  deDia: Dia
  ateDia: Dia
}

interface PedidoDoPmp {
  comp: Mes
  hoje: Dia
  abertoNoDia(dia: Dia): number
  movimentoDaCompetencia(mes: Mes): number
}

/** Na mesma janela do prazo de recebimento: só assim um se subtrai do outro. */
function pmpDaCompetencia({ comp, hoje, abertoNoDia, movimentoDaCompetencia }: PedidoDoPmp): PrazoDeBalanco {
  // ISO dates sort as text in calendar order, so the first of the two is the earlier. A month
  // still running is measured today, not on a last day that has not come.
  const medidoEm = [ultimoDiaDoMes(comp), hoje].sort()[0]!
  const janela = ultimosMeses(comp, MESES_DO_DSO)
  const abertoCentavos = abertoNoDia(medidoEm)
  const movimentoCentavos = somaDe(janela, movimentoDaCompetencia)
  // Counts both ends: from 2026-09-01 to 2026-11-30 the difference is 90 and the period has 91
  // days. An unmeasurable interval becomes 0, and so does a window that starts after today.
  const diasDoPeriodo = Math.max(0, (diasEntre(`${janela[0]}-01`, medidoEm) ?? -1) + 1)
  // With 300000 cents open, 900000 booked and 91 days, the term is 30.33, rounded to 30.
  return {
    dias: movimentoCentavos > 0 ? Math.round((abertoCentavos / movimentoCentavos) * diasDoPeriodo) : null,
    abertoCentavos,
    movimentoCentavos,
    diasDoPeriodo,
    medidoEm,
    formula: `PMP = saldo a pagar em ${diaBr(medidoEm)} (${formatarCentavos(abertoCentavos)}) ÷ lançado das ${MESES_DO_DSO} últimas competências (${formatarCentavos(movimentoCentavos)}) × ${diasDoPeriodo} dias`,
  }
}

function mesAMes(meses: readonly Mes[], faturas: readonly Fatura[], despesas: readonly Despesa[], hoje: Dia) {
  const porMes = agruparPor(despesas, despesa => competenciaDaDespesa(despesa)?.slice(0, 7))
  // The open balance runs through all the expenses received, whatever their month, because an old
  // bill may still be unpaid on that day. The movement reads just the month asked for. Cutting
  // expenses by period before this point would lower the balance.
  const aPagar = {
    abertoNoDia: (dia: Dia) => somaDe(despesas, despesa => saldoDaDespesaNaData(despesa, dia)),
    movimentoDaCompetencia: (mes: Mes) => somaDe(porMes.get(mes) ?? [], valorDevidoDaDespesa),
  }
  return meses.map((competencia): PrazoDaCompetencia => {
    // The invoiced amount is renamed to movimentoCentavos so that both sides have the same shape.
    const { faturadoCentavos, ...dso } = dsoNaData(faturas, competencia, hoje, 'PMR')
    const pmr = { ...dso, movimentoCentavos: faturadoCentavos }
    const pmp = pmpDaCompetencia({ comp: competencia, hoje, ...aPagar })
    // Either side missing leaves the cycle unknown. With PMR 35 and PMP 20, it is 15 days; the
    // subtraction uses the rounded terms, so it matches what is displayed.
    return { competencia, pmr, pmp, cicloDias: pmr.dias === null || pmp.dias === null ? null : pmr.dias - pmp.dias }
  })
}

/**
 * Does the same for either side: receives titles already grouped, how to measure them and how to
 * name them. The first title of a group serves as the example for the name, which matters for a
 * supplier absent from the register.
 */
function lerUmLado<T>(
  grupos: ReadonlyMap<string, readonly T[]>,
  baixasDe: (titulo: T) => BaixaMedida[],
  nomeDe: (chave: string, exemplo: T) => string,
) {
  // Groups without a payment in the period drop out here, so each group listed has something
  // measured.
  const medidos = [...grupos]
    .map(([chave, titulos]) => ({ chave, nome: nomeDe(chave, titulos[0]!), baixas: titulos.flatMap(baixasDe) }))
    .filter(({ baixas }) => baixas.length)
  // The payments go back ungrouped too, because the side's total must be weighted over them all;
  // averaging the group averages would give a small client the weight of a large one.
  return {
    baixas: medidos.flatMap(({ baixas }) => baixas),
    grupos: medidos.map(({ baixas, ...grupo }) => ({ ...grupo, ...prazoRealizado(baixas) })).sort(doQueMaisDemora),
  }
}

const AVISO_DO_PERIODO_VAZIO = 'O período está vazio ou ao contrário: escolha o mês inicial antes do final.'

export function prazosMedios(pedido: PedidoDosPrazos, nomes: NomesDosRelatorios): RelatorioDePrazos {
  const { filtros } = pedido
  // A missing or malformed date in the filter falls back to the current day.
  const hoje = ehDiaIso(filtros.hoje) ? filtros.hoje : diaDeHoje()
  const { faturas, despesas, foraDaFolha } = recortarParaPrazos(pedido)
  const competencias = mesesEntre(filtros.de, filtros.ate)
  const ultima = competencias.at(-1)
  // The period stops at today: up to 2026-11, with today at 2026-11-20, it ends on the 20th.
  // Without any month both ends are empty, and the readings below receive no titles, so these
  // blanks are not used in date arithmetic.
  const [deDia, ateDia] = ultima ? [`${competencias[0]}-01`, [ultimoDiaDoMes(ultima), hoje].sort()[0]!] : ['', '']
  const meses = mesAMes(competencias, faturas, despesas, hoje)
  // The realised reading takes just the invoices accepted by faturaEmitidaOuPaga, while mesAMes
  // receives the whole selection. Invoices without a client share the empty key and appear as "Sem
  // cliente".
  const recebido = lerUmLado(
    agruparPor(ultima ? faturas.filter(faturaEmitidaOuPaga) : [], ({ clienteId }) => clienteId || ''),
    fatura => medirBaixas(documentoDaFatura(fatura), deDia, ateDia),
    id => nomeDoCliente(nomes, id),
  )
  const pago = lerUmLado(
    agruparPor(ultima ? despesas : [], chaveDoFornecedor),
    despesa => medirBaixas(documentoDaDespesa(despesa), deDia, ateDia),
    (chave, exemplo) => nomeDoFornecedor(nomes, chave, exemplo),
  )
  const semEmissao = recebido.baixas.filter(({ prazo }) => prazo === null).length
  // Each condition leaves false, 0, undefined or an empty string when it does not apply, and the
  // flatMap in the return discards those. The explanation of the cycle has no condition and closes
  // the list.
  const avisos = [
    !ultima && AVISO_DO_PERIODO_VAZIO,
    ultima &&
      foraDaFolha &&
      `${foraDaFolha} conta(s) da folha (salário, férias, rescisão) ficaram fora do PMP: a data delas é fixada por lei, não negociada com fornecedor. Ligue "incluir a folha" para ver com elas.`,
    semEmissao &&
      `${semEmissao} recebimento(s) de fatura sem data de emissão nem competência: contam no valor, mas não no prazo desde a emissão.`,
    filtros.empresaId &&
      'Faturas e contas sem empresa cadastrada entram em todos os recortes de empresa (a mesma régua do resto do financeiro).',
    'Ciclo financeiro = PMR − PMP (o grupo vende serviço: não há estoque, PME = 0). Positivo = a empresa financia esses dias da operação do cliente com o próprio caixa.',
  ]
  return {
    meses,
    atual: meses.at(-1) ?? null,
    deDia,
    ateDia,
    recebimento: prazoRealizado(recebido.baixas),
    porCliente: recebido.grupos,
    pagamento: prazoRealizado(pago.baixas),
    porFornecedor: pago.grupos,
    avisos: avisos.flatMap(aviso => aviso || []),
  }
}

/**
 * Null and zero are handled first because they have sentences of their own. The sign picks the
 * rest and is removed from the text: -12 reads as 12 days before paying.
 */
export function fraseDoCiclo(cicloDias: number | null): string {
  if (cicloDias === null) return 'Sem movimento suficiente nos dois lados para medir o ciclo.'
  if (cicloDias === 0) return 'A empresa recebe e paga no mesmo prazo.'
  return cicloDias > 0
    ? `A empresa recebe ${cicloDias} dia(s) depois de pagar: financia esse tempo da operação com o próprio caixa.`
    : `A empresa recebe ${-cicloDias} dia(s) antes de pagar: o fornecedor financia esse tempo.`
}

/**
 * The loose comparison covers null and undefined while letting 0 through as "0 dias". The singular
 * follows the absolute value, so -1 gives "-1 dia".
 */
export const emDias = (dias: number | null | undefined): string =>
  dias == null ? '—' : `${dias} ${Math.abs(dias) === 1 ? 'dia' : 'dias'}`
