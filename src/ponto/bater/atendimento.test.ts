/*
 * Exercises `identificar` by feeding it a sequence of face readings and checking the state that
 * builds up. Descriptors have a single number, so each expected distance can be worked out by
 * subtraction. The cases cover how many readings are needed, when the count restarts, who may
 * cover another post, and the wait between punches.
 */
import { expect, test } from 'vitest'
import { type Atendimento, INICIO, identificar, type QuemSeAtende } from './atendimento'

// Rostos de um número só: a distância é a diferença entre eles.
const ANA = 0
const BIA = 10
const CAIO = 20
const DORA = 30
/** É de outro posto, e parecida com a Ana. */
const EVA = -0.68
/**
 * The nearest known face is Dora's at 30, a distance of 69, so this reading matches nobody.
 */
const ESTRANHO = 99
const daqui = [
  { funcionarioId: 'ana', nome: 'Ana Lima', descriptor: [ANA] },
  { funcionarioId: 'bia', nome: 'Bia Reis', descriptor: [BIA] },
]
const deFora: QuemSeAtende['deFora'] = {
  rostos: [
    ...daqui,
    { funcionarioId: 'caio', nome: 'Caio Melo', descriptor: [CAIO] },
    { funcionarioId: 'dora', nome: 'Dora Paz', descriptor: [DORA] },
    { funcionarioId: 'eva', nome: 'Eva Luz', descriptor: [EVA] },
  ],
  // Everyone gets a refusal, but Caio's allows cover, which is why he needs three readings where
  // two at distance 0 are enough for Ana.
  recusa: id => ({ motivo: 'Outro posto.', podeCobrir: id === 'caio' }),
}

/**
 * Plays the part of the screen's loop: each step's changes are merged into the state that the next
 * reading sees. All readings share the same `agora`, and `quem` replaces the default people or
 * recent punches.
 */
function olhar(leituras: readonly (number | null)[], quem: Partial<QuemSeAtende> = {}, agora = 0) {
  let atendimento: Atendimento = INICIO
  const falhas: string[] = []
  for (const leitura of leituras) {
    // A null reading is a frame without a face. It resets only the state and the text line, so the
    // hits gathered so far survive.
    const rosto = leitura === null ? null : { descriptor: [leitura], capturaBoa: () => true }
    const { muda, falha } = identificar(atendimento, rosto, { daqui, deFora, recentes: new Map(), ...quem }, agora)
    atendimento = { ...atendimento, ...muda }
    if (falha) falhas.push(falha[1])
  }
  return { ...atendimento, falhas }
}

test.each([
  ['duas leituras na zona segura', [0.42, 0.42], 'ana'],
  ['duas fora dela não bastam', [0.43, 0.43], undefined],
  ['três bastam', [0.43, 0.43, 0.43], 'ana'],
  ['a última distância é que diz quantas', [0.45, 0.4], 'ana'],
  ['um quadro vazio não zera a conta', [ANA, null, ANA], 'ana'],
  ['outra pessoa zera', [ANA, BIA, ANA], undefined],
  ['um estranho zera', [ANA, ESTRANHO, ANA], undefined],
  ['a cobertura pede uma a mais', [CAIO, CAIO], undefined],
  ['e com ela passa', [CAIO, CAIO, CAIO], 'caio'],
  ['quem não pode cobrir nunca passa', [DORA, DORA, DORA, DORA], undefined],
])('%s', (_, leituras, quem) => expect(olhar(leituras).pessoa?.id).toBe(quem))

test('quem é de outro posto, e se parece com alguém daqui, não bate por ele', () => {
  // This gives -0.42: 0.42 from Ana, a distance at which two readings would identify her, but only
  // 0.26 from Eva.
  const aDaEva = EVA + 0.26
  const { pessoa, linha } = olhar([aDaEva, aDaEva, aDaEva])
  expect([pessoa, linha]).toEqual([undefined, 'Eva: não liberado neste relógio'])
})

test('quem ficou com duas fichas bate com a deste posto, ainda que a foto da outra se pareça mais', () => {
  const outraFicha = { funcionarioId: 'ana-2', nome: 'ANA LIMA', descriptor: [ANA - 0.3] }
  const comAOutra = { deFora: { ...deFora!, rostos: [...daqui, outraFicha] } }
  // At -0.2 the other record is 0.1 away and Ana's own 0.2, yet hers must win.
  expect(olhar([-0.2, -0.2], comAOutra).pessoa?.id).toBe('ana')
})

test('só a leitura de quem é daqui fica para aprender', () => {
  // 9.8 is the distance from the reading 0.2 to Bia at 10, the nearest other person.
  expect(olhar([0.2, 0.2]).paraAprender).toMatchObject({ prestadorId: 'ana', distanciaOutraPessoa: 9.8 })
  expect(olhar([CAIO, CAIO, CAIO])).toMatchObject({ pessoa: { cobertura: true }, paraAprender: undefined })
})

test.each([
  ['quem não é liberado', false, 'Dora: não liberado neste relógio', 'nao_liberado_neste_relogio'],
  ['quem chega a um relógio sem hora', true, 'Dora: ponto não batido', 'relogio_ilegivel'],
])('%s ouve o porquê, e a central conta uma falha só', (_, semHora, linha, falha) => {
  const recusa = { motivo: 'O porquê.', podeCobrir: false, semHora }
  // The second and third readings both end in refusal, but the third finds Dora already named in
  // `naoLiberado` and adds no failure.
  expect(olhar([DORA, DORA, DORA], { deFora: { ...deFora!, recusa: () => recusa } })).toMatchObject({
    linha,
    naoLiberado: { nome: 'Dora', motivo: 'O porquê.' },
    falhas: [falha],
  })
})

test('quem acabou de bater espera um minuto', () => {
  // Ana punched at 1,000 ms: at 60,999 only 59,999 ms have passed and she waits, while at 61,000
  // the full 60,000 have passed.
  const recentes = new Map([['ana', 1_000]])
  expect(olhar([ANA, ANA], { recentes }, 60_999)).toMatchObject({
    estado: 'scanning',
    linha: 'Ponto recente — aguarde',
  })
  expect(olhar([ANA, ANA], { recentes }, 61_000).estado).toBe('liveness')
})
