/*
 * Drives the panel editor in two live sessions, one admin who edits and one RH user who watches,
 * both on the same test server. The admin gives RH its own list, reorders it by keyboard and
 * mouse, saves over a change made elsewhere, then removes that list again. The steps build on each
 * other: each expected order follows from the moves before it. The last part deletes a card
 * without saving, reloads and recovers the edit from the browser's local copy.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { chaveDoRascunho, type RascunhoGuardado } from './rascunho'

/**
 * Reads the ids in DOM order and keeps three, enough to tell the general list from the RH one.
 */
const cartoesDe = (pagina: Page) =>
  pagina
    .locator('[data-bloco]')
    .evaluateAll(vagas => vagas.map(vaga => (vaga as HTMLElement).dataset.bloco).slice(0, 3))

percurso('o RH ganha um painel próprio, que muda na hora, e volta ao geral sem ele', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/painel-inicial')
  const rh = await abrir('rh', '/app/dashboard')
  // Playwright dismisses dialogs when nobody listens, so a confirmation would count as a refusal
  // without this.
  admin.on('dialog', pergunta => pergunta.accept())
  const botao = (nome: string) => admin.getByRole('button', { name: nome, exact: true })
  const peca = (id: string) => admin.locator(`[data-peca="${id}"]`)
  const salvar = async () => {
    await botao('Salvar o painel').click()
    await expect(admin.getByText('Painel salvo.').last()).toBeVisible()
  }
  const GERAL = ['postos-incompletos', 'presenca-agora', 'em-posto-agora']
  await expect.poll(() => cartoesDe(rh)).toEqual(GERAL)

  await admin.getByRole('radio', { name: 'RH' }).click()
  await botao('Dar a RH um painel próprio').click()
  await peca('presenca-agora').focus()
  await admin.keyboard.press('ArrowRight')
  // The general list holds 9 + 4 + 4 = 17 cards, and this one goes from second to third place.
  await expect(admin.getByText('Posição 3 de 17, em Hoje nos postos.')).toBeAttached()
  await admin.keyboard.press('Shift+ArrowRight')
  await expect(admin.getByText('Largura: Um terço.')).toBeAttached()
  await expect(peca('presenca-agora')).toBeFocused()

  const origem = (await peca('em-posto-agora').boundingBox())!
  const destino = (await peca('postos-incompletos').boundingBox())!
  await admin.mouse.move(origem.x + 40, origem.y + 12)
  await admin.mouse.down()
  // The drop lands near the top left corner of the target, inside its first half, so the dragged
  // card goes before it.
  await admin.mouse.move(destino.x + 20, destino.y + 20, { steps: 6 })
  await admin.mouse.up()
  // Enquanto isso, outra pessoa muda uma cor.
  await servidor.meios.banco.atualizar(`${RAIZ}/config/painel`, { cores: { bom: '#00aa55' } })
  await expect(admin.getByText('Outra pessoa salvou este painel')).toBeVisible()
  await salvar()
  // The arrow key gave postos, em-posto, presenca; the drag then put em-posto first.
  await expect.poll(() => cartoesDe(rh)).toEqual(['em-posto-agora', 'postos-incompletos', 'presenca-agora'])
  await expect
    .poll(() => servidor.meios.banco.ler(`${RAIZ}/config/painel`))
    .toMatchObject({ cores: { bom: '#00aa55' } })

  await botao('Tirar o painel próprio').click()
  await salvar()
  await expect.poll(() => cartoesDe(rh)).toEqual(GERAL)
  await rh.reload()
  await expect.poll(() => cartoesDe(rh)).toEqual(GERAL)

  await admin.getByRole('radio', { name: 'Geral' }).click()
  await peca('presenca-agora').focus()
  await admin.keyboard.press('Delete')
  await expect(admin.getByText('Presença agora tirado do painel. Ctrl+Z desfaz.')).toBeAttached()
  const copia = async (): Promise<RascunhoGuardado | null> =>
    JSON.parse(
      await admin.evaluate(
        chave => localStorage.getItem(chave) ?? 'null',
        chaveDoRascunho('demonstracao', QUEM_ENTRA.admin.uid),
      ),
    )
  // Undefined while no copy is stored, so polling for false also waits until the copy is written,
  // which must happen before the reload.
  const naCopia = async () => (await copia())?.rascunho.arranjo.geral.some(({ id }) => id === 'presenca-agora')
  await expect.poll(naCopia).toBe(false)
  await admin.reload()
  await botao('Recuperar').click()
  await expect(peca('presenca-agora')).toHaveCount(0)
  await expect(admin.getByText('Alterações não salvas.')).toBeVisible()
})
