/*
 * Checks the pricing modules with exact centavo amounts, from clock arithmetic up to discounts and
 * changes of the legal working week. Many cases start from SO_O_SALARIO and posto and override a
 * few fields, so an expected price can be worked out by hand from a salary of 200,000. One
 * randomised case goes back to the default parameters and checks sums instead of fixed values. The
 * negotiation and working-week cases skip the pricing step and feed in hand-made results or a stub
 * price function.
 */
import { describe, expect, it } from 'vitest'
import type { Cargo } from '@/cadastro/tipos'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { divisorDeHorasValido, divisorNaData } from './divisor'
import { conferirRat, ENCARGOS_PADRAO, linhasDoGrupo, totalDosEncargos } from './encargosGrupos'
import { custoDaEstrutura, ITENS_DE_ESTRUTURA_SUGERIDOS } from './estrutura'
import { duracaoDoTurno, feriadosNosDias, lerHora, minutosComoHora, minutosNoturnosDoTurno } from './horas'
import { negociarDesconto } from './negociacao'
import { PRECIFICACAO_PADRAO, parametrosDoPreco } from './parametros'
import { partesDoPreco } from './partesDoPreco'
import { precificarPostos } from './precificacaoAutomatica'
import { coberturaDoPosto, custoDoInsumo } from './precoPosto'
import type { ItemDaProposta, LinhaDoPreco } from './tipos'
import { precoNasViradasDaJornada, primeiraViradaNoContrato } from './viradasDaJornada'

/**
 * Supervisor has no salary on purpose of the pending-items case; giving it one would turn that
 * item into a priced line and break the expected list.
 */
const CARGOS: Cargo[] = [
  { nome: 'Vigilante', salarioBaseCentavos: 200_000 },
  { nome: 'Porteiro', salarioBaseCentavos: 183_317 },
  { nome: 'Supervisor' },
]

/**
 * The defaults are spread first so that the zeros below win. Charges, supplies, margins and tax
 * vanish, which leaves salary plus additions. The cover percentages still come from the defaults,
 * so cases that count people set coberturaFeriasPct and coberturaAbsenteismoPct to zero
 * themselves. The fixed date matters because the hour divisor changes with the legal working week.
 */
const SO_O_SALARIO: ParametrosDoPreco = {
  ...PRECIFICACAO_PADRAO,
  encargos: Object.fromEntries(Object.keys(ENCARGOS_PADRAO).map(id => [id, 0])),
  insumos: [],
  cascata: { administracao: 0, lucro: 0 },
  tributoPct: 0,
  divisor12x36: 220,
  diaDaProposta: '2026-07-01',
}

/**
 * Overrides are spread last and replace these values. No times and no modo are set here, so a case
 * that depends on either must pass it.
 */
const posto = (resto: Partial<ItemDaProposta> = {}): ItemDaProposta => ({
  cargo: 'Vigilante',
  quantidade: 1,
  jornada: '12x36',
  ...resto,
})

describe('os horários', () => {
  it('leem, medem e atravessam a meia-noite', () => {
    // 7:05 is 7 × 60 + 5 = 425 minutes, and surrounding spaces are accepted. An hour of 24, a
    // minute of 60, another separator or an empty text gives null, not zero, which would read as
    // midnight.
    expect(['7:05', ' 07:05 ', '24:00', '12:60', '7h05', ''].map(lerHora)).toEqual([425, 425, null, null, null, null])
    // Equal start and end mean a full day of 1,440 minutes, not an empty shift. Posts that never
    // close are written this way further down.
    expect(duracaoDoTurno('07:00', '07:00')).toBe(1440)
    expect(duracaoDoTurno('19:00', '07:00')).toBe(720)
    expect(duracaoDoTurno('19:00', 'x')).toBeNull()
    // Minutes wrap around the day in both directions: -60 becomes 1,380, or 23:00, and 1,440
    // becomes 00:00. Fractions are rounded to the minute.
    expect([-60, 1440, 425.4].map(minutosComoHora)).toEqual(['23:00', '00:00', '07:05'])
    // The night window itself crosses midnight, from 1,320 (22:00) to 300 (05:00). The shift
    // covers 120 minutes before midnight and 300 after it, 420 in clock minutes.
    expect(minutosNoturnosDoTurno('19:00', '07:00', { inicioMin: 1320, fimMin: 300 })).toBe(420)
    // Duas vezes o Natal, uma sexta-feira; o outro cai num domingo.
    expect(feriadosNosDias(['2026-12-25', '2026-12-25', '2026-11-15', 'x'], [1, 2, 3, 4, 5])).toBe(1)
  })
})

