import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { ladoQueCabe } from './estiloDoGrafico'

/** O lado de um desenho redondo, medido de novo quando muda a caixa dele ou a célula do painel que a segura. */
export function useLadoQueCabe(
  maior: number,
  reserva: number,
): [caixa: RefObject<HTMLDivElement | null>, lado: number] {
  const caixa = useRef<HTMLDivElement>(null)
  const [lado, setLado] = useState(maior)
  useLayoutEffect(() => {
    const elemento = caixa.current
    if (!elemento) return
    const medir = () => {
      const alturaDaCelula = Number.parseFloat(getComputedStyle(elemento).getPropertyValue('--altura-da-celula'))
      setLado(ladoQueCabe({ maior, reserva, alturaDaCelula, largura: elemento.clientWidth }))
    }
    medir()
    const observador = new ResizeObserver(medir)
    observador.observe(elemento)
    const bloco = elemento.closest('[data-bloco]')
    if (bloco) observador.observe(bloco)
    return () => observador.disconnect()
  }, [maior, reserva])
  return [caixa, lado]
}
