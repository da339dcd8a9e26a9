import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { type Browser, chromium, type LaunchOptions } from '@playwright/test'

const PACOTE = 'node_modules/@sparticuz/chromium/package.json'

const FONTES = `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
  <dir prefix="relative">fonts/fonts</dir>
  <dir>/usr/share/fonts</dir>
  <cachedir prefix="xdg">fontconfig</cachedir>
</fontconfig>
`

/** O navegador vem comprimido no pacote; fica aberto numa pasta do projeto, que serve a qualquer usuário da máquina. */
async function pastaDoNavegador(): Promise<string> {
  const { version } = JSON.parse(readFileSync(PACOTE, 'utf8')) as { version: string }
  const pasta = resolve('.cache', 'navegador', version)
  if (existsSync(pasta)) return pasta
  const nova = `${pasta}.${process.pid}`
  mkdirSync(nova, { recursive: true })
  const temporaria = process.env.TMPDIR
  // O pacote só sabe abrir o navegador na pasta temporária.
  process.env.TMPDIR = nova
  try {
    const { default: embutido } = await import('@sparticuz/chromium')
    await embutido.executablePath()
    writeFileSync(join(nova, 'fontes.conf'), FONTES)
  } finally {
    if (temporaria === undefined) delete process.env.TMPDIR
    else process.env.TMPDIR = temporaria
  }
  try {
    renameSync(nova, pasta)
  } catch (erro) {
    // Outro processo chegou antes.
    rmSync(nova, { recursive: true, force: true })
    if (!existsSync(pasta)) throw erro
  }
  return pasta
}

// Sem placa de vídeo, o WebGL por programa leva dezenas de segundos para aquecer o reconhecimento; fica o wasm.
const SEM_WEBGL = ['--disable-gpu', '--disable-software-rasterizer', '--disable-3d-apis']
/** Para quem tem de ver uma cena em três dimensões: a primeira imagem leva uns segundos. */
export const COM_WEBGL: readonly string[] = ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader']

const ARGUMENTOS = [
  '--no-sandbox',
  // A página que ainda rola faz o clique cair ao lado.
  '--disable-smooth-scrolling',
  '--font-render-hinting=none',
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
]

export async function opcoesDoNavegador(argumentos: readonly string[] = []): Promise<LaunchOptions> {
  const pasta = await pastaDoNavegador()
  return {
    executablePath: join(pasta, 'chromium'),
    args: [...ARGUMENTOS, ...(argumentos.includes(COM_WEBGL[0]!) ? [] : SEM_WEBGL), ...argumentos],
    // O navegador se fecha quando a ferramenta acaba; encerrá-la é assunto dela.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    env: { ...process.env, FONTCONFIG_FILE: join(pasta, 'fontes.conf') },
  }
}

export async function abrirNavegador(argumentos?: readonly string[]): Promise<Browser> {
  const opcoes = await opcoesDoNavegador(argumentos)
  // Numa máquina cheia, o navegador às vezes cai ao nascer, antes de abrir qualquer página.
  return chromium.launch(opcoes).catch(() => chromium.launch(opcoes))
}