describe('o divisor da hora', () => {
  it('só aceita o que uma convenção pode dizer', () => {
    // Both ends of the range, 100 and 300, are valid. Numeric text is accepted, while an empty
    // text or null doesn't count as a divisor.
    expect([100, 300, '220', 99, 301, '', null].map(divisorDeHorasValido)).toEqual([
      true,
      true,
      true,
      false,
      false,
      false,
      false,
    ])
  })

  it('vem da convenção, da folha ou da lei, e cai com a jornada legal', () => {
    expect(divisorNaData('12x36', { divisor12x36: 180 })).toEqual({ divisor: 180, origem: 'convencao' })
    expect(divisorNaData('12x36', { divisor12x36: 0 }).aviso).toContain('não tem o divisor da convenção')
    // An out-of-range divisor is discarded rather than clamped to 300. The next source,
    // noturno.divisorHoras, supplies 210, and the warning has to quote both numbers so the user
    // can see which one was priced.
    expect(divisorNaData('12x36', { divisor12x36: 350, noturno: { divisorHoras: 210 } })).toMatchObject({
      divisor: 210,
      origem: 'dp',
      aviso: expect.stringContaining('informado (350) está fora da faixa possível (100 a 300). A proposta usou 210'),
    })
    // With no divisor informed, the date decides. In January 2027 the legal week is 42 hours and
    // the divisor 210; divisorSemAVirada keeps the earlier 220 for comparison.
    expect(divisorNaData('5x2', { diaDaJornada: '2027-01-10' })).toEqual({
      divisor: 210,
      origem: 'lei',
      divisorSemAVirada: 220,
    })
  })
})

describe('a cobertura e os insumos', () => {
  it('explicam quantas pessoas o posto precisa', () => {
    const sem = coberturaDoPosto(4, { feriasPct: 0, absenteismoPct: 0, treinamentoPct: 0 })
    expect(sem).toMatchObject({ pessoas: 4, adicionais: [] })
    expect(sem.explicacao).toBe('4 pessoa(s) — a escala não exige cobertura adicional.')
    // Cover is 4.83 - 4.2 = 0.63, above the 0.05 threshold, so the long explanation is used.
    // Training is at zero and must not appear among the names.
    const com = coberturaDoPosto(4.2, { feriasPct: 10, absenteismoPct: 5, treinamentoPct: 0 })
    expect(com.pessoas).toBeCloseTo(4.83)
    expect(com.explicacao).toBe(
      '4,2 titulares para cobrir a escala, mais 0,63 de cobertura (férias, faltas e atestados) = 4,83 pessoas.',
    )
  })

  it('descontam a parte do empregado, que nunca passa do benefício', () => {
    const vale = {
      nome: 'VT',
      por: 'pessoa',
      valorDiaCentavos: 1_200,
      dias: 22,
      participacaoPct: 6,
      participacaoSobre: 'salario',
    } as const
    // Gross is 1,200 × 22 days × 2 people = 52,800. The employee share is taken on salary, not on
    // the benefit: 6% of 2 × 200,000 = 24,000.
    expect(custoDoInsumo(vale, 2, 200_000)).toEqual({
      brutoCentavos: 52_800,
      participacaoCentavos: 24_000,
      liquidoCentavos: 28_800,
    })
    // Here 6% of 1,000,000 would be 60,000, more than the 52,800 benefit. The share stops at the
    // gross, so the net is zero and not -7,200.
    expect(custoDoInsumo(vale, 2, 500_000).liquidoCentavos).toBe(0)
    // Quantity zero is priced as one pair, and 10,000 / 3 rounds to 3,333. The nine people don't
    // multiply it because the item belongs to the post.
    const bota = { nome: 'Bota', por: 'posto', quantidade: 0, aquisicaoCentavos: 10_000, vidaUtilMeses: 3 } as const
    expect(custoDoInsumo(bota, 9, 0).brutoCentavos).toBe(3_333)
  })
})

