const DESTAQUE = ['ring-2', 'ring-marca-500', 'ring-offset-4', 'rounded-lg']
const DESTAQUE_MS = 2_500
const ATE_CHEGAR_MS = 350
/** O que se acaba de abrir precisa de um instante para estar na tela. */
const ATE_ABRIR_MS = 60

/** Leva a tela ao elemento, mostra qual é e põe o foco no que se vai usar nele. */
export function destacarElemento(id: string, noFoco = 'button, a, input'): void {
  setTimeout(() => {
    const elemento = document.getElementById(id)
    if (!elemento) return
    const semMovimento = matchMedia('(prefers-reduced-motion: reduce)').matches
    elemento.scrollIntoView({ block: 'center', behavior: semMovimento ? 'auto' : 'smooth' })
    elemento.classList.add(...DESTAQUE)
    setTimeout(() => elemento.classList.remove(...DESTAQUE), DESTAQUE_MS)
    const focar = () => elemento.querySelector<HTMLElement>(noFoco)?.focus({ preventScroll: true })
    if (semMovimento) focar()
    else setTimeout(focar, ATE_CHEGAR_MS)
  }, ATE_ABRIR_MS)
}
