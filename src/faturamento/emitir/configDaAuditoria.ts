/*
 * Completes whatever audit configuration was stored: normalizarAuditoria walks the keys of the
 * defaults, so an absent object or value falls back to them and stored keys outside that list are
 * dropped.
 */
import { ehNumero } from '../fatura/leitura'
import type { ConfigDaAuditoria } from '../fechamento/controle'

export const AUDITORIA_PADRAO: ConfigDaAuditoria = {
  ligada: true,
  variacaoTotalPct: 10,
  variacaoItemPct: 15,
  saltoMultiplo: 3,
  glosaAcimaPct: 10,
  primeiraFatura: true,
  itemSumido: true,
  retencaoMudou: true,
  competenciaForaDeOrdem: true,
  segurarAutomaticas: true,
}

export const LIMITES_DA_AUDITORIA = {
  variacaoTotalPct: { min: 1, max: 500 },
  variacaoItemPct: { min: 1, max: 500 },
  saltoMultiplo: { min: 1.5, max: 100 },
  glosaAcimaPct: { min: 1, max: 100 },
} as const

export type LimiarDaAuditoria = keyof typeof LIMITES_DA_AUDITORIA

export function normalizarAuditoria(gravada: Partial<ConfigDaAuditoria> | null | undefined): ConfigDaAuditoria {
  const ler = (chave: keyof ConfigDaAuditoria) => {
    const valor = gravada?.[chave]
    const padrao = AUDITORIA_PADRAO[chave]
    if (typeof padrao === 'boolean') return typeof valor === 'boolean' ? valor : padrao
    // Each default that is not boolean needs its entry in the limits, or this destructuring
    // throws.
    const { min, max } = LIMITES_DA_AUDITORIA[chave as LimiarDaAuditoria]
    // Rounds to one decimal before clamping: for variacaoTotalPct, 12.34 gives 12.3, 0.2 gives 1
    // and 900 gives 500.
    return ehNumero(valor) ? Math.min(max, Math.max(min, Math.round(Number(valor) * 10) / 10)) : padrao
  }
  const chaves = Object.keys(AUDITORIA_PADRAO) as (keyof ConfigDaAuditoria)[]
  return { ...AUDITORIA_PADRAO, ...Object.fromEntries(chaves.map(chave => [chave, ler(chave)])) }
}
