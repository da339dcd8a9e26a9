/*
 * Checks severance statements against figures worked out by hand. Most cases spread a few
 * overrides over one veteran employee, run the calculation through two small helpers, and compare
 * the resulting lines, net pay, FGTS fine, projected date or warnings. The shared fixtures are
 * never mutated, so cases do not depend on their order. Later tests call the day-count and
 * deadline helpers directly, then render the printed form, the last one in a real browser to count
 * PDF pages.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { avosPorFracaoDe15Dias, diasDeAvisoPrevio, prazoDePagamentoDaRescisao } from '@/folha/rescisao/prazos'
import type { EntradaDaRescisao } from '@/folha/rescisao/termo'
import type { TipoDeDesligamento } from '@/folha/rescisao/tiposDeDesligamento'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { calcularRescisao } from './calcularRescisao'
import { papelDoTermoDeRescisao } from './papelRescisao'

type Parte = Partial<EntradaDaRescisao>

// R$ 3.000,00 por mês, dois anos completos: 36 dias de aviso.
const VETERANO: EntradaDaRescisao = {
  admissao: '2024-03-10',
  desligamento: '2026-10-20',
  motivo: 'sem-justa-causa',
  remuneracaoCentavos: 3000_00,
  avosDeSalario: 20,
  aquisitivo: { de: '2026-03-10', ate: '2027-03-09', faltas: 0, diasJaGozados: 0 },
  fgts: { saldoCentavos: 8000_00, estimado: false, pct: 8 },
}
/**
 * The trial contract runs 90 days, 6 August to 3 November. Leaving on the veteran's 20 October
 * leaves 14 days unserved, which the art. 479 and 480 cases depend on.
 */
const EM_EXPERIENCIA: Parte = {
  admissao: '2026-08-06',
  fimDaExperiencia: '2026-11-03',
  aquisitivo: { de: '2026-08-06', ate: '2027-08-05', faltas: 0, diasJaGozados: 0 },
  fgts: { saldoCentavos: 400_00, estimado: false, pct: 8 },
}

/**
 * The merge is shallow: an override such as aquisitivo or fgts replaces the whole nested object,
 * so it must be complete.
 */
const termo = (parte: Parte) => calcularRescisao({ ...VETERANO, ...parte }, fonteDaBase())
/**
 * Lines carry positive amounts and a type, so discounts are negated here to make an expected table
 * read as signed money. Keying by id means two lines sharing an id would collapse into the last
 * one.
 */
const valores = (parte: Parte) =>
  Object.fromEntries(
    termo(parte).verbas.map(({ id, tipo, centavos }) => [id, tipo === 'desconto' ? -centavos : centavos]),
  )

/**
 * Twenty days of a 30-day month: 3,000.00 × 20 / 30 = 2,000.00, with the month's INSS on that
 * amount.
 */
const MES = { saldo: 2000_00, inss: -155_69 }
/**
 * The INSS is passed as a positive number and negated inside, unlike the one in MES, which is
 * already negative.
 */
const proporcionais = (decimo: number, inss: number, ferias: number, terco: number) => ({
  ...MES,
  decimo,
  'inss-13': -inss,
  'ferias-prop': ferias,
  'ferias-prop-terco': terco,
})
/**
 * With 36 days of notice the contract reaches 25 November: 11/12 of 13th salary (2,750.00), and
 * 9/12 of vacation, because 10 to 25 November adds 16 days. The notice is 3,000.00 × 36 / 30 =
 * 3,600.00.
 */
const DISPENSA = { ...proporcionais(2750_00, 223_19, 2250_00, 750_00), aviso: 3600_00 }
/**
 * Counted only to 20 October: 10/12 of 13th salary, but 7/12 of vacation, since 10 to 20 October
 * is 11 days and falls short of the 15 that earn another twelfth.
 */
const SEM_PROJECAO = proporcionais(2500_00, 200_69, 1750_00, 583_33)
/**
 * From 6 August to 20 October both counts reach 3/12; for vacation the last twelfth comes from 6
 * to 20 October, exactly 15 days.
 */
const TRES_AVOS = proporcionais(750_00, 56_25, 750_00, 250_00)
const VINTE_DIAS = [{ de: '2025-03-10', ate: '2026-03-09', dias: 20, emDobro: false }]

