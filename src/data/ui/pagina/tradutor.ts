import { agruparPor } from '@/data/empresa/agruparPor'

const ehTraducao = ({ nodeName }: Node): boolean => nodeName === 'FONT'

/** O que a página escreveu em cada texto que o tradutor tirou, e que está vazio no seu lugar. */
const escritos = new WeakMap<Node, string>()

/** De trás para a frente, cada texto encontra ao lado quem lá estava quando saiu. */
function devolverTextos(mudancas: readonly MutationRecord[], vigia: MutationObserver): void {
  for (const { target, removedNodes, nextSibling } of mudancas.toReversed())
    for (const texto of removedNodes) {
      if (!(texto instanceof Text) || texto.parentNode) continue
      if (!escritos.has(texto)) escritos.set(texto, texto.data)
      texto.data = ''
      target.insertBefore(texto, nextSibling?.parentNode === target ? nextSibling : null)
      vigia.observe(texto, { characterData: true })
    }
}

/** As frases do elemento voltam ao português, e o tradutor traduz as de agora. */
function destraduzir(elemento: Element): void {
  for (const filho of [...elemento.childNodes]) {
    const escrito = escritos.get(filho)
    if (ehTraducao(filho)) filho.remove()
    else if (escrito !== undefined) filho.nodeValue = escrito
    escritos.delete(filho)
  }
}

/**
 * O tradutor do navegador põe um `<font>` ao lado de cada texto, e tira o texto. A página continuaria a escrever no que já não se
 * vê, e fecharia a tela ao procurá-lo no seu lugar. Por isso cada um volta, vazio, ao lugar que tinha; e quando a página muda
 * alguma coisa no elemento, saem as traduções dele.
 */
export function conviverComOTradutor(): void {
  let traduzida = false
  const vigia = new MutationObserver(mudancas => {
    traduzida ||= mudancas.some(({ addedNodes }) => [...addedNodes].some(ehTraducao))
    if (!traduzida) return
    // O texto em que a página acaba de escrever fica como ela o deixou.
    const queContam = mudancas.filter(({ type, target }) => type === 'childList' || escritos.delete(target))
    const porElemento = agruparPor(queContam, ({ target }) => (target instanceof Text ? target.parentElement : target))
    for (const [elemento, doElemento] of porElemento) {
      // Dentro de um `<font>` escreve o tradutor; e num campo editável, o próprio navegador põe alguns.
      if (!(elemento instanceof Element) || elemento.closest('font')) continue
      if (elemento instanceof HTMLElement && elemento.isContentEditable) continue
      if (doElemento.some(({ addedNodes }) => [...addedNodes].some(ehTraducao))) devolverTextos(doElemento, vigia)
      else destraduzir(elemento)
    }
    vigia.takeRecords()
  })
  vigia.observe(document.body, { childList: true, subtree: true })
}
