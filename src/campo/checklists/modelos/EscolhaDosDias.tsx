/*
 * Shows the days of the week as toggle buttons and hands the parent a new list of day numbers on
 * each click, keeping no state itself.
 */
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  /** 0 é domingo. */
  dias: readonly number[]
  aoMudar: (dias: number[]) => void
}

export const EscolhaDosDias = ({ dias, aoMudar }: Props) => (
  <div className="flex flex-wrap gap-1.5">
    {DIAS_DA_SEMANA_CURTOS.map((nome, dia) => {
      const marcado = dias.includes(dia)
      // With [1, 5], clicking 3 gives [1, 3, 5]. The default sort compares as text, which is right
      // for single digits.
      const outros = dias.filter(outro => outro !== dia)
      return (
        <button
          key={nome}
          type="button"
          aria-pressed={marcado}
          onClick={() => aoMudar(marcado ? outros : [...outros, dia].sort())}
          className={juntarClasses(
            'alvo rounded-md border px-3 text-sm',
            marcado ? 'border-marca-500 bg-marca-50 font-medium text-marca-800' : 'border-slate-300 bg-white',
          )}
        >
          {nome}
        </button>
      )
    })}
  </div>
)
