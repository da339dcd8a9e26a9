/*
 * Drives the reconciliation screen in a browser through three scenarios: a statement imported
 * twice and fully undone, a severance paid by one row, and incoming money. Each one writes its
 * records straight to the database, uploads an OFX file built in memory, saves it, works the rows
 * through the drawer, and then checks the screen and the stored records. Rows come from a map of
 * memo to centavos, and a row's position in that map becomes its fitid, which later checks rely
 * on.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { Transferencia } from '../../contas/tipos'
import { ofxDeExemplo } from '../casar/demonstracao/ofx'

percurso.use({ agora: '2026-11-30 18:00' })

/**
 * Shared by the rows, the due dates and the statement period, so the distance in days between a
 * row and its title is zero.
 */
const DIA = '2026-11-27'
const daEmpresa = { empresaId: VIGILANCIA }
/**
 * Spread first in each record, so a record can override a field, as the locksmith's does with its
 * status.
 */
const aPagar = {
  ...daEmpresa,
  status: 'Pendente',
  dataCompetencia: DIA,
  dataVencimento: DIA,
  aprovadoPor: 'Helena Duarte',
}
const aReceber = { ...daEmpresa, status: 'Emitida', clienteId: 'aurora', competencia: '2026-10', dataVencimento: DIA }

/**
 * Amounts are in centavos, with the last underscore before the cents: 731_17 is R$ 731,17. The
 * locksmith's expense is paid by hand and has no conciliacao, which sets it apart from the pending
 * ones.
 */
const REGISTROS = {
  'contas_financeiras/giro': { ...daEmpresa, apelido: 'Giro', tipo: 'corrente', conta: '80001-1' },
  'contas_financeiras/reserva': { ...daEmpresa, apelido: 'Reserva', tipo: 'corrente', conta: '80002-2' },
  'clientes/aurora': { nome: 'Clínica Aurora', cnpj: '' },
  'funcionarios/ivo': { ...daEmpresa, nome: 'Ivo Prado', cpf: '529.982.247-25', status: 'ativo' },
  'despesas/gerador': { ...aPagar, descricao: 'Diesel do gerador', valorCentavos: 731_17 },
  'despesas/folha': { ...aPagar, descricao: 'Folha dos plantonistas', valorCentavos: 900_000_00 },
  'despesas/chaveiro': {
    ...aPagar,
    descricao: 'Chaveiro',
    valorCentavos: 143_19,
    status: 'Pago',
    valorPagoCentavos: 143_19,
    dataPagamento: DIA,
    pagamentos: [{ em: DIA, valorCentavos: 143_19 }],
  },
  'faturas/aurora-1': { ...aReceber, numero: '9001', valorCentavos: 1_111_13 },
  'faturas/aurora-2': { ...aReceber, numero: '9002', valorCentavos: 2_222_17 },
}

/**
 * Each amount leads to one path. 731,17 equals the diesel expense; 3.333,30 is 1.111,13 +
 * 2.222,17, the two invoices; 1.987,61 is a small part of the 900.000,00 payroll; 143,19 equals
 * the payment made by hand. The transfer's memo carries the number of the reserve account.
 * Reordering the entries changes the fitids.
 */
const DO_GIRO = {
  'PAGTO BOLETO POSTO ESTRELA': -731_17,
  'TED RECEBIDA CLINICA AURORA': 3_333_30,
  'PIX ENVIADO IVO PRADO 52998224725': -1_987_61,
  'PIX ENVIADO CHAVES DO ZECA': -143_19,
  'TARIFA AVULSA': -3_17,
  'TRANSF ENTRE CONTAS 80002-2': -654_321_09,
}

/**
 * Memos are the keys, so a file built here cannot hold two rows with the same memo. The same map
 * gives the same fitids on a second import.
 */
