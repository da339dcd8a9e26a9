type Aparelho = Navigator & { deviceMemory?: number }

/** Se este aparelho desenha o carro em três dimensões, e se o faz sem engasgar. */
export function capacidadeDo3D(): 'sem' | 'fraco' | 'ok' {
  if (typeof document === 'undefined') return 'sem'
  try {
    const tela = document.createElement('canvas')
    const contexto = tela.getContext('webgl2') ?? tela.getContext('webgl')
    if (!contexto) return 'sem'
    // O navegador só dá alguns contextos: este não pode ficar com o lugar do carro.
    contexto.getExtension('WEBGL_lose_context')?.loseContext()
  } catch {
    return 'sem'
  }
  const { hardwareConcurrency = 4, deviceMemory = 4 } = navigator as Aparelho
  return hardwareConcurrency <= 2 || deviceMemory <= 2 ? 'fraco' : 'ok'
}
