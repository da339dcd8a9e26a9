import { type RefCallback, useCallback, useState } from 'react'

type Medida<E> = [caixa: RefCallback<E>, pontos: number]

function useMedida<E extends HTMLElement>(ler: (elemento: HTMLElement) => number): Medida<E> {
  const [pontos, setPontos] = useState(0)
  // A caixa pode só nascer quando chegam os dados.
  const caixa = useCallback(
    (elemento: E) => {
      const medir = () => setPontos(Math.round(ler(elemento)))
      medir()
      const observador = new ResizeObserver(medir)
      observador.observe(elemento)
      return () => observador.disconnect()
    },
    [ler],
  )
  return [caixa, pontos]
}

const larguraDe = ({ clientWidth }: HTMLElement) => clientWidth
const alturaDe = ({ offsetHeight }: HTMLElement) => offsetHeight

/** A largura da caixa, medida antes de a tela aparecer e a cada mudança; 0 enquanto não há o que medir. */
export const useLarguraDoConteiner = <E extends HTMLElement = HTMLDivElement>(): Medida<E> => useMedida<E>(larguraDe)

/** A altura que a caixa toma, sem contar o que se encolheu dela com `transform`. */
export const useAlturaDoConteiner = <E extends HTMLElement = HTMLDivElement>(): Medida<E> => useMedida<E>(alturaDe)
