/*
 * Drives the contracts screens in a browser and compares what they show with the records stored
 * behind them. Three separate journeys cover a first month billed in part, a price adjustment with
 * its letter, and the closing of a contract from two places. Each one opens a finance session with
 * `abrir` and prepares or reads records through `banco`. The steps inside a journey depend on each
 * other, since a dialog or a stored value is left there by the step before.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { expect, type Locator, type Page } from '@playwright/test'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Posto } from '@/escalas/tipos'
import type { Contrato, Fatura } from '../tipos'
import { valorDoMesDoContrato } from './valorDoMes'

// The clock stands on the last day of November, so October is a finished month to bill and
// November is the month whose adjustment can still be applied. The dates expected below follow
// from this.
percurso.use({ agora: '2026-11-30 18:00' })

/**
 * A dialog can carry a button with the same name as the one that opened it. Taking the last match
 * reaches the one further down the page, which is why the same click can appear twice in a row
 * below.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

/**
 * The wait for the popup starts before the click; the other way round, a window that opened
 * quickly could be missed.
 */
async function papelDe(pagina: Page, gatilho: Locator): Promise<Locator> {
  const [janela] = await Promise.all([pagina.waitForEvent('popup'), gatilho.click()])
  return janela.locator('body')
}

percurso(
  'o contrato que começa no dia 10 é faturado em parte, e todos dizem o mesmo centavo',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const financeiro = await abrir('financeiro', '/app/contratos')
    // A locator is looked up again at each use, so this constant later stands for the invoice's
    // dialog too.
    const janela = financeiro.getByRole('dialog').last()
    await botao(financeiro, 'Novo contrato').click()
    await janela.waitFor()
    await escolher(financeiro, 'Cliente', 'Torre Atlântica Empresarial S.A.')
    await escolher(financeiro, 'Empresa que executa', 'Atalaia do Porto Vigilância Patrimonial Ltda.')
    await janela.getByLabel('Objeto').fill('Vigilância do heliponto')
    await janela.getByLabel('Valor mensal').fill('31.234,57')
    await janela.getByLabel('Início da vigência').fill('10/10/2026')
    await escolher(financeiro, 'Trazer um posto', 'Ronda dos Andares')
    await escolher(financeiro, 'Serviço fiscal (vai na nota)', 'Vigilância e segurança patrimonial (11.02)')
    await janela.getByText('O cliente retém tributos na nota', { exact: true }).click()
    for (const tributo of ['INSS', 'PIS/COFINS/CSLL', 'IRRF', 'ISS'])
      await janela.getByText(`Retém ${tributo}`, { exact: true }).click()
    await escolher(financeiro, 'Vale-transporte: como informar', '% do valor da nota')
    await janela.getByLabel('Vale-transporte (%)').fill('101')
    await expect(janela.getByText('Digite um número de 0 a 100.')).toBeVisible()
    await janela.getByLabel('Vale-transporte (%)').fill('10')
    await janela.getByLabel('Alimentação fornecida (R$)').fill('1.000,00')
    await botao(financeiro, 'Cadastrar contrato').click()
    await financeiro.getByText('Contrato cadastrado!').waitFor()

    // 22 dos 31 dias; o INSS sai sobre 18.949,82, depois do vale e da alimentação.
    const bruto = '22.166,47'
    // The gross is 31.234,57 × 22 / 31 = 22.166,47. The four retentions add up to 4.445,20, which
    // leaves 17.721,27 net.
    const valores = { bruto, inss: '2.084,48', pcc: '1.030,74', irrf: '221,66', iss: '1.108,32', liquido: '17.721,27' }
    const conferir = async (onde: Locator, outros = {}) => {
      for (const valor of Object.values({ ...valores, ...outros })) await expect(onde).toContainText(valor)
    }
    await navegar(financeiro, '/app/faturamento-a-faturar')
    const linha = financeiro.getByRole('listitem').filter({ hasText: bruto })
    await linha.getByRole('button', { expanded: false }).click()
    await conferir(linha)
    await linha.getByRole('checkbox').check()
    await botao(financeiro, 'Conferir o lote').click()
    // Ticking the row is not enough: the invoice stays out of the batch until someone releases it
    // with a written reason, and then the count goes from 0 to 1.
    await expect(botao(financeiro, 'Emitir 0 faturas')).toBeDisabled()
    await botao(financeiro, 'Conferir e liberar').click()
    await financeiro.getByLabel('Por que pode sair assim?').fill('Contrato novo, conferido com a proposta.')
    await botao(financeiro, 'Liberar para o lote').click()
    await botao(financeiro, 'Emitir 1 fatura').click()
    await financeiro.getByText('Resultado da emissão').waitFor()

    const [fatura] = await banco.buscar<Fatura>(`${RAIZ}/faturas`, { filtros: [['valorCentavos', '==', 22_166_47]] })
    expect(fatura).toMatchObject({ status: 'Emitida', competencia: '2026-10', proRata: { dias: 22, diasNoMes: 31 } })
    await navegar(financeiro, `/app/faturamento-faturas?fatura=${fatura!.id}`)
    await conferir(janela)
    const previa = await papelDe(financeiro, botao(financeiro, 'Ver a prévia'))
    // The preview splits the joint amount, and the parts must still close on it: 144,09 + 664,99 +
    // 221,66 = 1.030,74. The extra `vale` key adds one more text to look for.
    await conferir(previa, { pcc: 'PIS R$ 144,09, COFINS R$ 664,99, CSLL R$ 221,66', vale: '2.216,65' })
    await botao(financeiro, 'Mais').click()
    await conferir(await papelDe(financeiro, financeiro.getByText('Imprimir a fatura')))
  },
)

