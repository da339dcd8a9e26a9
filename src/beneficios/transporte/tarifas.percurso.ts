/*
 * Follows a fare from the settings to a person's record in the browser. Two pages stay open at
 * once: one changes prices, removals and an integration, and the other must show the new daily
 * cost without being reloaded. The steps depend on each other, since every expected total builds
 * on the prices saved before it.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { salvarComoCorrecao } from '@/folha/parametros/paraPercursos'

/**
 * The stored price of 1 cent is deliberately absurd: the total of R$ 18,80 can only come from the
 * table's fares.
 */
const trecho = (tarifaId: string, modo: string) => ({
  id: tarifaId,
  descricao: '',
  modo,
  tarifaId,
  tarifaCentavos: 1,
  viagensDia: 2,
})

percurso('o preço da prefeitura chega à rota, e uma integração a barateia', async ({ abrir, servidor }) => {
  await servidor.meios.banco.atualizar(`${RAIZ}/funcionarios/pessoa-060`, {
    usaVT: true,
    valeTransporte: { trechos: [trecho('onibus-municipal', 'onibus'), trecho('brt', 'brt')] },
  })
  const ficha = await abrir('rh', '/app/funcionarios?ficha=pessoa-060&aba=beneficios')
  const rh = await abrir('rh', '/app/beneficios?aba=beneficios')
  await expect(ficha.getByText('R$ 18,80 por dia', { exact: true })).toBeVisible()

  // A tabela dos perfis chega depois da página, e empurra o botão.
  await expect(rh.getByRole('table', { name: 'Perfil de cada função' })).toBeVisible()
  await rh.getByRole('button', { name: 'Buscar tarifas da prefeitura' }).click()
  await expect(rh.getByText('Ensaio: preços inventados')).toBeVisible()
  await expect(rh.getByLabel('Ônibus municipal: R$ 5,00')).toBeChecked()
  await expect(rh.getByLabel('VLT: R$ 6,50')).not.toBeChecked()
  // The click leaves BRT out of the update. The later R$ 19,40 shows it: two trips at 5,00 for the
  // bus plus two at 4,70 for BRT; with both at 5,00 it would be 20,00.
  await rh.getByText('BRT: R$ 5,00').click()
  await rh.getByRole('button', { name: 'Usar os preços marcados' }).click()
  await salvarComoCorrecao(rh)
  await expect(ficha.getByText('R$ 19,40 por dia', { exact: true })).toBeVisible()

  // Builds the locator anew for each name, so it can also confirm that the item has gone.
  const remover = (nome: string) =>
    rh.getByRole('listitem', { name: nome, exact: true }).getByRole('button', { name: 'Remover' })
  await remover('Ônibus municipal').click()
  await expect(rh.getByText(/^Ônibus municipal está na rota de \d+ pessoas?\. Mude aqui o preço/)).toBeVisible()
  await remover('VLT').click()
  await expect(remover('VLT')).toHaveCount(0)
  await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
  await expect(rh.getByText('Parâmetros salvos.').last()).toBeVisible()
  // Checked again after saving, since the first disappearance was only on the unsaved screen.
  await expect(remover('VLT')).toHaveCount(0)

  await rh.getByRole('button', { name: 'Integração', exact: true }).click()
  const nova = rh.getByRole('group', { name: 'Integração', exact: true })
  await expect(nova.getByText('Nenhuma tarifa escolhida')).toBeVisible()
  await nova.getByRole('checkbox', { name: 'Ônibus municipal' }).press('Space')
  await nova.getByRole('checkbox', { name: 'BRT' }).press('Space')
  // Typed in cents: 500 is R$ 5,00 per integrated trip, and two trips a day give the R$ 10,00
  // expected below.
  await nova.getByLabel('Valor da viagem').fill('500')
  await escolher(rh, 'Cartão em que se paga', 'Jaé')
  await salvarComoCorrecao(rh)
  await expect(ficha.getByText('Com a integração, R$ 10,00 por dia em vez de R$ 19,40.')).toBeVisible()
  // The saving is shown even though the person's record has no number for the card that the
  // integration requires; the gap appears as a notice beside it.
  await expect(ficha.getByText('falta o número do Jaé')).toBeVisible()
})
