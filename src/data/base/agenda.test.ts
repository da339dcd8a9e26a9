/*
 * Checks the agenda, the calendar reader and the deadline arithmetic against fixed dates, many of
 * them around Easter 2024. One calendar value, wrapped in a Base row and read by calendarioDaBase,
 * is shared by most deadline cases; tests that need another calendar read a changed copy of it.
 * Rules go straight to vencimentoDaRegra, while the payroll cases call agendaTributaria with its
 * default rows, so their expected dates depend on the data from fonteDaBase as well as on the
 * code.
 */
import { expect, test } from 'vitest'
import { agendaTributaria, mesAnoDaAgenda, mudancaDeSituacao, situacaoDaObrigacao, textoDaJanela } from './agenda'
import { CHAVE_DO_CALENDARIO, calendarioDaBase } from './calendarioDaBase'
import type { LinhaDeCalculo } from './linhas'
import { vencimentoDaRegra } from './prazos'

/**
 * RJ turns Carnival Tuesday, elsewhere only a day without banking, into a state holiday, and BA
 * settles the Corpus Christi that stays unconfirmed elsewhere.
 */
const VALOR = {
  fixos: ['01-01', '12-25'],
  fins_de_semana: ['domingo', 'sabado'],
  moveis_relativos_a_pascoa_em_dias: { segunda_carnaval: -48, terca_carnaval: -47, sexta_santa: -2 },
  moveis_a_confirmar_relativos_a_pascoa_em_dias: { corpus_christi: 60 },
  moveis_por_uf_relativos_a_pascoa_em_dias: { RJ: { terca_carnaval: -47 }, BA: { corpus_christi: 60 } },
}
/**
 * Both ends of the vigencia are null, so the row is found on 2024-01-01 by `ler` and on 2024-03-28
 * by the last test.
 */
const linhaDoCalendario = (valor: unknown): LinhaDeCalculo => ({
  linhaId: 'c',
  chave: CHAVE_DO_CALENDARIO,
  dimensoes: {},
  escopo: { tipo: 'global', id: null },
  valor,
  unidade: 'tabela',
  vigencia: { inicio: null, fim: null, inicio_conferido: true, vale_sem_confirmacao_desde: null },
  situacao: 'confirmado',
  entraNoCalculo: true,
  fonte: null,
})
/**
 * The spread replaces whole top-level fields: passing `fixos: []` drops both fixed holidays
 * instead of adding to them.
 */
const ler = (mudanca: object = {}) => calendarioDaBase([linhaDoCalendario({ ...VALOR, ...mudanca })], '2024-01-01')
const calendario = ler()!

// A Páscoa de 2024 foi em 31 de março: Carnaval em 12 e 13 de fevereiro, Corpus Christi em 30 de maio.
test('o calendário separa o feriado certo do dia que a Receita não confirmou', () => {
  // Nationally, neither day is a weekend or a fixed holiday, so the strict check leaves both as
  // working days and the banking check excludes both.
  expect(['2024-02-13', '2024-05-30'].map(calendario.naoUtilMinimo)).toEqual([false, false])
  expect(['2024-02-13', '2024-05-30'].map(calendario.naoUtilBancario)).toEqual([true, true])
  expect(calendario.nomeDoMovel('2024-02-13')).toBe('terça-feira de Carnaval')
  expect(calendario.semOsAConfirmar?.naoUtilBancario('2024-05-30')).toBe(false)
  // State lookup trims and upper-cases the text. BA's own table makes 30 May certain, so nothing
  // is left to confirm there, and SP, having no table, must get the very same national object.
  expect(calendario.daUf(' rj ').naoUtilMinimo('2024-02-13')).toBe(true)
  expect(calendario.daUf('BA').nomeDoAConfirmar('2024-05-30')).toBeNull()
  expect(calendario.daUf('SP')).toBe(calendario)
})

// One bad piece voids the whole calendar: 30 February is missing even from a leap year, the offset
// 120 is just past the limit, and a listed state must be known and have at least one day.
test.each([
  [{ fixos: [] }],
  [{ fixos: ['02-30'] }],
  [{ fins_de_semana: ['domingo', 'feriado'] }],
  [{ moveis_relativos_a_pascoa_em_dias: { longe: 120 } }],
  [{ moveis_por_uf_relativos_a_pascoa_em_dias: { XX: { a: 1 } } }],
  [{ moveis_por_uf_relativos_a_pascoa_em_dias: { RJ: {} } }],
])('o calendário com %o não é lido', mudanca => expect(ler(mudanca)).toBeNull())