describe('os encargos', () => {
  it('no Simples, o que não se recolhe fica no papel com zero', () => {
    // The group keeps its eight lines even when most are zero, so the length is checked apart from
    // the non-zero ids. Changing the Simples annex then moves INSS and RAT to zero as well,
    // leaving FGTS.
    const grupoA = linhasDoGrupo('ga', ENCARGOS_PADRAO, { simplesNacional: true })
    expect(grupoA).toHaveLength(8)
    expect(grupoA.filter(({ pct }) => pct).map(({ id }) => id)).toEqual(['ga-inss', 'ga-rat', 'ga-fgts'])
    const doAnexoI = linhasDoGrupo('ga', ENCARGOS_PADRAO, { simplesNacional: true, anexoSimples: 'I-III' })
    expect(doAnexoI.filter(({ pct }) => pct).map(({ id }) => id)).toEqual(['ga-fgts'])
  })

  it('somam a incidência do grupo A sobre o B', () => {
    // Starting from all-zero charges keeps the sum down to these four. Group A falls on group B:
    // 20% of 10 + 5 is 3, added to 20 + 15 + 3 for a total of 41.
    const encargos = { ...SO_O_SALARIO.encargos, 'ga-inss': 20, 'gb-decimo': 10, 'gb-ferias': 5, 'gc-multa': 3 }
    expect(totalDosEncargos(encargos)).toBeCloseTo(20 + 15 + 3 + 3)
    // When cover is already counted as people, the holiday charge of 5 leaves the sum, and the
    // incidence drops with it to 20% of 10 = 2. The total is 35; keeping the 5 would charge
    // holidays twice.
    expect(totalDosEncargos(encargos, { coberturaNasPessoas: true })).toBeCloseTo(20 + 10 + 3 + 2)
  })

  it('conferem o seguro de acidente com o CNAE e o FAP da empresa', () => {
    // Null means there is nothing to report, either because the rate agrees or because the company
    // data is absent. A FAP of 0.5 halves the 3% RAT to 1.5% and produces the message.
    expect(conferirRat(undefined, { cnae: '8011-1/01', fap: 1 })).toBeNull()
    expect(conferirRat(undefined, {})).toBeNull()
    expect(conferirRat(undefined, { cnae: '8011-1/01', fap: 0.5 })).toContain('a conta dá 1,5% (RAT 3% × FAP 0,5000)')
  })
})

