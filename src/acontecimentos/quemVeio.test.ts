/*
 * Gives every person a single kind of evidence about one working day and compares what five
 * readers answer with a fixed table. The house is filled once at module level, in clock order:
 * registers, published shifts, evidence of the day, routines, late evidence, and then the reads
 * that the readers share. The tests at the end write nothing, they only ask the readers, so they
 * do not disturb each other. Each case has its own person and its own post, which is how an alarm,
 * a diária or a billing answer can be tied to one piece of evidence.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { diaEMes } from '@/data/calendario/textos'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { situacaoDaLinha } from '@/escalas/agenda/dia/textosDoDia'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { lerAusencias } from '@/escalas/agenda/servidor/lerAusencias'
import { idDoTurno, presencaDoTurno, rotulosDaPresenca } from '@/escalas/agenda/turno'
import type { Extra, Lotacao, Posto, Turno } from '@/escalas/tipos'
import { presencasPorPessoa, type RondaComecada } from '@/escalas/valendo/presenca'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Se a pessoa veio a um turno: cada linha é uma prova de que veio, e cada sala diz o que faz com ela. A mesma prova vale o mesmo, chegue
 * no dia ou dez dias depois.
 */

const casa = await abrirCasa('2026-11-01', 'Admin')
const { banco, raiz, em, ler, rotina } = casa
const [DIA, DEPOIS] = ['2026-11-30', '2026-12-10']
const QUANDO = ['no dia', 'dez dias depois'] as const

type Escrita = [caminho: string, dados: object]
/**
 * Writes run one after the other in list order, and the triggers are awaited once at the end, so
 * the caller goes on with the derived records settled. Later calls touch documents that earlier
 * ones created, such as registroExterno on an existing escala, and count on the fields already
 * there staying.
 */
const gravar = async (escritas: readonly Escrita[]) => {
  for (const [caminho, dados] of escritas) await banco.mesclar(`${raiz}/${caminho}`, dados)
  await casa.servidor.gatilhos.esperar()
}

interface Lugar {
  id: string
  posto: string
  tarde: boolean
}
/**
 * The offset is fixed at -03:00, so 08:00 becomes 2026-11-30T11:00:00.000Z whatever the time zone
 * of the machine.
 */
const as = (hora: string) => new Date(`${DIA}T${hora}:00-03:00`).toISOString()
/**
 * Returns a function that still waits for the Lugar, so PROVAS can fix the kind and hour while
 * person and post come from each case. An empty noutro falls back to the person's own post.
 */
const bater =
  (tipo: Ponto['tipo'], hora: string, noutro = '') =>
  ({ id, posto, tarde }: Lugar): Escrita[] => {
    const batida = { funcionarioId: id, tipo, data: as(hora), postoId: noutro || posto, metodo: 'facial', nsr: 1 }
    // The person's id is enough as document id because a case has at most one punch. When the case
    // is on time, chegouTarde is left out altogether: spreading false adds nothing.
    return [[`pontos/${id}`, { ...batida, ...(tarde && { chegouTarde: true }) }]]
  }
const dizerDoDia =
  (status: 'presente' | 'falta') =>
  ({ id }: Lugar): Escrita[] => [[`frequencia_ajustes/${id}_${DIA}`, { funcionarioId: id, data: DIA, status }]]

/**
 * satisfies checks the shape but keeps the literal keys, so Prova is the exact list of proofs and
 * TABELA does not compile if one of them has no row.
 */
const PROVAS = {
  'a entrada': bater('Entrada', '08:00'),
  'só a saída': bater('Saída', '17:00'),
  'uma ronda': ({ id, posto }) => {
    const volta = { funcionarioId: id, postoId: posto, clienteId: 'c', rondaId: 'r', data: DIA, passagens: [] }
    return [[`rondas_execucoes/${id}`, { ...volta, iniciadaEm: as('08:05'), autenticacao: 'facial' }]]
  },
  'o DP disse "Presente"': dizerDoDia('presente'),
  'presença em lote': ({ id }) => [[`escalas/${id}`, { registroExterno: [{ inicio: DIA, fim: DIA }] }]],
  'marcada na agenda': ({ id, posto }) => {
    // The two nulls matter most for the late cases: the alarm has already run over the shift by
    // then, and a mark left in either field would stay beside presencaManual.
    const marcada = { presencaManual: as('12:00'), semComparecimento: null, semFonteDePresenca: null }
    return [[`turnos/${idDoTurno(posto, DIA, id)}`, marcada]]
  },
  'a entrada noutro posto': bater('Entrada', '08:00', 'noutro'),
  'o DP disse "Falta"': dizerDoDia('falta'),
  nada: () => [],
} satisfies Record<string, (lugar: Lugar) => Escrita[]>
type Prova = keyof typeof PROVAS

