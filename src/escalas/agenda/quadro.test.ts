/*
 * Checks how the agenda is computed from its records: how many people a post asks for on a day,
 * who is there, who is away and why, and how many places stay open. Small builders supply default
 * records, and a chain of helpers assembles them into the board, takes its rows, and picks the
 * first cell, so that a case states just what differs from the defaults. The last tests do the
 * same for document warnings, contract gaps, the clock's list of expected people, and the agenda's
 * address.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import type { LinhaPrevista, Lotacao, Posto, Turno } from '../tipos'
import { agendaPorPessoa } from './agendaPorPessoa'
import { documentosAVencer } from './documentosAVencer'
import { casarComAsLinhas, linhasDoDia, quantidadeNoDia } from './efetivo'
import { escalaDoDia } from './escalaDoDia'
import { estadoDaAgenda, urlDoEstadoDaAgenda } from './estadoDaAgenda'
import { celulaPassaNoFiltro } from './filtroDaAgenda'
import { lacunasDosPostos } from './lacunasDosPostos'
import { comOsTurnos, criarQuadro, diasSeguidos, type RegistrosDoQuadro, SEM_TURNOS } from './quadro'
import { rotulosDeAusencia } from './rotulosDeAusencia'
import { idDoTurno } from './turno'

/**
 * The dates are fixed because the rules depend on the weekday: these are a Monday, a Tuesday and a
 * Saturday, and the holiday Tiradentes falls on a Wednesday in 2027.
 */
const SEGUNDA = '2027-03-01'
const TERCA = '2027-03-02'
const SABADO = '2027-03-06'
const TIRADENTES = '2027-04-21'

/**
 * Two people contracted in 12x36 take turns, so the default line asks for one person a day, not
 * two.
 */
const linha = (campos: Partial<LinhaPrevista> = {}): LinhaPrevista => ({
  funcao: 'Vigilante',
  quantidade: 2,
  escala: '12x36',
  horaInicio: '07:00',
  horaFim: '19:00',
  horario: '',
  ...campos,
})
const posto = (campos: Partial<Posto> = {}): Posto => ({
  id: 'p',
  nome: 'Portaria',
  clienteId: 'c',
  previstos: [linha()],
  ...campos,
})
/**
 * Counting from diaBase, the default 12x36 posting works on Monday and rests on Tuesday. Moving
 * diaBase to Tuesday gives the other half of the pair.
 */
const lotacao = (nome: string, campos: Partial<Lotacao> = {}): Lotacao => ({
  id: nome,
  funcionarioId: nome,
  funcionarioNome: nome,
  postoId: 'p',
  status: 'Ativo',
  tipoJornada: '12x36',
  diaBase: SEGUNDA,
  horaEntrada: '07:00',
  horaSaida: '19:00',
  ...campos,
})
const ficha = (id: string, campos: Partial<Funcionario> = {}) =>
  ({ id, nome: id, cargo: 'Vigilante', ...campos }) as Funcionario
const turno = (nome: string, campos: Partial<Turno> = {}): Turno => {
  // Post and day are read with their defaults first, because the id is built from them. An
  // override in campos then changes the id as well as the fields.
  const { postoId = 'p', data = SEGUNDA } = campos
  return {
    id: idDoTurno(postoId, data, nome),
    postoId,
    data,
    funcionarioId: nome,
    funcionarioNome: nome,
    funcao: 'Vigilante',
    horario: '07:00–19:00',
    estado: 'publicado',
    ...campos,
  }
}
const ausencia = (campos: Partial<Ausencia> = {}): Ausencia => ({
  id: 'o',
  funcionarioId: 'Ana',
  data: SEGUNDA,
  status: 'Falta',
  ...campos,
})

/**
 * The person's name is also the occurrence id, so several sick people in one case do not share an
 * id.
 */
const doente = (funcionarioId: string) => ausencia({ id: funcionarioId, funcionarioId, status: 'Atestado' })

/**
 * Ana works on Monday and Bia on Tuesday, so by default the post is fully covered on both days.
 * The result is still a function that awaits the shifts, which lets a test rebuild the same board
 * with others.
 */
const quadro = (registros: Partial<RegistrosDoQuadro> = {}) =>
  criarQuadro({
    postos: [posto()],
    escalas: [lotacao('Ana'), lotacao('Bia', { diaBase: TERCA })],
    funcionarios: [ficha('Ana'), ficha('Bia')],
    ocorrencias: [],
    ferias: [],
    config: null,
    dias: [SEGUNDA, TERCA],
    ...registros,
  })
const linhas = (registros?: Partial<RegistrosDoQuadro>, turnos: Turno[] = []) =>
  quadro(registros)(comOsTurnos(SEM_TURNOS, turnos))
/**
 * First post and first day: Monday in the default records, when Ana alone is on duty.
 */
const celula = (registros?: Partial<RegistrosDoQuadro>, turnos?: Turno[]) => linhas(registros, turnos)[0]!.celulas[0]!

// A rotating scale divides the contracted number by its cycle: 4 in 12x36 give 2 a day, 3 in 24x48
// give 1, and 6 in 4x2 give 4. A 5x2 line asks for its full number on weekdays and nothing on
// Saturday, unless it is marked for all days, when 2 people give 1 on either day. An unreadable
// quantity asks for nobody.
test.each<[string, number, string, number, Partial<LinhaPrevista>?]>([
  ['12x36', 4, SABADO, 2],
  ['24x48', 3, SEGUNDA, 1],
  ['4x2', 6, SEGUNDA, 4],
  ['Escala 05 × 2', 3, SEGUNDA, 3],
  ['5x2', 3, SABADO, 0],
  ['', 2, SABADO, 2],
  ['12x36', Number.NaN, SEGUNDA, 0],
  ['5x2', 2, SEGUNDA, 1, { todosOsDias: true }],
  ['5x2', 2, SABADO, 1, { todosOsDias: true }],
])('uma linha de %s com %d contratados pede em %s %d', (escala, quantidade, dia, pede, resto) =>
  expect(quantidadeNoDia(linha({ escala, quantidade, ...resto }), dia)).toBe(pede),
)

