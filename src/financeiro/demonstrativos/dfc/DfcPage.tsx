/*
 * Hands the cash summary to the shared report tabs as their content, with type `dfc` and the
 * `resumo` tab's label.
 */
import { AbasDoRelatorio } from '../AbasDoRelatorio'
import { ResumoDoCaixa } from './ResumoDoCaixa'

export const DfcPage = () => (
  <AbasDoRelatorio
    tipo="dfc"
    subtitulo="O dinheiro que entrou e saiu de verdade, no dia em que andou. É o que tem de bater com o extrato."
    outraAba={{ valor: 'resumo', rotulo: 'Resumo e gráfico' }}
  >
    <ResumoDoCaixa />
  </AbasDoRelatorio>
)
