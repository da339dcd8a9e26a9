/*
 * Turns the retentions recorded on the invoice into the amounts per tax that go on the nota. Each
 * item is posted to a running nota by the entry of LANCAMENTOS for its id, and the sum is then
 * checked against the recorded total and net. The result is all or nothing: on the first problem
 * the amounts go back to zero and only problema is filled.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { TributoRetido } from '@/data/base/tributosRetidos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista, ehNumero, paraCentavos } from '../fatura/leitura'
import { aliquotasDoPcc } from '../retencoes/parametrosLegais'
import type { Fatura, ItemDeRetencao } from '../tipos'

export interface RetencoesDaNota {
  inss: number
  irrf: number
  csll: number
  pis: number
  cofins: number
  iss: { valorCentavos: number; pct: number } | null
  total: number
  problema: string | null
}

const NADA: RetencoesDaNota = { inss: 0, irrf: 0, csll: 0, pis: 0, cofins: 0, iss: null, total: 0, problema: null }

/**
 * Splits one combined retention into three taxes in proportion to their rates. If these were 1%,
 * 3% and 0,65%, 465,00 would become 100,00, 300,00 and 65,00. With soCsll true it all goes to
 * csll.
 */
function lancarPcc(nota: RetencoesDaNota, valor: number, { soCsll }: ItemDeRetencao, baseLegal?: BaseParaCalculo) {
  const aliquotas = aliquotasDoPcc(baseLegal)
  const parte = (ppm: number) => Math.round((valor * ppm) / aliquotas.total)
  const csll = soCsll === true ? valor : parte(aliquotas.csll)
  const cofins = soCsll === true ? 0 : parte(aliquotas.cofins)
  nota.csll += csll
  nota.cofins += cofins
  // pis takes what is left instead of being rounded, so the three parts always add up to valor.
  nota.pis += valor - csll - cofins
}

const LANCAMENTOS: Record<TributoRetido, typeof lancarPcc> = {
  inss(nota, valor) {
    nota.inss += valor
  },
  pcc: lancarPcc,
  irrf(nota, valor) {
    nota.irrf += valor
  },
  iss(nota, valor, { pct }) {
    // Amounts add up over several items, but pct is that of the last one. A new object is made so
    // that nothing is shared with earlier values.
    nota.iss = { valorCentavos: (nota.iss?.valorCentavos ?? 0) + valor, pct }
  },
}

/** Soma o item à nota, ou diz por que não pode. */
function lancar(nota: RetencoesDaNota, item: ItemDeRetencao, baseLegal?: BaseParaCalculo): string | null {
  if (!ehNumero(item.valorCentavos))
    return `A retenção "${item.rotulo || item.id || '?'}" da fatura está com valor ilegível.`
  const valor = inteiroPositivo(item.valorCentavos)
  // hasOwn keeps out names inherited from Object, such as toString, which a plain lookup would
  // find.
  if (!Object.hasOwn(LANCAMENTOS, item.id))
    return `A fatura tem uma retenção que a nota não sabe lançar ("${item.id}").`
  LANCAMENTOS[item.id](nota, valor, item, baseLegal)
  nota.total += valor
  return null
}

function oQueNaoFecha(fatura: Fatura, soma: number): string | null {
  const { totalRetidoCentavos: total, liquidoCentavos: liquido } = fatura.retencoes ?? {}
  const bruto = brutoDaFatura(fatura)
  const reais = (valor: unknown) => formatarCentavos(paraCentavos(valor))
  // A total or net that is not a number is not checked. With a gross of 10.000,00 and items of
  // 2.065,00, the recorded net has to be 7.935,00.
  if (ehNumero(total) && paraCentavos(total) !== soma)
    return `As retenções da fatura não fecham: o total gravado é ${reais(total)} e os itens somam ${reais(soma)}.`
  if (ehNumero(liquido) && paraCentavos(liquido) !== bruto - soma)
    return `As retenções da fatura não fecham: bruto ${reais(bruto)} − retido ${reais(soma)} ≠ líquido gravado ${reais(liquido)}.`
  return null
}

/** As que a fatura gravou ao sair, nunca as que o cliente informou ou pagou. */
export function retencoesDaNota(fatura: Fatura, baseLegal?: BaseParaCalculo): RetencoesDaNota {
  // A shallow copy is enough: the fields are numbers or null, and NADA itself must stay at zero.
  const nota = { ...NADA }
  for (const item of comoLista(fatura.retencoes?.itens)) {
    const problema = typeof item === 'object' && lancar(nota, item, baseLegal)
    if (problema) return { ...NADA, problema }
  }
  const problema = oQueNaoFecha(fatura, nota.total)
  return problema ? { ...NADA, problema } : nota
}
