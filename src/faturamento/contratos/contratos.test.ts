/*
 * Pins down the billing rules of a contract by calling the imported functions directly with plain
 * objects, so no screen or database takes part. Small builders return a complete contract,
 * adjustment or closing record, and the rows change just the fields a rule depends on. The first
 * tables settle what a month is worth, and the next ones plan the invoice and its due date. Then
 * come the end of a contract, the suggestion to adjust it, and how an already planned invoice
 * follows a later change.
 */
import { expect, test } from 'vitest'
import type { Cliente } from '@/cadastro/tipos'
import type { ComPassado } from '@/data/passado/passado'
import type { Contrato, Fatura } from '../tipos'
import { faturavelEmDaCompetencia } from './calendarioDeFaturamento'
import { contratoNoMes } from './contratoNoMes'
import {
  acabaAntes,
  avisoDoFimRegistrado,
  contratoAteOEncerramento,
  contratosADesmobilizar,
  type EncerramentoDeContrato,
  situacaoDoContrato,
} from './contratoSituacao'
import {
  type EntradaDoFaturamentoRecorrente,
  idLivreDaFaturaAutomatica,
  planejarFaturamentoRecorrente,
} from './faturamentoRecorrente'
import { previstaComoOContrato } from './previstaComoOContrato'
import { mesesDoAcumulado, sugestoesDeReajuste } from './reajusteContrato'
import { desdeQuandoOValorMuda, valorDoMesDoContrato, valoresQueTeveNoMes } from './valorDoMes'
import { vencimentoDoContrato } from './vencimentoDoContrato'

/**
 * These numbers are easy to follow by hand: 310_000 over the 31 days of March is 10_000 a day, day
 * 31 has to shrink in shorter months, and the anniversary falls on 1 January unless a row moves
 * the start.
 */
const contrato = (resto: Partial<Contrato> = {}): Contrato => ({
  id: 'abc',
  numero: 'CT-1',
  clienteId: 'cli',
  status: 'Ativo',
  valorMensalCentavos: 310_000,
  diaVencimento: 31,
  vigenciaInicio: '2025-01-01',
  ...resto,
})
const reajuste = (em: string, deCentavos = 300_000) => ({
  em,
  deCentavos,
  paraCentavos: 310_000,
  indice: 'IPCA',
  percentualPct: 3,
  por: 'Ana',
})
const planejar = (um: Partial<Contrato>, resto: Partial<EntradaDoFaturamentoRecorrente> = {}) =>
  planejarFaturamentoRecorrente({
    contratos: [contrato(um)],
    faturas: [],
    medicoes: [],
    competencia: '2026-03',
    hoje: '2026-04-01',
    ...resto,
  })
const registro = (tipo: EncerramentoDeContrato['tipo'], quando: string, dataEfeito?: string) => ({
  contratoId: 'abc',
  tipo,
  quando,
  dataEfeito,
})

// Both ends of the term count as served: from the 10th to the 31st there are 22 days, worth
// 220_000. A term that covers the whole month gives no `proRata`. When adjustments come later than
// March, the earliest of them decides through its `deCentavos`, wherever it stands in the list:
// 300_000, not 305_000. One dated 31 March already counts for the full month, and an unreadable
// date such as 'logo' is ignored.
test.each<[Partial<Contrato>, number, object?, string?]>([
  [{ vigenciaInicio: '2026-03-10' }, 220_000, { dias: 22, diasNoMes: 31, motivo: 'inicio' }],
  [{ vigenciaInicio: '2026-03-10', vigenciaFim: '2026-03-20' }, 110_000, { dias: 11, diasNoMes: 31, motivo: 'inicio' }],
  [{ vigenciaFim: '2026-03-01' }, 10_000, { dias: 1, diasNoMes: 31, motivo: 'fim' }],
  [{ vigenciaInicio: '2026-03-01', vigenciaFim: '2026-03-31' }, 310_000],
  [{ reajustes: [reajuste('2027-04-01', 305_000), reajuste('2026-04-01')] }, 300_000],
  [{ reajustes: [reajuste('2026-03-31'), reajuste('logo')] }, 310_000, undefined, '2026-03-31'],
])('março de %j vale %d', (um, centavos, proRata, reajustadoEm) => {
  const valor = valorDoMesDoContrato(contrato(um), '2026-03')
  expect([valor.valorCentavos, valor.proRata, valor.reajusteAplicado?.em]).toEqual([centavos, proRata, reajustadoEm])
})

