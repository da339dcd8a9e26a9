import type { DoCliente, DoServidor } from '@nuvem/comum/protocolo'
import type { Page } from '@playwright/test'
import axe from 'axe-core'

/** Anota os erros do console e as leituras que o servidor recusou, a partir da próxima vez que a página abrir. */
export function vigiar(pagina: Page, anotar: (defeito: string) => void): void {
  pagina.on('console', mensagem => {
    // Mapas e consultas de CEP são de outros servidores, que um teste pode não alcançar.
    const deFora = /^https:/.test(mensagem.location().url)
    // Noutro dia, o relógio do percurso também quer entrar nas molduras dos papéis, onde nada se executa.
    const doRelogio = /^Blocked script execution in 'about:srcdoc'/.test(mensagem.text())
    if (mensagem.type() === 'error' && !deFora && !doRelogio)
      anotar(`erro no console: ${mensagem.text()} ${mensagem.location().url}`)
  })
  pagina.on('websocket', canal => {
    const colecoes = new Map<number, string>()
    canal.on('framesent', ({ payload }) => {
      const pedido: DoCliente = JSON.parse(String(payload))
      if ('consulta' in pedido) colecoes.set(pedido.n, pedido.consulta.colecao)
    })
    canal.on('framereceived', ({ payload }) => {
      if (!payload.includes('"t":"erro"')) return
      const resposta: DoServidor = JSON.parse(String(payload))
      if (resposta.t === 'erro')
        anotar(`recusado (${colecoes.get(resposta.n) ?? 'gravação'}): ${JSON.stringify(resposta.erro)}`)
    })
  })
}

/** Quantos pontos a página rola para o lado. Uma tabela larga pode rolar, dentro da caixa dela. */
export const sobraParaOLado = (pagina: Page): Promise<number> =>
  pagina.evaluate(() =>
    Math.max(...[...document.querySelectorAll('html, main')].map(area => area.scrollWidth - area.clientWidth)),
  )

const MEDIDAS = {
  /** Até onde a primeira linha de uma lista pode começar, para se ver de quem ela é sem rolar. */
  sobra: 80,
  /** Mais alto, no computador, é um cartão com mapa, e não uma linha. */
  linhaMaisAlta: 200,
}

/**
 * Quantas linhas da lista de uma tela se veem sem rolar, e quantas ela tem. No celular basta que a linha comece na
 * primeira tela; no computador ela tem de se ver inteira.
 */
export const linhasAVista = (pagina: Page): Promise<{ vistas: number; todas: number }> =>
  pagina.evaluate(({ sobra, linhaMaisAlta }) => {
    const lista = [...document.querySelectorAll('main [data-lista]')].find(uma => uma.checkVisibility())
    const rolado = lista?.closest('main')?.scrollTop ?? 0
    const noCelular = innerWidth < 640
    const linhas = [...(lista?.querySelectorAll('tbody tr, li:not(li li)') ?? [])]
      .filter(linha => linha.checkVisibility())
      .map(linha => linha.getBoundingClientRect())
      .filter(({ height }) => noCelular || height <= linhaMaisAlta)
    const vistas = linhas.filter(({ top, bottom }) => (noCelular ? top + sobra : bottom) + rolado <= innerHeight)
    return { vistas: vistas.length, todas: linhas.length }
  }, MEDIDAS)

/**
 * Os valores e estados de que uma lista só mostra uma parte: por baixo da coluna presa, fora da caixa ou em reticências. No
 * celular uma tabela pode rolar para o lado, e só contam as reticências.
 */
