/*
 * Reloads the home screen and the wall panel with the network cut, and checks that they admit not
 * knowing instead of showing figures or good news.
 */
import { cortarRede } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

percurso('abertas sem rede, a tela inicial e a parede não dizem que está tudo bem', async ({ abrir }) => {
  for (const [quem, endereco] of [
    ['admin', '/app/dashboard'],
    ['painel', '/tv'],
  ] as const) {
    const pagina = await abrir(quem, endereco, ABRE_SEM_REDE)
    const presenca = pagina.locator('[data-bloco="presenca-agora"]')
    // Real figures must appear before the cut; otherwise the absence of digits afterwards would
    // prove nothing.
    await expect(presenca).toContainText(/\d+\/\d+/)
    await cortarRede(pagina)
    await pagina.reload()
    await expect(pagina.getByText('Sem conexão').first()).toBeVisible()
    await expect(presenca).toContainText('Sem internet não dá para apurar a frequência')
    await expect(presenca).not.toContainText(/\d/)
    await expect(pagina.getByText('Todos os postos completos')).toHaveCount(0)
  }
})
