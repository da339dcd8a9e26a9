import type { Dia } from '@/data/calendario/dias'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { ComPassado } from '@/data/passado/passado'
import type { Contrato, ReajusteDoContrato } from '../tipos'
import { comAMudanca } from './mesCobrado'
import type { ValorReajustado } from './reajusteContrato'

const comEle = ({ reajustes = [] }: Contrato, novo: ReajusteDoContrato): Pick<Contrato, 'reajustes'> => ({
  reajustes: [...reajustes, { ...novo, guardouOValor: true }],
})

/** O contrato como ficará, com cada valor reajustado a partir do seu mês. */
export const contratoReajustado = (
  contrato: Contrato & ComPassado,
  novo: ReajusteDoContrato,
  valores: readonly ValorReajustado[],
  hoje: Dia,
): Contrato & ComPassado => ({
  ...valores.reduce(
    (ate, { desde, paraCentavos }) => comAMudanca(ate, { valorMensalCentavos: paraCentavos }, desde, hoje),
    contrato,
  ),
  ...comEle(contrato, novo),
})

/** Uma gravação só diz um valor e desde quando: a de cada um parte do que a anterior deixou. */
export async function aplicarReajuste(
  contrato: Contrato,
  novo: ReajusteDoContrato,
  valores: readonly ValorReajustado[],
): Promise<void> {
  let antes = contrato
  for (const { desde: valeDesde, paraCentavos: valorMensalCentavos } of valores) {
    const depois = { ...antes, valorMensalCentavos, ...(antes === contrato && comEle(contrato, novo)) }
    await gravarEdicao('contratos', contrato.id, antes, { ...depois, valeDesde })
    antes = depois
  }
}
