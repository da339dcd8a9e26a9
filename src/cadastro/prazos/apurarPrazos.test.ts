/*
 * Checks the deadline calculation end to end, feeding plain records to apurarPrazos and comparing
 * the dates, situations and phrases that come out. A fixed day and one employee with nothing
 * pending form the baseline, and the scenarios override just the record lists they are about.
 * Small helpers reduce the result to short strings such as "vencido 2026-03-09", so a case reads
 * as input against expected dates. Two scenarios also compare the result with another function
 * that must agree with it.
 */
import { expect, test } from 'vitest'
import { quadroDeFerias } from '@/afastamentos/ferias/quadroDeFerias'
import type { DetalheDaOcorrencia, Ferias } from '@/afastamentos/tipos'
import { somarDias } from '@/data/calendario/dias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { RiscoDoPosto } from '@/escalas/tipos'
import type { EventoPorGerar } from '@/esocial/porGerar'
import type { EventoEsocial } from '@/esocial/tipos'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { Funcionario } from '../tipos'
import { apurarPrazos, type RegistrosDoDp } from './apurarPrazos'
import { experienciasAVencer } from './experiencia'
import type { TipoDePrazo } from './tiposDePrazo'

/**
 * A Tuesday. Every date below is chosen relative to it, so changing it shifts nearly all
 * expectations.
 */
const hoje = '2026-03-10'
/**
 * Admission on 5 March makes the yearly vacation periods run from 5 March to 4 March, three of
 * them complete by hoje. The exam validity lies far enough ahead to stay silent.
 */
const ana: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2023-03-05', asoValidade: '2027-01-01' }
/**
 * gozadas(2024) covers the period starting 2024-03-05 and begins on 2025-07-01. The cast hides
 * that fim and criadoEm are absent; comparing an undefined fim gives false, so such a record does
 * not count as already past.
 */
const gozadas = (ano: number, dias = 30) =>
  ({
    id: `f${ano}`,
    funcionarioId: 'ana',
    aquisitivoDe: `${ano}-03-05`,
    inicio: `${ano + 1}-07-01`,
    diasGozados: dias,
    diasAbono: 0,
    faltasNoAquisitivo: 0,
    status: 'Paga',
  }) as Ferias
/**
 * One full vacation for each of the three complete periods, leaving no balance.
 */
const EM_DIA = [gozadas(2023), gozadas(2024), gozadas(2025)]

/**
 * An override replaces the whole default list instead of adding to it, which is why scenarios that
 * need the baseline vacations spread EM_DIA themselves.
 */
const apurar = (registros: Partial<RegistrosDoDp>) =>
  apurarPrazos({
    hoje,
    fichas: [ana],
    ferias: EM_DIA,
    ausencias: [],
    zerados: [],
    acompanhamentos: [],
    eventosParados: [],
    postos: [],
    riscos: [],
    parametros: {},
    ...registros,
  })
/**
 * Keeps the order given by apurarPrazos, so the array comparisons also check that older deadlines
 * come first.
 */
const prazos = (registros: Partial<RegistrosDoDp>, tipo: TipoDePrazo) =>
  apurar(registros)
    .prazos.filter(p => p.tipo === tipo)
    .map(p => `${p.situacao} ${p.venceEm}`)

test('férias: o ano inteiro sem descanso e os dias que sobraram de outro', () => {
  // The 2023 and 2024 periods are both open, yet one line is expected: it carries the older limit,
  // 2025-03-04, and mentions the other period in its phrase.
  const doisAnos = apurar({ ferias: [gozadas(2025)] }).prazos.filter(({ tipo }) => tipo === 'ferias-concessivo')
  expect(doisAnos).toMatchObject([
    { situacao: 'vencido', venceEm: '2025-03-04', frase: expect.stringContaining('Há 1 outro período aberto') },
  ])
  // Taking 20 of 30 days leaves 10, enough to keep the 2024 period open; its limit passed six days
  // before hoje.
  expect(prazos({ ferias: [gozadas(2023), gozadas(2024, 20), gozadas(2025)] }, 'ferias-concessivo')).toEqual([
    'vencido 2026-03-04',
  ])
  // The 2025 period is open here, but its limit is 2027-03-04, 359 days away and beyond the
  // default notice.
  expect(prazos({ ferias: [gozadas(2023), gozadas(2024)] }, 'ferias-concessivo')).toEqual([])
  // A cancelled vacation uses up no days, so the 2024 period counts as untouched.
  expect(
    prazos({ ferias: [gozadas(2023), { ...gozadas(2024), status: 'Cancelada' }, gozadas(2025)] }, 'ferias-concessivo'),
  ).toEqual(['vencido 2026-03-04'])
})

