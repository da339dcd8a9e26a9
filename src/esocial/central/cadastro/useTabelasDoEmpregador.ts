import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial } from '../../tipos'

/** Os S-1000, S-1005 e S-1020 da empresa, em todos os ambientes. */
export const useTabelasDoEmpregador = (empresaId: string) =>
  useCollection<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('empresaId', '==', empresaId),
    onde('codigo', 'in', ['S-1000', 'S-1005', 'S-1020']),
  )
