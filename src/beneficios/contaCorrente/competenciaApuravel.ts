import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { rotuloDaCompetencia } from './textos'

/** Nulo quando o mês pode ser apurado. `primeiroMes` é o do primeiro pedido do ambiente, se já houve algum. */
export function avisoDaCompetencia(competencia: string, hoje: Dia, primeiroMes: Mes | null | undefined): string | null {
  if (!ehMes(competencia)) return `Competência "${competencia}" não é um mês (aaaa-mm).`
  const mes = rotuloDaCompetencia(competencia)
  if (!primeiroMes || competencia < primeiroMes)
    return `${mes} é anterior à compra de benefícios no sistema — não há pedido para comparar.`
  return competencia >= hoje.slice(0, 7)
    ? `${mes} ainda não acabou — a apuração é do mês fechado (o ponto ainda pode mudar).`
    : null
}
