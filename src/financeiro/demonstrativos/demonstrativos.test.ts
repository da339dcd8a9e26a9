import { expect, test } from 'vitest'
import { montarCsv } from '@/data/csv/csv'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { registrarRecebimento } from '@/faturamento/receber/registrarRecebimento'
import type { Fatura, NotaDeCredito } from '@/faturamento/tipos'
import { type ContaFinanceira, comOSaldoDoBanco, type Transferencia } from '../contas/tipos'
import type { Orcamento } from '../orcamento/orcamento'
import { registrarPagamento } from '../registrarPagamento'
import { avisoSemFolha } from './dre/avisoSemFolha'
import { achatarLinhas, lancamentosDaCelula } from './motor/linhas'
import { colunasParaCsv, linhasParaCsv } from './motor/linhasParaCsv'
import { type DadosDoDemonstrativo, montarDemonstrativo } from './motor/montarDemonstrativo'
import { periodoDeComparacao, periodosDoDemonstrativo } from './motor/periodos'
import { linhasDaCategoria } from './motor/planos'
import type { TipoDeDemonstrativo } from './motor/tipos'
import { filtrosParaUrl, lerFiltros } from './quadro/filtros'
import { linkDeCorrecao } from './quadro/linkDeCorrecao'
import { montarDfc } from './resumos/montarDfc'
import { dresMesAMes, montarDre } from './resumos/montarDre'
import { pontosDeSaldo } from './saldos/saldosDasContas'

const HOJE = '2025-03-20'

const fatura = (competencia: string, valorCentavos: number, resto: Partial<Fatura> = {}): Fatura => ({
  id: `f${competencia}`,
  status: 'Emitida',
  clienteId: 'c',
  competencia,
  valorCentavos,
  ...resto,
})
const conta = (mes: string, valorCentavos: number, resto: Partial<Despesa> = {}): Despesa => ({
  id: `d${valorCentavos}`,
  status: 'Pendente',
  categoriaId: 'cus-epi',
  dataCompetencia: `${mes}-05`,
  valorCentavos,
  ...resto,
})
const paga = (dataPagamento: string) => ({ status: 'Pago', dataPagamento }) as const

function montar(
  tipo: TipoDeDemonstrativo,
  busca: string,
  dados: Partial<DadosDoDemonstrativo>,
  orcamentos: Orcamento[] = [],
  empresaId = '',
) {
  const vazio = { faturas: [], despesas: [], transferencias: [], contas: [], pontos: [], contratos: [] }
  const feito = montarDemonstrativo(
    tipo,
    { ...lerFiltros(new URLSearchParams(busca), tipo, HOJE), empresaId },
    orcamentos,
    HOJE,
    { ...vazio, ...dados },
  )
  const linha = (id: string) => achatarLinhas(feito.linhas).find(uma => uma.id === id)!
  const de = (id: string, campo: 'valorCentavos' | 'av' | 'ah' | 'pct' | 'orcadoCentavos' = 'valorCentavos') =>
    linha(id).celulas.map(celula => celula[campo])
  return { ...feito, linha, de }
}

const rateio = ['a', 'b', 'c'].map(postoId => ({ postoId, centavos: 100 }))
const VALES = conta('2025-02', 300, {
  categoriaId: 'cus-vt',
  dataVencimento: '2025-02-10',
  pagamentos: [{ em: '2025-02-10', valorCentavos: 100 }],
  beneficioPedido: { competencia: '2025-02', beneficio: 'vt', carregarCentavos: 300, taxaCentavos: 0, rateio },
})
const REGISTROS = {
  faturas: [
    fatura('2024-12', 9_000, {
      notasCredito: [
        { competencia: '2025-01', valorCentavos: 500 },
        { competencia: '2025-01', valorCentavos: 7, cancelada: {} },
      ] as NotaDeCredito[],
    }),
    fatura('2025-01', 10_000, {
      status: 'Paga',
      dataPagamento: '2025-03-25',
      jurosCentavos: 30,
      recebimentos: [
        { em: '2025-02-01', valorCentavos: 4_000 },
        { em: '2025-03-25', valorCentavos: 6_030 },
      ],
    }),
    fatura('2025-02', 8_000, { status: 'Prevista' }),
    fatura('2025-03', 7_000, { status: 'Cancelada' }),
  ],
  despesas: [
    VALES,
    conta('2025-01', 2_000, { categoriaId: '' }),
    conta('2025-01', -50, { centroCustoId: 'rh' }),
    conta('2025-01', 5_000, { categoriaId: 'inv-bens', jurosCentavos: 11, ...paga('2025-02-03') }),
    conta('2025-02', 900, { usoDaProvisao: true, multaCentavos: 4, ...paga('2025-03-03') }),
    conta('2025-03', 400, {
      categoriaId: 'cus-provisoes',
      origem: ORIGEM_DA_PONTE,
      postoId: 'a',
      ...paga('2025-03-04'),
    }),
    conta('2025-03', 600, { valorPagoCentavos: 0, postoId: 'a', ...paga('2025-03-05') }),
    conta('2025-03', 77, { status: 'Cancelada' }),
  ],
}

