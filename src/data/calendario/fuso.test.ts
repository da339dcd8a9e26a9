/*
 * Checks that instants, days and clock hours are worked out on the business's clock, whatever form
 * the value comes in. The early tests call the functions in this process, with dates picked around
 * midnight and the daylight saving changes. A later one runs a script in child processes under
 * three time zones and compares their JSON answers. The last one changes the configured zone and
 * loads the module afresh.
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test, vi } from 'vitest'
import {
  dentroDoPeriodo,
  deslocamentoDoFuso,
  diaNoFuso,
  fimDoDiaNoFuso,
  horaDoInstante,
  instanteNoFuso,
  limitesDoPeriodo,
  paraISO,
  paraMs,
  partesNoFuso,
} from './fuso'

test('a batida das 22h conta no dia do negócio, e não no dia seguinte do UTC', () => {
  // São Paulo is three hours behind UTC here, so 01:05Z on the 2nd is 22:05 on the 1st: 22 × 60 +
  // 5 = 1325 minutes, and weekday 5 is Friday, with Sunday as 0.
  expect(partesNoFuso(Date.parse('2024-03-02T01:05:00Z'))).toEqual({
    ano: 2024,
    mes: 3,
    dia: 1,
    hora: 22,
    minuto: 5,
    diaSemana: 5,
    minutosDoDia: 1325,
    dataISO: '2024-03-01',
  })
  expect(partesNoFuso(Date.parse('2024-03-01T03:00:00Z')).hora).toBe(0)
  expect(partesNoFuso(Date.parse('2024-03-01T03:00:00Z'), 'America/Manaus').dataISO).toBe('2024-02-29')
})

// A time without a zone keeps its written day, while one with an offset is converted: 23:30 at
// -05:00 is 04:30Z, which is 01:30 on the 2nd.
test.each([
  ['um dia puro', ' 2024-03-01 ', '2024-03-01'],
  ['um dia que não existe', '2024-02-30', ''],
  ['uma hora sem fuso', '2024-03-01T23:30', '2024-03-01'],
  ['um instante da noite', '2024-03-02T01:05:00.000Z', '2024-03-01'],
  ['um instante com fuso próprio', '2024-03-01T23:30:00-05:00', '2024-03-02'],
  ['um instante de dia que não existe', '2024-02-30T10:00:00Z', ''],
  ['milissegundos', Date.parse('2024-03-02T01:05:00Z'), '2024-03-01'],
  ['uma data', new Date('2024-03-02T01:05:00Z'), '2024-03-01'],
  ['uma data inválida', new Date('x'), ''],
  ['um texto qualquer', 'loja 12', ''],
  ['nada', null, ''],
])('o dia de %s', (_, valor, dia) => expect(diaNoFuso(valor)).toBe(dia))

// Fraction digits past the third are cut, not rounded, or 59.999999 would spill into the next day.
test.each([
  ['carimbo do banco', { toMillis: () => 5 }, 5],
  ['carimbo guardado', { seconds: 2, nanoseconds: 0 }, 2000],
  ['carimbo exportado', { _seconds: 2 }, 2000],
  ['hora sem fuso', '2024-03-01T23:59:59.999999', Date.parse('2024-03-02T02:59:59.999Z')],
  ['texto ilegível', 'loja 12', null],
  ['NaN', Number.NaN, null],
  ['objeto sem hora', { dia: 1 }, null],
])('milissegundos de %s', (_, valor, ms) => expect(paraMs(valor)).toBe(ms))

// 1e20 is finite, so paraMs lets it through, but it is beyond the 8.64e15 ms a Date can hold,
// where toISOString would throw.
test('um número grande demais não derruba a tela', () => expect(paraISO(1e20)).toBe(''))

test('a hora escrita no negócio vira o instante certo, também quando havia horário de verão', () => {
  expect(instanteNoFuso(2024, 3, 1, 8, 30).toISOString()).toBe('2024-03-01T11:30:00.000Z')
  expect(instanteNoFuso(2018, 12, 1, 8).toISOString()).toBe('2018-12-01T10:00:00.000Z')
  expect(deslocamentoDoFuso(Date.parse('2018-12-01T10:00:00Z'))).toBe(-120)
  expect(horaDoInstante('2018-12-01T10:00:00Z')).toBe('08:00')
  expect(horaDoInstante('2018-12-01')).toBe('')
})

// On 2019-02-16 the clock went back at midnight, so 23:59:59 happened twice. The end is the second
// one, 02:59:59Z, because only there does the next second fall on the 17th.
test.each([
  ['2024-03-01', '2024-03-02T02:59:59.000Z'],
  ['2018-11-03', '2018-11-04T02:59:59.000Z'],
  ['2019-02-16', '2019-02-17T02:59:59.000Z'],
  ['2024-02-30', ''],
])('o fim do dia %s', (dia, fim) => expect(paraISO(fimDoDiaNoFuso(dia))).toBe(fim))

test('o período inclui o último dia inteiro e nada do dia seguinte', () => {
  const marco = { de: '2024-03-01', ate: '2024-03-31' }
  expect(limitesDoPeriodo(marco)).toEqual({ de: '2024-03-01T03:00:00.000Z', ate: '2024-04-01T02:59:59.999Z' })
  expect(dentroDoPeriodo('2024-04-01T02:59:59.999Z', marco)).toBe(true)
  expect(dentroDoPeriodo('2024-04-01T03:00:00.000Z', marco)).toBe(false)
  // Midnight did not exist that day: the clock jumped from 23:59:59 to 01:00, which is 03:00Z, so
  // the start is found from the end of the day before.
  expect(limitesDoPeriodo({ de: '2018-11-04', ate: '2018-11-04' }).de).toBe('2018-11-04T03:00:00.000Z')
})

// O fuso do processo não muda dentro de uma thread de teste, por isso cada fuso ganha um processo.
const CONTAS = `
  import { diaNoFuso, hoje, paraMs, partesNoFuso, instanteNoFuso, fimDoDiaNoFuso } from '${import.meta.dirname}/fuso.ts'
  import { somarDias, somarMeses, diaDaSemana } from '${import.meta.dirname}/dias.ts'
  import { dataHoraBr, diaBr, formatarData } from '${import.meta.dirname}/textos.ts'
  console.log(JSON.stringify([
    diaNoFuso('2024-03-02T01:05:00Z'), diaNoFuso('2024-03-01T23:30'), paraMs('2024-03-01T23:30'),
    partesNoFuso(Date.parse('2018-11-04T03:00:00Z')), instanteNoFuso(2024, 3, 1, 8), fimDoDiaNoFuso('2018-11-04'),
    somarDias('2018-11-03', 1), somarMeses('2024-01-31', 1), diaDaSemana('2024-03-01'),
    dataHoraBr('2024-03-02T01:05:00Z'), diaBr('2024-03-02T01:05:00Z'), formatarData('2024-03-01'),
    hoje() === new Intl.DateTimeFormat('en-CA', { timeZone: 'America/Sao_Paulo' }).format(),
  ]))`

test('as datas não mudam com o fuso do aparelho', async () => {
  const respostas = await Promise.all(
    ['UTC', 'America/Sao_Paulo', 'Asia/Tokyo'].map(async TZ => {
      const comando = ['--import', 'tsx', '--input-type=module', '-e', CONTAS]
      const { stdout } = await promisify(execFile)(process.execPath, comando, { env: { ...process.env, TZ } })
      return JSON.parse(stdout)
    }),
  )
  // The Date from instanteNoFuso arrives as ISO text because the answers cross between processes
  // as JSON.
  expect(respostas[0]).toEqual([
    '2024-03-01',
    '2024-03-01',
    Date.parse('2024-03-02T02:30:00Z'),
    expect.objectContaining({ dataISO: '2018-11-04', hora: 1 }),
    '2024-03-01T11:00:00.000Z',
    Date.parse('2018-11-05T01:59:59Z'),
    '2018-11-04',
    '2024-02-29',
    5,
    '01/03/2024, 22:05',
    '01/03/2024',
    '01/03/2024',
    true,
  ])
  expect(respostas[1]).toEqual(respostas[0])
  expect(respostas[2]).toEqual(respostas[0])
})

test.each([
  ['', 'Brasília', '23:30'],
  ['America/Manaus', 'UTC-4', '22:30'],
])('com o fuso "%s", a hora é a de %s, e o papel di-lo', async (fuso, relogio, hora) => {
  vi.stubEnv('VITE_FUSO', fuso)
  // The static import at the top has already loaded the module with its zone fixed; without this
  // reset the dynamic import would return that copy and ignore the stub.
  vi.resetModules()
  const { horaDoInstante, nomeDoRelogio } = await import('./fuso')
  const em = '2026-11-28T02:30:00Z'
  expect([nomeDoRelogio(em), horaDoInstante(em)]).toEqual([relogio, hora])
})
