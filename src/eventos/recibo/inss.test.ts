/*
 * Pins the INSS arithmetic to the cent, from the sharing of a total up to the stored summary, and
 * the round trip of the tax form that feeds it. Most cases go through `calcular`, which fills in a
 * plain request with the real legal base, so the expected amounts depend on the 2026 rate and
 * ceiling. The longest case follows a single month through payments made in different orders,
 * feeding the result of one calculation into the next as the caller would. All amounts are in
 * cents.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import type { DadosFiscaisDoPrestador } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import {
  abaixoDoSalarioMinimo,
  dadosFiscaisDoPrestador,
  declaradoAConferir,
  erroDosDadosFiscais,
  type FormularioFiscalDoPrestador,
  formularioFiscalDoPrestador,
} from './dadosFiscais'
import {
  AVISO_DE_MEI_A_CONFERIR,
  calcularReciboDoLote,
  outraFonteDoRecibo,
  ratearPorMaiorResto,
  resumoDoReciboDoLote,
} from './inss'

/**
 * Only the fields the calculation reads are filled, hence the cast. The default date puts entries
 * in the same month, where they share one ceiling.
 */
const diaria = (id: string, prestadorId: string, diariaCentavos: number, data = '2026-09-10') =>
  ({ id, prestadorId, prestadorNome: prestadorId, data, diariaCentavos }) as PresencaDeEvento
type Fiscal = Partial<DadosFiscaisDoPrestador>
/**
 * `fiscais` is keyed by provider, but `ja` by provider and month, as in 'ana 2026-09'.
 */
const calcular = (
  presencas: PresencaDeEvento[],
  fiscais: Record<string, Fiscal> = {},
  ja: Record<string, number> = {},
  empresa: Parameters<typeof calcularReciboDoLote>[0]['empresa'] = { regimeTributario: 'presumido' },
) =>
  calcularReciboDoLote({
    aplica: true,
    presencas,
    fiscais: new Map(Object.entries(fiscais)),
    jaDescontado: new Map(Object.entries(ja)),
    base: fonteDaBase(),
    empresa,
  })

test('o desconto reparte-se ao centavo, e ninguém leva mais do que o seu', () => {
  const tres = ['a', 'b', 'c'].map(id => ({ id, valorCentavos: 100 }))
  // Each share is 33 and a third; the cent left over goes to the first id because the remainders
  // are equal.
  expect(ratearPorMaiorResto(100, tres)).toEqual({ a: 34, b: 33, c: 33 })
  // The total exceeds the 300 available, so each gives up its whole value and the other 600 is not
  // shared out.
  expect(ratearPorMaiorResto(900, tres)).toEqual({ a: 100, b: 100, c: 100 })
  expect(ratearPorMaiorResto(0, tres)).toEqual({ a: 0, b: 0, c: 0 })
  expect(ratearPorMaiorResto(5, [])).toEqual({})
})

test('11 % até o teto do mês, contando o que outras remessas já descontaram', () => {
  // At 11 %, 20000 gives 2200 and 10000 gives 1100, leaving 8900 of the second. The company's 20 %
  // is taken on the sum of both.
  const um = calcular([diaria('a', 'ana', 20_000), diaria('b', 'ana', 10_000)])
  expect(um.porPresenca).toMatchObject({ a: { descontoCentavos: 2_200 }, b: { liquidoCentavos: 8_900 } })
  expect(um.totais).toMatchObject({ brutoCentavos: 30_000, descontoCentavos: 3_300, patronalCentavos: 6_000 })
  // The company was under another regime until the end of September, so the same entry costs it 20
  // % in that month and nothing in the next.
  const simplesEmOutubro: Parameters<typeof calcular>[3] = {
    regimeTributario: 'simples',
    anexoSimples: 'I-III',
    anteriores: [{ campo: 'regimeTributario', ate: '2026-09-30', valor: 'presumido' }],
  }
  const [setembro, outubro] = ['2026-09-10', '2026-10-10'].map(
    dia => calcular([diaria('a', 'ana', 20_000, dia)], {}, {}, simplesEmOutubro).totais.patronalCentavos,
  )
  expect([setembro, outubro]).toEqual([4_000, 0])
  // O teto de 2026 é R$ 8.475,55: sobram R$ 75,55 de base.
  const noTeto = calcular([diaria('a', 'ana', 20_000)], {}, { 'ana 2026-09': 92_400 })
  // 11 % of the ceiling is 93231 cents; with 92400 already withheld, 831 are left.
  expect(noTeto.porPresenca.a).toMatchObject({ descontoCentavos: 831 })
  // Here exactly the whole 93231 had been withheld, so the entry is paid in full and says why.
  const passou = calcular([diaria('a', 'ana', 20_000)], {}, { 'ana 2026-09': 93_231 })
  expect(passou.porPresenca.a).toMatchObject({
    descontoCentavos: 0,
    semDescontoPorque: 'o teto do mês já foi descontado',
  })
  // O que faltava para o teto é da noite que veio antes, e não se reparte com a seguinte.
  const duas = [diaria('b', 'ana', 20_000, '2026-09-12'), diaria('a', 'ana', 5_000)]
  const { porPresenca } = calcular(duas, {}, { 'ana 2026-09': 92_400 })
  // The 831 cents left pay the earlier night's 550 in full, and the later one gets the remaining
  // 281 of its 2200.
  expect([porPresenca.a, porPresenca.b]).toMatchObject([{ descontoCentavos: 550 }, { descontoCentavos: 281 }])
  expect(calcular([diaria('a', 'ana', 20_000)], { ana: { ehMei: true } }).porPresenca.a?.descontoCentavos).toBe(0)
  // O que ela recebeu no mês como MEI não se desconta da diária de hoje.
  const eraMei = calcular([diaria('a', 'ana', 20_000)], {}, { 'ana 2026-09': 0 })
  // A month already recorded with zero withheld leaves the whole ceiling free, so the usual 11 %
  // applies.
  expect(eraMei.porPresenca.a?.descontoCentavos).toBe(2_200)
})

