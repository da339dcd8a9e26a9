/*
 * Checks how the raw daily records of the server are read and turned into priced quantities,
 * including damaged fields and records without a valid day.
 */
import { expect, test } from 'vitest'
import { lerRetratos, lerUsoDoServidor, usoPorTipo } from './usoDoServidor'

/**
 * The text in `exclusoes` and the negative seconds must both read as zero, so only the 1.5 s of
 * `folha` count: 1,500 ms. `bytesGuardados` must not appear among the quantities.
 */
const retrato = {
  dia: '2026-11-02',
  banco: { leituras: 500, gravacoes: 20, exclusoes: 'x' },
  funcoes: { folha: { chamadas: 3, segundos: 1.5 }, ponto: { chamadas: 7, segundos: -1 } },
  storage: { bytesEnviados: 4_096, operacoes: 2, bytesGuardados: 9_000 },
  lidoEm: '2026-11-03T05:00:00.000Z',
}

test('o que o servidor contou num dia vira quantidades com preço', () => {
  expect(usoPorTipo(lerUsoDoServidor(retrato)!)).toEqual({
    'fs-leitura': 500,
    'fs-gravacao': 20,
    'fs-exclusao': 0,
    'fn-chamada': 10,
    'fn-cpu': 1_500 * 1_000,
    'fn-memoria': 1_500 * 256,
    'st-saida': 4_096,
    'st-op-b': 2,
  })
})

test('os retratos vêm em ordem, com o motivo dos que falharam e sem os que não têm dia', () => {
  const erroGeral = { codigo: 'sem-contagem', mensagem: 'O servidor esteve parado.' }
  // February 30 does not exist and `null` has no day, so both records drop out.
  const lidos = lerRetratos([retrato, { dia: '2026-02-30' }, null, { dia: '2026-11-01', erroGeral }])
  expect(lidos.map(({ dia, erroGeral, lidoEm }) => [dia, erroGeral, lidoEm])).toEqual([
    ['2026-11-01', erroGeral, ''],
    ['2026-11-02', null, retrato.lidoEm],
  ])
})
