/*
 * Checks the crew's rules without a screen or a database: whose steps are shown, when a proof of
 * life is still owed, what an event keeps and how it reads, which face is refused, and how
 * failures and times are worded. Most cases start from one shared mission passed through
 * normalizarEscolta, and vary only the person, the event or the clock. No case changes that
 * mission, so they can run in any order.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test } from 'vitest'
import { marcasDaEscolta } from '../cliente/marcasDaEscolta'
import { duracaoEmSegundos, quandoFoi } from '../cliente/tempos'
import { normalizarEscolta } from '../escolta/normalizar'
import { montarEventoDeEscolta, rotuloDoEvento } from './eventoDeEscolta'
import { mensagemDoCampo } from './mensagemDoCampo'
import { passosDaSaida, passosDaVolta } from './passosDaMissao'
import { provaDeVidaPendente } from './provaDeVida'
import { recusaDoRosto } from './rostoLido'

const pessoa = (uid: string, papel: string, veiculoId: string) => ({
  uid,
  funcionarioId: uid,
  nome: uid,
  papel,
  veiculoId,
})
/**
 * The gaps are deliberate: v2 has no driver and no plate, only the chief has confirmed the
 * material, and only v1 has been inspected. The step lists below depend on each of these.
 */
const missao = normalizarEscolta(
  {
    status: 'em_rota',
    viaturas: [
      { veiculoId: 'v1', placa: 'AAA1A11' },
      { veiculoId: 'v2', nome: 'SUV' },
    ],
    equipe: [
      pessoa('chefe', 'chefe', 'v1'),
      pessoa('motorista', 'motorista', 'v1'),
      pessoa('carona', 'vigilante', 'v1'),
      pessoa('sozinho', 'vigilante', 'v2'),
    ],
    cautelaSaida: { chefe: { cargas: 3 } },
    vistorias: { v1: { retiradaId: 'x' } },
    pontos: [{ id: 'p1', nome: 'Pedágio' }],
    provaVida: { pendenteDesde: '2026-05-01T12:00:00.000Z', pendenteAte: '2026-05-01T12:05:00.000Z' },
  },
  'm',
)

// A tick marks a finished step. The passenger of v1 gets no inspection because that vehicle has a
// driver, while the one alone in v2 gets it for want of one. The tick on v1 shows for chief and
// driver alike, since an inspection belongs to the vehicle and not to the person.
test.each([
  ['ninguém da equipe', 'outro', [], []],
  [
    'o chefe vê todas as viaturas, e só ele inicia e encerra',
    'chefe',
    ['cautela✓', 'vistoria-v1✓', 'vistoria-v2', 'iniciar'],
    ['devolver', 'devolucao-v1', 'devolucao-v2', 'encerrar'],
  ],
  ['quem dirige cuida da sua', 'motorista', ['cautela', 'vistoria-v1✓'], ['devolver', 'devolucao-v1']],
  ['quem vai de carona, de nenhuma', 'carona', ['cautela'], ['devolver']],
  ['sem motorista escolhido, quem vai nela', 'sozinho', ['cautela', 'vistoria-v2'], ['devolver', 'devolucao-v2']],
])('os passos de cada um: %s', (_, uid, saida, volta) => {
  const ver = (passos: typeof passosDaSaida) => passos(missao, uid).map(({ id, feito }) => `${id}${feito ? '✓' : ''}`)
  expect([ver(passosDaSaida), ver(passosDaVolta)]).toEqual([saida, volta])
})

test('a prova de vida espera esta pessoa, e vale a hora do telefone até a do servidor chegar', () => {
  // Half a minute before the 12:05:00 deadline, which gives the 30 seconds expected below.
  const agora = Date.parse('2026-05-01T12:04:30Z')
  const bem = (em: string, criadoEm: unknown = null, uid = 'chefe') => ({
    tipo: 'estou_bem' as const,
    uid,
    em,
    criadoEm,
  })
  const pendente = (...eventos: ReturnType<typeof bem>[]) => provaDeVidaPendente(missao, eventos, 'chefe', agora)
  expect(pendente()).toMatchObject({ pendente: true, segundosRestantes: 30 })
  // An answer from before the request, or from a colleague, does not settle it; the person's own
  // answer after 12:00 does.
  expect(pendente(bem('2026-05-01T11:50:00Z')).pendente).toBe(true)
  expect(pendente(bem('2026-05-01T12:01:00Z', null, 'motorista')).pendente).toBe(true)
  expect(pendente(bem('2026-05-01T12:01:00Z')).pendente).toBe(false)
  // The phone says 09:00, before the request, but the server's 12:02 prevails and the answer
  // counts.
  expect(pendente(bem('2026-05-01T09:00:00Z', '2026-05-01T12:02:00Z')).pendente).toBe(false)
  // The count stays within the window: 0 an hour later, and 300 an hour earlier, the full five
  // minutes rather than more than an hour.
  expect(provaDeVidaPendente(missao, [], 'chefe', agora + 3_600_000).segundosRestantes).toBe(0)
  expect(provaDeVidaPendente(missao, [], 'chefe', agora - 3_600_000).segundosRestantes).toBe(300)
  expect(provaDeVidaPendente({ ...missao, status: 'encerrada' }, [], 'chefe', agora).pendente).toBe(false)
})