// The fine column includes the deposit due on the statement itself. First row: 8% of 2,000.00 +
// 3,600.00 + 2,750.00 is 668.00, and 40% of 8,668.00 is 3,467.20. An empty projected date means no
// notice days were indemnified.
test.each<[TipoDeDesligamento, Parte, object, liquido: number, multa: number, projetada: string]>([
  ['sem-justa-causa', {}, DISPENSA, 10971_12, 3467_20, '2026-11-25'],
  [
    'sem-justa-causa',
    { avisoTrabalhado: true },
    { ...proporcionais(2500_00, 200_69, 2000_00, 666_67), aviso: 600_00 },
    7410_29,
    3363_20,
    '2026-10-26',
  ],
  ['rescisao-indireta', {}, DISPENSA, 10971_12, 3467_20, '2026-11-25'],
  [
    'acordo',
    {},
    { ...proporcionais(2500_00, 200_69, 2000_00, 666_67), aviso: 1800_00 },
    8610_29,
    1700_80,
    '2026-11-07',
  ],
  [
    'culpa-reciproca',
    {},
    { ...proporcionais(1250_00, 93_75, 1000_00, 333_33), aviso: 1800_00 },
    6133_89,
    1680_80,
    '2026-11-07',
  ],
  ['pedido-demissao', {}, { ...SEM_PROJECAO, 'aviso-desc': -3000_00 }, 3476_95, 0, ''],
  ['pedido-demissao', { avisoDispensado: true }, SEM_PROJECAO, 6476_95, 0, ''],
  [
    'pedido-demissao',
    { avisoDispensado: true, aquisitivo: { ...VETERANO.aquisitivo!, diasJaGozados: 10 } },
    proporcionais(2500_00, 200_69, 750_00, 250_00),
    5143_62,
    0,
    '',
  ],
  ['morte-do-empregado', {}, SEM_PROJECAO, 6476_95, 0, ''],
  [
    'justa-causa',
    { feriasVencidas: VINTE_DIAS },
    { ...MES, 'ferias-venc': 2000_00, 'ferias-venc-terco': 666_67 },
    4510_98,
    0,
    '',
  ],
  ['termino-experiencia', EM_EXPERIENCIA, TRES_AVOS, 3538_06, 0, ''],
  ['experiencia-antecipada-empregador', EM_EXPERIENCIA, { ...TRES_AVOS, 'art-479': 700_00 }, 4238_06, 248_00, ''],
  ['experiencia-antecipada-empregado', EM_EXPERIENCIA, { ...TRES_AVOS, 'art-480': -700_00 }, 2838_06, 0, ''],
  ['experiencia-antecipada-empregado', { ...EM_EXPERIENCIA, indenizacaoDispensada: true }, TRES_AVOS, 3538_06, 0, ''],
])('%s, feito à mão (%#)', (motivo, parte, verbas, liquidoCentavos, multaFgtsCentavos, dataProjetada) => {
  // Comparing the whole object also proves that no extra line appears, such as a notice line with
  // a zero amount.
  expect(valores({ motivo, ...parte })).toEqual(verbas)
  expect(termo({ motivo, ...parte })).toMatchObject({ liquidoCentavos, multaFgtsCentavos, dataProjetada })
})

// The trial ends on 3 November. Leaving earlier suggests a cut trial, leaving on that day suggests
// its normal end, and one day later the warning disappears. A motive that already names the cut
// gets no suggestion.
test.each<[TipoDeDesligamento, string, string | null]>([
  ['pedido-demissao', '2026-10-20', 'Experiência cortada pelo empregado'],
  ['sem-justa-causa', '2026-10-20', 'Experiência cortada pela empresa'],
  ['sem-justa-causa', '2026-11-03', 'Término do contrato de experiência'],
  ['sem-justa-causa', '2026-11-04', null],
  ['experiencia-antecipada-empregado', '2026-10-20', null],
])('na experiência, %s em %s: o termo diz o motivo sem aviso prévio', (motivo, desligamento, certo) => {
  const aviso = termo({ ...EM_EXPERIENCIA, motivo, desligamento }).avisos.find(frase => frase.includes('vai até'))
  if (certo) expect(aviso).toContain(certo)
  else expect(aviso).toBeUndefined()
})

