/*
 * Exercises what happens to a payroll month after it was paid: which changes leave a reminder, and
 * how a difference is settled once, by a complementary payroll, by an entry in a later month or by
 * the termination settlement. It runs against a test server with working triggers. The setup
 * closes April and May 2026, and later tests build on the salaries, payrolls and entries left by
 * earlier ones, so reordering them or running one alone can change the results. Reminders are
 * written by triggers, hence the wait on servidor.gatilhos.esperar() before reading them.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import type { Disparo, Meios } from '@nuvem/servidor/funcoes/funcao'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Funcionario } from '@/cadastro/tipos'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { ligarAmbiente } from '@/sessao/ambiente'
import { calcularMes } from '../../calculo/calcularMes'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { corpoDoFechamento, linhaAFechar, planoDoFechamento } from '../../fechamento/planoDoFechamento'
import { travaDeReabrirQuemRecebeuDeVolta } from '../../fechamento/travasDoFechamento'
import { FOLHA_COM_LINHAS } from '../../folhaFechada'
import { gravarCancelamento } from '../../lancamentos/gravarLancamentos'
import type { Acerto } from '../acertos'
import { COMPLEMENTAR_COM_LINHAS } from '../folhaComplementar'
import { cancelarComplementar, gravarFolhaComplementar } from '../gravarComplementar'
import { lancarDiferencasNoMesSeguinte } from '../lancarDiferencas'
import { diferencasDaLinha } from '../mudancasDepoisDoPagamento'
import { recadoEmAberto } from '../recados'
import type { CabecalhoDaComplementar, LinhaDaComplementar, PessoaComDiferencas, RecadoDoMesFechado } from '../tipos'
import dependentesCorrigidos from './dependentesCorrigidos.gatilho'
import mudancaEmMesFechado from './mudancaEmMesFechado.gatilho'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

const MOTIVO = 'dissídio da categoria'
/**
 * Merges instead of replacing: a field left out keeps the value an earlier test gave it, so
 * undoing something means writing the old value explicitly.
 */
const gravar = (caminho: string, dados: object) => banco.mesclar(`${RAIZ}/${caminho}`, dados)
const ids = async (colecao: string) => (await banco.buscar(`${RAIZ}/${colecao}`)).map(({ id }) => id)

/**
 * Closes a month with the same steps as the application: context, plan, calculated lines, then
 * body and lines in one transaction. resto overrides fields of the body, such as pagamentoEm.
 * enquantoCalcula runs after the calculation and before the write, to imitate something saved in
 * that gap.
 */
async function fechar(competencia: string, resto: object = {}, enquantoCalcula?: () => Promise<unknown>) {
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: 'e1', hoje: hoje() })
  const plano = planoDoFechamento(contexto)
  const linhas = (await calcularMes(contexto)).pessoas.map(pessoa => linhaAFechar(plano, pessoa))
  const corpo = corpoDoFechamento(plano, linhas, {
    por: 'DP',
    em: '2026-06-02T12:00:00.000Z',
    pagamentoEm: '2026-05-29',
  })
  await enquantoCalcula?.()
  await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, plano.id, { ...corpo, ...resto }))
}

/**
 * Builds a salary history in which every raise takes effect on 2026-05-01 but is registered on
 * successive days of June. aumentos(8400_00, 8900_00, 9400_00) gives a current salary of 9400_00
 * and two steps: 8400_00 to 8900_00 registered on 2026-06-10, and 8900_00 to 9400_00 on
 * 2026-06-11. A single value gives an empty history. The day is made by appending the index to
 * "2026-06-1", so it works up to index 9.
 */
const aumentos = (...salarios: number[]) => ({
  salarioCentavos: salarios.at(-1),
  vigenciasContratuais: salarios.slice(1).map((salarioCentavos, i) => ({
    aPartirDe: `2026-06-1${i}`,
    dtEf: '2026-05-01',
    motivo: 'dissidio',
    em: `2026-06-1${i}T12:00:00.000Z`,
    muda: { salarioCentavos },
    antes: { salarioCentavos: salarios[i] },
  })),
})

await gravar('empresas/e1', { nome: 'Alfa' })
await gravar('funcionarios/ana', {
  nome: 'Ana',
  status: 'Ativo',
  empresaId: 'e1',
  admissao: '2024-01-10',
  salarioCentavos: 8400_00,
})
await servidor.gatilhos.esperar()
// April is calculated only up to the 25th, which is why the table below expects an adjustment on
// 28 April to concern May.
await fechar('2026-04', { apuradoAte: '2026-04-25' })
await fechar('2026-05')
await servidor.gatilhos.esperar()

const DELA = { funcionarioId: 'ana' }
const JORNADA = { ...DELA, postoId: 'p1', tipoJornada: '5x2', horaEntrada: '08:00' }
const DIARIA = { ...DELA, postoId: 'p1', data: '2026-05-10', horario: '08:00–20:00' }

