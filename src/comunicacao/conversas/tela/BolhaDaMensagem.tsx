/*
 * Draws one message of a conversation as a list item: a day separator when one is due, then a
 * bubble. The caller supplies the message and the one before it, so the separators only make sense
 * if the list runs in time order. The separator and the time are worked out by the helpers in
 * horarios, and the delivery mark by Entrega, which is drawn for outgoing messages that are not
 * notes. Nothing is stored here; every change comes from new props.
 */
import { Check, CheckCheck, CircleAlert, Clock, StickyNote } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { MensagemDoEscritorio, MensagemWhatsApp, OrigemDaConversa } from '../../tipos'
import { rotuloDoEstadoDaMensagem } from '../rotulos'
import { diaEHoraDaMensagem, horaDaMensagem, separadorDoDia } from './horarios'

type Mensagem = MensagemWhatsApp | MensagemDoEscritorio

/**
 * There is no entry for 'erro' because Entrega returns before the lookup in that case. Entries
 * without cor take the colour of the line they sit in.
 */
const MARCAS = {
  lida: { Icone: CheckCheck, texto: 'lida', cor: 'text-sky-600' },
  entregue: { Icone: CheckCheck, texto: 'entregue' },
  enviada: { Icone: Check, texto: 'enviada' },
  incerta: { Icone: CircleAlert, texto: 'incerta — confira no celular do chip', cor: 'text-amber-700' },
  saindo: { Icone: Clock, texto: 'saindo' },
} as const

function Entrega({ mensagem, origem }: { mensagem: Mensagem; origem?: OrigemDaConversa }) {
  const { status, erro } = mensagem
  // Stays undefined when origem is absent; the fixed words below then take over through ??.
  const rotulo = origem && rotuloDoEstadoDaMensagem(origem, mensagem)
  if (status === 'erro')
    return (
      <span title={erro || 'erro'} className="inline-flex items-center gap-1 font-medium text-red-700">
        <CircleAlert aria-hidden size={13} /> {rotulo ?? 'não foi'}
      </span>
    )
  // A message without a status counts as 'saindo' and shows the clock. What is left in marca is
  // either cor or nothing, hence the 'in' test before reading it.
  const { Icone, texto, ...marca } = MARCAS[status ?? 'saindo']
  return <Icone role="img" aria-label={rotulo ?? texto} size={14} className={'cor' in marca ? marca.cor : undefined} />
}

interface Props {
  mensagem: Mensagem
  /** A de antes, para se saber se o dia mudou. */
  anterior?: Mensagem
  /** De que número é, onde se misturam os dois. */
  origem?: OrigemDaConversa
  /** O que vai com o texto, por baixo dele. */
  children?: ReactNode
}

export function BolhaDaMensagem({ mensagem, anterior, origem, children }: Props) {
  const { tipo, direcao, texto, autorNome, em, ensaio } = mensagem
  // Being a note decides the colours ahead of the direction, while the direction alone decides the
  // side: an outgoing note sits on the right, in amber and without a delivery mark.
  const nota = tipo === 'nota'
  const saida = direcao === 'saida'
  // With no previous message a readable date is enough for a separator. Otherwise the day must
  // differ on the device's clock: 23:50 followed by 00:10 puts one above the second message.
  const dia = separadorDoDia(em, anterior?.em)
  return (
    <li className="flex flex-col">
      {dia && (
        <span className="my-3 self-center rounded-full bg-slate-200 px-3 py-0.5 text-xs text-slate-700">{dia}</span>
      )}
      <div
        className={juntarClasses(
          'max-w-[80%] rounded-lg px-3 py-2 text-sm text-slate-900',
          saida ? 'self-end' : 'self-start',
          nota
            ? 'border border-dashed border-amber-400 bg-amber-50'
            : saida
              ? 'bg-marca-100'
              : 'border border-slate-200 bg-white',
        )}
      >
        {nota && (
          <p className="mb-1 flex items-center gap-1 text-xs font-medium text-amber-900">
            <StickyNote aria-hidden size={13} /> Nota interna — o contato NÃO vê
          </p>
        )}
        {!nota && autorNome && <p className="mb-0.5 text-xs font-medium text-slate-600">{autorNome}</p>}
        {texto && <p className="break-words whitespace-pre-wrap">{texto}</p>}
        {children}
        <p className="mt-1 flex items-center justify-end gap-1.5 text-xs text-slate-600 tabular-nums">
          {nota && autorNome && <span className="mr-auto">{autorNome}</span>}
          {ensaio && <span title="Este ambiente é de demonstração: nada foi mandado a ninguém.">ensaio</span>}
          {origem ? diaEHoraDaMensagem(em) : horaDaMensagem(em)}
          {saida && !nota && <Entrega mensagem={mensagem} origem={origem} />}
        </p>
      </div>
    </li>
  )
}
