/*
 * Plays out a table of situations on a test server and checks that the scheduling, time-sheet,
 * benefits, billing and rounds code agree on where a person works that day. The situations are
 * crossed with the working patterns to give lugares, whose records are written while a fake clock
 * moves forward: first the initial state, then publication, then the events known early and late,
 * then the nightly routines. All of this runs once, at module load, and is read back into one
 * snapshot that the tests share. For each test, registrosDe cuts out one person's records, a
 * function of LEITORES answers from them, and concordam compares that with what esperado derives
 * from the table. A new situation must therefore be in the table before the writes start.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { montarBaseDoPedido } from '@/beneficios/pedidos/baseDoPedido'
import { lugarNoMes } from '@/beneficios/pedidos/lugarNoMes'
import { TRATAMENTO_PADRAO } from '@/beneficios/politica/ausencias'
import { diasDoBeneficio } from '@/beneficios/politica/dias'
import { fichaParaOsDias } from '@/beneficios/politica/tratamentoDoDia'
import type { Funcionario } from '@/cadastro/tipos'
import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { rotinaDosChecklists } from '@/campo/checklists/rotinaDosChecklists'
import { fonteDaBase } from '@/data/base/fonte'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { horaDoInstante, instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { agendaPorPessoa } from '@/escalas/agenda/agendaPorPessoa'
import { conferenciaDaCobertura } from '@/escalas/agenda/cobrir/conferenciaDaCobertura'
import { lotacaoACobrir } from '@/escalas/agenda/cobrir/pedidoDeCobertura'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { horasDoTurno, idDoTurno, presencaDoTurno } from '@/escalas/agenda/turno'
import { diasACobrir } from '@/escalas/jornada/coberturas'
import { historicoDaJornada } from '@/escalas/jornada/jornadaPorData'
import { passadoHerdado } from '@/escalas/lotar/passadoHerdado'
import { juntarOQueVale, registrosDaPessoa } from '@/escalas/relatorios/dadosDosPapeis'
import { diasDaPessoa } from '@/escalas/relatorios/diasDaPessoa'
import { livroDoPosto } from '@/escalas/relatorios/livroDoPosto'
import { quadroDoPosto } from '@/escalas/relatorios/quadroDoPosto'
import type { Extra, Jornada, Lotacao, MovimentoDoPosto, Posto, Turno } from '@/escalas/tipos'
import { diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { servicosNosPostos } from '@/escalas/valendo/servicosNosPostos'
import { apurarMedicao } from '@/faturamento/medir/apurarMedicao'
import { montarFolhasManuais } from '@/ponto/folhaManual/montarFolhas'
import { pessoasDaFolhaManual } from '@/ponto/folhaManual/quemTemFolha'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { statusDasVoltas } from '@/rondas/programar/rondaProgramacao'
import type { Ronda } from '@/rondas/tipos'

/*
 * Quem trabalha onde num dia: cada linha é uma coisa que acontece, contada uma vez, e todas as salas têm de responder o mesmo.
 * Tudo se grava pela ordem em que se soube; cada leitor é chamado como a sala dele o chama. Quem muda a chamada na sala, muda-a aqui.
 */

vi.useFakeTimers({ toFake: ['Date'] })
/**
 * Only Date is faked, so real timers keep running and the awaited server work can still finish.
 * The fixed -03:00 offset makes the hour local whatever the time zone of the machine.
 */
const em = (dia: Dia, hora = '12:00') => vi.setSystemTime(new Date(`${dia}T${hora}:00-03:00`))
em('2026-10-01')
const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
afterAll(() => void vi.useRealTimers())
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

/**
 * Both days under test are Fridays, so a 5x2 pattern and the Monday to Friday rounds apply to
 * either one, and the holiday is what sets them apart. Publication on the 10th comes before both,
 * and the 28th is ten days after the first.
 */
const SEXTA = '2026-12-18'
const NATAL = '2026-12-25'
const PUBLICA = '2026-12-10'
const DEPOIS = '2026-12-28'

/** A diária é de um freelancer lotado: só a conta das diárias a lê. */
type Coluna = '5x2' | '12x36' | 'diaria'
/**
 * The entry hour is also what esperado adds to a bare letter: "A" means "A 08:00" in the 5x2
 * column and "A 07:00" in the other two.
 */
const HORAS: Record<Coluna, [entrada: string, saida: string]> = {
  '5x2': ['08:00', '17:00'],
  '12x36': ['07:00', '19:00'],
  diaria: ['07:00', '19:00'],
}

/**
 * One person with a pair of posts of their own. Nothing is shared between two of these, so all the
 * situations can live in the same database without touching each other. The lotacao is the one in
 * force before anything happens.
 */
interface Lugar {
  dia: Dia
  pessoa: string
  a: string
  b: string
  lotacao: Lotacao
}
/**
 * The path is relative to RAIZ and the data is merged into the document, so a partial object
 * changes just the fields it names.
 */
