/*
 * Draws notices in a coloured box, as a list that folds its surplus, or as a small line under
 * other content. The box takes colour and icon from the severity, while its role decides how it is
 * announced. A status has its text held back briefly so that screen readers notice it arriving; an
 * alert is exposed at once, and a notice with no role is not a live region. The list treats its
 * children as opaque items and counts only those that would render.
 */
import { Children, type ReactNode, useState } from 'react'
import { juntarClasses, pluralizar } from '../../texto/basico'
import { ditoAoAparecer } from './Dito'
import { type Gravidade, IconeDeGravidade } from './gravidade'

export const estiloDoAviso = {
  caixa: 'flex min-w-0 flex-wrap items-center gap-x-4 gap-y-2 rounded-md border px-3 py-2.5 text-sm leading-5',
  texto: 'flex min-w-0 flex-1 basis-56 items-start gap-2',
  marca: 'mt-[2.5px]',
  acoes: 'flex shrink-0 flex-wrap items-center gap-2 max-sm:w-full max-sm:pl-[23px]',
  cor: {
    impede: 'border-red-200 bg-red-50 text-red-900',
    atencao: 'border-amber-200 bg-amber-50 text-amber-950',
    info: 'border-slate-200 bg-slate-50 text-slate-700',
    certo: 'border-emerald-200 bg-emerald-50 text-emerald-900',
  } satisfies Record<Gravidade, string>,
}

interface PropsDoAviso {
  gravidade?: Gravidade
  papel?: 'alert' | 'status'
  acoes?: ReactNode
  className?: string
  children?: ReactNode
}

/**
 * The delaying ref goes on the text alone, so buttons in `acoes` are never hidden from assistive
 * technology while it waits.
 */
export const Aviso = ({ gravidade = 'atencao', papel, acoes, className, children }: PropsDoAviso) => (
  <div data-aviso role={papel} className={juntarClasses(estiloDoAviso.caixa, estiloDoAviso.cor[gravidade], className)}>
    <div className={estiloDoAviso.texto}>
      <IconeDeGravidade gravidade={gravidade} className={estiloDoAviso.marca} />
      <div ref={papel === 'status' ? ditoAoAparecer : undefined} className="min-w-0 flex-1 break-words">
        {children}
      </div>
    </div>
    {acoes && <div className={estiloDoAviso.acoes}>{acoes}</div>}
  </div>
)

interface PropsDaLista {
  aVista: number
  className?: string
  children?: ReactNode
}

export function ListaDeAvisos({ aVista, className, children }: PropsDaLista) {
  const [todos, setTodos] = useState(false)
  // `toArray` drops null, undefined and booleans, so conditional notices that are off do not
  // count. Four real notices and one false, with `aVista` at 3, leave one folded away. A fragment
  // counts as a single item.
  const avisos = Children.toArray(children)
  const guardados = avisos.length - aVista
  // Comes after the `useState` call, since hooks must run in the same order even when the list is
  // empty.
  if (avisos.length === 0) return null
  return (
    <div className={juntarClasses('flex flex-col gap-2', className)}>
      {todos ? avisos : avisos.slice(0, aVista)}
      {guardados > 0 && (
        <button
          type="button"
          aria-expanded={todos}
          onClick={() => setTodos(!todos)}
          className="alvo self-start rounded-md px-2 text-sm font-medium text-marca-700 hover:bg-marca-50"
        >
          {todos ? 'Mostrar menos' : `Mostrar mais ${pluralizar(guardados, 'aviso', 'avisos')}`}
        </button>
      )}
    </div>
  )
}

export const AvisoEmLinha = ({ children }: { children?: ReactNode }) => (
  <p className="mt-1 flex items-start gap-1.5 text-xs leading-4 text-amber-800">
    <IconeDeGravidade gravidade="atencao" />
    <span className="min-w-0">{children}</span>
  </p>
)
