/*
 * Pins down the rules of a termination settlement with small hand-made records and exact results.
 * The cases go from what is owed (holidays, averages of variable pay) through job guarantees and
 * the split of the net amount to what may still be undone, what was already paid, and who is still
 * waiting for payment. Most records are partial objects cast to the full type, so they carry just
 * the fields a rule is expected to read; a rule that starts reading another field needs it added
 * here. Money is in cents, written as 600_00 for R$ 600,00, and dates are ISO strings. The tests
 * share builders but no changing state.
 */
import { expect, test } from 'vitest'
import { avisosDaRescisao, contasDaPessoa } from '@/beneficios/contaCorrente/avisosDaRescisao'
import type { ExtratoDaApuracao } from '@/beneficios/contaCorrente/tipos'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import { type FatoDeGarantia, garantiaDeEmpregoLegal } from '@/cadastro/familia/garantiasDeEmprego'
import type { Funcionario } from '@/cadastro/tipos'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { EscalaZerada, Lotacao } from '@/escalas/tipos'
import type { EventoEsocial } from '@/esocial/tipos'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import type { FolhaComplementar } from '@/folha/diferencas/tipos'
import type { FolhaFechada } from '@/folha/folhaFechada'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import {
  pagoEmTermosSemEfeito,
  podeDesfazer,
  podeMudarOTermo,
  type Rescisao,
  reparticaoDoLiquido,
  situacaoDaContaDaRescisao,
} from '@/folha/rescisao/rescisaoConfirmada'
import type { Ferias } from '../tipos'
import { acertosAPagar } from './acertosAPagar'
import { feriasNaSaida, recusaDoAcerto } from './apurarAcerto'
import { avisosDasFeriasPerdidas } from './feriasPerdidas'
import { afastamentosDaPessoa, fatosDeGarantia } from './garantiasDeQuemSai'
import { domingoSePagaMais } from './horasPorPagar'
import { avisosDosTermosSemEfeito, mediaDeVariaveisNaRescisao } from './jaPago'
import { saldosDosCartoesNaSaida } from './saldosDosCartoes'

/**
 * Fixes the acquisition period at the one starting on 2025-03-10, the hiring date used in the
 * table below, so the record is matched to that period.
 */
const ferias = (inicio: string, diasGozados: number, status = 'Programada') =>
  ({ aquisitivoDe: '2025-03-10', inicio, diasGozados, diasAbono: 0, status }) as Ferias

// One full period has been earned by 2026-10-20, worth 30 days. Ten taken leave 20. Holidays
// booked after the exit count as taken only if already paid: unpaid leaves 30, paid leaves no
// entry at all. The absences from 2 to 7 June are six, which lowers the right to 24 days.
test.each<[string, Ferias[], string[], number[]]>([
  ['tirou 10 dos 30', [ferias('2026-05-04', 10, 'Paga')], [], [20]],
  ['marcadas para depois da saída, e não pagas', [ferias('2026-11-09', 30)], [], [30]],
  ['para depois da saída, mas já pagas', [ferias('2026-10-26', 30, 'Paga')], [], []],
  ['seis faltas no período', [], datasDoPeriodo('2025-06-02', '2025-06-07'), [24]],
])('férias vencidas: %s', (_, registros, faltas, dias) =>
  expect(
    feriasNaSaida({ admissao: '2025-03-10' }, '2026-10-20', registros, faltas).feriasVencidas.map(p => p.dias),
  ).toEqual(dias),
)

// Hired on 2024-03-10, the person completes a second period on 2026-03-09, which is also the last
// day for granting the first. Leaving that day gives two periods, neither doubled; one day later
// the first one is doubled.
test('o período que acaba no último dia está vencido; a dobra, só depois do prazo de conceder', () => {
  const emDobro = (saida: string) =>
    feriasNaSaida({ admissao: '2024-03-10' }, saida, [], []).feriasVencidas.map(p => p.emDobro)
  expect([emDobro('2026-03-09'), emDobro('2026-03-10')]).toEqual([
    [false, false],
    [true, false],
  ])
})

