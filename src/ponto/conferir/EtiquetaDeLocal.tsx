/*
 * Turns the location status of a punch into a coloured label, with an explanation on hover where
 * one helps. The class of the status chooses text and tone, and a post without a fence yields no
 * label.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { SeloDeLocal } from '../tipos'
import { classeDoSelo } from './auditoria/marcacoes'

interface Props {
  status?: SeloDeLocal
  /** A quantos metros do posto, para quem bateu fora dele. */
  distancia?: number | string
}

function etiquetaDe({ status, distancia }: Props): [texto: string, tom: Tom, dica?: string] | null {
  switch (classeDoSelo({ geolocalizacao: status })) {
    case 'sem-cerca':
      return null
    case 'no-local':
      return ['No local', 'ok']
    case 'fora':
      // Only a missing distance drops the number; a zero would still be shown as "Fora · 0 m".
      return [
        distancia === undefined ? 'Fora do local' : `Fora · ${distancia} m`,
        'grave',
        'Batida registrada fora do raio do posto',
      ]
    case 'sem-gps':
      return ['Sem GPS', 'atencao', 'O posto tem cerca, mas o aparelho não entregou a posição']
    case 'fraca':
      // Two situations share this class, so the original status is consulted again to tell them
      // apart.
      return status === 'Em Trânsito'
        ? ['Em trânsito', 'info', 'Colaborador em trânsito: fora do raio não conta como fora do local']
        : ['GPS impreciso', 'atencao', 'Dentro da tolerância, mas com leitura fraca do GPS']
  }
}

/** Nada, quando o posto não tem cerca. */
export function EtiquetaDeLocal(props: Props) {
  // The empty array stands in for null so that destructuring works; the text is then undefined and
  // nothing is drawn.
  const [texto, tom, dica] = etiquetaDe(props) ?? []
  if (!texto) return null
  return (
    <Selo tom={tom} title={dica}>
      {texto}
    </Selo>
  )
}
