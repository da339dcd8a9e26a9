// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import type { Lotacao } from '@/escalas/tipos'
import { AvisoDeFaltas } from './AvisoDeFaltas'
import { apurarFaltasDoMes, type PedidoDasFaltas } from './apurarFaltasDoMes'
import { faltasEmAberto, separarPorConfirmar } from './faltas'
import { frequenciaDaPessoa } from './frequenciaDaPessoa'
import { batidasDoTexto } from './paraTestes'

// The notice tests look texts up on the whole screen, so what one test rendered must be gone
// before the next.
afterEach(cleanup)

/**
 * One person per outcome: two on a known schedule, a day labourer, one with no schedule filled in
 * and one with a name the calculation does not know.
 */
const JORNADAS = { ana: '6x1', bia: '6x1', caio: 'Diarista', davi: '', edu: 'Turnão' }
const ESCALA: Lotacao = { id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' }
/**
 * The base the other cases spread and override. It is 05:00 on 12 March, so the 12th is not yet a
 * missed day, and 'sem-posto' is an employee without any posting.
 */
const pedido: PedidoDasFaltas = {
  competencia: '2026-03',
  agora: new Date('2026-03-12T05:00:00-03:00'),
  funcionarios: [...Object.keys(JORNADAS), 'sem-posto'].map(id => ({ id, nome: id, admissao: '2026-03-09' })),
  escalas: Object.entries(JORNADAS).map(
    ([id, tipoJornada]): Lotacao => ({ ...ESCALA, id, funcionarioId: id, tipoJornada }),
  ),
  pontos: batidasDoTexto('E08:00 S17:00'),
  ocorrencias: [],
  ajustes: [],
  ferias: [{ funcionarioId: 'bia', inicio: '2026-03-10', fim: '2026-03-20', status: 'Paga' } as Ferias],
}

test('falta quem devia trabalhar: férias, diaristas e quem não tem posto ficam de fora, e o que não se sabe é dito', () => {
  const { pessoas, naoApurados } = apurarFaltasDoMes(pedido)
  // Ana punched on the 10th, which leaves the 9th (3 days open, atencao) and the 11th (1 day,
  // recente). Bia's holidays start on the 10th, so only the 9th is hers. Equal ages are ordered by
  // name.
  expect(faltasEmAberto(pessoas, '2026-03-12')).toMatchObject([
    { funcionarioId: 'ana', data: '2026-03-09', diasEmAberto: 3, urgencia: 'atencao' },
    { funcionarioId: 'bia', data: '2026-03-09' },
    { funcionarioId: 'ana', data: '2026-03-11', urgencia: 'recente' },
  ])
  // Only davi and edu are reported as not assessed; the day labourer and the person without a post
  // appear in neither list. Sixteen characters are enough to tell the reasons apart.
  expect(naoApurados.map(({ motivo }) => motivo.slice(0, 16))).toEqual(['a lotação não di', 'Jornada "Turnão"'])
  // A month that does not exist gives empty lists instead of throwing.
  expect(apurarFaltasDoMes({ ...pedido, competencia: '2026-13' })).toEqual({ pessoas: [], naoApurados: [] })
})

test('quem mudou de posto é julgado, em cada dia, pelo posto em que estava', () => {
  // Builds one history entry: campo held valor up to and including ate, and the current value
  // applies from the next day.
  const era = (campo: string, ate: string, valor: unknown) => ({ anteriores: [{ campo, ate, valor }] })
  const postos = [
    {
      id: 'a',
      uf: 'RJ',
      municipio: 'Rio de Janeiro',
      fechaNoFeriado: false,
      ...era('fechaNoFeriado', '2026-04-30', true),
    },
    { id: 'b', uf: 'SP', municipio: 'São Paulo' },
  ]
  // Ana is at post 'b' today and was at 'a' until ate. With no punches, every expected day becomes
  // a missed day, and the result is the list of day numbers: '2026-03-09' gives 9.
  const faltasEm = (competencia: string, ate: string, nosPostos?: string[], tipoJornada = '5x2') =>
    apurarFaltasDoMes({
      ...pedido,
      competencia,
      nosPostos,
      agora: new Date('2026-05-02T12:00:00-03:00'),
      funcionarios: [{ id: 'ana', nome: 'Ana', admissao: '2026-01-01' }],
      escalas: [{ ...ESCALA, postoId: 'b', tipoJornada, ...era('postoId', ate, 'a') }],
      calendarios: calendariosDosPostos(postos, null),
      pontos: [],
    }).pessoas.flatMap(({ dias }) => dias.flatMap(({ data, status }) => (status === 'falta' ? +data.slice(8) : [])))

  // March 2026 has 22 weekdays. She was at 'a' for the whole month, so filtering by 'b' finds none
  // of them.
  expect([['a'], ['b']].map(so => faltasEm('2026-03', '2026-03-31', so).length)).toEqual([22, 0])
  // The move after the 15th splits the same 22: ten weekdays from the 2nd to the 13th, twelve from
  // the 16th to the 31st.
  expect([['a'], ['b']].map(so => faltasEm('2026-03', '2026-03-15', so).length)).toEqual([10, 12])
  // São Sebastião só para o Rio; e o 12x36 folga no feriado de um posto que então fechava.
  expect(faltasEm('2026-01', '2026-01-31')).not.toContain(20)
  // By the 20th she is already at the São Paulo post, where that day is an ordinary Tuesday.
  expect(faltasEm('2026-01', '2026-01-19')).toContain(20)
  expect(faltasEm('2026-04', '2026-04-30', undefined, '12x36')).not.toContain(21)
  // Also shows that the 21st is a working day in her cycle, so the line before passes because of
  // the holiday and not because of a day off.
  expect(faltasEm('2026-04', '2026-04-20', undefined, '12x36')).toContain(21)
})

test('a quem ficou lotado num posto que fechou só se conta a falta que alguém lançou, até ir para outro', () => {
  // Open up to 15 March and closed from the 16th.
  const fechou = { id: 'a', status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-03-15', valor: 'Ativo' }] }
  const lancada = { id: 'o', funcionarioId: 'ana', data: '2026-03-18', status: 'Falta' }
  // faltasCom reads this variable at each call, so setting it changes the calls that follow until
  // it is set back.
  let nosPostos: string[] | undefined
  const faltasCom = (posto: object, lotacao: Partial<Lotacao> = {}, ...outras: Lotacao[]) =>
    apurarFaltasDoMes({
      ...pedido,
      nosPostos,
      agora: new Date('2026-05-02T12:00:00-03:00'),
      funcionarios: [{ id: 'ana', nome: 'Ana', admissao: '2026-03-12' }],
      escalas: [{ ...ESCALA, postoId: 'a', tipoJornada: '5x2', ...lotacao }, ...outras],
      calendarios: calendariosDosPostos([posto, { id: 'b' }], null),
      pontos: [],
      ocorrencias: [lancada],
    }).pessoas.flatMap(({ dias }) => dias.flatMap(({ data, status }) => (status === 'falta' ? +data.slice(8) : [])))
  // Admitted on Thursday the 12th: the 12th and 13th come before the closing, and the 18th counts
  // only because someone recorded it.
  expect(faltasCom(fechou)).toEqual([12, 13, 18])
  const mudou = { postoId: 'b', anteriores: [{ campo: 'postoId', ate: '2026-03-29', valor: 'a' }] }
  // The move takes effect on Monday the 30th, so counting resumes with the 30th and 31st.
  expect(faltasCom(fechou, mudou)).toEqual([12, 13, 18, 30, 31])
  // Também estava noutro, que continua aberto: é nele que falta.
  const noOutro = { ...ESCALA, id: 'outra', postoId: 'b', tipoJornada: '5x2' }
  // The weekdays from the 12th to the 31st: 2 + 5 + 5 + 2 = 14.
  expect(faltasCom(fechou, {}, noOutro)).toHaveLength(14)
  // Ao cliente do que fechou só se mostram as de antes.
  nosPostos = ['a']
  expect(faltasCom(fechou, {}, noOutro)).toEqual([12, 13])
  nosPostos = undefined
  // Aos dias que só o que fechou pede, ninguém falta, venha ele antes ou depois do outro na lista.
  const horas = { horaEntrada: '08:00', horaSaida: '16:00' }
  // With 0 to 5 off, only Saturdays are worked: 14, 21 and 28 March within her contract.
  const aosSabados = { ...noOutro, ...horas, tipoJornada: 'Escala Especial', diasFolga: [0, 1, 2, 3, 4, 5] }
  // 'A' and 'C' fall on either side of 'B', so both orders of the postings are tried. The 12th and
  // 13th come from the closed post while it was open, and the 18th from the recorded absence.
  for (const postoNome of ['A', 'C'])
    expect(faltasCom(fechou, { ...horas, postoNome }, { ...aosSabados, postoNome: 'B' })).toEqual([
      12, 13, 14, 18, 21, 28,
    ])
  // Do que fechou antes de isso se lembrar, não se sabe desde quando.
  expect(faltasCom({ id: 'a', status: 'Inativo' })).toHaveLength(14)
  const reaberto = { campo: 'status', ate: '2026-04-10', valor: 'Inativo' }
  // The history says when the closing ended but not when it began, so March is counted in full.
  expect(faltasCom({ id: 'a', status: 'Ativo', anteriores: [reaberto] })).toHaveLength(14)
  // With both entries the closed stretch is known, 16 March to 10 April, and March gives the same
  // days as for a post that never reopened.
  expect(faltasCom({ ...fechou, status: 'Ativo', anteriores: [...fechou.anteriores, reaberto] })).toEqual([12, 13, 18])
})

// Admission is on Tuesday the 10th in the base record. A dismissal on the 13th still counts that
// day, while a posting ended on the 12th without dismissal stops at the 11th.
test.each<[quem: string, ficha: Partial<Funcionario>, encerradaEm: Dia, mes: string, faltas: number[]]>([
  ['saiu da empresa', { status: 'Desligado', desligamentoEm: '2026-03-13' }, '2026-03-13', '2026-03', [10, 11, 12, 13]],
  ['saiu no mês anterior', { status: 'Desligado', desligamentoEm: '2026-03-13' }, '2026-03-13', '2026-04', []],
  ['ficou sem posto', {}, '2026-03-12', '2026-03', [10, 11]],
  [
    'voltou a ser admitido',
    {
      admissao: '2026-05-04',
      contratosAnteriores: [{ admissao: '2026-03-10', desligamentoEm: '2026-03-13' }] as never,
    },
    '2026-03-13',
    '2026-03',
    [10, 11, 12, 13],
  ],
])('as faltas de quem %s continuam no mês, como no espelho', (_, ficha, encerradaEm, mes, faltas) => {
  const pessoa: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2026-03-10', ...ficha }
  const encerrada = { status: 'Inativo', alteracaoDaEscala: { porUid: '', porNome: '', em: '', encerradaEm } } as const
  const escalas = [{ ...ESCALA, tipoJornada: '5x2', ...encerrada }]
  const agora = new Date('2026-05-02T12:00:00-03:00')
  const mesmoMes = { ...pedido, competencia: mes, funcionarios: [pessoa], escalas, pontos: [], ferias: [], agora }
  const emFalta = (dias: readonly { data: string; status: string }[]) =>
    dias.flatMap(({ data, status }) => (status === 'falta' ? +data.slice(8) : []))
  const { pessoas, naoApurados } = apurarFaltasDoMes(mesmoMes)
  expect([pessoas.flatMap(({ dias }) => emFalta(dias)), naoApurados]).toEqual([faltas, []])
  const calendarios = calendariosDosPostos([], null)
  // The same month goes through the individual calculation, which must give the same days as the
  // monthly one; a change to either that the other does not follow fails here.
  expect(emFalta(frequenciaDaPessoa({ ...mesmoMes, mes, calendarios }, pessoa, agora).freq.dias)).toEqual(faltas)
})

test('uma batida nova refaz só a conta de quem a bateu', () => {
  const lembrado: PedidoDasFaltas = { ...pedido, memoria: criarMemoriaPorPessoa() }
  // This first run has to come before the new punch, since it fills the memory that the second run
  // reuses.
  const [, bia] = apurarFaltasDoMes(lembrado).pessoas
  const depois = apurarFaltasDoMes({ ...lembrado, pontos: batidasDoTexto('E08:00 S17:00 +E08:00') }).pessoas
  // Index 10 is 11 March: the added '+E08:00' falls on the day after the 10th, and an entry alone
  // is enough for 'presente'.
  expect(depois[0]?.dias[10]?.status).toBe('presente')
  // toBe compares identity, so an equal but recalculated list would fail.
  expect(depois[1]?.dias).toBe(bia?.dias)
})

test('o aviso mostra as seis mais antigas, a idade de cada uma e quem não se pôde apurar', () => {
  // Seen from the 20th, the ages are 15, 3, 2, 1, 1, 0 and 0 days, which covers the three
  // urgencies.
  const pessoas = ['05', '17', '18', '19', '19', '20', '20'].map((dia, i) => ({
    funcionarioId: `p${i}`,
    funcionarioNome: `Pessoa ${i}`,
    dias: [{ data: `2026-03-${dia}`, status: 'falta' as const }],
  }))
  const naoApurados = ['Zé', 'Ivo'].map(nome => ({ funcionarioId: nome, funcionarioNome: nome, motivo: '' }))
  // Reversed on purpose for the check: the notice has to restore oldest first by itself.
  const faltas = faltasEmAberto(pessoas, '2026-03-20').reverse()
  render(<AvisoDeFaltas faltas={faltas} naoApurados={naoApurados} periodo="março" consequencia="Descontam." />)
  const linhas = () => screen.getAllByRole('listitem').map(({ textContent }) => textContent)
  screen.getByText('7 faltas sem justificativa — 1 há mais de 15 dias — março')
  expect(linhas().slice(0, 3)).toEqual([
    'Pessoa 0 · 05/03— em aberto há 15 dias',
    'Pessoa 1 · 17/03— há 3 dias',
    'Pessoa 2 · 18/03',
  ])
  // Six absences come first, so index 6 is the line of those not assessed, grouped by their shared
  // reason and in name order. After the click the seventh absence takes that position.
  expect(linhas()[6]).toBe('o sistema não consegue apurar o mês desta pessoaIvo · Zé')
  fireEvent.click(screen.getByText('e mais 1 — ver a última'))
  expect(linhas()[6]).toBe('Pessoa 6 · 20/03')
})

test('a falta de quem o posto não tinha como ver chegar diz-se à parte, e não pesa nas outras', () => {
  const dias = ['2026-03-04', '2026-03-05'].map(data => ({ data, status: 'falta' as const }))
  const pessoas = ['Flora', 'Ana'].map(nome => ({ funcionarioId: nome, funcionarioNome: nome, dias }))
  // The keys join person and date, so Ana's 4th stays an ordinary absence while her 5th is set
  // apart.
  const semFonte = new Set(['Flora|2026-03-04', 'Flora|2026-03-05', 'Ana|2026-03-05'])
  const separadas = separarPorConfirmar(faltasEmAberto(pessoas, '2026-03-06'), semFonte)
  expect(separadas.faltas).toMatchObject([{ funcionarioId: 'Ana', data: '2026-03-04' }])
  render(<AvisoDeFaltas {...separadas} periodo="março" consequencia="Descontam." />)
  screen.getByText('1 falta sem justificativa — março')
  // Flora comes first because her oldest day is older than Ana's, and her two days share one
  // entry.
  screen.getByText('Sem como confirmar: Flora, 04/03 e 05/03; Ana, 05/03')
})