// The window is the twelve months before the exit month, January to December 2024. Only January
// counts, so 600 / 12 = 50. February is reopened and March is absurdly high: both add zero yet
// stay in the divisor. December 2023 and January 2025 fall outside.
test('a média deixa de fora o mês reaberto e o absurdo, mas os conta no divisor', () => {
  const folha = (competencia: string, horaExtra: number, reabertaEm?: string) =>
    ({ competencia, reabertaEm, linhas: [{ funcionarioId: 'a', r: resultadoDeTeste({ horaExtra }) }] }) as FolhaFechada
  const fechadas = [
    folha('2023-12', 900_00),
    folha('2024-01', 600_00),
    folha('2024-02', 600_00, 'x'),
    folha('2024-03', 99_000_00),
    folha('2025-01', 900_00),
  ]
  const pedido = {
    desligamento: '2025-01-15',
    remuneracaoCentavos: 3000_00,
    fechadas,
    complementares: [],
    funcionarioId: 'a',
  }
  const media = mediaDeVariaveisNaRescisao({ ...pedido, admissao: '2019-05-02' })
  expect(media).toMatchObject({ mediaCentavos: 50_00, divisor: 12, foraDoTeto: ['2024-03'] })
  // The explanation must tell apart months with no closed payroll, where importing clock records
  // helps, from the month over the ceiling.
  expect(media.explicacao).toMatch(
    /9 meses sem folha fechada neste sistema \(entre 04\/2024 e 12\/2024\).* Importe as batidas desses meses\. ATENÇÃO: 03\/2024 tem/,
  )
  // O reaberto não espera batidas: estão cá, e importá-las não mudaria a média.
  expect(media.explicacao).toContain(' 02/2024 está reaberto e conta zero: feche a folha de novo antes do acerto.')
  expect(media.explicacao).toMatch(/^Hora extra e adicional noturno pagos nas folhas fechadas de 01\/2024 a 12\/2024: /)
  expect(media.explicacao).not.toContain('complementar')
  // A supplementary payroll for January adds 120 to the 600, so 720 / 12 = 60, and the explanation
  // says it was counted.
  const verbas = [{ natureza: 'horaExtraAnterior', valorCentavos: 120_00 }]
  const complementares = [{ competencia: '2024-01', linhas: [{ verbas }] }] as FolhaComplementar[]
  const comAComplementar = mediaDeVariaveisNaRescisao({ ...pedido, complementares })
  expect(comAComplementar.mediaCentavos).toBe(60_00)
  expect(comAComplementar.explicacao).toMatch(/ Contam também as pagas em folha complementar\.$/)
  // Hired in the exit month, the person has no earlier month to average, and the result must be
  // zero, not a division by zero.
  expect(mediaDeVariaveisNaRescisao({ ...pedido, admissao: '2025-01-03' }).mediaCentavos).toBe(0)
})

// Hired in December 2024 and leaving in March 2025, the person has three months to average.
// January comes from the clock records as 300. A difference of 120 paid in February but belonging
// to January is already in that 300, so 300 / 3 = 100; belonging to December, it is new, so 420 /
// 3 = 140.
test('a hora extra de um mês que se conta pelas batidas, paga depois como diferença, entra uma vez na média', () => {
  const diferencaDe = (referencia: string) => {
    const [id, natureza, descricao] = ['l', 'horaExtraAnterior', null] as const
    return { id, natureza, descricao, referencia, valorCentavos: 120_00, pedidoCentavos: 120_00 }
  }
  const mediaCom = (referencia: string) =>
    mediaDeVariaveisNaRescisao({
      desligamento: '2025-03-15',
      admissao: '2024-12-02',
      remuneracaoCentavos: 3000_00,
      fechadas: [
        {
          competencia: '2025-02',
          linhas: [{ funcionarioId: 'a', r: resultadoDeTeste({ lancamentos: [diferencaDe(referencia)] }) }],
        } as FolhaFechada,
      ],
      complementares: [],
      funcionarioId: 'a',
      // Returns cents for a month counted from clock records, and null for one that is not.
      peloPonto: mes => (mes === '2025-01' ? 300_00 : null),
    }).mediaCentavos
  expect([mediaCom('2025-01'), mediaCom('2024-12')]).toEqual([100_00, 140_00])
})

