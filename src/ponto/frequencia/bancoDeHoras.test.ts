import { expect, test } from 'vitest'
import { situacaoDoBanco } from './bancoDeHoras'
import { batidasDoTexto } from './paraTestes'
import { saldosMensais } from './saldosMensais'

const desdeJaneiro = (minutos: number[]) => minutos.map((saldoMin, i) => ({ competencia: `2026-0${i + 1}`, saldoMin }))

test.each([
  [[120], '2026-04-30', '2h00 guardados, todos dentro do prazo (banco de horas semestral).'],
  [[120], '2026-05-10', '2h00 vencem até 07/2026 — as primeiras em 07/2026.'],
  [
    [120, 60],
    '2026-07-01',
    '2h00 passaram do prazo de compensação e viraram HORA EXTRA DEVIDA — as mais antigas são de 01/2026',
  ],
  [[60, 60, -90], '2026-07-01', '0h30 vencem até 09/2026 — as primeiras em 08/2026.'],
  [[-90, 60], '2026-03-01', '1h00 guardados'],
  [[30, -90], '2026-03-01', '1h00 de saldo negativo.'],
  [[Number.NaN], '2026-03-01', 'Banco zerado.'],
])('com %j, em %s', (minutos, hoje, frase) =>
  expect(situacaoDoBanco({ saldos: desdeJaneiro(minutos).reverse(), hoje, regime: 'outro' }).frase).toContain(frase),
)

const AGORA = new Date('2026-04-15T15:00:00Z')

test.each([
  ['2011-01', 120],
  ['2026-13', 12],
  ['2026-05', 12],
  ['2026-03', 2],
])('desde %s são %i saldos, até o deste mês', (primeira, quantos) => {
  const saldos = saldosMensais([], [], new Map(), {}, {}, primeira, AGORA)
  expect([saldos.length, saldos.at(-1)?.competencia]).toEqual([quantos, '2026-04'])
})

test('a hora a mais da noite do dia 31 é de março', () => {
  const jornada = { tipoJornada: '6x1', horaEntrada: '22:00', horaSaida: '06:00', intervaloMin: 0 }
  const umaNoite = { ...jornada, admissao: '2026-03-31', desligamento: '2026-03-31' }
  const saldos = saldosMensais(
    batidasDoTexto('E22:00 +S07:00', '2026-03-31'),
    [],
    new Map(),
    umaNoite,
    {},
    '2026-03',
    AGORA,
  )
  expect(saldos.map(({ saldoMin }) => saldoMin)).toEqual([60, 0])
})
