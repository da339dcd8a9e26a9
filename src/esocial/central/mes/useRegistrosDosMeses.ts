/*
 * Reads the monthly records whose competencia is among the given months; with no months it swaps
 * in semColecao and a one-item list, so the hook call stays unconditional.
 */
import { onde } from '@nuvem/cliente/banco'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'

export const useRegistrosDosMeses = (meses: string[]) =>
  useCollection<CompetenciaDoEsocial>(
    meses.length ? COLECOES_DO_ESOCIAL.competencias : semColecao,
    onde('competencia', 'in', meses.length ? meses : ['']),
  )
