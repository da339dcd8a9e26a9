/*
 * Drives an imaginary car through `seguirPosicao` and checks the kilometres drawn from the
 * resulting trail against those really driven. `andar` turns a function of time to place into a
 * recorded route, which then goes to `kmDaRota`, `kmAteOPosto`, the printed report or the vehicle
 * check. Where the spacing of the points is itself the case, the trail is written by hand. Places
 * are metres east and north of the one stop.
 */
import { expect, it } from 'vitest'
import { lidoNoPapel } from '@/data/papel/paraTestes'
import { conferirKmDoUso } from '@/frota/usos/kmDasRotas'
import { papelDasVisitas } from '../acompanhar/periodo/papelDasVisitas'
import { kmAteOPosto } from '../acompanhar/relatorio/kmAteOPosto'
import { rotasDoUso } from '../rotasDoUso'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { memoriaNova, seguirPosicao } from './seguirPosicao'
import { kmDaRota } from './visitaFrota'

/**
 * Degrees in a metre along a meridian. It serves for longitude too because the stop lies on the
 * equator.
 */
const METRO = 1 / 111_195
const iso = (segundo: number) => new Date(Date.parse('2026-11-30T12:00:00Z') + segundo * 1000).toISOString()

const paradas = [{ postoId: 'a', postoNome: 'Portaria', lat: 0, lng: 0.1, raioM: 100, ordem: 1 }]
const rota = lerRotaDeVisita({ id: 'r1', paradas })
const visitas = [{ postoId: 'a', chegadaEm: iso(0) }, { postoId: 'b' }]

type Lugar = readonly [lesteM: number, norteM: number, precisaoM?: number]

/** A rota como fica gravada, de um telefone que lê a posição de cinco em cinco segundos. */
function andar(segundos: number, onde: (segundo: number) => Lugar) {
  const memoria = memoriaNova()
  let execucao = lerExecucaoVisita({ id: 'v', iniciadaEm: iso(0), visitas })
  for (let s = 0; s <= segundos; s += 5) {
    const [leste, norte, precisaoM = 8] = onde(s)
    const posicao = { lat: norte * METRO, lng: 0.1 + leste * METRO, precisaoM }
    // Point and visits go back into the execution before the next reading, and the memory stays
    // the same throughout: each step judges the route as the last one left it.
    const { ponto, ...efeito } = seguirPosicao(memoria, { execucao, rota, posicao, agora: Date.parse(iso(s)) })
    const trilha = ponto ? [...execucao.trilha, ponto] : execucao.trilha
    execucao = { ...execucao, trilha, visitas: efeito.visitas ?? execucao.visitas }
  }
  return execucao
}

/** Ruas de um quilômetro, e em cada esquina vira-se. */
function naCidade(metros: number): Lugar {
  // At 2,500 m two streets are done, one east and one north, and 500 m of the third give [1500,
  // 1000]. At 1,500 m the street is odd: [1000, 500].
  const ruas = Math.floor(metros / 1000)
  const [desta, leste, norte] = [metros % 1000, Math.ceil(ruas / 2) * 1000, Math.floor(ruas / 2) * 1000]
  return ruas % 2 ? [leste, norte + desta] : [leste + desta, norte]
}

it('minuto e meio "visto" a 40 km não soma quilômetros, nem acusa quem digitou o painel', () => {
  // These 18 readings claim a precision of 26 m, so precision alone doesn't give them away. There
  // and back would add some 80 km to the 30.
  const feita = andar(1800, s => (s >= 600 && s < 690 ? [10_000, 40_000, 26] : [(s * 30_000) / 1800, 0]))
  const periodo = { de: '2026-11-30', ate: '2026-11-30' } as const
  const doPeriodo = { periodo, execucoes: [feita], nomeDoPosto: String, fotos: {}, marca: { empresa: 'Sul' } }
  const [, noPapel = ''] = /([\d,]+) km pelo GPS/.exec(lidoNoPapel(papelDasVisitas(doPeriodo))) ?? []
  for (const km of [kmDaRota(feita), Number(noPapel.replace(',', '.'))]) expect(Math.abs(km - 30)).toBeLessThan(1)
  expect(conferirKmDoUso(30, rotasDoUso([feita]))).toMatchObject({ tom: 'ok', aviso: '' })
})

