/*
 * Checks the list of what is still to be invoiced, from its calculation to its warnings, order,
 * export and the request that issues each line. Most tests go through `ler`, which runs
 * calcularAFaturar over one contract as if today were 6 November 2026, and pass only what differs.
 * `outubro` keeps the October 2026 lines of that result, the first full month of the contract. The
 * helpers build fresh objects around the shared CONTRATO, so no test depends on another. Amounts
 * are in centavos.
 */
import { expect, it } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { ComPassado } from '@/data/passado/passado'
import type { Ator } from '@/sessao/permissoes/ator'
import { impedimentosDoMes } from '../fechamento/fecharOMes'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura } from '../tipos'
import { type ContextoDoAFaturar, calcularAFaturar } from './aFaturar'
import { agruparAvisos, chavesDosAvisos, classificarAviso } from './avisosDoAFaturar'
import { avisoDoContratoQueAPrevistaNaoSeguiu } from './fontesDoMes'
import { inicioDoFaturamentoPorEmpresa, separarAntesDoInicio } from './inicioDoFaturamento'
import { faixaDoAFaturar, idadesDoAFaturar, linhasCsvDoAFaturar, ordenarAFaturar } from './leituraDoAFaturar'
import { pedidoDeEmissao } from './pedidoDeEmissao'
import type { ItemAFaturar } from './tipos'

/**
 * Starting on the 10th, it covers 21 of the 30 days of September: 3,000,000 × 21 / 30 = 2,100,000.
 * October and November are worth the full amount.
 */
const CONTRATO: Contrato = {
  id: 'c1',
  numero: 'CT-1',
  clienteId: 'k1',
  empresaId: 'e1',
  status: 'Ativo',
  valorMensalCentavos: 3_000_000,
  diaVencimento: 10,
  vigenciaInicio: '2026-09-10',
}
/**
 * Covers October of the contract by default, and has neither number nor empresaId unless the test
 * gives them.
 */
const fatura = (resto: Partial<Fatura> = {}): Fatura => ({
  id: 'f1',
  status: 'Emitida',
  clienteId: 'k1',
  contratoId: 'c1',
  competencia: '2026-10',
  valorCentavos: 3_000_000,
  ...resto,
})
/**
 * The amounts add up: 3,000,000 − 100,000 − 50,000 = 2,850,000. A test that changes `valores`
 * replaces the whole object.
 */
const medicao = (resto: Partial<Medicao> = {}): Medicao => ({
  id: 'm1',
  contratoId: 'c1',
  competencia: '2026-10',
  status: 'Fechada',
  clienteId: 'k1',
  clienteNome: '',
  postos: [],
  indicadores: [],
  valores: {
    brutoCentavos: 3_000_000,
    descontoPostoCentavos: 100_000,
    glosaImrCentavos: 50_000,
    liquidoCentavos: 2_850_000,
    turnosPrevistos: 30,
    turnosCobertos: 29,
    fechadaEm: '',
  },
  ...resto,
})
/**
 * Returns a piece of the context, to be spread into it, and not the contract itself.
 */
const contrato = (resto: Partial<Contrato>) => ({ contratos: [{ ...CONTRATO, ...resto }] })
/**
 * `resto` comes last and replaces whole lists: giving `contratos` removes the default contract
 * instead of adding to it.
 */
const ler = (resto: Partial<ContextoDoAFaturar> = {}) =>
  calcularAFaturar({
    hoje: '2026-11-06',
    contratos: [CONTRATO],
    encerramentos: [],
    medicoes: [],
    faturas: [],
    empresas: [],
    clientes: [],
    postos: [],
    centralLigada: false,
    config: null,
    ...resto,
  })
/**
 * The permissions go in both places of the actor, and the cast is needed because the other fields
 * are left out.
 */
const limitado = (permissoes: Partial<Record<'clientesPermitidos' | 'empresasPermitidas', string[]>>) =>
  ({ role: 'Financeiro', permissoes, perfil: { permissoes } }) as unknown as Ator
const outubro = (resto: Partial<ContextoDoAFaturar> = {}) =>
  ler(resto).itens.filter(({ competencia }) => competencia === '2026-10')
/**
 * Starts from the real October line, so a test that changes only the warnings still has a gross
 * amount of 3,000,000.
 */
const linha = (resto: Partial<ItemAFaturar>) => ({ ...outubro()[0], ...resto }) as ItemAFaturar

it('escolhida uma empresa, mostra só os meses em que o contrato era dela, e não pede outra vez o que a outra já faturou', () => {
  // `ate` is the last day on which the old value held: September is e1's, and from 1 October the
  // contract is e2's.
  const anteriores = [{ campo: 'empresaId', ate: '2026-09-30', valor: 'e1' }]
  const passou = { contratos: [{ ...CONTRATO, empresaId: 'e2', anteriores }] }
  const meses = (resto: Partial<ContextoDoAFaturar>) =>
    ler({ ...passou, ...resto }).itens.map(({ competencia }) => competencia)
  expect([meses({ empresaId: 'e1' }), meses({ empresaId: 'e2' })]).toEqual([['2026-09'], ['2026-10', '2026-11']])
  // The October invoice came out through e1, and still fills the month for e2.
  expect(meses({ empresaId: 'e2', faturas: [fatura({ empresaId: 'e1' })] })).toEqual(['2026-11'])
})

