/*
 * These tests run raw records through diasDaEscala and compare the words that rotuloDoDia makes of
 * them. They cover a person who changes post, has no post or leaves, a second shift on the same
 * day, and a loose shift that meets an absence. The double shift is also passed to turnoDeAgora
 * and estaNoTurno, which must recognise it after midnight. The shared records are spread into
 * variants, never changed in place.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import { estaNoTurno, turnoDeAgora } from '../campo/posicao/turnoDeAgora'
import { rotuloDoDia } from './rotuloDoDia'

const postos = ['Portaria A', 'Doca B'].map((nome): Posto => ({ id: nome, nome, clienteId: 'c', previstos: [] }))
const criadoEm = Instante.deData(new Date('2026-10-05T15:00:00.000Z'))
/**
 * The top-level fields are today's values, and "anteriores" holds what applied up to each date. So
 * 9 November reads 08:00 to 17:00 at Portaria A, and 7 December reads 19:00 to 23:00 at Doca B.
 */
const lotacao: Lotacao = {
  id: 'l',
  funcionarioId: 'ana',
  postoId: 'Doca B',
  status: 'Ativo',
  tipoJornada: '5x2',
  horaEntrada: '19:00',
  horaSaida: '23:00',
  criadoEm,
  anteriores: [
    { campo: 'postoId', ate: '2026-11-30', valor: 'Portaria A' },
    { campo: 'horaEntrada', ate: '2026-11-30', valor: '08:00' },
    { campo: 'horaSaida', ate: '2026-11-30', valor: '17:00' },
  ],
}
/**
 * Closed by a change made on 9 December, after the person left on the 8th: the earlier days must
 * still show the work that was done.
 */
const encerrada: Lotacao = {
  ...lotacao,
  status: 'Inativo',
  alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: '2026-12-09T15:00:00.000Z' },
}
/**
 * The cast allows a record with only the fields these cases use.
 */
const ficha = { id: 'ana', nome: 'Ana', cargo: 'Vigilante', status: 'Ativo', admissao: '2026-10-05' } as Funcionario
const PORTARIA = '08:00 às 17:00 Portaria A'
const DOCA = '19:00 às 23:00 Doca B'

// Quatro segundas: antes da admissão, na Portaria, na Doca, e depois do dia 8.
test.each<[string, Partial<Funcionario>, Lotacao, string[]]>([
  ['de quem mudou de posto', {}, lotacao, ['Folga', PORTARIA, DOCA, DOCA]],
  [
    'de quem está na reserva técnica, que o ponto também espera,',
    {},
    { ...lotacao, postoId: '', anteriores: [] },
    ['Folga', '19:00 às 23:00', '19:00 às 23:00', '19:00 às 23:00'],
  ],
  [
    'de quem deixou a reserva técnica por um posto',
    {},
    { ...lotacao, anteriores: [{ campo: 'postoId', ate: '2026-11-30', valor: '' }] },
    ['Folga', '19:00 às 23:00', DOCA, DOCA],
  ],
  [
    'de quem saiu',
    { status: 'Desligado', desligamentoEm: '2026-12-08' },
    encerrada,
    ['Folga', PORTARIA, DOCA, 'Folga Depois da sua saída'],
  ],
])('a escala %s conta cada dia como ele foi', (_, mudancas, dela, esperado) => {
  const dias = diasDaEscala({
    ficha: { ...ficha, ...mudancas },
    lotacoes: [dela],
    postos,
    turnos: [],
    ocorrencias: [],
    ferias: [],
    config: {},
    dias: ['2026-09-28', '2026-11-09', '2026-12-07', '2026-12-14'],
  })
  // Title and line are joined by a space with empty ones dropped, so a plain day off is just
  // "Folga".
  expect(dias.map(dia => Object.values(rotuloDoDia(dia)).filter(Boolean).join(' '))).toEqual(esperado)
})

test('quem dobra está de serviço também no segundo turno, noutro posto', () => {
  // Starts exactly when the first shift ends and runs past midnight, so a single day holds both.
  const dobra = { ...lotacao, id: 'n', postoId: 'Portaria A', horaEntrada: '23:00', horaSaida: '07:00', anteriores: [] }
  const [dia] = diasDaEscala({
    ficha,
    lotacoes: [lotacao, dobra],
    postos,
    turnos: [],
    ocorrencias: [],
    ferias: [],
    config: {},
    dias: ['2026-12-07'],
  })
  // Two in the morning on the 8th, local time, belongs to the shift that began at 23:00 on the
  // 7th. Only the 7th is passed in, and its own start is 19:00, so the second shift has to be
  // found within that day.
  const deMadrugada = Date.parse('2026-12-08T02:00:00-03:00')
  expect(rotuloDoDia(dia!).linha).toBe('Doca B · Também 23:00 às 07:00, Portaria A')
  expect(turnoDeAgora([dia!], deMadrugada)).toMatchObject({ entrada: '23:00', posto: 'Portaria A' })
  expect(estaNoTurno([dia!], deMadrugada, [])).toBe(true)
})

// A loose shift on a day off counts as cover, unless it carries a remanejoId: then the day off
// stands. A medical certificate keeps the absence even without one.
test.each([
  ['folga', '', '07:00 às 15:00 Portaria A · Cobertura'],
  ['folga', 'remanejo', 'Ausência Folga concedida'],
  ['atestado', '', 'Ausência Atestado'],
] as const)('quem tem %s no seu posto, e se chama para outro (%s), lê "%s"', (status, remanejoId, esperado) => {
  const dia = '2026-12-07'
  // At Portaria A, while the person's regular post that day is Doca B, so the expected text shows
  // which of the two shifts was kept.
  const turno: Turno = { id: 't', funcionarioId: 'ana', postoId: 'Portaria A', data: dia, horario: '07:00–15:00' }
  const [noDia] = diasDaEscala({
    ficha,
    lotacoes: [lotacao],
    postos,
    turnos: [{ ...turno, origem: 'avulso', estado: 'publicado', remanejoId }],
    ocorrencias: ausenciasDaFrequencia([{ id: 'a', funcionarioId: 'ana', data: dia, status }]),
    ferias: [],
    config: {},
    dias: [dia],
  })
  expect(Object.values(rotuloDoDia(noDia!)).filter(Boolean).join(' ')).toBe(esperado)
})