// Two awkward records must still close their periods: one does not say which period it belongs to,
// and the other has 24 days because 8 absences reduce the entitlement from 30 to 24. The last
// check asks the same of quadroDeFerias, so the two screens cannot drift apart.
test('os dias a conceder são os mesmos da tela de férias', () => {
  const semPeriodo = { ...gozadas(2023), aquisitivoDe: undefined } as unknown as Ferias
  const comFaltas = { ...gozadas(2024, 24), faltasNoAquisitivo: 8 }
  const ferias = [semPeriodo, comFaltas, gozadas(2025)]
  expect(prazos({ ferias }, 'ferias-concessivo')).toEqual([])
  expect(quadroDeFerias({ hoje, registros: ferias, fichas: [ana] }).concessivo).toEqual([])
})

test('férias marcadas: pagar dois dias antes e avisar com trinta', () => {
  // The scheduled vacation uses zero days taken and its own id, so it adds to EM_DIA without
  // changing the balances.
  const marcada = (inicio: string, comunicadoEm?: string) => ({
    ferias: [...EM_DIA, { ...gozadas(2025, 0), id: 'nova', inicio, status: 'Programada' as const, comunicadoEm }],
  })
  // Dois dias antes é domingo, e os bancos só abrem na sexta.
  expect(prazos(marcada('2026-03-17'), 'ferias-pagamento')).toEqual(['vencendo 2026-03-13'])
  // Two days before 11 March is Monday the 9th, a banking day, so the date stays put and is
  // already past.
  expect(prazos(marcada('2026-03-11'), 'ferias-pagamento')).toEqual(['vencido 2026-03-09'])
  // Thirty days before 20 April is 21 March, 11 days from hoje and inside the 15-day notice.
  expect(prazos(marcada('2026-04-20'), 'aviso-ferias')).toEqual(['vencendo 2026-03-21'])
  // A recorded communication date settles the notice whatever the deadline.
  expect(prazos(marcada('2026-04-20', '2026-03-05'), 'aviso-ferias')).toEqual([])
  // She leaves on 10 April, before the vacation would start on the 20th, and has a rescission
  // linked, so the vacation is treated as paid there and needs no notice.
  const deSaida = { ...ana, rescisaoId: 'r', desligamentoEm: '2026-04-10' }
  expect(prazos({ ...marcada('2026-04-20'), fichas: [deSaida] }, 'aviso-ferias')).toEqual([])
  // The same vacation, over by 2025-07-30, is entered on two different dates to separate a
  // forgotten payment from imported history.
  const antigas = { ...gozadas(2024), status: 'Programada' as const, fim: '2025-07-30' }
  const lancadasEm = (criadoEm: string) => ({ ferias: [{ ...antigas, criadoEm } as unknown as Ferias] })
  // Entered before it ended, so payment is still due. Two days before 1 July 2025 is a Sunday,
  // which moves the date back to Friday the 27th.
  expect(prazos(lancadasEm('2025-06-01T12:00:00Z'), 'ferias-pagamento')).toEqual(['vencido 2025-06-27'])
  // Entered months after it ended, so it is history and asks for nothing.
  expect(prazos(lancadasEm('2026-03-01T12:00:00Z'), 'ferias-pagamento')).toEqual([])
})

