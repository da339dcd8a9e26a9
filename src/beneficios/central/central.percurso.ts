/*
 * Two browser journeys drive the benefit screens as RH and then read the stored records to confirm
 * what the screens say. The first one routes, gives a profile and builds a month, then repeats the
 * build to prove that nothing is bought twice. The second follows a mid-month admission from the
 * new record to a one-off order and back. Steps inside a journey depend on the state left by the
 * earlier ones, so their order matters.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'

type Montar = typeof import('../pedidos/servidor/beneficioPedidoMontar.funcao')

// The clock stands still on the last day of November. The first journey opens its screen without
// naming a month and then looks for orders of 2026-12, so moving this date would break that
// filter.
percurso.use({ agora: '2026-11-30 18:00' })

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name })
/**
 * Restricting the search to the dialog avoids hitting a button of the same name on the page behind
 * it.
 */
const naJanela = (pagina: Page, name: RegExp) => pagina.getByRole('dialog').getByRole('button', { name })

percurso(
  'o RH traça as rotas, dá perfil a quem não tem e monta o mês uma vez só',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const FICHA = `${RAIZ}/funcionarios/pessoa-043`
    // Kept as a function because the collection is read again after each build and the counts are
    // compared.
    const pedidos = () =>
      banco.buscar<CabecalhoDoPedido>(`${RAIZ}/beneficios_pedidos`, { filtros: [['competencia', '==', '2026-12']] })
    // Puts a known person in the state the journey needs: both benefits on, but no profile, no
    // exception and no transport legs. Without the empty `trechos`, the first routing pass would
    // have an existing value to respect.
    await banco.atualizar(FICHA, {
      nome: 'Zenaide Sem Regra',
      cargo: 'Alquimista',
      usaVT: true,
      usaVR: true,
      perfilBeneficioId: '',
      beneficioExcecao: null,
      'valeTransporte.trechos': [],
    })
    const rh = await abrir('rh', '/app/vt-vr')
    await rh.getByPlaceholder('Buscar nome').fill('Zenaide Sem')
    await expect(rh.getByRole('row', { name: 'Zenaide Sem Regra' })).toContainText('Sem convenção e sem perfil')
    await rh.getByRole('checkbox', { name: 'Incluir Zenaide Sem Regra no pedido' }).check()
    const lote = rh.getByRole('region', { name: 'Roteirização da base' })
    // A primeira rota já vale; a que muda um valor espera a aprovação.
    for (const resumo of [/^1 (rota|proposta)/, '1 proposta(s) para aprovar']) {
      // The same action runs twice on purpose, and the menu is reopened for each pass. The first
      // summary may speak of a route or a proposal; the second has to be a proposal waiting for
      // approval.
      await botao(rh, 'Mais ações da lista').click()
      await rh.getByRole('menuitem', { name: 'Refazer as rotas da lista (1)' }).click()
      await expect(lote.getByText(resumo)).toBeVisible()
    }
    await botao(rh, /^Aprovar as rotas novas$/).click()
    await naJanela(rh, /^Aprovar \d+$/).click()
    // Waiting for the message keeps the database read below from running before the approval has
    // been written.
    await rh.getByText('rota(s) aprovada(s).').waitFor()
    const { valeTransporte } = (await banco.ler<Funcionario>(FICHA))!
    // Approval has to clear the pending proposal and also leave its trace at the top of the
    // history.
    expect(valeTransporte?.rotaProposta).toBeNull()
    expect(valeTransporte?.historico?.[0]?.resumo).toContain('Proposta aprovada em massa (manual)')

    await rh.getByRole('radio', { name: /^Vale-refeição/ }).click()
    await botao(rh, /^Aplicar um perfil$/).click()
    await rh.getByRole('combobox', { name: 'Perfil' }).click()
    // Takes the first option that shows a daily value, so the journey does not depend on a
    // profile's name.
    await rh.getByRole('option', { name: '/dia' }).first().click()
    await naJanela(rh, /^Aplicar a \d+$/).click()
    // The assertion retries until the button is gone, which also makes the journey wait for the
    // profile to be applied before it counts orders.
    await expect(botao(rh, /^Aplicar um perfil$/)).toHaveCount(0)

    // The baseline is measured rather than assumed to be zero, so orders already stored for the
    // month do no harm.
    const antes = (await pedidos()).length
    await botao(rh, 'Montar o mês inteiro').click()
    await naJanela(rh, /^Montar \d+/).click()
    await expect(rh).toHaveURL(/beneficios-pedidos/)
    const montados = (await pedidos()).length
    expect(montados).toBeGreaterThan(antes)

    // Second build of the same month: the dialog offers `Montar 0`, confirming it reports nothing
    // to build, and the stored count has to stay equal to `montados`.
    await rh.goBack()
    await rh.getByText('todos montados').waitFor()
    await botao(rh, 'Montar o pedido de VR').click()
    await naJanela(rh, /^Montar 0/).click()
    await rh.getByText('Nada para montar').waitFor()
    expect(await pedidos()).toHaveLength(montados)

    // O primeiro pedido de um mês vazio, feito por um colega, não fecha a janela de quem está montando.
    await navegar(rh, '/app/vt-vr?mes=2027-02')
    // The dialog must be open before the colleague's order is created, because the case under test
    // is a change arriving while someone is building.
    await botao(rh, 'Montar o mês inteiro').click()
    // Calls the server function directly with the admin's session, so the competing order appears
    // without passing through the RH page.
    await noServidor<Montar>('beneficioPedidoMontar', { nuvem: await nuvemDe('admin') })({
      chave: 'do-colega',
      competencia: '2027-02',
      empresaId: VIGILANCIA,
      beneficio: 'VR',
      operadora: 'vr',
      forma: 'boleto',
    })
    await expect(rh.getByRole('dialog')).toContainText('já em outro rascunho')
  },
)

