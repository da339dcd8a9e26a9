import { juntarClasses } from '../../texto/basico'

interface Props {
  /** O que se marca, para quem ouve a tela: "Marcar PAT-0071". */
  rotulo: string
  checked: boolean
  aoMudar: (marcada: boolean) => void
  disabled?: boolean | undefined
  title?: string | undefined
  className?: string | false | undefined
}

/** Marca uma linha. O que o dedo acerta é maior do que a caixa: errar por pouco abriria a linha. */
export const CaixaDaLinha = ({ rotulo, checked, aoMudar, disabled, title, className }: Props) => (
  <label
    title={title}
    className={juntarClasses(
      '-mx-2.5 -my-3 inline-flex shrink-0 px-2.5 py-3 align-middle',
      !disabled && 'cursor-pointer',
      className,
    )}
  >
    <input
      type="checkbox"
      aria-label={rotulo}
      disabled={disabled}
      checked={checked}
      onChange={({ target }) => aoMudar(target.checked)}
      className="size-4 accent-marca-600"
    />
  </label>
)