// On the last day of an apprenticeship, only motives that carry notice or a fine are doubted,
// which is why dismissal for cause passes. The day before, dismissal without cause is plausible,
// while the motive for a normal end no longer fits.
test.each<[TipoDeDesligamento, string, string | null]>([
  ['termino-experiencia', '2026-11-03', null],
  ['termino-experiencia', '2026-11-02', 'O último dia não é o do fim da aprendizagem (03/11/2026): '],
  ['sem-justa-causa', '2026-11-03', 'A aprendizagem acaba em 03/11/2026, sem aviso prévio nem multa: '],
  ['acordo', '2026-11-03', 'A aprendizagem acaba em 03/11/2026, sem aviso prévio nem multa: '],
  ['justa-causa', '2026-11-03', null],
  ['sem-justa-causa', '2026-11-02', null],
])('na aprendizagem que vai até 03/11/2026, %s em %s: duvida-se do motivo? %s', (motivo, desligamento, duvida) => {
  const { avisos } = termo({ motivo, desligamento, fimDaExperiencia: null, fimDaAprendizagem: '2026-11-03' })
  // The closing advice is cut off so the table can hold just the distinctive start. Comparing the
  // full list also proves no other warning is raised.
  expect(avisos.map(aviso => aviso.replace(/(o|confira o) motivo da saída.*/, ''))).toEqual(duvida ? [duvida] : [])
})

test.each<[string, Parte, boolean]>([
  ['nada a desconta', {}, false],
  [
    'o termo desconta-a',
    { descontos: [{ rotulo: 'Pensão alimentícia (R$ 600,00)', centavos: 600_00, fonte: '' }] },
    true,
  ],
  ['a folha fechada já a descontou', { pensaoNaFolha: true }, true],
])('pensão na ficha, e %s: o papel só diz que não foi retida quando não foi', (_, parte, retida) => {
  const diz = termo({ pensaoCentavos: 600_00, ...parte }).avisos.some(aviso => aviso.includes('não foi retida'))
  expect(diz).toBe(!retida)
})

/**
 * Equals the monthly pension used below, so withholding it once covers the month and withholding
 * it twice exceeds it, which is read as the 13th's pension being included.
 */
const DO_MES = { rotulo: 'Pensão alimentícia', centavos: 600_00, fonte: '' }

test.each<[string, Parte, boolean]>([
  ['só a do mês', { descontos: [DO_MES] }, true],
  ['a do mês, que a folha já descontou', { pensaoNaFolha: true }, true],
  ['as duas', { descontos: [DO_MES, DO_MES] }, false],
  ['a do 13º, e a folha a do mês', { pensaoNaFolha: true, descontos: [DO_MES] }, false],
  ['só a do 13º', { descontos: [{ ...DO_MES, rotulo: 'Desconto avulso: Pensão do 13º', centavos: 200_00 }] }, false],
])('o termo retém uma pensão, %s: diz-se o que ela abate do imposto do 13º? %s', (_, parte, diz) => {
  // Pay is raised to 7,000.00 so the 13th bears income tax the pension can lower; when nothing is
  // lowered, no sentence is produced.
  const { avisos } = termo({ remuneracaoCentavos: 7000_00, pensaoCentavos: 600_00, ...parte })
  expect(avisos.some(aviso => /abate R\$\s[\d,]+ do imposto deste 13º/.test(aviso))).toBe(diz)
})

const SEM_VARIAVEIS = { horaExtraCentavos: 0, adicionalNoturnoCentavos: 0, lancamentos: [] }

test('a quem faltou no aviso que a empresa deu, pergunta-se se eram os sete dias que podia escolher', () => {
  // The question depends on three things together: dismissal by the company, notice being worked,
  // and at least one absence. Each false case below drops one of the last or first conditions.
  const pergunta = (motivo: TipoDeDesligamento, faltas: number) =>
    termo({ motivo, avisoTrabalhado: true, variaveisDoMes: { ...SEM_VARIAVEIS, faltas } }).avisos.some(frase =>
      frase.includes('art. 488'),
    )
  expect([pergunta('sem-justa-causa', 3), pergunta('sem-justa-causa', 0), pergunta('pedido-demissao', 3)]).toEqual([
    true,
    false,
    false,
  ])
})

