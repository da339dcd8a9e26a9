/*
 * Puts a lazily loaded drawing inside a frame that tells it the width. An empty list returns a
 * message before the lazy component is rendered, so it does not trigger the load.
 */
import { lazy } from 'react'
import type { PassoDaCascata } from './cascata'
import { MolduraDoGrafico, SemDados } from './moldura'

interface PropsDaCascata {
  passos: readonly PassoDaCascata[]
  altura?: number
  descricao?: string
}

const Cascata = lazy(() => import('./desenho/Cascata'))

export function GraficoCascata({ passos, altura = 230, descricao }: PropsDaCascata) {
  if (passos.length === 0) return <SemDados>Sem dados no período.</SemDados>
  return (
    <MolduraDoGrafico nome={descricao ?? `Da receita ao resultado em ${passos.length} passos`} altura={altura}>
      {largura => <Cascata passos={passos} largura={largura} altura={altura} />}
    </MolduraDoGrafico>
  )
}
