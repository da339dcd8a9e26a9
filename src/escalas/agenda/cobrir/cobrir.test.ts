/*
 * Checks the rules behind a cover without rendering the form: who can go, who is suggested first,
 * which days are covered, what blocks or warns, and who fills a vacancy or is a reinforcement.
 * Most cases build people with `vida` and pass them to `equipeParaEscalar` or
 * `conferenciaDaCobertura` with a variation of `ALVO`. The shared fixtures are only read, and each
 * variation is a new object, so the tests don't depend on their order. The expected results rest
 * on real weekdays: 1 March 2027 is a Monday.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { datasDoPeriodo } from '../../jornada/ausenciasPorDia'
import { diasACobrir } from '../../jornada/coberturas'
import type { Lotacao } from '../../tipos'
import { expedientesDosPostos, pedidosNoDia } from '../../valendo/expedientes'
import type { CelulaDoDia, PessoaNaCelula } from '../celulas'
import { linhasDoDia } from '../efetivo'
import { cuidados, equipeParaEscalar, filtrarEquipe, impedimento } from '../equipeParaEscalar'
import { conferenciaDaCobertura, diasLivres, semanaDaCobertura, type VidaDaPessoa } from './conferenciaDaCobertura'
import {
  lotacaoACobrir,
  lugarAberto,
  type PedidoDeCobertura,
  quemVaiDeReforco,
  textoDoReforco,
  VAGA_EM_ABERTO,
} from './pedidoDeCobertura'
import { sugestoesDeCobertura } from './sugestoesDeCobertura'

const SEGUNDA = '2027-03-01'
const TERCA = '2027-03-02'
const QUARTA = '2027-03-03'
const QUINTA = '2027-03-04'
/**
 * The default target is one 12-hour day shift on Tuesday, seen from Monday. Tests spread it and
 * replace only what they study.
 */
const ALVO = {
  postoId: 'p',
  dias: [TERCA],
  horario: '07:00–19:00',
  hoje: SEGUNDA,
  nomeDoPosto: (id: string) => `Posto ${id}`,
}

/** O posto "escola" fecha nos feriados, que são duas sextas; "obra" está desativada. */
const SEXTA = '2027-03-05'
const SEXTA_DE_JANEIRO = '2027-01-08'
/**
 * The posts "p" and "q" used by most people are not in this list, so the closing rules are
 * exercised only by tests that name "escola", "loja" or "obra".
 */
const EXPEDIENTES = expedientesDosPostos({
  postos: [
    { id: 'escola', nome: 'Escola', clienteId: 'c', fechaNoFeriado: true },
    { id: 'loja', nome: 'Loja', clienteId: 'c' },
    { id: 'obra', nome: 'Obra', clienteId: 'c', fechaEm: SEGUNDA },
  ],
  config: { feriadosExtras: [SEXTA_DE_JANEIRO, SEXTA] },
})

/**
 * The name doubles as the id, which is why tests look people up by name. A null `lotacao` means no
 * assignment at all; an object, even an empty one, gives an active 12x36 at "p" counted from
 * Monday, with its own fields winning over these defaults.
 */
function vida(nome: string, lotacao: Partial<Lotacao> | null, ficha: Partial<Funcionario> = {}): VidaDaPessoa {
  const jornada = { tipoJornada: '12x36', diaBase: SEGUNDA, horaEntrada: '07:00', horaSaida: '19:00' }
  return {
    pessoa: { id: nome, nome, cargo: 'Vigilante', ...ficha } as Funcionario,
    escalas: lotacao ? [{ id: nome, funcionarioId: nome, postoId: 'p', status: 'Ativo', ...jornada, ...lotacao }] : [],
    turnos: [],
    ferias: [],
    ocorrencias: [],
    expedientes: EXPEDIENTES,
  }
}

/**
 * With 12x36, a base on Monday works Monday and Wednesday and is off on Tuesday; a base on Tuesday
 * works Tuesday and Thursday. So on the target day Bia is off, while Ana and Davi are working, she
 * at this post and he at another.
 */
