/*
 * Fixes the rules for manual entries: what is refused or accepted when one is made, how it is
 * cancelled or ended, in which months and companies it counts, how it adds up, which warnings it
 * raises and what remains after someone leaves. Most tests start from a valid entry and change
 * only the fields in question, so a failure points at one rule. The tables tend to sit right on
 * the limits, with the last value accepted beside the first refused. Tests that check messages
 * compare their text, so rewording one breaks them.
 */
import { describe, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { LancamentoAplicado } from '../calculo/tipos'
import { avisosDoLancamento } from './avisosDoLancamento'
import { errosDoDia } from './dia/errosDoDia'
import { emAberto } from './emAberto'
import { comOTipo, entradaDoFormulario, FORMULARIO_EM_BRANCO } from './formulario'
import {
  horasDosLancamentos,
  lancamentosPorPessoa,
  lerLancamentos,
  totaisDosLancamentos,
  valeNoMes,
} from './lancamentosDoMes'
import { cancelarLancamento, encerrarLancamento, montarLancamento } from './montarLancamento'
import { lancamentoDeTeste as lancamento, opcaoDeTeste } from './paraTestes'
import { lancadosComOutraIncidencia, percentuaisDeOutroSalario } from './rubricaLiberada'
import type { LancamentoDaPrevia, PedidoDeLancamento } from './tipos'

const AGORA = '2026-03-10T12:00:00.000Z'
/**
 * February and everything before it is closed, which leaves March, the month of AGORA, as the
 * first open one. Comparing the text works because months are written 'YYYY-MM'.
 */
const fechadoAteFevereiro = (mes: string) => mes <= '2026-02'
/**
 * 210 minutes are the 3:30 h that the messages below show.
 */
const HORAS = { natureza: 'horaExtraMes', quantidadeMinutos: 210 } as const
const DIFERENCA = { natureza: 'diferencaSalarial', referencia: '2026-02' } as const
/**
 * The spaces around the code are deliberate: the accepted case expects '397', so the code must be
 * trimmed on the way in.
 */
const RUBRICA = { codRubr: ' 397 ', ideTabRubr: 'T', nome: 'Atrasos' }

/**
 * The request is laid over a complete valid entry, so each case states only what it changes.
 */
const montar = (pedido: Partial<PedidoDeLancamento>) =>
  montarLancamento({ ...lancamento(), ...pedido }, { nome: 'Rita', uid: 'u' }, AGORA, fechadoAteFevereiro)

describe('lançar', () => {
  // 'constructor' is a name every plain object inherits, so looking a nature up without checking
  // own keys would find something and let it pass. The limits are 300 hours, where 18,001 minutes
  // is one too many, and R$ 1.000.000,00, where 100,000,001 cents is one too many. The reason '
  // meta ' has only four letters once its spaces are gone, and does not count as written.
  test.each<[Partial<PedidoDeLancamento>, string]>([
    [{ competencia: '2026-13' }, 'Competência ilegível.'],
    [{ natureza: 'constructor' }, 'Escolha o tipo'],
    [{ natureza: 'descontoSalarial' }, 'só se lança escolhendo a rubrica'],
    [{ natureza: 'descontoSaldoDoDecimo' }, 'é lançado pelo sistema'],
    [{ natureza: 'naoDescontar', verbaZerada: 'inss' }, 'Escolha qual desconto'],
    [{ ...HORAS, quantidadeMinutos: 18_001 }, 'Mais de 300 horas'],
    [{ valorCentavos: 1.5 }, 'Digite um valor maior que zero.'],
    [{ valorCentavos: 100_000_001 }, 'Valor alto demais'],
    [{ ...DIFERENCA, referencia: '2026-03' }, 'tem de ser de um mês anterior'],
    [{ competencia: '2026-02' }, 'A folha de 02/2026 desta empresa já está fechada.'],
    [{ ...HORAS, recorrencia: {} }, 'horas do mês são de um mês só'],
    [{ ...DIFERENCA, recorrencia: {} }, 'diferença de mês anterior é de um mês só'],
    [{ recorrencia: { ate: '2026-02' } }, 'este mês ou depois'],
    [{ origem: 'outra', descricao: ' meta ' }, 'Escreva o motivo'],
    [{ ...HORAS, rubrica: RUBRICA }, 'não combina com o tipo'],
  ])('%j é recusado', (pedido, frase) =>
    expect(montar(pedido)).toEqual({ corpo: null, erro: expect.stringContaining(frase) }),
  )

  // The other side of the same limits: exactly 18,000 minutes and 100,000,000 cents pass. Fields
  // that do not fit the nature are cleared, so hours carry a value of 0 and an ordinary amount
  // loses its reference month. An empty ate means repeating without end and is kept as null, and a
  // difference with origin 'diferenca' needs no written reason.
  test.each<[Partial<PedidoDeLancamento>, object]>([
    [
      { ...HORAS, quantidadeMinutos: 18_000 },
      { valorCentavos: 0, quantidadeMinutos: 18_000 },
    ],
    [
      { valorCentavos: 100_000_000, referencia: '2026-01' },
      { valorCentavos: 100_000_000, referencia: null },
    ],
    [{ recorrencia: { ate: '' } }, { recorrente: true, ate: null }],
    [
      { ...DIFERENCA, origem: 'diferenca', descricao: '' },
      { origem: 'diferenca', referencia: '2026-02' },
    ],
    [{ natureza: 'descontoSalarial', rubrica: RUBRICA }, { rubrica: { codRubr: '397' } }],
  ])('%j é aceito', (pedido, corpo) => expect(montar(pedido).corpo).toMatchObject(corpo))
})

const RETIRADA = { motivo: 'Mudou de posto', nome: 'Rita', em: AGORA }

test('o que repete desde um mês pago não se cancela: encerra-se a partir de um mês aberto', () => {
  // It runs from January to June, and its first two months are already closed.
  const antigo = lancamento({ competencia: '2026-01', recorrente: true, ate: '2026-06' })
  const encerrar = (mes: string) => encerrarLancamento(antigo, mes, RETIRADA, fechadoAteFevereiro)
  expect(cancelarLancamento(antigo, RETIRADA, fechadoAteFevereiro).erro).toContain('Encerrar')
  // Each month meets a different refusal. January is both the first month and closed, yet the
  // answer is about the start, so that check comes first; February is closed; July lies beyond the
  // end in June.
  expect(['2026-01', '2026-02', '2026-07'].map(mes => encerrar(mes).erro)).toEqual([
    'Ele começou em 01/2026: para não valer em mês nenhum, use "Cancelar".',
    'A folha de 02/2026 já está fechada: encerre a partir do primeiro mês aberto.',
    'Ele já termina em 06/2026.',
  ])
  // Laying the body over the old entry imitates the write. Ended from March, it still counts in
  // January and February, which were paid, and no longer in March; December is before it began.
  const encerrado = { ...antigo, ...encerrar('2026-03').corpo }
  expect(['2025-12', '2026-01', '2026-02', '2026-03'].filter(mes => valeNoMes(encerrado, mes))).toEqual([
    '2026-01',
    '2026-02',
  ])
})

// Entries without a company count for whichever company is asked about, and one that repeats since
// 2025-01 is still in force. The other company's, the cancelled one and the one starting in April
// stay out.
test('o mês de uma empresa: os dela e os sem empresa, ativos e vigentes', () => {
  const gravados = [
    lancamento({ id: 'dela' }),
    lancamento({ id: 'sem-empresa', empresaId: '' }),
    lancamento({ id: 'repete', competencia: '2025-01', recorrente: true, ate: null }),
    lancamento({ id: 'de-outra', empresaId: 'sul' }),
    lancamento({ id: 'cancelado', situacao: 'cancelado' }),
    lancamento({ id: 'futuro', competencia: '2026-04', recorrente: true }),
  ]
  const daAna = lancamentosPorPessoa(gravados, '2026-03', 'norte').get('ana')
  expect(daAna?.map(({ id }) => id)).toEqual(['dela', 'sem-empresa', 'repete'])
})

const SEM_FIM = { recorrente: true, ate: null } as const

// Only a bonus that repeats without end counts as salary, with or without a company rubric. An end
// month given at entry, a single month or another nature takes that away.
test.each<[string, Partial<LancamentoDaPrevia>, boolean]>([
  ['a gratificação que repete sem fim', SEM_FIM, true],
  ['por uma rubrica da empresa', { ...SEM_FIM, rubrica: { codRubr: '9', ideTabRubr: 'T', nome: 'Função' } }, true],
  ['até um mês dito ao lançar', { recorrente: true, ate: '2026-12' }, false],
  ['de um mês só', {}, false],
  ['um prêmio que repete', { ...SEM_FIM, natureza: 'premio' }, false],
])('se conta como salário: %s; encerrar não o muda', (_, parte, conta) => {
  const gravado = lancamento({ natureza: 'gratificacao', ...parte })
  // Ending it from May must not change how March is read: the entry had no end when it was made,
  // and that still decides whether it counts as salary.
  const { corpo } = encerrarLancamento(gravado, '2026-05', RETIRADA, () => false)
  // Both versions, before and after ending, take the same path: first into the person's month,
  // then through the reader that sets the flag.
  const naConta = [gravado, { ...gravado, ...corpo }].map(um => lancamentosPorPessoa([um], '2026-03').get('ana'))
  const lidos = naConta.map(lista => !!lerLancamentos(lista).validos[0]?.contaComoSalario)
  expect(lidos).toEqual([conta, conta])
})

test('o que veio estragado fica fora com aviso, e o resto soma pelo efeito', () => {
  const de = (natureza: string, valorCentavos: number) => ({ natureza, valorCentavos })
  // The first eight items are good and the last four are not: null, a negative amount, a waiver
  // that does not say which deduction, and one minute over 300 hours. Each bad one costs a warning
  // and leaves the others standing. The amounts differ in size, so one added to the wrong total
  // would show.
  const { validos, avisos } = lerLancamentos([
    de('gratificacao', 1),
    de('faltasAnteriores', 20),
    de('premio', 300),
    de('reembolso', 4_000),
    de('descontoAvulso', 7),
    HORAS,
    HORAS,
    { natureza: 'naoDescontar', verbaZerada: 'descontoVT' },
    null,
    de('premio', -5),
    { natureza: 'naoDescontar' },
    { ...HORAS, quantidadeMinutos: 18_001 },
  ])
  expect(avisos).toHaveLength(4)
  // The id joins the nature to the position in the list, counted from zero, so the loose
  // deduction, fifth in line, is 'descontoAvulso-4'.
  expect(totaisDosLancamentos(validos)).toMatchObject({
    salarioProvento: 1,
    salarioDesconto: 20,
    premio: 300,
    liquidoProvento: 4_000,
    liquidoDesconto: [{ id: 'descontoAvulso-4', valorCentavos: 7 }],
  })
  // Two entries of 210 minutes add up to 420, all of it ordinary overtime.
  expect(horasDosLancamentos(validos)).toMatchObject({ extraComum: 420, extraDomFer: 0, noturno: 0 })
  // Something that is not a list at all gives one warning and does not throw.
  expect(lerLancamentos('x').avisos).toHaveLength(1)
})

// Each row names the warnings expected, and an empty list means silence. The same amount for a
// different reference month is not a repeat. December's difference entered in January is no cause
// for the earlier-year warning, though November's entered in March is.
test.each([
  ['no limite, nada', HORAS, {}, []],
  ['o mesmo de novo', HORAS, { ativosDaPessoa: [lancamento(HORAS)] }, ['igual (Hora extra, 3:30 h)']],
  [
    'o mesmo valor, de outro mês',
    DIFERENCA,
    { ativosDaPessoa: [lancamento({ ...DIFERENCA, referencia: '2026-01' })] },
    [],
  ],
  ['diferença de um ano anterior', { ...DIFERENCA, referencia: '2025-11' }, {}, ['É de um ano anterior']],
  ['a de dezembro, em janeiro', { ...DIFERENCA, competencia: '2026-01', referencia: '2025-12' }, {}, []],
  ['imposto devolvido, de um ano anterior', { natureza: 'estornoIrrfAnterior', referencia: '2025-11' }, {}, []],
  ['mais de 2 h por dia', HORAS, { minutosExtrasDepois: 1_201 }, ['20:01 h de extra em 10 dia(s)']],
  [
    'as horas que o ponto já paga',
    HORAS,
    { horasJaPagas: [{ deQue: 'hora extra', lancadas: 210, tambem: '3h35 no ponto' }] },
    ['já se pagam 3h35 no ponto'],
  ],
  ['gratificação de todo mês', { natureza: 'gratificacao', recorrente: true, ate: null }, {}, ['conta como salário']],
  ['desconto pesado', { natureza: 'descontoAvulso' }, { descontosDepoisCentavos: 701 }, ['art. 462', 'passam de 70%']],
  [
    'adiantamento zerado',
    { natureza: 'naoDescontar', verbaZerada: 'adiantamentoQuinzenal' },
    {},
    ['recebe duas vezes'],
  ],
] as const)('avisos: %s', (_, novo, mes, frases) => {
  // Every figure sits on the last value that raises nothing: 1,200 minutes over 10 days is 2 h a
  // day, and 700 of 1,000 is 70%. One more minute or one more cent, as in the rows above, sets off
  // the warning.
  const noLimite = {
    diasTrabalhados: 10,
    minutosExtrasDepois: 1_200,
    horasJaPagas: [],
    brutoDepoisCentavos: 1_000,
    descontosDepoisCentavos: 700,
  }
  // The whole list is compared, so a warning too many fails just as a missing one does.
  expect(avisosDoLancamento(lancamento(novo), { ativosDaPessoa: [], ...noLimite, ...mes })).toEqual(
    frases.map(frase => expect.stringContaining(frase)),
  )
})

test('a rubrica de valor fixo propõe repetir; o tipo seguinte não herda isso, e "até" sem mês não vira "sem fim"', () => {
  const oferecidas = [{ opcao: opcaoDeTeste({ modo: 'fixo', valorPadraoCentavos: 4_500 }), empresaId: 'norte' }]
  // Choosing the fixed rubric brings its standard amount of 4,500 cents and proposes repeating
  // without end.
  const fixa = comOTipo(FORMULARIO_EM_BRANCO, 'rub:397', oferecidas)
  expect(fixa).toMatchObject({ valorCentavos: 4_500, repeticao: 'semFim' })
  // The next type starts from the form the rubric had filled, which is how anything carried over
  // would be noticed.
  const premio = comOTipo(fixa, 'premio', oferecidas)
  expect(entradaDoFormulario(premio, oferecidas)).toMatchObject({ recorrencia: null, rubrica: undefined })
  // Repeating "until" with no month chosen must reach montarLancamento as something unreadable.
  // Sent as an empty text it would be accepted as repeating without end, as the table of accepted
  // requests shows.
  const { recorrencia } = entradaDoFormulario({ ...premio, repeticao: 'ate' }, oferecidas)
  expect(montar({ recorrencia }).erro).toBe('O mês do fim da repetição é ilegível.')
})

// The first row changes nothing and must pass. With the month closed and permission denied at
// once, the closed month is the error shown first. ' saiu ' has four letters after trimming and is
// refused, while the five of 'Sumiu' are enough.
test.each([
  [{}, null],
  [{ dia: '2026-04-01' }, 'Escolha um dia entre 01/03/2026 e 31/03/2026.'],
  [{ mesFechado: true, pode: () => false }, expect.stringContaining('está fechada')],
  [{ pode: (situacao: string) => situacao !== 'falta' }, expect.stringContaining('"Lançar falta no ponto"')],
  [{ motivo: ' saiu ' }, expect.stringContaining('Escreva o motivo')],
])('o dia de uma pessoa: %j', (pedido, recusa) => {
  // The day is the last of the month, so the accepted case also tests the upper edge; the refused
  // one is the day right after.
  const certo = { competencia: '2026-03', dia: '2026-03-31', motivo: 'Sumiu', mesFechado: false, pode: () => true }
  const erros = errosDoDia({ ...certo, situacao: 'falta', autor: { uid: 'u', nome: 'Rita' }, ...pedido })
  expect(primeiroErro(erros)).toEqual(recusa)
})

test('a rubrica cuja incidência se corrigiu diz que lançamentos se têm de refazer; a que já não se lança, não', () => {
  const rubrica = (codRubr: string, nome = 'Ajuda de custo') => ({ codRubr, ideTabRubr: 'T', nome })
  const lancado = (codRubr: string) => ({ natureza: 'reembolso', rubrica: rubrica(codRubr) }) as LancamentoAplicado
  // Ana has four entries, all made as reimbursements, under rubrics 1 to 4.
  const ana = { func: { nome: 'Ana' }, empresaId: 'norte', r: { lancamentos: ['1', '2', '3', '4'].map(lancado) } }
  const opcoes = [
    opcaoDeTeste({ natureza: 'reembolso', rubrica: rubrica('1') }),
    opcaoDeTeste({ natureza: 'gratificacao', rubrica: rubrica('2') }),
  ]
  const paradas = [{ rubrica: rubrica('3'), rotulo: '', motivo: '' }]
  const frase = 'Ana: "Ajuda de custo" mudou de incidência. Cancele o lançamento e lance de novo.'
  // Rubric 1 still has the same nature and says nothing. Rubric 2 is now a bonus and rubric 3 is
  // among the stopped ones, and each gives the sentence. Rubric 4 is in neither list, so it is
  // simply no longer offered and stays silent.
  expect(lancadosComOutraIncidencia([ana], () => ({ opcoes, paradas }))).toEqual([frase, frase])
  // With both lists empty all four are in the position of rubric 4, and nobody is told to redo
  // anything.
  expect(lancadosComOutraIncidencia([ana], () => ({ opcoes: [], paradas: [] }))).toEqual([])
})

test('o percentual que repete é do salário de quando se lançou: com outro, diz-se de quem', () => {
  const lancado = (fator: number, quantidade?: number) =>
    ({ rubrica: { nome: 'Líder', fator, quantidade }, pedidoCentavos: 45_000 }) as LancamentoAplicado
  const pessoa = (nome: string, salarioContratualCentavos: number, lancamento = lancado(15)) => ({
    func: { nome },
    salarioContratualCentavos,
    r: { lancamentos: [lancamento] },
  })
  // 15% of Ana's R$ 3.000,00 is the R$ 450,00 on the entry, so she is left out. Bia now earns R$
  // 3.300,00, of which 15% is R$ 495,00, and the difference is reported. Caio's entry has a
  // quantity besides the factor, and no sentence is expected for him.
  const pessoas = [pessoa('Ana', 300_000), pessoa('Bia', 330_000), pessoa('Caio', 330_000, lancado(50, 10))]
  // Currency formatting puts a non-breaking space after R$, so it is swapped for a plain one
  // before comparing.
  expect(percentuaisDeOutroSalario(pessoas).map(frase => frase.replaceAll('\u00a0', ' '))).toEqual([
    'Bia: "Líder" paga R$ 450,00, e 15% do salário são R$ 495,00',
  ])
})

test('de quem sai diz-se o que fica por pagar e por descontar depois do mês da saída', () => {
  // By default a deduction for August 2026 alone; each case adds its own repetition, nature or
  // month.
  const lancar = (descricao: string, resto: Partial<LancamentoDaPrevia>) =>
    lancamento({ id: descricao, descricao, natureza: 'descontoAvulso', competencia: '2026-08', ...resto })
  const repete = (descricao: string, ate: string | null, resto: Partial<LancamentoDaPrevia> = {}) =>
    lancar(descricao, { recorrente: true, ate, ...resto })
  // The departure is in October, so counting starts in November. The loan running to 2027-05 has
  // seven instalments left and the agreement running to December has two. What never had an end,
  // what is cancelled and what finishes by October leave nothing to say, and 'No termo' drops out
  // because the termination already settles it.
  const lancamentos = [
    repete('Empréstimo', '2027-05'),
    repete('Acordo', '2026-12', { natureza: 'gratificacao' }),
    repete('Plano', null),
    repete('Encerrado sem nunca ter tido fim', '2026-12', { encerradoAPartirDe: '2027-01' }),
    repete('Acaba na saída', '2026-10'),
    repete('Cancelado', '2027-05', { situacao: 'cancelado' }),
    lancar('Já descontado', {}),
    lancar('Multa', { competencia: '2026-11' }),
    lancar('Plantão', { competencia: '2026-12', ...HORAS }),
    lancar('No termo', { competencia: '2026-11' }),
  ]
  const daFicha = { id: 'd', valorCentavos: 5000, inicio: '2026-09' }
  // Here the instalments count from the start month: three from September leave only November's,
  // two from November are both left, and one from September is over. Without a number of
  // instalments there is no remainder to state.
  const descontosRecorrentes = [
    { ...daFicha, descricao: 'Farmácia', parcelas: 3 },
    { ...daFicha, descricao: 'Vale', parcelas: 2, inicio: '2026-11' },
    { ...daFicha, descricao: 'Acabou', parcelas: 1 },
    { ...daFicha, descricao: 'Sindicato' },
  ]
  // Do acordo, o termo só paga a parcela de outubro.
  const noTermo = ['No termo', 'Acordo']
  // The side goes in front of the text, so each expected line also checks whether the amount is to
  // be paid or deducted.
  const dizer = (ficha: Partial<Funcionario>) =>
    emAberto({ lancamentos, ficha: { descontosRecorrentes, ...ficha }, noTermo }, '2026-10-20').map(
      ({ lado, texto }) => `${lado} ${texto.replace('\u00a0', ' ')}`,
    )
  const doContrato = ['descontar Empréstimo: 7 parcelas de R$ 100,00', 'pagar Acordo: 2 parcelas de R$ 100,00']
  expect(dizer({ admissao: '2025-01-02' })).toEqual([
    ...doContrato,
    'descontar Multa: 1 parcela de R$ 100,00',
    'pagar Plantão: 3:30 h',
    'descontar Farmácia: 1 parcela de R$ 50,00',
    'descontar Vale: 2 parcelas de R$ 50,00',
  ])
  // Here the record carries an admission later than the departure. The deductions on that record
  // and the single entries for November and December are then left out, and only the two repeating
  // entries that began in August remain.
  expect(dizer({ admissao: '2026-11-03', contratosAnteriores: [] })).toEqual(doContrato)
})
