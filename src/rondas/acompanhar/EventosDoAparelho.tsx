/*
 * Lists what happened to the phone during a time window, to account for gaps in a round's trail.
 * Events from all the executions received are merged before being turned into readable entries,
 * and a closing note gives the time of the latest delivery of positions stored offline.
 */
import { type LucideIcon, MapPinOff, NavigationOff, Pause, PowerOff, WifiOff } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { listarEventosDoAparelho } from '../fazer/noticiasDoAparelho'
import type { EventoNoAparelho, ExecucaoRonda } from '../tipos'

const ICONES: Record<EventoNoAparelho['tipo'], LucideIcon> = {
  'sem-internet': WifiOff,
  'sem-gps': MapPinOff,
  'gps-desligado': NavigationOff,
  desligado: PowerOff,
  parado: Pause,
}

interface Props {
  /**
   * Just these two fields are needed, so lighter objects than a full execution are accepted as
   * well.
   */
  execucoes: readonly Pick<ExecucaoRonda, 'eventosAparelho' | 'recebeuGuardadasEm'>[]
  deMs: number
  ateMs: number
}

/** O que explica os buracos de uma noite: sem internet, sem GPS, celular desligado. */
export function EventosDoAparelho({ execucoes, deMs, ateMs }: Props) {
  // Merging first lets the events of several executions be treated as one list; an execution
  // without events adds nothing.
  const eventos = listarEventosDoAparelho(
    execucoes.flatMap(({ eventosAparelho }) => eventosAparelho ?? []),
    { deMs, ateMs },
  )
  // flatMap creates a new array, so sorting in place does not touch the props. The default sort
  // compares text, which puts the latest last as long as the instants share one format; with none,
  // at(-1) gives undefined.
  const guardadas = execucoes
    .flatMap(({ recebeuGuardadasEm }) => recebeuGuardadasEm ?? [])
    .sort()
    .at(-1)
  // With neither events nor a delivery the whole section vanishes, heading included.
  if (!eventos.length && !guardadas) return null
  return (
    <section className="flex flex-col gap-2 text-sm">
      <h4 className="font-medium text-slate-900">O que aconteceu com o aparelho</h4>
      {eventos.length > 0 && (
        <ul className="flex flex-col gap-1">
          {eventos.map(({ tipo, rotulo, explicacao, deMs: de, ateMs: ate, minutos, dependeDoVigilante }) => {
            const Icone = ICONES[tipo]
            // A null end means the event is still open, so it gets no duration. Red marks what
            // depends on the guard and amber the rest. The key joins type and start, because
            // different types may begin at the same instant.
            return (
              <li
                key={`${tipo}-${de}`}
                className={juntarClasses(
                  'flex items-start gap-2',
                  dependeDoVigilante ? 'text-red-700' : 'text-amber-800',
                )}
              >
                <Icone aria-hidden size={16} className="mt-0.5 shrink-0" />
                <span>
                  {rotulo} · {horaDoInstante(de)}
                  {ate === null ? ' (ainda sem volta)' : `–${horaDoInstante(ate)} (${minutos} min)`} — {explicacao}
                </span>
              </li>
            )
          })}
        </ul>
      )}
      {guardadas && (
        <p className="text-slate-600">
          Posições guardadas sem internet chegaram às {horaDoInstante(guardadas)} e já entraram na fita da noite.
        </p>
      )}
    </section>
  )
}