const valia = (ate: string, valor: number) => ({ campo: 'valorMensalCentavos', ate, valor })

// `anteriores` and `reajustes` both tell what a month was worth, and the rows settle which is
// believed when they disagree. An entry of 300_000 until 28 February normally loses to an
// adjustment from 1 February, which was just recorded late, so February is worth 310_000. With
// `guardouOValor` on that adjustment the same entry wins, because the adjustment was undone.
// January falls back to `deCentavos` when the stored 310_000 or 315_000 was itself written after
// the adjustment.
test.each<[string, Partial<Contrato> & ComPassado, number[]]>([
  ['alguém o mudou em fevereiro', { anteriores: [valia('2026-01-31', 300_000)] }, [300_000, 310_000, 310_000]],
  [
    'mudado em fevereiro, e reajustado em março',
    { anteriores: [valia('2026-01-31', 290_000), valia('2026-02-28', 300_000)], reajustes: [reajuste('2026-03-01')] },
    [290_000, 300_000, 310_000],
  ],
  [
    'reajustado em fevereiro, e mudado em março, com o passado que só se guardou então',
    { anteriores: [valia('2026-02-28', 305_000)], reajustes: [{ ...reajuste('2026-02-01'), paraCentavos: 305_000 }] },
    [300_000, 305_000, 310_000],
  ],
  [
    'o reajuste de fevereiro só se registrou em março, sem dizer desde quando',
    { anteriores: [valia('2026-02-28', 300_000)], reajustes: [reajuste('2026-02-01')] },
    [300_000, 310_000, 310_000],
  ],
  [
    'já com o reajuste de março, alguém escreveu outro desde fevereiro',
    { anteriores: [valia('2026-01-31', 300_000)], reajustes: [reajuste('2026-03-01')], valorMensalCentavos: 320_000 },
    [300_000, 320_000, 320_000],
  ],
  [
    'o mesmo, com um reajuste que não guardou o valor de antes',
    { anteriores: [valia('2026-01-31', 310_000)], reajustes: [reajuste('2026-03-01')], valorMensalCentavos: 320_000 },
    [300_000, 320_000, 320_000],
  ],
  [
    'o reajuste de fevereiro foi engano, desfez-se, e em março mudou',
    {
      anteriores: [valia('2026-02-28', 300_000)],
      reajustes: [{ ...reajuste('2026-02-01'), guardouOValor: true }],
      valorMensalCentavos: 320_000,
    },
    [300_000, 300_000, 320_000],
  ],
  [
    'depois do reajuste de fevereiro, sem passado, alguém lhe escreveu outro valor, e outro ainda',
    { anteriores: [valia('2026-01-31', 315_000)], reajustes: [reajuste('2026-02-01')], valorMensalCentavos: 320_000 },
    [300_000, 320_000, 320_000],
  ],
  [
    'o reajuste de fevereiro, sem passado, desfez-se, e em março mudou',
    {
      anteriores: [valia('2026-01-31', 310_000), valia('2026-02-28', 300_000)],
      reajustes: [reajuste('2026-02-01')],
      valorMensalCentavos: 320_000,
    },
    [300_000, 300_000, 320_000],
  ],
])('o valor de cada mês é o que o contrato tinha nele: %s', (_, mudanca, esperados) => {
  const meses = ['2026-01', '2026-02', '2026-03']
  const doContrato = contrato({ vigenciaInicio: '2025-01-01', ...mudanca })
  expect(meses.map(mes => valorDoMesDoContrato(doContrato, mes).valorCentavos)).toEqual(esperados)
  // Taking the contract as it stood that month and then pricing it must give the same answer, so
  // the past is not applied twice.
  expect(meses.map(mes => valorDoMesDoContrato(contratoNoMes(doContrato, mes), mes).valorCentavos)).toEqual(esperados)
})

