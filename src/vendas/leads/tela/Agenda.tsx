/*
 * Draws the sales agenda as up to four lists: late actions, today's, those of the next seven days,
 * and leads with no next action. `agendaDeAcoes` does the sorting into groups, and each group goes
 * to the same generic section with a function that turns its items into a lead, a supporting line
 * and a text on the right. Each section keeps its own open or folded state, and clicking a name
 * hands the lead's id to the caller.
 */
import { useState } from 'react'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { type AcaoNaAgenda, agendaDeAcoes } from '../agenda'

/**
 * With 8 items the whole list shows and there is no button; with 9, the first 8 show above
 * "Mostrar os 9".
 */
const A_VISTA = 8

interface PropsDaSecao<T> {
  titulo: string
  itens: readonly T[]
  /**
   * Lets one section draw both actions and plain leads. The returned lead's id is also the list
   * key, so a lead must not appear twice in the same section.
   */
  desenhar: (item: T) => { lead: Oportunidade; apoio: string; quando?: string; tom?: 'grave' | 'hoje' }
  aoAbrir: (id: string) => void
}

function Secao<T>({ titulo, itens, desenhar, aoAbrir }: PropsDaSecao<T>) {
  const [todos, setTodos] = useState(false)
  // Must stay below `useState`: React needs the same hooks on every render, even when the list
  // goes from empty to filled.
  if (!itens.length) return null
  return (
    <section>
      <h4 className="mb-1 text-xs font-semibold text-slate-600">
        {titulo} <span className="font-normal tabular-nums">({itens.length})</span>
      </h4>
      <ul className="divide-y divide-slate-100">
        {itens.slice(0, todos ? undefined : A_VISTA).map(item => {
          const { lead, apoio, quando, tom } = desenhar(item)
          return (
            <li key={lead.id} className="flex items-baseline justify-between gap-3 py-1.5 text-sm">
              <div className="min-w-0">
                <button
                  type="button"
                  onClick={() => aoAbrir(lead.id)}
                  className="block max-w-full truncate text-left font-medium text-marca-700 hover:underline max-sm:py-1.5"
                >
                  {lead.nome}
                </button>
                {apoio && <p className="truncate text-xs text-slate-600">{apoio}</p>}
              </div>
              {quando && (
                <span
                  className={juntarClasses(
                    'shrink-0 text-right text-xs tabular-nums',
                    tom === 'grave' ? 'font-medium text-red-700' : tom === 'hoje' ? 'text-amber-800' : 'text-slate-600',
                  )}
                >
                  {quando}
                </span>
              )}
            </li>
          )
        })}
      </ul>
      {itens.length > A_VISTA && (
        <Botao variante="fantasma" aria-expanded={todos} onClick={() => setTodos(!todos)}>
          {todos ? 'Mostrar menos' : `Mostrar os ${itens.length}`}
        </Botao>
      )}
    </section>
  )
}

interface Props {
  leads: readonly Oportunidade[]
  hoje: Dia
  aoAbrir: (id: string) => void
}

/**
 * The day is renamed `dia` because the grouping below returns a list that is also called `hoje`.
 */
export function Agenda({ leads, hoje: dia, aoAbrir }: Props) {
  // The first three groups hold actions, while `semAcao` holds the leads themselves. That is why
  // the last section brings its own drawing function, showing the stage and, when there is one,
  // the estimated value.
  const { vencidas, hoje, semana, semAcao } = agendaDeAcoes(leads, dia)
  // Takes the tone first and returns the drawing function, so the three action sections differ
  // only in colour. An action two days late reads as its date, then "2 dias de atraso"; with no
  // delay the second part is `false` and is filtered out before joining.
  const acao =
    (tom?: 'grave' | 'hoje') =>
    ({ o, data, texto, tipo, diasDeAtraso }: AcaoNaAgenda) => ({
      lead: o,
      apoio: [tipo, texto].filter(Boolean).join(' · '),
      quando: [diaEMes(data), diasDeAtraso > 0 && pluralizar(diasDeAtraso, 'dia de atraso', 'dias de atraso')]
        .filter(Boolean)
        .join(' · '),
      tom,
    })
  if (!vencidas.length && !hoje.length && !semana.length && !semAcao.length) return null
  return (
    <div className="flex flex-col gap-4">
      <Secao titulo="Vencidas" itens={vencidas} desenhar={acao('grave')} aoAbrir={aoAbrir} />
      <Secao titulo="Hoje" itens={hoje} desenhar={acao('hoje')} aoAbrir={aoAbrir} />
      <Secao titulo="Próximos 7 dias" itens={semana} desenhar={acao()} aoAbrir={aoAbrir} />
      <Secao
        titulo="Sem próxima ação"
        itens={semAcao}
        desenhar={lead => ({
          lead,
          apoio: lead.etapa,
          quando: lead.valorEstimadoCentavos ? formatarCentavos(lead.valorEstimadoCentavos) : undefined,
        })}
        aoAbrir={aoAbrir}
      />
    </div>
  )
}
