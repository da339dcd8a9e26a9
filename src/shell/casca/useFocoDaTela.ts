import { type RefObject, useEffect } from 'react'
import { useLocation } from 'react-router'
import { acolherFocoPerdido } from '@/data/ui/janelas/focoPerdido'

const DESISTIR_MS = 3_000

/** O botão, link ou linha que tinha o foco em cada entrada do histórico, pelo nome, enquanto a página viver. */
const focos = new Map<string, string>()

const nomeDe = (elemento: Element): string => elemento.getAttribute('aria-label') ?? elemento.textContent ?? ''

/** Quem usa o teclado abre uma tela já nela e, quando volta a uma lista, continua da linha de onde saiu. */
export function useFocoDaTela(area: RefObject<HTMLElement | null>, chave: string): void {
  const { key } = useLocation()

  // Com o foco no conteúdo, as teclas de página rolam a tela que acabou de abrir.
  useEffect(() => {
    if (chave && !area.current?.contains(document.activeElement)) area.current?.focus({ preventScroll: true })
  }, [area, chave])

  useEffect(() => {
    const caixa = area.current
    if (!caixa || !chave) return
    const lembrado = focos.get(key)
    // Quem só passou a outra parte da mesma tela quer ouvir essa parte, e não outra vez o nome da tela.
    if (!lembrado) acolherFocoPerdido()
    if (document.activeElement === document.body) caixa.focus({ preventScroll: true })
    const anotar = ({ target }: FocusEvent) => {
      if (target instanceof Element && target !== caixa) focos.set(key, nomeDe(target))
    }

    const aparecendo = new MutationObserver(() => procurar())
    const relogio = setTimeout(() => parar(), DESISTIR_MS)
    const parar = () => {
      clearTimeout(relogio)
      aparecendo.disconnect()
    }
    const procurar = () => {
      // Quem já foi a outro lugar fica nele.
      if (!lembrado || document.activeElement !== caixa) return parar()
      const mesmo = [...caixa.querySelectorAll<HTMLElement>('button, a, [tabindex="0"]')].find(
        e => nomeDe(e) === lembrado,
      )
      mesmo?.focus({ preventScroll: true })
    }
    aparecendo.observe(caixa, { subtree: true, childList: true })
    procurar()
    caixa.addEventListener('focusin', anotar)
    return () => {
      parar()
      caixa.removeEventListener('focusin', anotar)
    }
  }, [area, chave, key])
}