test('o mês reajustado ainda sabe quanto valia antes, também depois de alguém escrever outro valor', () => {
  const anteriores = [valia('2026-02-28', 300_000), valia('2026-04-30', 310_000)]
  const deAgora = contrato({ reajustes: [reajuste('2026-03-01')], valorMensalCentavos: 320_000 })
  // The 300_000 ended in February, but an adjustment counts for its whole month, so March had both
  // values. The 320_000 is left out because it starts after 30 April.
  expect(valoresQueTeveNoMes({ ...deAgora, anteriores }, '2026-03')).toEqual([300_000, 310_000])
})

// The stored value may belong to a month still to come, and then a correction applies from where
// that value starts: an adjustment on 15 March gives 1 March, an entry until 31 March gives 1
// April. An old adjustment leaves the current month.
test.each<[string, Partial<Contrato> & ComPassado]>([
  ['2026-03-01', { reajustes: [reajuste('2026-03-15')] }],
  ['2026-04-01', { anteriores: [valia('2026-03-31', 300_000)], reajustes: [reajuste('2026-03-01')] }],
  ['2026-02-01', { reajustes: [reajuste('2025-03-01')] }],
])('em fevereiro, o valor que se corrige é o que vale desde %s', (dia, mudanca) => {
  expect(desdeQuandoOValorMuda(contrato(mudanca), '2026-02-10')).toBe(dia)
})

const doMes = { id: 'f', contratoId: 'abc', competencia: '2026-03', status: 'Emitida' } as const

// Where two reasons apply, the order of the checks shows: suspension comes before automatic
// billing being off, and a measurement before an existing invoice. A cancelled invoice blocks the
// month when it has the automatic id, `ct_abc_202603`, but not under another id. Additional
// invoices and measurements of another month do not count. Month 13 is treated as outside the
// term.
test.each<[string | undefined, Partial<Contrato>, Partial<EntradaDoFaturamentoRecorrente>?]>([
  ['contrato-inativo', { status: 'Suspenso', faturamento: { automatico: false } }],
  ['desligado', { faturamento: { automatico: false } }],
  ['vigencia-ilegivel', { vigenciaInicio: '10/03/2026' }],
  ['fora-da-vigencia', { vigenciaInicio: '2026-04-01' }],
  ['fora-da-vigencia', { vigenciaFim: '2026-02-28' }],
  ['fora-da-vigencia', {}, { competencia: '2026-13' }],
  ['e-por-medicao', {}, { medicoes: [doMes], faturas: [doMes] }],
  ['ja-existe', {}, { faturas: [doMes] }],
  ['cancelada-antes', {}, { faturas: [{ ...doMes, id: 'ct_abc_202603', status: 'Cancelada' }] }],
  [undefined, {}, { faturas: [{ ...doMes, status: 'Cancelada' }] }],
  [undefined, {}, { faturas: [{ ...doMes, adicional: true }], medicoes: [{ ...doMes, competencia: '2026-02' }] }],
  ['sem-cliente', { clienteId: ' ' }],
  ['sem-valor', { valorMensalCentavos: -5 }],
])('o plano pula por %s: %j %j', (motivo, um, resto) => {
  const { criar, pulados } = planejar(um, resto)
  expect([pulados[0]?.motivo, criar.length]).toEqual([motivo, motivo ? 0 : 1])
})

test('a fatura planejada leva o pro rata, a retenção sobre ele e um id que não se repete', () => {
  // 22 days at 10_000 give 220_000, and 11% of that, not of the full month, is 24_200. Day 31
  // becomes 30 because the due date falls in April.
  const { criar, totalCentavos } = planejar({
    vigenciaInicio: '2026-03-10',
    retencoes: { inssRetido: true, inssPct: 11 },
    faturamento: { emitirDireto: true },
  })
  expect(totalCentavos).toBe(220_000)
  expect(criar).toMatchObject([
    {
      id: 'ct_abc_202603',
      status: 'Emitida',
      dataVencimento: '2026-04-30',
      descricao: 'Prestação de serviços — 03/2026',
      proRata: { dias: 22 },
      retencoes: { brutoCentavos: 220_000, creditoInssCentavos: 24_200 },
    },
  ])
  expect(idLivreDaFaturaAutomatica('abc', '2026-03', ['ct_abc_202603', 'ct_abc_202603_2'])).toBe('ct_abc_202603_3')
})

