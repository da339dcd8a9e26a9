/*
 * Computes the margin of each client in a period: gross invoiced revenue, minus direct cost, minus
 * a share of the overhead proportional to revenue. movimentoDoPeriodo supplies invoices, costs and
 * overhead; linhasDosClientes adds them up per client and comResultado derives the results. The
 * readings by posto and by contract pass their own sums to comAEstruturaDoCliente, which starts
 * from the same client shares, so the overhead agrees between them.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { ratearPorPeso } from '@/data/empresa/ratearPorPeso'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { percentualSobre } from '../percentual'
import { type MovimentoDoPeriodo, movimentoDoPeriodo, type PedidoDaMargem } from './movimentoDoPeriodo'

export const SEM_CLIENTE = '__sem__'

interface SomaDoCliente {
  clienteId: string
  receitaCentavos: number
  custoDiretoCentavos: number
}

interface Resultado {
  margemDiretaCentavos: number
  margemDiretaPct: number
  rateioCentavos: number
  resultadoCentavos: number
  resultadoPct: number
}

export type ComResultado = SomaDoCliente & Resultado

export interface LinhaDaMargemDoCliente extends ComResultado {
  faturas: number
  lancamentos: number
}

export interface MargemPorCliente {
  linhas: LinhaDaMargemDoCliente[]
  estruturaCentavos: number
  receitaTotalCentavos: number
  avisos: string[]
}

/**
 * With revenue of 1000, direct cost of 600 and a share of 100, the direct margin is 400 and the
 * result 300. A percentage that cannot be computed becomes 0. As soma is spread last, it must not
 * already hold any of these fields, or its old values would win.
 */
function comResultado<T extends SomaDoCliente>(soma: T, rateioCentavos: number): T & Resultado {
  const margemDiretaCentavos = soma.receitaCentavos - soma.custoDiretoCentavos
  const resultadoCentavos = margemDiretaCentavos - rateioCentavos
  // O que já existe vem por último: cada campo novo posto depois dele custa muito mais.
  return {
    margemDiretaCentavos,
    rateioCentavos,
    resultadoCentavos,
    margemDiretaPct: percentualSobre(margemDiretaCentavos, soma.receitaCentavos) ?? 0,
    resultadoPct: percentualSobre(resultadoCentavos, soma.receitaCentavos) ?? 0,
    ...soma,
  }
}

/**
 * Rows without revenue come first, since their percentage of 0 would otherwise place them above
 * clients that lose money. Then the lowest percentage leads, and ties go to the lowest result in
 * centavos.
 */
const doPiorAoMelhor = (a: ComResultado, b: ComResultado) =>
  Number(a.receitaCentavos > 0) - Number(b.receitaCentavos > 0) ||
  a.resultadoPct - b.resultadoPct ||
  a.resultadoCentavos - b.resultadoCentavos

const pesos = (somas: readonly SomaDoCliente[]) => somas.map(({ receitaCentavos }) => ({ peso: receitaCentavos }))

const receitaDe = (somas: readonly SomaDoCliente[]) => somas.reduce((total, soma) => total + soma.receitaCentavos, 0)

function linhasDosClientes({ faturas, custos, estruturaCentavos }: MovimentoDoPeriodo): LinhaDaMargemDoCliente[] {
  const porCliente = new Map<string, Omit<LinhaDaMargemDoCliente, keyof Resultado>>()
  function somaDe(clienteId: string) {
    if (!porCliente.has(clienteId))
      porCliente.set(clienteId, { clienteId, receitaCentavos: 0, faturas: 0, custoDiretoCentavos: 0, lancamentos: 0 })
    return porCliente.get(clienteId)!
  }
  for (const fatura of faturas) {
    // Invoices without a client share one row under SEM_CLIENTE, which also weighs in the division
    // of the overhead.
    const soma = somaDe(fatura.clienteId || SEM_CLIENTE)
    soma.receitaCentavos += brutoDaFatura(fatura)
    soma.faturas++
  }
  for (const { posto, centavos, lancamentos } of custos) {
    const soma = somaDe(posto.clienteId)
    soma.custoDiretoCentavos += centavos
    soma.lancamentos += lancamentos
  }
  const somas = [...porCliente.values()]
  // The shares come back in the order of somas and are matched by index, so the sort has to wait
  // until after the map.
  const rateios = ratearPorPeso(pesos(somas), estruturaCentavos)
  return somas.map((soma, i) => comResultado(soma, rateios[i]!)).sort(doPiorAoMelhor)
}

export function margemClientes(pedido: PedidoDaMargem): MargemPorCliente {
  const movimento = movimentoDoPeriodo(pedido)
  const linhas = linhasDosClientes(movimento)
  // Counts clients with cost and no positive revenue; the notice is added only when there is at
  // least one.
  const semFatura = linhas.filter(linha => linha.receitaCentavos <= 0 && linha.custoDiretoCentavos > 0).length
  const aviso = `${semFatura} cliente(s) com custo lançado e NENHUMA fatura no período — posto rodando sem faturar, ou fatura ainda não emitida.`
  return {
    linhas,
    estruturaCentavos: movimento.estruturaCentavos,
    receitaTotalCentavos: receitaDe(linhas),
    avisos: [...movimento.avisos, ...(semFatura ? [aviso] : [])],
  }
}

/** Reparte a estrutura de cada cliente entre os postos ou contratos dele: assim as leituras fecham no centavo. */
export function comAEstruturaDoCliente<T extends SomaDoCliente>(somas: readonly T[], movimento: MovimentoDoPeriodo) {
  // The client rows are worked out again from the same movement, to know how much overhead each
  // client received before splitting it further.
  const clientes = new Map(linhasDosClientes(movimento).map(linha => [linha.clienteId, linha]))
  return [...agruparPor(somas, ({ clienteId }) => clienteId)]
    .flatMap(([clienteId, doCliente]) => {
      const { receitaCentavos = 0, rateioCentavos = 0 } = clientes.get(clienteId) ?? {}
      // Revenue of the client that reached none of these sums keeps its own weight, so its
      // overhead is not pushed onto the others. With client revenue of 1000, sums of 600 and 300,
      // and a share of 50, the weights are 600, 300 and 100: the sums get 30 and 15, and 5 stays
      // with the client.
      const ficouNoCliente = { peso: receitaCentavos - receitaDe(doCliente) }
      const rateios = ratearPorPeso([...pesos(doCliente), ficouNoCliente], rateioCentavos)
      return doCliente.map((soma, i) => comResultado(soma, rateios[i]!))
    })
    .sort(doPiorAoMelhor)
}