/**
 * Without `diaNaoUtil` the rule is silent about non-working days, and the result carries
 * `semRegra` when the date falls on one.
 */
const fixo = (dia: number, diaNaoUtil?: string) => ({ tipoPrazo: 'dia_fixo', dia, mesesDepois: 1, diaNaoUtil })

// The last two columns are the day shown and the alternative. For 10 February 2024, a Saturday,
// the certain non-working days only push it to Monday 12; counting Carnival pushes it to Wednesday
// 14.
test.each([
  ['dia 31 em fevereiro', fixo(31, 'nenhuma'), '2024-01', '2024-02-29', null],
  ['antecipa o domingo, e a sexta é santa', fixo(31, 'antecipa'), '2024-02', '2024-03-28', null],
  ['prorroga o sábado de Carnaval', fixo(10, 'prorroga'), '2024-01', '2024-02-12', '2024-02-14'],
  ['5º dia útil', { tipoPrazo: 'n_esimo_dia_util', n: 5, mesesDepois: 1 }, '2024-05', '2024-06-07', null],
  ['último dia útil', { tipoPrazo: 'ultimo_dia_util', calendario: 'fiscal' }, '2024-03', '2024-03-28', '2024-03-29'],
  ['fim do trimestre', { ...fixo(10, 'nenhuma'), referencia: 'fim_do_trimestre' }, '2024-06', '2024-07-10', null],
  [
    'ano seguinte',
    { tipoPrazo: 'dia_fixo', dia: 5, mes: 3, referencia: 'ano_seguinte' },
    '2024-06',
    '2025-03-05',
    null,
  ],
  ['data única', { tipoPrazo: 'data_unica', data: '2024-08-01' }, '2024-06', '2024-08-01', null],
])('%s', (_, regra, competencia, dia, alternativa) => {
  const vencimento = vencimentoDaRegra(regra, { tipo: 'competencia', competencia }, calendario)
  expect([vencimento?.dia, vencimento?.alternativa?.dia ?? null]).toEqual([dia, alternativa])
})

// Null here means the rule or the month can't be used: April does not close a quarter, whereas
// June does in the table above.
test.each([
  [{ ...fixo(10), referencia: 'fim_do_trimestre' }, '2024-04'],
  [fixo(0), '2024-04'],
  [{ tipoPrazo: 'data_unica', data: '2024-02-30' }, '2024-04'],
  [{ tipoPrazo: 'quando_der' }, '2024-04'],
  ['texto', '2024-04'],
  [fixo(10), '2024-13'],
])('%o em %s não tem vencimento', (regra, competencia) =>
  expect(vencimentoDaRegra(regra, { tipo: 'competencia', competencia }, calendario)).toBeNull(),
)

test('o dia que ninguém confirmou mostra a data mais cedo e explica a outra', () => {
  // One month after 2024-04 puts the 30th on Corpus Christi, 30 May. Postponing, the earlier date
  // treats it as a working day and the alternative moves on to the 31st.
  const junho = { tipo: 'competencia', competencia: '2024-04' } as const
  expect(vencimentoDaRegra(fixo(30, 'prorroga'), junho, calendario)).toMatchObject({
    dia: '2024-05-30',
    alternativa: {
      dia: '2024-05-31',
      texto:
        'Se a Corpus Christi não contar como dia útil para este prazo, ele vai a 31/05/2024 — a Receita ainda não confirmou; o sistema mostra a data mais cedo.',
    },
  })
  // Going backwards the roles swap: the earlier date, the 29th, assumes that Corpus Christi is not
  // a working day, and the text explains the opposite case.
  expect(vencimentoDaRegra(fixo(30, 'antecipa'), junho, calendario)).toMatchObject({
    dia: '2024-05-29',
    alternativa: {
      dia: '2024-05-30',
      texto: expect.stringMatching(/^Se a Corpus Christi contar como dia útil .*4\.880/),
    },
  })
  expect(vencimentoDaRegra(fixo(30), junho, calendario)).toMatchObject({ dia: '2024-05-30', semRegra: true })
})

