/*
 * Drives two browser journeys through service orders, checking what the server stored as well as
 * what the screen shows. The first opens a weekly order from a contract, has it accepted, reopens
 * it and has it accepted again, to prove that the series gains a single successor. The second does
 * the field work with the network cut, then waits for the order and its files to arrive once the
 * connection returns. Both use the same photo, button lookup and signature stroke; the pause and
 * the refused request for acceptance are tried only in the first.
 */
import { cortarRede, escolher, navegar, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Contrato } from '@/faturamento/tipos'
import type { OrdemServico } from './ordemDeServico'

// Three minutes per test leave room for the offline journey, whose three final polls may take up
// to 30 seconds each.
percurso.describe.configure({ timeout: 180_000 })

/**
 * Also the key by which the first journey picks its own orders out of the contract's others. The
 * successor has to carry the same title, or the later count of two would fail.
 */
const TITULO = 'Poda do percurso'
const FOTO = {
  name: 'foto.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

/**
 * Without `exact`, Playwright accepts a substring in any letter case, so a longer label containing
 * the same word would match too.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })

const assinar = (pagina: Page) => riscar(pagina.getByRole('dialog').locator('canvas'))

/**
 * Takes an order that is ready to start through to a signed acceptance. With `ultima` true it
 * skips the pause, the refusal and the photo: a reopened order keeps the photo from its first
 * round, and only the checklist has to be ticked again.
 */
async function executarEAceitar(pagina: Page, ultima: boolean): Promise<void> {
  await botao(pagina, 'Iniciar').click()
  if (!ultima) {
    await botao(pagina, 'Pausar').click()
    await escolher(pagina, 'Motivo', 'Chuva ou mau tempo')
    // Looked up inside the dialog because the button that opened it has the same name.
    await pagina.getByRole('dialog').getByRole('button', { name: 'Pausar', exact: true }).click()
    await expect(pagina.getByText('Pausada: Chuva ou mau tempo')).toBeVisible()
    await botao(pagina, 'Retomar').click()
    // Sem a conferência e sem a foto, não se entrega.
    await botao(pagina, 'Pedir o aceite').click()
    await expect(pagina.getByText('Faltam 2 itens obrigatórios do checklist. Falta a foto')).toBeVisible()
    // The wait for the file chooser is set up before the click; set up afterwards, it could miss
    // the event and hang until the timeout.
    const [escolha] = await Promise.all([
      pagina.waitForEvent('filechooser'),
      botao(pagina, 'Anexar foto de depois').click(),
    ])
    await escolha.setFiles(FOTO)
    await expect(pagina.getByAltText('Foto de depois')).toBeVisible()
  }
  // These two are the mandatory items that the refusal counted. The third stays unticked on
  // purpose, so 2 of 3 must be enough to ask for acceptance.
  for (const item of ['Grama cortada e bordas acertadas', 'Material cortado recolhido'])
    await pagina.getByText(item, { exact: true }).click()
  await expect(pagina.getByText('Conferência (2 de 3)')).toBeVisible()
  await botao(pagina, 'Pedir o aceite').click()
  await botao(pagina, 'Concluir').click()
  await pagina.getByLabel('Quem recebeu o serviço').fill('Lúcia Amaral')
  await pagina.getByRole('radio', { name: '4 de 5' }).click()
  await botao(pagina, 'Assinar com o dedo').click()
  await assinar(pagina)
  await botao(pagina, 'Confirmar aceite').click()
  // O histórico de uma ordem reaberta mostra também a assinatura de antes.
  const aceite = pagina.locator('.cartao').filter({ has: pagina.getByRole('heading', { name: 'Aceite do cliente' }) })
  await expect(aceite.getByAltText('Assinatura de Lúcia Amaral')).toBeVisible()
}

percurso(
  'do contrato à ordem semanal aceita pelo cliente, que abre a próxima uma vez só',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const [contrato] = await banco.buscar<Contrato>(`${RAIZ}/contratos`, { filtros: [['numero', '==', 'CT-0005']] })
    // Reads the database afresh on each call, so it can be polled. Sorting by number puts the
    // original order at index 0 and its successor at index 1.
    const ordens = async () =>
      (await banco.buscar<OrdemServico>(`${RAIZ}/ordens_servico`, { filtros: [['contratoId', '==', contrato!.id]] }))
        .filter(({ titulo }) => titulo === TITULO)
        .sort((a, b) => a.numero.localeCompare(b.numero))

    const ficha = `/app/contratos?contrato=${contrato!.id}`
    const central = await abrir('admin', ficha)
    await central.getByRole('radio', { name: 'Operação' }).click()
    await central.getByRole('link', { name: 'Nova ordem' }).click()
    await escolher(central, 'Modelo', 'Jardinagem')
    const formulario = central.getByRole('dialog')
    // The journey never types a place, so the form has to bring one by itself. Waiting for it also
    // holds back the typing that follows.
    await expect(formulario.getByLabel('Local do serviço')).not.toHaveValue('')
    await formulario.getByLabel('Título').fill(TITULO)
    await formulario.getByLabel('Repetir a cada (dias)').fill('7')
    await botao(central, 'Abrir a ordem').click()
    await expect(central.getByRole('heading', { name: TITULO })).toBeVisible()
    // A lista não volta a oferecer a ordem que acabou de se abrir.
    await botao(central, 'Todas as ordens').click()
    await central.getByRole('cell', { name: TITULO }).click()

    await botao(central, 'Agendar').click()
    await central.getByRole('dialog').getByRole('button', { name: 'Agendar', exact: true }).click()
    await executarEAceitar(central, false)
    await expect(central.getByText('Ver a próxima ordem desta série')).toBeVisible()
    // Read once, without polling, because the link to the next order is already on screen. Any
    // third order of the series would land in `outras` and fail the next check.
    const [feita, proxima, ...outras] = await ordens()
    expect(outras).toEqual([])
    expect(feita).toMatchObject({ situacao: 'concluida', proximaOsId: proxima!.id, aceite: { nota: 4 } })
    expect(proxima).toMatchObject({ situacao: 'agendada', origem: 'recorrente' })

    await botao(central, 'Reabrir').click()
    await central.getByLabel('Motivo').fill('Faltou o canteiro da rua')
    await central.getByRole('dialog').getByRole('button', { name: 'Reabrir', exact: true }).click()
    // Reopening clears the ticks, from 2 of 3 back to 0 of 3, which is why the helper ticks the
    // items again.
    await expect(central.getByText('Conferência (0 de 3)')).toBeVisible()
    await executarEAceitar(central, true)
    await expect.poll(async () => (await ordens())[0]!.situacao).toBe('concluida')
    // The count comes after the triggers settle, otherwise a second successor created late would
    // go unnoticed.
    await servidor.meios.gatilhos.esperar()
    expect(await ordens()).toHaveLength(2)

    await navegar(central, ficha)
    await central.getByRole('radio', { name: 'Operação' }).click()
    await expect(central.getByRole('link', { name: TITULO })).toHaveCount(2)
  },
)

