/*
 * Lays out the wall under edit: a background grid and, over it, each piece of the layout with its
 * frame. The layout, the selection and the gesture belong to the parent; a press on a block or on
 * a handle goes up with the piece it concerns, and the result comes back as new props. Two nested
 * elements carry separate refs, one for finding the blocks with nothing to show and one for the
 * caller's grid.
 */
import { type PointerEvent, type RefObject, useRef } from 'react'
import { useEmpresaDaPeca } from '../../inicio/CelulaDoCartao'
import { idDoCartao } from '../../quadro/arranjo/idDaPeca'
import { type BordasDaPeca, fundoDoLayout, type Layout } from '../../quadro/grade/gradeDaTv'
import type { MetricasDaGrade } from '../../quadro/grade/metricas'
import { useBlocosQuietos } from '../../quadro/moldura/useBlocosQuietos'
import type { BlocoDoPainel, PosicaoNaParede } from '../../quadro/tipos'
import { BlocoDaTv } from '../BlocoDaTv'
import { alturaDasLinhas } from '../GradeDaTv'
import { ehRestrito } from './CatalogoDeBlocos'
import { GradeDeFundo } from './GradeDeFundo'
import { MolduraDoBloco } from './MolduraDoBloco'

interface PropsDoBloco {
  peca: PosicaoNaParede
  /**
   * Undefined when the map has no card for the piece; the frame then falls back to the piece id as
   * title and shows no lock.
   */
  bloco: BlocoDoPainel | undefined
  metricas: MetricasDaGrade
  selecionado: boolean
  vazio: boolean
  aoPressionar: (evento: PointerEvent<HTMLElement>) => void
  aoEsticar: (bordas: BordasDaPeca, evento: PointerEvent<HTMLElement>) => void
}

/**
 * A component of its own because it calls a hook for each piece; inside the parent's map, the
 * number of hook calls would change with the layout.
 */
const BlocoEmEdicao = ({ peca, bloco, metricas, selecionado, vazio, aoPressionar, aoEsticar }: PropsDoBloco) => (
  <BlocoDaTv
    peca={peca}
    metricas={metricas}
    empresa={useEmpresaDaPeca(peca.id)}
    selecionado={selecionado}
    className={selecionado ? 'z-10 cursor-grab' : 'cursor-grab'}
    aoPressionar={aoPressionar}
  >
    <MolduraDoBloco
      selecionado={selecionado}
      titulo={bloco?.titulo ?? peca.id}
      tamanho={`${peca.w} × ${peca.h}`}
      vazio={vazio}
      restrito={!!bloco && ehRestrito(bloco)}
      aoEsticar={aoEsticar}
    />
  </BlocoDaTv>
)

interface Props {
  /**
   * Owned by the caller and attached here to the box that holds the pieces, so that pointer
   * positions can be measured against it.
   */
  grade: RefObject<HTMLDivElement | null>
  layout: Layout
  /**
   * Rows that fit on the television without scrolling; the layout may go further down.
   */
  linhas: number
  metricas: MetricasDaGrade
  /**
   * Keyed by card id, not by piece id, so a lookup has to go through idDoCartao first.
   */
  blocos: ReadonlyMap<string, BlocoDoPainel>
  selecionada: string
  arrastando: boolean
  clara: boolean
  /**
   * Fires for the main mouse button only, so a right click starts no move.
   */
  aoMover: (peca: PosicaoNaParede, evento: PointerEvent<HTMLElement>) => void
  aoEsticar: (peca: PosicaoNaParede, bordas: BordasDaPeca, evento: PointerEvent<HTMLElement>) => void
}

/** A tela como a televisão a mostra, com cada bloco ao alcance do mouse. */
export function ParedeEmEdicao(props: Props) {
  const { grade, layout, linhas, metricas, blocos, selecionada, arrastando, clara, aoMover, aoEsticar } = props
  const raiz = useRef<HTMLDivElement>(null)
  const quietos = useBlocosQuietos(
    layout.map(({ id }) => id),
    raiz,
  )
  // The wall is as tall as the screen or the layout, whichever is larger, plus a spare row during
  // a drag to leave room under the last block. With 12 screen rows and a layout 14 deep, that is
  // 14 rows at rest and 15 while dragging.
  const todas = Math.max(linhas, fundoDoLayout(layout)) + (arrastando ? 1 : 0)
  return (
    <div ref={raiz}>
      <div
        ref={grade}
        data-grade-do-painel
        className="relative touch-none"
        style={{ height: alturaDasLinhas(todas, metricas) }}
      >
        <GradeDeFundo
          metricas={metricas}
          linhasRiscadas={todas}
          linhasDaTela={linhas}
          forte={arrastando}
          clara={clara}
        />
        {layout.map(peca => (
          <BlocoEmEdicao
            key={peca.id}
            peca={peca}
            bloco={blocos.get(idDoCartao(peca.id))}
            metricas={metricas}
            selecionado={peca.id === selecionada}
            vazio={quietos.includes(peca.id)}
            aoPressionar={evento => evento.button === 0 && aoMover(peca, evento)}
            aoEsticar={(bordas, evento) => {
              // The handle sits inside the block, so without this the same press would bubble up
              // and start a move in place of the stretch.
              evento.stopPropagation()
              aoEsticar(peca, bordas, evento)
            }}
          />
        ))}
      </div>
    </div>
  )
}
