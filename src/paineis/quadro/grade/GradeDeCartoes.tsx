import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { ENTRE_CARTOES_PX, encaixar, LINHA_PX } from './encaixar'

/** O que a célula cresceu para acabar com as vizinhas: fica fora da conta da altura dela. */
const FOLGA = '--folga'
const folgaDe = ({ style }: HTMLElement): number => Number.parseFloat(style.getPropertyValue(FOLGA)) || 0

function arrumar(grade: HTMLElement): void {
  // A que não tem o que dizer não se vê, nem toma lugar.
  const celulas = [...grade.children].filter(
    (celula): celula is HTMLElement => celula instanceof HTMLElement && celula.offsetHeight > 0,
  )
  const medidas = celulas.map(celula => ({
    colunas: Number(getComputedStyle(celula).gridColumnEnd.replace('span ', '')),
    altura: celula.offsetHeight - folgaDe(celula),
  }))
  for (const [i, { coluna, linha, linhas }] of encaixar(medidas).entries()) {
    const { style } = celulas[i]!
    style.gridColumnStart = String(coluna + 1)
    style.gridRow = `${linha + 1} / span ${linhas}`
    style.setProperty(FOLGA, `${linhas * LINHA_PX - ENTRE_CARTOES_PX - medidas[i]!.altura}px`)
  }
}

/** O que leva cada célula, com as colunas que ela toma em `grid-column-end`. */
export const CELULA = 'box-content flex min-w-0 flex-col pb-(--folga) empty:hidden'

/** Os cartões encaixados uns debaixo dos outros, cada um com a sua altura. */
export function GradeDeCartoes({ children }: { children: ReactNode }) {
  const grade = useRef<HTMLDivElement>(null)
  // A cada desenho, porque trocar dois cartões de lugar não muda o tamanho de nenhum.
  useLayoutEffect(() => {
    const caixa = grade.current!
    arrumar(caixa)
    const vigia = new ResizeObserver(() => arrumar(caixa))
    for (const celula of caixa.children) vigia.observe(celula)
    return () => vigia.disconnect()
  })
  return (
    <div
      ref={grade}
      // O último cartão também traz o vão para o seguinte.
      className="grid auto-rows-[4px] grid-cols-12 items-start gap-x-4 has-[>:not(:empty)]:-mb-4"
    >
      {children}
    </div>
  )
}