test('férias marcadas antes de se saber do afastamento: cancelá-las, e não pagá-las nem avisar delas', () => {
  // The leave begins on 20 March and has no end, so it covers 6 April, the first day of the
  // vacation.
  const nova = { ...gozadas(2025, 0), id: 'nova', inicio: '2026-04-06', status: 'Programada' as const }
  const zerado = { id: 'z', funcionarioId: 'ana', motivo: 'maternidade' as const, inicio: '2026-03-20', fim: null }
  // Matches every type with "ferias" in its name, so an unexpected vacation deadline of another
  // kind would also break the comparison.
  const deFerias = (zerados: RegistrosDoDp['zerados'], noDia: string) =>
    apurar({ hoje: noDia, ferias: [...EM_DIA, nova], zerados }).prazos.flatMap(({ tipo, frase }) =>
      /ferias/.test(tipo) ? frase : [],
    )
  expect(deFerias([], '2026-04-01')).toEqual([
    'Entregar o aviso das férias de 06/04/2026.',
    'Pagar as férias de 06/04/2026.',
  ])
  // One line replaces two: the notice disappears, and the payment entry turns into an instruction
  // to cancel.
  expect(deFerias([zerado], '2026-04-01')).toEqual([
    'Cancele as férias de 06/04/2026: a pessoa está afastada nesse dia.',
  ])
})

/**
 * The altered Ana is the only person in the list, so no second record can contribute deadlines.
 */
const comFicha = (campos: Partial<Funcionario>) => ({ fichas: [{ ...ana, ...campos }] })

test.each([
  ['2026-11-14', '2026-11-14', /^O primeiro prazo da experiência acaba em 14\/11\/2026: confira se a prorrogação/],
  ['2026-12-20', '2026-12-29', /^Já prorrogado uma vez; termina em 29\/12\/2026/],
])('experiência de 45 e mais 45 dias, em %s: o prazo é o que está a correr', (noDia, venceEm, frase) => {
  // Counting 1 October as day one, day 45 is 14 November and day 90 is 29 December. The first row
  // runs on the very last day of the first term, which still counts as current; the second runs
  // inside the extension.
  const emExperiencia = { vinculo: 'CLT - Contrato Experiência', experienciaDias: 45, experienciaProrrogacaoDias: 45 }
  const { fichas } = comFicha({ ...emExperiencia, admissao: '2026-10-01' })
  expect(apurar({ fichas, hoje: noDia }).prazos.filter(({ tipo }) => tipo === 'experiencia')).toEqual([
    expect.objectContaining({ venceEm, frase: expect.stringMatching(frase) }),
  ])
})

// 20 April is 41 days from hoje: outside the default notice, inside the 45 days set by the
// company. The last two cases have long-expired exams but belong to someone who left the day
// before and to someone who is not an employee.
test('exame ocupacional: com a antecedência que a empresa escolheu, e só de quem ainda trabalha nela', () => {
  expect(prazos(comFicha({ asoValidade: '2026-04-20' }), 'aso')).toEqual([])
  expect(prazos({ ...comFicha({ asoValidade: '2026-04-20' }), parametros: { avisoAso: 45 } as object }, 'aso')).toEqual(
    ['vencendo 2026-04-20'],
  )
  expect(prazos(comFicha({ asoValidade: '2026-01-01', desligamentoEm: '2026-03-09' }), 'aso')).toEqual([])
  expect(prazos(comFicha({ asoValidade: '2026-01-01', vinculo: 'PJ / Terceirizado' }), 'aso')).toEqual([])
})

// The trial period and the exam both end on 21 March, day 45 counted from 5 February. Leaving on
// that same day drops the request, while leaving one day later keeps it, which fixes the boundary
// as inclusive.
test.each([
  ['2026-03-21', []],
  ['2026-03-22', ['vencendo 2026-03-21']],
])('com a saída marcada para %s, só se pede o que vence antes dela', (desligamentoEm, esperados) => {
  const emExperiencia = { vinculo: 'CLT - Contrato Experiência', admissao: '2026-02-05', experienciaDias: 45 }
  const experiencia = comFicha({ ...emExperiencia, desligamentoEm })
  const exame = comFicha({ asoValidade: '2026-03-21', desligamentoEm })
  expect([prazos(experiencia, 'experiencia'), prazos(exame, 'aso')]).toEqual([esperados, esperados])
  // experienciasAVencer has to apply the same exit boundary as the deadline list.
  expect(experienciasAVencer(experiencia.fichas, hoje)).toHaveLength(esperados.length)
})

