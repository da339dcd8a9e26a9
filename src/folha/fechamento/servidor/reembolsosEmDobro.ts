/*
 * Finds reimbursements that this payroll would pay while accounts payable holds a matching
 * expense. It narrows in steps, from the entries counted in each person's result to expenses of
 * equal value and then to pairs judged the same, and returns early when a step leaves nothing.
 */
import type { Banco } from '@nuvem/servidor/banco'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { pareceOMesmoReembolso, reembolsaUmGasto } from '@/financeiro/reembolsar/reembolsoNaFolha'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { primeirosNomes } from '../travasDoFechamento'

/** O que a pessoa pediu no aplicativo e o financeiro aprovou, ou lançou pelo recibo, e que esta folha pagaria outra vez. */
export async function ressalvaDosReembolsos(
  banco: Banco,
  ambiente: string,
  { lancamentos }: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): Promise<RessalvaDaFolha[]> {
  const nestaFolha = pessoas.flatMap(({ func, r }) => {
    // The context may hold entries that the calculation left out; only ids present in the result
    // are paid by this payroll.
    const contam = new Set(r.lancamentos.map(({ id }) => id))
    return (lancamentos.get(func.id) ?? []).filter(lancado => contam.has(lancado.id) && reembolsaUmGasto(lancado))
  })
  if (!nestaFolha.length) return []
  // One query covers everybody: repeated values are collapsed first, and the finer comparison
  // happens in memory.
  const contas = await banco.buscar<Despesa>(`orgs/${ambiente}/despesas`, {
    filtros: [['valorCentavos', 'in', [...new Set(nestaFolha.map(({ valorCentavos }) => valorCentavos))]]],
  })
  const aPagar = contas.filter(({ status }) => status !== 'Cancelada')
  const casos = nestaFolha.flatMap(lancado =>
    aPagar.some(conta => pareceOMesmoReembolso(conta, lancado))
      ? `${lancado.funcionarioNome} (${formatarCentavos(lancado.valorCentavos)})`
      : [],
  )
  if (!casos.length) return []
  const texto = `Com um reembolso nesta folha e outro do mesmo valor no Contas a Pagar: ${primeirosNomes(casos)}. Se é o mesmo gasto, cancele o lançamento, ou a pessoa recebe duas vezes.`
  // Cases are counted per entry, so someone with two matching reimbursements counts as two.
  return [{ chave: `reembolso-em-dobro:${casos.length}`, texto, quantos: casos.length }]
}
