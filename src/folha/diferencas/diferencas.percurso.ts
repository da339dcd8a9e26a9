/*
 * Drives the browser through three ways of settling a difference found in a September that was
 * already paid. Each journey picks a person straight from the demonstration database, changes
 * something about that month, and then works in the panel 'Corrigir sem reabrir', checking what
 * the screen says and, in the first, what the database holds. The first two send the difference to
 * the October folha; the third pays it in a complementar, cancels that, and finally dismisses the
 * difference. The steps of a journey depend on the ones before them, and expected names and most
 * amounts come from the chosen person.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import type { Banco as BancoInteiro } from '@nuvem/servidor/banco'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos, formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import type { Lotacao } from '@/escalas/tipos'
import { ofxDeExemplo } from '@/financeiro/conciliacao/casar/demonstracao/ofx'
import { abrirNaEmpresa, fecharNaPrevia, irAteAJanelaDeFechar } from '../fechamento/paraPercursos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'

// The third journey expects a complementar paid on 02/11/2026 without typing that date, so moving
// this clock means changing that text too.
percurso.use({ agora: '2026-11-02 18:00' })

type Banco = Pick<BancoInteiro, 'ler' | 'buscar'>

const MES_PAGO = '/app/prefolha?mes=2026-09'
/**
 * Playwright matches names by substring unless told otherwise; exact keeps a short label such as
 * 'Salvar' from also finding a longer one.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })
const painel = (pagina: Page) => pagina.getByRole('region', { name: 'Corrigir sem reabrir' })

/**
 * The stored records wrap each line with its keys, so the search filters on registroId and then
 * unwraps linha.
 */
const linhasPagas = async (banco: Banco) =>
  (
    await banco.buscar<LinhaGuardada<LinhaDaFolhaFechada>>(`${RAIZ}/folhas_fechadas_linhas`, {
      filtros: [['registroId', '==', `2026-09__${SERVICOS}`]],
    })
  ).map(({ linha }) => linha)

