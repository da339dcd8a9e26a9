import { palavras } from './basico'

const ROTULO = /^(?:(?:nota|fiscal|danfe|nf[sc]?|e|no|n)[\s.:º°-]*)+(?=\d)/i

/** "NF 4471" e "Nº 4471" são o 4471. */
export const notaSemRotulo = (numero: string | null | undefined): string => (numero ?? '').trim().replace(ROTULO, '')

/** Para comparar: "NF 000.123" e "123" são a mesma nota, ou o mesmo boleto. */
export const numeroDaNota = (numero: string | null | undefined): string =>
  palavras(notaSemRotulo(numero)).join('').replace(/^0+/, '')