type Escrita = [caminho: string, dados: object]

/**
 * The two flags choose when things are written: without porPublicar a shift in A is published on
 * the 10th, and tarde moves the event from the 14th to the 28th. In onde, a single letter takes
 * the usual entry hour of the column, while a longer text such as "B 08:00" is compared as it
 * stands. The diaria column uses the second value.
 */
interface Situacao {
  dia: Dia
  /** Como o posto A é desde sempre. */
  posto?: Partial<Posto>
  /** O dia ainda não estava publicado. */
  porPublicar?: true
  /** Depois de publicado. */
  acontece?: (lugar: Lugar) => Escrita[]
  /** Só se contou dez dias depois. */
  tarde?: true
  /** Onde trabalha quem faz 5x2, e quem faz 12x36 e está de plantão; vazio, em lado nenhum. */
  onde: [de5x2: string, de12x36: string]
}

const vespera = (dia: Dia) => somarDias(dia, -1)
/**
 * These three helpers turn a function that returns changed fields into an acontece that merges
 * them into the person's allocation, the person's file or post A.
 */
const naLotacao =
  (mudanca: (lugar: Lugar) => object) =>
  (lugar: Lugar): Escrita[] => [[`escalas/${lugar.lotacao.id}`, mudanca(lugar)]]
const naFicha =
  (mudanca: (lugar: Lugar) => object) =>
  (lugar: Lugar): Escrita[] => [[`funcionarios/${lugar.pessoa}`, mudanca(lugar)]]
const noPostoA =
  (mudanca: (lugar: Lugar) => object) =>
  (lugar: Lugar): Escrita[] => [[`postos/${lugar.a}`, mudanca(lugar)]]

/**
 * valeDesde carries the day of the change, while the write itself happens on the 14th or, with
 * tarde, on the 28th. The two situations that use it differ only in that.
 */
const paraB = naLotacao(({ b, dia }) => ({ postoId: b, postoNome: b, valeDesde: dia }))
/**
 * The length of the day is kept and only its start moves: 10:00 to 19:00 is still nine hours for
 * 5x2, and 10:00 to 22:00 still twelve for the others. The history is worked out from the
 * allocation as it was, and is spread last so that its fields win.
 */
const horarioNovo = naLotacao(({ lotacao, dia }) => {
  const novo: Jornada = { horaEntrada: '10:00', horaSaida: lotacao.tipoJornada === '5x2' ? '19:00' : '22:00' }
  return { ...novo, ...historicoDaJornada(lotacao, novo, dia) }
})
/**
 * The id comes from post, day and person, so a second write for the same three merges into the
 * same shift instead of adding another. resto is spread last because callers use it to replace the
 * state, as the freelancers do with "confirmado".
 */
const turnoEm = ({ pessoa, dia }: Lugar, postoId: string, resto: Partial<Turno>): Escrita => [
  `turnos/${idDoTurno(postoId, dia, pessoa)}`,
  { postoId, data: dia, funcionarioId: pessoa, estado: 'publicado', publicadoEm: `${PUBLICA}T12:00:00Z`, ...resto },
]
/**
 * The hours are the same for all columns, which is why the table spells out "B 08:00" instead of a
 * bare "B" that would become 07:00 for 12x36.
 */
const cobreB = (lugar: Lugar): Escrita[] => [turnoEm(lugar, lugar.b, { origem: 'avulso', horario: '08:00–16:00' })]

/** O resto do horário é noutro posto; quem faz 12x36 continua só no seu. */
const divideCom =
  (emA: Jornada, emB: Jornada) =>
  (lugar: Lugar): Escrita[] => {
    const { lotacao, b, dia } = lugar
    const { tipoJornada } = lotacao
    // Situations built with this are marked porPublicar, so the general publication skips them and
    // the usual shift in A has to be written here for those who do not split their day.
    if (tipoJornada !== '5x2') {
      const horario = `${lotacao.horaEntrada}–${lotacao.horaSaida}`
      return [turnoEm(lugar, lugar.a, { horario, ...(tipoJornada === 'Freelancer' && { estado: 'confirmado' }) })]
    }
    const { id, ...dela } = lotacao
    // A shift is published only at a post where the day is not a day off. 18 December gives
    // weekday 5: with days off 0, 4, 5 and 6 in A and 0, 1, 2, 3 and 6 in B, A gets nothing and B
    // gets 08:00–17:00. Without diasFolga both get one. Noon UTC keeps the weekday that of the
    // written date.
    const publicado = [lugar.a, b].flatMap((postoId, i) => {
      const { diasFolga, horaEntrada, horaSaida } = [emA, emB][i]!
      const folga = diasFolga?.includes(new Date(`${dia}T12:00Z`).getUTCDay())
      return folga ? [] : [turnoEm(lugar, postoId, { horario: `${horaEntrada}–${horaSaida}` })]
    })
    // The second allocation copies the first, status and diaBase included, and then takes the
    // hours and post of B. It needs its own id, with "-b", because writing to the first id would
    // move the person instead of adding a post.
    const noutro = { ...dela, ...emB, postoId: b, postoNome: b }
    return [[`escalas/${id}`, emA], [`escalas/${id}-b`, noutro], ...publicado]
  }
