/*
 * Pins down how published shifts become coverage lines, and how those lines become totals by post
 * and alerts by person. The apurar helpers run that whole chain for one lotação plus a few shifts,
 * so a case states just what differs from a common base. The later tests feed swaps, moved days
 * and emergency releases straight to their own functions, with attention to people who changed
 * post and to records at the edge of the period.
 */
import { expect, test } from 'vitest'
import type { LiberacaoDeEmergencia, Lotacao, TrocaDeEscala, Turno } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { coberturaPorPosto } from './coberturaPorPosto'
import { agendasDasPessoas, coberturasDoPeriodo } from './coberturasDoPeriodo'
import { liberacoesDoPeriodo } from './liberacoesDoPeriodo'
import { quemMaisCobre } from './quemMaisCobre'
import { trocasEDiasTrocados } from './trocasEDiasTrocados'

const periodo = { de: '2026-03-01', ate: '2026-03-31' }
/**
 * With this base day the 12x36 shifts fall on 2, 4, 6 and 8 March, while the 3rd is a day off.
 * From 07:00 to 19:00 less a one-hour break each shift counts 11h, so the week starting on Monday
 * the 2nd already holds 44h.
 */
const ANA: Lotacao = {
  id: 'ana',
  funcionarioId: 'ana',
  postoId: 'a',
  status: 'Ativo',
  tipoJornada: '12x36',
  diaBase: '2026-03-02',
  horaEntrada: '07:00',
  horaSaida: '19:00',
}
/**
 * Starts one hour after ANA leaves at 19:00 on the same day and lasts 180 minutes; the 60 minutes
 * of rest and the hour totals expected below come from this.
 */
const COBERTURA = { funcionarioId: 'ana', postoId: 'b', data: '2026-03-02', horario: '20:00–23:00', origem: 'avulso' }

const expedientes = expedientesDosPostos({ postos: [], config: null })
const apurar = (...mudancas: Partial<Turno>[]) => apurarDe(ANA, ...mudancas)
function apurarDe(lotacao: Lotacao, ...mudancas: Partial<Turno>[]) {
  const turnos = mudancas.map(mudanca => ({ ...COBERTURA, ...mudanca }) as Turno)
  const pessoas = new Map()
  // The agendas need the same shifts and period that are later turned into lines; building them
  // from another list would compare coverages with a different roster.
  const agendaDe = agendasDasPessoas({ periodo, escalas: [lotacao], pessoas, expedientes, turnos })
  const registros = { agendaDe, pessoas, hojeISO: '2026-04-01' }
  // Pricing just one id lets a test mix known and unknown costs. At 1500 cents an hour, the four
  // hours from 19:00 to 23:00 give the 6000 expected below.
  const custoDaHoraExtra = (id: string) => (id === 'ana' ? 1500 : null)
  const linhas = coberturasDoPeriodo({ ...registros, periodo, turnos, postos: new Map(), custoDaHoraExtra })
  return { linhas, postos: coberturaPorPosto(linhas), pessoas: quemMaisCobre(linhas, registros) }
}

// An expected value of undefined means that no line may come out at all, as with the refused
// shift. Other cases compare just the listed fields of the first line.
test.each<[string, Partial<Turno>, object | undefined]>([
  ['repete a própria escala', { postoId: 'a', horario: '07:00–19:00' }, { categoria: 'titular', minutos: 0 }],
  ['emenda noutro posto', { horario: '19:00–23:00' }, { dobra: true, descansoMin: 0, custoCentavos: 6000 }],
  ['descansa uma hora', {}, { categoria: 'de-fora', descansoMin: 60 }],
  ['é na folga', { data: '2026-03-03', horario: '07:00–19:00' }, { dobra: false, minutos: 660, intervaloMin: 60 }],
  ['é de freelancer', { vinculo: 'freelancer' }, { dobra: false, minutos: 180, custoCentavos: null }],
  ['não tem duração', { horario: '07:00–07:00' }, { semHorario: true, minutos: 0 }],
  ['foi recusada', { estado: 'recusado' }, undefined],
])('a cobertura que %s', (_, turno, esperado) =>
  expect(apurar(turno).linhas[0]).toEqual(esperado && expect.objectContaining(esperado)),
)

test('o remanejo fica à parte, o custo que falta se avisa e a semana que estoura aparece', () => {
  // The shifts of ana and rui add up to 360 minutes, while bia's 180 count as remanejo and stay
  // out of that total. The cost is ana's 3h × 1500 = 4500, marked incomplete because rui has no
  // hourly rate.
  const { postos, pessoas } = apurar({}, { funcionarioId: 'rui' }, { funcionarioId: 'bia', remanejoId: 'r' })
  expect(postos).toMatchObject([
    { turnos: 2, minTotal: 360, minRemanejo: 180, custoCentavos: 4500, custoIncompleto: true },
  ])
  // Sorting by alert frees the assertion from the order quemMaisCobre returns. The array must have
  // exactly two people, so bia, who has just a remanejo, must be absent.
  expect(pessoas.toSorted((a, b) => Number(b.alerta) - Number(a.alerta))).toMatchObject([
    { funcionarioId: 'ana', semanasAcima: [{ de: '2026-03-02', semMin: 44 * 60, comMin: 47 * 60, limiteHoras: 44 }] },
    { funcionarioId: 'rui', alerta: false },
  ])
})