it.each<[string, Partial<Contrato>, Parameters<typeof limitado>[0]]>([
  ['só alguns clientes', { clienteId: 'k2' }, { clientesPermitidos: ['k2'] }],
  ['duas de três empresas', { empresaId: 'e2' }, { empresasPermitidas: ['e2', 'e3'] }],
])('quem vê %s não tem por faturar os meses em que o contrato era de outro', (_, passou, permissoes) => {
  // Each case changes a single field, which here gives both the name and the current value.
  const [[campo, valor]] = Object.entries(passou) as [[keyof Contrato, string]]
  // The former owner is the same id with 1 in place of 2: k2 was k1, e2 was e1. Neither is among
  // those the user may see, so September must not appear.
  const anteriores = [{ campo, ate: '2026-09-30', valor: valor.replace('2', '1') }]
  const { itens } = ler({
    contratos: [{ ...CONTRATO, [campo]: valor, anteriores } as Contrato],
    quem: limitado(permissoes),
  })
  expect(itens.map(({ competencia }) => competencia)).toEqual(['2026-10', '2026-11'])
})

it('lista os meses sem fatura, pro rata e com as retenções, e soma também o que já saiu', () => {
  const { itens, porCompetencia } = ler({
    ...contrato({ retencoes: { inssRetido: true, inssPct: 11 } }),
    faturas: [fatura()],
  })
  // The 11% INSS is taken from the proportional amount: 2,100,000 − 231,000 = 1,869,000. October
  // is absent because its invoice exists.
  expect(itens).toMatchObject([
    {
      competencia: '2026-09',
      brutoCentavos: 2_100_000,
      liquidoCentavos: 1_869_000,
      dataVencimento: '2026-10-10',
      situacao: 'atrasado',
      alertas: expect.arrayContaining(['21 de 30 dias — o contrato começou no meio do mês']),
    },
    { competencia: '2026-11', brutoCentavos: 3_000_000, dataPrevista: '2026-12-01', situacao: 'no_prazo' },
  ])
  // The last month is November, so this slice holds September, with nothing invoiced, and October,
  // fully invoiced.
  expect(porCompetencia.slice(-3, -1)).toMatchObject([
    { atrasadoCentavos: 2_100_000, realizacaoPct: 0 },
    { aFaturarCentavos: 0, fontes: 1, realizacaoPct: 100 },
  ])
})

it.each<[string, Partial<Contrato>, string[]]>([
  ['igual ao contrato', {}, []],
  ['de antes de o valor mudar', { valorMensalCentavos: 3_150_000 }, ['prevista-difere']],
  ['de um contrato que acabou em setembro', { vigenciaFim: '2026-09-30' }, ['prevista-fora']],
])('a fatura prevista %s', (_, mudanca, avisos) => {
  // Worth 3,000,000, the contract's own amount, so the first case gives no warning and 3,150,000
  // in the second gives a difference.
  const prevista = fatura({ status: 'Prevista', origem: 'recorrencia' })
  const [uma] = outubro({ ...contrato(mudanca), faturas: [prevista] })
  const ditos = uma!.alertas.map(texto => classificarAviso(texto).id)
  // Other warnings may come on the same line; only those about the forecast invoice are compared.
  expect(ditos.filter(id => id.startsWith('prevista'))).toEqual(avisos)
})

it('o mês que o cliente pagou antes de haver fatura continua por faturar, e não conta como faturado', () => {
  // Received in full while still a forecast: the status is Paga, but there is no number, and that
  // is what keeps the month to be invoiced.
  const baixa = { recebimentos: [{ em: '2026-10-20', valorCentavos: 3_000_000 }], quitadaComoPrevista: true }
  const paga = fatura({ status: 'Paga', ...baixa })
  // The second one has no contract and belongs to another client, to show that the rule does not
  // depend on the contract.
  const { itens, porCompetencia } = ler({
    faturas: [paga, { ...paga, id: 'avulsa', contratoId: '', clienteId: 'k2', empresaId: 'e1' }],
  })
  const deOutubro = itens.filter(({ competencia }) => competencia === '2026-10')
  // Each line keeps the id of the paid record, so that issuing starts from it instead of creating
  // another.
  expect(deOutubro).toMatchObject([{ faturaPrevistaId: 'f1' }, { faturaPrevistaId: 'avulsa' }])
  for (const { alertas, motivos } of deOutubro)
    expect([motivos, alertas]).toEqual([[], ['o cliente já pagou: faltam a fatura e a nota']])
  expect(porCompetencia.at(-2)).toMatchObject({ competencia: '2026-10', realizacaoPct: 0 })
  // A que se abateu por inteiro não se cobra, e a que tem número já saiu.
  const notasCredito = [{ id: 'n', valorCentavos: 3_000_000 }] as Fatura['notasCredito']
  for (const resto of [{ recebimentos: [], notasCredito }, { numero: '7' }])
    expect(outubro({ faturas: [{ ...paga, ...resto }] })).toEqual([])
})

