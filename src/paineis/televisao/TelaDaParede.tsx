/*
 * Draws one screen of the wall as a layer that fills its container, visible only while atual is
 * true. The ids of its layout go to useBlocosQuietos together with the ref of the div, and the
 * quiet ones that come back feed the grid, the strip below it and the report sent through
 * aoSilenciar. A hidden screen stays mounted, so it goes on reporting.
 */
import { useEffect, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { cartaoDoCatalogo } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import { FaixaDosQuietos } from '../quadro/moldura/FaixaDosQuietos'
import { useBlocosQuietos } from '../quadro/moldura/useBlocosQuietos'
import type { TelaDoPainelTv } from '../quadro/tipos'
import { GradeDaTv } from './GradeDaTv'

/** Em volta da grade, com a linha que conta os blocos quietos embaixo dela. */
const MARGENS_PX = 32

interface Props {
  tela: TelaDoPainelTv
  atual: boolean
  altura: number
  /** Diz se nenhum cartão dela tem novidade. */
  aoSilenciar: (telaId: string, calada: boolean) => void
}

export function TelaDaParede({ tela, atual, altura, aoSilenciar }: Props) {
  const area = useRef<HTMLDivElement>(null)
  const ids = tela.layout.map(({ id }) => id)
  const quietos = useBlocosQuietos(ids, area)
  // An empty layout would match 0 === 0, so it is excluded and counts as not quiet; with three
  // blocks, all three must be quiet.
  const calada = ids.length > 0 && quietos.length === ids.length
  useEffect(() => aoSilenciar(tela.id, calada), [aoSilenciar, tela.id, calada])
  return (
    <div
      ref={area}
      aria-hidden={!atual}
      inert={!atual}
      className={juntarClasses(
        'absolute inset-0 overflow-x-hidden overflow-y-auto px-4 pt-1 transition-opacity duration-700 [scrollbar-width:none]',
        !atual && 'pointer-events-none opacity-0',
      )}
    >
      <GradeDaTv tela={tela} altura={Math.max(0, altura - MARGENS_PX)} quietos={quietos} />
      <FaixaDosQuietos blocos={ids.flatMap(id => cartaoDoCatalogo(idDoCartao(id)) ?? [])} quietos={quietos} tv />
    </div>
  )
}
