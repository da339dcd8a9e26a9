import { defineConfig } from 'vitest/config'

// Os testes de tela declaram "@vitest-environment happy-dom" no alto do arquivo.
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    include: ['nuvem/**/*.test.ts', 'src/**/*.test.{ts,tsx}', 'ferramentas/**/*.test.ts'],
    environment: 'node',
    pool: 'threads',
    setupFiles: [...(process.env.AGORA ? ['ferramentas/base/outroDia.ts'] : []), 'ferramentas/base/prazosDosTestes.ts'],
    testTimeout: 30_000,
  },
})