const EMPREGADO = 'CLT - Prazo Indeterminado'
/** A quem o posto espera, e como lá está. */
const QUEM = {
  empregado: { vinculo: EMPREGADO, jornada: '5x2', cobre: false },
  'freelancer do posto': { vinculo: 'Freelancer', jornada: 'Freelancer', cobre: false },
  'quem cobre por diária': { vinculo: 'Freelancer', jornada: '', cobre: true },
  'colega que cobre': { vinculo: EMPREGADO, jornada: '12x36', cobre: true },
}
type Quem = keyof typeof QUEM

/**
 * Partial because some pairs are not asked: a Quem missing from a row gets no person, no post and
 * no expectation.
 */
type Respostas = Partial<Record<Quem, string>>

/** Para cada prova: a folha | o alarme | o dia na agenda | a diária | a fatura do cliente. */
const TABELA: Record<Prova, Respostas> = {
  'a entrada': {
    empregado: 'veio | – | Bateu às 08:00 | – | coberto',
    'freelancer do posto': '– | – | Presente | paga | –',
    'quem cobre por diária': '– | – | Presente | paga | coberto',
  },
  'só a saída': {
    empregado: 'veio | – | Falta a batida da entrada | – | descontado, avisa',
    'freelancer do posto': '– | – | Presente | paga | –',
    'quem cobre por diária': '– | – | Falta a batida da entrada | paga | descontado, avisa',
  },
  'uma ronda': {
    empregado: 'falta, pergunta | – | Começou uma ronda às 08:05 | – | descontado, avisa',
    'freelancer do posto': '– | – | Presente | paga | –',
    'quem cobre por diária': '– | – | Começou uma ronda às 08:05 | paga | descontado, avisa',
  },
  'o DP disse "Presente"': {
    empregado: 'veio | – | Presença lançada sem batida | – | descontado, avisa',
    'freelancer do posto': '– | – | Presente | paga | –',
    'quem cobre por diária': '– | – | Presença lançada sem batida | paga | descontado, avisa',
  },
  'presença em lote': {
    empregado: 'veio | – | Presença lançada sem batida | – | descontado, avisa',
    'colega que cobre': 'veio | – | Presença lançada sem batida | – | descontado, avisa',
  },
  'marcada na agenda': {
    'freelancer do posto': '– | Presença confirmada | Presente | paga | –',
    'quem cobre por diária': '– | Presença confirmada | Presente | paga | descontado, avisa',
  },
  'a entrada noutro posto': {
    empregado: 'veio | Não apareceu | Bateu noutro posto às 08:00 | – | descontado',
    'freelancer do posto': '– | Não apareceu | Não apareceu | – | –',
    'quem cobre por diária':
      '– | Sem como confirmar a presença | Freelancer: marque a presença | paga | descontado, avisa',
  },
  'o DP disse "Falta"': {
    empregado: 'falta | Não apareceu | Falta | – | descontado',
    'freelancer do posto': '– | Não apareceu | Falta | – | –',
    'quem cobre por diária': '– | Sem como confirmar a presença | Falta | cancelada | descontado',
  },
  nada: {
    empregado: 'falta | Não apareceu | Sem batida | – | descontado',
    'freelancer do posto': '– | Não apareceu | Não apareceu | – | –',
    'quem cobre por diária':
      '– | Sem como confirmar a presença | Freelancer: marque a presença | paga | descontado, avisa',
  },
}

const provas = Object.keys(PROVAS) as Prova[]
/**
 * i, j and k are positions in QUANDO, in provas and in the row of TABELA, so pessoa-010 is 'no
 * dia', 'só a saída', empregado. k counts only the people present in that row: in 'marcada na
 * agenda', 0 is the freelancer do posto.
 */
