/*
 * Covers the comparison of scales from end to end: fitting a scale to a posto, pricing and ranking
 * the options, explaining the differences, and handing the chosen one to a proposal through the
 * address. Other cases cover how an existing posto fills the scenario and which convention stays
 * in use. Several tests run the proposal's own pricing on the same input, so a change to either
 * side that makes the two disagree fails here. Dates are fixed in the data, as the results depend
 * on the legal working week in force.
 */
import { describe, expect, it, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { fonteDaBase } from '@/data/base/fonte'
import type { Posto } from '@/escalas/tipos'
import { PRECIFICACAO_PADRAO } from '../precos/parametros'
import { precificarPostos } from '../precos/precificacaoAutomatica'
import { precificarProposta } from '../propostas/precoDaProposta'
import { cenarioDoPosto, diaDaViradaNoPrazo, janelaDosPrevistos } from './cenarioDoPosto'
import { type CustoPorPessoa, compararEscalas, motivosDaDiferenca, type OpcaoDeEscala } from './compararEscalas'
import { convencaoQueAcabou, convencoesDoLugar } from './convencaoNoPreco'
import { encaixeDaEscala, type PostoAComparar, type RegrasDaComparacao } from './encaixeDaEscala'
import {
  type EscalaParaAProposta,
  enderecoDaProposta,
  itensParaAProposta,
  lerDoComparador,
  PARAMETRO_DO_COMPARADOR,
} from './levarParaAProposta'
import { CENARIO_DE_SEMPRE, type Cenario, cenarioPossivel, compararCenario, postoDoCenario } from './useComparacao'

const CARGOS = [{ nome: 'Vigilante', salarioBaseCentavos: 200_000 }]
/**
 * Equal hours stand for 24 hours of cover, the base case for the tests that spread this posto. A
 * test that needs a shorter day overrides `horaFim`.
 */
const POSTO: PostoAComparar = { funcao: 'Vigilante', horaInicio: '07:00', horaFim: '07:00' }
const TODOS = [0, 1, 2, 3, 4, 5, 6]
/**
 * Neutral rules: no holidays, no paid break, fractions of people allowed. Each test turns on just
 * what it measures, so a figure can be traced to a single rule.
 */
const REGRAS: RegrasDaComparacao = {
  pessoasInteiras: false,
  diasDaSemana: TODOS,
  feriados: [],
  feriadoPagoNo12x36: true,
  intervaloPago: false,
}

describe('o encaixe', () => {
  // Merges the overrides into the base posto and rules. The fixed day comes before the change of
  // 2026-12-16 tested further down, which keeps 6x1 free of a serious warning here.
  const encaixe = (tipo: string, posto: Partial<PostoAComparar> = {}, regras: Partial<RegrasDaComparacao> = {}) =>
    encaixeDaEscala(tipo, { ...POSTO, ...posto }, { ...REGRAS, ...regras }, { diaDaJornada: '2026-07-01' })

  // With 12x36, 24 hours make two shifts of 12, and a person working 15 days a month covers half
  // of one, so each shift takes 2 people and the posto 4. A 6x1 day splits into three shifts of 8
  // hours.
  it('reparte as 24 horas em turnos, e cada turno em pessoas', () => {
    expect(encaixe('12x36')).toMatchObject({
      cabe: true,
      titulares: 4,
      diasPorPessoaMes: 15,
      turnos: [
        { inicio: '07:00', fim: '19:00', titulares: 2 },
        { inicio: '19:00', fim: '07:00', titulares: 2 },
      ],
    })
    expect(encaixe('6x1').turnos.map(({ inicio, fim }) => `${inicio}-${fim}`)).toEqual([
      '07:00-15:00',
      '15:00-23:00',
      '23:00-07:00',
    ])
    // One shift of 1440 minutes starts and ends at 07:00, and must not be read as zero length.
    // Working 24 hours in every 96 takes four people.
    expect(encaixe('24x72')).toMatchObject({
      titulares: 4,
      turnos: [{ inicio: '07:00', fim: '07:00', brutoMin: 1440 }],
    })
  })

  // From 07:00 to 23:00 there are 16 hours, which is not a multiple of 12. A missing end time has
  // to give a reason as well, not an exception, because the form can be half filled.
  it('diz por que não cabe, e como resolver', () => {
    expect(encaixe('12x36', { horaFim: '23:00' }).motivo).toBe('16 h por dia não se dividem em plantões de 12 h.')
    expect(encaixe('12x36', {}, { diasDaSemana: [1, 2, 3, 4, 5] }).cabe).toBe(false)
    expect(encaixe('5x2', { horaFim: '' })).toMatchObject({ cabe: false, motivo: 'falta o horário do posto.' })
  })

  it('conta a hora extra, o feriado e o intervalo que se paga', () => {
    // 08:00 to 18:48 is 10h48, less a one-hour break. Five days in seven over a 30-day month give
    // 21.43 days, hence 21.43 overtime hours and as many hours of paid break. Both holidays fall
    // on weekdays: 2 × 9.8 hours ÷ 12 months = 1.63.
    const regras = { diasDaSemana: [1, 2, 3, 4, 5], feriados: ['2026-12-25', '2026-09-07'], intervaloPago: true }
    const { turnos, avisos } = encaixe('5x2', { horaInicio: '08:00', horaFim: '18:48' }, regras)
    // 9h48 de trabalho, uma hora além das 8h48; dois feriados no ano.
    expect(turnos).toMatchObject([{ horasExtrasMes: 21.43, feriadoHorasMes: 1.63, intervaloIndenizadoHorasMes: 21.43 }])
    expect(avisos).toEqual([{ texto: 'Cada pessoa faz 1 h de hora extra por dia, todo dia.', grave: false }])
  })

  it('marca a escala que descumpre a lei do dia', () => {
    const grave = (tipo: string, diaDaJornada: string) =>
      encaixeDaEscala(tipo, POSTO, REGRAS, { diaDaJornada }).avisos.some(aviso => aviso.grave)
    // The first two entries are one day apart, to pin the exact day on which 6x1 becomes a serious
    // breach. 24x48 is already one at the start of the year.
    expect([grave('6x1', '2026-12-15'), grave('6x1', '2026-12-16'), grave('24x48', '2026-01-01')]).toEqual([
      false,
      true,
      true,
    ])
  })
})

describe('a comparação', () => {
  // The 12x36 divisor and the proposal date are set explicitly, so the default for the first and
  // today's date can't shift the results.
  const cfg = { ...PRECIFICACAO_PADRAO, divisor12x36: 220, diaDaProposta: '2026-07-01' }
  const comparar = (escalas: string[], regras: Partial<RegrasDaComparacao> = {}, cargos = CARGOS) =>
    compararEscalas({ escalas, posto: POSTO, regras: { ...REGRAS, ...regras }, cfg, cargos })

  it('compara cada escala uma vez, e acha a mais barata', () => {
    // Blank names are ignored and the repeated 12x36 counts once. Whole people are asked for, so
    // the exact need of 4.53 becomes 5.
    const { escalas, maisBarata, porque } = comparar(['12x36', '', ' ', '12x36', '5x2'], { pessoasInteiras: true })
    expect(escalas.map(({ tipo }) => tipo)).toEqual(['12x36', '5x2'])
    const [doze, cinco] = escalas
    expect(doze).toMatchObject({ pessoasExatas: 4.53, pessoas: 5, comparavel: true })
    // The expected winner is worked out from the costs instead of being written down, so a change
    // in rates doesn't break the test. What it protects is the agreement between costs, winner and
    // stated difference.
    const barata = doze!.custoMensalCentavos! <= cinco!.custoMensalCentavos! ? '12x36' : '5x2'
    expect(maisBarata).toBe(barata)
    expect(porque).toHaveLength(1)
    expect(porque[0]!.diferencaCentavos).toBe(Math.abs(doze!.custoMensalCentavos! - cinco!.custoMensalCentavos!))
  })

  it('a que falta dado, a que não cabe e a fora da lei nunca são a mais barata', () => {
    // A base salary of zero counts as missing: the scale still fits, but its cost is null, and a
    // pending item names the function.
    const semSalario = comparar(['12x36'], {}, [{ nome: 'Vigilante', salarioBaseCentavos: 0 }])
    expect(semSalario).toMatchObject({
      maisBarata: null,
      porque: [],
      escalas: [{ cabe: true, custoMensalCentavos: null, comparavel: false }],
      pendencias: [{ oQueFalta: '"Vigilante" está sem salário base.' }],
    })
    // A scale outside the law still gets a cost, so the user can see it, but it is left out when
    // the cheapest is chosen.
    const foraDaLei = comparar(['24x48', '5x2'])
    expect(foraDaLei.escalas[0]!.custoMensalCentavos).toBeGreaterThan(0)
    expect(foraDaLei.maisBarata).toBe('5x2')
  })

  // The five people already include cover for days off and absences, split 3 and 2 over the
  // shifts. Replacement is then switched on in the proposal settings, and the unit prices must
  // stay equal; if the items lost their mark that cover is included, it would be charged again.
  it('a proposta cobra o mesmo que a comparação: a cobertura não se paga duas vezes', () => {
    const [opcao] = comparar(['12x36'], { pessoasInteiras: true }).escalas
    const itens = itensParaAProposta(opcao!, POSTO)
    expect(itens.map(({ quantidade }) => quantidade)).toEqual([3, 2])
    const comReposicao = { ...cfg, reposicaoNoModoPessoas: true }
    const { linhas } = precificarPostos(itens, CARGOS, comReposicao)
    expect(linhas.map(({ precoUnitarioCentavos }) => precoUnitarioCentavos)).toEqual(
      opcao!.linhas.map(({ precoUnitarioCentavos }) => precoUnitarioCentavos),
    )
  })
})

// Prices the same scenario with and without the radio and subtracts, so the other costs cancel
// out. The gap must be one radio, not one per person. A precision of -1 accepts a difference under
// 5 centavos, which leaves room for rounding.
it('o rádio do posto não se compra para cada pessoa da escala', () => {
  const config = { ...PARAMETROS_DO_DP_PADRAO, cargos: CARGOS }
  const comRadio = (mensalCentavos: number) => {
    const insumos = [{ id: 'r', nome: 'Rádio', por: 'posto', mensalCentavos } as const]
    // Three scales are excluded so that 12x36 is the one left, and index 0 below is certain to be
    // it.
    const cenario = { ...CENARIO_DE_SEMPRE, funcao: 'Vigilante', fim: '19:00', semEscalas: '6x1,5x2,4x2' }
    const pedido = { cenario: { ...cenario, contrato: '2027-01' }, convencoes: [], hoje: '2026-11-30' }
    const { comparacao } = compararCenario({ ...pedido, config: { ...config, comercial: { insumos } } })
    return comparacao.escalas[0]!.custoMensalCentavos!
  }
  expect(comRadio(30_000) - comRadio(0)).toBeCloseTo(30_000, -1)
})

describe('os motivos', () => {
  // Starts from zero in every part of the cost, so only the parts a test passes can produce a
  // reason. The cast is needed because just the fields used by the explanation are filled.
  const opcao = (tipo: string, pessoas: number, porPessoa: Partial<CustoPorPessoa>) => {
    const zerada = Object.fromEntries(
      'salario risco noturno extras dsr feriado encargos valeTransporte refeicao outrosInsumos intervalo'
        .split(' ')
        .map(parte => [`${parte}Centavos`, 0]),
    )
    return { tipo, pessoas, diasPorPessoaMes: 15, porPessoa: { ...zerada, ...porPessoa } } as OpcaoDeEscala
  }

  // Amounts are per person and both options have 2 people: 900 centavos become R$ 18,00, 700
  // become R$ 14,00 and 600 become R$ 12,00. The holiday, at R$ 10,00, would be fourth and is cut,
  // as is the meal at R$ 0,98.
  it('são no máximo três, do maior para o menor', () => {
    const cara = opcao('12x36', 2, {
      feriadoCentavos: 500,
      extrasCentavos: 900,
      refeicaoCentavos: 49,
      intervaloCentavos: 700,
      noturnoCentavos: 600,
    })
    expect(motivosDaDiferenca(cara, opcao('5x2', 2, {}))).toEqual([
      'hora extra da escala: +R$ 18,00',
      'intervalo pago: +R$ 14,00',
      'adicional noturno e DSR: +R$ 12,00',
    ])
  })

  it('só lembram o plantão do feriado quando ele encarece o 12x36', () => {
    // The first option is the dearer one and the second the cheaper. With 0 against 500 the
    // holiday pulls the other way, so the plain label returns even for 12x36, with a typographic
    // minus sign and not a hyphen.
    const frase = (tipo: string, centavos: number, daBarata = 0) =>
      motivosDaDiferenca(
        opcao(tipo, 1, { feriadoCentavos: centavos }),
        opcao('6x1', 1, { feriadoCentavos: daBarata }),
      )[0]
    expect(frase('12x36', 500)).toContain('o plantão do feriado é pago a mais')
    expect(frase('5x2', 500)).toBe('feriado trabalhado: +R$ 5,00')
    expect(frase('12x36', 0, 500)).toBe('feriado trabalhado: −R$ 5,00')
  })
})

// People are rounded up and the earlier shift takes the extra one: 4.2 becomes 5, split 3 and 2.
// With 0.3 there is a single person, and the second shift yields no item at all instead of one
// with quantity zero.
test.each([
  [4.2, [3, 2]],
  [0.3, [1]],
])('%s pessoas em dois turnos: %j', (pessoas, esperado) => {
  const turnos = [
    { inicio: '07:00', fim: '19:00', brutoMin: 720, titulares: 1, horasExtrasMes: 2.6 },
    { inicio: '19:00', fim: '07:00', brutoMin: 720, titulares: 1 },
  ]
  const opcao = { cabe: true, turnos, titulares: 2, tipo: '12x36', pessoas } as OpcaoDeEscala
  const itens = itensParaAProposta(opcao, POSTO)
  expect(itens.map(({ quantidade }) => quantidade)).toEqual(esperado)
  // Overtime goes to the proposal in whole hours, so 2.6 becomes 3. The cover mark must travel
  // with the items, since the people counted already include it.
  expect(itens[0]).toMatchObject({ modo: 'pessoas', horasExtrasMes: 3, coberturaNasPessoas: true })
})

// Writes a scale into the address and reads it back, then tries damaged input. The text in an
// address can be edited or outdated, so the reader checks it field by field against the registers.
test('a proposta recebe a escala pelo endereço, e desconfia dele', () => {
  const itens = [{ cargo: 'Vigilante', quantidade: 3, jornada: '12x36', modo: 'pessoas' as const, horaInicio: '07:00' }]
  const escala: EscalaParaAProposta = {
    itens: [{ ...itens[0]!, todosOsDias: true }],
    empresaId: 'e1',
    regime: 'real',
    escala: '12x36',
    inicioVigencia: '2026-12',
    prazoContratoMeses: 24,
    convencaoId: 'c1',
    precoMensalCentavos: 1_000,
    soNaComparacao: ['feriado'],
  }
  const cadastros = { empresas: [{ id: 'e1' }], convencoes: [{ id: 'c1' }] }
  const semCadastros = { empresas: [{ id: 'outra' }], convencoes: [] }
  const texto = new URL(enderecoDaProposta(escala), 'https://casa').searchParams.get(PARAMETRO_DO_COMPARADOR)!
  expect(lerDoComparador(texto, cadastros)).toEqual(escala)
  const { empresaId: _, convencaoId: __, ...semIds } = escala
  // Ids that aren't in the registers are dropped and the rest survives, so an old address still
  // fills in the proposal.
  expect(lerDoComparador(texto, semCadastros)).toEqual(semIds)
  const torto = { itens, regime: 'nenhum', inicioVigencia: 'já', prazoContratoMeses: 'x', soNaComparacao: ['<b>'] }
  // Invalid optional fields vanish one by one, while the missing scale name is taken from the
  // item's `jornada`.
  expect(lerDoComparador(JSON.stringify(torto), cadastros)).toEqual({ itens, escala: '12x36', soNaComparacao: [] })
  // Without a usable item there is nothing to carry: a quantity of zero, a plain string, broken
  // JSON, null and an empty object all give null.
  const forjado = JSON.stringify({ itens: [{ ...itens[0], quantidade: 0 }, 'x'], regime: 'nenhum' })
  for (const um of [forjado, '{', 'null', '{}']) expect(lerDoComparador(um, cadastros)).toBeNull()
})

// Full cover across midnight ends at the hour it began. A gap closes the window, so a lunch break
// from 12:00 ends it there. The first readable line sets the start, even when a later line begins
// earlier in the day, and a line with an unreadable hour is skipped.
test.each([
  [['06:00-18:00', '18:00-06:00'], '06:00-06:00'],
  [['08:00-12:00', '13:00-17:00'], '08:00-12:00'],
  [['13:00-17:00', '08:00-12:00'], '13:00-17:00'],
  [['x-12:00', '22:00-06:00'], '22:00-06:00'],
])('as linhas %j cobrem %s', (linhas, esperada) => {
  const previstos = linhas.map(linha => {
    const [horaInicio = '', horaFim = ''] = linha.split('-')
    return { funcao: 'Vigia', horaInicio, horaFim }
  })
  expect(Object.values(janelaDosPrevistos(previstos) ?? {}).join('-')).toBe(esperada)
})

// The latest change inside the term wins: 24 months from January 2026 reach December 2027 and give
// 2027-12-16. With no change in the term, the first day is used. Zero months gives the same date
// as 12, and an unreadable month gives null.
test.each([
  ['2026-06', 12, '2026-12-16'],
  ['2025-01', 12, '2025-01-01'],
  ['2026-01', 24, '2027-12-16'],
  ['2026-06', 0, '2026-12-16'],
  ['2026-06', 1_000, '2027-12-16'],
  ['junho', 12, null],
])('um contrato de %s por %i meses se mede em %s', (inicio, meses, dia) =>
  expect(diaDaViradaNoPrazo(inicio, meses)).toBe(dia),
)

test('o posto escolhido preenche o cenário', () => {
  const linha = (funcao: string, escala: string) => ({ funcao, escala, horaInicio: '08:00', horaFim: '17:00' })
  const posto = (...previstos: ReturnType<typeof linha>[]) =>
    ({ previstos, fechaNoFeriado: true, empresaId: 'fora', convencoes: { asseio: 'c1' } }) as unknown as Posto
  const cadastros = { cargos: CARGOS, empresas: [{ id: 'e1' }], convencoes: [{ id: 'c1' }] }
  const local = { uf: 'RJ', municipio: 'Niterói' }
  // Copeira isn't a registered function, so the next line decides; it matches despite capitals and
  // a trailing space, and the registered spelling is returned.
  const cenario = cenarioDoPosto(posto(linha('Copeira', '5x2'), linha('VIGILANTE ', '5x2')), local, cadastros)
  expect(cenario).toEqual({
    ...local,
    funcao: 'Vigilante',
    horaInicio: '08:00',
    horaFim: '17:00',
    funciona: 'semana',
    trabalhaNoFeriado: false,
    convencao: 'c1',
    // Escolhido depois de outro posto, não fica com os adicionais nem com a empresa dele.
    empresa: '',
    periculosidade: false,
    insalubridade: '',
  })
  // With no planned lines the key must be absent, not false, so the additionals already on screen
  // are kept.
  expect(cenarioDoPosto(posto(), local, cadastros)).not.toHaveProperty('periculosidade')
  expect(cenarioDoPosto(posto(linha('Vigia', '5x2'), linha('Vigia', '12x36')), local, cadastros).funciona).toBe(
    'sempre',
  )
})

test('o posto vendido com periculosidade ou insalubridade compara-se com elas', () => {
  const linha = {
    funcao: 'Vigilante',
    quantidade: 1,
    escala: '12x36',
    horaInicio: '07:00',
    horaFim: '19:00',
    horario: '',
  }
  // The 40% belongs to another function and must not leak into the guard's scenario, which takes
  // 20%.
  const previstos = [
    { ...linha, periculosidade: true, insalubridadePct: 20 },
    { ...linha, funcao: 'Faxineiro', insalubridadePct: 40 },
  ]
  const posto: Posto = { id: 'p', nome: 'Doca', clienteId: 'c', previstos }
  const cadastros = { cargos: CARGOS, empresas: [], convencoes: [] }
  expect(cenarioDoPosto(posto, { uf: 'RJ', municipio: 'Niterói' }, cadastros)).toMatchObject({
    periculosidade: true,
    insalubridade: '20',
  })
  // O posto guarda o nome que o cargo tinha, e uma convenção para cada categoria.
  const cargos = [{ nome: 'Guarda', nomesAnteriores: ['Vigilante'], salarioBaseCentavos: 200_000 }]
  const convencoes = { asseio: 'limpeza', vigilancia: 'guardas' }
  const dosGuardas = { cargos, empresas: [], convencoes: Object.values(convencoes).map(id => ({ id })) }
  // The old function name leads to the renamed one. Both conventions are available and the
  // cleaning one is listed first, so it is the function's category that must pick 'guardas'.
  expect(
    cenarioDoPosto(
      { ...posto, convencoes },
      { uf: 'RJ', municipio: 'Niterói' },
      {
        ...dosGuardas,
        categoriaDosCargos: { guarda: 'vigilancia' },
      },
    ),
  ).toMatchObject({ funcao: 'Guarda', horaFim: '19:00', periculosidade: true, convencao: 'guardas' })
  // A da limpeza, num posto de vigilantes, poria na proposta o sindicato errado.
  const soLimpeza = { cargos: CARGOS, empresas: [], convencoes: [{ id: 'limpeza', categoria: 'asseio' }] }
  const deVigilante = cenarioDoPosto({ ...posto, convencoes }, { uf: 'RJ', municipio: 'Niterói' }, soLimpeza)
  expect(deVigilante.convencao).toBe('')
})

// Follows a requested convention through the place filter and the clean-up of the scenario. One
// from another state is cleared, while an ended one survives if it was the one requested, and then
// brings a notice with its last day.
test.each([
  ['a do Rio, num posto do Rio', 'rj', 'RJ', 'rj', null],
  // Mudou-se o lugar depois de a escolher: a proposta receberia os salários de outro estado.
  ['a do Rio, num posto de São Paulo', 'rj', 'SP', '', null],
  ['a do ano passado, que o posto ainda segue', 'rj-antiga', 'RJ', 'rj-antiga', 'valeu até 28/02/2026'],
])('a convenção que se compara é a que vai para a proposta: %s', (_, convencao, uf, valendo, aviso) => {
  const biblioteca = [
    { id: 'rj', nome: 'Vigilantes RJ', uf: 'RJ', vigenteDe: '2026-03-01' },
    { id: 'rj-antiga', nome: 'Vigilantes RJ', uf: 'RJ', vigenteDe: '2025-03-01', vigenteAte: '2026-02-28' },
    { id: 'sp', nome: 'Vigilantes SP', uf: 'SP', vigenteDe: '2026-01-01' },
  ]
  const hoje = '2026-11-30'
  const pedido: Cenario = { ...CENARIO_DE_SEMPRE, contrato: '2026-12', convencao, uf }
  const doLugar = convencoesDoLugar(biblioteca, pedido, hoje, new Set())
  expect(cenarioPossivel(pedido, '2026-12', doLugar).convencao).toBe(valendo)
  const emUso = doLugar.find(({ id }) => id === valendo)
  const acabou = convencaoQueAcabou(emUso, hoje, 'escolhida')
  if (aviso) expect(acabou).toContain(aviso)
  else expect(acabou).toBeNull()
})

// Prices the same posto by both routes for a contract starting the following year, and the monthly
// totals must match to the centavo. The day is set in 2026 on purpose: taxes have to follow the
// start of the contract, not the day of the calculation.
test('num contrato do ano que vem, a comparação e a proposta cobram os mesmos tributos', () => {
  const config = { ...PARAMETROS_DO_DP_PADRAO, cargos: CARGOS, comercial: { divisor12x36: 220 } }
  const cenario: Cenario = {
    ...CENARIO_DE_SEMPRE,
    funcao: 'Vigilante',
    fim: '19:00',
    semEscalas: '6x1,5x2,4x2',
    feriado: false,
    contrato: '2027-01',
    regime: 'presumido',
  }
  const dia = '2026-11-30'
  const { comparacao, porRegime } = compararCenario({ cenario, config, convencoes: [], hoje: dia })
  const [opcao] = comparacao.escalas
  const itens = itensParaAProposta(opcao!, postoDoCenario(cenario))
  const proposta = { itens, regime: 'presumido', modoTributo: 'calculado', inicioVigencia: '2027-01' } as const
  const { resultado } = precificarProposta(proposta, { config, convencoes: [], dia, baseLegal: fonteDaBase() })
  expect(resultado.totalMensalCentavos).toBe(opcao!.precoMensalCentavos)
  // Sem a tabela do Simples de 2027, o preço sairia sem imposto, e pareceria o menor.
  expect(porRegime[0]).toMatchObject({ id: 'simples', escalas: [{ precoMensalCentavos: null }] })
})