// The days share a group and arrive out of order. The earliest, Friday the 6th, sets the deadline,
// and the next working day is Monday the 9th.
test('CAT: o primeiro dia útil depois do primeiro dia lançado, até alguém dizer que foi emitida', () => {
  const dia = (data: string, resto: Partial<DetalheDaOcorrencia> = {}): DetalheDaOcorrencia => ({
    id: data,
    funcionarioId: 'ana',
    data,
    status: 'Atestado',
    motivo: 'acidente-trabalho',
    grupoId: 'g',
    ...resto,
  })
  // 6 de março de 2026 é sexta-feira.
  expect(prazos({ ausencias: [dia('2026-03-07'), dia('2026-03-06')] }, 'cat')).toEqual(['vencido 2026-03-09'])
  // The issue date sits on the second day of the group, and still settles the accident as a whole.
  expect(prazos({ ausencias: [dia('2026-03-06'), dia('2026-03-07', { catEmitidaEm: hoje })] }, 'cat')).toEqual([])
})

// The follow-up record is matched to the leave by the shared id "z". When an absence for the
// accident exists too, one deadline is expected, counted from the absence: Thursday the 5th leads
// to Friday the 6th.
test('CAT do acidente que entrou logo como escala zerada, se nenhuma ausência dele a leva já', () => {
  const zerado = { id: 'z', funcionarioId: 'ana', motivo: 'inss-acidente' as const, inicio: '2026-03-06', fim: null }
  const ausencia = {
    id: 'a',
    funcionarioId: 'ana',
    data: '2026-03-05',
    status: 'Atestado',
    motivo: 'acidente-trabalho',
  }
  const acompanhamentos = [{ id: 'z', funcionarioId: 'ana', inss: { catEmitidaEm: '2026-03-06' } }]
  expect(prazos({ zerados: [zerado] }, 'cat')).toEqual(['vencido 2026-03-09'])
  expect(prazos({ zerados: [zerado], acompanhamentos }, 'cat')).toEqual([])
  expect(prazos({ zerados: [{ ...zerado, canceladoEm: '2026-03-07T12:00:00Z' }] }, 'cat')).toEqual([])
  expect(prazos({ zerados: [zerado], ausencias: [ausencia] }, 'cat')).toEqual(['vencido 2026-03-06'])
})

test('acerto de contas: dez dias, antecipados quando o banco não abre', () => {
  // Ten days after 4 March is Saturday the 14th, so the date moves back to Friday the 13th.
  expect(prazos(comFicha({ desligamentoEm: '2026-03-04', status: 'Desligado' }), 'rescisao-477')).toEqual([
    'vencendo 2026-03-13',
  ])
  // The ten days of this exit ran out back in February, and nothing is listed for it.
  expect(prazos(comFicha({ desligamentoEm: '2026-02-01', status: 'Desligado' }), 'rescisao-477')).toEqual([])
  // The exit is still a month ahead, so this person remains active while having a rescission.
  const deAviso = comFicha({ desligamentoEm: '2026-04-10', rescisaoId: 'r' })
  const confirmada = { id: 'r', situacao: 'confirmada', termo: { liquidoCentavos: 1 } } as Rescisao
  const aRefazer = { ...confirmada, mudouDepois: { liquidoCentavos: 2, garantias: [] } }
  expect(prazos({ ...deAviso, rescisoes: [confirmada] }, 'rescisao-477')).toEqual([])
  // mudouDepois reopens a confirmed rescission. Its date is 41 days away and still appears,
  // because this rule sets no limit on how early it shows.
  expect(prazos({ ...deAviso, rescisoes: [aRefazer] }, 'rescisao-477')).toEqual(['vencendo 2026-04-20'])
})

