/*
 * Checks two reviews made on leaves: the patterns worth pointing out in an atestado, and the
 * deadline for reporting a work accident. The pattern tests vary one leave and its context, then
 * compare the full list of texts, so an extra warning fails as much as a missing one. The CAT
 * tests go from a single accident to chains of leaves, where the question is whether a later leave
 * belongs to the same accident.
 */
import { expect, test } from 'vitest'
import { diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import { type AtestadoOlhado, type ContextoDosPadroes, padroesDoAtestado } from './padroesDoAtestado'
import { prazosDaCat } from './prazosDaCat'
import { catsPorEmitir, type RegistrosDosAfastamentos } from './prazosDosAfastamentos'

/**
 * The grupoId is the start date, so leaves with different dates are different launches.
 */
const um = (de: string, resto: Partial<AtestadoOlhado> = {}) => ({
  grupoId: de,
  motivo: 'atestado',
  de,
  dias: 1,
  ...resto,
})
const SEGUNDA = um('2025-11-17')
/**
 * A Friday, a Monday and a Wednesday: two touch a weekend and the last does not.
 */
const [SEXTA, OUTRA_SEGUNDA, QUARTA] = [um('2025-06-06'), um('2025-05-05'), um('2025-04-02')] as const
const aosDomingos = (dia: string) => diaDaSemana(dia) === 0
const SABADO_E_SEGUNDA = [um('2025-06-07'), OUTRA_SEGUNDA]

// With Sundays off, a one-day leave touches the rest day on a Saturday or a Monday, two of six
// working days, hence the 33% expected by chance. On 12x36 every working day touches a rest day,
// so nothing is said. A paper issued the next day is normal for a night shift, and a leave of
// hours still counts towards its professional.
test.each<[string, AtestadoOlhado, Partial<ContextoDosPadroes>, string[]]>([
  ['3 de 4 nas pontas', SEGUNDA, { outros: [SEXTA, OUTRA_SEGUNDA, QUARTA] }, ['3 dos 4 atestados curtos']],
  ['o recusado não conta', SEGUNDA, { outros: [SEXTA, { ...OUTRA_SEGUNDA, situacao: 'recusado' }] }, []],
  [
    'feriado e férias',
    um('2025-11-21'),
    { ehFeriado: dia => (dia === '2025-11-20' ? 'Consciência Negra' : null), emFerias: dia => dia > '2025-11-21' },
    ['Encosta no feriado de 20/11/2025 (Consciência Negra).', '(começam em 22/11/2025)'],
  ],
  ['emitido depois', { ...SEGUNDA, emitidoEm: '2025-11-18' }, {}, ['emitido em 18/11/2025']],
  ['quem vira a noite', { ...SEGUNDA, emitidoEm: '2025-11-18' }, { turnoNoturno: true }, []],
  [
    'colados na folga',
    SEGUNDA,
    { outros: SABADO_E_SEGUNDA, folgaDaEscala: aosDomingos },
    ['3 dos 3 atestados dos últimos 12 meses encostam na folga da escala (por acaso, nesta escala, seriam uns 33%)'],
  ],
  [
    'no 12x36 tudo encosta',
    SEGUNDA,
    { outros: [um('2025-11-01'), um('2025-06-10')], folgaDaEscala: dia => diasEntre(dia, '2025-11-18')! % 2 === 0 },
    [],
  ],
  [
    'o de horas',
    { ...SEGUNDA, horas: {} },
    { outros: [SEXTA, OUTRA_SEGUNDA], emFerias: () => true, profissionalDe: () => 'x' },
    ['São 3 atestados deste profissional'],
  ],
  ['frequentes', um('2025-11-19'), { outros: [um('2025-10-01'), um('2025-09-02')] }, ['3 atestados de dia inteiro']],
  ['de mais de um ano', um('2024-11-18'), { outros: [SEXTA, OUTRA_SEGUNDA], profissionalDe: () => 'x' }, []],
])('padrões: %s', (_, atestado, contexto, trechos) =>
  expect(padroesDoAtestado(atestado, { hoje: '2025-12-01', ...contexto }).map(({ texto }) => texto)).toEqual(
    trechos.map(trecho => expect.stringContaining(trecho)),
  ),
)

// The accident is on Wednesday 19/11 and the 20th is a holiday, so the next working day is the
// 21st. A death makes it immediate. The second accident has an impossible date and must give no
// entry.
test.each([
  ['2025-11-21', {}, 'no-prazo', 'a CAT vence em 21/11/2025'],
  ['2025-11-22', {}, 'atrasada', 'o prazo era 21/11/2025'],
  ['2025-11-19', { obito: true }, 'no-prazo', 'IMEDIATA'],
  ['2025-11-30', { catEmitidaEm: '2025-11-21' }, 'emitida', 'dentro do prazo'],
  ['2025-11-30', { catEmitidaEm: '2025-11-24' }, 'emitida', 'depois do prazo, que era 21/11/2025'],
])('a CAT de um acidente na véspera do feriado, em %s, com %j', (hoje, resto, situacao, trecho) =>
  expect(
    prazosDaCat({
      hoje,
      acidentes: [
        { funcionarioId: 'ana', de: '2025-11-19', ...resto },
        { funcionarioId: 'bia', de: '2025-02-30' },
      ],
    }),
  ).toMatchObject([{ situacao, oQue: expect.stringContaining(trecho) }]),
)

/**
 * First day, last day and CAT date. Days count from 31 August, so 10 is 10/09 and 40 is 10/10.
 */
const ACIDENTE = [10, 24, '2025-09-11'] as const
/**
 * Covers days 25 to 39, exactly the gap between a leave ending on 24 and one starting on 40.
 */
const NO_INSS = {
  id: 'z',
  funcionarioId: 'ana',
  motivo: 'inss-acidente',
  inicio: '2025-09-25',
  fim: '2025-10-09',
} as const

/**
 * The death is on the first day of the accident leave, which brings the deadline from 11/09 to
 * 10/09.
 */
const MORREU = {
  id: 'ana',
  nome: 'Ana',
  desligamentoEm: '2025-09-10',
  motivoDesligamento: 'morte-do-empregado',
}

// Leaves that touch, directly or through the INSS period, are one accident and need one CAT, on
// whichever leave it was recorded. A free day breaks the chain: after 24, a leave from 26/09, a
// Friday, owes its own CAT by Monday 29/09.
test.each<[string, (readonly [number, number, string?])[], Partial<RegistrosDosAfastamentos>, string[]]>([
  ['a prorrogação é o mesmo acidente', [ACIDENTE, [25, 30]], {}, []],
  [
    'a CAT pode estar no segundo atestado',
    [
      [10, 24],
      [25, 30, '2025-09-11'],
    ],
    {},
    [],
  ],
  [
    'sem CAT, cobra-se uma vez, do primeiro dia',
    [
      [10, 24],
      [25, 30],
    ],
    {},
    ['2025-09-11'],
  ],
  ['com o INSS no meio', [ACIDENTE, [40, 45]], { zerados: [NO_INSS] }, []],
  ['outro acidente, dias depois, tem a sua', [ACIDENTE, [26, 30]], {}, ['2025-09-29']],
  ['de quem morreu nele, comunica-se no mesmo dia', [[10, 10]], { fichas: [MORREU] }, ['2025-09-10']],
])('a CAT de quem fica ferido muito tempo: %s', (_, lancados, registros, prazos) => {
  // One record per day, grouped by launch. The CAT date goes on the first day of each launch
  // alone.
  const ausencias = lancados.flatMap(([de, ate, catEmitidaEm]) =>
    Array.from({ length: ate - de + 1 }, (_, i) => ({
      id: `${de + i}`,
      grupoId: `g${de}`,
      funcionarioId: 'ana',
      data: somarDias('2025-08-31', de + i),
      status: 'Atestado',
      motivo: 'acidente-trabalho',
      ...(i === 0 && { catEmitidaEm }),
    })),
  )
  // The case's own records are spread last, so they replace the empty defaults.
  const todos = { hoje: '2025-12-01', ausencias, zerados: [], acompanhamentos: [], ...registros }
  expect(catsPorEmitir(todos, []).map(({ venceEm }) => venceEm)).toEqual(prazos)
})
