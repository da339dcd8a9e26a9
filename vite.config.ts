import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig, type Rolldown } from 'vite'
import { arquivosDosPacotes } from './ferramentas/base/arquivosDosPacotes.ts'
import { ocupacoesProntas } from './ferramentas/base/ocupacoes.ts'
import { trabalhadorDaPagina } from './ferramentas/base/trabalhador.ts'

/** O que várias telas usam vem num arquivo para cada grupo delas; o da entrada, num só. */
const pedacosDaPagina: Rolldown.OutputOptions['codeSplitting'] = {
  groups: [
    // Só a página: o trabalhador é um arquivo sozinho, e não pode depender dela.
    { name: 'inicio', tags: ['$initial'], test: /(?<!shell.trabalhador\.ts)$/, priority: 1 },
    // Sem `entriesAwareMergeThreshold`: juntos, os pedaços se importam em círculo, e uma constante chega indefinida.
    { name: 'comum', minShareCount: 2, entriesAware: true },
  ],
}

/** O servidor, e o que abre cada linha de trabalho dele. */
const programasDoServidor = ['src/plataforma/servidor/principal.ts', 'src/plataforma/servidor/linhaDeTrabalho.ts']

export default defineConfig(({ isSsrBuild }) => ({
  plugins: [react(), tailwind(), ocupacoesProntas(), arquivosDosPacotes(), trabalhadorDaPagina()],
  resolve: { tsconfigPaths: true },
  build: {
    outDir: 'dist/pagina',
    target: 'es2022',
    rolldownOptions: isSsrBuild ? { input: programasDoServidor } : { output: { codeSplitting: pedacosDaPagina } },
  },
}))
