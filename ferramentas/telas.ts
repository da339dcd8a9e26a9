/*
 * Photographs the addresses given on the command line, at each width, in a browser where the
 * chosen person has entered, and prints beside each picture what went wrong on the page. The
 * server is either one opened for this run or one already running, and both go through the same
 * path. With `--ajuda` the work goes to another module, and with no address only the usage text
 * comes out.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import type { Page } from '@playwright/test'
import { entrarComo, type ServidorAberto } from './base/entradas'
import { abrirNavegador } from './base/navegador'
import { abrirServidorProprio } from './base/servidorProprio'
import { assentar } from './percursos/assentar'
import { linhasAVista, valoresCortados } from './percursos/defeitos'
import { CELULAR } from './percursos/percurso'

const USO = `npm run telas -- /app/funcionarios /app/clientes [opções]
  --como rh            quem entra: admin (padrão), rh, financeiro, operacoes, supervisor, cliente, colaborador, posto,
                       portal, tablet, painel, contador, equipe; "ninguem" fotografa sem entrar
  --largura 390        só esta largura (padrão: 1280 e 390)
  --inteira            a página até o fim, por mais comprida que seja
  --agora "2027-01-04 07:00"
                       o dia e a hora da página e do servidor
  --pasta telas        onde ficam as imagens
  --em http://localhost:3000 --dados dados
                       usa um servidor já aberto e a pasta de dados dele
  --ajuda              em vez disso, tira de novo as fotos dos passos da ajuda; com ids de artigos, só as deles
  --ficar              deixa o servidor aberto e diz como usá-lo de novo`

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    como: { type: 'string', default: 'admin' },
    largura: { type: 'string', multiple: true, default: ['1280', '390'] },
    inteira: { type: 'boolean', default: false },
    pasta: { type: 'string', default: 'telas' },
    agora: { type: 'string' },
    em: { type: 'string' },
    dados: { type: 'string', default: 'dados' },
    ajuda: { type: 'boolean', default: false },
    ficar: { type: 'boolean', default: false },
  },
})

/**
 * Widths outside this table get a height of 900, set where the screen is put together.
 */
const ALTURAS: Record<string, number> = { 1280: 800, 1440: 900, 390: 844 }
/** De uma lista sem fim basta o começo: uma tira de centenas de linhas não se lê. */
const ALTURA_MAXIMA = values.inteira ? 16_000 : 2_200

/** O conteúdo pode rolar dentro da moldura: para caber na foto, a janela cresce até a altura dele. */
async function caberInteira(pagina: Page): Promise<void> {
  // Takes the larger overflow of the document and of `main`, since either may be the one that
  // scrolls; a page without `main` counts 0 for it.
  const sobra = await pagina.evaluate(() =>
    Math.max(
      ...[document.documentElement, document.querySelector('main')].map(area =>
        area ? area.scrollHeight - area.clientHeight : 0,
      ),
    ),
  )
  const tela = pagina.viewportSize()
  if (sobra <= 0 || !tela) return
  // A window of 800 with 600 left over grows to 1400; with 3000 left over it stops at 2200, unless
  // `--inteira` raises the limit to 16000. A new size lays the page out again, hence another wait.
  await pagina.setViewportSize({ ...tela, height: Math.min(tela.height + sobra, ALTURA_MAXIMA) })
  await assentar(pagina)
}

/**
 * The list goes back empty and fills up as the page runs, so it must be asked for before `goto`
 * and read only at the end.
 */
function anotarErros(pagina: Page): string[] {
  const erros: string[] = []
  pagina.on('pageerror', erro => erros.push(erro.stack ?? erro.message))
  pagina.on('console', mensagem => {
    if (mensagem.type() === 'error') erros.push(mensagem.text())
  })
  return erros
}

async function fotografar(servidor: ServidorAberto): Promise<void> {
  const navegador = await abrirNavegador()
  mkdirSync(values.pasta, { recursive: true })
  try {
    for (const largura of values.largura) {
      // The viewport comes after the phone's settings because it must replace theirs: 390 gives a
      // phone of 390 by 844, not 360 by 740. From 600 up, nothing of the phone is spread in.
      const tela = {
        ...(Number(largura) < 600 && CELULAR),
        viewport: { width: Number(largura), height: ALTURAS[largura] ?? 900 },
        reducedMotion: 'reduce' as const,
      }
      const contexto = await entrarComo(navegador, servidor, values.como, tela)
      for (const endereco of positionals) {
        const pagina = await contexto.newPage()
        const erros = anotarErros(pagina)
        // O tsx marca o nome de cada função com esta ajudante, que não existe dentro da página.
        await pagina.addInitScript('globalThis.__name ??= funcao => funcao')
        await pagina.goto(endereco)
        await assentar(pagina)
        // Contam-se antes de a janela crescer: é o que vê quem acaba de abrir a tela.
        const [{ vistas, todas }, cortados] = [await linhasAVista(pagina), await valoresCortados(pagina)]
        await caberInteira(pagina)
        // "/app/clientes?aba=2" becomes "app-clientes-aba-2"; "/" leaves nothing and takes the
        // name "inicio".
        const nome = endereco.replace(/[^\w-]+/g, '-').replace(/^-|-$/g, '') || 'inicio'
        const arquivo = join(values.pasta, `${nome}.${values.como}.${largura}.png`)
        await pagina.screenshot({ path: arquivo })
        // Compared without the query: only a change of path, such as a redirect, is reported.
        const parou = new URL(pagina.url()).pathname
        console.log(`${arquivo}${endereco.split('?')[0] === parou ? '' : `  (foi parar em ${parou})`}`)
        if (todas) console.log(`  ${vistas} de ${todas} linhas da lista à vista`)
        for (const valor of cortados) console.log(`  ✗ cortado: ${valor}`)
        for (const erro of erros) console.log(`  ✗ ${erro.replaceAll('\n', '\n    ')}`)
        await pagina.close()
      }
      await contexto.close()
    }
  } finally {
    await navegador.close()
  }
}

// Sair pelo caminho de sempre fecha o navegador e apaga os dados do servidor.
for (const sinal of ['SIGINT', 'SIGTERM'] as const) process.once(sinal, () => process.exit(1))

// Loaded only when asked for; here the loose arguments are article ids instead of addresses.
if (values.ajuda) await (await import('./fotosDaAjuda')).fotografarAAjuda(positionals)
else if (positionals.length) {
  // A server that was already open gets a `fechar` that does nothing, so the `finally` below ends
  // only what this run opened.
  const servidor = values.em
    ? { endereco: values.em, dados: values.dados, fechar: async () => {} }
    : await abrirServidorProprio({ agora: values.agora })
  try {
    await fotografar(servidor)
    if (values.ficar && !values.em) {
      console.log(`\nServidor aberto: --em ${servidor.endereco} --dados ${servidor.dados}   (Ctrl+C fecha)`)
      // A promise that never settles holds the run here, before the `finally`; Ctrl+C leaves
      // through the signal handler above.
      await new Promise(() => {})
    }
  } finally {
    await servidor.fechar()
  }
} else console.log(USO)
