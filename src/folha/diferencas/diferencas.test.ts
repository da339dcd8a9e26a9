/*
 * Checks the arithmetic and the decisions behind differences in months already paid, without a
 * browser or a database. The first tables compare a paid line with the same month recalculated and
 * expect either proposals, which have a natureza and an amount, or notes to be handled by a
 * person. Later tests cover what feeds that comparison, such as ended discounts, advances, sold
 * vacation days and the 13º, and then how a complementar withholds INSS and income tax. The last
 * ones decide which month receives a difference, who has to be looked at again and on which
 * company's screen it appears. Amounts are in cents, and most fixtures are partial objects cast to
 * the full type, so they hold little beyond what the function under test needs.
 */
import { expect, test } from 'vitest'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { ContextoDaFolha } from '../calculo/contexto'
import { jaComplementado, outrosPagamentosNoMes, type Pagamentos } from '../calculo/outrosPagamentos'
import { resultadoDeTeste } from '../calculo/paraTestes'
import type { LancamentoAplicado, ReciboDeFeriasDoMes, ResultadoDaFolha } from '../calculo/tipos'
import type { PlanoDoFechamento } from '../fechamento/planoDoFechamento'
import { travaDoQueSeDevolveu } from '../fechamento/travasDoFechamento'
import type { CabecalhoDaFolha, FolhaFechada, LinhaDaFolhaFechada } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import { irrfDoMes } from '../tabelas/irrf'
import { type Acerto, acertosPorPessoa, devolvidoNoutroMes, termoPorRefazer } from './acertos'
import { adiantamentoAMais } from './adiantamentoAMais'
import { CAUSAS, type Causa } from './causas'
import { decimoDevido } from './decimoDevido'
import { descontoEncerrado } from './descontoEncerrado'
import { abonoDevido } from './devidoDasFerias'
import { aindaCabeNumaComplementar } from './devolucaoDoImposto'
import { type Comparacao, diferencasDaPessoa } from './diferencasDaPessoa'
import { separarOQueEDeTodos } from './diferencasDeTodos'
import { linhaComplementarDaPessoa } from './linhaComplementarDaPessoa'
import { linhaDaComplementar } from './linhaDaComplementar'
import { mesQueRecebe } from './mudancasDepoisDoPagamento'
import { pessoasARever, quandoFechou } from './recados'
import type { FolhaComplementar, PessoaComDiferencas, PropostaDeDiferenca } from './tipos'

/**
 * The month as it was closed. This and hoje start from the same test result, so without overrides
 * the two agree and a case shows just the difference it introduces.
 */
const paga = (r: Partial<ResultadoDaFolha> = {}): LinhaDaFolhaFechada => ({
  funcionarioId: 'ana',
  funcionarioNome: 'Ana',
  postoId: null,
  postoNome: '',
  faltas: 0,
  memoria: [],
  r: resultadoDeTeste(r),
})
const hoje = (r: Partial<ResultadoDaFolha> = {}, faltas = 0) => ({ r: resultadoDeTeste(r), faltas })
/**
 * Builds the causes from CAUSAS itself, with zero cents for each one not named, so a cause added
 * there enters these tests with nothing due. The reasons are worded for 05/2026, the month
 * comparar uses.
 */
const devendo = (centavos: Partial<Record<keyof typeof CAUSAS, number>>) => ({
  causas: Object.entries<Causa>(CAUSAS).map(([qual, { natureza, porque, porDescontar }]) => ({
    natureza,
    centavos: centavos[qual as keyof typeof CAUSAS] ?? 0,
    porque: porque('05/2026', paga()),
    porDescontar: porDescontar?.(paga()),
  })),
})
/**
 * The overrides come last and replace whole properties. A row that passes devendo(...) therefore
 * swaps the complete list of causes instead of adding to it.
 */
const comparar = (mudancas: Partial<Comparacao>) =>
  diferencasDaPessoa({
    ...{ competencia: '2026-05', linha: paga(), agora: hoje(), lancados: [] },
    ...devendo({}),
    ...mudancas,
  })

/**
 * One falta costs a thirtieth of the monthly pay: 3253,12 / 30 = 108,44, where 3253,12 is the
 * salary of 2502,40 plus 750,72 of periculosidade.
 */
const COM_FALTA = hoje({ descontoFaltas: 108_44 }, 1)
/**
 * Three days away leave 27 of the 30 avos: 2502,40 becomes 2252,16 and 750,72 becomes 675,65. The
 * two drops, 250,24 and 75,07, add up to the 325,31 expected below.
 */
const AFASTADA = { avosDeAfastamento: 3, salarioBase: 2252_16, periculosidade: 675_65 }
/**
 * The raise of 100,00 also lifts the 30% periculosidade, from 750,72 to 780,72, so the difference
 * due is 130,00 and not 100,00.
 */
const AUMENTO = { r: resultadoDeTeste({ salarioBase: 2602_40, periculosidade: 780_72 }), de: 2502_40, para: 2602_40 }
const GRATIFICACAO: LancamentoAplicado = {
  id: 'l',
  natureza: 'gratificacao',
  valorCentavos: 100_00,
  pedidoCentavos: 100_00,
  descricao: null,
  referencia: null,
}
/**
 * The feriasId tells one vacation from another, so a row can replace a cancelled vacation by a
 * different one. The cast is needed because the receipt holds just the fields these cases use.
 */
const comFerias = (pago: boolean, baseInssCentavos: number, feriasId = 'f') => {
  const recibos = [{ feriasId, pago, descontos: [] as unknown[] }]
  return { ferias: { recibos, baseInssCentavos } as unknown as ResultadoDaFolha['ferias'] }
}
/**
 * A single entry already made for the month. Without an origem it counts as a settlement of the
 * difference, while 'avulso' marks one typed by hand. cancelaSe names what can still be cancelled,
 * and leaving it out stands for an entry that can no longer be undone.
 */
const lancado = <N extends string>(natureza: N, valorCentavos: number, origem?: string, cancelaSe?: string) => [
  { natureza, valorCentavos, origem, cancelaSe },
]
/**
 * Tax given back by hand does reduce the proposal: 104,27 − 100,00 leaves 4,27. A falta typed by
 * hand does not, as the row 'lançada à mão não abate' shows, so the two must not share one rule.
 */
const DEVOLVIDO = 'estornoIrrfAnterior'
/**
 * Passed as cancelaSe, this text has to reappear inside the advice. With tax still to withhold,
 * its presence leads to 'cancele … e reabra só esta pessoa', and its absence to the answer that
 * the month is not reopened for this person.
 */
const EM_JUNHO = 'o lançamento na folha de 06/2026'

