import { useLayoutEffect, useRef, useState } from 'react'

const ESPACO = 12
const FILTRO = 176 + ESPACO
const BUSCA = 192 + ESPACO
const BOTAO = 140 + ESPACO

/** Quantos filtros cabem numa linha com a busca e o que mais a tela põe nela; sem medida, todos. */
export function useFiltrosQueCabem(quantos: number, comBusca: boolean, comBotao: boolean) {
  const fila = useRef<HTMLDivElement>(null)
  const outros = useRef<HTMLDivElement>(null)
  const acoes = useRef<HTMLDivElement>(null)
  const [cabem, setCabem] = useState(Number.POSITIVE_INFINITY)

  useLayoutEffect(() => {
    const caixa = fila.current
    if (!caixa) return
    function medir() {
      if (!caixa?.clientWidth) return
      const vizinhos = [...(outros.current?.children ?? []), acoes.current]
      const larguras = vizinhos.map(vizinho => (vizinho as HTMLElement | null)?.offsetWidth ?? 0)
      // O que se desdobra embaixo toma a linha inteira, e não tira lugar a ninguém.
      const naLinha = larguras.filter(largura => largura > 0 && largura < caixa.clientWidth)
      const ocupado = naLinha.reduce((soma, largura) => soma + largura + ESPACO, comBusca ? BUSCA : 0)
      const livre = caixa.clientWidth + ESPACO - ocupado
      const todos = livre >= quantos * FILTRO + (comBotao ? BOTAO : 0)
      setCabem(todos ? Number.POSITIVE_INFINITY : Math.max(0, Math.floor((livre - BOTAO) / FILTRO)))
    }
    medir()
    const observador = new ResizeObserver(medir)
    observador.observe(caixa)
    if (acoes.current) observador.observe(acoes.current)
    return () => observador.disconnect()
  }, [quantos, comBusca, comBotao])

  return { fila, outros, acoes, cabem }
}
