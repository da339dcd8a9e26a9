import { SEMPRE } from '@nuvem/comum/anteriores'
import { expect, test } from 'vitest'
import type { Contrato, Fatura } from '../tipos'
import { cobrouAMais, comAMudanca, faltaCobrar, saiuPorQuemOTinha } from './mesCobrado'

const CONTRATO: Contrato = {
  id: 'k',
  numero: 'CT-1',
  clienteId: 'c',
  status: 'Ativo',
  valorMensalCentavos: 40_000_00,
  vigenciaInicio: '2026-01-01',
  vigenciaFim: '2027-02-14',
}
const fatura = (competencia: string, valorCentavos: number, campos: Partial<Fatura> = {}): Fatura => ({
  id: competencia,
  status: 'Emitida',
  clienteId: 'c',
  contratoId: 'k',
  competencia,
  valorCentavos,
  ...campos,
})
const FATURAS = [
  fatura('2026-12', 40_000_00),
  fatura('2027-02', 20_000_00),
  fatura('2027-01', 40_000_00),
  fatura('2027-01', 40_000_00, { id: 'extra', adicional: true }),
  fatura('2026-11', 39_000_00),
  fatura('2027-03', 40_000_00, { status: 'Prevista' }),
]
const comValor = (valorMensalCentavos: number, desde: string) =>
  comAMudanca(CONTRATO, { valorMensalCentavos }, desde, '2027-03-05')

test.each<[string, Contrato, RegExp | null]>([
  [
    'o aumento que vale de meses já faturados',
    comValor(42_400_00, '2027-01-01'),
    /^01\/2027 e 02\/2027 já saíram pelo valor de antes: faltam .*3\.600,00\. Cobre-os como faturamento adicional\.$/,
  ],
  ['a vigência prorrogada', { ...CONTRATO, vigenciaFim: '2027-12-31' }, /^02\/2027 já saiu .*faltam .*20\.000,00/],
  ['o aumento que só vale daqui em diante', comValor(42_400_00, '2027-03-01'), null],
  ['o valor que baixou', comValor(30_000_00, '2027-01-01'), null],
])('o que falta cobrar com %s', (_, depois, frase) => {
  const dito = faltaCobrar(CONTRATO, depois, FATURAS)
  if (frase) expect(dito).toMatch(frase)
  else expect(dito).toBeNull()
})

test.each<[string, Partial<Fatura>, RegExp]>([
  ['', {}, /^01\/2027 e 02\/2027 já saíram pelo valor de antes, .*15\.000,00 a mais: abata-os/],
  [
    ', menos o que já se abateu',
    {
      notasCredito: [
        { id: 'n', seq: 1, em: '', por: '', motivo: '', descricao: '', competencia: '', valorCentavos: 10_000_00 },
      ],
    },
    /^02\/2027 já saiu pelo valor de antes, .*5\.000,00 a mais/,
  ],
])('o que se cobrou a mais com o valor que baixou%s', (_, campos, frase) => {
  const faturas = FATURAS.map(uma => (uma.id === '2027-01' ? { ...uma, ...campos } : uma))
  expect(cobrouAMais(CONTRATO, comValor(30_000_00, '2027-01-01'), faturas)).toMatch(frase)
  expect(cobrouAMais(CONTRATO, comValor(42_400_00, '2027-01-01'), faturas)).toBeNull()
})

test.each<[string, Partial<Contrato>, string, string | null]>([
  ['a outro cliente em janeiro', { clienteId: 'd' }, '2027-01-01', '01/2027 e 02/2027 já saíram'],
  ['a outra empresa em fevereiro', { empresaId: 'f' }, '2027-02-01', '02/2027 já saiu'],
  ['a outro cliente daqui em diante', { clienteId: 'd' }, '2027-03-01', null],
  ['e foi sempre de outro', { clienteId: 'd' }, SEMPRE, '11/2026, 12/2026, 01/2027 e 02/2027 já saíram'],
])('diz-se tarde que o contrato passou %s: que faturas emitidas são de quem o tinha', (_, mudanca, desde, meses) => {
  const era = { ...CONTRATO, empresaId: 'e' }
  const faturas = FATURAS.map(uma => ({ ...uma, empresaId: 'e' }))
  const dito = saiuPorQuemOTinha(era, comAMudanca(era, mudanca, desde, '2027-03-05'), faturas)
  expect(dito).toEqual(meses && expect.stringContaining(`${meses} em nome do anterior: cancele`))
})
