/*
 * Draws one line of a document's history: icon and colour, what happened, who did it, extra
 * details, time and origin. The event's tipo picks the mark from a table here, while the wording
 * comes from the helpers in detalhesDoEvento. The person's name is worked out once and used both
 * for the author and, when somebody else acted, as the person concerned.
 */
import {
  Archive,
  BellRing,
  CircleCheck,
  CircleX,
  Clock,
  Eye,
  FilePlus2,
  FolderOpen,
  KeyRound,
  type LucideIcon,
  Mail,
  PenLine,
  Scale,
  Send,
  Trash2,
  TriangleAlert,
  UserPlus,
} from 'lucide-react'
import { nomeDoRelogio } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import type { NomeDoEvento } from '../../envelope/eventos'
import { nomeDoNavegador } from '../../envelope/historico'
import type { EventoDoHistorico, Signatario } from '../../tipos'
import { autorDoEvento, detalhesDoEvento, rotuloDoEvento } from './detalhesDoEvento'

/**
 * These class pairs are the only colours used in MARCAS, so changing one recolours all events that
 * share it.
 */
const NEUTRO = 'bg-slate-100 text-slate-600'
const BOM = 'bg-emerald-50 text-emerald-700'
const RUIM = 'bg-red-50 text-red-700'
const ATENCAO = 'bg-amber-50 text-amber-800'
const EM_CURSO = 'bg-sky-50 text-sky-700'

/**
 * Typed as a full Record over NomeDoEvento, so adding an event name there fails type checking
 * until it gets an icon and a colour here.
 */
const MARCAS: Readonly<Record<NomeDoEvento, readonly [LucideIcon, string]>> = {
  criado: [FilePlus2, EM_CURSO],
  link_gerado: [Send, EM_CURSO],
  falha_no_envio: [TriangleAlert, RUIM],
  lembrete: [BellRing, EM_CURSO],
  visualizado: [Eye, NEUTRO],
  codigo_enviado: [Mail, NEUTRO],
  codigo_confirmado: [KeyRound, NEUTRO],
  evidencia: [KeyRound, EM_CURSO],
  assinatura_digital: [PenLine, BOM],
  respondeu: [PenLine, BOM],
  concluido: [CircleCheck, BOM],
  falha_na_selagem: [TriangleAlert, RUIM],
  copia_enviada: [Mail, BOM],
  recusado: [CircleX, RUIM],
  expirado: [Clock, ATENCAO],
  cancelado: [CircleX, NEUTRO],
  arquivado: [Archive, NEUTRO],
  desarquivado: [Archive, NEUTRO],
  organizado: [FolderOpen, NEUTRO],
  observador_adicionado: [UserPlus, EM_CURSO],
  signatario_trocado: [UserPlus, ATENCAO],
  guarda_judicial: [Scale, ATENCAO],
  dossie_baixado: [FilePlus2, NEUTRO],
  excluido: [Trash2, RUIM],
  restaurado: [Archive, BOM],
}

interface Props {
  ev: EventoDoHistorico
  signatarios: readonly Signatario[]
  /**
   * Takes precedence over the signatarios list, which holds whatever name that id carries now.
   */
  nomeNaHora?: string
}

export function LinhaDoHistorico({ ev, signatarios, nomeNaHora }: Props) {
  const { tipo, seq, em, signatarioId, rede } = ev
  // An event with no signatarioId has no person. Otherwise the name goes from nomeNaHora to the
  // list and then to an empty text, which hides the name in the row. If the signer is also the
  // author, the name is left out after the label, since autorDoEvento already gives it.
  const pessoa = signatarioId ? (nomeNaHora ?? signatarios.find(({ id }) => id === signatarioId)?.nome ?? '') : ''
  // The cast does not guarantee a match: an event type absent from the table yields undefined, and
  // the neutral clock then keeps the row from failing.
  const [Icone, cor] = MARCAS[tipo as NomeDoEvento] ?? [Clock, NEUTRO]
  const detalhes = detalhesDoEvento(ev)
  // Missing parts are dropped before joining, so an event with no network data shows the time
  // alone, with no stray separator.
  const onde = [rede?.ip && `IP ${rede.ip}`, rede?.userAgent && nomeDoNavegador(rede.userAgent)].filter(Boolean)
  return (
    <li className="flex gap-3 py-2.5 text-sm">
      <span aria-hidden className={juntarClasses('flex size-7 shrink-0 items-center justify-center rounded-full', cor)}>
        <Icone size={15} />
      </span>
      <div className="min-w-0 flex-1 break-words">
        <p className="text-slate-900">
          <span className="font-medium">{rotuloDoEvento(tipo)}</span>
          {pessoa && ev.autor.tipo !== 'signatario' && ` · ${pessoa}`} — {autorDoEvento(ev, pessoa)}
        </p>
        {detalhes && <p className="text-slate-700">{detalhes}</p>}
        <p className="text-xs text-slate-600">
          {[em ? `${dataHoraBr(em)} (${nomeDoRelogio(em)})` : '—', ...onde].join(' · ')}
        </p>
      </div>
      <span className="shrink-0 text-xs text-slate-500 tabular-nums">#{seq}</span>
    </li>
  )
}