/**
 * The interval is set to zero in both halves because the merge would otherwise keep the 60 minutes
 * of the full day.
 */
const MANHA = { horaEntrada: '08:00', horaSaida: '12:00', intervaloMin: 0 }
const TARDE = { horaEntrada: '13:00', horaSaida: '17:00', intervaloMin: 0 }
const O_DIA_TODO = { tipoJornada: 'Escala Especial', horaEntrada: '08:00', horaSaida: '17:00' }

/** Um segundo posto, para quem faz 5x2. */
const eAosSabadosEmB =
  (noPostoDesde: Dia) =>
  ({ lotacao, b }: Lugar): Escrita[] => {
    // Days off 0 to 5 leave Saturday as the only working day in B. The day under test is a Friday,
    // so this allocation must never put the person in B: it is there to see whether a reader is
    // misled by a second post. The other patterns get no write at all.
    if (lotacao.tipoJornada !== '5x2') return []
    const { id, ...dela } = lotacao
    const nova = { ...dela, ...O_DIA_TODO, diasFolga: [0, 1, 2, 3, 4, 5], postoId: b, postoNome: b, noPostoDesde }
    return [[`escalas/${id}-b`, { ...nova, ...passadoHerdado(nova, [lotacao], noPostoDesde) }]]
  }

/**
 * The names are more than labels: DIZ_OUTRA_COISA looks its exceptions up by them, and
 * POSTO_FECHADO reads from their words whether A is closed. Renaming one means changing those too.
 */
const SITUACOES: Record<string, Situacao> = {
  'dia comum': { dia: SEXTA, onde: ['A', 'A'] },
  'feriado, A abre': { dia: NATAL, porPublicar: true, onde: ['', 'A'] },
  'feriado sabido depois de publicar, A abre': { dia: NATAL, onde: ['', 'A'] },
  'feriado, A fecha': { dia: NATAL, posto: { fechaNoFeriado: true }, porPublicar: true, onde: ['', ''] },
  'feriado sabido depois de publicar, A fecha': { dia: NATAL, posto: { fechaNoFeriado: true }, onde: ['', ''] },
  'feriado, A fecha, e tinha mudado de cidade': {
    dia: NATAL,
    posto: { fechaNoFeriado: true },
    porPublicar: true,
    acontece: noPostoA(() => ({ uf: 'SP', municipio: 'Santos', valeDesde: '2026-12-14' })),
    onde: ['', ''],
  },
  'A desativado na véspera': {
    dia: SEXTA,
    acontece: noPostoA(({ dia }) => ({ status: 'Inativo', valeDesde: dia })),
    onde: ['', ''],
  },
  'o contrato de A acabou na véspera': {
    dia: SEXTA,
    acontece: noPostoA(({ dia }) => ({ fechaEm: dia })),
    onde: ['', ''],
  },
  'A desativado na véspera, e aos sábados em B': {
    dia: SEXTA,
    // The Saturday allocation starts on 1 December, before A closes, so on the Friday the person
    // still has an active allocation but nowhere to work.
    acontece: lugar => [
      [`postos/${lugar.a}`, { status: 'Inativo', valeDesde: lugar.dia }],
      ...eAosSabadosEmB('2026-12-01')(lugar),
    ],
    onde: ['', ''],
  },
  'dez dias depois, também aos sábados em B': {
    dia: SEXTA,
    acontece: eAosSabadosEmB(DEPOIS),
    tarde: true,
    onde: ['A', 'A'],
  },
  'passou a B nesse dia': { dia: SEXTA, acontece: paraB, onde: ['B', 'B'] },
  'passou a B nesse dia, contado depois': { dia: SEXTA, acontece: paraB, tarde: true, onde: ['B', 'B'] },
  'de manhã em A e à tarde em B': {
    dia: SEXTA,
    porPublicar: true,
    acontece: divideCom(MANHA, TARDE),
    onde: ['A 08:00 e B 13:00', 'A'],
  },
  'de segunda a quarta em A, e quinta e sexta em B': {
    dia: SEXTA,
    porPublicar: true,
    acontece: divideCom({ ...O_DIA_TODO, diasFolga: [0, 4, 5, 6] }, { ...O_DIA_TODO, diasFolga: [0, 1, 2, 3, 6] }),
    onde: ['B', 'A'],
  },
  'horário novo, com a semana publicada': { dia: SEXTA, acontece: horarioNovo, onde: ['A 10:00', 'A 10:00'] },
  'cobre B no feriado em que A fecha': {
    dia: NATAL,
    posto: { fechaNoFeriado: true },
    porPublicar: true,
    acontece: cobreB,
    onde: ['B 08:00', 'B 08:00'],
  },
  'remanejado para B': {
    dia: SEXTA,
    porPublicar: true,
    // It differs from a plain cover by the remanejoId. As nothing was published in A, the shift in
    // B is the only one written for the day.
    acontece: lugar => [turnoEm(lugar, lugar.b, { origem: 'avulso', remanejoId: 'r', horario: '08:00–16:00' })],
    onde: ['B 08:00', 'B 08:00'],
  },
  'trocou o dia': {
    dia: SEXTA,
    acontece: naLotacao(({ dia }) => ({ diasAjustados: [{ data: dia, trabalha: false }] })),
    onde: ['', ''],
  },
  'escala zerada': {
    dia: SEXTA,
    porPublicar: true,
    acontece: naLotacao(({ dia }) => ({ escalaZerada: [{ id: 'z', inicio: dia, fim: dia, motivo: 'inss-doenca' }] })),
    onde: ['', ''],
  },
  'de férias': {
    dia: SEXTA,
    // The holiday starts on the eve, so the day under test falls inside it and not on its edge.
    // From 17 December to 7 January, both included, there are 15 + 7 = 22 days, the number in
    // diasGozados.
    acontece: ({ pessoa, dia }) => [
      [`ferias/${pessoa}`, { funcionarioId: pessoa, inicio: vespera(dia), fim: somarDias(dia, 20), diasGozados: 22 }],
    ],
    onde: ['', ''],
  },
  'saiu da empresa': {
    dia: SEXTA,
    acontece: naFicha(({ dia }) => ({ status: 'Desligado', desligamentoEm: vespera(dia) })),
    onde: ['', ''],
  },
  'admissão adiada': {
    dia: SEXTA,
    acontece: naFicha(({ dia }) => ({ admissao: somarDias(dia, 3) })),
    onde: ['', ''],
  },
}

