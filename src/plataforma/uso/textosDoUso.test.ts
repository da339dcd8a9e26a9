/*
 * Fixes the quantities, amounts and sentences shown about usage, and the rules of its settings:
 * which stored values are kept, which typed ones are refused and how they become centavos.
 */
import { expect, test } from 'vitest'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { errosDosAjustes, lerAjustesDoUso, valoresDigitados } from './ajustesDoUso'
import { GIB } from './precos'
import { centavosDeReais, compararLeituras, dolaresEmTexto, medidaEmTexto, textosDoTotalReal } from './textosDoUso'

// fs-saida is shown as a size because its price block is GIB. For fn-cpu, 320,400,000 ÷ 1,000,000
// = 320.4 is rounded to 320; fs-leitura has no divisor and stays a plain count.
test.each([
  ['fs-saida', 1.5 * GIB, '1,5 GB'],
  ['fn-cpu', 320_400_000, '320 vCPU-s'],
  ['fn-memoria', 1_024_000 * 2_000, '2.000 GiB-s'],
  ['fs-leitura', 12_000, '12.000'],
] as const)('quantidade de %s', (tipo, quantidade, texto) => expect(medidaEmTexto(tipo, quantidade)).toBe(texto))

test('dinheiro em dólares e em reais', () => {
  // This is 123,456.5 cents, chosen to show that the half cent rounds up.
  expect(dolaresEmTexto(1_234_565_000_000)).toBe('US$ 1.234,57')
  expect(dolaresEmTexto(0)).toBe('US$ 0,00')
  // US$ 2.50 × 540 centavos per dollar = 1,350 centavos.
  expect(centavosDeReais(2_500_000_000, 540)).toBe(1_350)
})

test('o total real diz quanto os clientes explicam', () => {
  expect(compararLeituras(1_000, 640)).toMatchObject({ naoAtribuidas: 360, parte: 64 })
  // With no server reads a share would divide by zero, so it is null, and 0 − 640 is held at zero.
  expect(compararLeituras(0, 640)).toMatchObject({ naoAtribuidas: 0, parte: null })
})

test('o último retrato diz se deu certo', () => {
  const { ultimoRetrato } = textosDoTotalReal
  expect(ultimoRetrato(undefined)).toBe('Nenhum retrato ainda.')
  expect(ultimoRetrato({ dia: '2026-11-02', erroGeral: null })).toBe('Último retrato: 02/11/2026 — ok.')
  expect(ultimoRetrato({ dia: '2026-11-02', erroGeral: { codigo: '7', mensagem: 'Sem acesso.' } })).toBe(
    'Último retrato: 02/11/2026 — o servidor recusou (7): Sem acesso.',
  )
})

test('os ajustes que faltam, ou não valem, são os de fábrica', () => {
  const deFabrica = { cotacaoCentavos: 540, limitePadraoCentavos: 10_000, monitoramentoLigado: false }
  expect(lerAjustesDoUso(undefined)).toEqual(deFabrica)
  // Each value fails in its own way: a zero rate, a limit that is text, and a 1 that does not
  // count as true.
  expect(lerAjustesDoUso({ cotacaoCentavos: 0, limitePadraoCentavos: 'x', monitoramentoLigado: 1 })).toEqual(deFabrica)
  const guardados = { cotacaoCentavos: 600, limitePadraoCentavos: 5, monitoramentoLigado: true }
  // toEqual also proves that atualizadoPor is left out of the settings.
  expect(lerAjustesDoUso({ ...guardados, atualizadoPor: 'dono' })).toEqual(guardados)
})

const COTACAO = 'A cotação tem de ser em reais por dólar (ex.: 5,40).'
const LIMITE = 'O limite padrão tem de ser maior que zero.'
// A rate of 1 passes while 0,99 and 50,01 do not, and the decimal mark must be a comma. With both
// fields wrong the rate error comes first; a limit below one centavo is refused like zero.
test.each([
  ['5,40', '1.250,00', ''],
  ['1', '0,01', ''],
  ['0,99', '10', COTACAO],
  ['50,01', '10', COTACAO],
  ['5.40', '10', COTACAO],
  ['', '', COTACAO],
  ['5,40', '0', LIMITE],
  ['5,40', '0,001', LIMITE],
  ['5,40', '-3', LIMITE],
])('dólar a "%s" e limite de "%s"', (cotacao, limite, erro) =>
  expect(primeiroErro(errosDosAjustes({ cotacao, limite })) || '').toBe(erro),
)

// The dot separates thousands and the comma decimals: 1.250,50 is 125,050 centavos.
test('o que se digita vira centavos', () =>
  expect(valoresDigitados({ cotacao: '5,40', limite: '1.250,50' })).toEqual({
    cotacaoCentavos: 540,
    limitePadraoCentavos: 125_050,
  }))
