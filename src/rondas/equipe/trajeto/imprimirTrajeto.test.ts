// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { imprimirTrajeto } from './imprimirTrajeto'

/**
 * Vitest lifts vi.mock calls above the imports, so the mocks their factories use have to be
 * created through vi.hoisted to exist by then.
 */
const { abrirRelatorioDeTrajeto, encaixarTrilhaNasVias } = vi.hoisted(() => ({
  abrirRelatorioDeTrajeto: vi.fn(async (_: object) => null),
  encaixarTrilhaNasVias: vi.fn(async () => 'pelas ruas'),
}))
vi.mock('./relatorioDeTrajeto', () => ({ abrirRelatorioDeTrajeto }))
vi.mock('@/data/mapa/vias/encaixarTrilha', () => ({ encaixarTrilhaNasVias }))
vi.mock('@/data/endereco/geocodeGoogle', () => ({ enderecosDasPosicoes: async () => [] }))

test('impresso antes de o mapa ter o caminho pelas ruas, o trajeto o pede; depois, não o paga outra vez', async () => {
  const dia = '2026-03-02'
  const doMapa = [{ lat: -22.9, lng: -43.1 }]
  const pontos = [{ lat: -22.9, lng: -43.1, em: `${dia}T12:00:00.000Z` }]
  const dados = {
    dia,
    diaAte: dia,
    horaDe: '00:00',
    horaAte: '23:59',
    nome: 'Ana',
    marca: { empresa: 'Norte' },
    pontos,
  }
  // The null pass must fetch the street route, and the mocked string shows it reaching the report.
  // The second pass brings its own route, so the single call expected below can only come from the
  // first.
  for (const rotaNasVias of [null, doMapa]) await imprimirTrajeto({ ...dados, rotaNasVias })
  expect(abrirRelatorioDeTrajeto.mock.calls).toMatchObject([[{ rotaNasVias: 'pelas ruas' }], [{ rotaNasVias: doMapa }]])
  expect(encaixarTrilhaNasVias).toHaveBeenCalledOnce()
})
