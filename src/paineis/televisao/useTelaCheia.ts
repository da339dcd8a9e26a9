/*
 * Puts the whole page in full screen and tells React whether it is there, using the standard API
 * or the webkit-prefixed one. The state is not stored: it is read from the document whenever a
 * change event arrives, so leaving with Esc is noticed too.
 */
import { useSyncExternalStore } from 'react'

/** O nome com prefixo é o das televisões mais antigas. */
interface ComPrefixo {
  webkitFullscreenElement?: Element | null
  webkitExitFullscreen?: () => Promise<void> | void
  webkitRequestFullscreen?: () => Promise<void> | void
}
const pagina = () => document as Document & ComPrefixo
const raiz = () => document.documentElement as HTMLElement & ComPrefixo

const MUDANCAS = ['fullscreenchange', 'webkitfullscreenchange']

function ouvir(aoMudar: () => void): () => void {
  for (const mudanca of MUDANCAS) document.addEventListener(mudanca, aoMudar)
  return () => {
    for (const mudanca of MUDANCAS) document.removeEventListener(mudanca, aoMudar)
  }
}

const estaAtiva = (): boolean => !!(pagina().fullscreenElement ?? pagina().webkitFullscreenElement)

async function entrar(): Promise<boolean> {
  const pedir = raiz().requestFullscreen ?? raiz().webkitRequestFullscreen
  try {
    // The method was taken off its element, so call gives it back its this, which the browser
    // requires.
    await pedir?.call(raiz())
    return !!pedir
  } catch {
    // O navegador recusou: a página fica como estava.
    return false
  }
}

async function sair(): Promise<void> {
  const largar = pagina().exitFullscreen ?? pagina().webkitExitFullscreen
  try {
    // Asking to leave when nothing is in full screen would be refused.
    if (estaAtiva()) await largar?.call(pagina())
  } catch {
    // Já tinha saído.
  }
}

const alternar = () => (estaAtiva() ? sair() : entrar())

/** A página inteira em tela cheia. */
export function useTelaCheia() {
  // Both functions live outside the hook, so their identity is stable and React does not subscribe
  // again on each render.
  const ativa = useSyncExternalStore(ouvir, estaAtiva)
  const disponivel = !!(raiz().requestFullscreen ?? raiz().webkitRequestFullscreen)
  return { ativa, disponivel, entrar, sair, alternar }
}