// Each row gives the changes, the expected proposals and, optionally, the expected notes. What was
// already settled is subtracted first: a falta of 108,44 with 54,22 entered leaves 54,22, and one
// entered and later excused comes back as an estorno of 108,44. Causes can share an entry, as
// 200,00 of advance and 50,00 of ended discount become one estorno of 250,00. An absence is valued
// at what was paid: where the periculosidade had not been paid, three days are worth 250,24.
// Negative results such as a lowered salary produce a note and no proposal.
test.each<[string, Partial<Comparacao>, [string, number, string][], string[]?]>([
  ['falta nova', { agora: COM_FALTA }, [['faltasAnteriores', 108_44, '1 falta(s) a mais em 05/2026']]],
  ['falta já lançada', { agora: COM_FALTA, lancados: lancado('faltasAnteriores', 108_44) }, []],
  [
    'metade lançada',
    { agora: COM_FALTA, lancados: lancado('faltasAnteriores', 54_22) },
    [['faltasAnteriores', 54_22, 'acerto da diferença de faltas']],
  ],
  [
    'lançada à mão não abate',
    { agora: COM_FALTA, lancados: lancado('faltasAnteriores', 108_44, 'avulso') },
    [['faltasAnteriores', 108_44, 'a mais']],
  ],
  [
    'falta lançada e depois abonada',
    { lancados: lancado('faltasAnteriores', 108_44) },
    [['estornoFaltasAnteriores', 108_44, 'acerto']],
  ],
  [
    'hora extra',
    { agora: hoje({ horaExtra: 50_00 }) },
    [['horaExtraAnterior', 50_00, 'hora extra de 05/2026 a pagar']],
  ],
  [
    'afastamento',
    { agora: hoje(AFASTADA) },
    [['afastamentoAnterior', 325_31, '3 dias de afastamento em 05/2026 registrados']],
  ],
  [
    'afastamento descontado e desfeito',
    { lancados: lancado('afastamentoAnterior', 325_31) },
    [['estornoAfastamentoAnterior', 325_31, 'acerto do afastamento']],
  ],
  ['afastamento que a empresa não refaz', { agora: hoje(AFASTADA), afastamento: 'nunca' }, [], ['manter o valor pago']],
  [
    'afastamento registrado com uma periculosidade que não se pagou, e que também encarece a falta',
    {
      linha: { ...paga({ periculosidade: 0, remuneracaoMensal: 2502_40, descontoFaltas: 83_41 }), faltas: 1 },
      agora: hoje({ ...AFASTADA, avosPagos: 27, descontoFaltas: 108_44 }, 1),
    },
    [['afastamentoAnterior', 250_24, '3 dias de afastamento']],
    ['Salário e adicionais dos dias pagos, já sem os de afastamento', 'Faltas — cada uma muda de valor'],
  ],
  [
    'menos faltas, mas cada uma vale mais',
    { linha: { ...paga({ descontoFaltas: 200_00 }), faltas: 2 }, agora: hoje({ descontoFaltas: 216_88 }, 1) },
    [['faltasAnteriores', 16_88, 'faltas de 05/2026 recalculadas']],
  ],
  [
    'férias que se pagaram, com a média, depois de fechada a folha',
    { linha: paga(comFerias(false, 2666_67)), agora: hoje(comFerias(true, 3111_11)) },
    [],
    ['Férias pagas depois de fechada a folha'],
  ],
  [
    'férias canceladas depois de fechada a folha, e outras pagas no lugar delas',
    { linha: paga(comFerias(false, 2666_67)), agora: hoje(comFerias(true, 3111_11, 'outras')) },
    [],
    ['Férias pagas depois de fechada a folha'],
  ],
  [
    'férias já pagas quando a folha fechou',
    { linha: paga(comFerias(true, 2666_67)), agora: hoje(comFerias(true, 2666_67)) },
    [],
  ],
  ['afastamento junto com férias', { agora: hoje({ avosDeAfastamento: 3, avosFerias: 5 }) }, [], ['confira à mão']],
  [
    'aumento retroativo',
    { pelaVigencia: AUMENTO },
    [['diferencaSalarial', 130_00, 'mudança de contrato com efeito em 05/2026 (salário de']],
  ],
  [
    'férias que passaram a dever mais, sem horas novas',
    { linha: { ...paga(), salariosDoMes: [] }, agora: hoje({ diferencaDeFerias: 50_00 }) },
    [['diferencaSalarial', 50_00, 'o que se paga nas férias de 05/2026 mudou depois do fechamento']],
  ],
  ['salário corrigido sem data', { pelaVigencia: { ...AUMENTO, semData: true } }, [], ['corrigido sem data']],
  [
    'salário corrigido sem data, e a diferença já digitada',
    {
      pelaVigencia: { ...AUMENTO, semData: true },
      lancados: lancado('diferencaSalarial', 130_00, 'avulso'),
    },
    [],
  ],
  ['salário que baixou', { pelaVigencia: { r: resultadoDeTeste({ salarioBase: 2400_00 }) } }, [], ['a menor']],
  [
    'descontou-se um resto que o mês anterior já não deixa',
    { linha: paga({ descontoDoMesAnterior: 176_02 }) },
    [],
    ['mês anterior'],
  ],
  [
    'lançado no mês reaberto, que fechou sem ela',
    { agora: hoje({ lancamentos: [GRATIFICACAO] }) },
    [],
    ['Gratificação'],
  ],
  ['abono de férias', devendo({ abono: 80_00 }), [['abonoAnterior', 80_00, 'os dias vendidos, com o terço']]],
  [
    'adiantamento que baixou com o mês reaberto',
    devendo({ adiantamento: 200_00, descontoEncerrado: 50_00 }),
    [['estornoDescontoAnterior', 250_00, 'menor do que a folha descontou']],
  ],
  [
    'pensão por descontar, e o que não coube foi outro desconto',
    {
      pensaoCentavos: 400_00,
      linha: paga({
        descontoAdiado: 500_00,
        descontosQueNaoCouberam: [{ descricao: 'Empréstimo', referencia: 'mensal', valorCentavos: 500_00 }],
      }),
    },
    [],
    ['Pensão alimentícia por descontar'],
  ],
  ['adiantamento que subiu com o mês reaberto', devendo({ adiantamento: -200_00 }), [], ['lance o desconto']],
  ['abono já lançado', { ...devendo({ abono: 80_00 }), lancados: lancado('abonoAnterior', 80_00) }, []],
  ['13º fechado antes do aumento', devendo({ decimo: 300_00 }), [['decimoAnterior', 300_00, '13º de 2026']]],
  ['aumento pago e depois desfeito', { lancados: lancado('diferencaSalarial', 130_00) }, [], ['a menor']],
  ['13º acertado e depois refeito', { lancados: lancado('decimoAnterior', 300_00) }, [], ['lance o desconto']],
  ['imposto', { irrfAMaisCentavos: 104_27 }, [[DEVOLVIDO, 104_27, 'retido a mais']]],
  [
    'imposto devolvido à mão',
    { irrfAMaisCentavos: 104_27, lancados: lancado(DEVOLVIDO, 100_00, 'avulso') },
    [[DEVOLVIDO, 4_27, 'retido a mais']],
  ],
  [
    'imposto devolvido à mão, e depois outra vez pelo painel',
    {
      irrfAMaisCentavos: 104_27,
      lancados: [...lancado(DEVOLVIDO, 104_27, 'avulso'), ...lancado(DEVOLVIDO, 104_27, 'diferenca', EM_JUNHO)],
    },
    [],
    [`cancele ${EM_JUNHO}`],
  ],
  ['imposto devolvido à mão por outra razão', { lancados: lancado(DEVOLVIDO, 50_00, 'avulso') }, []],
  ['imposto devolvido, que afinal se devia', { lancados: lancado(DEVOLVIDO, 50_00) }, [], ['declaração anual']],
  ['imposto por reter', { irrfAMaisCentavos: -50_00 }, [], ['reabra só esta pessoa']],
  [
    'imposto por reter a quem ele ainda se vai devolver',
    { irrfAMaisCentavos: -50_00, lancados: lancado(DEVOLVIDO, 20_00, 'avulso', EM_JUNHO) },
    [],
    [`cancele ${EM_JUNHO}, que devolve o imposto, e reabra só esta pessoa`],
  ],
  [
    'imposto por reter a quem ele já se devolveu',
    { irrfAMaisCentavos: -50_00, lancados: lancado(DEVOLVIDO, 20_00, 'avulso') },
    [],
    ['não se reabre para esta pessoa'],
  ],
  [
    'lançado no mês reaberto, que fechou sem quem ainda vai receber o imposto e um desconto de volta',
    {
      ...devendo({ vales: 6_00 }),
      agora: hoje({ lancamentos: [GRATIFICACAO] }),
      lancados: [
        ...lancado(DEVOLVIDO, 20_00, 'avulso', EM_JUNHO),
        ...lancado('estornoDescontoAnterior', 6_00, 'diferenca', EM_JUNHO),
      ],
    },
    [],
    [`cancele ${EM_JUNHO}, que devolve o imposto e o desconto, e reabra só esta pessoa`],
  ],
])('%s', (_, mudancas, propostas, outras = []) => {
  // Array lengths count in toMatchObject, so a row with an empty list also asserts that nothing
  // else was proposed, and a row without the fourth element asserts that there are no notes.
  // Reasons and labels are compared by fragment, which leaves the rest of the wording free.
  expect(comparar(mudancas)).toMatchObject({
    propostas: propostas.map(([natureza, valorCentavos, motivo]) => ({
      natureza,
      valorCentavos,
      motivo: expect.stringContaining(motivo),
    })),
    outras: outras.map(rotulo => ({ rotulo: expect.stringContaining(rotulo) })),
  })
})

