/*
 * Exercises the issuing of invoices end to end: requests go through the client helpers to the test
 * server, and the assertions read back the stored documents. beforeEach empties four collections
 * and rewrites the base records, with one contract of R$ 10.000,00 a month and INSS withheld; each
 * test then changes that base with guardar or mexer. Amounts are in centavos, written so that
 * 10_000_00 reads as 10.000,00. A test that writes anywhere else has to remove it itself, because
 * the server is shared by them all.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { novoId } from '@nuvem/comum/caminhos'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { idDoPedidoDoFaturamento } from '../../aprovar/alcadaDoFaturamento'
import type { PedidoDeAprovacaoDoFaturamento } from '../../aprovar/tipos'
import { planoDeEmissao } from '../../central/planoDeEmissao'
import { creditosECancelamentos } from '../../central/registrosDoPeriodo'
import type { EncerramentoDeContrato } from '../../contratos/contratoSituacao'
import { faturarContratos } from '../../contratos/servidor/faturarContratos'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { saldoDaFatura } from '../../fatura/dinheiroDaFatura'
import { corpoCongelado } from '../../medir/faturaDaMedicao'
import type { Medicao } from '../../medir/tipos'
import { registrarRecebimento } from '../../receber/registrarRecebimento'
import { itemSobre } from '../../retencoes/calcularRetencoes'
import { retencoesDosItens } from '../../retencoes/contas'
import type { Contrato, Fatura } from '../../tipos'
import { calcularAFaturar } from '../aFaturar'
import { AUDITORIA_PADRAO } from '../configDaAuditoria'
import { emitirFaturasEmLotes, emitirUmaFatura } from '../emitirFaturas'
import { emitirPedidoAprovado } from '../emitirPedidoAprovado'
import type { PedidoDeEmissao } from '../tipos'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ler = <T = Fatura>(caminho: string) => banco.ler<T>(`${RAIZ}/${caminho}`)
/**
 * beforeEach counts on this replacing the stored document: writing {} to config/dp has to drop the
 * lock that a refusal case left there.
 */
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/**
 * Merges into what is stored, and also creates the document when there is none, as the refusal
 * cases do with medicoes/m.
 */
const mexer = (caminho: string, dados: object) => banco.mesclar(`${RAIZ}/${caminho}`, dados)

const DONOS = { contratoId: 'k', clienteId: 'c', empresaId: 'e' }
const MARCO = { ...DONOS, competencia: '2025-03', dataVencimento: '2025-04-10', valorCentavos: 10_000_00 }
const PREVISTA = { ...MARCO, status: 'Prevista' } as const
const POSTO = {
  postoId: 'p',
  nome: 'Portaria',
  valorMensalCentavos: 10_000_00,
  turnosPrevistos: 20,
  turnosCobertos: 19,
}
/**
 * One of the post's 20 shifts was not covered: 10.000,00 / 20 = 500,00 off, which leaves 9.500,00.
 * The three parts have to add up, or the measurement is refused.
 */
const VALORES = {
  brutoCentavos: 10_000_00,
  descontoPostoCentavos: 500_00,
  glosaImrCentavos: 0,
  liquidoCentavos: 9_500_00,
}
const MEDICAO = {
  ...DONOS,
  competencia: '2025-03',
  status: 'Fechada',
  postos: [POSTO],
  indicadores: [],
  valores: VALORES,
}
const doMes = (competencia = '2025-03'): PedidoDeEmissao => ({ tipo: 'contrato', contratoId: 'k', competencia })
/**
 * Two calls that keep the default key count as the same request, so a test that wants two avulsas
 * must pass different keys.
 */
const avulsa = (corpo: object, idempotencia = 'chave-0001'): PedidoDeEmissao => ({
  tipo: 'avulsa',
  corpo: { ...PREVISTA, ...corpo },
  idempotencia,
})
/**
 * Long enough to pass the check on triage justifications, unlike the 'ok' used further down.
 */
const justificativa = 'Contrato novo, conferido com o comercial.'