test('o evento leva só o que cabe, e se lê numa linha', () => {
  // One bad or oversized value for each rule: the latitude that is not a number becomes null, 12.6
  // rounds to 13, and 2000 letters are cut to 1000.
  const campos = {
    escoltaId: 'm',
    tipo: 'ocorrencia',
    lat: Number.NaN,
    precisaoM: 12.6,
    texto: 'x'.repeat(2000),
  } as const
  const evento = montarEventoDeEscolta(campos, { uid: 'u', nome: 'Ana Lima' })
  expect(evento).toMatchObject({ lat: null, precisaoM: 13, fotos: [], motivo: '' })
  expect(evento.texto).toHaveLength(1000)
  // The cast gets past the type check on purpose, to reach the refusal made at run time.
  expect(() => montarEventoDeEscolta({ escoltaId: 'm', tipo: 'festa' as never }, { uid: 'u' })).toThrow(
    'tipo de evento desconhecido: festa',
  )
  // The text is emptied so that the occurrence reads without a colon. A point no longer in the
  // mission falls back to "cumprido", and panic gives an empty line.
  const rotulo = (mais: object) => rotuloDoEvento({ ...evento, texto: '', ...mais }, missao)
  expect([
    rotulo({}),
    rotulo({ tipo: 'ponto', pontoId: 'p1' }),
    rotulo({ tipo: 'ponto', pontoId: 'sumiu' }),
    rotulo({ tipo: 'parada', motivo: 'banheiro' }),
    rotulo({ tipo: 'iniciada' }),
    rotulo({ tipo: 'panico' }),
  ]).toEqual([
    'Ocorrência — Ana',
    'Ponto de controle: Pedágio — Ana',
    'Ponto de controle: cumprido — Ana',
    'Parada: Banheiro — Ana',
    'Missão iniciada',
    '',
  ])
})

test('o rosto tem de ser o da pessoa, perto o bastante e com a foto', () => {
  const ana = { funcionarioId: 'a', nome: 'Ana' }
  const lido = { autorizadorId: 'a', nome: 'Ana', distancia: 0.3, fotoDataUrl: 'data:' }
  expect(recusaDoRosto(ana, lido)).toBe('')
  expect(recusaDoRosto(ana, { ...lido, autorizadorId: 'r', nome: 'Rui' })).toBe(
    'O rosto lido é de Rui, não de Ana. Peça para Ana olhar para a câmera.',
  )
  // A smaller distance means a closer face: 0.3 passes and 0.6 does not, even though the person is
  // the right one.
  expect(recusaDoRosto(ana, { ...lido, distancia: 0.6 })).toContain('com mais luz')
  expect(recusaDoRosto(ana, { ...lido, fotoDataUrl: '' })).toContain('guardar a foto')
})

// Without signal the error does not matter. With it, a dropped connection is known by its code or
// by its message, a server refusal keeps its own words, and an empty message gets the general
// phrase.
test.each([
  [new Error('x'), false, 'Sem internet agora. Isso precisa de sinal — tente de novo quando o sinal voltar.'],
  [new ErroDaNuvem('deadline-exceeded', 'demorou'), true, 'O sinal caiu no meio. Tente de novo.'],
  [new TypeError('Failed to fetch'), true, 'O sinal caiu no meio. Tente de novo.'],
  [new ErroDaNuvem('failed-precondition', 'Falta a foto: arma.'), true, 'Falta a foto: arma.'],
  [new Error(''), true, 'O servidor não respondeu. Tente de novo.'],
])('na rua, a falha se diz em palavras: %s', (erro, comSinal, frase) =>
  expect(mensagemDoCampo(erro, comSinal)).toBe(frase),
)

test('o que o cliente vê: a viatura só quando se sabe dela, e os tempos', () => {
  const lugar = { nome: 'Porto', endereco: 'Rua A', lat: -22, lng: -43 }
  const semMapa = { ...lugar, lat: null }
  // A place without latitude gets no marker, and neither does a vehicle whose position is unknown,
  // so only the origin is left.
  expect(marcasDaEscolta({ origem: lugar, destino: semMapa, posicao: null }).map(({ dica }) => dica)).toEqual([
    'Origem: Porto',
  ])
  expect([null, 59, 61].map(duracaoEmSegundos)).toEqual(['—', '59 s', '1 min 01 s'])
  // Noon in UTC reads 09:00 here, and the date appears only when it differs from the day given.
  expect([
    quandoFoi(''),
    quandoFoi('2026-05-01T12:00:00Z', '2026-05-01'),
    quandoFoi('2026-05-01T12:00:00Z', '2026-05-02'),
  ]).toEqual(['—', '09:00', '01/05 09:00'])
})
