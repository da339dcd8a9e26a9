import { defineConfig } from '@playwright/test'

// Uma pasta por execução: várias pessoas percorrem ao mesmo tempo, e uma não apaga os rastros da outra.
process.env.RASTROS ??= `.cache/percursos/${process.pid}`

const DEMORADOS = [
  'campo/visitar/*',
  'eventos/porta/*',
  'paineis/televisao/*',
  'plataforma/primeiroDia',
  'ponto/bater/*',
  'ponto/rosto/*',
  'rondas/guarnicao/*',
  'src/empresaVazia',
  'src/formularios',
  'src/telas',
].map(nome => `**/${nome}.percurso.ts`)

export default defineConfig({
  testDir: 'src',
  // Os demorados saem na frente: no fim, deixariam os outros processadores parados à espera deles.
  projects: [
    { name: 'demorados', testMatch: DEMORADOS },
    { name: 'outros', testMatch: '**/*.percurso.ts', testIgnore: DEMORADOS },
  ],
  tsconfig: 'tsconfig.json',
  globalSetup: './ferramentas/percursos/preparar.ts',
  outputDir: process.env.RASTROS,
  fullyParallel: true,
  workers: 2,
  reporter: 'list',
  // Só o que vai falhar espera tanto: numa máquina ocupada, prazos curtos reprovam o que está certo.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  use: {
    actionTimeout: 30_000,
    navigationTimeout: 60_000,
    viewport: { width: 1440, height: 900 },
    // Guardar o sistema inteiro em cada aparelho novo custa caro: só o pede o que fica sem rede (`ABRE_SEM_REDE`).
    serviceWorkers: 'block',
    // Cada quadro de uma animação se desenha sem placa de vídeo.
    contextOptions: { reducedMotion: 'reduce' },
    screenshot: 'only-on-failure',
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
})