// A row holds the collection, the document before the change (null when it is new), the fields
// merged into it and the months expected to get a reminder. Punch times are in UTC:
// 2026-06-01T02:00Z is still 23:00 on 31 May at UTC-3. The exit at 10:00Z falls on 1 June even
// there, but counts for May because it ends a shift begun in that month.
test.each<[string, string, object | null, object, string[]]>([
  ['batida num mês aberto', 'pontos', null, { ...DELA, data: '2026-06-10T12:00:00.000Z' }, []],
  ['batida na última noite do mês', 'pontos', null, { ...DELA, data: '2026-06-01T02:00:00.000Z' }, ['05']],
  [
    'saída do último plantão do mês',
    'pontos',
    null,
    { ...DELA, tipo: 'Saída', data: '2026-06-01T10:00:00.000Z' },
    ['05'],
  ],
  ['batida de quem não está na folha', 'pontos', null, { funcionarioId: 'bia', data: '2026-05-10T12:00:00.000Z' }, []],
  ['dia depois do corte', 'frequencia_ajustes', null, { ...DELA, data: '2026-04-28', status: 'falta' }, ['05']],
  [
    'ausência levada para um mês aberto',
    'ocorrencias',
    { ...DELA, data: '2026-04-10' },
    { data: '2026-06-10' },
    ['04'],
  ],
  ['férias em dois meses', 'ferias', null, { ...DELA, inicio: '2026-04-28', fim: '2026-05-07' }, ['04', '05']],
  [
    'férias pagas, com a média, depois de fechado o mês',
    'ferias',
    { ...DELA, inicio: '2026-05-04', fim: '2026-05-23', status: 'Programada' },
    { status: 'Paga', valores: { mediaVariaveisCentavos: 500_00 } },
    ['05'],
  ],
  [
    'jornada nova daqui em diante',
    'escalas',
    JORNADA,
    { horaEntrada: '09:00', jornadasAnteriores: [{ ...JORNADA, ate: '2026-06-09' }] },
    [],
  ],
  ['cobertura que passou a diária', 'extras', null, { ...DIARIA, status: 'sem_valor' }, ['05']],
  ['diária que deixou de se pagar', 'extras', { ...DIARIA, status: 'a_pagar' }, { status: 'cancelado' }, ['05']],
  ['diária enviada para pagamento', 'extras', { ...DIARIA, status: 'a_pagar' }, { status: 'enviado' }, []],
  ['folga trocada', 'escalas', JORNADA, { diasAjustados: [{ data: '2026-05-04', trabalha: false }] }, ['05']],
])('recado por %s', async (_, colecao, antes, depois, meses) => {
  // The earlier state is written with triggers off, so only the change under test can leave a
  // reminder.
  const quieto = banco.semGatilhos()
  if (antes) await quieto.gravar(`${RAIZ}/${colecao}/x`, antes)
  await gravar(`${colecao}/x`, depois)
  await servidor.gatilhos.esperar()
  const recados = await ids('recados_do_mes_fechado')
  // Cleans up before the assertion, so a failing row doesn't leave its documents to the next one.
  // Triggers stay off because deleting the document is itself a change to a paid month.
  for (const caminho of [`${colecao}/x`, ...recados.map(id => `recados_do_mes_fechado/${id}`)])
    await quieto.apagar(`${RAIZ}/${caminho}`)
  expect(recados).toEqual(meses.map(mes => `2026-${mes}__ana`))
})

const [PERIGO, SEM_PERIGO] = [true, false].map(adicionalPericulosidade => ({ adicionalPericulosidade }))
const AUMENTO_DE_JUNHO = {
  salarioCentavos: 8900_00,
  vigenciasContratuais: [
    { aPartirDe: '2026-06-10', muda: { salarioCentavos: 8900_00 }, antes: { salarioCentavos: 8500_00 } },
  ],
}
/**
 * Used twice below: as the archived contract after the readmission, and spread back onto the file
 * to undo it.
 */
const PRIMEIRO_CONTRATO = { admissao: '2024-01-10', desligamentoEm: '2026-06-10' }

// Rows are merged one over the other, so their order matters. Undoing the departure is expected to
// concern May only because the row before it had moved the departure to 2026-05-20, inside a paid
// month. The last row restores the salary of 8400_00 with an empty history, which the next tests
// start from.
test.each<[string, object, string[]]>([
  ['a saída num mês aberto', { desligamentoEm: '2026-06-10' }, []],
  ['a readmissão', { admissao: '2026-08-03', desligamentoEm: '', contratosAnteriores: [PRIMEIRO_CONTRATO] }, []],
  ['a readmissão desfeita', { ...PRIMEIRO_CONTRATO, contratosAnteriores: [] }, []],
  ['a saída que passou para um mês pago', { desligamentoEm: '2026-05-20' }, ['2026-05__ana']],
  ['a saída desfeita', { desligamentoEm: '' }, ['2026-05__ana']],
  ['a contratação cancelada', { contratacaoCancelada: true }, ['2026-04__ana', '2026-05__ana']],
  ['o cancelamento desfeito', { contratacaoCancelada: false }, ['2026-04__ana', '2026-05__ana']],
  ['o adicional desde um mês pago', { ...PERIGO, valeDesde: '2026-05-16' }, ['2026-05__ana']],
  ['o adicional desfeito', { ...SEM_PERIGO, valeDesde: '2026-05-16' }, ['2026-05__ana']],
  ['o adicional que sempre se deveu', { ...PERIGO, valeDesde: SEMPRE }, ['2026-04__ana', '2026-05__ana']],
  ['o adicional que nunca se deveu', { ...SEM_PERIGO, valeDesde: SEMPRE }, ['2026-04__ana', '2026-05__ana']],
  ['o salário corrigido sem data', { salarioCentavos: 8500_00 }, ['2026-04__ana', '2026-05__ana']],
  ['o aumento que só vale num mês aberto', AUMENTO_DE_JUNHO, []],
  ['o salário de antes', aumentos(8400_00), ['2026-04__ana', '2026-05__ana']],
])('recado por mudar o contrato: %s', async (_, mudanca, esperados) => {
  await gravar('funcionarios/ana', mudanca)
  await servidor.gatilhos.esperar()
  const recados = await ids('recados_do_mes_fechado')
  // Deleted after being read, so that the next row sees only its own reminders.
  for (const id of recados) await banco.semGatilhos().apagar(`${RAIZ}/recados_do_mes_fechado/${id}`)
  expect(recados).toEqual(esperados)
})

test.each([
  ['nos meses do ano em que se pagou imposto sem eles', '2026-06-15', ['2026-04__ana', '2026-05__ana']],
  ['em nenhum, se o ano já é outro', '2027-02-10', []],
])('os dependentes que estavam em branco deixam recado %s', async (_, dia, esperados) => {
  // The trigger is called directly with a hand-made event so that its moment can be chosen. With
  // an event in 2026 the search starts at 2025-12 and finds April and May; with one in 2027 it
  // starts at 2026-12 and finds neither.
  const antes = { id: 'ana', nome: 'Ana' }
  const mudanca = { antes, depois: { ...antes, dependentesIrrf: 2 }, em: new Date(`${dia}T12:00:00Z`) }
  const disparo = { colecao: 'funcionarios', ambiente: AMBIENTE_DE_TESTE, id: 'ana', ...mudanca }
  await dependentesCorrigidos.executar(disparo as Disparo<Funcionario>, { banco } as Meios)
  const recados = await ids('recados_do_mes_fechado')
  for (const id of recados) await banco.semGatilhos().apagar(`${RAIZ}/recados_do_mes_fechado/${id}`)
  expect(recados).toEqual(esperados)
})

test('a batida de hoje nem entra na fila', () => {
  // The type is Entrada on purpose: an exit on the first day of a month may belong to a shift
  // begun in the month before, as the table above shows.
  const batida = { ...DELA, id: 'x', tipo: 'Entrada', data: new Date().toISOString() }
  expect(mudancaEmMesFechado.quando?.({ colecao: 'pontos', antes: null, depois: batida })).toBe(false)
})