// In the vacation receipt the discount appears as 'Farmácia (mensal)', with a suffix the record
// does not have, and must still be recognised. Ended on 30 April, it returns the 50,00 taken for
// May. With no dated history, nothing says it had ended by then, and the result is 0.
test('o desconto encerrado tarde também se devolve a quem o teve no recibo das férias', () => {
  const farmacia = { id: 'f', descricao: 'Farmácia', valorCentavos: 50_00 }
  const ate = (dia: string) => [{ campo: 'descontosRecorrentes', ate: dia, valor: [farmacia] }]
  const ficha = { descontosRecorrentes: [{ ...farmacia, ativo: false }] } as Funcionario
  const recibo = { descontos: [{ descricao: 'Farmácia (mensal)', valorCentavos: 50_00, competencia: '2026-05' }] }
  const linha = paga({ ferias: { recibos: [recibo as ReciboDeFeriasDoMes] } as ResultadoDaFolha['ferias'] })
  const devido = (anteriores: Funcionario['anteriores']) =>
    descontoEncerrado({ ...ficha, anteriores }, linha, '2026-05')
  expect([devido(ate('2026-04-30')), devido([])]).toEqual([50_00, 0])
})

const emprestimo = (id: string, valorCentavos: number, ativo = true) => ({
  id,
  descricao: 'Empréstimo',
  valorCentavos,
  ativo,
})
// The columns are the earlier versions of the list, the current one, what the folha took, the
// total it postponed, what is due back and, when the folha recorded it, how much of this discount
// did not fit. What counts is what the folha asked for: 60,00 taken with 40,00 postponed returns
// 100,00, because the next folha would charge the rest. If 50,00 was taken, 50,00 did not fit and
// 50,00 was still owed, 50,00 comes back. Two discounts with the same name are told apart by id,
// so ending the one of 30,00 returns just 30,00.
test.each<[string, object[][], object[], number, number, number, number?]>([
  [
    'dois com o mesmo nome, e só um acabou',
    [[emprestimo('a', 100_00), emprestimo('b', 30_00)]],
    [emprestimo('a', 100_00), emprestimo('b', 30_00, false)],
    130_00,
    0,
    30_00,
  ],
  [
    'baixou a tempo, e outra coisa não coube no líquido',
    [[emprestimo('a', 100_00)]],
    [emprestimo('a', 50_00)],
    50_00,
    200_00,
    0,
  ],
  [
    'baixou a tempo, acabou tarde, e outra coisa não coube',
    [[emprestimo('a', 100_00)], [emprestimo('a', 50_00)]],
    [emprestimo('a', 50_00, false)],
    50_00,
    200_00,
    50_00,
  ],
  [
    'só parte dele coube, e a folha seguinte cobra o resto',
    [[emprestimo('a', 100_00)]],
    [emprestimo('a', 100_00, false)],
    60_00,
    40_00,
    100_00,
  ],
  ['nada dele coube', [[emprestimo('a', 100_00)]], [emprestimo('a', 100_00, false)], 0, 300_00, 100_00, 100_00],
  [
    'baixou a tempo, e só parte dele coube',
    [[emprestimo('a', 100_00)]],
    [emprestimo('a', 50_00)],
    30_00,
    300_00,
    0,
    20_00,
  ],
  [
    'baixou a tempo, só parte dele coube, e a folha antiga não diz quanto',
    [[emprestimo('a', 100_00)]],
    [emprestimo('a', 50_00)],
    30_00,
    300_00,
    0,
  ],
  [
    'baixou tarde, e coube o que ainda se devia',
    [[emprestimo('a', 100_00)]],
    [emprestimo('a', 50_00)],
    50_00,
    300_00,
    50_00,
    50_00,
  ],
])(
  'do desconto encerrado tarde devolve-se o que a folha pediu: %s',
  (_, eram, agora, levou, descontoAdiado, devido, naoCoube) => {
    // Version i ends on the 28th of month i + 1, so one or two versions end in January or
    // February, before the May being examined. The current list is therefore the one in force in
    // that month.
    const anteriores = eram.map((valor, i) => ({ campo: 'descontosRecorrentes', ate: `2026-0${i + 1}-28`, valor }))
    const ficha = { descontosRecorrentes: agora, anteriores } as unknown as Funcionario
    // Zero gives an empty list, the way a folha shows a discount of which nothing was taken.
    const parte = (valorCentavos = 0) =>
      valorCentavos ? [{ descricao: 'Empréstimo', referencia: 'mensal', valorCentavos }] : []
    // When naoCoube is missing the property is left out altogether. That is how an older folha
    // looks: it has the postponed total but not which discounts made it up.
    const linha = paga({
      descontosRecorrentes: parte(levou),
      descontoAdiado,
      ...(naoCoube && { descontosQueNaoCouberam: parte(naoCoube) }),
    })
    expect(descontoEncerrado(ficha, linha, '2026-05')).toBe(devido)
  },
)

/**
 * Of 1000,00 of advance, 800,00 was discounted and 200,00 did not fit. The other 100,00 of the
 * 300,00 postponed belongs to something else and must not enter the comparison.
 */
