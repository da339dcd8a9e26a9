/*
 * Works out how much of a transport or meal benefit is discounted from the person, and writes the
 * sentences that explain or question it. Stored rules may be partial or malformed, so the
 * calculation, the labels and the warnings all pass them through the same normalization first, and
 * a rule without a known base becomes null. Amounts are in cents and percentages are plain numbers
 * such as 6 for 6%. The legal ceilings only generate warnings; the discount itself is limited by
 * the benefit's value, not by them.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { aplicarAliquota, inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import type { BaseDoDesconto, PerfilBeneficio, RegraDeDesconto, TipoDeVale } from '../tipos'

/** Lei 7.418/85, art. 4º, parágrafo único: a parte do empregado não passa disto do salário-base. */
export const TETO_LEGAL_DO_VT_PCT = 6
const TETO_DO_PAT_PCT = 20

/**
 * Besides feeding labels and explanations, this list defines which bases are accepted:
 * normalization looks the stored base up here, and one that is not found makes the whole rule
 * null.
 */
export const BASES_DE_DESCONTO: readonly { base: BaseDoDesconto; rotulo: string; explicacao: string }[] = [
  {
    base: 'salario',
    rotulo: '% do salário-base',
    explicacao: 'Percentual do salário-base, sem passar do custo do vale (a regra da lei do vale-transporte).',
  },
  {
    base: 'usado',
    rotulo: '% do valor usado',
    explicacao: 'Percentual do valor que a pessoa usou no mês (os dias trabalhados).',
  },
  {
    base: 'recarga',
    rotulo: '% do valor recarregado',
    explicacao: 'Percentual do que foi recarregado no cartão (o pedido), mesmo que a pessoa tenha usado menos.',
  },
  {
    base: 'fixo',
    rotulo: 'valor fixo por mês',
    explicacao: 'O mesmo valor todo mês, sem passar do valor recarregado.',
  },
  { base: 'nenhum', rotulo: 'sem desconto', explicacao: 'A empresa banca o benefício inteiro.' },
]

/** `legado`: não há regra guardada, só o percentual de coparticipação. */
export type RegraDoPerfil = RegraDeDesconto & { legado?: boolean }
type TalvezRegra = Partial<RegraDoPerfil> | null | undefined

/**
 * `Number.isFinite` does not convert, so the text '6', NaN and Infinity are all refused.
 */
export const ehNumero = (valor: unknown): valor is number => Number.isFinite(valor)
/** Guardado, mas não como número: conta como zero, e isso tem de ser dito. */
export const ehIlegivel = (valor: unknown): boolean => valor !== undefined && valor !== null && !ehNumero(valor)
/**
 * Clamps to the range: 120 becomes 100 and -5 becomes 0. What is not a number gives null, which
 * keeps "no percentage" distinct from a real 0 until each caller decides.
 */
const deZeroACem = (pct: unknown): number | null => (ehNumero(pct) ? Math.min(100, Math.max(0, pct)) : null)

/** Em inteiros: em ponto flutuante, 4,1% de 500,00 truncaria para 20,49. */
export const parteEmCentavos = (centavos: number, pct: number, arredondamento?: string | null): number =>
  aplicarAliquota(
    inteiroPositivo(centavos),
    Math.round(pct * 10_000),
    arredondamento === 'paraBaixo' ? 'trunca' : 'metade_para_cima',
  ) ?? 0

export function normalizarRegraDeDesconto(regra: TalvezRegra) {
  const base = BASES_DE_DESCONTO.find(conhecida => conhecida.base === regra?.base)?.base
  // Only these three fields survive. The `legado` mark is lost here, so whoever needs it must read
  // the rule as it was before normalization.
  return base ? { base, pct: deZeroACem(regra?.pct), fixoCentavos: inteiroPositivo(regra?.fixoCentavos) } : null
}

/**
 * For each meal benefit, the field with the full rule and the older-style percentage used when
 * that rule is absent or has no known base.
 */
const CAMPOS_DO_PERFIL = {
  VR: ['vrDesconto', 'vrCoparticipacaoPct'],
  VA: ['vaDesconto', 'vaCoparticipacaoPct'],
} as const

export function regraDeDescontoNoPerfil(
  perfil: Partial<PerfilBeneficio> | null | undefined,
  beneficio: 'VT' | TipoDeVale,
): RegraDoPerfil | null {
  // VT has no coparticipation percentage to fall back on, so its result may be null; for VR and VA
  // there is always a rule, at worst 0% of the used value.
  if (beneficio === 'VT') return normalizarRegraDeDesconto(perfil?.vtDesconto)
  const [regra, coparticipacao] = CAMPOS_DO_PERFIL[beneficio]
  return (
    normalizarRegraDeDesconto(perfil?.[regra]) ?? {
      base: 'usado',
      pct: deZeroACem(perfil?.[coparticipacao]) ?? 0,
      legado: true,
    }
  )
}