// The client's condition wins over the contract's own day. The fifth working day of April 2026 is
// counted 1, 2, 6, 7, 8, and asking for the 31st stops at the last one in the month. Fifteen days
// after issue run from the planning day, 1 April, and are marked as an estimate. An unreadable
// 'trinta' falls back to the contract's day 31, which April shortens to 30.
test.each([
  [{ tipo: 'dia-fixo', dia: 10 }, '2026-04-10', undefined],
  // Dia 3 é Sexta-Feira Santa.
  [{ tipo: 'dia-util', dia: 5 }, '2026-04-08', false],
  [{ tipo: 'dia-util', dia: 31 }, '2026-04-30', false],
  [{ tipo: 'apos-emissao', dias: 15 }, '2026-04-16', true],
  [{ tipo: 'apos-atesto', dias: 'trinta' }, '2026-04-30', undefined],
])('com a condição %j do cliente, vence em %s', (condicao, dia, estimado) => {
  const [fatura] = planejar({}, { clientes: [{ id: 'cli', calendarioFaturamento: { condicao } }] }).criar
  expect([fatura?.dataVencimento, fatura?.vencimentoPor?.estimado]).toEqual([dia, estimado])
})

// Without a sending day, billing opens on the day after the cut: 20 gives 21 February. A sending
// day after the cut stays in the month, and one before it, 5 against 30, moves to the next.
test.each([
  [{ diaCorte: 20 }, '2026-02-21'],
  [{ diaCorte: 20, diaEnvio: 25 }, '2026-02-25'],
  [{ diaCorte: 30, diaEnvio: 5 }, '2026-03-05'],
])('com %j, fevereiro se fatura a partir de %s', (calendario, faturavelEm) => {
  expect(faturavelEmDaCompetencia('2026-02', calendario)).toEqual({ faturavelEm })
})

const notificado = registro('notificado', '2026-02-01T12:00:00Z', '2026-03-10')
const revertido = registro('revertido', '2026-02-05T12:00:00Z')
/**
 * 01:00 in UTC on the 21st is still the evening of the 20th in Brazil, and the tables below expect
 * the 20th.
 */
const concluido = registro('concluido', '2026-03-21T01:00:00Z')

// The latest record by `quando` decides, whatever the order of the list. A notice alone does not
// move the last billed day, which stays at 31 December. Once the end is confirmed, the text shows
// the day of confirmation, but billing stops on the notified day, 10 March. If the notice was
// reversed before that, its date no longer counts and billing runs to the 20th. A confirmation
// made after the term ended does not extend billing.
test.each<[EncerramentoDeContrato[], string, string, string?]>([
  [[notificado], '2026-03-10', 'Encerramento notificado — opera até 10/03/2026'],
  [[notificado], '2026-03-11', 'Deveria ter encerrado em 10/03/2026 — confirme o encerramento e recolha'],
  [[revertido, notificado], '2026-03-11', 'Ativo'],
  [[], '2027-01-01', 'Vigência venceu em 31/12/2026 e o contrato segue ativo — renove ou encerre'],
  [[notificado, concluido], '2026-04-01', 'Encerrado em 20/03/2026', '2026-03-10'],
  [[notificado, concluido, revertido], '2026-04-01', 'Encerrado em 20/03/2026', '2026-03-20'],
  [[registro('concluido', '2027-02-01T12:00:00Z')], '2027-03-01', 'Encerrado em 01/02/2027'],
])('situação e último dia cobrado, caso %#', (registros, hoje, texto, cobraAte = '2026-12-31') => {
  const um = contrato({ vigenciaFim: '2026-12-31' })
  expect(situacaoDoContrato(um, registros, hoje).texto).toBe(texto)
  expect(contratoAteOEncerramento(um, registros).vigenciaFim).toBe(cobraAte)
})

