/*
 * Checks the batch preview on made-up data: how each day is classified, how days of two postings
 * add up, and why a person is left out as a whole. A helper supplies an ordinary worker and week,
 * and each case overrides only what it needs. The last test covers the period shortcuts.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Lotacao } from '@/escalas/tipos'
import { atalhosDoPeriodo } from '../periodoDoLote'
import { type PedidoDaPrevia, previaDoLote } from './previaDoLote'

/**
 * Ids follow the position (r0, r1), and the record's own fields are spread last, so a case can
 * replace the id or the person.
 */
const dela = <T>(...registros: object[]) => registros.map((r, i) => ({ id: `r${i}`, funcionarioId: 'ana', ...r }) as T)
const COMERCIAL = { status: 'Ativo', postoId: 'p', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }

/**
 * The default week runs from Monday 28 April to Sunday 4 May 2025, so it crosses two months and
 * includes the 1 May holiday. With hoje in June, none of its days is in the future.
 */
const previa = (ficha: object = {}, lotacao: object = {}, resto: Partial<PedidoDaPrevia> = {}) =>
  previaDoLote({
    de: '2025-04-28',
    ate: '2025-05-04',
    hoje: '2025-06-01',
    postos: [],
    pontos: [],
    ocorrencias: [],
    ferias: [],
    ajustes: [],
    funcionarios: [{ id: 'ana', nome: 'Ana', status: 'Ativo', empresaId: 'e', ...ficha } as Funcionario],
    escalas: dela<Lotacao>({ ...COMERCIAL, ...lotacao }),
    ...resto,
  })

test('cada dia diz por que entra ou fica como está, de um mês para o outro', () => {
  const lotacao = {
    registroExterno: [{ inicio: '2025-05-02', fim: '2025-05-02' }],
    escalaZerada: [{ id: 'z', inicio: '2025-05-08', fim: '2025-05-08' }],
  }
  // Each day from 28 April to 12 May has one cause: admission on the 29th puts the 28th outside,
  // the punch takes the 30th, and 5 to 8 May take absence, sick note, allowance and zeroed
  // schedule. The 9th is hoje and still enters; the 12th is in the future.
  const { pessoas, diasQueEntram } = previa({ admissao: '2025-04-29' }, lotacao, {
    ate: '2025-05-12',
    hoje: '2025-05-09',
    pontos: dela({ tipo: 'Entrada', data: '2025-04-30T11:00:00.000Z' }),
    ocorrencias: dela({ data: '2025-05-05', status: 'Falta' }, { data: '2025-05-06', status: 'Atestado' }),
    ajustes: dela({ data: '2025-05-07', status: 'abono' }),
  })
  expect(pessoas[0]!.dias.map(({ situacao }) => situacao).join(' ')).toBe(
    'fora-do-vinculo entra ja-tem-batida feriado ja-externo folga folga falta-lancada ausencia abono escala-zerada entra folga folga futuro',
  )
  // The two days are 29 April and 9 May, at 480 minutes each.
  expect([diasQueEntram, pessoas[0]!.minutosQueEntram]).toEqual([2, 960])
})

test('de quem divide a semana por dois postos, entram os dias dos dois', () => {
  // Posting p works days 1 to 3 and q works 4 and 5, so neither alone would reach the five
  // expected.
  const soEm = (postoId: string, ...diasFolga: number[]) => ({
    ...{ ...COMERCIAL, postoId, tipoJornada: 'Escala Especial' },
    diasFolga: [0, 6, ...diasFolga],
  })
  const { diasQueEntram } = previa(
    {},
    {},
    { de: '2025-05-05', escalas: dela(soEm('p', 4, 5), soEm('q', 1, 2, 3)), ate: '2025-05-11' },
  )
  expect(diasQueEntram).toBe(5)
})

// The undefined row expects the person to stay in: status 'Férias' is accepted once a dated
// holiday exists. In the 'sem-jornada' row one blank tipoJornada among two active postings is
// enough, and in the last row closing May alone excludes a period that starts in April.
test.each<[string | undefined, object, object?, Partial<PedidoDaPrevia>?]>([
  ['freelancer', { vinculo: 'Freelancer' }],
  ['desligado-sem-data', { status: 'Desligado' }],
  ['desligado-antes', { desligamentoEm: '2025-04-27' }],
  ['admitido-depois', { admissao: '2025-05-05' }],
  ['ferias-sem-periodo', { status: 'Férias' }],
  [undefined, { status: 'Férias' }, {}, { ferias: dela({ inicio: '2025-05-04', fim: '2025-05-20' }) }],
  ['afastado-sem-periodo', { status: 'Afastado' }],
  ['escala-zerada-no-periodo', { status: 'Afastado' }, { escalaZerada: [{ id: 'z', inicio: '2025-04-01' }] }],
  ['sem-lotacao', {}, { status: undefined }],
  ['sem-jornada', {}, {}, { escalas: dela({ ...COMERCIAL, tipoJornada: ' ' }, COMERCIAL) }],
  ['jornada-nao-apuravel', {}, { tipoJornada: '12x36' }],
  ['folha-fechada', {}, {}, { folhaFechada: (mes, { empresaId }) => mes === '2025-05' && empresaId === 'e' }],
])('fica fora do lote: %s', (motivo, ficha, lotacao, resto) =>
  expect(previa(ficha, lotacao, resto).fora[0]?.motivo).toBe(motivo),
)

// On a Sunday the week ends on the day itself, and on the 1st the current month has just that one
// day.
test('os atalhos de um domingo, dia 1º', () =>
  expect(atalhosDoPeriodo('2025-06-01').map(({ de, ate }) => `${de} ${ate}`)).toEqual([
    '2025-05-31 2025-05-31',
    '2025-05-26 2025-06-01',
    '2025-06-01 2025-06-01',
    '2025-05-01 2025-05-31',
  ]))
