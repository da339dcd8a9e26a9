/*
 * Walks one escort mission from planning to the printed report, with the desk, a crew member's
 * phone and the client's page open side by side. People, vehicle, weapon and vest are prepared
 * straight in the database; after that the actors work through the screens, and most results are
 * checked on another actor's page or in the stored mission. Everything hangs on that single
 * mission, so the order counts: planning yields the id and the client's link, the material and the
 * inspection come before the start, and the client signs off only once the mission is closed.
 */
import { DESCRITOR_DA_PRIMEIRA, percursoComCamera } from '@ferramentas/percursos/cameraFalsa'
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { cortarRede, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Locator, mergeTests, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Escolta, EventoDeEscolta } from '../escolta/tipos'

/**
 * The mail fixture's variables are spread first and kept whole; only the public address is set on
 * top of them. That address ends up in the client's link, which is why planejar keeps just its
 * path.
 */
const percurso = mergeTests(percursoComCorreio, percursoComCamera).extend({
  variaveis: ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://atalaia.example' }),
})
// Five minutes for the whole walk, while a single wait may take up to one minute: a few slow steps
// fit, but not all of them at their limit.
percurso.describe.configure({ timeout: 300_000 })

const DEMORA = { timeout: 60_000 }
const { funcionarioId } = QUEM_ENTRA.colaborador
const CLIENTE = 'compras@porto.example'
/**
 * Location permission is granted beforehand, since nobody is there to answer the browser's prompt
 * when an event asks for the position.
 */
const TELEFONE = { ...CELULAR, permissions: ['geolocation'], geolocation: { latitude: -22.9, longitude: -43.2 } }
/**
 * The picture lives in memory in the shape setInputFiles accepts, so the uploads depend on no file
 * on disk.
 */
