/*
 * Draws the open leads as a board with a column for each entry of ETAPAS_ABERTAS, and exports the
 * lead summary and next-action line it is built from. Quadro derives its columns from props on
 * every render, keeps no copy of the leads, and reports clicks through its callbacks. The state
 * held here is which edges of the horizontal scroller hide content; a hook measures it from the
 * DOM and Quadro turns it into fading overlays. The caller supplies `hoje`, which travels down
 * unchanged, so the dates in one render are judged against the same day.
 */
import { useEffect, useRef, useState } from 'react'
import { ETAPAS_ABERTAS, type EtapaAberta, type Oportunidade, type ProximaAcao } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos, formatarCentavosCurto } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao } from '@/data/ui/pagina/Botao'
import { type AvisoDoConcorrente, avisoDoConcorrente } from '../agenda'
import { estaAberto } from '../etapas'
import { naJanela, ordenarLeads } from '../filtros'
import { IconeDaAtividade } from '../painel/EscolhaDoTipo'
import { rotuloDoDia } from '../painel/ProximaAcao'

/**
 * A lead without a responsible person gets an empty title and empty hidden text, rather than a
 * label with nothing after the colon. The default covers undefined only.
 */
const ResponsavelDoLead = ({ nome = '' }: { nome?: string }) => (
  <span title={nome && `Responsável: ${nome}`}>
    <Avatar nome={nome} tamanho={24} />
    <span className="sr-only">{nome && `Responsável: ${nome}`}</span>
  </span>
)

/**
 * Keyed by the notice's own union of tones, so a tone added there fails type checking until it is
 * mapped here.
 */
const TOM_DO_CONCORRENTE: Record<AvisoDoConcorrente['tom'], Tom> = {
  vencido: 'grave',
  urgente: 'atencao',
  neutro: 'neutro',
}

/**
 * Days are ISO strings, so comparing them as text follows the calendar. With hoje '2026-12-04', an
 * action on '2026-12-03' is red, one on the 4th amber, one on the 5th grey. An action without a
 * date is shown as no next action even if it has text. A missing hour is filtered out before the
 * join, which avoids a stray space.
 */
export const AcaoMarcada = ({ acao, hoje }: { acao: ProximaAcao | null | undefined; hoje: Dia }) =>
  acao?.data ? (
    <span
      className={juntarClasses(
        'flex min-w-0 items-center gap-1.5 text-xs tabular-nums',
        acao.data < hoje ? 'font-medium text-red-700' : acao.data === hoje ? 'text-amber-800' : 'text-slate-600',
      )}
    >
      <IconeDaAtividade tipo={acao.tipo ?? 'Anotação'} />
      <span className="truncate">
        {[rotuloDoDia(acao.data, hoje), acao.hora].filter(Boolean).join(' ')} · {acao.texto}
      </span>
    </span>
  ) : (
    <span className="text-xs text-slate-500">Sem próxima ação</span>
  )

/** O lead em poucas linhas: no quadro e, no celular, também na lista. */
export function LeadEmResumo({ lead, hoje }: { lead: Oportunidade; hoje: Dia }) {
  // The checks short-circuit, so the competitor notice is computed only for an open lead inside
  // the window. The result may therefore be `false` instead of a notice, and the markup tests it
  // before reading its tone.
  const concorrente = estaAberto(lead) && naJanela(lead, hoje) && avisoDoConcorrente(lead, hoje)
  return (
    <>
      <span className="flex items-start gap-2">
        <span className="min-w-0 flex-1 text-sm leading-5 font-medium break-words text-slate-900">{lead.nome}</span>
        <ResponsavelDoLead nome={lead.responsavel} />
      </span>
      {!!lead.valorEstimadoCentavos && (
        <span className="text-sm text-slate-800 tabular-nums">{formatarCentavos(lead.valorEstimadoCentavos)}/mês</span>
      )}
      {estaAberto(lead) && <AcaoMarcada acao={lead.proximaAcao} hoje={hoje} />}
      {concorrente && (
        <Selo quebra tom={TOM_DO_CONCORRENTE[concorrente.tom]}>
          {concorrente.curto}
        </Selo>
      )}
    </>
  )
}

/**
 * Slack in pixels, because scroll positions can be fractional. With scrollWidth 1000, clientWidth
 * 400 and scrollLeft 599.5, the sum is 999.5, which is not below 998, so the right shadow
 * disappears at the end of the scroll.
 */
const FOLGA = 2

