/*
 * Shows how the place of a punch was judged, as a badge that links to the map when there are
 * coordinates.
 */
import type { Ponto } from '../../tipos'
import { EtiquetaDeLocal } from '../EtiquetaDeLocal'
import { classeDoSelo } from './marcacoes'

export function SeloDoLocal({ ponto }: { ponto: Ponto }) {
  const classe = classeDoSelo(ponto)
  if (classe === 'sem-cerca') return <span className="text-slate-500">—</span>
  // Being outside wins over the recorded status: a punch marked "GPS Validado" with foraDoLocal
  // set still reads "Fora do Raio".
  const status = classe === 'fora' ? 'Fora do Raio' : ponto.geolocalizacao
  const selo = <EtiquetaDeLocal status={status} distancia={ponto.distanciaM ?? '?'} />
  if (!ponto.geo) return selo
  const lat = Number(ponto.geo.lat)
  const lng = Number(ponto.geo.lng)
  return (
    <a
      href={`https://www.openstreetmap.org/?mlat=${lat}&mlon=${lng}#map=18/${lat}/${lng}`}
      target="_blank"
      rel="noreferrer"
      title="Ver no mapa"
    >
      {selo}
    </a>
  )
}
