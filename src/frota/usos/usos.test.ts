/*
 * Checks how montarUsos joins pickups and returns into uses, and which state, minutes and km each
 * one gets. The cases cover proposed pairs, pairs already stored in the records, and odometer
 * readings that were refused.
 */
import { expect, it } from 'vitest'
import { lerVistoria } from '../regras/vistoria'
import type { UsoDoVeiculo } from '../tipos'
import { montarUsos } from './usos'

const vistoria = (id: string, tipo: string, em: string, dados: object = {}) =>
  lerVistoria({ tipo, em: `2026-06-${em}:00Z`, veiculoId: 'carro-1', placa: 'ABC1D23', ...dados }, id)

const curto = ({ retirada, devolucao, estado }: UsoDoVeiculo) => [retirada?.id, devolucao?.id, estado]

it('cada retirada forma um uso com a devolução que a fecha, o mais novo primeiro', () => {
  const usos = montarUsos(
    [
      vistoria('r1', 'Retirada', '01T10:00', { km: 100 }),
      vistoria('d1', 'Devolução', '01T12:30', { km: 90, status: 'Aprovada' }),
      vistoria('m1', 'Mensal', '02T10:00'),
      vistoria('r2', 'Retirada', '03T10:00', { km: 200 }),
      vistoria('d2', 'Devolução', '03T11:00', { km: 250, status: 'Reprovada' }),
      vistoria('r3', 'Retirada', '04T10:00'),
      vistoria('r4', 'Retirada', '05T10:00'),
      vistoria('x1', 'Retirada', '04T09:00', { veiculoId: 'carro-2' }),
      vistoria('y1', 'Devolução', '04T09:30', { veiculoId: 'carro-3' }),
    ],
    ['r4'],
  )
  // Order follows the last event of each use, so y1 at 09:30 comes before x1 at 09:00 on the same
  // day. The monthly inspection forms no use, and r3 differs from r4 only because r4 was passed as
  // open.
  expect(usos.map(curto)).toEqual([
    ['r4', undefined, 'em-uso'],
    ['r3', undefined, 'sem-devolucao'],
    [undefined, 'y1', 'aguardando-baixa'],
    ['x1', undefined, 'sem-devolucao'],
    ['r2', 'd2', 'baixa-recusada'],
    ['r1', 'd1', 'baixa-dada'],
  ])
  // r1 goes from 100 to 90 km, and the negative distance becomes 0. The return d2 was refused, but
  // no later reading of that car has km, so its 250 stands: 250 − 200 = 50.
  expect(usos.slice(4).map(({ id, minutos, kmRodado }) => [id, minutos, kmRodado])).toEqual([
    ['r2', 60, 50],
    ['r1', 150, 0],
  ])
})

it('o par guardado vale mais do que o proposto', () => {
  const usos = montarUsos(
    [
      vistoria('r1', 'Retirada', '01T10:00', { devolucaoId: 'd2' }),
      vistoria('d1', 'Devolução', '01T11:00'),
      vistoria('d2', 'Devolução', '01T12:00', { retiradaId: 'r1' }),
      vistoria('d3', 'Devolução', '02T09:00', { retiradaId: 'de-antes' }),
    ],
    [],
  )
  // d1 is nearer to r1 in time, yet r1 is already bound to d2, so d1 stays alone. d3 names a
  // pickup absent from the list, which sets the flag to true.
  expect(usos.map(uso => [...curto(uso), uso.retiradaForaDaLista])).toEqual([
    [undefined, 'd3', 'aguardando-baixa', true],
    ['r1', 'd2', 'aguardando-baixa', false],
    [undefined, 'd1', 'aguardando-baixa', false],
  ])
})

it('os km de uma leitura recusada não contam, e nenhum conta duas vezes', () => {
  const recusada = { status: 'Reprovada' }
  const km = (...vistorias: ReturnType<typeof vistoria>[]) => montarUsos(vistorias, []).map(uso => uso.kmRodado)
  const r1 = vistoria('r1', 'Retirada', '01T10:00', { km: 1000 })
  const r2 = vistoria('r2', 'Retirada', '03T10:00', { km: 900, comparadaCom: { id: 'd1', km: 1050 }, ...recusada })
  const d2 = vistoria('d2', 'Devolução', '03T12:00', { km: 1100 })
  // The refused 900 gives way to the 1050 it was compared with: 1100 − 1050 = 50 for the newer
  // use, 1050 − 1000 = 50 for the older.
  expect(km(r1, vistoria('d1', 'Devolução', '01T12:00', { km: 1050 }), r2, d2)).toEqual([50, 50])
  // With d1 refused too, its end comes from the next reading, r2, which itself resolves to 1050.
  expect(km(r1, vistoria('d1', 'Devolução', '01T12:00', { km: 10_500, ...recusada }), r2, d2)).toEqual([50, 50])
  const primeira = vistoria('r2', 'Retirada', '03T10:00', { km: 9000, kmAntes: 1040, ...recusada })
  // With no comparison stored, kmAntes serves as the start: 1100 − 1040 = 60.
  expect(km(primeira, d2)).toEqual([60])
  // A devolução só chegou depois de r2, que se tinha comparado com a retirada.
  const comparadaCom = { id: 'r1', em: r1.em, km: 1000 }
  const tarde = vistoria('r2', 'Retirada', '03T10:00', { km: 900, comparadaCom, ...recusada })
  // d1 falls between r1 and r2, so its 1050 replaces the stored 1000; otherwise the newer use
  // would give 100 and count the first 50 km again.
  expect(km(r1, vistoria('d1', 'Devolução', '01T12:00', { km: 1050 }), tarde, d2)).toEqual([50, 50])
})