const VIDAS = [
  vida('Ana', { diaBase: TERCA }),
  vida('Bia', {}),
  vida('Caio', null, { vinculo: 'Freelancer' }),
  vida('Davi', { postoId: 'q', diaBase: TERCA }),
  vida('Edu', null),
  vida('Fabi', { postoId: 'q', escalaZerada: [{ id: 'z', inicio: SEGUNDA }] }),
  vida('Gil', null, { status: 'Desligado' }),
  vida('Hugo', null, { admissao: QUINTA }),
]
const equipe = equipeParaEscalar({
  ...ALVO,
  expedientes: EXPEDIENTES,
  data: TERCA,
  turnosDoDia: [],
  jaNaCelula: new Set(['Ana']),
  funcionarios: VIDAS.map(({ pessoa }) => pessoa),
  escalas: VIDAS.flatMap(({ escalas }) => escalas),
})

test('a equipe vem por grupo, com o que impede e o que desaconselha cada um', () => {
  // Ana comes last although her group is `posto`, because she is already in the cell. Gil, who has
  // left the company, doesn't appear at all, while Hugo stays on the list with the date he joins.
  expect(equipe.map(pessoa => [pessoa.nome, pessoa.grupo, impedimento(pessoa) ?? cuidados(pessoa).join()])).toEqual([
    ['Bia', 'posto', ''],
    ['Caio', 'freelancer', ''],
    ['Davi', 'outro-posto', 'trabalha em Posto q neste dia'],
    ['Fabi', 'outro-posto', 'Escala zerada desde 01/03/2027'],
    ['Edu', 'sem-posto', ''],
    ['Hugo', 'sem-posto', 'só entra na empresa em 04/03/2027'],
    ['Ana', 'posto', 'já está escalado neste dia'],
  ])
  // Hugo has no fixed post either, but his impediment takes him out of the free ones.
  expect(filtrarEquipe(equipe, { soLivres: true, postoAtual: 'Sem posto fixo' }).map(p => p.nome)).toEqual([
    'Caio',
    'Edu',
  ])
})

test('quem já está contratado para quinta ainda cobre a terça como freelancer', () => {
  // The earlier bond holds up to and including Wednesday, so the record must be read as of the day
  // being covered: freelancer on Tuesday, employee on Thursday.
  const anteriores = [{ campo: 'vinculo', ate: QUARTA, valor: 'Freelancer' }]
  const ivo = vida('Ivo', null, { vinculo: 'CLT - Prazo Indeterminado', admissao: QUINTA, anteriores }).pessoa
  const pedido = { ...ALVO, expedientes: EXPEDIENTES, turnosDoDia: [], jaNaCelula: new Set<string>(), escalas: [] }
  const vinculoEm = (data: string) => equipeParaEscalar({ ...pedido, data, funcionarios: [ivo] })[0]?.vinculo
  expect([vinculoEm(TERCA), vinculoEm(QUINTA)]).toEqual(['freelancer', 'clt'])
})

test('sugere primeiro a folga do posto, depois o empregado que cabe na semana, e por fim o freelancer', () => {
  const semanaDe = (id: string) => semanaDaCobertura(VIDAS.find(({ pessoa }) => pessoa.id === id)!, ALVO)
  const sugestoes = sugestoesDeCobertura({
    equipe,
    funcoes: ['vigilante'],
    municipio: null,
    cidadeDe: () => null,
    semanaDe,
  })
  // Ana, Fabi and Hugo are impeded and so are not suggested. Davi is, despite working elsewhere
  // that day, since that is a caution and not an impediment. The role asked for is in lower case
  // and still matches "Vigilante".
  expect(sugestoes.map(({ candidato }) => candidato.nome)).toEqual(['Bia', 'Edu', 'Davi', 'Caio'])
  // Bia's own shifts that week fall on Monday, Wednesday, Friday and Sunday, 44h at 11h each. That
  // is also the gap between her result and Edu's, who has no shifts of his own: 13h over against
  // 31h to spare.
  expect(sugestoes[0]!.ressalvas).toEqual(['vira hora extra: fica 13h acima do limite da semana — exige liberação'])
  expect(sugestoes[1]!.razoes).toEqual(['mesma função (Vigilante)', 'sobram 31h na semana com este turno'])
})

