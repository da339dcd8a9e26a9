/*
 * Draws the toolbar for the selected elements and turns its buttons into changes to the deck.
 * Alignment, order, grouping and locking go through `mudar` with operations that return a new
 * deck, while duplicating and deleting are left to the callbacks. Which buttons appear depends on
 * how many elements are selected and whether they share a group or are locked.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
  ArrowDownToLine,
  ArrowUpToLine,
  BringToFront,
  Copy,
  Group,
  Lock,
  LockOpen,
  SendToBack,
  Trash2,
  Ungroup,
} from 'lucide-react'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import {
  alinharElementos,
  type DirecaoNaPilha,
  type ModoDeAlinharNoSlide,
  mudarElementos,
  mudarOrdem,
  novoIdDeElemento,
} from '../operacoes'
import type { Estudio } from '../useEstudio'

type Desenho = typeof Copy

/**
 * The icons are named after the guide line, not the movement: aligning left or right uses the
 * `Vertical` ones.
 */
const ALINHAR: readonly (readonly [ModoDeAlinharNoSlide, string, Desenho])[] = [
  ['esq', 'Alinhar à esquerda', AlignStartVertical],
  ['centroH', 'Centrar na largura', AlignCenterVertical],
  ['dir', 'Alinhar à direita', AlignEndVertical],
  ['topo', 'Alinhar no alto', AlignStartHorizontal],
  ['centroV', 'Centrar na altura', AlignCenterHorizontal],
  ['base', 'Alinhar embaixo', AlignEndHorizontal],
]

const ORDEM: readonly (readonly [DirecaoNaPilha, string, Desenho])[] = [
  ['frente', 'Trazer para a frente de todos', BringToFront],
  ['subir', 'Um passo para a frente', ArrowUpToLine],
  ['descer', 'Um passo para trás', ArrowDownToLine],
  ['tras', 'Levar para trás de todos', SendToBack],
]

interface Props {
  estudio: Estudio
  aoDuplicar: () => void
  aoApagar: () => void
}

/** O que se faz com os elementos escolhidos. */
export function BarraDosElementos({ estudio, aoDuplicar, aoApagar }: Props) {
  const { selecionados, slide, mudar } = estudio
  const ids = selecionados.map(({ id }) => id)
  // One unlocked element is enough to keep alignment and deletion enabled. An empty selection also
  // gives true here.
  const todosPresos = selecionados.every(({ travado }) => travado)
  const grupo = selecionados[0]?.grupo ?? null
  // Only true when everything shares the first element's group. A mixture of two groups offers
  // Agrupar, which joins them into a new one.
  const agrupados = grupo !== null && selecionados.every(elemento => elemento.grupo === grupo)
  // The change is built before the elements are visited, so the new group id is generated once and
  // shared by the whole selection.
  const por = (mudanca: { travado?: boolean; grupo?: string | null }) =>
    mudar(deck => mudarElementos(deck, slide.id, ids, elemento => ({ ...elemento, ...mudanca })))
  const botao = (titulo: string, Icone: Desenho, aoApertar: () => void, desligado = false) => (
    <BotaoIcone key={titulo} title={titulo} disabled={desligado} onClick={aoApertar}>
      <Icone aria-hidden size={17} />
    </BotaoIcone>
  )
  // Order buttons need exactly one element, because mudarOrdem moves a single id; grouping needs
  // at least two.
  return (
    <div
      role="toolbar"
      aria-label="Elementos escolhidos"
      className="flex max-w-full overflow-x-auto rounded-lg border border-slate-200 bg-white shadow-sm"
    >
      {ALINHAR.map(([modo, titulo, Icone]) =>
        botao(titulo, Icone, () => mudar(deck => alinharElementos(deck, slide.id, ids, modo)), todosPresos),
      )}
      {ids.length === 1 &&
        ORDEM.map(([direcao, titulo, Icone]) =>
          botao(titulo, Icone, () => mudar(deck => mudarOrdem(deck, slide.id, ids[0]!, direcao))),
        )}
      {ids.length > 1 &&
        (agrupados
          ? botao('Desagrupar', Ungroup, () => por({ grupo: null }))
          : botao('Agrupar', Group, () => por({ grupo: novoIdDeElemento() })))}
      {botao('Duplicar', Copy, aoDuplicar)}
      {todosPresos
        ? botao('Destravar', Lock, () => por({ travado: false }))
        : botao('Travar', LockOpen, () => por({ travado: true }))}
      {botao('Apagar', Trash2, aoApagar, todosPresos)}
    </div>
  )
}