const SEM_LUGAR = { adiantamentoQueNaoCoube: 200_00, descontoAdiado: 300_00, descontosQueNaoCouberam: [] }
// The result is what the folha charged minus what the advance is now, positive when too much was
// discounted: 800,00 − 500,00 = 300,00. The part that did not fit counts as charged, so an advance
// of 1050,00 against 800,00 + 200,00 gives −50,00. When the folha only has a postponed total of
// 250,00, the missing 200,00 may be inside it, and the answer is 0. An advance still reopened, or
// one that was deliberately not discounted, also gives 0.
test.each<[string, number, { pago?: number; reaberto?: boolean; r?: Partial<ResultadoDaFolha> }]>([
  ['é o que se descontou', 0, { pago: 800_00 }],
  ['passou a ser menor', 300_00, { pago: 500_00 }],
  ['passou a ser maior', -200_00, { pago: 1000_00 }],
  ['não coube todo no líquido, e a folha antiga não o diz', 0, { pago: 1000_00, r: { descontoAdiado: 250_00 } }],
  ['não coube todo no líquido', 0, { pago: 1000_00, r: SEM_LUGAR }],
  ['não coube todo no líquido, e passou a ser menor', 500_00, { pago: 500_00, r: SEM_LUGAR }],
  ['não coube todo no líquido, e passou a ser maior', -50_00, { pago: 1050_00, r: SEM_LUGAR }],
  ['fechou de novo sem ela', 800_00, {}],
  ['está reaberto', 0, { reaberto: true }],
  [
    'decidiu-se não o descontar',
    0,
    {
      pago: 800_00,
      r: { adiantamentoQuinzenal: 0, lancamentos: [{ ...GRATIFICACAO, verbaZerada: 'adiantamentoQuinzenal' }] },
    },
  ],
])('o adiantamento do mês já fechado: %s', (_, aMais, { pago, reaberto, r }) => {
  const linhas = [{ funcionarioId: 'ana', centavos: pago ?? 800_00 }]
  // Three states come from two options: closed with the person in it, reopened, or closed again
  // without her. In the last one the register has no lines and no reopening, which makes the whole
  // 800,00 discounted too much.
  const registro = { empresaId: 'e1', reabertoEm: reaberto ? 'x' : null, linhas: pago || reaberto ? linhas : [] }
  const contexto = {
    adiantamentos: [registro],
    adiantados: new Map(pago ? [['ana', { centavos: pago }]] : []),
    empresaDe: () => 'e1',
    pedido: {},
  } as unknown as ContextoDaFolha
  const resultado = resultadoDeTeste({ adiantamentoQuinzenal: 800_00, ...r })
  expect(adiantamentoAMais(contexto, { id: 'ana' } as Funcionario, resultado)).toBe(aMais)
})

// The guard must compare discount by discount and not by total. A new line that takes 60,00 for
// 'Clube' is still missing the 50,00 of 'Farmácia' already given back, so it is refused even
// though it takes more than before.
test('devolvido o desconto que tinha acabado, o mês não se refaz sem ele, ainda que passe a levar outro maior', () => {
  const com = (descricao: string, valorCentavos: number) =>
    paga({ descontosRecorrentes: [{ descricao, referencia: 'mensal', valorCentavos }] })
  const plano = {
    escolhidos: null,
    pagas: new Map([['ana', com('Farmácia', 50_00)]]),
    contexto: { fechadas: [], hoje: '2026-07-20' },
  } as unknown as PlanoDoFechamento
  // The estorno counts as made because vale is true; it is what turns a missing discount into a
  // refusal.
  const devolucao = { funcionarioId: 'ana', natureza: 'estornoDescontoAnterior', vale: true } as Acerto
  const trava = (refeita: LinhaDaFolhaFechada) =>
    travaDoQueSeDevolveu(plano, [{ ...refeita, funcionarioId: 'ana' } as never], new Map([['ana', [devolucao]]]))
  expect(trava(com('Clube', 60_00))).toMatch(/já foi devolvido/)
  expect(trava(com('Farmácia', 50_00))).toBeNull()
  // O que não coube também se devolveu.
  const semLugar = { descontosRecorrentes: [], descontoAdiado: 50_00 }
  const naoCoube = paga({ ...semLugar, descontosQueNaoCouberam: com('Farmácia', 50_00).r.descontosRecorrentes })
  expect(trava(naoCoube)).toBeNull()
  // trava reads plano at each call, so replacing the paid line here changes the next check. Now it
  // is the discount that did not fit that goes missing from the new line, and that is refused as
  // well.
  plano.pagas.set('ana', naoCoube)
  expect(trava(paga())).toMatch(/já foi devolvido/)
})

// A cancelled entry may survive inside the settlement of someone who left. If that settlement was
// paid with it, the entry still counts (vale). If it is still to be paid, it does not count, and
// the settlement has to be redone before going on (espera). After a reintegration with nothing
// paid, neither applies.
test.each<[string, Partial<Rescisao>, [vale: boolean, espera: boolean]]>([
  ['por pagar, que se refaz sem ele', { contas: { custo: { id: 'c', situacao: 'Pendente' } } }, [false, true]],
  ['que se pagou com ele', { contas: { custo: { id: 'c', situacao: 'Paga' } } }, [true, false]],
  [
    'de quem foi reintegrado antes de o receber',
    { contas: { custo: { id: 'c', situacao: 'Cancelada' } }, reintegracao: {} },
    [false, false],
  ],
  ['sem nada a pagar, de quem foi reintegrado', { contas: {}, reintegracao: {} }, [false, false]],
])('o lançamento cancelado que está num acerto da saída %s', (_, rescisao, esperado) => {
  const cancelado = { id: 'l', funcionarioId: 'ana', natureza: 'diferencaSalarial', referencia: '2026-05' }
  const lancamentos = [{ ...cancelado, origem: 'avulso', situacao: 'cancelado' } as LancamentoDaPrevia]
  const termo = {
    situacao: 'confirmada',
    origem: { calculo: { variaveisDoMes: { lancamentos } } },
    termo: { verbas: [{ id: 'lanc-diferencaSalarial-0' }] },
    ...rescisao,
  } as unknown as Rescisao
  const acertos = acertosPorPessoa({ lancamentos, complementares: [] }, '2026-05', [termo]).get('ana')!
  expect([acertos[0]!.vale, !!termoPorRefazer(acertos)]).toEqual(esperado)
})

// Four entries of 300,00 differ in one detail each, and only April's is added. March's was
// cancelled, May's is the month under examination, and February's came from the panel instead of
// being typed.
test('o imposto que se propõe devolver lembra o que o DP já devolveu à mão e disse de outro mês', () => {
  const digitado = { funcionarioId: 'ana', natureza: DEVOLVIDO, valorCentavos: 300_00, origem: 'avulso' }
  const lancados = [
    { ...digitado, referencia: '2026-04', situacao: 'ativo' },
    { ...digitado, referencia: '2026-03', situacao: 'cancelado' },
    { ...digitado, referencia: '2026-05', situacao: 'ativo' },
    { ...digitado, referencia: '2026-02', situacao: 'ativo', origem: 'diferenca' },
  ] as LancamentoDaPrevia[]
  const noutroMes = devolvidoNoutroMes(lancados, '2026-05')
  expect(noutroMes).toEqual(new Map([['ana', 300_00]]))
  const comEle = { devolvidoNoutroMesCentavos: noutroMes.get('ana') }
  // The reminder accompanies a proposal to give tax back. When the only proposal is a falta, the
  // amount typed for another month has no bearing on it and aMaoCentavos stays at 0.
  expect(comparar({ ...comEle, irrfAMaisCentavos: 104_27 }).aMaoCentavos).toBe(300_00)
  expect(comparar({ ...comEle, agora: COM_FALTA }).aMaoCentavos).toBe(0)
})

// The amount is mentioned when the adicional is due now, was not paid in the month, and an entry
// by hand describes it. Another description gives 0, and so does a periculosidade that is still
// not marked.
test.each<[string, string, Partial<ResultadoDaFolha>, number]>([
  ['marcado depois', 'Periculosidade', {}, 750_72],
  ['marcado depois, e o lançamento é outro', 'Plantão extra', {}, 0],
  ['que continua por marcar', 'Periculosidade', { periculosidade: 0 }, 0],
])('o adicional de risco %s lembra o que o mês já pagou dele à mão', (_, descricao, agora, aMaoCentavos) => {
  const aMao = { ...GRATIFICACAO, descricao, valorCentavos: 750_72, pedidoCentavos: 750_72 }
  const lancamentos = [aMao]
  const linha = paga({ periculosidade: 0, remuneracaoMensal: 2502_40, lancamentos })
  expect(comparar({ linha, agora: hoje({ lancamentos, ...agora }) }).aMaoCentavos).toBe(aMaoCentavos)
})

