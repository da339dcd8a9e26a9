/*
 * Exercises leaves from the raw records to the assembled S-2230. Small builders make certificates
 * and INSS periods from day numbers, and the tables compare what afastamentosDaPessoa owes,
 * written as short strings, with what is expected. Other tests ask afastamentoDoRegistro about a
 * single record, for its end date or its reason for not going, and the last one puts the assembled
 * events through the schema check.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import { somarDias } from '@/data/calendario/dias'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { PeriodoZerado } from '@/escalas/tipos'
import { fichaPronta } from '../admissao/paraTestes'
import { empresaPronta } from '../empregador/paraTestes'
import { contextoDeEnsaio } from '../montagem/contexto'
import { errosDoEvento, testeComEsquemas } from '../montagem/paraTestes'
import { afastamentoDoRegistro, afastamentosDaPessoa } from './afastamentosDaPessoa'
import { montarS2230 } from './montarS2230'

/**
 * Day 1 is 1 April 2026, so numbers up to 30 read as days of April; 0 is 31 March and 31 is 1 May.
 */
const dia = (n: number) => somarDias('2026-03-31', n)
const MESMA = { mesmaDoenca: true }

/**
 * Makes one record per day, all in the same group: atestado('b', 12, 8) covers 12 to 19 April.
 * Fields in the last argument override the defaults on each record.
 */
const atestado = (grupoId: string, de: number, dias: number, mais: Partial<Ausencia> = {}): Ausencia[] =>
  datasDoPeriodo(dia(de), dia(de + dias - 1)).map(data => ({
    id: grupoId + data,
    funcionarioId: 'ana',
    status: 'Atestado',
    motivo: 'atestado',
    grupoId,
    data,
    ...mais,
  }))
/**
 * Without a second number the period stays open, and the leave expected from it has no end date.
 */
const inss = (de: number, ate?: number): PeriodoZerado[] => [
  { id: 'z', motivo: 'inss-doenca', inicio: dia(de), fim: ate ? dia(ate) : null },
]
/**
 * The same period 'z' with its reason replaced, so the certificate's illness and the INSS disagree
 * on the code.
 */
const acidente = (de: number, ate: number): PeriodoZerado[] => [{ ...inss(de, ate)[0]!, motivo: 'inss-acidente' }]
const registros = (atestados: Ausencia[][], zerados: PeriodoZerado[] = []) => ({
  ficha: fichaPronta(),
  empresaId: 'norte',
  daPessoa: atestados.flat(),
  inss: zerados,
})

// Expected strings hold the id, the start, the end if there is one, and S for the same-illness
// mark. When the INSS turns the illness into an accident on day 16, the certificate keeps 15 days
// and is not sent; from day 21 it keeps 20 and goes separately. An illness benefit starting the
// day after the certificate takes it in, and its start moves back to 1 April.
test.each<[string, Ausencia[][], string[], PeriodoZerado[]?]>([
  ['15 dias são da empresa', [atestado('a', 1, 15)], []],
  ['16 vão, sem marca', [atestado('a', 1, 16, MESMA)], ['a 04-01 04-16']],
  ['um registro só, com fim', [atestado('a', 1, 1, { dataFim: dia(16) })], ['a 04-01 04-16']],
  [
    'recusado, pendente ou de horas não conta',
    [
      atestado('a', 1, 20, { aprovacao: 'recusada' }),
      atestado('b', 30, 20, { aprovacao: 'pendente' }),
      atestado('c', 60, 1, { motivo: 'acidente-trabalho', horaInicio: '08:00', horaFim: '10:00' }),
    ],
    [],
  ],
  ['acidente vai com um dia', [atestado('a', 1, 1, { motivo: 'acidente-trabalho' })], ['a 04-01 04-01']],
  ['10 e 8 da mesma doença', [atestado('a', 1, 10), atestado('b', 12, 8, MESMA)], ['a 04-01 04-10', 'b 04-12 04-19 S']],
  ['10 e 8 de doenças diferentes', [atestado('a', 1, 10), atestado('b', 12, 8)], []],
  ['colados são um só', [atestado('a', 1, 10), atestado('b', 11, 8)], ['a 04-01 04-18']],
  [
    'os 60 dias contam do primeiro',
    [atestado('a', 1, 6), atestado('b', 40, 6, MESMA), atestado('c', 67, 6, MESMA)],
    [],
  ],
  ['recaída de um auxílio', [atestado('a', 40, 2, MESMA)], ['z 04-01 04-30', 'a 05-10 05-11 S'], inss(1, 30)],
  ['a escala zerada leva o atestado colado', [atestado('a', 1, 16)], ['z 04-01'], inss(17)],
  ['a doença acaba onde o INSS a fez acidente', [atestado('a', 1, 39)], ['z 04-16 05-09'], acidente(16, 39)],
  ['e vai à parte, se já durava', [atestado('a', 1, 39)], ['a 04-01 04-20', 'z 04-21 05-09'], acidente(21, 39)],
  ['nada sobra do atestado', [atestado('a', 1, 39)], ['z 04-01 05-09'], acidente(1, 39)],
])('%s', (_, atestados, esperados, zerados) => {
  // filter(Boolean) drops a missing end or mark, so an open leave reads as just 'z 04-01'.
  const devidos = afastamentosDaPessoa(registros(atestados, zerados)).map(({ id, entrada: { inicio, fim } }) =>
    [id, inicio.dtIniAfast.slice(5), fim?.dtTermAfast.slice(5), inicio.infoMesmoMtv].filter(Boolean).join(' '),
  )
  expect(devidos).toEqual(esperados)
})