/**
 * Takes the net amount first, then the gross, whose default of 500_00 is one step of the salary
 * history. Both stand for what the page showed, so the save succeeds only if they equal the
 * server's calculation.
 */
const pagar = (liquidoCentavos: number, brutoCentavos = 500_00, mes = '2026-05') =>
  gravarFolhaComplementar({
    fechamentoId: `${mes}__e1`,
    pagamentoEm: '2026-06-20',
    motivo: MOTIVO,
    comAfastamento: new Set(),
    linhas: [{ ...DELA, brutoCentavos, liquidoCentavos } as LinhaDaComplementar],
  })

test('a complementar paga uma vez só o que o servidor apura, e cancelada devolve a diferença', async () => {
  await gravar('funcionarios/ana', aumentos(8400_00, 8900_00))
  await servidor.gatilhos.esperar()
  // The raise takes effect on 2026-05-01, so April gets no reminder although it is closed too.
  expect(await ids('recados_do_mes_fechado')).toEqual(['2026-05__ana'])
  await entrarNoTeste(servidor, 'RH')
  await expect(pagar(489_42)).rejects.toThrow('desligada')
  await gravar('config/dp', { folhaComplementar: { ligada: true, opcaoEsocial: 'pagamento' } })
  // The first step is worth 500_00 gross but 489_42 net, so claiming 500_00 net is refused as a
  // calculation that changed.
  await expect(pagar(500_00)).rejects.toThrow('A conta de Ana mudou')

  // Both saves claim the same difference. The one that commits second is calculated with the first
  // already counted as a settlement, no longer matches the amount seen, and is rejected.
  const juntas = await Promise.allSettled([pagar(489_42), pagar(489_42)])
  expect(juntas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  // The raise now totals 1000_00, of which 500_00 was paid by the first payroll. The server
  // therefore proposes the other 500_00, this time with no deduction from gross to net, and the
  // new payroll gets number 2.
  await gravar('funcionarios/ana', aumentos(8400_00, 8900_00, 9400_00))
  expect(await pagar(500_00)).toBe(2)

  const contasDa = async (complementar: string) =>
    (await servidor.banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ id }) => id.includes(complementar))
  // The underscore after the number keeps the search for payroll 1 from also matching 10 or 11.
  // The expenses of a payroll must add up to its total cost.
  const [paga, ...outras] = await contasDa('__c1_')
  const primeira = await servidor.banco.ler<CabecalhoDaComplementar>(`${RAIZ}/folhas_complementares/2026-05__e1__c1`)
  expect(outras.reduce((soma, conta) => soma + conta.valorCentavos, paga!.valorCentavos)).toBe(
    primeira?.totalCustoCentavos,
  )
  // Once one expense is paid, the whole cancellation is refused; the first payroll therefore still
  // counts as a settlement in the tests that follow.
  await gravar(`despesas/${paga!.id}`, { status: 'Pago' })
  await expect(cancelarComplementar('2026-05__e1__c1', MOTIVO)).rejects.toThrow('Já saiu dinheiro')

  await cancelarComplementar('2026-05__e1__c2', MOTIVO)
  expect(new Set((await contasDa('__c2_')).map(({ status }) => status))).toEqual(new Set(['Cancelada']))
  await expect(cancelarComplementar('2026-05__e1__c2', MOTIVO)).rejects.toThrow('já foi cancelada')
  // While the month is reopened the payment is refused, because the difference no longer belongs
  // to a closed payroll.
  await gravar('folhas_fechadas/2026-05__e1', { reabertaEm: '2026-06-21T12:00:00.000Z' })
  await expect(pagar(500_00)).rejects.toThrow('reaberto')
  await gravar('folhas_fechadas/2026-05__e1', { reabertaEm: null })
  // Cancelling number 2 made its 500_00 due again. The cancelled payroll keeps its number, so the
  // replacement is number 3.
  expect(await pagar(500_00)).toBe(3)
})

test('o Financeiro não grava complementar, e página nenhuma a regrava ou inventa um recado', async () => {
  const negado = { code: 'permission-denied' }
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(pagar(489_42)).rejects.toMatchObject(negado)
  await entrarNoTeste(servidor, 'Admin')
  // setItem writes straight from the page's side without going through the server function, and
  // even an administrator is denied that for these two collections.
  await expect(setItem('folhas_complementares', '2026-05__e1__c1', { canceladaEm: 'x' })).rejects.toMatchObject(negado)
  await expect(setItem('recados_do_mes_fechado', '2026-05__ana', { ultimaMudancaEm: '' })).rejects.toMatchObject(negado)
})

test('a complementar de todas as empresas só a cancela quem alcança as pessoas dela', async () => {
  await gravar('funcionarios/rui', { nome: 'Rui', empresaId: 'e2' })
  const linhas = [{ funcionarioId: 'rui' } as LinhaDaComplementar]
  const doMes = { competencia: '2024-01', pagamentoEm: '2024-02-05' }
  // With empresaId null, cancelar takes its limits from the people on the lines. The only one here
  // belongs to e2, so a user restricted to e1 must be refused.
  const deTodas = { ...doMes, empresaId: null, numero: 1, canceladaEm: null, linhas }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, COMPLEMENTAR_COM_LINHAS, '2024-01__c1', deTodas as never),
  )
  // Signs in again after each change, so the call that follows runs with the new permissions.
  // Called without arguments it writes an empty list, which means no restriction by company.
  const soCuidaDe = async (...empresasPermitidas: string[]) => {
    await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })
    await entrarNoTeste(servidor, 'RH')
  }
  await soCuidaDe('e1')
  await expect(cancelarComplementar('2024-01__c1', MOTIVO)).rejects.toMatchObject({ code: 'permission-denied' })
  await soCuidaDe()
  expect(await cancelarComplementar('2024-01__c1', MOTIVO)).toBe(1)
})