/**
 * Each situation is crossed with the three columns, and its index and column go into the ids,
 * which keeps the people and posts distinct.
 */
const lugares = Object.entries(SITUACOES).flatMap(([nome, situacao], i) =>
  (Object.keys(HORAS) as Coluna[]).map(coluna => {
    const [horaEntrada, horaSaida] = HORAS[coluna]
    const pessoa = `pessoa-${i}-${coluna}`
    // The first letter of a post id is what the answers print, and "A-" or "B-" is what the cover
    // reader searches for in messages. Another id format would break both.
    const [a, b] = [`A-${i}-${coluna}`, `B-${i}-${coluna}`] as const
    // diaBase is the day under test itself, which puts the 12x36 person on duty that day. The
    // table counts on it.
    const jornada = {
      tipoJornada: coluna === 'diaria' ? 'Freelancer' : coluna,
      ...{ horaEntrada, horaSaida, intervaloMin: 60, diaBase: situacao.dia },
    }
    const lotacao = { id: `l-${pessoa}`, funcionarioId: pessoa, postoId: a, postoNome: a, ...jornada } as Lotacao
    return {
      nome,
      coluna,
      situacao,
      dia: situacao.dia,
      pessoa,
      a,
      b,
      lotacao: { ...lotacao, status: 'Ativo' as const },
    }
  }),
)
/**
 * Writes go one at a time, in the order given. The wait at the end lets the gatilhos finish before
 * the caller moves the clock, so that their work is dated with the moment of the write and not
 * with a later one.
 */
const gravar = async (escritas: readonly Escrita[]) => {
  for (const [caminho, dados] of escritas) await banco.mesclar(`${RAIZ}/${caminho}`, dados)
  await gatilhos.esperar()
}

// The state before anything happens, written on 1 October. The extra fields of situacao.posto go
// to A alone, and B is always an ordinary open post. The round and the checklist exist only for A
// and use its id, which is how registrosDe finds them again. The allocation's id is taken out of
// the data because it is already in the path.
await gravar(
  lugares.flatMap(({ situacao, coluna, pessoa, a, b, lotacao: { id, ...lotacao } }): Escrita[] => [
    [`postos/${a}`, { nome: a, clienteId: 'c', regimeEscala: 'escala', ...situacao.posto }],
    [`postos/${b}`, { nome: b, clienteId: 'c', regimeEscala: 'escala' }],
    ...[a, b].map((postoId): Escrita => [`dispositivos/${postoId}`, { postoId, ativo: true }]),
    [
      `rondas/${a}`,
      { nome: a, clienteId: 'c', postoId: a, horarios: ['10:00'], diasSemana: [1, 2, 3, 4, 5], checkpoints: [] },
    ],
    [
      `checklists/${a}`,
      { nome: a, clienteId: 'c', postoId: a, diasSemana: [1, 2, 3, 4, 5], criadoEm: '2026-10-01T12:00:00Z' },
    ],
    [
      `funcionarios/${pessoa}`,
      {
        nome: pessoa,
        cargo: 'Porteiro',
        admissao: '2026-10-01',
        status: 'Ativo',
        vinculo: coluna === 'diaria' ? 'Freelancer' : 'CLT - Prazo Indeterminado',
      },
    ],
    [`escalas/${id}`, lotacao],
  ]),
)
// Publication comes before any event, so a later change finds a shift in A already published and
// has to deal with it. Freelancers get theirs as confirmed.
em(PUBLICA)
await gravar(
  lugares.flatMap(lugar =>
    lugar.situacao.porPublicar
      ? []
      : [
          turnoEm(lugar, lugar.a, {
            horario: HORAS[lugar.coluna].join('–'),
            ...(lugar.coluna === 'diaria' && { estado: 'confirmado' }),
          }),
        ],
  ),
)
/**
 * Picks the situations whose tarde matches. Those of the other moment give false and those with no
 * event give undefined, and both become an empty list of writes.
 */
