/*
 * Provides the buttons of the interface, which share their styles and, except for the link, one
 * inner button that keeps focus while disabled. Botao and BotaoDeAcao decide from variant and type
 * whether a click concludes something; if so, the handler is wrapped and runs only after the
 * form's fields are checked. The inner button then chooses between that handler and one that
 * swallows the click. BotaoIcone skips the field check.
 */
import { type ComponentProps, type MouseEvent, type ReactNode, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { cobrarCampoSemValor } from '../formulario/camposSemValor'

export type VarianteDoBotao = 'primario' | 'secundario' | 'fantasma' | 'escritorio' | 'perigo'

const BASE =
  'inline-flex max-w-full shrink-0 items-center justify-center gap-2 rounded-md border font-medium transition-colors select-none ' +
  'disabled:cursor-not-allowed disabled:opacity-50 [&_svg]:shrink-0'

const PRIMARIO = 'border-transparent bg-marca-600 text-white shadow-xs not-disabled:hover:bg-marca-700'
const SECUNDARIO =
  'border-slate-300 bg-white text-slate-700 shadow-xs not-disabled:hover:bg-slate-50 not-disabled:hover:text-slate-900'
const PERIGO = 'border-transparent bg-red-700 text-white shadow-xs not-disabled:hover:bg-red-800'

const NORMAL = 'alvo px-3.5 py-1.5 text-sm'
const COMPACTO = 'alvo-baixo px-2.5 py-1 text-xs'

/**
 * Joined once, when the module loads. The caller's className is joined after these, in the
 * components.
 */
const VARIANTES: Record<VarianteDoBotao, string> = {
  primario: juntarClasses(NORMAL, PRIMARIO),
  secundario: juntarClasses(NORMAL, SECUNDARIO),
  fantasma: juntarClasses(
    NORMAL,
    'border-transparent text-slate-600 not-disabled:hover:bg-slate-100 not-disabled:hover:text-slate-900',
  ),
  escritorio: juntarClasses(COMPACTO, SECUNDARIO),
  perigo: juntarClasses(NORMAL, PERIGO),
}

/** O botão que conclui um formulário não age enquanto um campo dele tem uma data ou uma hora pela metade. */
const comOsCamposInteiros =
  (onClick: ComponentProps<'button'>['onClick']) => (evento: MouseEvent<HTMLButtonElement>) => {
    // Read before anything else and used as the fallback: a button outside a form has a null form,
    // and the check then receives the button itself.
    const botao = evento.currentTarget
    // Cancelling the default matters for a submit button: skipping onClick alone would still let
    // the browser send the form.
    if (cobrarCampoSemValor(botao.form ?? botao)) evento.preventDefault()
    else onClick?.(evento)
  }

/**
 * A button that is only aria-disabled still receives clicks. This stops both the form submission
 * and the handlers of the elements around it.
 */
function naoAgir(evento: MouseEvent) {
  evento.preventDefault()
  evento.stopPropagation()
}

/**
 * O botão que se desativa com o foco, porque a gravação que ele pediu está em curso, guarda-o até a pessoa sair dele:
 * desativado pelo navegador, ela voltaria ao começo da página.
 */
function BotaoQueGuardaOFoco({ disabled, onClick, onFocus, onBlur, ...resto }: ComponentProps<'button'>) {
  // Focus is tracked in state, not read from the DOM, because losing it must cause a new render:
  // that is when the real disabled attribute goes on.
  const [comFoco, setComFoco] = useState(false)
  // Disabled with focus: the native attribute stays off, aria-disabled announces the state and
  // clicks are swallowed. Disabled without focus: the native attribute does the work.
  const parado = disabled && comFoco
  return (
    <button
      {...resto}
      disabled={disabled && !comFoco}
      aria-disabled={parado || resto['aria-disabled']}
      onFocus={evento => {
        // The caller's own onFocus and onBlur were taken out of the rest props, so they have to be
        // called by hand here and below.
        setComFoco(true)
        onFocus?.(evento)
      }}
      onBlur={evento => {
        setComFoco(false)
        onBlur?.(evento)
      }}
      onClick={parado ? naoAgir : onClick}
    />
  )
}

interface PropsDoBotao extends ComponentProps<'button'> {
  variante?: VarianteDoBotao
  icone?: ReactNode
}

export function Botao({ variante = 'primario', icone, className, children, type = 'button', ...resto }: PropsDoBotao) {
  // With the defaults, primario and type button, the click is checked. A secundario, fantasma or
  // escritorio button is checked only with type submit, so a cancel button works with a date half
  // typed.
  const conclui = variante === 'primario' || variante === 'perigo' || type === 'submit'
  return (
    <BotaoQueGuardaOFoco
      type={type}
      className={juntarClasses(BASE, VARIANTES[variante], className)}
      {...resto}
      onClick={conclui ? comOsCamposInteiros(resto.onClick) : resto.onClick}
    >
      {icone}
      {children}
    </BotaoQueGuardaOFoco>
  )
}

interface PropsDoLink extends ComponentProps<'a'> {
  variante?: VarianteDoBotao
  icone?: ReactNode
}

/** Um endereço de fora do sistema, aberto noutra aba, com a cara de um botão. */
export const BotaoDeLink = ({ variante = 'secundario', icone, className, children, ...resto }: PropsDoLink) => (
  <a target="_blank" rel="noreferrer" className={juntarClasses(BASE, VARIANTES[variante], className)} {...resto}>
    {icone}
    {children}
  </a>
)

/**
 * A separate set of names from VARIANTES, without the size: BotaoDeAcao adds NORMAL itself. The
 * prop type comes from these keys, so a new entry is accepted at once.
 */
const VARIANTES_DA_ACAO = {
  primary: PRIMARIO,
  neutral: SECUNDARIO,
  success: 'border-transparent bg-emerald-700 text-white shadow-xs not-disabled:hover:bg-emerald-800',
  danger: PERIGO,
}

interface PropsDoBotaoDeAcao extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANTES_DA_ACAO
}

export function BotaoDeAcao({ variant = 'primary', className, type = 'button', ...resto }: PropsDoBotaoDeAcao) {
  // Here the rule is inverted: everything concludes except neutral, and neutral does too when it
  // submits.
  const conclui = variant !== 'neutral' || type === 'submit'
  return (
    <BotaoQueGuardaOFoco
      type={type}
      className={juntarClasses(BASE, NORMAL, VARIANTES_DA_ACAO[variant], className)}
      {...resto}
      onClick={conclui ? comOsCamposInteiros(resto.onClick) : resto.onClick}
    />
  )
}

interface PropsDoBotaoIcone extends ComponentProps<'button'> {
  /**
   * Required, unlike in a plain button: an icon has no text, and this becomes both the tooltip and
   * the accessible name.
   */
  title: string
}

export function BotaoIcone({ title, className, type = 'button', ...resto }: PropsDoBotaoIcone) {
  return (
    <BotaoQueGuardaOFoco
      type={type}
      title={title}
      aria-label={title}
      className={juntarClasses(
        'alvo-quadrado inline-flex shrink-0 items-center justify-center rounded-md text-slate-500 transition-colors',
        'not-disabled:hover:bg-slate-100 not-disabled:hover:text-slate-900 disabled:cursor-not-allowed disabled:opacity-50',
        className,
      )}
      {...resto}
    />
  )
}
