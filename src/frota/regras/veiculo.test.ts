/*
 * Checks that vehicle and fleet-settings records are read without throwing, that out-of-range
 * fields fall back to their defaults, and that the right inspection model is picked. The cases
 * feed raw objects to the readers and compare the result; the documentation warnings and the model
 * choice are run on what those readers return.
 */
import { Instante } from '@nuvem/comum/valores'
import { describe, expect, it } from 'vitest'
import { avisosDaDocumentacao, documentacaoDoVeiculo, lerConfigDaFrota, lerVeiculo, modeloDaVistoria } from './veiculo'
import { lerVistoria } from './vistoria'

const ESTRAGOS = [null, undefined, 7, 'x', [], [null], { a: null }, Number.NaN]

it('nenhum registro estragado derruba a leitura', () => {
  const veiculo = lerVeiculo(null, 'v')
  const config = lerConfigDaFrota(null)
  const vistoria = lerVistoria(null, 'v')
  for (const estrago of ESTRAGOS) {
    // The field names come from a record read from null, so a field added to the reader's result
    // is spoiled here too. programados is passed by hand because the result nests it under
    // documentacao, while the input holds it at the top level.
    const estragar = (registro: object) => Object.fromEntries(Object.keys(registro).map(campo => [campo, estrago]))
    expect(() => lerVeiculo({ ...estragar(veiculo), programados: estrago }, 'v')).not.toThrow()
    expect(() => lerConfigDaFrota(estragar(config))).not.toThrow()
    expect(() => lerVistoria(estragar(vistoria), 'v')).not.toThrow()
  }
})

it('cada campo do veículo fica dentro do que vale', () => {
  const lido = lerVeiculo(
    {
      placa: 'abc-1d23',
      ano: 2024.6,
      tanqueLitros: 2500,
      tipo: 'navio',
      postoId: 'p2',
      alocacao: { postoId: 'p1' },
      liberacaoKm: { motivo: 'Painel trocado' },
      consumoPrevisto: { cidadePct: 120, fonteUrl: 'javascript:alert(1)', porCombustivel: { etanol: { cidade: 7 } } },
      historicoKm: [
        { porUid: 'a', motivo: 'antes', em: Instante.deMillis(1000) },
        { porUid: 'a', motivo: 'depois', em: Instante.deMillis(2000) },
        { motivo: 'de ninguém' },
      ],
      programados: { oleo: { ultimoKm: 10, ultimoEm: '2026-01-01' }, freios: { cadaKm: 5000 } },
    },
    'v1',
  )
  // 2024.6 rounds to 2025, 2500 litres is above the 2000 ceiling, and the allocation names p1
  // while the vehicle is at p2, so it is dropped whole.
  expect(lido).toMatchObject({ placa: 'ABC1D23', ano: 2025, tanqueLitros: null, tipo: 'carro', alocacao: null })
  expect(lido).toMatchObject({ liberacaoKm: null, combustivel: 'flex', kmAtual: 0 })
  // An out-of-range 120 becomes the default 70, not the nearest end, 100.
  expect(lido.consumoPrevisto).toEqual({
    porCombustivel: { etanol: { cidade: 7, estrada: null } },
    fonte: '',
    fonteUrl: '',
    cidadePct: 70,
  })
  expect(lido.historicoKm.map(({ motivo }) => motivo)).toEqual(['depois', 'antes'])
  // The oil service says when it was last done but has no interval, so there is nothing to
  // schedule.
  expect(Object.keys(lido.documentacao.programados)).toEqual(['freios'])
  expect([1949, 1950, 2101].map(ano => lerVeiculo({ ano }, 'v').ano)).toEqual([null, 1950, null])
  // Zero is inside the accepted range, yet a tank of zero litres is read as not informed.
  expect([0, 2000].map(tanqueLitros => lerVeiculo({ tanqueLitros }, 'v').tanqueLitros)).toEqual([null, 2000])
})

it('avisa do Renavam, do chassi e do serviço que não tem de onde contar', () => {
  const avisos = (dados: object) => avisosDaDocumentacao(documentacaoDoVeiculo(dados))
  expect(avisos({})).toEqual([])
  // Lower case and the space are removed before the check, which leaves 17 valid characters.
  expect(avisos({ renavam: '00639884962', chassi: '9bw zzz377vt004251' })).toEqual([])
  expect(
    avisos({ renavam: '00639884961', chassi: '9BWZZZ377VTO04251', programados: { oleo: { cadaKm: 9000 } } }),
  ).toEqual([
    'O Renavam não confere (o último dígito é a conta dos outros dez): confira no CRLV.',
    'O chassi tem 17 letras e números, sem I, O e Q: confira no CRLV.',
    'Troca de óleo: diga quando foi a última (o km ou a data) para o sistema contar a próxima.',
  ])
})

describe('os ajustes da frota', () => {
  it('o modelo padrão é um ativo, e o que não se lê fica de fora', () => {
    // One question more than the 30 a model keeps.
    const perguntas = Array.from({ length: 31 }, (_, i) => ({ id: `p${i}`, texto: 'Tudo bem?' }))
    const modelos = [
      { id: 'velho', ativo: false },
      { id: 'sem id válido!' },
      { id: 'novo', perguntas, partes: ['capo', 'capo', 'asa'] },
    ]
    const config = lerConfigDaFrota({
      modelos,
      modeloPadraoId: 'velho',
      mensal: { intervaloDias: 7, avisoAntesDias: 7 },
    })
    expect(config.modelos.map(({ id }) => id)).toEqual(['velho', 'novo'])
    expect(config.modelos[1]).toMatchObject({ partes: ['capo'], perguntas: { length: 30 } })
    // With a 7-day interval the notice may be at most 6 days, so 7 is refused and the default 5 is
    // used.
    expect(config).toMatchObject({ modeloPadraoId: 'novo', mensal: { intervaloDias: 7, avisoAntesDias: 5 } })
  })

  it('de uma moto não se conferem portas, e o carro com modelo próprio usa o dele', () => {
    // Neither model here is the motorcycle's, so the first expectation below depends on the
    // built-in one.
    const config = lerConfigDaFrota({ modelos: [{ id: 'curto' }, { id: 'longo' }], modeloPadraoId: 'longo' })
    const modelo = (dados: object) => modeloDaVistoria('Retirada', lerVeiculo(dados, 'v'), config)
    expect(modelo({ tipo: 'moto' }).partes).not.toContain('porta_dianteira_esquerda')
    expect([modelo({}).id, modelo({ modeloVistoriaId: 'curto' }).id]).toEqual(['longo', 'curto'])
    expect(modeloDaVistoria('Mensal', lerVeiculo({}, 'v'), lerConfigDaFrota(null)).id).toBe('mensal')
  })
})
