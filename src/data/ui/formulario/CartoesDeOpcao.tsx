/*
 * Draws a set of radio buttons as cards, each with a title and an explanation, and reports the
 * picked value to the parent. It holds no choice of its own: the checked card is the one whose
 * `valor` equals the `valor` received, so the parent must store what `aoMudar` delivers.
 */
import { type ReactNode, useId } from 'react'

interface Props<V extends string> {
  rotulo: string
  valor: V
  /**
   * Each `valor` must be unique, because it is both the React key and what decides which card is
   * checked.
   */
  opcoes: readonly { valor: V; titulo: string; ajuda: ReactNode }[]
  aoMudar: (valor: V) => void
  error?: ReactNode
}

/** Uma escolha entre poucas, cada uma com a sua explicação. As setas são as do próprio navegador. */
export function CartoesDeOpcao<V extends string>({ rotulo, valor, opcoes, aoMudar, error }: Props<V>) {
  // One id serves as the radios' shared name, the label's id and the prefix of the error's id.
  // Being unique to each instance, it keeps two groups on one page from unchecking each other.
  const nome = useId()
  return (
    <div
      role="radiogroup"
      aria-labelledby={nome}
      aria-describedby={error ? `${nome}-erro` : undefined}
      data-erro-no-campo={error ? '' : undefined}
    >
      <p id={nome} className="mb-1 text-sm font-medium text-slate-700">
        {rotulo}
      </p>
      <div className="grid gap-2 sm:grid-cols-2">
        {opcoes.map(opcao => (
          <label
            key={opcao.valor}
            className="flex cursor-pointer items-start gap-2.5 rounded-lg border border-slate-200 px-3 py-2.5 text-sm transition-colors hover:bg-slate-50 has-checked:border-marca-600 has-checked:bg-marca-50"
          >
            <input
              type="radio"
              name={nome}
              checked={opcao.valor === valor}
              onChange={() => aoMudar(opcao.valor)}
              className="mt-0.5 size-4 shrink-0 accent-marca-600"
            />
            <span>
              <span className="block font-medium text-slate-900">{opcao.titulo}</span>
              <span className="text-slate-600">{opcao.ajuda}</span>
            </span>
          </label>
        ))}
      </div>
      {error && (
        <p id={`${nome}-erro`} className="mt-1 text-sm text-red-700">
          {error}
        </p>
      )}
    </div>
  )
}
