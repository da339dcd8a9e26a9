import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { cortarRede, navegar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso } from '@ferramentas/percursos/percurso'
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
  await cortarRede(celular)
  const arquivos = await guardados(celular)
  expect(arquivos.length).toBeGreaterThan(100)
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

percurso('quem abre um link, sem conta, só traz a página que veio ler', async ({ abrir, porLinhaFraca }) => {
  const linha = await porLinhaFraca()
  const pagina = await abrir('ninguem', '/manifest.webmanifest', { ...ABRE_SEM_REDE, baseURL: linha.endereco })
  await pagina.clock.install()
  await pagina.goto('/confirmar/demonstracao/evento/token')
  await expect(pagina.getByRole('alert').or(pagina.getByRole('heading')).first()).toBeVisible()
  await pagina.clock.runFor(60_000)
  expect(await pagina.evaluate(async () => (await navigator.serviceWorker.getRegistrations()).length)).toBe(0)
  expect(linha.trazidos()).toBeLessThan(700_000)
})
