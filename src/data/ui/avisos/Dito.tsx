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

const JANELA = '[aria-modal="true"]'
/** Os filtros, as páginas e os indicadores que se apertam. */
const ONDE_SE_PROCURA = '[data-sem-aviso], [data-paginas], [aria-pressed], [role="radio"]'

function escolherQuemOuve(contagem: HTMLElement): void {
  const foco = document.activeElement
  const procura = foco?.closest(ONDE_SE_PROCURA) && foco.closest(JANELA) === contagem.closest(JANELA)
  contagem.setAttribute('aria-live', procura ? 'polite' : 'off')
}

/**
 * Os atributos do texto que diz quantos são, numa lista que os colegas também mudam: ouve-o quem procura nela, e não quem
 * entretanto escreve noutro lugar. O `ref` é novo a cada vez, para que se pergunte sempre que o número se desenha.
 */
export const comoContagem = () =>
  ({
    role: 'status',
    'aria-atomic': true,
    ref: (contagem: HTMLElement | null) => {
      if (contagem) escolherQuemOuve(contagem)
    },
  }) as const
