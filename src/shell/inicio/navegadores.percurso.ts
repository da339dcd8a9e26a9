/*
 * Checks a finished build, found in the folder that CONSTRUCAO names, against the oldest browsers
 * promised. Several tests only scan the text of built scripts, styles and licences, which they get
 * through one shared reader. One goes further: it deletes functions from the test's own process,
 * imports the page's fill-ins and sees what is still absent. The two browser walks instead remove
 * a feature from a live page and look at what the person would see.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { NAVEGADORES } from '@ferramentas/base/navegadores'
import { CHAMADAS_QUE_FALTAM } from '@ferramentas/percursos/navegadorAntigo'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, test } from '@playwright/test'

/**
 * An entry such as `A.b` becomes `\b(?:A\.b)\b`: the dot is literal, and `A.bc` does not match.
 * With `g`, `match` returns every call found.
 */
const CHAMADAS = new RegExp(`\\b(?:${CHAMADAS_QUE_FALTAM.join('|').replaceAll('.', '\\.')})\\b`, 'g')

/** O leitor de PDF traz as suas. */
const DO_LEITOR = /^pdf\.worker/
/** Os que correm à parte da página não têm o que ela traz. */
const A_PARTE = /^trabalhador/
/**
 * These are called on a value, so there is no owner's name to look for: dot, name and opening
 * parenthesis must do.
 */
