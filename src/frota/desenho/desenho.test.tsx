// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { IDS_DAS_PARTES } from '../regras/partesDoVeiculo'
import { vistoriaEmBranco } from '../regras/vistoria'
import { coresDaArea } from './cores'
import { folhaDoDesenho } from './folha'
import { FORMA } from './forma'
import { interpolacaoMonotona } from './interpolacao'
import { marcasDaVistoria } from './marcas'
import { VistaInterativa } from './VistaInterativa'
import { lugarDoAlfinete, pontoDoToque, VISTAS, VISTAS_DO_CARRO } from './vistas'

test('cada parte do carro se pode tocar em alguma vista', () => {
  // The set merges parts seen in several views, and both lists are sorted, so only membership
  // counts: a part without an area fails, and so does an area with an unknown id.
  const desenhadas = new Set(VISTAS.flatMap(vista => VISTAS_DO_CARRO[vista].areas.map(({ parteId }) => parteId)))
  expect([...desenhadas].sort()).toEqual([...IDS_DAS_PARTES].sort())
})

test('uma curva que sobe nunca passa do último ponto', () => {
  // The steep step between two nearly flat stretches is where an ordinary smooth curve would
  // overshoot.
  const curva = interpolacaoMonotona([
    [0, 0],
    [1, 0.1],
    [2, 5],
    [3, 5.01],
  ])
  // Samples from 0 to 3 in steps of 0.05, knots included.
  const alturas = Array.from({ length: 61 }, (_, i) => curva(i / 20))
  expect(alturas).toEqual([...alturas].sort((a, b) => a - b))
  // Outside the knots the curve holds the end values: 0 before the first, 5.01 after the last.
  expect([curva(-1), curva(2), curva(9)]).toEqual([0, 5, 5.01])
})

test('o toque vira um ponto do carro, e o alfinete volta a ele', () => {
  const { meioComprimento, alturaLateral } = FORMA
  // A touch outside the drawing is pulled back to the car's limits: the nose in length and 1.6 in
  // height.
  expect(pontoDoToque('esquerda', [-50, -80])).toEqual([meioComprimento, 1.6, expect.any(Number)])
  // The nose is at the right edge of this view, so a touch far right and below gives the same
  // length and height 0.
  expect(pontoDoToque('direita', [9999, 9999]).slice(0, 2)).toEqual([meioComprimento, 0])
  // The drawing uses 100 units per metre, so this touch is 0.6 m above the ground.
  const naPorta = pontoDoToque('esquerda', [180, alturaLateral * 100 - 60])
  // The left side of the car has negative z.
  expect(naPorta[2]).toBeLessThan(-0.8)
  expect(lugarDoAlfinete(VISTAS_DO_CARRO.esquerda, 'porta_dianteira_esquerda', naPorta)).toEqual([
    expect.closeTo(180),
    expect.closeTo(alturaLateral * 100 - 60),
  ])
  // The same point has no place in the opposite view.
  expect(lugarDoAlfinete(VISTAS_DO_CARRO.direita, 'porta_dianteira_esquerda', naPorta)).toBeNull()
})

test('a avaria que o carro já tinha não é nova, e a folha em branco só tem partes brancas', () => {
  const avaria = { situacao: 'avaria' as const, avarias: ['amassado'], observacao: '', fotos: [] }
  // Both parts are damaged now, but only `capo` was damaged in the earlier inspection given below.
  const form = { ...vistoriaEmBranco(), partes: { teto: avaria, capo: avaria } }
  const marcas = marcasDaVistoria(form, { partes: { capo: avaria } })
  expect(marcas.tons).toEqual({ capo: 'existente', teto: 'nova' })
  // `capo` gets number 1 although the form lists `teto` first.
  expect(marcas.alfinetes.map(({ numero, parteId }) => [numero, parteId])).toEqual([
    [1, 'capo'],
    [2, 'teto'],
  ])
  const emBranco = folhaDoDesenho({ ...marcas, emBranco: true })
  // The fill of a new damage differs from its pin colour, so pins left on the blank sheet don't
  // disturb the check.
  const { fundo } = coresDaArea({ parteId: 'teto', grupo: 'alto' }, marcas)
  expect(emBranco).not.toContain(fundo)
  expect(folhaDoDesenho(marcas)).toContain(fundo)
})

test('pelo teclado se escolhe a parte sem ponto, e só as previstas se escolhem', () => {
  const aoEscolher = vi.fn()
  // Only `capo` is in `previstas`, so the other areas of the front view must not become buttons.
  const carro = { tons: { capo: 'ok' as const }, alfinetes: [], escolhida: null, aoEscolher, previstas: ['capo'] }
  render(<VistaInterativa vista={VISTAS_DO_CARRO.frente} {...carro} />)
  fireEvent.keyDown(screen.getByRole('button', { name: 'Capô — sem avaria' }), { key: 'Enter' })
  expect(aoEscolher).toHaveBeenCalledExactlyOnceWith('capo', null)
  expect(screen.getAllByRole('button')).toHaveLength(1)
})