const contar = (tarde: boolean) =>
  gravar(lugares.flatMap(lugar => (!!lugar.situacao.tarde === tarde && lugar.situacao.acontece?.(lugar)) || []))
// Four days after publication and four before the first day under test: these events are known in
// advance. The late ones follow once both days are past.
em('2026-12-14')
await contar(false)
em(DEPOIS)
await contar(true)
// As rondas e os checklists trazem consigo os dias de posto fechado, que cada noite acrescenta.
await rotinas.rodar('semServico', AMBIENTE_DE_TESTE)
// The clock already stands on the 28th, so the evening of each day is passed in explicitly.
// Running this after the late events means the alarm also sees them.
for (const dia of [SEXTA, NATAL])
  await rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date(`${dia}T21:30:00-03:00`))

const ler = <T>(colecao: string) => banco.buscar<T & { id: string }>(`${RAIZ}/${colecao}`)
/**
 * Read once, after all writes and routines; nothing after this line writes to the database.
 * Nothing here is ever written to ocorrencias, postos_movimentos or extras by gravar, so what they
 * hold was put there by the server side.
 */
const tudo = {
  postos: await ler<Posto>('postos'),
  lotacoes: await ler<Lotacao>('escalas'),
  fichas: await ler<Funcionario>('funcionarios'),
  turnos: await ler<Turno>('turnos'),
  ferias: await ler<Ferias>('ferias'),
  ocorrencias: await ler<Ocorrencia>('ocorrencias'),
  movimentos: await ler<MovimentoDoPosto>('postos_movimentos'),
  extras: await ler<Extra>('extras'),
  rondas: await ler<Ronda>('rondas'),
  checklists: await ler<ModeloChecklist>('checklists'),
}

/**
 * The posts are limited to the person's own A and B, so a reader cannot find anyone else's. The
 * file, round and checklist are asserted to exist because the first batch writes one of each.
 */
function registrosDe({ dia, pessoa, a, b }: (typeof lugares)[number]) {
  const dela = <T extends { funcionarioId: string }>(todos: readonly T[]) =>
    todos.filter(({ funcionarioId }) => funcionarioId === pessoa)
  return {
    dia,
    a,
    b,
    postos: tudo.postos.filter(({ id }) => id === a || id === b),
    ficha: tudo.fichas.find(({ id }) => id === pessoa)!,
    lotacoes: dela(tudo.lotacoes),
    turnos: dela(tudo.turnos),
    ferias: dela(tudo.ferias),
    ocorrencias: dela(tudo.ocorrencias),
    movimentos: dela(tudo.movimentos),
    extras: dela(tudo.extras),
    ronda: tudo.rondas.find(({ id }) => id === a)!,
    checklist: tudo.checklists.find(({ id }) => id === a)!,
  }
}
type Registros = ReturnType<typeof registrosDe>

/**
 * With no extra or local holidays and no default place, 25 December has to be recognised as a
 * holiday without help from the settings.
 */
const CONFIG = { feriadosExtras: [], feriadosLocais: [], localPadrao: null }
const agora = new Date(`${DEPOIS}T12:00:00-03:00`)
/**
 * Repeated places collapse into one and the rest are sorted, so a split day reads "A 08:00 e B
 * 13:00" whatever order the reader found them in. concordam splits on the same " e " and compares
 * by position.
 */
const juntos = (lugares: readonly string[]) => [...new Set(lugares)].sort().join(' e ')
/** "A 08:00"; sem a hora, para quem não a sabe. */
const lugar = (postoId: string | null, hora = '') => `${postoId?.[0] ?? '?'} ${hora}`.trim()
const entradaDe = (horario: string | null | undefined) => horasDoTurno(horario).entrada

