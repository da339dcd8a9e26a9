/*
 * Presses keys instead of clicking and checks where the focus lands. One walk tabs through a
 * screen looking for fields hidden under a sticky bar, then follows a drawer from opening to
 * closing; the other pays a bill and checks that the Tab order carries on from where it was.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Locator, type Page } from '@playwright/test'

/** O que ficou por baixo de uma barra presa ao pé da tela, de tudo aquilo em que o Tab para. */
async function camposTapados(pagina: Page): Promise<string[]> {
  const tapados: string[] = []
  // Starting from the main area itself, the first Tab falls on the first stop inside it.
  await pagina.locator('main').focus()
  for (;;) {
    await pagina.keyboard.press('Tab')
    const campo = await pagina.evaluate(() => {
      const { activeElement } = document
      // Focus outside the main area, or nowhere, ends the walk; without this the loop would have
      // no end.
      if (!activeElement?.closest('main')) return null
      const { left, top, height } = activeElement.getBoundingClientRect()
      // Probes a point 5 pixels in from the left edge, halfway down: a field at left 100, top 600
      // and height 40 is tested at (105, 620).
      const porCima = document.elementFromPoint(left + 5, top + height / 2)?.closest('.sticky')
      // A button that lives inside the bar is not covered by it, hence the contains check.
      return { nome: activeElement.outerHTML, tapado: !!porCima && !porCima.contains(activeElement) }
    })
    if (!campo) return tapados
    if (campo.tapado) tapados.push(campo.nome)
  }
}

// Nos primeiros dias de um mês, a semana começa num que já se pode ter fechado, e a falta faria outra pergunta.
percurso.use({ agora: '2026-11-30 18:00' })

percurso('só com o teclado, vê-se o campo em que se está, e cada passo de uma gaveta se ouve', async ({ abrir }) => {
  const pagina = await abrir('admin', '/app/alcadas')
  await assentar(pagina)
  // Comparing the whole list, not its length, makes a failure show the HTML of the covered fields.
  expect(await camposTapados(pagina)).toEqual([])

  await navegar(pagina, '/app/agenda-escala')
  const dia = pagina.getByRole('button', { name: /: Tudo coberto/ }).first()
  const titulo = pagina.getByRole('dialog').getByRole('heading', { level: 3 })
  // "Acervo, 28/12": com a falta, deixa de estar coberto.
  const qual = (await dia.getAttribute('aria-label'))!.split(':')[0]
  await dia.press('Enter')
  // Focus moves to the heading of each step and, for the absence form, to its region, so that a
  // screen reader announces the change.
  await expect(titulo).toBeFocused()
  await pagina.getByRole('button', { name: 'Lançar falta' }).first().press('Enter')
  await expect(pagina.getByRole('region', { name: /^Falta de / })).toBeFocused()
  await escolher(pagina, 'Motivo', 'Falta sem justificativa')
  await pagina.getByRole('button', { name: 'Lançar a falta' }).press('Enter')
  await expect(titulo).toBeFocused()
  await pagina.keyboard.press('Escape')
  // Looked up by the part of the name that does not change: dia is evaluated again on each use and
  // would now find another day.
  await expect(pagina.getByRole('button', { name: qual })).toBeFocused()
})

percurso('paga a conta, o botão dela some, e o Tab segue para a seguinte', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/despesas')
  await assentar(pagina)
  const linha = pagina
    .locator('tr')
    .filter({ has: pagina.getByRole('button', { name: 'Dar baixa' }) })
    .first()
  const primeiraFrase = async (lugar: Locator) => (await lugar.innerText()).split('\n')[0]!
  // Both names are read before paying: afterwards the row loses its button, and linha would point
  // to another one.
  const [conta, seguinte] = [await primeiraFrase(linha), await primeiraFrase(linha.locator('+ tr'))]
  await linha.getByRole('button', { name: 'Dar baixa' }).press('Enter')
  const janela = pagina.getByRole('dialog', { name: 'Dar baixa' })
  await expect(janela).toHaveAccessibleDescription(new RegExp(`^${conta} · em aberto`))
  await janela.getByRole('button', { name: 'Registrar o pagamento' }).press('Enter')
  // The button that opened the window no longer exists, so the focus falls back to the main area.
  await expect(pagina.getByRole('main', { name: 'Contas a Pagar' })).toBeFocused()
  await pagina.keyboard.press('Tab')
  // Tab goes on to the row after the paid one instead of starting again from the top.
  await expect(pagina.locator('tr').filter({ hasText: seguinte })).toBeFocused()
})
