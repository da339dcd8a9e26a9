/*
 * Shows the ready-made layout models as cards, each with a preview of its top band drawn with the
 * data received, and hands the chosen drawing to the parent. The measured width of the container
 * decides both the number of columns and the width of each preview, so the two calculations have
 * to agree. Nothing is saved here.
 */
import { Check } from 'lucide-react'
import { useMemo } from 'react'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import type { DadosDaFaixa } from '@/data/papel/faixas'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { Botao } from '@/data/ui/pagina/Botao'
import { FaixaDesenhada } from './faixa/FaixaDesenhada'
import { MODELOS_DE_LAYOUT } from './modelosDeLayout'

/**
 * Used both as the CSS gap and in the width calculation; a separate value in either place would
 * make previews overflow or fall short.
 */
const VAO = 16
/**
 * What a card takes from its column, in pixels: 12 of padding and 1 of border on each side.
 * Changing p-3 or the border of the article means changing this too.
 */
const MOLDURA = 26

/**
 * The limits are exclusive: 1101 gives three columns, 1100 gives two, and 700 already falls to
 * one.
 */
const colunasDaGaleria = (largura: number): number => (largura > 1100 ? 3 : largura > 700 ? 2 : 1)

/**
 * Takes the gaps off, splits the rest between the columns and removes the frame. For 1200 there
 * are three columns: (1200 - 32) / 3 rounds down to 389, less 26 gives 363. In a very narrow
 * container the result stops at 160, and the overflow-hidden wrapper cuts what does not fit.
 */
const larguraDaMiniatura = (largura: number): number => {
  const colunas = colunasDaGaleria(largura)
  return Math.max(160, Math.floor((largura - VAO * (colunas - 1)) / colunas) - MOLDURA)
}

interface Props {
  dados: DadosDaFaixa
  /** O modelo de que partiu o desenho em edição. */
  aplicado: string | null
  aoAplicar: (desenho: DesenhoDoLayout) => void
}

export function GaleriaDeModelos({ dados, aplicado, aoAplicar }: Props) {
  const [conteiner, largura] = useLarguraDoConteiner()
  // Each model is created once per mount, so resizing does not build the drawings again. The
  // object in the preview is the same one passed to aoAplicar.
  const modelos = useMemo(() => MODELOS_DE_LAYOUT.map(modelo => ({ ...modelo, desenho: modelo.criar() })), [])
  // The outer div carries the ref and is rendered even at width 0, because it is what gets
  // measured; the cards wait for a real width.
  return (
    <div
      ref={conteiner}
      className="grid"
      style={{ gap: VAO, gridTemplateColumns: `repeat(${colunasDaGaleria(largura)}, minmax(0, 1fr))` }}
    >
      {largura > 0 &&
        modelos.map(({ id, nome, descricao, serve, desenho }) => (
          <article key={id} aria-label={nome} className="flex flex-col gap-2 rounded-lg border border-slate-200 p-3">
            <div className="flex min-h-16 items-center overflow-hidden">
              <FaixaDesenhada desenho={desenho} qual="topo" dados={dados} largura={larguraDaMiniatura(largura)} />
            </div>
            <h3 className="text-sm font-semibold text-slate-900">{nome}</h3>
            <p className="flex-1 text-sm text-slate-600">
              {descricao} {serve}
            </p>
            {id === aplicado ? (
              <Botao variante="secundario" disabled icone={<Check aria-hidden size={16} />} className="self-start">
                Aplicado
              </Botao>
            ) : (
              <Botao variante="secundario" className="self-start" onClick={() => aoAplicar(desenho)}>
                Aplicar
              </Botao>
            )}
          </article>
        ))}
    </div>
  )
}
