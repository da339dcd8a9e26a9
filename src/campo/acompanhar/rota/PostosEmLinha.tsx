/*
 * Draws the stops of a route side by side, each with its mark, times, nota, missing photos and a
 * way into its report. PostosEmLinha pairs each parada with its visit by postoId, and Posto and
 * Marca work out the rest from that pair. A stop with no visit is still drawn, so the row shows
 * the whole route. Nothing is stored here: opening a report is left to the caller.
 */
import { Check } from 'lucide-react'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import {
  foiRelampago,
  fotosFaltando,
  horaDaVisita,
  momentoDaConclusao,
  type ParadaDaRota,
  tempoEmTexto,
  type VisitaAoPosto,
  visitaCompleta,
} from '../../visitar/visitaEstado'
import { corDaNota } from '../corDaNota'

interface PropsDoPosto {
  parada: ParadaDaRota
  visita: VisitaAoPosto | undefined
  /**
   * In minutes, the least time agreed for a visit; foiRelampago receives it as it is, null
   * included.
   */
  minimo: number | null
  aoAbrirRelatorio: () => void
}

/**
 * The cases run from most to least advanced: complete, arrived, not reached. The completed test
 * must come first, because a complete visit would normally have an arrival too and would show "!".
 */
function Marca({ ordem, visita }: { ordem: number; visita: VisitaAoPosto | undefined }) {
  const base = 'relative grid size-7 place-items-center rounded-full text-sm font-semibold'
  if (visitaCompleta(visita))
    return (
      <span className={juntarClasses(base, 'bg-emerald-600 text-white')}>
        <Check role="img" aria-label="Visita completa" size={16} />
      </span>
    )
  if (visita?.chegadaEm)
    return (
      <span
        title="Chegou, mas a visita ainda não está completa"
        className={juntarClasses(base, 'bg-orange-600 text-white')}
      >
        !
      </span>
    )
  // The position on the route is shown only while there is no arrival.
  return <span className={juntarClasses(base, 'bg-slate-200 text-slate-700')}>{ordem}</span>
}

function Posto({ parada, visita, minimo, aoAbrirRelatorio }: PropsDoPosto) {
  const { ordem, postoNome } = parada
  const tempo = tempoEmTexto(visita)
  const relampago = foiRelampago(visita, minimo)
  const { checklist, chegadaEm, saidaEm } = visita ?? {}
  // A percentage without an execId is ignored, as no checklist was carried out. A nota of 0 is
  // still shown, because the test below is for a number and not for truth.
  const pct = checklist?.execId ? checklist.pct : null
  // Before the arrival, missing photos are not counted, so a stop still ahead carries no warning.
  const faltam = chegadaEm ? fotosFaltando(visita) : 0
  // The line joining the stops is the before element, drawn across the width of each item but the
  // last. Its colour follows the stop it starts from: green once that visit is complete.
  return (
    <li
      className={juntarClasses(
        'relative flex w-44 shrink-0 flex-col items-start gap-0.5 text-sm',
        'not-last:before:absolute not-last:before:top-3.5 not-last:before:left-0 not-last:before:h-0.5 not-last:before:w-full',
        visitaCompleta(visita) ? 'before:bg-emerald-600' : 'before:bg-slate-300',
      )}
    >
      <Marca ordem={ordem} visita={visita} />
      <b className="mt-1 line-clamp-2 pr-3 font-medium text-slate-900">{postoNome}</b>
      <span className="text-slate-600 tabular-nums">
        {chegadaEm ? [chegadaEm, saidaEm].filter(Boolean).map(horaDaVisita).join(' – ') : '—'}
      </span>
      {tempo && (
        <span
          title={relampago ? `Visita relâmpago: ficou ${tempo} (mínimo ${minimo} min)` : undefined}
          className={juntarClasses('tabular-nums', relampago ? 'font-medium text-red-700' : 'text-slate-600')}
        >
          {relampago && '⚡ '}
          {tempo}
        </span>
      )}
      {typeof pct === 'number' && (
        <span title="Nota do checklist da visita" className={corDaNota(pct)}>
          checklist {Math.round(pct)}%
        </span>
      )}
      {faltam > 0 && <span className="text-orange-800">{pluralizar(faltam, 'foto', 'fotos')} faltando</span>}
      {visitaCompleta(visita) && (
        <span title="Visita completa" className="text-emerald-700">
          concluída {horaDaVisita(momentoDaConclusao(visita))}
        </span>
      )}
      {chegadaEm && (
        <button
          type="button"
          title="Relatório desta visita (PDF) para o cliente"
          aria-label={`Relatório da visita a ${postoNome}`}
          onClick={aoAbrirRelatorio}
          className="-mx-1 rounded px-1 py-1 font-medium text-marca-700 hover:underline"
        >
          relatório
        </button>
      )}
    </li>
  )
}

interface Props {
  paradas: readonly ParadaDaRota[]
  /**
   * Keyed by postoId; a stop without an entry gets undefined and is drawn as not visited.
   */
  visitas: ReadonlyMap<string, VisitaAoPosto>
  minimo: number | null
  aoAbrirRelatorio: (parada: ParadaDaRota) => void
}

/**
 * The postoId is also the React key, so a post should not appear twice among the paradas.
 */
export const PostosEmLinha = ({ paradas, visitas, minimo, aoAbrirRelatorio }: Props) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: rola para o lado, também com o teclado.
  <ol tabIndex={0} aria-label="Postos da rota" className="flex overflow-x-auto pb-2">
    {paradas.map(parada => (
      <Posto
        key={parada.postoId}
        parada={parada}
        visita={visitas.get(parada.postoId)}
        minimo={minimo}
        aoAbrirRelatorio={() => aoAbrirRelatorio(parada)}
      />
    ))}
  </ol>
)
