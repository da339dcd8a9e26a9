import { formatarCentavos } from '@/data/texto/dinheiro'
import type { LinhaDeValor } from '@/data/ui/pagina/Valores'
import type { Cobertura } from './coberturaDosPostos'

export const abatido = (centavos: number): string => `${centavos > 0 ? '− ' : ''}${formatarCentavos(centavos)}`

/** A conta de uma medição, igual para quem mede e para quem atesta. */
export const linhasDaMedicao = (cobertura: Cobertura): LinhaDeValor[] => [
  ['Valor dos postos no mês', formatarCentavos(cobertura.brutoCentavos)],
  ['Turnos sem substituição', abatido(cobertura.descontoPostoCentavos)],
  ['Glosa dos indicadores (IMR)', abatido(cobertura.glosaImrCentavos)],
  ['Valor medido', formatarCentavos(cobertura.liquidoCentavos), true],
]