/** O que se pode guardar só como o percentual de coparticipação. */
export const cabeNaCoparticipacao = (regra: TalvezRegra): boolean =>
  (normalizarRegraDeDesconto(regra)?.base ?? 'usado') === 'usado'

export function rotuloDaRegraDeDesconto(talvez: TalvezRegra): string | null {
  // All five texts are built and one is picked by base, which is why a missing percentage has to
  // become 0 even for bases that do not use it.
  const regra = normalizarRegraDeDesconto(talvez)
  if (!regra) return null
  const pct = percentualEmTexto(regra.pct ?? 0)
  return {
    nenhum: 'sem desconto',
    fixo: `${formatarCentavos(regra.fixoCentavos)} fixo por mês`,
    usado: `${pct} do valor usado`,
    recarga: `${pct} do valor recarregado`,
    salario: `${pct} do salário-base`,
  }[regra.base]
}

interface BasesDoDesconto {
  salarioCentavos?: number | null
  usadoCentavos: number
  recargaCentavos?: number | null
}

export interface DescontoCalculado {
  centavos: number
  explicacao: string
}

/** Quanto se desconta da pessoa; nulo quando a regra não diz de quê. */
export function descontoPelaRegra(talvez: TalvezRegra, bases: BasesDoDesconto): DescontoCalculado | null {
  const regra = normalizarRegraDeDesconto(talvez)
  if (!regra) return null
  const usado = inteiroPositivo(bases.usadoCentavos)
  // The recharge is taken as at least the used value. With 20000 used and a recharge missing or of
  // 15000, it counts as 20000.
  const recarregado = Math.max(usado, inteiroPositivo(bases.recargaCentavos))
  // Applies the percentage to the base and cuts the result at the limit. A salary of 300000 at 6%
  // gives 18000; if only 15000 was used, the discount is 15000.
  const parteDe = (base: number, limite: number, nota = ''): DescontoCalculado => {
    const centavos = Math.min(limite, parteEmCentavos(base, regra.pct ?? 0))
    const conta = `${rotuloDaRegraDeDesconto(regra)} (${formatarCentavos(base)})${nota}`
    return { centavos, explicacao: `${conta} = ${formatarCentavos(centavos)}` }
  }
  switch (regra.base) {
    case 'nenhum':
      return { centavos: 0, explicacao: 'sem desconto: a empresa banca o benefício inteiro' }
    case 'fixo': {
      const fixo = regra.fixoCentavos
      // The note appears only when the cut happens: a fixed 25000 against 20000 recharged
      // discounts 20000 and says so.
      const cortado = fixo > recarregado ? ` (limitado ao recarregado, ${formatarCentavos(recarregado)})` : ''
      return {
        centavos: Math.min(fixo, recarregado),
        explicacao: `valor fixo de ${formatarCentavos(fixo)} por mês${cortado}`,
      }
    }
    case 'usado':
      return parteDe(usado, recarregado)
    case 'recarga':
      return parteDe(recarregado, recarregado)
    case 'salario':
      // Without a salary the answer is a zero with its explanation, not null: null means there is
      // no usable rule, and would send a meal benefit to the coparticipation path.
      return ehNumero(bases.salarioCentavos)
        ? parteDe(bases.salarioCentavos, usado, ', sem passar do valor usado')
        : { centavos: 0, explicacao: 'sem salário-base na ficha: o desconto pelo salário saiu zero' }
  }
}

interface ValoresDaPessoa {
  salarioCentavos?: number | null
  descontoCentavos?: number | null
  beneficioCentavos?: number | null
}

type RegraNormalizada = NonNullable<ReturnType<typeof normalizarRegraDeDesconto>>

export function avisoDoTetoDoVt({ salarioCentavos, descontoCentavos }: ValoresDaPessoa): string[] {
  // Both numbers are needed for a comparison; when either is missing there is no warning.
  if (!ehNumero(salarioCentavos) || !ehNumero(descontoCentavos)) return []
  // With a salary of 200000 the ceiling is 12000: a discount of 12000 passes in silence and 12001
  // is reported.
  const teto = parteEmCentavos(salarioCentavos, TETO_LEGAL_DO_VT_PCT)
  return Math.round(descontoCentavos) > teto
    ? [
        `O desconto do VT (${formatarCentavos(descontoCentavos)}) passa de ${TETO_LEGAL_DO_VT_PCT}% do salário-base (${formatarCentavos(teto)}), o teto da Lei 7.418/85.`,
      ]
    : []
}

