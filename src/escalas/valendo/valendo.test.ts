/*
 * Exercises three layers that build on each other: whether a post is open on a day, which
 * assignment counts on that day, and whether a published shift still stands. The scenarios share
 * one set of posts and one person, `ana`, and revolve around Christmas 2026, a Friday. Helpers
 * build valid records by default, so each case states just what makes it different.
 */
import { Instante } from '@nuvem/comum/valores'
import { describe, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { semanaAntesEDepois } from '../conferir/semana'
import { folgaNaData } from '../jornada/jornadaPorData'
import type { Lotacao, Posto, Turno } from '../tipos'
import { expedientesDosPostos, inicioDoServico } from './expedientes'
import { lotacoesValendo } from './lotacoesValendo'
import { turnosValendo } from './turnosValendo'

const posto = (id: string, dele: Partial<Posto> = {}): Posto => ({ id, nome: id, clienteId: 'c', ...dele })
/**
 * `ate` is the last active day: with 2026-12-24 the post is open on the 24th and deactivated from
 * the 25th.
 */
const desativado = (ate: string): Partial<Posto> => ({
  status: 'Inativo',
  anteriores: [{ campo: 'status', ate, valor: 'Ativo' }],
})
/**
 * The ids describe each post's state. `de-outro`, used in the table below, is left out on purpose
 * to represent a post the reader cannot see.
 */
const POSTOS = [
  posto('aberto'),
  posto('fecha', { fechaNoFeriado: true }),
  posto('desativado', desativado('2026-12-24')),
  posto('marcado', { fechaEm: '2026-12-25' }),
  posto('sem-data', { status: 'Inativo' }),
]
const expedientes = expedientesDosPostos({ postos: POSTOS, config: null })
const NATAL = '2026-12-25'
const DEZEMBRO = { de: '2026-12-01', ate: '2026-12-31' }

describe('o expediente de um posto', () => {
  // The comparison is partial, so a row lists just the fields it cares about. The `sem-data` rows
  // are relative to today, because without a recorded date the deactivation counts from the
  // current day.
  test.each([
    ['aberto', NATAL, { aberto: true, porque: null, feriado: 'Natal' }],
    ['aberto', '2026-12-24', { aberto: true, porque: null, feriado: null }],
    ['fecha', NATAL, { aberto: false, porque: 'feriado', feriado: 'Natal' }],
    ['desativado', '2026-12-24', { aberto: true }],
    ['desativado', '2026-12-28', { aberto: false, porque: 'desativado' }],
    ['marcado', '2026-12-24', { aberto: true }],
    ['marcado', NATAL, { aberto: false, porque: 'desativado' }],
    // Não se sabe desde quando: o que passou foi de trabalho.
    ['sem-data', somarDias(hoje(), -1), { porque: null }],
    ['sem-data', hoje(), { porque: 'desativado' }],
    // Quem olha não o lê.
    ['de-outro', NATAL, { aberto: true, feriado: null }],
  ])('%s em %s', (id, dia, esperado) => expect(expedientes.noDia(id, dia)).toMatchObject(esperado))

  test('só são diferentes os dias de feriado e os de posto desativado', () => {
    expect([...expedientes.diferentes('aberto', DEZEMBRO).keys()]).toEqual([NATAL])
    // Deactivated after the 24th, so the 25th to the 31st differ: seven days, with Christmas
    // counted once although it is also a holiday.
    expect(expedientes.diferentes('desativado', DEZEMBRO).size).toBe(7)
  })

  test('o serviço começa com o contrato, menos no posto que já serviu outro', () => {
    const contratos = [{ id: 'novo', vigenciaInicio: '2026-11-09' }]
    const passou = [{ campo: 'contratoId', ate: '2026-11-08', valor: 'velho' }]
    expect(inicioDoServico(posto('p', { contratoId: 'novo' }), contratos)).toBe('2026-11-09')
    // The earlier contract proves the post was already being served before 9 November, so the new
    // contract's start cannot be taken as the beginning of the service.
    expect(inicioDoServico(posto('p', { contratoId: 'novo', anteriores: passou }), contratos)).toBeUndefined()
  })
})

/**
 * 15:00 UTC falls on the same calendar day in every Brazilian time zone.
 */
const criadaEm = (dia: string) => Instante.deData(new Date(`${dia}T15:00:00Z`))
const ADMINISTRATIVO = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
/**
 * The cycle is anchored on Christmas, so the pattern itself makes that day a working one; a day
 * off there has to come from the post.
 */
const PLANTAO = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', diaBase: NATAL }
/**
 * Created in October, so December is fully covered unless a case overrides `criadoEm`. `dela` is
 * spread last to win over the defaults.
 */
const lotacao = (postoId: string, dela: Partial<Lotacao> = {}): Lotacao => ({
  ...ADMINISTRATIVO,
  id: postoId,
  funcionarioId: 'ana',
  postoId,
  status: 'Ativo',
  criadoEm: criadaEm('2026-10-01'),
  ...dela,
})
/**
 * `ultimo` is the last day at the old post `de`: with 2026-12-13 the new post starts on the 14th.
 */
const mudouEm = (ultimo: string, de: string) => ({ anteriores: [{ campo: 'postoId', ate: ultimo, valor: de }] })

describe('a lotação junta ao que se sabe de cada dia', () => {
  // Returns the posts where someone works on `dia`; an empty list means a day off, a closed post
  // or an assignment that does not count. `sabe` adds further knowledge, such as published shifts.
  const trabalhaEm = (lotacoes: Lotacao[], dia: string, sabe: object = {}) =>
    lotacoesValendo(lotacoes, DEZEMBRO, { expedientes, ...sabe })
      .filter(uma => !folgaNaData(uma, dia))
      .map(({ postoId }) => postoId)

  test.each<[string, Lotacao[], string, string[]]>([
    ['a 5x2 folga no feriado', [lotacao('aberto')], NATAL, []],
    ['e trabalha na véspera', [lotacao('aberto')], '2026-12-24', ['aberto']],
    ['o 12x36 não folga', [lotacao('aberto', PLANTAO)], NATAL, ['aberto']],
    ['a não ser que o posto feche', [lotacao('fecha', PLANTAO)], NATAL, []],
    ['nem vai a um posto desativado', [lotacao('desativado')], '2026-12-28', []],
    ['antes de mudar, no de antes', [lotacao('aberto', mudouEm('2026-12-13', 'fecha'))], '2026-12-11', ['fecha']],
    ['depois, no de agora', [lotacao('aberto', mudouEm('2026-12-13', 'fecha'))], '2026-12-14', ['aberto']],
    [
      'antes da primeira lotação, já nela',
      [lotacao('aberto', { criadoEm: criadaEm('2026-12-16') })],
      '2026-12-14',
      ['aberto'],
    ],
  ])('%s', (_, lotacoes, dia, postos) => expect(trabalhaEm(lotacoes, dia)).toEqual(postos))

  test('antes da primeira lotação, o turno que a põe noutro posto vale mais', () => {
    const nova = lotacao('aberto', { criadoEm: criadaEm('2026-12-16') })
    const turnos = [{ postoId: 'fecha', data: '2026-12-14' }]
    expect(trabalhaEm([nova], '2026-12-14', { turnos })).toEqual([])
    // The shift only displaces the assignment on its own date: the 15th is also before the
    // creation on the 16th, yet still counts.
    expect(trabalhaEm([nova], '2026-12-15', { turnos })).toEqual(['aberto'])
  })

  // The expected type error is the real check: if the result became assignable to `Lotacao`, the
  // directive would be unused and type checking would fail.
  test('não cabe onde se grava uma lotação', () => {
    // @ts-expect-error
    const gravar: Lotacao = lotacoesValendo([lotacao('aberto')], DEZEMBRO)[0]
    expect(gravar.postoId).toBe('aberto')
  })

  // Quarta-feira: os dias de trás já foram feitos no posto de antes, ou em coberturas.
  const QUARTA = '2027-01-13'
  // It carries the moment of the change but no `encerradaEm`, so the last day at the post is not
  // stated.
  const encerrada: Lotacao = {
    ...lotacao('aberto'),
    status: 'Inativo',
    alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: `${QUARTA}T12:00:00Z` },
  }
  // An assignment not yet saved has no creation date.
  const porGravar = lotacao('fecha', { id: 'nova', criadoEm: undefined })
  // The last column is the hours before the change. Someone who only covered has two shifts of 8
  // hours, 16 in all; the new post adds Wednesday to Friday, 24 more, and reaches 40.
  test.each<[string, Lotacao[], Lotacao[], number]>([
    ['a transferência', [lotacao('aberto')], [lotacao('fecha')], 40],
    ['uma lotação nova, com a de antes encerrada', [lotacao('aberto')], [encerrada, porGravar], 40],
    ['o primeiro posto de quem só cobria', [], [porGravar], 16],
  ])('%s numa quarta-feira não passa das 40 horas', (_, deAntes, depois, antesEmHoras) => {
    const periodo = { de: '2027-01-01', ate: '2027-01-31' }
    const turnos = ['2027-01-11', '2027-01-12'].map(data => ({ postoId: 'aberto', data, horario: '08:00–17:00' }))
    // `antes` is resolved without the shifts, while `depois` gets them and the date the change
    // starts. If the new assignment also filled Monday and Tuesday at the new post, those days
    // would count twice and pass 40 hours.
    const semana = semanaAntesEDepois({
      dias: [QUARTA],
      antes: lotacoesValendo(deAntes, periodo),
      depois: lotacoesValendo(depois, periodo, { turnos, desde: QUARTA }),
      turnos,
      hojeISO: QUARTA,
    })
    expect(semana).toMatchObject({ semAtoMin: antesEmHoras * 60, comAtoMin: 40 * 60, modo: null })
  })
})

