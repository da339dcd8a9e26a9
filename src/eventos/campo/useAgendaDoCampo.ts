import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useOntem } from '@/shell/aparelho/useOntem'
import { type EventoNoCampo, eventoNoCampo } from './eventoNoCampo'
import { eventosAcao } from './eventosAcao'

/**
 * As noites do coordenador. Quem reabre o aplicativo sem sinal, na porta da casa, acha as destes dias na cópia do aparelho: é por
 * elas que se chega às ocorrências e ao relatório.
 */
export function useAgendaDoCampo(vez: number) {
  const { atual, anterior, ultimoValor } = useLeitura(String(vez), () => eventosAcao({ acao: 'agenda' }))
  const desde = useOntem()
  const { data: destesDias } = useCollection(
    'eventos',
    onde('data', '>=', desde),
    onde('data', '<=', somarDias(desde, 2)),
  )
  const daCopia = useMemo(
    (): readonly EventoNoCampo[] =>
      destesDias.toSorted((a, b) => (a.data < b.data ? -1 : 1)).map(evento => eventoNoCampo(evento)),
    [destesDias],
  )
  const erro = (atual ?? anterior)?.erro
  return { eventos: ultimoValor?.eventos ?? (erro && daCopia.length ? daCopia : undefined), erro }
}
