import { emLista } from '@/data/texto/basico'
import type { ContaFinanceira } from '../contas/tipos'
import type { Baixa } from '../demonstrativos/dinheiroDosTitulos'

/** Por onde passou o dinheiro todo; vazio quando de alguma parte não se sabe. */
export function contaDasBaixas(
  baixas: readonly Baixa[],
  contas: readonly Pick<ContaFinanceira, 'id' | 'apelido'>[],
): string {
  const nomes = baixas.map(({ contaBancariaId }) => contas.find(({ id }) => id === contaBancariaId)?.apelido ?? '')
  return nomes.includes('') ? '' : emLista([...new Set(nomes)])
}
