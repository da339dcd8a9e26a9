/*
 * Drives the eSocial screens in a browser, from admission to later changes and absences. Each
 * journey writes one ficha straight to the banco, always under the id ana, then acts as rh on the
 * central and on the ficha. What was sent is checked through the stored events or through what the
 * page shows.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import type { Banco } from '@nuvem/servidor/banco'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import type { EventoEsocial } from '../tipos'
import { fichaPronta } from './paraTestes'

// The admissions of 2 and 16 November fall within the 30 days that acompanharFicha.ts counts back
// from today, here to 2026-10-31, so their S-2200 is prepared without anyone asking.
percurso.use({ agora: '2026-11-30 18:00' })

const CENTRAL = `/app/esocial?aba=acao&empresa=${SERVICOS}`

/**
 * The values in resto win over the ones set here, and an esocial in it replaces the default block
 * entirely.
 */
const contratar = (banco: Pick<Banco, 'gravar'>, nome: string, admissao: string, resto: Partial<Funcionario> = {}) =>
  banco.gravar(
    `${RAIZ}/funcionarios/ana`,
    fichaPronta({ nome, admissao, matricula: '9001', empresaId: SERVICOS, status: 'Ativo', ...resto }),
  )

/**
 * Sorted, so that the comparison does not depend on the order in which the banco returns the
 * events.
 */
const eventosDaAna = async (banco: Pick<Banco, 'buscar'>) =>
  (
    await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
      filtros: [['referencia.funcionarioId', '==', 'ana']],
    })
  )
    .map(({ codigo, situacao }) => `${codigo} ${situacao}`)
    .sort()

/**
 * The count is awaited first because all() takes the boxes present at that moment, without waiting
 * for more. The locator is evaluated again at the end, where zero shows that the approved events
 * have left the list.
 */
async function aprovar(central: Page, evento: string, quantos = 1) {
  const caixas = central.getByLabel(`Marcar o ${evento}`)
  await expect(caixas).toHaveCount(quantos)
  for (const caixa of await caixas.all()) await caixa.check()
  await central.getByRole('button', { name: 'Aprovar os marcados' }).click()
  await central
    .getByRole('dialog')
    .getByRole('button', { name: /^Aprovar/ })
    .click()
  await expect(caixas).toHaveCount(0)
}

percurso(
  'a admissão recusada se corrige na ficha e é aceita; o aumento dá um S-2206 só',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    await contratar(banco, 'Ana B. Lima', '2026-11-16')
    const central = await abrir('rh', CENTRAL)
    await aprovar(central, 'S-2200 de Ana B. Lima')
    // Takes the page as argument because the same item is used on two: one follows the link to the
    // ficha, the other resends.
    const recusa = (pagina: Page) => pagina.getByRole('listitem').filter({ hasText: 'Ana B. Lima (S-2200)' })

    const ficha = await abrir('rh', CENTRAL)
    await recusa(ficha).getByRole('link', { name: 'Corrigir' }).click()
    await expect(ficha.getByLabel('Nome completo')).toBeFocused()
    await ficha.getByLabel('Nome completo').fill('Ana Beatriz Lima')
    const salvar = () => ficha.getByRole('button', { name: 'Salvar', exact: true }).click()
    await salvar()
    // Resending before the save is done could carry the old name again.
    await ficha.getByText('Ficha salva.').waitFor()
    // Still found under the old name, which the event keeps after the ficha is corrected.
    await recusa(central).getByRole('button', { name: 'Reenviar' }).click()
    await central
      .getByRole('dialog')
      .getByRole('button', { name: /^Reenviar/ })
      .click()
    // Polled, since the answer comes some time after the click. A single entry also shows that
    // resending left no second S-2200.
    await expect.poll(() => eventosDaAna(banco)).toEqual(['S-2200 aceito'])

    await ficha.getByRole('radio', { name: 'Contrato' }).click()
    await ficha.getByLabel('Salário base').fill('2.400,00')
    await escolher(ficha, 'Motivo da mudança', 'Dissídio / convenção coletiva')
    await salvar()
    await aprovar(central, 'S-2206 de Ana Beatriz Lima')
    await expect.poll(() => eventosDaAna(banco)).toEqual(['S-2200 aceito', 'S-2206 aceito'])
    // With the raise already accepted, asking by hand must find nothing to send and leave the same
    // two events.
    await ficha.getByRole('button', { name: 'Enviar ao eSocial' }).click()
    await ficha.getByRole('button', { name: 'Enviar a alteração' }).click()
    await expect(ficha.getByText('Nada mudou desde o último envio aceito ao eSocial.')).toBeVisible()
    expect(await eventosDaAna(banco)).toEqual(['S-2200 aceito', 'S-2206 aceito'])
  },
)

