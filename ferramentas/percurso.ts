import type { Browser, Page } from 'playwright-core'
import { abrirServidorProprio, entradaDe, entrarComo, type ServidorAberto } from './base/demonstracao'
import { abrirNavegador } from './base/navegador'

interface Lugar {
  navegador: Browser
  servidor: ServidorAberto
  /** Uma página em que a pessoa já entrou; um erro nela reprova o passo. */
  pagina: (como: string, endereco: string) => Promise<Page>
}

const PROCURAR = 'Nome, CPF, matrícula, cargo ou posto'

/** O que as pessoas fazem todo dia, num navegador de verdade, contra o servidor construído. */
const PASSOS: Record<string, (lugar: Lugar) => Promise<void>> = {
  'quem entra volta à tela que tinha pedido': async ({ navegador, servidor }) => {
    const entrada = entradaDe(servidor, 'rh')
    if (!('senha' in entrada)) throw new Error('A entrada do RH não tem senha.')
    const pagina = await navegador.newPage({ baseURL: servidor.endereco })
    await pagina.goto('/app/funcionarios')
    await pagina.getByText('E-mail', { exact: true }).click()
    await pagina.locator('[name=email]').fill(entrada.email)
    await pagina.locator('[name=senha]').fill('errada')
    await pagina.getByRole('button', { name: 'Entrar' }).click()
    await pagina.getByRole('alert').filter({ hasText: /\S/ }).waitFor()
    await pagina.locator('[name=senha]').fill(entrada.senha)
    await pagina.getByRole('button', { name: 'Entrar' }).click()
    await pagina.waitForURL('**/app/funcionarios')
  },
  'o RH acha uma pessoa pela matrícula': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios')
    await rh.getByPlaceholder(PROCURAR).fill('1060')
    await rh.getByText(/^Mostrando 1 de/).waitFor()
  },
  'quem não pode abrir uma tela fica sabendo': async ({ pagina }) => {
    const financeiro = await pagina('financeiro', '/app/usuarios')
    await financeiro.getByText('O seu acesso não inclui').waitFor()
  },
  'o que um muda aparece na hora na tela do outro': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios')
    const admin = await pagina('admin', '/app/identidade')
    await admin.getByLabel('Nome de exibição').fill('Nome trocado agora')
    await admin.getByRole('button', { name: 'Salvar' }).click()
    await rh.getByText('Nome trocado agora').first().waitFor()
  },
  'sem rede, a lista já vista abre de novo': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios')
    await rh.getByText(/^Mostrando/).waitFor()
    await rh.evaluate(() => navigator.serviceWorker.ready)
    // A cópia do aparelho é guardada um instante depois de a tela ficar pronta.
    await rh.waitForTimeout(3_000)
    await rh.context().setOffline(true)
    await rh.reload()
    await rh.getByText(/^Mostrando [1-9]\d* de/).waitFor()
  },
}

const PRAZO_MS = 30_000

async function passar(passo: (lugar: Lugar) => Promise<void>, navegador: Browser, servidor: ServidorAberto) {
  const erros: string[] = []
  const pagina: Lugar['pagina'] = async (como, endereco) => {
    const contexto = await entrarComo(navegador, servidor, como)
    contexto.setDefaultTimeout(PRAZO_MS)
    const nova = await contexto.newPage()
    nova.on('pageerror', erro => erros.push(erro.stack ?? erro.message))
    await nova.goto(endereco)
    return nova
  }
  try {
    await passo({ navegador, servidor, pagina })
  } finally {
    await Promise.all(navegador.contexts().map(c => c.close()))
  }
  if (erros.length) throw new Error(erros.join('\n'))
}

export async function percorrer(): Promise<{ passaram: number; falharam: number }> {
  const contagem = { passaram: 0, falharam: 0 }
  const [servidor, navegador] = await Promise.all([abrirServidorProprio(), abrirNavegador()])
  try {
    for (const [nome, passo] of Object.entries(PASSOS))
      try {
        await passar(passo, navegador, servidor)
        contagem.passaram++
        console.log(`✓ navegador: ${nome}`)
      } catch (erro) {
        contagem.falharam++
        console.log(`✗ navegador: ${nome}\n${erro instanceof Error ? erro.message : erro}`)
      }
  } finally {
    await navegador.close()
    await servidor.fechar()
  }
  return contagem
}