test('um calendário sem nenhum dia útil não prende a conta', () => {
  const nunca = ler({ fins_de_semana: ['domingo', 'segunda', 'terca', 'quarta', 'quinta', 'sexta', 'sabado'] })!
  const maio = { tipo: 'competencia', competencia: '2024-04' } as const
  // The search for a working day gives up after 20 days: 30 May plus 20 is 19 June. Counting the
  // nth working day gives null instead, as the month has none.
  expect(vencimentoDaRegra(fixo(30, 'prorroga'), maio, nunca)?.dia).toBe('2024-06-19')
  expect(vencimentoDaRegra({ tipoPrazo: 'n_esimo_dia_util', n: 1 }, maio, nunca)).toBeNull()
})

// Today is 10 May, and both deadlines and window ends include their own day. A window without
// `ate` ends on its `vencimento`, which is why the one due on 9 May is already closed.
test.each([
  [{ tipo: 'imposto', vencimento: '2024-05-09' }, 'vencida'],
  [{ tipo: 'imposto', vencimento: '2024-05-10' }, 'a_fazer'],
  [{ tipo: 'imposto', vencimento: '2024-05-09', situacao: 'feita' }, 'feita'],
  [{ tipo: 'imposto', situacao: 'feita', comprovante: { documentoId: 'd1' } }, 'comprovante_anexado'],
  [{ tipo: 'oportunidade', vencimento: '2024-05-01', janela: { de: '2024-05-11', ate: '2024-05-20' } }, 'abre_em'],
  [{ tipo: 'oportunidade', vencimento: '2024-05-09', janela: { de: '2024-05-01' } }, 'encerrada'],
  [{ tipo: 'oportunidade', janela: { de: '2024-05-01', ate: '2024-05-10' } }, 'aberta'],
  [{ tipo: 'oportunidade', situacao: 'substituida' }, 'substituida'],
])('a obrigação %o está "%s"', (obrigacao, situacao) =>
  expect(situacaoDaObrigacao(obrigacao, '2024-05-10')).toBe(situacao),
)

test('a janela diz quando abre, até quando vai e quando volta', () => {
  const janela = { tipo: 'oportunidade', janela: { de: '2024-05-01', ate: '2024-05-10' } }
  expect(textoDaJanela(janela, '2024-04-30')).toBe('Abre em 01/05/2024')
  expect(textoDaJanela(janela, '2024-05-10')).toBe('Aberta até 10/05/2024')
  expect(textoDaJanela(janela, '2024-05-11', '2025-05-01')).toBe('Encerrada em 10/05/2024 — próxima abre em 01/05/2025')
})

test('o motivo só fica guardado quando a obrigação não se aplica', () => {
  // The text is trimmed before it is cut, so the leading space does not use up one of the 500
  // characters.
  expect(mudancaDeSituacao('nao_se_aplica', ` ${'x'.repeat(600)}`, 'u', 1).situacaoMotivo).toHaveLength(500)
  expect(mudancaDeSituacao('feita', 'motivo velho', 'u', 1).situacaoMotivo).toBeNull()
  expect([mesAnoDaAgenda('2024-05'), mesAnoDaAgenda('2024-13')]).toEqual(['05/2024', '—'])
})

// One key can follow different rules over time: FGTS falls on 7 March for 2024-02 but on 20
// February for 2026-01. An invalid month still returns four entries, each with a null day.
test.each([
  ['2024-02', ['2024-03-15', '2024-03-20', '2024-03-07', '2024-03-15']],
  ['2024-10', ['2024-11-18', '2024-11-19', '2024-11-19', '2024-11-18']],
  ['2026-01', ['2026-02-16', '2026-02-20', '2026-02-20', '2026-02-27']],
  ['2026-12', ['2027-01-15', '2027-01-20', '2027-01-20', '2027-01-29']],
  ['2026-13', [null, null, null, null]],
])('os prazos da folha de %s: eSocial, INSS, FGTS e DCTFWeb', (competencia, dias) =>
  expect(agendaTributaria(competencia).map(prazo => prazo.dia)).toEqual(dias),
)

test('sem calendário ou sem a regra, cada prazo diz o que falta', () => {
  // The calendar is looked up before any rule, so an empty list reports the calendar as missing;
  // with the calendar alone, the complaint moves to the rule.
  expect(agendaTributaria('2024-02', [])[0]?.texto).toBe('calendário de dias úteis não encontrado na Base')
  expect(agendaTributaria('2024-02', [linhaDoCalendario(VALOR)])[0]).toMatchObject({
    texto: 'prazo não encontrado na Base (fale com o contador)',
    fonte: 'Base Fiscal',
  })
})
