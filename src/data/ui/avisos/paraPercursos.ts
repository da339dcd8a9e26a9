import type { Page } from '@playwright/test'

/** Anota o que um leitor de tela diz sem que se vá até lá: o texto que entra numa região que já estava na página. */
export async function escutar(pagina: Page): Promise<() => Promise<string[]>> {
  const ditas = await pagina.evaluateHandle(() => {
    const frases: string[] = []
    const ouvir = (no: Node) => {
      const lugar = no instanceof Element ? no : no.parentElement
      const regiao = lugar?.closest('[role=status], [role=log], [aria-live]')
      if (regiao && !lugar!.closest('[aria-hidden=true]')) frases.push(regiao.textContent)
    }
    const observador = new MutationObserver(mudancas => {
      for (const { target } of mudancas) ouvir(target)
    })
    observador.observe(document.body, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ['aria-hidden'],
    })
    return frases
  })
  return () => ditas.jsonValue()
}

/** O nome e a descrição que o próprio navegador dá a um leitor de tela, de tudo o que tem este papel: o Playwright calcula outros. */
export async function nomesOuvidos(pagina: Page, role: string): Promise<{ nome: string; descricao: string }[]> {
  const navegador = await pagina.context().newCDPSession(pagina)
  const { result } = await navegador.send('Runtime.evaluate', { expression: 'document' })
  const { nodes } = await navegador.send('Accessibility.queryAXTree', { objectId: result.objectId, role })
  await navegador.detach()
  return nodes.map(({ name, description }) => ({ nome: name?.value ?? '', descricao: description?.value ?? '' }))
}
