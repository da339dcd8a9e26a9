/*
 * Checks the monthly arithmetic on small hand-made aggregates: which daily batches still have to
 * be read, how they join the consolidated sum, how clients are ranked and how cost is projected.
 */
import { expect, test } from 'vitest'
import { lerAgregado } from './agregado'
import { GIB } from './precos'
import { custoProjetado, lerArquivosDoCliente, lotesALer, osMaiores, usoDoMes } from './usoDoMes'

const lote = (orgId: string, dia: string, leituras: number) => ({ orgId, dia, leituras })

test('nenhum dia do mês conta duas vezes, nem falta', () => {
  const mensal = (orgId: string, consolidadoAte: string) =>
    lerAgregado({ orgId, consolidadoAte, totais: { leituras: 1_000 } })
  const mensais = [mensal('alfa', '2026-11-12'), mensal('beta', '2026-11-10'), mensal('parado', '2026-11-12')]
  // The client consolidated least far, beta on the 10th, decides where reading starts for
  // everyone.
  expect(lotesALer(mensais, '2026-11')).toEqual({ depoisDe: '2026-11-10', ate: '2026-11-30' })
  // With nothing consolidated, day `00` sorts before the first of the month, so the whole month is
  // read.
  expect(lotesALer([], '2028-02')).toEqual({ depoisDe: '2028-02-00', ate: '2028-02-29' })

  const lotes = ['alfa', 'beta', 'novo'].flatMap(orgId => [
    lote(orgId, '2026-11-11', 1),
    lote(orgId, '2026-11-12', 10),
    lote(orgId, '2026-11-13', 100),
  ])
  const leituras = Object.entries(usoDoMes(mensais, lotes)).map(([orgId, { totais }]) => [orgId, totais.leituras])
  // Alfa already includes the 11th and 12th and gains only 100; beta gains 1 + 10 + 100; novo has
  // no monthly sum, and parado has no batches.
  expect(Object.fromEntries(leituras)).toEqual({ alfa: 1_100, beta: 1_111, novo: 111, parado: 1_000 })
})

test('os que mais pesam vêm primeiro, e quem não usou nada não aparece', () => {
  const uso = {
    a: { ms: 1, chamadas: 5 },
    b: { ms: 9, chamadas: 2 },
    c: { ms: 3, chamadas: 0 },
    d: { ms: 0, chamadas: 5 },
  }
  // `a` and `d` tie at 5, so the name decides.
  expect(osMaiores(uso, 'chamadas', 5).map(({ nome }) => nome)).toEqual(['a', 'd', 'b'])
  expect(osMaiores(uso, 'ms', 1)).toEqual([{ nome: 'b', ms: 9, chamadas: 2 }])
})

test('até o fim do mês crescem as leituras, e não o que se paga para guardar os arquivos', () => {
  const uso = lerAgregado({ dias: { '2026-11-28': { leituras: 100_000 }, '2026-11-29': { leituras: 100_000 } } })
  const arquivos = lerArquivosDoCliente({ usadoBytes: 2 * GIB, arquivos: 4 })
  expect(arquivos).toEqual({ bytes: 2 * GIB, media: GIB / 2 })
  expect(lerArquivosDoCliente(undefined)).toEqual({ bytes: 0, media: 0 })
  const agora = Date.parse('2026-11-30T00:00:00-03:00')
  // Two days of 45,000,000 become three with the 30th, while the 2 GiB stored are charged once.
  expect(custoProjetado(uso, arquivos, agora)).toBe(3 * 45_000_000 + 2 * 20_000_000)
})