// Each pair holds the last day still covered and the day after it. The notified date wins whether
// the confirmation came before or after it; without one, the confirmation day counts, unless the
// term ended earlier.
test.each<[EncerramentoDeContrato[], [vale: string, jaNao: string], string?]>([
  [
    [notificado, registro('concluido', '2026-02-10T12:00:00Z')],
    ['2026-03-10', '2026-03-11'],
  ],
  [
    [notificado, concluido],
    ['2026-03-10', '2026-03-11'],
  ],
  [[concluido], ['2026-03-20', '2026-03-21']],
  [[concluido], ['2026-02-28', '2026-03-01'], '2026-02-28'],
])(
  'com o fim confirmado, o contrato ainda vale até o último dia de serviço, caso %#',
  (registros, dias, vigenciaFim) => {
    expect(dias.map(dia => acabaAntes(contrato({ vigenciaFim }), registros, dia))).toEqual([false, true])
  },
)

// The warning appears when the new end goes past the one on record, as 2027 does against 31
// December 2026. Reaching that same date is accepted, and a reversal leaves nothing to warn about.
test.each<[string, Partial<EncerramentoDeContrato>, string, boolean]>([
  ['com o fim confirmado', { tipo: 'concluido', dataEfeito: '2026-12-31' }, '2027-12-31', true],
  ['com o fim notificado, e agora sem prazo', { tipo: 'notificado', dataEfeito: '2026-12-31' }, '', true],
  ['até ao fim que se notificou', { tipo: 'notificado', dataEfeito: '2026-12-31' }, '2026-12-31', false],
  ['depois de se voltar atrás', { tipo: 'revertido' }, '2027-12-31', false],
])('prolongar a vigência %s diz, ou não, que falta voltar atrás', (_, registro, vigenciaFim, diz) => {
  const encerramentos = [{ contratoId: 'c', quando: '2026-11-20T12:00:00Z', ...registro } as EncerramentoDeContrato]
  const era = { status: 'Ativo', vigenciaFim: '2026-11-30' } as const
  expect(!!avisoDoFimRegistrado(era, { ...era, vigenciaFim }, encerramentos)).toBe(diz)
})

test('desmobiliza-se pela ordem do fim, com os sem data por último', () => {
  // The undated contract comes first in the input, so the result depends on the sort. The active
  // one has no closing record and drops out.
  const contratos = [contrato({ id: 'sem-data', status: 'Encerrado' }), contrato({ id: 'ativo' }), contrato()]
  const lista = contratosADesmobilizar(contratos, new Map([['abc', [notificado]]]), '2026-03-01')
  expect(lista.map(um => um.contrato.id)).toEqual(['abc', 'sem-data'])
})

const cadastradoEm = (dia: string): object => ({ criadoEm: new Date(`${dia}T15:00:00Z`) })
/**
 * With the default of 1 centavo the next value reads as a rise; a larger amount such as 900_000
 * makes it a drop.
 */
const mudouAte = (ate: string, valor = 1, depois = '', outro = 0): object => ({
  anteriores: [
    { campo: 'valorMensalCentavos', ate, valor },
    ...(depois ? [{ campo: 'valorMensalCentavos', ate: depois, valor: outro }] : []),
  ],
})