test('a média das variáveis entra na indenização do art. 479, e não na do art. 480', () => {
  // Half of 14 days is 7. The company pays on 3,600.00, so 7 × 120.00 = 840.00; the employee owes
  // on 3,000.00 alone, so 7 × 100.00 = 700.00.
  const comMedia = (motivo: TipoDeDesligamento) => valores({ ...EM_EXPERIENCIA, motivo, mediaCentavos: 600_00 })
  expect(comMedia('experiencia-antecipada-empregador')['art-479']).toBe(840_00)
  expect(comMedia('experiencia-antecipada-empregado')['art-480']).toBe(-700_00)
})

/**
 * Three full years give 39 days of notice, moving the end from 20 December 2026 to 28 January
 * 2027. That crosses both the calendar year and the vacation period closing on 13 January.
 */
const EM_DEZEMBRO: Parte = {
  admissao: '2023-01-14',
  desligamento: '2026-12-20',
  remuneracaoCentavos: 9000_00,
  mediaCentavos: 600_00,
  decimoJaPagoCentavos: 4500_00,
  feriasVencidas: [{ de: '2024-01-14', ate: '2025-01-13', dias: 30, emDobro: true }],
  aquisitivo: { de: '2026-01-14', ate: '2027-01-13', faltas: 6, diasJaGozados: 0 },
}

test('o aviso abre outro ano e outro período; só o mês e o 13º pagam imposto, cada um por si', () => {
  // On a base of 9,600.00 the 13th is 13/12, or 10,400.00. Six absences cut the closed vacation
  // period to 24 days (7,680.00), and 14 to 28 January adds 1/12 (800.00), giving 8,480.00. The
  // 13th is taxed in full, although 4,500.00 was advanced.
  expect(valores(EM_DEZEMBRO)).toEqual({
    saldo: 6000_00,
    inss: -641_51,
    irrf: -385_10,
    aviso: 12480_00,
    decimo: 10400_00,
    'inss-13': -988_09,
    'irrf-13': -1679_55,
    'decimo-adiant': -4500_00,
    'ferias-venc': 9600_00,
    'ferias-venc-terco': 3200_00,
    'ferias-dobro': 9600_00,
    'ferias-dobro-terco': 3200_00,
    'ferias-prop': 8480_00,
    'ferias-prop-terco': 2826_67,
  })
  expect(termo(EM_DEZEMBRO).verbas.find(({ id }) => id === 'decimo')?.provisionadoCentavos).toBe(8800_00)
})

test('o 13º já fechado não se paga nem se abate de novo: fica só o avo do ano seguinte', () => {
  // With the year's 13th closed, only January's twelfth remains, 9,600.00 / 12 = 800.00. The
  // advance must vanish too, or it would be subtracted from a 13th this statement does not pay.
  const verbas = valores({ ...EM_DEZEMBRO, decimoAnualJaFechado: true })
  expect([verbas.decimo, verbas['decimo-adiant']]).toEqual([800_00, undefined])
})

test('as compensações param em uma remuneração, e o líquido não fica negativo', () => {
  const descontos = [{ rotulo: 'Vale', centavos: 1200_00, fonte: '' }]
  // The cap is one month's pay, 3,000.00. The voucher comes first and takes 1,200.00, leaving
  // 1,800.00 for the 3,000.00 of unserved notice.
  expect(valores({ motivo: 'pedido-demissao', descontos })).toMatchObject({
    'desc-0': -1200_00,
    'aviso-desc': -1800_00,
  })
  // Two days pay 200.00 less 15.00 of INSS, so 185.00 is available for a 1,200.00 discount and the
  // remaining 1,015.00 must be reported.
  const semNada = termo({ motivo: 'justa-causa', avosDeSalario: 2, descontos })
  expect(semNada).toMatchObject({ liquidoCentavos: 0, avisos: [expect.stringContaining('1.015,00 não foram')] })
})

