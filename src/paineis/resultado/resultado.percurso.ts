/*
 * Drives the BI screen as a finance user: it presses three indicators in turn and compares the
 * value on each with the sum of the list below, then exports and inspects the page that opens. One
 * client is renamed to a piece of HTML before the screen opens, so the export has to render that
 * name as plain text.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Fatura } from '@/faturamento/tipos'

percurso.use({ agora: '2026-11-30 18:00' })

/** A lista só desenha o que está perto da tela. */
const ALTA = { width: 1280, height: 6_000 }

/**
 * Keeps digits alone, so "R$ 1.234,56" becomes 123456 cents and sums stay in integers.
 */
const centavos = (texto: string): number => Number(texto.replace(/\D/g, ''))

percurso('cada valor do BI é a soma da sua lista, e o papel mostra um nome como texto', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const [devedora] = (await banco.buscar<Fatura>(`${RAIZ}/faturas`)).filter(({ status }) => status === 'Emitida')
  const nome = '<img src=x onerror=alert(1)>'
  await banco.atualizar(`${RAIZ}/clientes/${devedora!.clienteId}`, { nome })
  const pagina = await abrir('financeiro', '/app/bi-executivo', { viewport: ALTA })
  for (const rotulo of ['Recebido, com eventos', 'A receber', 'Vencido']) {
    const indicador = pagina.locator(`[data-indicador="${rotulo}"]`)
    await indicador.click()
    await expect(indicador).toHaveAttribute('aria-pressed', 'true')
    const soma = async () => {
      const valores = await pagina.locator('[data-lista] li').getByText(/^R\$/).allTextContents()
      return valores.reduce((total, valor) => total + centavos(valor), 0)
    }
    const total = centavos((await indicador.getByText(/^R\$/).textContent())!)
    // Polls because the list may still be redrawing after the click.
    await expect.poll(soma, rotulo).toBe(total)
  }
  // Listening starts before the click; otherwise the popup could open unnoticed.
  const aberta = pagina.waitForEvent('popup')
  await pagina.getByRole('button', { name: 'Exportar' }).click()
  const papel = await aberta
  await expect(papel.getByText(nome).first()).toBeAttached()
  await expect(papel.locator('img[src="x"]')).toHaveCount(0)
})
