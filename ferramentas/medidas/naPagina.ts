import type { Page } from '@playwright/test'
import { entrarComo, type Quem } from '../base/entradas'
import { abrirNavegador } from '../base/navegador'
import type { ServidorProprio } from '../base/servidorProprio'
import { assentar } from '../percursos/assentar'

/** Mede numa página em branco, em que a pessoa já entrou; no fim fecha o navegador e o servidor. */
export async function naPagina<R>(
  servidor: ServidorProprio,
  quem: Quem,
  medir: (pagina: Page) => Promise<R>,
): Promise<R> {
  const navegador = await abrirNavegador()
  try {
    const contexto = await entrarComo(navegador, servidor, quem, {
      viewport: { width: 1440, height: 900 },
      // Guarda o sistema inteiro no aparelho, e o que ele entrega já não vem comprimido.
      serviceWorkers: 'block',
    })
    return await medir(await contexto.newPage())
  } finally {
    await navegador.close()
    await servidor.fechar()
  }
}

/** Os milissegundos de script que custa a pior tecla do texto, no campo que tem o foco. */
export async function scriptPorTecla(pagina: Page, texto: string): Promise<number> {
  const cdp = await pagina.context().newCDPSession(pagina)
  // O tempo que o navegador trabalhou, e não o que esperou a vez numa máquina ocupada.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  const scriptAteAqui = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    return (metrics.find(m => m.name === 'ScriptDuration')?.value ?? 0) * 1000
  }
  const tempos: number[] = []
  for (const tecla of texto) {
    const antes = await scriptAteAqui()
    await pagina.keyboard.press(tecla === ' ' ? 'Space' : tecla)
    await pagina.waitForTimeout(300)
    tempos.push((await scriptAteAqui()) - antes)
  }
  return Math.max(...tempos)
}

/** O que o navegador pede para abrir o endereço pela primeira vez, e os kB de script comprimido que isso traz. */
export async function pesoDaAbertura(pagina: Page, endereco: string): Promise<{ pedidos: number; kB: number }> {
  // A tela pede mais arquivos depois de a rede parecer quieta.
  await pagina.goto(endereco)
  await assentar(pagina)
  return pagina.evaluate(() => {
    const pedidos = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const scripts = pedidos.filter(({ name }) => new URL(name).pathname.endsWith('.js'))
    return {
      pedidos: pedidos.length + 1,
      kB: scripts.reduce((soma, { encodedBodySize }) => soma + encodedBodySize, 0) / 1000,
    }
  })
}