beforeEach(async () => {
  // With the counters gone too, numbering starts again at 1, which is why many tests can expect nº
  // 1.
  for (const colecao of ['faturas', 'medicoes', 'faturamento_contadores', 'faturamento_aprovacoes'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  // Clears the permissions because one refusal case restricts this user to another company.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { nome: 'Fábio', permissoes: {} })
  await guardar('clientes/c', { nome: 'Aurora' })
  await guardar('empresas/e', { nome: 'Guarda' })
  // INSS at 11% on 10.000,00 withholds 1.100,00, leaving 8.900,00. Tests that need other
  // withholdings merge them over this.
  await guardar('contratos/k', {
    clienteId: 'c',
    empresaId: 'e',
    status: 'Ativo',
    vigenciaInicio: '2024-01-01',
    diaVencimento: 10,
    valorMensalCentavos: 10_000_00,
    retencoes: { inssRetido: true },
  })
  // Auditing is off by default here, so an invoice without history is not held as a first one.
  // Tests about triage write this document again.
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('config/dp', {})
  await entrarNoTeste(servidor, 'Financeiro')
})

// Both runs ask for the same twelve months at once, so each month is disputed by two transactions
// and one of them must find the invoice already there.
test('o mesmo lote, duas vezes ao mesmo tempo, dá uma fatura por mês e números seguidos', async () => {
  const itens = Array.from({ length: 12 }, (_, i) => doMes(`2024-${String(i + 1).padStart(2, '0')}`))
  const avancos: number[] = []
  const resultados = await Promise.all([
    emitirFaturasEmLotes(itens, feitos => avancos.push(feitos)),
    emitirFaturasEmLotes(itens),
  ])
  // Twelve items travel in lots of ten, so progress is reported at 10 and again at 12.
  expect(avancos).toEqual([10, 12])
  expect(
    resultados
      .flat()
      .map(({ estado }) => estado)
      .sort(),
  ).toEqual([...Array(12).fill('criada'), ...Array(12).fill('ja-estava')])
  const faturas = await banco.buscar<Fatura>(`${RAIZ}/faturas`)
  // Sorted, the numbers must be exactly 1 to 12: a gap would mean a lost race used one up, a
  // repeat that two invoices shared it.
  expect(faturas.map(({ numero }) => Number(numero)).sort((a, b) => a - b)).toEqual(itens.map((_, i) => i + 1))
  // January 2024 falls due on day 10 of the following month, with 10.000,00 less 11% to receive.
  expect(faturas[0]).toMatchObject({
    status: 'Emitida',
    dataVencimento: '2024-02-10',
    retencoes: { liquidoCentavos: 8_900_00 },
  })
})

// The same forecast is reached by contract and month, then by its own id; both roads must end in
// the same invoice.
test.each<PedidoDeEmissao>([doMes(), { tipo: 'prevista', faturaId: 'f' }])(
  'por $tipo, a prevista sai com as deduções do mês e sem a marca de quitada antes da hora',
  async pedido => {
    await guardar('faturas/f', {
      ...PREVISTA,
      quitadaComoPrevista: true,
      deducoesInss: { alimentacaoCentavos: 1_000_00 },
    })
    expect(await emitirUmaFatura(pedido)).toMatchObject({ estado: 'emitida', faturaId: 'f', numero: '1' })
    const fatura = await ler('faturas/f')
    // The food deduction comes off the base before the rate: (10.000,00 - 1.000,00) x 11% =
    // 990,00. The flag has to vanish, since undoing a payment would otherwise turn the invoice
    // back into a forecast.
    expect([fatura?.quitadaComoPrevista, fatura?.retencoes?.totalRetidoCentavos]).toEqual([undefined, 990_00])
  },
)

test.each<PedidoDeEmissao>([doMes(), { tipo: 'prevista', faturaId: 'f' }])(
  'por $tipo, o mês pago antes de emitido ganha o número e a data, e nasce pago com a retenção com que se pagou',
  async pedido => {
    // A 5% withholding, unlike the 11% the contract would give today, shows which of the two
    // survives the issue.
    const retencoes = retencoesDosItens(10_000_00, [itemSobre('inss', 'INSS (5%)', 10_000_00, 5)])
    const prevista = { ...PREVISTA, id: 'f', retencoes }
    // 9.500,00 received plus 500,00 withheld closes the 10.000,00, so the patch leaves the
    // forecast settled before it has a number.
    const { patch } = registrarRecebimento(prevista, { em: '2025-04-01', valorCentavos: 9_500_00 })
    await guardar('faturas/f', { ...prevista, ...patch })
    expect(await emitirUmaFatura(pedido)).toMatchObject({ estado: 'emitida', faturaId: 'f', numero: '1' })
    const fatura = await ler('faturas/f')
    expect(fatura).toMatchObject({ status: 'Paga', numero: '1', dataEmissao: hoje() })
    // Still 500,00: recalculating to 1.100,00 after the money came in would make the payment stop
    // matching the balance.
    expect([fatura?.recebimentos?.length, fatura?.retencoes?.totalRetidoCentavos]).toEqual([1, 500_00])
    // Being paid does not hide that it was issued: a second request finds it and repeats nothing.
    expect((await emitirUmaFatura(pedido)).estado).toBe('ja-estava')
  },
)

test('a prevista emitida sozinha, fora do "A faturar", também diz o que o contrato manda pôr nela', async () => {
  await mexer('contratos/k', { faturamento: { observacoes: 'Empenho 2026NE41' } })
  await guardar('faturas/f', PREVISTA)
  const { texto } = await emitirUmaFatura({ tipo: 'prevista', faturaId: 'f' })
  // The contract's note is joined to the success text as a warning; it does not hold the invoice.
  expect(texto).toMatch(/^Fatura nº 1 emitida .* Para faturar, o contrato diz: Empenho 2026NE41\.$/)
})

test('o mês faturado tarde sai com o vencimento que se escolheu, e a retenção dele', async () => {
  await mexer('contratos/k', { retencoes: { inssRetido: false, pccRetido: true, pccPela: 'lei' } })
  // Moved to April so that the two requests below bill different months of the same contract.
  await guardar('faturas/f', { ...PREVISTA, competencia: '2025-04' })
  // 400 days ahead always falls in a later year. The 100,00 expected below is 1% of 10.000,00, not
  // the 4,65% that the year-end test gets for a payment in December 2026.
  const dataVencimento = somarDias(hoje(), 400)
  const pedidos = [doMes(), { tipo: 'prevista', faturaId: 'f' } as const]
  for (const pedido of pedidos) {
    // The past date is refused before anything is prepared, so the same request can go out again
    // right after with a good one.
    expect((await emitirUmaFatura({ ...pedido, dataVencimento: '2025-05-01' })).texto).toContain('já passou')
    const { faturaId } = await emitirUmaFatura({ ...pedido, dataVencimento })
    expect(await ler(`faturas/${faturaId}`)).toMatchObject({
      dataVencimento,
      retencoes: { totalRetidoCentavos: 100_00 },
    })
  }
})

// The withholding follows the day the invoice can be paid, not the month billed. Issued on 18
// December with five days to pay, it falls due on the 23rd, still in 2026: 4,65% of 10.000,00 =
// 465,00. Issued on 5 January 2027 with a due date already gone, it cannot be paid before that
// day, and the rate is 1%: 100,00.
test.each<[string, string, object, string, string, number]>([
  [
    'emitida antes de o mês acabar, vence antes do que se previa',
    '2026-12-18',
    { calendarioFaturamento: { condicao: { tipo: 'apos-emissao', dias: 5 } } },
    '2026-12',
    '2026-12-23',
    465_00,
  ],
  ['emitida já vencida, só pode ser paga em janeiro', '2027-01-05', {}, '2026-11', '2026-12-10', 100_00],
])('a virada do ano: %s', async (_, dia, combinado, competencia, dataVencimento, totalRetidoCentavos) => {
  // Registered before the clock is faked, so real time comes back even when an assertion below
  // fails.
  onTestFinished(() => void vi.useRealTimers())
  // Faking just Date leaves the timers running, which the server's asynchronous work may need.
  // Noon at -03:00 is the same calendar day in UTC.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${dia}T12:00:00-03:00`) })
  await mexer('contratos/k', { ...combinado, retencoes: { inssRetido: false, pccRetido: true, pccPela: 'lei' } })
  await guardar('config/faturamento', { auditoria: { ligada: true } })
  const retencoes = retencoesDosItens(10_000_00, [itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 10_000_00, 4.65)])
  // The month before is already issued at 4,65%, so the audit has history and finds no skipped
  // month. The case at 1% must still go out, not be held for withholding less than last time.
  await guardar('faturas/antes', { ...MARCO, status: 'Emitida', competencia: mesAnterior(competencia), retencoes })
  const { faturaId, estado, texto } = await emitirUmaFatura(doMes(competencia))
  expect([estado, texto]).toEqual(['criada', expect.stringContaining('emitida')])
  expect(await ler(`faturas/${faturaId}`)).toMatchObject({ dataVencimento, retencoes: { totalRetidoCentavos } })
})

// Each row merges one change into the base and makes one request that must fail with the given
// phrase. The measurement with 1 centavo net does not add up, since 10.000,00 - 500,00 - 0 is
// 9.500,00; an INSS rate of 110 would withhold more than the invoice is worth; and a forecast
// standing in March blocks an avulsa for that contract and month.
test.each<[string, object, PedidoDeEmissao, string]>([
  ['config/faturamento', { fechamento: { fechadoAte: '2025-03' } }, doMes(), 'do FATURAMENTO está FECHADA'],
  ['config/dp', { fechadoAte: '2025-03' }, avulsa({ contratoId: '' }), 'do FINANCEIRO está FECHADA'],
  ['contratos/k', { vigenciaFim: '2025-02-28' }, doMes(), 'não tem o que faturar'],
  ['contratos/k', { retencoes: { inssPct: 110 } }, avulsa({}), 'passa de 100%'],
  ['contratos/k', {}, doMes('2999-01'), 'ainda não começou'],
  ['contratos/k', {}, avulsa({ valorCentavos: -1 }), 'Informe o valor'],
  ['faturas/f', PREVISTA, avulsa({}), 'já tem fatura em 03/2025'],
  [
    'faturas/f',
    { ...PREVISTA, contratoId: '', empresaId: '' },
    { tipo: 'prevista', faturaId: 'f' },
    'não diz qual empresa do grupo',
  ],
  ['medicoes/m', MEDICAO, doMes(), 'pela MEDIÇÃO'],
  ['medicoes/m', { ...MEDICAO, status: 'Aberta' }, { tipo: 'medicao', medicaoId: 'm' }, 'ainda está aberta'],
  [
    'medicoes/m',
    { ...MEDICAO, valores: { ...VALORES, liquidoCentavos: 1 } },
    { tipo: 'medicao', medicaoId: 'm' },
    'não fecham',
  ],
  [`usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['outra'] } }, doMes(), 'não alcança'],
])('o caso %# não emite nada, nem gasta número', async (caminho, dados, pedido, frase) => {
  await mexer(caminho, dados)
  // Signs in again because the last row changes the user's own permissions after beforeEach opened
  // the session.
  await entrarNoTeste(servidor, 'Financeiro')
  expect(await emitirUmaFatura(pedido)).toMatchObject({ estado: 'falhou', texto: expect.stringContaining(frase) })
  // No counter document at all: the refusal came before a number was taken, or its transaction was
  // undone.
  expect(await ler('faturamento_contadores/e')).toBeNull()
})

test('da avulsa só valem os campos do formulário, e a mesma chave não a repete', async () => {
  // Number, status, amount paid and withholdings are worked out by the server; what the request
  // says about them must be dropped.
  const pedido = avulsa({ numero: '999', status: 'Paga', valorPagoCentavos: 5, retencoes: { brutoCentavos: 1 } })
  // Both copies go in one batch and run in order, so the second finds the key already used.
  const [primeira, segunda] = await emitirFaturasEmLotes([pedido, pedido])
  expect([primeira?.estado, segunda?.estado]).toEqual(['criada', 'ja-estava'])
  const fatura = await ler(`faturas/${primeira?.faturaId}`)
  // The gross is the 10.000,00 of the form, not the 1 centavo sent inside retencoes.
  expect(fatura).toMatchObject({ numero: '1', status: 'Emitida', retencoes: { brutoCentavos: 10_000_00 } })
  expect(fatura).not.toHaveProperty('valorPagoCentavos')
})

test('encerrado o contrato, o mês de depois não ficou por faturar, na lista nem para quem emite', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: true } })
  await mexer('contratos/k', { retencoes: { inssRetido: false } })
  // January is issued and March is the forecast, which leaves February as the skipped month.
  await guardar('faturas/antes', { ...MARCO, status: 'Emitida', competencia: '2025-01' })
  await guardar('faturas/f', PREVISTA)
  // Asks the same question twice: once to the list shown before issuing, built from plain reads,
  // and once to the server. The two must give the same findings, or the user would see a surprise
  // on issuing.
  async function triagens() {
    const todos = <T>(colecao: string) => banco.buscar<T>(`${RAIZ}/${colecao}`)
    const lidos = {
      contratos: await todos<Contrato>('contratos'),
      encerramentos: await todos<EncerramentoDeContrato>('contratos_encerramentos'),
      faturas: await todos<Fatura>('faturas'),
      clientes: await todos<Cliente>('clientes'),
      empresas: await todos<Empresa>('empresas'),
      ...{ medicoes: [], postos: [], hoje: '2025-04-10', centralLigada: false, config: null },
    }
    const daPrevista = calcularAFaturar(lidos).itens.filter(({ faturaPrevistaId }) => faturaPrevistaId === 'f')
    const { linhas } = planoDeEmissao(daPrevista, { ...lidos, auditoria: AUDITORIA_PADRAO })
    // Sent without a justification, so while there is a finding the invoice is held and the
    // forecast stays as it was for the second round.
    const { achados } = await emitirUmaFatura(doMes())
    return [linhas[0]!.achados, achados].map(deCada => deCada.map(({ tipo }) => tipo))
  }
  expect(await triagens()).toEqual([['mes-pulado'], ['mes-pulado']])
  // It took effect on 31 January although it was recorded in April. The effective date is what
  // counts, so February is no longer owed.
  const fim = { contratoId: 'k', tipo: 'concluido', quando: '2025-04-05T12:00:00Z', dataEfeito: '2025-01-31' }
  await guardar('contratos_encerramentos/fim', fim)
  expect(await triagens()).toEqual([[], []])
  // beforeEach does not empty this collection, and a closing left behind would end the contract
  // for the tests that follow.
  await banco.apagar(`${RAIZ}/contratos_encerramentos/fim`)
})

test('a medição não cancela a prevista que já recebeu dinheiro', async () => {
  await guardar('medicoes/m', MEDICAO)
  // A single centavo is enough: cancelling the forecast would leave that receipt attached to a
  // cancelled invoice.
  await guardar('faturas/f', { ...PREVISTA, recebimentos: [{ em: '2025-04-01', valorCentavos: 1 }] })
  expect((await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })).texto).toContain('já tem recebimento')
  await guardar('faturas/f', PREVISTA)
  // The measured 9.500,00 less 11% (1.045,00) gives 8.455,00 to receive.
  expect((await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })).texto).toMatch(
    /9\.500,00.*8\.455,00.*substituída/,
  )
})

test('a medição congelada no ano velho sai com o vencimento que se escolheu, a retenção dele e nada a justificar', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: true } })
  // 4,65% of 9.500,00 is 441,75, used both for last month's invoice and for the body frozen in the
  // measurement.
  const retencoes = retencoesDosItens(9_500_00, [itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 9_500_00, 4.65)])
  const daVespera = { ...MARCO, competencia: '2025-02', valorCentavos: 9_500_00, retencoes }
  await guardar('faturas/antes', { ...daVespera, status: 'Emitida', numero: '1' })
  const faturaPronta = { valorCentavos: 9_500_00, dataVencimento: '2025-04-10', retencoes }
  await guardar('medicoes/m', { ...MEDICAO, faturaPronta })
  const dataVencimento = somarDias(hoje(), 400)
  // The chosen date overrides the frozen 10 April, and the withholding has to be worked out again
  // for the year it falls in.
  const { faturaId, estado } = await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm', dataVencimento })
  // Created at once, with auditing on and no justification: a withholding that changed with the
  // date is not a finding.
  expect(estado).toBe('criada')
  // 1% of 9.500,00, in place of the frozen 441,75.
  expect(await ler(`faturas/${faturaId}`)).toMatchObject({ dataVencimento, retencoes: { totalRetidoCentavos: 95_00 } })
})

// The measured invoice leaves 8.455,00 to pay. Notes of 2.000,00 bring it to 6.455,00; notes of
// 8.455,00 bring it to zero and it is born paid; notes of 8.500,00 do not fit, so the forecast
// stays with 10.000,00 - 8.500,00 = 1.500,00 open.
test.each<[string, number[], string]>([
  ['passam para ela', [1_000_00, 1_000_00], 'Emitida 6455'],
  ['que não deixam nada a pagar quitam-na', [8_000_00, 455_00], 'Paga 0'],
  ['de mais do que ela vale seguram-na', [8_000_00, 500_00], 'Prevista 1500'],
])('as notas de crédito da prevista que a medição substitui %s', async (_, valores, esperado) => {
  await guardar('faturas/f', PREVISTA)
  await guardar('medicoes/m', MEDICAO)
  const dados = { motivo: 'glosa', descricao: 'Combinado com o síndico', competencia: hoje().slice(0, 7) }
  const creditar = (valorCentavos: number) =>
    acaoDaFatura({
      acao: 'lancar-nota-de-credito',
      faturaId: 'f',
      nota: { ...dados, valorCentavos },
      chave: novoId(),
    })
  // The extra 300,00 goes in first and is cancelled below, to show that a cancelled note neither
  // moves to the new invoice nor counts in its total.
  for (const valor of [300_00, ...valores]) await creditar(valor)
  const [engano] = (await ler('faturas/f'))!.notasCredito!
  await acaoDaFatura({
    acao: 'cancelar-nota-de-credito',
    faturaId: 'f',
    notaId: engano!.id,
    motivo: 'Lançada por engano',
  })
  const { texto } = await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })
  const total = formatarCentavos(valores[0]! + valores[1]!)
  expect(texto).toContain(
    esperado.startsWith('Prevista')
      ? `A prevista do mês tem ${total} em notas de crédito, mais do que esta fatura deixa a pagar: cancele uma delas antes.`
      : `foi cancelada (substituída), e os ${total} de notas de crédito dela passaram para esta. A medição já descontou`,
  )
  const faturas = await banco.buscar<Fatura>(`${RAIZ}/faturas`)
  // Whichever invoice is still standing: the measured one in the first two cases, the forecast in
  // the third.
  const viva = faturas.find(({ status }) => status !== 'Cancelada')!
  expect(`${viva.status} ${saldoDaFatura(viva) / 100}`).toBe(esperado)
  // Counted over both invoices, the notes must add up once. This is why the copies on the replaced
  // forecast are marked cancelled.
  expect(formatarCentavos(creditosECancelamentos(faturas, '', '').creditosCentavos)).toBe(total)
  expect(viva.mesesComCredito).toEqual([dados.competencia])
})

test('o abatimento da prevista num mês que entretanto fechou conta no mês dela, e o fechado não muda', async () => {
  // One note sits in February, which is closed below, and its copy in April, which is open.
  const nota = { id: 'n', seq: 1, motivo: 'glosa', descricao: 'x', valorCentavos: 100_00, competencia: '2025-02' }
  await guardar('faturas/f', { ...PREVISTA, notasCredito: [nota, { ...nota, id: 'a', competencia: '2025-04' }] })
  await guardar('config/faturamento', { auditoria: { ligada: false }, fechamento: { fechadoAte: '2025-02' } })
  await emitirUmaFatura({ tipo: 'prevista', faturaId: 'f' })
  const fatura = await ler('faturas/f')
  // The closed month's note moves to March, the month the invoice bills, and the April one stays.
  // The months index has to follow the notes.
  expect(fatura?.notasCredito?.map(({ competencia }) => competencia)).toEqual(['2025-03', '2025-04'])
  expect(fatura?.mesesComCredito).toEqual(['2025-03', '2025-04'])
})

test('cancelada porque retinha errado, a fatura da medição sai de novo com o que o contrato agora retém', async () => {
  // The body as frozen when the measurement was closed, with 11% of 9.500,00 withheld.
  const retencoes = { brutoCentavos: 9_500_00, totalRetidoCentavos: 1_045_00, liquidoCentavos: 8_455_00 }
  const faturaPronta = { valorCentavos: 9_500_00, dataVencimento: '2025-04-10', retencoes }
  await guardar('medicoes/m', { ...MEDICAO, faturaPronta })
  const emitir = async () => (await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })).faturaId!
  // Changed after the freeze, so the frozen body and the contract now disagree on both withholding
  // and due day.
  await mexer('contratos/k', { retencoes: { inssRetido: false }, diaVencimento: 20 })
  const { faturaId, texto } = await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })
  // Currency formatting puts a non-breaking space after R$, so whitespace is normalised before
  // comparing.
  expect(texto.replace(/\s/g, ' ')).toContain('retém R$ 1.045,00, como no dia em que se fechou, e hoje reteria R$ 0,00')
  await acaoDaFatura({ acao: 'cancelar', faturaId: faturaId!, motivo: 'O cliente não retém' })
  // The first issue kept to the frozen body. After the cancellation the second follows today's
  // contract: nothing withheld, due on the 20th.
  const daSegunda = await ler(`faturas/${await emitir()}`)
  // The cancelled invoice keeps the figures it went out with.
  expect((await ler(`faturas/${faturaId}`))?.retencoes).toEqual(retencoes)
  expect(daSegunda).toMatchObject({ numero: '2', valorCentavos: 9_500_00, dataVencimento: '2025-04-20' })
  expect(daSegunda?.retencoes?.totalRetidoCentavos ?? 0).toBe(0)
  // Quem abre a medição depois vê o que esta segunda cobra, mude o contrato o que mudar.
  const medicao = (await ler<Medicao>('medicoes/m'))!
  // The second issue also replaced the body frozen in the measurement, so both tell the same
  // story.
  expect(corpoCongelado(medicao)).toMatchObject({ valorCentavos: 9_500_00, dataVencimento: '2025-04-20' })
  expect(corpoCongelado(medicao)?.retencoes).toEqual(daSegunda?.retencoes)
})

test('cancelada por um endereço errado, a fatura sai de novo com as deduções que se digitaram para o mês', async () => {
  const mes = mesAnterior(hoje().slice(0, 7))
  await mexer('contratos/k', { retencoes: { inssRetido: true, preveMaterial: true } })
  // Material comes off the INSS base: (10.000,00 - 4.000,00) x 11% = 660,00. The deduction is
  // typed on this forecast and nowhere else.
  await guardar('faturas/f', { ...PREVISTA, competencia: mes, deducoesInss: { materialCentavos: 4_000_00 } })
  const criarPrevistas =
    noServidor<typeof import('../../contratos/servidor/criarPrevistasDoContrato.funcao')>('criarPrevistasDoContrato')
  const lida = async () => (await banco.buscar<Fatura>(`${RAIZ}/faturas`)).find(({ status }) => status !== 'Cancelada')!
  const retidos: unknown[] = []
  const aRotina = () => faturarContratos(banco, AMBIENTE_DE_TESTE, mes)
  const aPedido = () => criarPrevistas({ contratoId: 'k', competencias: [mes] })
  // Four rounds of issue and cancel. Before the second, the routine makes the forecast again;
  // before the fourth, the request by contract does; in the first and third nothing does.
  for (const refazer of [() => null, aRotina, () => null, aPedido]) {
    await refazer()
    // Undefined in round one, because the forecast as written has no withholdings yet, and in
    // round three, because no live invoice is left. After a forecast is made again it already
    // shows 660,00.
    retidos.push((await lida())?.retencoes?.totalRetidoCentavos)
    const { faturaId } = await emitirUmaFatura(doMes(mes))
    retidos.push((await ler(`faturas/${faturaId}`))?.retencoes?.totalRetidoCentavos)
    await acaoDaFatura({ acao: 'cancelar', faturaId: faturaId!, motivo: 'Endereço errado' })
  }
  // In pairs, before and after issuing: whichever way the month comes back, the invoice withholds
  // 660,00 and not the 1.100,00 of a month without deductions.
  expect(retidos).toEqual([undefined, 660_00, 660_00, 660_00, undefined, 660_00, 660_00, 660_00])
})

test('o que se digitou para o mês na prevista, como o material a deduzir do INSS, fica na fatura que a medição põe no lugar dela', async () => {
  await mexer('contratos/k', { retencoes: { inssRetido: true, preveMaterial: true } })
  const digitado = { deducoesInss: { materialCentavos: 4_000_00 }, centroCustoId: 'obra' }
  // The post is set here to show that it does not pass to the measured invoice, which covers all
  // of them.
  await guardar('faturas/f', { ...PREVISTA, ...digitado, postoId: 'p' })
  // Fechada antes de alguém o digitar.
  const retencoes = { brutoCentavos: 9_500_00, totalRetidoCentavos: 1_045_00, liquidoCentavos: 8_455_00 }
  const faturaPronta = { valorCentavos: 9_500_00, dataVencimento: '2025-04-10', retencoes }
  await guardar('medicoes/m', { ...MEDICAO, faturaPronta })
  // The first turn replaces the forecast. In the second, both the forecast and invoice nº 1 are
  // cancelled, and what was typed must still be found.
  for (const vez of ['1', '2']) {
    const { faturaId } = await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })
    const fatura = (await ler(`faturas/${faturaId}`))!
    // (9.500,00 - 4.000,00) x 11% = 605,00, even on the first turn, when the frozen body says
    // 1.045,00.
    expect(fatura).toMatchObject({ ...digitado, numero: vez, retencoes: { totalRetidoCentavos: 605_00 } })
    expect(fatura.postoId).toBeUndefined()
    await acaoDaFatura({ acao: 'cancelar', faturaId: faturaId!, motivo: 'Endereço errado' })
  }
})

test('a triagem segura até alguém justificar, e a fatura guarda quem liberou', async () => {
  // An empty document brings the default audit back on, and a contract with no earlier invoice is
  // then held.
  await guardar('config/faturamento', {})
  // A justification was sent, but one this short is taken as none, so the invoice stays in triage.
  expect(await emitirUmaFatura({ ...doMes(), justificativa: 'ok' })).toMatchObject({
    estado: 'em-triagem',
    achados: [{ tipo: 'primeira-fatura' }],
  })
  const { faturaId } = await emitirUmaFatura({ ...doMes(), justificativa })
  expect((await ler(`faturas/${faturaId}`))?.auditoria).toMatchObject({
    emTriagem: false,
    liberacao: { por: 'Fábio', justificativa },
  })
})

test('acima da alçada só vale a aprovação, pelo valor aprovado e para uma avulsa só', async () => {
  // With a limit of zero, even 800,00 needs someone else's approval, however good the
  // justification.
  await guardar('config/faturamento', { alcada: { 'liberar-triagem': 0 } })
  // March is already billed, so the avulsa below has to declare itself adicional to get through.
  await guardar('faturas/f', { ...MARCO, status: 'Emitida', numero: '7' })
  const corpo = { ...PREVISTA, adicional: true, valorCentavos: 800_00 }
  const adicional = { ...avulsa(corpo), adicional: true, justificativa }
  const { estado, chave } = await emitirUmaFatura(adicional)
  expect(estado).toBe('precisa-aprovacao')
  // The approval is stored under an id derived from the item's key, the same one the server looks
  // up when issuing.
  const id = idDoPedidoDoFaturamento('liberar-triagem', chave)
  await guardar(`faturamento_aprovacoes/${id}`, {
    status: 'pendente',
    valorCentavos: 800_00,
    motivo: justificativa,
    porNome: 'Fábio',
    porUid: uids.Financeiro,
    criadoEm: new Date(),
    dados: { origem: 'avulsa', corpo },
  })
  const pedido = (await ler<PedidoDeAprovacaoDoFaturamento>(`faturamento_aprovacoes/${id}`))!
  // Still pending: the request exists, but carries no decision.
  await expect(emitirPedidoAprovado(pedido)).rejects.toThrow('aprovação de outra pessoa')
  await mexer(`faturamento_aprovacoes/${id}`, { status: 'aprovado', decididoPorNome: 'Marta' })
  // The approval was for 800,00. A body altered to 900,00 no longer matches it.
  const maior = { ...pedido, dados: { origem: 'avulsa', corpo: { ...corpo, valorCentavos: 900_00 } } }
  await expect(emitirPedidoAprovado(maior)).rejects.toThrow('aprovação de outra pessoa')
  expect(await emitirPedidoAprovado(pedido)).toContain('Liberada e emitida')
  // Issuing again from the same approval finds the first invoice, so one decision yields one
  // avulsa.
  expect(await emitirPedidoAprovado(pedido)).toContain('Já estava emitida')
  // The original avulsa carries its own key, not the one derived from the approval, so it cannot
  // use that decision.
  expect((await emitirUmaFatura(adicional)).estado).toBe('precisa-aprovacao')
  // A later creation time makes this a different request with a different derived key, and a
  // second avulsa of equal content may go out.
  await mexer(`faturamento_aprovacoes/${id}`, { criadoEm: new Date(Date.now() + 60_000) })
  const outroPedido = (await ler<PedidoDeAprovacaoDoFaturamento>(`faturamento_aprovacoes/${id}`))!
  expect(await emitirPedidoAprovado(outroPedido)).toContain('Liberada e emitida')
})

test('a liberada por outra pessoa sai com o vencimento que quem pediu lhe deu', async () => {
  await guardar('config/faturamento', { alcada: { 'liberar-triagem': 0 } })
  const { estado, chave } = await emitirUmaFatura({ ...doMes(), justificativa })
  expect(estado).toBe('precisa-aprovacao')
  const dataVencimento = somarDias(hoje(), 10)
  const pedido = {
    id: idDoPedidoDoFaturamento('liberar-triagem', chave),
    status: 'aprovado',
    valorCentavos: 10_000_00,
    motivo: justificativa,
    dados: { origem: 'a-faturar', chave, dataVencimento },
  }
  // Stores and passes the same object, so what the server reads agrees with what the caller holds.
  async function emitir(aprovado: object) {
    await guardar(`faturamento_aprovacoes/${pedido.id}`, aprovado)
    return emitirPedidoAprovado(aprovado as unknown as PedidoDeAprovacaoDoFaturamento)
  }
  // The month is worth 10.000,00, so an approval for 9.000,00 is refused, and the message tells
  // the user to decline it.
  await expect(emitir({ ...pedido, valorCentavos: 9_000_00 })).rejects.toThrow(/é de R\$\s9\.000,00.*recuse-o/)
  await emitir(pedido)
  // Day 10 of the following month is what the contract would give; the date travelling inside the
  // approved request wins.
  expect(await banco.buscar(`${RAIZ}/faturas`)).toMatchObject([{ status: 'Emitida', dataVencimento }])
})

// Each row sets a contract against its forecast and says what the warning must be, null for none.
// Ending on 15 March is worth 10.000,00 x 15 / 31 = 4.838,71. The 5.000,00 forecast matches
// neither that nor the full month, so it counts as corrected by hand and passes. In the fourth row
// the partial amount outlived the end date, and the full value is due again.
test.each<[string, object, object, string | null]>([
  ['terminou no meio do mês', { vigenciaFim: '2025-03-15' }, {}, 'o contrato vale agora R$ 4.838,71 neste mês'],
  ['terminou antes do mês', { vigenciaFim: '2025-02-28' }, {}, 'não vigora neste mês'],
  [
    'terminou no meio, e alguém já corrigiu a prevista',
    { vigenciaFim: '2025-03-15' },
    { valorCentavos: 5_000_00 },
    null,
  ],
  [
    'ia acabar no meio do mês, e se renovou',
    {},
    { valorCentavos: 4_838_71, proRata: { dias: 15, diasNoMes: 31, motivo: 'fim' } },
    'o contrato vale agora R$ 10.000,00 neste mês',
  ],
  [
    'se reajustou com o mês fechado, que depois se reabriu',
    {
      valorMensalCentavos: 11_000_00,
      reajustes: [{ em: '2025-03-01', deCentavos: 10_000_00, paraCentavos: 11_000_00 }],
    },
    {},
    'o contrato vale agora R$ 11.000,00 neste mês',
  ],
  ['segue em frente', {}, {}, null],
])('a prevista do mês, num contrato que %s', async (_, contrato, prevista, achado) => {
  // Comes before the forecast is stored, so that what the contract change sets off finds no
  // forecast to alter.
  await mexer('contratos/k', contrato)
  // O gatilho levaria o reajuste à prevista: aqui já passou.
  await servidor.gatilhos.esperar()
  await guardar('faturas/f', { ...PREVISTA, origem: 'recorrencia', ...prevista })
  const { estado, texto } = await emitirUmaFatura({ tipo: 'prevista', faturaId: 'f' })
  // Auditing is off in the base, and these warnings still hold the invoice: they do not depend on
  // that setting.
  expect(estado).toBe(achado ? 'em-triagem' : 'emitida')
  if (achado) expect(texto.replace(/\s/g, ' ')).toContain(achado)
})

test('quem não é do financeiro não emite', async () => {
  await entrarNoTeste(servidor, 'RH')
  expect((await emitirUmaFatura(doMes())).estado).toBe('falhou')
  expect(await banco.buscar(`${RAIZ}/faturas`)).toEqual([])
})

test('a automática que saiu com alerta fica conferida pelo primeiro que a conferiu', async () => {
  // The findings are history: checking them must leave this object as it is and record the check
  // in a field of its own.
  const auditoria = { emTriagem: false, alertaAutomatico: true, achados: ['valor 20% maior'] }
  await guardar('faturas/f', { ...MARCO, status: 'Emitida', auditoria })
  // The Admin checks second, and the name kept must still be the first one.
  for (const papel of ['Financeiro', 'Admin'] as const) {
    await entrarNoTeste(servidor, papel)
    await acaoDaFatura({ acao: 'conferir-auditoria', faturaId: 'f' })
  }
  expect(await ler('faturas/f')).toMatchObject({ auditoria, auditoriaConferida: { por: 'Fábio' } })
})
