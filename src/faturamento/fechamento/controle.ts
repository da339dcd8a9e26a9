/*
 * Describes what is stored about closing the billing months and turns the raw closing section of
 * the settings document into a complete value. The stored sections are partial, so
 * lerFechamentoDoFaturamento accepts even a missing document and fills the gaps. The action table
 * feeds the per-month record too: its keys type the trail and its values type the state.
 */
import type { Instante } from '@nuvem/comum/valores'
import { ehMes, type Mes } from '@/data/calendario/dias'
import type { AlcadaDoFaturamento } from '../aprovar/tipos'
import { normalizarCompetencia } from '../fatura/leitura'

/**
 * AcaoDoMes and the month's estado are both derived from this object, so a new entry widens both.
 * Without `as const` the values would be plain strings and estado would accept any text.
 */
export const ESTADO_DEPOIS_DA_ACAO = {
  iniciar: 'fechando',
  desistir: 'aberto',
  fechar: 'fechado',
  reabrir: 'reaberto',
} as const

export type AcaoDoMes = keyof typeof ESTADO_DEPOIS_DA_ACAO

interface AtoNoMes {
  mes: Mes
  porUid: string
  por: string
  em?: Instante
}

export interface FechamentoDoFaturamento {
  /** Vazio enquanto nenhum mês foi fechado. */
  fechadoAte: Mes
  fechando: AtoNoMes | null
  ultimo: (AtoNoMes & { acao: string; motivo: string | null }) | null
}

export interface ConfigDaAuditoria {
  ligada: boolean
  variacaoTotalPct: number
  variacaoItemPct: number
  saltoMultiplo: number
  glosaAcimaPct: number
  primeiraFatura: boolean
  itemSumido: boolean
  retencaoMudou: boolean
  competenciaForaDeOrdem: boolean
  segurarAutomaticas: boolean
}

/** O documento `config/faturamento`. */
export interface ControleDoFaturamento {
  fechamento?: Partial<FechamentoDoFaturamento>
  alcada?: Partial<AlcadaDoFaturamento>
  auditoria?: Partial<ConfigDaAuditoria>
  /** Lido por `lerInicioNoSistema`. */
  inicioNoSistema?: unknown
}

/** O campo `faturamento` de cada mês em `financeiro_fechamentos`. */
export interface FechamentoDoFaturamentoNoMes {
  estado: (typeof ESTADO_DEPOIS_DA_ACAO)[AcaoDoMes]
  atualizadoPor: string
  atualizadoEm: string
  fechadoPor?: string
  fechadoPorUid?: string
  fechadoEm?: string
  trilha: { acao: AcaoDoMes; por: string; porUid: string; em: string; motivo?: string; pendencias?: string[] }[]
}

export function lerFechamentoDoFaturamento(
  controle: ControleDoFaturamento | null | undefined,
): FechamentoDoFaturamento {
  const { fechadoAte, fechando, ultimo } = controle?.fechamento ?? {}
  // The defaults come after the spread, so an act stored without its author leaves here with empty
  // strings instead of undefined.
  const comAutor = <T extends AtoNoMes>(ato: T) => ({ ...ato, porUid: ato.porUid ?? '', por: ato.por ?? '' })
  return {
    fechadoAte: normalizarCompetencia(fechadoAte),
    fechando: fechando && ehMes(fechando.mes) ? comAutor(fechando) : null,
    ultimo:
      ultimo && ehMes(ultimo.mes)
        ? { ...comAutor(ultimo), acao: ultimo.acao ?? '', motivo: ultimo.motivo ?? null }
        : null,
  }
}