async function ler(pagina: Page, name: string, conta: string, linhas: Record<string, number>) {
  const transacoes = Object.entries(linhas).map(([memo, valorCentavos], i) => ({
    fitid: `${i}`,
    data: DIA,
    memo,
    valorCentavos,
  }))
  const buffer = Buffer.from(ofxDeExemplo({ transacoes, de: DIA, ate: DIA, conta }).join('\n'))
  await pagina.getByLabel('Arquivo OFX do extrato').setInputFiles({ name, mimeType: 'application/x-ofx', buffer })
}

async function guardar(pagina: Page) {
  await tocar(pagina, 'Guardar e conciliar')
  await pagina.waitForURL(/sessao=/)
  // O extrato por guardar ainda fica à vista um instante, e o que se abre nele fecha com ele.
  await pagina.getByRole('button', { name: 'Guardar e conciliar', exact: true }).waitFor({ state: 'hidden' })
}

const tocar = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true }).click()
/**
 * The memo goes into the pattern unescaped, so it must not contain characters special to a regular
 * expression. It is anchored at the start, so a beginning is enough, as long as it matches a
 * single button.
 */
const abrirLinha = (pagina: Page, memo: string) => tocar(pagina, new RegExp(`^${memo}`))

/**
 * Without cartao the button is looked up in the whole drawer and must be the one match there;
 * cartao narrows the search to a region. Waiting for the drawer to close keeps the next step from
 * acting on the old one.
 */
async function concluirCom(pagina: Page, botao: string, cartao?: string | RegExp) {
  const gaveta = pagina.getByRole('dialog')
  await (cartao ? gaveta.getByRole('region', { name: cartao }) : gaveta).getByRole('button', { name: botao }).click()
  await expect(gaveta).toBeHidden()
}

async function desfazer(pagina: Page, memo: string) {
  // Showing every row first makes the target reachable whether it is pending or done.
  await pagina.getByRole('radio', { name: 'Todas' }).click()
  await abrirLinha(pagina, memo)
  await concluirCom(pagina, 'Desfazer')
}

