import { diaNoFuso, horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import type { PropsDoControle } from '@/data/ui/formulario/controle'

/** O que se edita: "2027-01-04T08:00", também pela metade. */
export const paraEditar = (instante: unknown): string => `${diaNoFuso(instante)}T${horaDoInstante(instante)}`

/** O instante guardado; "" enquanto falta o dia ou a hora. */
export const instanteEditado = (texto: string): string => paraISO(texto)

interface Props extends PropsDoControle {
  value: string
  aoMudar: (texto: string) => void
  /** Para quem ouve a tela: de que hora se trata. */
  rotulo: string
}

function CampoDiaEHora({ id, value, aoMudar, rotulo, ...resto }: Props) {
  const [dia = '', hora = ''] = value.split('T')
  return (
    <div className="flex gap-2">
      <CampoData
        {...resto}
        id={id}
        value={dia}
        aoMudar={novo => aoMudar(`${novo}T${hora}`)}
        className="min-w-0 flex-1"
      />
      <CampoHora
        {...resto}
        aria-label={`${rotulo}: hora`}
        value={hora}
        aoMudar={nova => aoMudar(`${dia}T${nova}`)}
        className="w-20!"
      />
    </div>
  )
}

export const DiaEHora = comoCampo(CampoDiaEHora)