describe('o preço dos postos', () => {
  it('conta as pessoas que a escala exige e os adicionais de cada uma', () => {
    const [dia] = precificarPostos([posto({ horaInicio: '07:00', horaFim: '07:00' })], CARGOS, {
      ...SO_O_SALARIO,
      coberturaFeriasPct: 0,
      coberturaAbsenteismoPct: 0,
    }).linhas
    // 24 horas no 12x36: quatro pessoas, e a noite repartida entre elas (15 plantões, metade de noite).
    expect(dia).toMatchObject({ quantidade: 4, dimensionamento: expect.stringContaining('4 pessoa(s)') })
    // Seven clock hours are 420 minutes, and 420 / 52.5 gives 8 night hours. Over 15 shifts, half
    // of them at night, each person averages 60.
    const horasNoturnas = (7 * 60 * 15) / 2 / 52.5
    expect(dia!.detalhe.noturnoCentavos).toBe(Math.round((200_000 / 220) * horasNoturnas * 0.2))
    // The rest-day amount is derived from the night pay after rounding. Using the unrounded value
    // could shift the expected result by a centavo.
    expect(dia!.detalhe.dsrCentavos).toBe(Math.round(dia!.detalhe.noturnoCentavos * 0.1667))
  })

  it('uma pessoa de almoço não pede outra no lugar', () => {
    const linhas = [
      { jornada: '5x2', horaInicio: '08:00', horaFim: '17:48' },
      { jornada: '5x2', horaInicio: '00:00', horaFim: '00:00', diasDaSemana: [0, 1, 2, 3, 4, 5, 6] },
      { jornada: '12x36', horaInicio: '19:00', horaFim: '07:00' },
      // O posto que nunca fecha pede gente também no fim de semana.
      { jornada: '5x2', horaInicio: '08:00', horaFim: '17:48', todosOsDias: true },
    ].map(
      item =>
        precificarPostos([posto(item)], CARGOS, { ...SO_O_SALARIO, coberturaFeriasPct: 0, coberturaAbsenteismoPct: 0 })
          .linhas[0]!.quantidade,
    )
    expect(linhas).toEqual([1, 3.72, 2, 1.36])
  })

  it('soma periculosidade, hora extra, feriado e intervalo; o intervalo não paga encargo', () => {
    const item = posto({
      modo: 'pessoas',
      jornada: '5x2',
      periculosidade: true,
      horasExtrasMes: 10,
      feriadoHorasMes: 11,
      feriadoFatorPct: 100,
      intervaloIndenizadoHorasMes: 22,
      armamento: 'armado',
    })
    // The hour is (200,000 + 60,000) / 220, about 1,181.82, so the hazard pay is part of its base.
    // Ten overtime hours at 1.5 give 17,727, eleven holiday hours at 100% give 13,000, and 22
    // break hours at 1.5 give 39,000.
    const { detalhe, insumos, remuneracaoUnitariaCentavos } = precificarPostos([item], CARGOS, SO_O_SALARIO).linhas[0]!
    expect(detalhe).toMatchObject({
      extrasCentavos: 17_727,
      feriadoCentavos: 13_000,
      intervaloCentavos: 39_000,
      adicionaisCentavos: 60_000 + 17_727 + 13_000 + Math.round(17_727 * 0.1667),
      insumosCentavos: 39_000 + 9_000,
    })
    // The paid break is listed with the supplies and stays out of the remuneration checked below,
    // which is how it escapes the payroll charges.
    expect(insumos.map(({ nome }) => nome)).toEqual(['Armamento', 'Intervalo pago'])
    expect(remuneracaoUnitariaCentavos).toBe(200_000 + detalhe.adicionaisCentavos)
  })

  it('não paga duas vezes a mesma cobertura', () => {
    // In pessoas mode the user types the headcount, so replacement is charged as money: 30,000 is
    // 15% of the salary, and a warning goes with it. Once coberturaNasPessoas says the headcount
    // includes cover, the amount must fall to zero.
    const comReposicao = { ...SO_O_SALARIO, reposicaoNoModoPessoas: true, coberturaFeriasPct: 10 }
    const preco = (item: Partial<ItemDaProposta>) =>
      precificarPostos(
        [posto({ modo: 'pessoas', jornada: '5x2', horaInicio: '08:00', horaFim: '17:00', ...item })],
        CARGOS,
        comReposicao,
      )
    expect(preco({}).linhas[0]!.detalhe.reposicaoCentavos).toBe(30_000)
    expect(preco({}).avisos).toMatchObject([{ origem: 'reposicao' }])
    expect(preco({ coberturaNasPessoas: true }).linhas[0]!.detalhe.reposicaoCentavos).toBe(0)
  })

  it('o que é do posto inteiro conta-se uma vez em cada posto', () => {
    const insumos = [{ nome: 'Rádio', por: 'posto', mensalCentavos: 30_000 } as const]
    const total = (item: Partial<ItemDaProposta>) =>
      precificarPostos([posto({ horaInicio: '07:00', horaFim: '19:00', ...item })], CARGOS, {
        ...SO_O_SALARIO,
        coberturaFeriasPct: 0,
        coberturaAbsenteismoPct: 0,
        insumos,
      }).totalMensalCentavos
    // Duas pessoas e um rádio.
    expect([total({ quantidade: 1 }), total({ quantidade: 3 })]).toEqual([430_000, 3 * 430_000])
    // Quantity now means two people, who together fill one post. They share the radio; charging it
    // per person would give 460,000.
    expect(total({ quantidade: 2, modo: 'pessoas' })).toBe(430_000)
  })

  it('o vale-transporte do posto vale pelos dias da escala', () => {
    const comVale = (jornada: string, insumos = PRECIFICACAO_PADRAO.insumos) =>
      precificarPostos([posto({ modo: 'pessoas', jornada, vtDiaCentavos: 2_000 })], CARGOS, {
        ...SO_O_SALARIO,
        insumos,
      }).linhas[0]!.insumos.find(({ nome }) => /transporte/i.test(nome))?.centavos
    // On 12x36 the fare is 2,000 × 15 days = 30,000, less 6% of the salary (12,000), so 18,000. On
    // 5x2 it is 44,000 - 12,000 = 32,000, and an empty supply list gives the same because the
    // post's own fare is still added.
    expect([comVale('12x36'), comVale('5x2'), comVale('5x2', [])]).toEqual([18_000, 32_000, 32_000])
    // Com outro nome, o dos parâmetros ainda dá lugar ao do posto.
    const comOutroNome = [{ nome: 'VT ida e volta', por: 'pessoa', valorDiaCentavos: 900, dias: 22 } as const]
    const item = posto({ modo: 'pessoas', jornada: '5x2', vtDiaCentavos: 2_000 })
    const { linhas } = precificarPostos([item], CARGOS, { ...SO_O_SALARIO, insumos: comOutroNome })
    // The post's 2,000 replaces the 900 but keeps the configured name, and there must be one
    // entry, not two. This item has no employee share, so the full 22 × 2,000 is charged.
    expect(linhas[0]!.insumos).toEqual([{ nome: 'VT ida e volta', centavos: 44_000 }])
  })

  it('o benefício de que ninguém disse o valor não passa por grátis', () => {
    // The pattern pulls the quoted name out of the warning text, and warnings of other kinds
    // become empty arrays that flatMap removes. Rewording the message would therefore make this
    // helper return nothing.
    const semValor = (item: Partial<ItemDaProposta>, insumos = PRECIFICACAO_PADRAO.insumos) =>
      precificarPostos([posto({ modo: 'pessoas', ...item })], CARGOS, { ...SO_O_SALARIO, insumos }).avisos.flatMap(
        ({ texto }) => /^"(.+)" está sem valor/.exec(texto)?.[1] ?? [],
      )
    expect(semValor({})).toEqual(['Vale-transporte (ida e volta)', 'Refeição / vale-alimentação'])
    expect(semValor({ vtDiaCentavos: 900 })).toEqual(['Refeição / vale-alimentação'])
    // Quem não o dá tira-o da lista; e o que o empregado paga inteiro tem valor.
    expect(
      semValor({}, [{ nome: 'VT', por: 'pessoa', valorDiaCentavos: 100, dias: 22, participacaoPct: 100 }]),
    ).toEqual([])
  })

  it('diz o que falta, e não fecha o total', () => {
    // The lower-case vigilante still finds its entry in the table and keeps its typed form in the
    // output. The three bad items are reported in input order and don't stop the good one from
    // being priced, but completo turns false.
    const itens = ['Supervisor', 'Copeira', '', 'vigilante'].map(cargo => posto({ cargo, modo: 'pessoas' }))
    const resultado = precificarPostos(itens, CARGOS, SO_O_SALARIO)
    expect(resultado).toMatchObject({ completo: false, linhas: [{ cargo: 'vigilante' }] })
    expect(resultado.pendencias.map(({ oQueFalta }) => oQueFalta)).toEqual([
      '"Supervisor" está sem salário base.',
      'A função "Copeira" não está na tabela de cargos.',
      'Há um posto sem função.',
    ])
  })

  it('calcula os tributos do regime, e o percentual digitado vence o da lei', () => {
    const imposto = (parametros: Partial<ParametrosDoPreco>) => {
      const base: ParametrosDoPreco = { ...SO_O_SALARIO, modoTributo: 'calculado', regime: 'presumido', ...parametros }
      const { detalhe, precoUnitarioCentavos } = precificarPostos([posto({ modo: 'pessoas' })], CARGOS, base).linhas[0]!
      // Measures tax as a share of the final price, in percent with two decimals, because the tax
      // is charged on the price that already contains it.
      return Math.round((detalhe.impostoCentavos / precoUnitarioCentavos) * 10_000) / 100
    }
    // PIS, COFINS e ISS: 0,65 + 3 + 5.
    expect(imposto({ irpjCsllPresumidoPct: 1.35 })).toBe(10)
    expect(imposto({ irpjCsllPresumidoPct: 1.35, anoDeVigencia: 2027 })).toBe(6.35)
    expect(imposto({ regime: 'real' })).toBe(8.65)
  })

  it('fecha ao centavo, seja qual for a proposta', () => {
    const { chance, inteiro, um: umDe } = criarSorteio('preços')
    // Draws whole hundredths and divides, giving percentages with up to two decimals, enough to
    // make the roundings collide.
    const numero = (maximo: number) => inteiro(0, maximo * 100) / 100
    for (let vez = 0; vez < 400; vez++) {
      const parametros: ParametrosDoPreco = {
        ...PRECIFICACAO_PADRAO,
        insumos: PRECIFICACAO_PADRAO.insumos.map(insumo => ({ ...insumo, por: umDe(['pessoa', 'posto']) })),
        cascata: { administracao: numero(20), lucro: numero(20) },
        taxaUnicaPct: umDe([null, null, numero(30)]),
        tributoPct: numero(40),
        modoTributo: umDe(['unico', 'calculado']),
        regime: umDe(['simples', 'presumido', 'real']),
        reposicaoNoModoPessoas: chance(0.5),
        diaDaProposta: '2026-07-01',
      }
      // Empty times and mixed jornadas are drawn deliberately, so posts without a schedule pass
      // through the same checks as complete ones.
      const itens = Array.from({ length: inteiro(1, 4) }, () =>
        posto({
          cargo: umDe(['Vigilante', 'Porteiro']),
          quantidade: inteiro(1, 30),
          modo: umDe(['pessoas', 'posto']),
          jornada: umDe(['12x36', '5x2', '6x1', '4x2', '24x72']),
          horaInicio: umDe(['07:00', '19:00', '']),
          horaFim: umDe(['07:00', '16:20', '']),
          periculosidade: chance(0.5),
          insalubridadePct: umDe([undefined, 20]),
          vtDiaCentavos: inteiro(0, 3_000),
          horasExtrasMes: numero(20),
        }),
      )
      const estrutura = ITENS_DE_ESTRUTURA_SUGERIDOS.filter(() => chance(0.3))
      const resultado = precificarPostos(itens, CARGOS, parametros, { estrutura, prazoContratoMeses: 7 })
      const somaDe = (valores: number[]) => valores.reduce((soma, valor) => soma + valor, 0)
      for (const { detalhe, precoUnitarioCentavos, precoTotalCentavos, quantidade, insumos } of resultado.linhas) {
        const { salarioCentavos, adicionaisCentavos, encargosCentavos, insumosCentavos, reposicaoCentavos } = detalhe
        const custo = somaDe([
          salarioCentavos,
          adicionaisCentavos,
          encargosCentavos,
          insumosCentavos,
          reposicaoCentavos,
        ])
        const { administracaoCentavos, lucroCentavos, impostoCentavos } = detalhe
        // Cost, margins and tax must add up to the unit price exactly. The equality has no
        // tolerance, so rounding parts separately without settling the leftover centavo would fail
        // here.
        expect(somaDe([custo, administracaoCentavos, lucroCentavos, impostoCentavos])).toBe(precoUnitarioCentavos)
        expect(somaDe(insumos.map(({ centavos }) => centavos))).toBe(insumosCentavos)
        // Quantity can be fractional in posto mode, so the line total is rounded once, after
        // multiplying the rounded unit price.
        expect(precoTotalCentavos).toBe(Math.round(precoUnitarioCentavos * quantidade))
      }
      // The breakdown of the whole proposal has to match the monthly total too, including the
      // structure items that belong to no post. The next check also rejects NaN and fractions of a
      // centavo.
      expect(somaDe(Object.values(partesDoPreco(resultado)))).toBe(resultado.totalMensalCentavos)
      expect(Number.isSafeInteger(resultado.totalMensalCentavos)).toBe(true)
      const { descontoMaximoPct } = negociarDesconto(resultado)
      // Feeds the maximum discount back in. The percentage is rounded, so a loss of one centavo is
      // tolerated and anything larger means the limit was too generous.
      expect(negociarDesconto(resultado, descontoMaximoPct).resultadoMensalCentavos).toBeGreaterThanOrEqual(-1)
    }
  })

  it('os parâmetros que seguem a lei perdem o valor guardado', () => {
    // Both values are stored, but seguirLei marks just one of them. The flagged 40 gives way to
    // the legal 30, while the unflagged tributoPct stays at 9.
    const parametros = parametrosDoPreco({
      comercial: { tributoPct: 9, periculosidadePct: 40, seguirLei: { periculosidadePct: true } },
    })
    expect(parametros).toMatchObject({ tributoPct: 9, periculosidadePct: 30 })
  })
})

