/*
 * Checks the limit rules from end to end in memory: evaluation, sentences, payment warnings,
 * client revenue, validation and the saved record. Small builders supply a valid limit, expense,
 * invoice and month, and each test overrides only the fields it is about. Unless a case says
 * otherwise, the scene is a post with a ceiling of 1.000,00, seen on 15 June 2025. Amounts are
 * integers in cents, with the underscore marking the decimal places.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { Compra } from '../comprar/tipos'
import { avaliarLimites } from './avaliarLimites'
import { avisosDePagamentoPorLimite } from './avisosDePagamentoPorLimite'
import { descreverLimite } from './descreverLimite'
import { ehGastoEssencial } from './ehGastoEssencial'
import { gastoSemLimite } from './gastoSemLimite'
import { receitaDoCliente } from './receitaDoCliente'
import { registroDoLimite } from './registroDoLimite'
import type { DadosDoMes, LimiteDeGasto } from './tipos'
import { validarLimite } from './validarLimite'

/**
 * By default watches post 'p' with 1.000,00 a month; later fields win, so spreading DO_CLIENTE
 * turns it into a client limit of 30% of revenue.
 */
const limite = (resto?: Partial<LimiteDeGasto>) => ({
  ...({ id: 'l', escopo: 'posto', alvoId: 'p', alvoNome: 'Portaria', tipo: 'valor', valorCentavos: 1_000_00 } as const),
  ...resto,
})
const DO_CLIENTE = { escopo: 'cliente', alvoId: 'c', tipo: 'percentual-da-receita', percentual: 30 } as const
const conta = (valorCentavos: number, resto?: Partial<Despesa>): Despesa => ({
  id: 'd',
  status: 'Pendente',
  dataCompetencia: '2025-06-01',
  categoriaId: 'cus-uniforme',
  postoId: 'p',
  valorCentavos,
  ...resto,
})
const fatura = (competencia: string, valorCentavos: number) =>
  ({ id: competencia, clienteId: 'c', status: 'Paga', competencia, valorCentavos }) as Fatura
/**
 * Starts in the middle of June, yet the cases below expect the full 1.000,00 as June revenue and
 * nothing from it in May.
 */
const contratos = [{ id: 'k', clienteId: 'c', valorMensalCentavos: 1_000_00, vigenciaInicio: '2025-06-15' } as Contrato]
const dados = (resto: Partial<DadosDoMes>): DadosDoMes => ({
  limites: [limite()],
  despesas: [],
  postos: [{ id: 'p', nome: 'Portaria', clienteId: 'c' }],
  mes: '2025-06',
  hoje: '2025-06-15',
  ...resto,
})
/**
 * The currency text may hold no-break spaces, which `\s` also matches; making them plain lets the
 * expected strings be typed normally.
 */
const semEspacoDuro = (texto = '') => texto.replace(/\s/g, ' ')
const contasFixas = [
  { id: 'f', descricao: 'Rádio', postoId: 'p', valorCentavos: 950_00, diaVencimento: 5, vigenciaInicio: '2025-01' },
]

// The first two cases keep investments and other categories out of the total. With 750,00 spent by
// the 15th the pace is 50,00 a day, which reaches 1.000,00 on day 20. On the 9th, 805,00 would
// project to about 2.683,00, yet only 'atencao' is expected that early. A fixed bill still to be
// entered adds its 950,00, but not once the month is over or the bill has been entered. For the
// client, 400,00 passes 30% of 1.000,00, and 1.200,00 passes the revenue itself.
test.each<[string, Partial<DadosDoMes>, string]>([
  [
    'dentro',
    { despesas: [conta(100_00), conta(9_000_00, { categoriaId: 'inv-bens' })] },
    'R$ 100,00 de R$ 1.000,00 (10%).',
  ],
  ['dentro', { despesas: [conta(2_000_00)], limites: [limite({ categoriaId: 'cus-epi' })] }, 'R$ 0,00 de'],
  ['atencao', { despesas: [conta(805_00)], hoje: '2025-06-09' }, 'já usou 80,5% do limite do mês'],
  ['vai-estourar', { despesas: [conta(750_00)] }, 'o teto acaba por volta do dia 20'],
  ['vai-estourar', { despesas: [conta(100_00)], contasFixas }, 'ainda não lançadas) chega a R$ 1.050,00'],
  ['dentro', { despesas: [conta(100_00)], contasFixas, hoje: '2025-07-01' }, 'R$ 100,00 de R$ 1.000,00 (10%).'],
  ['dentro', { despesas: [conta(700_00, { contaFixaId: 'f', competenciaFixa: '2025-06' })], contasFixas }, '(70%)'],
  ['estourado', { despesas: [conta(400_00)], limites: [limite(DO_CLIENTE)], contratos }, 'teto de R$ 300,00 (30% do'],
  ['deficitario', { despesas: [conta(1_200_00)], limites: [limite(DO_CLIENTE)], contratos }, 'ainda não saiu). Está'],
  [
    'sem-teto',
    { despesas: [conta(1_00)], limites: [limite(DO_CLIENTE)] },
    'o teto de 30% não tem sobre o que calcular',
  ],
])('%s: %#', (situacao, resto, frase) => {
  const [linha] = avaliarLimites(dados(resto)).linhas
  expect(linha!.situacao).toBe(situacao)
  expect(semEspacoDuro(descreverLimite(linha!))).toContain(frase)
})

