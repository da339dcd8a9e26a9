/*
 * Checks the cost sheet from the arithmetic to the paper, and then to what a contract is expected
 * to cost and earn. Most cases start from the small sheet built by planilha(), two porteiros at R$
 * 1.500,00, and override just the fields they are about. The later cases hand the sheets to
 * promessasDasPlanilhas, and the last one carries its result into the comparison of planned and
 * actual figures. Amounts are whole cents throughout.
 */
import { describe, expect, it } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import { confrontoPrevistoRealizado, leituraPrevistoRealizado } from '@/financeiro/margens/previstoRealizado'
import { ENCARGOS_PADRAO } from '../precos/encargosGrupos'
import { papelDaPlanilha } from './papelDaPlanilha'
import {
  calcularPlanilha,
  insumosSemValor,
  novaPlanilhaDeCusto,
  resumoDaPlanilha,
  salarioAoEscolher,
} from './planilhaCusto'
import { promessasDasPlanilhas } from './promessasDasPlanilhas'
import { errosDaPlanilha } from './salvarPlanilha'
import type { PlanilhaDeCusto } from './tipos'

/**
 * Each known charge at zero, so a case can switch on just the ones whose sum it wants to follow.
 */
const SEM_ENCARGOS = Object.fromEntries(Object.keys(ENCARGOS_PADRAO).map(id => [id, 0]))

/**
 * The overrides come last and replace whole fields: passing insumos drops the factory list instead
 * of adding to it. Without them, the factory charges, inputs and rates apply.
 */
const planilha = (resto: Partial<PlanilhaDeCusto> = {}): PlanilhaDeCusto => ({
  ...novaPlanilhaDeCusto(),
  id: 'p',
  titulo: 'Aurora',
  funcoes: [{ funcao: 'Porteiro', quantidade: 2, salarioCentavos: 150_000 }],
  ...resto,
})

describe('o cálculo da planilha', () => {
  // Pay is 2 × 150,000 = 300,000. Charges of 20% and 10% give 60,000 and 30,000, and gd adds
  // 6,000, which is 20% of 10% of pay. With 26,000 of inputs the cost is 422,000. Administration
  // adds 42,200, and profit is taken on the sum of both, 46,420, which makes 510,620. The 10% tax
  // is part of the price itself, so 510,620 / 0.9 = 567,356, of which 56,736 is tax.
  it('vai da remuneração ao preço, com os tributos por dentro', () => {
    const calculo = calcularPlanilha(
      planilha({
        encargos: { ...SEM_ENCARGOS, 'ga-inss': 20, 'gb-decimo': 10 },
        insumos: [
          {
            nome: 'Vale',
            por: 'pessoa',
            valorDiaCentavos: 1_000,
            dias: 20,
            participacaoPct: 6,
            participacaoSobre: 'salario',
          },
          { nome: 'Livro de ocorrências', por: 'posto', mensalCentavos: 4_000 },
          { nome: 'EPI', por: 'pessoa', mensalCentavos: 0 },
        ],
        cascata: { administracao: 10, lucro: 10 },
        tributoPct: 10,
      }),
    )
    // Keyed by id, so the checks do not depend on the order of the lines.
    const porId = Object.fromEntries(calculo.linhas.map(({ id, centavos }) => [id, centavos]))
    expect(porId).toMatchObject({ ga: 60_000, gb: 30_000, gc: 0, gd: 6_000, 'enc-total': 96_000 })
    // The vale costs 2 people × 20 days × 1,000 = 40,000. The employees' share is 6% of the
    // 300,000 pay, 18,000, which leaves 22,000. The book is charged once for the posto, not per
    // person.
    expect(porId).toMatchObject({ 'i-0': 22_000, 'i-0-bruto': 40_000, 'i-0-parte': -18_000, 'i-1': 4_000 })
    // The number in the id is the position in the list; an input worth nothing gets no line.
    expect(porId).not.toHaveProperty('i-2')
    expect(porId).toMatchObject({ 'c-administracao': 42_200, 'c-lucro': 46_420, imposto: 56_736 })
    expect(calculo).toMatchObject({
      remuneracaoCentavos: 300_000,
      insumosCentavos: 26_000,
      custoTotalCentavos: 422_000,
      totalCentavos: 567_356,
      pessoas: 2,
      porPessoaCentavos: 283_678,
    })
  })

  // The vale costs 2 × 20 × 100 = 4,000, but 6% of pay would be 18,000. The company's part stops
  // at zero and does not become a credit that lowers the price. Its lines stay, unlike those of an
  // input that has no value at all.
  it('o benefício que o empregado paga inteiro continua no papel, com as duas partes debaixo dele', () => {
    const vale = { nome: 'Vale', por: 'pessoa', valorDiaCentavos: 100, dias: 20, participacaoPct: 6 } as const
    const { linhas, insumosCentavos } = calcularPlanilha(
      planilha({ insumos: [{ ...vale, participacaoSobre: 'salario' }] }),
    )
    expect(insumosCentavos).toBe(0)
    expect(linhas.flatMap(({ id }) => (id.startsWith('i-') ? id : []))).toEqual(['i-0', 'i-0-bruto', 'i-0-parte'])
  })

  it('diz os benefícios que estão sem valor, e por isso fora do preço', () => {
    const semValor = (resto: Partial<PlanilhaDeCusto>) =>
      insumosSemValor(planilha(resto), calcularPlanilha(planilha(resto)))
    // The factory inputs come without a daily value, so these two are reported until someone fills
    // them in.
    expect(semValor({})).toEqual(['Vale-transporte', 'Refeição'])
    expect(semValor({ insumos: [{ nome: 'EPI', por: 'pessoa', mensalCentavos: 100 }] })).toEqual([])
    // Sem pessoas, nada tem valor ainda.
    expect(semValor({ funcoes: [] })).toEqual([])
  })

  // The single rate takes the place of the whole cascade: one c- line at 20%. With tax at zero,
  // the price is simply the cost plus that 20%.
  it('com uma taxa única, o papel tem uma linha só, e o preço é o mesmo', () => {
    const { linhas, custoTotalCentavos, totalCentavos } = calcularPlanilha(
      planilha({ taxaUnicaPct: 20, tributoPct: 0 }),
    )
    expect(linhas.filter(({ id }) => id.startsWith('c-')).map(({ pct }) => pct)).toEqual([20])
    expect(totalCentavos).toBe(custoTotalCentavos + Math.round(custoTotalCentavos * 0.2))
  })

  it('resume o que se vende', () => {
    // Two functions with three people each: the summary adds up to 6 people and, on this tie,
    // names the first function's schedule.
    const funcoes = ['12x36', '5x2'].map(cargaHoraria => ({ funcao: 'Vigia', quantidade: 3, cargaHoraria }))
    const resumo = (resto: Partial<PlanilhaDeCusto>) => resumoDaPlanilha(planilha({ funcoes, ...resto }))
    expect(resumo({ insumos: [] })).toMatchObject({ tipoJornada: '12x36', pessoas: 6, diasVendidos: 15 })
    // The days come from the transport voucher when there is one, here 20, and otherwise from the
    // schedule, 15 for 12x36. "Vantagens" begins like a vale but must not be taken for one.
    const dias = (nome: string) => resumo({ insumos: [{ nome, valorDiaCentavos: 900, dias: 20 }] })?.diasVendidos
    expect(['VT ida e volta', 'Vale transporte', 'Vantagens'].map(dias)).toEqual([20, 20, 15])
    // With nobody to sell there is no summary, so callers have to handle null.
    expect(resumo({ funcoes: [{ funcao: 'Vigia', quantidade: 0 }] })).toBeNull()
  })
})

