/*
 * Exercises the rules of a night round as plain functions, with fixed instants and no server or
 * screen. Positions become marks, marks are held back until the stay is proved, and what is kept
 * is applied to the passages; the tests follow that path and then check the trail, the short stays
 * and which routes belong to a night. The position tests share one map of pending exits, as a
 * phone would during a round.
 */
import { describe, expect, test } from 'vitest'
import type { SaidasPorConfirmar } from '@/campo/visitar/cerca'
import { enderecoDoCaminho } from '@/data/mapa/abrirCaminho'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota, PassagemDaRota } from '../../tiposDaNoite'
import {
  comMarcas,
  fimDaRota,
  lugaresDaRota,
  marcasAGuardar,
  marcasDaPosicao,
  minutosDaParadaCurta,
  minutosQueProvam,
  passagensNovas,
  pedePonto,
  trilhaCom,
} from './andamento'
import { noiteDeAgora, rotasDaNoite } from './rotasDaNoite'

/**
 * Repeats on Saturdays, and 14 March 2026 is one. House c has no coordinates, so no position can
 * mark it until it gets a fence.
 */
const rota: RotaDaNoite = {
  id: 'r1',
  nome: 'Lapa',
  supervisorUid: 'sup',
  supervisorNome: 'Sônia',
  data: '2026-03-13',
  diasSemana: [6],
  horaInicio: '22:00',
  permanenciaMinMin: 15,
  paradas: [
    { localId: 'a', localNome: 'Arena', lat: -22.9, lng: -43.2 },
    { localId: 'b', localNome: 'Bar', lat: -22.91, lng: -43.2 },
    { localId: 'c', localNome: 'Clube', lat: null, lng: null },
  ],
  obrigacoes: ['Conferir a porta'],
  status: 'Ativa',
}
/**
 * Local hour three behind UTC: 22:00 on the 14th is 01:00 on the 15th in the expected values.
 */
const em = (hora: string) => Date.parse(`2026-03-14T${hora}:00-03:00`)

interface Parada {
  /** Minutos desde a primeira posição na casa. */
  ficou: number
  saiu?: boolean
  minimo?: number | null
  semTarefas?: boolean
}

describe('a posição', () => {
  const lugares = lugaresDaRota(rota, [])
  const saidas: SaidasPorConfirmar = new Map()
  // Only the latitude moves. A thousandth of a degree is about 111 metres, against the 100 metre
  // radius given to houses without a drawn fence.
  const passo = (passagens: readonly PassagemDaRota[], lat: number, hora: string, precisaoM = 10) =>
    comMarcas(marcasDaPosicao(passagens, lugares, { lat, lng: -43.2, precisaoM }, em(hora), saidas))(passagens)

  test('marca a chegada e a saída, em qualquer ordem, uma vez cada', () => {
    let passagens = passo(passagensNovas(rota), -22.91, '22:00')
    expect(passagens.map(p => !!p.chegadaEm)).toEqual([false, true, false])
    // Na beirada, ainda não saiu.
    passagens = passo(passagens, -22.9113, '22:03')
    // About 145 metres from the centre: outside the radius, but not far enough to count as an
    // exit.
    expect(passagens[1]!.saidaEm).toBeNull()
    // Lá dentro, uma leitura de antena: a saída que se marcasse não se desfazia.
    passagens = passo(passagens, -22.92, '22:04', 100)
    // More than a kilometre away, but with a precision of 100 metres the reading does not prove an
    // exit.
    expect(passagens[1]!.saidaEm).toBeNull()
    passagens = passo(passagens, -22.9, '22:05')
    // A single position closes house b and opens house a at the same instant.
    expect(passagens.map(p => [p.chegadaEm, p.saidaEm])).toEqual([
      ['2026-03-15T01:05:00.000Z', null],
      ['2026-03-15T01:00:00.000Z', '2026-03-15T01:05:00.000Z'],
      [null, null],
    ])
    // Coming back to a house already left changes nothing, as a passage with an exit is no longer
    // looked at.
    expect(passo(passagens, -22.91, '23:00')[1]).toEqual(passagens[1])
    expect(fimDaRota(passagens)).toBeNull()
    // The third house was never visited and would keep the round open, so it is cut off to see the
    // last exit become the end.
    expect(fimDaRota(passo(passagens, -22.95, '23:10').slice(0, 2))).toBe('2026-03-15T02:10:00.000Z')
  })

  test.each([
    ['quem só passou, com um sinal vermelho à porta', { ficou: 2, saiu: true }, []],
    ['quem ainda lá está há pouco', { ficou: 2 }, []],
    ['quem lá está há três minutos', { ficou: 3 }, ['chegadaEm']],
    ['quem saiu depois, com o telefone a dormir entretanto', { ficou: 20, saiu: true }, ['chegadaEm', 'saidaEm']],
    [
      'quem ficou o pouco que se pediu',
      { ficou: 2, saiu: true, minimo: 2, semTarefas: true },
      ['chegadaEm', 'saidaEm'],
    ],
    ['quem só tinha de passar', { ficou: 0, minimo: null, semTarefas: true }, ['chegadaEm']],
  ])('de %s grava-se %j: %j', (_, { ficou, saiu, minimo = 15, semTarefas }: Parada, campos) => {
    // The arrival is already waiting, and the question is whether the stay proves it. With tasks
    // three minutes are needed; without them the agreed minimum if smaller, so 2 agreed and 2
    // stayed is enough, and null needs none.
    const chegou = em('22:00')
    const agora = chegou + ficou * 60_000
    const passagens = passagensNovas({ ...rota, obrigacoes: semTarefas ? [] : rota.obrigacoes })
    const { guardar, esperam } = marcasAGuardar(
      saiu ? [{ localId: 'a', campo: 'saidaEm', em: new Date(agora).toISOString() }] : [],
      [{ localId: 'a', campo: 'chegadaEm', em: new Date(chegou).toISOString() }],
      { agora, minutos: minutosQueProvam(passagens, { permanenciaMinMin: minimo }) },
    )
    expect(guardar.map(({ campo }) => campo)).toEqual(campos)
    // An arrival goes on waiting only if it was not proved and he has not left. With an exit after
    // two minutes it is dropped, and the house stays unvisited.
    expect(esperam).toHaveLength(campos.length || saiu ? 0 : 1)
    const [passagem] = comMarcas(guardar)(passagens)
    expect(campos.every(campo => passagem![campo as 'saidaEm'])).toBe(true)
  })

  test('a casa sem posição na rota é reconhecida pela cerca que ganhou depois', () => {
    // The drawn fence comes back exactly as it is, with its own 40 metre radius instead of the
    // default.
    expect(lugares.has('c')).toBe(false)
    const geo = { lat: -22.95, lng: -43.2, raioM: 40, bloquearFora: false }
    expect(lugaresDaRota(rota, [{ id: 'c', geo } as never]).get('c')).toEqual(geo)
  })

  test.each([
    ['22:05', 15, 5],
    ['22:15', 15, null],
    ['22:05', null, null],
    [null, 15, null],
  ])('quem sai às %s, com mínimo de %s min, ficou pouco: %s', (saida, minimo, minutos) => {
    // Arrival is at 22:00 local time. Leaving at 22:15 makes exactly 15 minutes, which is not
    // short; without a minimum or an exit there is nothing to compare.
    const passagem = { chegadaEm: '2026-03-15T01:00:00.000Z', saidaEm: saida && new Date(em(saida)).toISOString() }
    expect(minutosDaParadaCurta(passagem, minimo)).toBe(minutos)
  })

  test('a trilha ganha um ponto a cada vinte segundos e guarda os últimos quinhentos', () => {
    // The interval must be exceeded: exactly 20 seconds asks for no point yet.
    expect([pedePonto(null, 0), pedePonto(0, 20_000), pedePonto(0, 20_001)]).toEqual([true, false, true])
    const ponto = (i: number) => ({ lat: 0, lng: 0, em: new Date(em('22:00') + i * 21_000).toISOString() })
    const trilha = Array.from({ length: 500 }, (_, i) => ponto(i))
    // Point 499 has the instant of the last one stored and is not repeated. Point 500 makes 501,
    // so the oldest falls off and the trail begins at point 1.
    const nova = trilhaCom({ trilha }, [ponto(499), ponto(500)])
    expect([nova.length, nova[0], nova.at(-1)]).toEqual([500, ponto(1), ponto(500)])
  })
})

