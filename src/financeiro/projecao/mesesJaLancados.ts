import type { Mes } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { categoriaDaLinha, mesDaData } from '../plano/classificacao'

/** As competências em que alguém já lançou a categoria: nelas vale o lançado, e não a estimativa. */
export const mesesJaLancados = (despesas: readonly Despesa[], categoriaId: string): Set<Mes> =>
  new Set(
    despesas
      .filter(despesa => despesa.status !== 'Cancelada' && categoriaDaLinha(despesa) === categoriaId)
      .map(({ dataCompetencia }) => mesDaData(dataCompetencia)),
  )