const ATESTADO = { id: 'o', funcionarioId: 'Edu', data: QUINTA, status: 'Atestado' }
// Each row lists the exact block ids, in order. The rows with trouble on the last day show that
// the whole period is checked, not just its first day. A freelancer takes four shifts with no
// weekly block, while the reserve employee gets one for the same days. The 24x168 schedule repeats
// every 8 days, so from 27 February it next falls on 7 March and adds no clash to the row about
// the cleared schedule.
test.each<[string, VidaDaPessoa, string[], string[]]>([
  ['a reserva, por um dia', vida('Edu', null), [TERCA], []],
  ['a reserva, por quatro plantões', vida('Edu', null), [SEGUNDA, TERCA, QUARTA, QUINTA], ['semana-acima-do-limite']],
  ['um freelancer, por quatro plantões', VIDAS[2]!, [SEGUNDA, TERCA, QUARTA, QUINTA], []],
  [
    'um freelancer já contratado para sexta, por quatro plantões',
    vida('Ivo', null, { admissao: SEXTA, anteriores: [{ campo: 'vinculo', ate: QUINTA, valor: 'Freelancer' }] }),
    [SEGUNDA, TERCA, QUARTA, QUINTA],
    [],
  ],
  [
    'quem tem atestado no último dia',
    { ...vida('Edu', null), ocorrencias: [ATESTADO] },
    [TERCA, QUINTA],
    ['escalado-em-atestado'],
  ],
  [
    'quem tem a escala zerada no último dia',
    vida('Edu', {
      postoId: 'q',
      tipoJornada: '24x168',
      diaBase: '2027-02-27',
      escalaZerada: [{ id: 'z', inicio: QUINTA }],
    }),
    [TERCA, QUINTA],
    ['escalado-em-atestado'],
  ],
  ['quem está em outro posto na mesma hora', VIDAS[3]!, [TERCA], ['conflito-da-noite', 'semana-acima-do-limite']],
  ['a CNV que vence no meio', vida('Edu', null, { cnvValidade: QUARTA }), [TERCA, QUINTA], ['documento-vencido']],
])('travas ao escalar %s', (_, quem, dias, travas) =>
  expect(conferenciaDaCobertura([quem], { ...ALVO, dias }).veredicto.bloqueiosDetalhados.map(({ id }) => id)).toEqual(
    travas,
  ),
)

test('quem está de licença não cobre ninguém, ainda que a tenham tirado do posto para lá pôr a substituta', () => {
  const licenca = { escalaZerada: [{ id: 'z', inicio: SEGUNDA, fim: TERCA }] }
  // The assignment is inactive since Monday, so she no longer belongs to the post, yet the cleared
  // period recorded in it must still hold her back.
  const encerrada = { status: 'Inativo', alteracaoDaEscala: { porUid: '', porNome: '', em: SEGUNDA } } as const
  const dela = vida('Rute', { ...licenca, ...encerrada })
  const em = (data: string) => {
    const pedido = { ...ALVO, data, expedientes: EXPEDIENTES, turnosDoDia: [], jaNaCelula: new Set<string>() }
    const [rute] = equipeParaEscalar({ ...pedido, funcionarios: [dela.pessoa], escalas: dela.escalas })
    // The verdict's blocks are spread after the group and the impediment, so a two-item result
    // also proves that nothing blocks.
    return [
      rute?.grupo,
      impedimento(rute!),
      ...conferenciaDaCobertura([dela], { ...ALVO, dias: [data] }).veredicto.bloqueios,
    ]
  }
  const zerada = 'Escala zerada de 01/03/2027 a 02/03/2027'
  expect(em(TERCA)).toEqual(['sem-posto', zerada, `${zerada}.`])
  // The cleared period includes its end date, Tuesday, so Wednesday is the first free day.
  expect(em(QUARTA)).toEqual(['sem-posto', null])
})

test('quem está na reserva técnica cobre um posto nas horas da sua jornada, sem as fazer duas vezes', () => {
  // An empty `postoId` with an active schedule is the technical reserve: the hours are hers, but
  // no post is. Tuesday is one of her working days, at the same time as the target.
  const naReserva = vida('Gal', { postoId: '', diaBase: TERCA })
  const [gal] = equipeParaEscalar({
    ...ALVO,
    expedientes: EXPEDIENTES,
    data: TERCA,
    turnosDoDia: [],
    jaNaCelula: new Set(),
    funcionarios: [naReserva.pessoa],
    escalas: naReserva.escalas,
  })
  expect([gal?.grupo, gal?.postoAtual, cuidados(gal!)]).toEqual(['sem-posto', '', []])

  const cobreQuinta = { id: 't', funcionarioId: 'Gal', postoId: 'q', data: QUINTA, horario: '07:00–19:00' }
  const dela = { ...naReserva, turnos: [{ ...cobreQuinta, origem: 'avulso' as const }] }
  expect(conferenciaDaCobertura([dela], ALVO)).toMatchObject({
    veredicto: { bloqueios: [], avisos: [] },
    descansos: [],
  })
  // Her schedule gives Tuesday, Thursday and Saturday, 3 × 11h = 33h. The covers on Tuesday and
  // Thursday take the place of those hours, so the week is the same with and without the new one.
  expect(semanaDaCobertura(dela, ALVO)).toMatchObject({ semAtoMin: 33 * 60, comAtoMin: 33 * 60 })
})