// What counts is the month a difference refers to, not the one it was paid in. The window here is
// October 2025 to September 2026: four payments for March 2024 add nothing, and of the pair for
// September and October 2025 only the second enters, 1500 / 12 = 125.
test('a diferença de horas de antes dos meses da média paga-se neles, e não os aumenta', () => {
  const diferencaDe = (referencia: string, i: number) => {
    const [id, natureza, descricao] = [`l${i}`, 'noturnoAnterior', null] as const
    return { id, natureza, descricao, referencia, valorCentavos: 1500_00, pedidoCentavos: 1500_00 }
  }
  const mediaCom = (referencias: string[]) => {
    const r = resultadoDeTeste({ lancamentos: referencias.map(diferencaDe) })
    return mediaDeVariaveisNaRescisao({
      desligamento: '2026-10-20',
      admissao: '2022-03-01',
      remuneracaoCentavos: 2000_00,
      fechadas: [{ competencia: '2026-09', linhas: [{ funcionarioId: 'a', r }] } as FolhaFechada],
      complementares: [],
      funcionarioId: 'a',
    }).mediaCentavos
  }
  expect(mediaCom(['2024-03', '2024-03', '2024-03', '2024-03'])).toBe(0)
  expect(mediaCom(['2025-09', '2025-10'])).toBe(125_00)
})

// Differences paid only in the term enter too, with a reversal subtracting. 240 from August, plus
// 120 for September, minus 120 reversed for August, gives 240 / 12 = 20. The one for September
// 2025 is a month too old and is left out.
test('a diferença de horas de um mês da média que só se paga no termo também a aumenta', () => {
  const doMes = (natureza: 'horaExtraAnterior' | 'estornoNoturnoAnterior', referencia: string) => ({
    ...{ id: referencia, natureza, descricao: null, referencia, valorCentavos: 120_00, pedidoCentavos: 120_00 },
  })
  const r = resultadoDeTeste({ adicionalNoturno: 240_00 })
  const { mediaCentavos } = mediaDeVariaveisNaRescisao({
    desligamento: '2026-10-20',
    admissao: '2022-03-01',
    remuneracaoCentavos: 2000_00,
    fechadas: [{ competencia: '2026-08', linhas: [{ funcionarioId: 'a', r }] } as FolhaFechada],
    complementares: [],
    funcionarioId: 'a',
    noMesDaSaida: [
      doMes('horaExtraAnterior', '2026-09'),
      doMes('estornoNoturnoAnterior', '2026-08'),
      doMes('horaExtraAnterior', '2025-09'),
    ],
  })
  expect(mediaCentavos).toBe(20_00)
})

/**
 * Builds one absence per day, all under the same `grupoId`, so two calls make two separate groups
 * even when their dates touch. `resto` comes last and can override any field.
 */
const dias = (de: string, ate: string, motivo: string, resto = {}) =>
  datasDoPeriodo(de, ate).map(
    data => ({ id: data, data, grupoId: de, motivo, status: 'Justificada', ...resto }) as Ausencia,
  )

// Two sick notes and the INSS leave touch end to start, so they merge into 1 to 20 March, named
// after the INSS leave. The refused note in June and the cancelled copy reaching September must
// not stretch it or add another.
test('dias seguidos e o INSS em que deságuam são um afastamento só; o recusado e o cancelado, nenhum', () => {
  const ausencias = [
    ...dias('2026-03-01', '2026-03-10', 'atestado'),
    ...dias('2026-03-11', '2026-03-15', 'atestado'),
    ...dias('2026-06-01', '2026-06-20', 'atestado', { aprovacao: 'recusada' }),
  ]
  const doInss = { id: 'p', motivo: 'inss-doenca', inicio: '2026-03-16', fim: '2026-03-20' } as const
  expect(afastamentosDaPessoa(ausencias, [doInss, { ...doInss, fim: '2026-09-01', canceladoEm: 'x' }])).toEqual([
    { inicio: '2026-03-01', fim: '2026-03-20', origem: 'INSS por doença', tipo: 'doenca' },
  ])
})

