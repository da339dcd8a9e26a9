/*
 * Browser journeys that break the delivery of scripts and stylesheets in different ways and check
 * what the person ends up seeing. Faults come from two places: `porLinhaFraca` gives an address
 * whose traffic can be cut or silenced, while `route` and `noPrimeiroPedido` change answers inside
 * the browser. The fault is set up before the navigation that needs the file. Several journeys
 * open the manifest first, which gives a page on the right origin without starting the
 * application.
 */
import { navegar, noPrimeiroPedido } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

/**
 * Looks only inside `main` and for the exact text, so the same words in a menu outside it do not
 * count as an open screen.
 */
const naTela = (pagina: Page, texto: string) => pagina.getByRole('main').getByText(texto, { exact: true }).first()
/**
 * Returns cache names only; a changed entry inside a cache would not show in a comparison.
 */
const copias = (pagina: Page) => pagina.evaluate(() => caches.keys())

percurso('na primeira visita, a conexão cai a meio de um arquivo', async ({ abrir, porLinhaFraca }) => {
  // The flag tells whether the screen recovers without help. The two `inicio` files must; the
  // page's own script must raise the alert and open after one click.
  for (const [arquivo, abreSozinha] of [
    [/inicio-.*\.css/, true],
    [/inicio-.*\.js/, true],
    [/PontoCelularPage-.*\.js/, false],
  ] as const) {
    // A new line for each case keeps a cut from leaking into the next one.
    const linha = await porLinhaFraca()
    linha.cortar(arquivo)
    const pagina = await abrir('colaborador', '/app/ponto-celular', { ...CELULAR, baseURL: linha.endereco })
    if (!abreSozinha) {
      await expect(pagina.getByRole('alert')).toContainText('A conexão caiu')
      await pagina.getByRole('button', { name: 'Tentar novamente' }).click()
    }
    await expect(naTela(pagina, 'Bater ponto')).toBeVisible()
    // Sem a folha de estilo, a tela também se abre.
    await expect(pagina.locator('body')).toHaveCSS('font-family', /Inter/)
  }
})

