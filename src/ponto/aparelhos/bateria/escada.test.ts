/*
 * Pins down how a stored battery ladder is cleaned, when one is refused for saving, and how a
 * charge reading is graded. The default ladder, obtained by normalising null, is the fixture for
 * the later cases.
 */
import { expect, test } from 'vitest'
import { escadaPadraoDaBateria, leituraDaBateria, normalizarAlertasBateria, problemaDaEscada } from './escada'

const PADRAO = normalizarAlertasBateria(null)

test('a escada guardada se lê sempre inteira', () => {
  // Pct 0, null and pct 150 are dropped. 20.4 rounds to 20, its repeat of 0 is falsy and becomes
  // 30, and 'grito' falls back to 'aviso'. A repeat of 0.4 rounds to 0 and is raised to 1, and
  // avisarCentral: 1 is not strictly true.
  const niveis = [
    { pct: 0 },
    null,
    { pct: 150 },
    { pct: 20.4, repetirMin: 0, intensidade: 'grito' },
    { pct: 5, repetirMin: 0.4, avisarCentral: 1 },
  ]
  expect(normalizarAlertasBateria({ niveis })).toEqual({
    ativo: true,
    niveis: [
      { pct: 20, repetirMin: 30, intensidade: 'aviso', avisarCentral: false },
      { pct: 5, repetirMin: 1, intensidade: 'aviso', avisarCentral: false },
    ],
  })
  expect(normalizarAlertasBateria({ ativo: false, niveis: [] })).toEqual({
    ativo: false,
    niveis: escadaPadraoDaBateria,
  })
})

test('não se salva uma escada ligada e vazia, nem com dois degraus iguais', () => {
  expect(problemaDaEscada({ ativo: true, niveis: [] })).toMatch(/ao menos um degrau/)
  expect(problemaDaEscada({ ativo: false, niveis: [] })).toBeNull()
  expect(problemaDaEscada({ ativo: true, niveis: [PADRAO.niveis[0]!, PADRAO.niveis[0]!] })).toMatch(/mesma porcentagem/)
})

// A reading exactly 30 minutes old still counts; at 31 the grade drops to 'ok'. A charge of 16
// lands on the 30 step because it has not yet come down to 15.
test.each([
  [{ bateria: 0 }, 30, 'critica'],
  [{ bateria: 0 }, 31, 'ok'],
  [{ bateria: 0, carregando: true }, 0, 'ok'],
  [{ bateria: 16 }, 0, 'baixa'],
  [{}, 0, undefined],
])('%o, lida há %i minutos: %s', (aparelho, minutos, gravidade) =>
  expect(
    leituraDaBateria({ ...aparelho, bateriaEm: new Date(0).toISOString() }, PADRAO, minutos * 60_000)?.gravidade,
  ).toBe(gravidade),
)
