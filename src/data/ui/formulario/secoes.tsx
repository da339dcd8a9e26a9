/*
 * Lays out a form in titled sections, subsections and column grids, and cuts long text to one
 * line. The heading level travels by context: a title reads the current level, and the content
 * below it is wrapped in a provider one level deeper. Nesting alone therefore gives the right
 * outline: from the default 3, a section is an h3, a subsection inside it an h4, and one inside
 * that an h5.
 */
import { type ComponentProps, type ReactNode, use } from 'react'
import { juntarClasses } from '../../texto/basico'
import { textoDoNo } from '../textoDoNo'
import { NivelDosTitulos } from './nivelDoTitulo'

type Atributos<E extends 'div' | 'section'> = Omit<ComponentProps<E>, 'title' | 'id'>

/**
 * The cast only gives TypeScript a known tag for the props; the element rendered follows the
 * context, so level 4 gives an h4.
 */
function Titulo(props: ComponentProps<'h3'>) {
  const Elemento = `h${use(NivelDosTitulos)}` as 'h3'
  return <Elemento {...props} />
}

/**
 * `use` reads the level from outside, not the one this provider is setting. The limit of 6 is
 * there because HTML has no h7.
 */
const DebaixoDoTitulo = ({ children }: { children?: ReactNode }) => (
  <NivelDosTitulos value={Math.min(use(NivelDosTitulos) + 1, 6)}>
    <div className="flex flex-col gap-4">{children}</div>
  </NivelDosTitulos>
)

interface PropsDaSecao extends Atributos<'section'> {
  id: string
  titulo: ReactNode
  descricao?: ReactNode
  acoes?: ReactNode
}

/**
 * The id and `data-secao` come after the spread, so `resto` cannot replace them: `id="dados"`
 * gives the element id `secao-dados` and the attribute `dados`. The negative `tabIndex` lets code
 * focus the title without making it a Tab stop.
 */
export const SecaoDoFormulario = ({ id, titulo, descricao, acoes, children, className, ...resto }: PropsDaSecao) => (
  <section {...resto} id={`secao-${id}`} data-secao={id} className={juntarClasses('min-w-0', className)}>
    <div className="mb-3 flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
      <div className="min-w-0 flex-1 basis-64">
        <Titulo data-titulo-da-secao tabIndex={-1} className="text-sm font-semibold text-slate-900 outline-none">
          {titulo}
        </Titulo>
        {descricao && <p className="mt-0.5 max-w-prose text-sm text-slate-600">{descricao}</p>}
      </div>
      {acoes && <div className="flex flex-wrap items-center gap-2">{acoes}</div>}
    </div>
    <DebaixoDoTitulo>{children}</DebaixoDoTitulo>
  </section>
)

interface PropsDaSubsecao extends Atributos<'div'> {
  titulo: ReactNode
  descricao?: ReactNode
  acoes?: ReactNode
}

export const SubsecaoDoFormulario = ({ titulo, descricao, acoes, children, className, ...resto }: PropsDaSubsecao) => (
  <div {...resto} className={juntarClasses('min-w-0 border-t border-slate-200 pt-4', className)}>
    <div className="mb-3 flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
      <div className="min-w-0 flex-1 basis-64">
        <Titulo className="text-sm font-medium text-slate-900">{titulo}</Titulo>
        {descricao && <p className="mt-0.5 max-w-prose text-xs text-slate-600">{descricao}</p>}
      </div>
      {acoes && <div className="flex flex-wrap items-center gap-2">{acoes}</div>}
    </div>
    <DebaixoDoTitulo>{children}</DebaixoDoTitulo>
  </div>
)

export const CAMPO_INTEIRO = 'col-span-full'
export const LARGURA_LARGA = '18rem'
export const LARGURA_ESTREITA = '10.5rem'

interface PropsDaGrade {
  children?: ReactNode
  minimo?: string
  className?: string
}

/**
 * The inner `min(100%, …)` stops a column from overflowing a narrow container: with a minimum of
 * 15rem in a 12rem space, the single column is 12rem wide.
 */
export const GradeDoFormulario = ({ children, minimo = '15rem', className }: PropsDaGrade) => (
  <div
    className={juntarClasses('grid items-start gap-x-4 gap-y-3.5 *:min-w-0', className)}
    style={{ gridTemplateColumns: `repeat(auto-fill, minmax(min(100%, ${minimo}), 1fr))` }}
  >
    {children}
  </div>
)

/**
 * The tooltip carries the full text of the children, and is omitted when they have no text.
 */
export const TextoCortado = ({ children, className }: { children?: ReactNode; className?: string }) => (
  <span title={textoDoNo(children) || undefined} className={juntarClasses('block min-w-0 truncate', className)}>
    {children}
  </span>
)
