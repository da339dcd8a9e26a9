import { raizDaInscricao } from '@/data/texto/documento'

const TRES_HORAS = 10_800_000

export const FORMA_DO_ID = /^ID[12][0-9A-Z]{12}\d{21}$/

/** AAAAMMDDhhmmss, sempre três horas atrás do tempo universal. */
function horaDoIdDoEvento(instante: Date | number): string {
  const ms = Number(instante)
  if (!Number.isFinite(ms)) throw new Error('instante inválido para o Id do evento')
  return new Date(ms - TRES_HORAS).toISOString().slice(0, 19).replace(/\D/g, '')
}

/** Para o mesmo empregador, no mesmo segundo, quem chama não repete a `sequencia` (de 1 a 99.999). */
export function idDoEvento(tpInsc: number, cnpj: string, instante: Date | number, sequencia = 1): string {
  const inscricao = raizDaInscricao(tpInsc, cnpj).padEnd(14, '0')
  return `ID${tpInsc}${inscricao}${horaDoIdDoEvento(instante)}${String(sequencia).padStart(5, '0')}`
}
