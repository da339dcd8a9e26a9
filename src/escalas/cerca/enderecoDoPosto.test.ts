/*
 * Checks how addresses are read from map text, how separate parts override that text, how stored
 * addresses become one line, and which addresses a contract lists. The cases go through the
 * exported functions, so the parsing helpers are exercised indirectly.
 */
import { expect, test } from 'vitest'
import type { Posto } from '../tipos'
import { enderecoDaSugestao, enderecoDoPostoEmLinha, enderecosDoContrato } from './enderecoDoPosto'

// The expected values follow the order of the destructured parameters: street, number, district,
// CEP, municipality, state. The cases cover a missing CEP, a missing state and a hyphen inside a
// road name.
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

// The number is missing from partes and comes from the text, while XX fills the state field and is
// then emptied by validation instead of falling back.
test('o que o mapa separou vale mais que o texto, menos um estado que não existe', () =>
  expect(
    enderecoDaSugestao(
      { endereco: 'Rua A, 5 - Centro', partes: { logradouro: 'Rua B ', cep: '20.040-002', uf: 'XX' } },
      'sugerido',
    ),
  ).toMatchObject({ logradouro: 'Rua B', numero: '5', cep: '20040-002', uf: '', origem: 'sugerido' }))

// Without a street the line is empty, even when municipality and state are known.
test.each([
  ['Rua A, 10 — Centro, Bauru - SP, 17010000', 'Rua A, 10 — Centro · Bauru/SP · 17010-000'],
  [{ logradouro: ' Rua A ', complemento: 'fundos', uf: 'SP' }, 'Rua A — fundos · SP'],
  [{ municipio: 'Bauru', uf: 'SP' }, ''],
])('%j numa linha', (guardado, linha) => expect(enderecoDoPostoEmLinha(guardado)).toBe(linha))

test('os endereços de um contrato: os que ele cita, e depois os postos ativos que não citou', () => {
  const endereco = { logradouro: 'Rua do Posto', origem: 'sugerido' }
  // Each id doubles as name and status, so only the third post counts as inactive.
  const postos = ['a', 'b', 'inativo'].map(id => ({ id, nome: id, status: id, contratoId: 'c', endereco }) as Posto)
  // The second entry has neither street nor post, so it yields no line.
  const enderecos = [{ postoId: 'a', logradouro: 'Rua Escrita', cidade: 'Bauru' }, { apelido: 'vazio' }]
  expect(enderecosDoContrato({ id: 'c', enderecos }, postos)).toEqual([
    { postoId: 'a', rotulo: 'a', endereco: 'Rua Escrita — Bauru', fonte: 'contrato', aConferir: false },
    { postoId: 'b', rotulo: 'b', endereco: 'Rua do Posto', fonte: 'posto', aConferir: true },
  ])
})
