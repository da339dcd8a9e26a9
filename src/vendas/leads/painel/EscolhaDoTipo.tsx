/*
 * Draws the icon for each kind of timeline entry and the row of pills that picks an activity type.
 * The choice belongs to the parent, through valor and aoEscolher; the picker itself remembers just
 * whether the full list is unfolded.
 */
import {
  ArrowRight,
  Building2,
  FileText,
  type LucideIcon,
  Mail,
  MessageCircle,
  Phone,
  ScrollText,
  StickyNote,
  Users,
} from 'lucide-react'
import { useState } from 'react'
import { TIPOS_DE_ATIVIDADE, type TipoDeAtividade } from '@/cadastro/clientes/lead/tipos'
import { juntarClasses } from '@/data/texto/basico'
import type { EntradaDaLinhaDoTempo } from '../atividades'

/**
 * The Record type makes the compiler ask for an icon as soon as a new entry type joins the union.
 */
const ICONES: Record<EntradaDaLinhaDoTempo['tipo'], LucideIcon> = {
  Ligação: Phone,
  WhatsApp: MessageCircle,
  'E-mail': Mail,
  Visita: Building2,
  Reunião: Users,
  Anotação: StickyNote,
  Documento: FileText,
  Proposta: ScrollText,
  Etapa: ArrowRight,
}

export function IconeDaAtividade({ tipo }: { tipo: EntradaDaLinhaDoTempo['tipo'] }) {
  // A type outside the map at run time gets the note icon, because rendering an undefined
  // component would make React throw.
  const Icone = ICONES[tipo] ?? ICONES.Anotação
  return <Icone aria-hidden size={15} className="shrink-0" />
}

/**
 * The types in view while the list is folded. They are taken by position, so reordering
 * TIPOS_DE_ATIVIDADE changes them.
 */
const COMUNS = TIPOS_DE_ATIVIDADE.slice(0, 4)

interface Props {
  valor: TipoDeAtividade | undefined
  aoEscolher: (tipo: TipoDeAtividade) => void
  /** Para quem ouve a tela. */
  rotulo: string
}

const ESTILO =
  'alvo inline-flex items-center gap-1.5 rounded-full border px-3 text-sm whitespace-nowrap transition-colors'

export function EscolhaDoTipo({ valor, aoEscolher, rotulo }: Props) {
  // Starts unfolded when the initial value isn't one of the common types. This is read at mount
  // only; a later change of valor doesn't unfold the list.
  const [todos, setTodos] = useState(!!valor && !COMUNS.includes(valor))
  // Filtering the full list keeps its order. The chosen type stays in view after folding: with an
  // uncommon one selected, five pills remain instead of four.
  const aVista = TIPOS_DE_ATIVIDADE.filter(tipo => todos || COMUNS.includes(tipo) || tipo === valor)
  return (
    // biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador.
    <div role="group" aria-label={rotulo} className="flex flex-wrap gap-1.5">
      {aVista.map(tipo => (
        <button
          key={tipo}
          type="button"
          aria-pressed={tipo === valor}
          onClick={() => aoEscolher(tipo)}
          className={juntarClasses(
            ESTILO,
            tipo === valor
              ? 'border-marca-500 bg-marca-50 font-medium text-marca-800'
              : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
          )}
        >
          <IconeDaAtividade tipo={tipo} />
          {tipo}
        </button>
      ))}
      <button
        type="button"
        aria-expanded={todos}
        onClick={() => setTodos(!todos)}
        className={juntarClasses(ESTILO, 'border-transparent font-medium text-marca-700 hover:bg-marca-50')}
      >
        {todos ? 'Menos' : 'Mais'}
      </button>
    </div>
  )
}
