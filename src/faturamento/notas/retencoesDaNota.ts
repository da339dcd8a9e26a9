import type { BaseParaCalculo } from '@/data/base/linhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista, ehNumero, paraCentavos } from '../fatura/leitura'
import { aliquotasCsrf } from '../retencoes/parametrosLegais'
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

/** Soma o item à nota, ou diz por que não pode. */
function lancar(nota: RetencoesDaNota, item: ItemDeRetencao, baseLegal?: BaseParaCalculo): string | null {
  if (!ehNumero(item.valorCentavos))
    return `A retenção "${item.rotulo || item.id || '?'}" da fatura está com valor ilegível.`
  const valor = inteiroPositivo(item.valorCentavos)
  nota.total += valor
  if (item.id === 'inss' || item.id === 'irrf') nota[item.id] += valor
  else if (item.id === 'iss') nota.iss = { valorCentavos: (nota.iss?.valorCentavos ?? 0) + valor, pct: item.pct }
  else if (item.id !== 'pcc') return `A fatura tem uma retenção que a nota não sabe lançar ("${item.id}").`
  else if (item.soCsll === true) nota.csll += valor
  else {
    const aliquotas = aliquotasCsrf(baseLegal)
    const parte = (ppm: number) => Math.round((valor * ppm) / aliquotas.total)
    const csll = parte(aliquotas.csll)
    const cofins = parte(aliquotas.cofins)
    nota.csll += csll
    nota.cofins += cofins
    nota.pis += valor - csll - cofins
  }
  return null
}

function oQueNaoFecha(fatura: Fatura, soma: number): string | null {
  const { totalRetidoCentavos: total, liquidoCentavos: liquido } = fatura.retencoes ?? {}
  const bruto = brutoDaFatura(fatura)
  const reais = (valor: unknown) => formatarCentavos(paraCentavos(valor))
  if (ehNumero(total) && paraCentavos(total) !== soma)
    return `As retenções da fatura não fecham: o total gravado é ${reais(total)} e os itens somam ${reais(soma)}.`
  if (ehNumero(liquido) && paraCentavos(liquido) !== bruto - soma)
    return `As retenções da fatura não fecham: bruto ${reais(bruto)} − retido ${reais(soma)} ≠ líquido gravado ${reais(liquido)}.`
  return null
}

/** As que a fatura gravou ao sair, nunca as que o cliente informou ou pagou. */
export function retencoesDaNota(fatura: Fatura, baseLegal?: BaseParaCalculo): RetencoesDaNota {
  const nota = { ...NADA }
  for (const item of comoLista(fatura.retencoes?.itens)) {
    const problema = typeof item === 'object' && lancar(nota, item, baseLegal)
    if (problema) return { ...NADA, problema }
  }
  const problema = oQueNaoFecha(fatura, nota.total)
  return problema ? { ...NADA, problema } : nota
}
