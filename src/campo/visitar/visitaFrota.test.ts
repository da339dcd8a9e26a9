/*
 * Checks how a visit route is tied to a fleet car and how its kilometres are counted. Cars are
 * built through lerVeiculo, so the grouping, link and still-on-route checks read parsed vehicles.
 * The link made from an open pickup is then fed back against changed fleets. The distance cases
 * compare panel readings with GPS trails, for whole routes, routes with a car swap and damaged
 * records.
 */
import { expect, it } from 'vitest'
import { lerVeiculo } from '@/frota/regras/veiculo'
import { conferirKmDoUso } from '@/frota/usos/kmDasRotas'
import { rotasDoUso } from '../rotasDoUso'
import { carroAindaNaRota, carrosParaARota, kmDaRota, modoDoVeiculo, vinculoDoVeiculo } from './visitaFrota'

const carro = (placa: string, outros: object = {}) => lerVeiculo({ placa, situacao: 'ativo', ...outros }, placa)
const emUso = (motoristaUid: string, motoristaNome = '') => ({
  ultimaVistoria: { id: 'r1', tipo: 'Retirada', em: '2026-11-30T12:00:00Z', km: 1200, motoristaUid, motoristaNome },
})

// The 55 comes from 100 on the panel minus 20 + 25 by GPS. In the third row 60 - 50 leaves 10,
// which stays under the threshold and raises no warning.
it.each([
  [
    'mais de 15 km e de 30% fora das rotas',
    100,
    [20, 25],
    { kmForaDasRotas: 55, tom: 'atencao' },
    '55 km do painel não estão',
  ],
  [
    'rotas maiores do que o painel',
    100,
    [130],
    { kmForaDasRotas: 0, tom: 'atencao' },
    'As rotas somam 130 km pelo GPS',
  ],
  ['a diferença que se explica', 60, [50], { kmForaDasRotas: 10, tom: 'ok' }, ''],
  ['o carro que não voltou', null, [50], { kmForaDasRotas: null, tom: 'neutro' }, 'O carro ainda não voltou'],
  ['sem rotas', null, [], { kmForaDasRotas: null, tom: 'neutro' }, ''],
])('km do uso: %s', (_, painel, gps, conferencia, aviso) => {
  const conferido = conferirKmDoUso(
    painel,
    gps.map(kmGps => ({ kmGps })),
  )
  expect(conferido).toMatchObject(conferencia)
  // An empty expected warning is compared exactly, because startsWith('') would accept whatever
  // text came back.
  expect(aviso ? conferido.aviso.startsWith(aviso) : conferido.aviso === '').toBe(true)
})

it('cada carro no seu grupo, pela placa, e o vínculo segue a retirada aberta', () => {
  // Plates are out of order on purpose: BBB2B22 precedes AAA1A11 here and must come out after it.
  // The inactive car must land in no group.
  const frota = [
    carro('CCC3C33', emUso('eu')),
    carro('BBB2B22'),
    carro('AAA1A11'),
    carro('DDD4D44', emUso('ana', 'Ana')),
    carro('EEE5E55', emUso('outro')),
    carro('FFF6F66', { situacao: 'inativo' }),
  ]
  const { comigo, disponiveis, ocupados } = carrosParaARota(frota, 'eu')
  expect(comigo.map(({ placa }) => placa)).toEqual(['CCC3C33'])
  expect(disponiveis.map(({ placa }) => placa)).toEqual(['AAA1A11', 'BBB2B22'])
  expect(ocupados.map(({ com }) => com)).toEqual(['Ana', 'outra pessoa'])

  const veiculo = vinculoDoVeiculo(frota[0]!, '2026-11-30T13:00:00Z')
  expect(veiculo).toMatchObject({ placa: 'CCC3C33', retiradaId: 'r1', kmSaida: 1200 })
  expect(vinculoDoVeiculo(frota[1]!, '')).toMatchObject({ retiradaId: null, kmSaida: null })
  expect(carroAindaNaRota({ veiculo }, frota)).toBe(true)
  // Same car, but its open pickup is no longer the one the route was linked to.
  expect(carroAindaNaRota({ veiculo: { ...veiculo, retiradaId: 'outra' } }, frota)).toBe(false)
  // Foi de reboque: ninguém registou a devolução, e já não há painel a fotografar.
  const naOficina = carro('CCC3C33', { ...emUso('eu'), manutencao: { abertas: 1 } })
  expect(carroAindaNaRota({ veiculo }, [naOficina])).toBe(false)
  // With no fleet list loaded, the answer rests only on whether the route has a linked car.
  expect([carroAindaNaRota({ veiculo }, null), carroAindaNaRota({ veiculo: null }, null)]).toEqual([true, false])
  expect([modoDoVeiculo({ tipo: 'Motocicleta' as never }), modoDoVeiculo(frota[0]!)]).toEqual(['moto', 'carro'])
})

it('quem trocou de carro a meio da rota só andou com o segundo desde a troca, e a rota continua inteira', () => {
  // Seven hourly points, 0.1 degree of latitude apart, about 11.1 km each. The link at 13:00 falls
  // on the fourth point, so the car gets three steps (33.4 km) and the route all six (66.7 km).
  const trilha = Array.from({ length: 7 }, (_, n) => ({ lat: (n + 1) / 10, lng: 0, em: `2026-11-30T${10 + n}:00:00Z` }))
  const rota = { id: 'a', iniciadaEm: trilha[0]!.em, trilha, veiculo: { ligadoEm: '2026-11-30T13:00:00Z' } } as never
  const [doUso] = rotasDoUso([rota])
  expect([doUso?.kmGps, kmDaRota(rota)]).toEqual([33.4, 66.7])
})

it('uma rota estragada ainda dá uma linha', () => {
  const guardadas = [
    { id: 'b', iniciadaEm: '2026-11-30T13:00:00Z', painelInicio: { km: 10 }, painelFim: { km: 35, foto: 'f' } },
    { id: 'a', iniciadaEm: '2026-11-30T08:00:00Z', trilha: 'x', painelInicio: { km: 'dez' } },
  ]
  // The 08:00 route comes first though it was stored second. Its unreadable trail counts as 0 km
  // and its unreadable panel as null, while the other gives 35 - 10 = 25.
  expect(rotasDoUso(guardadas as never)).toMatchObject([
    { execId: 'a', rotaNome: 'Rota de visitas', kmGps: 0, kmPainel: null },
    { execId: 'b', kmPainel: 25, postos: 0 },
  ])
})
