import { CircleQuestionMark } from 'lucide-react'
import { cloneElement, isValidElement, type ReactNode, useId, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { textoDoNo } from '../textoDoNo'
import { CampoData } from './CampoData'
import { CampoDinheiro } from './CampoDinheiro'
import { CampoHora } from './CampoHora'
import { CampoPercentual } from './CampoPercentual'
import { CaixaDeTexto, CampoTexto } from './CampoTexto'
import { Selecao, SelecaoComBusca } from './Selecao'

interface PropsDoControle {
  id?: string
  'aria-describedby'?: string
  'aria-invalid'?: boolean
}

const DESCRITOS = new Set<unknown>(['input', 'select', 'textarea', CampoTexto, CaixaDeTexto, CampoHora])
const LIGADOS = new Set<unknown>([...DESCRITOS, CampoDinheiro, CampoPercentual, Selecao, SelecaoComBusca, CampoData])

/** Para o controle de uma sala que repassa o `id` que recebe: o rótulo passa a apontar para ele. */
export function comoCampo<Controle>(controle: Controle): Controle {
  LIGADOS.add(controle)
  return controle
}

/** Dá ao controle o id para onde o rótulo aponta e o liga ao texto que o explica. */
export function ligarCampo(controle: ReactNode, id: string, idDoErro?: string, idDaDica?: string) {
  if (!isValidElement<PropsDoControle>(controle)) return { controle, id: undefined }
  const idDoControle = controle.props.id
  if (!LIGADOS.has(controle.type)) return { controle, id: idDoControle }

  const idFinal = idDoControle ?? id
  const textos = [controle.props['aria-describedby'], idDoErro ?? idDaDica].filter(Boolean).join(' ')
  const descricao: PropsDoControle = DESCRITOS.has(controle.type) && textos ? { 'aria-describedby': textos } : {}
  if (idDoErro && DESCRITOS.has(controle.type)) descricao['aria-invalid'] = true
  return { controle: cloneElement(controle, { id: idFinal, ...descricao }), id: idFinal }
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
  const ligado = ligarCampo(children, id, error ? `${id}-erro` : undefined, hint ? `${id}-dica` : undefined)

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
  const id = useId()
  return (
    <fieldset
      data-erro-no-campo={error ? '' : undefined}
      aria-describedby={error ? `${id}-erro` : hint ? `${id}-dica` : undefined}
      className={juntarClasses(CAIXA, className)}
    >
      <legend className="mb-1 text-sm font-medium text-slate-700">
        <Rotulo label={label} required={required} />
      </legend>
      {children}
      <ErroOuDica id={id} error={error} hint={hint} />
    </fieldset>
  )
}
