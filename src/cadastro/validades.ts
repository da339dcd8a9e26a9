import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'

export type SituacaoDaValidade = 'sem-data' | 'vencido' | 'vencendo' | 'ok'

/** O último dia da validade ainda vale. */
export function situacaoDaValidade(
  validade: string | null | undefined,
  hoje: Dia,
  diasDeAviso = 30,
): SituacaoDaValidade {
  const dia = (validade ?? '').trim().slice(0, 10)
  if (!dia || !ehDiaIso(hoje)) return 'sem-data'
  if (dia < hoje) return 'vencido'
  return dia <= somarDias(hoje, diasDeAviso) ? 'vencendo' : 'ok'
}

export type SituacaoDaReciclagem = 'em-dia' | 'vencida' | 'nunca'

export const mesesDaReciclagem = 6

export function situacaoDaReciclagem(
  ultimaData: string | null | undefined,
  hoje: Dia,
  meses = mesesDaReciclagem,
): SituacaoDaReciclagem {
  if (!ehDiaIso(ultimaData) || !ehDiaIso(hoje)) return 'nunca'
  // O dia que não existe no mês de chegada avança para o mês seguinte: de 31 de agosto, seis meses atrás é 3 de março.
  const limite = new Date(`${hoje}T12:00:00Z`)
  limite.setUTCMonth(limite.getUTCMonth() - meses)
  return ultimaData >= limite.toISOString().slice(0, 10) ? 'em-dia' : 'vencida'
}

/** O que a pessoa faz: o colaborador tem um cargo só; quem trabalha por evento, várias funções. */
export interface ComFuncao {
  funcao?: string | null
  funcoes?: readonly string[] | null
}

export const ehVigilante = ({ funcao, funcoes }: ComFuncao): boolean =>
  [funcao ?? '', ...(funcoes ?? [])].some(nome => String(nome).toLowerCase().includes('vigilante'))

/** Dias até a validade, negativos quando já passou; nulo sem uma data de verdade. */
export const diasAteAValidade = (validade: string | null | undefined, hoje: Dia): number | null =>
  diasEntre(hoje, (validade ?? '').trim().slice(0, 10))