// The third column holds the anniversary, the days until it, negative once it has passed, and the
// situation; left out, no suggestion is expected. A start on 29 February falls on the 28th in a
// common year. A missed anniversary is still suggested after 180 days, on 30 June, but not on 1
// July. For 'Dissídio da categoria', a rise that starts in the anniversary month settles it; an
// earlier rise, a drop, or a rise later undone does not.
test.each<[Partial<Contrato>, string, [string, number, string]?]>([
  [{ vigenciaInicio: '2024-02-29' }, '2026-02-20', ['2026-02-28', 8, 'indices-incompletos']],
  [{ vigenciaInicio: '2026-05-31', reajusteIndice: 'INCC' }, '2027-06-10', ['2027-05-31', -10, 'sem-indice']],
  [{ reajusteIndice: 'Dissídio da categoria' }, '2026-06-30', ['2026-01-01', -180, 'dissidio']],
  // O valor novo, a valer do mês do aniversário, é o reajuste; o que mudou antes, não.
  [{ reajusteIndice: 'Dissídio da categoria', ...mudouAte('2025-12-31') }, '2026-06-30'],
  [
    { reajusteIndice: 'Dissídio da categoria', ...mudouAte('2025-11-30') },
    '2026-01-20',
    ['2026-01-01', -19, 'dissidio'],
  ],
  // Baixou porque parte do serviço passou a outro contrato: o reajuste continua por fazer, até o valor subir.
  [
    { reajusteIndice: 'Dissídio da categoria', ...mudouAte('2026-02-28', 900_000) },
    '2026-03-10',
    ['2026-01-01', -68, 'dissidio'],
  ],
  [{ reajusteIndice: 'Dissídio da categoria', ...mudouAte('2025-12-31', 1, '2026-02-28', 900_000) }, '2026-03-10'],
  // Passou e voltou.
  [
    {
      reajusteIndice: 'Dissídio da categoria',
      valorMensalCentavos: 900_000,
      ...mudouAte('2026-01-31', 900_000, '2026-02-28', 1),
    },
    '2026-03-10',
    ['2026-01-01', -68, 'dissidio'],
  ],
  // Subiu, e desfez-se.
  [
    { reajusteIndice: 'Dissídio da categoria', ...mudouAte('2025-12-31', 310_000, '2026-01-31', 330_000) },
    '2026-03-10',
    ['2026-01-01', -68, 'dissidio'],
  ],
  [mudouAte('2025-12-31'), '2026-01-20', ['2026-01-01', -19, 'indices-incompletos']],
  [{}, '2026-07-01'],
  [{}, '2025-01-06'],
  [{ reajustes: [reajuste('2026-01-01')] }, '2025-12-20'],
  [{ reajustes: [reajuste('2026-01-01')] }, '2026-01-20'],
  // Desfeito, o reajuste continua por fazer.
  [
    { reajustes: [reajuste('2026-01-01')], valorMensalCentavos: 300_000 },
    '2026-01-20',
    ['2026-01-01', -19, 'indices-incompletos'],
  ],
  [{ reajusteIndice: 'Sem reajuste' }, '2026-01-01'],
  // Cadastrado a 10 de março com o valor de então; o aniversário seguinte já é para tratar.
  [cadastradoEm('2026-03-10'), '2026-03-10'],
  [cadastradoEm('2026-03-10'), '2026-12-20', ['2027-01-01', 12, 'indices-incompletos']],
  [cadastradoEm('2026-01-01'), '2026-01-20', ['2026-01-01', -19, 'indices-incompletos']],
])('reajuste de %j, visto em %s', (um, hoje, esperado) => {
  const [sugestao] = sugestoesDeReajuste({ contratos: [contrato(um)], hoje, indices: null })
  expect(sugestao && [sugestao.aniversarioISO, sugestao.diasParaAniversario, sugestao.situacao]).toEqual(esperado)
})

test('o índice acumula os doze meses antes do aniversário, e com onze não há sugestão', () => {
  const sugerir = (meses: string[]) =>
    sugestoesDeReajuste({
      contratos: [contrato({ vigenciaInicio: '2025-05-31', valorMensalCentavos: 100_000 })],
      hoje: '2026-05-31',
      indices: { series: { IPCA: Object.fromEntries(meses.map(mes => [mes, 0.5])) } },
    })[0]
  // The window runs from May 2025 to April 2026. Twelve months of 0.5% compound to 6.1678%, not
  // 6%, which takes 100_000 to 106_168. Without the first month, `2025-05` is reported missing and
  // the situation says the indices are incomplete.
  const meses = mesesDoAcumulado('2026-05-31')
  expect(sugerir(meses)).toMatchObject({ percentual12m: 6.1678, valorSugeridoCentavos: 106_168 })
  expect(sugerir(meses.slice(1))).toMatchObject({ situacao: 'indices-incompletos', mesesFaltando: ['2025-05'] })
})

