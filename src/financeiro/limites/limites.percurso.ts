/*
 * Walks a spending limit through the real screens and server functions, from the budget to the
 * approved payment. The finance user first fills and prints the budget, then limits a new post and
 * asks for approval above the ceiling. Two expenses over that ceiling are then paid directly
 * through the server: the uniform is refused until an Admin approves it, while the salary goes
 * through. The steps depend on each other, since each one uses what the previous ones saved.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'

percurso.use({ agora: '2026-11-30 18:00' })

/**
 * Must be the same day as the clock set above, so that the expenses fall in the month the screens
 * show.
 */
const hoje = '2026-11-30'
const postoId = 'guarita-nova'
const valorCentavos = 900_00

percurso(
  'o Financeiro preenche o orçamento e limita um posto: o uniforme espera o Admin, o salário não',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    // Clears the budget, the purchase settings and the post's record up front, so the run starts
    // from a known state.
    await banco.apagar(`${RAIZ}/orcamentos/2026`)
    await banco.atualizar(`${RAIZ}/config/dp`, { compras: {} })
    await banco.gravar(`${RAIZ}/postos/${postoId}`, { nome: 'Guarita nova', status: 'Ativo' })

    const financeiro = await abrir('financeiro', '/app/orcamento')
    const tocar = (name: string) => financeiro.getByRole('button', { name, exact: true }).click()
    await tocar('Preencher pela média')
    await financeiro.getByText('Orçamento preenchido pela média de 3 meses. Ajuste de lá.').waitFor()
    const aluguel = financeiro.getByLabel('Teto de Aluguel e condomínio')
    await expect(aluguel).toHaveValue('11.800,00')
    await aluguel.fill('10.000,00')
    await tocar('Salvar em nov/26')
    // The average left 11.800,00 as the ceiling; lowering it to 10.000,00 makes the same spending
    // 118% of it.
    await expect(financeiro.getByRole('listitem').filter({ has: aluguel })).toContainText(/estourou.*118% do teto/)
    // The popup listener must be in place before the click, or the window could open unnoticed.
    const [papel] = await Promise.all([financeiro.waitForEvent('popup'), tocar('Imprimir')])
    await expect(papel.getByRole('row', { name: /Aluguel e condomínio/ })).toContainText(/10\.000,00.*11\.800,00/)
    await papel.close()

    await financeiro.getByText('Limites de gasto', { exact: true }).click()
    await tocar('Novo limite')
    // Saving with no target chosen must bring up the validation message before the form is filled
    // in.
    await tocar('Salvar')
    await financeiro.getByText('Escolha o cliente, o posto ou o setor que este limite vigia.').first().waitFor()
    await escolher(financeiro, 'Posto', 'Guarita nova')
    await financeiro.getByRole('textbox', { name: 'Teto do mês' }).fill('500,00')
    await financeiro.getByRole('radio', { name: 'Pedir aprovação' }).check()
    await tocar('Salvar')
    await financeiro.getByText('Limite gravado.').waitFor()

    // From here the calls reach the server functions without the screen, so the refusal below
    // comes from the server and not from a disabled button.
    const semTela = { nuvem: await nuvemDe('financeiro') }
    const gravar = noServidor<typeof import('../servidor/despesaGravar.funcao')>('despesaGravar', semTela)
    const agir = noServidor<typeof import('../servidor/despesaAcao.funcao')>('despesaAcao', semTela)
    const pagar = (despesaId: string) =>
      agir({ acao: 'pagar', despesaId, em: hoje, valorCentavos, saldoVistoCentavos: valorCentavos })
    const comum = { postoId, valorCentavos, dataCompetencia: hoje, dataVencimento: hoje }
    await gravar({
      operacoes: [
        {
          op: 'criar',
          id: 'fardas',
          campos: { ...comum, descricao: 'Fardas da guarita', categoriaId: 'cus-uniforme' },
        },
        {
          op: 'criar',
          id: 'salario',
          campos: { ...comum, descricao: 'Salário da guarita', categoriaId: 'cus-salario' },
        },
      ],
    })
    await financeiro.getByText('Guarita nova passou do limite').waitFor()
    // Two expenses of 900,00 stand against a ceiling of 500,00, so both are over it; only the
    // salary's category exempts it.
    await expect(pagar('fardas')).rejects.toThrow('Guarita nova passou do teto em 11/2026')
    await pagar('salario')

    await navegar(financeiro, '/app/despesas?f=aprovacao')
    await expect(financeiro.getByRole('row').filter({ hasText: 'Fardas da guarita' })).toBeVisible()

    const admin = await abrir('admin', '/app/aprovacoes')
    const pedido = admin.getByRole('article', { name: 'Fardas da guarita' })
    await pedido.getByRole('checkbox').check()
    await admin.getByRole('button', { name: 'Aprovar em lote (1)' }).click()
    await admin.getByRole('button', { name: 'Aprovar o pedido', exact: true }).click()
    // Waiting for the request to leave the list makes sure the approval has taken effect before
    // the same payment is tried again.
    await expect(pedido).toBeHidden()
    await pagar('fardas')
  },
)
