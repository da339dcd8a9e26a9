import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'

/** Antes disso, uma compra só viraria alarme. */
const PRIMEIRO_DIA_DO_RITMO = 10

export function andamentoDoMes(mes: Mes, hoje: Dia) {
  const dias = Number(ultimoDiaDoMes(mes).slice(8))
  const corrente = hoje.startsWith(mes)
  return { corrente, dias, dia: corrente ? Math.max(1, Number(hoje.slice(8, 10))) : dias }
}

export type AndamentoDoMes = ReturnType<typeof andamentoDoMes>

/** Em quanto o mês corrente fecha, se o gasto continuar como vem. */
export const ritmoDoMes = (centavos: number, { corrente, dia, dias }: AndamentoDoMes): number | null =>
  corrente && centavos > 0 && dia >= PRIMEIRO_DIA_DO_RITMO ? Math.round((centavos / dia) * dias) : null
