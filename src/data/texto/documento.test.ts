/*
 * Covers cleaning, validating, formatting and naming CPF and CNPJ numbers. Each function tested
 * here starts from the raw text and normalises it itself, so punctuation, case and pasted labels
 * may vary between rows.
 */
import { expect, test } from 'vitest'
import {
  conferirDocumento,
  cpfValido,
  documentoFormatado,
  formatarCnpj,
  formatarCpf,
  limparDocumento,
  rotuloDoDocumento,
  tipoDoDocumento,
} from './documento'

// The label has to go before the punctuation, because its pattern needs a separator after "cpf" or
// "cnpj".
test.each([
  ['529.982.247-25', '52998224725'],
  ['12.abc.345/01de-35', '12ABC34501DE35'],
  ['CPF: 529.982.247-25', '52998224725'],
  ['CNPJ 11.222.333/0001-81', '11222333000181'],
  [null, ''],
])('%s limpo é "%s"', (texto, limpo) => expect(limparDocumento(texto)).toBe(limpo))

/**
 * Repeats the message of conferirDocumento character for character, since toBe compares the whole
 * text.
 */
const NAO_CONFERE = (rotulo: string) =>
  `Este ${rotulo} não confere (os dois últimos números não batem com os outros). Confira a digitação.`

// Emptiness is tested first, then length, then check digits, so "--" asks for the number and ten
// digits report a difference of 1. Repeated digits need their own refusal: 111.111.111-11 and the
// all-zero CNPJ satisfy the arithmetic.
test.each([
  ['529.982.247-25', 'PF', null],
  ['529.982.247-52', 'PF', NAO_CONFERE('CPF')],
  ['111.111.111-11', 'PF', NAO_CONFERE('CPF')],
  ['5299822472', 'PF', 'O CPF tem 11 números — faltam ou sobram 1.'],
  ['', 'PF', 'Informe o CPF.'],
  ['11.222.333/0001-81', 'PJ', null],
  ['12.ABC.345/01DE-35', 'PJ', null],
  ['12.abc.345/01de-35', 'PJ', null],
  ['12.ABC.345/01DE-53', 'PJ', NAO_CONFERE('CNPJ')],
  ['00.000.000/0000-00', 'PJ', NAO_CONFERE('CNPJ')],
  ['1122233300018', 'PJ', 'O CNPJ tem 14 números (ou letras, no CNPJ alfanumérico) — faltam ou sobram 1.'],
  ['--', 'PJ', 'Informe o CNPJ.'],
] as const)('conferir %s como %s', (numero, tipo, mensagem) => expect(conferirDocumento(numero, tipo)).toBe(mensagem))

test('o CPF cujo resto dá dez termina em zero', () => expect(cpfValido('111.444.777-35')).toBe(true))

test('o CNPJ guardado como CPF aparece como CNPJ', () => {
  // Fourteen characters do not fit a CPF, so the length overrides the stored type.
  expect(documentoFormatado('11222333000181', 'PF')).toEqual({ texto: '11.222.333/0001-81', tipo: 'PJ' })
  expect(documentoFormatado('52998224725', 'PF')).toEqual({ texto: '529.982.247-25', tipo: 'PF' })
})

test('a máscara acompanha quem digita', () => {
  // A separator is written only in front of the character that follows it, so "529" has no
  // trailing dot and the dash waits for the tenth digit.
  expect(['5', '529', '5299', '529982247', '5299822472'].map(formatarCpf)).toEqual([
    '5',
    '529',
    '529.9',
    '529.982.247',
    '529.982.247-2',
  ])
  expect(formatarCnpj('112223330001')).toBe('11.222.333/0001')
})

test('doze caracteres não são documento nenhum, e o rótulo cai em CNPJ', () => {
  expect(tipoDoDocumento('112223330001')).toBeNull()
  expect(rotuloDoDocumento('112223330001')).toBe('CNPJ')
  expect(rotuloDoDocumento('52998224725')).toBe('CPF')
})
