import type { Nuvem } from '@nuvem/cliente/nuvem'
import { type Browser, type BrowserContext, type BrowserContextOptions, type Page, test } from '@playwright/test'
import { CHAVE_DO_SINAL } from '@/shell/sessao/vigia'
import { guardadosDe, novoAparelho, type Quem } from '../base/entradas'
import { abrirLinhaFraca, type LinhaFraca } from '../base/linhaFraca'
import { abrirNavegador, opcoesDoNavegador } from '../base/navegador'
import { nuvemComo } from '../base/nuvemComo'
import { abrirServidorProprio, Programa, type ServidorProprio } from '../base/servidorProprio'
import { type LugarDaTraducao, ligarTradutor } from './tradutor'

/** Onde moram as coleções da empresa de demonstração. */
export const RAIZ = 'orgs/demonstracao'

export const CELULAR = {
  viewport: { width: 360, height: 740 },
  isMobile: true,
  hasTouch: true,
  // É por ele que o sistema sabe que está num celular.
  userAgent: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/140 Mobile',
}

/** Um aparelho que guarda o sistema para o abrir sem rede. Guardá-lo custa mais do que tudo o resto: só o pede quem a corta. */
export const ABRE_SEM_REDE = { serviceWorkers: 'allow' } as const

/**
 * Uma página dura segundos: deixar outro processo à espera da seguinte, e compilar a fundo o que corre pouco, custa mais do
 * que poupa. O que corre muito, como a conta da folha, continua a ser compilado.
 */
const PARA_PAGINAS_CURTAS = [
  '--disable-site-isolation-trials',
  '--js-flags=--no-maglev --invocation-count-for-turbofan=30000',
]

/** Todas as páginas de todos os percursos, traduzidas. */
const TRADUTOR = process.env.TRADUTOR as LugarDaTraducao | undefined

interface OpcoesDoAparelho extends BrowserContextOptions {
  /** Argumentos a mais para o Chromium, como o vídeo da câmera: o aparelho ganha um navegador só dele. */
  chromium?: readonly string[]
  /** A que já está escolhida no cabeçalho: mudá-la depois recarrega a página. */
  empresa?: string
  /** O navegador traduz tudo o que a página mostra. */
  tradutor?: LugarDaTraducao
}

interface Opcoes {
  /** "2026-11-30 18:00", no relógio do negócio: os relógios do servidor e das páginas partem daí. */
  agora: string | undefined
  /** Os ajustes do servidor, como `SMTP_URL`. */
  variaveis: Record<string, string>
}

interface Lugar {
  servidor: ServidorProprio
  /** Um aparelho novo, no endereço dado, em que a pessoa já entrou. Uma exceção na página reprova o percurso. */
  abrir: (quem: Quem, endereco: string, opcoes?: OpcoesDoAparelho) => Promise<Page>
  /** A plataforma sem tela nenhuma, com os direitos da pessoa: para `noServidor(nome, { nuvem })` e `nuvem.banco`. */
  nuvemDe: (quem: Quem) => Promise<Nuvem>
  /** Um telefone com pouco sinal abre-se com `baseURL: linha.endereco`; nela se conta o que ele traz, e se corta a meio. */
  porLinhaFraca: (opcoes?: Parameters<typeof abrirLinhaFraca>[1]) => Promise<LinhaFraca>
  /** Leva a este momento o relógio do servidor e o de todas as páginas. */
  irPara: (momento: string) => Promise<void>
}

export const escolherEmpresa = (pagina: Page, empresaId: string) =>
  pagina.evaluate(id => sessionStorage.setItem('tarvo.empresa', id), empresaId)

/** Pela própria aba, num arquivo qualquer do servidor: com `storageState` o navegador abriria outra só para isto. */
async function deixarASessao(pagina: Page, servidor: ServidorProprio, quem: Quem): Promise<void> {
  if (quem === 'ninguem') return
  const [guardados] = await Promise.all([guardadosDe(servidor, quem), pagina.goto('/manifest.webmanifest')])
  await pagina.evaluate(todos => {
    for (const { name, value } of todos) localStorage.setItem(name, value)
  }, guardados)
}

/** A página que ainda está a abrir tomaria um salto do relógio por um navegador que esteve fechado. */
const esquecerOSinal = (pagina: Page) => pagina.evaluate(chave => localStorage.removeItem(chave), CHAVE_DO_SINAL)

