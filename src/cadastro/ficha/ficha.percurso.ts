/*
 * Drives the ficha in a real browser and compares what the screen says with what the server's
 * database holds. The journeys cover half-typed dates, saving without network, refusals that
 * arrive late and the narrow phone screen. The offline ones share a sequence: load what is needed
 * while connected, cut the network, save, then reconnect and poll until the write lands. Records
 * such as pessoa-061 must already exist in the seeded data.
 */
import { cortarRede } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

const aba = (pagina: Page, name: string) => pagina.getByRole('radio', { name }).click()
/**
 * The button has one name for a new ficha and another for an existing one; the anchors keep longer
 * names out.
 */
const salvar = (pagina: Page) => pagina.getByRole('button', { name: /^(Salvar|Cadastrar)$/ }).click()
const ESTREITO = { viewport: { width: 360, height: 640 } }
/**
 * Sending starts some time after reconnecting, so these waits get 30 seconds.
 */
const VOLTA_DA_REDE = { timeout: 30_000 }

percurso(
  'uma data pela metade não apaga a guardada, nem de outra aba nem pelo teclado',
  async ({ abrir, servidor }) => {
    const ler = () => servidor.meios.banco.ler(`${RAIZ}/funcionarios/pessoa-061`)
    // Snapshot taken before any typing, to prove later that the refused saves wrote nothing.
    const antes = await ler()
    const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-061&aba=contrato')
    const admissao = rh.getByLabel('Admissão')
    // The year has two digits, so the date is incomplete.
    await admissao.fill('15/03/19')
    // Both ways of saving are tried from another tab. Each must bring the person back to the
    // hidden field, which also leaves the page ready for the next round.
    for (const gesto of [() => salvar(rh), () => rh.keyboard.press('Control+s')]) {
      await aba(rh, 'Endereço')
      await expect(admissao).toBeHidden()
      await gesto()
      await expect(admissao).toBeFocused()
      await expect(rh.getByText('Faltam números')).toBeVisible()
    }
    await admissao.fill('15/03/2019')
    await aba(rh, 'Dados pessoais')
    const nascimento = rh.getByLabel(/^(Data de n|N)ascimento$/)
    // A complete date but in the future, so this time the refusal is about the value.
    await nascimento.fill('01/01/2099')
    await salvar(rh)
    await expect(nascimento).toBeFocused()
    // The admission was already valid by now, yet it was not saved either: one bad field holds
    // back the whole ficha.
    expect(await ler()).toEqual(antes)

    await nascimento.fill('01/01/1990')
    await salvar(rh)
    await rh.getByText('Ficha salva.').waitFor()
    expect(await ler()).toMatchObject({ admissao: '2019-03-15', dataNasc: '1990-01-01' })
  },
)

/**
 * Leaves the page offline with the admission waiting on the device; the caller has to reconnect.
 */
async function admitirSemRede(rh: Page, nome: string, cpf: string) {
  // Without a listener, Playwright dismisses dialogs, which would answer no to any confirmation.
  rh.on('dialog', pergunta => pergunta.accept())
  await rh.getByLabel(/^Nome completo/).fill(nome)
  await rh.getByLabel('CPF').fill(cpf)
  await aba(rh, 'Contrato')
  await rh.getByLabel('Entrada', { exact: true }).fill('0830')
  // Cut only after the form is filled, so that the save itself is what meets the missing network.
  await cortarRede(rh)
  await salvar(rh)
  await rh.getByText('a gravação espera neste aparelho').waitFor()
}

percurso('a admissão sem rede sobe com a escala, ainda que se recarregue logo', async ({ abrir, servidor }) => {
  const rh = await abrir('rh', '/app/funcionarios?ficha=nova', ABRE_SEM_REDE)
  await admitirSemRede(rh, 'Joaquim Prado', '417.385.296-73')
  // Reloading while offline discards the page's memory; what reaches the server afterwards must
  // have been kept on the device.
  await rh.reload()
  await rh.context().setOffline(false)
  const buscar = (colecao: string, campo: string) =>
    servidor.meios.banco.buscar(`${RAIZ}/${colecao}`, { filtros: [[campo, '==', 'Joaquim Prado']] })
  // The typed 0830 has to arrive as 08:30, in exactly one escala.
  await expect.poll(() => buscar('escalas', 'funcionarioNome'), VOLTA_DA_REDE).toMatchObject([{ horaEntrada: '08:30' }])
  // Read once, without polling: the person must be there by the time the escala is, and not in
  // duplicate.
  expect(await buscar('funcionarios', 'nome')).toHaveLength(1)
})

