import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'

const formato = new Intl.DateTimeFormat('pt-BR', { month: 'long', year: 'numeric', timeZone: FUSO_DO_NEGOCIO })

/** "Dezembro de 2026", no mês do negócio: na última noite do mês, o relógio do aparelho pode já estar no seguinte. */
export function mesAnoAtual(agora = new Date()): string {
  const texto = formato.format(agora)
  return texto.charAt(0).toUpperCase() + texto.slice(1)
}
