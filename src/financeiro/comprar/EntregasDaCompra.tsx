/*
 * Lists the deliveries already received for a purchase and lets an entitled user post the expense
 * of those still waiting. A delivery is identified by its position in recebimentos: the index from
 * the list goes out with the request and then picks the same delivery from the answer.
 */
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { compraAcao, frasesDoAviso } from './compraAcao'
import { lancaAContaDaCompra } from './direitos'
import { esperaLancamento, percentualRecebido, textoDaDespesaDaEntrega } from './receberCompra'
import type { Compra } from './tipos'
import { useGestoDaCompra } from './useGestoDaCompra'

export function EntregasDaCompra({ compra }: { compra: Compra }) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { ocupado, fazer } = useGestoDaCompra()
  // Has to stay below the hooks, since React needs them to run in the same order on every render,
  // including when the first delivery turns up.
  if (!compra.recebimentos.length) return null

  const lancar = (entrega: number) =>
    fazer('Não consegui lançar a despesa:', async () => {
      const lancada = await compraAcao({ acao: 'lancar', compraId: compra.id, entrega })
      // Notices in the answer are shown as error toasts but don't stop the flow; the text about
      // the expense is still returned.
      for (const aviso of frasesDoAviso(lancada)) notificar(aviso, 'error')
      // The non-null assertion relies on the returned purchase keeping its deliveries in the order
      // the list had.
      return textoDaDespesaDaEntrega(lancada.recebimentos[entrega]!)
    })

  // A delivery waiting for its expense shows the button to those who may post it and a "Espera o
  // Financeiro" badge to the others, so the pending state is visible to both.
  return (
    <BlocoDaJanela titulo="Entregas" apoio={`${percentualRecebido(compra.itens)}% do pedido`}>
      <ul aria-label="Entregas" className="divide-y divide-slate-200">
        {[...compra.recebimentos.entries()].map(([entrega, recebimento]) => (
          <li key={entrega} className="flex flex-wrap items-center justify-end gap-x-3 gap-y-1 py-2">
            <span className="min-w-40 flex-1">
              {diaBr(recebimento.em)}
              {recebimento.notaFiscal && ` · NF ${recebimento.notaFiscal}`}
            </span>
            {recebimento.entradaEstornada && <Selo tom="atencao">Entrada estornada no estoque</Selo>}
            {recebimento.despesaId && <Selo tom="ok">No contas a pagar</Selo>}
            {esperaLancamento(recebimento) &&
              (ator && lancaAContaDaCompra(ator) ? (
                <Botao variante="escritorio" disabled={ocupado} onClick={() => lancar(entrega)}>
                  Lançar a despesa
                </Botao>
              ) : (
                <Selo tom="atencao">Espera o Financeiro</Selo>
              ))}
            <span className="tabular-nums">{formatarCentavos(recebimento.valorCentavos)}</span>
          </li>
        ))}
      </ul>
    </BlocoDaJanela>
  )
}