test('a tabela e o resumo da DRE dão o mesmo resultado, e os lançamentos de cada célula somam o valor dela', () => {
  const dre = montarDre({ ...REGISTROS, de: '2025-01', ate: '2025-03' })
  expect(dre).toMatchObject({
    receitaBrutaCentavos: 9_500,
    custosCentavos: 1_250,
    despesasCentavos: 2_000,
    resultadoCentavos: 6_265,
    margemPct: 65.9,
  })
  expect(dre.custosPorCategoria.find(({ categoriaId }) => categoriaId === 'cus-vt')).toMatchObject({ lancamentos: 1 })
  expect([dre.porPosto.map(({ custosCentavos }) => custosCentavos), dre.porSetor.length]).toEqual([
    [1_100, 100, 100],
    1,
  ])
  expect(dre.avisos.map(aviso => linkDeCorrecao(aviso)?.para)).toEqual([
    '/app/despesas?pend=sem-categoria',
    '/app/despesas?sem=centro-custo',
    undefined,
  ])

  const tabela = montar('dre', '', REGISTROS)
  expect(tabela.de('resultado')).toEqual([7_550, -311, -974, 6_265])
  expect(tabela.avisos).toEqual(dre.avisos.slice(0, 2))
  for (const linha of achatarLinhas(tabela.linhas))
    for (const [i, { valorCentavos }] of linha.celulas.entries())
      expect(lancamentosDaCelula(tabela.linhas, linha, i).reduce((soma, um) => soma + um.centavos, 0)).toBe(
        valorCentavos,
      )
  expect(tabela.de('receita-bruta', 'av')).toEqual([100, null, null, 100])
  expect(tabela.de('resultado', 'ah')).toEqual([null, -104.1, -213.2, null])
  expect(tabela.de('ind:margem-liquida', 'pct')).toEqual([75.5, null, null, 62.7])
  expect(montar('dre', 'previstas=1', REGISTROS).de('receita-bruta')).toEqual([10_000, 8_000, 0, 18_000])
})

test('a tabela e o resumo do DFC dão a mesma variação, sem provisão nem baixa de amanhã', () => {
  const dfc = montarDfc({ ...REGISTROS, meses: ['2025-01', '2025-02', '2025-03'], hoje: HOJE })
  expect([...dfc.meses, dfc.totais].map(({ variacaoCentavos }) => variacaoCentavos)).toEqual([0, -1_111, -904, -2_015])
  expect(dfc.totais).toMatchObject({ recebidoCentavos: 4_000, investimentoCentavos: 5_011 })
  const tabela = montar('dfc', '', REGISTROS)
  expect(tabela.de('variacao')).toEqual([0, -1_111, -904, -2_015])
  // Também as férias pagas, que a provisão já levou ao resultado por competência.
  expect(montar('dre', 'regime=caixa', REGISTROS).de('resultado')).toEqual(tabela.de('geracao-operacional'))
  expect(tabela.avisos).toEqual(dfc.avisos.slice(0, -1))
  expect(tabela.avisos).toMatchObject([
    expect.stringMatching(/^1 rec.*DEPOIS/),
    expect.stringMatching(/^1 linha.* 1 dela/),
  ])
})