test('duas abas lançam a mesma diferença uma vez, e o afastamento só entra com a permissão', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('funcionarios/ana', aumentos(8400_00, 8900_00, 9400_00, 9680_00))
  // From 8400_00 to 9680_00 the raise totals 1280_00. Complementary payrolls 1 and 3 paid 500_00
  // each, which leaves 280_00 to enter.
  const propostas = [
    { natureza: 'diferencaSalarial', valorCentavos: 280_00, motivo: 'dissídio' },
    { natureza: 'afastamentoAnterior', valorCentavos: 560_00, motivo: 'afastamento', causa: 'afastamento' },
  ]
  const pedido = {
    mesPago: '2026-05',
    destino: '2026-06',
    acertos: new Map(),
    comAfastamento: new Set(['ana']),
    pessoas: [{ ...DELA, funcionarioNome: 'Ana', empresaId: 'e1', propostas } as PessoaComDiferencas],
  }
  // Without the permission the leave proposal is left out before sending, so a single entry
  // results from the two proposals.
  expect(await lancarDiferencasNoMesSeguinte({ ...pedido, podeAfastamento: false })).toEqual({
    feito: '1 lançamento(s) de 1 pessoa(s) na folha de 06/2026. 05/2026 continua como foi pago.',
  })
  // podeAfastamento is only what the page claims. The server checks the permission itself and
  // refuses, and the collection still holds just the entry made by the first call.
  const forcado = await lancarDiferencasNoMesSeguinte({ ...pedido, podeAfastamento: true })
  expect(forcado.erro).toMatch(/^Não lançado: Ana: O acerto de afastamento/)
  expect(await ids('lancamentos_previa')).toHaveLength(1)
})

/**
 * jaVistos is the number of settlements the page already knew for this person. The array has empty
 * slots, so nothing but its length can be used.
 */
const lancarAumento = (valorCentavos: number, jaVistos: number, natureza = 'diferencaSalarial', destino = '2026-06') =>
  lancarDiferencasNoMesSeguinte({
    mesPago: '2026-05',
    destino,
    podeAfastamento: false,
    comAfastamento: new Set(),
    acertos: new Map([['ana', new Array(jaVistos)]]),
    pessoas: [
      {
        ...DELA,
        funcionarioNome: 'Ana',
        empresaId: 'e1',
        propostas: [{ natureza, valorCentavos, motivo: 'dissídio' }],
      } as PessoaComDiferencas,
    ],
  })

test('uma diferença não se lança se a complementar a pagou, se o valor é outro, nem a quem já recebeu o acerto da saída', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Adds a step from 9680_00 to 10180_00, so 500_00 is due. The count of 4 passed below matches
  // complementary payrolls 1 to 3, the cancelled one included, plus the entry of 280_00.
  await gravar('funcionarios/ana', aumentos(8400_00, 8900_00, 9400_00, 9680_00, 10180_00))
  expect((await lancarAumento(600_00, 4)).erro).toContain('A diferença mudou')
  // The year is checked before the value, so this refusal comes first although no tax refund of
  // 100_00 was ever proposed. What counts is the month of payment: the December payroll is paid in
  // January 2027.
  const noutroAno = await lancarAumento(100_00, 4, 'estornoIrrfAnterior', '2026-12')
  expect(noutroAno.erro).toContain('A folha de 12/2026 paga-se em 01/2027')

  await gravar('funcionarios/ana', { status: 'Desligado', desligamentoEm: '2026-06-10' })
  // A confirmed termination whose only varying part is the state of its cost account, which
  // decides whether the settlement can still take in new entries.
  const termo = (situacao: string) => ({
    ...DELA,
    situacao: 'confirmada',
    dtDeslig: '2026-06-10',
    origem: { calculo: {} },
    termo: { verbas: [] },
    contas: { custo: { situacao } },
  })
  // Triggers are kept off because marking a settlement as paid would otherwise set off changes to
  // the entries, and here only the check on new entries is being tested.
  const quieto = banco.semGatilhos()
  await quieto.gravar(`${RAIZ}/rescisoes/ana`, termo('Paga'))
  expect((await lancarAumento(500_00, 4)).erro).toContain('não entra na folha de 06/2026')
  // O que não deixou nada a pagar ninguém o pagará.
  await quieto.gravar(`${RAIZ}/rescisoes/ana`, { ...termo(''), contas: {} })
  expect((await lancarAumento(500_00, 4)).erro).toContain('não entra na folha de 06/2026')
  await quieto.gravar(`${RAIZ}/rescisoes/ana`, termo('Prevista'))
  // Even with the settlement still unpaid, only the month of leaving can receive the entry: June
  // is open to it, July is not.
  expect((await lancarAumento(500_00, 4, 'diferencaSalarial', '2026-07')).erro).toContain('não entra na folha')

  // Enquanto o acerto não se paga, o termo conta o que se lança no mês da saída.
  const [paga, lancada] = await Promise.all([pagar(500_00).catch(() => null), lancarAumento(500_00, 4)])
  // The complementary payroll and the entry compete for the same 500_00. The loser gives null or a
  // result without feito, so exactly one truthy value must remain.
  expect([paga, lancada.feito].filter(Boolean)).toHaveLength(1)
  // Now five settlements are known and nothing is left to pay, so the same amount is refused.
  expect((await lancarAumento(500_00, 5)).erro).toContain('já foi acertada')
  // Removes the termination and makes the employee active again, since the following tests use the
  // same person.
  await quieto.apagar(`${RAIZ}/rescisoes/ana`)
  await gravar('funcionarios/ana', { status: 'Ativo', desligamentoEm: null })
})

test('a falta que a complementar não leva, e o acerto que se cancela, continuam por lembrar', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('ocorrencias/falta', { ...DELA, data: '2026-05-12', status: 'Falta' })
  await gravar('funcionarios/ana', aumentos(8400_00, 8900_00, 9400_00, 9680_00, 10180_00, 10680_00))
  await servidor.gatilhos.esperar()
  // Raises now total 2280_00. With one day of absence, 29 of 30 days give 2204_00, and the 1780_00
  // already settled (500 + 500 + 280 + 500) leaves 424_00. The discount for the absence itself is
  // against the person, so the complementary payroll doesn't take it and it must stay as a
  // reminder.
  const numero = await pagar(424_00, 424_00)
  const [paga, recado] = await Promise.all([
    banco.ler<CabecalhoDaComplementar>(`${RAIZ}/folhas_complementares/2026-05__e1__c${numero}`),
    banco.ler<RecadoDoMesFechado>(`${RAIZ}/recados_do_mes_fechado/2026-05__ana`),
  ])
  // Compared with the very moment of the settlement, the reminder is still open only because it is
  // dated one millisecond later.
  expect(recadoEmAberto(recado!, '2026-06-02', paga!.criadaEm)).toBe(true)

  const diferenca = { ...DELA, origem: 'diferenca', referencia: '2026-04', competencia: '2026-06', situacao: 'ativo' }
  await gravar('lancamentos_previa/abril', diferenca)
  // Cleared first, so that April's reminder can only come from cancelling the entry that refers to
  // it, and May's from cancelling the complementary payroll.
  for (const id of await ids('recados_do_mes_fechado')) await banco.apagar(`${RAIZ}/recados_do_mes_fechado/${id}`)
  await cancelarComplementar(`2026-05__e1__c${numero}`, MOTIVO)
  await gravar('lancamentos_previa/abril', { situacao: 'cancelado' })
  await servidor.gatilhos.esperar()
  expect(await ids('recados_do_mes_fechado')).toEqual(['2026-04__ana', '2026-05__ana'])
})

