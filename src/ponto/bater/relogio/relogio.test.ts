/*
 * Pins down who may clock in on a device, whom the covering question offers and where a beat is
 * posted. The base snapshot comes from `relogioDeTeste`, and a case overrides just the fields it
 * is about. Lotações, published shifts and past beats are the sources set against each other here,
 * since a person can belong by one and be refused by another. The instant is handed to the
 * functions under test as a number, so the cases do not depend on the day they run.
 */
import { expect, test } from 'vitest'
import { batidasDoTexto } from '../../frequencia/paraTestes'
import type { Ponto } from '../../tipos'
import { turnoDeQuemBate } from '../turnoDeQuemBate'
import { escalado, lotado, relogioDeTeste } from './paraTestes'
import { lancamentoDaBatida, quemBateAgora, quemFaltaAgora, type Relogio, recusaNoRelogio } from './relogio'

const ONTEM = '2026-03-09'
const HOJE = '2026-03-10'
/**
 * The offset is written out so that the instant is 11:00 UTC whatever zone the test machine is in.
 */
const AGORA = Date.parse(`${HOJE}T08:00:00-03:00`)
const { aparelho, escalas } = relogioDeTeste()
/**
 * Spreads the default device so that its id and posts stay the same and only the flag differs.
 */
const DE_TODOS = { aparelho: { ...aparelho, aceitaEmpresaToda: true } }
/**
 * A covering choice that names nobody as absent, and carries no `dia`: the day then has to come
 * from the entry beat or from the clock.
 */
const EXTRA = { postoId: 'portaria', noLugarDeId: null, noLugarDeNome: null }
const OUTRO_POSTO = 'Sua lotação é em Loja, e este relógio não atende esse posto'

/**
 * The entry goes into both lists because they answer different questions: the device's list tells
 * which coverage was declared, the per-person list whether the shift is still running. With ONTEM
 * and 22:00, `data` becomes 01:00 UTC of the 10th while `cobertura.dia` stays on the 9th, so the
 * two days must not be confused.
 */
function cobriu(dia: string, hora: string): Partial<Relogio> {
  const entrada: Ponto = {
    id: 'b',
    funcionarioId: 'caio',
    tipo: 'Entrada',
    dispositivoId: 'r1',
    data: new Date(`${dia}T${hora}:00-03:00`).toISOString(),
    cobertura: { origem: 'relogio', dia, ...EXTRA },
  }
  return { batidasDoAparelho: [entrada], batidasDe: new Map([['caio', [entrada]]]) }
}

/**
 * Bia's lotação is in another post, yet it names `r1`; that alone reserves the device for her and
 * shuts out Ana, who does belong to the post.
 */
const RESERVADO = { escalas: [...escalas, lotado('bia', 'loja', { dispositivosPermitidos: ['r1'] })] }
const ZERADO = { escalas: [lotado('caio', 'loja', { escalaZerada: [{ id: 'z', inicio: ONTEM }] })] }
const RECUSADA = escalado('caio', HOJE, { coberturaDoRelogio: { situacao: 'recusada' } })

// The last column is null for someone accepted, or a fragment of the refusal text. `motivo && …`
// passes the null straight to `toEqual`; a text becomes a refusal with `podeCobrir: false`. Two
// rows mark the limit of yesterday's coverage at 08:00: an entry at 22:00 still counts, ten hours
// on, while one at 08:00 the day before no longer does.
test.each<[string, string, Partial<Relogio>, string | null]>([
  ['é do posto', 'ana', {}, null],
  ['é do cliente de um relógio sem postos', 'ana', { aparelho: { id: 'r1', clienteId: 'shopping' } }, null],
  ['é de outro posto', 'caio', {}, OUTRO_POSTO],
  ['saiu do posto', 'ana', { escalas: [lotado('ana', 'portaria', { status: 'Inativo' })] }, 'não tem lotação ativa'],
  [
    'só bate noutro',
    'ana',
    { escalas: [lotado('ana', 'portaria', { dispositivosPermitidos: ['r2'] })] },
    'outro aparelho',
  ],
  ['reservou o relógio', 'bia', RESERVADO, null],
  ['é do posto de um relógio reservado', 'ana', RESERVADO, 'reservado a outra pessoa'],
  ['cobre num relógio reservado', 'caio', { ...RESERVADO, ...cobriu(HOJE, '07:00') }, 'reservado a outra pessoa'],
  ['foi escalado aqui', 'caio', { turnos: [escalado('caio', HOJE)] }, null],
  ['foi escalado aqui ontem', 'caio', { turnos: [escalado('caio', ONTEM)] }, OUTRO_POSTO],
  ['foi escalado como diarista', 'caio', { turnos: [escalado('caio', HOJE, { vinculo: 'freelancer' })] }, OUTRO_POSTO],
  ['foi escalado com a escala zerada', 'caio', { ...ZERADO, turnos: [escalado('caio', HOJE)] }, OUTRO_POSTO],
  ['já entrou como cobertura', 'caio', cobriu(HOJE, '07:00'), null],
  ['virou a noite cobrindo', 'caio', cobriu(ONTEM, '22:00'), null],
  ['cobriu ontem de dia', 'caio', cobriu(ONTEM, '08:00'), OUTRO_POSTO],
  ['teve a cobertura recusada', 'caio', { ...cobriu(HOJE, '07:00'), turnos: [RECUSADA] }, OUTRO_POSTO],
  ['está afastado, num relógio de todos', 'caio', { ...DE_TODOS, ...ZERADO }, 'Sua escala está zerada hoje'],
  ['é diarista', 'caio', { ...DE_TODOS, escalas: [lotado('caio', 'loja', { tipoJornada: 'Freelancer' })] }, 'Diarista'],
])('quem %s', (_, pessoa, campos, motivo) =>
  expect(recusaNoRelogio(relogioDeTeste(campos), pessoa, AGORA)).toEqual(
    motivo && { podeCobrir: false, motivo: expect.stringContaining(motivo) },
  ),
)