test('a multa recebida conta uma vez só, e os juros pagos na baixa chegam ao resultado', () => {
  const baixa = { em: '2025-03-10', valorCentavos: 1_030, encargosCentavos: 30 }
  const aReceber = fatura('2025-02', 1_000, { multaCentavos: 20 })
  const aPagar = conta('2025-02', 1_000)
  const registros = {
    faturas: [{ ...aReceber, ...registrarRecebimento(aReceber, baixa).patch }],
    despesas: [{ ...aPagar, ...registrarPagamento(aPagar, baixa).patch }],
  }
  expect(dresMesAMes(registros, ['2025-02', '2025-03'])).toMatchObject([
    { custosCentavos: 1_000, receitasFinanceirasCentavos: 0, despesasFinanceirasCentavos: 0 },
    { custosCentavos: 0, receitasFinanceirasCentavos: 30, despesasFinanceirasCentavos: 30 },
  ])
  const { de } = montar('dre', 'de=2025-03&ate=2025-03', registros)
  expect([de('fin-recebida'), de('fin-paga')]).toEqual([[30], [30]])
})

test('o desconto concedido tira do resultado o que não entrou, e o obtido devolve o que não saiu', () => {
  const comDesconto = { descontoCentavos: 100, dataPagamento: '2025-03-10' }
  const registros = {
    faturas: [
      fatura('2025-02', 1_000, { ...comDesconto, status: 'Paga', valorPagoCentavos: 900 }),
      fatura('2025-02', 1_000, { descontoCentavos: 50 }),
    ],
    despesas: [
      conta('2025-02', 600, { ...paga('2025-03-05'), descontoCentavos: 30 }),
      conta('2025-02', 600, { ...paga('2025-03-05'), descontoCentavos: 7, categoriaId: 'inv-bens' }),
    ],
  }
  expect(dresMesAMes(registros, ['2025-02', '2025-03'])).toMatchObject([
    { resultadoCentavos: 1_400 },
    { receitasFinanceirasCentavos: 30, despesasFinanceirasCentavos: 100, resultadoCentavos: -70 },
  ])
  const { de } = montar('dre', 'de=2025-02&ate=2025-03', registros)
  expect([de('fin:desconto-obtido'), de('fin:desconto-concedido'), de('resultado')]).toEqual([
    [0, 30, 30],
    [0, 100, 100],
    [1_400, -70, 1_330],
  ])
})

test('do desconto de uma fatura só conta o que o cliente deixou de pagar, também quando uma nota de crédito a quita', () => {
  const recebimento = (valorCentavos: number) => [{ em: '2025-02-20', valorCentavos }]
  const comDesconto = (resto: Partial<Fatura>) =>
    fatura('2025-02', 1_000, { status: 'Paga', descontoCentavos: 100, ...resto })
  const notasCredito = [{ competencia: '2025-03', valorCentavos: 400 }] as NotaDeCredito[]
  const faturas = [
    comDesconto({ dataPagamento: '2025-02-20', recebimentos: recebimento(1_000) }),
    comDesconto({ recebimentos: recebimento(500), notasCredito }),
  ]
  const descontos = dresMesAMes({ faturas, despesas: [] }, ['2025-02', '2025-03'])
  expect(descontos.map(({ descontosConcedidosCentavos }) => descontosConcedidosCentavos)).toEqual([0, 100])
  expect(montar('dre', 'de=2025-02&ate=2025-03', { faturas }).de('resultado')).toEqual([2_000, -500, 1_500])
})

test.each([
  [['2025-03'], /^03.2025 ainda está em curso: faltam a folha e as faturas do mês\.$/],
  [['2025-02'], /^Sem folha lançada em 02.2025\. .* saem maiores do que são.* no Contas a Pagar\.$/],
  [['2025-02', '2025-03'], /^Sem folha lançada em 02.2025\. .* 03.2025 ainda está em curso/],
  [[], /^$/],
])('o aviso de não haver folha em %j só diz dos meses acabados que o resultado sai maior', (meses, esperado) =>
  expect(avisoSemFolha(meses, HOJE)).toMatch(esperado),
)

test('a folha que falta a uma só das empresas diz de quem é, e só dos meses acabados', () => {
  const aviso = avisoSemFolha([], HOJE, [{ empresa: { nome: 'Norte' }, meses: ['2025-02', '2025-03'] }])
  expect(aviso).toMatch(/^Falta a folha de 02.2025 da empresa Norte: /)
})