describe('a estrutura', () => {
  const catraca = (resto = {}) => ({
    nome: 'Catraca',
    quantidade: 1,
    modo: 'comprar' as const,
    aquisicaoUnitariaCentavos: 1_200_000,
    amortizarMeses: 24,
    ...resto,
  })

  it('diz o que não se paga no contrato', () => {
    // 1,200,000 over 24 months is 50,000 a month. With no term passed, 600,000 is still uncovered
    // at the end, which equals 12 instalments. The item counts as reusable by default, so that sum
    // is recoverable and not lost.
    expect(custoDaEstrutura([catraca()])).toMatchObject({
      amortizacaoCentavos: 50_000,
      paybackMeses: 24,
      descobertoNoFimDoContratoCentavos: 600_000,
      descobertoQueVoltaCentavos: 600_000,
      descobertoPerdidoCentavos: 0,
    })
    // Marking the item as not reusable turns the same 600,000 into a loss. With 30 days' notice
    // one instalment has come back, hence 12,000 - 500 = 11,500 reais still outstanding.
    const perdida = custoDaEstrutura([catraca({ reaproveitavel: false })], 12, 30).avisos
    expect(perdida.map(({ texto }) => texto)).toEqual([
      expect.stringMatching(/^R\$ 6\.000,00 do que você vai comprar NÃO se paga dentro dos 12 meses/),
      'Implantação de R$ 12.000,00 sai do caixa ANTES do primeiro pagamento. Se o cliente cancelar no aviso de 30 dias, R$ 11.500,00 ainda não voltaram pelo preço — e parte disso não volta. O investimento só se paga no mês 24 do contrato.',
    ])
    expect(custoDaEstrutura([catraca({ amortizarMeses: 12 })]).descobertoNoFimDoContratoCentavos).toBe(0)
  })

  it('avisa do aluguel sem preço, que sairia de graça', () => {
    const alugada = { nome: 'Guarita', quantidade: 1, modo: 'alugar' as const }
    const avisos = (mensalUnitarioCentavos: number) =>
      custoDaEstrutura([{ ...alugada, mensalUnitarioCentavos }]).avisos.map(({ texto }) => texto)
    expect(avisos(0)).toEqual(['"Guarita" está marcado para ALUGAR e sem preço — o custo dele não está no preço.'])
    expect(avisos(100)).toEqual([])
  })

  it('deixa de fora o que não tem nome ou quantidade, e avisa da compra sem preço', () => {
    // A blank name or a zero quantity removes the item silently, with no warning. A missing price
    // keeps the line and warns, since the item will still be delivered. Payback is then null, not
    // zero months.
    const itens = [catraca({ nome: ' ' }), catraca({ quantidade: 0 }), catraca({ aquisicaoUnitariaCentavos: 0 })]
    const { linhas, avisos, paybackMeses } = custoDaEstrutura(itens, 0)
    expect(linhas).toHaveLength(1)
    expect(paybackMeses).toBeNull()
    expect(avisos.map(({ texto }) => texto)).toEqual([
      '"Catraca" está marcado para COMPRAR e sem preço — o custo dele não está no preço.',
    ])
  })
})