test('os dias de afastamento a pagar que a complementar deixou de fora continuam por lembrar', async () => {
  // The leave covers the last eight days of February and the absence one day. Both are deleted
  // after the month is closed, so the month owes two different things: the absent day and the days
  // of leave.
  const licenca = { ...DELA, inicio: '2026-02-21', fim: '2026-02-28', motivo: 'licenca-nao-remunerada' }
  await gravar('escalas_zeradas/licenca', { ...licenca, fimBusca: licenca.fim })
  await gravar('ocorrencias/engano', { ...DELA, data: '2026-02-10', status: 'Falta' })
  await fechar('2026-02')
  await banco.apagar(`${RAIZ}/escalas_zeradas/licenca`)
  await banco.apagar(`${RAIZ}/ocorrencias/engano`)
  await servidor.gatilhos.esperar()
  // Drops the reminder left by the deletions; the one expected at the end has to come from saving
  // the payroll.
  await banco.apagar(`${RAIZ}/recados_do_mes_fechado/2026-02__ana`)
  // 280_00 is one day of 8400_00 over 30, the absence alone. Since comAfastamento is empty, the
  // days of leave remain unpaid.
  await pagar(240_80, 280_00, '2026-02')
  expect(await ids('recados_do_mes_fechado')).toContain('2026-02__ana')
})

test('lançar outra diferença não cala o aumento que se pagou a mais', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('ocorrencias/janeiro', { ...DELA, data: '2026-01-12', status: 'Falta' })
  await fechar('2026-01')
  await banco.apagar(`${RAIZ}/ocorrencias/janeiro`)
  // No raise was in force in January, so this 500_00 is money paid in excess. It has to remain
  // pending while the returned absence is settled on its own.
  const aumento = { natureza: 'diferencaSalarial', valorCentavos: 500_00, criadoEm: '2026-06-03T12:00:00.000Z' }
  const doMes = { ...DELA, origem: 'diferenca', referencia: '2026-01', competencia: '2026-06', situacao: 'ativo' }
  await gravar('lancamentos_previa/janeiro', { ...doMes, ...aumento })
  await servidor.gatilhos.esperar()
  const propostas = [{ natureza: 'estornoFaltasAnteriores', valorCentavos: 280_00, motivo: 'falta retirada' }]
  const { erro } = await lancarDiferencasNoMesSeguinte({
    mesPago: '2026-01',
    destino: '2026-06',
    podeAfastamento: false,
    comAfastamento: new Set(),
    acertos: new Map([['ana', new Array(1)]]),
    pessoas: [{ ...DELA, funcionarioNome: 'Ana', empresaId: 'e1', propostas } as PessoaComDiferencas],
  })
  expect(erro).toBeUndefined()
  // The id ends in 1, the number of settlements the page said it had already seen.
  const [lancado, recado] = await Promise.all([
    banco.ler<{ criadoEm: string }>(`${RAIZ}/lancamentos_previa/dif_2026-01_ana_estornoFaltasAnteriores_1`),
    banco.ler<RecadoDoMesFechado>(`${RAIZ}/recados_do_mes_fechado/2026-01__ana`),
  ])
  // Entering the 280_00 would normally silence January's reminder; the excess of 500_00 must keep
  // it open after the entry's creation time.
  expect(recadoEmAberto(recado!, '2026-06-02', lancado!.criadoEm)).toBe(true)
})

test('o que se grava enquanto o mês é calculado deixa recado', async () => {
  // The lines were already calculated when this entry is saved, so the month closes without it.
  // Only a reminder can tell that the bonus wasn't paid.
  await fechar('2026-03', {}, () =>
    gravar('lancamentos_previa/tarde', {
      ...DELA,
      competencia: '2026-03',
      empresaId: 'e1',
      situacao: 'ativo',
      origem: 'avulso',
      natureza: 'gratificacao',
      valorCentavos: 100_00,
      descricao: 'Liderança',
      referencia: null,
    }),
  )
  await servidor.gatilhos.esperar()
  expect(await ids('recados_do_mes_fechado')).toContain('2026-03__ana')
})