/** O navegador só corta a rede à página: recarregada, o trabalhador dela ainda acharia o servidor. */
function cortarTambem(contexto: BrowserContext, linha: LinhaFraca): void {
  const cortar = contexto.setOffline.bind(contexto)
  contexto.setOffline = sim => {
    linha.semSinal(sim)
    return cortar(sim)
  }
}

/** Cada percurso tem o seu servidor e a sua empresa de demonstração: nenhum vê o que outro fez. */
export const percurso = test.extend<Opcoes & Lugar & { aparelhos: BrowserContext[] }, { programa: Programa }>({
  agora: [process.env.AGORA || undefined, { option: true }],
  variaveis: [{}, { option: true }],

  launchOptions: [
    async ({ launchOptions }, usar) => usar({ ...launchOptions, ...(await opcoesDoNavegador(PARA_PAGINAS_CURTAS)) }),
    { scope: 'worker' },
  ],

  programa: [
    // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
    async ({}, usar) => {
      const programa = new Programa(process.env.CONSTRUCAO!)
      await usar(programa)
      await programa.encerrar()
    },
    { scope: 'worker' },
  ],

  servidor: [
    async ({ agora, variaveis, programa }, usar, teste) => {
      const servidor = await abrirServidorProprio({ agora, variaveis, programa })
      await usar(servidor)
      await servidor.fechar()
      for (const aviso of servidor.registro().match(/\[armazém\] falta um índice.*/g) ?? []) console.warn(aviso)
      if (teste.status !== teste.expectedStatus && servidor.registro())
        await teste.attach('servidor', { body: servidor.registro() })
    },
    // O primeiro de cada data ainda semeia a demonstração.
    { timeout: 600_000 },
  ],

  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  aparelhos: async ({}, usar) => usar([]),

  abrir: async ({ browser, servidor, aparelhos, porLinhaFraca }, usar) => {
    const navegadores: Browser[] = []
    const erros: string[] = []
    await usar(async (quem, endereco, { chromium, empresa, tradutor = TRADUTOR, ...opcoes } = {}) => {
      const proprio = chromium && (await abrirNavegador(chromium))
      if (proprio) navegadores.push(proprio)
      const linha = opcoes.serviceWorkers === 'allow' && !opcoes.baseURL ? await porLinhaFraca() : null
      const contexto = await novoAparelho(proprio ?? browser, servidor, {
        ...(linha && { baseURL: linha.endereco }),
        ...opcoes,
      })
      if (linha) cortarTambem(contexto, linha)
      aparelhos.push(contexto)
      contexto.on('weberror', erro => erros.push(erro.error().stack ?? erro.error().message))
      const pagina = await contexto.newPage()
      if (tradutor) await ligarTradutor(pagina, tradutor)
      await deixarASessao(pagina, servidor, quem)
      if (empresa) await escolherEmpresa(pagina, empresa)
      await pagina.goto(endereco)
      return pagina
    })
    await Promise.all(aparelhos.map(contexto => contexto.close()))
    await Promise.all(navegadores.map(navegador => navegador.close()))
    if (erros.length) throw new Error(`Exceção na página:\n${erros.join('\n')}`)
  },

  porLinhaFraca: async ({ servidor }, usar) => {
    const abertas: LinhaFraca[] = []
    await usar(async opcoes => {
      const linha = await abrirLinhaFraca(servidor.endereco, opcoes)
      abertas.push(linha)
      return linha
    })
    await Promise.all(abertas.map(linha => linha.fechar()))
  },

  nuvemDe: async ({ servidor }, usar) => {
    const abertas: Nuvem[] = []
    await usar(async quem => {
      const nuvem = await nuvemComo(servidor, quem)
      abertas.push(nuvem)
      return nuvem
    })
    await Promise.all(abertas.map(nuvem => nuvem.fechar()))
  },

  irPara: async ({ servidor, aparelhos }, usar) =>
    usar(async momento => {
      await servidor.acertarRelogio(momento)
      const abertos = aparelhos.filter(contexto => contexto.pages().length)
      await Promise.all(abertos.flatMap(contexto => contexto.pages().map(esquecerOSinal)))
      await Promise.all(abertos.map(contexto => contexto.clock.setSystemTime(servidor.agora())))
    }),
})
