import { afterAll, vi } from 'vitest'

// A cada arquivo de testes o código da casa nasce de novo, sem os espiões nem o relógio do anterior; só as bibliotecas ficam
// carregadas.
vi.resetModules()
vi.restoreAllMocks()

afterAll(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  if (typeof document === 'undefined') return
  // Uma tela que ficasse aberta apareceria no arquivo seguinte.
  const { cleanup } = await import('@testing-library/react')
  cleanup()
  document.body.replaceChildren()
  localStorage.clear()
  sessionStorage.clear()
})
