/*
 * Checks that module ids written with forward slashes still match when the working directory is a
 * Windows path.
 */
import type { Rolldown } from 'vite'
import { expect, test, vi } from 'vitest'

test('o portal também tem as suas peças quando se constrói no Windows', async () => {
  vi.spyOn(process, 'cwd').mockReturnValue('C:\\sistema')
  // Imported only after the mock, because the module builds its root paths from the working
  // directory while loading.
  const { pecasLeves } = await import('./pecasLeves')
  const importa: Record<string, string[]> = {
    'C:/sistema/src/portal/entrar/PortalPage.tsx': ['C:/sistema/src/data/datas.ts'],
  }
  const contexto = { getModuleInfo: (id: string) => ({ importedIds: importa[id] }) as Rolldown.ModuleInfo }
  const { doPortal } = pecasLeves({ daCasca: /Busca/, minimoDePedacos: 30 })
  expect(doPortal('C:/sistema/src/data/datas.ts', contexto)).toBe('pecas')
})