percurso(
  'a mudança de uma estrangeira informa-se no site do governo, e dá-se aqui por feita',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // De quem vem cobrir alguém, já se sabe o último dia.
    await contratar(banco, 'Rose Pierre', '2026-11-16', { desligamentoEm: '2027-02-05' })
    const central = await abrir('rh', CENTRAL)
    await aprovar(central, 'S-2200 de Rose Pierre')
    await expect.poll(() => eventosDaAna(banco)).toEqual(['S-2200 aceito'])
    // Done only after the acceptance: while an admission is still waiting here, it carries the
    // correction itself and no S-2205 is due.
    await banco.atualizar(`${RAIZ}/funcionarios/ana`, { 'esocial.paisNac': '341' })
    const dela = central.getByRole('listitem').filter({ hasText: 'Rose Pierre' })
    await dela.getByRole('button', { name: 'Já informei' }).click()
    await central.getByRole('dialog').getByRole('button', { name: 'Já informei' }).click()
    await expect(dela).toHaveCount(0)
  },
)

percurso(
  'corrigido o telefone de quem outro sistema declarou, a alteração diz o que tiraria no governo',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Set before the ficha is written, because acompanharAdmissao heeds admissaoNoGoverno only in
    // producao.
    await banco.atualizar(`${RAIZ}/esocial_config/${SERVICOS}`, { ambiente: 'producao' })
    await contratar(banco, 'Rita Salles', '2026-09-10', {
      tel: '(21) 99876-0001',
      esocial: { ...fichaPronta().esocial, admissaoNoGoverno: { informadoEm: '2026-11-30', informadoPor: 'DP' } },
    })
    const ficha = await abrir('rh', '/app/funcionarios?ficha=ana')
    const telefone = ficha.getByLabel('Telefone', { exact: true })
    await telefone.clear()
    // Typed key by key, as a person would, so that any formatting during typing acts; the foreign
    // number must remain as typed.
    await telefone.pressSequentially('+51 987 654 321')
    await expect(telefone).toHaveValue('+51 987 654 321')
    await ficha.getByRole('button', { name: 'Salvar', exact: true }).click()
    await ficha.getByText('Ficha salva.').waitFor()
    const central = await abrir('rh', CENTRAL)
    // No name is given for the button, so the item must have exactly one or the click fails.
    await central.getByRole('listitem').filter({ hasText: 'Rita Salles' }).getByRole('button').click()
    await expect(central.getByRole('dialog')).toContainText(
      'no governo, a pessoa fica sem deficiência, sem dependentes, sem nome social',
    )
  },
)

percurso('atestados de 10 e de 8 dias da mesma doença dão dois S-2230', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  await contratar(banco, 'Ana Beatriz Lima', '2026-11-02')
  const central = await abrir('rh', CENTRAL)
  await aprovar(central, 'S-2200 de Ana Beatriz Lima')
  const ficha = await abrir('rh', '/app/funcionarios?ficha=ana&aba=ausencias')
  const lancadas = ficha.getByRole('list', { name: 'Ausências lançadas' }).getByRole('listitem')
  // The first absence runs from 4 to 13 November, 10 days, and the second from 18 to 25, 8 days:
  // 18 when added together.
  for (const [i, [de, ate]] of (
    [
      ['04/11/2026', '13/11/2026'],
      ['18/11/2026', '25/11/2026'],
    ] as const
  ).entries()) {
    await ficha.getByRole('button', { name: 'Registrar ausência' }).click()
    await escolher(ficha, 'Motivo', 'Atestado médico')
    await ficha.getByLabel('Primeiro dia').fill(de)
    await ficha.getByLabel('Último dia').fill(ate)
    // Skipped in the first round, where i is 0 and there is no earlier absence to join.
    if (i) await escolher(ficha, 'É a mesma doença', 'Sim: os dias se somam')
    await ficha.getByRole('button', { name: 'Registrar', exact: true }).click()
    // Waits for the new absence to be listed before the next form is opened.
    await expect(lancadas).toHaveCount(i + 1)
  }
  await aprovar(central, 'S-2230 de Ana Beatriz Lima', 2)
  await expect.poll(() => eventosDaAna(banco)).toEqual(['S-2200 aceito', 'S-2230 aceito', 'S-2230 aceito'])
})
