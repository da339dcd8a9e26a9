/*
 * Lists the events of a mission in the order received, without sorting them. Each row joins the
 * time, a sentence that linhaDoEvento builds from the event and the mission, and any free text and
 * photos. Critical types are set in red, and an event with no photo list is accepted.
 */
import { juntarClasses } from '@/data/texto/basico'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { quandoFoi } from '../../cliente/tempos'
import type { Escolta, EventoDeEscolta } from '../tipos'
import { EVENTOS_CRITICOS } from '../vocabulario'
import { FotoDaMissao } from './FotoDaMissao'
import { linhaDoEvento } from './linhaDoEvento'

interface Props {
  escolta: Escolta
  eventos: readonly EventoDeEscolta[]
}

export function EventosDaMissao({ escolta, eventos }: Props) {
  // Returns early, so that an empty mission shows a message instead of an empty labelled list.
  if (!eventos.length) return <MensagemVazia message="Nada aconteceu ainda." />
  return (
    <ol className="flex flex-col divide-y divide-slate-200 text-sm" aria-label="Eventos da missão">
      {eventos.map(evento => (
        <li
          key={evento.id}
          className={juntarClasses('flex gap-3 py-2', EVENTOS_CRITICOS.has(evento.tipo) && 'font-medium text-red-700')}
        >
          <time className="w-24 shrink-0 tabular-nums">{quandoFoi(evento.em)}</time>
          <div className="min-w-0 flex-1">
            <p>{linhaDoEvento(evento, escolta)}</p>
            {evento.texto && <p className="break-words text-slate-700">{evento.texto}</p>}
            {evento.fotos?.length > 0 && (
              <div className="mt-1 flex flex-wrap gap-2">
                {evento.fotos.map((foto, i) => (
                  <FotoDaMissao key={foto} caminho={foto} rotulo={`Foto ${i + 1}`} />
                ))}
              </div>
            )}
          </div>
        </li>
      ))}
    </ol>
  )
}
