import { TRIBUTOS, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { lembrando } from '@/data/texto/lembrando'
import { pccDaLeiNoDia } from '@/faturamento/retencoes/calcularRetencoes'
import { parteDe } from '@/faturamento/retencoes/contas'

/** O que um tomador pode reter de cada tributo, em percentuais: o IR muda com o serviço, e o ISS, com o município. */
const QUANTO_SE_RETEM: Record<TributoRetido, (dia: Dia) => readonly number[]> = {
  inss: () => [11],
  // Quando a lei muda, há quem siga a de antes por uns meses.
  pcc: dia => [pccDaLeiNoDia(dia)!.pct, 4.65],
  irrf: () => [1, 1.5],
  iss: () => [2, 3, 5],
}

/** Um tributo sozinho ou vários juntos. */
const juntosNoDia = lembrando(dia =>
  TRIBUTOS.reduce<number[][]>(
    (juntos, tributo) => juntos.flatMap(um => [um, ...QUANTO_SE_RETEM[tributo](dia).map(pct => [...um, pct])]),
    [[]],
  )
    .filter(({ length }) => length)
    .map(pcts => ({ pcts, total: Math.round(somaDe(pcts, pct => pct * 100)) / 100 })),
)

/** O que um tomador pode reter de uma fatura, e que parte do bruto é: cada tributo arredonda-se sozinho. */
export const retencoesPossiveis = (brutoCentavos: number, dia: Dia) =>
  juntosNoDia(dia).map(({ pcts, total }) => ({ total, centavos: somaDe(pcts, pct => parteDe(brutoCentavos, pct)) }))

/** Que parte do bruto é o que se reteve, de uma fatura ou de várias, se for ao centavo a soma de tributos que se retêm. */
export function percentualRetido(brutos: readonly number[], retidoCentavos: number, dia: Dia): number | null {
  const bruto = somaDe(brutos, um => um)
  const achado = juntosNoDia(dia).find(
    ({ pcts, total }) =>
      // A milhares de faturas, a conta certa só se faz às que passam perto.
      Math.abs((bruto * total) / 100 - retidoCentavos) <= pcts.length * brutos.length &&
      // Cada tributo arredonda-se sozinho, em cada fatura.
      somaDe(brutos, um => somaDe(pcts, pct => parteDe(um, pct))) === retidoCentavos,
  )
  return achado?.total ?? null
}
