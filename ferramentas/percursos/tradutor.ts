import type { Page } from '@playwright/test'

/** De que lado do texto, que tira, o tradutor põe a tradução. */
export type LugarDaTraducao = 'antes' | 'depois'

/** Num mundo à parte, como o do navegador, que não vê o que a página muda nas funções dele. */
function imitar(lugar: LugarDaTraducao): void {
  const DEMORA_MS = 100
  const traduzir = () => {
    const textos: Text[] = []
    const andar = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (andar.nextNode()) {
      const texto = andar.currentNode as Text
      const fora = texto.parentElement!.closest('font, script, style, textarea, [translate=no]')
      if (!fora && texto.data.trim()) textos.push(texto)
    }
    for (const texto of textos) {
      const traducao = document.createElement('font')
      traducao.append(document.createElement('font'))
      // Muda uma palavra só: o resto acha-se na página pelos nomes de sempre.
      traducao.firstElementChild!.append(texto.data.replace('declaração', 'declaración'))
      if (lugar === 'antes') texto.before(traducao)
      else texto.after(traducao)
      texto.remove()
    }
  }
  let marcado = false
  new MutationObserver(() => {
    if (marcado) return
    marcado = true
    setTimeout(() => {
      marcado = false
      traduzir()
    }, DEMORA_MS)
  }).observe(document, { childList: true, characterData: true, subtree: true })
}

/** O que se abrir daqui em diante nesta aba aparece traduzido. */
export async function ligarTradutor(pagina: Page, lugar: LugarDaTraducao): Promise<void> {
  const fio = await pagina.context().newCDPSession(pagina)
  await fio.send('Page.enable')
  const source = `(${imitar})(${JSON.stringify(lugar)})`
  await fio.send('Page.addScriptToEvaluateOnNewDocument', { source, worldName: 'tradutor' })
}
