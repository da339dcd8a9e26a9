import type { DoCliente, DoServidor } from '@nuvem/comum/protocolo'
import type { Page } from '@playwright/test'

/** Anota os erros do console e as leituras que o servidor recusou, a partir da próxima vez que a página abrir. */
export function vigiar(pagina: Page, anotar: (defeito: string) => void): void {
  pagina.on('console', mensagem => {
    // Mapas e consultas de CEP são de outros servidores, que um teste pode não alcançar.
    const deFora = /^https:/.test(mensagem.location().url)
    if (mensagem.type() === 'error' && !deFora) anotar(`erro no console: ${mensagem.text()} ${mensagem.location().url}`)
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

/** Até onde a primeira linha de uma lista pode começar, para se ver de quem ela é sem rolar. */
const SOBRA_PARA_A_LINHA = 80

/** No celular a lista vem primeiro: filtros, números e avisos não a empurram para fora da primeira tela. */
export const listaForaDaPrimeiraTela = (pagina: Page): Promise<boolean> =>
  pagina.evaluate(sobra => {
    const lista = [...document.querySelectorAll('main [data-lista]')].find(uma => uma.checkVisibility())
    const linha = lista?.querySelector('tbody tr, li')
    const rolado = lista?.closest('main')?.scrollTop ?? 0
    return !!linha && linha.getBoundingClientRect().top + rolado > innerHeight - sobra
  }, SOBRA_PARA_A_LINHA)