it('o que o contrato manda pôr na fatura lê-se antes de a emitir, diga o que disser', () => {
  // The text begins with a word that also names a kind of warning, and ends in a space: the first
  // must not change its classification, and the second must be trimmed.
  const faturamento = { observacoes: 'Duplicidade: o empenho vai também no e-mail ' }
  const [uma] = outubro(contrato({ faturamento }))
  // Na fatura de quem o contrato já teve, não se põe o que pede o de agora.
  const anteriores = [{ campo: 'clienteId', ate: '2026-10-31', valor: 'antes' }]
  // Here the client was another until the end of October, so the instruction of the current
  // contract stays out of that month's line.
  expect(outubro(contrato({ faturamento, anteriores } as Partial<Contrato>))[0]!.alertas).not.toContain(uma!.alertas[0])
  expect(uma!.alertas[0]).toBe('para faturar, o contrato diz: Duplicidade: o empenho vai também no e-mail')
  expect(classificarAviso(uma!.alertas[0]!)).toMatchObject({ id: 'instrucoes' })
})

it.each<[string, ContextoDoAFaturar['encerramentos'], number]>([
  ['que ninguém renovou nem encerrou espera por isso no último mês', [], 1],
  ['que alguém deu por encerrado já não se cobra', [{ contratoId: 'c1', tipo: 'notificado', quando: '2026-09-01' }], 0],
])('o contrato vencido %s', (_, encerramentos, quantas) => {
  const vencido = { ...contrato({ vigenciaInicio: '2026-01-01', vigenciaFim: '2026-08-31' }), encerramentos }
  // Months written as YYYY-MM compare correctly as text. What is left is September onwards, after
  // the end of the contract.
  const doFim = ler(vencido).itens.filter(({ competencia }) => competencia > '2026-08')
  const frase = 'Vigência venceu em 31/08/2026 e o contrato segue ativo — renove ou encerre'
  const esperada = { competencia: '2026-10', brutoCentavos: 3_000_000, situacao: 'bloqueado', motivos: [frase] }
  // The array lengths must match too: with 0 the list has to be empty, and with 1 neither
  // September nor November may bring a line of its own.
  expect(doFim).toMatchObject(Array.from({ length: quantas }, () => esperada))
})

// The last two cases have the same current status; what separates them is the past, which says
// that the contract was still active through 31 October.
it.each<[string, Partial<Contrato> & ComPassado, number]>([
  ['em que o contrato já tinha acabado', { vigenciaFim: '2026-09-20' }, 1],
  ['em que ele ainda não começara', { vigenciaInicio: '2026-11-01' }, 1],
  ['em que ele estava suspenso', { status: 'Suspenso' }, 1],
  [
    'de um contrato que se suspendeu depois',
    { status: 'Suspenso', anteriores: [{ campo: 'status', ate: '2026-10-31', valor: 'Ativo' }] },
    0,
  ],
])('a medição de um mês %s', (_, mudanca, avisos) => {
  const [uma] = outubro({ ...contrato(mudanca), medicoes: [medicao()] })
  // Looks only at the warning about a measurement outside the contract, since a line may carry
  // others.
  expect(uma!.alertas.filter(texto => classificarAviso(texto).id === 'medicao-fora')).toHaveLength(avisos)
})

/**
 * Both places belong to the same contract, so the city of an invoice is known only when it names
 * one of them.
 */
const EM_DUAS_CIDADES = ['niteroi', 'marica'].map(id => ({
  id,
  nome: id,
  clienteId: 'k1',
  contratoId: 'c1',
  municipio: id,
  uf: 'RJ',
}))

// The rate follows the place: 5% of 3,000,000 is 150,000 and 2% is 60,000. With no place named,
// there is no ISS amount here.
it.each([
  ['niteroi', 150_000],
  ['marica', 60_000],
  ['', 0],
])('de um contrato com postos em duas cidades, a prevista que diz o posto %s retém o ISS da dele', (postoId, iss) => {
  const cidade = (nome: string, ibge: string, issPct: number) => ({ ibge, nome, uf: 'RJ', issPct })
  const [uma] = outubro({
    ...contrato({ fiscal: { servicoId: 's' }, vigenciaInicio: '2026-01-01' }),
    centralLigada: true,
    config: lerServicosFiscais({
      servicos: [{ id: 's', nome: 'Vigilância', itemLc116: '11.02' }],
      municipios: [cidade('Niterói', '3303302', 5), cidade('Maricá', '3302700', 2)],
    }),
    empresas: [{ id: 'e1', nome: '', regimeTributario: 'presumido' } as Empresa],
    clientes: [{ id: 'k1', nome: '', tipoTomador: 'condominio' } as Cliente],
    postos: EM_DUAS_CIDADES,
    faturas: [fatura({ status: 'Prevista', origem: 'recorrencia', postoId })],
  })
  // A line without an ISS item counts as 0, which is what the case with no place expects.
  expect(uma?.retencoes?.itens.find(({ id }) => id === 'iss')?.valorCentavos ?? 0).toBe(iss)
})

/**
 * An absent field takes the default of the test, while null means that the rate is not known. The
 * two must not be swapped, because destructuring fills in only what is undefined.
 */