const foto = {
  name: 'foto.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

/**
 * Exact matching keeps apart labels that contain one another, such as "Traçar a rota" and "Traçar
 * a rota de novo". It has no effect when the name is a regular expression.
 */
const botao = (pagina: Page | Locator, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const assinar = async (pagina: Page, confirmar: string) => {
  await riscar(pagina.getByLabel('Quadro para assinar'))
  await botao(pagina, confirmar).click()
}

/**
 * Serves both the pickup and the return: the three photos are the same, and only the label of the
 * field for the other person changes.
 */
async function material(celular: Page, pessoa: string): Promise<void> {
  for (const qual of ['Arma', 'Colete', 'Munição'])
    await celular.getByRole('group', { name: qual }).locator('input').setInputFiles(foto)
  await celular.getByLabel(pessoa).fill('Marta da base')
}

/**
 * Only the first field gets the long wait; once it is there, the rest of the form is expected to
 * be there too.
 */
async function vistoriar(celular: Page, km: number): Promise<void> {
  await celular.getByLabel('Quilometragem do painel').fill(String(km), DEMORA)
  await celular.getByLabel('Fotografar o painel').setInputFiles(foto)
  await celular.getByRole('radio', { name: '1/2' }).click()
  await botao(celular, 'Marcar o restante como sem avaria').click()
  await botao(celular, 'Assinar e registrar').click()
  await assinar(celular, 'Registrar')
}

/** A central planeja a missão na tela, com as pendências que um termo libera; devolve o id e o link do cliente. */
async function planejar(central: Page, pessoa: string): Promise<{ id: string; link: string }> {
  await botao(central, 'Nova missão').click(DEMORA)
  const editor = central.getByRole('dialog')
  // The list is looked up inside its own form or group, but the option on the whole page, because
  // an open list may be drawn outside the dialog.
  const escolher = async (onde: Locator, campo: string, opcao: RegExp) => {
    await onde.getByRole('combobox', { name: campo }).click()
    await central.getByRole('option', { name: opcao }).click()
  }
  await escolher(editor, 'Cliente', /^Porto Norte/)
  await editor.getByLabel('O que vai ser escoltado').fill('Eletrônicos')
  await editor.getByLabel('Dia da saída').fill('14/03/2031')
  await editor.getByLabel('Hora da saída').fill('2200')
  await botao(editor, 'Ponto de controle').click()
  // The control point is added before this, so there are three name fields for the three names,
  // filled in the order they appear on the screen.
  const nomes = editor.getByLabel('Nome (ex.: Centro de distribuição)')
  for (const [i, nome] of ['Depósito', 'Pedágio', 'Porto'].entries()) {
    await nomes.nth(i).fill(nome)
    await botao(editor, 'Marcar no mapa').first().click()
    // The clicks land at x 60, 120 and 180, so no two places are marked on the same spot of the
    // map frame.
    await editor.locator('.leaflet-container').click({ position: { x: 60 + 60 * i, y: 100 }, ...DEMORA })
    await botao(editor, 'Fechar o mapa').click()
  }
  await escolher(editor, 'Veículo', /ESC1A23/)
  const membro = editor.getByRole('group', { name: 'Viatura 1, pessoa 1' })
  await escolher(membro, 'Pessoa', new RegExp(`^${pessoa}`))
  await escolher(membro, 'Função', /^Chefe/)
  await escolher(membro, 'Arma', /^nº 77/)
  await escolher(membro, 'Colete', /^nº 12/)
  // These choices come back later: the face reading before the start, and the client's sign-off,
  // which has to repeat the counter-password "girassol".
  await editor.getByText('Confirmar a saída pelo rosto de cada um').click()
  await editor.getByText('O cliente dá a baixa do serviço').click()
  await editor.getByRole('textbox', { name: /^Contra-senha/ }).fill('girassol')
  await editor.getByLabel('E-mail de quem acompanha a escolta').fill(CLIENTE)
  // O endereço que ficou por adicionar não se perde.
  await botao(editor, 'Salvar missão').click()
  // The first save must stop at this hint with the editor still open; only after the typed address
  // is added does the second save go through.
  await expect(editor.getByText(/^Toque em "Adicionar"/)).toBeVisible()
  await botao(editor, 'Adicionar').click()
  await botao(editor, 'Salvar missão').click()

  // The crew has a single person, so the mission waits for this term. Justification, acceptance
  // and signature are all given before the authorisation is clicked.
  await botao(central, 'Autorizar guarnição reduzida').click(DEMORA)
  const termo = central.getByRole('dialog')
  await termo.getByLabel('Justificativa').fill('Acompanhamento de pessoa, a pedido do cliente')
  await termo.getByText('Li o termo e assumo a responsabilidade').click()
  await botao(central, 'Assinar').click()
  await assinar(central, 'Usar esta assinatura')
  await botao(central, 'Autorizar').click()
  await expect(central.getByText(/^A guarnição ainda confirma no telefone/)).toBeVisible(DEMORA)
  await botao(central, 'Traçar a rota').click()
  // The button changes its label once there is a route, so waiting for the new label is waiting
  // for the route itself.
  await botao(central, 'Traçar a rota de novo').waitFor(DEMORA)
  await botao(central, 'Link do cliente').click()
  const link = await central.getByRole('link', { name: /\/escolta\// }).getAttribute('href', DEMORA)
  // The id is read from the page address. The link must be absolute for URL to accept it, and only
  // its path is returned, so that it opens on the server under test.
  return { id: new URL(central.url()).searchParams.get('missao')!, link: new URL(link!).pathname }
}

percurso(
  'da central ao papel: a guarnição confere, sai, avisa, entrega e devolve; o cliente acompanha e dá a baixa',
  async ({ abrir, camera, servidor, smtp }) => {
    const { banco } = servidor.meios
    // Times come from the server's clock, not from the machine running the test, so a deadline
    // such as agora(5 * 60_000) is five minutes ahead for the server as well.
    const agora = (mais = 0) => new Date(servidor.agora() + mais).toISOString()
    // The expiry dates lie far beyond the departure in 2031, so no document is out of date on the
    // day of the mission.
    await banco.atualizar(`${RAIZ}/funcionarios/${funcionarioId}`, {
      cnvValidade: '2999-01-01',
      cursoEscoltaValidade: '2999-01-01',
    })
    const { nome } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${funcionarioId}`))!
    // The stored descriptor comes from the same module as the fake camera, and ties that face to
    // this employee for the reading before departure.
    await banco.gravar(`${RAIZ}/biometria/do-chefe`, { funcionarioId, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA })
    await banco.gravar(`${RAIZ}/veiculos/viatura`, {
      placa: 'ESC1A23',
      modelo: 'SUV',
      situacao: 'ativo',
      tipo: 'carro',
      kmAtual: 45_000,
    })
    await banco.gravar(`${RAIZ}/ativos/arma`, {
      categoria: 'Arma de fogo',
      serie: '77',
      especificacoes: { validadeCR: '2999-01-01' },
    })
    await banco.gravar(`${RAIZ}/ativos/colete`, {
      categoria: 'Colete balístico',
      serie: '12',
      especificacoes: { validadeCA: '2999-01-01' },
    })
    const central = await abrir('operacoes', '/app/escoltas')
    const { id, link } = await planejar(central, nome)
    // Reads the database again at each call, so a poll sees later writes instead of a copy taken
    // at the start.
    const missao = async () => (await banco.ler<Escolta>(`${RAIZ}/escoltas/${id}`))!
    const eventos = async () =>
      (await banco.buscar<EventoDeEscolta>(`${RAIZ}/escoltas_eventos`, { filtros: [['escoltaId', '==', id]] })).map(
        ({ tipo }) => tipo,
      )

    const celular = await abrir('colaborador', '/app/minha-escolta', {
      ...TELEFONE,
      ...ABRE_SEM_REDE,
      ...camera.aparelho,
    })
    const { codigo } = await missao()
    await celular.getByRole('button', { name: new RegExp(codigo) }).click(DEMORA)
    await celular.getByText('Confirmar a arma e o colete').click(DEMORA)
    await material(celular, 'Quem entregou o material a você')
    // The step in the list and the button that confirms it carry the same text, so the last one on
    // the page is taken.
    await botao(celular, 'Confirmar a arma e o colete').last().click()
    await celular.getByText('Arma e colete confirmados', { exact: true }).waitFor(DEMORA)
    await celular.getByText('Vistoria da viatura ESC1A23').click()
    await vistoriar(celular, 45_010)
    // This stored id is what makes passosDaSaida show the inspection as done, so the test waits
    // for it before going on to the start.
    await expect.poll(async () => (await missao()).vistorias?.viatura?.retiradaId, DEMORA).toBeTruthy()
    await celular.getByRole('button', { name: /Iniciar a missão/ }).click(DEMORA)
    await botao(celular, `Ler rosto de ${nome}`).click(DEMORA)
    await celular.getByText('Conferido').waitFor(DEMORA)
    await botao(celular, 'Iniciar a missão').last().click()

    const naCentral = central.getByLabel('Eventos da missão')
    await expect(naCentral.getByText('Missão iniciada')).toBeVisible(DEMORA)
    await botao(celular, 'Passei por Pedágio').click(DEMORA)
    const cliente = await abrir('ninguem', link, CELULAR)
    await cliente.getByLabel('Seu e-mail').fill(CLIENTE, DEMORA)
    await botao(cliente, 'Receber o código').click()
    await cliente.getByLabel('Código recebido').waitFor(DEMORA)
    // Recipient and six-digit code must both match, so another letter is not mistaken for this
    // one. It gives undefined until the mail arrives, hence the poll.
    const carta = () => smtp.cartas.find(({ para, texto }) => para.includes(CLIENTE) && /\b\d{6}\b/.test(texto))
    await expect.poll(carta, DEMORA).toBeDefined()
    await cliente.getByLabel('Código recebido').fill(/\b\d{6}\b/.exec(carta()!.texto)![0])
    await botao(cliente, 'Abrir o relatório').click()
    await expect(cliente.getByText('A escolta está a caminho.')).toBeVisible(DEMORA)

    // Sem sinal, a parada espera no telefone, também com a página recarregada, e vai sozinha.
    await cortarRede(celular)
    await botao(celular, 'Parei').click()
    await botao(celular, 'Abastecimento').click()
    await expect(celular.getByText(/^Parada guardada no aparelho \(Abastecimento\)/)).toBeVisible(DEMORA)
    // Reloaded while still offline, so the stop can only come back from what the phone has stored,
    // not from the page's memory.
    await celular.reload()
    await expect(celular.getByText(/^Parada: Abastecimento/)).toBeVisible(DEMORA)
    await celular.context().setOffline(false)
    await expect(naCentral.getByText(/Abastecimento/)).toBeVisible(DEMORA)
    // O pedido chega também a quem está na lista, ao lado da missão de outro dia.
    await botao(celular, 'Ver todas as missões').click()
    // The request is written straight into the mission, with five minutes to answer, so the test
    // need not wait for one to fall due.
    await banco.atualizar(`${RAIZ}/escoltas/${id}`, {
      provaVida: {
        proximaEm: '',
        pendenteDesde: agora(),
        pendenteAte: agora(5 * 60_000),
        contagem: 1,
      },
    })
    await botao(celular, 'Estou bem').waitFor(DEMORA)
    await botao(celular, 'Estou bem').click()
    await expect(botao(celular, 'Estou bem')).toBeHidden(DEMORA)
    await celular.getByRole('button', { name: new RegExp(codigo) }).click()
    const panico = botao(celular, 'Segure 3 segundos para pânico')
    // The mouse is pressed wherever the pointer is, so it must hover over the button first. It is
    // released only after the outcome reads "chegou", because letting go early cancels the alert.
    await panico.hover()
    await celular.mouse.down()
    await expect(panico.locator('[data-desfecho]')).toHaveAttribute('data-desfecho', 'chegou', DEMORA)
    await celular.mouse.up()
    await expect(naCentral.getByText(/Pânico/)).toBeVisible(DEMORA)
    // The desk has already shown the alert, so its absence here is not a matter of delay: the
    // phone's own history must stay silent about it. The step up to the parent takes in the whole
    // block, not just the heading.
    await expect(celular.getByText('O que já aconteceu').locator('..')).not.toContainText('Pânico')
    // Sorted, because the order of arrival does not matter here. The exact list also proves that
    // the stop kept offline through a reload went up once, not twice.
    await expect
      .poll(async () => (await eventos()).toSorted(), DEMORA)
      .toEqual(['criada', 'estou_bem', 'iniciada', 'panico', 'parada', 'ponto'])

    await botao(celular, 'Entregar a carga').click()
    await celular.getByLabel('Quem recebeu').fill('Carlos Dias')
    // The signature alone is proof enough: errosDaEntrega asks for a photo only when nothing was
    // drawn.
    await botao(celular, 'Assinar na tela').click()
    await assinar(celular, 'Usar esta assinatura')
    await botao(celular, 'Registrar a entrega').click()
    await celular.getByText('Devolver a arma e o colete').click(DEMORA)
    await material(celular, 'Quem está recebendo o material de volta')
    await celular.getByRole('radio', { name: 'Sim, íntegro' }).click()
    await botao(celular, 'Confirmar a devolução').click()
    await celular.getByText('Vistoria de devolução da ESC1A23').click(DEMORA)
    await vistoriar(celular, 45_060)
    await celular.getByRole('button', { name: /Encerrar a missão/ }).click(DEMORA)
    await botao(celular, 'Encerrar a missão').last().click()
    // Closing is confirmed in the database before the client reloads, otherwise the page could
    // come back without the sign-off form.
    await expect.poll(async () => (await missao()).status, DEMORA).toBe('encerrada')

    await cliente.reload()
    await cliente.getByLabel('Seu nome').fill('Bia Nunes', DEMORA)
    await botao(cliente, 'Assinar na tela').click()
    await assinar(cliente, 'Usar esta assinatura')
    // A wrong counter-password must be refused without losing the name and the signature, as only
    // this field is filled in again for the second try.
    await cliente.getByLabel('Contra-senha').fill('rosa')
    await botao(cliente, 'Dar baixa').click()
    await expect(cliente.getByText(/^A contra-senha não confere/)).toBeVisible(DEMORA)
    await cliente.getByLabel('Contra-senha').fill('girassol')
    await botao(cliente, 'Dar baixa').click()
    await expect(cliente.getByText(/^Baixa dada por Bia Nunes/)).toBeVisible(DEMORA)

    await expect(central.getByText(/^Baixa dada pelo cliente — Bia Nunes/)).toBeVisible(DEMORA)
    // The wait for the new window starts before the click; the other way round, a window that
    // opens quickly would be missed.
    const [papel] = await Promise.all([central.waitForEvent('popup'), botao(central, 'Relatório').click()])
    await expect(papel.getByText('Deu a baixa do serviço pelo cliente')).toBeVisible(DEMORA)
    for (const dito of ['Parada · Abastecimento', 'Pânico', 'Guarnição reduzida', 'Recebido por'])
      await expect(papel.getByText(dito).first()).toBeVisible()
  },
)
