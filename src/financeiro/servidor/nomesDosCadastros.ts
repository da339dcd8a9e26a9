/*
 * Builds a lookup from field and id to a readable name, reading just the records whose ids a
 * change swaps, so that the expense history can show names instead of ids.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Despesa, OperacaoEmDespesa } from '@/data/lancamentos/despesa'
import type { NomeNoCadastro } from '../pagar/mudancasDaDespesa'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '../plano/planoDeContas'

const COLECOES = { postoId: 'postos', centroCustoId: 'centros_custo', empresaId: 'empresas' } as const

/** Os nomes por trás dos ids que estas mudanças trocam, para o histórico de cada conta. */
export async function lerNomesDosCadastros(
  t: Transacao,
  raiz: string,
  operacoes: readonly OperacaoEmDespesa[],
  guardadas: ReadonlyMap<string, Despesa>,
  categorias?: CategoriaFinanceira[],
): Promise<NomeNoCadastro> {
  // Keys join the field and the id, so a post and a company sharing an id do not overwrite each
  // other.
  const nomes = new Map(planoDeContasEfetivo(categorias).map(({ id, nome }) => [`categoriaId/${id}`, nome]))
  for (const [campo, colecao] of Object.entries(COLECOES) as [keyof typeof COLECOES, string][]) {
    const ids = operacoes.flatMap(operacao => {
      if (operacao.op !== 'mudar' || !(campo in operacao.campos)) return []
      // Both the old and the new id are needed for a "from, to" entry. A missing value counts as
      // empty, so going from undefined to null is no change.
      const [de, para] = [guardadas.get(operacao.id)?.[campo] ?? '', operacao.campos[campo] ?? '']
      return de === para ? [] : [de, para].filter(Boolean)
    })
    const lidos = ids.length
      ? await t.buscar<{ id: string; nome?: string }>(`${raiz}/${colecao}`, {
          filtros: [[CAMPO_ID, 'in', [...new Set(ids)]]],
        })
      : []
    for (const { id, nome } of lidos) if (nome) nomes.set(`${campo}/${id}`, nome)
  }
  // Undefined when the record is gone or has no name.
  return (campo, id) => nomes.get(`${campo}/${id}`)
}
