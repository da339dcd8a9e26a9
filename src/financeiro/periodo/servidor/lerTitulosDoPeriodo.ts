/*
 * Runs the searches planned by `buscasDoPeriodo` on one organisation's invoices and expenses. Both
 * collections and all their searches go in parallel, so a single failure rejects the whole call
 * instead of giving a partial list. Searches switched off count as empty, and `juntarTitulos`
 * removes the repeats.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { type Buscas, buscasDoPeriodo, juntarTitulos, type PedidoDeTitulos } from '../buscasDoPeriodo'

/** Do ambiente inteiro: quem responde a uma pessoa limitada recorta antes. */
export async function lerTitulosDoPeriodo(leitor: Pick<Transacao, 'buscar'>, orgId: string, pedido: PedidoDeTitulos) {
  const buscas = buscasDoPeriodo(pedido)
  if (!buscas) throw new ErroDaNuvem('invalid-argument', 'O período está ilegível.')
  const ler = async <T>(colecao: string, daColecao: Buscas) =>
    juntarTitulos(
      await Promise.all(
        daColecao.map(filtros => (filtros ? leitor.buscar<T>(`orgs/${orgId}/${colecao}`, { filtros }) : [])),
      ),
    )
  const [faturas, despesas] = await Promise.all([
    ler<Fatura>('faturas', buscas.faturas),
    ler<Despesa>('despesas', buscas.despesas),
  ])
  return { faturas, despesas }
}