percurso(
  'o reajuste é aplicado, a carta sai, e os meses anteriores ficam com o valor deles',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const caminho = `${RAIZ}/contratos/contrato-07`
    const ler = async () => (await banco.ler<Contrato>(caminho))!
    // Fez aniversário neste mês, e ninguém o reajustou ainda.
    const reajustes = [...(await ler()).reajustes!]
    const { deCentavos: valorMensalCentavos } = reajustes.pop()!
    await banco.atualizar(caminho, { valorMensalCentavos, reajustes, valeDesde: SEMPRE })
    const antes = await ler()
    const financeiro = await abrir('financeiro', '/app/contratos?contrato=contrato-07')
    await botao(financeiro, 'Ver o reajuste').click()
    await expect(financeiro.getByText('Índices de exemplo')).toBeVisible()
    await botao(financeiro, 'Aplicar o reajuste').click()
    await financeiro.getByText('Valor mensal novo').waitFor()
    await botao(financeiro, 'Aplicar o reajuste').click()
    await financeiro.getByText(`Contrato ${antes.numero} reajustado`).waitFor()

    const depois = await ler()
    const de = antes.valorMensalCentavos!
    const para = depois.valorMensalCentavos!
    expect(para).toBeGreaterThan(de)
    expect(['2026-10', '2026-11'].map(mes => valorDoMesDoContrato(depois, mes).valorCentavos)).toEqual([de, para])
    const carta = await papelDe(financeiro, botao(financeiro, 'Carta de 01/11/2026'))
    for (const texto of [antes.numero, 'IPCA', formatarCentavos(de), formatarCentavos(para)])
      await expect(carta).toContainText(texto)

    await botao(financeiro, 'Editar').click()
    // A value typed after the adjustment must replace it from November on, while October keeps
    // `de`.
    await financeiro.getByLabel('Valor mensal').fill('99.999,00')
    await expect(financeiro.getByText(`Até 31/10/2026 continua valendo: ${formatarCentavos(de)} por mês`)).toBeVisible()
    await botao(financeiro, 'Salvar').click()
    await financeiro.getByText('Contrato atualizado!').waitFor()
    const mudado = await ler()
    expect(['2026-10', '2026-11'].map(mes => valorDoMesDoContrato(mudado, mes).valorCentavos)).toEqual([de, 99_999_00])
  },
)

percurso(
  'confirmado o fim do contrato, na ficha ou no formulário, fecha o posto que ficou marcado',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const [posto] = await banco.buscar<Posto>(`${RAIZ}/postos`, { filtros: [['contratoId', '==', 'contrato-07']] })
    const fechaEm = async () => (await banco.ler<Posto>(`${RAIZ}/postos/${posto!.id}`))?.fechaEm
    const { vigenciaFim } = (await banco.ler<Contrato>(`${RAIZ}/contratos/contrato-07`))!
    const financeiro = await abrir('financeiro', '/app/contratos?contrato=contrato-07')
    // Both routes end in this step. The post closes on the day after the last day of service, so
    // 31/12/2026 gives 2027-01-01. The stored date is polled because the message may show before
    // the write can be read.
    async function confirmar() {
      const fecham = financeiro.getByRole('group', { name: 'Postos que fecham em 01/01/2027' })
      // O cliente tem outro contrato, e o posto pode continuar nele: só fecha o que se marca.
      await fecham.getByText(posto!.nome, { exact: true }).click()
      await botao(financeiro, 'Confirmar encerramento').click()
      await financeiro.getByText('Encerramento confirmado.').last().waitFor()
      await expect.poll(fechaEm).toBe('2027-01-01')
    }
    await financeiro.getByText('Vigência e documentos').click()
    await botao(financeiro, 'Notificar encerramento').click()
    await financeiro.getByLabel('Data de efeito').fill('31/12/2026')
    await botao(financeiro, 'Notificar encerramento').click()
    await botao(financeiro, 'Confirmar encerramento').click()
    await confirmar()
    await botao(financeiro, 'Voltar atrás').click()
    await botao(financeiro, 'Voltar atrás').click()
    // `toBeNull` does not accept undefined, so the post must still exist, with its closing date
    // cleared.
    await expect.poll(fechaEm).toBeNull()

    await botao(financeiro, 'Editar').click()
    await escolher(financeiro, 'Situação', 'Encerrado')
    await financeiro.getByLabel('Fim da vigência').fill('')
    await botao(financeiro, 'Salvar').click()
    await financeiro.getByText('Escreva o último dia do serviço: fatura-se até ele.').first().waitFor()
    await financeiro.getByLabel('Fim da vigência').fill('31/12/2026')
    await botao(financeiro, 'Salvar').click()
    await confirmar()
    await botao(financeiro, 'Voltar atrás').click()
    await botao(financeiro, 'Voltar atrás').click()
    await expect.poll(fechaEm).toBeNull()
    // After two closings and two reversals the contract must be active with the end date it had at
    // the start, which is why `vigenciaFim` is read before anything is touched.
    expect(await banco.ler<Contrato>(`${RAIZ}/contratos/contrato-07`)).toMatchObject({ status: 'Ativo', vigenciaFim })
  },
)
