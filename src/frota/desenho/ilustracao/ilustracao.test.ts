/*
 * Checks how vehicle colours are read, how a damaged identity falls back to defaults, and how
 * image addresses are shared and released. The address cache belongs to the module, so the last
 * test counts on no earlier test having drawn anything.
 */
import { expect, test, vi } from 'vitest'
import { lerCorDoVeiculo } from './cor'
import { lerIdentidadeDaFrota } from './identidade'
import { enderecoDoDesenhoDoVeiculo } from './ilustracao'
import { MOLDES } from './moldes'

// Names match whole words only, which is why 'azulado' is not 'azul'.
test.each([
  [' #1A2B3C ', { hex: '#1a2b3c', reconhecida: true, escura: true }],
  ['Azul  Marinho metálico', { nome: 'Azul-marinho', reconhecida: true }],
  ['Preto Pérola', { nome: 'Preto', reconhecida: true, escura: true }],
  ['azulado', { nome: 'Prata', reconhecida: false, escura: false }],
  ['', { nome: 'Prata', reconhecida: true }],
])('a cor "%s"', (escrita, cor) => expect(lerCorDoVeiculo(escrita)).toMatchObject(cor))

test('a pintura guardada com defeito se lê com os padrões', () => {
  // The rejected logo also turns 'propria' into 'empresa', and `posX` is clamped to 1.
  const identidade = { logo: 'propria', logoPropria: 'javascript:alert(1)', posX: 1.4, faixa: 'xadrez' }
  expect(lerIdentidadeDaFrota({ identidade })).toMatchObject({
    logo: 'empresa',
    logoPropria: '',
    posX: 1,
    faixa: 'nenhuma',
    tamanho: 20,
  })
})

test('carros iguais dividem a imagem; cheia a memória, larga-se a mais antiga', () => {
  let feitas = 0
  const criar = vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:${++feitas}`)
  const largar = vi.spyOn(URL, 'revokeObjectURL').mockImplementation(() => {})
  const desenho = (cor: string, miniatura = false) =>
    enderecoDoDesenhoDoVeiculo(MOLDES.hatch, cor, '', lerIdentidadeDaFrota(null), { miniatura, animar: false })
  const primeira = desenho('prata')
  expect(desenho('prata')).toBe(primeira)
  expect(desenho('prata', true)).not.toBe(primeira)
  // Two entries exist already, so 399 more make 401: one over the limit, releasing just the first.
  for (let i = 0; i < 399; i++) desenho(`cor ${i}`)
  expect(largar.mock.calls).toEqual([[primeira]])
  criar.mockRestore()
  largar.mockRestore()
})
