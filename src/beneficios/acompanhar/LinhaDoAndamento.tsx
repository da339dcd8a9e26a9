/*
 * Draws the main states of an order as numbered steps, with who reached each one and when, and the
 * deadline of those still to come. Everything hangs on the position of the current state: steps
 * before it are done, the one at it is current, and those after it can show a date limit. The
 * marks come from the order's trail and the deadlines from pedido.datas.
 */
import { Check } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { ESTADOS_PRINCIPAIS, estadoNaTela, marcosDaTrilha, pedidoVivo, posicaoDoEstado } from '../pedidos/estados'
import { naFila } from '../pedidos/movimento'
import type { CabecalhoDoPedido } from '../pedidos/tipos'

/**
 * Approval and sending share the same limit, because both must happen before the date to send.
 * States absent from this table show no deadline.
 */
const PRAZOS: Record<string, 'enviarAte' | 'creditoEfetivo'> = {
  aprovado: 'enviarAte',
  enviado: 'enviarAte',
  creditado: 'creditoEfetivo',
}

export function LinhaDoAndamento({ pedido }: { pedido: CabecalhoDoPedido }) {
  const posicao = posicaoDoEstado(pedido.estado)
  const marcos = marcosDaTrilha(pedido.trilha)
  return (
    <ol
      aria-label="Andamento"
      className="grid grid-cols-2 gap-y-4 text-xs text-slate-600 sm:grid-cols-3 lg:grid-cols-6"
    >
      {ESTADOS_PRINCIPAIS.map((estado, i) => {
        const feito = i < posicao
        const atual = i === posicao
        // A step ahead shows no mark even if marcos holds one for it, so an order that moved back
        // does not look further along than it is.
        const marco = i <= posicao && marcos[estado]
        // Needs a step ahead, an entry in PRAZOS and a date in the order; if one fails, no
        // deadline is drawn. With posicao 1, steps 0 and 1 have none and step 2 onwards may. The
        // limit turns red from the day after it, since the comparison is strict, and just while
        // the order is alive.
        const prazo = i > posicao && PRAZOS[estado] && pedido.datas?.[PRAZOS[estado]]
        return (
          <li key={estado} aria-current={atual ? 'step' : undefined} className="min-w-0 pr-2">
            <div className="mb-1.5 flex items-center gap-2">
              <span
                className={juntarClasses(
                  'grid size-6 shrink-0 place-items-center rounded-full border font-semibold',
                  feito && 'border-marca-600 bg-marca-600 text-white',
                  atual && 'border-2 border-marca-600 text-marca-700',
                  i > posicao && 'border-slate-300',
                )}
              >
                {feito ? <Check role="img" aria-label="feito" size={14} /> : i + 1}
              </span>
              {estado !== 'encerrado' && <span className={`h-0.5 flex-1 ${feito ? 'bg-marca-600' : 'bg-slate-200'}`} />}
            </div>
            <p className={juntarClasses('text-sm', i <= posicao && 'font-medium text-slate-900')}>
              {estadoNaTela(atual ? pedido : { estado }).rotulo}
            </p>
            {marco && <p className="truncate">{marco.porNome}</p>}
            {marco && <p className="tabular-nums">{dataHoraBr(marco.em)}</p>}
            {atual && naFila(pedido) && marcos.fila && <p>na fila desde {diaBr(marcos.fila.em)}</p>}
            {prazo && (
              <p className={juntarClasses(pedidoVivo(pedido) && hoje() > prazo && 'font-medium text-red-700')}>
                até {diaBr(prazo)}
              </p>
            )}
          </li>
        )
      })}
    </ol>
  )
}
