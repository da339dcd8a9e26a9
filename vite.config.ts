import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig, type Rolldown } from 'vite'
import { modelosDoRosto } from './ferramentas/base/modelos.ts'
import { ocupacoesProntas } from './ferramentas/base/ocupacoes.ts'
import { trabalhadorDaPagina } from './ferramentas/base/trabalhador.ts'

/** O que várias telas usam vem em poucos arquivos: dezenas deles, minúsculos, atrasam a primeira abertura. */
const pedacosDaPagina: Rolldown.OutputOptions['codeSplitting'] = {
  groups: [
    // Só a página: o trabalhador é um arquivo sozinho, e não pode depender dela.
    { name: 'inicio', tags: ['$initial'], test: /(?<!shell.trabalhador\.ts)$/, priority: 1 },
    { name: 'comum', minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 8_000 },
  ],
}

export default defineConfig(({ isSsrBuild }) => ({
  plugins: [react(), tailwind(), ocupacoesProntas(), modelosDoRosto(), trabalhadorDaPagina()],
  resolve: { tsconfigPaths: true },
  build: {
    outDir: 'dist/pagina',
    target: 'es2022',
    rolldownOptions: isSsrBuild ? {} : { output: { codeSplitting: pedacosDaPagina } },
  },
}))