// Setting aside the first 15 days, the count starts on 20 August: 15 February is day 180 and still
// loses nothing, while the 16th is day 181 and puts the holidays in doubt.
test.each([
  ['2026-02-15', 0],
  ['2026-02-16', 1],
])('no INSS de agosto a %s, 15 dias depois de adoecer: %i férias a conferir', (fim, quantas) => {
  const periodo = { id: 'p', funcionarioId: 'ana', motivo: 'inss-doenca', inicio: '2025-08-05', fim } as EscalaZerada
  const aquisitivo = { de: '2025-03-10', ate: '2026-03-09', faltas: 0, diasJaGozados: 0 }
  const registros = { todasAsAusencias: [], todosOsMotivos: [], todasAsZeradas: [periodo], todasAsFerias: [] }
  const acerto = { desligamento: '2026-10-20', ferias: { feriasVencidas: [], aquisitivo } }
  expect(avisosDasFeriasPerdidas(registros, acerto)).toHaveLength(quantas)
})

// From 1 March, 15 days away give no guarantee and 16 do. It then lasts twelve months from the end
// of the leave, with the last day, 2027-03-16, still covered and the next one free.
test.each([
  ['2026-03-15', '2026-10-20', null],
  ['2026-03-16', '2027-03-16', '2027-03-16'],
  ['2026-03-16', '2027-03-17', null],
])('acidente de 1º de março a %s, saída em %s', (fim, hoje, livreEmISO) => {
  const afastamentos = afastamentosDaPessoa(dias('2026-03-01', fim, 'acidente-trabalho'), [])
  expect(garantiaDeEmpregoLegal({ fatos: [], afastamentos, hoje }).livreEmISO).toBe(livreEmISO)
})

// The guarantee runs five months from the birth. Without that date, or with one from an earlier
// child, the start of the leave stands in: 1 October gives 1 March, and a birth on 20 October
// gives 20 March. A cancelled leave creates nothing.
test.each<[string, FatoDeGarantia[], object, string | null]>([
  ['sem a data do parto na ficha', [{ tipo: 'gestante', em: '' }], {}, '2027-03-01'],
  ['com ela', [{ tipo: 'gestante', em: '2026-10-20' }], {}, '2027-03-20'],
  ['com a de um parto anterior', [{ tipo: 'gestante', em: '2023-10-20' }], {}, '2027-03-01'],
  ['cancelada', [], { canceladoEm: 'x' }, null],
])('licença-maternidade de 1º de outubro, %s: a garantia de quem sai em dezembro', (_, daFicha, resto, livreEmISO) => {
  const licenca = { id: 'l', motivo: 'maternidade', inicio: '2026-10-01', fim: '2027-01-28', ...resto } as const
  const fatos = fatosDeGarantia(daFicha, [licenca])
  expect(garantiaDeEmpregoLegal({ fatos, hoje: '2026-12-15' }).livreEmISO).toBe(livreEmISO)
})

// Earnings are 5000, of which 2500 were provisioned. With 400 advanced and 600 of INSS the net is
// 4000: the advance comes off the provision, 2500 - 400 = 2100, and the other 1900 is cost. An
// advance above the provision leaves it at zero, never negative. In the last row the net is one
// cent off the sum of the lines, so there is no split.
test.each([
  [400_00, 4000_00, { provisaoCentavos: 2100_00, custoCentavos: 1900_00 }],
  [2700_00, 1700_00, { provisaoCentavos: 0, custoCentavos: 1700_00 }],
  [4400_00, 0, { provisaoCentavos: 0, custoCentavos: 0 }],
  [400_00, 4000_01, null],
])('o líquido se reparte entre custo e provisão (%#)', (adiantado, liquido, partes) => {
  const verbas = [
    { id: 'decimo', tipo: 'provento', centavos: 3000_00, provisionadoCentavos: 2500_00 },
    { id: 'saldo', tipo: 'provento', centavos: 2000_00 },
    { id: 'decimo-adiant', tipo: 'desconto', centavos: adiantado },
    { id: 'inss', tipo: 'desconto', centavos: 600_00 },
  ] as const
  expect(reparticaoDoLiquido(verbas, liquido)).toEqual(partes && expect.objectContaining(partes))
})

