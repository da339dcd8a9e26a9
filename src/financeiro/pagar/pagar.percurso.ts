/*
 * Drives accounts payable through a browser, with direct access to the server's database and
 * routines. One story splits, launches and pays a bill and then repeats its invoice; another
 * follows a report's link to older months; the last launches recurring accounts by hand and by
 * routine. Steps within a story build on earlier ones, so their order matters.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Posto } from '@/escalas/tipos'
import type { Fornecedor } from '../fornecedores/tipos'

// The fixed clock makes 11/2026 the current month, which the stories on the report and the
// recurring accounts count on.
percurso.use({ agora: '2026-11-30 18:00' })

const BOLETO = '00190.50095 40144.816069 06809.350314 3 16560000100000'

percurso('um boleto é dividido por dois postos e pago; a nota repetida avisa', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // The first two postos take one part each, and their order is the order expected in the stored
  // rateio.
  const postos = (await banco.buscar<Posto>(`${RAIZ}/postos`)).slice(0, 2)
  const { nome, cnpj } = (await banco.ler<Fornecedor>(`${RAIZ}/fornecedores/fornecedor-limpeza`))!
  const pagina = await abrir('financeiro', '/app/despesas')
  const janela = pagina.getByRole('dialog', { name: 'Nova despesa' })

  await pagina.getByRole('button', { name: 'Nova despesa' }).click()
  await janela.getByLabel('Linha digitável do boleto').fill(BOLETO)
  // The amount read here is the base of the split below: R$ 1.000,00.
  await expect(janela.getByText(/Boleto lido — Banco do Brasil: R\$\s1\.000,00, vence 10\/12\/2026/)).toBeVisible()
  await janela.getByLabel('Descrição').fill('Cera para o piso')
  await escolher(pagina, 'Fornecedor', nome)
  await janela.getByLabel('Nº da nota').fill('555001')
  await escolher(pagina, 'Categoria', 'Material de consumo')
  await janela.getByRole('button', { name: 'Dividir o valor' }).click()
  for (const [i, posto] of postos.entries()) await escolher(pagina, `Centro de custo da parte ${i + 1}`, posto.nome)
  await janela.getByLabel('Valor da parte 1').fill('600,00')
  // Part 1 takes 600,00, so the last part has to come down to 400,00 for the sum to match the
  // bill.
  await janela.getByRole('button', { name: 'Tirar o excesso da última parte' }).click()
  // Without exact, the name would also match longer button names that contain "Lançar".
  await janela.getByRole('button', { name: 'Lançar', exact: true }).click()
  await expect(pagina.getByText('Despesa lançada.')).toBeVisible()
  const lancadas = () =>
    banco.buscar<Despesa>(`${RAIZ}/despesas`, {
      filtros: [
        ['fornecedorId', '==', 'fornecedor-limpeza'],
        ['referencia', '==', '555001'],
      ],
    })
  // Read from the database after the success notice: 600_00 and 400_00 centavos, each with its
  // posto.
  expect((await lancadas())[0]?.rateio).toMatchObject(
    postos.map(({ id }, i) => ({ postoId: id, centavos: [600_00, 400_00][i] })),
  )

  await pagina.getByPlaceholder('Descrição, fornecedor ou nº').fill('555001')
  await pagina.getByRole('button', { name: 'Mais ações de Cera para o piso' }).click()
  await pagina.getByRole('menuitem', { name: 'Dar baixa' }).click()
  // This first attempt is meant to be refused. The payment goes through only after the approval is
  // ticked and the button is pressed again.
  await pagina.getByRole('button', { name: 'Registrar o pagamento' }).click()
  await expect(pagina.getByText('marque a aprovação para seguir').first()).toBeVisible()
  await pagina.getByText('Aprovo este pagamento').click()
  await pagina.getByRole('button', { name: 'Registrar o pagamento' }).click()
  await expect(pagina.getByText('Baixa registrada.')).toBeVisible()

  await pagina.getByRole('button', { name: 'Nova despesa' }).click()
  // Same number and CNPJ as the account just paid, to bring up the repetition notice. The amount
  // inside the XML comment is bait: the form must show 1.234,50, not 99999.00.
  const xml = `<NFe><nNF>555001</nNF><emit><CNPJ>${cnpj}</CNPJ><xNome>BRILHO</xNome></emit><!-- <vNF>99999.00</vNF> --><vNF>1234.50</vNF></NFe>`
  await janela
    .getByLabel('XML da nota')
    .setInputFiles({ name: 'nota.xml', mimeType: 'text/xml', buffer: Buffer.from(xml) })
  await expect(janela.getByRole('combobox', { name: 'Fornecedor' })).toContainText(nome)
  await expect(janela.getByLabel(/^Valor/)).toHaveValue(/1\.234,50/)
  await expect(janela.getByText(/MESMA referência nº 555001 .*JÁ PAGO/)).toBeVisible()
})

percurso('o aviso de uma DRE antiga abre as contas daqueles meses', async ({ abrir, servidor }) => {
  // The day serves as document id and as all three dates, so two accounts on the same day would
  // overwrite each other.
  const paga = (descricao: string, dia: string) =>
    servidor.meios.banco.gravar(`${RAIZ}/despesas/${dia}`, {
      descricao,
      status: 'Pago',
      valorCentavos: 77_00,
      valorPagoCentavos: 77_00,
      dataCompetencia: dia,
      dataVencimento: dia,
      dataPagamento: dia,
    })
  // Neither has a category, which is what the report's notice is about. November is the current
  // month, so that account would show up if the link lost its range.
  await Promise.all([paga('Avulsa de março', '2026-03-05'), paga('Avulsa de novembro', '2026-11-05')])
  const pagina = await abrir('financeiro', '/app/dre?de=2026-03&ate=2026-03')
  // Climbs two levels from the text to reach the block that also holds the link.
  await pagina.getByText('lançamento(s) sem categoria').locator('../..').getByRole('link').click()
  // An array of one pattern demands exactly one matching row, so the November account must be
  // absent.
  await expect(pagina.getByRole('row').filter({ hasText: 'Avulsa de' })).toHaveText([/Avulsa de março/])
})

percurso('um modelo lança o mês uma vez só, pelo botão ou pela rotina', async ({ abrir, servidor }) => {
  const { banco, rotinas } = servidor.meios
  // Both models are valid for a single month, so once it is launched there is nothing left to
  // launch.
  const modelo = { valorCentavos: 90_00, diaVencimento: 30, vigenciaInicio: '2026-11', vigenciaFim: '2026-11' }
  for (const descricao of ['Jardim', 'Alarme'])
    await banco.gravar(`${RAIZ}/contas_fixas/${descricao}`, { ...modelo, descricao })
  const pagina = await abrir('financeiro', '/app/despesas?aba=recorrentes')
  const lancar = (name: string) =>
    pagina.getByRole('row', { name }).getByRole('button', { name: 'Lançar agora' }).click()

  await lancar('Jardim')
  await expect(pagina.getByText('11/2026 lançada em Contas a Pagar — vence 30/11/2026.')).toBeVisible()
  // Runs between the two clicks on purpose: the routine finds Jardim already launched by hand, and
  // the click on Alarme then finds it launched by the routine.
  await rotinas.rodar('lancarContasFixas', 'demonstracao')
  await lancar('Alarme')
  await expect(pagina.getByText('Não há competência para lançar')).toBeVisible()
  const lancadas = await banco.buscar<Despesa>(`${RAIZ}/despesas`, {
    filtros: [['contaFixaId', 'in', ['Jardim', 'Alarme']]],
  })
  // Two notes, one for each path; a duplicate launch would add a third. Sorting removes any
  // dependence on the order of reading.
  expect(lancadas.map(({ observacao }) => observacao).sort()).toEqual([
    'Lançada pela conta fixa (a pedido, pela tela).',
    'Lançada pela conta fixa (sozinha, na chegada do mês).',
  ])
})