const SEM_ADICIONAL = { periculosidade: 0, remuneracaoMensal: 2502_40 }
const UMA_HORA = [{ ...GRATIFICACAO, natureza: 'horaExtraMes' as const, quantidadeMinutos: 60 }]
// In the first case the ten hours are the same and just cost more, 221,80 − 170,60 = 51,20, so the
// hour typed by hand cannot be the missing one. In the second there is an eleventh hour but a
// lower rate. Raising 187,66 by the 30% that had been paid gives 243,96, and 243,96 − 221,80 =
// 22,16. The hand-typed hour is remembered at the paid price, 221,80 / 10 = 22,18.
test.each<[string, Partial<ResultadoDaFolha>, Partial<ResultadoDaFolha>, number, number]>([
  [
    'com as mesmas horas, que um adicional registrado depois só encarece, não são as que faltam',
    { ...SEM_ADICIONAL, minutosHoraExtra: 600, horaExtra: 170_60 },
    { minutosHoraExtra: 600, horaExtra: 221_80 },
    51_20,
    0,
  ],
  [
    'com mais uma no ponto podem ser essa, ainda que tirado o adicional todas valham menos',
    { minutosHoraExtra: 600, horaExtra: 221_80 },
    { ...SEM_ADICIONAL, minutosHoraExtra: 660, horaExtra: 187_66 },
    22_16,
    22_18,
  ],
])('as horas lançadas à mão na folha paga: %s', (_, pago, agora, proposto, aMaoCentavos) => {
  const [linha, refeita] = [pago, agora].map(r => ({ ...r, lancamentos: UMA_HORA }))
  expect(comparar({ linha: paga(linha), agora: hoje(refeita) })).toMatchObject({
    propostas: [{ natureza: 'horaExtraAnterior', valorCentavos: proposto }],
    aMaoCentavos,
  })
})

/**
 * The base case pays 500,00 of salary difference for May on 20 June, to someone whose May had an
 * INSS base of 8400,00, close to the ceiling. Each test overrides just what it studies.
 */
const complementar = (mudancas: Partial<Parameters<typeof linhaDaComplementar>[0]>) =>
  linhaDaComplementar(
    {
      competencia: '2026-05',
      pagamentoEm: '2026-06-20',
      fgtsPct: 8,
      inssPatronalPct: 28.8,
      linha: paga({ baseInssCentavos: 8400_00 }),
      propostas: [{ natureza: 'diferencaSalarial', valorCentavos: 500_00, motivo: 'dissídio' }],
      ...mudancas,
    },
    fonteDaBase(),
  )

test('o INSS da complementar para no teto, contando as férias e as complementares anteriores', () => {
  // Only 75,55 of the 500,00 fits under the INSS ceiling, and 14% of that is 10,58. The net is
  // 500,00 − 10,58 = 489,42. The cost adds 8% of FGTS and 28,8% of employer INSS on the whole
  // amount: 500,00 + 40,00 + 144,00 = 684,00.
  expect(complementar({}).linha).toMatchObject({ inssCentavos: 10_58, liquidoCentavos: 489_42, custoCentavos: 684_00 })
  const anteriores = { baseInssCentavos: 500_00, inssCentavos: 10_58 }
  expect(complementar({ jaComplementado: anteriores }).linha?.inssCentavos).toBe(0)
  // The 3000,00 of the folha and the 5400,00 of vacation add up to the same 8400,00, so the result
  // has to be the same 10,58.
  const ferias = { recibos: [], inssDoMesCentavos: 0, inssRetidoCentavos: 0, baseInssCentavos: 5400_00, dias: 20 }
  expect(complementar({ linha: paga({ baseInssCentavos: 3000_00, ferias }) }).linha?.inssCentavos).toBe(10_58)
})

// INSS is settled for the month as a whole and not per payment. On top of 3800,00, two
// complementares of 500,00 owe 554,27 at 12% and 445,73 at 14%, or 128,91; the remaining one
// already withheld 70,00, which leaves 58,91. In the second case the cancelled one had withheld
// 192,58, but this payment withholds 37,50, which is 7,5% of its own 500,00.
test.each([
  // Uma primeira, de R$ 500,00, ficou com a faixa de 12%, e a segunda com a de 14%.
  [
    'a que ficou com a faixa de cima deixa a de baixo a esta',
    {},
    { baseInssCentavos: 500_00, inssCentavos: 70_00 },
    58_91,
  ],
  // A folha fechou de novo contando com uma que passava do teto.
  [
    'a folha deixou de reter o que a cancelada retinha',
    { baseInssCentavos: 8400_00, jaComplementado: { baseInssCentavos: 3000_00, inssCentavos: 192_58 } },
    undefined,
    37_50,
  ],
])('depois de uma complementar cancelada, o INSS do mês acerta-se na seguinte: %s', (_, r, jaComplementado, inss) => {
  const linha = paga({ baseInssCentavos: 3800_00, ...r })
  expect(complementar({ linha, jaComplementado }).linha?.inssCentavos).toBe(inss)
})

// Tax given back in this same complementar no longer counts as withheld. With 400,00 withheld and
// 400,00 returned, the tax on the salary difference must equal that of someone who had nothing
// withheld.
test('o imposto devolvido na complementar não abate o que ela mesma deve reter', () => {
  const daFolha = { rendimentosCentavos: 4900_00, inssCentavos: 500_00, origem: 'folha de maio' }
  const imposto = (irrfCentavos: number, devolvidoCentavos: number) =>
    complementar({
      linha: paga({ competenciaIrrf: '2026-06' }),
      outrosNoMes: [{ ...daFolha, irrfCentavos }],
      propostas: [
        { natureza: 'diferencaSalarial', valorCentavos: 1500_00, motivo: 'dissídio' },
        { natureza: 'estornoIrrfAnterior', valorCentavos: devolvidoCentavos, motivo: 'desligamento desfeito' },
      ],
    }).linha?.irrfCentavos
  // Without this check the next equality could pass with zero on both sides and prove nothing.
  expect(imposto(0, 0)).toBeGreaterThan(0)
  expect(imposto(400_00, 400_00)).toBe(imposto(0, 0))
})

