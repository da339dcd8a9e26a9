import type { ReactNode, RefCallback } from 'react'

const SILENCIO_MS = 150

/**
 * O leitor de tela só diz o que muda numa região que já estava na página, e cala o texto que nasce com ela. Este, para ele,
 * chega um instante depois. Vai no texto, dentro do `role="status"`, e nunca num botão.
 */
export const ditoAoAparecer: RefCallback<HTMLElement> = texto => {
  if (!texto) return
  const mostrar = () => texto.removeAttribute('aria-hidden')
  texto.setAttribute('aria-hidden', 'true')
  const espera = setTimeout(mostrar, SILENCIO_MS)
  return () => {
    clearTimeout(espera)
    mostrar()
  }
}

/** Uma frase que aparece, ou muda, sem que ninguém vá até ela. */
export const Dito = ({ className, children }: { className?: string; children?: ReactNode }) => (
  <p role="status" className={className}>
    <span ref={ditoAoAparecer}>{children}</span>
  </p>
)