/**
 * Judges the choice of base and percentage alone, without any person's values, so it also serves
 * while the rule is being set up.
 */
function avisoDaBaseDoVt({ base, pct }: RegraNormalizada): string[] {
  if (base === 'nenhum') return []
  if (base !== 'salario')
    return [
      `A lei do vale-transporte fala em até ${TETO_LEGAL_DO_VT_PCT}% do salário básico. Outra base pode descontar mais que isso de quem ganha pouco: o sistema calcula como escolhido e avisa na folha de quem passar do teto.`,
    ]
  return pct !== null && pct > TETO_LEGAL_DO_VT_PCT
    ? [
        `A Lei 7.418/85 (art. 4º, parágrafo único) limita a parte do empregado a ${TETO_LEGAL_DO_VT_PCT}% do salário básico; ${percentualEmTexto(pct)} passa disso. O que passar é risco trabalhista — confira com o contador ou a convenção.`,
      ]
    : []
}

function avisoDoPat(vale: TipoDeVale, { base, pct, fixoCentavos }: RegraNormalizada, beneficio: number): string[] {
  const dizer = (oQuePassa: string) => [
    `Na empresa inscrita no PAT, o desconto do ${vale} do trabalhador tem teto de ${TETO_DO_PAT_PCT}% do benefício; ${oQuePassa} — confira com o contador.`,
  ]
  // A percentage of the used or the recharged value can be compared directly with the ceiling;
  // exactly 20% gives no warning.
  if ((base === 'usado' || base === 'recarga') && pct !== null && pct > TETO_DO_PAT_PCT)
    return dizer(`${percentualEmTexto(pct)} passa disso`)
  // Multiplying both sides avoids a division and its rounding. For a benefit of 50000, a fixed
  // 10001 gives 1000100 against 1000000 and is reported, while 10000 is not. Without a known
  // benefit value there is nothing to compare.
  if (base === 'fixo' && beneficio > 0 && fixoCentavos * 100 > beneficio * TETO_DO_PAT_PCT)
    return dizer(
      `${formatarCentavos(fixoCentavos)} por mês passa de ${TETO_DO_PAT_PCT}% de ${formatarCentavos(beneficio)} (${formatarCentavos(parteEmCentavos(beneficio, TETO_DO_PAT_PCT))})`,
    )
  return []
}

/** Nunca travam. Os de VR e VA só interessam à empresa inscrita no PAT, e é quem chama que sabe se ela está. */
export function avisosDaRegraDeDesconto(
  beneficio: 'VT' | TipoDeVale,
  talvez: TalvezRegra,
  valores: ValoresDaPessoa = {},
): string[] {
  const regra = normalizarRegraDeDesconto(talvez)
  if (!regra) return []
  return beneficio === 'VT'
    ? [...avisoDaBaseDoVt(regra), ...avisoDoTetoDoVt(valores)]
    : avisoDoPat(beneficio, regra, inteiroPositivo(valores.beneficioCentavos))
}

/** A parte da pessoa num VR ou VA do perfil: a regra dele, ou a coparticipação. */
export function descontoDeVrVa(
  regra: TalvezRegra,
  { brutoCentavos, ...bases }: { brutoCentavos: number } & Omit<BasesDoDesconto, 'usadoCentavos'>,
): { centavos: number; pct: number; texto: string } {
  const bruto = inteiroPositivo(brutoCentavos)
  const pct = deZeroACem(regra?.pct) ?? 0
  // The gross value plays the part of the used value. A legacy rule skips this calculation even
  // though its base is valid, so that its text speaks of coparticipation; a null rule ends up on
  // the same path.
  const pelaRegra = regra?.legado ? null : descontoPelaRegra(regra, { ...bases, usadoCentavos: bruto })
  if (!pelaRegra) {
    const centavos = parteEmCentavos(bruto, pct)
    return { centavos, pct, texto: `; coparticipação de ${percentualEmTexto(pct)} = ${formatarCentavos(centavos)}` }
  }
  const { centavos, explicacao } = pelaRegra
  const doValor = regra?.base === 'usado' || regra?.base === 'recarga'
  // For the fixed and salary bases the percentage returned is the effective one, to two decimals:
  // 4500 of 30000 gives 1500, then 15. A gross value of zero would divide by zero, hence the 0.
  const equivalente = bruto ? Math.round((centavos * 10_000) / bruto) / 100 : 0
  return { centavos, pct: doValor ? pct : equivalente, texto: `; desconto da pessoa: ${explicacao}` }
}