test('eSocial: o evento parado aparece pelo que ele conta', () => {
  // No competencia is given, so the month comes from criadoEm: February 2026.
  const evento = (codigo: string, resto: Partial<EventoEsocial> = {}): EventoEsocial => ({
    id: codigo,
    codigo,
    situacao: 'rascunho',
    referencia: { funcionarioId: 'ana' },
    criadoEm: '2026-02-20T12:00:00Z',
    ...resto,
  })
  const eventosParados = [
    evento('S-2206', { entrada: { dtAlteracao: '2026-01-05' } }),
    evento('S-2230'),
    // Com o certificado vencido, o que se aprovou fica na fila; o que acaba de lá chegar vai já.
    evento('S-2205', { situacao: 'na_fila', tentativas: 3 }),
    evento('S-2299', { situacao: 'na_fila', tentativas: 0 }),
  ]
  const parado = 'S-2205: o envio falhou, e vai tentar-se de novo.'
  expect(apurar({ eventosParados }).prazos.flatMap(um => (um.tipo === 'esocial-rascunho' ? um.frase : []))).toEqual([
    parado,
  ])
  // The change of 5 January would fall due on 15 February, a Sunday, and comes out as Monday the
  // 16th.
  expect(prazos({ eventosParados }, 'esocial-alteracao')).toEqual(['vencido 2026-02-16'])
  // This event has no input data. It comes out on 16 March, the month after its creation, since
  // the 15th is a Sunday.
  expect(prazos({ eventosParados }, 'esocial-afastamento')).toEqual(['vencendo 2026-03-16'])
  // An S-2299 counts ten days from the exit, 3 to 13 March. The S-2230 goes to its own type
  // because its origem is a vacation, not because of its code.
  const outros = [
    evento('S-2299', { entrada: { dtDeslig: '2026-03-03', mtvDeslig: '02' } }),
    evento('S-2230', {
      origem: { tipo: 'ferias' },
      entrada: { inicio: { dtIniAfast: '2026-02-02', codMotAfast: '15' } },
    }),
  ]
  expect(prazos({ eventosParados: outros }, 'esocial-rascunho')).toEqual(['vencendo 2026-03-13'])
  expect(prazos({ eventosParados: outros }, 'esocial-ferias')).toEqual(['vencendo 2026-03-16'])
})

// Three companies stand for three states: norte closed February here, sul opened it and did not
// close it, and fora has no month recorded here at all.
test('fechamento do eSocial: de quem transmite por aqui sabe-se se foi feito; dos outros, só o dia', () => {
  const fichas = ['norte', 'sul', 'fora'].map(empresaId => ({ ...ana, id: empresaId, empresaId }))
  const noMes = (empresaId: string, competencia: string, situacao: 'fechada' | 'aberta') =>
    ({ id: `${empresaId}${competencia}`, empresaId, ambiente: 'producao', competencia, situacao }) as const
  const mesesNoEsocial = [
    noMes('norte', '2026-02', 'fechada'),
    noMes('sul', '2026-01', 'fechada'),
    noMes('sul', '2026-02', 'aberta'),
    // O que se mandou só para experimentar não ficou por fechar.
    { ...noMes('norte', '2026-01', 'aberta'), ambiente: 'restrita' },
  ]
  // A missing company becomes an empty string, so the general reminder reads as "vencendo " with a
  // trailing space.
  const doFechamento = (noDia: string) =>
    apurar({ hoje: noDia, fichas, mesesNoEsocial }).prazos.flatMap(({ tipo, situacao, empresaId = '' }) =>
      tipo === 'esocial' ? `${situacao} ${empresaId}` : [],
    )
  // Sorted because both entries share a date and the scenario is not about their order. The line
  // without a company stands for fora.
  expect(doFechamento('2026-03-10').sort()).toEqual(['vencendo ', 'vencendo sul'])
  // After the day has passed the general reminder goes away, as nothing here tells whether it was
  // done; sul remains because its open month is known.
  expect(doFechamento('2026-03-20')).toEqual(['vencido sul'])
  // Virado o mês, o que ficou por fechar continua por fechar.
  expect(doFechamento('2026-04-02').filter(prazo => prazo === 'vencido sul')).toHaveLength(1)
  // With norte alone, every company's closing can be checked here, so the gap has no reason to
  // appear.
  const soNorte = apurar({ fichas: fichas.slice(0, 1), mesesNoEsocial })
  expect(soNorte.lacunas.map(({ chave }) => chave)).not.toContain('esocial')
})