test.each<[string, Partial<Lotacao>, string]>([
  ['de um posto que fecha no feriado', { postoId: 'escola' }, SEXTA],
  ['de um posto que abre no feriado, e folga nele', { postoId: 'loja', tipoJornada: '5x2', horaSaida: '15:00' }, SEXTA],
  ['de um posto desativado', { postoId: 'obra', tipoJornada: '5x2' }, TERCA],
])('quem é %s pode cobrir outro à mesma hora, ainda que a semana esteja publicada', (_, lotacao, dia) => {
  const dela = vida('Iris', { diaBase: dia, ...lotacao })
  const publicado = { postoId: lotacao.postoId!, data: dia, funcionarioId: 'Iris', horario: '07:00–19:00' }
  // The published shift overlaps the target from 07:00 to 12:00. It must not count as a clash,
  // because the post is closed or the person is off on that day.
  const turnos = [{ ...publicado, id: 't', estado: 'publicado' as const }]
  const alvo = { ...ALVO, dias: [dia], horario: '07:00–12:00' }
  const pedido = { ...ALVO, data: dia, expedientes: EXPEDIENTES, jaNaCelula: new Set<string>() }
  const [candidata] = equipeParaEscalar({
    ...pedido,
    funcionarios: [dela.pessoa],
    escalas: dela.escalas,
    turnosDoDia: turnos,
  })
  expect(cuidados(candidata!)).toEqual([])
  expect(conferenciaDaCobertura([{ ...dela, turnos }], alvo).veredicto.bloqueios).toEqual([])
})

// 31 December 2026 is a Thursday. Friday is the holiday and then comes the weekend, so the next
// days to cover are Monday to Wednesday, 4 to 6 January.
test('cobrem-se os dias que quem está de férias trabalharia: não o de ano-novo, em que o posto fecha', () => {
  const escalas = vida('Iris', { postoId: 'escola', tipoJornada: '5x2' }).escalas
  const data = '2026-12-31'
  const lotacaoDoCoberto = lotacaoACobrir('Iris', { postoId: 'escola', data }, { escalas, expedientes: EXPEDIENTES })
  expect(diasACobrir({ deISO: data, ateISO: '2027-01-06', lotacaoDoCoberto }).dias).toEqual([
    data,
    '2027-01-04',
    '2027-01-05',
    '2027-01-06',
  ])
})

// Days on which the post asks for nobody are left out of the range. Starting on a Saturday is
// different: the first day itself asks for nobody, and then all the days are kept, weekend
// included. A post that lists no expected staff also loses no day.
test.each<[string, string, string, boolean, string[]]>([
  ['de segunda a sexta da semana seguinte', '2026-12-07', '2026-12-18', true, ['2026-12-12', '2026-12-13']],
  ['até ao Natal, em que ele fecha', '2026-12-24', '2026-12-28', true, ['2026-12-25', '2026-12-26', '2026-12-27']],
  ['a começar no sábado', '2026-12-12', '2026-12-14', true, []],
  ['num posto que não diz quanta gente pede', '2026-12-07', '2026-12-18', false, []],
])('sem ninguém a cobrir num posto de dias úteis, %s', (_, deISO, ateISO, dizQuantos, fora) => {
  const linha = {
    funcao: 'Vigilante',
    quantidade: 4,
    escala: '5x2',
    horaInicio: '08:00',
    horaFim: '17:00',
    horario: '',
  }
  const escritorio = {
    id: 'e',
    nome: 'Sede',
    clienteId: 'c',
    fechaNoFeriado: true,
    previstos: dizQuantos ? [linha] : [],
  }
  const expedientes = expedientesDosPostos({ postos: [escritorio], config: null })
  const pedeGente = (dia: string) => pedidosNoDia(escritorio, dia, expedientes) > 0
  // `naoPedidos` may come undefined when nothing was left out, hence the default.
  const { dias, naoPedidos = [] } = diasACobrir({ deISO, ateISO, pedeGente })
  expect(naoPedidos).toEqual(fora)
  expect(dias).toEqual(datasDoPeriodo(deISO, ateISO).filter(dia => !fora.includes(dia)))
})