test('lançamentos: o prêmio fica de fora, e o desconto maior que o salário se parte em dois', () => {
  const lancamentos = ['premio', 'horaExtraMes', 'descontoSalarial', 'dobraAnterior'].map(id => ({
    id,
    natureza: id,
    valorCentavos: 500_00,
  }))
  const variaveisDoMes = { horaExtraCentavos: 100_00, adicionalNoturnoCentavos: 0, faltas: 1, lancamentos }
  const { verbas, avisos } = termo({ avosDeSalario: 3, variaveisDoMes })
  // Three days (300.00) plus overtime (100.00) less one absence (100.00) leave 300.00 of salary.
  // The 500.00 discount takes that as salary and the other 200.00 from net pay, so the INSS base
  // is zero and no INSS line may appear.
  expect(verbas.filter(({ id }) => /^(lanc|inss$)/.test(id))).toMatchObject([
    { id: 'lanc-descontoSalarial-2', centavos: 300_00, natureza: 'salarial' },
    { id: 'lanc-descontoSalarial-2-resto', centavos: 200_00, natureza: 'liquido' },
  ])
  expect(avisos).toEqual([
    expect.stringMatching(/^"Prêmio" de R\$ 500,00 .* recibo à parte, com o contador\.$/),
    expect.stringContaining(': 300,00 saíram'),
    expect.stringMatching(/^"Diferença da dobra de férias" .* numa folha complementar, em "Corrigir sem reabrir"\.$/),
  ])
})

test('o desconto salarial também sai da gratificação, venha ela antes ou depois na lista', () => {
  const lancamentos = ['descontoSalarial', 'gratificacao'].map(id => ({ id, natureza: id, valorCentavos: 500_00 }))
  const variaveisDoMes = { horaExtraCentavos: 0, adicionalNoturnoCentavos: 0, faltas: 0, lancamentos }
  // With zero days of salary, the 500.00 bonus is the only thing the discount can consume,
  // whichever comes first. A leftover line or an INSS line would mean the order mattered.
  const { verbas } = termo({ avosDeSalario: 0, variaveisDoMes })
  expect(verbas.filter(({ id }) => /-resto$|^inss$/.test(id))).toEqual([])
})

test('férias no mês da saída: o depósito delas entra na multa, e o aumento posterior ao recibo se paga', () => {
  const semFerias = termo({}).multaFgtsCentavos
  const feriasNoMes = { baseInssCentavos: 1000_00, inssRetidoCentavos: 75_00 }
  // 8% of 1,000.00 is an 80.00 deposit, and 40% of it adds 32.00 to the fine. The INSS already
  // withheld plays no part in that.
  expect(termo({ feriasNoMes }).multaFgtsCentavos - semFerias).toBe(32_00)
  const variaveisDoMes = {
    horaExtraCentavos: 0,
    adicionalNoturnoCentavos: 0,
    faltas: 0,
    diferencaDeFeriasCentavos: 90_00,
    lancamentos: [],
  }
  expect(termo({ variaveisDoMes }).verbas).toContainEqual(
    expect.objectContaining({ id: 'ferias-dif', centavos: 90_00, natureza: 'salarial' }),
  )
})

test('datas ilegíveis dão um termo vazio, e não um erro', () => {
  // 30 February has no valid date to derive a deadline from, so that field is empty as well; the
  // second case is a real date, but before admission.
  expect(termo({ desligamento: '2026-02-30' })).toMatchObject({ verbas: [], pagarAteISO: '' })
  expect(termo({ desligamento: '2020-01-01' }).verbas).toEqual([])
})

test('avos e dias de aviso', () => {
  // Counts full months from the starting day, then one more if at least 15 days remain: 10 to 24
  // March is exactly 15.
  expect(avosPorFracaoDe15Dias('2024-01-10', '2024-03-24')).toBe(3)
  expect(avosPorFracaoDe15Dias('2023-01-31', '2023-03-01')).toBe(1)
  // Thirty days plus three per full year: 12 years give 66. The next cases show the ceiling of 90,
  // half of 33 rounded up to 17 for an agreed exit, and a flat 30 when the employee resigns.
  expect(diasDeAvisoPrevio('2013-02-01', '2026-01-15', 'sem-justa-causa')).toBe(66)
  expect(diasDeAvisoPrevio('2001-01-01', '2026-01-15', 'sem-justa-causa')).toBe(90)
  expect(diasDeAvisoPrevio('2025-01-01', '2026-01-15', 'acordo')).toBe(17)
  expect(diasDeAvisoPrevio('2001-01-01', '2026-01-15', 'pedido-demissao')).toBe(30)
})

