/*
 * Draws one conversation as a clickable row, with the last message, its time and the unread count.
 * It holds no state: the caller says whether the row is open and handles the click. The
 * aria-current set here is also what DuasColunas looks for on the focused element when it decides
 * whether to carry the focus over to the conversation, so removing it would break more than the
 * announcement to screen readers.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Avatar } from '@/data/ui/pagina/Avatar'
import type { ItemDaCaixa } from '../conversaNaCaixa'
import { horaDaConversa } from './horarios'

/**
 * Just the fields the row reads, so a caller can pass something smaller than a whole ItemDaCaixa.
 * A new field used below has to be added here too.
 */
export type ConversaNaLinha = Pick<
  ItemDaCaixa,
  'conversaId' | 'nome' | 'naoLidas' | 'ultimaMsgEm' | 'ultimaMsgTexto' | 'ultimaMsgDirecao' | 'atribuidoA'
>

interface Props {
  conversa: ConversaNaLinha
  aberta: boolean
  aoAbrir: () => void
  /** Como se escreve a hora da última mensagem. */
  hora?: (instante: string) => string
  /** Selos ao lado do nome do atendente. */
  children?: ReactNode
}

/**
 * The default writes 'ontem' for the day before, while CaixaDeConversas passes horaNaCaixaDosDois,
 * which gives the date: seen on 5 January, a message from the 4th reads 'ontem' with one and
 * '04/01' with the other.
 */
export function LinhaDaConversa({ conversa, aberta, aoAbrir, hora = horaDaConversa, children }: Props) {
  const { nome, naoLidas, ultimaMsgEm, ultimaMsgTexto, ultimaMsgDirecao, atribuidoA } = conversa
  // The content is built from spans because HTML allows only phrasing content inside a button. For
  // the same reason children must be plain labels, not links or other buttons. With naoLidas at 0
  // the counter disappears and the name and text lose their emphasis.
  return (
    <button
      type="button"
      onClick={aoAbrir}
      aria-current={aberta}
      data-conversa={conversa.conversaId}
      className={juntarClasses(
        'flex w-full items-start gap-3 border-b border-slate-100 px-3 py-2.5 text-left transition-colors',
        aberta ? 'bg-marca-50' : 'hover:bg-slate-50',
      )}
    >
      <Avatar nome={nome} tamanho={36} />
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-2">
          <span
            className={juntarClasses(
              'min-w-0 flex-1 truncate text-slate-900',
              naoLidas > 0 ? 'font-semibold' : 'font-medium',
            )}
          >
            {nome}
          </span>
          <span className="shrink-0 text-xs text-slate-600 tabular-nums">{hora(ultimaMsgEm)}</span>
        </span>
        <span className="flex items-center gap-2">
          <span
            className={juntarClasses(
              'min-w-0 flex-1 truncate text-sm',
              naoLidas > 0 ? 'text-slate-800' : 'text-slate-600',
            )}
          >
            {ultimaMsgDirecao === 'saida' && 'Equipe: '}
            {ultimaMsgTexto || 'Sem mensagens ainda'}
          </span>
          {naoLidas > 0 && (
            <span
              title={naoLidas === 1 ? '1 mensagem por ler' : `${naoLidas} mensagens por ler`}
              className="shrink-0 rounded-full bg-marca-600 px-1.5 text-xs leading-5 font-semibold text-white tabular-nums"
            >
              {naoLidas}
            </span>
          )}
        </span>
        {(atribuidoA || children) && (
          <span className="mt-1 flex flex-wrap items-center gap-x-2 gap-y-1 text-xs text-slate-600">
            {atribuidoA && <span className="truncate">com {atribuidoA.nome}</span>}
            {children}
          </span>
        )}
      </span>
    </button>
  )
}
