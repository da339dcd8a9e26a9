/*
 * Turns months and differences in centavos into the Portuguese text shown to people, falling back
 * to the raw month when it has no name.
 */
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'

export const rotuloDaCompetencia = (mes: Mes): string => mesBr(mes) || mes

const MESES = 'Janeiro Fevereiro Março Abril Maio Junho Julho Agosto Setembro Outubro Novembro Dezembro'.split(' ')

/**
 * 2026-06 gives position 5, Junho; a month outside 01 to 12 comes back as received.
 */
export const nomeDoMes = (mes: Mes): string => MESES[Number(mes.slice(5, 7)) - 1] ?? mes

/** O zero não leva sinal. */
export const valorComSinal = (centavos: number): string => (centavos ? comSinal(centavos) : formatarCentavos(0))

/**
 * The sign is realized minus bought: negative means money left on the card.
 */
export function fraseDaDiferenca(centavos: number): string {
  if (!centavos) return 'Diferença: zero — o comprado bateu com o realizado.'
  return centavos < 0
    ? `Diferença: ${comSinal(centavos)} — sobrou no cartão; sai do próximo pedido (acerto da conta corrente).`
    : `Diferença: ${comSinal(centavos)} — a pessoa trabalhou além do comprado; entra no próximo pedido (acerto da conta corrente).`
}