const DAS_LISTAS = /\.(?:toSorted|toReversed|toSpliced|with)\(/g

/**
 * Searches at any depth. The listing gives paths relative to `pagina`, so reading needs the joined
 * path, while `basename` lets patterns anchored with `^` test the file's own name.
 */
function lerDaPagina(final: string) {
  const pagina = join(process.env.CONSTRUCAO!, 'pagina')
  return readdirSync(pagina, { recursive: true, encoding: 'utf8' })
    .filter(nome => nome.endsWith(final))
    .map(nome => ({ nome: basename(nome), codigo: readFileSync(join(pagina, nome), 'utf8') }))
}

test('com a página vão os avisos que as licenças dos seus pacotes pedem', () => {
  expect(lerDaPagina('licencas.md')[0]?.codigo).toMatch(/^## react - .* \(MIT\)$/m)
})

test('o que se construiu abre-se nos navegadores mais antigos que se prometem', async () => {
  const programas = lerDaPagina('.js').filter(({ nome }) => !DO_LEITOR.test(nome))

  // Finds `(?<=` and `(?<!` but leaves named groups such as `(?<ano>` alone. The 40 characters on
  // each side help to find the place when it fails.
  const olhamParaTras = programas.flatMap(({ nome, codigo }) =>
    Array.from(codigo.matchAll(/.{0,40}\(\?<[!=].{0,40}/g), ([trecho]) => `${nome}: ${trecho}`),
  )
  // Soft, so that the checks below still run and one run tells everything.
  expect.soft(olhamParaTras, 'o Safari 15 não lê uma expressão que olha para trás').toEqual([])

  const chamadas = (codigo: string) => codigo.match(CHAMADAS) ?? []
  const aParte = programas.filter(({ nome }) => A_PARTE.test(nome))
  // If the build named these programs otherwise, the list would be empty and the next check would
  // pass without reading anything.
  expect(aParte.length).toBeGreaterThan(1)
  const semAPagina = aParte.flatMap(({ nome, codigo }) =>
    [...chamadas(codigo), ...(codigo.match(DAS_LISTAS) ?? [])].map(chamada => `${nome}: ${chamada}`),
  )
  expect.soft(semAPagina, 'fora da página, ninguém as traz').toEqual([])

  const daPagina = new Set(programas.flatMap(({ codigo }) => chamadas(codigo)))
  // An owner that this process lacks becomes an empty object, so its call ends up listed as
  // missing instead of breaking the test.
  const lugares = [...daPagina].map(chamada => {
    const [dono, nome] = chamada.split('.') as [keyof typeof globalThis, string]
    return { chamada, dono: globalThis[dono] ?? {}, nome }
  })
  // Must come before the import: the fill-ins are only put where the name is absent.
  for (const { dono, nome } of lugares) Reflect.deleteProperty(dono, nome)
  await import('./oQueFaltaAoNavegador')
  const semNada = lugares.filter(({ dono, nome }) => !(nome in dono)).map(({ chamada }) => chamada)
  expect(semNada, 'junte-as a src/shell/inicio/oQueFaltaAoNavegador.ts, ou chame outra').toEqual([])
})

test('onde não há dvh, cada altura continua a valer', () => {
  const regras = lerDaPagina('.css').flatMap(({ codigo }) => codigo.match(/\{[^{}]*\ddvh[^{}]*\}/g) ?? [])
  expect(regras.length).toBeGreaterThan(9)
  // Each measure needs its twin in the same block: `height:100dvh` passes only if `height:100vh`
  // is there too.
  const perdidas = regras.filter(regra =>
    regra.match(/[\w-]+:[^;{}]*dvh[^;{}]*/g)!.some(medida => !regra.includes(medida.replaceAll('dvh', 'vh'))),
  )
  expect(perdidas).toEqual([])
})

test('onde não se misturam cores, o que mal se devia notar não tapa o que tem por trás', () => {
  const folha = lerDaPagina('.css').reduce((todas, { codigo }) => todas + codigo, '')
  // Everything from this block to the end counts as the fallback. If the block is gone, `search`
  // gives -1, a single character is left and the test fails.
  const semMistura = folha.slice(folha.search(/@supports not \(color: ?color-mix/))
  // Takes selectors ending in an escaped slash and a number from 0 to 29: `.x\/15:hover` enters,
  // `.x\/50` does not.
  const quaseNada = [...folha.matchAll(/([^{},]*\\\/[12]?\d(?::\w+)?)\{(?:background-color|fill):var\(/g)].map(
    ([, nome]) => nome!,
  )
  expect(quaseNada.length).toBeGreaterThan(1)
  const tapam = quaseNada.filter(nome => !semMistura.includes(nome))
  expect(tapam, 'dê-lhes outra cor no fim de src/estilo.css').toEqual([])
})

test('onde um programa à parte não arranca, o leitor de PDF importa o seu', async () => {
  const pasta = join(process.env.CONSTRUCAO!, 'pagina/assets')
  const daPagina = readdirSync(pasta).filter(nome => DO_LEITOR.test(nome) && nome.endsWith('.js'))
  // Really imports the built files, because only running them shows whether one exports
  // `WorkerMessageHandler`.
  const programas = await Promise.all(daPagina.map(nome => import(join(pasta, nome))))
  expect(programas.some(({ WorkerMessageHandler }) => WorkerMessageHandler)).toBe(true)
})

percurso('onde nada fica por cima de tudo, o menu de uma linha sai da tabela', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/despesas')
  const menus = pagina.getByRole('cell').getByRole('button', { name: /^Mais ações de/ })
  await menus.last().waitFor()
  await pagina.evaluate(() => {
    Reflect.deleteProperty(HTMLElement.prototype, 'showPopover')
    // Como numa tabela que não cabe: cada célula presa à margem tapa o que sai da de cima.
    document.querySelector('table')!.dataset.ultimaPresa = ''
  })
  for (const menu of [menus.nth(1), menus.last()]) {
    await menu.click()
    // A trial click does all the checks of a click, including that nothing covers the item, but
    // does not press it.
    for (const item of await pagina.getByRole('menuitem').all()) await item.click({ trial: true })
    await pagina.keyboard.press('Escape')
  }
})

percurso(
  'um navegador ainda mais antigo diz que o é, em vez de uma página em branco',
  async ({ browser, servidor }) => {
    const pagina = await browser.newPage({ baseURL: servidor.endereco })
    // Runs before the page's own scripts, so it has to be registered before `goto`.
    await pagina.addInitScript(() => Reflect.deleteProperty(window, 'CSSLayerBlockRule'))
    await pagina.goto('/login')
    await expect(
      pagina.getByText('Este navegador é antigo demais para abrir o sistema. Atualize-o, ou use outro aparelho.'),
    ).toBeVisible()
    await expect(pagina.getByRole('button')).toHaveCount(0)
    await pagina.close()
  },
)

test('o README diz os mesmos navegadores', () => {
  // If the sentence is not found, both values are undefined and the comparison fails showing them.
  const [, chrome, safari] = /Chrome and Edge (\d+), Safari ([\d.]+)/.exec(readFileSync('README.md', 'utf8')) ?? []
  expect({ chrome, safari }).toEqual(NAVEGADORES)
})