test('quem sobra de dia não tapa a noite, e um cargo equivalente ocupa a linha que ninguém mais ocupa', () => {
  const previstos = [
    linha(),
    linha({ horaInicio: '19:00', horaFim: '07:00' }),
    linha({ funcao: 'Porteiro', contaTambem: ['Vigia'] }),
  ]
  // Two guards with day hours, one Vigia and one gardener. Both guards go to the day line, which
  // shows 2 present against 1 asked for, and the night line stays open. The Vigia fills the
  // Porteiro line through contaTambem, and the gardener fits no line, hence the null index.
  const deDia = ['Vigilante', 'VIGILANTE (armado)', 'Vigia', 'Jardineiro'].map(funcao => ({
    funcao,
    horaEntrada: '07:00',
  }))
  expect(
    casarComAsLinhas(linhasDoDia(previstos, SEGUNDA), deDia).map(l => [l.rotulo, l.indice, l.real, l.vago]),
  ).toEqual([
    ['Jardineiro', null, 1, 0],
    ['Porteiro', 2, 1, 0],
    ['Vigilante 07:00–19:00', 0, 2, 0],
    ['Vigilante 19:00–07:00', 1, 0, 1],
  ])
})

test('um dia inteiro em 12x36 pede metade da gente de dia e metade à noite', () => {
  // 07:00 to 07:00 is a 24-hour line. Four people in 12x36 give two a day, split into one for the
  // day and one for the night.
  const diaInteiro = linha({ quantidade: 4, horaFim: '07:00' })
  // Even positions start on Monday and odd ones on Tuesday, so Ana and Caio are the two on duty in
  // the cell examined, both with day hours. One of them is surplus and the night lacks one.
  const comDeDia = ['Ana', 'Bia', 'Caio', 'Duda'].map((nome, i) => lotacao(nome, { diaBase: i % 2 ? TERCA : SEGUNDA }))
  const cobertura = (escalas: Lotacao[]) =>
    celula({ postos: [posto({ previstos: [diaInteiro] })], escalas }).cobertura.map(l => [l.rotulo, l.previsto, l.vago])
  expect(cobertura(comDeDia)).toEqual([
    ['Vigilante 07:00–19:00', 1, 0],
    ['Vigilante 19:00–07:00', 1, 1],
  ])
  // Quem já estava com as 24 horas conta para um dos turnos, e não abre uma vaga que ontem não havia.
  expect(cobertura(comDeDia.map(l => ({ ...l, horaSaida: '07:00' }))).map(([, , vago]) => vago)).toEqual([0, 0])
})

test('quem cobre as 24 horas ocupa o dia e a noite, se ninguém lá está', () => {
  const previstos = [linha(), linha({ horaInicio: '19:00', horaFim: '07:00' })]
  const noite = lotacao('Bia', { horaEntrada: '19:00', horaSaida: '07:00' })
  // previstos is read at the time of the call, so replacing its first line further down changes
  // what the last check computes.
  const cobertura = (horario: string, ...escalas: Lotacao[]) =>
    celula({ postos: [posto({ previstos })], escalas }, [turno('Caio', { origem: 'avulso', horario })]).cobertura.map(
      ({ real, vago }) => [real, vago],
    )
  expect(cobertura('07:00–19:00')).toEqual([
    [1, 0],
    [0, 1],
  ])
  // Run with nobody at night and then with Bia there. The night shows 1 present both times, so the
  // 24-hour person fills it only when it would otherwise be empty.
  for (const escalas of [[], [noite]])
    expect(cobertura('07:00–07:00', ...escalas)).toEqual([
      [1, 0],
      [1, 0],
    ])
  // O lugar é que é de 24 horas, e o da noite continua vago.
  previstos[0] = linha({ escala: '24x48', horaFim: '07:00' })
  // With the first line now lasting 24 hours, Caio's whole shift goes to that one place and
  // nothing is left over for the night.
  expect(cobertura('07:00–07:00').map(([, vago]) => vago)).toEqual([0, 1])
})

/**
 * There are no postings, so the one person asked for on Monday shows up as an open place if the
 * contract is in force, and as 0 if it is not.
 */
const comContratoDesde = (vigenciaInicio: string, anteriores?: Posto['anteriores']) => ({
  postos: [posto({ contratoId: 'c', anteriores })],
  contratos: [{ id: 'c', clienteId: 'c', vigenciaInicio }],
  escalas: [],
})
const RECUSA = turno('Ana', { estado: 'recusado' })
const AVULSO = turno('Caio', { origem: 'avulso' })
// The number is the open places on Monday, when one person is asked for and only Ana is on duty.
// Anything that takes her away gives 1, and a valid cover brings it back to 0. The renewed
// contract still gives 1 because the post's earlier contract applies up to Saturday. When the
// cargos do not match the contract, no open place is counted even though Ana refused.
test.each<[string, Partial<RegistrosDoQuadro>, Turno[], number]>([
  ['a dupla se reveza', {}, [], 0],
  ['uma falta a aprovar', { ocorrencias: [ausencia({ aprovacao: 'pendente' })] }, [], 1],
  ['uma falta recusada', { ocorrencias: [ausencia({ aprovacao: 'recusada' })] }, [], 0],
  ['um atestado que começou antes', { ocorrencias: [ausencia({ data: '2027-02-25', dataFim: TERCA })] }, [], 1],
  ['duas horas no médico', { ocorrencias: [ausencia({ horaInicio: '08:00', horaFim: '10:00' })] }, [], 0],
  ['a CNV vencida', { funcionarios: [ficha('Ana', { cnvValidade: '2027-02-28' })] }, [], 1],
  ['a escala zerada', { escalas: [lotacao('Ana', { escalaZerada: [{ id: 'z', inicio: SEGUNDA }] })] }, [], 1],
  ['uma recusa', {}, [RECUSA], 1],
  ['uma recusa coberta', {}, [RECUSA, AVULSO], 0],
  ['uma cobertura também recusada', {}, [RECUSA, { ...AVULSO, estado: 'recusado' }], 1],
  [
    'uma recusa, e um atestado de quem a cobria',
    { ocorrencias: [ausencia({ funcionarioId: 'Caio', status: 'Atestado' })] },
    [RECUSA, AVULSO],
    1,
  ],
  ['o contrato a começar hoje', comContratoDesde(SEGUNDA), [], 1],
  ['o contrato a começar amanhã', comContratoDesde(TERCA), [], 0],
  [
    'o contrato renovado de amanhã em diante',
    comContratoDesde(TERCA, [{ campo: 'contratoId', ate: SABADO, valor: 'velho' }]),
    [],
    1,
  ],
  ['cargos que o contrato não conhece', { funcionarios: [ficha('Ana', { cargo: 'Vigia' })] }, [RECUSA], 0],
])('vagas do dia com %s', (_, registros, turnos, vagos) => expect(celula(registros, turnos).vagos).toBe(vagos))

