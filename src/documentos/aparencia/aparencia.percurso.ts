/*
 * Walks through the layout centre in a real browser with two people: an admin who draws and saves
 * the general theme, and someone from HR who prints papers from an employee record. Each save by
 * the admin is checked in a paper opened by the other session. The steps depend on one another:
 * the first header, then the second, then the return to the first through the version list.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

const PONTO_VERMELHO =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg=='

/**
 * Saves and confirms in the dialog, then waits for the success message. It runs three times in
 * this walk, so it first waits for the message of the previous save to vanish; otherwise that old
 * message would satisfy the final wait before the new save had finished.
 */
async function salvarTema(admin: Page) {
  const salvo = admin.getByText('Tema geral salvo — já vale para os papéis que o seguem.')
  await expect(salvo).toHaveCount(0)
  await admin.getByRole('button', { name: 'Salvar', exact: true }).click()
  await admin.getByRole('dialog').getByRole('button', { name: 'Salvar o tema geral' }).click()
  await salvo.waitFor()
}

/**
 * Starts listening for the popup before running the action that opens it. Awaiting the click first
 * could miss a window that opens at once.
 */
async function papelAberto(rh: Page, abrir: () => Promise<void>): Promise<Page> {
  const aberto = rh.waitForEvent('popup')
  await abrir()
  return aberto
}

percurso(
  'o cabeçalho desenhado volta depois de recarregar, sai no aviso de férias e na suspensão, e o de antes também volta',
  async ({ abrir }) => {
    const admin = await abrir('admin', '/app/central-layout')
    await admin.getByRole('button', { name: 'Desenhar' }).click()
    await admin.getByRole('button', { name: 'Inserir' }).click()
    await admin.getByRole('menuitem', { name: 'Texto', exact: true }).click()
    const texto = admin.getByRole('textbox', { name: 'Texto', exact: true })
    await texto.fill('Primeiro cabeçalho')
    await admin.getByLabel('Imagem do papel').setInputFiles({
      name: 'carimbo.png',
      mimeType: 'image/png',
      buffer: Buffer.from(PONTO_VERMELHO, 'base64'),
    })
    await admin.getByRole('button', { name: 'carimbo.png', exact: true }).waitFor()
    // The uploaded image is removed again, so the saved header carries the text alone. The next
    // click selects the text, so that the X field read below is the text's.
    await admin.getByRole('button', { name: 'Apagar' }).click()
    await admin.getByRole('button', { name: 'Texto', exact: true }).click()
    // Arrastado de verdade: do meio da faixa para o alto, à esquerda.
    const faixa = (await admin.getByRole('application').boundingBox())!
    const x = faixa.x + faixa.width / 2
    const y = faixa.y + faixa.height / 2
    const posicao = admin.getByLabel(/^X \(da esquerda\)/)
    const antes = await posicao.inputValue()
    await admin.mouse.move(x, y)
    await admin.mouse.down()
    // Moves 60 to the left and 10 up in four steps, so the page receives intermediate mouse moves
    // as in a hand-made drag.
    await admin.mouse.move(x - 60, y - 10, { steps: 4 })
    await admin.mouse.up()
    await expect(posicao).not.toHaveValue(antes)

    // Nothing has been saved yet: the text that returns after the reload can only come from the
    // recovered draft.
    await admin.reload()
    await admin.getByRole('button', { name: 'Recuperar' }).click()
    await admin.getByRole('button', { name: 'Texto', exact: true }).click()
    await expect(texto).toHaveValue('Primeiro cabeçalho')
    await salvarTema(admin)

    await escolher(admin, 'Papel', 'Aviso de férias')
    await admin.getByRole('radio', { name: 'Textos' }).click()
    await admin.getByLabel('Título do papel').fill('Aviso de descanso')
    // Tries to leave with unsaved texts and chooses to stay. The save that follows shows that the
    // edit was still there.
    await admin.getByRole('link', { name: 'Central de Layout' }).click()
    await admin.getByRole('button', { name: 'Continuar editando' }).click()
    await admin.getByRole('button', { name: 'Salvar os textos' }).click()
    await admin.getByText('Textos de "Aviso de férias" salvos.').waitFor()

    const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-021&aba=ferias')
    await rh.getByRole('button', { name: 'Lançar férias' }).click()
    await rh.getByRole('dialog').getByRole('button', { name: 'Lançar férias' }).click()
    // Kept as a function because the same notice is printed again at the end, after the theme has
    // gone back.
    const imprimirAviso = () => rh.getByRole('button', { name: 'Imprimir aviso' }).first().click()
    const aviso = await papelAberto(rh, imprimirAviso)
    await aviso.getByText('Primeiro cabeçalho').first().waitFor()
    await aviso.getByText('Aviso de descanso').first().waitFor()

    await navegar(admin, '/app/central-layout')
    await admin.getByRole('button', { name: 'Texto', exact: true }).click()
    await texto.fill('Segundo cabeçalho')
    await salvarTema(admin)

    await rh.getByRole('button', { name: 'Imprimir', exact: true }).click()
    await rh.getByRole('menuitem', { name: 'Medida disciplinar' }).click()
    await escolher(rh, 'Medida', 'Suspensão de 3 dias')
    await rh.getByLabel(/^Dia do fato/).fill('21/12/2026')
    await rh.getByLabel(/^O que aconteceu/).fill('Saiu do posto antes da rendição.')
    await rh.getByLabel(/^Primeiro dia da suspensão/).fill('04/01/2027')
    // The last day counts the first: three days from 04/01 are 04, 05 and 06.
    await rh.getByText('Último dia: 06/01/2027.').waitFor()
    const suspensao = await papelAberto(rh, () => rh.getByRole('button', { name: 'Gerar o documento' }).click())
    await suspensao.getByText('Segundo cabeçalho').first().waitFor()
    await suspensao.getByText('04/01/2027 a 06/01/2027 (3 dias)').waitFor()

    await admin.getByRole('radio', { name: 'Versões' }).click()
    // The newest version carries a badge instead of this button, so the first button belongs to
    // the save before it, the one with the first header. Loading it changes only the editor, hence
    // the save that follows.
    await admin.getByRole('button', { name: 'Voltar a esta' }).first().click()
    await salvarTema(admin)
    // O desenho chega à outra tela um instante depois.
    await expect(async () => {
      // Each attempt opens a new window, since one already printed with the second header would
      // not change. The short timeout ends a stale attempt quickly so that another can start.
      const outro = await papelAberto(rh, imprimirAviso)
      await outro.getByText('Primeiro cabeçalho').first().waitFor({ timeout: 5_000 })
    }).toPass()
  },
)