// The year is counted in twelfths, with the current month in proportion: 24 November is 10,8 of
// 12, or 0,9, and 100.000,00 divided by 0,9 gives 111.111,11. At the end of October the pace lands
// exactly on the ceiling of 120.000,00, which does not count as passing it. In February no pace is
// expected yet.
test.each([
  ['2025-11-24', 'atencao', 111_111_11],
  ['2025-10-31', 'atencao', 120_000_00],
  ['2025-09-30', 'vai-estourar', 133_333_33],
  ['2025-02-27', 'atencao', null],
])('o teto do ano, em %s: %s', (hoje, situacao, ritmoCentavos) => {
  const limites = [limite({ anual: { tipo: 'valor', valorCentavos: 120_000_00 } })]
  // The expense from December 2024 must stay out, or the yearly pace would no longer match to the
  // cent.
  const despesas = [
    conta(100_000_00, { dataCompetencia: '2025-01-01' }),
    conta(1_00, { dataCompetencia: '2024-12-01' }),
  ]
  const { linhas } = avaliarLimites(dados({ limites, despesas, hoje, mes: hoje.slice(0, 7) }))
  expect(linhas[0]).toMatchObject({ situacao: 'dentro', anual: { situacao, ritmoCentavos } })
})

test('o que falta chegar de um pedido pesa no posto e no cliente, nunca no setor', () => {
  // An approved quote of 2.000,00 less 500,00 already received leaves 1.500,00 to come.
  const compra = {
    estado: 'recebido-parcial',
    postoId: 'p',
    centroCustoId: 's',
    aprovadoEm: '2025-05-20',
    cotacaoVencedoraId: 'q',
    cotacoes: [{ id: 'q', valorTotalCentavos: 2_000_00 }],
    recebimentos: [{ valorCentavos: 500_00 }],
  } as Compra
  // Only the first order counts: the second was approved too long before June and the third is
  // still being quoted.
  const compras = [compra, { ...compra, aprovadoEm: '2025-04-01' }, { ...compra, estado: 'cotacao' as const }]
  const limites = [limite(), limite({ id: 'c', ...DO_CLIENTE }), limite({ id: 's', escopo: 'setor', alvoId: 's' })]
  const { linhas } = avaliarLimites(dados({ limites, compras }))
  expect(linhas.map(linha => `${linha.limiteId} ${linha.comprometidoCentavos}`)).toEqual([
    'l 150000',
    'c 150000',
    's 0',
  ])
})

// One case for each source, in order of preference. May has neither invoice nor contract, so it
// averages the three months before it: April has 300,00, March nothing and February 100,00, and
// the empty month is left out of the division, giving 200,00.
test.each([
  ['2025-04', 300_00, 'faturas'],
  ['2025-06', 1_000_00, 'contrato'],
  ['2025-05', 200_00, 'media'],
  ['2025-01', 0, 'nenhuma'],
])('a receita de %s', (mes, centavos, origem) => {
  const faturas = [fatura('2025-02', 100_00), fatura('2025-04', 300_00)]
  // Depois de junho, o contrato passou a outro cliente, e a outro valor.
  const anteriores = ['clienteId', 'valorMensalCentavos'].map(campo => ({
    campo,
    ate: '2025-06-30',
    valor: contratos[0]![campo as keyof Contrato],
  }))
  // The contract now shows another client and 9.000,00, so June yields 1.000,00 for 'c' only if
  // both fields are read from the history.
  const passou = contratos.map(um => ({ ...um, clienteId: 'novo', valorMensalCentavos: 9_000_00, anteriores }))
  expect(receitaDoCliente({ clienteId: 'c', faturas, contratos: passou })(mes)).toEqual({ centavos, origem })
})