// Ten days are sold on a pay that rises from 3900,00 to 4290,00, periculosidade included: 390,00 /
// 30 × 10 = 130,00, and with the extra third 173,33. With insalubridade, which does not follow the
// salary, just the 300,00 counts, giving 133,33.
test('o dissídio posterior às férias deve também os dias vendidos, e sobre eles nada se retém', () => {
  const aumento = { aPartirDe: '2026-06-10', dtEf: '2026-05-01', motivo: 'dissidio', em: '2026-06-10T12:00:00Z' }
  const salarios = { antes: { salarioCentavos: 3000_00 }, muda: { salarioCentavos: 3300_00 } }
  const ficha = {
    id: 'ana',
    nome: 'Ana',
    salarioCentavos: 3300_00,
    vigenciasContratuais: [{ ...aumento, ...salarios }],
  }
  const devido = (
    inicio: string,
    pagoEm: string,
    remuneracaoBaseCentavos = 3900_00,
    insalubridade = 0,
    quando: Partial<ReciboDeFeriasDoMes> = {},
  ) => {
    const recibos = [{ inicio, pagoEm, ...quando, diasAbono: 10, remuneracaoBaseCentavos } as ReciboDeFeriasDoMes]
    const ferias = { recibos, inssDoMesCentavos: 0, inssRetidoCentavos: 0, baseInssCentavos: 0, dias: 20 }
    const percentuais = { periculosidade: insalubridade ? 0 : 30, insalubridade, adiantamentoQuinzenal: 0 }
    const remuneracaoMensal = insalubridade ? 3600_00 : 3900_00
    const linha = { ...paga({ ferias, percentuais, remuneracaoMensal }), salarioContratualCentavos: 3000_00 }
    return abonoDevido(ficha, linha, '2026-05')
  }
  // A vacation paid the day after the raise was registered already includes it, so it owes
  // nothing.
  expect([devido('2026-05-04', '2026-04-30'), devido('2026-05-04', '2026-06-11')]).toEqual([173_33, 0])
  // When payment and registration fall on the same day, the dates cannot tell which came first.
  // The salary written in the receipt decides: 3000,00 still owes, 3300,00 does not, and a receipt
  // without the salary is treated as owing nothing.
  const noMesmoDia = (insalubridade: number) =>
    [3000_00, 3300_00, undefined].map(salarioCentavos =>
      devido('2026-05-04', '2026-06-10', 3900_00, insalubridade, { salarioCentavos }),
    )
  expect(noMesmoDia(0)).toEqual([173_33, 0, 0])
  expect(noMesmoDia(40)).toEqual([133_33, 0, 0])
  // Pagas em abril e registradas depois do aumento: o recibo já o tem.
  expect(devido('2026-05-04', '2026-04-30', 4290_00, 0, { calculadoEm: '2026-06-11' })).toBe(0)
  // Pagas com ele, que depois se desfez e se registrou outra vez.
  expect(devido('2026-05-04', '2026-04-30', 4290_00, 0, { salarioCentavos: 3300_00 })).toBe(0)
  const abono = { natureza: 'abonoAnterior', valorCentavos: 173_33, motivo: '' } as const
  // Net and cost are both equal to the amount itself, which shows that no INSS, income tax, FGTS
  // or employer charge was applied.
  expect(complementar({ propostas: [abono] }).linha).toMatchObject({ liquidoCentavos: 173_33, custoCentavos: 173_33 })
})

// The produced line is then fed back as an earlier complementar. Its 6000,00 must count as income
// for a later payment in June, while adding nothing to the base from which the INSS bands are
// continued.
test('a dobra das férias paga imposto numa complementar, e nem INSS nem FGTS', () => {
  const dobra = { natureza: 'dobraAnterior', valorCentavos: 6000_00, motivo: '' } as const
  const { linha } = complementar({ propostas: [dobra] })
  expect(linha).toMatchObject({ inssCentavos: 0, fgtsCentavos: 0, custoCentavos: 6000_00 })
  expect(linha!.irrfCentavos).toBeGreaterThan(0)
  // O que depois se pagar no mesmo mês soma-a, e as faixas do INSS não.
  const doMes = { competencia: '2026-05', pagamentoEm: '2026-06-20', canceladaEm: null, linhas: [linha] }
  const complementares = [doMes as unknown as FolhaComplementar]
  const pagos = { mesDoPagamento: '2026-06', funcionarioId: 'ana', func: {}, fechadas: [], rescisoes: [] }
  const [somada] = outrosPagamentosNoMes({ ...pagos, complementares, doMesmoEmpregador: () => true })
  expect(somada!.rendimentosCentavos).toBe(6000_00)
  expect(jaComplementado(complementares, 'ana')!.baseInssCentavos).toBe(0)
})

// There is no change of salary here, just an adicional of 30% learnt later. The pay should have
// been 3900,00 and not 3000,00: 900,00 / 30 × 10 = 300,00, and 400,00 with the third. A receipt
// already calculated on 3900,00 owes 0.
test('o adicional que só se soube depois das férias também se deve pelos dias vendidos', () => {
  const recibo = { inicio: '2026-05-04', pagoEm: '2026-04-30', diasAbono: 10, salarioCentavos: 3000_00 }
  const devido = (remuneracaoBaseCentavos: number) => {
    const recibos = [{ ...recibo, remuneracaoBaseCentavos } as ReciboDeFeriasDoMes]
    const ferias = { recibos, inssDoMesCentavos: 0, inssRetidoCentavos: 0, baseInssCentavos: 0, dias: 20 }
    const comPericulosidade = (_: string, salario: number) => salario * 1.3
    return abonoDevido({ id: 'ana', nome: 'Ana' }, paga({ ferias }), '2026-05', [], comPericulosidade)
  }
  expect([devido(3000_00), devido(3900_00)]).toEqual([400_00, 0])
})

const DEZEMBRO = {
  remuneracaoMensal: 3000_00,
  percentuais: { periculosidade: 0, insalubridade: 0, adiantamentoQuinzenal: 0 },
}
/**
 * The spread keeps the other percentages at zero and changes just the periculosidade, matching a
 * pay of 3000,00 × 1,3 = 3900,00.
 */
const COM_PERICULOSIDADE = { remuneracaoMensal: 3900_00, percentuais: { ...DEZEMBRO.percentuais, periculosidade: 30 } }

// De R$ 3.000,00 para R$ 3.300,00, com efeito em novembro; o 13º fechou no dia 18 de dezembro.
test.each<[string, bruto: number, r: Partial<ResultadoDaFolha>, mudanca: object, devido: number]>([
  ['o ano inteiro', 3000_00, DEZEMBRO, {}, 300_00],
  ['seis avos', 1500_00, DEZEMBRO, {}, 150_00],
  ['com R$ 600,00 de médias, que valem a mesma hora', 3600_00, DEZEMBRO, {}, 360_00],
  ['com periculosidade', 3900_00, COM_PERICULOSIDADE, {}, 390_00],
  ['com insalubridade, que não sobe', 3324_20, { ...DEZEMBRO, remuneracaoMensal: 3324_20 }, {}, 300_00],
  ['registrado antes de o 13º fechar', 3000_00, DEZEMBRO, { em: '2026-12-10T12:00:00Z' }, 0],
  ['com efeito só em janeiro', 3000_00, DEZEMBRO, { aPartirDe: '2027-01-01', dtEf: '2027-01-01' }, 0],
])('o aumento que veio depois do 13º: %s', (_, brutoCentavos, r, mudanca, devido) => {
  // Registered on 22 December, after the 13º closed on the 18th, with effect from November. Both
  // dates matter: registered on the 10th, it was already in the 13º, and with effect from January
  // it does not reach that year.
  const aumento = { aPartirDe: '2026-12-22', dtEf: '2026-11-01', motivo: 'dissidio', em: '2026-12-22T12:00:00Z' }
  const salarios = { antes: { salarioCentavos: 3000_00 }, muda: { salarioCentavos: 3300_00 } }
  const vigenciasContratuais = [{ ...aumento, ...salarios, ...mudanca }]
  const ficha = { id: 'ana', nome: 'Ana', salarioCentavos: 3300_00, vigenciasContratuais }
  const linha = { ...paga(r), salarioContratualCentavos: 3000_00 }
  // The part that follows the salary grows by 10%: 3600,00 with averages owes 360,00, and 1500,00
  // for six avos owes 150,00. In the insalubridade row the 324,20 above the salary stays fixed, so
  // the answer is 300,00 and not 332,42.
  expect(decimoDevido(ficha, linha, '2026-12', { brutoCentavos, fechadaEm: '2026-12-18T12:00:00Z' })).toBe(devido)
})

