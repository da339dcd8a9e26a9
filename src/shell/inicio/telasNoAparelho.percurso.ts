import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { assentar } from '@ferramentas/percursos/assentar'
import { cortarRede, navegar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

/** O que o telefone guardou desta versão. */
const guardados = (pagina: Page) =>
  pagina.evaluate(async () => {
    const nomes = (await caches.keys()).filter(nome => nome.startsWith('tarvo-'))
    const pedidos = await Promise.all(nomes.map(async nome => (await caches.open(nome)).keys()))
    return pedidos.flat().map(({ url }) => new URL(url).pathname)
  })

/** O que uma versão nova faz baixar: o programa que todas as páginas abrem muda sempre, e com ele o nome de quem o cita. */
function bytesPorVersao(caminho: string): number {
  const arquivo = join(process.env.CONSTRUCAO!, 'pagina', caminho)
  return /inicio-[\w-]+\.js/.test(caminho + readFileSync(arquivo, 'utf8')) ? statSync(`${arquivo}.br`).size : 0
}

percurso('o telefone de um vigilante guarda o que ele abre, e nada do escritório', async ({ abrir }) => {
  const celular = await abrir('colaborador', '/app/campo', { ...CELULAR, ...ABRE_SEM_REDE })
  await expect(celular.getByRole('navigation').last()).toBeVisible()
  // As telas pedem-se uns segundos depois de a primeira se abrir, e vêm uma a uma.
  await expect.poll(async () => (await guardados(celular)).length, { timeout: 60_000 }).toBeGreaterThan(100)
  await cortarRede(celular)
  const arquivos = await guardados(celular)
  expect(arquivos.reduce((soma, caminho) => soma + bytesPorVersao(caminho), 0)).toBeLessThan(1_600_000)

  for (const tela of ['ponto-celular', 'minha-ronda', 'tarefas', 'vistoria-frota', 'minha-escala', 'dashboard']) {
    await navegar(celular, `/app/${tela}`)
    await expect(celular.getByText('Carregando módulo...')).toHaveCount(0)
    await expect(celular.getByText(/Esta tela precisa de conexão|versão nova/)).toHaveCount(0)
  }
  // Por onde abre o aplicativo que ele instalou.
  await celular.goto('/relogio')
  await celular.waitForURL(/\/app\//)
  await expect(celular.getByRole('navigation').last()).toBeVisible()
})

/** O que uma linha de 400 kbit/s traz em dois minutos, sem contar as idas e voltas. */
const EM_DOIS_MINUTOS = 6_000_000

percurso(
  'o que o telefone traz até se poder bater o ponto cabe em dois minutos de pouco sinal',
  async ({ abrir, porLinhaFraca }) => {
    const linha = await porLinhaFraca()
    const celular = await abrir('colaborador', '/app/ponto-celular', {
      ...CELULAR,
      ...ABRE_SEM_REDE,
      baseURL: linha.endereco,
    })
    await celular.getByRole('button', { name: 'Bater ponto', exact: true }).click({ trial: true })
    expect(linha.trazidos()).toBeLessThan(EM_DOIS_MINUTOS)
  },
)

/** Basta importar daí uma coisa para trazer tudo o que o escritório abre com ela. */
function arquivosDoEscritorio(): string[] {
  const todos = readdirSync(join(process.env.CONSTRUCAO!, 'pagina/assets'))
  return ['moldura', 'daCasca', 'comum'].map(nome => {
    const arquivo = todos.find(outro => outro.startsWith(`${nome}-`))
    if (!arquivo) throw new Error(`A construção já não tem o arquivo "${nome}".`)
    return arquivo
  })
}

/** As páginas que cada sala mostra a quem não tem conta. */
const PAGINAS_DOS_LINKS = readdirSync('src').flatMap(sala => {
  const telas = `src/${sala}/telas.ts`
  const [, publicas = ''] = (existsSync(telas) && /\bpublicas: \{([^{}]*)\}/.exec(readFileSync(telas, 'utf8'))) || []
  return [...publicas.matchAll(/'(\/[^']*)':/g)].map(([, rota]) => rota!)
})

/** Dos exemplos, as que só com um link que vale mostram o que a pessoa veio ver. */
async function linksQueValem({ banco, links }: ServidorProprio['meios']): Promise<Record<string, string>> {
  const primeiro = async (colecao: string, campo = 'id') =>
    (await banco.buscar(`${RAIZ}/${colecao}`)).find(registro => campo in registro) as Record<string, string>
  const criar = (finalidade: string, alvo: string) => links.criar({ ambiente: 'demonstracao', finalidade, alvo }, 1)
  const proposta = await primeiro('propostas', 'tokenPublico')
  const noite = await primeiro('eventos', 'conviteToken')
  const fatura = await primeiro('eventos_faturas')
  const { id: credencial } = await primeiro('terceiros_credenciais')
  const segredo = await banco.ler<{ token: string }>(`${RAIZ}/terceiros_segredos/${credencial}`)
  const deEventos = await banco.ler<Record<string, { atual: string }>>(`${RAIZ}/config/eventos_links`)
  return {
    '/assinatura/:orgId/:token': await criar('assinatura', 'exemplo-02/p1'),
    '/atualizar-cadastro/:orgId/:token': deEventos!.atualizacao!.atual,
    '/cadastro-prestador/:orgId/:token': deEventos!.cadastro!.atual,
    '/confirmar/:orgId/:eventoId/:token': `${noite.id}/${noite.conviteToken}`,
    '/credencial/:orgId/:credencialId/:token': `${credencial}/${segredo!.token}`,
    '/equipe-do-fornecedor/:orgId/:token': (await primeiro('terceiros', 'linkToken')).linkToken!,
    '/fatura-evento/:orgId/:faturaId/:token': `${fatura.id}/${await criar('fatura-de-evento', fatura.id!)}`,
    '/proposta/:orgId/:propostaId/:token': `${proposta.id}/${proposta.tokenPublico}`,
  }
}

percurso('quem abre um link, sem conta, só traz a página que veio ler', async ({ abrir, porLinhaFraca, servidor }) => {
  const queValem = await linksQueValem(servidor.meios)
  expect(PAGINAS_DOS_LINKS).toEqual(expect.arrayContaining(Object.keys(queValem)))
  const doEscritorio = arquivosDoEscritorio()
  const abertas = PAGINAS_DOS_LINKS.map(async rota => {
    const linha = await porLinhaFraca()
    const opcoes = { ...CELULAR, ...ABRE_SEM_REDE, baseURL: linha.endereco }
    const pagina = await abrir('ninguem', '/manifest.webmanifest', opcoes)
    const pedidos: string[] = []
    pagina.on('request', pedido => pedidos.push(pedido.url()))
    await pagina.clock.install()
    const valendo = queValem[rota] && rota.replace(/:orgId.*/, `demonstracao/${queValem[rota]}`)
    await pagina.goto(valendo ?? rota.replace(/:\w+\??|\*/g, 'x'))
    await assentar(pagina)
    await pagina.clock.runFor(60_000)
    return {
      rota,
      doEscritorio: pedidos.some(url => doEscritorio.some(arquivo => url.endsWith(arquivo))),
      passaDoLimite: linha.trazidos() > 700_000,
      guardaTelas: await pagina.evaluate(async () => (await navigator.serviceWorker.getRegistrations()).length > 0),
    }
  })
  const leve = { doEscritorio: false, passaDoLimite: false }
  // O formulário de implantação responde-se durante dias, também sem rede.
  const esperadas = PAGINAS_DOS_LINKS.map(rota => ({ rota, ...leve, guardaTelas: rota === '/implantacao/:token' }))
  expect(await Promise.all(abertas)).toEqual(esperadas)
})