percurso('quem é admitido no dia 20 ganha um pedido avulso só dos dias que faltam', async ({ abrir, servidor }) => {
  const rh = await abrir('rh', '/app/funcionarios?ficha=nova')
  await rh.getByLabel(/^Nome completo/).fill('Joaquim Nascimento Prado')
  await rh.getByLabel('CPF').fill('417.385.296-73')
  await rh.getByRole('radio', { name: 'Contrato' }).click()
  await escolher(rh, 'Cargo', 'Vigilante')
  await escolher(rh, 'Empresa', 'Atalaia do Porto Vigilância Patrimonial Ltda.')
  await rh.getByLabel('Admissão').fill('20/11/2026')
  await rh.getByRole('radio', { name: 'Benefícios' }).click()
  await rh.getByText('Recebe vale-refeição').click()
  await escolher(rh, 'Perfil de benefício', 'Vigilante (12x36)')
  await botao(rh, 'Cadastrar').click()
  await botao(rh, 'Comprar os benefícios do primeiro mês').click()

  const janela = rh.getByRole('dialog')
  // The suggested period runs from the admission date to the end of its month: 20/11 to 30/11.
  await expect(janela.getByLabel('Primeiro dia')).toHaveValue('20/11/2026')
  await expect(janela.getByLabel('Último dia')).toHaveValue('30/11/2026')
  await janela.getByText('Vale-alimentação', { exact: true }).click()
  // Those 11 days on a 12x36 schedule hold 5 or 6 shifts, so a single digit from 1 to 9 is enough
  // and zero fails.
  await expect(janela).toContainText(/Vale-refeição: [1-9] vale\(s\)/)
  // The space after the 1 keeps `Montar 10` or `Montar 12` from matching.
  await naJanela(rh, /^Montar 1 /).click()
  await expect(rh).toHaveURL(/pedido=/)

  // The id of the new order is known just from the address the screen moved to.
  const id = new URL(rh.url()).searchParams.get('pedido')
  const pedido = (await servidor.meios.banco.ler<CabecalhoDoPedido>(`${RAIZ}/beneficios_pedidos/${id}`))!
  expect(pedido).toMatchObject({ recorte: 'selecao', avulso: { motivo: 'admissao', de: '2026-11-20' } })
  // Goes back through the person stored in the order, which proves that the order and the benefits
  // tab of the record point to each other. Using `rh.url()` as the base keeps the host of the
  // running server.
  await rh.goto(new URL(`/app/funcionarios?ficha=${pedido.pessoasIds[0]}&aba=beneficios`, rh.url()).href)
  await rh.getByRole('link', { name: /Vale-refeição.*Avulso/ }).click()
  await expect(rh).toHaveURL(/pedido=/)
})