// The index asks for 6.1678% on 10_000_00. A hand-written rise of 6% is close enough to count as
// the adjustment; 3% falls short and 20% is too much to be the index alone, so both still get a
// suggestion.
test.each([
  ['o do índice, arredondado', 10_600_00, 0],
  ['só uma parte dele', 10_300_00, 1],
  ['mais um posto', 12_000_00, 1],
])('quem escreve à mão o valor novo já reajustou, se subiu o que o índice manda: %s', (_, valor, sugestoes) => {
  const IPCA = Object.fromEntries(mesesDoAcumulado('2026-05-10').map(mes => [mes, 0.5]))
  const anteriores = [{ campo: 'valorMensalCentavos', ate: '2026-04-30', valor: 10_000_00 }]
  const escrito = { reajusteIndice: 'IPCA', vigenciaInicio: '2025-05-10', valorMensalCentavos: valor, anteriores }
  const entrada = { contratos: [contrato(escrito as Partial<Contrato>)], hoje: '2026-06-20' }
  expect(sugestoesDeReajuste({ ...entrada, indices: { series: { IPCA } } })).toHaveLength(sugestoes)
})

test('o reajuste alcança as previstas já criadas pelo valor de antes, e só elas', () => {
  const antes: Contrato = { id: 'c', numero: '1', clienteId: 'k', valorMensalCentavos: 100_00 }
  const em = '2026-11-10'
  const reajuste = { em, indice: 'IPCA', percentualPct: 5, deCentavos: 100_00, paraCentavos: 105_00, por: '' }
  const depois = { ...antes, valorMensalCentavos: 105_00, reajustes: [reajuste] }
  const fatura = (id: string, competencia: string, mais: Partial<Fatura> = {}): Fatura => ({
    id,
    clienteId: 'k',
    status: 'Prevista',
    competencia,
    valorCentavos: 100_00,
    ...mais,
  })
  // The change is dated 10 November but covers that whole month, while October stays. An invoice
  // follows if it still carries the old 100_00, so a hand-set 90_00 is left alone. Deductions on
  // the invoice do not stop it from following.
  const faturas = [
    fatura('antes', '2026-10'),
    fatura('do mês', '2026-11'),
    fatura('seguinte', '2026-12'),
    fatura('à mão', '2026-12', { valorCentavos: 90_00 }),
    fatura('emitida', '2026-11', { status: 'Emitida' }),
    fatura('adicional', '2026-11', { adicional: true }),
    fatura('com as deduções do mês', '2026-11', {
      deducoesInss: { materialCentavos: 5_00, valeTransporteCentavos: 0, alimentacaoCentavos: 0 },
    }),
  ]
  const mudanca = { contrato: depois, era: antes, em }
  expect(faturas.map(uma => [uma.id, previstaComoOContrato(uma, mudanca)?.valorCentavos])).toEqual([
    ['antes', undefined],
    ['do mês', 105_00],
    ['seguinte', 105_00],
    ['à mão', undefined],
    ['emitida', undefined],
    ['adicional', undefined],
    ['com as deduções do mês', 105_00],
  ])
})

test('a prevista segue o que o contrato passa a reter, também a de uma cobrança a mais; a da medição fica com o que nela se conferiu', () => {
  const era = contrato()
  const mudanca = { contrato: { ...era, retencoes: { inssRetido: true } }, era, em: '2026-11-20' }
  const prevista: Fatura = {
    id: 'f',
    clienteId: 'cli',
    status: 'Prevista',
    competencia: '2026-11',
    valorCentavos: 100_00,
  }
  const seguir = (mais: Partial<Fatura> = {}) => previstaComoOContrato({ ...prevista, ...mais }, mudanca)
  for (const adicional of [false, true])
    expect(seguir({ adicional })).toMatchObject({ retencoes: { totalRetidoCentavos: 11_00 } })
  // Applying the change to its own result gives null, so a second pass finds nothing left to do.
  expect([seguir(seguir()!), seguir({ medicaoId: 'm' })]).toEqual([null, null])
})