// An S-2299 locks the term only when it is in production, for the same leaving date, and already
// accepted or on its way. A draft, a test environment or another date does not lock. An event
// waiting on a dependency locks too, unless its next attempt is set far ahead, as in 2099. Undoing
// and changing the term must give the same answer.
test.each<[EventoEsocial['ambiente'], EventoEsocial['situacao'], string, boolean, string?]>([
  ['producao', 'aceito', '2026-10-20', false],
  ['producao', 'na_fila', '2026-10-20', false],
  ['producao', 'aguardando_dependencia', '2026-10-20', false],
  ['producao', 'aguardando_dependencia', '2026-10-20', true, '2099-01-01'],
  ['producao', 'rascunho', '2026-10-20', true],
  ['producao', 'aceito', '2025-01-01', true],
  ['restrita', 'aceito', '2026-10-20', true],
])('S-2299 em %s, %s, de %s: ainda se mexe? %s', (ambiente, situacao, dtDeslig, pode, proximaTentativaEm) => {
  const eventos = [{ codigo: 'S-2299', ambiente, situacao, entrada: { dtDeslig }, proximaTentativaEm }]
  const travas = { rescisao: { situacao: 'confirmada', dtDeslig: '2026-10-20' } as const, eventos }
  expect([podeDesfazer(travas).pode, podeMudarOTermo(travas).pode]).toEqual([pode, pode])
})

// Salary balance 2200 plus refund 300 minus the deduction of 1200 gives 1300. The 3300 of notice
// pay is left out, not being pay for days of that month.
test('do mês da saída que deixou de valer já se pagou o que ficou do saldo, sem o vale que a folha torna a descontar', () => {
  const verbas = [
    { id: 'saldo', tipo: 'provento', centavos: 2200_00 },
    { id: 'lanc-reembolso-0', tipo: 'provento', centavos: 300_00 },
    { id: 'aviso', tipo: 'provento', centavos: 3300_00 },
    { id: 'desc-0', tipo: 'desconto', centavos: 1200_00 },
  ]
  const contas = { custo: { id: 'c', situacao: 'Paga' } }
  const termo = { situacao: 'cancelada', dtDeslig: '2026-06-22', contas, termo: { verbas } } as unknown as Rescisao
  // Currency formatting puts a non-breaking space after R$; it is swapped for a plain one to allow
  // comparison with ordinary text.
  const pago = pagoEmTermosSemEfeito([termo], 'dias').map(({ valor }) => valor.replace('\u00a0', ' '))
  expect(pago).toEqual(['R$ 1.300,00'])
})

