/*
 * Checks the approval rules without browser or server: tiers and policy, payment and purchase
 * decisions, the simulator, substitutions, the request inbox and the decision history. Most cases
 * share one policy and one person builder, and tables vary a single condition at a time around
 * them. The day is passed in as a constant, so the results do not depend on when the tests run.
 * Many amounts and dates sit right at a limit, so moving one slightly can change which rule is
 * being exercised.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { PapelBase } from '@/sessao/tipos'
import { aprovacaoPelaPolitica, politicaDeAprovacao, resumoDasAlcadas, validarFaixas } from './alcadas'
import { situacaoDaAprovacao } from './aprovacaoPagamento'
import type { PedidoNaCaixa } from './caixa/caixa'
import { agruparPedidos, avisosDosPedidos, filtrarPedidos, ordenarPedidos } from './caixa/listaDePedidos'
import {
  type Aprovador,
  decidirAprovacaoDaCompra,
  decidirAprovacaoDoPagamento,
  type Veredito,
} from './decidirAprovacao'
import { csvDasDecisoes, filtrarDecisoes, formatarEspera, gruposPor, resumoDasDecisoes } from './historico/decisoes'
import { papelDoRelatorioDeAprovacoes } from './historico/papelDoRelatorioDeAprovacoes'
import type { DecisaoDeAprovacao } from './historico/tipos'
import { pessoaDoAmbiente } from './pessoaDoAmbiente'
import { alcadasAGravar, quemVeAConta, rascunhoDasAlcadas, simular } from './politica/rascunhoDasAlcadas'
import { type SubstituicaoDeAprovador, validarSubstituicao } from './substituir/substituicao'

const hoje = '2026-06-10'
const faixa = (ateCentavos: number, papel: string, segundoPapel?: string) => ({ ateCentavos, papel, segundoPapel })
/**
 * The general tiers are listed from high to low to prove that they get sorted. The first specific
 * rule has no criterion and must be dropped; the last has no name and becomes "Regra 4", by its
 * position in this list.
 */
const politica = politicaDeAprovacao({
  quemLancaNaoAprova: true,
  alcadas: [faixa(10_000_00, 'Financeiro', 'Admin'), faixa(1_000_00, 'Financeiro')],
  especificas: [
    { nome: 'Sem critério', alcadas: [faixa(1_00, 'Comercial')] },
    { nome: 'Da A', empresaId: 'a', alcadas: [faixa(1_00, 'RH')] },
    { nome: 'Do C', centroCustoId: 'c', alcadas: [faixa(1_00, 'Operacional')] },
    { empresaId: 'a', centroCustoId: 'd', alcadas: [faixa(1_00, 'Admin')] },
  ],
})
const semFaixas = politicaDeAprovacao(null)
/**
 * The default uid "eu" is what the cases with `criadoPorUid: 'eu'` rely on to make this person the
 * author.
 */
const pessoa = (role: PapelBase, papeisExtras: string[] = [], uid = 'eu'): Aprovador => ({
  uid,
  perfil: { ativo: true, role, nome: 'Eu', permissoes: { papeisExtras } },
})
/**
 * Flattens a verdict into one string, the names of the fields to write or the reason for refusing,
 * so one table column can expect either outcome.
 */
const dito = (veredito: Veredito) => (veredito.ok ? Object.keys(veredito.patch).join() : veredito.motivo)

// In order: a limit is inclusive; one cent more moves to the next tier; "Da A" and "Do C" tie with
// one criterion each and the earlier wins; two criteria beat one.
test.each([
  [1_000_00, {}, 'Até R$ 1.000,00 — aprovação de Financeiro.'],
  [1_000_01, {}, 'Até R$ 10.000,00 — aprovação de Financeiro e depois de Admin (dois níveis).'],
  [50_000_00, { empresaId: 'a', centroCustoId: 'c' }, 'Regra "Da A": Acima de R$ 1,00 — aprovação de RH.'],
  [1, { empresaId: 'a', centroCustoId: 'd' }, 'Regra "Regra 4": Até R$ 1,00 — aprovação de Admin.'],
])('a faixa de %i em %o', (valor, contexto, explicacao) =>
  expect(aprovacaoPelaPolitica(valor, politica, contexto).explicacao).toBe(explicacao),
)

