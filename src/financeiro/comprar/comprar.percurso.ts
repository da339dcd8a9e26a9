/*
 * Walks one purchase through two browser sessions, from requisition to two partial deliveries and
 * their expenses, then edits the supplier. The purchasing session requests, quotes, sends and
 * receives; the admin session approves and launches each expense. Each side waits for text or
 * buttons that depend on the other's step, so the order of the steps is fixed. Along the way every
 * websocket frame the purchasing session receives is stored, to prove at the end that the Pix key
 * was not among them.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fornecedor } from '../fornecedores/tipos'

/**
 * Exact names avoid partial matches, and last() picks the latest in the page when the same label
 * occurs more than once.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

percurso('Suprimentos compra e recebe em duas entregas, sem ver chave Pix', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const [marcelo] = await banco.buscar(`${RAIZ}/usuarios`, { filtros: [['nome', '==', 'Marcelo Brito']] })
  // Clears the groups as well, so that the permissions come from the extra role and not from a
  // group.
  await banco.atualizar(`${RAIZ}/usuarios/${marcelo!.id}`, {
    grupoId: '',
    gruposIds: [],
    permissoes: { papeisExtras: ['Suprimentos'] },
  })
  // Read straight from the database, to compare at the end with what the browser received and with
  // what was saved.
  const { chavePix } = (await banco.ler<Fornecedor>(`${RAIZ}/fornecedores/fornecedor-radios`))!
  // Starts on a blank page so the websocket listener is attached before the app opens its
  // connection; otherwise the first frames would be missed.
  const compras = await abrir('operacoes', 'about:blank')
  const recebido: string[] = []
  compras.on('websocket', canal => canal.on('framereceived', ({ payload }) => recebido.push(String(payload))))
  await compras.goto('/app/compras')
  // Locators are resolved at each use, so this one serves every dialog opened later.
  const janela = compras.getByRole('dialog').last()

  await botao(compras, 'Nova requisição').click()
  await janela.getByLabel('Descrição').fill('Lacre numerado')
  await janela.getByLabel('Quantidade').fill('30.000')
  await escolher(compras, 'Empresa que compra', 'Atalaia do Porto Vigilância Patrimonial Ltda.')
  await botao(compras, 'Salvar a requisição').click()
  await expect(compras.getByText(/PC-\d{4}\/\d{3} criado/)).toBeVisible()
  for (const [fornecedor, valor] of [
    ['Passo Firme Calçados Profissionais Ltda', '3.000,00'],
    ['Onda Curta Radiocomunicação Ltda', '3.147,00'],
  ] as const) {
    await botao(compras, 'Registrar cotação').click()
    await escolher(compras, 'Fornecedor', fornecedor)
    await janela.getByLabel('Valor total').fill(valor)
    await botao(compras, 'Registrar a cotação').click()
    // Waits for the quotation to be listed before the next round opens the form again.
    await expect(compras.getByRole('list', { name: 'Cotações' })).toContainText(fornecedor)
  }
  // The cheaper quotation has an expired certificate, so the dearer one, 3.147,00, should be the
  // one recommended and chosen.
  await expect(janela.getByText(/A mais barata \(Passo Firme.*1 certidão vencida/)).toBeVisible()
  await janela
    .getByRole('listitem')
    .filter({ hasText: 'Recomendada' })
    .getByRole('button', { name: 'Escolher' })
    .click()
  await expect(compras.getByText(/^Escolhida\. .*aprovação de Admin/)).toBeVisible()

  // The search part of the address goes along, so the admin lands on the same view of the
  // purchase.
  const endereco = new URL(compras.url())
  const admin = await abrir('admin', endereco.pathname + endereco.search)
  await botao(admin, 'Aprovar').click()
  await botao(compras, 'Marcar como enviado').click()

  await botao(compras, 'Receber entrega').click()
  // 12.000 of 30.000 is 40%. The unit price, 3.147,00 / 30.000, rounds to 10 centavos, which gives
  // the 1.200,00 expected below.
  await janela.getByLabel('Lacre numerado').fill('12000')
  await botao(compras, 'Registrar o recebimento').click()
  await expect(
    compras.getByText('Recebido em parte (40%). A despesa de R$ 1.200,00 fica para o Financeiro lançar.'),
  ).toBeVisible()
  await botao(admin, 'Lançar a despesa').click()
  await expect(janela.getByText('No contas a pagar')).toBeVisible()
  await botao(compras, 'Receber entrega').click()
  await botao(compras, 'Chegou tudo o que faltava').click()
  await botao(compras, 'Registrar o recebimento').click()
  await botao(admin, 'Lançar a despesa').click()
  await expect(janela.getByText('No contas a pagar')).toHaveCount(2)

  const contas = await banco.buscar<Despesa>(`${RAIZ}/despesas`, {
    filtros: [['fornecedorId', '==', 'fornecedor-radios']],
  })
  const dosLacres = contas.filter(({ descricao }) => descricao === 'Lacre numerado')
  // The second expense is what is left of the quotation, 3.147,00 - 1.200,00 = 1.947,00, and not
  // 18.000 times 10 centavos, which would lose 147,00 to rounding.
  expect(dosLacres.map(({ valorCentavos }) => valorCentavos)).toEqual([1_200_00, 1_947_00])

  await compras.goto('/app/fornecedores')
  await compras.getByText('Onda Curta Radiocomunicação Ltda').click()
  // The field must be absent, not merely empty, for this role.
  await expect(janela.getByLabel('Chave PIX')).toHaveCount(0)
  await janela.getByText('CRF do FGTS', { exact: true }).click()
  await janela
    .locator('input[type=file]')
    .setInputFiles({ name: 'Certidão.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4\n%%EOF') })
  await expect(botao(compras, 'Trocar arquivo')).toBeVisible()
  await botao(compras, 'Salvar o fornecedor').click()
  await expect(compras.getByText('Fornecedor atualizado!')).toBeVisible()
  // Saving without having seen the key must leave it intact in the database. The stored file name
  // also loses its accent.
  await expect
    .poll(() => banco.ler(`${RAIZ}/fornecedores/fornecedor-radios`))
    .toMatchObject({
      chavePix,
      documentosExigidos: ['fgts'],
      certidoesArquivos: { fgts: { nome: 'Certidao.pdf' } },
    })
  // Guards the next check: with no frames captured, the absence of the key would prove nothing.
  expect(recebido.join()).toContain('fornecedor-radios')
  expect(recebido.join()).not.toContain(chavePix)
})
