/*
 * Surrounds a form control with its label, required mark, help and error or hint, and ties them
 * together for screen readers. Only controls whose type is in the module-level set `LIGADOS` are
 * wired; it starts with the native elements and grows through `comoCampo`. A field makes one base
 * id, clones its control with ids derived from it, and gives the same ids to the paragraphs around
 * it. A group puts the description on its fieldset and leaves its children untouched.
 */
import { CircleQuestionMark } from 'lucide-react'
import { cloneElement, isValidElement, type ReactNode, useId, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { textoDoNo } from '../textoDoNo'
import { CampoData } from './CampoData'
import { CampoDinheiro } from './CampoDinheiro'
import { CampoHora } from './CampoHora'
import { CampoPercentual } from './CampoPercentual'
import { CaixaDeTexto, CampoTexto } from './CampoTexto'
import { descritoPor, type PropsDoControle } from './controle'
import { Selecao, SelecaoComBusca } from './Selecao'

const LIGADOS = new Set<unknown>(['input', 'select', 'textarea'])

/**
 * A check made by the compiler alone. If the props lack a key of `PropsDoControle`, this becomes
 * an object type naming the missing keys, which the component does not satisfy, so the call to
 * `comoCampo` fails to compile. Otherwise `unknown` leaves the intersection unchanged.
 */
type Repassa<Props> = keyof PropsDoControle extends keyof Props
  ? unknown
  : { 'falta repassar': Exclude<keyof PropsDoControle, keyof Props> }

/** Para o controle de uma sala que repassa `PropsDoControle`: ouve-se com ele tudo o que o campo diz. */
export function comoCampo<Controle extends (props: never) => ReactNode>(
  controle: Controle & Repassa<Parameters<Controle>[0]>,
): Controle {
  // Components are matched by identity, so a wrapped version of one, as `memo` returns, has to be
  // registered itself.
  LIGADOS.add(controle)
  return controle
}

// These run as the module loads, so the set is filled before a field is rendered.
comoCampo(CampoTexto)
comoCampo(CaixaDeTexto)
comoCampo(CampoHora)
comoCampo(CampoDinheiro)
comoCampo(CampoPercentual)
comoCampo(CampoData)
comoCampo(Selecao)
comoCampo(SelecaoComBusca)

/** Dá ao controle o id para onde o rótulo aponta, e liga-o ao texto que o explica. */
export function ligarCampo(controle: ReactNode, id: string, idDoErro?: string, idDaDica?: string, required?: boolean) {
  // Plain text, null or a list of children cannot be cloned. With no id, the label points at
  // nothing.
  if (!isValidElement<PropsDoControle>(controle)) return { controle, id: undefined }
  const idDoControle = controle.props.id
  // A component that never declared it forwards these props might ignore them, and the label would
  // point at an id that is not on the page. It is left alone, and the label uses the id it already
  // has, if there is one.
  if (!LIGADOS.has(controle.type)) return { controle, id: idDoControle }

  // The control's own id wins, so whatever else refers to it keeps working.
  const idFinal = idDoControle ?? id
  // The error takes the place of the hint, as in `ErroOuDica`, which draws only one of the two. A
  // description the control already had is kept.
  const dito: PropsDoControle = {
    id: idFinal,
    'aria-describedby': descritoPor(controle.props['aria-describedby'], idDoErro ?? idDaDica),
  }
  // Added only when needed: `cloneElement` would overwrite the control's own value even with
  // undefined.
  if (idDoErro) dito['aria-invalid'] = true
  if (required) dito['aria-required'] = true
  return { controle: cloneElement(controle, dito), id: idFinal }
}

interface PropsDoGrupo {
  label: ReactNode
  required?: boolean
  error?: ReactNode
  children?: ReactNode
  hint?: ReactNode
  className?: string
}

interface PropsDoCampo extends PropsDoGrupo {
  ajuda?: ReactNode
}

// A folga deixa à vista o rótulo e a frase do campo a que se leva alguém, também com uma barra no pé da tela.
const CAIXA = 'min-w-0 scroll-my-24'

const Rotulo = ({ label, required }: Pick<PropsDoGrupo, 'label' | 'required'>) => (
  <>
    {label}
    {required && (
      <span aria-hidden className="ml-0.5 text-red-600">
        *
      </span>
    )}
  </>
)

/**
 * The suffixes must match the ids built in `CampoForm` and `GrupoForm`, or the descriptions would
 * refer to nothing.
 */
const ErroOuDica = ({ id, error, hint }: Pick<PropsDoGrupo, 'error' | 'hint'> & { id: string }) =>
  error ? (
    <p id={`${id}-erro`} role="alert" className="mt-1 text-xs leading-4 text-red-700">
      {error}
    </p>
  ) : (
    hint && (
      <p id={`${id}-dica`} className="mt-1 text-xs leading-4 text-slate-600">
        {hint}
      </p>
    )
  )

export function CampoForm({ label, required, error, children, hint, className, ajuda }: PropsDoCampo) {
  const id = useId()
  const [comAjuda, setComAjuda] = useState(false)
  const idDaAjuda = `${id}-ajuda`
  // Each id is passed only when there is text for it, and the error goes by the same truthiness
  // test that draws it.
  const ligado = ligarCampo(children, id, error ? `${id}-erro` : undefined, hint ? `${id}-dica` : undefined, required)

  return (
    <div data-erro-no-campo={error ? '' : undefined} className={juntarClasses(CAIXA, className)}>
      <div className="mb-1 flex min-h-5 items-center gap-1">
        <label htmlFor={ligado.id} className="text-sm leading-5 font-medium text-slate-700">
          <Rotulo label={label} required={required} />
        </label>
        {ajuda && (
          <button
            type="button"
            title="Ajuda"
            aria-label={`Ajuda: ${textoDoNo(label)}`}
            aria-expanded={comAjuda}
            aria-controls={idDaAjuda}
            onClick={() => setComAjuda(!comAjuda)}
            className="relative rounded-full text-slate-500 after:absolute after:-inset-4 hover:text-slate-900 sm:after:-inset-1.5"
          >
            <CircleQuestionMark aria-hidden size={15} />
          </button>
        )}
      </div>
      {ligado.controle}
      <ErroOuDica id={id} error={error} hint={hint} />
      {comAjuda && (
        <p id={idDaAjuda} className="mt-1.5 rounded-md bg-slate-100 px-2.5 py-2 text-xs leading-4 text-slate-700">
          {ajuda}
        </p>
      )}
    </div>
  )
}

/** Várias caixas de marcar, ou vários campos, com um rótulo e um erro só. */
export function GrupoForm({ label, required, error, children, hint, className }: PropsDoGrupo) {
  // The visible asterisk is hidden from screen readers, so the description refers to a hidden word
  // instead; `aria-describedby` can read text from an element that is not shown. The error again
  // comes before the hint.
  const id = useId()
  return (
    <fieldset
      data-erro-no-campo={error ? '' : undefined}
      aria-describedby={descritoPor(required && `${id}-asterisco`, error ? `${id}-erro` : hint ? `${id}-dica` : null)}
      className={juntarClasses(CAIXA, className)}
    >
      <legend className="mb-1 text-sm font-medium text-slate-700">
        <Rotulo label={label} required={required} />
      </legend>
      {/* Um grupo não aceita "aria-required". */}
      {required && (
        <span id={`${id}-asterisco`} hidden>
          obrigatório
        </span>
      )}
      {children}
      <ErroOuDica id={id} error={error} hint={hint} />
    </fieldset>
  )
}
