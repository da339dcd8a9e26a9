// @vitest-environment happy-dom

import { render } from '@testing-library/react'
import { beforeAll, expect, test } from 'vitest'
import { conviverComOTradutor } from './tradutor'

interface Batidas {
  feitas: number
  de?: number
  atraso?: string
  nomes?: readonly string[]
}

/**
 * Puts several text nodes side by side in one element and makes some come and go: atraso enters
 * ahead of the first text, "de 3" disappears, and "Ninguém" gives way to names. These are the
 * updates for which React needs its own text nodes still in place.
 */
const Quadro = ({ feitas, de, atraso, nomes = [] }: Batidas) => (
  <section>
    {atraso && <b>{atraso}</b>}
    {feitas} {de !== undefined && <>de {de} </>}pontos
    <p>{atraso ? `Atraso: ${atraso}` : 'Em dia'}</p>
    {nomes.map(nome => (
      <i key={nome}>{nome}</i>
    ))}
    {nomes.length ? '' : 'Ninguém'}
  </section>
)

/**
 * Each step changes the tree from the one before: names arrive, swap order by key, then leave. The
 * last repeats the first, so the same content is also reached after all the others.
 */
const MOMENTOS: readonly Batidas[] = [
  { feitas: 1, de: 3 },
  { feitas: 2, de: 3 },
  { feitas: 2, de: 3, atraso: '5 min', nomes: ['Ana', 'Bia'] },
  { feitas: 2, nomes: ['Bia', 'Ana'] },
  { feitas: 0, atraso: '9 min' },
  { feitas: 1, de: 3 },
]

type Pousar = (traducao: HTMLElement, texto: Text) => void

/** Cada tradução pousa junto do texto, e ele sai. */
function traduzir(raiz: Element, pousar: Pousar): void {
  // The texts are gathered before any is touched, because removing the walker's current node would
  // cut the walk short.
  const textos: Text[] = []
  const andar = document.createTreeWalker(raiz, NodeFilter.SHOW_TEXT)
  while (andar.nextNode()) textos.push(andar.currentNode as Text)
  for (const texto of textos) {
    // Empty texts are the ones the watcher put back in place, and a text inside a font is already
    // a translation.
    if (!texto.data || texto.parentElement!.closest('font')) continue
    const traducao = document.createElement('font')
    traducao.textContent = texto.data.toUpperCase()
    pousar(traducao, texto)
    texto.remove()
  }
}

/** Nos testes, a página só dá pelas mudanças na vez seguinte. */
const aPaginaVer = () => new Promise(pronto => setTimeout(() => setImmediate(pronto)))

// Once for all the tests: the observer sits on document.body and is never disconnected, so a
// second call would add another one.
beforeAll(conviverComOTradutor)

test.each<[string, Pousar]>([
  ['antes do texto', (traducao, texto) => texto.before(traducao)],
  ['atrás do texto', (traducao, texto) => texto.after(traducao)],
  [
    'no lugar de vários textos seguidos',
    (traducao, texto) => {
      // Since each text is removed after its translation lands, the next one finds the font right
      // before it. "1", " " and "de " thus end up in a single font.
      const { previousSibling: antes } = texto
      if (antes?.nodeName === 'FONT') antes.textContent += traducao.textContent
      else texto.before(traducao)
    },
  ],
])('com a tradução %s, a tela continua a mudar, e a dizer o que diria em português', async (_, pousar) => {
  // The reference comes from a fresh render that no translation touches. For { feitas: 2, de: 3 }
  // it reads "2 de 3 pontosEm diaNinguém", later compared in upper case.
  const emPortugues = MOMENTOS.map(momento => {
    const { container, unmount } = render(<Quadro {...momento} />)
    const { textContent } = container
    unmount()
    return textContent
  })
  // One tree lives through all the moments, so React updates nodes the translation has already
  // disturbed. The wait before each rerender lets the watcher put the emptied texts back where
  // React expects them; the wait after it lets the old translations leave before the new ones are
  // made.
  const { container, rerender } = render(<Quadro feitas={0} />)
  for (const [lugar, momento] of MOMENTOS.entries()) {
    traduzir(container, pousar)
    await aPaginaVer()
    rerender(<Quadro {...momento} />)
    await aPaginaVer()
    traduzir(container, pousar)
    await aPaginaVer()
    expect(container.textContent).toBe(emPortugues[lugar]!.toUpperCase())
  }
})

test('mostrado o original, lê-se outra vez o português', async () => {
  const { container } = render(<Quadro feitas={1} de={3} />)
  const original = container.textContent
  // Remembers which text each font replaced, so the test can undo the translation the way a
  // browser would.
  const tirados = new Map<HTMLElement, Text>()
  traduzir(container, (traducao, texto) => {
    tirados.set(traducao, texto)
    texto.before(traducao)
  })
  await aPaginaVer()
  // By now the watcher has emptied these texts. Swapping them in adds no font, so the watcher
  // takes the change for one of the page's own and gives them back their words.
  for (const [traducao, texto] of tirados) traducao.replaceWith(texto)
  await aPaginaVer()
  expect(container.innerHTML).not.toContain('<font')
  expect(container.textContent).toBe(original)
})

test('num campo editável, a cor que o navegador deu a um texto fica', async () => {
  const { container } = render(<div contentEditable suppressContentEditableWarning />)
  const campo = container.querySelector('div')!
  campo.innerHTML = 'Nome'
  await aPaginaVer()
  campo.innerHTML = '<font color="red">Nome</font>'
  await aPaginaVer()
  // A change that brings no font would make the watcher remove the translations of an ordinary
  // element. Only the exception for editable fields keeps the red one here.
  campo.append('!')
  await aPaginaVer()
  expect(campo.innerHTML).toBe('<font color="red">Nome</font>!')
})
