/*
 * Draws the history's charts with plain elements: horizontal bars that also work as filters, and
 * columns by day and by hour. The figures arrive ready from `decisoes`; here they are only scaled
 * against the largest one. An empty set shows a short message instead of an empty chart.
 */
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { gruposPor, ResumoDasDecisoes } from './decisoes'

/**
 * Groups arrive with the largest first, so the cut drops the smallest ones.
 */
const BARRAS_A_VISTA = 8
const ALTURA_DA_MAIOR_PX = 80

const Nada = () => <p className="text-sm text-slate-600">Nada no período.</p>

interface PropsDasBarras {
  grupos: ReturnType<typeof gruposPor>
  escolhida?: string
  escolher: (chave: string) => void
}

/**
 * Clicking the bar already chosen sends an empty key, which undoes the filter. Widths are relative
 * to the first group, which must be the largest: 3 against 20 gives 15%, and 1 against 100 stops
 * at the 3% minimum so that it can still be seen.
 */
export function BarrasDasDecisoes({ grupos, escolhida, escolher }: PropsDasBarras) {
  if (!grupos.length) return <Nada />
  return grupos.slice(0, BARRAS_A_VISTA).map(({ chave, rotulo, quantidade, valorCentavos }) => (
    <button
      key={chave}
      type="button"
      aria-pressed={chave === escolhida}
      title={`${rotulo}: ${quantidade} decisão(ões) · ${formatarCentavos(valorCentavos)}`}
      className="block w-full cursor-pointer rounded-md px-1.5 py-1 text-left text-sm hover:bg-slate-50 aria-pressed:bg-marca-50"
      onClick={() => escolher(chave === escolhida ? '' : chave)}
    >
      <span className="flex justify-between gap-3">
        <span className="truncate text-slate-700">{rotulo}</span>
        <span className="font-medium text-slate-900 tabular-nums">{quantidade}</span>
      </span>
      <span
        className="mt-1 block h-1.5 rounded-full bg-marca-600"
        style={{ width: `${Math.max(3, (quantidade / grupos[0]!.quantidade) * 100)}%` }}
      />
    </button>
  ))
}

/**
 * Heights are relative to the largest total: 4 against 10 gives 32 px, with a minimum of 4 px.
 * `dica` is also the React key, so each column needs a different one; starting it with the day or
 * hour ensures that.
 */
function Colunas({ colunas }: { colunas: readonly { rotulo: string; total: number; dica: string }[] }) {
  // The leading 0 covers an empty list, for which `Math.max` would return -Infinity.
  const maior = Math.max(0, ...colunas.map(({ total }) => total))
  if (!maior) return <Nada />
  return (
    <div className="flex items-end gap-1.5 overflow-x-auto text-center text-[11px] text-slate-600 tabular-nums">
      {colunas.map(({ rotulo, total, dica }) => (
        <div key={dica} title={dica} className="w-9 shrink-0">
          {total}
          <div
            className="rounded-t bg-marca-600"
            style={{ height: Math.max(4, (total / maior) * ALTURA_DA_MAIOR_PX) }}
          />
          {rotulo}
        </div>
      ))}
    </div>
  )
}

export const DecisoesPorDia = ({ porDia }: ResumoDasDecisoes) => (
  <Colunas
    colunas={porDia.map(({ dia, total, aprovadas, recusadas, outras }) => ({
      total,
      rotulo: diaEMes(dia),
      dica: `${diaBr(dia)}: ${total} decisão(ões) — ${aprovadas} aprovada(s), ${recusadas} recusada(s), ${outras} outra(s)`,
    }))}
  />
)

/**
 * The index in `porHora` is the hour itself, so it must be read before the empty hours are
 * dropped.
 */
export const DecisoesPorHora = ({ porHora }: ResumoDasDecisoes) => (
  <Colunas
    colunas={porHora.flatMap((total, hora) =>
      total ? { total, rotulo: `${hora}h`, dica: `${hora}h: ${total} decisão(ões)` } : [],
    )}
  />
)
