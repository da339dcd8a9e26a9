/*
 * Covers the reading of a return, the link from refusals to people, the paired product refusals
 * and the size limit. The lines are built by position, so the helper's field widths must agree
 * with the slices in lerRetornoDaVr.
 */
import { expect, test } from 'vitest'
import { abrirArquivoDeRetorno, lerRetornoDaVr, ligarRecusasAsPessoas, resumoDoRetorno } from './retornoDaVr'

const CNPJ = '11222333000181'
/**
 * 2 + 14 + 14 characters put the sequencial at 30, and the space after its nine digits puts the
 * text at 40.
 */
const recusa = (texto: string, sequencial = '000000002') => `01${CNPJ}${CNPJ}${sequencial} ${texto}`

// In order: a byte order mark before the header; a CNPJ at position 5 with month 13; a CNPJ with
// wrong check digits; a refusal with no text; a full line of 341 + 9 characters whose final number
// is cut; a sequencial with a space in it.
test.each([
  [`\uFEFF00${CNPJ}20260601093005`, { cnpj: CNPJ, data: '2026-06-01', hora: '09:30:05' }],
  [`00011${CNPJ}20261301093005`, { cnpj: CNPJ, data: null, hora: '09:30:05' }],
  ['0011222333000180\r\n  \r\n99\r\n', { cnpj: null, naoEntendidas: [1], temRodape: true }],
  [recusa(''), { naoEntendidas: [1] }],
  [`${recusa('Outra coisa').padEnd(341)}000000009`, { recusas: [{ texto: 'Outra coisa', tipo: 'desconhecida' }] }],
  [recusa('CPF 529.982.247-25 (52998224725)', '0000 0002'), { recusas: [{ sequencial: null, cpfs: ['52998224725'] }] }],
])('leitura do retorno (%#)', (texto, lido) => expect(lerRetornoDaVr(texto)).toMatchObject(lido))

test('a recusa acha a pessoa pelo CPF ou pela linha enviada, menos a que é do pedido inteiro', () => {
  const textos = ['CPF 01234567890 inválido', 'Valor acima do limite', 'Produto não contratado', 'CPF bloqueado']
  const retorno = lerRetornoDaVr(textos.map(texto => recusa(texto)).join('\n'))
  const ana = { cpf: '1234567890' }
  const bia = { cpf: '529.982.247-25' }
  const ligadas = ligarRecusasAsPessoas(retorno, [ana, bia], `00\r\n60VBR${CNPJ}52998224725`)
  expect(ligadas.map(r => r.pessoa ?? r.naLinhaDoArquivo?.pessoa)).toEqual([ana, bia, undefined, bia])
  expect(resumoDoRetorno(retorno)).toBe('leu o retorno da VR: 4 recusa(s) — cpf 2, valor 1, produto 1')
})

test('as duas recusas do produto, juntas, dizem que o erro foi no upload', () => {
  const par = ['Produto (axr) do sumário não encontrado', 'Produto (VBR) do arquivo não informado'].map(t => recusa(t))
  for (const { oQueFazer } of lerRetornoDaVr(par.join('\n')).recusas)
    expect(oQueFazer).toMatch(/MESMO arquivo: no portal.*\(VBR\).*gere o pedido com o produto AXR/)
  // One side alone keeps the catalogue's explanation.
  expect(lerRetornoDaVr(par[0]!).recusas[0]!.explicacao).not.toContain('Você escolheu')
})

test('o arquivo grande demais nem é lido', async () => {
  const arquivo = new File([new Uint8Array(3 * 1024 * 1024)], 'folha.pdf')
  expect(await abrirArquivoDeRetorno(arquivo)).toEqual({ mensagem: expect.stringContaining('tem 3.0 MB') })
})