test('o desconto de todo mês encerrado desde um mês já pago devolve-se uma vez; o que só mudou de nome, ou se apagou sem data, não', async () => {
  const farmacia = { id: 'f', descricao: 'Farmácia', valorCentavos: 50_00 }
  const clube = { id: 'c', descricao: 'Clube', valorCentavos: 30_00 }
  await gravar('funcionarios/ana', { descontosRecorrentes: [farmacia, clube], valeDesde: SEMPRE })
  await fechar('2025-10')
  await servidor.gatilhos.esperar()
  // Changes the file, reloads the month and returns the proposals as pairs of nature and value.
  // Earlier settlements are passed by hand, so the same closed month can be evaluated with and
  // without a refund already made.
  const devolver = async (descontosRecorrentes: object[], valeDesde: string, acertos: Acerto[] = []) => {
    await gravar('funcionarios/ana', { descontosRecorrentes, valeDesde })
    const mes = { competencia: '2025-10', empresaId: 'e1', hoje: hoje() }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, mes)
    const [folha] = contexto.fechadasDoMes
    const { propostas } = diferencasDaLinha(contexto, folha!, folha!.linhas[0]!, acertos)
    return propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos])
  }
  expect(await devolver([{ ...farmacia, descricao: 'Drogaria' }, clube], '2025-10-01')).toEqual([])
  expect(await devolver([farmacia], SEMPRE)).toEqual([])
  const encerrada = [{ ...farmacia, ativo: false }, clube]
  // Ended only from November on, the deduction was still due in October, so nothing is returned.
  expect(await devolver(encerrada, '2025-11-01')).toEqual([])
  // Puts the active deduction back, so that the next call really is a change from active to ended.
  expect(await devolver([farmacia, clube], SEMPRE)).toEqual([])
  const proposta = { natureza: 'estornoDescontoAnterior', valorCentavos: 50_00 } as const
  // The same ending dated 2025-10-01 covers the closed month, and the 50_00 withheld in it becomes
  // due.
  expect(await devolver(encerrada, '2025-10-01')).toEqual([Object.values(proposta)])
  await servidor.gatilhos.esperar()
  expect(await ids('recados_do_mes_fechado')).toContain('2025-10__ana')
  const lancada = { ...proposta, ...DELA, em: 'x', vale: true, origem: 'diferenca' }
  // With that refund passed in as a valid settlement, the proposal disappears; otherwise it would
  // be offered again every time the month is examined.
  expect(await devolver(encerrada, '2025-10-01', [lancada])).toEqual([])
  // Refeito o mês, que já não o leva, a pessoa recebia-o duas vezes.
  expect(travaDeReabrirQuemRecebeuDeVolta([lancada], [], hoje())).toMatch(/^O desconto .* já foi devolvido/)
  // Os que vieram com a ficha podem não ter id.
  const semId = [farmacia, clube].map(({ id: _, ...desconto }) => desconto)
  await devolver(semId, SEMPRE)
  // Without ids, the right deduction must still be recognised: only the second one ended, so 30_00
  // comes back and the first, still active, is left alone.
  expect(await devolver([semId[0]!, { ...semId[1], ativo: false }], '2025-10-01')).toEqual([[proposta.natureza, 30_00]])
  // Leaves the employee without deductions, so they don't enter the months closed by later tests.
  await gravar('funcionarios/ana', { descontosRecorrentes: [], valeDesde: SEMPRE })
})

test('do plano do perfil de que se saiu num mês já pago devolve-se o desconto; a quem adere tarde nada se cobra', async () => {
  // The plan costs 300_00 but the person is charged a fixed 120_00. That discount, not the price,
  // is what the refunds below must show.
  const plano = { id: 'p', tipo: 'saude', nome: 'Plano', desde: '2025-01', valorCentavos: 300_00, porAdesao: true }
  const perfil = { id: 'x', nome: 'Perfil', outros: [{ ...plano, desconto: { modo: 'fixo', centavos: 120_00 } }] }
  const adesao = { beneficioId: 'p', tipo: 'saude', de: '2025-01', ate: null, autorizadoEm: '2025-01-02' }
  await gravar('config/dp', { perfis: [perfil] })
  await gravar('funcionarios/ana', { perfilBeneficioId: 'x', outrosBeneficios: [adesao], valeDesde: SEMPRE })
  await fechar('2025-12')
  await servidor.gatilhos.esperar()
  const porAcertar = async () => {
    const mes = { competencia: '2025-12', empresaId: 'e1', hoje: hoje() }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, mes)
    const [folha] = contexto.fechadasDoMes
    const { propostas } = diferencasDaLinha(contexto, folha!, folha!.linhas[0]!)
    return propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos])
  }
  // Rebuilds the membership from adesao at every call, so a date changed in one call doesn't carry
  // over to the next. Returns whether December got a reminder and what the server now proposes to
  // settle.
  const adeso = async (mudanca: Partial<typeof adesao> | { ate: string }) => {
    await banco.semGatilhos().apagar(`${RAIZ}/recados_do_mes_fechado/2025-12__ana`)
    await gravar('funcionarios/ana', { outrosBeneficios: [{ ...adesao, ...mudanca }] })
    await servidor.gatilhos.esperar()
    return [(await ids('recados_do_mes_fechado')).includes('2025-12__ana'), await porAcertar()]
  }
  // A membership that ends in December still covers December, so neither a reminder nor a refund
  // is expected. Ending in November leaves the month out and returns the 120_00.
  expect(await adeso({ ate: '2025-12' })).toEqual([false, []])
  expect(await adeso({ ate: '2025-11' })).toEqual([true, [['estornoDescontoAnterior', 120_00]]])
  // This call also removes the November end date, so December goes from uncovered to covered: a
  // reminder is due, though nothing is charged. The next call only moves a start that already lay
  // before December, so it changes nothing there.
  expect(await adeso({ de: '2024-06' })).toEqual([true, []])
  expect(await adeso({ de: '2024-01' })).toEqual([false, []])
  await gravar('config/dp', { perfis: [{ ...perfil, outros: [{ ...perfil.outros[0], ate: '2025-11' }] }] })
  // Only the proposals are compared: this time the plan itself ends in the profile, while the
  // person's membership stays open.
  expect((await adeso({}))[1]).toEqual([['estornoDescontoAnterior', 120_00]])
  // O plano de antes, de que saiu há muito, não faz devolver o preço de agora, corrigido no perfil.
  const antigo = { ...adesao, beneficioId: 'antigo', ate: '2025-06' }
  // Only the price changes, from 300_00 to 100_00; the current membership still covers December,
  // so no refund may appear.
  await gravar('config/dp', { perfis: [{ ...perfil, outros: [{ ...perfil.outros[0], valorCentavos: 100_00 }] }] })
  await gravar('funcionarios/ana', { outrosBeneficios: [antigo, adesao] })
  expect(await porAcertar()).toEqual([])
  // Removes the membership and the profiles, which would otherwise affect the months closed
  // further down.
  await gravar('funcionarios/ana', { perfilBeneficioId: '', outrosBeneficios: [], valeDesde: SEMPRE })
  await gravar('config/dp', { perfis: [] })
})

