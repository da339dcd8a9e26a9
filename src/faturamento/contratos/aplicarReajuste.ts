import type { Dia } from '@/data/calendario/dias'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { EdicaoRecusada, trocar } from '@/data/gravacao/mudancasDaEdicao'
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

/** Um ato só: os valores de todos os meses entram juntos, ou não entra nenhum. O que se reajusta é o valor que a pessoa viu. */
export function aplicarReajuste(
  contrato: Contrato,
  novo: ReajusteDoContrato,
  valores: readonly ValorReajustado[],
): Promise<void> {
  const { id, valorMensalCentavos } = contrato
  const [doAniversario, ...seguintes] = valores.map(({ desde: valeDesde, paraCentavos }, i) => ({
    valorMensalCentavos: trocar(i ? valores[i - 1]!.paraCentavos : valorMensalCentavos, paraCentavos),
    valeDesde,
  }))
  function ler(guardado: Contrato) {
    if (guardado.valorMensalCentavos !== valorMensalCentavos) throw new EdicaoRecusada('valorMensalCentavos')
    return guardado
  }
  const junto = seguintes.map(data => ({ name: 'contratos', id, data, atualizar: true }))
  return gravarEdicao('contratos', id, contrato, { ...comEle(contrato, novo), ...doAniversario }, { ler, junto })
}
