/*
 * Walks through the closing of October 2026 in the browser and checks the server's rules along the
 * way. The steps depend on each other: the month is closed with pendencies, the zip is compared
 * with figures computed from the database, a closed expense refuses edits but takes a payment, and
 * after a reopening with a reason the same edit passes.
 */
import { readFile } from 'node:fs/promises'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import { strFromU8, unzipSync } from 'fflate'
import { centavosParaCsv } from '@/data/csv/csv'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import type { Fatura } from '@/faturamento/tipos'
import { montarDre } from '../demonstrativos/resumos/montarDre'

// Fixes the clock at the end of November, which makes October a month already over and sets the
// dates expected below.
percurso.use({ agora: '2026-11-30 18:00' })

const MES = '2026-10'
const id = 'conta-de-outubro'

percurso(
  'o mês fecha com o pacote do contador, só aceita pagamento e reabre com motivo',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    // Complete apart from payment, so that later refusals come from the closed month and not from
    // a missing field.
    await banco.gravar(`${RAIZ}/despesas/${id}`, {
      descricao: 'Toner',
      categoriaId: 'des-outras',
      valorCentavos: 300_00,
      status: 'Pendente',
      dataCompetencia: `${MES}-20`,
      dataVencimento: '2026-11-30',
      aprovadoPor: 'Helena Duarte',
    })
    // Removes the payroll expenses of the month, so that the dialog has a missing payroll to
    // report.
    for (const conta of await banco.buscar(`${RAIZ}/despesas`, { filtros: [['competenciaFolha', '==', MES]] }))
      await banco.apagar(`${RAIZ}/despesas/${conta.id}`)
    // An active account without a balance, needed for the notice checked just below.
    await banco.gravar(`${RAIZ}/contas_financeiras/nova`, { apelido: 'Conta nova', tipo: 'corrente', ativo: true })
    const pagina = await abrir('financeiro', '/app/painel-financeiro')
    await expect(pagina.getByText('Sem saldo conhecido, e por isso fora do saldo de hoje: Conta nova.')).toBeVisible()
    const tocar = (name: string) => pagina.getByRole('button', { name, exact: true }).click()

    await tocar('Fechar 10/2026')
    await expect(pagina.getByRole('dialog')).toContainText('O FATURAMENTO deste mês ainda não foi fechado')
    await expect(pagina.getByRole('dialog')).toContainText('A folha de 10/2026 não foi lançada')
    // The wait for the download starts before the click; the other way round, a quick download
    // could be missed.
    const [baixado] = await Promise.all([pagina.waitForEvent('download'), tocar('Fechar e baixar o pacote')])
    await expect(pagina.getByText('10/2026 fechado. Lançamentos dessa competência não mudam mais.')).toBeVisible()
    const pacote = unzipSync(await readFile(await baixado.path()))
    const periodo = { de: MES, ate: MES }
    // The function wants the bare organisation id, so the 'orgs/' prefix is cut off the root path.
    const dosEventos = await lerTitulosDosEventos(banco, RAIZ.slice('orgs/'.length), periodo, '2026-11-30')
    // Without this, the comparison below could pass with no event titles at all and prove nothing
    // about them.
    expect(dosEventos.faturas).not.toEqual([])
    // The expected result is computed from all titles, letting the period select them, and then
    // compared with the package as text.
    const { resultadoCentavos } = montarDre({
      ...periodo,
      faturas: [...(await banco.buscar<Fatura>(`${RAIZ}/faturas`)), ...dosEventos.faturas],
      despesas: [...(await banco.buscar<Despesa>(`${RAIZ}/despesas`)), ...dosEventos.despesas],
    })
    // The s flag lets the dot cross line breaks, as the closed state and the pendency sit on
    // different rows.
    expect(strFromU8(pacote[`0_LEIAME_${MES}.csv`]!)).toMatch(/FECHADA.*"PENDENCIA";"A folha de 10/s)
    expect(strFromU8(pacote[`1_resumo_${MES}.csv`]!)).toContain(
      `"RESULTADO DO PERIODO";"${centavosParaCsv(resultadoCentavos)}"`,
    )

    const nuvem = await nuvemDe('financeiro')
    const gravar = noServidor<typeof import('../servidor/despesaGravar.funcao')>('despesaGravar', { nuvem })
    const agir = noServidor<typeof import('../servidor/despesaAcao.funcao')>('despesaAcao', { nuvem })
    // Returns the refusals instead of throwing, so one function serves for both the refused and
    // the accepted edit.
    const editar = async () =>
      (await gravar({ operacoes: [{ op: 'mudar', id, campos: { descricao: 'Tinta' } }] })).recusas
    expect(await editar()).toMatchObject([{ erro: expect.stringContaining('10/2026 está FECHADA') }])
    await expect(
      atualizarDocumento(documentoPorCaminho(nuvem.banco, `${RAIZ}/config/dp`), { fechadoAte: '' }),
    ).rejects.toMatchObject({ code: 'permission-denied' })
    // Paying does not change the competence, so it goes through with the month closed. All amounts
    // are 30000 cents, the full balance.
    await agir({ acao: 'pagar', despesaId: id, em: '2026-11-30', valorCentavos: 300_00, saldoVistoCentavos: 300_00 })
    await expect.poll(() => banco.ler(`${RAIZ}/despesas/${id}`)).toMatchObject({ status: 'Pago' })

    await tocar('Reabrir 10/2026')
    // The first try has no reason and must only bring up the demand for one; the month stays
    // closed until the second.
    await tocar('Reabrir o mês')
    await expect(pagina.getByText('Escreva o motivo da reabertura').first()).toBeVisible()
    await pagina.getByLabel('Motivo da reabertura').fill('Era tinta, e não toner')
    await tocar('Reabrir o mês')
    await expect(pagina.getByRole('list', { name: 'Histórico do mês' })).toContainText(
      /Reaberto por \S.* em 30\/11\/2026 .*Era tinta, e não toner/,
    )
    // The same edit as before, now with no refusals.
    expect(await editar()).toEqual([])
  },
)