test('com empresa escolhida, entra o que é dela e o que não é de ninguém', () => {
  const faturas = [
    fatura('2025-01', 1, { contratoId: 'k' }),
    fatura('2025-02', 10),
    fatura('2025-03', 100, { empresaId: 'sul' }),
  ]
  const dados = {
    faturas,
    despesas: [conta('2025-01', 5, { empresaId: 'norte' })],
    contratos: [{ id: 'k', empresaId: 'norte' }],
  }
  const doSul = montarDre({ ...dados, de: '2025-01', ate: '2025-03', empresaId: 'sul' })
  expect(doSul).toMatchObject({
    resultadoCentavos: 110,
    avisos: [expect.stringMatching(/^1 fatura\(s\) sem empresa/)],
  })
  expect(linkDeCorrecao(doSul.avisos[0]!)?.para).toBe('/app/contratos')
})

test('pelo caixa, o pagamento e o saldo de um pedido de benefício são de todos os postos', () => {
  const dados = { despesas: [VALES], postos: [{ id: 'b', clienteId: 'c' }] }
  expect(montar('dfc', 'eixo=posto', dados).de('pagamentos')).toEqual([34, 33, 33, 100])
  expect(montar('dfc', 'eixo=posto&modo=previsto', dados).de('pagamentos')).toEqual([67, 67, 66, 200])
  expect(montar('dfc', 'escopo=cliente&escopoId=c&modo=ambos', dados).de('pagamentos')).toEqual([0, 33, 0, 67, 100])
})

test.each(['dre', 'dfc'] as const)('na %s por cliente, o gasto é de quem tinha o posto no mês dele', tipo => {
  const postos = [{ id: 'p', clienteId: 'novo', anteriores: [{ campo: 'clienteId', ate: '2025-01-31', valor: 'c' }] }]
  const despesas = [
    conta('2025-01', 700, { postoId: 'p', ...paga('2025-02-05') }),
    conta('2025-02', 20, { postoId: 'p', ...paga('2025-02-20') }),
  ]
  const { colunas, de } = montar(tipo, 'eixo=cliente', { postos, despesas })
  expect(colunas.map(({ rotulo }) => rotulo)).toEqual(['c', 'novo', 'Total'])
  expect(de('cat:cus-epi')).toEqual([700, 20, 720])
})

test('a fatura atrasada é prevista para hoje, e diz por quê', () => {
  const faturas = [fatura('2025-01', 100, { numero: '12', dataVencimento: '2025-02-28' })]
  const { linha } = montar('dfc', 'modo=previsto', { faturas, atrasos: new Map([['c', { diasTipicos: 10 }]]) })
  expect(linha('recebimentos').celulas[2]!.fatos).toMatchObject([
    {
      data: HOJE,
      descricao: 'A receber · NF 12 (cliente costuma pagar 10 dia(s) depois do vencimento; venceu em 28/02/2025)',
    },
  ])
})

test('a conta de um termo que deixou de valer já não se prevê pagar', () => {
  const aluguel = conta('2025-01', 100, { dataVencimento: '2025-03-25' })
  const despesas = [aluguel, { ...aluguel, id: 'termo', termoSemEfeito: '2025-01-05' }]
  expect(montar('dfc', 'modo=previsto', { despesas }).de('pagamentos')).toEqual([0, 0, 100, 100])
})

test('os meses que o período divide com a comparação contam nos dois, e as estimativas não entram no caixa', () => {
  const tributos = [{ competencia: '2024-03', tipo: 'iss', empresaId: 'e', devidoCentavos: 5, explicacao: '' } as const]
  const dados = { faturas: [fatura('2024-03', 100)], tributos, depreciacao: [conta('2024-03', 20, paga('2024-03-05'))] }
  const busca = 'de=2024-01&ate=2025-06&passo=ano&cmp=ano-anterior'
  expect(montar('dre', busca, dados).de('resultado-depois')).toEqual([75, 0, 75, 75])
  expect(montar('dre', `${busca}&regime=caixa`, dados).de('resultado-depois')).toEqual([0, 0, 0, 0])
  expect(montar('dre', busca, dados).avisos.join()).not.toContain('sai sem eles')
  const doCliente = montar('dre', `${busca}&escopo=cliente&escopoId=c`, dados)
  expect(doCliente.de('resultado-depois')).toEqual([100, 0, 100, 100])
  expect(doCliente.avisos.join()).toContain('sai sem eles')
})

