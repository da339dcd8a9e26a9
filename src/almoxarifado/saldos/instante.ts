import { deslocamentoDoFuso } from '@/data/calendario/fuso'

const MS_POR_MINUTO = 60_000
const doisDigitos = (n: number): string => String(n).padStart(2, '0')

/** "2026-03-31T22:05:00.000-03:00": as dez primeiras letras são o dia do negócio, e o texto se ordena. */
export function instanteDoNegocio(instante: Date | number): string {
  const minutos = deslocamentoDoFuso(instante)
  const relogio = new Date(Number(instante) + minutos * MS_POR_MINUTO).toISOString().slice(0, -1)
  const horas = Math.floor(Math.abs(minutos) / 60)
  const resto = Math.abs(minutos) % 60
  return `${relogio}${minutos < 0 ? '-' : '+'}${doisDigitos(horas)}:${doisDigitos(resto)}`
}