test('a noite de uma rota vai até as seis da manhã, e a que se repete vale a partir do dia dela', () => {
  const nomes = (agora: number, execucoes: ExecucaoDaRota[] = [], mais: Partial<RotaDaNoite> = {}) =>
    rotasDaNoite([{ ...rota, ...mais }], execucoes, agora).map(r => [r.rota.id, r.execucao?.id ?? null])
  // 05:59 on the 15th, one minute before the night of the 14th ends.
  const madrugada = em('05:59') + 24 * 3_600_000
  expect(noiteDeAgora(madrugada)).toBe('2026-03-14')
  expect(nomes(madrugada)).toEqual([['r1', null]])
  // The 21st is a Saturday too, so it is the starting date that excludes the route. In the next
  // case no weekday is set, and it applies on its own date.
  expect(nomes(em('22:00'), [], { data: '2026-03-21' })).toEqual([])
  expect(nomes(em('22:00'), [], { diasSemana: [], data: '2026-03-14' })).toEqual([['r1', null]])
  expect(nomes(em('22:00'), [], { status: 'Inativa' })).toEqual([])
  // Quem ainda está na rua de manhã continua com a rota aberta.
  const aberta = {
    id: 'e1',
    rotaId: 'r1',
    data: '2026-03-14',
    iniciadaEm: '2026-03-15T03:00:00.000Z',
  } as ExecucaoDaRota
  // At 07:59 the night is over, and only the open run keeps the route in the list; with an end it
  // disappears.
  expect(nomes(madrugada + 2 * 3_600_000, [aberta])).toEqual([['r1', 'e1']])
  expect(nomes(madrugada + 2 * 3_600_000, [{ ...aberta, finalizadaEm: '2026-03-15T08:00:00.000Z' }])).toEqual([])
})

test('o caminho até uma casa se abre no aplicativo que o ambiente escolheu', () => {
  const lugar = { lat: -22.9, lng: -43.2 }
  expect(enderecoDoCaminho(lugar, 'https://guia.example/ul')).toBe(
    'https://guia.example/ul?ll=-22.9%2C-43.2&navigate=yes',
  )
  expect(enderecoDoCaminho(lugar, '')).toContain('destination=-22.9,-43.2')
})
