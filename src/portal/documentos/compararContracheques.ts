/*
 * Compares two monthly payslips and says in words what changed between them. Each payslip is first
 * reduced to a map with one entry per item and side, earning or deduction; the two maps are then
 * matched by key, and the differences are sorted by size and cut to a maximum. The result is null
 * whenever the two cannot be compared, so callers must handle that case.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { DocumentoDePagamento, VerbaDoContracheque } from '@/folha/contracheques/documento'

export type LadoDaVerba = 'ganho' | 'desconto'

export interface VerbaSomada {
  titulo: string
  lado: LadoDaVerba
  valor: number
  /**
   * Null also when several lines were added together.
   */
  referencia: string | null
}

type ComVerbas = Pick<DocumentoDePagamento, 'verbas'>

/**
 * One payslip line can carry an amount on both sides; going through this table gives each side its
 * own entry.
 */
const CAMPOS = [
  ['ganho', 'provento'],
  ['desconto', 'desconto'],
] as const satisfies readonly (readonly [LadoDaVerba, keyof VerbaDoContracheque])[]

/** A mesma verba de dois meses: pelo código; sem ele, pelo nome. */
function verbasPorChave({ verbas }: ComVerbas): Map<string, VerbaSomada> {
  const somadas = new Map<string, VerbaSomada>()
  for (const verba of verbas)
    for (const [lado, campo] of CAMPOS) {
      const valor = verba[campo]
      // A deduction of 0 beside an earning leaves no entry, so it cannot appear later as a change.
      if (typeof valor !== 'number' || !Number.isFinite(valor) || valor === 0) continue
      // Gives keys such as 'desconto|4' or, with a missing or blank code, 'ganho|salário'. The
      // side keeps an earning and a deduction of the same code apart.
      const chave = `${lado}|${verba.codigo?.trim() || verba.descricao.trim().toLowerCase()}`
      // Two lines of 3,000 and 4,000 under one code become a single 7,000. Their reference is
      // dropped, as neither line's describes the sum.
      const antes = somadas.get(chave)
      somadas.set(
        chave,
        antes
          ? { ...antes, valor: antes.valor + valor, referencia: null }
          : { titulo: verba.descricao, lado, valor, referencia: verba.referencia?.trim() || null },
      )
    }
  return somadas
}

export interface MudancaNoContracheque {
  titulo: string
  frase: string
  porque: string
  /**
   * This month minus the previous one, so a deduction that grew is positive although it lowers the
   * pay.
   */
  diferenca: number
  lado: LadoDaVerba
}

export interface ComparacaoDeContracheques {
  diferencaDoLiquido: number
  mudancas: MudancaNoContracheque[]
  maisMudancas: number
}

type Comparavel = ComVerbas & Pick<DocumentoDePagamento, 'tipo' | 'competencia' | 'liquido'>

function fraseDaMudanca(
  este: VerbaSomada | undefined,
  anterior: VerbaSomada | undefined,
  dinheiro: typeof formatarCentavos,
) {
  // At least one side must be present: without this month's item, the earlier one is taken for
  // granted.
  if (!este) return `não veio neste mês. No anterior: ${dinheiro(anterior!.valor)}`
  if (!anterior) return `apareceu neste mês: ${dinheiro(este.valor)}`
  // Not zero here, because the caller has already discarded equal amounts.
  const diferenca = este.valor - anterior.valor
  return `${diferenca > 0 ? 'aumentou' : 'diminuiu'} ${dinheiro(Math.abs(diferenca))}`
}

/** O que mudou do mês anterior para este, do que mais pesou ao que menos pesou. */
export function compararContracheques(
  este: Comparavel | null | undefined,
  anterior: Comparavel | null | undefined,
  maximo = 4,
  dinheiro = formatarCentavos,
): ComparacaoDeContracheques | null {
  if (!este || !anterior || este.tipo !== 'mensal' || anterior.tipo !== 'mensal') return null
  if (!Number.isFinite(este.liquido) || !Number.isFinite(anterior.liquido)) return null
  // Months written as year-month sort as text in calendar order. Equal months are refused as well
  // as reversed ones.
  if (este.competencia <= anterior.competencia) return null
  const deste = verbasPorChave(este)
  const doAnterior = verbasPorChave(anterior)
  // The union of both key sets keeps items that vanished this month.
  const mudancas = [...new Set([...deste.keys(), ...doAnterior.keys()])]
    .flatMap((chave): MudancaNoContracheque[] => {
      const agora = deste.get(chave)
      const antes = doAnterior.get(chave)
      // A missing item counts as zero: a new 7,000 gives 7,000, and a vanished 5,000 gives -5,000.
      const diferenca = (agora?.valor ?? 0) - (antes?.valor ?? 0)
      if (!diferenca) return []
      const { titulo, lado } = (agora ?? antes)!
      const mudouAReferencia = agora?.referencia && antes?.referencia && agora.referencia !== antes.referencia
      return [
        {
          titulo,
          lado,
          diferenca,
          frase: fraseDaMudanca(agora, antes, dinheiro),
          porque: mudouAReferencia ? `Antes ${antes.referencia}, agora ${agora.referencia}` : '',
        },
      ]
    })
    .sort((a, b) => Math.abs(b.diferenca) - Math.abs(a.diferenca))
  // The cut comes after the sort, so what is left out is the smallest: three changes with a
  // maximum of two leave a count of 1.
  return {
    diferencaDoLiquido: este.liquido - anterior.liquido,
    mudancas: mudancas.slice(0, maximo),
    maisMudancas: Math.max(0, mudancas.length - maximo),
  }
}