test('o aumento registrado depois de pagos dois meses lança-se no da saída, e o termo conta-o', async () => {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { cargo: 'Vigilante', empresaId: 'e1', admissao: '2025-06-10', salarioCentavos: 3000_00 }
  await gravar('funcionarios/lia', { nome: 'Lia', status: 'Ativo', ...contrato })
  const meses = ['2026-08', '2026-09']
  // A de setembro paga-se no mês do acerto, e o imposto soma os dois.
  for (const mes of meses) await fechar(mes, { pagamentoEm: `${proximaCompetencia(mes)}-05` })
  const aumento = { aPartirDe: '2026-10-13', dtEf: '2026-08-03', motivo: 'dissidio', em: '2026-10-13T12:00:00.000Z' }
  // The raise is registered on 13 October but takes effect on 3 August, so both closed months were
  // paid on the old salary.
  const [antes, muda] = [{ salarioCentavos: 3000_00 }, { salarioCentavos: 3300_00 }]
  await gravar('funcionarios/lia', { ...muda, vigenciasContratuais: [{ ...aumento, antes, muda }] })
  await servidor.gatilhos.esperar()
  expect(await ids('recados_do_mes_fechado')).toEqual(expect.arrayContaining(meses.map(mes => `${mes}__lia`)))

  const liquido = async () => (await congelarAcerto(banco, 'lia', { desligamento: '2026-10-15' })).liquidoCentavos
  // The settlement before any difference is entered. With both entered in October, the month of
  // leaving, it reaches 14607_97, which is 445_43 more net.
  expect(await liquido()).toBe(14162_54)
  for (const mesPago of meses) {
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, {
      competencia: mesPago,
      empresaId: 'e1',
      hoje: hoje(),
    })
    const [folha] = contexto.fechadasDoMes
    const pessoas = [diferencasDaLinha(contexto, folha!, folha!.linhas.find(linha => linha.funcionarioId === 'lia')!)]
    const pedido = { mesPago, destino: '2026-10', podeAfastamento: false, comAfastamento: new Set<string>() }
    expect(await lancarDiferencasNoMesSeguinte({ ...pedido, pessoas, acertos: new Map() })).toHaveProperty('feito')
  }
  expect(await liquido()).toBe(14607_97)
})

// The two rows are the two ways a settlement becomes final: its cost account is paid, or it is
// concluded with nothing to pay.
test.each([
  ['pago o acerto da saída', 'rui', { custo: { situacao: 'Pendente' } }, { contas: { custo: { situacao: 'Paga' } } }],
  ['concluída a saída sem nada a pagar', 'gil', {}, { aConcluir: false }],
])('%s, a diferença que ele não levou volta a dever-se, e a que levou está paga', async (_, quem, contas, acertar) => {
  await entrarNoTeste(servidor, 'RH')
  const naSaida = { funcionarioId: quem, natureza: 'diferencaSalarial', valorCentavos: 100_00, empresaId: 'e1' }
  const diferenca = { ...naSaida, competencia: '2026-10', origem: 'diferenca', situacao: 'ativo' }
  await gravar(`funcionarios/${quem}`, {
    nome: quem,
    empresaId: 'e1',
    admissao: '2025-06-10',
    desligamentoEm: '2026-10-15',
  })
  // Three entries start active in October: one the settlement carries, one it carries but that is
  // cancelled afterwards, and one it never took in.
  for (const [id, referencia] of Object.entries({ levado: '2026-08', cancelado: '2026-08', esquecido: '2026-09' }))
    await gravar(`lancamentos_previa/${quem}_${id}`, { ...diferenca, referencia })
  // Only two of the three are listed in the termination's calculation, with one verba for each.
  // The one left out is what the settlement didn't pay.
  const lancamentos = ['levado', 'cancelado'].map(id => ({ ...naSaida, id: `${quem}_${id}` }))
  const rescisao = {
    funcionarioId: quem,
    situacao: 'confirmada',
    dtDeslig: '2026-10-15',
    origem: { calculo: { variaveisDoMes: { lancamentos } } },
    termo: { verbas: [{ id: 'lanc-diferencaSalarial-0' }, { id: 'lanc-diferencaSalarial-1' }] },
    aConcluir: true,
    contas,
  }
  await gravar(`rescisoes/${quem}`, rescisao)
  const cancelar = (id: string) => gravarCancelamento(`${quem}_${id}`, 'Era de outra pessoa')
  // Cancelled while the settlement is still open. The termination isn't redone, so it goes on
  // carrying the amount.
  expect((await cancelar('cancelado')).ids).toEqual([`${quem}_cancelado`])
  await gravar(`rescisoes/${quem}`, acertar)
  await servidor.gatilhos.esperar()

  const situacoes = ['levado', 'cancelado', 'esquecido'].map(async id => {
    const lancamento = await banco.ler<{ situacao: string }>(`${RAIZ}/lancamentos_previa/${quem}_${id}`)
    return lancamento?.situacao
  })
  // The final settlement paid what it carried, so the cancelled entry becomes active again. The
  // forgotten one is cancelled, which makes its difference due again and leaves a reminder for
  // September.
  expect(await Promise.all(situacoes)).toEqual(['ativo', 'ativo', 'cancelado'])
  expect(await ids('recados_do_mes_fechado')).toContain(`2026-09__${quem}`)
  // An entry that was paid through the settlement can no longer be cancelled.
  expect((await cancelar('levado')).recusas[0]?.erro).toMatch(/^O acerto da saída já se (pagou|fez)/)
})

