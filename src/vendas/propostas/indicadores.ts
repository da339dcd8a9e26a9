/*
 * Sums monthly counts into the percentages shown to a client, and reads back those stored in a
 * sent paper. Both ways share the indicator list and the rounding, and give null when no indicator
 * is left. Only the sum demands BASE_MINIMA; a stored measure just needs a positive base.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { IndicadoresMedidos, MedidaDaOperacao, MesMedido } from './tipos'

/** Com menos que isto, o número ainda não diz nada e não vai ao cliente. */
export const BASE_MINIMA = { pontualidade: 500, rondas: 200, cobertura: 500 } as const

export type IndicadorDaOperacao = keyof typeof BASE_MINIMA
/**
 * Taken from the keys above, so a new indicator there enters both loops.
 */
const INDICADORES_DA_OPERACAO = Object.keys(BASE_MINIMA) as IndicadorDaOperacao[]

/** Quantos meses a proposta soma: os mais novos. */
export const mesesDeIndicadores = 3

const CONTA_JUNTO: Partial<Record<IndicadorDaOperacao, 'pessoas' | 'postos'>> = {
  pontualidade: 'pessoas',
  cobertura: 'postos',
}

// Truncado: 99,96% de acertos não é "100%".
const comUmaCasa = (pct: number): number => Math.trunc(Math.min(100, Math.max(0, pct)) * 10 + 1e-9) / 10

type MesLido = Partial<Omit<MesMedido, 'id'>>

export function indicadoresMedidos(meses: readonly MesLido[]): IndicadoresMedidos | null {
  // Months without valid dates are left out entirely, as the dates also set the period.
  const lidos = meses.filter(({ competencia, medidoAte }) => ehMes(competencia) && ehDiaIso(medidoAte))
  const medidas: Partial<Record<IndicadorDaOperacao, MedidaDaOperacao>> = {}
  for (const indicador of INDICADORES_DA_OPERACAO) {
    const contagens = lidos.map(mes => mes[indicador]).filter(contagem => !!contagem)
    // Counts are added before dividing, so bigger months weigh more: 400 of 400 and 450 of 600
    // give 85%, not 87.5%.
    const soma = (campo: 'sim' | 'total') => contagens.reduce((total, mes) => total + inteiroPositivo(mes[campo]), 0)
    const base = soma('total')
    if (base < BASE_MINIMA[indicador]) continue
    const medida: MedidaDaOperacao = { pct: comUmaCasa((soma('sim') * 100) / base), base }
    const junto = CONTA_JUNTO[indicador]
    // The largest month, not the sum, which would count the same people again: 40, 42 and 41 give
    // 42.
    if (junto) medida[junto] = Math.max(...contagens.map(mes => inteiroPositivo(mes[junto])))
    if (contagens.every(mes => mes.soPeloRosto)) medida.soPeloRosto = true
    medidas[indicador] = medida
  }
  if (!Object.keys(medidas).length) return null
  // ISO dates sort correctly as text.
  const ordenar = (datas: (string | undefined)[]) => (datas as string[]).sort()
  return {
    de: ordenar(lidos.map(({ competencia }) => competencia))[0]!,
    ate: ordenar(lidos.map(({ medidoAte }) => medidoAte)).at(-1)!,
    ...medidas,
  }
}

/** Os que estão guardados num papel enviado. */
export function lerIndicadores(valor: unknown): IndicadoresMedidos | null {
  if (!ehMapa(valor) || !ehMes(valor.de) || !ehDiaIso(valor.ate)) return null
  const lidos: IndicadoresMedidos = { de: valor.de, ate: valor.ate }
  for (const indicador of INDICADORES_DA_OPERACAO) {
    const guardada = valor[indicador]
    // A malformed measure drops only itself; bad dates discard everything.
    if (!ehMapa(guardada) || !Number.isFinite(guardada.pct)) continue
    const base = inteiroPositivo(guardada.base)
    if (!base) continue
    const medida: MedidaDaOperacao = { pct: comUmaCasa(Number(guardada.pct)), base }
    const junto = CONTA_JUNTO[indicador]
    if (junto && inteiroPositivo(guardada[junto])) medida[junto] = inteiroPositivo(guardada[junto])
    if (guardada.soPeloRosto === true) medida.soPeloRosto = true
    lidos[indicador] = medida
  }
  return INDICADORES_DA_OPERACAO.some(indicador => lidos[indicador]) ? lidos : null
}
