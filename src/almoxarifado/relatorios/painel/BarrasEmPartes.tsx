/*
 * Draws amounts split into parts: a thin bar on its own, and a list of rows that each carry a
 * label, a total, that same bar and the parts in words. BarrasEmpilhadas pairs each row's numbers
 * with the series by position and hands the named parts to BarraDePartes. Negative parts take no
 * width and do not enter the totals, though their number is still written out.
 */
import { SemDados } from '@/data/ui/graficos/moldura'
import type { LinhaEmPartes } from './contasDoPainel'

interface Parte {
  nome: string
  valor: number
  cor: string
  /** Sem ele, o nome e a porcentagem. */
  titulo?: string
}

/**
 * A width cannot be negative, so a part below zero counts as zero in sums and shares.
 */
const positivo = (valor: number): number => Math.max(0, valor)
/**
 * Each share is rounded on its own, so they may not add up to 100: three equal parts read 33%
 * each.
 */
const porcentagem = (valor: number, total: number): string => `${Math.round((positivo(valor) / total) * 100)}%`

/** Uma barra fina repartida; nada, quando não há o que repartir. */
export function BarraDePartes({ partes }: { partes: readonly Parte[] }) {
  const total = partes.reduce((soma, { valor }) => soma + positivo(valor), 0)
  // Also keeps the widths below from dividing by zero.
  if (total <= 0) return null
  return (
    <div className="flex h-2 gap-px overflow-hidden rounded-full bg-slate-100">
      {partes.map(({ nome, valor, cor, titulo }) => (
        <div
          key={nome}
          title={titulo ?? `${nome}: ${porcentagem(valor, total)}`}
          style={{ width: `${(positivo(valor) / total) * 100}%`, backgroundColor: cor }}
        />
      ))}
    </div>
  )
}

interface Props {
  linhas: readonly (LinhaEmPartes & { nota?: string })[]
  series: readonly { nome: string; cor: string }[]
  formatar: (valor: number) => string
}

export function BarrasEmpilhadas({ linhas, series, formatar }: Props) {
  // Looks at the parts and not at their sum, so a row of 5 and -5 stays in the list.
  const cheias = linhas.filter(({ partes }) => partes.some(parte => parte !== 0))
  if (!cheias.length) return <SemDados>Nenhum material em estoque ou na rua neste recorte.</SemDados>
  return (
    <ul className="flex flex-col gap-3">
      {cheias.map(({ rotulo, partes, nota }) => {
        // Parts of 10, -3 and 5 give 15, not 12: the shares are 67%, 0% and 33%, and the -3 still
        // appears in the text below.
        const total = partes.reduce((soma, parte) => soma + positivo(parte), 0)
        const nomeadas = series.map(({ nome, cor }, i) => {
          // A row with fewer parts than there are series gets zero for the rest.
          const valor = partes[i] ?? 0
          return { nome, cor, valor, titulo: `${nome}: ${formatar(valor)} (${porcentagem(valor, total)})` }
        })
        return (
          <li key={rotulo} className="flex min-w-0 flex-col gap-1">
            <div className="flex items-baseline justify-between gap-3 text-sm">
              <span className="min-w-0 truncate text-slate-700">{rotulo}</span>
              <span className="shrink-0 font-medium text-slate-900 tabular-nums">
                {formatar(total)}
                {nota && ` ${nota}`}
              </span>
            </div>
            <BarraDePartes partes={nomeadas} />
            <p className="text-xs text-slate-600 tabular-nums">
              {nomeadas
                .filter(({ valor }) => valor !== 0)
                .map(({ nome, valor }) => `${nome.toLowerCase()} ${formatar(valor)} (${porcentagem(valor, total)})`)
                .join(' · ')}
            </p>
          </li>
        )
      })}
    </ul>
  )
}
