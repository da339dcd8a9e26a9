/*
 * Drives the Central in a browser through two long journeys: a rehearsal in which nothing reaches
 * the government, and the road from certificate to production. A test government takes the place
 * of the real one, recording requests and letting a test replace its answers. The second journey
 * depends on its order, as each stage leaves the environment, events or open dialog that the next
 * one uses. Checks read both the screen and the database.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Empresa } from '@/cadastro/tipos'
import { fichaPronta } from '../admissao/paraTestes'
import { admissaoDeOutroSistema } from '../baixa/paraTestes'
import { empresaPronta } from '../empregador/paraTestes'
import { abrirGovernoDeTeste, certificadoDeTeste, type GovernoDeTeste } from '../servidor/governo/paraTestes'
import type { EventoEsocial } from '../tipos'

/**
 * Shared between the fixture, which opens and closes it, and the tests, which read its requests
 * and swap its responder.
 */
let governo: GovernoDeTeste

percurso.use({
  agora: '2026-11-30 18:00',
  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  variaveis: async ({}, usar) => {
    // Has to be open before usar, because its variables are handed over there. What follows usar
    // runs at teardown, so the government outlives the test that talks to it.
    governo = await abrirGovernoDeTeste()
    await usar(governo.variaveis)
    await governo.fechar()
  },
})

const NORTE: Empresa = empresaPronta({}, { fap: 1 })
const CENTRAL = '/app/esocial?empresa=norte&aba=ambiente'

percurso.beforeEach(async ({ servidor: { meios } }) => {
  // The company and the employee are written again before each test, so what one journey changes
  // in these two records does not reach the next.
  await meios.banco.gravar(`${RAIZ}/empresas/norte`, NORTE)
  await meios.banco.gravar(
    `${RAIZ}/funcionarios/ana`,
    fichaPronta({
      admissao: '2026-11-16',
      matricula: '9001',
      status: 'Ativo',
      numero: '12',
      pis: '120.00000.00-4',
      bairro: 'Centro',
      cidade: 'Rio de Janeiro',
      nomeMae: 'Rita Lima',
    }),
  )
})

const eventosDoNorte = ({ meios }: ServidorProprio) =>
  meios.banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, { filtros: [['empresaId', '==', 'norte']] })

const aba = (pagina: Page, name: string) => pagina.getByRole('tab', { name }).click()
/**
 * A name may match several buttons, which Playwright refuses to click as ambiguous; last() settles
 * on the final one in the page.
 */
const tocar = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name }).last().click()

/**
 * Opens a dialog and confirms it, relying on the confirming button being the last one inside.
 * Waiting for it to disappear keeps the next step from acting on a dialog that is still open.
 */
async function pedir(pagina: Page, botao: string | RegExp, motivo?: string) {
  await tocar(pagina, botao)
  const janela = pagina.getByRole('dialog')
  if (motivo) await janela.getByLabel('Motivo').fill(motivo)
  await janela.getByRole('button').last().click()
  await expect(janela).toBeHidden()
}

async function gerar(pagina: Page, ...codigos: string[]) {
  await aba(pagina, 'Cadastro')
  for (const codigo of codigos) {
    await tocar(pagina, `Gerar o ${codigo}`)
    // The row shows "Abrir" only once it has an event, so this waits for each generation to arrive
    // before asking for the next.
    await expect(pagina.getByRole('button', { name: `Abrir o ${codigo}` })).toBeVisible()
  }
}

percurso('no ensaio, o aprovado fora de ordem espera, e no fim tudo tem recibo', async ({ abrir, servidor }) => {
  const rh = await abrir('rh', CENTRAL)
  await pedir(rh, 'Passar para ensaio')
  await gerar(rh, 'S-1000', 'S-1005', 'S-1020')
  await aba(rh, 'Rubricas')
  await pedir(rh, 'Montar a partir do padrão')
  await pedir(rh, 'Gerar os S-1010')
  await aba(rh, 'Pessoas')
  await pedir(rh, /^Gerar as admiss/)

  await aba(rh, 'Pede ação')
  // S-1005 is approved while S-1000 is still a draft, which is what makes it wait for the employer
  // event.
  await rh.getByLabel('Marcar o S-1005').check()
  await pedir(rh, 'Aprovar os marcados')
  await expect(rh.getByText('Espera: S-1000 · Empregador de Norte (rascunho).')).toBeVisible()
  await pedir(rh, 'Aprovar todos')
  // Polls until the list of events without a receipt is empty, since receipts arrive after the
  // approval click.
  await expect.poll(async () => (await eventosDoNorte(servidor)).filter(({ recibo }) => !recibo)).toEqual([])
  const codigos = new Set((await eventosDoNorte(servidor)).map(({ codigo }) => codigo))
  expect([...codigos].sort()).toEqual(['S-1000', 'S-1005', 'S-1010', 'S-1020', 'S-2200'])

  await aba(rh, 'Eventos')
  await rh.getByPlaceholder('Nome, CPF').fill('123.456.789-09')
  await rh.getByText('Ana Beatriz Lima').click()
  await expect(rh.getByText('(de ensaio, sem valor)')).toBeVisible()
  // Even with every event carrying a receipt, the rehearsal made no request to the government.
  expect(governo.pedidos).toEqual([])
})

