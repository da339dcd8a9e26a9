/*
 * Draws the repeated rows of a form: a card with a header and an optional body, the buttons that
 * add and remove one, a checkbox row and a note. Nothing here keeps state: values and handlers
 * come in through props, and changes go out through the callbacks. The attributes a caller passes
 * on are spread onto the main element or, in the checkbox row, onto the input. Their place in the
 * JSX decides who wins: what is written before the spread is a default, what comes after it is
 * fixed.
 */
import { type ComponentProps, type ReactNode, useId } from 'react'
import { juntarClasses } from '../../texto/basico'
import { type Gravidade, IconeDeGravidade } from '../avisos/gravidade'
import { TextoCortado } from './secoes'

/**
 * The native `title` takes only a string and would be a tooltip for the whole card, so it is left
 * out and `titulo`, which takes any node, names the card instead.
 */
interface PropsDoCartao extends Omit<ComponentProps<'div'>, 'title'> {
  titulo: ReactNode
  resumo?: ReactNode
  acoes?: ReactNode
  destaque?: 'erro'
}

/**
 * The presence of `children` decides the shape. Without them the header is the whole card and
 * rounds all its corners; with them it rounds only the top and draws the line that separates it
 * from the body.
 */
export const CartaoDeLinha = ({ titulo, resumo, acoes, destaque, children, className, ...resto }: PropsDoCartao) => (
  <div
    {...resto}
    className={juntarClasses(
      'min-w-0 rounded-lg border bg-white',
      destaque === 'erro' ? 'border-red-400' : 'border-slate-200',
      className,
    )}
  >
    <div
      className={juntarClasses(
        'flex items-center gap-3 bg-slate-50 py-1.5 pr-1.5 pl-3',
        children ? 'rounded-t-lg border-b border-slate-200' : 'rounded-lg',
      )}
    >
      <div className="min-w-0 flex-1 py-1">
        <TextoCortado className="text-sm font-medium text-slate-900">{titulo}</TextoCortado>
        {resumo && <TextoCortado className="text-xs text-slate-600">{resumo}</TextoCortado>}
      </div>
      {acoes && <div className="flex shrink-0 items-center gap-1">{acoes}</div>}
    </div>
    {children && <div className="flex flex-col gap-3.5 p-3">{children}</div>}
  </div>
)

/**
 * `type="button"` keeps a click from submitting the form around it, and stands before the spread
 * so that a caller can still change it. The plus sign is hidden from screen readers, so the
 * button's name is just its children.
 */
export const BotaoAdicionar = ({ children, className, ...resto }: ComponentProps<'button'>) => (
  <button
    type="button"
    {...resto}
    className={juntarClasses(
      'alvo flex w-full items-center justify-center gap-1.5 rounded-lg border border-dashed border-slate-300 px-3 text-sm font-medium text-slate-700 transition-colors',
      'enabled:hover:border-marca-400 enabled:hover:bg-marca-50 enabled:hover:text-marca-800 disabled:cursor-not-allowed disabled:opacity-50',
      className,
    )}
  >
    <span aria-hidden>+</span>
    {children}
  </button>
)

interface PropsDoRemover extends ComponentProps<'button'> {
  rotulo?: string
}

/**
 * The text comes from `rotulo` alone: `children` passed by a caller would travel in `resto`, but
 * the content written inside the element replaces them.
 */
export const BotaoRemover = ({ rotulo = 'Remover', className, ...resto }: PropsDoRemover) => (
  <button
    type="button"
    {...resto}
    className={juntarClasses(
      'alvo shrink-0 rounded-md px-2 text-xs font-medium text-slate-600 transition-colors',
      'enabled:hover:bg-red-50 enabled:hover:text-red-700 disabled:cursor-not-allowed disabled:opacity-50',
      className,
    )}
  >
    {rotulo}
  </button>
)

/**
 * `checked` becomes required because the box is always controlled; `aoMudar` receives the new
 * boolean instead of the event.
 */
interface PropsDeMarcar extends Omit<ComponentProps<'input'>, 'onChange' | 'type'> {
  checked: boolean
  aoMudar: (marcado: boolean) => void
  detalhe?: ReactNode
}

/**
 * `className` styles the row, while the other attributes reach the input. The label's `after`
 * layer stretches over the nearest positioned ancestor, so the outer div must stay `relative` or
 * the clickable area would spill out of the row.
 */
export function LinhaDeMarcar({
  checked,
  aoMudar,
  disabled,
  children,
  detalhe,
  className,
  id,
  ...resto
}: PropsDeMarcar) {
  // Called even when an `id` is given, since hooks must run in the same order on every render.
  const idGerado = useId()
  const idDaCaixa = id ?? idGerado
  // Built from the id actually used: with `id="ferias"` the detail is `ferias-detalhe`, and the
  // input points to it only when there is a detail to read.
  const idDoDetalhe = `${idDaCaixa}-detalhe`
  return (
    <div
      className={juntarClasses(
        'alvo relative flex items-start gap-2.5 py-2 text-sm leading-5 max-sm:py-3',
        disabled && 'apagado',
        className,
      )}
    >
      <input
        aria-describedby={detalhe ? idDoDetalhe : undefined}
        {...resto}
        id={idDaCaixa}
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={evento => aoMudar(evento.target.checked)}
        className="mt-0.5 size-4 shrink-0 accent-marca-600"
      />
      <div className="min-w-0 break-words">
        {/* A área do rótulo cobre a linha inteira: é ela que o dedo acerta. */}
        <label
          htmlFor={idDaCaixa}
          className={juntarClasses('text-slate-800 after:absolute after:inset-0', !disabled && 'cursor-pointer')}
        >
          {children}
        </label>
        {detalhe && (
          <p id={idDoDetalhe} className="text-xs leading-4 text-slate-600">
            {detalhe}
          </p>
        )}
      </div>
    </div>
  )
}

/**
 * The tone `erro` takes the severity `impede`, as the two vocabularies differ. `neutro` has no
 * entry because it shows no icon or box.
 */
const NOTAS: Record<'atencao' | 'erro', { gravidade: Gravidade; classe: string }> = {
  atencao: { gravidade: 'atencao', classe: 'border-amber-200 bg-amber-50 text-amber-950' },
  erro: { gravidade: 'impede', classe: 'border-red-200 bg-red-50 font-medium text-red-950' },
}

interface PropsDaNota {
  children?: ReactNode
  tom?: 'neutro' | 'atencao' | 'erro'
  className?: string
}

export function NotaDoFormulario({ children, tom = 'neutro', className }: PropsDaNota) {
  if (tom === 'neutro')
    return <p className={juntarClasses('text-sm leading-5 text-slate-600', className)}>{children}</p>
  // After the early return only `atencao` and `erro` remain, so the lookup finds an entry; a new
  // tone would not compile until it is added to `NOTAS`.
  const { gravidade, classe } = NOTAS[tom]
  return (
    <div
      className={juntarClasses(
        'flex items-start gap-2 rounded-md border px-3 py-2 text-sm leading-5',
        classe,
        className,
      )}
    >
      <IconeDeGravidade gravidade={gravidade} className="mt-[2.5px]" />
      <div className="min-w-0 flex-1">{children}</div>
    </div>
  )
}
