/*
 * A link that takes the reader to the exact parameter a destination names, adding its technical
 * name in the file when there is one, to help match an error to the field.
 */
import { ArrowRight } from 'lucide-react'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { type DestinoNosParametros, linkParaOsParametros } from '../destinoEmParametros'

export const LinkPreencherAgora = ({ destino }: { destino: DestinoNosParametros }) => (
  <span className="inline-flex flex-wrap items-center gap-x-2 text-sm">
    <LinkDeRota to={linkParaOsParametros(destino)}>
      Preencher agora <ArrowRight aria-hidden size={14} className="inline" />
    </LinkDeRota>
    {destino.tecnico && <span className="text-xs text-slate-600">No arquivo: {destino.tecnico}</span>}
  </span>
)