percurso('sem rede, mudam juntas a agência e a entrada de uma ficha só vista na lista', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const lotacoes = () =>
    banco.buscar<{ horaEntrada: string }>(`${RAIZ}/escalas`, { filtros: [['funcionarioId', '==', 'pessoa-061']] })
  const antes = await lotacoes()
  const { nome } = (await banco.ler<{ nome: string }>(`${RAIZ}/funcionarios/pessoa-061`))!
  // Opens a different person's ficha, so that pessoa-061 is seen only in the list before the
  // network goes.
  const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-060&aba=contrato', ABRE_SEM_REDE)
  rh.on('dialog', pergunta => pergunta.accept())
  await rh.getByLabel('Admissão').waitFor()
  await rh.getByRole('main').getByRole('button', { name: 'Colaboradores' }).click()
  await rh.getByPlaceholder(/^Nome,/).fill(nome)
  await expect(rh.getByRole('article').first()).toContainText(nome)
  await expect(rh.getByRole('article').first()).not.toContainText('Reserva técnica')
  await cortarRede(rh)
  await rh.getByRole('button', { name: nome, exact: true }).click()
  await rh.getByLabel(/^Nome completo/).waitFor()
  await aba(rh, 'Contrato')
  await rh.getByLabel('Agência').fill('4321')
  // Waits for the stored entry time to appear offline before typing over it.
  await expect(rh.getByLabel('Entrada', { exact: true })).toHaveValue(antes[0]!.horaEntrada)
  await rh.getByLabel('Entrada', { exact: true }).fill('0835')
  await salvar(rh)
  await rh.getByText('a gravação espera neste aparelho').waitFor()
  await rh.reload()
  await rh.context().setOffline(false)
  // Matching the id and a single element shows that the existing escala was changed and no second
  // one created.
  await expect.poll(lotacoes, VOLTA_DA_REDE).toMatchObject([{ id: antes[0]!.id, horaEntrada: '08:35' }])
  await expect.poll(() => banco.ler(`${RAIZ}/funcionarios/pessoa-061`)).toMatchObject({ agencia: '4321' })
})

percurso('sem rede, a ficha que o aparelho nunca leu não passa por excluída', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-060', ABRE_SEM_REDE)
  await rh.getByLabel(/^Nome completo/).waitFor()
  await cortarRede(rh)
  // The path is absolute, so only the origin of the current address is reused.
  await rh.goto(new URL('/app/funcionarios?ficha=ninguem', rh.url()).href)
  await rh.getByText('Esta ficha não está neste aparelho').waitFor()
  await rh.context().setOffline(false)
  // The same page, with no reload, must move from not knowing to knowing once the server can
  // answer.
  await rh.getByText('Esta ficha não existe mais').waitFor(VOLTA_DA_REDE)
})

percurso('quem saiu da ficha fica sabendo que o CPF admitido sem rede foi recusado', async ({ abrir }) => {
  const cpf = '417.385.296-73'
  const rh = await abrir('rh', '/app/funcionarios?ficha=nova', ABRE_SEM_REDE)
  await admitirSemRede(rh, 'Joaquim Prado', cpf)
  // Leaves the ficha while the write is still waiting, so the refusal can no longer be shown in
  // the form.
  await rh.getByRole('main').getByRole('button', { name: 'Colaboradores' }).click()
  await expect(rh.getByLabel(/^Nome completo/)).toHaveCount(0)

  // A second session registers the same CPF online first, which makes the waiting admission the
  // one refused.
  const admin = await abrir('admin', '/app/funcionarios?ficha=nova')
  await admin.getByLabel(/^Nome completo/).fill('Joaquim N. Prado')
  await admin.getByLabel('CPF').fill(cpf)
  await salvar(admin)
  await admin.getByText('foi cadastrado(a)').waitFor()

  // O que se recusa logo, conta-o a ficha; o que já esperava, o aviso que fica.
  await rh.waitForTimeout(2_500)
  await rh.context().setOffline(false)
  const aviso = rh.getByRole('alert').filter({ hasText: 'O servidor recusou' })
  // The long wait goes on the first text; the second is then read from the same alert.
  await expect(aviso).toContainText('Colaborador "Joaquim Prado"', VOLTA_DA_REDE)
  await expect(aviso).toContainText('Já existe um cadastro com este CPF: Joaquim N. Prado.')
})

percurso('no celular os nomes se leem inteiros, e as férias se lançam e saem em duas folhas', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios', ESTREITO)
  const nomes = rh.locator('article button[title].font-semibold')
  await nomes.first().waitFor()
  // A scrollWidth above clientWidth means the name is cut off; at 360 pixels none may be.
  expect(await nomes.evaluateAll(todos => todos.filter(nome => nome.scrollWidth > nome.clientWidth).length)).toBe(0)

  await rh.goto(new URL('/app/funcionarios?ficha=pessoa-021&aba=contrato', rh.url()).href)
  await rh.getByLabel('Admissão').waitFor()
  await expect(rh.locator('[data-titulo-da-secao]').first(), 'sob o título da página').toHaveJSProperty('tagName', 'H3')
  await aba(rh, 'Férias')
  await rh.getByRole('button', { name: 'Lançar férias' }).click()
  const lancar = rh.getByRole('dialog').getByRole('button', { name: 'Lançar férias' })
  // Ratio 1 demands the whole button on screen, without scrolling, in a window 640 pixels high.
  await expect(lancar).toBeInViewport({ ratio: 1 })
  await lancar.click()
  await rh.getByText('Férias lançadas').waitFor()
  // Listening starts before the click, otherwise the popup could open unnoticed; it is awaited
  // only afterwards.
  const aberto = rh.waitForEvent('popup')
  await rh
    .getByRole('button', { name: /recibo/i })
    .first()
    .click()
  const recibo = await aberto
  await recibo.getByText('Prévia — confira').first().waitFor()
  // The preview must show no amount in reais, that is, no "R$ " followed by a digit.
  expect(await recibo.locator('body').textContent()).not.toMatch(/R\$ \d/)
  const pdf = await recibo.pdf({ preferCSSPageSize: true })
  // Reading as latin1 gives one character per byte, so the binary file can be searched. The \b
  // keeps "/Type /Pages", the node that groups the pages, out of the count of two.
  expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(2)
})
