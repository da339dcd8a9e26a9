import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { Ponto } from '../../tipos'
import { classeDoSelo } from './marcacoes'

function seloDe(ponto: Ponto): [texto: string, tom: Tom, dica?: string] | null {
  switch (classeDoSelo(ponto)) {
    case 'sem-cerca':
      return null
    case 'no-local':
      return ['No local', 'ok']
    case 'fora':
      return [`Fora · ${ponto.distanciaM ?? '?'} m`, 'grave', 'Batida registrada fora do raio do posto']
    case 'sem-gps':
      return ['Sem GPS', 'atencao', 'O posto tem cerca, mas o aparelho não entregou a posição']
    case 'fraca':
      return ponto.geolocalizacao === 'Em Trânsito'
        ? ['Em trânsito', 'info', 'Colaborador em trânsito: fora do raio não conta como fora do local']
        : ['GPS impreciso', 'atencao', 'Dentro da tolerância, mas com leitura fraca do GPS']
  }
}

export function SeloDoLocal({ ponto }: { ponto: Ponto }) {
  const [texto, tom, dica] = seloDe(ponto) ?? []
  if (!texto) return <span className="text-slate-500">—</span>
  const selo = (
    <Selo tom={tom} title={dica}>
      {texto}
    </Selo>
  )
  if (!ponto.geo) return selo
  const [lat, lng] = [Number(ponto.geo.lat), Number(ponto.geo.lng)]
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
