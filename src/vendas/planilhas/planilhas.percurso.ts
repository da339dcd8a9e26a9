/*
 * Walks one cost sheet through the browser, from the form to the printed page and on to the two
 * screens that read it. The sheet is saved through the dialog, then the test reads the stored
 * records straight from the server's database and works out the cost the DRE should show. The
 * steps depend on each other: the later screens find the sheet only because it was saved first.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Cliente } from '@/cadastro/tipos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Posto } from '@/escalas/tipos'
import { promessasDasPlanilhas } from './promessasDasPlanilhas'
import type { PlanilhaDeCusto } from './tipos'

// The clock stands in November 2026, the same month passed to promessasDasPlanilhas below.
percurso.use({ agora: '2026-11-30 18:00' })

percurso('a planilha de um posto sai no papel, e o DRE e os benefícios a leem', async ({ abrir, servidor }) => {
  const ler = <T>(colecao: string) => servidor.meios.banco.buscar<T & { id: string }>(`${RAIZ}/${colecao}`)
  // The seeded data must hold this posto, with a client and a contract; otherwise the steps below
  // have nothing to look up.
  const posto = (await ler<Posto>('postos')).find(({ nome }) => nome === 'Armazém B')!
  const cliente = (await ler<Cliente>('clientes')).find(({ id }) => id === posto.clienteId)!

  const financeiro = await abrir('financeiro', '/app/planilha-custo')
  await financeiro.getByRole('button', { name: 'Nova planilha' }).click()
  const janela = financeiro.getByRole('dialog')
  await janela.getByLabel(/^Nome da planilha/).fill('Portaria do percurso')
  await escolher(financeiro, 'Cliente', cliente.nome)
  await escolher(financeiro, 'Posto', posto.nome)
  await janela.getByRole('combobox', { name: 'Empresa que faz a oferta' }).click()
  await financeiro.getByRole('option').nth(1).click()
  await janela.getByLabel('Função', { exact: true }).fill('Vigilante')
  await janela.getByLabel('Pessoas').fill('2')
  // Nobody types the salary: it has to arrive from the chosen function. This waits for it, so the
  // sheet is not saved without pay.
  await expect(janela.getByLabel('Salário')).not.toHaveValue('')
  // Typed in cents: 1000 is R$ 10,00 a day.
  await janela.getByLabel('Por dia').first().fill('1000')
  await janela.getByRole('button', { name: 'Salvar planilha' }).click()
  await financeiro.getByText('Planilha criada.').waitFor()

  // Listen before the click, or the popup could open before anyone waits for it.
  const papel = financeiro.waitForEvent('popup')
  await financeiro.getByRole('button', { name: 'Imprimir: Portaria do percurso' }).click()
  await expect((await papel).getByRole('row', { name: /^Total geral/ })).toContainText(/R\$/)

  await navegar(financeiro, '/app/dre?aba=analises')
  // The expected cost comes from the same function over what was stored, so it follows the seeded
  // data instead of a fixed figure. A sheet that is still a draft counts too, as only lost ones
  // are dropped.
  const promessas = promessasDasPlanilhas(
    await ler<PlanilhaDeCusto>('planilhas_custo'),
    await ler<Posto>('postos'),
    '2026-11',
  )
  const { custoMensalCentavos } = promessas.find(({ contratoId }) => contratoId === posto.contratoId)!
  const doCliente = financeiro.getByRole('row').filter({ hasText: cliente.nome })
  await expect(doCliente.filter({ hasText: formatarCentavos(custoMensalCentavos) }).first()).toBeVisible()

  // 10 reais por dia, 22 dias, duas pessoas.
  await navegar(financeiro, '/app/beneficios-conta-corrente?aba=postos')
  await expect(financeiro.getByRole('row').filter({ hasText: posto.nome })).toContainText('R$ 440,00')
})
