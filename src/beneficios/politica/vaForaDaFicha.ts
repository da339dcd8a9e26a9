/*
 * Rewrites the explanation of VA items when the employee's record does not mark VA, leaving
 * amounts and totals as they were.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { fichaMarca } from '../compraDeBeneficio'
import type { ItemDeAlimentacao } from './itens'
import type { ValesDeAlimentacao } from './vales'

/** Os números ficam; a frase passa a dizer que a folha não os pagou. */
export function avisoDeVaForaDaFicha(vales: ValesDeAlimentacao, ficha: Funcionario): ValesDeAlimentacao {
  if (fichaMarca(ficha, 'VA')) return vales
  // Cuts the old text up to its first colon, so "VA: 20 dias" would continue the new sentence as
  // "20 dias".
  const avisar = (item: ItemDeAlimentacao): ItemDeAlimentacao => ({
    ...item,
    explicacao: `VA NÃO ENTROU nesta folha: pela convenção a pessoa teria ${item.explicacao.replace(/^[^:]*:\s*/, '')} — mas a ficha diz que ela não recebe vale-alimentação. Se ela tem direito, marque o VA na ficha (Pessoas → ficha → Benefícios); a folha passa a pagar e descontar na próxima apuração.`,
  })
  // VR items and VA items with zero gross keep their own explanation.
  return { ...vales, itens: vales.itens.map(item => (item.tipo === 'VA' && item.brutoCentavos ? avisar(item) : item)) }
}
