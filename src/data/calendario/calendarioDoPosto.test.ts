import { expect, test } from 'vitest'
import { calendarioDoPosto } from './calendarioDoPosto'

const PARAMETROS = { localPadrao: { uf: 'rj', municipio: 'Niterói' }, feriadosExtras: ['2024-12-24'] }

test.each([
  [{ uf: 'sp ', municipio: ' Bauru ' }, { uf: 'SP', municipio: 'Bauru' }, 'posto'],
  [{ uf: 'XX', municipio: 'Bauru' }, { uf: 'RJ', municipio: 'Niterói' }, 'ambiente'],
  [null, { uf: 'RJ', municipio: 'Niterói' }, 'ambiente'],
])('o calendário de %o', (posto, local, origemDoLocal) =>
  expect(calendarioDoPosto(posto, PARAMETROS)).toEqual({
    feriadosExtras: ['2024-12-24'],
    feriadosLocais: [],
    local,
    origemDoLocal,
  }),
)

test('sem lugar nenhum, só os feriados nacionais e os da empresa', () =>
  expect(calendarioDoPosto({ fechaNoFeriado: true }, null)).toMatchObject({
    local: null,
    origemDoLocal: 'nenhuma',
    postoFechaNoFeriado: true,
  }))
