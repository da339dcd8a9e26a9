import { situacaoDaObrigacao } from '@/data/base/agenda'
import type { Dia } from '@/data/calendario/dias'
import type { ObrigacaoDaEmpresa } from './obrigacoes'

/** Primeiro as que faltam, da mais urgente; depois as resolvidas, da mais recente. */
export function ordenarAgenda(obrigacoes: readonly ObrigacaoDaEmpresa[], hoje: Dia): ObrigacaoDaEmpresa[] {
  const falta = (uma: ObrigacaoDaEmpresa) => ['vencida', 'a_fazer'].includes(situacaoDaObrigacao(uma, hoje))
  const porDia = obrigacoes.toSorted((a, b) => a.vencimento.localeCompare(b.vencimento))
  return [...porDia.filter(falta), ...porDia.filter(uma => !falta(uma)).reverse()]
}
