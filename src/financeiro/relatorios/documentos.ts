/*
 * Gives invoices and expenses one common shape, so that a statement can treat receivables and
 * payables with the same code. Fixed facts such as dates and the original value are computed at
 * once, while saldo and baixas are functions that work out the answer from the source record for
 * whatever day or interval is asked. Credit notes and cancellation are filled in for invoices; an
 * expense carries them empty.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { creditoDaFatura, liquidoDaFatura, notasDeCreditoParaExibir } from '@/faturamento/fatura/dinheiroDaFatura'
import {
  diaDaQuitacao,
  diaDeEmissaoDaFatura,
  diaDoCancelamentoDaFatura,
  recebimentosNoPeriodo,
  saldoDaFaturaEm,
} from '@/faturamento/fatura/faturaNoTempo'
import { lerVencimento, vencimentoEstimado } from '@/faturamento/fatura/vencimento'
import { diaDaUltimaBaixa } from '@/faturamento/receber/diaDaUltimaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { diaDaData } from '../demonstrativos/dinheiroDosTitulos'
import {
  dataDeReferenciaDaDespesa,
  pagamentosNoPeriodo,
  saldoDaDespesaNaData,
  valorDevidoDaDespesa,
} from '../saldoDaDespesa'

/** Uma fatura ou uma conta, vistas do mesmo jeito. O dia que não se sabe é "". */
export interface DocumentoDeTerceiro {
  id: string
  documento: string
  descricao: string
  /**
   * A document with an empty value here can't be placed in time, and extratoDeTerceiro leaves it
   * out and counts it in a notice.
   */
  nascimento: Dia
  vencimento: Dia
  /** Como se conta o vencimento de que o cliente ainda não sabe o dia. */
  regraDoVencimento?: string
  /** O que se devia ao nascer: sem retenções nem desconto, e antes das notas de crédito. */
  valor: number
  /**
   * Callers take this function out of the object and call it alone, so an implementation must not
   * depend on this.
   */
  saldo(dia: Dia): number
  /**
   * Without bounds it gives the settlements of the whole life of the document. The charges come
   * apart from the principal because they do not reduce the debt.
   */
  baixas(de?: Dia, ate?: Dia): { em: Dia; principal: number; encargos: number }[]
  creditos: { em: Dia; valor: number; motivo: string }[]
  /**
   * Empty when the document was not cancelled, which callers also use as the test for it.
   */
  cancelamento: Dia
  quitacao: Dia
}

const comoBaixa = (baixa: { em: Dia; principalCentavos: number; encargosCentavos: number }) => ({
  em: baixa.em,
  principal: baixa.principalCentavos,
  encargos: baixa.encargosCentavos,
})

export function documentoDaFatura(fatura: Fatura): DocumentoDeTerceiro {
  const referencia = mesBr(fatura.competencia)
  // The value adds the credit notes back to the net: a net of 900 with a credit of 100 is born as
  // 1000, and the 100 goes in creditos as a later reduction. Notes without a day or without a
  // positive value are not listed.
  return {
    id: fatura.id,
    documento: fatura.numero ? `NF ${fatura.numero}` : 'Fatura',
    descricao: [referencia && `ref. ${referencia}`, fatura.descricao].filter(Boolean).join(' · '),
    nascimento: diaDeEmissaoDaFatura(fatura),
    vencimento: lerVencimento(fatura).dia || '',
    regraDoVencimento: vencimentoEstimado(fatura)?.regra,
    valor: liquidoDaFatura(fatura) + creditoDaFatura(fatura),
    saldo: dia => saldoDaFaturaEm(fatura, dia),
    baixas: (de, ate) => recebimentosNoPeriodo(fatura, de, ate).map(comoBaixa),
    creditos: notasDeCreditoParaExibir(fatura)
      .map(nota => ({ em: diaNoFuso(nota.em), valor: nota.centavos, motivo: nota.motivo || nota.descricao }))
      .filter(({ em, valor }) => em && valor > 0),
    cancelamento: faturaCancelada(fatura) ? diaDoCancelamentoDaFatura(fatura) : '',
    quitacao: diaDaQuitacao(fatura),
  }
}

/**
 * The settlement day is that of the last payment, and dataPagamento serves when the payments give
 * none. With no regraDoVencimento, the due date is taken as certain.
 */
export const documentoDaDespesa = (despesa: Despesa): DocumentoDeTerceiro => ({
  id: despesa.id,
  documento: despesa.referencia ? `Doc. ${despesa.referencia}` : 'Conta',
  descricao: despesa.descricao ?? '',
  nascimento: dataDeReferenciaDaDespesa(despesa) ?? '',
  vencimento: diaDaData(vencimentoDaDespesa(despesa)),
  valor: valorDevidoDaDespesa(despesa),
  saldo: dia => saldoDaDespesaNaData(despesa, dia),
  baixas: (de, ate) => pagamentosNoPeriodo(despesa, de, ate).map(comoBaixa),
  creditos: [],
  cancelamento: '',
  quitacao: diaDaUltimaBaixa(pagamentosNoPeriodo(despesa)) ?? diaDaData(despesa.dataPagamento),
})