it('três horas num subsolo, só com duas antenas que se revezam, não são quilômetros de ninguém', () => {
  const [chega, sai] = [1000, 11_800]
  const feita = andar(sai + 1000, s => {
    const noSubsolo = s > chega + 60 && s < sai
    // The two places are 1,600 m apart and swap every 300 s, 36 times in all: counted, they would
    // add 57.6 km to the 20 driven.
    return noSubsolo
      ? [10_000 + (Math.floor(s / 300) % 2 ? 900 : -700), 0, 700]
      : [Math.min(s, chega) * 10 + Math.max(0, s - sai) * 10, 0]
  })
  expect(Math.abs(kmDaRota(feita) - 20)).toBeLessThan(1)
  expect(conferirKmDoUso(20, rotasDoUso([feita]))).toMatchObject({ tom: 'ok', aviso: '' })
})

const a30KmH = (segundos: number) => segundos / 0.12

it('na cidade, a 30 km/h, ficam os quilômetros das esquinas', () => {
  // Cada rota começa noutro ponto da rua: os da trilha caem ora na esquina, ora a meio caminho dela.
  const rotas = [0, 125, 250, 375, 500, 625, 750, 875].map(de => andar(1800, s => naCidade(de + a30KmH(s))))
  // Eight routes of 15 km make 120. Straight lines between points cut the corners, and at most 6
  // km may be lost that way.
  expect(rotas.reduce((km, feita) => km + kmDaRota(feita), 0) / (8 * 15)).toBeGreaterThanOrEqual(0.95)
})

it('o caminho até o posto começa à porta do anterior, e não onde se soube que ele saiu', () => {
  const [sai, chega] = [1200, 1500]
  // 300 s at 30 km/h are 2.5 km. The exit is noticed only beyond the fence, yet that first stretch
  // has to count.
  const feita = andar(chega + 60, s => naCidade(a30KmH(Math.min(Math.max(s - sai, 0), chega - sai))))
  const chegadaEm = iso(chega + 60)
  const noPosto = {
    ...feita,
    visitas: feita.visitas.map(visita => (visita.saidaEm ? visita : { ...visita, chegadaEm })),
  }
  expect(Math.abs(kmAteOPosto(noPosto, 'b')! - 2.5)).toBeLessThan(0.25)
})

it('o telefone que dorme na estrada só acorda no posto seguinte, e o caminho até lá não se perde', () => {
  const trilha = [0, 300, 1200].map(s => ({
    lat: 0,
    lng: 0.1 + (s < 1200 ? 0 : 5_000) * METRO,
    em: iso(s),
    precisaoM: 8,
  }))
  // The exit carries the time of the 5 km point, so a count starting at `saidaEm` would find
  // nothing left to drive.
  const saiu = { postoId: 'a', chegadaEm: iso(0), saidaEm: iso(1200) }
  const dormiu = lerExecucaoVisita({
    iniciadaEm: iso(0),
    trilha,
    visitas: [saiu, { postoId: 'b', chegadaEm: iso(1210) }],
  })
  expect(kmAteOPosto(dormiu, 'b')).toBe(5)
})

it('quem deixa o carro no aeroporto e segue a rota noutra cidade não o pôs a andar até lá', () => {
  const ateOAeroporto = (s: number) => Math.min(s, 3600) * 10
  // 36 km in each city. Some 18° north a degree of longitude is about 5% shorter, so the second
  // drive measures about 34.2 km, which the tolerance of 2 covers.
  const feita = andar(14_400, s => (s < 7_200 ? [ateOAeroporto(s), 0] : [ateOAeroporto(s - 7_200), 2_000_000]))
  expect(Math.abs(kmDaRota(feita) - 72)).toBeLessThan(2)
})

it('da trilha a que já falta a manhã não se tira o caminho até o primeiro posto', () => {
  const feita = andar(1800, s => [s * 10, 0])
  // The first point comes 600 s after the start. By 1,800 s this trail shows only 4 km, and `null`
  // is better than a figure that falls short.
  const inteira = Array.from({ length: 500 }, (_, i) => ({ lat: 0, lng: 0.1 + i * 100 * METRO, em: iso(600 + i * 30) }))
  const chegou = { ...feita, visitas: [{ ...feita.visitas[1]!, chegadaEm: iso(1800) }] }
  expect([kmAteOPosto(chegou, 'b'), kmAteOPosto({ ...chegou, trilha: inteira }, 'b')]).toEqual([18, null])
})