test('quem foi escalado hoje, num relógio que perdeu a hora e está em ontem, ouve que é preciso acertá-lo', () => {
  const relogio = relogioDeTeste({ ...DE_TODOS, turnos: [escalado('caio', HOJE)] })
  // Exactly 24 hours back, so the device believes it is 08:00 on the 9th and Caio's shift on the
  // 10th does not count yet.
  const ontem = AGORA - 24 * 3_600_000
  expect(recusaNoRelogio(relogio, 'caio', ontem, true)).toEqual({
    semHora: true,
    podeCobrir: false,
    motivo: expect.stringContaining('acertar a data e a hora'),
  })
  // Ana belongs to the post by her lotação, which does not hang on the date, so a wrong clock must
  // not stop her.
  expect(recusaNoRelogio(relogio, 'ana', ontem, true)).toBeNull()
})

// Of the four published, Bia is asking, Caio has a 07:00 entry and Dora is a freelancer, which
// leaves Ana. She also has a lotação in the doca but must show up once, under her published shift.
// Seven of the ten from the doca then fill the list: 1 + 7 = 8.
test('a pergunta oferece até oito dos que faltam: nem diaristas, nem quem já bateu, nem quem pergunta', () => {
  const turnos = [
    ...['ana', 'caio', 'bia'].map(id => escalado(id, HOJE)),
    escalado('dora', HOJE, { vinculo: 'freelancer' }),
  ]
  const naDoca = Array.from({ length: 10 }, (_, i) => lotado(`d${i}`, 'doca'))
  const relogio = relogioDeTeste({
    ...cobriu(HOJE, '07:00'),
    aparelho: { ...aparelho, postosIds: ['doca'] },
    escalas: [lotado('ana', 'doca'), ...naDoca],
    turnos,
  })
  const [primeira, ...outros] = quemFaltaAgora(relogio, 'bia', AGORA)
  expect(primeira).toMatchObject({ funcionarioId: 'ana', postoNome: 'Portaria', horario: '08:00–17:00' })
  expect(outros.map(({ funcionarioId }) => funcionarioId).join()).toBe('d0,d1,d2,d3,d4,d5,d6')
})

// At 00:10 on the 10th, the 19:00–07:00 night still belongs to the 9th, both for Bia's published
// shift and for Dora's lotação, while Ana's day is already the 10th. At 18:50, ten minutes before
// the next night starts, Dora's day has moved on to the 10th.
test('depois da meia-noite, a cobertura é da noite em que o outro faltou', () => {
  const daNoite = (id: string) => lotado(id, 'doca', { horaEntrada: '19:00', horaSaida: '07:00' })
  const relogio = relogioDeTeste({
    aparelho: { ...aparelho, postosIds: ['doca'] },
    escalas: [lotado('ana', 'doca'), daNoite('dora')],
    turnos: [escalado('bia', ONTEM, { horario: '19:00–07:00' })],
  })
  const diasAs = (hora: string) =>
    quemFaltaAgora(relogio, 'caio', Date.parse(`${HOJE}T${hora}-03:00`)).map(({ funcionarioId, dia }) => [
      funcionarioId,
      dia,
    ])
  expect(diasAs('00:10:00')).toEqual([
    ['bia', ONTEM],
    ['ana', HOJE],
    ['dora', ONTEM],
  ])
  expect(diasAs('18:50:00')).toContainEqual(['dora', HOJE])
  // The day picked in the question must win over the day of the clock, which at 08:00 is already
  // the 10th.
  const escolha = { ...EXTRA, dia: ONTEM }
  expect(lancamentoDaBatida(relogio, 'caio', AGORA, { escolha }).campos.cobertura).toMatchObject({ dia: ONTEM })
  // A quem sai de manhã, a pergunta pode voltar: a noite é a mesma, e não mais um turno.
  const [entrada] = cobriu(ONTEM, '22:00').batidasDoAparelho!
  // `EXTRA` has no day of its own, so the 9th can only come from the coverage stored in the 22:00
  // entry.
  const aoSair = lancamentoDaBatida(relogio, 'caio', AGORA, { tipo: 'Saída', escolha: EXTRA, entrada })
  expect(aoSair.campos.cobertura).toMatchObject({ dia: ONTEM })
})

