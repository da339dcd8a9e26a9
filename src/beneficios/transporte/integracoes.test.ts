import { describe, expect, test } from 'vitest'
import type { TrechoDoTransporte } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { sistemaDaTarifa } from './cartoes'
import { cartoesDosTrechos, cobrancasDaRota, custoDiaDaRota, integracoesDaPessoa } from './integracoes'
import { ordenarRotas } from './rotaTransporte'

const DIA = '2026-06-01'
const TABELA: TarifaVt[] = [
  { id: 'onibus', nome: 'Ônibus', modo: 'onibus', valorCentavos: 470, sistema: 'riocard' },
  { id: 'trem', nome: 'Trem', modo: 'trem', valorCentavos: 500, sistema: 'riocard' },
  { id: 'vlt', nome: 'VLT', modo: 'vlt', valorCentavos: 470, sistema: 'jae' },
]
const trecho = (tarifaId: string, viagensDia = 2): TrechoDoTransporte => ({
  ...{ id: tarifaId, descricao: '', modo: 'onibus', tarifaId, tarifaCentavos: 0, viagensDia },
})
const JUNTAS: IntegracaoVt = {
  id: 'j',
  nome: 'Bilhete',
  tarifaIds: ['onibus', 'trem', 'vlt'],
  conducoes: 2,
  tetoCentavos: 855,
}
const com = (...regras: IntegracaoVt[]) => ({ regras, dia: DIA })

describe('custo do dia', () => {
  test.each([
    ['sem integração', [trecho('onibus'), trecho('trem')], [], 1940],
    ['duas conduções por um preço', [trecho('onibus'), trecho('trem')], [JUNTAS], 1710],
    ['só na viagem em que as duas acontecem', [trecho('onibus'), trecho('trem', 1)], [JUNTAS], 1325],
    ['em cartões diferentes, tarifas cheias', [trecho('onibus'), trecho('vlt')], [JUNTAS], 1880],
    ['integração de uma condução não vale', [trecho('onibus'), trecho('trem')], [{ ...JUNTAS, conducoes: 1 }], 1940],
  ])('%s', (_, trechos, regras, custo) => expect(custoDiaDaRota(trechos, TABELA, com(...regras))).toBe(custo))
})

test('a integração que os cartões impedem é dita', () => {
  const { avisos } = cobrancasDaRota([trecho('onibus'), trecho('vlt')], TABELA, com(JUNTAS))
  expect(avisos).toEqual([expect.stringContaining('Riocard Mais e Jaé')])
})

test('o bilhete único pede cartão habilitado', () => {
  const bui: IntegracaoVt = { ...JUNTAS, programa: 'bui' }
  const cartao = { id: 'c', operadora: 'riocard' as const, bui: true }
  const usar = (cartoes: object[]) =>
    integracoesDaPessoa([bui], { valeTransporte: { cartoes: cartoes as [] } }, DIA, fonteDaBase())
  expect(usar([cartao]).regras).toEqual([bui])
  expect(usar([{ ...cartao, inativo: true }]).negadas[0]?.motivo).toBe('sem-cadastro')
  expect(usar([{ ...cartao, operadora: 'jae' }]).negadas[0]?.motivo).toBe('sem-cadastro')
})

test('o cartão escolhido na ficha vale mais que o da tabela', () => {
  const escolhido = { ...trecho('vlt'), cartao: 'riocard' }
  const mapa = cartoesDosTrechos([escolhido], TABELA, { ...com(), negadas: [], avisos: [] })
  expect(mapa.get('vlt')).toMatchObject({ derivado: 'jae', escolhido: 'riocard', pagoEm: ['riocard'] })
})

test.each([
  ['2025-08-01', 'riocard'],
  ['2025-08-02', 'jae'],
])('em %s o ônibus municipal do Rio se paga no %s', (dia, sistema) => {
  const abrangencia = { uf: 'rj', municipio: 'RIO DE JANEIRO', escopo: 'municipal' as const }
  expect(sistemaDaTarifa({ modo: 'onibus', abrangencia }, dia).sistema).toBe(sistema)
})

test('entre as rotas, primeiro as que se sabe quanto custam, da mais barata para a mais cara', () => {
  const rota = (modo: 'onibus' | 'trem' | 'metro', duracaoMin: number) => ({
    ...{ trechos: [{ modo, linha: '1', operadora: '' }], duracaoMin, caminhadaMin: 0 },
  })
  const rotas = [rota('metro', 10), rota('trem', 20), rota('onibus', 50), rota('onibus', 40)]
  expect(ordenarRotas(rotas, TABELA, com()).map(({ indice }) => indice)).toEqual([3, 2, 1, 0])
})