percurso(
  'sem sinal, a ordem se faz até a assinatura do cliente, e chega inteira depois',
  async ({ abrir, servidor }) => {
    const { banco, arquivos } = servidor.meios
    const ler = async () => {
      const filtros: ['titulo', '==', string][] = [['titulo', '==', 'Infiltração no vestiário']]
      return (await banco.buscar<OrdemServico>(`${RAIZ}/ordens_servico`, { filtros }))[0]!
    }
    const { id, checklist } = await ler()
    const celular = await abrir('operacoes', `/app/ordens-servico?os=${id}`, { ...CELULAR, ...ABRE_SEM_REDE })
    await expect(celular.getByRole('heading', { name: 'Infiltração no vestiário' })).toBeVisible()
    // The order must be on screen before the cut, since nothing more can be fetched from here
    // until the connection is restored.
    await cortarRede(celular)

    for (const { texto } of checklist) await celular.getByText(texto, { exact: true }).click()
    await expect(celular.getByText(`Conferência (${checklist.length} de ${checklist.length})`)).toBeVisible()
    const [escolha] = await Promise.all([
      celular.waitForEvent('filechooser'),
      botao(celular, 'Anexar foto de depois').click(),
    ])
    await escolha.setFiles(FOTO)
    await expect(celular.getByAltText('Foto de depois')).toBeVisible()
    await botao(celular, 'Pedir o aceite').click()
    await botao(celular, 'Concluir').click()
    await celular.getByLabel('Quem recebeu o serviço').fill('Lúcia Amaral')
    await botao(celular, 'Assinar com o dedo').click()
    await assinar(celular)
    await botao(celular, 'Confirmar aceite').click()
    await expect(celular.getByAltText('Assinatura de Lúcia Amaral')).toBeVisible()

    // Still offline at this point, so the signature can only reappear from what the device itself
    // has stored, not from the page's memory.
    await celular.reload()
    await expect(celular.getByAltText('Assinatura de Lúcia Amaral')).toBeVisible()
    await celular.context().setOffline(false)
    await expect.poll(async () => (await ler()).situacao, { timeout: 30_000 }).toBe('concluida')
    const { evidencias, aceite } = await ler()
    // Files are polled apart from the document, which may arrive before them. A read that rejects
    // becomes null, so the poll tries again instead of failing. The last evidence is the photo
    // just attached.
    for (const caminho of [evidencias.at(-1)!.url, aceite!.assinaturaUrl!])
      await expect.poll(() => arquivos.ler(caminho).catch(() => null), { timeout: 30_000 }).not.toBeNull()
  },
)
