/*
 * Draws the studio's toolbar: face switch, undo, redo and zoom stay on screen, while the buttons
 * that act on an element appear only with a selection. The bar holds no state; it reads the
 * selection and the history flags from the studio object and calls back into it. Changes to the
 * model go to mudar as functions that return the next model, except the lock, which patches the
 * selected element through mudarElemento.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
  BringToFront,
  Copy,
  Lock,
  LockOpen,
  Redo2,
  SendToBack,
  Trash2,
  Undo2,
  ZoomIn,
  ZoomOut,
} from 'lucide-react'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { ModoDeAlinhar } from '../../editor/geometria'
import { alinharNoCartao } from './alinhar'
import { duplicarElemento, moverNaPilha } from './elementos'
import type { Estudio } from './useEstudio'

const FACES = { frente: 'Frente', verso: 'Verso' }

/**
 * The mode goes to alinharNoCartao, and the title doubles as the button's React key, so titles
 * must stay distinct. Icons are named after their guide line: 'centro-h' centres across the width
 * and so takes AlignCenterVertical.
 */
const ALINHAR: [ModoDeAlinhar, string, typeof Copy][] = [
  ['esquerda', 'Encostar à esquerda', AlignStartVertical],
  ['centro-h', 'Centrar na largura', AlignCenterVertical],
  ['direita', 'Encostar à direita', AlignEndVertical],
  ['topo', 'Encostar no alto', AlignStartHorizontal],
  ['meio-v', 'Centrar na altura', AlignCenterHorizontal],
  ['base', 'Encostar embaixo', AlignEndHorizontal],
]

interface Props {
  estudio: Estudio
  /**
   * A null direction disables its button.
   */
  zoom: { mais: (() => void) | null; menos: (() => void) | null }
}

export function BarraDoEstudio({ estudio, zoom }: Props) {
  const { face, verFace, elemento, escolher, mudar, mudarElemento, modelo } = estudio
  const id = elemento?.id ?? ''
  // Blocks aligning and removing only. A locked element can still be copied, restacked and
  // unlocked.
  const preso = !elemento || elemento.travado
  // Without a fourth argument a button depends on the selection, so undo, redo and zoom must pass
  // their own flag.
  const botao = (titulo: string, Icone: typeof Copy, aoApertar: () => void, desligado = !elemento) => (
    <BotaoIcone key={titulo} title={titulo} disabled={desligado} onClick={aoApertar}>
      <Icone aria-hidden size={17} />
    </BotaoIcone>
  )
  function duplicar() {
    if (!modelo || !elemento) return
    // Runs before mudar, not inside it, because the new id is needed to select the copy
    // afterwards.
    const { modelo: comCopia, novoId } = duplicarElemento(modelo, id)
    mudar(() => comCopia)
    escolher({ id: novoId, face: elemento.face })
  }
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <Segmentos rotulo="Face" valor={face} opcoes={FACES} aoMudar={verFace} />
      <div className="flex flex-wrap items-center">
        {botao('Desfazer', Undo2, estudio.desfazer, !estudio.podeDesfazer)}
        {botao('Refazer', Redo2, estudio.refazer, !estudio.podeRefazer)}
        {botao('Diminuir', ZoomOut, () => zoom.menos?.(), !zoom.menos)}
        {botao('Aumentar', ZoomIn, () => zoom.mais?.(), !zoom.mais)}
      </div>
      {elemento && (
        <div className="flex flex-wrap items-center">
          {botao('Duplicar', Copy, duplicar)}
          {botao('Trazer para a frente de todos', BringToFront, () => mudar(m => moverNaPilha(m, id, 'topo')))}
          {botao('Levar para trás de todos', SendToBack, () => mudar(m => moverNaPilha(m, id, 'fundo')))}
          {ALINHAR.map(([modo, titulo, Icone]) =>
            botao(titulo, Icone, () => mudar(m => alinharNoCartao(m, id, modo)), preso),
          )}
          {elemento.travado
            ? botao('Destravar', Lock, () => mudarElemento({ travado: false }))
            : botao('Travar', LockOpen, () => mudarElemento({ travado: true }))}
          {botao(
            'Tirar do crachá',
            Trash2,
            () => mudar(m => ({ ...m, campos: m.campos.filter(campo => campo.id !== id) })),
            preso,
          )}
        </div>
      )}
    </div>
  )
}
