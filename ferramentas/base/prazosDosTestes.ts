import { vi } from 'vitest'

/** Só um teste que vai falhar espera tanto: numa máquina ocupada, o segundo de costume reprova o que está certo. */
const PRAZO_MS = 30_000

const esperarPor = vi.waitFor
vi.waitFor = (condicao, opcoes) =>
  esperarPor(condicao, { timeout: PRAZO_MS, ...(typeof opcoes === 'number' ? { timeout: opcoes } : opcoes) })

if (typeof document !== 'undefined') {
  const { configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: PRAZO_MS })
}
