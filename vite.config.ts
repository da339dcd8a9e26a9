import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig, type Rolldown } from 'vite'
import { alturaDaTela } from './ferramentas/base/alturaDaTela.ts'
import { arquivosDosPacotes } from './ferramentas/base/arquivosDosPacotes.ts'
import { listaDasColecoesInteiras } from './ferramentas/base/colecoesInteiras.ts'
import { arquivosComprimidos } from './ferramentas/base/comprimidos.ts'
import { ALVO_DA_PAGINA } from './ferramentas/base/navegadores.ts'
import { ocupacoesProntas } from './ferramentas/base/ocupacoes.ts'
import { pecasLeves } from './ferramentas/base/pecasLeves.ts'
import { trabalhadorDaPagina } from './ferramentas/base/trabalhador.ts'

/** O que toda tela do escritório traz de outras salas, depois de aparecer. */
const NOMES_DA_CASCA = [
  'BotaoDeAjuda',
  'CaixaDeBuscaDoSistema',
  'ChamadosDaCentral',
  'ContadorDaConciliacao',
  'ContadorDasMensagens',
  'EnvioDeDocumentos',
  'EnvioDeFotos',
  'FaixaDeExtratoAtrasado',
  'SeloDoAmbienteDeCliente',
  'SincronizadorDosPapeis',
  'TravaDoContador',
]
const DA_CASCA = new RegExp(`[\\\\/](?:${NOMES_DA_CASCA.join('|')})\\.tsx$`)

/** O que tantos pedaços usam vai num arquivo de todos. */
const PEDACOS_DO_COMUM = 30

const { doPortal, dosLinks } = pecasLeves({ daCasca: DA_CASCA, minimoDePedacos: PEDACOS_DO_COMUM })

/** Poucos arquivos grandes: pedir centenas de pequenos custa mais do que baixá-los. */
const pedacosDaPagina: Rolldown.OutputOptions['codeSplitting'] = {
  groups: [
    // Cada um leva tudo o que importa: o que toda página usa, e o que toda tela do escritório usa.
    { name: 'inicio', test: /[\\/]src[\\/]principal\.tsx$/, priority: 4 },
    { name: doPortal, debugName: 'doPortal', priority: 3 },
    { name: dosLinks, debugName: 'dosLinks', priority: 2 },
    {
      name: 'moldura',
      test: /[\\/]shell[\\/](?:casca[\\/]EntradaDoApp|identidade[\\/]CorDoSistema)\.tsx$/,
      priority: 1,
    },
    { name: 'daCasca', test: DA_CASCA },
    { name: 'comum', minShareCount: PEDACOS_DO_COMUM },
  ],
  // O que poucas telas dividem vai no arquivo de cada uma; na página aberta, vale o primeiro que chegar.
  inlineChunks: { maxSize: 15_000 },
}

/** Onde um programa à parte não arranca, o leitor de PDF importa o seu na página; construído, ele não exportaria nada. */
const saidaDoLeitorDePdf = ({ name }: Rolldown.RenderedChunk) =>
  name.startsWith('pdf.worker') ? 'export const { WorkerMessageHandler } = globalThis.pdfjsWorker' : ''

/** O servidor, o que abre cada linha de trabalho dele, e o que as ferramentas chamam para o abrir. */
const programasDoServidor = ['principal', 'linhaDeTrabalho', 'abrir'].map(nome => `src/plataforma/servidor/${nome}.ts`)

export default defineConfig(({ isSsrBuild }) => ({
  plugins: [
    react(),
    tailwind(),
    alturaDaTela(),
    ocupacoesProntas(),
    listaDasColecoesInteiras(),
    arquivosDosPacotes(),
    trabalhadorDaPagina(),
    arquivosComprimidos(),
  ],
  resolve: { tsconfigPaths: true },
  worker: { rolldownOptions: { output: { postFooter: saidaDoLeitorDePdf } } },
  build: {
    outDir: 'dist/pagina',
    target: isSsrBuild ? 'es2022' : ALVO_DA_PAGINA,
    // A página leva cópias de pacotes cuja licença pede que o aviso dela vá junto.
    license: !isSsrBuild && { fileName: 'licencas.md' },
    rolldownOptions: isSsrBuild
      ? { input: programasDoServidor }
      : { preserveEntrySignatures: 'exports-only', output: { codeSplitting: pedacosDaPagina } },
  },
}))