const NA_PORTARIA = { postoId: 'portaria', clienteId: 'shopping', clienteNome: 'Shopping' }

// `toEqual` compares the whole of `campos`, so a `foraDaEscala: true` that slips in fails the rows
// that do not list it. In the third row Caio is absent from the published shifts, but his running
// coverage keeps the mark away. In the last, 08:00 falls in the 08:00–12:00 lotação and not in the
// 13:00–17:00 one, so the doca is chosen.
test.each<[string, string, Partial<Relogio>, object]>([
  ['sem ninguém publicado', 'ana', {}, NA_PORTARIA],
  ['fora dos publicados', 'ana', { turnos: [escalado('bia', HOJE)] }, { ...NA_PORTARIA, foraDaEscala: true }],
  ['de quem já cobre', 'caio', { ...cobriu(HOJE, '07:00'), turnos: [escalado('bia', HOJE)] }, NA_PORTARIA],
  [
    'num relógio de dois clientes',
    'caio',
    { aparelho: { ...aparelho, postosIds: ['portaria', 'loja'] } },
    { postoId: 'loja', clienteId: 'lojista', clienteNome: 'Lojista S.A.' },
  ],
  [
    'de quem trabalha em dois postos do relógio, no da hora',
    'ana',
    {
      aparelho: { ...aparelho, postosIds: ['doca'] },
      escalas: [
        lotado('ana', 'portaria', { tipoJornada: '5x2', horaEntrada: '13:00', horaSaida: '17:00' }),
        lotado('ana', 'doca', { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00' }),
      ],
    },
    { ...NA_PORTARIA, postoId: 'doca' },
  ],
])('o lançamento da batida %s', (_, pessoa, campos, esperado) =>
  expect(lancamentoDaBatida(relogioDeTeste(campos), pessoa, AGORA).campos).toEqual({
    dispositivoId: 'r1',
    dispositivoNome: 'Relógio',
    ...esperado,
  }),
)

test('quem entrou aqui acaba o turno aqui, no posto da entrada, ainda que o RH o tenha mudado entretanto', () => {
  // The exit at 07:30 comes before AGORA, so including it or leaving it out decides whether the
  // shift is open at 08:00.
  const [entrada, saida] = batidasDoTexto('E06:00 S07:30', HOJE).map(
    (batida): Ponto => ({ ...batida, funcionarioId: 'caio', dispositivoId: 'r1', postoId: 'portaria' }),
  )
  const comTurno = relogioDeTeste({ batidasDoAparelho: [entrada!], turnos: [escalado('bia', HOJE)] })
  const reservado = { ...comTurno, ...RESERVADO }
  // The refusal and the list of people must agree: someone accepted by one and missing from the
  // other could not clock out.
  expect(
    [comTurno, reservado].map(r => [recusaNoRelogio(r, 'caio', AGORA), quemBateAgora(r, AGORA).has('caio')]),
  ).toEqual([
    [null, true],
    [null, true],
  ])
  // Bia is published today and Caio is not, yet `toMatchObject` is given the entry's post: the
  // open shift outweighs his lotação in the loja.
  expect(lancamentoDaBatida(comTurno, 'caio', AGORA, { tipo: 'Saída', entrada })).toMatchObject({
    cobrindo: false,
    campos: { dispositivoId: 'r1', dispositivoNome: 'Relógio', ...NA_PORTARIA },
  })
  // With the exit in place there is no open shift left, and the usual refusal for another post
  // applies again.
  const acabou = relogioDeTeste({ batidasDoAparelho: [saida!, entrada!] })
  expect(recusaNoRelogio(acabou, 'caio', AGORA)?.motivo).toContain(OUTRO_POSTO)
})

test('o ponto livre não vale para quem cobre', () => {
  const relogio = relogioDeTeste({ escalas: [lotado('caio', 'loja', { pontoLivre: true })] })
  // The same person and instant give both answers; only the choice of a post to cover turns
  // `emTransito` off, so the covered post's fence counts.
  expect(lancamentoDaBatida(relogio, 'caio', AGORA).emTransito).toBe(true)
  expect(lancamentoDaBatida(relogio, 'caio', AGORA, { escolha: EXTRA })).toMatchObject({
    emTransito: false,
    cobrindo: true,
    campos: { postoId: 'portaria', foraDaEscala: true, cobertura: { origem: 'relogio', dia: HOJE, ...EXTRA } },
  })
})

test('um turno lançado num dia que ainda não chegou não trava os botões de hoje', () => {
  // The shift on the 20th is complete and later than AGORA; taken as the latest one, it would hide
  // the 07:00 entry that is still waiting for its exit.
  const batidas = [...batidasDoTexto('E07:00', HOJE), ...batidasDoTexto('E08:00 S17:00', '2026-03-20')]
  expect([...turnoDeQuemBate(batidas, [], AGORA).habilitados]).toEqual(['Saída Almoço', 'Saída'])
})
