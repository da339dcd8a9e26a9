/*
 * Side panel that sums up the wall: how many blocks it has, how much of the screen they take,
 * which ones fall outside it and which shortcuts exist. It works from props alone, and the
 * settings arrive as children. Clicking a block listed as outside the screen only reports its id,
 * leaving the selection to the parent.
 */
import type { ReactNode } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Valores } from '@/data/ui/pagina/Valores'
import { colunasDaGrade, type Layout } from '../../quadro/grade/gradeDaTv'

/**
 * Text only, as no key is handled here: a change to the keyboard handling has to be repeated in
 * this list. The const assertion keeps each entry a pair.
 */
const ATALHOS = [
  ['← ↑ → ↓', 'move o bloco selecionado'],
  ['Shift + setas', 'muda o tamanho'],
  ['Delete', 'tira da parede'],
  ['Ctrl/⌘ Z', 'desfaz'],
  ['Ctrl/⌘ Shift Z', 'refaz'],
  ['Ctrl/⌘ S', 'salva'],
  ['Esc', 'solta a seleção / cancela o arrasto'],
] as const

/** Quanto das linhas da tela tem bloco; o que passa delas não conta. */
function telaOcupada(layout: Layout, linhas: number): number {
  // Only the rows inside the screen count. With 10 rows, a block 6 wide and 4 tall at y 8 adds 6 ×
  // (10 − 8) = 12 cells; one starting at y 12 would give a negative height, which the outer
  // maximum turns into 0. Overlapping blocks would be counted twice.
  const celulas = layout.reduce((soma, { y, w, h }) => soma + w * Math.max(0, Math.min(y + h, linhas) - y), 0)
  // The number of rows must be above zero, or the division yields NaN.
  return Math.round((celulas / (linhas * colunasDaGrade)) * 100)
}

/** Os blocos que a televisão só mostraria rolando, no todo ou em parte. */
export const foraDaTela = (layout: Layout, linhas: number): string[] =>
  layout.filter(({ y, h }) => y + h > linhas).map(({ id }) => id)

interface Props {
  layout: Layout
  linhas: number
  /**
   * Piece ids, as foraDaTela returns them: with 10 rows, a block ending exactly at row 10 is still
   * inside, and one ending at 11 is listed. An empty list hides the notice.
   */
  fora: readonly string[]
  /**
   * Looked up by the ids in the list above; one without a title is shown by its id.
   */
  titulos: ReadonlyMap<string, string>
  aoSelecionar: (id: string) => void
  /** Os ajustes do painel, da tela e da aparência. */
  children: ReactNode
}

/**
 * The same rounded percentage feeds the text and the width of the bar, so the two agree.
 */
export function ResumoDaParede({ layout, linhas, fora, titulos, aoSelecionar, children }: Props) {
  const ocupada = telaOcupada(layout, linhas)
  return (
    <aside className="flex min-h-0 flex-col gap-4 overflow-y-auto border-l border-slate-200 bg-white p-3 text-sm">
      <div>
        <h3 className="font-semibold text-slate-900">A parede</h3>
        <p className="text-xs text-slate-600">Selecione um bloco para mudar o tamanho ou tirá-lo.</p>
      </div>
      {children}
      <div>
        <Valores
          linhas={[
            ['Blocos', layout.length],
            ['Tela ocupada', `${ocupada}%`],
          ]}
        />
        <span aria-hidden className="block h-1.5 overflow-hidden rounded-full bg-slate-200">
          <span className="block h-full bg-marca-600" style={{ width: `${ocupada}%` }} />
        </span>
      </div>
      {fora.length > 0 && (
        <Aviso>
          <b>Fora da tela</b>
          <span className="mt-1 flex flex-col items-start">
            {fora.map(id => (
              <button key={id} type="button" className="alvo-baixo underline" onClick={() => aoSelecionar(id)}>
                {titulos.get(id) ?? id}
              </button>
            ))}
          </span>
        </Aviso>
      )}
      <details>
        <summary className="alvo-baixo cursor-pointer font-medium text-slate-900">Atalhos</summary>
        <dl className="grid grid-cols-[auto_1fr] gap-x-3 gap-y-1 text-xs">
          {ATALHOS.map(([teclas, efeito]) => (
            <div key={teclas} className="contents">
              <dt className="font-medium whitespace-nowrap text-slate-900">{teclas}</dt>
              <dd className="text-slate-600">{efeito}</dd>
            </div>
          ))}
        </dl>
      </details>
    </aside>
  )
}