test('o que o posto gastou, e o que o contrato dele valia, é do cliente que os tinha no mês', () => {
  // The previous value holds through 30 April, so 'c' has January to April and 'novo' has May
  // onwards.
  const deC = [{ campo: 'clienteId', ate: '2025-04-30', valor: 'c' }]
  const postos = [{ id: 'p', clienteId: 'novo', anteriores: deC }]
  const contrato = { ...contratos[0]!, clienteId: 'novo', vigenciaInicio: '2025-01-01', anteriores: deC }
  const anual = { tipo: 'percentual-da-receita', percentual: 10 } as const
  const limites = ['c', 'novo'].map(alvoId => limite({ ...DO_CLIENTE, id: alvoId, alvoId, anual, modo: 'aprovar' }))
  const despesas = [conta(900_00, { id: 'de-abril', dataCompetencia: '2025-04-01' }), conta(100_00)]
  const doAno = dados({ limites, postos, despesas, contratos: [contrato] })
  const anuais = avaliarLimites(doAno).linhas.map(({ limiteId, anual: ano }) => [
    limiteId,
    ano!.totalCentavos,
    ano!.receitaCentavos,
  ])
  // Four months at 1.000,00 belong to 'c' and two to 'novo', and each expense follows the client
  // of its own month.
  expect(anuais.sort()).toEqual([
    ['c', 900_00, 4_000_00],
    ['novo', 100_00, 2_000_00],
  ])
  // The 900,00 passes both 30% of April's revenue and 10% of the 4.000,00 for the year; the 100,00
  // of 'novo' stays under 300,00 and 200,00.
  expect([...avisosDePagamentoPorLimite(doAno).keys()]).toEqual(['de-abril'])
})

test('o pedido que ainda não chegou pesa no cliente que o posto tem agora; o que não diz o mês não derruba a conta', () => {
  const cotacao = { cotacaoVencedoraId: 'q', cotacoes: [{ id: 'q', valorTotalCentavos: 100_00 }] }
  const compra = { estado: 'aprovado', postoId: 'p', ...cotacao }
  // The second order has no approval date and must still count; both weigh on 'novo', although the
  // first was approved while the post belonged to 'c'.
  const compras = [{ ...compra, aprovadoEm: '2025-05-20' }, compra] as Compra[]
  const postos = [{ id: 'p', clienteId: 'novo', anteriores: [{ campo: 'clienteId', ate: '2025-05-31', valor: 'c' }] }]
  const limites = ['c', 'novo'].map(alvoId => limite({ ...DO_CLIENTE, id: alvoId, alvoId, modo: 'aprovar' }))
  // An expense without an accrual date must neither throw nor produce a warning.
  const doMes = dados({ limites, postos, compras, despesas: [conta(5_00, { dataCompetencia: undefined })] })
  expect(avaliarLimites(doMes).linhas.map(um => [um.limiteId, um.comprometidoCentavos])).toEqual([
    ['c', 0],
    ['novo', 200_00],
  ])
  expect(avisosDePagamentoPorLimite(doMes).size).toBe(0)
})

test('só espera aprovação a conta pendente e não essencial de um limite que a pede; a rateada, uma vez só', () => {
  const parte = { categoriaId: 'cus-epi', postoId: 'p', centroCustoId: null, centavos: 600_00 }
  // The June total for 'p' is 1.202,00: two parts of 600,00, the salary and the approved expense.
  // The last two count towards the ceiling but get no warning, being essential and already
  // approved. The other post and July stay out of the month.
  const despesas = [
    conta(1_200_00, { id: 'rateada', postoId: '', rateio: [parte, parte] }),
    conta(1_00, { id: 'salario', categoriaId: 'cus-salario' }),
    conta(1_00, { id: 'aprovada', aprovadoPor: 'Ana' }),
    conta(1_00, { id: 'alheia', postoId: 'outro' }),
    conta(1_00, { id: 'de-julho', dataCompetencia: '2025-07-01' }),
  ]
  const avisos = (resto: Partial<LimiteDeGasto>) =>
    [...avisosDePagamentoPorLimite(dados({ despesas, limites: [limite(resto)] }))].map(par =>
      semEspacoDuro(par.join(': ')),
    )
  expect(avisos({ modo: 'avisar' })).toEqual([])
  expect(avisos({ modo: 'aprovar', ativo: false })).toEqual([])
  // Both parts of the split expense hit the same limit, yet it shows up once, because warnings are
  // keyed by expense.
  expect(avisos({ modo: 'aprovar' })).toEqual([
    'rateada: Portaria passou do teto em 06/2025 (R$ 1.202,00 de R$ 1.000,00) — este pagamento precisa de aprovação.',
  ])
  // July alone has spent 1,00, so only the yearly ceiling can hold it: 1.203,00 from January to
  // July against 1.100,00.
  expect(avisos({ modo: 'aprovar', anual: { tipo: 'valor', valorCentavos: 1_100_00 } })[1]).toContain(
    'de-julho: Portaria passou do teto do ANO (R$ 1.203,00 de R$ 1.100,00 de janeiro a 07/2025)',
  )
})

