/**
 * Decides how a balloon opens and closes, as pure steps from one state and event to the next.
 * Hovering opens it loosely, while a click or focus fixes it. Leaving with the pointer only sets
 * `fechando`; the caller runs the wait and then sends esperaAcabou.
 */
export interface EstadoDoBalao {
  aberto: boolean
  fixo: boolean
  fechando: boolean
}

export const BALAO_FECHADO: EstadoDoBalao = { aberto: false, fixo: false, fechando: false }

/**
 * Click and focus both fix rather than toggle: where a click also focuses the button, a toggle
 * would close what the focus had just opened.
 */
const fixar = () => ({ aberto: true, fixo: true, fechando: false })
const fechar = () => BALAO_FECHADO

const PASSOS = {
  mouseEntrou: ({ fixo }) => ({ aberto: true, fixo, fechando: false }),
  mouseSaiu: estado => ({ ...estado, fechando: estado.aberto && !estado.fixo }),
  // A wait that ends after the pointer has come back finds `fechando` false and changes nothing.
  esperaAcabou: estado => (estado.fechando ? BALAO_FECHADO : estado),
  clicou: fixar,
  focou: fixar,
  esc: fechar,
  tocouFora: fechar,
  focoSaiu: fechar,
} satisfies Record<string, (estado: EstadoDoBalao) => EstadoDoBalao>

export const passoDoBalao = (estado: EstadoDoBalao, evento: keyof typeof PASSOS): EstadoDoBalao =>
  PASSOS[evento](estado)
