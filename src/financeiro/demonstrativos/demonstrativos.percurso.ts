import { readFile } from 'node:fs/promises'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Locator, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { centavosDoTexto } from '@/data/calendario/textos'
import { centavosParaCsv } from '@/data/csv/csv'
import { formatarCentavos, formatarCentavosSemMoeda } from '@/data/texto/dinheiro'

percurso.use({ agora: '2026-11-30 18:00' })

const linha = (pagina: Page, name: string) =>
  pagina.getByRole('row').filter({ has: pagina.getByRole('rowheader', { name }) })
const valores = (pagina: Page, nome: string) => linha(pagina, nome).getByRole('cell').getByRole('button')
const emCentavos = (texto: string) => (/[-−]/.test(texto) ? -1 : 1) * Math.abs(centavosDoTexto(texto))
const lerValor = async (celula: Locator) => emCentavos(await celula.innerText())
const tocar = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).first().click()

percurso('o resultado é o mesmo na tabela, nas análises, no papel e na planilha', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/dre')
  await escolher(pagina, 'Comparar com', 'Empresas lado a lado')
  await expect(pagina).toHaveURL(/\?eixo=empresa$/)
  await escolher(pagina, 'De', '06/2026')
  await escolher(pagina, 'Comparar com', 'O ano anterior')
  await tocar(pagina, 'Mais opções')
  await pagina.getByText('Orçado', { exact: true }).click()
  await pagina.reload()
  await expect(pagina.getByRole('columnheader', { name: 'Desvio' })).toHaveCount(8)
  await expect(linha(pagina, 'Custos operacionais').getByRole('cell').nth(1)).toHaveText(/\d,\d\d/)
  const resultados = valores(pagina, 'Resultado antes dos tributos')
  const resultado = await lerValor(resultados.nth(6))
  expect(await lerValor(resultados.nth(7))).not.toBe(0)

  const receita = valores(pagina, 'Receita líquida').first()
  const liquida = await lerValor(receita)
  await receita.click()
  const lancamentos = pagina.getByRole('dialog').getByRole('cell', { name: /R\$/ })
  await lancamentos.first().waitFor()
  expect((await lancamentos.allInnerTexts()).reduce((soma, texto) => soma + emCentavos(texto), 0)).toBe(liquida)
  await tocar(pagina, 'Fechar')

  for (const rotulo of ['Resultado antes dos tributos', 'RESULTADO']) {
    const [papel] = await Promise.all([pagina.waitForEvent('popup'), tocar(pagina, 'Imprimir')])
    await expect(papel.getByRole('row', { name: new RegExp(rotulo) })).toContainText([
      formatarCentavosSemMoeda(Math.abs(resultado)),
    ])
    await papel.close()
    const [planilha] = await Promise.all([pagina.waitForEvent('download'), tocar(pagina, 'Exportar CSV')])
    const linhas = (await readFile(await planilha.path(), 'utf8')).split('\r\n')
    expect(linhas.find(uma => uma.includes(rotulo))).toContain(`"${centavosParaCsv(resultado)}"`)
    await pagina.getByRole('radio', { name: 'Análises' }).click()
    await expect(pagina.getByText('Resultado antes dos tributos', { exact: true }).locator('..')).toContainText(
      formatarCentavos(resultado),
    )
  }
})

percurso('o painel do mês diz o mesmo resultado da DRE, antes e depois dos tributos', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/dre?de=2026-11&ate=2026-11')
  const [antes, depois] = [
    await lerValor(valores(pagina, 'Resultado antes dos tributos').first()),
    await lerValor(valores(pagina, 'Resultado depois dos tributos').first()),
  ]
  expect(depois).toBeLessThan(antes)
  await navegar(pagina, '/app/painel-financeiro?mes=2026-11')
  const resultado = pagina.getByText(`antes dos tributos · depois, ${formatarCentavos(depois)} (estimado)`)
  await expect(resultado.locator('..')).toContainText(formatarCentavos(antes))
})

percurso('a conta sem categoria avisa, é achada e muda de linha na DRE aberta', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  await banco.gravar(`${RAIZ}/despesas/solta`, {
    descricao: 'Parecer avulso',
    status: 'Pendente',
    valorCentavos: 777_77,
    dataCompetencia: '2027-03-05',
    dataVencimento: '2027-03-20',
  })
  const dre = await abrir('financeiro', '/app/dre?de=2027-03&ate=2027-03&nivel=3')
  await expect(valores(dre, 'Sem categoria')).toHaveText('777,77')
  const aviso = dre.getByText('1 lançamento(s) sem categoria')
  const endereco = await aviso.locator('../..').getByRole('link', { name: 'Ver e corrigir' }).getAttribute('href')

  const outra = await abrir('financeiro', endereco!)
  await tocar(outra, 'Mais ações de Parecer avulso')
  await outra.getByRole('menuitem', { name: 'Abrir e editar' }).click()
  await escolher(outra, 'Categoria', 'Jurídico')
  await tocar(outra, 'Salvar')
  await expect(valores(dre, 'Jurídico')).toHaveText('777,77')
  await expect(aviso).toHaveCount(0)

  const renomeada = { id: 'des-juridico', nome: 'Advocacia', grupo: 'despesa-operacional', padrao: true }
  await banco.mesclar(`${RAIZ}/config/dp`, { categoriasFinanceiras: [renomeada] })
  await expect(valores(dre, 'Advocacia')).toHaveText('777,77')
})

