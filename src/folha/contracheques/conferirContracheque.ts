/*
 * Checks the arithmetic of a payslip in two stages: the lines of each side must add up to that
 * side's total, and proventos minus descontos must give the líquido. Each stage returns findings
 * as pairs of sentence and difference in centavos, which conferirContracheque joins into the
 * verdict. Unreadable values become findings too and suspend the comparisons that depend on them,
 * so a bad number doesn't also show up as a false difference.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import type { VerbaDoContracheque } from './documento'

export interface ConferenciaDoContracheque {
  fecha: boolean
  motivos: string[]
  /** A maior diferença encontrada. */
  diferencaCentavos: number
}

type Achado = [motivo: string, diferenca: number]

const LADOS = {
  provento: { total: 'totalProventos', oculta: 'uma verba paga que o papel não mostra' },
  desconto: { total: 'totalDescontos', oculta: 'um desconto que o papel não mostra' },
} as const

const TOTAIS = { totalProventos: 'total de proventos', totalDescontos: 'total de descontos', liquido: 'líquido' }

type Lado = keyof typeof LADOS
type Totais = Record<keyof typeof TOTAIS, number>
type Linhas = readonly (Partial<VerbaDoContracheque> | null)[]

const emReais = (centavos: number) => `R$ ${formatarCentavosSemMoeda(centavos)}`

/**
 * An amount that is absent counts as 0, because a provento line has no desconto and the reverse; a
 * null line counts as 0 too. Negative, fractional or non-numeric values stay out of the sum and
 * become findings with difference 0.
 */
function somarLado(verbas: Linhas, lado: Lado) {
  const ilegiveis: Achado[] = []
  let soma = 0
  for (const verba of verbas) {
    const valor = verba?.[lado] ?? 0
    const descricao = verba?.descricao || '(sem descrição)'
    if (Number.isInteger(valor) && valor >= 0) soma += valor
    else ilegiveis.push([`A linha de ${lado} "${descricao}" tem um valor que não é centavo inteiro.`, 0])
  }
  return { lado, soma, ilegiveis }
}

function compararLado({ lado, soma, ilegiveis }: ReturnType<typeof somarLado>, totais: Totais): Achado[] {
  const total = totais[LADOS[lado].total]
  // With an unreadable line the sum is incomplete, so comparing it with the total would prove
  // nothing.
  if (ilegiveis.length || soma === total) return []
  const diferenca = Math.abs(total - soma)
  // A total above the sum points to a line the paper hides: lines adding up to 325312 under a
  // total of 325314 give "falta R$ 0,02".
  const oQueHa =
    total > soma
      ? `falta ${emReais(diferenca)} em linha (${LADOS[lado].oculta})`
      : `sobra ${emReais(diferenca)} em linha`
  return [
    [`As linhas de ${lado} somam ${emReais(soma)} e o total de ${lado}s é ${emReais(total)} — ${oQueHa}.`, diferenca],
  ]
}

function compararLiquido({ totalProventos, totalDescontos, liquido }: Totais): Achado[] {
  const conta = totalProventos - totalDescontos
  const diferenca = Math.abs(conta - liquido)
  const motivo = `Proventos − descontos dá ${emReais(conta)} e o líquido é ${emReais(liquido)} — diferença de ${emReais(diferenca)}.`
  return diferenca ? [[motivo, diferenca]] : []
}

/** Se as linhas dão os totais, e os totais, o líquido. Aceita qualquer coisa: confere também o que veio de fora. */
export function conferirContracheque(documento: unknown): ConferenciaDoContracheque {
  if (!ehMapa(documento)) return { fecha: false, motivos: ['O contracheque está vazio.'], diferencaCentavos: 0 }
  const verbas = (Array.isArray(documento.verbas) ? documento.verbas : []) as Linhas
  const lados = [somarLado(verbas, 'provento'), somarLado(verbas, 'desconto')]
  const totaisIlegiveis = Object.entries(TOTAIS).flatMap(([campo, rotulo]): Achado[] =>
    Number.isInteger(documento[campo]) ? [] : [[`O ${rotulo} está ilegível.`, 0]],
  )
  // The cast is relied on only when totaisIlegiveis is empty, that is, after the three totals
  // proved to be integers.
  const totais = documento as Totais
  const achados = [
    ...lados.flatMap(({ ilegiveis }) => ilegiveis),
    ...(totaisIlegiveis.length
      ? totaisIlegiveis
      : [...lados.flatMap(lado => compararLado(lado, totais)), ...compararLiquido(totais)]),
  ]
  // The 0 keeps Math.max from returning -Infinity when there are no findings. A document with
  // nothing but unreadable values fails with diferencaCentavos 0, so the verdict must be read from
  // fecha.
  return {
    fecha: !achados.length,
    motivos: achados.map(([motivo]) => motivo),
    diferencaCentavos: Math.max(0, ...achados.map(([, diferenca]) => diferenca)),
  }
}
