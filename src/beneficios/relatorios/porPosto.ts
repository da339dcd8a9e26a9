/*
 * Compares, for each post, what was budgeted for transport and food with what was bought and
 * realized in a month. The budget comes from the cost spreadsheet of each post, whose items are
 * recognized by their names; the other amounts are summed from the closings, and both meet by post
 * id.
 */
import { compararTexto } from '@/data/texto/basico'
import { inteiro } from '@/data/texto/numeros'
import { planilhaDeCadaPosto } from '@/vendas/planilhas/planilhaDeCadaPosto'
import type { InsumoDaPlanilha, PlanilhaDeCusto } from '@/vendas/planilhas/tipos'
import type { ApuracaoBeneficio } from '../contaCorrente/tipos'
import { registrosDe } from '../transporte/valeTransporte'

const TRANSPORTE = /transp|vale.?trans|(^|\s)vt(\s|$)/i
const ALIMENTACAO = /refei|aliment|ticket|(^|\s)v[ra](\s|$)/i

/**
 * Missing, negative or non-numeric values become 0.
 */
const positivo = (valor: unknown) => Math.max(0, Number(valor) || 0)

function orcadoDaPlanilha({ funcoes, insumos, titulo, status }: PlanilhaDeCusto) {
  const vagas = registrosDe(funcoes).reduce((soma, { quantidade }) => soma + positivo(quantidade), 0)
  // The daily price times days wins, and the monthly price is used when that product is 0.
  // Quantity counts as at least 1, and the result is multiplied by the positions unless the item
  // is per post. At 1000 a day for 22 days with 4 positions, it gives 22000 × 4 = 88000, or 22000
  // per post.
  const valor = ({ quantidade, valorDiaCentavos, dias, mensalCentavos, por }: InsumoDaPlanilha) =>
    Math.max(1, positivo(quantidade)) *
    (positivo(valorDiaCentavos) * positivo(dias) || positivo(mensalCentavos)) *
    (por === 'posto' ? 1 : vagas)
  const orcado = { vtCentavos: 0, alimentacaoCentavos: 0, planilha: titulo, status }
  for (const insumo of registrosDe(insumos)) {
    // Transport is tested first, so an item whose name fits both patterns is counted once, as
    // transport.
    if (TRANSPORTE.test(insumo.nome)) orcado.vtCentavos += Math.round(valor(insumo))
    else if (ALIMENTACAO.test(insumo.nome)) orcado.alimentacaoCentavos += Math.round(valor(insumo))
  }
  return orcado
}

export const orcadoPorPosto = (planilhas: readonly PlanilhaDeCusto[]) =>
  new Map(Array.from(planilhaDeCadaPosto(planilhas), ([postoId, planilha]) => [postoId, orcadoDaPlanilha(planilha)]))

export interface BeneficioDoPosto {
  postoId: string
  vtPrev: number
  vtReal: number
  aliPrev: number
  aliReal: number
  orcVT: number | null
  orcAli: number | null
}

/** Das apurações de um mesmo mês: o orçado é mensal. */
export function beneficioDosPostos(
  apuracoes: readonly ApuracaoBeneficio[],
  orcados: ReturnType<typeof orcadoPorPosto>,
  nomeDoPosto: (postoId: string) => string,
): BeneficioDoPosto[] {
  const postos = new Map<string, BeneficioDoPosto>()
  for (const [postoId, beneficios] of apuracoes.flatMap(({ porPosto }) => Object.entries(porPosto ?? {}))) {
    const orcado = orcados.get(postoId)
    // A null budget means the post has no spreadsheet; 0 means it has one without a matching item.
    const posto = postos.get(postoId) ?? {
      postoId,
      vtPrev: 0,
      vtReal: 0,
      aliPrev: 0,
      aliReal: 0,
      orcVT: orcado?.vtCentavos ?? null,
      orcAli: orcado?.alimentacaoCentavos ?? null,
    }
    for (const [beneficio, { previstoCentavos, realizadoCentavos }] of Object.entries(beneficios)) {
      // Whatever is not VT is added to food.
      posto[beneficio === 'VT' ? 'vtPrev' : 'aliPrev'] += inteiro(previstoCentavos)
      posto[beneficio === 'VT' ? 'vtReal' : 'aliReal'] += inteiro(realizadoCentavos)
    }
    postos.set(postoId, posto)
  }
  return [...postos.values()].sort((a, b) => compararTexto(nomeDoPosto(a.postoId), nomeDoPosto(b.postoId)))
}
