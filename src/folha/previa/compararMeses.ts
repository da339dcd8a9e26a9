/*
 * Compares the net pay of each person in two months and picks out who strays from the general
 * movement. People are paired by id, each pair gives a percentage change, and the median of those
 * changes sets the range that counts as normal. Whoever is in only one month is listed apart, with
 * the reason for leaving when there is one. The breakdown by verba is handed out as functions, so
 * its cost is paid only when someone asks for it.
 */
import type { Mes } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarPercentual } from '@/data/texto/numeros'
import { AVOS_DO_MES } from '../salario/avosDoMes'

export interface LinhaComparada {
  funcionarioId: string
  funcionarioNome: string
  postoNome: string
  liquido: number
  avosPagos: number
  /** Pedem-se só as de quem se mostra: são milhares de pessoas. */
  verbas: () => readonly { rotulo: string; centavos: number }[]
}

/** Faz da distância mediana um desvio padrão que um único caso extremo não arrasta. */
const DESVIO_POR_DISTANCIA = 1.4826
const DESVIOS_DE_FOLGA = 3
/**
 * Keeps the range open when almost everyone moves alike: the deviation is then zero, and without
 * this floor the smallest difference would be flagged.
 */
const FOLGA_MINIMA_PCT = 15
const PESSOAS_PARA_UM_PADRAO = 8
/**
 * R$ 100,00. A change must also reach this amount, so 20% on a net of R$ 300,00, which is R$
 * 60,00, is not shown.
 */
const DIFERENCA_MINIMA_CENTAVOS = 10_000
const NOMES_A_VISTA = 8

/**
 * With five values both indexes are 2, so the middle one is averaged with itself; with four they
 * are 1 and 2. An empty list gives 0.
 */
function mediana(valores: readonly number[]): number {
  const ordem = valores.toSorted((a, b) => a - b)
  return ((ordem[(ordem.length - 1) >> 1] ?? 0) + (ordem[ordem.length >> 1] ?? 0)) / 2
}

export const variacaoEmTexto = (pct: number): string => `${pct > 0 ? '+' : ''}${formatarPercentual(pct, 1)}`

/**
 * The range is centred on the median change, not on zero. If seven people rise 5% and one rises
 * 40%, the median is 5 and the deviation 0, so the floor gives -10% to 20% and only the last is
 * out. With a median distance of 6, the margin would be 6 × 1.4826 × 3, about 26.7 points.
 */
function reguaDaVariacao(variacoes: readonly number[]) {
  const base = variacoes.length
  const movimentoPct = mediana(variacoes)
  const desvio = mediana(variacoes.map(variacao => Math.abs(variacao - movimentoPct))) * DESVIO_POR_DISTANCIA
  const folgaPct = Math.max(desvio * DESVIOS_DE_FOLGA, FOLGA_MINIMA_PCT)
  const confiavel = base >= PESSOAS_PARA_UM_PADRAO
  const [dePct, atePct] = confiavel
    ? [movimentoPct - folgaPct, movimentoPct + folgaPct]
    : [-FOLGA_MINIMA_PCT, FOLGA_MINIMA_PCT]
  const explicacao = confiavel
    ? `Neste mês o líquido se moveu ${variacaoEmTexto(movimentoPct)} para a maioria das pessoas. A tela só chama a atenção para quem saiu da faixa de ${variacaoEmTexto(dePct)} a ${variacaoEmTexto(atePct)} — assim um reajuste que vale para todos passa batido, e quem destoa aparece.`
    : `Só ${pluralizar(base, 'pessoa', 'pessoas')} para comparar — pouco para medir um padrão. Enquanto isso a régua é fixa: variação acima de ${FOLGA_MINIMA_PCT}% para qualquer lado.`
  return { base, movimentoPct, folgaPct, dePct, atePct, confiavel, explicacao }
}

/**
 * Adds up lines with the same `rotulo`, which would otherwise overwrite one another in the map.
 */
function valoresDe({ verbas }: LinhaComparada): Map<string, number> {
  const valores = new Map<string, number>()
  for (const { rotulo, centavos } of verbas()) valores.set(rotulo, (valores.get(rotulo) ?? 0) + centavos)
  return valores
}

interface Par {
  antes: LinhaComparada
  agora: LinhaComparada
}

function comparar({ antes, agora }: Par) {
  // Part-months are scaled to a full month only when both have avos and they differ. From 100000
  // for 15 avos to 200000 for 30, the change is 0%, while `diferenca` keeps the real 100000.
  const proporcional = antes.avosPagos > 0 && agora.avosPagos > 0 && antes.avosPagos !== agora.avosPagos
  const cheio = ({ liquido, avosPagos }: LinhaComparada) =>
    proporcional ? Math.round((liquido * AVOS_DO_MES) / avosPagos) : liquido
  const de = cheio(antes)
  // Without a positive net before, a percentage has no meaning; the empty array makes `flatMap`
  // drop the pair, which then stays out of the range as well.
  return de > 0
    ? {
        antes,
        agora,
        proporcional,
        diferenca: agora.liquido - antes.liquido,
        variacaoPct: ((cheio(agora) - de) / de) * 100,
      }
    : []
}

