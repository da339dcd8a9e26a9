/*
 * Runs the baseline import over small made-up sets of records and published values, and compares
 * the draft items it proposes. Each row names a key, the contracts, what is already published and
 * the lines expected. The company's own record is added to every row, and the day is fixed at
 * 2026-07-15, so results don't depend on the clock. Items are reduced to scope, value and end
 * date, and an empty list means there is nothing left to import.
 */
import { expect, test } from 'vitest'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { RegistroNoAlcance } from '../trava/camposDoRegistro'
import { importarLinhaDeBase } from './importarLinhaDeBase'

const [INSS, FPAS, REGIME, PCC] = [
  'retencao.sofre.inss',
  'cnpj.fpas',
  'cnpj.regime_tributario',
  'retencao.csrf.aliquota_total',
]

/**
 * `resto` is spread last, so a row can turn the manual, company-wide, open-ended decision into an
 * inherited or contract one. The spread is shallow: a replaced `vigencia` or `escopo` must be
 * given whole.
 */
const decidido = (chave: string, valor: unknown, resto: object = {}) =>
  ({
    chave,
    valor,
    empresaId: 'sul',
    escopo: { tipo: 'cnpj', id: 'sul' },
    dimensoes: {},
    vigencia: { inicio: '2026-01-01', fim: null },
    situacao: 'publicado',
    origem: 'manual',
    seq: 1,
    ...resto,
  }) as ValorDoContador

/**
 * Speaks for the company on regime and FPAS but holds no INSS retention, which is why the INSS
 * rows fall back on decisions or on the contracts.
 */
const empresa = { regimeTributario: 'real', esocial: { fpas: '515' } }
const contrato = (id: string, retencoes: object, resto: object = {}) =>
  ({ alcance: 'contratos', empresaId: 'sul', registro: { id, retencoes, ...resto } }) as RegistroNoAlcance
/**
 * Two contracts retain and `c` says nothing, which reads as false. By majority the company gets
 * true and `c` becomes the exception; with false already decided for the company, `a` and `b` are
 * the exceptions instead.
 */
const RETEM = [contrato('a', { inssRetido: true }), contrato('b', { inssRetido: true }), contrato('c', {})]

test.each<[string, string, RegistroNoAlcance[], ValorDoContador[], string[]]>([
  ['nada decidido', FPAS, [], [], ['sul 515 até null']],
  ['só herdado', FPAS, [], [decidido(FPAS, '515', { origem: 'herdado' })], ['sul 515 até null']],
  ['decidido', FPAS, [], [decidido(FPAS, '515')], []],
  ['decidido, e o cadastro mudou depois', FPAS, [], [decidido(FPAS, '507')], ['sul 515 até null']],
  [
    'decidido para o ano que vem',
    REGIME,
    [],
    [decidido(REGIME, 'presumido', { vigencia: { inicio: '2027-01-01', fim: null } })],
    ['sul real até 2026-12-31'],
  ],
  ['a maioria dos contratos', INSS, RETEM, [], ['sul true até null', 'c false até null']],
  [
    'a exceção passageira de quase todos não passa a ser o costume da empresa',
    INSS,
    [contrato('a', { inssRetido: true }), contrato('b', {}), contrato('c', {})],
    [
      decidido(INSS, true, { origem: 'herdado' }),
      ...['b', 'c'].map(id =>
        decidido(INSS, false, {
          escopo: { tipo: 'contrato', id },
          vigencia: { inicio: '2026-05-01', fim: '2026-07-31' },
        }),
      ),
    ],
    ['sul true até null'],
  ],
  [
    'as exceções contam-se do que se decidiu para a empresa',
    INSS,
    RETEM,
    [decidido(INSS, false)],
    ['a true até null', 'b true até null'],
  ],
  [
    'o que se decidiu para um contrato fica',
    INSS,
    RETEM,
    [decidido(INSS, false), decidido(INSS, true, { escopo: { tipo: 'contrato', id: 'a' } })],
    ['b true até null'],
  ],
  [
    'a diferença que o contador aceitou também fica',
    INSS,
    [contrato('a', { inssRetido: true }, { ajustesDaCentral: { retencoes__inssRetido: true } })],
    [decidido(INSS, false)],
    [],
  ],
  [
    'e para um serviço',
    PCC,
    [contrato('a', { pccPct: 2 }, { fiscal: { servicoId: 'escolta' } }), contrato('b', { pccPct: 2 })],
    [decidido(PCC, 20_000, { escopo: { tipo: 'servico', id: 'escolta' } })],
    ['b 20000 até null'],
  ],
])('na linha de base, %s', (_, chave, contratos, publicados, esperados) => {
  const alvos = [{ alcance: 'empresas', empresaId: 'sul', registro: { id: 'sul', ...empresa } } as const, ...contratos]
  const { itens } = importarLinhaDeBase('sul', alvos, publicados, '2026-07-15', { linhas: [], definicoes: {} })
  // One import walks all the directly mapped keys, so the company record alone yields regime and
  // FPAS items; without the filter they would mix into each row.
  expect(
    itens.filter(item => item.chave === chave).map(um => `${um.escopo.id} ${um.valor} até ${um.vigencia.fim}`),
  ).toEqual(esperados)
})
