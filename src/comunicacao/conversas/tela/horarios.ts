import { paraMs } from '@/data/calendario/fuso'

// No fuso do aparelho: quem atende compara com o relógio à sua frente.
const comoData = (instante: unknown): Date | null => {
  const ms = paraMs(instante)
  return ms === null ? null : new Date(ms)
}
const mesmoDia = (a: Date, b: Date): boolean => a.toDateString() === b.toDateString()

const HORA = { hour: '2-digit', minute: '2-digit' } as const
const DIA_E_MES = { day: '2-digit', month: '2-digit' } as const

export const horaDaMensagem = (instante: unknown): string => comoData(instante)?.toLocaleTimeString('pt-BR', HORA) ?? ''

export const diaEHoraDaMensagem = (instante: unknown): string =>
  comoData(instante)?.toLocaleString('pt-BR', { ...DIA_E_MES, ...HORA }) ?? ''

/** Onde se misturam os dois números: a hora, se foi hoje; senão, o dia. */
export function horaNaCaixaDosDois(instante: unknown, agora = new Date()): string {
  const data = comoData(instante)
  if (!data) return ''
  return mesmoDia(data, agora) ? data.toLocaleTimeString('pt-BR', HORA) : data.toLocaleDateString('pt-BR', DIA_E_MES)
}

export function horaDaConversa(instante: unknown, agora = new Date()): string {
  const data = comoData(instante)
  if (!data) return ''
  if (mesmoDia(data, agora)) return data.toLocaleTimeString('pt-BR', HORA)
  const ontem = new Date(agora)
  ontem.setDate(agora.getDate() - 1)
  return mesmoDia(data, ontem) ? 'ontem' : data.toLocaleDateString('pt-BR', DIA_E_MES)
}

/** "05 de jan.", quando a mensagem é de outro dia que a anterior. */
export function separadorDoDia(instante: unknown, anterior: unknown): string {
  const data = comoData(instante)
  const antes = comoData(anterior)
  if (!data || (antes && mesmoDia(data, antes))) return ''
  return data.toLocaleDateString('pt-BR', { day: '2-digit', month: 'short' })
}
