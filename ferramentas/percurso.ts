import type { Browser } from 'playwright-core'
import { abrirServidorProprio, entrarComo, type ServidorAberto } from './base/demonstracao'
import { abrirNavegador } from './base/navegador'

type Passo = (navegador: Browser, servidor: ServidorAberto) => Promise<void>

/** O que alguém faz todo dia, num navegador de verdade, contra o servidor construído. */
const PASSOS: Record<string, Passo> = {
  'a página de entrada abre': async (navegador, { endereco }) => {
    const pagina = await navegador.newPage({ baseURL: endereco })
    await pagina.goto('/app/dashboard')
    await pagina.waitForURL('**/login*')
    await pagina.getByLabel('Senha', { exact: true }).waitFor()
  },
  'o administrador vê o menu': async (navegador, servidor) => {
    const contexto = await entrarComo(navegador, servidor, 'admin')
    const pagina = await contexto.newPage()
    await pagina.goto('/app/dashboard')
    await pagina.getByRole('navigation').first().waitFor()
  },
}

const PRAZO_DO_PASSO_MS = 30_000

export async function percorrer(): Promise<{ passaram: number; falharam: number }> {
  const contagem = { passaram: 0, falharam: 0 }
  const servidor = await abrirServidorProprio().catch((erro: Error) => {
    console.log(`✗ navegador: ${erro.message}`)
    return null
  })
  if (!servidor) return { passaram: 0, falharam: 1 }
  const navegador = await abrirNavegador()
  try {
    for (const [nome, passo] of Object.entries(PASSOS)) {
      const demorou = new Promise<never>((_, falhar) =>
        setTimeout(() => falhar(new Error('demorou demais')), PRAZO_DO_PASSO_MS).unref(),
      )
      try {
        await Promise.race([passo(navegador, servidor), demorou])
        contagem.passaram++
        console.log(`✓ navegador: ${nome}`)
      } catch (erro) {
        contagem.falharam++
        console.log(`✗ navegador: ${nome}\n${erro instanceof Error ? erro.message : erro}`)
      }
    }
  } finally {
    await navegador.close()
    await servidor.fechar()
  }
  return contagem
}