const papeis = (r: Registros) => {
  // The period is the single day, and these fields are spread after the records so that they
  // complete what the printed papers expect.
  const lidos = { deISO: r.dia, ateISO: r.dia, escalas: r.lotacoes, funcionarios: [r.ficha], clientes: [] }
  return juntarOQueVale({ ...r, ...lidos, marca: {} as never }, CONFIG)
}

/** Responde onde a pessoa trabalha, ou só se trabalha. */
const LEITORES: Record<string, (r: Registros) => string | boolean> = {
  // A day worked but not yet published counts as work, since some situations leave it unpublished.
  // Someone missing from the agenda gives an empty answer.
  agenda(r) {
    const registros = { ...r, escalas: r.lotacoes, funcionarios: [r.ficha], config: CONFIG, dias: [r.dia] }
    const [pessoa] = agendaPorPessoa(criarQuadro(registros)(comOsTurnos(SEM_TURNOS, r.turnos)), [r.dia])
    const trabalha = (pessoa?.dias[0] ?? []).filter(({ situacao }) => /^(trabalha|nao-publicado)$/.test(situacao))
    return juntos(trabalha.map(({ postoId, horario }) => lugar(postoId, entradaDe(horario))))
  },
  'portal do colaborador'(r) {
    // The first shift of the day carries any further ones in outros. Without them a split day
    // would show only its first post.
    const [dia] = diasDaEscala({ ...r, config: CONFIG, dias: [r.dia] })
    const turnos = [dia!, ...(dia!.outros ?? [])].filter(({ tipo }) => tipo === 'trabalha')
    return juntos(turnos.map(({ postoId, entrada }) => lugar(postoId, entrada ?? '')))
  },
  'portal do cliente'(r) {
    // 1440 minutes after the start of the day is the next midnight, so the period covers exactly
    // that day.
    const periodo = { deMs: instanteDoDia(r.dia), ateMs: instanteDoDia(r.dia, 1440) }
    const servicos = servicosNosPostos({ ...r, funcionarios: [r.ficha], config: CONFIG }, periodo)
    return juntos(servicos.map(({ postoId, deMs }) => lugar(postoId, horaDoInstante(deMs))))
  },
  'quadro do mês': r =>
    juntos(
      [r.a, r.b]
        .filter(postoId => {
          // The board is asked post by post and a working cell or any filled cover is enough. It
          // gives no hour, so only the post is compared.
          const { pessoas, coberturas } = quadroDoPosto(papeis(r), postoId, [r.dia])
          return pessoas.some(({ celulas }) => celulas[0] === 'T') || coberturas.some(({ celulas }) => celulas[0])
        })
        .map(postoId => lugar(postoId)),
    ),
  'papel do mês'(r) {
    const dados = papeis(r)
    const { postoNoDia } = livroDoPosto({ ...dados, funcionarioId: r.ficha.id })
    const [dia] = diasDaPessoa({ ...registrosDaPessoa(dados, r.ficha.id), postoNoDia })
    return /^(trabalha|cobertura)$/.test(dia!.situacao) ? lugar(dia!.postoId, entradaDe(dia!.horario)) : ''
  },
  'quem pode cobrir outro posto'(r) {
    const expedientes = expedientesDosPostos({ postos: r.postos, config: CONFIG })
    const vida = { ...r, pessoa: r.ficha, escalas: r.lotacoes, expedientes }
    // The cover is asked for a third post, so that any clash reported is about A or B. One hour at
    // midday falls inside all the full-day hours used here, and in a split day it sits exactly
    // between 08:00–12:00 and 13:00–17:00. The post's name is its id, which lets the messages be
    // searched for "em A-" or "em B-".
    const alvo = { postoId: 'C', dias: [r.dia], horario: '12:00–13:00', hoje: r.dia, nomeDoPosto: (id: string) => id }
    const { bloqueios, avisos, infos } = conferenciaDaCobertura([vida], alvo).veredicto
    return juntos([...[...bloqueios, ...avisos, ...infos].join().matchAll(/em ([AB])-/g)].map(([, posto]) => posto!))
  },
  'dias a cobrir'(r) {
    const registros = { escalas: r.lotacoes, expedientes: expedientesDosPostos({ postos: r.postos, config: CONFIG }) }
    // The allocation to cover is looked up in A on the eve, when the person still belonged there,
    // and the period then runs to the day under test. The question is only ever about A, so the
    // answer is "A" or empty.
    const deISO = vespera(r.dia)
    const lotacaoDoCoberto = lotacaoACobrir(r.ficha.id, { postoId: r.a, data: deISO }, registros)
    if (!lotacaoDoCoberto) return ''
    const { dias } = diasACobrir({ deISO, ateISO: r.dia, lotacaoDoCoberto })
    return dias.includes(r.dia) ? 'A' : ''
  },
  'alarme de falta': r =>
    juntos(r.turnos.filter(presencaDoTurno).map(({ postoId, horario }) => lugar(postoId, entradaDe(horario)))),
  // A cancelled daily payment counts as no work. This is the only reader run with the freelancer
  // column.
  diária: r => juntos(r.extras.filter(({ status }) => status !== 'cancelado').map(({ postoId }) => lugar(postoId))),
  'espelho de ponto'(r) {
    // The first hour becomes an entry and any other an exit; with no hours there are no punches. A
    // day without punches must come out as "falta", otherwise the answer is false. Then the entry
    // hours are tried from latest to earliest: for someone due at 08:00, 10:00 is late and 08:00
    // is not, giving "? 08:00". Going from the earliest would stop at 07:00 for everyone.
    const apurar = (...horas: string[]) => {
      const pontos = horas.map((hora, i) => ({
        id: hora,
        funcionarioId: r.ficha.id,
        tipo: i ? ('Saída' as const) : ('Entrada' as const),
        data: new Date(`${r.dia}T${hora}:00-03:00`).toISOString(),
      }))
      const calendarios = calendariosDosPostos(r.postos, CONFIG)
      const contexto = { ...r, mes: r.dia.slice(0, 7), escalas: r.lotacoes, calendarios, pontos, ajustes: [] }
      return frequenciaDaPessoa(contexto, r.ficha, agora).freq.dias.find(({ data }) => data === r.dia)?.status
    }
    // A hora a que é esperada: a última a que se pode chegar sem atraso.
    return apurar() === 'falta' && `? ${['10:00', '08:00', '07:00'].find(hora => apurar(hora, '22:00') !== 'atraso')}`
  },
  'folha de ponto manual'(r) {
    // The sheet covers just the one day, so its first row is the day under test. Someone who is
    // not eligible has no sheet and the answer is false.
    const periodo = { de: r.dia, ate: r.dia }
    const dados = { ...r, ...periodo, escalas: r.lotacoes, funcionarios: [r.ficha], clientes: [], config: CONFIG }
    const pessoas = pessoasDaFolhaManual(dados).elegiveis
    const { folhas } = montarFolhasManuais({ ...dados, periodo, pessoas, empresas: [], hoje: DEPOIS, emitidoEm: '' })
    return folhas[0]?.grade.dias[0]?.situacao === 'trabalho'
  },
  vales(r) {
    // The benefit is worked out for the whole month and then the day is picked out; a day that is
    // not in the list counts as no work.
    const competencia = r.dia.slice(0, 7)
    const vazios = { config: [], empresas: [], zeradas: [], motivos: [], sindicatos: [], instrumentos: [] }
    const registros = { ...r, ...vazios, escalas: r.lotacoes, funcionarios: [r.ficha] }
    const { dias } = diasDoBeneficio({
      ...lugarNoMes(montarBaseDoPedido(registros, DEPOIS, fonteDaBase()), r.ficha, competencia),
      ficha: fichaParaOsDias(r.ficha),
      tratamento: TRATAMENTO_PADRAO,
      contratoDoPosto: null,
      modo: 'previsto',
    })
    return !!dias.find(({ data }) => data === r.dia)?.vr
  },
  medição(r) {
    // Both posts are measured together and without punches, so the answer rests on what was
    // scheduled, not on attendance.
    const postos = [r.a, r.b].map(postoId => ({ postoId }))
    const dados = { ...r, fichaDe: () => r.ficha, feriados: CONFIG, pontos: [] }
    const { comparacao } = apurarMedicao({ competencia: r.dia.slice(0, 7), postos }, dados)
    const doDia = comparacao.flatMap(({ turnos }) => turnos).filter(({ data }) => data === r.dia)
    return juntos(doDia.map(({ postoId, horario }) => lugar(postoId, horario)))
  },
  // No round is recorded as done, so by the 28th the one due at 10:00 must be missed if A was
  // open. A missed round is therefore the right answer here, and none means the post was closed.
  rondas: r => (statusDasVoltas(r.ronda, [], r.dia, +agora).some(({ status }) => status === 'perdida') ? 'A' : ''),
  // The same reasoning as for the rounds: with no checklist filled in, one counted as lost shows
  // that A was open that day.
  checklists: r => (rotinaDosChecklists([r.checklist], [], [r.dia], paraISO(agora)).resumo.perdidos ? 'A' : ''),
}