export const valoresCortados = (pagina: Page): Promise<string[]> =>
  pagina.evaluate(() => {
    const ehValor = (celula: Element) =>
      /R\$|\d,\d\d(?!\d)/.test(celula.textContent) || !!celula.querySelector('[data-selo]')
    const comReticencias = (celula: Element) =>
      [celula, ...celula.querySelectorAll('*')].find(
        parte =>
          parte.scrollWidth > parte.clientWidth + 1 &&
          getComputedStyle(parte).overflowX === 'hidden' &&
          (ehValor(parte) || !!parte.closest('[data-selo]')),
      )
    const noCelular = innerWidth < 640
    const emCartoes = [...document.querySelectorAll('main :is([data-lista] li, [data-indicador])')]
      .filter(cartao => cartao.checkVisibility())
      .flatMap(cartao => comReticencias(cartao)?.textContent ?? [])
    const cortados = [...document.querySelectorAll('main table')].flatMap(tabela => {
      const celulas = [...(tabela.querySelector('tbody')?.querySelectorAll('td') ?? [])].filter(c =>
        c.checkVisibility(),
      )
      const titulos = [...tabela.querySelectorAll('thead th')].map(titulo => titulo.textContent)
      const borda = tabela.parentElement!.getBoundingClientRect().right
      return celulas.filter(ehValor).flatMap(celula => {
        const ultima = celula.parentElement!.lastElementChild!
        const presa = ultima !== celula && getComputedStyle(ultima).position === 'sticky'
        const limite = presa ? Math.min(borda, ultima.getBoundingClientRect().left) : borda
        const texto = document.createRange()
        texto.selectNodeContents(celula)
        const { left, right } = texto.getBoundingClientRect()
        const cortado = (!noCelular && left < limite && right > limite + 1) || comReticencias(celula)
        return cortado ? [`${titulos[celula.cellIndex]}: ${celula.textContent}`] : []
      })
    })
    return [...emCartoes, ...cortados].slice(0, 3)
  })

/** O Safari não desenha letra menor do que esta, se foi `zoom` que a encolheu. */
const MENOR_LETRA_COM_ZOOM = 9

/** Os textos que no Safari não encolhem com a caixa deles, e passam uns por cima dos outros. Também os dos papéis à vista. */
export const letrasQueNaoEncolhem = (pagina: Page): Promise<string[]> =>
  pagina.evaluate(menor => {
    const molduras = [...document.querySelectorAll('iframe')].flatMap(({ contentDocument }) => contentDocument ?? [])
    const temTexto = ({ childNodes }: Element) =>
      [...childNodes].some(no => no.nodeType === Node.TEXT_NODE && no.textContent?.trim())
    return [document, ...molduras]
      .flatMap(documento => [...documento.querySelectorAll('body *')])
      .filter(({ currentCSSZoom: zoom }) => zoom < 1)
      .filter(elemento => temTexto(elemento) && elemento.checkVisibility())
      .filter(elemento => Number.parseFloat(getComputedStyle(elemento).fontSize) * elemento.currentCSSZoom < menor)
      .map(({ textContent }) => textContent.trim())
      .slice(0, 3)
  }, MENOR_LETRA_COM_ZOOM)

const NORMAS = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa']
/** Um marcador fica onde está o que ele marca, ainda que outro lhe toque. */
const MARCADORES_DO_MAPA = '.leaflet-marker-pane'

/** O que, na tela, quem não vê não ouve, quem não usa o mouse não alcança, ou mal se lê. */
export async function barreiras(pagina: Page): Promise<string[]> {
  if (!(await pagina.evaluate(() => 'axe' in globalThis))) await pagina.evaluate(axe.source)
  return pagina.evaluate(
    async ({ normas, foraDisto }) => {
      const { axe: juiz } = globalThis as unknown as { axe: typeof axe }
      const { violations } = await juiz.run(
        { exclude: [foraDisto] },
        { runOnly: normas, resultTypes: ['violations'], elementRef: false },
      )
      return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
    },
    { normas: NORMAS, foraDisto: MARCADORES_DO_MAPA },
  )
}

/**
 * Onde o Tab para sem que se ouça nada. Só o navegador sabe o nome de cada coisa: o axe-core dá a uma linha o do que ela tem
 * dentro, e os navegadores não.
 */
export async function paradasMudas(pagina: Page): Promise<string[]> {
  const navegador = await pagina.context().newCDPSession(pagina)
  const { nodes } = await navegador.send('Accessibility.getFullAXTree')
  const mudas = nodes.filter(
    ({ ignored, name, properties }) =>
      !ignored && !name?.value?.trim() && properties?.some(({ name, value }) => name === 'focusable' && value.value),
  )
  const paradas = await Promise.all(
    mudas.map(async ({ backendDOMNodeId }) => {
      const { object } = await navegador.send('DOM.resolveNode', { backendNodeId: backendDOMNodeId })
      const { result } = await navegador.send('Runtime.callFunctionOn', {
        objectId: object.objectId,
        functionDeclaration: 'function () { return this.tabIndex >= 0 ? this.cloneNode().outerHTML : "" }',
        returnByValue: true,
      })
      return result.value as string
    }),
  )
  await navegador.detach()
  return paradas.filter(Boolean)
}