// Both start on day 11 of a 30-day vacation: the maternity leave makes it end on day 10, while the
// illness leaves it ending on day 30.
test('a licença-maternidade encurta as férias em que começa; a doença, não', () => {
  const ferias = [{ id: 'f', inicio: dia(1), fim: dia(30), status: 'Paga' } as Ferias]
  const fimDasFerias = (motivo: PeriodoZerado['motivo']) =>
    afastamentoDoRegistro('ferias', 'f', { ...registros([], [{ id: 'z', motivo, inicio: dia(11) }]), ferias }).entrada
      ?.fim
  expect(fimDasFerias('maternidade')).toEqual({ dtTermAfast: dia(10) })
  expect(fimDasFerias('inss-doenca')).toEqual({ dtTermAfast: dia(30) })
})

// The departure is on day 17. A leave running from 16 to 40 is cut to the eve, day 16; one
// starting on 17 keeps its end on day 40, since a cut to the eve would end it before it began.
test.each([
  ['na véspera da saída, acaba nela', 16, 16],
  ['no próprio dia da saída, fica como é', 17, 40],
])('a licença que começa %s', (_, de, ate) => {
  const ficha = fichaPronta({ desligamentoEm: dia(17), motivoDesligamento: 'sem-justa-causa' })
  const { entrada } = afastamentoDoRegistro('escala_zerada', 'z', { ...registros([], inss(de, 40)), ficha })
  expect(entrada?.fim).toEqual({ dtTermAfast: dia(ate) })
})

// Vacation covers 1 to 30 April. A certificate for days 20 to 49 leaves 19 days after it and goes
// from 1 May; one for days 10 to 34 leaves 4, within the company's 15. When the first certificate
// lies wholly inside the vacation, the next one opens the leave and gives it its id.
test.each<[string, Ausencia[][], string[], PeriodoZerado[]?]>([
  ['e dura depois delas', [atestado('a', 20, 30)], ['a 05-01 05-19']],
  ['e mal passa delas', [atestado('a', 10, 25)], []],
  ['e segue com outro atestado', [atestado('a', 20, 5), atestado('b', 25, 25)], ['b 05-01 05-19']],
  ['e o INSS assume', [atestado('a', 20, 26)], ['z 05-01'], inss(46)],
  ['já antes delas', [atestado('a', 0, 20)], ['a 03-31 04-19']],
])('a doença que começa nas férias de abril, %s', (_, atestados, esperados, zerados) => {
  const ferias = [{ id: 'f', inicio: dia(1), fim: dia(30), status: 'Paga' } as Ferias]
  // The vacation is itself a leave owed, so it is taken out to compare the illness alone.
  const devidos = afastamentosDaPessoa({ ...registros(atestados, zerados), ferias })
    .filter(({ id }) => id !== 'f')
    .map(({ id, entrada: { inicio, fim } }) =>
      [id, inicio.dtIniAfast.slice(5), fim?.dtTermAfast.slice(5)].filter(Boolean).join(' '),
    )
  expect(devidos).toEqual(esperados)
})

// The question is about group 'b' in each case, including the empty list, where no record carries
// it. The title shows the row's index because the arguments are too bulky to print.
test.each([
  [[atestado('a', 1, 10), atestado('b', 11, 8)], 'continua o afastamento que começou em 01/04/2026'],
  [[atestado('b', 1, 20), atestado('b', 21, 1, { motivo: 'folga' })], 'motivos diferentes'],
  [[atestado('b', 1, 3)], 'Atestado de 3 dia(s)'],
  [[], 'nenhum dia válido'],
])('diz por que não vai (%#)', (atestados, motivo) =>
  expect(afastamentoDoRegistro('ausencia', 'b', registros(atestados)).motivo).toContain(motivo),
)

testeComEsquemas('o afastamento passa no esquema: inteiro, só o término e retificado', () => {
  const ferias = { id: 'f', inicio: dia(100), fim: dia(129), aquisitivoDe: '2025-03-02', aquisitivoAte: '2026-03-01' }
  const licenca: PeriodoZerado = { id: 'l', motivo: 'licenca-nao-remunerada', inicio: dia(200) }
  const devidos = afastamentosDaPessoa({
    ...registros([atestado('a', 1, 20, { acidenteTransito: '2' })], [licenca]),
    ferias: [ferias as Ferias],
  }).map(({ entrada }) => entrada)
  expect(devidos.map(({ inicio }) => inicio.codMotAfast)).toEqual(['03', '15', '21'])
  const contexto = contextoDeEnsaio(empresaPronta())!
  // The fourth entry repeats the first without its start, which makes it a report of the end
  // alone. Each of the four is assembled both as an original and as a correction carrying a
  // receipt number, eight events in all.
  for (const entrada of [...devidos, { ...devidos[0]!, inicio: null }])
    for (const retificacao of [undefined, { nrRecibo: `1.1.${'1'.repeat(19)}` }]) {
      const montado = montarS2230(entrada, { ...contexto, retificacao })
      // If assembly fails, its pending items are compared instead, so the failure shows what was
      // missing and not just that it failed.
      expect(montado.ok ? errosDoEvento(montado.xml) : montado.pendencias).toEqual([])
    }
})
