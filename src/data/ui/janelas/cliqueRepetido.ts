const LUGARES = '[role=dialog], [role=menu], [role=listbox]'

const lugarDe = ({ target }: Event) => (target instanceof Element ? target.closest(LUGARES) : null)

let primeiro: Element | null = null

function conferir(clique: MouseEvent): void {
  const lugar = lugarDe(clique)
  if (clique.detail < 2) primeiro = lugar
  else if (lugar !== primeiro) {
    clique.preventDefault()
    clique.stopPropagation()
  }
}

/**
 * Quem clica duas vezes em "Salvar" não abre, sem ver, o que estava por baixo da janela que se fechou; e quem clica duas
 * vezes em "Excluir" não responde à pergunta que acabou de se abrir sob o ponteiro.
 */
export const vigiarCliquesRepetidos = (): void => document.addEventListener('click', conferir, true)