describe('o papel da planilha', () => {
  const marca = { empresa: 'Casa', cor: null, logoDataUrl: null, sublinha: null }

  it('diz cada parte como o comprador a lê', () => {
    // Currency formatting puts a non-breaking space after R$; it is swapped for a plain one so the
    // expected strings can be typed normally.
    const papel = papelDaPlanilha(
      planilha({
        funcoes: [{ funcao: 'Porteiro <b>', quantidade: 2, salarioCentavos: 150_000, adicionalCentavos: 0 }],
        insumos: [
          { nome: 'Vale', por: 'posto', mensalCentavos: 90_000, participacaoPct: 10, participacaoSobre: 'beneficio' },
        ],
        simplesNacional: true,
      }),
      marca,
    ).replaceAll('\u00a0', ' ')
    // Names are typed by people and end up in HTML, so their markup must come out as text.
    expect(papel).toContain('Porteiro &lt;b&gt;')
    // An extra of zero prints as a dash, and the total is 2 × R$ 1.500,00.
    expect(papel).toContain('<td class="dir">—</td><td class="dir"><b>R$ 3.000,00</b></td>')
    // The share here is taken on the benefit, 10% of R$ 900,00, and the parentheses mark it as a
    // deduction.
    expect(papel).toContain('(R$ 90,00)')
    // The sheet names no annex, so IV is the one printed.
    expect(papel).toContain('Empresa optante pelo Simples Nacional — anexo IV.')
    expect(papel).toContain('>0%<')
  })

  it('sem insumos, não tem a seção deles', () => {
    expect(papelDaPlanilha(planilha({ insumos: [] }), marca)).not.toContain('Insumos e benefícios')
  })
})

// A salary gives way to the table when it is zero or equals one of the table's own values, since
// then nobody typed it. "Vigia L" matches no job yet, so the 190,000 stays while the name is being
// typed; "Vigia Líder" then brings 240,000. The 205,000 is not in the table and is kept.
it('o salário vem da tabela de cargos, e o digitado à mão fica', () => {
  const cargos = [
    { nome: 'Vigia', salarioBaseCentavos: 190_000 },
    { nome: 'Vigia Líder', salarioBaseCentavos: 240_000 },
  ]
  const ao = (funcao: string, salarioCentavos: number) => salarioAoEscolher(funcao, { salarioCentavos }, cargos)
  expect([ao('Vigia', 0), ao('Vigia L', 190_000), ao('Vigia Líder', 190_000), ao('Vigia', 205_000)]).toEqual([
    190_000, 190_000, 240_000, 205_000,
  ])
})