test('o que não coube no teto por uma noite que afinal não se pagou sai das diárias seguintes', () => {
  // Its 11 % is 88000, which leaves only 5231 of the month's 93231 for later nights.
  const porPagar = diaria('primeira', 'ana', 800_000, '2026-09-01')
  const calcularCom = (presenca: PresencaDeEvento, mais: Partial<Parameters<typeof calcularReciboDoLote>[0]>) =>
    calcularReciboDoLote({
      ...{ aplica: true, presencas: [presenca], fiscais: new Map(), jaDescontado: new Map(), base: fonteDaBase() },
      ...{ empresa: null, ...mais },
    })
  const paga = calcularCom(diaria('paga', 'ana', 100_000), { porPagar: [porPagar] }).porPresenca.paga!
  // The entry owes 11000: 5231 fit under the ceiling and 5769 do not. The second figure is kept
  // because it becomes due if the earlier night is never paid.
  expect(paga).toMatchObject({ descontoCentavos: 5_231, foraDoTetoCentavos: 5_769 })
  // What the first payment left behind, in the shape the next calculation receives it.
  const jaPaga = {
    jaDescontado: new Map([['ana 2026-09', paga.descontoCentavos]]),
    foraDoTeto: new Map([['ana 2026-09', paga.foraDoTetoCentavos!]]),
  }
  const nova = diaria('nova', 'ana', 100_000, '2026-09-20')
  // The earlier night is still owed, so its 88000 and the 5231 already withheld fill the ceiling
  // and nothing is left for this one.
  expect(calcularCom(nova, { ...jaPaga, porPagar: [porPagar] }).porPresenca.nova?.descontoCentavos).toBe(0)
  const semAPrimeira = calcularCom(nova, jaPaga)
  // Without that night there is room again: 11000 of its own plus the 5769 that was missed. The
  // negative sign says it carried INSS belonging to another entry.
  expect(semAPrimeira.porPresenca.nova).toMatchObject({ descontoCentavos: 16_769, foraDoTetoCentavos: -5_769 })
  expect(semAPrimeira.pessoas[0]!.avisos.at(-1)).toMatch(/^Leva R\$\s57,69 de INSS que faltou/)
  // De duas na mesma noite, é sempre a mesma que o leva, paguem-se juntas ou não.
  const outra = diaria('outra', 'ana', 100_000, '2026-09-20')
  // Both fall on the same date, so the id decides: 'nova' comes first and carries the missing
  // amount even though only 'outra' is being paid.
  expect(calcularCom(outra, { ...jaPaga, porPagar: [nova] }).porPresenca.outra?.descontoCentavos).toBe(11_000)
  expect(calcularCom(outra, { ...jaPaga, presencas: [outra, nova] }).porPresenca.outra?.descontoCentavos).toBe(11_000)
  // Uma diária pequena não se vai toda no INSS das outras.
  const pequena = calcularCom(diaria('nova', 'ana', 5_000, '2026-09-20'), jaPaga).porPresenca.nova
  // Its own 550 plus the missed 5769 would exceed the entry, so the discount stops at 70 %, 3500
  // of 5000.
  expect(pequena?.liquidoCentavos).toBe(1_500)
})

test('a outra fonte só conta no mês declarado e depois de conferida', () => {
  // Any truthy stamp counts as checked.
  const dados = { outraFonte: 'sim_no_teto', outraFonteMes: '2026-09', comprovanteConferidoEm: 'x' } as Fiscal
  expect(outraFonteDoRecibo(dados, '2026-09')).toEqual({ resposta: 'sim_no_teto', baseCentavos: null, aviso: null })
  expect(outraFonteDoRecibo(dados, '2026-10').aviso).toMatch(/^A declaração .* é de .*segue a regra cheia/)
  expect(outraFonteDoRecibo({ ...dados, comprovanteConferidoEm: null }, '2026-09').aviso).toContain('não foi conferido')
  expect(calcular([diaria('a', 'ana', 20_000)], { ana: dados }).totais.descontoCentavos).toBe(0)
  const emParte = { ...dados, outraFonte: 'sim_em_parte', outraFonteBaseCentavos: 840_000 } as Fiscal
  // A base of 840000 elsewhere leaves 7555 under the ceiling, and 11 % of that is 831.
  expect(calcular([diaria('a', 'ana', 20_000)], { ana: emParte }).totais.descontoCentavos).toBe(831)
})

