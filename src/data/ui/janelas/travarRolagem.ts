let donos = 0
let destravar = () => {}

/** Prende a rolagem da página e devolve quem solta. Com várias janelas abertas, só a última a sair solta. */
export function travarRolagem(): () => void {
  if (donos++ === 0) destravar = prender()
  let solta = false
  return () => {
    if (solta) return
    solta = true
    if (--donos === 0) destravar()
  }
}

function prender(): () => void {
  const raiz = document.documentElement.style
  const corpo = document.body.style
  const antes = [raiz.overflow, corpo.overflow, corpo.overscrollBehaviorY] as const
  const lugar = [window.scrollX, window.scrollY] as const
  const voltarAoAlto = () => {
    if (window.scrollX || window.scrollY) window.scrollTo(0, 0)
  }

  raiz.overflow = 'hidden'
  corpo.overflow = 'hidden'
  corpo.overscrollBehaviorY = 'none'
  voltarAoAlto()
  window.addEventListener('scroll', voltarAoAlto, { passive: true })

  return () => {
    window.removeEventListener('scroll', voltarAoAlto)
    ;[raiz.overflow, corpo.overflow, corpo.overscrollBehaviorY] = antes
    // Numa página comprida, quem fechou a janela volta a ler de onde parou.
    if (lugar[0] || lugar[1]) window.scrollTo(...lugar)
  }
}
