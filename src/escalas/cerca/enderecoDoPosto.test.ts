import { expect, test } from 'vitest'
import { enderecoDaSugestao } from './enderecoDoPosto'

test.each([
  [
    'Av. Brasil, 500 - Centro, Rio de Janeiro - RJ, 20040002, Brasil',
    ['Av. Brasil', '500', 'Centro', '20040-002', 'Rio de Janeiro', 'RJ'],
  ],
  ['Rua das Flores, s/n - Vila Nova, Curitiba - PR', ['Rua das Flores', 's/n', 'Vila Nova', '', 'Curitiba', 'PR']],
  ['Rodovia BR-101 - Km 30', ['Rodovia BR-101', '', 'Km 30', '', '', '']],
  ['Rua A, Centro, Bauru', ['Rua A', '', 'Centro', '', 'Bauru', '']],
])('lê "%s"', (label, [logradouro, numero, bairro, cep, municipio, uf]) =>
  expect(enderecoDaSugestao({ label }, 'mapa')).toEqual({
    logradouro,
    numero,
    complemento: '',
    bairro,
    cep,
    municipio,
    uf,
    formatado: label,
    origem: 'mapa',
  }),
)

test('o que o mapa separou vale mais que o texto, menos um estado que não existe', () =>
  expect(
    enderecoDaSugestao({ endereco: 'Rua A, 5 - Centro', partes: { logradouro: 'Rua B ', uf: 'XX' } }, 'sugerido'),
  ).toMatchObject({ logradouro: 'Rua B', numero: '5', uf: '', origem: 'sugerido' }))
