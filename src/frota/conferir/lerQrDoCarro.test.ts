/*
 * Checks which car a scanned or typed text opens, and what is said when it opens none. The second
 * table covers a request arriving from the address while the car list may not be known yet.
 */
import { expect, it } from 'vitest'
import { carroDoEndereco, lerQrDoCarro } from './lerQrDoCarro'

/**
 * The car without a plate comes first on purpose: '--' also reduces to no letters or digits, and
 * must not match it.
 */
const CARROS = [
  { id: 'sem-placa', placa: '', situacao: 'ativo' },
  { id: 'carro/1', placa: 'ABC1D23', situacao: 'ativo' },
  { id: 'velho', placa: 'XYZ9999', situacao: 'inativo' },
] as const

it.each([
  ['https://exemplo.com/app/vistoria-frota?carro=carro%2F1', 'carro/1'],
  ['HTTP://outro.com/?carro=abc-1d23', 'carro/1'],
  [' abc-1d23 ', 'carro/1'],
  ['  ', 'O QR veio vazio'],
  ['--', 'Este carro não está no cadastro'],
  ['https://exemplo.com/app/vistoria-frota', 'não traz o carro'],
  ['https://', 'Não consegui ler este QR'],
  ['velho', 'O carro XYZ9999 está fora de uso'],
])('o QR %j abre %s', (texto, esperado) => {
  const { veiculo, motivo } = lerQrDoCarro(texto, CARROS)
  expect(veiculo?.id ?? motivo).toContain(esperado)
})

it.each([
  [{}, 'Este carro não está no cadastro'],
  [{ abrindo: true }, undefined],
  [{ semCopia: true }, undefined],
  [{ erro: new Error('sem resposta') }, undefined],
])('com os carros assim, %j, do que se pediu diz-se %s', (leitura, motivo) => {
  const telefone = { carros: [], abrindo: false, semCopia: false, erro: null, ...leitura }
  // A null answer becomes undefined through `?.`, which is what the rows without a message expect.
  expect(carroDoEndereco('c1', telefone)?.motivo).toEqual(motivo && expect.stringContaining(motivo))
})