test('a diferença cancelada que o acerto da saída ainda leva só se paga à parte depois de ele se refazer sem ela', async () => {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { empresaId: 'e1', admissao: '2025-01-10', salarioCentavos: 3000_00 }
  await gravar('funcionarios/nei', { nome: 'Nei', status: 'Ativo', ...contrato })
  await fechar('2025-08')
  const aumento = { aPartirDe: '2025-09-10', dtEf: '2025-08-01', motivo: 'dissidio', em: '2025-09-10T12:00:00.000Z' }
  const [antes, muda] = [{ salarioCentavos: 3000_00 }, { salarioCentavos: 3300_00 }]
  const saida = { status: 'Desligado', desligamentoEm: '2025-09-20' }
  await gravar('funcionarios/nei', { ...muda, ...saida, vigenciasContratuais: [{ ...aumento, antes, muda }] })
  const diferenca = { funcionarioId: 'nei', natureza: 'diferencaSalarial', valorCentavos: 300_00 }
  const lancada = { ...diferenca, competencia: '2025-09', referencia: '2025-08', origem: 'diferenca' }
  // The entry is cancelled, yet the termination below still lists it in its calculation. That
  // mismatch is what this test is about.
  await gravar('lancamentos_previa/nei', { ...lancada, situacao: 'cancelado' })
  await gravar('rescisoes/nei', {
    funcionarioId: 'nei',
    situacao: 'confirmada',
    dtDeslig: saida.desligamentoEm,
    origem: { calculo: { variaveisDoMes: { lancamentos: [{ ...diferenca, id: 'nei' }] } } },
    termo: { verbas: [{ id: 'lanc-diferencaSalarial-0' }] },
    contas: { custo: { situacao: 'Pendente' } },
  })
  const pagarANei = () =>
    gravarFolhaComplementar({
      fechamentoId: '2025-08__e1',
      pagamentoEm: '2026-06-20',
      motivo: MOTIVO,
      comAfastamento: new Set(),
      linhas: [{ funcionarioId: 'nei', brutoCentavos: 300_00, liquidoCentavos: 264_00 } as LinhaDaComplementar],
    })
  // The raise owes 300_00 for August, but the settlement still carries that amount. The server
  // therefore doesn't arrive at the figure claimed, and the person isn't paid twice.
  await expect(pagarANei()).rejects.toThrow('A conta de Nei mudou')

  // De volta no mesmo mês, a folha do contrato novo pagava-a, e o termo também.
  const quieto = banco.semGatilhos()
  // With the leaving date cleared, the file no longer matches the termination. The entry can't be
  // left to the settlement even though it falls in the month of leaving, so it is refused.
  await quieto.atualizar(`${RAIZ}/funcionarios/nei`, { status: 'Ativo', desligamentoEm: '' })
  const propostas = [{ ...diferenca, motivo: 'dissídio' }]
  const naFolha = await lancarDiferencasNoMesSeguinte({
    mesPago: '2025-08',
    destino: '2025-09',
    podeAfastamento: false,
    comAfastamento: new Set(),
    acertos: new Map(),
    pessoas: [
      { funcionarioId: 'nei', funcionarioNome: 'Nei', empresaId: 'e1', propostas } as unknown as PessoaComDiferencas,
    ],
  })
  expect(naFolha.erro).toContain('O acerto da saída ainda leva')
  // Restores the departure, so that the last step differs from the first attempt only in the state
  // of the termination.
  await quieto.atualizar(`${RAIZ}/funcionarios/nei`, saida)

  // Once the termination is undone nothing carries the 300_00 any more, and the payment refused
  // above goes through as the first complementary payroll of that closing.
  await quieto.atualizar(`${RAIZ}/rescisoes/nei`, { situacao: 'desfeita' })
  expect(await pagarANei()).toBe(1)
})

test('a diferença cancelada que o acerto pagou está paga, ainda que a pessoa tenha voltado no mês em que se lançou, e há que rever', async () => {
  const devolucao = { funcionarioId: 'ivo', natureza: 'estornoDescontoAnterior', valorCentavos: 100_00 }
  await gravar('funcionarios/ivo', {
    nome: 'Ivo',
    empresaId: 'e1',
    admissao: '2026-11-10',
    contratosAnteriores: [{ admissao: '2025-06-10', desligamentoEm: '2026-09-30' }],
  })
  // The entry was made for November, the month of the readmission, while the settlement belongs to
  // the contract that ended on 30 September. It is listed under lancadosDepois, not among the
  // variables of the leaving month.
  const lancada = { ...devolucao, competencia: '2026-11', referencia: '2026-08', origem: 'diferenca' }
  await gravar('lancamentos_previa/voltou', { ...lancada, situacao: 'cancelado' })
  await gravar('rescisoes/ivo', {
    funcionarioId: 'ivo',
    situacao: 'confirmada',
    dtDeslig: '2026-09-30',
    origem: { calculo: { lancadosDepois: [{ ...devolucao, id: 'voltou' }] } },
    termo: { verbas: [{ id: 'lanc-estornoDescontoAnterior-0' }] },
    contas: { custo: { situacao: 'Pendente' } },
  })
  // Changes only the state of the cost account, and that step from pending to paid is what makes
  // the settlement final.
  await gravar('rescisoes/ivo', { contas: { custo: { situacao: 'Paga' } } })
  await servidor.gatilhos.esperar()
  // The money went out with the settlement, so the entry is active again despite having been
  // cancelled, and August gets a reminder to be looked at.
  expect(await banco.ler(`${RAIZ}/lancamentos_previa/voltou`)).toHaveProperty('situacao', 'ativo')
  expect(await ids('recados_do_mes_fechado')).toContain('2026-08__ivo')
})

test('reintegrado com o acerto já no banco, o que se lançou desde então fica na folha; desfeita a reintegração, volta a dever-se', async () => {
  await gravar('funcionarios/edu', { nome: 'Edu', empresaId: 'e1', admissao: '2025-06-10' })
  await gravar('folhas_fechadas/2026-10__e1', { competencia: '2026-10', empresaId: 'e1', fechadaEm: '2026-11-02' })
  const lancada = { funcionarioId: 'edu', natureza: 'diferencaSalarial', valorCentavos: 100_00, empresaId: 'e1' }
  // The key is the payroll month the entry is in, the value the month it corrects: the October
  // entry refers to August, the November one to September.
  for (const [mes, referencia] of Object.entries({ '2026-10': '2026-08', '2026-11': '2026-09' }))
    await gravar(`lancamentos_previa/edu_${mes}`, {
      ...{ ...lancada, competencia: mes, referencia },
      ...{ origem: 'diferenca', situacao: 'ativo' },
    })
  // A reinstatement is recorded on the termination while its account is still pending, so paying
  // it doesn't mean that the person is gone.
  await gravar('rescisoes/edu', {
    ...{ funcionarioId: 'edu', situacao: 'confirmada', dtDeslig: '2026-10-15', reintegracao: { eventoId: 'volta' } },
    ...{ origem: { calculo: {} }, termo: { verbas: [] }, contas: { custo: { situacao: 'Pendente' } } },
  })
  const situacoes = async () => {
    await servidor.gatilhos.esperar()
    const lancamentos = await banco.buscar<{ situacao: string }>(`${RAIZ}/lancamentos_previa`, {
      filtros: [['funcionarioId', '==', 'edu']],
    })
    // Drops the first four characters, "edu_", which leaves the payroll month as the key.
    return Object.fromEntries(lancamentos.map(({ id, situacao }) => [id.slice(4), situacao]))
  }
  await gravar('rescisoes/edu', { contas: { custo: { situacao: 'Paga' } } })
  // A folha da saída fechou sem ele, e já não lha paga.
  expect(await situacoes()).toEqual({ '2026-10': 'cancelado', '2026-11': 'ativo' })
  // Without the reinstatement the departure stands again, and the November payroll no longer pays
  // this person. That entry is cancelled as well, and both corrected months must have a reminder.
  await gravar('rescisoes/edu', { reintegracao: null })
  expect(await situacoes()).toEqual({ '2026-10': 'cancelado', '2026-11': 'cancelado' })
  expect(await ids('recados_do_mes_fechado')).toEqual(expect.arrayContaining(['2026-08__edu', '2026-09__edu']))
})