// An event that could not even be drafted is dated by its fact, 5 January, exactly like the
// drafted one above. The phrase joins the code to the missing item, with its first letter lowered.
test('o evento que ainda não se deixa gerar cobra-se pelo dia do que houve, com o que lhe falta', () => {
  const falta = { chave: 'contrato.jornada.horas', gravidade: 'impede' } as const
  const porGerar: EventoPorGerar = {
    id: 'x',
    codigo: 'S-2206',
    ambiente: 'producao',
    empresaId: 'norte',
    competencia: '2026-01',
    funcionarioId: 'ana',
    referencia: { funcionarioId: 'ana' },
    fato: { codigo: 'S-2206', dia: '2026-01-05' },
    faltas: [{ ...falta, oQueFalta: 'Falta a média de horas por semana do contrato.' }],
  }
  expect(
    apurar({ eventosPorGerar: [porGerar] }).prazos.filter(({ tipo }) => tipo === 'esocial-alteracao'),
  ).toMatchObject([
    { pessoaId: 'ana', venceEm: '2026-02-16', frase: 'S-2206: falta a média de horas por semana do contrato.' },
  ])
})

test('atestado longo: o INSS entra no 16º dia, e até a véspera dá tempo de pedir', () => {
  const dia = (data: string, dataFim?: string) => ({
    id: data,
    funcionarioId: 'ana',
    data,
    dataFim,
    status: 'Atestado',
    motivo: 'atestado',
  })
  // Day one is 2 March, so day 15 is the 16th and day 16 is the 17th; the deadline is the last day
  // paid by the company.
  expect(prazos({ ausencias: [dia('2026-03-02', '2026-03-30')] }, 'afastamento-15')).toEqual(['vencendo 2026-03-16'])
  // Exactly 15 days never reach the sixteenth, so nothing is asked.
  expect(prazos({ ausencias: [dia('2026-03-02', '2026-03-16')] }, 'afastamento-15')).toEqual([])
  // The same leave stored as one record per day must give the same answer as a single record with
  // an end date.
  const porDia = datasDoPeriodo('2026-03-02', '2026-03-20').map(data => ({ ...dia(data), grupoId: 'g' }))
  expect(prazos({ ausencias: porDia }, 'afastamento-15')).toEqual(['vencendo 2026-03-16'])
  expect(prazos({ ausencias: porDia, hoje: '2026-03-25' }, 'afastamento-15')).toEqual(['vencido 2026-03-16'])

  // A leave starting on day 16 shows that the handover was recorded. That deadline ends, and the
  // one for the INSS request starts: 31 March, day 30 counted from 2 March.
  const zerados = [{ id: 'z', funcionarioId: 'ana', inicio: '2026-03-17', motivo: 'inss-doenca' as const }]
  expect(prazos({ ausencias: porDia, zerados }, 'afastamento-15')).toEqual([])
  expect(prazos({ ausencias: porDia, zerados }, 'inss')).toEqual(['vencendo 2026-03-31'])
  // De quem saiu já não se pede alta nem perícia; o encaminhamento, só de quem saiu depois de o INSS entrar.
  const saiuEm = (desligamentoEm: string) => ({
    ausencias: porDia,
    hoje: '2026-03-25',
    fichas: [{ ...ana, status: 'Desligado' as const, desligamentoEm }],
  })
  expect(prazos({ ...saiuEm('2026-03-20'), zerados }, 'inss')).toEqual([])
  expect(prazos(saiuEm('2026-03-16'), 'afastamento-15')).toEqual([])
  // Leaving on the 17th means that day 16 was reached under contract, so the handover stays owed.
  expect(prazos(saiuEm('2026-03-17'), 'afastamento-15')).toEqual(['vencido 2026-03-16'])
  // A recorded request date settles the INSS deadline.
  const acompanhamentos = [{ id: 'z', funcionarioId: 'ana', inss: { pedidoEm: '2026-03-09' } }]
  expect(prazos({ ausencias: porDia, zerados, acompanhamentos }, 'inss')).toEqual([])
})

