/*
 * Puts the analyses panel inside the shared report tabs, set to the "dre" type, with an extra tab
 * named Análises.
 */
import { AbasDoRelatorio } from '../AbasDoRelatorio'
import { AnalisesDaDre } from './AnalisesDaDre'

export const DrePage = () => (
  <AbasDoRelatorio
    tipo="dre"
    subtitulo="Se a empresa ganhou dinheiro, e onde. Cada valor pesa no mês a que pertence, e não no do pagamento."
    outraAba={{ valor: 'analises', rotulo: 'Análises' }}
  >
    <AnalisesDaDre />
  </AbasDoRelatorio>
)
