/*
 * Lists the dismissals of recent weeks whose payment has not been calculated yet, works out the
 * legal deadline of each, marks those already past it and puts the nearest deadline first.
 */
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { prazoDePagamentoDaRescisao } from '@/folha/rescisao/prazos'

export interface RescisaoAPagar {
  funcionarioId: string
  nome: string
  desligamentoEm: Dia
  pagarAte: Dia
  atrasada: boolean
}

/** As que o DP ainda não calculou: têm prazo, mas não têm valor. */
export function rescisoesAPagar(funcionarios: readonly Funcionario[], hoje: Dia, janelaDias = 60): RescisaoAPagar[] {
  const desde = somarDias(hoje, -janelaDias)
  return funcionarios
    .flatMap(pessoa => {
      const { id: funcionarioId, nome, desligamentoEm, rescisaoId } = pessoa
      // Days compare as text, so ehDiaIso must come before the comparison. With hoje 2026-11-30
      // and 60 days, desde is 2026-10-01, and a dismissal on that very day stays in.
      if (!estaAtiva(pessoa) || rescisaoId || !ehDiaIso(desligamentoEm) || desligamentoEm < desde) return []
      const pagarAte = prazoDePagamentoDaRescisao(desligamentoEm).pagarAteISO
      return { funcionarioId, nome, desligamentoEm, pagarAte, atrasada: pagarAte < hoje }
    })
    .sort((a, b) => a.pagarAte.localeCompare(b.pagarAte))
}
