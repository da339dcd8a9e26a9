/*
 * Frames a group of settings as a titled section that can fold and can be locked for people who
 * may only consult. The lock travels by context, so the tabs need not pass it on, and it disables
 * a fieldset around the content. The title button and acoes sit outside that fieldset, so the lock
 * does not reach them.
 */
import { ChevronDown } from 'lucide-react'
import { createContext, type ReactNode, useContext } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'

/**
 * With no provider above them, blocks are unlocked.
 */
const Travado = createContext(false)

/** Quem só consulta ainda abre e fecha os blocos: a trava fica no conteúdo de cada um. */
export const TravaDosParametrosDp = ({ podeMudar, children }: { podeMudar: boolean; children: ReactNode }) => (
  <Travado value={!podeMudar}>
    {!podeMudar && (
      <Aviso gravidade="info">Você pode consultar. Quem muda é quem tem a permissão “Mudar os Parâmetros DP”.</Aviso>
    )}
    {children}
  </Travado>
)

/**
 * The block keeps no open state of its own: aoAlternar only reports the click, and the owner must
 * pass back the new aberto.
 */
export interface DobraDoBloco {
  /**
   * Becomes the DOM id of the section; the index of the holidays tab repeats it as alvo.
   */
  id: string
  recolhivel?: boolean
  aberto?: boolean
  aoAlternar?: () => void
}

interface Props extends DobraDoBloco {
  titulo: string
  ajuda?: ReactNode
  acoes?: ReactNode
  /** O que se lê com o bloco fechado. */
  resumo?: string
  children: ReactNode
}

export function BlocoDosParametros(props: Props) {
  const { id, titulo, ajuda, acoes, recolhivel, aberto = true, aoAlternar, resumo, children } = props
  const travado = useContext(Travado)
  // A block that cannot fold is in view even with aberto false. While folded, its children are not
  // rendered at all, so state kept inside them is lost.
  const aVista = aberto || !recolhivel
  const nome = (
    <>
      <span className="min-w-0 flex-1">
        {titulo}
        {!aVista && resumo && <span className="block truncate text-xs font-normal text-slate-600">{resumo}</span>}
      </span>
    </>
  )
  return (
    <section id={id} aria-label={titulo} className="cartao scroll-mt-(--abaixo-do-cabecalho) sm:p-5">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <h4 className="flex min-w-0 flex-1 basis-56 items-center gap-2 text-sm font-semibold text-slate-900">
          {recolhivel ? (
            <button
              type="button"
              aria-expanded={aberto}
              onClick={aoAlternar}
              className="-my-2 flex w-full min-w-0 items-center gap-2 py-2 text-left"
            >
              {nome}
              <ChevronDown
                aria-hidden
                size={16}
                className={juntarClasses('shrink-0 text-slate-500 transition-transform', aberto && 'rotate-180')}
              />
            </button>
          ) : (
            nome
          )}
        </h4>
        {acoes && <div className="flex flex-wrap items-center gap-2 text-sm">{acoes}</div>}
      </div>
      {aVista && ajuda && <p className="mt-1 max-w-3xl text-sm text-slate-600">{ajuda}</p>}
      {aVista && (
        <fieldset disabled={travado} className="mt-4 flex min-w-0 flex-col gap-4">
          {children}
        </fieldset>
      )}
    </section>
  )
}
