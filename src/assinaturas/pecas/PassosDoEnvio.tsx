/*
 * Shows the steps of a flow as a numbered row of equal columns and marks the current one, also for
 * screen readers. With aoIr the other steps become buttons, disabled where podeIr refuses; without
 * it they are plain text.
 */
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  /**
   * The names are also the React keys, so they must not repeat.
   */
  passos: readonly string[]
  /**
   * Counted from zero: with 1, the step labelled "2." is current and the first two bars are
   * coloured.
   */
  atual: number
  /** Com isto, cada passo a que se pode ir é um botão. */
  aoIr?: (passo: number) => void
  podeIr?: (passo: number) => boolean
}

export const PassosDoEnvio = ({ passos, atual, aoIr, podeIr = () => true }: Props) => (
  <ol className="grid gap-2 text-xs" style={{ gridTemplateColumns: `repeat(${passos.length}, minmax(0, 1fr))` }}>
    {passos.map((nome, i) => {
      const rotulo = `${i + 1}. ${nome}`
      return (
        <li
          key={nome}
          aria-current={i === atual ? 'step' : undefined}
          className={juntarClasses(
            'border-t-2 pt-1.5',
            i <= atual ? 'border-marca-600' : 'border-slate-200',
            i === atual ? 'font-semibold' : 'text-slate-600',
          )}
        >
          {aoIr && i !== atual ? (
            <button
              type="button"
              disabled={!podeIr(i)}
              onClick={() => aoIr(i)}
              className="w-full text-left enabled:hover:text-marca-700 disabled:cursor-not-allowed"
            >
              {rotulo}
            </button>
          ) : (
            rotulo
          )}
        </li>
      )
    })}
  </ol>
)
