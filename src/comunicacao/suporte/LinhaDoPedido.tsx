/*
 * Draws one support request as a full-width button, with the subject and status on top and the
 * smaller details underneath. It keeps no state: the caller says which row is active, who is
 * looking and what a click does. An unread reply shows twice, as a dot and as heavier type on the
 * subject.
 */
import { juntarClasses } from '@/data/texto/basico'
import { horaDaConversa } from '../conversas/tela/horarios'
import { EtiquetaDaSituacao } from './EtiquetaDaSituacao'
import { numeroDoPedido, rotuloDaCategoria } from './situacoes'
import type { PedidoDeSuporte } from './tipos'

interface Props {
  p: PedidoDeSuporte
  ativo: boolean
  mostrarAutor: boolean
  /** Quem está olhando. */
  uid: string
  onClick: () => void
  /** De que empresa é, onde se misturam várias. */
  empresa?: string
}

export function LinhaDoPedido({ p, ativo, mostrarAutor, uid, onClick, empresa }: Props) {
  const { numero, assunto, categoria, urgencia, situacao, autorUid, autorNome, ultimaMensagemEm } = p
  // The unread mark belongs to whoever opened the request, so an administrator looking at a
  // colleague's request sees no dot even while naoLidoPeloCliente is true.
  const comRespostaNova = p.naoLidoPeloCliente && autorUid === uid
  // The filter drops false (author not wanted) and a missing empresa before joining, so no stray
  // separator appears. With neither, only the time is left.
  const depois = [mostrarAutor && autorNome, empresa, horaDaConversa(ultimaMensagemEm)].filter(Boolean).join(' · ')
  return (
    <button
      type="button"
      onClick={onClick}
      aria-current={ativo}
      className={juntarClasses(
        'flex w-full flex-col gap-1 border-b border-slate-100 px-3 py-2.5 text-left transition-colors',
        ativo ? 'bg-marca-50' : 'hover:bg-slate-50',
      )}
    >
      <span className="flex w-full items-start gap-2">
        {comRespostaNova && (
          <span
            role="img"
            aria-label="Resposta nova"
            title="Resposta nova"
            className="mt-1.5 size-2 shrink-0 rounded-full bg-marca-600"
          />
        )}
        <span
          className={juntarClasses(
            'min-w-0 flex-1 break-words text-slate-900',
            comRespostaNova ? 'font-semibold' : 'font-medium',
          )}
        >
          {assunto}
        </span>
        <span className="shrink-0">
          <EtiquetaDaSituacao situacao={situacao} lado="empresa" />
        </span>
      </span>
      <span className="text-xs text-slate-600">
        {numeroDoPedido(numero)} · {rotuloDaCategoria(categoria)}
        {urgencia === 'parou' && <strong className="font-semibold text-red-700"> · parou a operação</strong>}
        {` · ${depois}`}
      </span>
    </button>
  )
}
