/*
 * Draws grouped values as bars or lines, with a legend underneath. Both exported charts go through
 * one shared component and differ only in the drawing they load and in the colour given to a
 * series without one. The frame measures its box and passes the width to the drawing, which also
 * receives the formatters for the axis and the tip.
 */
import { type ComponentType, lazy } from 'react'
import { formatarCentavos, formatarCentavosCurto } from '../../texto/dinheiro'
import type { GrupoDeValores, PropsDasSeries } from './desenho/eixos'
import { Legenda, MolduraDoGrafico, SemDados } from './moldura'
import { corDaSerie, PALETA_FINANCEIRA } from './paleta'

interface PropsDoGrafico {
  grupos: readonly GrupoDeValores[]
  series: readonly { nome: string; cor?: string }[]
  altura?: number
  /** Sem ele, os valores são centavos. */
  formatarY?: (valor: number) => string
  descricao?: string
}

/**
 * Declared outside the components so that the lazy type stays the same between renders; the
 * Suspense in MolduraDoGrafico covers the wait.
 */
const Barras = lazy(() => import('./desenho/Barras'))
const Linhas = lazy(() => import('./desenho/Linhas'))

function GraficoDeSeries({
  Desenho,
  semCor,
  grupos,
  series,
  altura = 190,
  formatarY,
  descricao,
}: PropsDoGrafico & { Desenho: ComponentType<PropsDasSeries>; semCor: (posicao: number) => string }) {
  if (grupos.length === 0) return <SemDados>Sem dados no período.</SemDados>
  // Colours are settled once, so drawing and legend agree. The position counts coloured series
  // too: an uncoloured second series asks for colour 1.
  const pintadas = series.map(({ nome, cor }, i) => ({ nome, cor: cor ?? semCor(i) }))
  const nome = descricao ?? `${series.map(serie => serie.nome).join(' × ')} em ${grupos.length} períodos`
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <MolduraDoGrafico nome={nome} altura={altura}>
        {largura => (
          <Desenho
            grupos={grupos}
            series={pintadas}
            largura={largura}
            altura={altura}
            noEixo={formatarY ?? formatarCentavosCurto}
            // Com um eixo que não é de dinheiro, a dica também não pode ser.
            naDica={formatarY ?? formatarCentavos}
          />
        )}
      </MolduraDoGrafico>
      <Legenda itens={pintadas} />
    </div>
  )
}

/**
 * Uncoloured series all come out in the same neutral tone, so two of them need explicit colours to
 * be told apart.
 */
export const GraficoDeBarras = (props: PropsDoGrafico) => (
  <GraficoDeSeries Desenho={Barras} semCor={() => PALETA_FINANCEIRA.neutro} {...props} />
)

export const GraficoDeLinhas = (props: PropsDoGrafico) => (
  <GraficoDeSeries Desenho={Linhas} semCor={corDaSerie} {...props} />
)
