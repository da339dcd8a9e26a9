import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { trabalhadorDaPagina } from './ferramentas/base/trabalhador.ts'

export default defineConfig({
  plugins: [react(), tailwind(), trabalhadorDaPagina()],
  build: { outDir: 'dist/pagina', target: 'es2022' },
})