const lugares = QUANDO.flatMap((quando, i) =>
  provas.flatMap((prova, j) =>
    (Object.keys(TABELA[prova]) as Quem[]).map((quem, k) => {
      const id = `pessoa-${i}${j}${k}`
      return { id, posto: `posto-${i}${j}${k}`, tarde: i > 0, quando, prova, quem, ...QUEM[quem] }
    }),
  ),
)

const FICHA = { cargo: 'Porteiro', status: 'Ativo', empresaId: 'e', salarioCentavos: 2200_00 }
const DE_DIA = { horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60, diaBase: DIA, status: 'Ativo' }
const lotar = (funcionarioId: string, postoId: string, tipoJornada: string): Escrita => [
  `escalas/${funcionarioId}`,
  { ...DE_DIA, funcionarioId, postoId, tipoJornada },
]
/** O dono do lugar que outra pessoa cobre. */
const deFerias = (id: string, posto: string): Escrita[] => [
  [`funcionarios/${id}`, { ...FICHA, nome: id, vinculo: EMPREGADO, admissao: '2025-01-02' }],
  lotar(id, posto, '5x2'),
  [`ferias/${id}`, { funcionarioId: id, inicio: '2026-11-16', fim: '2026-12-15', diasGozados: 30 }],
]
// Admission and pontoDesde of the people under test fall on DIA, the last day of November, so a
// falta in their November folha can only come from that day. The owners' holiday, 16 November to
// 15 December, is 30 days and contains DIA. The post 'noutro' is shared: it is where the covering
// colleague is normally placed and where the misplaced punch goes.
await gravar([
  ['empresas/e', { nome: 'Atalaia', cnpj: '11222333000181' }],
  ['contratos/k', { numero: '1', clienteId: 'c', empresaId: 'e', vigenciaInicio: DIA }],
  ['postos/noutro', { nome: 'Noutro', clienteId: 'c' }],
  ['extras_tabela/Porteiro', { funcao: 'Porteiro', valorCentavos: 160_00 }],
  ...lugares.flatMap(({ id, posto, vinculo, jornada, cobre }): Escrita[] => [
    [`postos/${posto}`, { nome: posto, clienteId: 'c', contratoId: 'k', regimeEscala: 'escala' }],
    [`dispositivos/${id}`, { postoId: posto, ativo: true }],
    [`funcionarios/${id}`, { ...FICHA, nome: id, vinculo, admissao: DIA, pontoDesde: DIA }],
    ...(jornada ? [lotar(id, cobre ? 'noutro' : posto, jornada)] : []),
    ...(cobre ? deFerias(`dono-${id}`, posto) : []),
  ]),
])
// The shifts are published ten days ahead, before any evidence exists. Their id is built from the
// same post, day and person as in 'marcada na agenda'; otherwise that proof would land on another
// document.
em('2026-11-20')
await gravar(
  lugares.map(({ id, posto, vinculo, cobre }): Escrita => {
    const turno = { postoId: posto, data: DIA, funcionarioId: id, horario: '08:00–17:00', funcao: 'Porteiro' }
    // Spread only into the shifts of those who cover. It points to the owner on holiday made by
    // deFerias and reduces the contract to 'clt' or 'freelancer'.
    const cobertura = {
      ...{ origem: 'avulso', vinculo: vinculo === EMPREGADO ? 'clt' : 'freelancer' },
      cobre: { funcionarioId: `dono-${id}`, nome: `dono-${id}`, motivo: 'ferias', grupoId: id },
    }
    return [`turnos/${idDoTurno(posto, DIA, id)}`, { ...turno, estado: 'publicado', ...(cobre && cobertura) }]
  }),
)
const contar = (tarde: boolean) =>
  gravar(lugares.flatMap(lugar => (lugar.tarde === tarde ? PROVAS[lugar.prova](lugar) : [])))
// The order is the point here. The alarm runs at 18:00, an hour after the shift ends, and the
// extras routine at 23:00, both with only the punctual half written. The late half arrives ten
// days later and no routine runs after it, so its alarm and diária can only be put right by what
// the write itself sets off.
em(DIA, '18:00')
await contar(false)
await rotina('alarmeDeFalta')
em(DIA, '23:00')
await rotina('extrasDeQuemAfinalVeio')
em(DEPOIS)
await contar(true)