// Here no dated change exists, so the salary kept with the 13º is what reveals the mistake. A
// correction upwards from 3000,00 to 3300,00 owes 300,00; one downwards to 2900,00 gives 0 and not
// a negative amount.
test('o salário digitado errado, corrigido depois do 13º, também o deve', () => {
  const decimo = { brutoCentavos: 3000_00, fechadaEm: '2026-12-18T12:00:00Z', salarioCentavos: 3000_00 }
  const linha = { ...paga(DEZEMBRO), salarioContratualCentavos: 3000_00 }
  const devido = (salarioCentavos: number) =>
    decimoDevido({ id: 'ana', nome: 'Ana', salarioCentavos }, linha, '2026-12', decimo)
  expect([devido(3300_00), devido(2900_00)]).toEqual([300_00, 0])
})

// The tax is recalculated on both payments of June together and comes to 1267,05; taking off the
// 1132,45 already withheld leaves 134,60. The explanation has to name the month of payment, June,
// and not May.
test('o IRRF soma a folha paga no mesmo mês e abate o que ela reteve', () => {
  const folha = { rendimentosCentavos: 8400_00, inssCentavos: 977_51, irrfCentavos: 1132_45, origem: 'folha' }
  expect(complementar({ outrosNoMes: [folha] }).linha).toMatchObject({
    irrfCentavos: 134_60,
    irrfComo: 'IRRF de 06/2026 (mês do pagamento), somado a: folha — já retido R$ 1132,45',
  })
})

/**
 * Prepares a March complementar paid in June for someone whose May salary was also paid in June.
 * The dependants and the pension have been in force only since April, so the contract seen in
 * March has neither, while the tax belongs to the month of payment.
 */
function complementarDeMarco(
  propostas: PropostaDeDiferenca[],
  pagamentoEm = '2026-06-20',
  pagos: Partial<Pagamentos> = {},
) {
  const desdeAbril = { ate: '2026-03-31', valor: 0 }
  const ana: Funcionario = {
    id: 'ana',
    nome: 'Ana',
    dependentesIrrf: 2,
    pensaoAlimenticiaCentavos: 500_00,
    anteriores: ['dependentesIrrf', 'pensaoAlimenticiaCentavos'].map(campo => ({ campo, ...desdeAbril })),
  }
  const deducoes = { dependentes: 2, pensaoCentavos: 500_00 }
  const salario = { competencia: '2026-06', brutoCentavos: 8400_00, inssCentavos: 977_51, ...deducoes }
  // The tax withheld from the May salary comes from the same table the complementar uses, so the
  // expected amounts depend just on what is added later.
  const irrf = irrfDoMes(salario, fonteDaBase()).centavos
  const folha = (competencia: string, pagamentoEm: string) => {
    const linhas = [paga({ proventos: 8400_00, baseInssCentavos: 8400_00, inss: 977_51, irrf })]
    return { competencia, pagamentoEm, empresaId: 'e', linhas } as unknown as FolhaFechada
  }
  return linhaComplementarDaPessoa({ funcionarioId: 'ana', empresaId: 'e', propostas } as PessoaComDiferencas, {
    contexto: {
      quadro: new Map([['ana', noContratoDoMes(ana, '2026-03')]]),
      encargosDe: () => encargosDaEmpresa([], {}, 'e'),
      baseLegal: fonteDaBase(),
      empresas: [],
      registros: { funcionarios: [ana] },
    } as unknown as ContextoDaFolha,
    fechada: folha('2026-03', '2026-04-06'),
    pagamentoEm,
    acertos: new Map(),
    pagamentos: { fechadas: [folha('2026-05', '2026-06-05')], complementares: [], rescisoes: [], ...pagos },
    podeAfastamento: false,
    comAfastamento: new Set(),
  })
}

const AUMENTO_DE_MARCO: PropostaDeDiferenca = { natureza: 'diferencaSalarial', valorCentavos: 1000_00, motivo: '' }
const IMPOSTO_DE_MARCO: PropostaDeDiferenca = { natureza: 'estornoIrrfAnterior', valorCentavos: 100_00, motivo: '' }

test('a complementar de março paga em junho conta os dependentes de junho e a pensão que o salário de maio descontou', () => {
  // Acima do teto do INSS e da redução, paga só os 27,5% do que recebe a mais.
  expect(complementarDeMarco([AUMENTO_DE_MARCO]).linha).toMatchObject({ inssCentavos: 10_58, irrfCentavos: 272_09 })
})

// Tax that was returned stops counting as withheld, whichever way it went back. The 100,00
// returned for May raises the tax from 272,09 to 372,09, and a cancelled return leaves it at
// 272,09.
test('o imposto de maio que já se devolveu, lançado ou noutra complementar, não abate o desta', () => {
  const devolucao = { ...IMPOSTO_DE_MARCO, ...{ funcionarioId: 'ana', referencia: '2026-05', situacao: 'ativo' } }
  const linhas = [{ funcionarioId: 'ana', verbas: [IMPOSTO_DE_MARCO] }]
  const daOutra = { competencia: '2026-05', pagamentoEm: '2026-07-01', canceladaEm: null, linhas }
  const imposto = (pagos: object) => complementarDeMarco([AUMENTO_DE_MARCO], '2026-06-20', pagos).linha?.irrfCentavos
  expect(imposto({ devolucoes: [devolucao] })).toBe(372_09)
  expect(imposto({ devolucoes: [{ ...devolucao, situacao: 'cancelado' }] })).toBe(272_09)
  expect(imposto({ complementares: [daOutra] })).toBe(372_09)
})

// Tax withheld in December can be returned only by a payment made in that same year. The December
// folha never qualifies, because its complementar has to be paid after the original month, which
// already means January.
test.each([
  ['a folha de novembro, antes do fim do ano', '2026-11', '2026-12-29', true],
  ['a de novembro, já no ano seguinte', '2026-11', '2027-01-04', false],
  ['a de dezembro paga em dezembro, que só tem complementar em janeiro', '2026-12', '2026-12-29', false],
])('o imposto retido em dezembro ainda se devolve numa complementar: %s', (_, mes, dia, cabe) =>
  expect(aindaCabeNumaComplementar(paga({ competenciaIrrf: '2026-12' }), mes, dia)).toBe(cabe),
)

// The last case shows that the refusal is partial: the salary difference keeps its line, the tax
// is left out, and the reason still comes along. When the tax is the only proposal, there is no
// line at all.
test('a complementar paga noutro ano não devolve o imposto deste', () => {
  const pagaEm = (dia: string, ...propostas: PropostaDeDiferenca[]) => {
    const { linha, motivo } = complementarDeMarco(propostas, dia)
    return [linha?.verbas.map(({ natureza }) => natureza), motivo]
  }
  const recusa = expect.stringContaining('mesmo ano')
  expect(pagaEm('2026-12-31', IMPOSTO_DE_MARCO)).toEqual([['estornoIrrfAnterior'], null])
  expect(pagaEm('2027-01-04', IMPOSTO_DE_MARCO)).toEqual([undefined, recusa])
  expect(pagaEm('2027-01-04', AUMENTO_DE_MARCO, IMPOSTO_DE_MARCO)).toEqual([['diferencaSalarial'], recusa])
})