/** De que lados ainda há colunas escondidas. */
function useLadosEscondidos() {
  const caixa = useRef<HTMLDivElement>(null)
  const [lados, setLados] = useState({ esquerda: false, direita: false })
  // Runs once after mount. Quadro renders the scroller unconditionally, so the ref is already
  // filled by then.
  useEffect(() => {
    const rolagem = caixa.current
    if (!rolagem) return
    const medir = () => {
      const { scrollLeft, scrollWidth, clientWidth } = rolagem
      setLados({ esquerda: scrollLeft > FOLGA, direita: scrollLeft + clientWidth < scrollWidth - FOLGA })
    }
    // The first measurement comes before any scroll, so columns hidden on the right are signalled
    // from the start.
    medir()
    // A resize changes clientWidth without necessarily firing a scroll event, so the box is
    // observed as well.
    const observador = new ResizeObserver(medir)
    observador.observe(rolagem)
    rolagem.addEventListener('scroll', medir, { passive: true })
    // Removal needs the same `medir` reference that was registered.
    return () => {
      observador.disconnect()
      rolagem.removeEventListener('scroll', medir)
    }
  }, [])
  // `as const` keeps this a tuple; without it, each destructured item would have the union of both
  // types.
  return [caixa, lados] as const
}

/**
 * The overlays sit outside the scroller, so they stay at the edges while the columns move, and
 * they let pointer events through to the cards below. Side and gradient direction are added where
 * they are used.
 */
const SOMBRA = 'pointer-events-none absolute inset-y-0 w-8 from-slate-100 to-transparent'

/** Numa coluna com centenas, os primeiros são os que têm o que fazer antes. */
const CARTOES_POR_COLUNA = 30

interface Props {
  leads: readonly Oportunidade[]
  hoje: Dia
  aoAbrir: (id: string) => void
  aoVerNaLista: (etapa: EtapaAberta) => void
}

export function Quadro({ leads, hoje, aoAbrir, aoVerNaLista }: Props) {
  const [caixa, lados] = useLadosEscondidos()
  return (
    <div className="relative">
      {/* No celular cabe uma coluna, e um pedaço da seguinte diz que há mais. */}
      <div
        ref={caixa}
        className="relative flex items-start gap-3 overflow-x-auto pb-2 max-sm:snap-x max-sm:snap-mandatory"
      >
        {ETAPAS_ABERTAS.map(etapa => {
          // The whole column is sorted before it is cut to CARTOES_POR_COLUNA, otherwise the cards
          // shown would be arbitrary ones. `filter` yields a new array, so the order of the
          // `leads` prop is not touched.
          const daEtapa = ordenarLeads(
            leads.filter(lead => lead.etapa === etapa),
            'proximaAcao',
            'crescente',
            hoje,
          )
          // Sums the full column, including leads beyond the cards shown, with a missing value as
          // 0: 150000, undefined and 50000 give 200000 cents. A total of 0 is not displayed.
          const total = daEtapa.reduce((soma, lead) => soma + (lead.valorEstimadoCentavos ?? 0), 0)
          return (
            <section
              key={etapa}
              aria-label={etapa}
              className="flex w-[82vw] shrink-0 snap-start flex-col gap-2 rounded-lg bg-slate-100 p-2 sm:w-auto sm:min-w-52 sm:flex-1 sm:shrink"
            >
              <header className="flex items-baseline justify-between gap-2 px-1 pt-0.5">
                <h3 className="text-sm font-semibold text-slate-900">
                  {etapa} <span className="font-normal text-slate-600 tabular-nums">{daEtapa.length}</span>
                </h3>
                {total > 0 && (
                  <span className="text-xs text-slate-600 tabular-nums">{formatarCentavosCurto(total)}</span>
                )}
              </header>
              {daEtapa.length > 0 ? (
                <ul className="flex flex-col gap-2">
                  {daEtapa.slice(0, CARTOES_POR_COLUNA).map(lead => (
                    <li key={lead.id}>
                      <button
                        type="button"
                        onClick={() => aoAbrir(lead.id)}
                        className="flex w-full flex-col gap-1.5 rounded-lg border border-slate-200 bg-white p-3 text-left shadow-xs transition-colors hover:border-marca-400"
                      >
                        <LeadEmResumo lead={lead} hoje={hoje} />
                      </button>
                    </li>
                  ))}
                </ul>
              ) : (
                <p className="px-1 py-4 text-center text-xs text-slate-600">Ninguém aqui.</p>
              )}
              {daEtapa.length > CARTOES_POR_COLUNA && (
                <Botao variante="fantasma" onClick={() => aoVerNaLista(etapa)}>
                  Ver os {daEtapa.length} na lista
                </Botao>
              )}
            </section>
          )
        })}
      </div>
      {lados.esquerda && <div aria-hidden className={juntarClasses(SOMBRA, 'left-0 bg-linear-to-r')} />}
      {lados.direita && <div aria-hidden className={juntarClasses(SOMBRA, 'right-0 bg-linear-to-l')} />}
    </div>
  )
}
