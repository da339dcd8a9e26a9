/*
 * Reads today's shifts, works out the presence of each one and keeps those in the requested
 * situations whose person is in the panel. The state returned also covers the base records, so
 * callers must check it before trusting an empty list.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { type PresencaDoTurno, presencaDoTurno } from '@/escalas/agenda/turno'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'

/** Os turnos publicados de hoje, da empresa do painel, que o alarme do servidor carimbou com uma destas situações. */
export function usePresencaDosTurnos(...situacoes: PresencaDoTurno[]) {
  const { hoje, funcionarios, postos, leitura } = usePainel()
  const lidos = useColecaoConferida('turnos', onde('data', '==', hoje))
  // Until the people arrive this set is empty, and no shift passes.
  const ids = useMemo(() => new Set(funcionarios?.map(({ id }) => id)), [funcionarios])
  const turnos = lidos.data.flatMap(turno => {
    const presenca = presencaDoTurno(turno)
    return presenca && situacoes.includes(presenca) && ids.has(turno.funcionarioId) ? [{ ...turno, presenca }] : []
  })
  return { turnos, estado: estadoDasLeituras(lidos, leituraDosCadastros({ postos, leitura })) }
}
