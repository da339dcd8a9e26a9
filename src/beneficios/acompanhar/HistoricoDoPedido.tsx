/*
 * Lists what happened to an order, newest entry first, showing the latest few until the user asks
 * for the whole trail. HistoricoDoPedido orders and cuts the list and keeps the open or closed
 * state; Entrada turns each record into a sentence with its date, change of state, change of total
 * and reason.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { acaoNaTela, estadoNaTela } from '../pedidos/estados'
import type { EntradaDaTrilhaDoPedido } from '../pedidos/tipos'

/**
 * Serves both as the cut and as the threshold for the button: with 8 entries, 6 are shown and the
 * button offers all 8; with 6 there is no button.
 */
const A_VISTA = 6
/**
 * The keys are the values of sentido given by acaoNaTela; a new one needs a colour here.
 * Cancelling ignores this table and is painted red.
 */
const CORES = { avanco: 'bg-emerald-500', volta: 'bg-amber-500', fim: 'bg-slate-500', nota: 'bg-slate-300' }

function Entrada({ acao, de, para, antes, depois, porNome, em, motivo }: EntradaDaTrilhaDoPedido) {
  const { texto, sentido } = acaoNaTela(acao)
  return (
    <li className="flex gap-2.5">
      <span className={`mt-1.5 size-2 shrink-0 rounded-full ${acao === 'cancelar' ? 'bg-red-500' : CORES[sentido]}`} />
      <div className="min-w-0 text-xs break-words text-slate-600">
        <p className="text-sm text-slate-900">
          <b className="font-medium">{porNome || 'Alguém'}</b> {texto}
        </p>
        <p>
          {dataHoraBr(em)}
          {de && de !== para && ` · ${estadoNaTela({ estado: de }).rotulo} → ${estadoNaTela({ estado: para }).rotulo}`}
        </p>
        {antes && antes.totalCentavos !== depois.totalCentavos && (
          <p className="tabular-nums">
            {formatarCentavos(antes.totalCentavos)} → {formatarCentavos(depois.totalCentavos)}
          </p>
        )}
        {motivo && <p>“{motivo}”</p>}
      </div>
    </li>
  )
}

export function HistoricoDoPedido({ trilha }: { trilha: readonly EntradaDaTrilhaDoPedido[] }) {
  const [tudo, setTudo] = useState(false)
  // The index is paired with the entry before reversing, so each key is the position in the trail
  // and stays the same when new entries are added at the end. The spread makes a new array, so
  // reverse does not touch the trail received. An undefined end makes slice take everything.
  const entradas = [...trilha.entries()].reverse().slice(0, tudo ? undefined : A_VISTA)
  return (
    <Cartao>
      <CartaoTitulo>Histórico ({trilha.length})</CartaoTitulo>
      {!trilha.length && <p className="text-sm text-slate-600">Nada registrado ainda.</p>}
      <ol aria-label="Histórico do pedido" className="flex flex-col gap-3">
        {entradas.map(([posicao, entrada]) => (
          <Entrada key={posicao} {...entrada} />
        ))}
      </ol>
      {trilha.length > A_VISTA && (
        <Botao variante="escritorio" className="mt-3" onClick={() => setTudo(!tudo)}>
          {tudo ? 'Mostrar só os últimos' : `Ver todo o histórico (${trilha.length})`}
        </Botao>
      )}
    </Cartao>
  )
}
