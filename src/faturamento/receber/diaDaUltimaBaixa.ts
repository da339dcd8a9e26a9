import type { Dia } from '@/data/calendario/dias'

/** O mais tardio, e não o da última lançada: uma baixa retroativa não pode esconder o título de quem o busca por ele. */
export const diaDaUltimaBaixa = (baixas: readonly { em: Dia }[]): Dia | undefined =>
  baixas
    .map(({ em }) => em)
    .sort()
    .at(-1)
