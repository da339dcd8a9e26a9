import type { Page } from '@playwright/test'

const ESPERA_MAXIMA_MS = 40_000

/**
 * Espera a tela parar de mudar e nada mais carregar: os dados chegam pelo canal vivo, que nunca termina. Falso quando
 * o prazo acabou com algo ainda carregando.
 */
export const assentar = (pagina: Page, quietoMs = 500): Promise<boolean> =>
  pagina.evaluate(
    ([quieto, maximo]) =>
      new Promise<boolean>(pronto => {
        const inicio = performance.now()
        let mudouEm = inicio
        const observador = new MutationObserver(() => {
          mudouEm = performance.now()
        })
        observador.observe(document, { subtree: true, childList: true, characterData: true, attributes: true })
        const relogio = setInterval(() => {
          const agora = performance.now()
          // Uma aba escondida só carrega quando é aberta.
          const esperas = [...document.querySelectorAll('.animate-esperar, .animate-spin, [data-em-curso]')]
          const carregou = !!document.body.textContent.trim() && !esperas.some(espera => espera.checkVisibility())
          if (!(carregou && agora - mudouEm > quieto) && agora - inicio < maximo) return
          clearInterval(relogio)
          observador.disconnect()
          pronto(carregou)
        }, 50)
      }),
    [quietoMs, ESPERA_MAXIMA_MS] as const,
  )
