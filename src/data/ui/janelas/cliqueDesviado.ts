/** O dedo parado treme um pouco; quem arrasta ou desiste vai mais longe. */
const TREMOR_PX = 10

interface Aperto {
  alvo: Element
  lugar: DOMRect
  x: number
  y: number
}

let aperto: Aperto | null = null

function anotar({ target, isPrimary, clientX: x, clientY: y }: PointerEvent): void {
  if (isPrimary)
    aperto = target instanceof Element ? { alvo: target, lugar: target.getBoundingClientRect(), x, y } : null
}

function fugiu({ alvo, lugar, x, y }: Aperto, clique: MouseEvent): boolean {
  if (!alvo.isConnected || alvo.contains(clique.target as Node)) return false
  const agora = alvo.getBoundingClientRect()
  return Math.hypot(clique.clientX - x, clique.clientY - y) <= TREMOR_PX && (agora.x !== lugar.x || agora.y !== lugar.y)
}

function devolver(clique: MouseEvent): void {
  const deAntes = aperto
  aperto = null
  if (!deAntes || !clique.detail || !fugiu(deAntes, clique)) return
  clique.preventDefault()
  clique.stopImmediatePropagation()
  // O dedo já tinha posto o foco, e o teclado, no campo errado.
  if (deAntes.alvo.matches('input, textarea')) (deAntes.alvo as HTMLElement).focus()
  deAntes.alvo.dispatchEvent(new PointerEvent('click', clique))
}

/**
 * Os dados que chegam entre apertar e soltar empurram a tela: o navegador perderia o clique do mouse, e daria o do dedo
 * ao botão que parou debaixo dele. O clique é sempre do que se apertou.
 */
export function vigiarCliquesDesviados(): void {
  document.addEventListener('pointerdown', anotar, true)
  document.addEventListener('click', devolver, true)
}