interface CasoDoIss {
  postoId?: string
  issPct?: number | null
  niteroi?: number
  marica?: number | null
  regime?: string
  postos?: typeof EM_DUAS_CIDADES
}
// A number is the amount withheld, and a text is part of the reason that blocks the line. With
// both cities, each takes half of the 3,000,000: 1,500,000 × 5% + 1,500,000 × 2% = 105,000, and
// with Niterói at 3% it is 45,000 + 30,000 = 75,000. A contract rate of 3% that belongs to neither
// city is kept: 90,000.
it.each<[string, CasoDoIss, number | string]>([
  ['de Niterói, a do contrato', { postoId: 'niteroi' }, 150_000],
  ['de Maricá, a dela', { postoId: 'marica' }, 60_000],
  ['das duas, a de cada uma, em partes iguais', {}, 105_000],
  ['de Maricá, sem se saber a dela, não sai', { postoId: 'marica', marica: null }, 'MARICÁ/RJ em Configuração fiscal'],
  ['de Niterói, sem se saber a de Maricá, sai', { postoId: 'niteroi', marica: null }, 150_000],
  ['de Maricá, com uma que não é de nenhuma delas, fica', { postoId: 'marica', issPct: 3 }, 90_000],
  ['das duas, se o contrato não diz nenhuma, a de cada uma', { issPct: null, niteroi: 3 }, 75_000],
  [
    'de um contrato de uma cidade só, se ele não diz nenhuma, a dela',
    { issPct: null, niteroi: 3, postos: EM_DUAS_CIDADES.slice(0, 1) },
    90_000,
  ],
  ['de Maricá, no Simples, a da empresa', { postoId: 'marica', regime: 'simples' }, 150_000],
])(
  'sem a central do contador, o ISS da fatura %s',
  (_, { postoId, issPct = 5, niteroi = 5, marica = 2, regime = 'presumido', postos = EM_DUAS_CIDADES }, esperado) => {
    const cidade = (nome: string, ibge: string, pct: number | null) => ({ ibge, nome, uf: 'RJ', issPct: pct })
    // A null rate passes through the default of 5 and becomes undefined here, so the contract
    // withholds ISS without saying how much.
    const [uma] = outubro({
      ...contrato({ retencoes: { issRetido: true, issPct: issPct ?? undefined }, vigenciaInicio: '2026-01-01' }),
      config: lerServicosFiscais({
        baseFiscalAplicada: 4,
        municipios: [cidade('NITERÓI', '3303302', niteroi), cidade('MARICÁ', '3302700', marica)],
      }),
      empresas: [{ id: 'e1', nome: '', regimeTributario: regime } as Empresa],
      postos,
      faturas: [fatura({ status: 'Prevista', origem: 'recorrencia', postoId })],
    })
    if (typeof esperado === 'string') expect(uma!.motivos.join()).toContain(esperado)
    else {
      // Comes before the amount, so that a blocked line shows its reason when the test fails.
      expect(uma!.motivos).toEqual([])
      expect(uma!.retidoCentavos).toBe(esperado)
    }
  },
)

// The second place has no state. With the same name it is taken as the same city, and there is
// nothing to ask; with another name there are two cities, and a single 5% no longer answers for
// both.
it.each([
  ['Maricá', false],
  ['Magé', true],
])('com um posto em Maricá/RJ e outro em %s, sem estado, pede a alíquota de cada cidade: %s', (municipio, pede) => {
  const [uma] = outubro({
    ...contrato({ retencoes: { issRetido: true, issPct: 5 }, vigenciaInicio: '2026-01-01' }),
    config: lerServicosFiscais({ baseFiscalAplicada: 4, municipios: [] }),
    postos: [{ municipio: 'Maricá', uf: 'RJ' }, { municipio }].map((lugar, i) => ({
      id: `p${i}`,
      nome: '',
      clienteId: 'k1',
      contratoId: 'c1',
      ...lugar,
    })),
  })
  expect(uma!.alertas.some(alerta => classificarAviso(alerta).id === 'iss-da-cidade')).toBe(pede)
})

/**
 * The accepted value goes down from 2026 to 2027, so charging the wrong year can be an error in
 * either direction.
 */
const ACEITOS = [
  { ano: 2026, mensalCentavos: 4_219_948 },
  { ano: 2027, mensalCentavos: 4_036_842 },
]
const REAJUSTE = { em: '2026-12-31', indice: 'IPCA', percentualPct: 5, deCentavos: 1, paraCentavos: 2, por: '' }
/**
 * Worth the same as the contract charges in the base case, so it explains the current value. The
 * last case gives it another value, which the contract does not charge yet, and the warning
 * returns.
 */
const ADITIVO = { data: '2027-01-04', valorMensalCentavos: 4_219_948 } as NonNullable<Contrato['aditivos']>[number]

