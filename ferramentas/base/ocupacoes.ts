import type { Plugin } from 'vite'

/** Põe a lista pronta no lugar do arquivo que a calcula. */
export const ocupacoesProntas = (): Plugin => ({
  name: 'ocupacoes-prontas',
  load: {
    filter: { id: /\/ocupacoesDoPacote\.ts$/ },
    async handler() {
      const { ocupacoes } = await import('../../src/cadastro/organizacao/ocupacoesDoPacote.ts')
      return `export const ocupacoes = ${JSON.stringify(ocupacoes)}`
    },
  },
})