percurso(
  'um extrato importado duas vezes é conciliado linha a linha, e tudo se desfaz',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    for (const [caminho, dados] of Object.entries(REGISTROS)) await banco.gravar(`${RAIZ}/${caminho}`, dados)
    // The order of this list is the order of the expected results further down.
    const titulos = () =>
      Promise.all(
        ['despesas/gerador', 'faturas/aurora-1', 'faturas/aurora-2', 'despesas/folha', 'despesas/chaveiro'].map(
          async caminho => {
            const { status, valorPagoCentavos, conciliacao } = (await banco.ler<Despesa>(`${RAIZ}/${caminho}`))!
            // A missing paid amount counts as 0, so a title that never had the field equals one
            // whose payment was undone back to zero.
            return [status, valorPagoCentavos ?? 0, !!conciliacao]
          },
        ),
      )
    // Looked up by description because the expense is created by the screen and its id is not
    // known here.
    const tarifas = async () =>
      (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(uma => uma.descricao === 'TARIFA AVULSA')
    const transferencias = async () =>
      (await banco.buscar<Transferencia>(`${RAIZ}/transferencias`)).filter(({ deContaId }) => deContaId === 'giro')
    // Taken before any row is handled, as the measure for the undo at the end. The locksmith's
    // expense already reads as paid here, with 143,19 and no reconciliation.
    const antes = await titulos()

    const pagina = await abrir('financeiro', '/app/conciliacao')
    await ler(pagina, 'giro.ofx', '80001-1', DO_GIRO)
    await abrirLinha(pagina, 'TARIFA AVULSA')
    // A row is handled before "Guardar e conciliar" is pressed: this alone must put the statement
    // in the history and move the account's conciliadoAte to DIA.
    await pagina.getByRole('region', { name: 'Ignorar a linha' }).getByRole('button').click()
    await tocar(pagina, 'Linha repetida pelo banco')
    await concluirCom(pagina, 'Ignorar')
    await pagina.getByText('Já está guardado no histórico').waitFor()
    await expect.poll(() => banco.ler(`${RAIZ}/contas_financeiras/giro`)).toMatchObject({ conciliadoAte: DIA })
    await desfazer(pagina, 'TARIFA AVULSA')
    await expect(pagina.getByText('Faltam 6 de 6 linhas')).toBeVisible()
    await guardar(pagina)
    await tocar(pagina, 'Voltar às contas')
    // Same rows under another file name. The count must stay at 6, not grow to 12.
    await ler(pagina, 'giro de novo.ofx', '80001-1', DO_GIRO)
    await guardar(pagina)
    await expect(pagina.getByText('Faltam 6 de 6 linhas')).toBeVisible()
    const doGiro = pagina.url()

    // A click by name fails if two buttons match, so this also requires that a single row offers
    // the shortcut.
    await tocar(pagina, 'Conciliar com a sugestão')
    await pagina.getByText('Diesel do gerador baixada em 27/11/2026.').waitFor()

    await abrirLinha(pagina, 'TED RECEBIDA CLINICA')
    // The panel must open with the invoice already selected, so the next step confirms without
    // choosing anything.
    await expect(pagina.getByRole('button', { name: /^Clínica Aurora Fatura 9001/, pressed: true })).toBeVisible()
    await concluirCom(pagina, 'Conciliar com os escolhidos')

    await abrirLinha(pagina, 'PIX ENVIADO IVO')
    await expect(pagina.getByRole('dialog')).toContainText('funcionário: Ivo Prado')
    await concluirCom(pagina, 'Conciliar como parte da folha', /Folha dos plantonistas/)

    // A conta paga à mão fica de fora do lote: seria lançada outra vez.
    await pagina.getByText('Marcar todas as pendentes').click()
    // Three rows are still pending, yet the batch takes one, the bank fee: the transfer stays out
    // as well as the payment made by hand.
    await tocar(pagina, 'Criar despesas em lote (1)')
    await expect(pagina.getByRole('dialog')).toContainText('Chaves do Zeca — tem sugestão')
    await escolher(pagina, 'Categoria de todas as despesas', 'Tarifas bancárias')
    await concluirCom(pagina, 'Confirmar')

    // Ties the row to the payment already recorded, so the paid amount stays at 143,19 and just
    // the reconciliation is added.
    await abrirLinha(pagina, 'PIX ENVIADO CHAVES')
    await concluirCom(pagina, 'Confirmar esta baixa')

    // After a reload the count can come only from what was stored.
    await pagina.reload()
    await expect(pagina.getByText('Falta 1 de 6 linhas')).toBeVisible()
    await abrirLinha(pagina, 'TRANSF ENTRE CONTAS')
    await concluirCom(pagina, 'Registrar transferência')
    await pagina.getByText('Conciliação concluída — não sobrou nada pendente.').waitFor()
    // The payroll remains pending, with 1.987,61 paid out of 900.000,00, while the other four are
    // settled.
    await expect.poll(titulos).toEqual([
      ['Pago', 731_17, true],
      ['Paga', 1_111_13, true],
      ['Paga', 2_222_17, true],
      ['Pendente', 1_987_61, true],
      ['Pago', 143_19, true],
    ])
    await expect.poll(tarifas).toMatchObject([{ status: 'Pago', valorCentavos: 3_17, categoriaId: 'des-bancarias' }])

    await tocar(pagina, 'Voltar às contas')
    await ler(pagina, 'reserva.ofx', '80002-2', { 'CREDITO EM CONTA': 654_321_09 })
    await guardar(pagina)
    await abrirLinha(pagina, 'CREDITO EM CONTA')
    await expect(pagina.getByRole('dialog')).toContainText('esta linha será LIGADA a ela, sem duplicar')
    await concluirCom(pagina, 'Registrar transferência')
    // One transfer must hold both ends. The outgoing row is sixth in DO_GIRO, hence fitid 5; the
    // incoming one is alone in its file, hence 0. A second transfer would fail here, since the
    // array length must match.
    await expect
      .poll(transferencias)
      .toMatchObject([{ conciliacaoDe: { fitid: '5' }, conciliacaoPara: { fitid: '0' } }])
    await desfazer(pagina, 'CREDITO EM CONTA')

    await pagina.goto(doGiro)
    await pagina.getByText('Faltam 0 de 6 linhas').waitFor()
    // The reserve account's end was undone just before, so this loop releases the last row holding
    // the transfer.
    for (const memo of Object.keys(DO_GIRO)) await desfazer(pagina, memo)
    await expect(pagina.getByText('Faltam 6 de 6 linhas')).toBeVisible()
    await expect.poll(titulos).toEqual(antes)
    // Undoing does not delete what the screen created: the expense stays as cancelled, and the
    // transfer stays with canceladaEm filled in.
    await expect.poll(tarifas).toMatchObject([{ status: 'Cancelada' }])
    await expect.poll(transferencias).toMatchObject([{ canceladaEm: expect.any(String) }])
  },
)

