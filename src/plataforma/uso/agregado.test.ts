/*
 * Checks how usage batches are summed per client, and how stored aggregates are read back and
 * joined. Batches are built with the same helpers that the measuring code exports, so the short
 * field names are tested against the aggregate's long ones.
 */
import { expect, test } from 'vitest'
import { corpoDoLote, novoLote } from '@/data/medicao/lote'
import { agregarDias, juntarAgregados, lerAgregado } from './agregado'

/**
 * The collection is called constructor on purpose: every plain object inherits a property of that
 * name, and a lookup that didn't test for own keys would find it instead of starting a new entry.
 */
const lote = (orgId: string, dia: string, leituras: number) => ({
  orgId,
  dia,
  ...corpoDoLote({
    ...novoLote(dia),
    leituras,
    chamadasMs: 70,
    telas: { postos: { l: leituras, g: 1, b: 2, c: 3, a: 4 } },
    colecoes: { constructor: { l: leituras, b: 2 } },
    funcoes: { geocodificar: { n: 1, ms: 70 } },
  }),
})

test('os lotes que as páginas enviam se somam por cliente, dia, tela, coleção e função', () => {
  const somado = agregarDias([
    lote('alfa', '2026-11-01', 10),
    lote('alfa', '2026-11-01', 5),
    lote('alfa', '2026-11-02', 1),
    lote('beta', '2026-11-02', 7),
    lote('', '2026-11-02', 1_000),
    lote('alfa', '2026-11-31', 1_000),
    null,
  ])
  // The batch without a client, the one dated November 31 and the null leave no trace; either of
  // the first two would have added 1,000 reads.
  expect(Object.keys(somado)).toEqual(['alfa', 'beta'])
  // Alfa has three valid batches: 10 + 5 + 1 reads make 16, and 3 × 70 ms make 210.
  expect(somado.alfa).toMatchObject({
    orgId: 'alfa',
    totais: { leituras: 16, chamadasMs: 210, gravacoes: 0 },
    dias: { '2026-11-01': { leituras: 15 }, '2026-11-02': { leituras: 1 } },
    telas: { postos: { leituras: 16, gravacoes: 3, bytes: 6, chamadas: 9, arquivos: 12 } },
    colecoes: { constructor: { leituras: 16, bytes: 6 } },
    funcoes: { geocodificar: { chamadas: 3, ms: 210 } },
    consolidadoAte: null,
  })
})

test('o que está guardado se lê como foi somado, e juntar não muda as partes', () => {
  const { alfa } = agregarDias([lote('alfa', '2026-11-01', 10)])
  const guardado = JSON.parse(JSON.stringify({ ...alfa, mes: '2026-11', consolidadoAte: '2026-11-01' }))
  const lido = lerAgregado(guardado)
  expect(lido).toEqual({ ...alfa, consolidadoAte: '2026-11-01' })
  const junto = juntarAgregados(lerAgregado(undefined), lido, alfa!)
  expect(junto).toMatchObject({ orgId: 'alfa', totais: { leituras: 20 }, consolidadoAte: '2026-11-01' })
  expect(junto.dias['2026-11-01']?.leituras).toBe(20)
  // Reads the stored form again to show that joining did not add into lido.
  expect(lido).toEqual(lerAgregado(guardado))
})

test('um agregado estragado não estraga a soma', () => {
  const lido = lerAgregado({
    orgId: 7,
    totais: { leituras: 'muitas', bytes: -3 },
    dias: { ontem: { leituras: 1 }, '2026-11-01': null },
    telas: [],
    consolidadoAte: '2026-11',
  })
  expect(lido).toMatchObject({ orgId: '', totais: { leituras: 0, bytes: 0 }, telas: {}, consolidadoAte: null })
  // A key that is not a day is dropped, while a valid day with a null value stays, with its
  // counters at zero.
  expect(Object.keys(lido.dias)).toEqual(['2026-11-01'])
})