// Each expected pair is December and January. A contract at the 2026 value is right in December
// and warns in January; at the 2027 value it is the other way round.
it.each<[string, Partial<Contrato>, string[]]>([
  ['vale o de 2026', {}, ['', '40.368,42 42.199,48']],
  ['passou a valer o de 2027', { valorMensalCentavos: 4_036_842 }, ['42.199,48 40.368,42', '']],
  ['já foi reajustado', { reajustes: [REAJUSTE] }, ['', '']],
  ['passou ao valor de um aditivo', { aditivos: [ADITIVO] }, ['', '']],
  [
    'tem um aditivo que ainda não cobra',
    { aditivos: [{ ...ADITIVO, valorMensalCentavos: 4_036_842 }] },
    ['', '40.368,42 42.199,48'],
  ],
])('quem fatura dezembro e janeiro de um contrato que %s lê os dois valores', (_, mudanca, esperado) => {
  // Starts on the first day of December, so that no proportional amount mixes with the two
  // accepted values.
  const aceito = { valorMensalCentavos: 4_219_948, vigenciaInicio: '2026-12-01', valoresAceitosPorAno: ACEITOS }
  const { itens } = ler({ hoje: '2027-01-04', ...contrato({ ...aceito, ...mudanca }) })
  // Takes just the amounts from the warning, in the order in which they are written; a month
  // without the warning becomes an empty text.
  const ditos = itens.map(({ alertas }) =>
    alertas
      .filter(alerta => classificarAviso(alerta).id === 'valor-aceito')
      .flatMap(alerta => alerta.match(/[\d.]+,\d\d/g))
      .join(' '),
  )
  expect(ditos).toEqual(esperado)
})

it('a lista diz o cliente e a empresa com que a prevista sairá, ainda que o contrato já seja de outros', () => {
  // The forecast has a client and a company that are not the contract's, k1 and e1, so the result
  // shows where each one came from.
  const prevista = fatura({ status: 'Prevista', clienteId: 'k0', empresaId: 'e0' })
  const recebida = { ...prevista, recebimentos: [{ em: '2026-10-20', valorCentavos: 100 }] }
  const [lida] = outubro({ faturas: [prevista] })
  // Without any receipt, the client is the contract's and the company is the forecast's.
  expect(lida).toMatchObject({ clienteId: 'k1', empresaId: 'e0' })
  expect(lida!.alertas.join()).toContain('sai por outra empresa do grupo')
  // Once something was received, both stay as they were on the forecast, even if it was only 100
  // centavos.
  expect(outubro({ faturas: [recebida] })).toMatchObject([{ clienteId: 'k0', empresaId: 'e0' }])
  // With a closed measurement, the line follows the contract in both.
  expect(outubro({ faturas: [prevista], medicoes: [medicao()] })).toMatchObject([{ clienteId: 'k1', empresaId: 'e1' }])
})

it('a prevista que já cobra o que a proposta aceita dava ao ano não se confere por causa do valor novo do contrato', () => {
  // The contract already charges the 2027 value, but starts on 15 December 2026, a month to which
  // the 2026 value applies.
  const aceito = { valorMensalCentavos: 4_036_842, vigenciaInicio: '2026-12-15', valoresAceitosPorAno: ACEITOS }
  const alertas = (valorCentavos: number, mudanca: Partial<Contrato> = {}) =>
    ler({
      hoje: '2027-01-04',
      ...contrato({ ...aceito, ...mudanca }),
      faturas: [fatura({ status: 'Prevista', origem: 'recorrencia', competencia: '2026-12', valorCentavos })],
    }).itens[0]?.alertas.map(alerta => classificarAviso(alerta).id)
  // From the 15th to the 31st there are 17 days: 4,219,948 × 17 / 31 rounds to 2,314,165.
  const dezembro = Math.round((4_219_948 * 17) / 31)
  expect(alertas(dezembro)).not.toContain('prevista-difere')
  // 5,000,000 is not one of the accepted values, so these no longer explain the difference and it
  // is reported.
  expect(alertas(dezembro, { valorMensalCentavos: 5_000_000 })).toContain('prevista-difere')
  expect(alertas(2_000_000)).toEqual(expect.arrayContaining(['valor-aceito', 'prevista-difere']))
  // Emitida sozinha, também não: nasceu com a parte do mês que lhe cabia.
  const mes = { contrato: { ...CONTRATO, ...aceito }, competencia: '2026-12', hoje: '2027-01-04' }
  const proRata = { dias: 17, diasNoMes: 31, motivo: 'inicio' as const }
  // Calls the check directly, with the proportional part recorded on the forecast itself; it
  // returns false when there is nothing to say, and the sentence otherwise.
  const sozinha = (valorCentavos: number) =>
    avisoDoContratoQueAPrevistaNaoSeguiu(mes, fatura({ status: 'Prevista', valorCentavos, proRata }))
  expect([sozinha(dezembro), sozinha(2_000_000)]).toEqual([false, expect.stringContaining('a prevista é de')])
})

