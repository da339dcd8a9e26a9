import { duracaoEmHoras } from '../../calendario/textos'
import { noIntervalo } from '../../texto/numeros'
import type { Tom } from '../avisos/Selo'

export const MINUTOS_DO_DIA = 1440

export interface TrechoDoDia {
  /** Minutos desde a meia-noite. */
  inicioMin: number
  /** Ausente enquanto o trecho está aberto. */
  fimMin?: number | null
  titulo?: string
  tom?: Tom
}

export interface PedacoDaBarra {
  /** Em porcentagem da largura. */
  left: number
  width: number
}

/** Um trecho curtíssimo ainda precisa ser visto. */
const LARGURA_MINIMA = 0.4

export const lugarNoDia = (minuto: number): number => noIntervalo((minuto / MINUTOS_DO_DIA) * 100, 0, 100)

const pedaco = (inicio: number, fim: number): PedacoDaBarra => {
  const width = Math.max(LARGURA_MINIMA, ((Math.min(MINUTOS_DO_DIA, fim) - Math.max(0, inicio)) / MINUTOS_DO_DIA) * 100)
  // Um trecho aberto às 23h59 ficaria inteiro do lado de fora.
  return { left: Math.min(lugarNoDia(inicio), 100 - width), width }
}

/** Onde o trecho fica na barra do dia; o que vira a meia-noite aparece nas duas pontas. */
export function pedacosDoTrecho({ inicioMin, fimMin }: TrechoDoDia, agoraMin?: number | null): PedacoDaBarra[] {
  const fim = fimMin ?? agoraMin ?? inicioMin
  return fim < inicioMin ? [pedaco(inicioMin, MINUTOS_DO_DIA), pedaco(0, fim)] : [pedaco(inicioMin, fim)]
}

const horasDoTrecho = ({ inicioMin, fimMin }: TrechoDoDia): string =>
  typeof fimMin === 'number'
    ? `das ${duracaoEmHoras(inicioMin)} às ${duracaoEmHoras(fimMin)}`
    : `desde as ${duracaoEmHoras(inicioMin)}`

/** O que a barra mostra, para quem não a vê. */
export const textoDoDia = (previsto: TrechoDoDia | null | undefined, trabalhado: readonly TrechoDoDia[]): string =>
  [
    previsto && `previsto ${horasDoTrecho(previsto)}`,
    trabalhado.length > 0 ? `trabalhado ${trabalhado.map(horasDoTrecho).join(' e ')}` : 'nada trabalhado',
  ]
    .filter(Boolean)
    .join('; ')
