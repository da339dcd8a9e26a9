import type { ReactNode } from 'react'

interface Props {
  rotulo: string
  apoio?: ReactNode
  children: ReactNode
}

/** O campo dos formulários do escritório traria junto listas e calendários, que o portal não usa. */
export const RotuloDoCampo = ({ rotulo, apoio, children }: Props) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: o campo vem dentro.
  <label className="flex flex-col gap-1 text-base">
    <span className="font-medium text-slate-800">{rotulo}</span>
    {apoio && <span className="text-sm text-slate-600">{apoio}</span>}
    {children}
  </label>
)
