import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { type AlturasLembradas, lembrarAlturas, lerAlturas } from './alturasLembradas'
import { ENTRE_CARTOES_PX, encaixar, LINHA_PX } from './encaixar'

/** O que a célula cresceu para acabar com as vizinhas: fica fora da conta da altura dela. */
const FOLGA = '--folga'
const folgaDe = ({ style }: HTMLElement): number => Number.parseFloat(style.getPropertyValue(FOLGA)) || 0

function medir(celula: HTMLElement, lembradas: AlturasLembradas) {
  const id = celula.dataset.bloco
  const altura = celula.offsetHeight && celula.offsetHeight - folgaDe(celula)
  const espera = celula.querySelector('.animate-esperar, [aria-busy="true"]') !== null
  const lembrada = id && espera ? lembradas[id] : undefined
  return {
    celula,
    id,
    espera,
    altura,
    /** Zero: não toma lugar nenhum. */
    reservada: lembrada === 0 ? 0 : Math.max(altura, lembrada || 0),
    colunas: Number(getComputedStyle(celula).gridColumnEnd.replace('span ', '')),
  }
}

function arrumar(grade: HTMLElement): void {
  const lembradas = lerAlturas()
  const medidas = [...(grade.children as HTMLCollectionOf<HTMLElement>)].map(celula => medir(celula, lembradas))
  const aVista = medidas.filter(({ reservada }) => reservada > 0)
  const lugares = encaixar(aVista.map(({ colunas, reservada }) => ({ colunas, altura: reservada })))
  for (const { celula, reservada } of medidas) {
    // Escondida assim continua a medir-se: a que afinal tiver o que dizer volta à grade.
    celula.style.position = reservada ? '' : 'absolute'
    celula.style.visibility = reservada ? '' : 'hidden'
  }
  for (const [i, { coluna, linha, linhas }] of lugares.entries()) {
    const { celula, altura } = aVista[i]!
    celula.style.gridColumnStart = String(coluna + 1)
    celula.style.gridRow = `${linha + 1} / span ${linhas}`
    celula.style.setProperty(FOLGA, `${linhas * LINHA_PX - ENTRE_CARTOES_PX - altura}px`)
  }
  lembrarAlturas(
    lembradas,
    Object.fromEntries(medidas.flatMap(({ id, espera, altura }) => (id && !espera ? [[id, altura]] : []))),
  )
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
