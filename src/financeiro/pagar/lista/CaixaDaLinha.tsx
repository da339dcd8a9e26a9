/**
 * Renders a controlled row checkbox: the label's padding enlarges the click area, its negative
 * margin cancels that padding in the layout, and `onChange` receives the new boolean.
 */
interface Props {
  nome: string
  checked: boolean
  onChange: (marcada: boolean) => void
}

export const CaixaDaLinha = ({ nome, checked, onChange }: Props) => (
  <label className="-m-2.5 flex shrink-0 cursor-pointer p-2.5">
    <input
      type="checkbox"
      aria-label={`Escolher ${nome}`}
      checked={checked}
      onChange={({ target }) => onChange(target.checked)}
      className="size-4 accent-marca-600"
    />
  </label>
)
