import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Remanejo } from '../tipos'
import { REMANEJOS } from './gravarRemanejo'
import { turnosNoDestino } from './remanejo'

const postosDe = (ator: Ator | null | undefined) => ator?.permissoes?.postosPermitidos ?? []

export const soVeAlgunsPostos = (ator: Ator | null | undefined): boolean => postosDe(ator).length > 0

/** Quem só vê a origem não recebe os turnos do destino: eles se refazem do registro, ou a pessoa pareceria estar aqui. */
export function useRemanejosForaDaVista(desde: Dia) {
  const { ator } = useAuth()
  const colecao = soVeAlgunsPostos(ator) ? REMANEJOS : semColecao
  const { data: remanejos, carregando, erro } = useCollection<Remanejo>(colecao, onde('ateISO', '>=', desde))
  const data = useMemo(
    () =>
      remanejos
        .filter(({ estado, paraPostoId }) => estado !== 'desfeito' && !postosDe(ator).includes(paraPostoId))
        .flatMap(remanejo => turnosNoDestino(remanejo).filter(({ data }) => data <= remanejo.ateISO)),
    [remanejos, ator],
  )
  return { data, carregando, erro }
}
