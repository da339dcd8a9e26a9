/*
 * Computes the margin of each contract in a period and compares its result with the set-up cost
 * promised in the price sheet. somasDosContratos groups invoices and costs by contract, keeping
 * apart the cost of postos whose contract is not found. comAEstruturaDoCliente then charges each
 * contract its part of the client's overhead, and margemPorContrato adds the payback time.
 */
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Contrato } from '@/faturamento/tipos'
import { type ComResultado, comAEstruturaDoCliente } from './margemClientes'
import { mesesDoPeriodo } from './mesDoContrato'
import { type MovimentoDoPeriodo, movimentoDoPeriodo, noFimDoPeriodo, type PedidoDaMargem } from './movimentoDoPeriodo'

/** O de quem não escolheu outro. */
export const ALVO_PADRAO_PCT = 10

/** O que a formação de preço prometeu para um contrato, já somado. */
export interface PromessaDaPlanilha {
  contratoId: string
  custoMensalCentavos: number
  precoMensalCentavos: number
  implantacaoCentavos?: number
  /** Quantos postos do contrato ficaram fora da soma. */
  postosSemPlanilha?: number
}

export type PedidoDosContratos = PedidoDaMargem & { planilhas?: readonly PromessaDaPlanilha[] }

export interface LinhaDaMargemDoContrato extends ComResultado {
  contratoId: string
  contratoNumero: string
  custoDeFolhaCentavos: number
  /**
   * Null when the contract has no sheet or its sheet states no set-up cost, which is different
   * from a promise of zero.
   */
  implantacaoPrevistaCentavos: number | null
  mesesParaPagarImplantacao: number | null
}

export interface MargemPorContrato {
  linhas: LinhaDaMargemDoContrato[]
  custoSemContratoCentavos: number
  postosSemContrato: string[]
}

const zerada = ({ id, numero, clienteId }: Contrato) => ({
  contratoId: id,
  contratoNumero: numero ?? '',
  clienteId,
  receitaCentavos: 0,
  custoDiretoCentavos: 0,
  custoDeFolhaCentavos: 0,
  lancamentos: 0,
})

/**
 * Only contracts touched by an invoice or a cost get a sum, so an idle contract has no row.
 */
export function somasDosContratos(contratos: readonly Contrato[], { faturas, custos }: MovimentoDoPeriodo) {
  const porId = mapaPorId(contratos)
  const somas = new Map<string, ReturnType<typeof zerada>>()
  // Creates the sum on first use and returns undefined when the contract is missing from the list,
  // which callers must handle.
  function somaDe(contratoId: string | null | undefined) {
    const contrato = porId.get(contratoId ?? '')
    if (contrato && !somas.has(contrato.id)) somas.set(contrato.id, zerada(contrato))
    return somas.get(contratoId ?? '')
  }
  for (const fatura of faturas) {
    const soma = somaDe(fatura.contratoId)
    // Revenue without a known contract is not added to any row, but if its client has rows here it
    // still weighs in that client's overhead, as the part that stayed with the client.
    if (soma) soma.receitaCentavos += brutoDaFatura(fatura)
  }
  // Keyed by posto id, so a posto with several costs is named once while each cost still enters
  // the total.
  const postosSemContrato = new Map<string, string>()
  let custoSemContratoCentavos = 0
  for (const { posto, centavos, folhaCentavos, lancamentos } of custos) {
    const soma = somaDe(posto.contratoId)
    if (!soma) {
      custoSemContratoCentavos += centavos
      postosSemContrato.set(posto.id, posto.nome || posto.id)
      continue
    }
    soma.custoDiretoCentavos += centavos
    soma.custoDeFolhaCentavos += folhaCentavos
    soma.lancamentos += lancamentos
  }
  return { somas, custoSemContratoCentavos, postosSemContrato: [...postosSemContrato.values()] }
}

/**
 * If two sheets name the same contract, the later one replaces the earlier.
 */
export const promessasPorContrato = (planilhas: readonly PromessaDaPlanilha[] = []) =>
  new Map(planilhas.map(promessa => [promessa.contratoId, promessa]))

export function margemPorContrato(pedido: PedidoDosContratos): MargemPorContrato {
  const movimento = movimentoDoPeriodo(pedido)
  const { somas, ...semContrato } = somasDosContratos(noFimDoPeriodo(pedido.contratos, pedido.ate), movimento)
  const promessas = promessasPorContrato(pedido.planilhas)
  const meses = mesesDoPeriodo(pedido.de, pedido.ate)
  const linhas = comAEstruturaDoCliente([...somas.values()], movimento).map(linha => {
    const implantacao = promessas.get(linha.contratoId)?.implantacaoCentavos ?? null
    // The result covers the whole period, so the cost is multiplied by its months before dividing.
    // A set-up cost of 12000 with a result of 9000 over 3 months gives 12000 * 3 / 9000 = 4
    // months, and fractions round up. Without a set-up cost, or with a result of zero or less,
    // there is no payback time and the value is null.
    return {
      implantacaoPrevistaCentavos: implantacao,
      mesesParaPagarImplantacao:
        implantacao && linha.resultadoCentavos > 0 ? Math.ceil((implantacao * meses) / linha.resultadoCentavos) : null,
      ...linha,
    }
  })
  return { linhas, ...semContrato }
}