describe('a negociação', () => {
  const resultado = (totalMensalCentavos: number, lucroCentavos: number, impostoCentavos: number) => {
    // The casts fill in just the profit and tax fields. If negociarDesconto comes to read another
    // field of detalhe, it will be undefined here and the helper must be extended.
    const detalhe = { lucroCentavos, impostoCentavos } as LinhaDoPreco['detalhe']
    return { totalMensalCentavos, linhas: [{ quantidade: 1, detalhe } as LinhaDoPreco] }
  }

  it('vai até o piso sem dar prejuízo', () => {
    // Cost without profit is 100,000 - 9,000 - 10,000 = 81,000. Tax is 10% of the price and
    // shrinks with it, so the floor is 81,000 / 0.9 = 90,000 and not 91,000.
    const { pisoCentavos, descontoMaximoPct, custoSemLucroCentavos } = negociarDesconto(
      resultado(100_000, 9_000, 10_000),
    )
    expect({ pisoCentavos, descontoMaximoPct, custoSemLucroCentavos }).toEqual({
      pisoCentavos: 90_000,
      descontoMaximoPct: 10,
      custoSemLucroCentavos: 81_000,
    })
    // At 11% off, the price is 89,000 and leaves 80,100 after tax, below the 81,000 cost. A loss
    // is flagged as negativo and not as apertado as well.
    expect(negociarDesconto(resultado(100_000, 9_000, 10_000), 11)).toMatchObject({ negativo: true, apertado: false })
    expect(negociarDesconto(resultado(100_000, 2_000, 0))).toMatchObject({ negativo: false, apertado: false })
    // The tight margin starts strictly below 2%: a profit of 2,000 on 100,000 passes, while 1,999
    // is flagged.
    expect(negociarDesconto(resultado(100_000, 1_999, 0))).toMatchObject({ negativo: false, apertado: true })
  })

  it('aguenta um desconto absurdo e um total vazio', () => {
    expect(negociarDesconto(resultado(100_000, 0, 0), 150).descontoPct).toBe(99)
    // A zero total would make the percentages divide by zero, so they are expected as 0 and
    // neither flag is raised.
    const vazio = negociarDesconto({ totalMensalCentavos: 0, linhas: [] }, 10)
    expect(vazio).toMatchObject({ resultadoPct: 0, descontoMaximoPct: 0, negativo: false, apertado: false })
  })
})

