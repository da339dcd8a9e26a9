/*
 * Checks which company a receipt is issued by: the one whose remittance paid the marked entries,
 * else the one that bills events, else the one chosen by hand. It also pins the notice given when
 * the payer is out of sight or there is more than one.
 */
import { expect, test } from 'vitest'
import { contratanteDoRecibo } from './contratante'

/**
 * The CNPJs are punctuated here and bare digits in the remittances, so a match depends on both
 * being reduced to digits.
 */
const [servicos, eventos] = [
  { id: 's', nome: 'Serviços Ltda', cnpj: '11.222.333/0001-81' },
  { id: 'e', nome: 'Eventos Ltda', cnpj: '45.723.174/0001-10' },
]
const paga = (remessaId: string) => ({ pagamento: 'pago' as const, remessaId })
const remessas = [
  { id: 'r1', cnpjPagador: '11222333000181' },
  { id: 'r2', cnpjPagador: '45723174000110' },
]

test.each([
  ['a que pagou', [servicos, eventos], [paga('r2')], 'e', /^$/],
  [
    'a que fatura os eventos, se ainda ninguém pagou',
    [servicos, eventos],
    [{ pagamento: 'pendente' as const }],
    's',
    /^$/,
  ],
  ['nenhuma, se quem emite não vê a que pagou', [eventos], [paga('r1')], null, /CNPJ 11\.222\.333\/0001-81, que não/],
  [
    'uma de cada vez, se pagaram duas',
    [eventos],
    [paga('r1'), paga('r2')],
    'e',
    /Eventos Ltda e a empresa .*um recibo de cada/,
  ],
])('o contratante do recibo é %s', (_, empresas, marcadas, id, aviso) => {
  // No company is chosen, so the result comes from the payments alone or from `emissora`.
  const achado = contratanteDoRecibo({ marcadas, remessas, empresas, escolhida: '', emissora: servicos })
  expect(achado.empresa?.id ?? null).toBe(id)
  expect(achado.aviso).toMatch(aviso)
})

test('sem se saber que empresa fatura os eventos, quem emite o recibo escolhe uma', () => {
  const achar = (escolhida: string, empresas = [servicos, eventos]) =>
    contratanteDoRecibo({ marcadas: [{ pagamento: 'pendente' }], remessas, empresas, escolhida, emissora: null })
  expect(achar('')).toEqual({ empresa: null, aviso: 'Escolha em nome de que empresa sai o recibo.' })
  expect(achar('e')).toEqual({ empresa: eventos, aviso: '' })
  // With no company to pick from, there is no request to pick one.
  expect(achar('', [])).toEqual({ empresa: null, aviso: '' })
})