percurso('o DFC confere o saldo entre dois extratos, e mostra o pagamento sem conta', async ({ abrir, servidor }) => {
  const gravar = (caminho: string, dados: object) => servidor.meios.banco.gravar(`${RAIZ}/${caminho}`, dados)
  const paga = (valorCentavos: number) => ({
    status: 'Pago',
    categoriaId: 'des-outras',
    valorCentavos,
    dataPagamento: '2026-10-15',
  })
  const extrato = (saldoEm: string, saldoCentavos: number) =>
    gravar(`conciliacoes/${saldoEm}`, { contaId: 'reserva', estado: 'concluida', saldoEm, saldoCentavos })
  await gravar('contas_financeiras/reserva', { apelido: 'Reserva' })
  await gravar('despesas/com-conta', { ...paga(300_00), contaBancariaId: 'reserva' })
  await extrato('2026-09-30', 1_000_00)
  await extrato('2026-10-31', 700_00)

  const pagina = await abrir('financeiro', '/app/dfc?conta=reserva')
  await pagina.getByText('Saldo conferido').waitFor()
  await expect(valores(pagina, 'Saldo final')).toHaveText(['1.000,00', '700,00', '700,00', '700,00'])
  await gravar('despesas/sem-conta', paga(50_00))
  await extrato('2026-10-31', 650_00)
  await expect(valores(pagina, 'Não explicado').nth(1)).toHaveText(formatarCentavosSemMoeda(-50_00))

  await escolher(pagina, 'Conta', 'Todas')
  await expect(valores(pagina, 'Recebimentos de clientes').last()).toBeEnabled()
  const variacao = await lerValor(valores(pagina, 'Variação de caixa').last())
  await pagina.getByRole('radio', { name: 'Resumo e gráfico' }).click()
  await expect(
    pagina
      .getByRole('row', { name: /^Total/ })
      .getByRole('cell')
      .last(),
  ).toHaveText(formatarCentavos(variacao))
  await pagina.getByRole('radio', { name: 'Demonstrativo' }).click()
  await expect(pagina).toHaveURL(/\/app\/dfc$/)
})

percurso(
  'a depreciação entra para quem só tem uma empresa, e não para quem só vê algumas',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const endereco = '/app/dre?de=2026-10&ate=2026-10&nivel=3'
    await banco.gravar(`${RAIZ}/empresas/nova`, { nome: 'Nova' })
    for (const { id } of await banco.buscar(`${RAIZ}/usuarios`, { filtros: [['role', '==', 'Financeiro']] }))
      await banco.atualizar(`${RAIZ}/usuarios/${id}`, { 'permissoes.empresasPermitidas': [SERVICOS, 'nova'] })
    const limitado = await abrir('financeiro', endereco)
    await expect(valores(limitado, 'Receita líquida')).toBeEnabled()
    await expect(linha(limitado, 'Depreciação dos bens')).toHaveCount(0)

    for (const { id } of await banco.buscar(`${RAIZ}/empresas`))
      if (id !== SERVICOS) await banco.atualizar(`${RAIZ}/empresas/${id}`, { ativo: false })
    await expect(valores(await abrir('admin', endereco), 'Depreciação dos bens')).toBeEnabled()
  },
)

percurso('uma visão se salva, se abre depois de recarregar e se apaga', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/dfc?passo=trimestre')
  async function noMenu(name: string) {
    await tocar(pagina, 'Visões')
    await pagina.getByRole('menuitem', { name }).click()
  }
  await noMenu('Salvar esta visão')
  await pagina.getByLabel('Nome da visão').fill(' Trimestres ')
  await tocar(pagina, 'Salvar a visão')
  await pagina.getByText('Visão salva.').waitFor()
  await navegar(pagina, '/app/dfc')
  await noMenu('Trimestres')
  await expect(pagina).toHaveURL(/passo=trimestre$/)
  await noMenu('Apagar uma visão salva')
  await pagina.getByLabel('Nome da visão a apagar').fill('Trimestres')
  await tocar(pagina, 'Apagar a visão')
  await tocar(pagina, 'Visões')
  await expect(pagina.getByRole('menuitem')).toHaveText(['Salvar esta visão'])
})
