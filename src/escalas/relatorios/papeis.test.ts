/*
 * Checks the grid, the days, the totals and the printed papers from data held in memory, with no
 * database. Tests start mostly from LIDO, five days of March 2026 with Ana at Portaria; dados lays
 * the change under test over it and passes it through juntarOQueVale, as the real reader does.
 * Expectations are written as letters, one per day, or as pieces of the printed text. Most numbers
 * follow from Ana's 12x36 night shift.
 */
import { describe, expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { acordo, ligadas, SINDICATOS } from '@/convencoes/regua/paraTestes'
import type { Lotacao, MovimentoDoPosto, Posto, Turno } from '../tipos'
import { type DadosDosPapeisDaEscala, juntarOQueVale, registrosDaPessoa } from './dadosDosPapeis'
import { diariasDaPessoa } from './diarias'
import { diasDaPessoa, diasDoPeriodo, totaisDosDias } from './diasDaPessoa'
import { noiteDaPessoa } from './noiteDaPessoa'
import { papelDiariasDoPrestador } from './papeis/papeisDasDiarias'
import { papelEscalaDoCliente } from './papeis/papelEscalaDoCliente'
import { papelMesDaPessoa } from './papeis/papelMesDaPessoa'
import { papelQuadroDoPosto } from './papeis/papelQuadroDoPosto'
import { mudancasNoPosto, quadroDoPosto } from './quadroDoPosto'

/**
 * Holds for one-digit days only.
 */
const dia = (n: number) => `2026-03-0${n}`
/**
 * Counting from day 1, she works on 1, 3 and 5, which is the T F T F T seen below.
 */
const ANA: Lotacao = {
  id: 'l',
  funcionarioId: 'ana',
  postoId: 'a',
  status: 'Ativo',
  tipoJornada: '12x36',
  diaBase: dia(1),
  horaEntrada: '19:00',
  horaSaida: '07:00',
}
/**
 * The second lotacao starts a day later, so its workdays, 2 and 4, fill the gaps of the first.
 */
const DUAS = [ANA, { ...ANA, id: 'm', postoId: 'b', diaBase: dia(2) }]
/**
 * encerradaEm is the first day out: closed on the 4th, the last day there is the 3rd.
 */
const ATE_O_DIA_3 = { porUid: '', porNome: '', em: '2026-03-04T15:00:00.000Z', encerradaEm: dia(4) }
/**
 * resto comes last and can undo a default: origem: undefined makes an ordinary shift of the scale
 * out of a cover.
 */
const cobertura = (n: number, postoId: string, resto?: Partial<Turno>): Turno => ({
  id: `${n}`,
  funcionarioId: 'ana',
  postoId,
  data: dia(n),
  horario: '19:00–07:00',
  origem: 'avulso',
  ...resto,
})
const noLugarDeAna = (horario: string, resto?: Partial<Turno>) =>
  cobertura(3, 'a', {
    id: horario,
    funcionarioId: `bia-${horario}`,
    horario,
    cobre: { funcionarioId: 'ana', nome: 'Ana', motivo: 'atestado', grupoId: 'g' },
    publicadoEm: '2026-03-02T15:00:00.000Z',
    ...resto,
  })
const registro = (tipo: MovimentoDoPosto['tipo'], postoId: string): MovimentoDoPosto => ({
  id: postoId,
  funcionarioId: 'ana',
  tipo,
  postoId,
  postoOrigemId: 'b',
  postoDestinoId: 'a',
  // Ainda é dia 3 no fuso do negócio.
  em: '2026-03-04T01:00:00.000Z',
})
/**
 * One transfer from b to a, written once in each post. The two records differ only in the post
 * they belong to, and must not count as two moves.
 */
const TRANSFERENCIA = [registro('transferencia', 'a'), registro('transferencia', 'b')]

const LIDO = {
  deISO: dia(1),
  ateISO: dia(5),
  escalas: [ANA],
  turnos: [] as Turno[],
  ferias: [],
  ocorrencias: [],
  movimentos: [],
  postos: [
    { id: 'a', nome: 'Portaria', clienteId: 'c' },
    { id: 'b', nome: 'Doca', clienteId: 'c' },
  ],
  clientes: [{ id: 'c', nome: 'Cliente' }],
  funcionarios: [
    { id: 'ana', nome: 'Ana' },
    { id: 'ivo', nome: 'Ivo', vinculo: 'Freelancer' },
  ] as Funcionario[],
  marca: { empresa: 'Casa' },
}
type Mudanca = Partial<DadosDosPapeisDaEscala & Pick<typeof LIDO, 'funcionarios'>>
/**
 * Passes null for the settings, so a night rule applies only where a test supplies noturno.
 */
const dados = (mudanca: Mudanca): DadosDosPapeisDaEscala => juntarOQueVale({ ...LIDO, ...mudanca }, null)
const atestado = { id: 'o', funcionarioId: 'ana', data: dia(2), dataFim: dia(3), status: 'Atestado' } as never
const ferias = (status: string) => [{ funcionarioId: 'ana', inicio: dia(3), status } as never]

test.each<[string, Mudanca, string, string]>([
  ['só a escala', {}, 'T F T F T', ''],
  ['uma cobertura noutro posto', { turnos: [cobertura(2, 'b')] }, 'T C T F T', ' C   '],
  ['a cobertura recusada', { turnos: [cobertura(2, 'b', { estado: 'recusado' })] }, 'T F T F T', ''],
  [
    'uma cobertura noutro posto depois do seu turno',
    { turnos: [cobertura(3, 'b', { horario: '08:00–16:00' })] },
    'T F T F T',
    '  C  ',
  ],
  ['um remanejo', { turnos: [cobertura(3, 'b', { remanejoId: 'r', horario: '08:00–16:00' })] }, 'T F C F T', '  C  '],
  ['outra pessoa no lugar dela', { turnos: [noLugarDeAna('19:00–07:00')] }, 'T F A F T   C  ', ''],
  ['outra pessoa só em parte das horas dela', { turnos: [noLugarDeAna('19:00–23:00')] }, 'T F T F T   C  ', ''],
  [
    'duas a dividi-las',
    { turnos: [noLugarDeAna('19:00–23:00'), noLugarDeAna('23:00–07:00')] },
    'T F A F T   C     C  ',
    '',
  ],
  [
    'outra pessoa no lugar dela, que afinal veio',
    { turnos: [noLugarDeAna('19:00–07:00'), cobertura(3, 'a', { origem: undefined, presencaManual: 'sim' })] },
    'T F T F T   C  ',
    '',
  ],
  [
    'outra pessoa no lugar dela, que afinal bateu o ponto',
    {
      turnos: [noLugarDeAna('19:00–07:00')],
      batidas: new Map([
        ['ana', [{ id: 'b', funcionarioId: 'ana', tipo: 'Entrada', data: '2026-03-03T22:02:00.000Z', postoId: 'a' }]],
      ]),
    },
    'T F T F T   C  ',
    '',
  ],
  [
    'outra pessoa chamada quando ela não apareceu',
    {
      turnos: [
        noLugarDeAna('20:00–07:00', { publicadoEm: '2026-03-03T22:30:00.000Z' }),
        cobertura(3, 'a', { origem: undefined, semComparecimento: { em: '2026-03-03T22:15:00.000Z' } }),
      ],
    },
    'T F A F T   C  ',
    '',
  ],
  [
    'uma cobertura de quem depois adoeceu',
    {
      turnos: [noLugarDeAna('19:00–07:00')],
      ocorrencias: [{ id: 'o', funcionarioId: 'bia-19:00–07:00', data: dia(3), status: 'Atestado' }],
    },
    'T F A F T',
    '',
  ],
  ['um atestado de dois dias', { ocorrencias: [atestado] }, 'T A A F T', ''],
  ['férias sem fim, por cima de tudo', { ferias: ferias('Agendada'), ocorrencias: [atestado] }, 'T A Fr Fr Fr', ''],
  ['férias canceladas', { ferias: ferias('Cancelada') }, 'T F T F T', ''],
  ['a escala zerada', { escalas: [{ ...ANA, escalaZerada: [{ id: 'z', inicio: dia(3) }] }] }, 'T F F F F', ''],
  ['uma transferência', { movimentos: TRANSFERENCIA }, '— — T F T', 'T F — — —'],
  [
    'uma transferência registrada dias depois, por cima de outra',
    {
      movimentos: [
        ...TRANSFERENCIA,
        ...TRANSFERENCIA.map(m => ({ ...m, em: '2026-03-05T12:00:00.000Z', desde: dia(2) })),
      ],
    },
    '— F T F T',
    'T — — — —',
  ],
  ['uma entrada', { movimentos: [registro('acrescimo', 'a')], turnos: [cobertura(1, 'a')] }, 'T — T F T', ''],
  ['uma saída', { movimentos: [registro('reducao', 'a')], escalas: [{ ...ANA, status: 'Inativo' }] }, 'T F — — —', ''],
  ['duas lotações', { escalas: DUAS }, 'T F T F T', 'F T F T F'],
  [
    'duas lotações, e uma que acabou',
    {
      escalas: DUAS.map(uma => (uma === ANA ? uma : { ...uma, status: 'Inativo', alteracaoDaEscala: ATE_O_DIA_3 })),
      movimentos: [{ ...registro('reducao', 'b'), desde: dia(4) }],
    },
    'T F T F T',
    'F T F — —',
  ],
  [
    'as duas já publicadas',
    { escalas: DUAS, turnos: [1, 2, 3, 4, 5].map(n => cobertura(n, n % 2 ? 'a' : 'b', { origem: undefined })) },
    'T F T F T',
    'F T F T F',
  ],
])('o quadro com %s', (_, mudanca, naPortaria, naDoca) => {
  const letras = ['a', 'b'].map(postoId => {
    const { pessoas, coberturas } = quadroDoPosto(dados(mudanca), postoId, diasDoPeriodo(dados({})))
    // Rows of people and then of covers are run together. Empty cells leave only their separators,
    // so a cover on day 2 alone reads as one space, C and three spaces.
    return [...pessoas, ...coberturas].flatMap(({ celulas }) => celulas).join(' ')
  })
  expect(letras).toEqual([naPortaria, naDoca])
})

test('o dia da jornada soma sem o intervalo; o turno, de ponta a ponta', () => {
  const dias = diasDaPessoa(
    registrosDaPessoa(dados({ turnos: [cobertura(2, 'b', { cobre: { nome: 'Rui' } })] }), 'ana'),
  )
  expect(dias[1]?.rotulo).toBe('Cobertura em Doca — no lugar de Rui')
  // Three scale days of 11 hours (12 less the break) plus a cover of 12 make 45. Each of the four
  // nights holds seven hours between 22:00 and 05:00, hence 28. Day 4 is the one left off.
  expect(totaisDosDias(dias)).toMatchObject({ plantoes: 4, coberturas: 1, horas: 45, horasNoturnas: 28, folgas: 1 })
})

// Three nights in each row. By default each has 7 real hours, 21 in all, paid as 8 because the
// reduced night hour lasts 52.5 minutes (420 / 52.5). With the night running to 06:00 and no
// reduction, 8 real hours are paid as 8.
test.each([
  [undefined, 21, 24],
  [{ horaReduzida: false, fimMin: 6 * 60 }, 24, 24],
])('a noite do papel é a da folha: %o', (noturno, horasNoturnas, horasNoturnasPagas) => {
  const dias = diasDaPessoa(registrosDaPessoa(dados({ noturno }), 'ana'))
  expect(totaisDosDias(dias, noturno)).toMatchObject({ horasNoturnas, horasNoturnasPagas })
})

test('e a do acordo da pessoa, nos meses em que é ele que manda', () => {
  const semReducao = acordo('a', { adicionais: { horaNoturnaReduzida: false } })
  const noiteEm = (mes: string) =>
    noiteDaPessoa({
      mes,
      pessoa: { id: 'ana', nome: 'Ana', cargo: 'Vigilante', empresaId: 'e1' } as Funcionario,
      lotacao: ANA,
      postos: [{ id: 'a', nome: 'Cais', uf: 'RJ', municipio: 'Niterói' } as Posto],
      parametros: { ...PARAMETROS_DO_DP_PADRAO, noturno: { horaReduzida: true }, ...ligadas() },
      regua: { sindicatos: SINDICATOS, instrumentos: [semReducao] },
      convencoes: [],
    })
  // The agreement drops the reduced hour and the general settings keep it, so the value shows
  // which of them was followed in each month.
  expect(noiteEm('2026-03')).toMatchObject({ horaReduzida: false })
  expect(noiteEm('2025-12')).toMatchObject({ horaReduzida: true })
})

test('cada dia tem o horário que valia nele', () => {
  // ate is inclusive: the day shift holds through day 2 and touches no night hour. From day 3 the
  // night shift gives 420 minutes, from 22:00 to 05:00.
  const escalas = [{ ...ANA, jornadasAnteriores: [{ ...ANA, horaEntrada: '07:00', horaSaida: '19:00', ate: dia(2) }] }]
  const dias = diasDaPessoa(registrosDaPessoa(dados({ escalas }), 'ana'))
  expect(dias.map(({ horario, minutosNoturnos }) => [horario, minutosNoturnos])).toEqual([
    ['07:00–19:00', 0],
    [null, 0],
    ['19:00–07:00', 420],
    [null, 0],
    ['19:00–07:00', 420],
  ])
})

test('o papel para no último dia de quem saiu, ainda que a lotação siga ativa', () => {
  const funcionarios = [{ id: 'ana', nome: 'Ana', desligamentoEm: dia(3) } as Funcionario]
  const dias = diasDaPessoa(registrosDaPessoa(dados({ funcionarios }), 'ana'))
  // Day 3 still counts as worked. Day 5 would be a workday in the 12x36, so its folga shows that
  // the leaving date cuts the scale.
  expect(dias.map(({ situacao }) => situacao)).toEqual(['trabalha', 'folga', 'trabalha', 'folga', 'folga'])
})

test.each<[string, Partial<Funcionario>, string, number]>([
  // Encerrou-se a lotação na véspera do último dia: ele também se trabalhou.
  ['da empresa', { desligamentoEm: dia(3) }, '2', 0],
  ['só do posto', {}, '1', 3],
])('quem saiu %s continua a ter o papel do mês em que trabalhou', (_, ficha, plantoes, semLotacao) => {
  // The same closing on day 3 is read in two ways. With desligamentoEm on day 3, that day is still
  // worked, giving two shifts (1 and 3). Without it, day 3 is already outside the post, leaving
  // one shift and three days without a lotacao.
  const encerrada = { ...ANA, status: 'Inativo', alteracaoDaEscala: { encerradaEm: dia(3) } } as unknown as Lotacao
  const movimentos = [{ ...registro('reducao', 'a'), desde: dia(3) }]
  const funcionarios = [{ id: 'ana', nome: 'Ana', ...ficha } as Funcionario]
  const papel = papelMesDaPessoa(dados({ escalas: [encerrada], movimentos, funcionarios }), 'l')!
  expect(/Plantões<\/span><b>(\d+)/.exec(papel)?.[1]).toBe(plantoes)
  // Splitting on a text found n times gives n + 1 pieces.
  expect(papel.split('Sem lotação')).toHaveLength(semLotacao + 1)
})

test('quem está em dois postos tem o papel de cada um, com os dias dele', () => {
  // The paper is asked for by lotacao id, not by person, which is how Ana gets two.
  const noPapel = ['l', 'm'].map(id => papelMesDaPessoa(dados({ escalas: DUAS }), id)!)
  expect(noPapel.map(papel => ['Portaria', 'Doca'].filter(nome => papel.includes(nome)))).toEqual([
    ['Portaria'],
    ['Doca'],
  ])
})

test('cada posto conta a transferência do seu lado', () =>
  expect(['a', 'b'].flatMap(id => mudancasNoPosto(dados({ movimentos: TRANSFERENCIA }), id))).toEqual([
    '03/03 — Ana: transferido(a) de Doca para cá',
    '03/03 — Ana: transferido(a) daqui para Portaria',
  ]))

test('o prestador tapa o dia sem entrar no efetivo, e o cliente não lê o motivo da ausência', () => {
  const doIvo = { funcionarioId: 'ivo', cobre: { nome: 'Rui', motivo: 'atestado' } } as const
  // Ivo fills day 2 at Portaria, where Ana works 1, 3 and 5, so only day 4 is left with nobody.
  // His other cover, at Doca, gives the provider's paper its second post.
  const comIvo = dados({ turnos: [cobertura(2, 'a', doIvo), cobertura(3, 'b', doIvo)] })
  expect(papelQuadroDoPosto(comIvo, 'a')).toContain('Dias sem ninguém</span><b>1</b><small>04<')
  expect(papelEscalaDoCliente(comIvo, 'c')).toContain('<td>Ivo</td><td>02</td><td>no lugar de Rui</td>')
  // The s flag lets the dot cross line breaks, since the two texts may be far apart in the page.
  expect(papelDiariasDoPrestador(comIvo, 'ivo')).toMatch(/<b>Doca<\/b><small>\+ 1 outro posto.*passa da meia-noite/s)
})

test('o posto de que se mandou o único vigilante para outro ficou sem ninguém nesse dia', () => {
  // The hours, 08:00 to 16:00, do not clash with Ana's night. Only remanejoId takes her away from
  // Portaria on day 3; without it she works in both places and just days 2 and 4 are empty.
  const para = (resto: Partial<Turno>) => dados({ turnos: [cobertura(3, 'b', { horario: '08:00–16:00', ...resto })] })
  expect(papelQuadroDoPosto(para({ remanejoId: 'r' }), 'a')).toContain(
    'Dias sem ninguém</span><b>3</b><small>02, 03, 04<',
  )
  expect(papelQuadroDoPosto(para({}), 'a')).toContain('Dias sem ninguém</span><b>2</b><small>02, 04<')
})

test('a escala do cliente deixa de fora o posto cuja gente quem imprime não vê', () => {
  const postos = [{ ...LIDO.postos[0]!, contratoId: 'alheio' }, LIDO.postos[1]!]
  // mudanca is spread last so that conhece: undefined can remove the filter. Ana keeps Portaria in
  // the paper even when conhece refuses everything, while Doca, with nobody in it, goes. With no
  // lotacao at all no post remains, and printing throws.
  const impresso = (mudanca: Mudanca) => papelEscalaDoCliente(dados({ postos, conhece: () => false, ...mudanca }), 'c')
  expect(impresso({ conhece: undefined })).toContain('Posto: Doca.')
  expect(impresso({})).toContain('Posto: Portaria.')
  expect(impresso({})).not.toContain('Doca')
  expect(() => impresso({ escalas: [] })).toThrow('não está ninguém das empresas')
})

describe('no Natal', () => {
  const periodo = { deISO: '2026-12-24', ateISO: '2026-12-26' }
  // 24 December 2026 is a Thursday and the 26th a Saturday, so a 5x2 would work only on the 24th
  // and, but for the holiday, the 25th.
  const doDia24 = { ...ANA, tipoJornada: '5x2' }
  const plantao = { ...ANA, diaBase: '2026-12-25' }
  // An ordinary shift already published for the 25th. The F expected on that day in some cases
  // shows that publishing does not override the holiday.
  const publicado = cobertura(1, 'a', { data: '2026-12-25', origem: undefined })
  const noite = { funcao: 'Vigia', quantidade: 2, horario: '', horaInicio: '19:00', horaFim: '07:00' }

  // After the name come the lotacao, the changes to the post, the letters for the three days, the
  // label of the 25th and the days with nobody. Those days depend on what the post asks for: a 5x2
  // demand excuses the holiday and the Saturday, giving 0, while a 12x36 one counts the 24th and
  // 26th. A closed post does not count the 25th as empty.
  test.each<[string, Lotacao, Partial<Posto>, string, string | null, string]>([
    ['no posto que abre, a 5x2 folga', doDia24, {}, 'T F F', 'Feriado (Natal)', '2</b><small>25, 26'],
    [
      'e não faz falta a quem só pede dias úteis',
      doDia24,
      { previstos: [{ ...noite, escala: '5x2' }] },
      'T F F',
      'Feriado (Natal)',
      '0</b>',
    ],
    [
      'nem a quem tem os dias da pessoa que lá está',
      { ...ANA, tipoJornada: 'Escala Especial', diasFolga: [0, 6] },
      { previstos: [{ ...noite, quantidade: 1, escala: 'Escala Especial' }] },
      'T F F',
      'Feriado (Natal)',
      '0</b>',
    ],
    [
      'o plantonista trabalha',
      plantao,
      { previstos: [{ ...noite, escala: '12x36' }] },
      'F T F',
      null,
      '2</b><small>24, 26',
    ],
    ['no posto que fecha, ninguém', plantao, { fechaNoFeriado: true }, 'F F F', 'Posto fechado', '2</b><small>24, 26'],
  ])('%s', (_, lotacao, doPosto, letras, rotulo, semNinguem) => {
    const comNatal = dados({
      ...periodo,
      escalas: [lotacao],
      turnos: [publicado],
      postos: [{ ...LIDO.postos[0]!, ...doPosto }],
    })
    expect(quadroDoPosto(comNatal, 'a', diasDoPeriodo(periodo)).pessoas[0]!.celulas.join(' ')).toBe(letras)
    expect(diasDaPessoa(registrosDaPessoa(comNatal, 'ana'))[1]!.rotulo).toBe(rotulo)
    expect(papelQuadroDoPosto(comNatal, 'a')).toContain(`Dias sem ninguém</span><b>${semNinguem}`)
  })
})

test('transferida com data de antes, a pessoa sai só no posto novo, ainda que a semana estivesse publicada no outro', () => {
  const daEscala = { origem: undefined }
  // Recorded on the 5th but valid from the 3rd, after shifts had been published at b for days 1, 3
  // and 5.
  const movimentos = TRANSFERENCIA.map(m => ({ ...m, em: '2026-03-05T12:00:00.000Z', desde: dia(3) }))
  const transferida = dados({
    movimentos,
    escalas: [{ ...ANA, anteriores: [{ campo: 'postoId', ate: dia(2), valor: 'b' }] }],
    turnos: [cobertura(1, 'b', daEscala), cobertura(3, 'b', daEscala), cobertura(5, 'b', daEscala)],
  })
  const quadros = ['b', 'a'].map(id => quadroDoPosto(transferida, id, diasDoPeriodo(LIDO)).pessoas[0]!)
  // The published shifts of days 3 and 5 at b are not counted there. The scale puts those two days
  // at a, so the three shifts split into 1 and 2 with none counted twice.
  expect(quadros.map(({ celulas, plantoes }) => [celulas.join(' '), plantoes])).toEqual([
    ['T F — — —', 1],
    ['— — T F T', 2],
  ])
})

test('é aceita a diária que se confirmou, e a de quem veio', () => {
  // One shift per day, from 1 to 4. The first has no sign of acceptance, and each of the others
  // has a single one, so every sign is shown to be enough by itself.
  const turnos = [{}, { estado: 'confirmado' }, { presencaManual: 'sim' }, { veioAfinal: true }].map((resto, i) =>
    cobertura(i + 1, 'a', { funcionarioId: 'ivo', ...resto } as Partial<Turno>),
  )
  expect(diariasDaPessoa(dados({ turnos }), 'ivo').map(({ aceita }) => aceita)).toEqual([false, true, true, true])
})
