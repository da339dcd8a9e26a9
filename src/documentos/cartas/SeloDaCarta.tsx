/*
 * Renders the status of a letter as a coloured badge, linked to its envelope in /app/assinaturas
 * when that status is 'assinatura'.
 */
import { Link } from 'react-router'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { CartaDeApresentacao } from '../tipos'
import { SITUACOES_NA_LISTA, type SituacaoNaLista, situacaoNaLista } from './listaDasCartas'

const TONS: Record<SituacaoNaLista, Tom> = { emitida: 'ok', assinatura: 'info', cancelada: 'grave' }

export function SeloDaCarta({ carta }: { carta: CartaDeApresentacao }) {
  const situacao = situacaoNaLista(carta)
  const selo = <Selo tom={TONS[situacao]}>{SITUACOES_NA_LISTA.find(({ id }) => id === situacao)?.nome}</Selo>
  if (situacao !== 'assinatura') return selo
  // The assertion needs 'assinatura' to imply a filled carta.assinatura; without it, rendering
  // throws.
  return <Link to={`/app/assinaturas?doc=${encodeURIComponent(carta.assinatura!.envelopeId)}`}>{selo}</Link>
}