describe('o turno publicado', () => {
  // Admission on 16 November is what brings down the shift of 9 November in the table.
  const pessoas = [{ id: 'ana', nome: 'Ana', admissao: '2026-11-16' }] as Funcionario[]
  // Judges a single shift, so a non-empty result means it was kept.
  const vale = (dela: Lotacao[], turno: Partial<Turno>, fichas = pessoas) =>
    turnosValendo([{ id: 't', funcionarioId: 'ana', postoId: 'aberto', data: NATAL, ...turno }], {
      lotacoes: dela,
      pessoas: fichas,
      expedientes,
    }).length > 0

  // By default the exit is recorded on 16 December without a last day; passing `encerradaEm`
  // states the date and changes how the boundary day is judged.
  const saiu = (quando = {}) =>
    lotacao('aberto', {
      status: 'Inativo',
      alteracaoDaEscala: { porUid: '', porNome: '', em: '2026-12-16T15:00:00Z', ...quando },
    })

  // The rows pin the order of the checks in `valeOTurno`: attendance beats a deactivated post, a
  // deactivated post beats `avulso`, and `avulso` beats a holiday closure. They also pin the
  // boundary: with no stated date, an exit on the 16th keeps the shift of the 16th (16 < 16 is
  // false) and drops that of the 17th; with `encerradaEm` on the 14th, the shift of the 14th
  // already falls.
  test.each<[string, boolean, Lotacao[], Partial<Turno>]>([
    ['da 5x2 cai no feriado que se soube depois', false, [lotacao('aberto')], {}],
    ['do 12x36 fica', true, [lotacao('aberto', PLANTAO)], {}],
    ['de quem é freelancer ali fica', true, [lotacao('aberto', { tipoJornada: 'Freelancer' })], {}],
    ['não cai por a escala dizer folga', true, [lotacao('aberto')], { data: '2026-12-26' }],
    ['cai no posto que fecha', false, [lotacao('fecha', PLANTAO)], { postoId: 'fecha' }],
    ['de quem foi chamado para o feriado fica', true, [lotacao('aberto')], { postoId: 'fecha', origem: 'avulso' }],
    ['num posto desativado cai, também a cobertura', false, [], { postoId: 'desativado', origem: 'avulso' }],
    ['de quem veio fica', true, [], { postoId: 'desativado', presencaManual: '2026-12-25T10:00:00Z' }],
    ['de quem ainda não entrou cai', false, [lotacao('aberto')], { data: '2026-11-09' }],
    [
      'de quem já estava noutro posto cai',
      false,
      [lotacao('fecha', mudouEm('2026-12-13', 'aberto'))],
      { data: '2026-12-14' },
    ],
    ['de antes de mudar fica', true, [lotacao('fecha', mudouEm('2026-12-13', 'aberto'))], { data: '2026-12-11' }],
    ['de quem não tem lotação fica', true, [], { data: '2026-12-14' }],
    ['de quem já tinha saído do posto cai', false, [saiu({ encerradaEm: '2026-12-14' })], { data: '2026-12-14' }],
    ['do último dia no posto fica', true, [saiu({ encerradaEm: '2026-12-14' })], { data: '2026-12-11' }],
    ['do dia em que se registrou a saída, sem se dizer o último, fica', true, [saiu()], { data: '2026-12-16' }],
    ['do dia seguinte cai', false, [saiu()], { data: '2026-12-17' }],
  ])('%s', (_, fica, dela, turno) => expect(vale(dela, turno)).toBe(fica))
})
