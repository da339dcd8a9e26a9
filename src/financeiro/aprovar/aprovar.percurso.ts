/*
 * Walks one bill through two-level approval in the browser, against a test database and the server
 * functions. The administrator first changes the tiers, running into a concurrent edit on the way.
 * Finance then creates a bill it may not approve, the administrator gives the first level, and a
 * substitute gives the second from the approvals page. Raising the amount must bring the request
 * back, and the history must show both decisions. Each stage relies on the data left by the one
 * before, so the steps cannot be reordered.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { AlcadasDePagamento } from './alcadas'

percurso.use({ agora: '2026-11-30 18:00' })

/**
 * Has to match the day of the fixed clock above, since the bill's dates and the payment use it.
 */
const hoje = '2026-11-30'
const despesaId = 'guarita'
const descricao = 'Reforma da guarita'

/**
 * Exact matching matters: by default "Gravar" would also match "Gravar as alçadas".
 */
const tocar = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).click()

percurso(
  'uma conta de dois níveis passa por duas pessoas, e volta à fila se o valor sobe',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const admin = await abrir('admin', '/app/alcadas')
    // The higher position goes first; removing position 1 before it would shift the remaining
    // buttons.
    await admin.getByRole('button', { name: 'Tirar esta faixa' }).nth(2).click()
    await admin.getByRole('button', { name: 'Tirar esta faixa' }).nth(1).click()
    await admin.getByRole('combobox', { name: '2º nível (opcional)' }).first().click()
    await admin.getByRole('option', { name: 'Admin', exact: true }).click()
    await admin.getByText('Quem lança não aprova', { exact: true }).click()
    await admin.getByText('Quem consegue aprovar:').filter({ hasText: 'Otávio Leal' }).waitFor()
    // A function because it runs twice: the first attempt meets the concurrent change, the second
    // goes through.
    const gravarAlcadas = async () => {
      await tocar(admin, 'Gravar as alçadas')
      await admin.getByLabel('Por que está mudando?').fill('Tudo com duas assinaturas')
      await tocar(admin, 'Gravar')
    }
    const dp = `${RAIZ}/config/dp`
    const { alcadas } = (await banco.ler<{ compras: AlcadasDePagamento }>(dp))!.compras
    // Two changes by someone else: shorter tiers, which clash with the open draft, and an
    // unrelated flag that must survive the administrator's save.
    const doColega = { 'compras.alcadas': alcadas!.slice(1), 'compras.adminPreparaEAprovaBeneficio': true }
    await banco.atualizar(dp, doColega)
    await gravarAlcadas()
    await admin.getByText('Outra pessoa mudou "Compras: alçadas" enquanto você editava').waitFor()
    // Puts back the tiers alone. The flag stays changed, so the next save shows that it neither
    // causes a conflict nor gets overwritten.
    await banco.atualizar(dp, { 'compras.alcadas': alcadas! })
    await gravarAlcadas()
    await admin.getByText('Alçadas gravadas').waitFor()
    await expect
      .poll(() => banco.ler(dp))
      .toMatchObject({
        compras: { adminPreparaEAprovaBeneficio: true, quemLancaNaoAprova: true },
      })

    const doAdmin = { nuvem: await nuvemDe('admin') }
    const doFinanceiro = { nuvem: await nuvemDe('financeiro') }
    // `typeof import` brings in the function's types without loading the server module here.
    const gravar = noServidor<typeof import('../servidor/despesaGravar.funcao')>('despesaGravar', doFinanceiro)
    const agir = noServidor<typeof import('../servidor/despesaAcao.funcao')>('despesaAcao', doFinanceiro)
    const aprovar = (quem: typeof doAdmin) =>
      noServidor<typeof import('./servidor/aprovarPagamento.funcao')>('aprovarPagamento', quem)({ despesaId })
    const campos = { descricao, valorCentavos: 900_00, dataCompetencia: hoje, dataVencimento: hoje }
    // Created with the finance session, which makes that user the author and sets up the refusal
    // on the next line.
    await gravar({ operacoes: [{ op: 'criar', id: despesaId, campos }] })
    await expect(aprovar(doFinanceiro)).rejects.toThrow('quem lança não aprova')
    await expect(
      agir({ acao: 'pagar', despesaId, em: hoje, valorCentavos: 900_00, saldoVistoCentavos: 900_00 }),
    ).rejects.toThrow(/aprova/)
    await aprovar(doAdmin)
    // The administrator could fill either role, so what stops this call is having given the first
    // level already.
    await expect(aprovar(doAdmin)).rejects.toThrow('o 2º tem de ser outra pessoa')

    // Written straight to the database because this user never signs in; she exists to be the
    // absent approver.
    await banco.gravar(`${RAIZ}/usuarios/socia`, { uid: 'socia', nome: 'Clara Nunes', role: 'Admin', ativo: true })
    await admin
      .getByRole('link', { name: /^Aprovações/ })
      .first()
      .click()
    await admin.getByRole('button', { name: 'Ausências e substitutos' }).click()
    await escolher(admin, 'Quem vai se ausentar', 'Clara Nunes')
    await escolher(admin, 'Quem decide no lugar', 'Rosana Teixeira')
    // The absence ends the day after the fixed date, so it covers the decision made below.
    await admin.getByLabel('Fim', { exact: true }).fill('01/12/2026')
    await tocar(admin, 'Marcar a ausência')
    await admin.getByText('Rosana Teixeira decide no lugar de Clara Nunes.').waitFor()

    const rh = await abrir('rh', '/app/aprovacoes')
    const pedido = rh.getByRole('article', { name: descricao })
    await pedido.getByRole('checkbox').check()
    await tocar(rh, 'Aprovar em lote (1)')
    await tocar(rh, 'Aprovar o pedido')
    await expect(pedido).toBeHidden()
    // Polls the stored bill, since the row can vanish from the screen before the write is visible.
    // The name recorded is the substitute's.
    await expect
      .poll(async () => (await banco.ler<Despesa>(`${RAIZ}/despesas/${despesaId}`))!.aprovadoPor)
      .toBe('Rosana Teixeira')

    await gravar({ operacoes: [{ op: 'mudar', id: despesaId, campos: { valorCentavos: 90_000_00 } }] })
    // The same locator was hidden after the approval; finding it again with the new amount shows
    // that the request returned.
    await expect(pedido).toContainText('R$ 90.000,00')

    const historico = await abrir('financeiro', '/app/aprovacoes-historico')
    await historico.getByPlaceholder('Pedido, pessoa ou motivo').fill(descricao)
    // An array here checks the number of rows and their order as well as their text. The missing
    // space before "no lugar de" comes from two adjacent elements being read as one text.
    await expect(historico.getByRole('row').filter({ hasText: descricao })).toHaveText([
      /Aprovado.*Rosana Teixeirano lugar de Clara Nunes/,
      /Aprovado no 1º nível.*Helena Duarte/,
    ])
  },
)