test('as faixas se conferem e se resumem', () => {
  // The duplicates point to the nearest earlier line, and the last tier fails on both role and
  // amount, giving two messages with the same index.
  expect(validarFaixas([faixa(5_00, 'RH'), faixa(5_00, 'RH'), faixa(5_00, 'RH'), faixa(0, ' ')])).toEqual([
    { indice: 1, texto: 'Já existe uma faixa até R$ 5,00 (linha 1).' },
    { indice: 2, texto: 'Já existe uma faixa até R$ 5,00 (linha 2).' },
    { indice: 3, texto: 'Escolha quem libera nesta faixa.' },
    { indice: 3, texto: 'O valor da faixa precisa ser maior que zero.' },
  ])
  expect(resumoDasAlcadas(politica)).toMatch(/^Até R\$ 1.000,00: Financeiro · De R\$ 1.000,00 até .* · Acima de R\$ 10/)
})

test('sem faixas, só a recusa e o limite de gasto seguram uma conta aberta', () => {
  const conta = { valorCentavos: 1, status: 'Pendente' }
  expect(situacaoDaAprovacao(conta, semFaixas).naFila).toBe(false)
  // With no tier, the spending limit alone puts the bill in the hands of Admin.
  expect(situacaoDaAprovacao(conta, semFaixas, {}, 'Passou do teto.').motivo).toBe('Passou do teto. Peça a Admin.')
  expect(situacaoDaAprovacao({ ...conta, recusa: {} }, semFaixas)).toMatchObject({ naFila: true, recusada: true })
  // Being paid outranks the refusal, so the flag must be missing, not false.
  expect(situacaoDaAprovacao({ ...conta, recusa: {}, status: 'Pago' }, semFaixas).recusada).toBeUndefined()
})

const COM_PERMISSAO = { permissoes: { acoes: { financeiroAprovarPagamento: true } } }
/**
 * R$ 2.000,00 lies between the two general limits, in the tier that asks for Financeiro and then
 * Admin.
 */
const NIVEL_1 = { valorCentavos: 2_000_00, aprovacao1: { porNome: 'Ana', porUid: 'ana', em: hoje } }

// The expected text is either a field written or part of a refusal. An extra "Admin" role does not
// count as the second level here, while the group permission does. That permission still does not
// help someone in RH without access to Contas a Pagar.
test.each<[Partial<Despesa>, Aprovador, string]>([
  [{ valorCentavos: 2_000_00 }, pessoa('Financeiro'), 'aprovacao1'],
  [NIVEL_1, pessoa('Admin', [], 'ana'), 'Você deu o 1º nível'],
  [NIVEL_1, pessoa('Operacional', ['Admin', 'Financeiro']), 'falta o 2º — peça a Admin.'],
  [NIVEL_1, { ...pessoa('Financeiro'), grupo: COM_PERMISSAO }, 'aprovadoPor'],
  [{ empresaId: 'a' }, { ...pessoa('RH'), grupo: COM_PERMISSAO }, 'é de quem tem o Contas a Pagar'],
  [{ empresaId: 'a' }, pessoa('Financeiro', ['RH']), 'aprovadoPor'],
  [{ criadoPorUid: 'eu' }, pessoa('Admin'), 'quem lança não aprova'],
  [{ aprovadoPor: 'Ana' }, pessoa('Admin'), 'já foi aprovado'],
  [{}, { uid: 'eu', perfil: { role: 'Admin' } }, 'sem acesso'],
])('pagamento %#', (campos, quem, esperado) => {
  // The default of R$ 100,00 stays in the single-level tier, unless company a brings in its own
  // rule.
  const despesa: Despesa = { id: 'd', status: 'Pendente', valorCentavos: 100_00, ...campos }
  expect(dito(decidirAprovacaoDoPagamento({ ...quem, despesa, politica, hoje }))).toContain(esperado)
})

/**
 * The winning quote of R$ 1.049,00 passes the R$ 1.000,00 limit, so the purchase that one approval
 * would settle by its items now needs two.
 */
const COTADA = { cotacoes: [{ id: 'c', valorTotalCentavos: 1_049_00 }], cotacaoVencedoraId: 'c' }

