/*
 * Pins down the weekly hours check, its wording in the verdict, and the emergency releases that
 * can lift its block. The weekly cases share a Monday, 2027-01-04, as the current day and a
 * 40-hour schedule at posto A, so a case states just what it changes. The release cases start from
 * one verdict with two blocks and one valid release, and vary that release field by field.
 */
import { describe, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { aplicarLiberacoes, textoDaValidade } from './liberacoes'
import type { LotacaoConferida } from './periodosDeTrabalho'
import { semanaAntesEDepois, semanaComOsAtos } from './semana'
import { validarLiberacao } from './validarLiberacao'
import { montarVeredicto } from './veredicto'
import { veredictoDaSemana } from './veredictoDaSemana'

const hojeISO = '2027-01-04'
/**
 * Nine hours less a presumed one-hour break leave 8h a day, 40h from Monday to Friday. That is 2h
 * under the 42h limit the cases below play against.
 */
const QUARENTA_HORAS: LotacaoConferida = { postoId: 'A', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
/**
 * Starting on Monday the 4th, it works on the 4th, 6th, 8th and 10th: four days of 11h net, or
 * 44h. The following week has three such days, 33h.
 */
const PLANTAO: LotacaoConferida = { ...QUARENTA_HORAS, tipoJornada: '12x36', diaBase: hojeISO, horaSaida: '20:00' }

/**
 * The calls in the table below run while the tests are being collected, so an exception here fails
 * the file and not a single case. Fields in resto replace the defaults, hojeISO included.
 */
const comOTurno = (dataISO: string, horario: string, resto: Partial<Parameters<typeof semanaComOsAtos>[0]> = {}) =>
  semanaComOsAtos({
    atos: [{ dataISO, horario, postoId: 'A' }],
    escalas: [QUARENTA_HORAS],
    turnos: [],
    hojeISO,
    ...resto,
  })

// In the last case Monday's 8h are dropped and Sunday's 8h added, so the calendar week stays at
// 40h. The seven days from the 5th to the 11th take in the next Monday as well and reach 48h,
// which is why the window warns and the week does not.
test.each([
  ['no limite exato', comOTurno('2027-01-09', '08:00–10:00'), { comAtoMin: 42 * 60, modo: null }],
  ['um minuto acima', comOTurno('2027-01-09', '08:00–10:01'), { pela: 'semana', modo: 'trava' }],
  ['só confirmando o previsto', comOTurno('2027-01-05', '08:00–17:00'), { comAtoMin: 40 * 60 }],
  [
    'de férias na segunda',
    comOTurno('2027-01-09', '08:00–17:00', { ausentes: new Set([hojeISO]) }),
    { comAtoMin: 40 * 60 },
  ],
  ['sem hora de saída', comOTurno('2027-01-09', '08:00–'), { semHorario: true, excede: false }],
  [
    'já acima, sem piorar',
    comOTurno(hojeISO, '08:00–20:00', { escalas: [PLANTAO] }),
    { comAtoMin: 44 * 60, excede: false },
  ],
  [
    'antes da trava',
    comOTurno('2026-12-05', '08:00–17:00', { hojeISO: '2026-12-01' }),
    { porqueAviso: 'antes-da-trava' },
  ],
  [
    'na semana em que o limite muda',
    comOTurno('2026-12-19', '08:00–11:00'),
    { limiteHoras: 42, porqueAviso: 'virada' },
  ],
  [
    'só em sete dias seguidos',
    comOTurno('2027-01-10', '08:00–17:00', { ausentes: new Set([hojeISO]) }),
    { pela: 'janela', modo: 'aviso' },
  ],
])('a semana %s', (_, semana, esperado) => expect(semana).toMatchObject(esperado))

test('a trava diz a conta inteira', () =>
  expect(veredictoDaSemana(comOTurno('2027-01-09', '08:00–17:00'), 'Ana').bloqueios[0]).toMatch(
    /^Ana passa de 42 h na semana de 04\/01 a 10\/01: 40h → 48h com este turno, 6h acima do limite \(hora extra\).* Escalar assim exige liberação/,
  ))

// The pattern alone gives 44h, which is excused down to a warning. Working the 5th too makes 55h,
// and the second posto makes 84h; both exceed what the plantão gives by itself, so they block.
test.each([
  ['sozinho, só avisa', [PLANTAO], 'aviso'],
  ['com um dia a mais, trava', [{ ...PLANTAO, diasAjustados: [{ data: '2027-01-05', trabalha: true }] }], 'trava'],
  ['somado a outro posto, trava', [PLANTAO, { ...QUARENTA_HORAS, postoId: 'B' }], 'trava'],
])('a semana longa de um plantão novo: %s', (_, depois, modo) => {
  // Fourteen days cover both the 44h week and the 33h week of the pattern.
  const dias = Array.from({ length: 14 }, (_, i) => somarDias(hojeISO, i))
  expect(semanaAntesEDepois({ dias, antes: [], depois, turnos: [], hojeISO })?.modo).toBe(modo)
})

describe('liberação de emergência', () => {
  const AGORA = '2027-01-04T12:00:00.000Z'
  // The validity is exactly 72 hours after AGORA. The validation cases accept it and refuse one
  // minute more, so moving either instant changes what they test.
  const LIGADA = {
    escopo: 'posto' as const,
    alvoId: 'A',
    motivo: 'Enchente no bairro',
    porNome: 'Marta',
    regras: ['semana-acima-do-limite'],
    valeAte: '2027-01-07T12:00:00.000Z',
  }
  const barrado = montarVeredicto({
    bloqueios: [
      { id: 'semana-acima-do-limite', texto: 'Passa.' },
      { id: 'escalado-em-atestado', texto: 'Atestado.' },
    ],
  })
  const aplicar = (campos: object) =>
    aplicarLiberacoes(barrado, [{ ...LIGADA, ...campos }], AGORA, { postoId: 'A', clienteId: 'c' })

  // The release names both rules, yet the atestado block stays: being listed in regras is not
  // enough, the rule must also pass podeLiberar.
  test('solta a trava que nomeia e nunca a do atestado', () =>
    expect(aplicar({ regras: ['semana-acima-do-limite', 'escalado-em-atestado'] })).toMatchObject({
      bloqueios: ['Atestado.'],
      liberados: [{ id: 'semana-acima-do-limite', porNome: 'Marta' }],
      avisos: [
        'LIBERADO POR EMERGÊNCIA — Passa. Autorizado por Marta: "Enchente no bairro". A regra continua valendo; fica registrado.',
      ],
    }))

  // A target id is compared within its own scope: A is the posto, so with escopo cliente it does
  // not match client c.
  test.each([
    [{ escopo: 'cliente', alvoId: 'c' }, 1],
    [{ escopo: 'global', alvoId: null }, 1],
    [{ alvoId: 'B' }, 0],
    [{ escopo: 'cliente', alvoId: 'A' }, 0],
    [{ cancelada: true }, 0],
    [{ valeAte: AGORA }, 0],
  ])('com %j, solta %i', (campos, quantas) => expect(aplicar(campos).liberados).toHaveLength(quantas))

  // The expected fields are compared in order, so the sequence in which validarLiberacao reports
  // its errors is part of the test.
  test.each([
    [{}, []],
    [{ valeAte: '2027-01-07T12:01:00.000Z' }, ['validade']],
    [
      { motivo: 'urgente', regras: ['menor-de-18'], alvoId: null, valeAte: AGORA },
      ['motivo', 'regras', 'escopo', 'validade'],
    ],
  ])('o pedido %j erra em %j', (campos, erros) =>
    expect(validarLiberacao({ ...LIGADA, ...campos }, AGORA).map(({ campo }) => campo)).toEqual(erros),
  )

  // 02:30 UTC on the 5th is 23:30 on the 4th in the business time zone, the same day as AGORA
  // there.
  test('a validade se diz no relógio do negócio', () =>
    expect(textoDaValidade('2027-01-05T02:30:00.000Z', AGORA)).toBe('vale até hoje às 23:30'))
})