test('o orçado sobe das categorias para os grupos, e a comparação não o tem', () => {
  const orcamento = { id: '2025', ano: '2025', valores: { 'cus-epi': { '01': 80 } }, receitaMeta: { '02': 9, '03': 1 } }
  const { de, linha } = montar('dre', 'cmp=anterior', { despesas: [conta('2025-01', 100)] }, [orcamento])
  expect(de('cat:cus-epi', 'orcadoCentavos')).toEqual([80, null, null, 80, null])
  expect(de('custos', 'orcadoCentavos')).toEqual([80, 0, 0, 80, null])
  expect(de('receita-bruta', 'orcadoCentavos')).toEqual([null, 9, 1, 10, null])
  expect(linha('custos').celulas[0]).toMatchObject({ desvioCentavos: 20, desvioPct: 25 })
})

test('o saldo se refaz para trás a partir do mais próximo, e o que andou sem conta fica sem explicação', () => {
  const transferencia = {
    id: 't',
    deContaId: 'a',
    paraContaId: 'b',
    valorCentavos: 30,
    em: '2025-01-09',
  } as Transferencia
  const dados = {
    contas: [
      { id: 'a', apelido: 'Movimento' },
      { id: 'b', apelido: 'Reserva' },
    ],
    pontos: [{ contaId: 'a', em: '2025-04-10', valorCentavos: 1_000 }],
    transferencias: [transferencia, { ...transferencia, canceladaEm: HOJE }, { ...transferencia, paraContaId: 'a' }],
    despesas: [
      conta('2025-01', 200, { contaBancariaId: 'a', ...paga('2025-02-01') }),
      conta('2025-01', 7, paga('2025-03-01')),
    ],
  }
  const daConta = montar('dfc', 'conta=a', dados)
  expect([daConta.de('saldo-inicial'), daConta.de('saldo-final')]).toEqual([
    [1_230, 1_200, 1_000, 1_230],
    [1_200, 1_000, 1_000, 1_000],
  ])
  expect(daConta.avisos).toEqual([
    expect.stringMatching(/^Saldo conferido.* 1 saldo\(s\) informado\(s\) em 1 conta/),
    expect.stringMatching(/0,30 que saíram por transferência/),
  ])
  const deTodas = montar('dfc', '', dados)
  expect(deTodas.de('saldo-nao-explicado')).toEqual([-30, 0, 7, -23])
  expect(deTodas.avisos).toEqual([
    expect.stringMatching(/ficam fora.*: Reserva\.$/),
    expect.stringMatching(/^Saldo reconstruído/),
  ])
  // O dinheiro de um posto não explica o saldo de uma conta.
  expect(montar('dfc', 'conta=a&escopo=estrutura', dados).linhas.filter(({ tipo }) => tipo === 'saldo')).toEqual([])
  expect(montar('dfc', 'conta=b', dados).avisos).toEqual([
    expect.stringMatching(/nenhuma conta tem saldo/),
    expect.stringMatching(/0,30 que entraram/),
  ])
})

test('a conta desativada depois continua no saldo dos meses em que se usou, e o que nela ficou não passa adiante', () => {
  const desativada = (ate: string) => ({ ativo: false, anteriores: [{ campo: 'ativo', ate, valor: null }] })
  const dados = (ate: string) => ({
    contas: [
      { id: 'nova', apelido: 'Nova' },
      { id: 'antiga', apelido: 'Antiga', ...desativada(ate) },
    ],
    pontos: [
      { contaId: 'nova', em: '2025-03-31', valorCentavos: 900 },
      { contaId: 'antiga', em: '2025-01-15', valorCentavos: 5 },
    ],
    transferencias: [
      { id: 't', deContaId: 'antiga', paraContaId: 'nova', valorCentavos: 800, em: '2025-01-10' } as Transferencia,
    ],
  })
  const saldos = (busca: string, ate: string) => {
    const { de } = montar('dfc', busca, dados(ate))
    return ['saldo-inicial', 'saldo-nao-explicado', 'saldo-final'].map(id => de(id))
  }
  expect(saldos('de=2025-01&ate=2025-01', '2025-03-10')).toEqual([[905], [0], [905]])
  expect(saldos('de=2025-01&ate=2025-03', '2025-02-05')).toEqual([
    [905, 905, 900, 905],
    [0, -5, 0, -5],
    [905, 900, 900, 900],
  ])
  expect(saldos('de=2025-03&ate=2025-03', '2025-02-05')).toEqual([[900], [0], [900]])
})