// The unnamed first approver must read as "alguém". With no tiers, the requester's own purchase
// passes automatically even though authors may not approve. A quantity stored as text is refused,
// not converted.
test.each([
  [{}, politica, 'aprovadoPor'],
  [COTADA, politica, 'aprovacao1'],
  [{ ...COTADA, aprovacao1: { porUid: 'ana' } }, politica, 'dado por alguém; falta o 2º'],
  [{ criadoPorUid: 'eu' }, politica, 'quem pede não aprova'],
  [{ criadoPorUid: 'eu' }, { ...semFaixas, quemLancaNaoAprova: true }, 'aprovacaoAutomatica'],
  [{ itens: [{ quantidade: '2' as never }] }, politica, 'sem quantidade ou preço legível'],
])('compra %#', (campos, politica, esperado) => {
  const compra = {
    estado: 'aguardando-aprovacao',
    itens: [{ quantidade: 10_000, precoUnitarioCentavos: 10 }],
    ...campos,
  }
  expect(dito(decidirAprovacaoDaCompra({ ...pessoa('Financeiro'), compra, politica, hoje }))).toContain(esperado)
})

test('o simulador aplica a regra inteira, e gravar guarda só as últimas trinta mudanças', () => {
  const conta = { valorCentavos: 1, tipo: 'pagamento' as const, empresaId: null, centroCustoId: 'c' }
  const todos = [pessoa('Operacional'), pessoa('Operacional', ['Financeiro'], 'ana')]
  // Both people hold the role that "Do C" asks for, but just the one who also has Financeiro is
  // listed: the simulator applies access as well as role.
  expect(simular(conta, politica, todos, hoje)).toMatchObject({ regra: 'Do C', pessoas: [{ uid: 'ana' }] })
  const autoria = { em: '', porNome: 'Eu', porUid: 'eu', motivo: 'Porque sim' }
  // Thirty old entries plus the new one make 31, so one has to go. The new entry is found at index
  // 0, which means newest first.
  const { historico } = alcadasAGravar({ historico: Array(30).fill({}) }, rascunhoDasAlcadas(politica), autoria)
  expect(historico).toHaveLength(30)
  // Three rules, not four: the one without criteria was already dropped when the policy was built.
  expect(historico![0]!.resumo).toMatch(/ · 3 regra\(s\) específica\(s\): Da A, Do C, Regra 4$/)
})

test.each([
  ['a', ['ana', 'rui']],
  ['b', ['bia', 'rui']],
  [null, ['ana', 'bia', 'rui']],
])('a conta da empresa %s, o simulador só a dá a decidir a quem a vê', (empresaId, veem) => {
  // An empty list of permitted companies means no restriction, so "rui" appears in each case, and
  // a bill without a company is visible to all three.
  const equipe = Object.entries({ ana: ['a'], bia: ['b'], rui: [] }).map(([id, empresasPermitidas]) =>
    pessoaDoAmbiente(
      { id, uid: id, nome: id, role: 'Financeiro', ativo: true, permissoes: { empresasPermitidas } },
      [],
      'org',
    ),
  )
  expect(quemVeAConta({ empresaId }, equipe).map(({ uid }) => uid)).toEqual(veem)
})

// Counting from 10 June, 9 September is 91 days ahead, one too many. An absence up to 9 August
// lasts 61 days with both ends included; up to 8 August it lasts 60, passes that check and then
// meets the cover for Bia. In the last case both clashes apply, and Bia's own absence is the one
// reported.
test.each([
  [{}, null],
  [{ deUid: 'x' }, 'Só a própria pessoa'],
  [{ inicio: '2026-06-09' }, 'no passado'],
  [{ inicio: '2026-09-09', fim: '2026-09-09' }, '90 dias à frente'],
  [{ fim: '2026-08-09' }, 'no máximo 60 dias'],
  [{ fim: '2026-08-08' }, 'Eu está cobrindo outra pessoa'],
  [{ paraUid: 'bia', fim: '2026-06-20' }, 'Bia também estará fora'],
])('substituição %o', (campos, esperado) => {
  const daBia = { deUid: 'bia', deNome: 'Bia', paraUid: 'eu', paraNome: 'Eu', inicio: '2026-06-20', fim: '2026-06-30' }
  // The cancelled copy starts today and would clash with the default absence if it were counted;
  // the first case expects no error.
  const existentes = [daBia, { ...daBia, inicio: hoje, canceladaEm: hoje }] as SubstituicaoDeAprovador[]
  // Ends the day before Bia's absence begins, so the default case touches it without overlapping.
  const nova = { deUid: 'eu', paraUid: 'ana', inicio: hoje, fim: '2026-06-19', ...campos }
  const erro = validarSubstituicao(nova, { autorUid: 'eu', ehAdmin: false, hoje, existentes })
  expect(erro).toEqual(esperado && expect.stringContaining(esperado))
})