describe('as viradas da jornada legal', () => {
  // Stub price that steps up on the day of the first reduction. ISO dates compare correctly as
  // text, and a null day stands for the price without any change.
  const pelaJornada = (dia: string | null) => (!dia || dia < '2026-12-16' ? 100 : 110)

  it('dão o preço de cada uma dentro do contrato', () => {
    // The array match also fixes the length, so exactly three points are expected. The third is
    // listed although its price equals the second, because the legal week changes again.
    expect(precoNasViradasDaJornada({ inicio: '2026-06', meses: 24, precificarNoDia: pelaJornada })).toMatchObject({
      semAVirada: { de: null, divisorLegal: 220, mensalCentavos: 100 },
      pontos: [
        { de: '2026-06-01', horasSemanais: 44, mensalCentavos: 100 },
        { de: '2026-12-16', divisorLegal: 210, mensalCentavos: 110 },
        { de: '2027-12-16', divisorLegal: 200, mensalCentavos: 110 },
      ],
      atravessa: true,
      dataAConfirmar: true,
    })
  })

  it('não dizem nada quando o preço não muda', () => {
    // Six months from January 2026 end before the December reduction. The other two cases return
    // null because the price is constant and because month 13 doesn't exist.
    const curto = { inicio: '2026-01', meses: 6, precificarNoDia: pelaJornada }
    expect(precoNasViradasDaJornada(curto)).toBeNull()
    expect(precoNasViradasDaJornada({ inicio: '2026-06', precificarNoDia: () => 100 })).toBeNull()
    expect(precoNasViradasDaJornada({ inicio: '2026-13', precificarNoDia: pelaJornada })).toBeNull()
  })

  it('acham a última redução que o contrato pega', () => {
    expect(primeiraViradaNoContrato('2025-01-01')).toBeNull()
    expect(primeiraViradaNoContrato('2026-06-10')).toEqual({ dia: '2026-12-16', horasSemanais: 42 })
    // The contract begins after the reduction, so the day returned is its own start rather than
    // 2026-12-16. Six months don't reach the next step in December 2027, and the week stays at 42
    // hours.
    expect(primeiraViradaNoContrato('2027-01-10', 6)).toEqual({ dia: '2027-01-10', horasSemanais: 42 })
  })
})