// The first instalment is due on 30 November; the second on 20 December, a Sunday, so it moves to
// Friday the 18th. Closing "anual" settles both. After the year turns, a year with nothing closed
// asks for nothing, and a closing made on 18 December leaves one more date, 10 January, which a
// closing made in January does not.
test.each([
  ['2026-11-15', [], ['vencendo 2026-11-30']],
  ['2026-12-10', ['primeira'], ['vencendo 2026-12-18']],
  ['2026-12-19', [], ['vencido 2026-11-30', 'vencido 2026-12-18']],
  ['2026-12-19', ['anual'], []],
  ['2027-01-04', ['primeira'], ['vencido 2026-12-18']],
  ['2027-01-04', ['primeira', 'anual'], []],
  ['2027-01-04', [], []],
  ['2027-01-04', ['anual'], ['vencendo 2027-01-10'], '2026-12-18T15:00:00Z'],
  ['2027-01-04', ['anual'], [], '2027-01-03T15:00:00Z'],
  ['2027-01-11', ['anual'], [], '2026-12-18T15:00:00Z'],
] as const)('13º salário em %s, fechadas %j', (dia, fechadas, esperados, fechadaEm?: string) => {
  // fechadaEm is added only in the rows that give it, so the others exercise a closing with no
  // recorded moment.
  const decimos = fechadas.map(parcela => ({
    ano: 2026,
    parcela,
    empresaId: '',
    situacao: 'fechada' as const,
    ...(fechadaEm && { fechadaEm }),
  }))
  expect(prazos({ hoje: dia, decimos }, 'decimo')).toEqual(esperados)
})

test('laudos: os de postos ativos que venceram ou vencem logo; o adicional sem validade é uma lacuna', () => {
  // The limit of the notice is 60 days: 9 May is exactly 60 from hoje and enters, 10 May is 61 and
  // stays out. The keys double as post id, name and status, which is how "inativo" becomes an
  // inactive post.
  const validades = { a: '2026-03-09', b: '2026-05-09', longe: '2026-05-10', inativo: '2026-01-01', sem: '' }
  const registros = {
    postos: Object.keys(validades).map(id => ({ id, nome: id, clienteId: 'c', status: id })),
    riscos: Object.entries(validades).map(
      ([id, validoAte]) => ({ id, insalubridadePct: 20, laudo: { validoAte } }) as RiscoDoPosto,
    ),
  }
  expect(prazos(registros, 'laudo')).toEqual(['vencido 2026-03-09', 'vencendo 2026-05-09'])
  // Index 0 works because Ana has an admission date and an exam validity, so no gap from the
  // personnel files comes before this one.
  expect(apurar(registros).lacunas[0]?.frase).toBe('1 posto paga adicional sem laudo com validade.')
})

// The expired exam accounts for the single overdue item, and the general eSocial closing for the
// one still ahead. The nearly empty file adds two gaps and no deadlines; although it is on a trial
// contract, no gap about trial days is expected without an admission date.
test('o que não dá para conferir é dito, e não contado como zero', () => {
  const semNada = { id: 'x', nome: '', vinculo: 'CLT - Contrato Experiência' }
  const { resumo, lacunas } = apurar({ fichas: [semNada, { ...ana, asoValidade: somarDias(hoje, -1) }] })
  expect(resumo).toEqual({ vencidos: 1, vencendo: 1 })
  expect(lacunas.map(({ chave }) => chave)).toEqual(['sem-admissao', 'sem-aso', 'esocial'])
})
