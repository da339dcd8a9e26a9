/*
 * Lays out the list column: search, views and a collapsible period on top, and below them an area
 * that scrolls on its own. It is fully controlled, with values coming in as props and changes
 * going out through callbacks, so reading and filtering stay with the caller. The skeleton, the
 * children and the notice of a full window are shown independently of one another.
 */
import type { ReactNode } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { descreverPeriodo } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'

/**
 * The options, the chosen value and the callback share one type parameter, so they have to agree
 * on the same set of view names.
 */
interface Props<Vista extends string> {
  busca: string
  aoBuscar: (texto: string) => void
  vistas: Opcoes<Vista>
  vista: Vista
  aoEscolherVista: (vista: Vista) => void
  /**
   * Also written out in the summary, so the period in force can be read while the picker is
   * folded.
   */
  periodo: Periodo
  aoMudarPeriodo: (periodo: Periodo) => void
  /** Ainda não chegou nenhuma. */
  esperando: boolean
  /** Há mais no período do que se pede de uma vez. */
  janelaCheia: boolean
  /**
   * CaixaDeConversas passes both the rows and its empty notice here; they scroll together under
   * the fixed controls.
   */
  children: ReactNode
}

/** A coluna de uma caixa de conversas: o que se procura, e as linhas do que se achou. */
export const ListaDaCaixa = <Vista extends string>({ periodo, children, ...props }: Props<Vista>) => (
  <>
    <div className="flex flex-col gap-2 border-b border-slate-200 p-3">
      <CaixaDeBusca valor={props.busca} aoMudar={props.aoBuscar} placeholder="Nome ou telefone" />
      <Segmentos rotulo="Quais conversas" valor={props.vista} opcoes={props.vistas} aoMudar={props.aoEscolherVista} />
      <details>
        <summary className="cursor-pointer text-sm text-slate-600">Período: {descreverPeriodo(periodo)}</summary>
        <PeriodoRapido className="mt-2" valor={periodo} aoMudar={props.aoMudarPeriodo} />
      </details>
    </div>
    <nav tabIndex={-1} aria-label="Conversas" className="min-h-0 flex-1 overflow-y-auto outline-none">
      {props.esperando && (
        <div className="p-3">
          <Esqueleto linhas={6} altura="h-12" />
        </div>
      )}
      {children}
      {props.janelaCheia && (
        <p className="p-3 text-center text-xs text-slate-600">
          Há mais conversas do que cabem aqui. Encurte o período para ver as mais antigas.
        </p>
      )}
    </nav>
  </>
)
