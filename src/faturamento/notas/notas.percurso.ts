/*
 * Runs one browser journey against a test Sefin: certificate upload, municipal lookup, a rejected
 * note, the address that unblocks it, a server crash during issuing, downloads, a substitution and
 * a late cancellation. The steps share one database and one `sefin`, so each starts from the state
 * the previous one left. The body steers the fake Sefin by swapping `responder` and setting
 * `foraDoPrazo`.
 */
import { readFile } from 'node:fs/promises'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Locator, type Page } from '@playwright/test'
import { certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import type { NotaFiscalServico } from '../tipos'
import { CLIENTE, CONTRATO, EMPRESA, FATURA } from './paraTestes'
import { abrirSefinDeTeste, type SefinDeTeste } from './servidor/paraTestes'

let sefin: SefinDeTeste

percurso.use({
  agora: '2026-11-30 18:00',
  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  variaveis: async ({}, usar) => {
    // What comes before `usar` is setup and what comes after is teardown, so the fake Sefin stays
    // up while the journey uses its variables.
    sefin = await abrirSefinDeTeste()
    await usar(sefin.variaveis)
    await sefin.fechar()
  },
})

const tocar = (lugar: Page | Locator, name: string) => lugar.getByRole('button', { name, exact: true }).click()

async function comMotivo(pagina: Page, botao: string) {
  // The long dash and curly quotes fall outside Latin-1; `emLatin1` turns them into `-` and `"`.
  await pagina.getByLabel('Explique o motivo').fill('Faltou o número do pedido — “urgente”')
  await tocar(pagina, botao)
}

percurso('do certificado à análise fiscal, com uma queda no meio', async ({ abrir, servidor }) => {
  // The client is stored without its address so that the first attempt comes back with E0237.
  const { enderecoFiscal, ...semEndereco } = CLIENTE
  const registros = { empresas: EMPRESA, clientes: semEndereco, contratos: CONTRATO, faturas: FATURA }
  for (const [colecao, { id, ...dados }] of Object.entries(registros))
    await servidor.meios.banco.gravar(`${RAIZ}/${colecao}/${id}`, dados)

  const admin = await abrir('admin', '/app/configuracao-fiscal')
  const cartao = admin.getByRole('region', { name: EMPRESA.nome })
  const { pfxBase64, senha } = certificadoDeTeste(EMPRESA.cnpj!)
  await cartao
    .locator('input[type=file]')
    .setInputFiles({ name: 'a1.pfx', mimeType: 'application/x-pkcs12', buffer: Buffer.from(pfxBase64, 'base64') })
  await cartao.getByLabel('Senha do certificado').fill(senha)
  await tocar(cartao, 'Enviar o certificado')
  await expect(admin.getByText('Certificado aceito')).toBeVisible()

  await escolher(admin, 'Município a consultar', 'Niterói/RJ')
  await tocar(admin, 'Consultar')
  await expect(admin.getByText('11.02.01: sem código municipal desde 01/2026 (5%)')).toBeVisible()

  await navegar(admin, '/app/notas-fiscais?visao=sem-nota')
  await admin.getByRole('row', { name: CLIENTE.nome }).getByText('10.000,00').click()
  const nota = (name: string) => admin.getByRole('article', { name })
  await tocar(admin, 'Emitir a nota de teste')
  await expect(nota('DPS nº 1')).toContainText('E0237')

  const endereco = { Número: '1', Rua: 'Rua A', Bairro: 'Centro', Cidade: 'Niterói', UF: 'rj', CEP: '24020000' }
  // Answers the address lookup locally, with a city other than the one typed below.
  await admin.route('**/ws/**', rota => rota.fulfill({ json: { localidade: 'Outra' } }))
  for (const [campo, valor] of Object.entries(endereco))
    await admin.getByRole('dialog').getByLabel(campo, { exact: true }).fill(valor)
  await tocar(admin, 'Gravar endereço')
  await expect(admin.getByText('Endereço do cliente gravado')).toBeVisible()

  // A Sefin autoriza, e o servidor morre sem ouvir a resposta.
  const deSempre = sefin.responder
  // `processar()` runs first, then a promise that never settles withholds the answer. The poll
  // below can therefore see the note in `sefin.notas` while the server is still waiting.
  sefin.responder = (_, processar) => processar() && new Promise(() => {})
  await tocar(admin, 'Emitir a nota de teste')
  await expect.poll(() => sefin.notas.size).toBe(1)
  // Restored before the restart; otherwise the reopened server would wait forever too.
  sefin.responder = deSempre
  await servidor.matarEReabrir()
  await expect(nota('NFS-e nº 1')).toContainText('Autorizada em')
  // Still one: recovery has to find the note already authorized, not issue a second.
  expect(sefin.notas.size).toBe(1)

  for (const [tipo, comeco] of Object.entries({ XML: '<?xml', PDF: '%PDF-' })) {
    // The wait is registered before the click, so a fast download is not missed.
    const [arquivo] = await Promise.all([admin.waitForEvent('download'), tocar(nota('NFS-e nº 1'), tipo)])
    // Latin-1 maps each byte to one character, so this compares the first five bytes, even of a
    // binary PDF.
    expect((await readFile(await arquivo.path(), 'latin1')).slice(0, 5)).toBe(comeco)
  }

  await tocar(admin, 'Substituir')
  await comMotivo(admin, 'Emitir a substituta')
  await expect(nota('NFS-e nº 1')).toContainText('Substituída')

  sefin.foraDoPrazo = true
  await tocar(nota('NFS-e nº 2'), 'Cancelar a nota')
  await comMotivo(admin, 'Pedir o cancelamento')
  await expect(nota('NFS-e nº 2')).toContainText('Em análise fiscal')
  const notas = await servidor.meios.banco.buscar<NotaFiscalServico>(`${RAIZ}/notas_fiscais`, {
    filtros: [['faturaId', '==', FATURA.id]],
  })
  // Three notes remain for the invoice: the E0237 attempt, the replaced one and its substitute.
  expect(notas.map(({ situacao }) => situacao).sort()).toEqual(['em_analise_fiscal', 'rejeitada', 'substituida'])
})