it('soma as noites dos eventos, e diz o que impede as que faltam', () => {
  // Two pending nights of 500,000 and 300,000 already invoiced make 1,300,000 expected, and
  // 300,000 / 1,300,000 gives 23.1%.
  const noite = { id: 'n', data: '2026-10-17', descricao: 'Arena', valorCentavos: 500_000 }
  const { itens, porCompetencia } = ler({
    contratos: [],
    eventos: {
      faturadoPorMes: { '2026-10': 300_000 },
      pendentes: [
        { ...noite, clienteId: 'casa', comAceite: true },
        { ...noite, id: 'n2', clienteId: '', comAceite: false },
      ],
    },
  })
  // The second night lacks both the client and the acceptance, and each lack is a reason of its
  // own.
  expect(itens.map(({ situacao, motivos }) => [situacao, motivos.length])).toEqual([
    ['no_prazo', 0],
    ['bloqueado', 2],
  ])
  expect(porCompetencia.find(({ competencia }) => competencia === '2026-10')).toMatchObject({
    previstoCentavos: 1_300_000,
    aFaturarCentavos: 1_000_000,
    faturadoEventosCentavos: 300_000,
    realizacaoPct: 23.1,
  })
})

it('o contrato encerrado antes do fim combinado espera pelo último dia dele, e não se cobra pelos meses seguintes', () => {
  // Closed in the register with an end date still in the future, so the real last day is unknown:
  // a single blocked line asks for it, instead of one line per month.
  const { itens } = ler(contrato({ status: 'Encerrado', vigenciaFim: '2027-08-31' }))
  expect(itens.map(({ competencia, situacao }) => [competencia, situacao])).toEqual([['2026-10', 'bloqueado']])
  expect(itens[0]?.motivos).toEqual([expect.stringMatching(/^o contrato está encerrado, .* 31\/08\/2027/)])
})

it.each<[string, Partial<ContextoDoAFaturar>]>([
  ['por um registro', { encerramentos: [{ contratoId: 'c1', tipo: 'concluido', quando: '2026-09-19T15:00:00Z' }] }],
  ['no cadastro', contrato({ status: 'Encerrado', vigenciaFim: '2026-09-19' })],
])('cobra o contrato encerrado %s até o último dia dele', (_, resto) => {
  // From 10 to 19 September there are 10 days, both ends included: 3,000,000 × 10 / 30 =
  // 1,000,000. Nothing is left for October or November.
  expect(ler(resto).itens).toMatchObject([{ competencia: '2026-09', brutoCentavos: 1_000_000 }])
})

it('a medição toma o lugar do mês, até ser faturada', () => {
  const [item] = outubro({ medicoes: [medicao()], faturas: [fatura({ status: 'Prevista' })] })
  // The gross amount is already the net of the measurement, and the deduction joins both
  // discounts: 100,000 + 50,000. The forecast is not a second line; its id goes along with this
  // one.
  expect(item).toMatchObject({ brutoCentavos: 2_850_000, glosaCentavos: 150_000, faturaPrevistaId: 'f1' })
  expect(item && pedidoDeEmissao(item, 'conferido')).toEqual({
    pedido: { tipo: 'medicao', medicaoId: 'm1', justificativa: 'conferido' },
  })
  // Se nada se descontou, ela cobra o mesmo que a prevista.
  const previstaDe = (valorCentavos: number) =>
    outubro({ medicoes: [medicao()], faturas: [fatura({ status: 'Prevista', valorCentavos })] })[0]!.alertas.join()
  // The warning about the full value appears when the forecast is at 3,000,000, and not when it
  // already equals the measured 2,850,000.
  expect([3_000_000, 2_850_000].map(valor => /valor cheio/.test(previstaDe(valor)))).toEqual([true, false])
  expect(outubro({ medicoes: [medicao({ status: 'Faturada', faturaGeradaId: 'f1' })], faturas: [fatura()] })).toEqual(
    [],
  )
})

// The prefix of the key says whether the warning blocks the line or just asks for attention, and
// the last check of the test depends on it.
it.each<[string, Partial<ContextoDoAFaturar>]>([
  ['impede:sem-empresa', contrato({ empresaId: '' })],
  ['impede:sem-cliente', contrato({ clienteId: '' })],
  ['impede:sem-valor', contrato({ valorMensalCentavos: 0 })],
  ['impede:ret-ilegivel', contrato({ retencoes: { issRetido: true, issPct: 120 } })],
  ['impede:dup-contrato', { faturas: [fatura(), fatura({ id: 'f2', status: 'Prevista' })] }],
  ['impede:dup-contrato', { faturas: [fatura()], medicoes: [medicao()] }],
  ['impede:medicao-aberta', { medicoes: [medicao({ status: 'Aberta' })] }],
  ['impede:medicao-sem-valores', { medicoes: [medicao({ valores: undefined })] }],
  ['impede:medicao-fatura-sumiu', { medicoes: [medicao({ faturaGeradaId: 'f9' })] }],
  ['atencao:medicao-fatura-cancelada', { medicoes: [medicao({ faturasCanceladas: ['f9'] })] }],
  ['atencao:medicao-prevista-cheia', { medicoes: [medicao()], faturas: [fatura({ status: 'Prevista' })] }],
  [
    'atencao:atesto-vencido',
    {
      ...contrato({ calendarioFaturamento: { prazoAtestoDias: 3 } }),
      medicoes: [medicao({ atesto: { token: '', enviadoEm: '2026-11-02T15:00:00Z' } })],
    },
  ],
  ['atencao:sem-medicao', { medicoes: [medicao({ competencia: '2026-09' })] }],
  ['atencao:dup-avulsa', { faturas: [fatura({ contratoId: undefined })] }],
  ['atencao:automatica-cancelada', { faturas: [fatura({ id: 'ct_c1_202610', status: 'Cancelada' })] }],
  ['atencao:automatico-desligado', contrato({ faturamento: { automatico: false } })],
])('avisa %s', (chave, resto) => {
  const itens = outubro(resto)
  expect(itens.flatMap(chavesDosAvisos)).toContain(chave)
  // What blocks is skipped instead of becoming a request, and what asks for attention still goes
  // through. Comparing with a list of one also requires October to have a single line.
  expect(itens.map(item => 'pulada' in pedidoDeEmissao(item))).toEqual([chave.startsWith('impede')])
})