// The deadline is ten days after leaving, moved back when it is not usable. Leaving on 23 December
// lands on Saturday 2 January; the previous business day is the year's last, so payment moves
// again to 30 December.
test.each([
  ['2026-10-20', '2026-10-30', null],
  ['2026-10-15', '2026-10-23', 'domingo'],
  ['2026-02-07', '2026-02-13', 'feriado ('],
  ['2026-12-21', '2026-12-30', 'o último dia útil do ano'],
  ['2026-12-23', '2026-12-30', 'sábado, e o dia útil antes dele é o último do ano'],
])('quem sai em %s recebe até %s', (saida, pagarAteISO, porque) =>
  expect(prazoDePagamentoDaRescisao(saida)).toMatchObject({
    pagarAteISO,
    antecipadoPor: porque && expect.stringContaining(porque),
  }),
)

test('o papel sai em duas vias, com o nome como texto e os descontos entre parênteses', () => {
  const dados = { func: { nome: 'Ana <b> & Cia' }, entrada: VETERANO, r: termo({ motivo: 'pedido-demissao' }) }
  const html = papelDoTermoDeRescisao(dados, { empresa: 'Alfa', cor: '#123456' })
  // Two matches mean one per copy. The \s also accepts the non-breaking space that currency
  // formatting may put after the symbol.
  expect(html.match(/\(R\$\s155,69\)/g)).toHaveLength(2)
  expect(html).toContain('Ana &lt;b&gt; &amp; Cia')
  // A resignation has no FGTS fine, and this employee has no CPF, so neither label may be printed.
  expect(html).not.toMatch(/Ana <b>|Multa do FGTS|CPF /)
})

const EM_DOBRO = { de: '2024-03-10', ate: '2025-03-09', dias: 30, emDobro: true }
const TRES_DESCONTOS = ['Vale-transporte', 'Plano de saúde', 'Empréstimo consignado'].map(rotulo => ({
  rotulo,
  centavos: 10_00,
  fonte: 'Da ficha, em descontos de todo mês',
}))

test('cada via cabe numa folha: a declaração e as assinaturas não saem sozinhas noutra', async () => {
  const variaveisDoMes = { ...SEM_VARIAVEIS, horaExtraCentavos: 100_00, adicionalNoturnoCentavos: 80_00, faltas: 1 }
  // Ranges from a short statement to ones with many lines, because the length of the table is what
  // pushes the signatures to another sheet.
  const termos: Parte[] = [
    { motivo: 'justa-causa' },
    { motivo: 'pedido-demissao' },
    {},
    { variaveisDoMes, feriasVencidas: VINTE_DIAS, decimoJaPagoCentavos: 1000_00 },
    // Com tantas verbas, a fonte de cada uma passa para o lado dela.
    { variaveisDoMes, motivo: 'pedido-demissao', descontos: TRES_DESCONTOS },
    { variaveisDoMes, feriasVencidas: [EM_DOBRO, ...VINTE_DIAS], decimoJaPagoCentavos: 1000_00 },
  ]
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage()
    const folhas: number[] = []
    for (const parte of termos) {
      const dados = { func: { nome: 'Ana', cpf: '123' }, entrada: { ...VETERANO, ...parte }, r: termo(parte) }
      const html = papelDoTermoDeRescisao(dados, { empresa: 'Alfa', cor: '#123456' })
      // The page's own print call is neutralised so that loading it does not start a print in the
      // automated browser.
      await pagina.setContent(html.replaceAll('window.print()', 'void 0'))
      const pdf = await pagina.pdf({ preferCSSPageSize: true, printBackground: true })
      // Counts page objects in the raw PDF; the word boundary excludes the /Pages tree node.
      // Decoding as latin1 maps each byte to one character, so binary content cannot break the
      // search.
      folhas.push(pdf.toString('latin1').match(/\/Type \/Page\b/g)!.length)
    }
    expect(folhas).toEqual(termos.map(() => 2))
  } finally {
    // Runs even when an expectation fails, so no browser process is left behind.
    await navegador.close()
  }
})
