/*
 * Typed handles for two server functions, plus helpers that send a list of operations through
 * despesaGravar in batches, one after the other, and either collect the refusals or throw the
 * first one.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { DESPESAS_POR_CHAMADA, type OperacaoEmDespesa, type RespostaDasDespesas } from '@/data/lancamentos/despesa'

export const despesaAcao = noServidor<typeof import('../servidor/despesaAcao.funcao')>('despesaAcao')

export const despesaGravar = noServidor<typeof import('../servidor/despesaGravar.funcao')>('despesaGravar')

/** Quantas operações houver, no tamanho que o servidor aceita. Responde com as que ele recusou. */
export async function gravarEmLevas(operacoes: readonly OperacaoEmDespesa[], chave?: string) {
  const recusas: RespostaDasDespesas['recusas'] = []
  for (let i = 0; i < operacoes.length; i += DESPESAS_POR_CHAMADA) {
    // The start index gives each batch a key of its own, and the same list with the same chave
    // produces the same keys again.
    const leva = { operacoes: operacoes.slice(i, i + DESPESAS_POR_CHAMADA), chave: chave && `${chave}-${i}` }
    recusas.push(...(await despesaGravar(leva)).recusas)
  }
  return recusas
}

export async function gravarOuFalhar(operacoes: readonly OperacaoEmDespesa[]): Promise<void> {
  // By the time this error is thrown the batches have all been sent, so operations that were not
  // refused are not held back by it.
  const [recusa] = await gravarEmLevas(operacoes)
  if (recusa) throw new Error(recusa.erro)
}