test('quem disse no cadastro que é MEI vem preenchido e avisado, e só deixa de pagar INSS depois de salvo', () => {
  const dito: Fiscal = { ehMei: null, declaradoNoCadastro: { nit: '12012345678', ehMei: true, outraFonte: null } }
  const calculo = calcular([diaria('a', 'ana', 21_050)], { ana: dito })
  // 11 % of 21050 is 2315.5, rounded up to 2316. What was said at registration only raises a
  // notice; the discount still applies.
  expect(calculo.porPresenca.a?.liquidoCentavos).toBe(18_734)
  expect(calculo.pessoas[0]!.avisos).toContain(AVISO_DE_MEI_A_CONFERIR)
  const form = formularioFiscalDoPrestador('ana', dito, '2026-12')
  expect([form.nit, form.mei, declaradoAConferir(dito)]).toEqual(['12012345678', 'sim', ['o NIT', 'que é MEI']])
  // Saving the prefilled form unchanged is what turns the declaration into an answer, and the
  // calculation after it withholds nothing.
  const salvo = dadosFiscaisDoPrestador(form, dito, { nome: 'Rui', uid: 'u' }, '', '') as Fiscal
  expect(calcular([diaria('a', 'ana', 21_050)], { ana: { ...dito, ...salvo } })).toMatchObject({
    porPresenca: { a: { liquidoCentavos: 21_050 } },
    pessoas: [{ avisos: [] }],
  })
  // A resposta do escritório vale mais que a do cadastro.
  expect(formularioFiscalDoPrestador('ana', { ...dito, ehMei: false }, '2026-12').mei).toBe('nao')
})

test('sem a tabela do ano o recibo espera, e a diária não vai ao banco', () => {
  // One person falls in a year without a table and the other does not; the first must not hold up
  // the second.
  const calculo = calcular([diaria('a', 'ana', 20_000, '2027-01-05'), diaria('b', 'rui', 10_000)])
  expect(calculo.bloqueadas.a).toMatch(/^a tabela do INSS de 2027 ainda não está no sistema/)
  // The blocked person is left out of the summary, which counts just the one with 1100 withheld.
  const { recibo } = resumoDoReciboDoLote(calculo, '2026-12-28T10:00:00Z', 'e1')
  expect(recibo).toMatchObject({ resumo: { pessoas: 1, descontoCentavos: 1_100 }, empresaId: 'e1' })
  expect(resumoDoReciboDoLote({ ...calculo, aplica: false }, '')).toEqual({})
})

test('a conferência só se carimba de novo quando muda o que se conferiu', () => {
  const form: FormularioFiscalDoPrestador = {
    prestadorId: 'ana',
    nit: '120.12345.67-8',
    mei: 'nao',
    resposta: 'sim_em_parte',
    mes: '2026-09',
    baseCentavos: 100_000,
    comprovante: ' contracheque ',
    conferido: true,
  }
  // The stamp is the fixed word 'agora', so a renewed check is easy to tell from one left alone.
  const gravar = (mudanca: Partial<FormularioFiscalDoPrestador>, atual: Fiscal | null) =>
    dadosFiscaisDoPrestador({ ...form, ...mudanca }, atual, { nome: 'Rui', uid: 'u' }, '2026-09-30T10:00:00Z', 'agora')
  const primeira = gravar({}, null)
  expect(primeira).toMatchObject({
    comprovanteConferidoEm: 'agora',
    comprovanteDescricao: 'contracheque',
    ehMei: false,
  })
  // Same facts over the first record: the key must be absent, not null, or the earlier stamp would
  // be overwritten.
  expect(gravar({}, primeira)).not.toHaveProperty('comprovanteConferidoEm')
  expect(gravar({ baseCentavos: 1 }, primeira)).toHaveProperty('comprovanteConferidoEm', 'agora')
  expect(gravar({ resposta: 'nao' }, primeira)).toMatchObject({ comprovanteConferidoEm: null, outraFonteMes: null })
  // The number has eleven digits but fails validation, which also shows that the NIT is judged
  // before the other fields. The next cases clear it to reach them.
  expect(erroDosDadosFiscais(form)?.campo).toBe('nit')
  expect(erroDosDadosFiscais({ ...form, nit: '', baseCentavos: 0 })?.campo).toBe('baseCentavos')
  expect(erroDosDadosFiscais({ ...form, nit: '', comprovante: ' ' })?.campo).toBe('comprovante')
})

// The comparison is strict, so exactly the minimum is not below it. Zero and a thirteenth month
// give false too.
test.each([
  [162_099, '2026-12', true],
  [162_100, '2026-12', false],
  [151_800, '2025-01', false],
  [0, '2026-12', false],
  [100, '2026-13', false],
])('%i em %s está abaixo do salário mínimo: %s', (centavos, mes, abaixo) =>
  expect(abaixoDoSalarioMinimo(centavos, mes, fonteDaBase())).toBe(abaixo),
)