test('a caixa avisa do que parece repetido, filtra, ordena e agrupa', () => {
  const pedido = (id: string, vence: string | null, valorCentavos: number | null) =>
    ({
      id,
      vence,
      valorCentavos,
      tipo: 'pagamento',
      contraparte: id === 'b' ? 'LUZ ' : 'Luz',
      desde: '',
    }) as PedidoNaCaixa
  // Given in reverse so that the sorting and grouping below cannot pass by leaving the order
  // alone.
  const pedidos = [
    pedido('d', null, null),
    pedido('c', '2026-06-24', 5),
    pedido('b', '2026-06-16', 5),
    pedido('a', '2026-06-09', 5),
  ]
  const ids = (lista: PedidoNaCaixa[]) => lista.map(({ id }) => id).join('')
  const avisos = avisosDosPedidos(pedidos)
  // "LUZ " and "Luz" count as the same payee. The bills due on the 9th and 16th are 7 days apart
  // and get a warning; the one due on the 24th is 8 days from its neighbour and does not.
  expect(ids(filtrarPedidos(pedidos, { soComAviso: true }, avisos, hoje))).toBe('ba')
  // A request without an amount does not pass a maximum filter.
  expect(ids(filtrarPedidos(pedidos, { valorMaxCentavos: 5 }, avisos, hoje))).toBe('cba')
  // Three amounts are equal, so a tie-break has to order them, and the request with neither amount
  // nor date comes last in all three orders.
  for (const ordem of ['valor-maior', 'valor-menor', 'vencimento'] as const)
    expect(ids(ordenarPedidos(pedidos, ordem))).toBe('abcd')
  expect(agruparPedidos(pedidos, 'vencimento', hoje, String).map(grupo => ids(grupo.pedidos))).toEqual([...'abcd'])
})

test('o histórico resume, exporta e imprime', () => {
  // 02:30 UTC on the 11th is 23:30 on the 10th at UTC-3, which is why `dia` is the 10th and both
  // decisions land in hour 23. The title carries an accent, quotes and angle brackets for the
  // search, CSV and HTML checks below.
  const base = { em: '2026-06-11T02:30:00.000Z', dia: hoje, tipo: 'compra', titulo: '<Café> "forte"', porNome: 'Ana' }
  const decisoes = [
    { ...base, decisao: 'aprovado', canal: 'app', valorCentavos: 1234_50, esperaHoras: 0.2 },
    { ...base, decisao: 'nivel1', canal: 'sistema', valorCentavos: null, titulo: 'Luvas' },
  ] as DecisaoDeAprovacao[]
  const resumo = resumoDasDecisoes(decisoes)
  // The first-level decision came through "sistema" and does not lower the app's share, and it
  // counts under "outras", not as an approval.
  expect(resumo).toMatchObject({ aprovadoCentavos: 1234_50, peloAppPct: 100, porDia: [{ aprovadas: 1, outras: 1 }] })
  expect(resumo.porHora[23]).toBe(2)
  expect(gruposPor(decisoes, 'pessoa')).toMatchObject([{ chave: 'nome:Ana', quantidade: 2 }])
  // 0.001 h is under four seconds and rounds up to a minute; 47.94 h is still shown in hours; 60 h
  // becomes 2.5 days.
  expect([0.001, 47.94, 60].map(formatarEspera)).toEqual(['1 min', '47,9 h', '2,5 dias'])
  // The search ignores case and accents and leaves out "Luvas". The header is cut off, quotes
  // inside the title are doubled, and the wait of 0.2 h appears as 12 min.
  expect(
    csvDasDecisoes(filtrarDecisoes(decisoes, { busca: 'CAFE' }), () => '')
      .split('\n')
      .slice(1),
  ).toEqual([
    '"10/06/2026 23:30";"Pedido de compra";"<Café> ""forte""";"";"";"1234,50";"Aprovado";"Ana";"Aplicativo";"12 min";"";""',
  ])
  expect(
    papelDoRelatorioDeAprovacoes({ decisoes, recorte: '', marca: { empresa: 'Grupo' }, nomeDaEmpresa: () => '' }),
  ).toContain('&lt;Café&gt;')
})
