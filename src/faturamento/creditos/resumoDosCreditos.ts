/*
 * Groups and totals credits for display, and separately sums the withheld INSS by company and
 * month straight from the invoices.
 */
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ContratoDaEmpresa, empresaDaFatura, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDoCampo } from '../emitir/totais'
import type { Fatura } from '../tipos'
import { type CreditoDeRetencao, creditoVencendo, type EstadoDoCredito, inssRetidoDaFatura } from './creditosDeRetencao'

export type GrupoDeCreditos = EstadoDoCredito | 'vencendo'

export const creditosDoGrupo = <C extends CreditoDeRetencao>(creditos: readonly C[], grupo: GrupoDeCreditos): C[] =>
  creditos.filter(grupo === 'vencendo' ? creditoVencendo : ({ estado }) => estado === grupo)

export function resumoDosCreditos(creditos: readonly CreditoDeRetencao[]) {
  const soma = (grupo: GrupoDeCreditos) => somaDoCampo(creditosDoGrupo(creditos, grupo), 'valorCentavos')
  // The totals are not to be added together: what is expiring is also part of what is available.
  // The oldest credit is just the first available one found, so the list must arrive in the order
  // creditosDeRetencao gives it.
  return {
    disponivelCentavos: soma('disponivel'),
    previstoCentavos: soma('previsto'),
    compensadoCentavos: soma('compensado'),
    vencidoCentavos: soma('vencido'),
    vencendoCentavos: soma('vencendo'),
    creditos,
    maisAntigo: creditos.find(({ estado }) => estado === 'disponivel'),
  }
}

export type ResumoDosCreditos = ReturnType<typeof resumoDosCreditos>

/** Por "empresa|mês da emissão", que é como a Reinf os declara. */
export function creditosDoInssPorEmpresaEMes(
  faturas: readonly Fatura[],
  contratosPorId: ReadonlyMap<string, ContratoDaEmpresa>,
): Map<string, number> {
  const creditos = new Map<string, number>()
  for (const fatura of faturas.filter(faturaEmitidaOuPaga)) {
    const inss = inssRetidoDaFatura(fatura)
    const empresa = empresaDaFatura(fatura, contratosPorId)
    const emissao = diaNoFuso(fatura.dataEmissao)
    // Without an amount, a company or a readable emission date there is no key to add to, and the
    // invoice is left out.
    if (!inss || !empresa || !emissao) continue
    const chave = `${empresa}|${emissao.slice(0, 7)}`
    // Two invoices of 110,000 from company 'e' issued in March 2026 end up as 220,000 under
    // 'e|2026-03'.
    creditos.set(chave, (creditos.get(chave) ?? 0) + inss)
  }
  return creditos
}