/** Uma sala pode dizer outra coisa por uma regra dela, às vezes numa coluna só: aqui está o que diz, e porquê. */
const DIZ_OUTRA_COISA: Partial<Record<keyof typeof LEITORES, Record<string, string>>> = {
  // A ausência tira a jornada, e nunca o turno publicado.
  'quem pode cobrir outro posto': {
    'de férias': 'A',
    'saiu da empresa': 'A',
    'admissão adiada': 'A',
    // Avisa de um serviço só.
    'de manhã em A e à tarde em B · 5x2': 'B 13:00',
  },
  // Uma linha por dia, a do posto em que a pessoa está há mais tempo.
  'papel do mês': { 'de manhã em A e à tarde em B': 'A' },
  // Conta como se a pessoa coberta estivesse lá.
  'dias a cobrir': {
    'escala zerada': 'A',
    'de férias': 'A',
    'saiu da empresa': 'A',
    'admissão adiada': 'A',
    'remanejado para B': 'A',
    'passou a B nesse dia': '',
    'passou a B nesse dia, contado depois': '',
    'cobre B no feriado em que A fecha': '',
    // Só se perguntou por A.
    'de manhã em A e à tarde em B': 'A',
    'de segunda a quarta em A, e quinta e sexta em B · 5x2': '',
  },
  // Só conhece o que se publicou.
  'alarme de falta': {
    'feriado, A abre': '',
    'passou a B nesse dia': '',
    'passou a B nesse dia, contado depois': '',
  },
  diária: {
    'feriado, A abre': '',
    'passou a B nesse dia': '',
    // O que aceitou antes de se saber: paga-se, e confere-se, enquanto nada o mostra noutro.
    'passou a B nesse dia, contado depois': 'A',
    'remanejado para B': '',
  },
  // Uma batida num destes dias é extra: quem não veio não tem falta.
  'espelho de ponto': {
    'cobre B no feriado em que A fecha': '',
    // O dia é um só, e começa na primeira entrada.
    'de manhã em A e à tarde em B': 'A',
  },
  // O posto desativado ainda conta, e a cobertura não dá vale antes de se fazer.
  vales: {
    'A desativado na véspera': 'A',
    'A desativado na véspera, e aos sábados em B': 'A',
    'o contrato de A acabou na véspera': 'A',
    'cobre B no feriado em que A fecha': '',
  },
  // Quem se ausenta continua devido ao cliente, e do posto desativado não se sabe o que o contrato paga.
  medição: {
    'escala zerada': 'A',
    'de férias': 'A',
    'remanejado para B': 'A',
    'cobre B no feriado em que A fecha': '',
    'A desativado na véspera': 'A',
    'A desativado na véspera, e aos sábados em B': 'A',
    'o contrato de A acabou na véspera': 'A',
  },
}