percurso('a linha que pagou uma rescisão inteira casa-se em dois cliques', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // The two accounts below share this origin, and 2.900,11 + 1.200,07 makes the 4.100,18 of the
  // single Pix.
  const conta = { ...aPagar, origem: 'rescisao', fornecedorNome: 'Ivo Prado' }
  const registros = {
    ...REGISTROS,
    'despesas/rescisao_ivo_custo': { ...conta, descricao: 'Rescisão — Ivo Prado', valorCentavos: 2_900_11 },
    'despesas/rescisao_ivo_provisao': { ...conta, descricao: 'Rescisão — Ivo Prado (férias)', valorCentavos: 1_200_07 },
    'rescisoes/ivo': {
      funcionarioId: 'ivo',
      situacao: 'confirmada',
      dtDeslig: '2026-11-18',
      termo: { liquidoCentavos: 4_100_18, verbas: [] },
      origem: { calculo: { desligamento: '2026-11-18', pagamentoEm: DIA } },
      contas: {},
    },
  }
  for (const [caminho, dados] of Object.entries(registros)) await banco.gravar(`${RAIZ}/${caminho}`, dados)
  const pagina = await abrir('financeiro', '/app/conciliacao')
  await ler(pagina, 'giro.ofx', '80001-1', { 'PIX ENVIADO IVO PRADO 52998224725': -4_100_18 })
  await guardar(pagina)
  await expect(pagina.getByText('É a rescisão de Ivo Prado')).toBeVisible()

  await abrirLinha(pagina, 'PIX ENVIADO IVO')
  await concluirCom(pagina, 'Conciliar com os escolhidos')
  // Both accounts must end up paid and reconciled by that one row.
  for (const parte of ['custo', 'provisao'])
    await expect
      .poll(() => banco.ler(`${RAIZ}/despesas/rescisao_ivo_${parte}`))
      .toMatchObject({ status: 'Pago', conciliacao: expect.any(Object) })
})