const A_NOITE = { horaEntrada: '19:00', horaSaida: '07:00' }
/**
 * Nilo works nights from Monday on, and his holidays below run from Monday to Saturday, so his
 * night on the examined day is empty unless a case changes that.
 */
const nilo = lotacao('Nilo', A_NOITE)
const FERIAS_DO_NILO = [{ funcionarioId: 'Nilo', inicio: SEGUNDA, fim: SABADO, status: 'Programada' }] as Ferias[]
/**
 * A zeroed scale with a start and no end, so the person is away on any of the days tested here.
 */
const NO_INSS = { escalaZerada: [{ id: 'z', inicio: '2025-01-10' }] }
/**
 * A one-off shift under another function, Zelador, taken to fill a vacancy. It shows that the
 * hours, and not the cargo, decide whether the empty place is filled.
 */
const chamar = (nome: string, horario: string) =>
  turno(nome, { origem: 'avulso', funcao: 'Zelador', horario, cobre: { motivo: 'vaga' } })
const DO_CLIENTE: NonNullable<RegistrosDoQuadro['contratos']>[number] = {
  id: 'k',
  clienteId: 'c',
  status: 'Ativo',
  funcoes: [linha()],
}
const NOITE_VAZIA = ['19:00 Porteiro']
/**
 * Overrides the rotation for Monday alone, either giving the day off or making the person work.
 */
const ajustado = (quem: Lotacao, trabalha: boolean): Lotacao => ({
  ...quem,
  diasAjustados: [{ data: SEGUNDA, trabalha, por: { uid: '', nome: '', em: '' } }],
})
/**
 * Same hours as Nilo but starting on Tuesday, so he is off on Monday unless an adjustment brings
 * him in.
 */
