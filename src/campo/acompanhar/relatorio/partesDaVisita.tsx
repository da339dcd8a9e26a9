/*
 * Draws one post visit on screen as three independent pieces: the headline times, the list of
 * steps and the chronological list of events. The pieces take the same visit and keep no state.
 * Times, steps and events are worked out by the visit helpers and the report module, so the code
 * here settles just wording, icon and colour.
 */
import { Check, X } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import {
  duracaoEmTexto,
  horaDaVisita,
  momentoDaConclusao,
  saidaPercebida,
  tempoNoLocal,
  type VisitaAoPosto,
} from '../../visitar/visitaEstado'
import { type EventoDaVisita, linhaDoTempoDaVisita, passosNoRelatorio } from './visitaPostoRelatorio'

export function NumerosDaVisita({ visita }: { visita: VisitaAoPosto }) {
  const tempo = tempoNoLocal(visita)
  const percebida = saidaPercebida(visita)
  // The notes under exit and time are added by spreading a condition: a null or a 0 spreads to
  // nothing, so `apoio` is absent instead of empty. A noticed exit or any minutes in `semSinalMin`
  // make the time doubtful; a visit without a measurable time shows a dash.
  const itens: Indicador[] = [
    { rotulo: 'Chegada', valor: horaDaVisita(visita.chegadaEm) },
    { rotulo: 'Concluída', valor: horaDaVisita(momentoDaConclusao(visita)) },
    {
      rotulo: 'Saída',
      valor: horaDaVisita(visita.saidaEm),
      ...(percebida && { apoio: `sem sinal desde ${horaDaVisita(percebida.ultimoNoLocal)}` }),
    },
    {
      rotulo: 'Tempo no local',
      valor: tempo ? duracaoEmTexto(tempo.minutos) : '—',
      ...((percebida || visita.semSinalMin) && { apoio: 'pode ter sido menos' }),
    },
  ]
  return <Indicadores itens={itens} />
}

/**
 * The icons carry their own accessible labels, because done or missing is told by nothing else in
 * the item.
 */
export const PassosDaVisita = ({ visita }: { visita: VisitaAoPosto }) => (
  <ul aria-label="Passos da visita" className="grid gap-2 sm:grid-cols-2">
    {passosNoRelatorio(visita).map(({ id, titulo, feito, detalhe }) => (
      <li key={id} className="flex items-start gap-2">
        {feito ? (
          <Check role="img" aria-label="Feito" size={18} className="mt-0.5 shrink-0 text-emerald-700" />
        ) : (
          <X role="img" aria-label="Falta" size={18} className="mt-0.5 shrink-0 text-red-700" />
        )}
        <span className="min-w-0">
          <span className="font-medium text-slate-900">{titulo}</span>
          <span className="block text-sm text-slate-600">{detalhe}</span>
        </span>
      </li>
    ))}
  </ul>
)

/**
 * Keyed by the event's tone type, so a new tone does not compile until it has a colour here.
 */
const PONTOS: Record<EventoDaVisita['tom'], string> = {
  neutro: 'border-slate-400 bg-white',
  atencao: 'border-amber-600 bg-amber-50',
  ok: 'border-emerald-600 bg-emerald-600',
}

/**
 * Keeps the order `linhaDoTempoDaVisita` returns. The key joins instant and text because two
 * events can share an instant.
 */
export const LinhaDoTempo = ({ visita }: { visita: VisitaAoPosto }) => (
  <ol className="ml-1.5 border-l border-slate-300">
    {linhaDoTempoDaVisita(visita).map(({ em, texto, tom, detalhe }) => (
      <li key={em + texto} className="relative pb-3 pl-5">
        <span
          aria-hidden
          className={juntarClasses('absolute top-1.5 -left-1.5 size-3 rounded-full border-2', PONTOS[tom])}
        />
        <p className="break-words text-slate-900">
          <b className="font-semibold tabular-nums">{horaDaVisita(em)}</b> {texto}
        </p>
        {detalhe && <p className="text-sm text-slate-600">{detalhe}</p>}
      </li>
    ))}
  </ol>
)