percurso('do certificado à produção, e de lá para os campos escolhidos da ficha', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const admin = await abrir('admin', CENTRAL)
  // The certificate is issued for the company's own CNPJ, the same one typed later to turn
  // production on.
  const { pfxBase64, senha } = certificadoDeTeste(NORTE.cnpj)
  const buffer = Buffer.from(pfxBase64, 'base64')
  await admin.getByLabel('Arquivo A1').setInputFiles({ name: 'a1.pfx', mimeType: 'application/x-pkcs12', buffer })
  await admin.getByLabel('Senha do certificado').fill(senha)
  await tocar(admin, 'Enviar o certificado')
  await expect(admin.getByText('válido até 01/01/2045')).toBeVisible()
  await pedir(admin, 'Passar para teste do governo', 'Primeiro teste')

  // Tries each condition separately: the right CNPJ without a reason, then a reason with a CNPJ
  // that ends in another digit, both leaving the button disabled. Only the two together allow the
  // click. The dialog stays open if the server refuses.
  async function ligarAProducao() {
    await tocar(admin, 'Ligar a produção')
    const ligar = admin.getByRole('dialog').getByRole('button', { name: 'Ligar a produção' })
    await admin.getByLabel('Digite o CNPJ').fill(NORTE.cnpj)
    await expect(ligar).toBeDisabled()
    await admin.getByLabel('Digite o CNPJ').fill('11.222.333/0001-82')
    await admin.getByLabel('Motivo').fill('Dia da virada')
    await expect(ligar).toBeDisabled()
    await admin.getByLabel('Digite o CNPJ').fill(NORTE.cnpj)
    await ligar.click()
  }
  await ligarAProducao()
  // The first attempt is refused because no batch has been processed yet. Leaving takes two
  // clicks, as the filled form asks for confirmation before it is dropped.
  await expect(admin.getByRole('dialog').getByRole('alert')).toContainText('Nenhum lote desta empresa foi processado')
  await tocar(admin, 'Voltar')
  await tocar(admin, 'Sair sem salvar')
  await gerar(admin, 'S-1000', 'S-1005', 'S-1020')

  // O governo fica com o segundo lote, o de dois eventos, e o servidor morre sem ouvir a resposta.
  governo.responder = (_, processar) => {
    // Processing comes before the count is tested, so the government has already accepted the
    // events when it goes silent. The first batch stays under three and is answered; the second
    // reaches three and gets a promise that never settles.
    const resposta = processar()
    return governo.aceitos.size < 3 ? resposta : new Promise(() => {})
  }
  await aba(admin, 'Pede ação')
  await pedir(admin, 'Aprovar todos')
  await expect.poll(() => governo.aceitos.size).toBe(3)
  // Normal answers return before the server restarts, otherwise its new attempt would hang as
  // well.
  governo.responder = (_, processar) => processar()
  await servidor.matarEReabrir()
  await expect(admin.getByText('Nada vai ao governo sem a sua aprovação.')).toBeVisible()
  const eventos = await eventosDoNorte(servidor)
  expect([eventos.length, governo.aceitos.size]).toEqual([3, 3])
  // Each receipt stored here must be the one the government issued for the same event Id.
  for (const { idEvento, recibo } of eventos) expect(governo.aceitos.get(idEvento!)).toContain(`>${recibo}<`)
  const envios = governo.pedidos.filter(({ operacao }) => operacao === 'EnviarLoteEventos')
  // Three sends are expected: the first batch, the second and its repetition. The last two have
  // identical bodies, so the restart resent the same batch rather than building another.
  expect(envios.map(({ corpo }) => corpo === envios[1]!.corpo)).toEqual([false, true, true])

  // This rubrica has no conferidaEm, which is enough to block production until the update below
  // fills it in.
  await banco.gravar(`${RAIZ}/esocial_tabelas/salario`, {
    empresaId: 'norte',
    tipo: 'rubrica',
    codigo: '1',
    iniValid: '2024-01',
    dados: { codRubr: '1', natRubr: '1000' },
  })
  await aba(admin, 'Ambiente e certificado')
  await ligarAProducao()
  await expect(admin.getByRole('dialog').getByRole('alert')).toContainText('1 rubrica ainda não foi conferida')
  await banco.atualizar(`${RAIZ}/esocial_tabelas/salario`, { conferidaEm: '2026-11-01' })
  await tocar(admin, 'Ligar a produção')
  await expect(admin.getByText('Ambiente de Norte: Produção.')).toBeVisible()

  // Places in the government's history an admission under Ana's CPF, so the download has something
  // to compare with her record.
  governo.historico.push(admissaoDeOutroSistema('12345678909'))
  await aba(admin, 'Trazer do governo')
  await pedir(admin, 'Trazer do eSocial')
  await expect(admin.getByText('Leitura terminada: 1 de 1')).toBeVisible()
  await admin.getByText('Ana Beatriz Lima').click()
  for (const campo of ['Logradouro', 'Estado civil']) await admin.getByText(campo, { exact: true }).click()
  await tocar(admin, 'Gravar os marcados na ficha')
  // The click does not wait for the write, hence the polling. Only the two marked fields were
  // sent, and the name must remain as it was.
  await expect
    .poll(() => banco.ler(`${RAIZ}/funcionarios/ana`))
    .toMatchObject({ nome: 'Ana Beatriz Lima', logradouro: 'Rua das Flores', estadoCivil: 'Casado(a)' })
})