test('num período, os próprios turnos tiram descanso uns dos outros, e o dia que já é da pessoa fica de fora', () => {
  const alvo = { ...ALVO, dias: [TERCA, QUARTA], horario: '06:00–20:00' }
  // From 20:00 to 06:00 there are 10h, or 600 minutes, below the 11h asked. The one gap is
  // reported on both days, since each shift has the other as its neighbour.
  expect(conferenciaDaCobertura([vida('Edu', null)], alvo).descansos.map(({ dia, minutos }) => [dia, minutos])).toEqual(
    [
      [TERCA, 600],
      [QUARTA, 600],
    ],
  )
  // Bia already works on Wednesday, so only Tuesday remains for her to cover.
  expect(diasLivres(vida('Bia', {}), alvo)).toEqual([TERCA])
})

test('quem faz 18 anos no meio da cobertura não pega as noites de antes', () => {
  // He turns 18 on Thursday, 4 March. Tuesday night is blocked and Thursday night is not, which
  // leaves a single block for the two days.
  const menor = vida('Hugo', null, { cargo: 'Porteiro', dataNasc: '2009-03-04' })
  const { veredicto } = conferenciaDaCobertura([menor], { ...ALVO, dias: [TERCA, QUINTA], horario: '19:00–07:00' })
  expect(veredicto.bloqueiosDetalhados.map(({ id }) => id)).toEqual(['menor-de-18'])
})

/**
 * Six hours a day by the clock: even seven days in a row make 42h, and the test expects warnings
 * about the run of days without any block.
 */
const RECEPCAO = { postoId: 'q', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '14:00' }
const FINS_DE_SEMANA = ['2027-01-09', '2027-01-10', '2027-01-16', '2027-01-17']
const NA_SEXTA = { id: 's', funcionarioId: 'Lia', data: SEXTA_DE_JANEIRO }
// The run joins the cover to the working days around it: 4 to 8 January, the weekend of the 9th
// and 10th, and 11 to 15 January make 12 days. Seven days already warn and six don't: with only
// the Saturday the run is 4 to 9 January, and with Mondays off it is 5 to 10 January. An absence
// or a closed post on Friday the 8th breaks the run, which then starts on the 9th.
test.each<[string, VidaDaPessoa, number, string | null]>([
  ['sábado e domingo', vida('Lia', RECEPCAO), 2, '12 dias seguidos sem folga, de 04/01 a 15/01'],
  ['dois fins de semana', vida('Lia', RECEPCAO), 4, '19 dias seguidos sem folga, de 04/01 a 22/01'],
  ['só o sábado', vida('Lia', RECEPCAO), 1, null],
  [
    'depois de faltar na sexta, que estava publicada',
    {
      ...vida('Lia', RECEPCAO),
      turnos: [{ ...NA_SEXTA, postoId: 'q', horario: '08:00–14:00', estado: 'publicado' }],
      ocorrencias: [{ ...NA_SEXTA, status: 'Falta' }],
    },
    2,
    '7 dias seguidos sem folga, de 09/01 a 15/01',
  ],
  ['com a segunda seguinte de folga', vida('Lia', { ...RECEPCAO, diasFolga: [0, 1, 6] }), 2, null],
  [
    'com o posto fechado na sexta',
    vida('Lia', { ...RECEPCAO, postoId: 'escola' }),
    2,
    '7 dias seguidos sem folga, de 09/01 a 15/01',
  ],
  [
    'quem entrou na quarta',
    vida('Lia', RECEPCAO, { admissao: '2027-01-06' }),
    2,
    '10 dias seguidos sem folga, de 06/01 a 15/01',
  ],
  ['um prestador de serviço', vida('Lia', RECEPCAO, { vinculo: 'PJ / Terceirizado' }), 2, null],
])('a cobertura que tira a folga da semana diz quantos dias seguidos ficam: %s', (_, quem, dias, texto) => {
  const alvo = { ...ALVO, dias: FINS_DE_SEMANA.slice(0, dias), horario: '08:00–14:00', hoje: '2027-01-04' }
  const { bloqueios, avisos } = conferenciaDaCobertura([quem], alvo).veredicto
  const sequencias = avisos.filter(aviso => aviso.includes('seguidos'))
  const porque = ': a lei pede uma em cada sete dias, e a que não se dá se paga em dobro (CLT, art. 67).'
  expect([bloqueios, sequencias]).toEqual([[], texto ? [`Fica ${texto}${porque}`] : []])
})