// Both terms have the cost account paid, but r1 still has the provision pending, so it remains due
// while r2 does not.
test('a rescisão paga só em parte continua nos prazos, como a saída que ninguém concluiu', () => {
  const custo = { id: 'c', situacao: 'Paga', pagaEm: '2026-10-28' } as const
  const emParte = { id: 'r1', contas: { custo, provisao: { id: 'p', situacao: 'Pendente' } } } as Rescisao
  expect(situacaoDaContaDaRescisao(emParte)?.texto).toMatch(/^parte paga em 28\/10\/2026; o resto/)
  const saiu = (id: string, resto: object) => ({
    id,
    nome: id,
    desligamentoEm: '2026-10-20',
    status: 'Desligado' as const,
    ...resto,
  })
  const anterior = { admissao: '2024-03-04', desligamentoEm: '2026-10-20', matricula: '1', rescisaoId: 'r1' }
  // Each record is one way in or out of the list. 'a' has an account pending and 'c' left without
  // the exit being concluded. 'nunca veio' was to start the day after leaving, so nothing is owed.
  // The last two have no exit in the current contract and enter through the earlier one, even when
  // the person now works as a freelancer.
  const fichas = [
    saiu('a', { rescisaoId: 'r1' }),
    saiu('b', { rescisaoId: 'r2' }),
    saiu('c', { status: 'Ativo' }),
    saiu('nunca veio', { status: 'Ativo', admissao: '2026-10-21' }),
    saiu('readmitida', {
      status: 'Ativo',
      desligamentoEm: '',
      contratosAnteriores: [anterior],
      admissao: '2026-11-03',
    }),
    saiu('voltou por diária', {
      ...{ status: 'Ativo', desligamentoEm: '', contratosAnteriores: [anterior], admissao: '2026-11-01' },
      ...{ vinculo: 'Freelancer', anteriores: [{ campo: 'vinculo', ate: '2026-10-31', valor: 'CLT' }] },
    }),
  ]
  const devidos = acertosAPagar(fichas, [emParte, { id: 'r2', contas: { custo } } as Rescisao], '2026-12-01')
  // Everyone left on 20 October, so every deadline falls ten days later, on the 30th.
  expect(devidos.map(({ ficha, venceEm }) => `${ficha.id} ${venceEm}`)).toEqual(
    ['a', 'c', 'readmitida', 'voltou por diária'].map(id => `${id} 2026-10-30`),
  )
})

// Without a term here, an exit stays overdue only if the person was already in the system by then
// and fewer than 60 days have passed. 19 December is exactly day 60 after 20 October, so it is
// already off the list.
test.each([
  ['continua vencida', '2026-03-02', '2026-12-01', ['2026-10-30']],
  ['de antes de a empresa usar o sistema, pagou-a outro', '2026-11-03', '2026-12-01', []],
  ['de quem não se sabe desde quando cá está, também', undefined, '2026-12-01', []],
  ['dois meses depois, já ninguém a espera', '2026-03-02', '2026-12-19', []],
])('a saída concluída sem termo: %s', (_, pontoDesde, hoje, vencem) => {
  const ficha = { id: 'a', nome: 'a', status: 'Desligado' as const, desligamentoEm: '2026-10-20', pontoDesde }
  expect(acertosAPagar([ficha], [], hoje).map(({ venceEm }) => venceEm)).toEqual(vencem)
})

// The transfer ended on 28 February 2026, so 1 March is the first exit this company can settle and
// the day before is refused. The exit of May 2025 belongs to the earlier contract and must not be
// measured against that transfer.
test('a saída não é antes de se chegar à empresa; a de um contrato anterior não depende das transferências deste', () => {
  const ficha: Funcionario = {
    ...{ id: 'ana', nome: 'Ana', vinculo: 'CLT - Prazo Indeterminado', admissao: '2025-12-01', empresaId: 'filial' },
    contratosAnteriores: [{ admissao: '2023-01-10', desligamentoEm: '2025-05-20', matricula: '1' }],
    empresasAnteriores: [
      { transferenciaId: 't', empresaId: 'matriz', ate: '2026-02', ultimoDia: '2026-02-28', mesmoEmpregador: true },
    ],
  }
  const recusa = (dia: string) => recusaDoAcerto(noContratoDaSaida(ficha, dia), dia)
  expect([recusa('2025-05-20'), recusa('2026-03-01')]).toEqual([null, null])
  expect(recusa('2026-02-28')).toContain('só chegou a esta empresa em 01/03/2026')
})

