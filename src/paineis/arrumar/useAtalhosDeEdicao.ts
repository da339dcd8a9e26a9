import { useEffect, useEffectEvent } from 'react'

interface Atalhos {
  desfazer: () => void
  refazer: () => void
  salvar?: () => void
}

/** Num campo de texto, desfaz-se o que se digitou nele; numa janela aberta por cima, nada do que está atrás. */
const ehDeOutro = (alvo: EventTarget | null): boolean =>
  (alvo instanceof HTMLElement && !!alvo.closest('input:not([type=checkbox]), textarea')) ||
  !!document.querySelector('[role=dialog]')

/** Ctrl+Z, Ctrl+Shift+Z e Ctrl+S; no Mac, com a tecla de comando. */
export function useAtalhosDeEdicao({ desfazer, refazer, salvar }: Atalhos): void {
  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    if (!(evento.ctrlKey || evento.metaKey)) return
    const tecla = evento.key.toLowerCase()
    if (tecla === 's' && salvar) {
      evento.preventDefault()
      salvar()
    } else if (tecla === 'z' && !ehDeOutro(evento.target)) {
      evento.preventDefault()
      if (evento.shiftKey) refazer()
      else desfazer()
    }
  })
  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    window.addEventListener('keydown', ouvir)
    return () => window.removeEventListener('keydown', ouvir)
  }, [])
}
