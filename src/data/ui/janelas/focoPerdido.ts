import { aoMudar, estaDesenhado, FOCAVEIS, focaveis } from './camadas'

const JANELA = '[aria-modal="true"]'

/** O último que teve o foco. */
let ultimo: HTMLElement | null = null
/** De onde ele estava, fora das janelas, até ao alto da página: a região que se procura é a mais próxima. */
let caminho: HTMLElement[] = []
/** Fica no mesmo ponto da página quando o que lá estava desaparece. */
let lugar: Range
/** A que tomou o foco de quem sumiu dentro dela. */
let regiao: HTMLElement | null = null

function anotar(evento: FocusEvent): void {
  const nos = evento.composedPath().filter(no => no instanceof HTMLElement)
  const [alvo] = nos
  if (!alvo || alvo === regiao) return
  regiao = null
  ultimo = alvo
  // A janela devolve o foco a quem a abriu; se ele se foi, é do lugar dele que se segue.
  if (nos.some(no => no.matches(JANELA))) return
  caminho = nos
  lugar.setStartBefore(alvo)
  lugar.collapse(true)
}

/** Quem clica onde nada há que apertar tira dali o foco de propósito, e é daquele lugar que segue. */
function largar({ target }: MouseEvent): void {
  if (document.activeElement === document.body && !(target as Element).closest(FOCAVEIS)) ultimo = null
}

/** No fim da região, fica-se pelo último. */
function seguirDoLugar(evento: KeyboardEvent): void {
  if (evento.key !== 'Tab' || !regiao || document.activeElement !== regiao) return
  const lista = focaveis(regiao)
  const depois = lista.findIndex(elemento => lugar.comparePoint(elemento, 0) > 0)
  const seguinte = evento.shiftKey ? lista[(depois < 0 ? lista.length : depois) - 1] : lista.at(depois)
  if (!seguinte) return
  evento.preventDefault()
  seguinte.focus()
}

/** Leva o foco à região mais próxima de onde ele se perdeu; onde nenhuma o aceite, deixa-o como está. */
export function acolherFocoPerdido(): void {
  const { activeElement } = document
  if (!ultimo || (ultimo.isConnected && estaDesenhado(ultimo))) return
  // O navegador só tira o foco a quem se escondeu quando volta a desenhar a página.
  if (activeElement !== document.body && activeElement !== ultimo) return
  // A que está aberta trata do seu foco.
  if (document.querySelector(JANELA)) return
  for (const perto of caminho) {
    if (!perto.isConnected) continue
    const aceitam = perto.matches('[tabindex="-1"]') ? [perto] : [...perto.querySelectorAll<HTMLElement>('main, h1')]
    const alvo = aceitam.findLast(estaDesenhado)
    if (!alvo) continue
    // De quem só se escondeu, com a sua parte da tela, não se segue: o Tab entra pelo princípio da que se abriu.
    regiao = !ultimo.isConnected && alvo.contains(lugar.startContainer) ? alvo : null
    if (!alvo.hasAttribute('tabindex')) {
      alvo.tabIndex = -1
      alvo.style.outline = 'none'
    }
    alvo.focus({ preventScroll: true })
    return
  }
}

/**
 * Quando some o botão que se apertou, e mais nada toma o foco, ele vai à região em volta que o aceite (`tabIndex={-1}`), como a
 * tela do escritório, ou ao `h1` do que veio; e o Tab segue do mesmo lugar. Sem foco, o leitor de tela cala-se, e depois de uma
 * janela o Tab volta ao alto da página.
 */
export function vigiarFocoPerdido(): void {
  lugar = document.createRange()
  document.addEventListener('focusin', anotar)
  document.addEventListener('keydown', seguirDoLugar)
  // Depois de um clique, o Tab parte dele.
  document.addEventListener('pointerdown', () => {
    regiao = null
  })
  // Antes de o clique mudar a página.
  document.addEventListener('click', largar, true)
  aoMudar(document.body, acolherFocoPerdido)
}