/**
 * A verba present in only one month counts as zero in the other. Those that did not change are
 * dropped, and the largest differences come first, whatever their sign.
 */
function diferencasPorVerba({ antes, agora }: Par) {
  const deAntes = valoresDe(antes)
  const deAgora = valoresDe(agora)
  return [...new Set([...deAntes.keys(), ...deAgora.keys()])]
    .map(rotulo => ({ rotulo, diferenca: (deAgora.get(rotulo) ?? 0) - (deAntes.get(rotulo) ?? 0) }))
    .filter(({ diferenca }) => diferenca)
    .sort((a, b) => Math.abs(b.diferenca) - Math.abs(a.diferenca))
}

export interface GrupoDeVerba {
  rotulo: string
  quantos: number
  centavos: number
  nomes: string[]
}

interface VerbasDoPar {
  nome: string
  deAntes: Map<string, number>
  deAgora: Map<string, number>
}

/**
 * Presence is judged by label, so a verba that was there with zero does not count as new. Amounts
 * are added without sign, so that deductions and earnings do not cancel out in the ordering.
 * `quantos` keeps counting after the list of names is full.
 */
function verbasSoDe(pares: readonly VerbasDoPar[], com: 'deAntes' | 'deAgora', sem: 'deAntes' | 'deAgora') {
  const grupos = new Map<string, GrupoDeVerba>()
  for (const par of pares)
    for (const [rotulo, centavos] of par[com]) {
      if (!centavos || par[sem].has(rotulo)) continue
      const grupo = grupos.get(rotulo) ?? { rotulo, quantos: 0, centavos: 0, nomes: [] }
      grupo.quantos++
      grupo.centavos += Math.abs(centavos)
      if (grupo.nomes.length < NOMES_A_VISTA) grupo.nomes.push(par.nome)
      grupos.set(rotulo, grupo)
    }
  return [...grupos.values()].sort((a, b) => b.centavos - a.centavos)
}

function verbasQueMudaram(pares: readonly Par[]) {
  const comVerbas = pares.map(({ antes, agora }) => ({
    nome: agora.funcionarioNome,
    deAntes: valoresDe(antes),
    deAgora: valoresDe(agora),
  }))
  return {
    novas: verbasSoDe(comVerbas, 'deAgora', 'deAntes'),
    queSumiram: verbasSoDe(comVerbas, 'deAntes', 'deAgora'),
  }
}

interface DoisMeses {
  atual: readonly LinhaComparada[]
  anterior: readonly LinhaComparada[]
  competenciaAnterior: Mes
  saidaExplicada: (funcionarioId: string) => string | null
}

export function compararMeses({ atual, anterior, competenciaAnterior, saidaExplicada }: DoisMeses) {
  if (!atual.length || !anterior.length) return { comparavel: false as const, competenciaAnterior }
  const deAntes = new Map(anterior.map(linha => [linha.funcionarioId, linha]))
  const deAgora = new Set(atual.map(({ funcionarioId }) => funcionarioId))
  // People missing from the previous month form no pair here; they come out in `entraram`.
  const pares = atual.flatMap((agora): Par | [] => {
    const antes = deAntes.get(agora.funcionarioId)
    return antes ? { antes, agora } : []
  })
  const todas = pares.flatMap(comparar)
  const regua = reguaDaVariacao(todas.map(({ variacaoPct }) => variacaoPct))
  // Distance from the median movement, so the list starts with whoever strays most from the
  // others, not with the largest raise.
  const distancia = ({ variacaoPct }: { variacaoPct: number }) => Math.abs(variacaoPct - regua.movimentoPct)
  const sairam = anterior
    .filter(({ funcionarioId }) => !deAgora.has(funcionarioId))
    .map(linha => ({ ...linha, motivo: saidaExplicada(linha.funcionarioId) }))
  return {
    comparavel: true as const,
    competenciaAnterior,
    regua,
    sairam,
    entraram: atual.filter(({ funcionarioId }) => !deAntes.has(funcionarioId)),
    sumiramSemExplicacao: sairam.filter(({ motivo }) => !motivo),
    foraDaRegua: todas
      .filter(({ variacaoPct }) => variacaoPct < regua.dePct || variacaoPct > regua.atePct)
      .filter(({ diferenca }) => Math.abs(diferenca) >= DIFERENCA_MINIMA_CENTAVOS)
      .sort((a, b) => distancia(b) - distancia(a))
      .map(({ antes, agora, ...mudanca }) => ({
        ...mudanca,
        funcionarioId: agora.funcionarioId,
        funcionarioNome: agora.funcionarioNome,
        de: antes.liquido,
        para: agora.liquido,
        porVerba: () => diferencasPorVerba({ antes, agora }),
      })),
    // Covers all pairs, even those without a percentage, and asks for the verbas of everyone in
    // both months, hence a function.
    verbasQueMudaram: () => verbasQueMudaram(pares),
  }
}

export type ComparacaoDosMeses = ReturnType<typeof compararMeses>
