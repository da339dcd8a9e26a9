import { type Mes, mesesEntre } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'

/** Do número do mês ("01" a "12") para centavos. */
export type ValoresDoAno = Record<string, number>

/** Coleção `orcamentos`: um por ano, do grupo inteiro; o id é o ano. */
export interface Orcamento {
  id: string
  ano: string
  /** Por categoria. */
  valores?: Record<string, ValoresDoAno>
  receitaMeta?: ValoresDoAno
}

export const valorDoMesNoAno = (valores: ValoresDoAno | undefined, mes: Mes): number =>
  inteiroPositivo(valores?.[mes.slice(5, 7)])

export const valorEmTodosOsMeses = (valor: number): ValoresDoAno =>
  Object.fromEntries(mesesEntre('2000-01', '2000-12').map(mes => [mes.slice(5), valor]))

export const orcamentoDoMes = (orcamentos: readonly Orcamento[], mes: Mes): Orcamento | undefined =>
  orcamentos.find(({ id }) => id === mes.slice(0, 4))
