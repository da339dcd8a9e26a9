import { registrosSemEmpresa } from '@/data/empresa/escopo'
import type { Despesa } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import type { Contrato, Fatura } from '@/faturamento/tipos'

interface Registros {
  empresaSelecionada: string
  faturas: readonly Fatura[]
  despesas?: readonly Despesa[]
  contratos?: readonly Contrato[] | null
}

/** O que não é de empresa nenhuma conta em todas: quem escolheu uma tem de saber. */
export function notaSemEmpresa({ empresaSelecionada, faturas, despesas = [], contratos }: Registros): string {
  if (!empresaSelecionada) return ''
  const { total } = registrosSemEmpresa({ faturas, despesas, contratos: contratos ?? [] })
  return total ? ` · ${pluralizar(total, 'registro sem empresa conta', 'registros sem empresa contam')} em todas` : ''
}
