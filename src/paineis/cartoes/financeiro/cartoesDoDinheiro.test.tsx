// @vitest-environment happy-dom
import { cleanup, fireEvent, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { LinhasDoBloco } from '../../quadro/moldura/contextos'
import { noPainel } from '../../quadro/paraTestes'
import { CartaoAFaturar } from './CartaoAFaturar'
import { CartaoContratosEReajuste } from './CartaoContratosEReajuste'
import { CartaoDiaNoCaixa } from './CartaoDiaNoCaixa'
import { CartaoPagarHoje, CartaoReceberHoje } from './CartaoLancamentosDeHoje'
import { CartaoMargemPorCliente } from './CartaoMargemPorCliente'
import { CartaoQuemCobrar } from './CartaoQuemCobrar'
import { CartaoReceberPorIdade } from './CartaoReceberPorIdade'
import { CartaoSaldoEmCaixa } from './CartaoSaldoEmCaixa'

/**
 * vi.mock factories are lifted above the imports, so the object they read must be created by
 * vi.hoisted. Tests fill it by collection name. It is shared by the whole file and keeps its
 * contents between tests, so a test that needs an empty collection has to set it.
 */
const lidas = vi.hoisted((): Record<string, object[]> => ({}))
vi.mock('@/data/leituras/ganchos', async original => {
  // Only the collection name matters here: query filters are ignored, and a collection nobody
  // filled reads as loaded and empty.
  const ler = (colecao: string) => ({ data: lidas[colecao] ?? [], carregando: false, erro: null })
  return {
    ...(await original<object>()),
    useColecaoConferida: ler,
    useCollection: ler,
    useDoc: () => ({ data: null, carregando: false, erro: null }),
  }
})
vi.mock('@/financeiro/demonstrativos/useCadastrosDosRelatorios', () => ({
  useCadastrosDosRelatorios: () => ({ listas: { cliente: [] }, contratos: [] }),
}))
// A fixed analysis with a single row that has no real client: 90_00 of 100_00 cents is the 90
// percent given. The semFolha text is what the last test expects to find in the card.
vi.mock('@/financeiro/demonstrativos/dre/useAnalisesDaDre', () => ({
  useAnalisesDaDre: () => {
    const linhas = [{ clienteId: '__sem__', receitaCentavos: 100_00, resultadoCentavos: 90_00, resultadoPct: 90 }]
    const estimativas = { semFolha: '03/2026 ainda está em curso: faltam a folha e as faturas do mês.' }
    const analises = { clientes: { linhas, avisos: [] }, estimativas }
    return { analises, titulos: { faturas: [], despesas: [] }, leitura: { carregando: false, erro: null } }
  },
}))
// Unmounts what was rendered, but does not touch lidas.
afterEach(cleanup)

test('o ponto que não se leu não cala a cobrança, que soma a fatura dos eventos; e o previsto que passou do dia não conta como vencido', () => {
  // All three invoices share client and due date, so status decides what counts: 10_000 issued
  // plus 5_000 from the event make the R$ 150,00 expected below, and the forecast 10_000 stays
  // out.
  const fatura = { clienteId: 'casa', valorCentavos: 10_000, dataVencimento: '2026-03-01' }
  lidas.faturas = [
    { ...fatura, id: 'a', status: 'Emitida' },
    { ...fatura, id: 'b', status: 'Prevista' },
  ]
  lidas.eventos_faturas = [
    { id: 'e', clienteId: 'casa', status: 'emitida', totalCentavos: 5_000, dataVencimento: '2026-03-01' },
  ]
  lidas.eventos_clientes = [{ id: 'casa', nome: 'Casa da Orla' }]
  // The panel context carries this error while the mocked collections read normally, which shows
  // that the collection card does not depend on the failed reading.
  const leitura = { carregando: false, erro: 'Não consegui ler o ponto.' }
  // Runs of whitespace, including no-break spaces, become one plain space so the patterns can be
  // typed normally. Reading from container keeps earlier renders in the same test out of the text.
  const ver = (cartao: React.ReactNode, contexto = {}) =>
    render(noPainel({ leitura, ...contexto }, cartao)).container.textContent!.replace(/\s+/g, ' ')
  expect(ver(<CartaoQuemCobrar />)).toMatch(/Quem cobrar · R\$ 150,00 vencido.*Casa da Orla — R\$ 150,00 · 2 faturas,/)
  expect(ver(<CartaoReceberHoje />)).toContain('+ R$ 150,00 já vencido (2)')
  // Null registries mean they have not arrived, even though the invoices have. The title and the
  // reason appear joined because textContent puts nothing between elements.
  expect(ver(<CartaoQuemCobrar />, { postos: null, contratos: null })).toBe(
    'Quem cobrarnão consegui ler as faturas agora',
  )
})

// One contract invoice among the overdue ones is enough to switch the link from the events screen
// to the general invoices screen.
test.each([
  ['só dos eventos', [], '/app/eventos-financeiro?secao=faturas'],
  ['também de um contrato', [{ clienteId: 'casa', id: 'a', status: 'Emitida' }], '/app/faturas'],
])('o vencido que é %s abre a tela onde se cobra', (_, faturas, tela) => {
  const vencida = { clienteId: 'casa', valorCentavos: 10_000, dataVencimento: '2026-03-01' }
  lidas.faturas = faturas.map(fatura => ({ ...vencida, ...fatura }))
  lidas.eventos_faturas = [{ ...vencida, id: 'e', status: 'emitida', totalCentavos: 5_000 }]
  // The three cards must agree on the destination. getByRole searches the whole document body and
  // fails on two matches, so the previous card has to be unmounted first.
  for (const Cartao of [CartaoQuemCobrar, CartaoReceberHoje, CartaoReceberPorIdade]) {
    cleanup()
    expect(
      render(noPainel({}, <Cartao />))
        .getByRole('link')
        .getAttribute('href'),
    ).toBe(tela)
  }
})

test.each([
  ['único do cliente', []],
  ['que veio depois de outro', [{ id: 'de antes', clienteId: 'casa', status: 'Encerrado' }]],
])('o contrato %s que já se encerrou não pede reajuste, e sai daqui com o último posto dele', (_, outros) => {
  // The term starts on 20 March and the panel's test day is 10 March 2026, hence the 10 days to
  // the anniversary expected below.
  const vigencia = { status: 'Ativo', vigenciaInicio: '2025-03-20', reajusteIndice: 'IPCA' }
  const contrato = { id: 'c', numero: 'CT-1', clienteId: 'casa', ...vigencia }
  const ver = (status = 'Ativo') => {
    cleanup()
    // O posto pode não apontar o contrato.
    const postos = [{ id: 'p', clienteId: 'casa', status }]
    return render(noPainel({ contratos: [contrato, ...outros], postos } as never, <CartaoContratosEReajuste />))
      .container.textContent
  }
  expect(ver()).toContain('Aniversário em 10 dia(s)')
  lidas.contratos_encerramentos = [
    { contratoId: 'c', tipo: 'concluido', quando: '2026-02-01', dataEfeito: '2026-02-01' },
  ]
  // Rendered twice with the closure recorded: with an active post the contract is still listed as
  // closed, and with the post inactive the card is empty.
  const ditos = [ver(), ver('Inativo')]
  // Cleared before the assertion, so that a failure here does not leave the closure behind for
  // later tests.
  lidas.contratos_encerramentos = []
  expect(ditos).toEqual([expect.stringMatching(/1 contrato pede atenção.*Encerrado em 01\/02\/2026/), ''])
})

// Each case gives the accounts, the user's permissions and the patterns for the balance card and
// the day card. With 500_00 in cash and 100_00 to pay, the day closes at R$ 400,00. That closing
// figure is expected only when some balance is known and the user is not limited to certain
// clients.
test.each<[string, object[], object, RegExp, RegExp]>([
  ['de todas as contas', [{ saldo: 500_00 }], {}, /R\$ 500,00.*1 conta · saldo de/, /Fecha o dia em R\$ 400,00/],
  ['de uma só', [{ saldo: 500_00 }, {}], {}, /1 conta sem saldo/, /Fecha o dia em R\$ 400,00.*1 conta sem saldo/],
  ['de nenhuma', [{}], {}, /^Saldo em caixa.*Nenhuma conta tem saldo/, /Sai hoje − R\$ 100,00.*não se sabe com quanto/],
  [
    'de todas, a quem só vê alguns clientes',
    [{ saldo: 500_00 }],
    { clientesPermitidos: ['casa'] },
    /R\$ 500,00/,
    /Sai hoje − R\$ 100,00.*só alguns clientes/,
  ],
])('com o saldo %s', (_, contas, permissoes, noSaldo, noDia) => {
  lidas.faturas = []
  lidas.eventos_faturas = []
  lidas.despesas = [{ id: 'd', status: 'Pendente', valorCentavos: 100_00, dataVencimento: '2026-03-10' }]
  // An account given as {} gets no saldo field at all, which is how an account without a balance
  // is represented.
  lidas.contas_financeiras = contas.map(({ saldo }: { saldo?: number }, i) => ({
    id: `conta ${i}`,
    tipo: 'corrente',
    ...(saldo && { saldo: { valorCentavos: saldo, em: '2026-03-09', origem: 'extrato' } }),
  }))
  const ator = { role: 'Financeiro', perfil: { permissoes } }
  const ver = (cartao: React.ReactNode) => {
    cleanup()
    return render(noPainel({}, cartao, ator)).container.textContent!.replace(/\s+/g, ' ')
  }
  expect(ver(<CartaoSaldoEmCaixa />)).toMatch(noSaldo)
  expect(ver(<CartaoDiaNoCaixa />)).toMatch(noDia)
  // The pattern's own source tells which cases expect a closing figure. The others must also prove
  // that none is shown, since matching the outgoing amount would not rule it out.
  if (!/Fecha/.test(noDia.source)) expect(ver(<CartaoDiaNoCaixa />)).not.toContain('Fecha o dia')
})

test('no dia de pagar os salários, o lote que espera pelo Financeiro também está em "A pagar hoje", menos na parede', () => {
  const lote = { estado: 'preparado', competencia: '2026-02', preparadoEm: '2026-03-02', pagamentoEm: '2026-03-10' }
  // Lots a and b belong to different companies but share month and payment day, so they must
  // produce one line. Lot c is paid in April and must not appear.
  lidas.folha_pedidos = [
    { ...lote, id: 'a', empresaId: 'alfa' },
    { ...lote, id: 'b', empresaId: 'beta' },
    { ...lote, id: 'c', competencia: '2026-03', pagamentoEm: '2026-04-06' },
  ]
  const dito = () => render(noPainel({}, <CartaoPagarHoje />)).container.textContent
  // The global match returns every occurrence, so comparing with a one-item array checks both the
  // presence of the line and that it is not repeated.
  expect(dito()?.match(/\+ a folha de [\d/]+, por lançar/g)).toEqual(['+ a folha de 02/2026, por lançar'])
  cleanup()
  expect(render(noPainel({ modo: 'tv' }, <CartaoPagarHoje />)).container.textContent).not.toContain('folha')
})

test('a fatura que falta do mês passado é da empresa que então tinha o contrato', () => {
  // The contract belongs to beta now, but anteriores records alfa as its company until 2026-02-28.
  // The February invoice therefore has to appear under alfa and leave beta's card empty.
  const contrato = {
    id: 'c',
    clienteId: 'casa',
    status: 'Ativo',
    vigenciaInicio: '2025-03-20',
    valorMensalCentavos: 100_000,
    empresaId: 'beta',
    anteriores: [{ campo: 'empresaId', ate: '2026-02-28', valor: 'alfa' }],
  }
  const ver = (empresaDoRecorte: string) => {
    cleanup()
    const contexto = { contratos: [contrato], empresaDoRecorte } as never
    return render(noPainel(contexto, <CartaoAFaturar />)).container.textContent
  }
  expect(ver('alfa')).toContain('A faturar de 02/2026')
  expect(ver('beta')).toBe('')
})

test('em páginas, nenhum contrato fica sem a sua', () => {
  // Three contracts ended on 1 March and the fourth is still running with an adjustment index, so
  // the list mixes two reasons for attention.
  const contratos = ['um', 'dois', 'três', 'quatro'].map(numero => ({
    id: numero,
    numero,
    status: 'Ativo',
    vigenciaInicio: '2025-03-20',
    vigenciaFim: numero === 'quatro' ? '2027-03-01' : '2026-03-01',
    reajusteIndice: numero === 'quatro' ? 'IPCA' : 'Sem reajuste',
  }))
  // Two rows per block force the four contracts onto two pages.
  const { container, getByRole } = render(
    <LinhasDoBloco value={2}>
      {noPainel({ modo: 'tv', contratos } as never, <CartaoContratosEReajuste />)}
    </LinhasDoBloco>,
  )
  // The first page's text is saved before the click, because container then shows the second page.
  // A contract may be on either page, so the check runs over both texts joined.
  const primeira = container.textContent
  fireEvent.click(getByRole('button', { name: 'Próxima página' }))
  for (const { numero } of contratos) expect(primeira + container.textContent!).toContain(`contrato ${numero} `)
})

test('a margem de um mês sem folha diz que lhe faltam os salários, como a DRE', () => {
  // The pattern is anchored at the end, so the missing-payroll sentence must be the last thing the
  // card says in TV mode. The row's '__sem__' id must also get a name other than the one for a
  // removed client.
  const dito = render(noPainel({ modo: 'tv' }, <CartaoMargemPorCliente />)).container.textContent
  expect(dito).toMatch(/03\/2026 ainda está em curso: faltam a folha e as faturas do mês\.$/)
  expect(dito).not.toContain('cliente removido')
})
