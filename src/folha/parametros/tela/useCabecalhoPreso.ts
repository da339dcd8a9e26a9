/*
 * Measures a header inside its main element on scroll and resize, and returns the ref to attach
 * with the measurements.
 */
import { useEffect, useRef, useState } from 'react'

/** Onde o cabeçalho para, se já parou e quanto ele cobre: o bloco procurado não pode ficar embaixo dele. */
export function useCabecalhoPreso() {
  const ref = useRef<HTMLDivElement>(null)
  const [topo, setTopo] = useState(0)
  const [preso, setPreso] = useState(false)
  const [altura, setAltura] = useState(0)
  useEffect(() => {
    const cabecalho = ref.current
    const rolagem = cabecalho?.closest('main')
    if (!cabecalho || !rolagem) return
    let quadro = 0
    const medir = () => {
      quadro = 0
      const { top, height } = cabecalho.getBoundingClientRect()
      // Cancels the container's padding: 24px gives -24, and an unreadable value gives 0.
      setTopo(-Number.parseFloat(getComputedStyle(rolagem).paddingTop) || 0)
      setPreso(rolagem.scrollTop + scrollY > 0 && Math.abs(top - rolagem.getBoundingClientRect().top) <= 0.5)
      setAltura(Math.round(height))
    }
    const agendar = () => {
      // Keeps one pending frame however many events arrive; medir zeroes quadro to allow the next.
      quadro ||= requestAnimationFrame(medir)
    }
    const saida = new AbortController()
    const tamanho = new ResizeObserver(agendar)
    tamanho.observe(cabecalho)
    // Scroll events of inner elements don't bubble, so the window needs capture to hear them.
    for (const evento of ['scroll', 'resize'])
      addEventListener(evento, agendar, { capture: true, signal: saida.signal })
    return () => {
      saida.abort()
      tamanho.disconnect()
      cancelAnimationFrame(quadro)
    }
  }, [])
  return { ref, topo, preso, altura }
}
