/*
 * Draws the band editor's toolbar purely from its props and keeps no state of its own. The insert
 * menu stays available, while the buttons that act on elements are enabled by how many are
 * selected. The alignment and layer tables pair a mode with its label and icon. A click hands that
 * mode back to the parent, which changes the elements and sends new props down.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignHorizontalSpaceAround,
  AlignStartHorizontal,
  AlignStartVertical,
  AlignVerticalSpaceAround,
  ArrowDownToLine,
  ArrowUpToLine,
  ChevronDown,
  ChevronUp,
  Group,
  Lock,
  Magnet,
  Plus,
  Trash2,
  Ungroup,
  ZoomIn,
  ZoomOut,
} from 'lucide-react'
import type { ComponentType, ReactNode } from 'react'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { ModoDaCamada, ModoDeAlinhar } from '../../editor/geometria'

type Icone = ComponentType<{ 'aria-hidden': true; size: number }>

/**
 * The lucide icons are named after the guide line they draw, not the direction of movement. That
 * is why 'esquerda' and 'centro-h' take Vertical icons, and 'topo' and 'meio-v' Horizontal ones.
 */
const ALINHAR: readonly [ModoDeAlinhar, string, Icone][] = [
  ['esquerda', 'Alinhar à esquerda', AlignStartVertical],
  ['centro-h', 'Centralizar na horizontal', AlignCenterVertical],
  ['direita', 'Alinhar à direita', AlignEndVertical],
  ['topo', 'Alinhar pelo alto', AlignStartHorizontal],
  ['meio-v', 'Centralizar na vertical', AlignCenterHorizontal],
  ['base', 'Alinhar pela base', AlignEndHorizontal],
]
const CAMADAS: readonly [ModoDaCamada, string, Icone][] = [
  ['frente', 'Trazer para a frente', ArrowUpToLine],
  ['subir', 'Um passo para a frente', ChevronUp],
  ['descer', 'Um passo para trás', ChevronDown],
  ['tras', 'Levar para trás', ArrowDownToLine],
]

const Grupo = ({ children }: { children: ReactNode }) => (
  <div className="flex shrink-0 border-l border-slate-200 pl-1">{children}</div>
)

interface Props {
  inserir: AcaoDoMenu[]
  /**
   * A count, not ids. Zero disables the element buttons, grouping needs two, and spacing needs
   * three because the outer two leave something between them to move.
   */
  selecionados: number
  agrupados: boolean
  encaixar: boolean
  aoEncaixar: (encaixar: boolean) => void
  /** Nulo quando não há mais para onde ir. */
  aoAproximar: (() => void) | null
  aoAfastar: (() => void) | null
  aoAlinhar: (modo: ModoDeAlinhar) => void
  aoDistribuir: (eixo: 'h' | 'v') => void
  aoOrdenar: (modo: ModoDaCamada) => void
  /**
   * Serves both Agrupar and Desagrupar; the parent decides which one applies from the same
   * condition it passes as agrupados.
   */
  aoAgrupar: () => void
  aoTravar: () => void
  aoApagar: () => void
}

export function BarraDaFaixa(props: Props) {
  const { inserir, selecionados, agrupados, encaixar, aoEncaixar } = props
  const nenhum = selecionados === 0
  // Without a fourth argument the button is disabled when nothing is selected; passing one
  // replaces that test entirely, as the zoom buttons do, since they work with no selection. The
  // title doubles as the React key, so titles must stay unique within a mapped list.
  const botao = (titulo: string, Desenho: Icone, aoClicar: () => void, disabled = nenhum) => (
    <BotaoIcone key={titulo} title={titulo} disabled={disabled} onClick={aoClicar}>
      <Desenho aria-hidden size={17} />
    </BotaoIcone>
  )
  return (
    <div className="flex items-center gap-1">
      <MenuDeAcoes rotulo="Inserir" icone={<Plus aria-hidden size={16} />} itens={inserir} alinhar="esquerda" />
      <div role="toolbar" aria-label="O que está selecionado" className="flex min-w-0 gap-1 overflow-x-auto">
        <Grupo>{ALINHAR.map(([modo, titulo, icone]) => botao(titulo, icone, () => props.aoAlinhar(modo)))}</Grupo>
        <Grupo>
          {botao('Espaçar na horizontal', AlignHorizontalSpaceAround, () => props.aoDistribuir('h'), selecionados < 3)}
          {botao('Espaçar na vertical', AlignVerticalSpaceAround, () => props.aoDistribuir('v'), selecionados < 3)}
        </Grupo>
        <Grupo>{CAMADAS.map(([modo, titulo, icone]) => botao(titulo, icone, () => props.aoOrdenar(modo)))}</Grupo>
        <Grupo>
          {agrupados
            ? botao('Desagrupar', Ungroup, props.aoAgrupar)
            : botao('Agrupar', Group, props.aoAgrupar, selecionados < 2)}
          {botao('Travar ou destravar', Lock, props.aoTravar)}
          {botao('Apagar', Trash2, props.aoApagar)}
        </Grupo>
        <Grupo>
          <BotaoIcone
            title="Encaixar nas guias ao arrastar"
            aria-pressed={encaixar}
            onClick={() => aoEncaixar(!encaixar)}
            className="aria-pressed:bg-marca-50 aria-pressed:text-marca-700"
          >
            <Magnet aria-hidden size={17} />
          </BotaoIcone>
          {botao('Ver mais de perto', ZoomIn, () => props.aoAproximar?.(), !props.aoAproximar)}
          {botao('Ver mais de longe', ZoomOut, () => props.aoAfastar?.(), !props.aoAfastar)}
        </Grupo>
      </div>
    </div>
  )
}
