import type { DetachedWindowAPI } from 'happy-dom'
import { afterAll, vi } from 'vitest'

// A cada arquivo de testes o código da casa nasce de novo, sem os espiões nem o relógio do anterior; só as bibliotecas ficam
// carregadas.
vi.resetModules()
vi.restoreAllMocks()

const temPagina = typeof document !== 'undefined'
const enderecoDaPagina = temPagina ? location.href : ''

/** Só do próprio objeto: o que um teste põe por cima do que o navegador diz, como a aba escondida ou a posição. */
const ditos = (temPagina ? [document, navigator] : []).map(objeto => ({
  objeto,
  deAntes: new Set(Object.getOwnPropertyNames(objeto)),
}))

/** Os das telas saem com elas; os que o código da casa deixa na janela responderiam também ao arquivo seguinte. */
const ouvintes: Parameters<typeof removeEventListener>[] = []
const ouvir = globalThis.addEventListener
if (temPagina)
  globalThis.addEventListener = (...ouvinte: Parameters<typeof addEventListener>) => {
    ouvintes.push(ouvinte)
    ouvir(...ouvinte)
  }

async function fecharAsTelas(): Promise<void> {
  // Uma tela que ficasse aberta apareceria no arquivo seguinte.
  const { act, cleanup } = await import('@testing-library/react')
  cleanup()
  // As perguntas têm uma raiz só delas: a que ficasse por responder prenderia o Tab.
  const { recusarPerguntas } = await import('@/data/ui/janelas/perguntasAbertas')
  act(recusarPerguntas)
}

function limparAPagina(): void {
  document.body.replaceChildren()
  // Uma janela que fica aberta prende a rolagem da página, que é a mesma para todos os arquivos.
  for (const raiz of [document.documentElement, document.body])
    for (const atributo of raiz.getAttributeNames()) raiz.removeAttribute(atributo)
  localStorage.clear()
  sessionStorage.clear()
  for (const { objeto, deAntes } of ditos)
    for (const nome of Object.getOwnPropertyNames(objeto))
      if (!deAntes.has(nome) && nome in Object.getPrototypeOf(objeto)) Reflect.deleteProperty(objeto, nome)
  globalThis.addEventListener = ouvir
  for (const ouvinte of ouvintes) removeEventListener(...ouvinte)
  // Um arquivo baixado fica no endereço, e de um `blob:` não se volta por um caminho.
  const { happyDOM } = globalThis as unknown as { happyDOM: DetachedWindowAPI }
  happyDOM.setURL(enderecoDaPagina)
  history.replaceState(null, '')
}

afterAll(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  if (temPagina) await fecharAsTelas()
  // O que se acabasse de carregar no arquivo seguinte ficaria nele com os módulos de verdade que ele troca.
  await vi.dynamicImportSettled()
  if (temPagina) limparAPagina()
})