test('a conta de uma empresa paga pela de outra, e a fatura lá recebida, são empréstimo, e nada fica por explicar', () => {
  const contas = ['alfa', 'beta'].map(id => ({ id, apelido: id, empresaId: id }))
  const entreEmpresas = { empresaDaContaId: 'beta', confirmadoPor: 'Marta', em: '2025-01-10' }
  const naOutra = (valorCentavos: number) => [
    { em: '2025-01-10', valorCentavos, contaBancariaId: 'beta', entreEmpresas },
  ]
  const daAlfa = { empresaId: 'alfa', postoId: 'p' }
  const aluguel = conta('2025-01', 3_000_00, { ...daAlfa, ...paga('2025-01-10'), pagamentos: naOutra(3_000_00) })
  const venda = fatura('2025-01', 500_00, { ...daAlfa, status: 'Paga', recebimentos: naOutra(500_00) })
  const dfc = (empresaId: string, titulos: Partial<DadosDoDemonstrativo>, deBeta: number) => {
    const pontos = contas.flatMap(({ id }) => [
      { contaId: id, em: '2024-12-31', valorCentavos: 10_000_00 },
      { contaId: id, em: '2025-01-31', valorCentavos: 10_000_00 + (id === 'beta' ? deBeta : 0) },
    ])
    const { de } = montar('dfc', 'ate=2025-01', { contas, pontos, ...titulos }, [], empresaId)
    const linhas = ['pagamentos', 'recebimentos', 'emprestimos-grupo', 'variacao', 'saldo-nao-explicado']
    return linhas.map(id => de(id)[0]! / 100)
  }
  expect(dfc('alfa', { despesas: [aluguel] }, -3_000_00)).toEqual([3_000, 0, 3_000, 0, 0])
  expect(dfc('beta', { despesas: [aluguel] }, -3_000_00)).toEqual([0, 0, -3_000, -3_000, 0])
  expect(dfc('', { despesas: [aluguel] }, -3_000_00)).toEqual([3_000, 0, 0, -3_000, 0])
  expect(dfc('alfa', { faturas: [venda] }, 500_00)).toEqual([0, 500, -500, 0, 0])
  expect(dfc('beta', { faturas: [venda] }, 500_00)).toEqual([0, 0, 500, 500, 0])
})

test('o saldo digitado, que o do banco substituiu, ainda mostra a linha que ficou sem lançamento', () => {
  const digitado = { valorCentavos: 10_000_00, em: '2024-12-31', origem: 'digitado' } as const
  const doBanco = { valorCentavos: 9_273_88, em: '2025-01-31', origem: 'ofx' } as const
  const despesas = [conta('2025-01', 300_00, { contaBancariaId: 'a', ...paga('2025-01-10') })]
  const naoExplicado = (campos: Partial<ContaFinanceira>) => {
    const contas = [{ id: 'a', apelido: 'Movimento', ...comOSaldoDoBanco({ saldo: digitado }, doBanco), ...campos }]
    return montar('dfc', 'conta=a', { contas, despesas, pontos: pontosDeSaldo(contas, []) }).de('saldo-nao-explicado')
  }
  expect(naoExplicado({})).toEqual([-426_12, 0, 0, -426_12])
  expect(naoExplicado({ saldoDigitado: null })).toEqual([0, 0, 0, 0])
})

