/*
 * Lays out the day and hour fields for the start and end of a route period, holding no state of
 * its own: the values come from the parent and edits go back to it.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import type { PeriodoDoTrajeto } from './relatorioDeTrajeto'

interface Props {
  periodo: PeriodoDoTrajeto
  aoMudar: (periodo: PeriodoDoTrajeto) => void
}

export function CamposDoPeriodo({ periodo, aoMudar }: Props) {
  // Sends up a whole period, the current one with the edited field replaced, so the parent can
  // store it as it comes.
  const mudar = (mudanca: Partial<PeriodoDoTrajeto>) => aoMudar({ ...periodo, ...mudanca })
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_5.5rem] gap-2">
      <CampoForm label="De">
        <CampoData value={periodo.dia} aoMudar={dia => mudar({ dia })} />
      </CampoForm>
      <CampoForm label="Às">
        <CampoHora value={periodo.horaDe} aoMudar={horaDe => mudar({ horaDe })} />
      </CampoForm>
      <CampoForm label="Até">
        <CampoData value={periodo.diaAte} aoMudar={diaAte => mudar({ diaAte })} />
      </CampoForm>
      <CampoForm label="Às">
        <CampoHora value={periodo.horaAte} aoMudar={horaAte => mudar({ horaAte })} />
      </CampoForm>
    </div>
  )
}