const rui = lotacao('Rui', { ...A_NOITE, diaBase: TERCA })
const zelador = lotacao('Ana', { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' })
/**
 * Caio stands in for Ana by name. Because of that, his presence during the day may not be used to
 * fill Nilo's place in the same post.
 */
const noLugarDaAna = { ...chamar('Caio', '08:00–17:00'), cobre: { motivo: 'ferias', funcionarioId: 'Ana' } } as Turno
// With no planned lines and an ended contract, the places are inferred from the team itself: a
// shift is empty when its holder is away and nobody else comes at those hours. The last column
// lists the empty ones by start time and cargo. A colleague starting at 18:00 still fills the
// 19:00 place, but one in 5x2 does not count for a rotating one. A place already taken over by a
// substitute, or left by someone who quit, is not reported.
test.each<[string, Partial<RegistrosDoQuadro>, Turno[], string[]]>([
  ['todos vêm', { ferias: [] }, [], []],
  ['o da noite está de férias', {}, [], NOITE_VAZIA],
  ['o contrato dele não diz funções', { contratos: [{ ...DO_CLIENTE, funcoes: [] }] }, [], NOITE_VAZIA],
  ['ninguém puxou as funções do contrato', { contratos: [DO_CLIENTE] }, [], []],
  ['só se quer saber das pessoas', { contratos: undefined }, [], []],
  ['o posto é de uma empresa que não se vê', { conhece: () => false }, [], []],
  ['um colega entra à mesma hora', { escalas: [nilo, lotacao('Ana', { ...A_NOITE, horaEntrada: '18:00' })] }, [], []],
  [
    'à mesma hora só vem quem não faz plantões',
    { escalas: [nilo, lotacao('Ana', { ...A_NOITE, tipoJornada: '5x2' })] },
    [],
    NOITE_VAZIA,
  ],
  ['quem está no INSS já foi substituído', { ferias: [], escalas: [lotacao('Ana', NO_INSS), lotacao('Bia')] }, [], []],
  ['quem está no INSS não foi substituído', { ferias: [], escalas: [lotacao('Ana', NO_INSS)] }, [], ['07:00 Zelador']],
  ['o substituto também não vem', { escalas: [nilo, lotacao('Ana', { ...A_NOITE, ...NO_INSS })] }, [], NOITE_VAZIA],
  ['quem falta é o jardineiro', { escalas: [lotacao('Nilo', { tipoJornada: '5x2' })] }, [], []],
  ['quem falta saiu da empresa', { funcionarios: [ficha('Nilo', { desligamentoEm: '2027-02-28' })] }, [], []],
  ['avisou que não vem', { ferias: [] }, [turno('Nilo', { estado: 'recusado' })], NOITE_VAZIA],
  ['chamou-se alguém de outro cargo', {}, [chamar('Caio', '19:00–07:00')], []],
  ['quem se chamou também não vem', {}, [{ ...chamar('Caio', '19:00–07:00'), estado: 'recusado' }], NOITE_VAZIA],
  ['chamou-se alguém, mas para o dia', {}, [chamar('Caio', '07:00–19:00')], NOITE_VAZIA],
  ['chamou-se alguém, mas para uma festa', {}, [chamar('Caio', '14:00–22:00')], NOITE_VAZIA],
  ['chamou-se alguém para as 24 horas', {}, [chamar('Caio', '07:00–07:00')], []],
  ['um freelancer está lá à mesma hora', { escalas: [nilo, { ...rui, tipoJornada: 'Freelancer' }] }, [], []],
  ['quem se chamou cobre o zelador', { escalas: [lotacao('Nilo'), zelador] }, [noLugarDaAna], ['07:00 Porteiro']],
  ['deu-se folga ao da noite', { ferias: [], escalas: [ajustado(nilo, false), rui] }, [], NOITE_VAZIA],
  ['o da noite trocou com o colega', { ferias: [], escalas: [ajustado(nilo, false), ajustado(rui, true)] }, [], []],
])('no posto de que nenhum contrato fala, %s', (_, registros, turnos, vazios) => {
  // The base case has Nilo on holiday at night and Ana by day. A row that passes ferias, escalas
  // or contratos replaces the whole list instead of adding to it.
  const { cobertura, vagos } = celula(
    {
      postos: [posto({ previstos: [] })],
      contratos: [{ ...DO_CLIENTE, status: 'Encerrado' }],
      escalas: [nilo, lotacao('Ana')],
      funcionarios: [ficha('Nilo', { cargo: 'Porteiro' }), ficha('Ana', { cargo: 'Zelador' })],
      ferias: FERIAS_DO_NILO,
      ...registros,
    },
    turnos,
  )
  const abertas = cobertura.flatMap(({ vago, horaInicio, funcao }) => (vago ? `${horaInicio} ${funcao}` : []))
  // The total is checked along with the list, so that the cell's count and its open lines cannot
  // drift apart.
  expect([abertas, vagos]).toEqual([vazios, vazios.length])
})

test.each([
  ['12x36', false, 1],
  ['24x48', false, 0],
  ['12x36', true, 0],
])(
  'sem contrato, no feriado, um plantão de %s vazio (o posto fecha: %s) pede %d',
  (tipoJornada, fechaNoFeriado, pede) => {
    // The only person is away without an end date, so the shift is empty for certain and the
    // result depends on the scale and on whether the post closes.
    const escalas = [lotacao('Ana', { tipoJornada, diaBase: TIRADENTES, ...NO_INSS })]
    const postos = [posto({ previstos: [], fechaNoFeriado })]
    expect(celula({ postos, contratos: [], escalas, dias: [TIRADENTES] }).vagos).toBe(pede)
  },
)

const DO_JARDIM = linha({ funcao: 'Jardineiro', quantidade: 1, escala: 'Escala Especial', horaInicio: '08:00' })
const noJardim = (nome: string, diasFolga: number[], campos: Partial<Lotacao> = {}) =>
  lotacao(nome, { tipoJornada: 'Escala Especial', diasFolga, horaEntrada: '08:00', horaSaida: '17:00', ...campos })
/**
 * diasFolga counts from Sunday as 0, so resting on 0, 2, 4 and 6 leaves Monday, Wednesday and
 * Friday to work. The next one leaves Tuesday and Thursday.
 */
const SEG_QUA_SEX = noJardim('Ana', [0, 2, 4, 6])
const TER_QUI = noJardim('Bia', [0, 1, 3, 5, 6])
const LIMPEZA = linha({ ...DO_JARDIM, escala: '5x2' })
/**
 * The default start is in March, so with this end date the sickness covers the whole week from 19
 * to 25 April.
 */
const adoecem = (...nomes: string[]) => nomes.map(nome => ({ ...doente(nome), dataFim: '2027-04-25' }))
// One digit per day from Monday to Sunday, with the holiday on Wednesday. With Ana sick the result
// is 1000100: her Monday and Friday are open, and her Wednesday is not because of the holiday. A
// place that belongs to nobody is open on the seven days. With two places and Ana sick, the
// unowned one adds 1 to each day, giving 2111211. For a line of all days, Ana's presence leaves
// open the days she does not work, the holiday included: 0111011.
test.each<[string, LinhaPrevista[], Lotacao[], string[], string]>([
  ['uma pessoa, que vem', [DO_JARDIM], [SEG_QUA_SEX], [], '0000000'],
  ['uma pessoa doente', [DO_JARDIM], [SEG_QUA_SEX], ['Ana'], '1000100'],
  ['uma pessoa no INSS', [DO_JARDIM], [{ ...SEG_QUA_SEX, ...NO_INSS }], [], '1000100'],
  ['duas no mesmo lugar, doentes', [DO_JARDIM], [SEG_QUA_SEX, TER_QUI], ['Ana', 'Bia'], '1101100'],
  ['um lugar que não é de ninguém', [DO_JARDIM], [], [], '1111111'],
  ['dois lugares, e um não é de ninguém', [{ ...DO_JARDIM, quantidade: 2 }], [SEG_QUA_SEX], ['Ana'], '2111211'],
  ['todos os dias', [{ ...DO_JARDIM, todosOsDias: true }], [SEG_QUA_SEX], [], '0111011'],
  [
    'outra linha igual, de segunda a sexta',
    [DO_JARDIM, LIMPEZA],
    [noJardim('Bia', [], { tipoJornada: '5x2' }), SEG_QUA_SEX],
    [],
    '0000000',
  ],
])(
  'as vagas de uma "Escala Especial", na semana de um feriado na quarta: %s',
  (_, previstos, escalas, doentes, vagas) => {
    const [jardim] = linhas({
      postos: [posto({ previstos })],
      escalas,
      funcionarios: escalas.map(({ id }) => ficha(id, { cargo: 'Jardineiro' })),
      ocorrencias: adoecem(...doentes),
      dias: diasSeguidos('2027-04-19', 7),
    })
    expect(jardim!.celulas.map(({ vagos }) => vagos).join('')).toBe(vagas)
  },
)

const EXTRAS = ['Gil', 'Hugo', 'Ivo', 'Joca']
/**
 * Four reinforcement shifts, changed one by one through mudar. Returning null drops that person's
 * shift altogether, which is not the same as keeping it with a refused state.
 */
const comExtras = (mudar: (nome: string, i: number) => Partial<Turno> | null = () => ({})) =>
  EXTRAS.flatMap((nome, i) => {
    const mudanca = mudar(nome, i)
    return mudanca ? turno(nome, { origem: 'avulso', cobre: { motivo: 'vaga', reforco: true }, ...mudanca }) : []
  })
const saiu = [ficha('Ana'), ficha('Bia'), ficha('Gil', { status: 'Desligado', desligamentoEm: '2027-02-28' })]
// The pair is the number asked for and the open places. The line has no scale, so it asks for 2,
// and the four reinforcements raise that to 6. One who falls sick or refuses still counts as asked
// for and leaves a gap: two sick and one refusal give 3. One removed from the agenda, or now part
// of the team, no longer adds to the demand, which falls to 5. With no planned lines the demand
// stays at 0.
test.each<[string, Partial<RegistrosDoQuadro>, Turno[], [number, number]]>([
  ['todos vieram', {}, comExtras(), [6, 0]],
  ['um dos dois adoeceu', { ocorrencias: [doente('Ana')] }, comExtras(), [6, 1]],
  [
    'os dois adoeceram, e um reforço recusou',
    { ocorrencias: [doente('Ana'), doente('Bia')] },
    comExtras((_, i) => (i ? {} : { estado: 'recusado' })),
    [6, 3],
  ],
  ['um reforço adoeceu', { ocorrencias: [doente('Gil')] }, comExtras(), [6, 1]],
  ['um reforço saiu da empresa', { funcionarios: saiu }, comExtras(), [6, 1]],
  [
    'um reforço adoeceu, e já há quem o cubra',
    { ocorrencias: [doente('Gil')] },
    [...comExtras(), turno('Lia', { origem: 'avulso', cobre: { funcionarioId: 'Gil', motivo: 'atestado' } })],
    [6, 0],
  ],
  ['tirou-se um reforço da agenda', {}, comExtras((_, i) => (i ? {} : null)), [5, 0]],
  ['o reforço passou a ser da equipe', { escalas: ['Ana', 'Bia', 'Gil'].map(n => lotacao(n)) }, comExtras(), [5, 0]],
  ['o reforço é de outra função', {}, comExtras(() => ({ funcao: 'Brigadista', estado: 'recusado' })), [6, 4]],
  ['o posto não diz quantos pede', { postos: [posto({ previstos: [] })] }, comExtras(), [0, 0]],
])('com quatro reforços num posto de dois, %s', (_, registros, turnos, [pede, vagos]) =>
  expect(
    celula(
      {
        postos: [posto({ previstos: [linha({ escala: '' })] })],
        escalas: [lotacao('Ana'), lotacao('Bia')],
        ...registros,
      },
      turnos,
    ),
  ).toMatchObject({ totalPrevisto: pede, vagos }),
)

test('no sábado em que o posto não pede ninguém, quem se chamou e não veio também faz falta', () => {
  const noSabado = (estado?: Turno['estado']) =>
    celula(
      { dias: [SABADO], escalas: [], postos: [posto({ previstos: [linha({ escala: '5x2' })] })] },
      comExtras(() => ({ data: SABADO, ...(estado && { estado }) })),
    )
  // The 5x2 line asks for nobody on Saturday, so the four called in are the whole demand. If they
  // come nothing is open, and if they refuse 4 places are.
  expect([noSabado().vagos, noSabado('recusado').vagos]).toEqual([0, 4])
})

test('os dias de antes de uma mudança de jornada mostram quem trabalhava neles, com as horas de então', () => {
  // The old 6x1 hours apply up to and including Saturday the 6th, so Ana appears on it from 06:00
  // to 14:00. A week later the 5x2 applies, and she is off on Saturday.
  const jornadasAnteriores = [{ ate: SABADO, tipoJornada: '6x1', horaEntrada: '06:00', horaSaida: '14:00' }]
  const escalas = [lotacao('Ana', { tipoJornada: '5x2', jornadasAnteriores })]
  const [antes, depois] = linhas({ escalas, dias: [SABADO, '2027-03-13'] })[0]!.celulas
  expect([antes!.pessoas.map(p => p.horario), depois!.pessoas]).toEqual([['06:00–14:00'], []])
})

test('no feriado só o 12x36 trabalha; com o posto fechado, todos são dispensados e nada se publica', () => {
  const registros = {
    dias: [TIRADENTES],
    escalas: [lotacao('Ana', { diaBase: TIRADENTES }), lotacao('Bia', { tipoJornada: '5x2' })],
  }
  // The line asks for one person and Ana's 12x36 falls on this day, so nothing is open. Bia's 5x2
  // rests on the holiday and is counted apart instead of being listed.
  expect(celula(registros)).toMatchObject({ pessoas: [{ nome: 'Ana' }], folgamNoFeriado: 1, vagos: 0 })
  const [fechado] = linhas({ ...registros, postos: [posto({ fechaNoFeriado: true })] })
  expect(fechado).toMatchObject({ vagos: 0, aPublicar: 0 })
  // When the post closes, both people stay listed with the reason for their dispensation,
  // including Bia, who is left out of the list when it opens.
  expect(fechado!.celulas[0]!.pessoas.map(p => p.afastadaPor)).toEqual(
    Array(2).fill('Dispensa — feriado (Tiradentes), posto fechado'),
  )
})

// Two contracted in 12x36 go on asking for one on the holiday. A 5x2 line asks for none, unless it
// is marked for all days.
test.each([
  ['12x36', undefined, 1],
  ['5x2', undefined, 0],
  ['5x2', true, 1],
])('no feriado, o posto que abre pede a uma linha de %s (de todos os dias: %s) %d', (escala, todosOsDias, pede) => {
  const postos = [posto({ previstos: [linha({ escala, todosOsDias, quantidade: 2 })] })]
  expect(celula({ postos, escalas: [], dias: [TIRADENTES] })).toMatchObject({ totalPrevisto: pede, vagos: pede })
})

test('cada dia mostra quem estava no posto, e os feriados que ele então tinha; ninguém antes da admissão', () => {
  const VESPERA = '2027-04-20'
  // The final date is inclusive: Ana still belongs to post q on the 20th and appears in Portaria
  // from the 22nd. On the 21st she is missing from Portaria because a 5x2 rests on a holiday.
  const anteriores = [{ campo: 'postoId', ate: VESPERA, valor: 'q' }]
  const diaria = { tipoJornada: '5x2', diaBase: '' }
  const recepcao = posto({
    id: 'q',
    nome: 'Recepção',
    anteriores: [{ campo: 'fechaNoFeriado', ate: TIRADENTES, valor: true }],
  })
  const todas = linhas({
    dias: [VESPERA, TIRADENTES, '2027-04-22'],
    postos: [posto(), recepcao],
    escalas: [
      lotacao('Ana', { ...diaria, anteriores }),
      lotacao('Bia', diaria),
      lotacao('Caio', { ...diaria, postoId: 'q' }),
    ],
    funcionarios: [ficha('Ana'), ficha('Bia', { admissao: '2027-04-22' }), ficha('Caio', { nome: 'Caio Lima' })],
  })
  const nomes = (linha: (typeof todas)[number]) => linha.celulas.map(({ pessoas }) => pessoas.map(({ nome }) => nome))
  // Bia appears only on the 22nd, the day she was admitted. Caio is still listed on the holiday
  // because Recepção was closed then, and a closed post shows its team as dispensed. His full name
  // comes from his record and not from the posting.
  expect(todas.map(nomes)).toEqual([
    [[], [], ['Ana', 'Bia']],
    [['Ana', 'Caio Lima'], ['Caio Lima'], ['Caio Lima']],
  ])
  expect(todas[1]!.celulas[1]!.feriado).toMatchObject({ fecha: true })
})

test('o posto que fechou continua na agenda nos dias em que funcionou, e depois deles não pede ninguém', () => {
  const fechado = posto({ status: 'Inativo', anteriores: [{ campo: 'status', ate: SEGUNDA, valor: 'Ativo' }] })
  const [portaria] = linhas({ postos: [fechado] })
  // Monday is the last active day and still asks for one person. Tuesday has no people and no
  // demand, and a period made up only of days after the closing drops the row altogether.
  expect(portaria!.celulas.map(({ pessoas, vagos, totalPrevisto }) => [pessoas.length, vagos, totalPrevisto])).toEqual([
    [1, 0, 1],
    [0, 0, 0],
  ])
  expect(linhas({ postos: [fechado], dias: [TERCA] })).toEqual([])
})

test('a cobertura de um posto desativado depois sai da agenda, salvo a de quem veio', () => {
  const fechado = posto({ status: 'Inativo', anteriores: [{ campo: 'status', ate: SEGUNDA, valor: 'Ativo' }] })
  const cobre = { data: TERCA, origem: 'avulso' } as const
  // Both covers fall on the day after the post closed. Duda has a recorded presence and remains as
  // proof of the work done, while Caio's shift leaves the agenda.
  const coberturas = [turno('Caio', cobre), turno('Duda', { ...cobre, presencaManual: `${TERCA}T10:00:00Z` })]
  expect(linhas({ postos: [fechado] }, coberturas)[0]!.celulas[1]!.pessoas.map(({ nome }) => nome)).toEqual(['Duda'])
})

test('quem se chama para um feriado em que o posto fecha trabalha, também quem é de lá', () => {
  const registros = { dias: [TIRADENTES], postos: [posto({ fechaNoFeriado: true })] }
  const escalas = [lotacao('Ana', { diaBase: TIRADENTES }), lotacao('Bia', { diaBase: TIRADENTES })]
  const chamadas = ['Bia', 'Caio'].map(nome => turno(nome, { data: TIRADENTES, origem: 'avulso' }))
  // An ordinary shift does not call Ana in, so the closed post dispenses her. Bia belongs to the
  // same team, but her avulso shift is a call for that day, so she works like Caio, who came from
  // outside.
  const { pessoas, vagos } = celula({ ...registros, escalas }, [turno('Ana', { data: TIRADENTES }), ...chamadas])
  expect([vagos, pessoas.map(({ nome, afastadaPor }) => [nome, !!afastadaPor])]).toEqual([
    0,
    [
      ['Ana', true],
      ['Bia', false],
      ['Caio', false],
    ],
  ])
})

test('a remanejada de uma função que o contrato não pede também já não se espera na origem', () => {
  const registros = {
    postos: [posto(), posto({ id: 'q', nome: 'Obra' })],
    escalas: [lotacao('Ana'), lotacao('Bia')],
    funcionarios: [ficha('Ana', { cargo: 'Jardineiro' }), ficha('Bia')],
  }
  const noDestino = turno('Ana', { postoId: 'q', origem: 'avulso', remanejoId: 'r' })
  const doDia = linhas(registros, [noDestino])
  // The contract asks for no gardener, so Ana is listed among the other functions. The move has to
  // be marked there too, or her own agenda would show her in both posts.
  expect(doDia.find(um => um.posto.id === 'p')?.celulas[0]?.outrasFuncoes).toMatchObject([{ remanejadaPara: 'q' }])
  const [ana] = agendaPorPessoa(doDia, [SEGUNDA, TERCA])
  expect(ana?.dias[0]?.map(({ postoId }) => postoId)).toEqual(['q'])
})

test('o remanejo de quem está em dois postos só a tira do outro nas mesmas horas', () => {
  const registros = {
    postos: ['manha', 'obra', 'tarde'].map(id => posto({ id, nome: id })),
    escalas: [
      lotacao('m', { funcionarioId: 'Ana', postoId: 'manha', horaEntrada: '08:00', horaSaida: '12:00' }),
      lotacao('t', { funcionarioId: 'Ana', postoId: 'tarde', horaEntrada: '13:00', horaSaida: '17:00' }),
    ],
    funcionarios: [ficha('Ana')],
  }
  // Returns the posts from which Ana is marked as moved away, given the hours of the shift in
  // obra.
  const tiradaDe = (horario: string) => {
    const remanejo = { postoId: 'obra', origem: 'avulso', remanejoId: 'r', remanejadaDe: 'manha', horario } as const
    const celulas = linhas(registros, [turno('Ana', remanejo)]).map(({ celulas: [segunda] }) => segunda!)
    return celulas.flatMap(({ postoId, pessoas }) => (pessoas.some(p => p.remanejadaPara) ? postoId : []))
  }
  // 08:00–12:00 meets the morning posting alone. 08:00–17:00 also meets the one from 13:00 to
  // 17:00, so she leaves both, even though remanejadaDe names just the morning one.
  expect(['08:00–12:00', '08:00–17:00'].map(tiradaDe)).toEqual([['manha'], ['manha', 'tarde']])
})

const noLugarDe = (funcionarioId: string, campos: Partial<Turno> = {}): Partial<Turno> => ({
  origem: 'avulso',
  cobre: { funcionarioId, motivo: 'ferias' },
  ...campos,
})
// The last column is the name shown as covering Ana, whose hours are 07:00–19:00. Caio is sick in
// every row, so his cover does not count, but whoever covers him in turn counts for Ana. Half a
// shift is not enough by itself, while 07:00–13:00 and 13:00–19:00 together fill the day and give
// both names.
test.each<[string, Turno[], string | undefined]>([
  ['ninguém', [], undefined],
  ['outra pessoa', [turno('Marta', noLugarDe('Ana'))], 'Marta'],
  ['quem avisou que não vem', [turno('Marta', noLugarDe('Ana', { estado: 'recusado' }))], undefined],
  ['quem entretanto adoeceu', [turno('Caio', noLugarDe('Ana'))], undefined],
  ['quem cobre a que adoeceu', [turno('Caio', noLugarDe('Ana')), turno('Marta', noLugarDe('Caio'))], 'Marta'],
  ['quem só vem de manhã', [turno('Marta', noLugarDe('Ana', { horario: '07:00–13:00' }))], undefined],
  [
    'duas pessoas, meio turno cada uma',
    [
      turno('Marta', noLugarDe('Ana', { horario: '07:00–13:00' })),
      turno('Rui', noLugarDe('Ana', { horario: '13:00–19:00' })),
    ],
    'Marta e Rui',
  ],
])('no lugar de quem está de férias, %s', (_, turnos, cobertaPor) => {
  const ferias = [{ funcionarioId: 'Ana', inicio: SEGUNDA, fim: SABADO, status: 'Programada' }] as Ferias[]
  const registros = { ferias, ocorrencias: [doente('Caio')] }
  const [ana] = celula(registros, turnos).pessoas.filter(({ nome }) => nome === 'Ana')
  expect([ana!.afastadaPor, ana!.cobertaPor]).toEqual(['Férias', cobertaPor])
})

test('quem foi remanejada abre vaga na origem, não se publica nela, e na agenda dela só aparece o destino', () => {
  const postos = [posto(), posto({ id: 'q', nome: 'Recepção' })]
  const todas = linhas({ postos }, [turno('Ana', { postoId: 'q', origem: 'avulso', remanejoId: 'r' })])
  const origem = todas[0]!.celulas[0]!
  expect(origem).toMatchObject({ vagos: 1, pessoas: [{ afastadaPor: 'Em remanejo para Recepção' }] })
  // One shift is left to publish, Bia's on Tuesday. Ana's Monday is not published in the post she
  // left.
  expect(todas[0]!.aPublicar).toBe(1)
  expect(['remanejado', 'buraco', 'falta'].map(situacao => celulaPassaNoFiltro(origem, { situacao }))).toEqual([
    true,
    true,
    false,
  ])
  expect(agendaPorPessoa(todas, [SEGUNDA, TERCA])[0]).toMatchObject({
    diasDeTrabalho: 1,
    dias: [[{ postoNome: 'Recepção', situacao: 'trabalha' }], []],
  })
  const recusado = { postoId: 'q', origem: 'avulso', remanejoId: 'r', estado: 'recusado' } as const
  // If Ana refuses the move, she is expected back at her post and her shift there becomes
  // publishable, making 2 with Bia's. If the refusal comes from a recorded absence, she is not
  // coming at all and the count stays at 1.
  const naOrigem = (faltaId?: string) => linhas({ postos }, [turno('Ana', { ...recusado, faltaId })])[0]!.aPublicar
  expect([naOrigem(), naOrigem('f')]).toEqual([2, 1])
})

test('quem passou do último dia na empresa deixa a vaga aberta, ainda que a lotação e o turno publicado continuem', () => {
  // These are Ana's working days in 12x36 from Monday. Her last day, the 3rd, still counts. On the
  // 5th she is gone from the cell in spite of a published shift, and the one place is open.
  const dias = [SEGUNDA, '2027-03-03', '2027-03-05']
  const [naPortaria] = quadro({
    postos: [posto({ previstos: [linha({ quantidade: 1 })] })],
    escalas: [lotacao('Ana')],
    funcionarios: [ficha('Ana', { status: 'Ativo', desligamentoEm: '2027-03-03' })],
    dias,
  })(comOsTurnos(SEM_TURNOS, [turno('Ana', { data: '2027-03-05', origem: 'avulso' })]))
  expect(naPortaria!.celulas.map(({ pessoas, vagos }) => [pessoas.length, vagos])).toEqual([
    [1, 0],
    [1, 0],
    [0, 1],
  ])
})

test('o documento que vence no meio do período abre a vaga só daí em diante', () => {
  const dias = [SEGUNDA, '2027-03-03', '2027-03-05']
  const [naPortaria] = quadro({
    postos: [posto({ previstos: [linha({ quantidade: 1 })] })],
    escalas: [lotacao('Ana')],
    funcionarios: [ficha('Ana', { cnvValidade: '2027-03-03' })],
    dias,
  })(SEM_TURNOS)
  // The document is still good on the day it expires. From the 5th on she remains in the list with
  // the reason, but no longer fills the place.
  expect(naPortaria!.celulas.map(({ data, pessoas, vagos }) => [data, pessoas[0]!.impedidaPor, vagos])).toEqual([
    [dias[0], null, 0],
    [dias[1], null, 0],
    [dias[2], 'CNV vencida', 1],
  ])
})

test('um turno mudado refaz só o posto dele, e um turno apagado some', () => {
  const montar = quadro({ postos: [posto(), posto({ id: 'q', nome: 'Recepção' })] })
  const comRecusa = comOsTurnos(SEM_TURNOS, [RECUSA])
  const antes = montar(comRecusa)
  // The third argument takes shifts away. Without the refusal Ana is expected again, and the open
  // place closes.
  const depois = montar(comOsTurnos(comRecusa, [], [RECUSA]))
  expect([antes[0]!.vagos, depois[0]!.vagos]).toEqual([1, 0])
  // Checked by identity and not by content: a row whose shifts did not change must be the same
  // object, which is what a memoized row needs to skip drawing.
  expect(depois[1]).toBe(antes[1])
})

test('a ausência leva o motivo para quem o lê, a situação para os outros, e vale mais que as férias', () => {
  const ferias = [{ funcionarioId: 'Ana', inicio: SEGUNDA, fim: SABADO, diasGozados: 6, status: 'Programada' as const }]
  const ocorrencias = [ausencia({ motivo: 'atestado', aprovacao: 'pendente' }), ausencia({ id: 'p', data: TERCA })]
  const rotulos = rotulosDeAusencia(ocorrencias, ferias)
  // Monday has both an absence and holidays, and the absence wins. With a reason the label names
  // it and adds the pending approval, without one it shows the status, and Saturday has only the
  // holidays.
  expect([SEGUNDA, TERCA, SABADO].map(dia => rotulos.get(`Ana|${dia}`))).toEqual([
    'Atestado médico — a aprovar',
    'Falta',
    'Férias',
  ])
})

test('só o documento de vigilante impede, e o aviso começa a 60 dias', () => {
  const { impedidos, avisos } = documentosAVencer(
    [
      ficha('Ana', { cnvValidade: '2027-02-28', reciclagemValidade: '2027-01-01' }),
      ficha('Bia', { asoValidade: '2027-02-01', cnvValidade: '2027-04-30', reciclagemValidade: '2027-05-01' }),
      ficha('Caio', { cargo: 'Porteiro', cnvValidade: '2027-02-27', asoValidade: 'ilegível' }),
    ],
    SEGUNDA,
  )
  // Only Ana is impeded, by the CNV that expired the day before. Bia's expired ASO and the CNV of
  // Caio, who is a Porteiro, give a warning without taking them off duty.
  expect([...impedidos]).toEqual([['Ana', 'CNV vencida']])
  // Days counted from 1 March, the longest overdue first. 30 April is 60 days away and enters, 1
  // May is 61 and does not, and the unreadable date gives no warning.
  expect(avisos.map(({ diasParaVencer }) => diasParaVencer)).toEqual([-59, -28, -2, -1, 60])
})

test('as lacunas comparam o melhor dia de cada linha, com quem mais precisa na frente', () => {
  const postos = [
    posto({ id: 'sem', previstos: [] }),
    posto({ id: 'sobra' }),
    posto({ id: 'falta', previstos: [linha({ quantidade: 6 })] }),
    posto(),
  ]
  // One person per post, plus Bia in sobra, working on Monday and resting on Tuesday. The post
  // falta asks for 6 ÷ 2 = 3 and has 1, so 2 are missing. The post sobra asks for 1 and has 2. The
  // default post matches on Monday, its best day, so it is not listed.
  const escalas = [
    ...postos.map(({ id }) => lotacao(`de ${id}`, { postoId: id })),
    lotacao('Bia', { postoId: 'sobra' }),
  ]
  const dias = [{ data: SEGUNDA }, { data: TERCA }]
  expect(lacunasDosPostos({ postos, escalas, dias, cargoDe: () => 'Vigilante', nomeDe: id => id })).toMatchObject([
    { postoId: 'falta', faltam: [{ funcao: 'Vigilante', quantos: 2 }] },
    { postoId: 'sobra', sobram: [{ quantos: 1 }] },
    { postoId: 'sem', semPrevistos: true },
  ])
})

// The window opens four hours before the start and closes four hours after the end, with the
// closing minute left out. For 22:00–06:00 that is from 18:00 to 09:59 on the next day, and a
// 24-hour shift from 07:00 lasts until 10:59. A plain hyphen is read like the dash. Without
// readable hours, '25:00' included, the shift holds for its calendar day only.
test.each<[string, Partial<Turno>, string, boolean]>([
  ['a noite, quatro horas antes', { horario: '22:00–06:00' }, '03-01T18:00', true],
  ['a noite, cedo demais', { horario: '22:00-06:00' }, '03-01T17:59', false],
  ['a noite, na manhã seguinte', { horario: '22:00–06:00' }, '03-02T09:59', true],
  ['a noite, tarde demais', { horario: '22:00–06:00' }, '03-02T10:00', false],
  ['24 horas', { horario: '07:00–07:00' }, '03-02T10:59', true],
  ['sem horário, no dia', { horario: '' }, '03-01T23:59', true],
  ['sem horário, no dia seguinte', { horario: '25:00' }, '03-02T00:00', false],
  ['recusado', { estado: 'recusado' }, '03-01T08:00', false],
])('o relógio espera quem tem turno: %s', (_, campos, hora, esperada) => {
  // The offset is written into the instant, so the result does not depend on the time zone of the
  // machine running the test.
  const pedido = {
    postoId: 'p',
    agoraMs: Date.parse(`2027-${hora}-03:00`),
    turnos: [turno('Ana', campos)],
    lotacao: [lotacao('Ana')],
  }
  const { escalados, outros, motivo } = escalaDoDia({ ...pedido, regime: 'escala' })
  // Someone who is not expected moves to the other list instead of vanishing, so the two counts
  // add up to the single posting.
  expect([escalados.length, outros.length, motivo]).toEqual(esperada ? [1, 0, 'turnos'] : [0, 1, 'sem-turno-publicado'])
  expect(escalaDoDia({ ...pedido, regime: 'aberto' })).toMatchObject({ escalados: [], motivo: 'regime-aberto' })
})

// With Tuesday the 2nd as today, a date is pulled back to the Monday of its week, and values equal
// to the defaults are not written. So de=2027-03-03 gives the current week and an empty address,
// while the 10th becomes the 8th. The older semana and modo=radar are still read and come out in
// the present form. Dates that do not exist, and a post id with a slash, are dropped.
test.each([
  ['de=2027-03-03&periodo=7&ver=posto&situacao=qualquer&vinculo=pj', ''],
  ['semana=2027-03-10', 'de=2027-03-08'],
  ['modo=radar&de=2027-02-30', 'periodo=30'],
  ['dia=a/b|2027-03-02', ''],
  ['dia=p|2027-02-30', ''],
  ['dia=p|2027-04-21&ver=pessoa', 'ver=pessoa&dia=p%7C2027-04-21'],
])('o endereço %s se reescreve como %j', (lido, escrito) =>
  expect(String(urlDoEstadoDaAgenda(estadoDaAgenda(new URLSearchParams(lido), TERCA), TERCA))).toBe(escrito),
)
