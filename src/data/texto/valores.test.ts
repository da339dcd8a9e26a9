/*
 * Checks how money, decimals, phone numbers and e-mail addresses are read and written. Most tests
 * are tables that pair an input with its exact result, including the null, empty or refused cases.
 * Sharing a total out is also checked with generated data, because its rule is about the sum and
 * not about particular values.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { comPontoFinal } from './basico'
import { formatarCentavos, formatarCentavosCurto, formatarCentavosMinimo, formatarCentavosSemMoeda } from './dinheiro'
import { emailValido, lerEmails } from './email'
import { extenso } from './extenso'
import {
  aplicarAliquota,
  decimal4,
  inteiroOuNulo,
  inteiroPositivo,
  lerDecimalComCasas,
  repartirProporcional,
  taxaEmTexto,
} from './numeros'
import { mascaraDeTelefone } from './telefone'

// 99,999,999,999 is the last amount accepted; the next one, like a negative or fractional one,
// gives an empty text.
test.each([
  [0, 'zero real'],
  [1, 'um centavo'],
  [100, 'um real'],
  [101, 'um real e um centavo'],
  [1050, 'dez reais e cinquenta centavos'],
  [110_000, 'mil e cem reais'],
  [123_456, 'mil duzentos e trinta e quatro reais e cinquenta e seis centavos'],
  [2_500_075, 'vinte e cinco mil reais e setenta e cinco centavos'],
  [100_000_000, 'um milhão de reais'],
  [200_000_000, 'dois milhões de reais'],
  [100_100_000, 'um milhão mil reais'],
  [
    99_999_999_999,
    'novecentos e noventa e nove milhões novecentos e noventa e nove mil novecentos e noventa e nove reais e noventa e nove centavos',
  ],
  [100_000_000_000, ''],
  [-1, ''],
  [10.5, ''],
])('%d centavos por extenso', (centavos, texto) => expect(extenso(centavos)).toBe(texto))

// R$ 999.996,00 rounds into the next unit and must read "1 mi", not a thousand "mil". A negative
// amount that rounds to zero loses its sign.
test.each([
  [123_456_789, 'R$ 1.234.567,89', 'R$ 1,2 mi', 'R$1M'],
  [1_234_500, 'R$ 12.345,00', 'R$ 12,3 mil', 'R$12k'],
  [-95_050, '-R$ 950,50', '-R$ 951', '-R$951'],
  [99_999_600, 'R$ 999.996,00', 'R$ 1 mi', 'R$1M'],
  [-0.4, 'R$ 0,00', 'R$ 0', 'R$0'],
  [Number.NaN, '—', '—', '—'],
])('%d centavos inteiro, curto e mínimo', (centavos, inteiro, curto, minimo) =>
  expect([formatarCentavos(centavos), formatarCentavosCurto(centavos), formatarCentavosMinimo(centavos)]).toEqual([
    inteiro,
    curto,
    minimo,
  ]),
)

test('nenhum centavo se perde num valor grande', () =>
  expect(formatarCentavosSemMoeda(Number.MAX_SAFE_INTEGER)).toBe('90.071.992.547.409,91'))

// Only text is converted, so true is null and not 1, and a blank text is null and not 0. toEqual
// tells 0 from -0, so the -0.4 row also proves that the sign is gone.
test.each([
  [4500.4, 4500, 4500],
  ['4500', 4500, 4500],
  [-0.4, 0, 0],
  [-12, -12, 0],
  ['', null, 0],
  [null, null, 0],
  ['R$ 45', null, 0],
  [Number.NaN, null, 0],
  [true, null, 0],
])('o guardado %s se lê como %s, e nunca abaixo de zero como %s', (valor, lido, positivo) =>
  expect([inteiroOuNulo(valor), inteiroPositivo(valor)]).toEqual([lido, positivo]),
)

// Missing places are filled with zeros: "4,655" becomes "4" and "6550", hence 46550. "-0" is
// refused because the sign is looked for in the original text, not in the value read.
test.each([
  [' 4,65 ', 46_500],
  ['4,655', 46_550],
  [4.65, 46_500],
  ['4,65555', null],
  ['-1', null],
  ['-0', null],
  ['1.234,5', null],
  [null, null],
])('%s em quatro casas', (valor, esperado) => expect(decimal4(valor)).toBe(esperado))

// Only the first comma becomes a dot, so "1.234,5" turns into "1.234.5" and fails the pattern. The
// size limit applies after the two places are appended.
test.each([
  ['1,5', { ok: true, valor: 150 }],
  ['-0', { ok: true, valor: 0 }],
  ['-1,5', { ok: true, valor: -150 }],
  ['1,555', { ok: false, erro: '"1,555" tem 3 casas decimais; a base guarda 2 — recusado (nunca arredonda)' }],
  ['1.234,5', { ok: false, erro: '"1.234,5" não é um número decimal' }],
  [Number.NaN, { ok: false, erro: 'número inválido (NaN)' }],
  [undefined, { ok: false, erro: 'esperava número, veio undefined' }],
  ['99999999999999999', { ok: false, erro: '"99999999999999999" é grande demais' }],
])('decimal de duas casas de %s', (valor, lido) => expect(lerDecimalComCasas(valor, 2)).toEqual(lido))

// 100 times 15,000 millionths is 1.5. The whole part, 1, is odd, so rounding half to even also
// goes up to 2.
test.each([
  ['trunca', 1],
  ['metade_para_cima', 2],
  ['metade_para_o_par', 2],
] as const)('1,5 centavo com %s', (modo, valor) => expect(aplicarAliquota(100, 15_000, modo)).toBe(valor))

test('meio centavo vai para o par, e um resultado que não é exato não sai', () => {
  // Here the product is 2.5 and the whole part, 2, is already even, so it stays.
  expect(aplicarAliquota(100, 25_000, 'metade_para_o_par')).toBe(2)
  expect(aplicarAliquota(100, 25_000, 'metade_para_cima')).toBe(3)
  expect(aplicarAliquota(Number.MAX_SAFE_INTEGER, 2_000_000, 'trunca')).toBeNull()
  // A fractional base has to be turned away before the multiplication, because BigInt throws on
  // it.
  expect(aplicarAliquota(10.5, 15_000, 'trunca')).toBeNull()
})

test('a alíquota mostra até quatro casas', () =>
  expect([46_500, 50_000, 1].map(taxaEmTexto)).toEqual(['4,65%', '5%', '0,0001%']))

// For -100 by 1 and 2, rounding down gives -34 and -67, which add up to -101. The centavo left
// over goes to the larger remainder, that of "a", making it -33. Equal remainders are settled by
// key order, and parts equal to zero are left out of the result.
test.each([
  [100, { a: 1, b: 1, c: 1 }, { a: 34, b: 33, c: 33 }],
  [10, { x: 0, y: 5 }, { y: 10 }],
  [1, { a: 1, b: 1, c: 1 }, { a: 1 }],
  [0, {}, {}],
  [5, {}, null],
  [5, { a: 2, b: -2 }, null],
  [-100, { a: 1, b: 2 }, { a: -33, b: -67 }],
  [5, { a: 0.5 }, null],
])('repartir %d por %o', (total, pesos, partes) => expect(repartirProporcional(total, pesos)).toEqual(partes))

// The weights are positive and there is at least one, so their sum cannot be zero and there is
// always someone to share among.
test('as partes somam sempre o total', () =>
  fc.assert(
    fc.property(
      fc.maxSafeInteger(),
      fc.dictionary(fc.string(), fc.integer({ min: 1, max: 2 ** 40 }), { minKeys: 1 }),
      (total, pesos) => {
        const partes = Object.values(repartirProporcional(total, pesos) ?? {})
        // Adding as BigInt keeps the check itself exact, even for totals near the safe integer
        // limit.
        expect(partes.reduce((soma, parte) => soma + BigInt(parte), 0n)).toBe(BigInt(total))
      },
    ),
  ))

// The 55 is dropped only when there are more than 11 digits, since it is also a valid area code.
// Ten digits break after the sixth, eleven after the seventh.
test.each([
  ['2', '(2'],
  ['2199', '(21) 99'],
  ['2133334444', '(21) 3333-4444'],
  ['21998765432', '(21) 99876-5432'],
  ['+55 21 99876-5432', '(21) 99876-5432'],
  ['+51 987 654 321', '+51 987 654 321'],
  ['(+54) 9 11 2345-6789', '(+54) 9 11 2345-6789'],
  [null, ''],
])('telefone %s', (digitado, mascara) => expect(mascaraDeTelefone(digitado)).toBe(mascara))

// Each keystroke masks the previous output again. "+5" still counts as foreign; at "+55" the plus
// disappears and the field shows "(55", and the twelfth digit finally removes the country code.
test.each([
  ['+51 987 654 321', '+51 987 654 321'],
  ['+5521998765432', '(21) 99876-5432'],
])('"%s", digitado número a número, fica "%s"', (digitado, campo) =>
  expect([...digitado].reduce((escrito, letra) => mascaraDeTelefone(escrito + letra), '')).toBe(campo),
)

// trim does not remove the zero-width space, so it is the printable ASCII rule before the "@" that
// rejects it.
test.each([
  ['Ana.Lima+rh@x.com.br', true],
  ["ana..d'avila@x.com", true],
  ['joão@gmail.com', false],
  ['\u200bana@x.com', false],
  ['ana@x', false],
])('a carta para "%s" chega: %s', (endereco, chega) => expect(emailValido(endereco)).toBe(chega))

test('os endereços leem-se também colados por uma barra, ou copiados de um programa de e-mail', () => {
  const { emails, tortos } = lerEmails('Ana <Ana@x.com>; rh@x.com.br/fin@x.com/a/b@x.com')
  expect({ emails, tortos }).toEqual({
    emails: ['ana@x.com', 'rh@x.com.br', 'fin@x.com', 'a/b@x.com'],
    tortos: ['Ana'],
  })
})

test('a frase que acaba no nome de uma empresa tem um ponto só', () => {
  expect(['Sol Ltda.', 'Sol S.A. ', 'Sol'].map(comPontoFinal)).toEqual(['Sol Ltda.', 'Sol S.A.', 'Sol.'])
})
