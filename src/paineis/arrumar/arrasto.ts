import { colunasDaPeca, largurasDaPeca } from '../quadro/arranjo/larguras'
import type { LarguraDaPeca } from '../quadro/tipos'
import type { Lado } from './pecas'

export interface Alvo {
  id: string
  /** Um cartão largo separa em cima e embaixo, e não dos lados. */
  vertical: boolean
  lado: Lado
}

const COLUNAS = 12
const PARTE_LARGA = 0.75

/** A peça debaixo do ponteiro, e de que lado dela a arrastada cairia. */
export function alvoDoArrasto(grade: HTMLElement, arrastada: string, x: number, y: number): Alvo | null {
  const peca = document
    .elementsFromPoint(x, y)
    .map(elemento => elemento.closest<HTMLElement>('[data-peca]'))
    .find(elemento => elemento && grade.contains(elemento))
  const id = peca?.dataset.peca
  if (!peca || !id || id === arrastada) return null
  const { left, top, width, height } = peca.getBoundingClientRect()
  const vertical = width > grade.getBoundingClientRect().width * PARTE_LARGA
  const antes = vertical ? y < top + height / 2 : x < left + width / 2
  return { id, vertical, lado: antes ? 'antes' : 'depois' }
}

const PERTO_DA_BORDA_PX = 60
const ROLAR_PX = 14

function quemRola(elemento: HTMLElement): HTMLElement {
  for (let caixa = elemento.parentElement; caixa; caixa = caixa.parentElement)
    if (/auto|scroll/.test(getComputedStyle(caixa).overflowY) && caixa.scrollHeight > caixa.clientHeight) return caixa
  return document.documentElement
}

/** Perto da borda, a tela anda com quem arrasta. */
export function rolarJunto(grade: HTMLElement, y: number): void {
  const caixa = quemRola(grade)
  const { top, bottom } = caixa.getBoundingClientRect()
  if (y < Math.max(0, top) + PERTO_DA_BORDA_PX) caixa.scrollBy(0, -ROLAR_PX)
  else if (y > Math.min(window.innerHeight, bottom) - PERTO_DA_BORDA_PX) caixa.scrollBy(0, ROLAR_PX)
}

/** A largura cujo fim fica mais perto do ponteiro. */
export function larguraArrastada(grade: HTMLElement, id: string, x: number): LarguraDaPeca | null {
  const peca = grade.querySelector<HTMLElement>(`[data-peca="${CSS.escape(id)}"]`)
  if (!peca) return null
  const colunas = ((x - peca.getBoundingClientRect().left) / grade.clientWidth) * COLUNAS
  const distancia = (largura: LarguraDaPeca) => Math.abs(colunasDaPeca(largura, 'computador') - colunas)
  return largurasDaPeca.reduce((perto, outra) => (distancia(outra) < distancia(perto) ? outra : perto))
}