/**
 * A new situation in which A closes needs one of these words in its name, or rounds and checklists
 * will be expected there.
 */
const POSTO_FECHADO = /A fecha|desativado|acabou/
/** Cobram o posto, e não a pessoa. */
const DO_POSTO = ['rondas', 'checklists']

/**
 * An exception by situation name comes first, then one for a single column, then the table. The
 * chain uses ?? because an empty text is a real answer, nowhere, and must not fall through to the
 * next. A single letter then gets its hour: "A" becomes "A 08:00" for 5x2.
 */
function esperado(leitor: string, { nome, coluna, situacao }: (typeof lugares)[number]): string {
  if (DO_POSTO.includes(leitor)) return POSTO_FECHADO.test(nome) ? '' : 'A'
  const diz = DIZ_OUTRA_COISA[leitor]
  const onde = diz?.[nome] ?? diz?.[`${nome} · ${coluna}`] ?? situacao.onde[coluna === '5x2' ? 0 : 1]
  return onde.length === 1 ? `${onde} ${HORAS[coluna][0]}` : onde
}

/** "A" concorda com "A 08:00", e "? 08:00" também: nem todos sabem a hora, ou o posto. */
function concordam(dito: string | boolean, certo: string): boolean {
  // A yes or no, or an empty text on either side, can only be compared on whether the person works
  // at all.
  if (typeof dito === 'boolean' || !dito || !certo) return !!dito === !!certo
  // The number of places must match too: "A" does not agree with "A 08:00 e B 13:00", which is why
  // a room that sees only one of them needs its own exception.
  const [ditos, certos] = [dito.split(' e '), certo.split(' e ')]
  return (
    ditos.length === certos.length &&
    ditos.every((um, i) => {
      // A missing hour on either side agrees with any hour, but two hours must be equal: "B 10:00"
      // fails against "B 08:00".
      const [posto, hora] = um.split(' ')
      const [noPosto, aHora] = certos[i]!.split(' ')
      return (posto === '?' || posto === noPosto) && (!hora || !aHora || hora === aHora)
    })
  )
}

test.each(Object.entries(LEITORES))('%s responde como os outros', (leitor, perguntar) => {
  // The freelancer column goes to the "diária" reader and to no other, and that reader gets no
  // other column.
  const erradas = lugares
    .filter(({ coluna }) => (coluna === 'diaria') === (leitor === 'diária'))
    .flatMap(lugar => {
      // Mismatches are collected as texts instead of failing at the first, so one run shows every
      // situation in which this reader disagrees.
      const [dito, certo] = [perguntar(registrosDe(lugar)), esperado(leitor, lugar)]
      return concordam(dito, certo) ? [] : `${lugar.nome} · ${lugar.coluna}: diz "${dito}", e é "${certo}"`
    })
  expect(erradas).toEqual([])
})