const [postos, escalas, funcionarios, turnos, extras] = await Promise.all([
  ler<Posto>('postos'),
  ler<Lotacao>('escalas'),
  ler<Funcionario>('funcionarios'),
  ler<Turno>('turnos'),
  ler<Extra>('extras'),
])
const { pessoas } = await casa.folha('2026-11', 'e')
/**
 * The refusal to close carries the ressalvas, and their texts are the questions the folha asks. If
 * it closed without asking, the list would be empty and no case could show ', pergunta'.
 */
const perguntas: string[] = await casa
  .fecharFolha('2026-11', 'e', DEPOIS)
  .then(() => [])
  .catch(erro => erro.details.ressalvas.map(({ texto }: { texto: string }) => texto))
const medir =
  noServidor<typeof import('@/faturamento/medir/servidor/apurarTurnosDaMedicao.funcao')>('apurarTurnosDaMedicao')
const ausencias = await lerAusencias(leitorDoAmbiente(banco, AMBIENTE_DE_TESTE), { de: DIA, ate: DIA })
/**
 * The round was written to rondas_execucoes but is looked up in rondas_sem_trilha, so the agenda
 * sees it only if something set off by that write has carried it over.
 */
const registrosDe = presencasPorPessoa({
  batidas: await ler<Ponto>('pontos'),
  rondas: await ler<RondaComecada>('rondas_sem_trilha'),
  ajustes: await ler<AjusteDeFrequencia>('frequencia_ajustes'),
  lotacoes: escalas,
})
/**
 * dias holds a single day, which is why the agenda reader can take celulas[0] as DIA.
 */
const quadro = criarQuadro({ postos, escalas, funcionarios, ...ausencias, config: null, dias: [DIA] })(
  comOsTurnos(SEM_TURNOS, turnos),
)

/**
 * The key order is the column order of TABELA, because Object.values follows it when the answers
 * are joined. Moving a reader changes the resulting strings.
 */
const LEITORES = {
  folha({ id, posto }: Lugar) {
    const pessoa = pessoas.find(({ func }) => func.id === id)
    // The table expects this dash for both kinds of freelancer, who have no line in the folha.
    if (!pessoa) return '–'
    // A question is matched by post and date in its text, not by person. This works because no two
    // cases share a post.
    const pergunta = perguntas.some(texto => texto.includes(`${posto} (${diaEMes(DIA)})`))
    return `${pessoa.faltas ? 'falta' : 'veio'}${pergunta ? ', pergunta' : ''}`
  },
  alarme({ id }: Lugar) {
    const presenca = presencaDoTurno(turnos.find(({ funcionarioId }) => funcionarioId === id))
    return presenca ? rotulosDaPresenca[presenca] : '–'
  },
  agenda({ id, posto }: Lugar) {
    const celula = quadro.find(linha => linha.posto.id === posto)!.celulas[0]!
    const pessoa = celula.pessoas.find(({ funcionarioId }) => funcionarioId === id)!
    const ponto = { postoId: posto, data: DIA, agora: Date.now(), toleranciaMin: 10, registros: registrosDe(id) }
    return situacaoDaLinha(pessoa, ponto, { faltaPendente: false, postoSemFonte: false }).texto
  },
  diária({ id }: Lugar) {
    const extra = extras.find(({ funcionarioId }) => funcionarioId === id)
    // 'paga' stands for any extra that is not cancelled. A cancelled one stays on record and is a
    // different answer from no extra at all.
    return extra ? (extra.status === 'cancelado' ? 'cancelada' : 'paga') : '–'
  },
  async cliente({ posto }: Lugar) {
    const { comparacao, avisos } = await medir({ contratoId: 'k', competencia: '2026-11', postoIds: [posto] })
    // One post is measured at a time, so the first line of comparacao belongs to the case itself.
    // No line at all is the answer expected for the freelancer do posto.
    if (!comparacao.length) return '–'
    return comparacao[0]!.turnosCobertos ? 'coberto' : `descontado${avisos.length ? ', avisa' : ''}`
  },
}

test.each(QUANDO.flatMap(quando => provas.map(prova => [prova, quando] as const)))('%s, %s', async (prova, quando) => {
  const respostas: Respostas = {}
  for (const lugar of lugares.filter(um => um.prova === prova && um.quando === quando))
    respostas[lugar.quem] = (await Promise.all(Object.values(LEITORES).map(ler => ler(lugar)))).join(' | ')
  // The same row serves both moments, so a proof that counts differently when it arrives late
  // fails here.
  expect(respostas).toEqual(TABELA[prova])
})
