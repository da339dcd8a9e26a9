/*
 * Draws a bar that splits the earnings into groups of deductions and the net pay, with a legend
 * below. `fatias` adds up the deductions by group, and `graficoDosDescontos` converts each sum
 * into a share of total earnings.
 */
import type { DocumentoDePagamento } from '../documento'
import { caixa } from './blocos'
import { dinheiro } from './formatos'

/**
 * The first pattern that matches wins. INSS and IRRF must open the description; the others may
 * match anywhere in it.
 */
const GRUPOS: [RegExp, string][] = [
  [/^INSS/i, 'INSS'],
  [/^IRRF/i, 'Imposto de renda'],
  [/transporte/i, 'Vale-transporte'],
  [/refei|aliment/i, 'Alimentação'],
]

// Cinzas e hachura: o papel quase sempre sai em preto e branco.
const TONS = ['#334155', '#64748b', '#94a3b8', '#cbd5e1', '#e2e8f0', '#0f172a']
const HACHURA = 'repeating-linear-gradient(45deg,#475569 0 1px,#fff 1px 5px)'

/**
 * Groups appear in the order first met. Four named groups and "Outros descontos" make five at
 * most, so the six tones do not repeat. Net pay comes last, and a negative one counts as zero.
 */
function fatias({ verbas, liquido }: DocumentoDePagamento) {
  const somas = new Map<string, number>()
  for (const { descricao, desconto } of verbas) {
    if (!desconto || !Number.isFinite(desconto)) continue
    const nome = GRUPOS.find(([forma]) => forma.test(descricao))?.[1] ?? 'Outros descontos'
    somas.set(nome, (somas.get(nome) ?? 0) + desconto)
  }
  return [
    ...[...somas].map(([nome, centavos], i) => ({ nome, centavos, fundo: TONS[i % TONS.length] })),
    { nome: 'Líquido', centavos: liquido > 0 ? liquido : 0, fundo: HACHURA },
  ]
}

/** Para onde foi cada parte do que a pessoa ganhou. */
export function graficoDosDescontos(doc: DocumentoDePagamento): string {
  // Prevents a division by zero; the negated test also catches NaN.
  if (!(doc.totalProventos > 0)) return ''
  // A deduction of 27000 in earnings of 300000 is 9%: "9.00%" wide in the bar and "(9%)" in the
  // legend.
  const partes = fatias(doc).map(fatia => ({ ...fatia, pct: Math.max(0, (fatia.centavos / doc.totalProventos) * 100) }))
  const barra = partes.map(
    ({ nome, pct, fundo }) => `<i title="${nome}" style="width:${pct.toFixed(2)}%;background:${fundo}"></i>`,
  )
  const legenda = partes.map(
    ({ nome, centavos, pct, fundo }) =>
      `<span><i style="background:${fundo}"></i>${nome} ${dinheiro(centavos)} (${Math.round(pct)}%)</span>`,
  )
  return caixa('grafico', caixa('barra', ...barra), caixa('legenda', ...legenda))
}
