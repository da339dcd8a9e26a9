import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { LinhaDeValor } from '@/data/ui/pagina/Valores'
import type { Cobertura } from './coberturaDosPostos'
import type { Medicao } from './tipos'

export const abatido = (centavos: number): string => `${centavos > 0 ? '− ' : ''}${formatarCentavos(centavos)}`

/** A conta de uma medição, igual para quem mede e para quem atesta. */
export const linhasDaMedicao = (cobertura: Cobertura): LinhaDeValor[] => [
  ['Valor dos postos no mês', formatarCentavos(cobertura.brutoCentavos)],
  ['Turnos sem substituição', abatido(cobertura.descontoPostoCentavos)],
  ['Glosa dos indicadores (IMR)', abatido(cobertura.glosaImrCentavos)],
  ['Valor medido', formatarCentavos(cobertura.liquidoCentavos), true],
]

/** A quem vai abater uma glosa na fatura da medição: o mesmo turno descontava-se duas vezes. */
export function oQueAMedicaoDescontou({ valores }: Pick<Medicao, 'valores'>): string | null {
  if (!valores) return null
  const { descontoPostoCentavos, glosaImrCentavos, turnosPrevistos, turnosCobertos } = valores
  const turnos = pluralizar(turnosPrevistos - turnosCobertos, 'turno', 'turnos')
  const descontos = [
    descontoPostoCentavos > 0 && `${formatarCentavos(descontoPostoCentavos)} por ${turnos} sem substituição`,
    glosaImrCentavos > 0 && `${formatarCentavos(glosaImrCentavos)} pelos indicadores (IMR)`,
  ].filter(um => um !== false)
  return descontos.length ? `A medição já descontou ${emLista(descontos)}: confira se não é o mesmo desconto.` : null
}