percurso('o programa que chegou cortado, e passou por inteiro, pede-se outra vez', async ({ browser, servidor }) => {
  const pagina = await browser.newPage({ baseURL: servidor.endereco })
  // The brace never closes, so the answer arrives complete and fails only when the browser parses
  // it.
  const cortado = { contentType: 'text/javascript', body: 'const cortado = {' }
  await noPrimeiroPedido(pagina, /inicio-.*\.js/, rota => rota.fulfill(cortado))
  await pagina.goto('/login')
  await expect(pagina.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
  await pagina.close()
})

percurso('a folha de estilo que um proxy trocou por uma página dele pede-se de novo', async ({ abrir }) => {
  const pagina = await abrir('ninguem', '/manifest.webmanifest', CELULAR)
  // `fulfill` answers 200 by default, so only the content type and body give the swap away.
  const doProxy = { contentType: 'text/html', body: '<p>Entre na rede</p>' }
  await noPrimeiroPedido(pagina, /inicio-.*\.css/, rota => rota.fulfill(doProxy))
  await pagina.goto('/login')
  await expect(pagina.locator('body')).toHaveCSS('font-family', /Inter/)
})

percurso(
  'a tela espera pela folha de estilo dela, também quando o vigia da abertura chega a meio',
  async ({ abrir }) => {
    const pagina = await abrir('colaborador', '/manifest.webmanifest', CELULAR)
    // Both waits are created before `goto`, because their events happen during it. The watcher
    // script is released once the stylesheet has been requested, and the stylesheet once
    // DOMContentLoaded has fired, which fixes the order under test.
    const vigiaCorreu = pagina.waitForEvent('domcontentloaded')
    const folhaDaTela = pagina.waitForRequest(/useMapa-.*\.css/)
    await pagina.route(/useMapa-.*\.css/, rota => vigiaCorreu.then(() => rota.continue()))
    await pagina.route('**/seNaoAbrir.js', rota => folhaDaTela.then(() => rota.continue()))
    await pagina.goto('/app/vistoria-frota')
    await expect(naTela(pagina, 'Nova vistoria')).toBeVisible()
  },
)

percurso('o programa que chegou e não corre neste navegador não se reabre sem parar', async ({ browser, servidor }) => {
  const pagina = await browser.newPage({ baseURL: servidor.endereco })
  // A method call on a null `localStorage` throws, and the init script runs again on each
  // navigation, so reloading cannot cure it.
  await pagina.addInitScript(() => Object.defineProperty(window, 'localStorage', { value: null }))
  await pagina.goto('/login')
  // `goto` has already waited for the first load. Another within five seconds would mean a reload,
  // so here the timeout is the success.
  await expect(pagina.waitForEvent('load', { timeout: 5_000 })).rejects.toThrow()
  await pagina.close()
})

percurso(
  'o telefone que já tem o sistema não nota uma queda; uma longa não apaga nada',
  async ({ abrir, porLinhaFraca }) => {
    const linha = await porLinhaFraca()
    const opcoes = { ...CELULAR, ...ABRE_SEM_REDE, baseURL: linha.endereco }
    const celular = await abrir('colaborador', '/manifest.webmanifest', opcoes)
    // As telas que ele ainda não abriu, também ainda não as pediu para guardar.
    await celular.addInitScript(() => {
      // Patched on the prototype before the application runs, so its messages never reach the
      // worker.
      ServiceWorker.prototype.postMessage = () => {}
    })
    await celular.goto('/app/ponto-celular')
    // Until a worker controls the page, requests bypass it.
    await celular.waitForFunction(() => navigator.serviceWorker.controller)
    linha.cortar(/MinhaRondaPage-.*\.js/, { vezes: 3 })
    await navegar(celular, '/app/minha-ronda')
    await expect(naTela(celular, 'Minha Ronda')).toBeVisible()

    // The snapshot waits for this cache; if it appeared later, the final comparison would differ.
    await expect.poll(() => copias(celular)).toContain('modelos-do-rosto')
    const guardadas = await copias(celular)
    linha.semSinal(true)
    await navegar(celular, '/app/vistoria-frota')
    await expect(celular.getByRole('alert')).toContainText('A conexão caiu')
    linha.semSinal(false)
    await celular.getByRole('button', { name: 'Tentar novamente' }).click()
    await expect(naTela(celular, 'Nova vistoria')).toBeVisible()
    expect(await copias(celular)).toEqual(guardadas)
  },
)

percurso('o relógio e a televisão voltam sozinhos depois de uma queda', async ({ abrir, porLinhaFraca }) => {
  for (const [quem, endereco, arquivo, aberto] of [
    ['tablet', '/relogio', /KioskPage-.*\.js/, 'Relógio de ponto'],
    ['painel', '/tv', /PainelTvPage-.*\.js/, 'Presença agora'],
  ] as const) {
    const linha = await porLinhaFraca()
    const pagina = await abrir(quem, '/manifest.webmanifest', { baseURL: linha.endereco })
    // Installed before `goto`, so the timers the screen creates belong to the fake clock.
    await pagina.clock.install()
    linha.cortar(arquivo)
    await pagina.goto(endereco)
    await expect(pagina.getByRole('alert')).toContainText('A conexão caiu')
    // Nobody clicks: only a timer due within these 30 seconds can bring the screen back.
    await pagina.clock.runFor(30_000)
    await expect(pagina.getByText(aberto).first()).toBeVisible()
  }
})

percurso('quando saiu mesmo uma versão nova, a tela aberta diz isso, e carrega-a', async ({ abrir }) => {
  const pagina = await abrir('colaborador', '/app/ponto-celular', CELULAR)
  await expect(naTela(pagina, 'Bater ponto')).toBeVisible()
  await pagina.route(/MinhaRondaPage-.*\.js/, rota => rota.fulfill({ status: 404 }))
  // The missing script alone would be reported as an incomplete delivery. `ehVersaoAntiga` also
  // needs a published version different from the page's, which this answer supplies.
  await pagina.route(/index\.html\?v=/, rota => rota.fulfill({ body: '<script src="/assets/index-nova.js"></script>' }))
  await navegar(pagina, '/app/minha-ronda')
  await expect(pagina.getByRole('alert')).toContainText('Saiu uma versão nova do sistema')
  // The real files must be reachable again before the click, or the reopened screen would meet the
  // same 404.
  await pagina.unrouteAll()
  await pagina.getByRole('button', { name: 'Atualizar o sistema' }).click()
  await expect(naTela(pagina, 'Minha Ronda')).toBeVisible()
})
