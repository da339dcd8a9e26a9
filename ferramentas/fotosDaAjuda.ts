import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Locator, Page } from '@playwright/test'
import type { IndiceDeRetratos, MarcaNaFoto } from '@/comunicacao/ajuda/naTela/foto/retratoDaTela'
import type { Artigo } from '@/data/salas/artigo'
import { entrarComo } from './base/entradas'
import { abrirNavegador } from './base/navegador'
import { abrirServidorProprio } from './base/servidorProprio'
import { fotografarEmWebp } from './base/webp'
import { assentar } from './percursos/assentar'

// As fotos dos passos que os artigos da ajuda pedem (`fotos`), tiradas da demonstração, com o lugar do que o passo cita.

const NO_COMPUTADOR = {
  tela: { width: 1120, height: 700 },
  foto: { largura: 784, altura: 490 },
  retrato: { base: 1120, tamanho: 'desktop' },
} as const
const NO_CELULAR = {
  tela: { width: 390, height: 700 },
  foto: { largura: 390, altura: 700 },
  retrato: {},
} as const

interface JeitoDeFotografar {
  como?: string
  celular?: true
  endereco?: string
}

/** O que o passo cita nem sempre está na tela do artigo, aberta por um administrador no computador. */
const DE_OUTRO_JEITO: Readonly<Record<string, JeitoDeFotografar>> = {
  'geral:rescisao': { endereco: '/app/funcionarios?ficha=pessoa-060' },
  // Os pedidos do mês que vem já estão montados.
  'geral:beneficios-do-mes': { endereco: '/app/vt-vr?mes=2027-01' },
  'geral:chamados': { como: 'cliente' },
  'geral:fechamento-da-folha': { endereco: '/app/fechamento-folha?empresa=empresa-vigilancia' },
  'geral:minha-rota': { como: 'supervisor', celular: true },
}

const QUE_SE_APERTA = ['button', 'link', 'tab', 'radio', 'combobox', 'textbox', 'checkbox'] as const

async function artigosDasSalas(): Promise<Artigo[]> {
  const salas = await Promise.all(
    readdirSync('src')
      .map(sala => resolve('src', sala, 'ajuda.ts'))
      .filter(arquivo => existsSync(arquivo))
      .map(arquivo => import(pathToFileURL(arquivo).href) as Promise<{ artigos: readonly Artigo[] }>),
  )
  return salas.flatMap(({ artigos }) => artigos)
}

async function lugarDe(achados: Locator): Promise<MarcaNaFoto | null> {
  for (const achado of await achados.all()) {
    if (!(await achado.isVisible())) continue
    await achado.scrollIntoViewIfNeeded()
    const caixa = await achado.boundingBox()
    if (!caixa || caixa.y + caixa.height > achado.page().viewportSize()!.height) continue
    const [x, y, w, h] = [caixa.x, caixa.y, caixa.width, caixa.height].map(Math.round) as [
      number,
      number,
      number,
      number,
    ]
    return { x, y, w, h }
  }
  return null
}

/** O primeiro rótulo do passo que está na tela: o que se aperta ou, sem nenhum, o texto para onde se olha. */
async function marcar(pagina: Page, passo: string): Promise<{ botao?: MarcaNaFoto; realce?: MarcaNaFoto } | null> {
  const conteudo = pagina.getByRole('main')
  const rotulos = [...passo.matchAll(/"([^"]+)"/g)].map(([, rotulo]) => rotulo!)
  // Um botão às vezes diz mais do que o passo cita: "Rejeitadas (2)".
  const nomes = [
    ...rotulos.map(name => ({ name, exact: true })),
    ...rotulos.map(rotulo => ({ name: new RegExp(`^${rotulo.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}\\P{L}`, 'u') })),
  ]
  for (const nome of nomes)
    for (const papel of QUE_SE_APERTA) {
      const botao = await lugarDe(conteudo.getByRole(papel, nome))
      if (botao) return { botao }
    }
  for (const rotulo of rotulos) {
    const realce = await lugarDe(conteudo.getByText(rotulo, { exact: true }))
    if (realce) return { realce }
  }
  return null
}

/** O que o passo cita pode estar nos avisos do alto, que a tela mostra dobrados. */
async function marcarAbrindoOsAvisos(pagina: Page, passo: string) {
  const marca = await marcar(pagina, passo)
  const dobrados = pagina.locator('[data-avisos][aria-expanded=false]')
  if (marca || !(await dobrados.count())) return marca
  await dobrados.first().click()
  await assentar(pagina)
  return marcar(pagina, passo)
}

/** Com ids, só as desses artigos. */
export async function fotografarAAjuda(ids: readonly string[]): Promise<void> {
  const artigos = (await artigosDasSalas()).filter(({ id }) => !ids.length || ids.includes(id))
  const servidor = await abrirServidorProprio({ agora: '2026-11-16 10:00' })
  const navegador = await abrirNavegador()
  try {
    const paginas = new Map<string, Promise<Page>>()
    async function abrirPagina(como: string, viewport: { width: number; height: number }): Promise<Page> {
      const opcoes = { viewport, reducedMotion: 'reduce', bypassCSP: true } as const
      const pagina = await (await entrarComo(navegador, servidor, como, opcoes)).newPage()
      // O tsx marca o nome de cada função com esta ajudante, que não existe dentro da página.
      await pagina.addInitScript('globalThis.__name ??= funcao => funcao')
      return pagina
    }
    for (const { telas, tarefas } of artigos)
      for (const { fotos = [], passos } of tarefas)
        for (const { tela, passo } of fotos) {
          const [pasta = '', chave = ''] = tela.split(':')
          const { como = 'admin', celular, endereco = `/app/${telas[0]}` } = DE_OUTRO_JEITO[tela] ?? {}
          const formato = celular ? NO_CELULAR : NO_COMPUTADOR
          // A empresa de um endereço fica escolhida naquele navegador, e mudaria as fotos seguintes.
          const navegadorDela = DE_OUTRO_JEITO[tela] ? tela : ''
          const aberta = paginas.get(navegadorDela) ?? abrirPagina(como, formato.tela)
          paginas.set(navegadorDela, aberta)
          const pagina = await aberta
          await pagina.goto(endereco)
          await assentar(pagina)
          const marca = await marcarAbrindoOsAvisos(pagina, passos[passo - 1] ?? '')
          if (!marca) {
            console.log(`✗ ${tela}: o que o passo ${passo} cita não está em ${endereco}`)
            continue
          }
          const daPasta = `public/aulas/${pasta}/telas`
          const indice = `${daPasta}/telas.v1.json`
          mkdirSync(daPasta, { recursive: true })
          writeFileSync(`${daPasta}/${chave}.webp`, await fotografarEmWebp(pagina, formato.foto))
          const antes = existsSync(indice) ? (JSON.parse(readFileSync(indice, 'utf8')) as IndiceDeRetratos) : {}
          const retrato = { arquivo: `${chave}.webp`, ...formato.foto, ...formato.retrato, ...marca }
          writeFileSync(indice, `${JSON.stringify({ ...antes, [chave]: retrato }, null, 2)}\n`)
          console.log(`${daPasta}/${chave}.webp`)
        }
  } finally {
    await navegador.close()
    await servidor.fechar()
  }
}