test('na planilha, colunas de mesmo nome não se apagam e os anos ficam no lugar', () => {
  const analises = { av: true, ah: false, orcado: false }
  const csv = (tabela: ReturnType<typeof montar>) =>
    montarCsv(linhasParaCsv(tabela, analises), { colunas: colunasParaCsv(tabela, analises) })
      .replaceAll('"', '')
      .split('\r\n')
  expect(csv(montar('dre', 'passo=ano', { faturas: [fatura('2025-01', 123_456)] })).slice(0, 2)).toEqual([
    'Codigo;Conta;2025;2025 AV%',
    '1;Receita bruta;1234,56;100',
  ])
  expect(csv(montar('dre', 'eixo=posto', { despesas: [VALES], nomeDe: () => 'Portaria' }))[0]).toContain(
    'Portaria;Portaria AV%;Portaria (2);',
  )
  expect(csv(montar('dfc', 'de=2024-01-05&ate=2025-01-05&passo=dia', {}))[0]).toMatch(
    /05\/01 \(2024\);.*05\/01 \(2025\);/,
  )
})

test.each([
  ['2025-01-10', '2025-02-05', 'mes', ['2025-01 jan/25 2025-01-10 2025-01-31', '2025-02 fev/25 2025-02-01 2025-02-05']],
  [
    '2025-03-09',
    '2025-03-10',
    'semana',
    ['sem-2025-03-03 sem. 09/03 2025-03-09 2025-03-09', 'sem-2025-03-10 sem. 10/03 2025-03-10 2025-03-10'],
  ],
  [
    '2024-12',
    '2025-02',
    'trimestre',
    ['2024-T4 4º tri/24 2024-12-01 2024-12-31', '2025-T1 1º tri/25 2025-01-01 2025-02-28'],
  ],
  ['2025-03', '2025-01', 'mes', []],
] as const)('as colunas de %s a %s por %s', (de, ate, passo, colunas) =>
  expect(periodosDoDemonstrativo(de, ate, passo).map(coluna => Object.values(coluna).join(' '))).toEqual(colunas),
)

test.each([
  ['2025-01', '2025-03', 'anterior', '2024-10-01', '2024-12-31'],
  ['2025-03-10', '2025-03-19', 'anterior', '2025-02-28', '2025-03-09'],
  ['2028-02', '2028-02', 'ano-anterior', '2027-02-01', '2027-02-28'],
  ['2029-02', '2029-02', 'ano-anterior', '2028-02-01', '2028-02-29'],
] as const)('%s a %s, contra o %s', (de, ate, comparar, deDia, ateDia) =>
  expect(periodoDeComparacao(de, ate, comparar)).toEqual({ deDia, ateDia }),
)

test('o subgrupo arquivado e sem uso não gasta número', () => {
  const categorias = [
    ['a', 'X', true],
    ['b', 'Y', true],
    ['c', ''],
    ['d', 'Z'],
    ['e', ''],
  ].map(([id, subgrupo, arquivada]) => ({
    id: `${id}`,
    nome: '',
    grupo: 'despesa-operacional' as const,
    subgrupo: `${subgrupo}`,
    arquivada: !!arquivada,
  }))
  const linhas = linhasDaCategoria('cat', '6', categorias, new Set(['cat:b', 'cat:sem-categoria']), 'Sem categoria')
  expect(linhas.map(({ codigo, id }) => `${codigo} ${id}`).join()).toBe(
    '6.1 cat:sub:Y,6.2 cat:c,6.3 cat:e,6.4 cat:sub:Z,6.5 cat:sem-categoria',
  )
})

test.each([
  ['dre', '', {}],
  ['dre', 'de=ontem&eixo=toString&passo=dia&nivel=9&av=0&ah=sim', { nivel: '3', av: '0' }],
  [
    'dre',
    'regime=caixa&passo=dia&nivel=x&cmp=anterior',
    { regime: 'caixa', passo: 'dia', nivel: '0', cmp: 'anterior' },
  ],
  ['dfc', 'regime=competencia&nivel=-2&zeros=1', { nivel: '0', zeros: '1' }],
  ['dre', 'de=2024-03-10&ate=2024-03-19', { de: '2024-03', ate: '2024-03' }],
  ['dre', `de=2020-01&ate=${HOJE.slice(0, 7)}`, { de: '2020-01', ate: HOJE.slice(0, 7) }],
] as const)('o endereço da %s "%s" guarda só o que vale e foge do padrão', (tipo, busca, fica) =>
  expect(filtrosParaUrl(lerFiltros(new URLSearchParams(busca), tipo, HOJE), tipo, HOJE)).toEqual(fica),
)