// Case does not matter in recognising a known warning. An unknown one has its text trimmed and
// capitalised as the title: 90 characters fit whole, while 91 are cut to 88 plus the ellipsis,
// with the full text left to the detail.
it.each([
  ['RETENÇÃO PELA LEI: FALTAM dados', { id: 'ret-cadastro' }],
  ['retenção pela lei (Central Contábil): INSS', { id: 'ret-motor' }],
  [' abc ', { id: 'outro-22ci', titulo: 'Abc' }],
  ['A'.repeat(90), { titulo: 'A'.repeat(90), detalheAjuda: false }],
  ['A'.repeat(91), { titulo: `${'A'.repeat(88)}…`, detalheAjuda: true }],
])('classifica "%s"', (texto, classe) => expect(classificarAviso(texto)).toMatchObject(classe))

// The repeated warning on line a must not count it twice: the group has two lines of 3,000,000, so
// 6,000,000. The reason y comes first although it is on the second line.
it('agrupa primeiro o que impede, e conta cada linha uma vez', () => {
  const grupos = agruparAvisos([
    linha({ chave: 'a', alertas: ['x', 'x'] }),
    linha({ chave: 'b', alertas: ['x'], motivos: ['y'] }),
  ])
  expect(grupos).toMatchObject([{ exemplo: 'y' }, { chaves: ['a', 'b'], brutoCentavos: 6_000_000 }])
})

it('ordena sem embaralhar os empates, mede a idade e exporta', () => {
  const { itens } = ler()
  // October and November tie at 3,000,000 and keep the order in which they came, even in
  // descending order; September, with 2,100,000, goes last.
  expect(ordenarAFaturar(itens, 'bruto', 'desc', () => '').map(item => item.competencia)).toEqual([
    '2026-10',
    '2026-11',
    '2026-09',
  ])
  // Seen from 31 March 2026, March 2025 is still within twelve months and February 2025 is past
  // them. A full date is not a month, and gives null.
  expect(
    ['2026-04', '2025-03', '2025-02', '2026-03-15'].map(competencia => faixaDoAFaturar({ competencia }, '2026-03-31')),
  ).toEqual(['ate1', 'ate12', 'mais12', null])
  // The three lines are spread over the five age ranges: two in the first and one in the second.
  expect(idadesDoAFaturar(itens, '2026-11-06').faixas.map(({ quantidade }) => quantidade)).toEqual([2, 1, 0, 0, 0])
  const nome = () => ''
  // The first line is September, with the amount in reais and a decimal comma: 2,100,000 centavos
  // become 21000,00.
  expect(linhasCsvDoAFaturar(itens, { cliente: nome, contrato: nome, empresa: nome, postos: nome })[0]).toMatchObject({
    'Bruto (R$)': '21000,00',
    Vencimento: '10/10/2026',
    'Enviar até': '',
  })
})

it('tira da leitura o que veio antes de a empresa faturar por aqui', () => {
  // The January invoice was imported, so it does not count as a sign that the company already
  // invoiced here; the suggestion for e1 comes from October.
  const faturas = [
    fatura(),
    fatura({ id: 'f0', competencia: '2026-01', importacao: { origem: '', chave: '', em: '' } }),
  ]
  // A start stored as a full date is read as its month, and the key with a slash is dropped, since
  // it does not appear in the result.
  const cfg = {
    inicioNoSistema: { e2: { competencia: '2026-05-01', porNome: 'Ana' }, 'a/b': { competencia: '2026-05' } },
  }
  const inicios = inicioDoFaturamentoPorEmpresa({ cfg, contratos: [CONTRATO], faturas, ate: '2026-11-06' })
  // e2 has no invoice, so its suggestion is the month of `ate`, but the confirmed month is the one
  // that counts.
  expect([...inicios.values()]).toEqual([
    { empresaId: 'e1', competencia: '2026-10', sugestao: '2026-10', confirmado: false },
    { empresaId: 'e2', competencia: '2026-05', sugestao: '2026-11', confirmado: true, porNome: 'Ana' },
  ])
  const { resultado, antes } = separarAntesDoInicio(ler({ faturas }), inicios)
  // September goes to the part before the start, with its 2,100,000. October is already invoiced,
  // so just November remains.
  expect([antes.brutoCentavos, resultado.itens.length]).toEqual([2_100_000, 1])
  expect(resultado.porCompetencia.map(({ competencia }) => competencia)).not.toContain('2026-09')
})