/** Alguém que trabalha de segunda a sexta e recebeu setembro inteiro, só o salário. */
async function alguemDoMesPago(banco: Banco) {
  // Returns the first line that passes every test, so a change in the demonstration data may
  // change who is chosen. The journeys therefore use the returned name, salary and ids rather than
  // constants.
  for (const linha of await linhasPagas(banco)) {
    const { funcionarioId, r } = linha
    const ficha = await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${funcionarioId}`)
    const [lotacao] = await banco.buscar<Lotacao>(`${RAIZ}/escalas`, {
      filtros: [['funcionarioId', '==', funcionarioId]],
    })
    // With no dated contract changes and earnings equal to the base salary, nothing else in the
    // month can disturb the amounts the journeys compute.
    const simples = ficha?.status === 'Ativo' && !ficha.vigenciasContratuais?.length && r.proventos === r.salarioBase
    // Thirty avos mean a whole month was paid, and an active 5x2 schedule makes Tuesday 15
    // September, used below, a working day.
    if (simples && r.avosPagos === 30 && lotacao?.tipoJornada === '5x2' && lotacao.status === 'Ativo')
      return { ...linha, lotacaoId: lotacao.id }
  }
  throw new Error('A demonstração não tem ninguém assim.')
}

percurso(
  'uma falta lançada num mês pago vira desconto na folha seguinte, e o que foi pago fica',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // The array is awaited in order, and pagas is a snapshot taken before anything changes, to be
    // compared with the same search at the end.
    const [{ funcionarioId, funcionarioNome: nome, postoId, lotacaoId, r }, pagas] = [
      await alguemDoMesPago(banco),
      await linhasPagas(banco),
    ]
    // Antes de o relógio chegar ao posto, só os dias atestados pelo DP contam como dias de trabalho.
    const registroExterno = [{ inicio: '2026-09-01', fim: '2026-09-30', loteId: 'setembro' }]
    await banco.atualizar(`${RAIZ}/escalas/${lotacaoId}`, { registroExterno })
    // Changing the schedule above itself leaves a recado for the closed month. It has to be
    // awaited before being deleted: deleted too early, it would appear later and be mistaken for
    // the effect of the falta.
    const recado = `${RAIZ}/recados_do_mes_fechado/2026-09__${funcionarioId}`
    await expect.poll(() => banco.ler(recado)).not.toBeNull()
    await banco.apagar(recado)

    const oDia = `/app/agenda-escala?dia=${postoId}|2026-09-15`
    // Both sessions are open on the same day before the falta exists, so the rh page must show it
    // by itself, with no reload.
    const operacoes = await abrir('operacoes', oDia)
    const rh = await abrir('rh', oDia)
    await botao(operacoes, `Ações de ${nome}`).click()
    await operacoes.getByRole('menuitem', { name: 'Lançar falta' }).click()
    await escolher(operacoes, 'Motivo', 'Falta sem justificativa')
    await botao(operacoes, 'Lançar a falta').click()
    await expect(operacoes.getByText('A folha de 09/2026 já está fechada')).toBeVisible()
    await botao(operacoes, 'Gravar assim mesmo').click()

    await expect(rh.getByRole('listitem', { name: nome })).toContainText('aguardando aprovação')
    await botao(rh, `Ações de ${nome}`).click()
    await rh.getByRole('menuitem', { name: 'Aprovar a falta' }).click()
    await botao(rh, 'Gravar assim mesmo').click()
    await expect(rh.getByRole('listitem', { name: nome })).toContainText('Falta lançada pela central')

    await abrirNaEmpresa(rh, SERVICOS, '/app/prefolha?mes=2026-10')
    await rh.getByRole('button', { name: /^\d+ avisos?$/ }).click()
    await botao(rh, 'Rever 09/2026').click()
    const pessoa = painel(rh).getByRole('region', { name: nome })
    // A day is a thirtieth of the monthly pay, rounded to the cent: 3253,12 / 30 would give
    // 108,44.
    const umDia = Math.round(r.remuneracaoMensal / 30)
    await expect(pessoa).toContainText('1 falta(s) a mais em 09/2026')
    await expect(pessoa).toContainText(formatarCentavos(umDia))
    await pessoa.locator('label').click()
    await botao(rh, 'Lançar na folha de 10/2026').click()
    // A falta, e a parte que a pessoa pagou do vale desse dia.
    await expect(rh.getByText('2 lançamento(s) de 1 pessoa(s) na folha de 10/2026.')).toBeVisible()
    await expect(pessoa).toBeHidden()
    await expect(painel(rh)).toContainText('1 com a diferença já acertada')

    // Settling the difference must leave every line of the paid month equal to the snapshot.
    expect(await linhasPagas(banco)).toEqual(pagas)
    // Both entries belong to the October competência while their referencia still points to
    // September. Matching against an array also fixes their number and order, so a third entry
    // would fail here.
    expect(
      await banco.buscar(`${RAIZ}/lancamentos_previa`, {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['referencia', '==', '2026-09'],
        ],
      }),
    ).toMatchObject([
      { competencia: '2026-10', natureza: 'estornoDescontoAnterior', origem: 'diferenca' },
      { competencia: '2026-10', natureza: 'faltasAnteriores', valorCentavos: umDia, origem: 'diferenca' },
    ])
  },
)

percurso(
  'o desconto que faltou num mês já pago, que se reabre e fecha de novo, propõe-se na folha seguinte',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const { funcionarioId, funcionarioNome: nome } = await alguemDoMesPago(banco)
    // Summed before the reopening, because the lines closed again further down carry the extra
    // discount and add up to less than what was really paid.
    const pago = somaDe(await linhasPagas(banco), ({ r }) => r.liquido)
    const { pagamentoEm } = (await banco.ler<{ pagamentoEm: Dia }>(`${RAIZ}/folhas_fechadas/2026-09__${SERVICOS}`))!
    const rh = await abrir('rh', MES_PAGO, { empresa: SERVICOS })
    await botao(rh, 'Reabrir a competência').click()
    await rh.getByLabel('Motivo da reabertura').fill('Faltou um desconto.')
    await rh.getByRole('dialog').getByRole('button', { name: 'Reabrir a competência' }).click()
    await expect(rh.getByText('Competência reaberta')).toBeVisible()
    // Written directly in the database while the month is open, so that closing it again picks up
    // R$ 150,00 that the payment did not discount. The creation time, 21:00 UTC, is 18:00 in
    // Brasília.
    await banco.criar(`${RAIZ}/lancamentos_previa/esquecido`, {
      ...{ competencia: '2026-09', empresaId: SERVICOS, funcionarioId, funcionarioNome: nome, situacao: 'ativo' },
      ...{ origem: 'avulso', natureza: 'descontoAvulso', valorCentavos: 150_00, descricao: 'Dano ao portão' },
      ...{ referencia: null, criadoEm: '2026-11-02T21:00:00.000Z' },
    })
    await irAteAJanelaDeFechar(rh)
    // The person whose month changed must come already ticked in the closing window; the journey
    // does not tick anyone.
    await expect(rh.getByRole('dialog').getByRole('checkbox', { name: nome })).toBeChecked()
    await fecharNaPrevia(rh, '05/10/2026')

    await navegar(rh, '/app/prefolha?mes=2026-10')
    await rh.getByRole('button', { name: /^\d+ avisos?$/ }).click()
    await botao(rh, 'Rever 09/2026').click()
    const pessoa = painel(rh).getByRole('region', { name: nome })
    await expect(pessoa).toContainText(/Recebido a mais em mês anterior.*150,00/)
    await pessoa.locator('label').click()
    await botao(rh, 'Lançar na folha de 10/2026').click()
    await expect(rh.getByText('1 lançamento(s) de 1 pessoa(s) na folha de 10/2026.')).toBeVisible()

    // O que saiu do banco continua a ser o salário, ainda que a folha agora diga menos.
    const contas = await banco.buscar<Despesa>(`${RAIZ}/despesas`, { filtros: [['competenciaFolha', '==', '2026-09']] })
    // With the month's expenses gone, the statement entry has no expense left to match and must be
    // recognised as salary by other means.
    for (const { id } of contas) await banco.apagar(`${RAIZ}/despesas/${id}`)
    await banco.gravar(`${RAIZ}/contas_financeiras/giro`, { empresaId: SERVICOS, apelido: 'Giro', conta: '80001-1' })
    // An outflow is negative in the statement. The entry carries the sum from before the
    // reopening, and its account number has to equal that of the account recorded just above.
    const saiu = { fitid: 'l', data: pagamentoEm, memo: 'PAGAMENTO EM LOTE', valorCentavos: -pago }
    const ofx = ofxDeExemplo({ transacoes: [saiu], de: pagamentoEm, ate: pagamentoEm, conta: '80001-1' }).join('\n')
    const financeiro = await abrir('financeiro', '/app/conciliacao')
    await financeiro
      .getByLabel('Arquivo OFX do extrato')
      .setInputFiles({ name: 'giro.ofx', mimeType: 'application/x-ofx', buffer: Buffer.from(ofx) })
    await expect(financeiro.getByText(/^É o salário de 09\/2026/)).toBeVisible()
  },
)

percurso(
  'um dissídio retroativo é pago numa complementar; cancelada, a diferença volta',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Turns the complementar on in the configuration before any page is opened.
    await banco.mesclar(`${RAIZ}/config/dp`, { folhaComplementar: { ligada: true, opcaoEsocial: 'retificar' } })
    const { funcionarioId, funcionarioNome: nome, r } = await alguemDoMesPago(banco)
    const rh = await abrir('rh', `/app/funcionarios?ficha=${funcionarioId}&aba=contrato`)
    await rh.getByLabel('Salário base').fill(formatarCentavosSemMoeda(r.salarioBase + 100_00))
    await escolher(rh, 'Motivo da mudança', 'Dissídio / convenção coletiva')
    await rh.getByLabel('Vale a partir de').fill('02/11/2026')
    // The raise is valid from November but reaches back to 1 September, which is what makes the
    // paid September owe a difference.
    await rh.getByLabel('Efeito retroativo desde').fill('01/09/2026')
    await botao(rh, 'Salvar').click()
    const pergunta = botao(rh, 'Gravar assim mesmo')
    const salva = rh.getByText('Ficha salva.')
    // The confirmation question may or may not appear. isVisible answers at once without waiting,
    // so the journey first waits for either outcome and only then decides whether to click.
    await pergunta.or(salva).waitFor()
    if (await pergunta.isVisible()) await pergunta.click()
    await salva.waitFor()

    await abrirNaEmpresa(rh, SERVICOS, MES_PAGO)
    const pessoa = painel(rh).getByRole('region', { name: nome })
    // The \s accepts the non-breaking space that currency formatting puts after R$.
    await expect(pessoa).toContainText(/Diferença salarial.*\+R\$\s100,00/)
    await pessoa.locator('label').click()
    await botao(rh, 'Pagar numa folha complementar').click()
    await rh.getByRole('dialog').getByLabel('Motivo').fill('Dissídio da categoria')
    // Reading across the row: 100,00 gross, 9,00 of INSS, 0,00 of income tax and 91,00 net.
    await expect(rh.getByRole('dialog').getByRole('row', { name: nome })).toContainText(/100,00.*9,00.*0,00.*91,00/)
    await botao(rh, 'Gravar a complementar').click()
    await expect(
      rh.getByText('Folha complementar nº 1 gravada: 1 pessoa(s), R$ 91,00 líquido, pago em 02/11/2026.'),
    ).toBeVisible()
    await expect(pessoa).toBeHidden()

    await botao(rh, 'Ver as pessoas').click()
    const papel = await papelDoBotao(botao(rh, 'Imprimir os contracheques'))
    // The s flag lets the pattern run across line breaks in the printed page.
    await expect(papel.locator('body')).toContainText(/INSS sobre a diferença \(competência 09\/2026\).*91,00/s)
    await rh.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()

    await painel(rh).getByRole('button', { name: 'Cancelar' }).click()
    await rh.getByLabel('Motivo do cancelamento').fill('Vai junto com a folha do mês')
    await botao(rh, 'Cancelar a complementar').click()
    // Once the complementar is cancelled, the same R$ 100,00 must be proposed again, since nothing
    // has settled it any more.
    await expect(pessoa).toContainText(/\+R\$\s100,00/)

    // Dismissing needs a reason, and the dismissal lasts until the calculation changes again, as
    // the closing message says.
    await pessoa.getByRole('button', { name: 'Não é erro' }).click()
    await rh.getByLabel('Por que não é erro').fill('O sindicato dispensou o retroativo')
    await botao(rh, 'Guardar').click()
    await expect(painel(rh)).toContainText('1 em que não era erro')
    await expect(rh.getByText('Guardado. Se a conta mudar de novo')).toBeVisible()
  },
)