// Only the name is given, so the result rests on the text pattern. The last name contains "pis"
// and "luz" inside longer words and must not match.
test.each([
  ['13º', true],
  ['Vale - Transporte', true],
  ['ISS retido', true],
  ['Conta de LUZ', true],
  ['Comissões', false],
  ['Piso e luzes', false],
])('"%s" é essencial: %s', (nome, essencial) => expect(ehGastoEssencial({}, nome)).toBe(essencial))

test('o pedido de vales, que não diz posto, gasta do limite de cada posto em que se reparte', () => {
  // The order itself names no post, so its 1.000,00 is charged by its parts; the 300,00 marked
  // 'sem-posto' reaches no limit and counts as lacking a cost center.
  const rateio = [
    { postoId: 'p', centavos: 700_00 },
    { postoId: 'sem-posto', centavos: 300_00 },
  ]
  const beneficioPedido = { competencia: '2025-06', beneficio: 'vt', carregarCentavos: 0, taxaCentavos: 0, rateio }
  const vales = conta(1_000_00, { postoId: '', categoriaId: 'cus-vt', beneficioPedido })
  const { linhas, cobertura } = avaliarLimites(dados({ despesas: [vales] }))
  expect([linhas[0]!.realizadoCentavos, cobertura.semCentroDeCustoCentavos]).toEqual([700_00, 300_00])
})

test('gasta sem limite quem não tem um ligado e de todas as categorias; o setor leva o gasto sozinho', () => {
  const despesas = [conta(100_00), conta(300_00, { centroCustoId: 's' }), conta(100_00, { postoId: '' })]
  // The post's limit covers a single category, so the post is still listed; the client's covers
  // everything, so the client is not.
  const doMes = dados({ despesas, limites: [limite({ categoriaId: 'cus-epi' }), limite(DO_CLIENTE)] })
  expect(gastoSemLimite(doMes)).toMatchObject([
    { alvoNome: 'Setor interno', gastoCentavos: 300_00 },
    { alvoNome: 'Portaria', gastoCentavos: 100_00, lancamentos: 1 },
  ])
  // Of 500,00 in all, only the 100,00 without post or sector is uncovered.
  expect(avaliarLimites(doMes).cobertura).toMatchObject({ pct: 80, lancamentosSemCentroDeCusto: 1 })
})

// A percentage needs a client as target and may not exceed 100. A yearly amount below the monthly
// one is refused, but only when both are amounts: the first case accepts one cent a year beside a
// monthly percentage.
test.each<[Partial<LimiteDeGasto>, string[]]>([
  [{ ...DO_CLIENTE, anual: { tipo: 'valor', valorCentavos: 1 } }, []],
  [{ alvoId: '', valorCentavos: 0 }, ['alvo', 'valor']],
  [{ tipo: 'percentual-da-receita', percentual: 101 }, ['tipo', 'percentual']],
  [{ anual: { tipo: 'percentual-da-receita' } }, ['tipo', 'percentual']],
  [{ anual: { tipo: 'valor', valorCentavos: 999_99 } }, ['valor']],
])('validar %j', (resto, campos) => expect(validarLimite(limite(resto)).map(({ campo }) => campo)).toEqual(campos))

test('o registro põe o alerta na faixa e guarda as vinte últimas gravações', () => {
  const gravar = (resto: Partial<LimiteDeGasto>, antigo?: LimiteDeGasto) =>
    registroDoLimite(limite(resto), { em: antigo ? 'depois' : 'antes', por: 'Ana' }, antigo)
  // The alert is held between 10 and 99, and zero counts as not filled in, which gives 80.
  expect([5, 150, 0].map(alertaPct => gravar({ alertaPct }).alertaPct)).toEqual([10, 99, 80])
  let atual = gravar({ modo: 'aprovar', alertaPct: 90, valorCentavos: 5_00 }, gravar({}))
  expect(atual.historico!.map(({ resumo }) => semEspacoDuro(resumo))).toEqual([
    'teto R$ 1.000,00 por mês → R$ 5,00 por mês; passou a pedir aprovação; alerta 80% → 90%',
    'criado: R$ 1.000,00 por mês',
  ])
  // Twenty more saves push out the two earlier entries, the creation included; the creation date
  // survives because it is kept outside the history.
  for (let i = 0; i < 20; i++) atual = gravar(atual, atual)
  expect(atual.historico!.map(({ resumo }) => resumo)).toEqual(Array(20).fill('gravado sem mudança'))
  expect(atual.criadoEm).toBe('antes')
})
