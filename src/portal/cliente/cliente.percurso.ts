/*
 * Drives one browser session through the client's team, rounds, events and invoice screens, in
 * that order. What is read from the team screen, a post and a person, feeds the later steps there:
 * the form, the choice of path and the heading expected on the report. Reports open in a popup,
 * which papelDe hands back as a page of its own, while the main page stays put for the next step.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

// Depois da meia-noite, quem está de serviço ainda não andou hoje.
percurso.use({ agora: '2026-11-30 18:00' })

const papelDe = async (pagina: Page, botao: string): Promise<Page> => {
  // The wait for the popup starts before the click; awaited after it, a popup that opened at once
  // would be missed. With several buttons of the same name, the last one is clicked.
  const [papel] = await Promise.all([
    pagina.waitForEvent('popup'),
    pagina.getByRole('button', { name: botao, exact: true }).last().click(),
  ])
  return papel
}

percurso(
  'o cliente segue a equipe no mapa, imprime o caminho e as rondas dela, e lê um evento e a 2ª via de uma fatura',
  async ({ abrir }) => {
    const cliente = await abrir('cliente', '/app/portal-equipe')
    const deServico = cliente.getByRole('region', { name: 'De serviço agora' })
    await expect(deServico.getByText('no posto').first()).toBeVisible()
    // A lista muda de ordem enquanto as posições chegam.
    await assentar(cliente)
    // Post and person are both the first on the list, so they belong together.
    const posto = await deServico.getByRole('heading').first().innerText()
    const pessoa = await deServico.getByRole('listitem').first().locator('.font-medium').first().innerText()
    await expect(cliente.getByTitle(pessoa).locator('span')).toBeVisible()

    await escolher(cliente, 'Posto', posto)
    await cliente.getByRole('button', { name: 'Ver a movimentação' }).click()
    await cliente.getByRole('button', { name: pessoa, exact: true }).click()
    const trajeto = await papelDe(cliente, 'Relatório')
    await expect(trajeto.getByText(`${pessoa} · Posto ${posto}`).first()).toBeVisible()

    await navegar(cliente, '/app/portal-rondas')
    await cliente.getByRole('button', { name: 'Relatório' }).click()
    const rondas = await papelDe(cliente, 'Abrir relatório')
    await expect(rondas.getByText('Shopping Baía Azul').first()).toBeVisible()

    await navegar(cliente, '/app/portal-eventos')
    const noite = cliente.locator('details', { hasText: 'Termo de execução' }).first()
    await noite.locator('summary').click()
    // The [1-9] refuses a team of zero.
    await expect(noite.getByText(/^Equipe deste evento · [1-9]/)).toBeVisible()
    await expect(noite.getByText(/^\*{3}\.\d{3}\.\d{3}-\*{2}$/).first()).toBeVisible()
    const termo = await papelDe(cliente, 'Termo de execução')
    await expect(termo.getByText('Equipe que prestou o serviço').first()).toBeVisible()

    await navegar(cliente, '/app/portal-financeiro')
    await expect(cliente.getByText(/^nº /).first()).toBeVisible()
    // Listening starts before the click, so a quick answer is still caught.
    const [segundaVia] = await Promise.all([
      cliente.waitForResponse(/nota-e-boleto\.pdf/),
      cliente
        .getByRole('button', { name: /^Ver o anexo/ })
        .first()
        .click(),
    ])
    expect(segundaVia.headers()['content-type']).toBe('application/pdf')
  },
)
