/*
 * Measures what clients owe on a given day, in two ways. agingNaData spreads each open balance
 * over age bands and adds it up by client, while dsoNaData turns the open balance into days of
 * billing over the last three months. Both take the balance as it stood on the day, so payments
 * made later do not change the picture of an earlier date.
 */
import { type Dia, diasEntre, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { somaDoCampo } from '../emitir/totais'
import {
  competenciaDaFatura,
  diaDeEmissaoDaFatura,
  saldoDaFaturaEm,
  totaisPorCompetencia,
} from '../fatura/faturaNoTempo'
import { foiFaturada } from '../fatura/situacaoDaFatura'
import {
  type FaixaDeIdade,
  faixaDeIdade,
  faixaEmAtraso,
  faixasDeIdade,
  faixaTemData,
  rotulosDaIdade,
} from '../fatura/vencimento'
import type { Fatura } from '../tipos'
import { ultimosMeses } from './periodoDaCentral'

export const MESES_DO_DSO = 3

export interface IdadeDoCliente {
  clienteId: string
  totalCentavos: number
  vencidoCentavos: number
  faturas: number
  faixas: Partial<Record<FaixaDeIdade, number>>
}

/**
 * Invoices without a readable due date go only to semData. They enter neither porCliente nor the
 * totals, which are summed from it.
 */
export function agingNaData(faturas: readonly Fatura[], dia: Dia) {
  const faixas = faixasDeIdade
    .filter(faixaTemData)
    .map(id => ({ id, rotulo: rotulosDaIdade[id], centavos: 0, faturas: 0 }))
  const semData = { id: 'sem_data' as const, rotulo: 'Sem vencimento legível', centavos: 0, faturas: 0 }
  const clientes = new Map<string, IdadeDoCliente>()
  for (const fatura of faturas) {
    const saldo = saldoDaFaturaEm(fatura, dia)
    // Settled invoices must not raise the count of a band or create a client with nothing owed.
    if (!saldo) continue
    const [id, { clienteId }] = [faixaDeIdade(fatura, dia), fatura]
    // An age that is not among the dated bands falls into semData.
    const faixa = faixas.find(uma => uma.id === id) ?? semData
    faixa.centavos += saldo
    faixa.faturas++
    if (faixa === semData) continue
    const cliente = clientes.get(clienteId) ?? {
      clienteId,
      totalCentavos: 0,
      vencidoCentavos: 0,
      faturas: 0,
      faixas: {},
    }
    clientes.set(clienteId, cliente)
    cliente.totalCentavos += saldo
    cliente.faturas++
    cliente.faixas[id] = (cliente.faixas[id] ?? 0) + saldo
    if (faixaEmAtraso(id)) cliente.vencidoCentavos += saldo
  }
  // The largest overdue amount comes first; the total owed breaks ties.
  const porCliente = [...clientes.values()].sort(
    (a, b) => b.vencidoCentavos - a.vencidoCentavos || b.totalCentavos - a.totalCentavos,
  )
  return {
    dia,
    faixas,
    semData,
    /** Com a sem vencimento, quando a há: sem ela, as idades não somam o que está em aberto. */
    idades: semData.faturas ? [...faixas, semData] : faixas,
    porCliente,
    totalCentavos: somaDoCampo(porCliente, 'totalCentavos'),
    vencidoCentavos: somaDoCampo(porCliente, 'vencidoCentavos'),
  }
}

/**
 * O mês cobra-se no dia 1º do seguinte: no último dia dele, o que já conta como faturado ainda não tinha saído, e vale pelo que se devia
 * no dia em que saiu.
 */
function saldoNaMedida(fatura: Fatura, competencia: Mes, medidoEm: Dia, hoje: Dia): number {
  const emissao = diaDeEmissaoDaFatura(fatura)
  // An invoice without an issue date gives an empty string, which is never later than medidoEm, so
  // it is measured on the ordinary day.
  const saiuDepois = emissao > medidoEm && emissao <= hoje
  const jaEraDoMes = competenciaDaFatura(fatura) <= competencia && foiFaturada(fatura)
  // For March seen on 20 April, an invoice issued on 1 April is measured on that day, so a payment
  // on the 15th does not reduce it.
  return saldoDaFaturaEm(fatura, saiuDepois && jaEraDoMes ? emissao : medidoEm)
}

/** O prazo médio de recebimento: quantos dias de faturamento estão na rua. */
export function dsoNaData(faturas: readonly Fatura[], competencia: Mes, hoje: Dia, sigla = 'DSO') {
  // ISO days sort as text, so this takes the earlier one: a month still running is measured today,
  // not at its end.
  const medidoEm = [ultimoDiaDoMes(competencia), hoje].sort()[0]!
  const meses = ultimosMeses(competencia, MESES_DO_DSO)
  const totais = totaisPorCompetencia(faturas)
  const faturadoCentavos = meses.reduce((soma, mes) => soma + (totais.get(mes)?.liquidoDeCreditosCentavos ?? 0), 0)
  // Both ends count, hence the + 1. Dates that cannot be compared give −1 + 1 = 0, and a day
  // before the period is held at zero.
  const diasDoPeriodo = Math.max(0, (diasEntre(`${meses[0]}-01`, medidoEm) ?? -1) + 1)
  const abertoCentavos = somaDe(faturas, fatura => saldoNaMedida(fatura, competencia, medidoEm, hoje))
  return {
    dias: faturadoCentavos > 0 ? Math.round((abertoCentavos / faturadoCentavos) * diasDoPeriodo) : null,
    abertoCentavos,
    faturadoCentavos,
    diasDoPeriodo,
    medidoEm,
    formula: `${sigla} = saldo a receber em ${diaBr(medidoEm)} (${formatarCentavos(abertoCentavos)}) ÷ faturado das ${MESES_DO_DSO} últimas competências (${formatarCentavos(faturadoCentavos)}) × ${diasDoPeriodo} dias`,
  }
}
