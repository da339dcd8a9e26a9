/*
 * Drives real browser pages to check when a session carries on without the password. What the
 * pages share is a timestamp in localStorage under `CHAVE_DO_SINAL`: the helpers age it by nine
 * minutes, then a page is opened, used or woken, and the test looks at whether it stays in the
 * system or goes to the login. Tabs of one context share that storage, so a live tab can answer
 * for a new one.
 */
import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { CHAVE_DO_SINAL } from './vigia'

/** O que fica num navegador em que há nove minutos nenhuma página do sistema dá sinal. */
const semSinalHaMinutos = (pagina: Page) =>
  pagina.evaluate(chave => localStorage.setItem(chave, `${Date.now() - 9 * 60_000}`), CHAVE_DO_SINAL)

const sinal = (pagina: Page) => pagina.evaluate(chave => localStorage.getItem(chave), CHAVE_DO_SINAL)

/** Uma aba nova no navegador de outra, que já não dá sinal. */
async function abrirAoLado(outra: Page, endereco: string): Promise<Page> {
  // Same context, so the new tab shares storage and session with `outra`.
  const nova = await outra.context().newPage()
  // localStorage belongs to an origin, so a page of the site must be loaded before it can be
  // written. The manifest serves because it is plain data and runs none of the application's code.
  await nova.goto('/manifest.webmanifest')
  await semSinalHaMinutos(nova)
  await nova.goto(endereco)
  return nova
}

const dentro = (pagina: Page) => expect(pagina.getByRole('navigation', { name: 'Telas' })).toBeAttached()

/** O que outra página gravasse agora no aparelho entrava já, sem esperar por ninguém. */
const ninguemUsaOAparelho = (pagina: Page) =>
  pagina.evaluate(async () => {
    const gravar = async ({ name }: IDBDatabaseInfo) => {
      const pedido = indexedDB.open(name!)
      await new Promise(pronto => pedido.addEventListener('success', pronto))
      const banco = pedido.result
      // A readwrite transaction over all the stores has to wait for any other that overlaps it.
      // This one makes no requests, so it completes as soon as its turn comes.
      const gravacao = banco.transaction(banco.objectStoreNames, 'readwrite')
      await new Promise(pronto => gravacao.addEventListener('complete', pronto))
      banco.close()
    }
    const gravacoes = Promise.all((await indexedDB.databases()).map(gravar))
    // Whichever settles first wins: true when every database let the write through, false after
    // one second of waiting.
    return Promise.race([gravacoes.then(() => true), new Promise(pronto => setTimeout(pronto, 1_000, false))])
  })

/** Como os navegadores fazem: a que ainda lê ou grava no aparelho, e prenderia as outras, não adormece. */
async function adormecer(pagina: Page): Promise<() => Promise<unknown>> {
  const vizinha = await pagina.context().newPage()
  await vizinha.goto('/manifest.webmanifest')
  const sono = await pagina.context().newCDPSession(pagina)
  await sono.send('Debugger.enable')
  // Pausing at a bad moment would leave a database locked for the other tabs. When the neighbour
  // finds one busy, the page is resumed and the failed expectation makes `toPass` try again.
  await expect(async () => {
    // Listens before the pause is asked for, or the event could be missed.
    const parou = new Promise(pronto => sono.once('Debugger.paused', pronto))
    // Not awaited, because the evaluation gives no answer while the page is stopped at `debugger`.
    void sono.send('Runtime.evaluate', { expression: 'debugger' })
    await parou
    const livre = await ninguemUsaOAparelho(vizinha)
    if (!livre) await sono.send('Debugger.resume')
    expect(livre).toBe(true)
  }).toPass()
  await vizinha.close()
  // Turning the debugger off lets the paused page run again.
  return () => sono.send('Debugger.disable')
}

percurso('a televisão da parede responde pelo navegador, e quem a deixa não digita a senha', async ({ abrir }) => {
  const parede = await abrir('admin', '/tv')
  // Waits for the wall page's first signal; the new tab is opened only after that.
  await expect.poll(() => sinal(parede)).not.toBeNull()
  const nova = await abrirAoLado(parede, '/app/funcionarios')
  await dentro(nova)
  await nova.close()
  // The signal is aged again under the page in use, and going back to the panel must still not
  // lead to the login.
  await semSinalHaMinutos(parede)
  await parede.getByText('Voltar ao painel').click()
  await dentro(parede)
})

percurso('o que se escreveu numa aba que o navegador pôs a dormir continua lá', async ({ abrir }) => {
  const adormecida = await abrir('rh', '/app/funcionarios')
  await adormecida.getByRole('button', { name: 'Novo colaborador' }).click()
  const nome = adormecida.getByRole('textbox', { name: 'Nome completo' })
  await nome.fill('Noêmia Sales')
  const acordar = await adormecer(adormecida)
  const nova = await abrirAoLado(adormecida, '/app/funcionarios')
  await dentro(nova)
  await acordar()
  await expect(nome).toHaveValue('Noêmia Sales')
})

percurso('de tudo fechado, só a página da tela inicial de um celular volta sem a senha', async ({ abrir }) => {
  const reabrir = async (aparelho: object, daTelaInicial: boolean) => {
    const pagina = await abrir('supervisor', '/manifest.webmanifest', aparelho)
    await semSinalHaMinutos(pagina)
    if (daTelaInicial)
      await pagina.addInitScript(() => {
        // Replacing the standalone query with 'all', which always matches, makes the page believe
        // it was opened from the home screen. The `bind` is needed because `matchMedia` fails when
        // called without its window.
        const perguntar = window.matchMedia.bind(window)
        window.matchMedia = pergunta => perguntar(pergunta.replace('(display-mode: standalone)', 'all'))
      })
    await pagina.goto('/app/campo')
    return pagina
  }
  // Phone or not, home screen or not: of the four combinations only the phone opened from the home
  // screen keeps its session.
  const [celular, aba, computador, janelaPropria] = await Promise.all([
    reabrir(CELULAR, true),
    reabrir(CELULAR, false),
    reabrir({}, false),
    reabrir({}, true),
  ])
  for (const pagina of [aba, computador, janelaPropria]) await pagina.waitForURL('**/login')
  const ficaNoCampo = async (pagina: Page) => {
    await expect(pagina.getByRole('navigation').last()).toBeVisible()
    await expect(pagina).toHaveURL(/\/app\/campo$/)
  }
  await ficaNoCampo(celular)
  // A aba que se abre ao lado é do mesmo navegador: ao encerrar-se, levava a sessão das duas, e os avisos.
  await ficaNoCampo(await abrirAoLado(celular, '/app/campo'))
  await ficaNoCampo(celular)
})
