/*
 * Averages several stretches of months as one. Each stretch is averaged on its own by
 * `mediaDosMeses`, turned back into a total, and the totals are added and divided by `meses`.
 */
import { mesesEntre } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { mesDe, nomeDoMes, type PeriodoDaMediaDoDecimo } from '@/folha/decimo/avos'
import { mediaDosMeses } from '../ferias/mediaDasFerias'

type Pedido = Parameters<typeof mediaDosMeses>[2]

/** A média dos meses que contam, ainda que um afastamento os separe. */
export function mediaDoDecimo({ trechos, meses }: Pick<PeriodoDaMediaDoDecimo, 'trechos' | 'meses'>, pedido: Pedido) {
  const medias = trechos.map(trecho => {
    const deOnde =
      trechos.length > 1 ? `de ${nomeDoMes(mesDe(trecho.de))} a ${nomeDoMes(mesDe(trecho.ate))}` : 'da média'
    const quantos = mesesEntre(trecho.de.slice(0, 7), trecho.ate.slice(0, 7)).length
    const media = mediaDosMeses(trecho, deOnde, pedido)
    // Weighting by months keeps a short stretch from counting as much as a long one: 3 months at
    // 1000 and 2 at 2000 give 7000 / 5 = 1400, not 1500.
    return { ...media, totalCentavos: media.centavos * quantos }
  })
  return {
    centavos: Math.round(somaDe(medias, ({ totalCentavos }) => totalCentavos) / meses),
    semPonto: somaDe(medias, ({ semPonto }) => semPonto),
    avisos: [...new Set(medias.flatMap(({ avisos }) => avisos))],
  }
}