// Spaces alone do not count as a name, and the company is demanded only when the second argument
// asks for it.
it('o nome e a empresa se cobram', () => {
  expect(errosDaPlanilha({ titulo: '  ' }, true)).toEqual({
    titulo: 'Dê um nome à planilha (o cliente ou o posto).',
    empresaId: 'Escolha a empresa que faz esta oferta.',
  })
})

// For c1, posto a has a draft and a sent sheet, and the sent one wins; b has none and is the one
// counted as missing; the inactive posto is left out. c2 does not appear, because its only sheet
// was lost, and neither does the posto without a contract. Setup cost is 60,000 for each of 2
// people, 120,000.
it('o contrato promete a soma dos postos ativos dele, e diz quantos ficaram sem planilha', () => {
  const postos = [
    { id: 'a', contratoId: 'c1' },
    { id: 'b', contratoId: 'c1' },
    { id: 'parado', contratoId: 'c1', status: 'Inativo' },
    { id: 'd', contratoId: 'c2' },
    { id: 'solto' },
  ]
  const feita = planilha({
    postoId: 'a',
    status: 'Enviada',
    insumos: [{ nome: 'Colete', por: 'pessoa', aquisicaoCentavos: 60_000, vidaUtilMeses: 12 }],
  })
  const planilhas = [
    planilha({ postoId: 'a', funcoes: [] }),
    feita,
    planilha({ postoId: 'd', status: 'Perdida' }),
    planilha({ postoId: 'solto' }),
  ]
  const { custoTotalCentavos, totalCentavos } = calcularPlanilha(feita)
  expect(promessasDasPlanilhas(planilhas, postos, '2026-11')).toEqual([
    {
      contratoId: 'c1',
      custoMensalCentavos: custoTotalCentavos,
      precoMensalCentavos: totalCentavos,
      implantacaoCentavos: 120_000,
      postosSemPlanilha: 1,
    },
  ])
})

/**
 * The day given is the last one with the posto still active, so it closes on the next: 14 November
 * reads as closed on the 15th, and 30 November leaves the month whole.
 */
const fechado = (dia: string) => ({ status: 'Inativo', anteriores: [{ campo: 'status', ate: dia, valor: 'Ativo' }] })

it.each<[string, Partial<Posto>[], string]>([
  ['nenhum posto mudou', [], 'Entregou exatamente'],
  ['um fechou em dezembro', [fechado('2026-12-10')], 'Entregou exatamente'],
  ['os dois fecharam com o contrato', [fechado('2026-11-30'), fechado('2026-11-30')], 'Entregou exatamente'],
  ['outro abriu em dezembro', [{}, {}, { criadoEm: new Date('2026-12-05') as never }], 'Entregou exatamente'],
  ['um fechou a meio do mês', [fechado('2026-11-14')], 'O mês não é inteiro: Doca fechou em 15/11/2026.'],
  ['um fecha em dia marcado', [{ fechaEm: '2026-11-20' }], 'O mês não é inteiro: Doca fechou em 20/11/2026.'],
  [
    'um abriu a meio do mês',
    [{ criadoEm: new Date('2026-11-10T12:00:00Z') as never }],
    'O mês não é inteiro: Doca abriu em 10/11/2026.',
  ],
])('o custo prometido de novembro é o dos postos de novembro: %s', (_, mudancas, leitura) => {
  const mes = '2026-11'
  // Each change applies to the posto at the same position. There are two postos unless a case
  // lists three changes, and then "Nova" joins them.
  const postos = ['Doca', 'Portaria', 'Nova'].slice(0, Math.max(2, mudancas.length)).map((nome, i) => ({
    ...{ id: nome, nome, clienteId: 'c', contratoId: 'k' },
    ...mudancas[i],
  }))
  const planilhas = postos.map(({ id }) => planilha({ id, postoId: id, status: 'Enviada' }))
  const { custoTotalCentavos, totalCentavos } = calcularPlanilha(planilhas[0]!)
  // Contract, invoice and expenses are all worth exactly two postos. If "Nova", opened in
  // December, were counted in November, the planned cost would rise to three and the reading would
  // no longer be exact.
  const { linhas } = confrontoPrevistoRealizado({
    ...{ postos, competencia: mes, planilhas: promessasDasPlanilhas(planilhas, postos, mes) },
    contratos: [{ id: 'k', numero: '1', clienteId: 'c', valorMensalCentavos: 2 * totalCentavos }],
    faturas: [
      {
        id: 'f',
        status: 'Emitida',
        competencia: mes,
        clienteId: 'c',
        contratoId: 'k',
        valorCentavos: 2 * totalCentavos,
      },
    ],
    despesas: ['Doca', 'Portaria'].map(postoId => ({
      ...{ id: postoId, postoId, status: 'Pago' as const, dataCompetencia: `${mes}-30` },
      ...{ categoriaId: 'cus-salario', valorCentavos: custoTotalCentavos },
    })),
  })
  expect(leituraPrevistoRealizado(linhas[0]!)).toContain(leitura)
})
