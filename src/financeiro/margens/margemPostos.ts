/*
 * Computes the margin of each posto in a period. Costs arrive already tied to a posto, but an
 * invoice may name just a contract, so postoDasFaturas decides which posto its revenue belongs to,
 * if one can be told. Revenue that fits no posto is totalled separately instead of being spread.
 * The sums then go through comAEstruturaDoCliente, where that loose revenue still holds its weight
 * in the client's overhead.
 */
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { lembrando } from '@/data/texto/lembrando'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { abertosNoMes } from './abertosNoMes'
import { type ComResultado, comAEstruturaDoCliente } from './margemClientes'
import {
  movimentoDoPeriodo,
  noFimDoPeriodo,
  type PedidoDaMargem,
  type PostoDaMargem,
  postosNoMes,
} from './movimentoDoPeriodo'

/** O posto que mudou de cliente no período tem uma linha para cada um. */
export interface LinhaDaMargemDoPosto extends ComResultado {
  postoId: string
  postoNome: string
  custoDeFolhaCentavos: number
}

export interface MargemPorPosto {
  linhas: LinhaDaMargemDoPosto[]
  receitaNaoAtribuidaCentavos: number
}

/** O posto que a fatura diz, ou o único do contrato dela nesse mês. Entre vários não se adivinha. */
function postoDasFaturas({ postos }: PedidoDaMargem) {
  const noMes = postosNoMes(postos)
  const porContrato = lembrando(mes => agruparPor(noFimDoPeriodo(postos, mes), ({ contratoId }) => contratoId ?? ''))
  // Remembers the open postos by contract and month, because abertosNoMes goes through the days of
  // the month for each posto and many invoices can ask the same question.
  const lidos = new Map<string, readonly PostoDaMargem[]>()
  function doContratoNoMes(contratoId: string, mes: Mes): readonly PostoDaMargem[] {
    const doContrato = porContrato(mes).get(contratoId) ?? []
    // With none or just one posto there is nothing to choose between, so the daily check is
    // skipped and a single posto is accepted even if it was not open that month.
    if (doContrato.length < 2) return doContrato
    const chave = `${contratoId} ${mes}`
    // Se nenhum esteve aberto, não se sabe.
    const abertos = lidos.get(chave) ?? abertosNoMes(doContrato, mes)
    lidos.set(chave, abertos)
    // Returning the whole group, which has at least two postos here, makes the caller see an
    // ambiguity and leave the revenue unassigned.
    return abertos.length ? abertos : doContrato
  }
  return (fatura: Fatura) => {
    const { postoId, contratoId, clienteId } = fatura
    const mes = competenciaDaFatura(fatura)
    const doContrato = !postoId && contratoId ? doContratoNoMes(contratoId, mes) : []
    // A second posto is enough to prove the doubt. With three postos in the contract and one open
    // in the month, that one gets the revenue; with two open, none does.
    const [posto, outro] = postoId ? [noMes(postoId, mes)] : doContrato
    // The client must match too, even when the invoice names the posto, so revenue never lands on
    // a row of a different client.
    return !outro && clienteId && posto?.clienteId === clienteId ? posto : undefined
  }
}

const zerada = ({ id, nome = '', clienteId }: PostoDaMargem) => ({
  postoId: id,
  postoNome: nome,
  clienteId: clienteId ?? '',
  receitaCentavos: 0,
  custoDiretoCentavos: 0,
  custoDeFolhaCentavos: 0,
})

export function margemPostos(pedido: PedidoDaMargem): MargemPorPosto {
  const movimento = movimentoDoPeriodo(pedido)
  const postoDe = postoDasFaturas(pedido)
  const somas = new Map<string, ReturnType<typeof zerada>>()
  function somaDe(posto: PostoDaMargem) {
    // The client is part of the key, so a posto p that moved from client a to b in the period
    // keeps two sums, 'p a' and 'p b', and each takes part in the overhead of its own client.
    const chave = `${posto.id} ${posto.clienteId}`
    const soma = somas.get(chave) ?? zerada(posto)
    somas.set(chave, soma)
    return soma
  }
  for (const { posto, centavos, folhaCentavos } of movimento.custos) {
    const soma = somaDe(posto)
    soma.custoDiretoCentavos += centavos
    soma.custoDeFolhaCentavos += folhaCentavos
  }
  let receitaNaoAtribuidaCentavos = 0
  for (const fatura of movimento.faturas) {
    const posto = postoDe(fatura)
    if (posto) somaDe(posto).receitaCentavos += brutoDaFatura(fatura)
    else receitaNaoAtribuidaCentavos += brutoDaFatura(fatura)
  }
  return { linhas: comAEstruturaDoCliente([...somas.values()], movimento), receitaNaoAtribuidaCentavos }
}

/**
 * Gives an empty string when there is nothing to warn about. Only rows with some direct cost count
 * as lacking payroll, so a posto without any cost raises no notice.
 */
export function avisosDaMargemDosPostos({ linhas, receitaNaoAtribuidaCentavos: solta }: MargemPorPosto): string {
  const semFolha = linhas.filter(linha => linha.custoDiretoCentavos > 0 && linha.custoDeFolhaCentavos === 0).length
  return [
    solta > 0 && `${formatarCentavos(solta)} de receita não entrou em posto nenhum`,
    semFolha > 0 && `${pluralizar(semFolha, 'posto está', 'postos estão')} sem custo de folha`,
  ]
    .filter(Boolean)
    .join(' · ')
}
