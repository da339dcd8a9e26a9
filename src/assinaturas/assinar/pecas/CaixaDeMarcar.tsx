import type { ReactNode } from 'react'

interface Props {
  marcada: boolean
  desligada?: boolean
  aoMudar: (marcada: boolean) => void
  children?: ReactNode
}

/** A linha inteira marca: o dedo não precisa acertar o quadrado. */
export const CaixaDeMarcar = ({ marcada, desligada, aoMudar, children }: Props) => (
  <label className="flex cursor-pointer items-start gap-3 rounded-lg border border-slate-300 bg-white p-3 leading-6 has-checked:border-slate-500 has-disabled:cursor-not-allowed has-disabled:bg-slate-50">
    <input
      type="checkbox"
      checked={marcada}
      disabled={desligada}
      onChange={({ target }) => aoMudar(target.checked)}
      className="mt-px size-6 shrink-0 accent-emerald-700"
    />
    <span className="min-w-0">{children}</span>
  </label>
)