// A paid term has lost its effect when cancelled, or when confirmed but followed by a
// reintegration. One still in force, one with no accounts and one from before the current hiring
// give no warning, nor does one more than three years old by the new exit.
test('o termo pago que deixou de valer diz-se no seguinte, que conta outra vez as férias e o 13º dele', () => {
  const custo = { id: 'c', situacao: 'Paga', pagaEm: '2026-10-28' } as const
  const termo = (resto: object) =>
    ({ dtDeslig: '2026-10-20', termo: { liquidoCentavos: 8000_00 }, contas: { custo }, ...resto }) as Rescisao
  const avisos = (resto: object, desligamento = '2026-12-01') =>
    avisosDosTermosSemEfeito([termo(resto)], { admissao: '2024-03-04', desligamento })
  for (const semEfeito of [{ situacao: 'cancelada' }, { situacao: 'confirmada', reintegracao: {} }])
    expect(avisos(semEfeito)).toEqual([expect.stringMatching(/20\/10\/2026, de R\$\s8\.000,00 .*paga em 28\/10\/2026/)])
  for (const nada of [
    { situacao: 'confirmada' },
    { situacao: 'cancelada', contas: {} },
    { situacao: 'cancelada', dtDeslig: '2023-05-02' },
  ])
    expect(avisos(nada)).toEqual([])
  expect(avisos({ situacao: 'cancelada' }, '2029-12-01')).toEqual([])
  // De um mês já fechado: a conta ficou por cancelar, e ainda se podia pagar.
  const porPagar = { custo: { id: 'c', situacao: 'Pendente' } }
  // Nothing was paid yet, so the warning asks for the pending account to be cancelled instead of
  // reporting a payment.
  expect(avisos({ situacao: 'cancelada', contas: porPagar })).toEqual([
    expect.stringMatching(/: cancele a conta pendente\.$/),
  ])
})

// 200 credited against 160 used leaves 40 on each card. The draft transport order does not count,
// or the leftover would be larger, and the VA has no order, so it gives no line. Only transport
// raises the question of a deduction.
test('só a sobra do transporte se pode descontar; o saldo que um pedido já acertou não se avisa', () => {
  const pedido = (beneficio: string, estado: string, resto = {}) =>
    ({
      id: `${beneficio}-${estado}`,
      beneficio,
      estado,
      empresaId: 'e',
      competencia: '2026-10',
      calculados: { a: 200_00 },
      ...resto,
    }) as unknown as PedidoBeneficio
  const pedidos = [
    pedido('VT', 'creditado'),
    pedido('VT', 'rascunho'),
    pedido('VR', 'aprovado', { acertos: [{ funcionarioId: 'a', centavos: 30_00 }] }),
  ]
  const uso = { brutoCentavos: 160_00 }
  expect(
    saldosDosCartoesNaSaida({
      funcionarioId: 'a',
      mesDaSaida: '2026-10',
      pedidos,
      devido: { vt: uso, vr: uso, va: uso },
      semPonto: false,
    }),
  ).toMatchObject([
    { tipo: 'do-trabalhador', sobraCentavos: 40_00 },
    { tipo: 'vt-pergunta', sobraCentavos: 40_00 },
  ])
  // The approved VR order already settled the same 30 for this person, so that difference is
  // silent and only the 12 of the VA remain.
  const contas = { VR: { diferencaCentavos: 30_00 }, VA: { diferencaCentavos: 12_00 } }
  const extrato = {
    id: 'x',
    funcionarioId: 'a',
    empresaId: 'e',
    competencia: '2026-09',
    contas,
  } as unknown as ExtratoDaApuracao
  expect(avisosDaRescisao(contasDaPessoa(extrato, [extrato], pedidos))).toMatchObject([
    { chave: 'VA', centavos: 12_00 },
  ])
})

// Only the 12x36 shift with its rule switched on takes the Sunday as part of the schedule. The
// same shift with the rule off is paid extra like the 5x2.
test.each([
  ['5x2', true, true],
  ['12x36', true, false],
  ['12x36', false, true],
])('a folga coberta num domingo, de quem faz %s com a regra %j, paga-se a mais: %s', (tipoJornada, regra, aMais) => {
  const escalas = [{ id: 'l', funcionarioId: 'ana', status: 'Ativo', tipoJornada }] as Lotacao[]
  const acerto = { func: { id: 'ana' }, desligamento: '2026-08-19', linha: { regra12x36: regra } }
  expect(domingoSePagaMais(acerto as Parameters<typeof domingoSePagaMais>[0], { escalas })).toBe(aMais)
})
