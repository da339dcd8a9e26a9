/*
 * Tells the person they are at a stop and asks whether to begin or resume its visit. Nothing
 * happens by showing it: both answers go to the parent through callbacks.
 */
import { MapPin } from 'lucide-react'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ParadaDaRota, VisitaAoPosto } from './visitaEstado'

interface Props {
  parada: ParadaDaRota
  visita: VisitaAoPosto
  /**
   * Holds back only the start button; "Agora não" still works while something is being saved.
   */
  ocupado: boolean
  aoComecar: () => void
  aoDispensar: () => void
}

export function ChegouAoPosto({ parada, visita, ocupado, aoComecar, aoDispensar }: Props) {
  // A recorded arrival means the visit had already begun, so the same button and question speak of
  // resuming instead of starting.
  const pelaMetade = !!visita.chegadaEm
  return (
    <div
      role="alert"
      aria-label="Você chegou ao posto"
      className="sticky top-2 z-10 flex flex-col gap-2 rounded-lg border border-marca-600 bg-marca-50 p-4 shadow-lg"
    >
      <p className="flex items-center gap-2 text-sm text-marca-800">
        <MapPin aria-hidden size={16} /> Você está no local
      </p>
      <p className="text-lg leading-tight font-semibold text-slate-900">{parada.postoNome}</p>
      <p className="text-sm text-slate-700">
        {pelaMetade
          ? 'Você saiu daqui com a visita pela metade. Quer retomar agora?'
          : 'Quer começar a visita agora? Nada é registrado até você confirmar.'}
      </p>
      <div className="flex gap-2">
        <Botao className="min-h-12 flex-1" disabled={ocupado} onClick={aoComecar}>
          {pelaMetade ? 'Retomar a visita' : 'Começar a visita'}
        </Botao>
        <Botao variante="secundario" className="min-h-12" onClick={aoDispensar}>
          Agora não
        </Botao>
      </div>
    </div>
  )
}
