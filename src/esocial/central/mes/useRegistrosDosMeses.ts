import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { CompetenciaDoEsocial } from '../../mes/competencia'

export const useRegistrosDosMeses = (meses: string[]) =>
  useCollection<CompetenciaDoEsocial>(
    meses.length ? COLECOES_DO_ESOCIAL.competencias : semColecao,
    onde('competencia', 'in', meses.length ? meses : ['']),
  )