percurso('as entradas: cobrança agrupada, sobra, recebimento avulso e ignorar em lote', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const agrupamento = { id: 'junta', numero: '2026119999' }
  const registros = {
    ...REGISTROS,
    'faturas/aurora-3': { ...aReceber, numero: '9003', valorCentavos: 4_000_01, agrupamento },
    'faturas/aurora-4': { ...aReceber, numero: '9004', valorCentavos: 5_000_02, agrupamento },
    'cobrancas_agrupadas/junta': {
      ...daEmpresa,
      numero: agrupamento.numero,
      status: 'ativa',
      pagadorClienteId: 'aurora',
      vencimento: DIA,
      faturaIds: ['aurora-4', 'aurora-3'],
      faturas: [{ faturaId: 'aurora-4' }, { faturaId: 'aurora-3' }],
    },
  }
  for (const [caminho, dados] of Object.entries(registros)) await banco.gravar(`${RAIZ}/${caminho}`, dados)

  const pagina = await abrir('financeiro', '/app/conciliacao')
  const gaveta = pagina.getByRole('dialog')
  await ler(pagina, 'entradas.ofx', '80001-1', {
    'PIX RECEBIDO COBRANCA 2026119999': 6_000_00,
    'TED RECEBIDA CLINICA AURORA': 1_500_00,
    'DEPOSITO EM DINHEIRO': 77_31,
    'RESGATE AUTOMATICO': 19_03,
    'APLICACAO AUTOMATICA': -19_03,
  })
  await guardar(pagina)

  await expect(pagina.getByText('parece pagamento de cobrança agrupada')).toHaveCount(1)
  await abrirLinha(pagina, 'PIX RECEBIDO COBRANCA')
  // The two grouped invoices add up to 9.000,03 and 6.000,00 came in. Invoice 9004 takes 5.000,02
  // and is settled; the remaining 999,98 goes to 9003, leaving 4.000,01 - 999,98 = 3.000,03 open.
  await expect(gaveta).toContainText(/quita 1 título · deixa R\$\s3\.000,03 em aberto em "Fatura 9003/)
  await concluirCom(pagina, 'Conciliar com a cobrança')

  // O painel já abre na fatura maior, de que isto podia ser uma parte.
  await abrirLinha(pagina, 'TED RECEBIDA CLINICA')
  // This click takes 9002 out of the selection, so that 9001 is the one left to pay.
  await gaveta.getByText('Fatura 9002', { exact: true }).click()
  await gaveta.getByPlaceholder('Título, nome ou valor').fill('9001')
  await gaveta.getByText('Fatura 9001', { exact: true }).click()
  // 1.500,00 exceeds the 1.111,13 of invoice 9001 by 388,87, and the button stays disabled until
  // that excess is given a destination.
  await expect(gaveta.getByRole('button', { name: 'Conciliar com os escolhidos' })).toBeDisabled()
  await gaveta.getByText('Dinheiro a mais do cliente', { exact: true }).click()
  await concluirCom(pagina, 'Conciliar com os escolhidos')

  await abrirLinha(pagina, 'DEPOSITO EM DINHEIRO')
  await gaveta.getByRole('region', { name: 'Criar um recebimento' }).getByRole('button').click()
  await escolher(pagina, 'Cliente', 'Clínica Aurora')
  // The first press does not create the receipt: it brings up the invoice this customer still
  // owes, and the second press confirms.
  await tocar(pagina, 'Criar recebimento')
  await expect(pagina.getByText(/O cliente deve R\$\s2\.222,17 da fatura 9002/)).toBeVisible()
  await concluirCom(pagina, 'Criar mesmo assim')

  await expect(pagina.getByText('Faltam 2 de 5 linhas')).toBeVisible()
  await pagina.getByText('Marcar todas as pendentes').click()
  await tocar(pagina, 'Ignorar com motivo…')
  await tocar(pagina, 'Aplicação ou resgate automático')
  await concluirCom(pagina, 'Confirmar')
  await pagina.getByText('2 linhas feitas em lote.').waitFor()
  // The finished session must not be announced as saved with its five rows still pending.
  await expect(pagina.getByText('Conciliação salva, com 5 linhas pendentes')).toBeHidden()

  const faturas = await banco.buscar<Fatura>(`${RAIZ}/faturas`, { filtros: [['clienteId', '==', 'aurora']] })
  // The receipts created here have no number, so they are labelled "avulsa" and sort after the
  // numbered ones: 388,87 is the excess and 77,31 the cash deposit.
  expect(faturas.map(uma => `${uma.numero ?? 'avulsa'} ${uma.status} ${uma.valorPagoCentavos ?? 0}`).sort()).toEqual([
    '9001 Paga 111113',
    '9002 Emitida 0',
    '9003 Emitida 99998',
    '9004 Paga 500002',
    'avulsa Paga 38887',
    'avulsa Paga 7731',
  ])
  // The redemption and the investment are the fourth and fifth rows of the file, hence fitids 3
  // and 4. With no row left pending, the account must have no open reconciliation.
  await expect
    .poll(() => banco.ler(`${RAIZ}/contas_financeiras/giro`))
    .toMatchObject({ fitidsIgnorados: ['3', '4'], conciliacaoAbertaId: null })
})
