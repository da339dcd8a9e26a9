/*
 * Browser journey in which two users edit the same payroll settings document at once. Both open
 * the page before either saves; finance changes fields and leaves them unsaved while HR corrects
 * rejected values and saves. Finance must then see HR's values beside its own pending ones, and
 * save too. The stored document is read before and after to prove that both sets of changes
 * survive.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { salvarComoCorrecao } from './paraPercursos'

const irAoAssunto = (pagina: Page, assunto: string) =>
  pagina.getByRole('navigation', { name: 'Assuntos dos parâmetros' }).getByRole('button', { name: assunto }).click()

/**
 * Waits for the confirmation, so that what follows does not run before the save is done.
 */
async function salvar(pagina: Page) {
  await salvarComoCorrecao(pagina)
  await expect(pagina.getByText('Parâmetros salvos.')).toBeVisible()
}

percurso('duas pessoas mudam os parâmetros ao mesmo tempo, e uma não desfaz a outra', async ({ abrir, servidor }) => {
  const ler = async () => (await servidor.meios.banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!
  // Kept to compare at the end the parts that neither user touches, and the number of local
  // holidays.
  const antes = await ler()
  const rh = await abrir('rh', '/app/beneficios')
  const financeiro = await abrir('financeiro', '/app/beneficios')

  // These changes stay pending until finance saves at the end, across HR's whole edit.
  await financeiro.getByText('Hora noturna reduzida').click()
  await escolher(financeiro, 'Como declarar ao eSocial', 'Retificar o mês fechado')
  await financeiro.getByText('Ligar a folha complementar').click()

  await rh.getByLabel('Dia comum (%)').fill('60')
  // 15 is under the minimum of 20: saving must stop with the message and put the focus on the
  // field.
  await rh.getByLabel('Adicional (%)').fill('15')
  await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
  await expect(rh.getByText('Vai de 20 a 100.')).toBeVisible()
  await expect(rh.getByLabel('Adicional (%)')).toBeFocused()
  await rh.getByLabel('Adicional (%)').fill('22,5')
  await rh.getByLabel('A noite começa às').fill('10:00')
  await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
  await expect(rh.getByText('Vai de 18:00 a 23:59.')).toBeVisible()
  await expect(rh.getByLabel('A noite começa às')).toBeFocused()
  await rh.getByLabel('A noite começa às').fill('21:00')
  await irAoAssunto(rh, 'Dias de pagamento')
  await rh.getByRole('button', { name: 'Mudar os dias' }).first().click()
  // Day/month order is refused; the field takes MM-DD.
  await rh.getByLabel('1ª parcela do 13º').fill('30/11')
  await rh.getByRole('button', { name: 'Usar estes dias' }).click()
  await expect(rh.getByText('As datas do 13º vão como MM-DD (ex.: 11-30).')).toBeVisible()
  await rh.getByLabel('1ª parcela do 13º').fill('11-25')
  await rh.getByLabel('2ª parcela do 13º').fill('12-15')
  await rh.getByRole('button', { name: 'Usar estes dias' }).click()
  await expect(rh.getByText('13º: 11-25 e 12-15')).toBeVisible()
  await salvar(rh)

  // Finance has not reloaded: HR's saved 22,5 shows up, and its own unsaved untick is still there.
  await expect(financeiro.getByLabel('Adicional (%)')).toHaveValue('22,5')
  await expect(financeiro.getByLabel('Hora noturna reduzida')).not.toBeChecked()
  await irAoAssunto(financeiro, 'Ponto e feriados')
  await financeiro.getByText('Incluir na minha agenda').first().click()
  await financeiro.getByRole('button', { name: 'Incluir 1 feriado na minha agenda' }).click()
  await expect(financeiro.getByText('Na sua agenda (você incluiu)').first()).toBeVisible()
  await salvar(financeiro)

  const depois = await ler()
  // `noturno` mixes both users: percentage and start from HR (21:00 is 1260 minutes),
  // `horaReduzida` from finance.
  expect(depois).toMatchObject({
    noturno: { percentual: 22.5, inicioMin: 21 * 60, horaReduzida: false },
    horaExtra: { percentualComum: 60 },
    folhaComplementar: { opcaoEsocial: 'retificar', ligada: true },
    cargos: antes.cargos,
    perfis: antes.perfis,
  })
  expect(depois.feriadosLocais).toHaveLength((antes.feriadosLocais?.length ?? 0) + 1)
  // The demonstration gives each company one version. HR added one to a single company, so 2 + 1 =
  // 3; replacing the old one would leave 2.
  expect([VIGILANCIA, SERVICOS].flatMap(id => depois.diasDePagamento?.[id])).toHaveLength(3)
})