test.each([undefined, ''])(
  'escolhida a empresa do contrato que não a dizia (%j), a prevista também passa a ser dela',
  empresaId => {
    const prevista: Fatura = { id: 'f', clienteId: 'cli', status: 'Prevista', competencia: '2026-11', valorCentavos: 1 }
    const mudanca = { contrato: contrato({ empresaId: 'e' }), era: contrato({ empresaId }), em: '2026-11-20' }
    expect(previstaComoOContrato(prevista, mudanca)).toEqual({ empresaId: 'e' })
    // The company is filled in where the invoice names none; one that already has another company
    // keeps it.
    expect(previstaComoOContrato({ ...prevista, empresaId: 'outra' }, mudanca)).toBeNull()
    expect(previstaComoOContrato({ ...prevista, clienteId: 'de antes', adicional: true }, mudanca)).toBeNull()
  },
)

test('o que se cobra a mais fica com quem se servia, ainda que só depois se diga que o contrato passou a outro', () => {
  const deQuem = { clienteId: 'c', empresaId: 'e' }
  const era = contrato(deQuem)
  // The entry in `anteriores` says the client really changed after 31 October, so the extra charge
  // stays with 'c' and the regular one moves. Without such an entry the change is read as a
  // correction, and the extra charge moves too.
  const passou = { ...era, clienteId: 'novo', anteriores: [{ campo: 'clienteId', ate: '2026-10-31', valor: 'c' }] }
  const doMes: Fatura = { id: 'f', ...deQuem, status: 'Prevista', competencia: '2026-11', valorCentavos: 1 }
  const aMais = { ...doMes, adicional: true }
  const seguir = (prevista: Fatura, agora: Contrato) =>
    previstaComoOContrato(prevista, { contrato: agora, era, em: '2026-11-20' })
  expect([seguir(doMes, passou), seguir(aMais, passou)]).toEqual([{ clienteId: 'novo' }, null])
  // O que foi engano nunca foi dele.
  expect(seguir(aMais, { ...era, clienteId: 'certo' })).toEqual({ clienteId: 'certo' })
  expect(seguir(aMais, { ...era, empresaId: 'outra' })).toEqual({ empresaId: 'outra' })
})

test('a prevista que passa ao cliente novo vence como ele combinou; a que alguém datou à mão, no dia que lhe deu', () => {
  const dias = (dias: number) => ({ condicao: { tipo: 'apos-emissao', dias } })
  const clientes = [
    { id: 'k', nome: '', calendarioFaturamento: dias(10) },
    { id: 'novo', nome: '', calendarioFaturamento: dias(30) },
    { id: 'sem prazo', nome: '' },
  ] as Cliente[]
  const era: Contrato = { id: 'c', numero: '1', clienteId: 'k', valorMensalCentavos: 100_00, diaVencimento: 5 }
  const prevista = {
    id: 'f',
    clienteId: 'k',
    status: 'Prevista',
    competencia: '2026-12',
    valorCentavos: 100_00,
  } as const
  // The old client's ten days are counted from 1 January 2027, right after the billed month, which
  // gives 11 January.
  const venceAntes = vencimentoDoContrato(era, '2026-12', { cliente: clientes[0]! })
  const passar = (clienteId: string, mais: Partial<Fatura> = venceAntes) =>
    previstaComoOContrato(
      { ...prevista, ...mais },
      { contrato: { ...era, clienteId }, era, em: '2026-12-01', clientes },
    )
  expect(venceAntes.dataVencimento).toBe('2027-01-11')
  expect(passar('novo')).toMatchObject({ dataVencimento: '2027-01-31', vencimentoPor: { condicao: { dias: 30 } } })
  // This client has no terms, so the contract's day 5 applies, and `vencimentoPor` must not go on
  // explaining the old date.
  expect(passar('sem prazo')).toEqual({
    clienteId: 'sem prazo',
    dataVencimento: '2027-01-05',
    vencimentoPor: undefined,
  })
  // 20 January is not what the old terms gave, so it counts as set by hand and just the client
  // changes.
  expect(passar('novo', { dataVencimento: '2027-01-20' })).toEqual({ clienteId: 'novo' })
})