const PREVISTOS = [
  { funcao: 'Vigilante', quantidade: 2, escala: '', horaInicio: '07:00', horaFim: '19:00', horario: '' },
  { funcao: 'Porteiro', quantidade: 1, escala: '', horaInicio: '07:00', horaFim: '19:00', horario: '' },
]
const SE_ALGUEM_FALTA = ' Se alguém falta, escolha-o em "Cobrindo".'
/**
 * One doorman and three guards, so the split between vacancy and reinforcement depends on each
 * person's own role.
 */
const QUATRO = ['a', 'b', 'c', 'd'].map((id, i) => ({ id, cargo: i ? 'Vigilante' : 'Porteiro' }))
// With one guard missing, one of the three guards fills it and the other three people are
// reinforcements. With two guards and the doorman missing, three fill the places and one guard is
// left over. A role set in the request replaces everyone's own, so four going as guards don't fill
// the doorman's place.
test.each<[string, Partial<PedidoDeCobertura>, number[], string | null]>([
  ['falta um vigilante', {}, [1, 0], '1 preenche a vaga, 3 são reforço.'],
  ['faltam os dois e o porteiro', {}, [2, 1], '3 preenchem as vagas, 1 é reforço.'],
  [
    'falta só o porteiro, e vão todos de vigilante',
    { funcao: 'Vigilante' },
    [0, 1],
    `4 são reforço.${SE_ALGUEM_FALTA}`,
  ],
  ['não falta ninguém', {}, [0, 0], `4 são reforço.${SE_ALGUEM_FALTA}`],
  ['cobre-se alguém', { cobertoId: 'Ana' }, [1, 0], null],
])('de quatro escolhidos, quando %s', (_, pedido, vagos, texto) => {
  // Vacancies are matched to the lines by position, so each pair of numbers follows the order of
  // `PREVISTOS`: guards first, doorman second.
  const cobertura = linhasDoDia(PREVISTOS, TERCA).map((linha, i) => ({ ...linha, vago: vagos[i]! }))
  const doPedido = { cobertoId: VAGA_EM_ABERTO, funcao: '', entrada: '07:00', ...pedido } as PedidoDeCobertura
  const reforcos = quemVaiDeReforco(QUATRO, doPedido, { previstos: PREVISTOS }, { cobertura } as CelulaDoDia)
  expect(reforcos && textoDoReforco(QUATRO.length, reforcos.length)).toBe(texto)
  // A post that doesn't say how many people it expects can't tell a reinforcement from a filled
  // vacancy, so the answer is null rather than an empty list.
  expect(quemVaiDeReforco(QUATRO, doPedido, { previstos: [] }, { cobertura } as CelulaDoDia)).toBeNull()
})

// The place of someone on leave is open only while a vacancy remains and nobody has taken it.
// Someone still expected holds their own place, so it can be taken over even with zero vacancies.
test.each<[string, Partial<PessoaNaCelula>, number, boolean]>([
  ['de férias, e a vaga está aberta', { afastadaPor: 'Férias' }, 1, true],
  ['de férias, e as vagas estão preenchidas', { afastadaPor: 'Férias' }, 0, false],
  ['de férias, e já tem outra no lugar', { afastadaPor: 'Férias', cobertaPor: 'Marta' }, 1, false],
  ['que ainda se espera', {}, 0, true],
])('o lugar de alguém %s', (_, campos, vago, aberto) => {
  // Only the first line is used, the guards' one, which matches the role of `QUATRO[1]`, the
  // person going.
  const [linha] = linhasDoDia(PREVISTOS, TERCA)
  const celula = { pessoas: [{ funcionarioId: 'ana', ...campos }], cobertura: [{ ...linha, vago }] } as CelulaDoDia
  const pedido = { cobertoId: 'ana', funcao: '', entrada: '07:00' } as PedidoDeCobertura
  expect(lugarAberto([QUATRO[1]!], pedido, { previstos: PREVISTOS }, celula)).toBe(aberto)
})