test('a semana de quem só um mês depois passou a outro posto é a do posto de então', () => {
  // Without an origem these are ordinary roster shifts: they feed the week's hours but must not
  // appear among the coverage lines.
  const noPosto = { origem: undefined, horario: '08:00–17:00', postoId: 'b' }
  const semana = [2, 3, 4, 5, 6].map(n => ({ ...noPosto, data: `2026-03-0${n}` }))
  const transferida: Lotacao = {
    ...ANA,
    ...{ tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
    anteriores: [{ campo: 'postoId', ate: '2026-03-31', valor: 'b' }],
  }
  const sabado = { data: '2026-03-07', postoId: 'c', horario: '08:00–14:00' }
  const { linhas, pessoas } = apurarDe(transferida, ...semana, sabado, { data: '2026-03-08', postoId: 'a' })
  // The shift on the 8th is at post a, her current one, yet counts as de-fora because she belonged
  // to b until 31 March.
  expect(linhas.map(({ categoria }) => categoria)).toEqual(['de-fora', 'de-fora'])
  // Five days of 8h give 40h. Saturday's six hours count as 5h45 after a 15-minute break, and
  // Sunday adds 3h, hence 48h45.
  expect(pessoas[0]!.semanasAcima).toMatchObject([{ semMin: 40 * 60, comMin: 48 * 60 + 45 }])
})

test('os turnos do posto de que já tinha saído, quando se soube, não somam à semana dela no novo', () => {
  const publicados = ['09', '10', '11', '12', '13'].map(dia => ({
    origem: undefined,
    postoId: 'b',
    data: `2026-03-${dia}`,
    horario: '18:00–22:00',
  }))
  const transferida: Lotacao = {
    ...ANA,
    ...{ tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
    anteriores: [{ campo: 'postoId', ate: '2026-03-08', valor: 'b' }],
  }
  // Four hours on top of five 8h days reach 44h. Adding the five four-hour shifts left at post b
  // would bring 20h more and raise a false alert.
  const sabado = { data: '2026-03-14', postoId: 'c', horario: '08:00–12:00' }
  const { pessoas } = apurarDe(transferida, ...publicados, sabado)
  expect(pessoas).toMatchObject([{ minutos: 240, semanasAcima: [] }])
})

test('a permuta de depois do período não é listada, nem o dia que ela explica; o outro sai uma vez, com quem o deu', () => {
  // The 31st is the permuta's return day, so the swap explains it even though its first day falls
  // in April. The 30th has no swap behind it and must remain, once, credited to the copy that
  // carries por although the unsigned copy comes first.
  const diasAjustados = ['2026-03-30', '2026-03-31'].map(data => ({ data, trabalha: true }))
  const por = { uid: 'u', nome: 'Marta', em: '2026-03-01T12:00:00.000Z' }
  const permuta = {
    id: 't',
    tipo: 'permuta',
    estado: 'aprovada',
    aFuncionarioId: 'ana',
    aDia: '2026-04-01',
    bDia: '2026-03-31',
  }
  const nomes = { nomeDoPosto: () => 'Portaria', nomeDaPessoa: () => 'Ana' }
  expect(
    trocasEDiasTrocados({
      periodo,
      trocas: [permuta as TrocaDeEscala],
      // O segundo posto ganhou, ao nascer, os dias já trocados no primeiro.
      escalas: [
        { ...ANA, id: 'outra', diasAjustados },
        { ...ANA, diasAjustados: diasAjustados.map(dia => ({ ...dia, por })) },
      ],
      ...nomes,
    }),
  ).toMatchObject({ trocas: [], dias: [{ data: '2026-03-30', porNome: 'Marta' }] })
})

test('a troca e o dia trocado são do posto em que a pessoa estava então', () => {
  const troca = {
    id: 't',
    tipo: 'cobertura',
    estado: 'aprovada',
    aFuncionarioId: 'ana',
    aEscalaId: 'ana',
    aDia: '2026-03-10',
  }
  // The move happens after 15 March, so the swap on the 10th and the day on the 12th belong to b,
  // and the day on the 20th to a.
  const lotacao: Lotacao = {
    ...ANA,
    anteriores: [{ campo: 'postoId', ate: '2026-03-15', valor: 'b' }],
    diasAjustados: ['2026-03-12', '2026-03-20'].map(data => ({ data, trabalha: true })),
  }
  const { trocas, dias } = trocasEDiasTrocados({
    periodo,
    trocas: [troca as TrocaDeEscala],
    escalas: [lotacao],
    // Returning the id as the name lets the assertion show which post was looked up.
    nomeDoPosto: id => id,
    nomeDaPessoa: id => id,
  })
  expect([trocas, dias].map(linhas => linhas.map(({ postoNome }) => postoNome))).toEqual([['b'], ['b', 'a']])
})

test.each([
  [{}, { situacao: 'valendo', horasDeValidade: 12.5, regras: ['Dois postos no mesmo horário'] }],
  [{ cancelada: true }, { situacao: 'desligada' }],
  [{ valeAte: 'ontem' }, { situacao: 'vencida', horasDeValidade: null }],
])('a liberação da última noite do período, com %j', (mudanca, esperado) => {
  // At three hours behind UTC, as in Brasília, 02:00Z on 1 April is still 23:00 on 31 March,
  // inside the period. From there to 14:30Z is 12.5 hours. Of the two rules just one may be listed
  // as released, and an unreadable end date counts as expired with no duration.
  const liberacao = {
    criadaEm: '2026-04-01T02:00:00.000Z',
    valeAte: '2026-04-01T14:30:00.000Z',
    ...mudanca,
    regras: ['conflito-da-noite', 'menor-de-18'],
  } as LiberacaoDeEmergencia
  const agoraISO = '2026-04-01T10:00:00.000Z'
  expect(liberacoesDoPeriodo({ periodo, liberacoes: [liberacao], agoraISO })).toMatchObject([esperado])
})
