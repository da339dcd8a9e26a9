const FOLGA_DO_ALTO = 8
const TEMPO_DA_ROLAGEM_MS = 320

/** Traz a seção da janela à vista e leva o foco ao campo, ou ao título dela. */
export function irParaSecao(secaoId: string, campoId?: string): void {
  const secao = document.querySelector<HTMLElement>(`[data-secao="${CSS.escape(secaoId)}"]`)
  const corpo = secao?.closest<HTMLElement>('[data-corpo-da-janela]')
  if (!secao || !corpo) return
  const semMovimento = window.matchMedia('(prefers-reduced-motion: reduce)').matches
  const distancia = secao.getBoundingClientRect().top - corpo.getBoundingClientRect().top
  corpo.scrollTo({
    top: corpo.scrollTop + distancia - FOLGA_DO_ALTO,
    behavior: semMovimento ? 'auto' : 'smooth',
  })
  const focar = () => {
    const campo = campoId ? document.getElementById(campoId) : null
    const alvo = campo ?? secao.querySelector<HTMLElement>('[data-titulo-da-secao]')
    alvo?.focus({ preventScroll: true })
    // Numa seção mais alta que a janela, o campo pode ter ficado de fora.
    if (alvo && alvo.getBoundingClientRect().bottom > corpo.getBoundingClientRect().bottom)
      alvo.scrollIntoView({ block: 'center' })
  }
  if (semMovimento) focar()
  else setTimeout(focar, TEMPO_DA_ROLAGEM_MS)
}
