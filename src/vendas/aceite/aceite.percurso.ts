/*
 * Walks one proposal from the client's link to its contract, using several browsers against one
 * test server. The steps depend on each other and must run in this order: the house's own visit
 * comes before the client's so that the count can show it was ignored, and acceptance is what
 * makes the contract button appear. The seller's page stays open from the start and is not
 * reloaded, so it also shows that the panel follows changes made elsewhere.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import type { Proposta } from '../propostas/tipos'

// The later expectations rest on this clock: the contract is to start on 2026-11-30 and to be
// found in the billing month 2026-11.
percurso.use({ agora: '2026-11-30 18:00' })
percurso.describe.configure({ timeout: 180_000 })

/**
 * The exact match matters: "Confirmar" or "Trocar link" must not be satisfied by a longer label
 * that contains it.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })

/**
 * Runs inside the page, so it can use only what exists there. `visibilityState` is read-only,
 * hence the redefinition; the event then makes listeners act as if the person had left, without
 * closing the tab.
 */
function sairDeVista(): void {
  Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}

percurso(
  'do link ao contrato: o cliente lê e aceita no telefone, e dois cliques dão um contrato',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const propostas = await banco.buscar<Proposta>(`${RAIZ}/propostas`)
    // The last sent proposal in the sample data. The `!` assumes there is one, and without it the
    // test stops here.
    const { id, tokenPublico, clienteId } = propostas.findLast(({ status }) => status === 'Enviada')!
    const leads = await banco.buscar<Oportunidade>(`${RAIZ}/oportunidades`)
    const lead = leads.find(({ etapa }) => etapa === 'Negociação')!
    // Ties the proposal to a lead still in negotiation, so that the later step can see acceptance
    // move that lead to "Ganhou".
    await banco.atualizar(`${RAIZ}/propostas/${id}`, { oportunidadeId: lead.id })
    const link = `/proposta/demonstracao/${id}/${tokenPublico}`

    const vendedor = await abrir('financeiro', `/app/propostas?proposta=${id}`)
    const chefe = await abrir('admin', `/app/propostas?proposta=${id}`)
    const cliente = await abrir('ninguem', link, CELULAR)

    await percurso.step('quem a vendeu abre o link do cliente, e não conta como ele', async () => {
      const aberto = await abrir('financeiro', link)
      const quadro = aberto.frameLocator('iframe')
      await quadro.locator('.tk-pilha .tk-sl').first().waitFor()
      // Longer than the one second below which a reading is discarded, so if this visit goes
      // uncounted, its short length is not the reason.
      await aberto.waitForTimeout(1_500)
      await quadro.locator('body').evaluate(sairDeVista)
      await aberto.close()
    })

    await percurso.step('o cliente lê dois slides e aceita', async () => {
      const quadro = cliente.frameLocator('iframe')
      // `nth(1)` is the second slide, so the reading covers more than the one on screen at the
      // start.
      await quadro.locator('.tk-pilha .tk-sl').nth(1).scrollIntoViewIfNeeded()
      await cliente.waitForTimeout(2_500)
      await quadro.locator('body').evaluate(sairDeVista)
      await cliente.getByLabel('Seu nome').fill('Dora Lima')
      await botao(cliente, 'Aceitar proposta').click()
      await expect(cliente.getByText('Proposta aceita por Dora Lima')).toBeVisible()
    })

    await percurso.step('quem vende vê a leitura, e o lead ganho', async () => {
      // The anchored singular does double duty: a counted visit from the house would make it "2
      // aberturas" and fail.
      await expect(vendedor.getByText(/^1 abertura · \d+ s de leitura/)).toBeVisible()
      // Polls the database because this page does not show the lead, and its stage may change a
      // moment after the client sees the acceptance.
      await expect
        .poll(async () => (await banco.ler<Oportunidade>(`${RAIZ}/oportunidades/${lead.id}`))?.etapa)
        .toBe('Ganhou')
    })

    await percurso.step('dois navegadores criam o contrato ao mesmo tempo', async () => {
      // Both confirmations are open and both buttons in hand before either is clicked. Locating
      // them afterwards could fail, since the first contract makes the other page swap its form
      // for a link.
      const alvos = await Promise.all(
        [vendedor, chefe].map(async pagina => {
          await botao(pagina, 'Criar contrato').click()
          return botao(pagina, 'Confirmar').elementHandle()
        }),
      )
      // Clicks from inside each page, which skips Playwright's own waiting and brings the two
      // requests as close together as possible.
      await Promise.all(alvos.map(alvo => alvo!.evaluate((confirmar: HTMLElement) => confirmar.click())))
      await expect(vendedor.getByRole('link', { name: 'Abrir o contrato' })).toBeVisible()
      await expect(chefe.getByRole('link', { name: 'Abrir o contrato' })).toBeVisible()
      const contratos = (await banco.buscar<Contrato>(`${RAIZ}/contratos`)).filter(um => um.propostaOrigemId === id)
      // `toMatchObject` on an array also compares its length, so this demands exactly one contract
      // as well as the right client and start date.
      expect(contratos).toMatchObject([{ clienteId, vigenciaInicio: '2026-11-30' }])
      const postos = (await banco.buscar<Posto>(`${RAIZ}/postos`)).filter(um => um.contratoId === contratos[0]!.id)
      expect(postos).toHaveLength(1)
      await navegar(chefe, '/app/faturamento-a-faturar?mes=2026-11')
      await expect(chefe.getByText(contratos[0]!.numero).first()).toBeVisible()
    })

    await percurso.step('um link trocado deixa de abrir', async () => {
      await botao(vendedor, 'Trocar link').click()
      // The first click opened the confirmation; "Trocar o link" is the button inside it.
      await botao(vendedor, 'Trocar o link').click()
      await expect(vendedor.getByText('Link trocado. Copie o novo e mande ao cliente.')).toBeVisible()
      // The client's address still holds the old token, so reloading it tries the link that was
      // replaced.
      await cliente.reload()
      await expect(cliente.getByText('Este link não é válido ou já venceu.')).toBeVisible()
    })
  },
)