test('a falta e o abono não são rendimento: quem fica abaixo do limite continua isento ao somar os pagamentos do mês', () => {
  // The falta lowers the income: 5100,00 − 170,00 = 4930,00. The abono counts as zero, so with
  // 50,00 more the month reaches 4980,00, under the 5000,00 limit. Using the gross earnings, or
  // adding the 300,00, would pass it.
  const r = { proventos: 5100_00, descontoFaltas: 170_00, baseInssCentavos: 4930_00, baseIrrfCentavos: 4322_80 }
  const abono = { natureza: 'abonoAnterior', rotulo: '', valorCentavos: 300_00, motivo: '' } as const
  const paguei = { pagamentoEm: '2026-06-05', competencia: '2026-05' }
  const linha = { funcionarioId: 'ana', verbas: [abono], brutoCentavos: 300_00, inssCentavos: 0, irrfCentavos: 0 }
  const outrosNoMes = outrosPagamentosNoMes({
    mesDoPagamento: '2026-06',
    funcionarioId: 'ana',
    func: {},
    doMesmoEmpregador: () => true,
    fechadas: [{ ...paguei, linhas: [paga(r)] } as unknown as FolhaFechada],
    complementares: [{ ...paguei, numero: 1, canceladaEm: null, linhas: [linha] } as unknown as FolhaComplementar],
    rescisoes: [],
  })
  expect(outrosNoMes.map(({ rendimentosCentavos }) => rendimentosCentavos)).toEqual([4930_00, 0])
  const propostas = [{ natureza: 'diferencaSalarial', valorCentavos: 50_00, motivo: '' } as const]
  expect(complementar({ outrosNoMes, propostas }).linha?.irrfCentavos).toBe(0)
})

// A null line comes with its reason: a proposal that only takes money away, a payment date still
// inside the original month, or an empty list of proposals.
test.each([
  [{ propostas: comparar({ agora: COM_FALTA }).propostas }, 'art. 462'],
  [{ pagamentoEm: '2026-05-31' }, 'DEPOIS do mês original'],
  [{ propostas: [] }, 'Nada a pagar'],
])('não há linha complementar: %#', (mudancas, motivo) =>
  expect(complementar(mudancas)).toMatchObject({ linha: null, motivo: expect.stringContaining(motivo) }),
)

// Ana left company a after January, and b has February and March closed, so April is the first
// month that can receive her difference. The other person is not in the records and stays with a,
// where February is still open; that a never closed it does not hold Ana back.
test('quem se transferiu recebe a diferença na primeira folha aberta da empresa nova, ainda que a antiga não feche mais', () => {
  const fechada = (competencia: string, empresaId: string) => ({
    id: `${competencia}__${empresaId}`,
    competencia,
    empresaId,
  })
  const fechadas = [fechada('2026-01', 'a'), fechada('2026-02', 'b'), fechada('2026-03', 'b')] as CabecalhoDaFolha[]
  const ana = { id: 'ana', empresaId: 'b', empresasAnteriores: [{ empresaId: 'a', ate: '2026-01' }] }
  const mes = { fechadas, hoje: '2026-05-10', registros: { funcionarios: [ana] } } as unknown as ContextoDaFolha
  const destino = (funcionarioId: string) => mesQueRecebe(mes, fechadas[0]!, { funcionarioId })
  expect(['ana', 'outra'].map(destino)).toEqual(['2026-04', '2026-02'])
})

// The last change has to come after three dates. 'antes' changed on the 1st, before the closing on
// the 2nd; 'dispensada' on the 10th, before her dismissal on the 12th; 'acertada' on the 10th,
// before the entry of the 11th. 'voltou' changed on the 15th, after the dismissal, and returns to
// the list.
test('só se revê quem mudou depois do fechamento, da dispensa e do último acerto', () => {
  const dispensa = { em: '2026-06-12', por: '', porUid: '', motivo: '', assinatura: '' }
  const recado = (funcionarioId: string, dia: string, resto = {}) => ({
    id: funcionarioId,
    funcionarioId,
    competencia: '2026-05',
    ultimaMudancaEm: `2026-06-${dia}`,
    ...resto,
  })
  const aRever = pessoasARever({
    recados: [
      recado('antes', '01'),
      recado('dispensada', '10', { dispensa }),
      recado('voltou', '15', { dispensa }),
      recado('acertada', '10'),
    ],
    competenciaAtual: '2026-06',
    fechadoEm: () => '2026-06-02',
    ultimoLancamentoDaOrigem: (_, id) => (id === 'acertada' ? '2026-06-11' : null),
  })
  expect(aRever).toEqual([{ competencia: '2026-05', pessoas: ['voltou'] }])
})

// Both companies closed May, but Ana belonged to norte until that month. The screen with no
// company chosen and the one of norte give the closing of norte; the screen of sul gets null, so
// the change is not announced there.
test('o mês pago que mudou diz-se na empresa que então pagava a pessoa, e não na de agora', () => {
  const daqui = { id: 'ana', empresaId: 'sul', empresasAnteriores: [{ empresaId: 'norte', ate: '2026-05' }] }
  const fechada = (mes: string, empresaId: string) => ({ id: `${mes}__${empresaId}`, fechadaEm: `${mes} ${empresaId}` })
  const fechadas = ['norte', 'sul'].map(empresa => fechada('2026-05', empresa)) as CabecalhoDaFolha[]
  const contexto = {
    quadro: new Map([['ana', daqui as Funcionario]]),
    empresaDe: ({ empresaId = '' }: Pick<Funcionario, 'empresaId'>) => empresaId,
    fechadas,
  }
  const nasTelas = ['', 'norte', 'sul'].map(empresaId => quandoFechou({ ...contexto, empresaId })('2026-05', 'ana'))
  expect(nasTelas).toEqual(['2026-05 norte', '2026-05 norte', null])
})

// Each of the two people had 900,00 withheld where 850,00 was due, so the sentence adds up 2 ×
// 50,00 = 100,00. The INSS change touches one person and is not turned into a sentence.
test('o que a tabela nova mudou no 13º de várias pessoas diz-se uma vez, e o que mudou a uma só fica com ela', () => {
  const doDecimo = { rotulo: '13º', de: 900_00, para: 850_00, deTodos: 'decimo' as const }
  const daFolha = { rotulo: 'INSS', de: 300_00, para: 310_00, deTodos: 'folha' as const }
  const pessoas = [[doDecimo], [doDecimo, daFolha], []].map((outras, i) => ({
    ...{ funcionarioId: `${i}`, funcionarioNome: '', salarioDeHoje: false, saiuDaConta: false, faltasComBatidas: [] },
    ...{ propostas: [], jaLancadoCentavos: 0, aMaoCentavos: 0, empresaId: 'e1', outras },
  }))
  const { frases, soIsso, deCadaUma } = separarOQueEDeTodos(pessoas, '2026-12')
  expect(frases).toEqual([expect.stringMatching(/o 13º de 2026 .* a 2 pessoas reteve-se R\$\s100,00 a mais\. .*13º/)])
  // Someone with nothing beyond the shared change leaves the individual list. The second person
  // stays with her INSS alone, and the third, who has no notes, stays as she was.
  expect(soIsso).toEqual([pessoas[0]])
  expect(deCadaUma).toEqual([{ ...pessoas[1], outras: [daFolha] }, pessoas[2]])
})