it('o contrato que passou a outra empresa não traz de volta os meses de antes do início da primeira', () => {
  // The contract was e1's until the end of October, so each month must be compared with the start
  // of the company that had it then, and not with that of e2.
  const anteriores = [{ campo: 'empresaId', ate: '2026-10-31', valor: 'e1' }]
  const contratos = [{ ...CONTRATO, empresaId: 'e2', anteriores }]
  const inicios = inicioDoFaturamentoPorEmpresa({ cfg: null, contratos, faturas: [], ate: '2026-11-06' })
  const { itens } = separarAntesDoInicio(ler({ contratos }), inicios).resultado
  expect(itens.map(({ competencia }) => competencia)).toEqual(['2026-11'])
})

it('a prevista de um mês que a empresa cobrou noutro sistema não impede de o fechar', () => {
  // One forecast per company, with the company as its id, so that the example in the result tells
  // which of them blocks.
  const previstas = ['e1', 'e2'].map(empresaId => fatura({ id: empresaId, empresaId, status: 'Prevista' }))
  const nada = { contratos: [], encerramentos: [], medicoes: [], notas: [], empresas: [], pedidos: [] }
  const cfgFat = { inicioNoSistema: { e1: { competencia: '2026-11' } } }
  const mes = { mes: '2026-10', fechadoAte: '', hoje: '2026-11-06' }
  // e1 started in November, so its October forecast is left out; e2 has no start recorded and goes
  // on blocking the month.
  expect(impedimentosDoMes({ ...nada, ...mes, faturas: previstas, cfgFat })).toMatchObject([{ exemplos: ['e2'] }])
})

it('a cancelada que valia outra coisa lê-se antes de emitir a do lugar dela', () => {
  const cancelada = fatura({ id: 'ct_c1_202610', status: 'Cancelada', valorCentavos: 3_600_000 })
  const frase = (valorCentavos: number) => outubro({ faturas: [{ ...cancelada, valorCentavos }] })[0]!.alertas.join()
  // The spaces are made equal because currency formatting may use a non-breaking one, which would
  // not match the plain text.
  expect(frase(3_600_000).replace(/\s/g, ' ')).toContain('valia R$ 36.000,00, e esta sai por R$ 30.000,00')
  // With equal amounts the sentence ends without the comparison; the `$` also requires it to be
  // the last warning on the line.
  expect(frase(3_000_000)).toMatch(/foi CANCELADA — confira se é para faturar$/)
})

// The three forecasts differ in what ties them to the contract: an additional one, one of another
// client, and one without contract but with the same client and company, which may be the month
// itself charged twice.
it('a prevista adicional e a sem contrato são linhas, mas não mudam o que o mês vale', () => {
  const prevista = (id: string, resto: Partial<Fatura>) =>
    fatura({ id, status: 'Prevista', valorCentavos: 100_000, ...resto })
  const dados = {
    ...contrato({ retencoes: { inssRetido: true, inssPct: 11 } }),
    faturas: [
      prevista('adicional', { adicional: true }),
      prevista('solta', { contratoId: undefined, clienteId: 'k2', empresaId: 'e1' }),
      prevista('suspeita', { contratoId: undefined, empresaId: 'e1' }),
    ],
  }
  // The 11% applies to the lines of the contract: 3,000,000 becomes 2,670,000 and 100,000 becomes
  // 89,000. Those without a contract withhold nothing, and the suspect one is skipped.
  expect(outubro(dados).map(item => [item.liquidoCentavos, pedidoDeEmissao(item)])).toEqual([
    [2_670_000, { pedido: { tipo: 'contrato', contratoId: 'c1', competencia: '2026-10' } }],
    [89_000, { pedido: { tipo: 'prevista', faturaId: 'adicional' } }],
    [100_000, { pedido: { tipo: 'prevista', faturaId: 'solta' } }],
    [100_000, { pulada: expect.stringMatching(/^possível duplicidade/) }],
  ])
  // What is to be invoiced adds the four lines, 3,000,000 + 3 × 100,000, while the expected amount
  // stays at that of the contract.
  expect(ler(dados).porCompetencia.at(-2)).toMatchObject({
    previstoCentavos: 3_000_000,
    fontes: 1,
    aFaturarCentavos: 3_300_000,
  })
})

it('o que se cobra a mais a quem já não tem o contrato está na lista da empresa que então o tinha', () => {
  // Both the client and the company changed on the same day, and each field has its own entry in
  // the past.
  const anteriores = Object.entries({ clienteId: 'k1', empresaId: 'e1' }).map(([campo, valor]) => ({
    campo,
    ate: '2026-09-30',
    valor,
  }))
  const faturas = [fatura({ id: 'falta', adicional: true, status: 'Prevista', empresaId: 'e1', valorCentavos: 50_000 })]
  const contratos = [{ ...CONTRATO, clienteId: 'k2', empresaId: 'e2', anteriores }]
  const linhas = (empresaId: string) =>
    outubro({ contratos, faturas, empresaId }).map(({ clienteId, brutoCentavos }) => [clienteId, brutoCentavos])
  // In October the contract is already e2's, but the additional forecast stays with e1 and k1,
  // whom it names. Each list has its own line, and neither shows the other's.
  expect([linhas('e1'), linhas('e2')]).toEqual([[['k1', 50_000]], [['k2', 3_000_000]]])
})
