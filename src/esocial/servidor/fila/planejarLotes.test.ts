/*
 * Checks the planner's ordering rules through short written events. Each string becomes an event
 * whose creation time follows its position, goes through eventoACaminho with the clock fixed at
 * '1', and comes back as its own id, so the expected batches use the same notation as the input.
 */
import { expect, test } from 'vitest'
import { eventoACaminho, planejarLotes } from './planejarLotes'

/** "S-1200 ana", na ordem em que nasceram; "!" já está no governo, "?" espera nova tentativa; "@" tem dia marcado para ir. */
const planejar = (...escritos: string[]) =>
  planejarLotes(
    escritos.map((id, i) => {
      // The mark is stripped before the split: "S-2230 ana?" gives codigo S-2230 and cpf ana,
      // while "S-1020!" leaves cpf undefined. The id keeps the mark.
      const [codigo = '', cpf] = id.replace(/[!?@]/, '').split(' ')
      return eventoACaminho(
        {
          id,
          codigo,
          competencia: '2026-11',
          referencia: { cpf },
          criadoEm: String(1_000 + i),
          situacao: id.endsWith('!') ? 'enviado' : 'na_fila',
          tentativas: id.endsWith('?') ? 1 : 0,
          proximaTentativaEm: /[?@]$/.test(id) ? '2' : null,
        },
        '1',
      )
    }),
  ).map(lote => lote.map(({ id }) => id))

test.each([
  ['as tabelas vão antes', ['S-2200 ana', 'S-1020', 'S-1005'], [['S-1005', 'S-1020']]],
  ['um lote de tabelas de cada vez', ['S-1010', 'S-1020!', 'S-2200 ana'], []],
  ['um grupo por lote', ['S-1200 bia', 'S-2200 ana'], [['S-2200 ana'], ['S-1200 bia']]],
  ['os de uma pessoa, na ordem', ['S-2230 ana', 'S-2206 ana', 'S-2206 bia'], [['S-2230 ana', 'S-2206 bia']]],
  ['o adiado segura só os da pessoa', ['S-2230 ana?', 'S-2299 ana', 'S-2206 bia'], [['S-2206 bia']]],
  [
    'a saída marcada para daqui a semanas não segura a folha da pessoa',
    ['S-2299 ana@', 'S-2206 ana', 'S-1200 bia'],
    [['S-2206 ana'], ['S-1200 bia']],
  ],
  [
    'a exclusão antes do que vem no lugar dela',
    ['S-2230 ana', 'S-3000 ana', 'S-2206 bia'],
    [['S-3000 ana', 'S-2206 bia']],
  ],
  ['a remuneração antes do pagamento', ['S-1210 ana', 'S-1200 ana'], [['S-1200 ana']]],
  ['o fechamento espera a folha', ['S-1299', 'S-1210 ana!'], []],
  ['a folha espera a reabertura', ['S-1200 ana', 'S-1299', 'S-1298'], [['S-1298']]],
  ['o fechamento vai por fim', ['S-1299'], [['S-1299']]],
])('%s', (_, eventos, lotes) => expect(planejar(...eventos)).toEqual(lotes))

// Each entry is a different person, so the rule of one event per person holds nobody back and size
// alone divides the 101 into 50, 50 and 1.
test('um lote leva até 50', () => {
  const folha = Array.from({ length: 101 }, (_, i) => `S-1200 p${i}`)
  expect(planejar(...folha).map(lote => lote.length)).toEqual([50, 50, 1])
})
