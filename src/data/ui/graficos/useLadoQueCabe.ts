import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { somaDe } from '../../empresa/somaDe'
import { ladoQueCabe } from './estiloDoGrafico'

interface EmVolta {
  /** A altura do que vem debaixo do desenho, e a largura do que fica ao lado dele. */
  embaixo?: number
  aoLado?: number
}

const respiro = (elemento: Element): number => {
  const { paddingTop, paddingBottom } = getComputedStyle(elemento)
  return (Number.parseFloat(paddingTop) || 0) + (Number.parseFloat(paddingBottom) || 0)
}

/** O que sobra para a peça no corpo do cartão: o rodapé pode ter uma linha ou duas, e pode haver texto junto. */
function alturaLivre(peca: Element, corpo: Element): number {
  const outras = [...corpo.children].filter(outra => !outra.contains(peca))
  return corpo.clientHeight - respiro(corpo) - respiro(peca) - somaDe(outras, outra => outra.clientHeight)
}

/** O lado de um desenho redondo, medido de novo quando muda a caixa dele ou a célula do painel que a segura. */
export function useLadoQueCabe(
  maior: number,
  reserva: number,
  { embaixo = 0, aoLado = 0 }: EmVolta = {},
): [caixa: RefObject<HTMLDivElement | null>, lado: number] {
  const caixa = useRef<HTMLDivElement>(null)
  const [lado, setLado] = useState(maior)
  useLayoutEffect(() => {
    const elemento = caixa.current
    if (!elemento) return
    const corpo = elemento.closest('[data-corpo]')
    const medir = () => {
      const alturaDaCelula = Number.parseFloat(getComputedStyle(elemento).getPropertyValue('--altura-da-celula'))
      const tomada = corpo ? alturaDaCelula - alturaLivre(elemento, corpo) + embaixo : 0
      const largura = elemento.clientWidth && Math.max(1, elemento.clientWidth - aoLado)
      setLado(ladoQueCabe({ maior, reserva: Math.max(reserva, tomada || 0), alturaDaCelula, largura }))
    }
    medir()
    const observador = new ResizeObserver(medir)
    for (const um of [elemento, corpo, elemento.closest('[data-bloco]')]) if (um) observador.observe(um)
    return () => observador.disconnect()
  }, [maior, reserva, embaixo, aoLado])
  return [caixa, lado]
}
