/*
 * Edits one discount percentage through two linked controls, a slider and a list of ready values.
 * Neither keeps state: both show `valor` and report changes through `aoMudar`.
 */
import { Selecao } from '@/data/ui/formulario/Selecao'

const MAXIMO = 30
const PASSO = 0.5
const PRONTOS = [0, 2, 3, 5, 7, 10, 12, 15, 20, 25, 30]

const emPct = (pct: number): string => `${pct.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%`

interface Props {
  valor: number
  /** O maior desconto sem prejuízo. */
  maximo: number
  aoMudar: (pct: number) => void
}

export function ControleDeDesconto({ valor, maximo, aoMudar }: Props) {
  // The current value joins the ready ones so the list can show it: 4.5 falls between 3 and 5, and
  // 5 is not repeated. A value of 35 also appears here, while the slider rests at 30.
  const opcoes = [...new Set([...PRONTOS, valor])].sort((a, b) => a - b)
  return (
    <div className="flex flex-col gap-1 text-sm">
      <div className="flex items-center gap-3">
        <input
          type="range"
          aria-label="Desconto"
          min={0}
          max={MAXIMO}
          step={PASSO}
          value={Math.min(MAXIMO, valor)}
          onChange={({ target }) => aoMudar(Number(target.value))}
          className="alvo min-w-0 flex-1 accent-marca-600"
        />
        <Selecao
          aria-label="Desconto em percentual"
          className="w-24 shrink-0"
          opcoes={opcoes.map(pct => ({ id: String(pct), nome: emPct(pct) }))}
          value={String(valor)}
          aoEscolher={pct => aoMudar(Number(pct))}
        />
      </div>
      <span className="text-xs text-slate-600">o máximo sem prejuízo é {emPct(maximo)}</span>
    </div>
  )
}
