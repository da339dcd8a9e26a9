/*
 * Checks the panel counts, the alerts, the report and the chart geometry against a fixed instant,
 * so results do not depend on the day the tests run. Small builders make people and documents with
 * times given in hours before that instant, and each test overrides only what it is about. The
 * documents keep situacao 'em_curso' unless told otherwise, and the expected results rely on the
 * current situation being worked out from answers, deadline and final file.
 */
import { expect, test } from 'vitest'
import type { Envelope, Signatario } from '../../tipos'
import { alertasDoModulo, contagensDoPainel } from './contagensEAlertas'
import { escalaDoGrafico, lugaresDoGrafico, textoDoRotulo } from './desenhoDoGrafico'
import {
  estatisticasDoPeriodo,
  linhasDoResumo,
  linhasDosDocumentos,
  periodoDoRelatorio,
  pontosDoGrafico,
  resumoParaRelatorio,
} from './relatorio'

const AGORA = Date.parse('2026-12-10T12:00:00.000Z')
const UMA_HORA = 3_600_000
/**
 * Negative hours give a future time: ha(-dias(5)) is five days after AGORA.
 */
const ha = (horas: number) => new Date(AGORA - horas * UMA_HORA).toISOString()
const dias = (n: number) => n * 24

const pessoa = (nome: string, dados: Partial<Signatario> = {}) =>
  ({ id: nome, nome, papel: 'assinar', ordem: 1, canalDoLink: 'email', ...dados }) as Signatario
/**
 * The link is marked as sent an hour before the answer, so these people do not raise a sending
 * failure.
 */
const respondeu = (nome: string, resposta: Signatario['resposta'], horas: number, motivo?: string) =>
  pessoa(nome, { resposta, respondeuEm: ha(horas), enviadoEm: ha(horas + 1), ...(motivo && { motivo }) })

/**
 * Shared by all tests in the file, so each document gets its own id.
 */
let numero = 0
/**
 * By default a document is an hour old and due in five days: past the ten minutes allowed for
 * sending, but neither stalled nor about to expire.
 */
const documento = (signatarios: Signatario[], dados: Partial<Envelope> = {}): Envelope => ({
  id: `d${++numero}`,
  titulo: 'Contrato',
  situacao: 'em_curso',
  criadoEm: ha(1),
  prazoEm: ha(-dias(5)),
  signatarios,
  ...dados,
})

/**
 * Its presence makes a fully answered document concluded. Without it the same document counts as
 * still being sealed.
 */
const final = { caminho: '', hash: '', bytes: 1, em: ha(1) }

test('as contas do painel seguem o relógio e deixam de fora os arquivados', () => {
  const falta = [pessoa('Ana')]
  const envelopes = [
    documento(falta),
    documento(falta, { prazoEm: ha(-dias(3)) }),
    documento(falta, { prazoEm: ha(0.01) }),
    documento(falta, { arquivadoEm: ha(0) }),
    documento([respondeu('Ana', 'assinou', 2)], { final, concluidoEm: ha(1) }),
    documento([respondeu('Ana', 'assinou', dias(20))], { final, concluidoEm: ha(dias(20)) }),
    documento([respondeu('Ana', 'recusou', 2)]),
    documento([respondeu('Ana', 'concordo-com-ressalvas', 2)], { modo: 'espelho', final, concluidoEm: ha(1) }),
  ]
  // Only the first two are waiting: the third expired 36 seconds ago and the fourth is archived.
  // The second is due in exactly three days, which still counts. The document concluded 20 days
  // ago belongs to November. The last one counts both as concluded and as a disagreement.
  expect(contagensDoPainel(envelopes, AGORA)).toEqual({
    aguardando: 2,
    concluidosNoMes: 2,
    recusasEDiscordancias: 2,
    vencendoEm3Dias: 1,
  })
})

const alertas = (...envelopes: Envelope[]) =>
  alertasDoModulo(envelopes, AGORA).map(({ tipo, texto }) => `${tipo}: ${texto}`)

test('só é falha de envio o link que o sistema entrega, de quem está na vez, dez minutos depois', () => {
  const segundo = pessoa('Bia', { ordem: 2 })
  // Ana and Bia are each the one whose turn it is, with an email link not yet sent. Caio and Duda
  // have links the system does not deliver, and Recente's document is only six minutes old.
  expect(
    alertas(
      documento([pessoa('Ana'), segundo], { ordem: 'sequencial' }),
      documento([respondeu('Ana', 'assinou', 1), segundo], { ordem: 'sequencial' }),
      documento([pessoa('Caio', { canalDoLink: 'painel', usuarioId: 'u1' }), pessoa('Duda', { canalDoLink: 'link' })]),
      documento([pessoa('Recente')], { criadoEm: ha(0.1) }),
      documento([pessoa('Enviado', { enviadoEm: ha(1) })]),
      documento([pessoa('Arquivado')], { arquivadoEm: ha(0) }),
    ),
  ).toEqual([
    'falha-no-envio: Ana — reenvie ou copie o link e mande você.',
    'falha-no-envio: Bia — reenvie ou copie o link e mande você.',
  ])
})

test('os alertas vêm pela gravidade e, em cada uma, do mais novo', () => {
  const longo = 'x'.repeat(200)
  const enviada = { enviadoEm: ha(dias(9)) }
  // The input order differs from the expected one, so the sort is really tested. Duda agreed and
  // Antigo refused 31 days ago, so neither appears. Gil answered an hour ago without a final file,
  // which is past the thirty minutes allowed.
  expect(
    alertas(
      documento([pessoa('Ana', enviada), pessoa('Bia', enviada)], { criadoEm: ha(dias(9)) }),
      documento([respondeu('Caio', 'concordo-com-ressalvas', 5, 'Faltou uma hora')], { modo: 'espelho', final }),
      documento([respondeu('Duda', 'concordo', 5)], { modo: 'espelho', final }),
      documento([respondeu('Elza', 'recusou', 5, longo)]),
      documento([respondeu('Fábio', 'recusou', 2)]),
      documento([respondeu('Antigo', 'recusou', dias(31))]),
      documento([respondeu('Gil', 'assinou', 1)]),
    ),
  ).toEqual([
    'final-nao-saiu: Todos responderam, mas o PDF final ainda não foi gerado. Abra o documento e confira o histórico.',
    'recusa: Fábio recusou',
    `recusa: Elza recusou — "${longo.slice(0, 140)}"`,
    'espelho: Caio: concordou com ressalvas — "Faltou uma hora"',
    'parado: Falta: Ana e Bia.',
  ])
})

// Both ends belong to the period: 2026-09-12 to 2026-12-10 is 90 days. 2024 is a leap year, so the
// whole of it fits the 366-day limit, and one more day is refused. A refused period has empty
// days.
test.each([
  ['mes', '', '', '2026-12-01', '2026-12-10', null],
  ['mes-passado', '', '', '2026-11-01', '2026-11-30', null],
  ['90', '', '', '2026-09-12', '2026-12-10', null],
  ['ano', '', '', '2026-01-01', '2026-12-10', null],
  ['personalizado', '2024-01-01', '2024-12-31', '2024-01-01', '2024-12-31', null],
  ['personalizado', '2024-01-01', '2025-01-01', '', '', 'O período personalizado vai até 366 dias.'],
  ['personalizado', '2024-01-02', '2024-01-01', '', '', 'A data inicial é depois da final.'],
  ['personalizado', '2024-01-02', '', '', '', 'Escolha a data inicial e a final.'],
])('o período %s (%s a %s)', (chave, de, ate, primeiroDia, ultimoDia, problema) =>
  expect(periodoDoRelatorio(chave, AGORA, de, ate)).toMatchObject({ primeiroDia, ultimoDia, problema }),
)

// The bounds are local midnights, three hours behind UTC, and the end is the first instant of
// January.
test('em janeiro, o mês passado é dezembro do outro ano', () =>
  expect(periodoDoRelatorio('mes-passado', Date.parse('2027-01-05T12:00:00Z'), '', '')).toMatchObject({
    deIso: '2026-12-01T03:00:00.000Z',
    ateIso: '2027-01-01T03:00:00.000Z',
  }))

/**
 * horas is the gap between creation and conclusion, the value the median is taken from.
 */
const concluidoEm = (criado: string, horas: number, dados: Partial<Envelope> = {}) => {
  const fim = new Date(Date.parse(criado) + horas * UMA_HORA).toISOString()
  return documento([respondeu('Ana', 'assinou', 1)], { criadoEm: criado, concluidoEm: fim, final, ...dados })
}

test('o relatório conta os enviados do período, e os concluídos também no dia em que acabaram', () => {
  const doDia = '2026-12-02T12:00:00.000Z'
  const envelopes = [
    ...[1, 2, 4].map(horas => concluidoEm(doDia, horas, { criadoPorNome: 'Rosana', pasta: 'RH' })),
    concluidoEm(doDia, 10, { criadoPorNome: 'Caio' }),
    documento([respondeu('Ana', 'recusou', 1, ' Prefiro papel ')], { criadoEm: doDia }),
    documento([respondeu('Ana', 'recusou', 1)], { criadoEm: doDia }),
    documento([pessoa('Ana')], { criadoEm: doDia, modo: 'espelho' }),
    // Enviado no mês anterior, e concluído às 22h do dia 1º daqui.
    concluidoEm('2026-11-30T01:00:00.000Z', 48),
  ]
  const { deIso, ateIso, rotulo } = periodoDoRelatorio('mes', AGORA, '', '')
  const resumos = envelopes.map(envelope => resumoParaRelatorio(envelope, ha(0)))
  const estatisticas = estatisticasDoPeriodo(resumos, deIso, ateIso)
  // The last document was created on 29 November local time, so it is not among the 7 sent or the
  // 4 concluded. Its conclusion falls at 22:00 on 1 December and appears only in porDia; by UTC it
  // would be the 2nd. The median of 1, 2, 4 and 10 hours is (2 + 4) / 2 = 3.
  expect(estatisticas).toMatchObject({
    enviados: 7,
    concluidos: 4,
    emCurso: 1,
    recusados: 2,
    medianaHorasAteConcluir: 3,
    porRemetente: [
      { nome: 'Rosana', enviados: 3, concluidos: 3 },
      { nome: '—', enviados: 3, concluidos: 0 },
      { nome: 'Caio', enviados: 1, concluidos: 1 },
    ],
    porPasta: [
      { pasta: '(sem pasta)', enviados: 4 },
      { pasta: 'RH', enviados: 3 },
    ],
    motivosDeRecusa: [
      { motivo: 'Prefiro papel', vezes: 1 },
      { motivo: '(sem motivo)', vezes: 1 },
    ],
    espelho: { concordo: 0, ressalvas: 0, naoConcordo: 0, semResposta: 1 },
    porDia: [
      { dia: '2026-12-01', enviados: 0, concluidos: 1 },
      { dia: '2026-12-02', enviados: 7, concluidos: 4 },
    ],
  })
  // Of the 7 sent, 1 is still in progress, so the rate is 4 / 6.
  expect(linhasDoResumo(estatisticas, rotulo)).toContainEqual(['Taxa de conclusão (%)', 66.7])
  expect(linhasDosDocumentos(envelopes, deIso, ateIso, AGORA, new Map())).toHaveLength(7)
})

test('a planilha dos documentos diz o que cada pessoa respondeu', () => {
  const envelope = documento([respondeu('Ana', 'assinou', 1), pessoa('Bia'), pessoa('Caio', { papel: 'observador' })], {
    etiquetas: ['1', 'apagada'],
  })
  // The tag 'apagada' has no name in the map and is left out. The observer does not count among
  // the people, so there are two, one of whom has answered.
  const [linha] = linhasDosDocumentos([envelope], ha(9), ha(0), AGORA, new Map([['1', 'Urgente']]))
  expect(linha).toMatchObject({
    Situação: 'Em curso',
    Tipo: 'Assinatura',
    Etiquetas: 'Urgente',
    'Enviado em': '10/12/2026',
    Pessoas: 2,
    Responderam: 1,
    Respostas: 'Ana: Assinou | Bia: sem resposta',
  })
})

// Days without documents are filled in with zeros. Five months give one point for each month, with
// the days added up.
test('o gráfico tem todos os dias do período, e os meses quando ele é longo', () => {
  const porDia = [{ dia: '2026-12-02', enviados: 2, concluidos: 1 }]
  expect(pontosDoGrafico(porDia, '2026-12-01', '2026-12-03').map(({ enviados }) => enviados)).toEqual([0, 2, 0])
  expect(pontosDoGrafico(porDia, '2026-08-01', '2026-12-31').at(-1)).toEqual({
    rotulo: '2026-12',
    enviados: 2,
    concluidos: 1,
  })
})

// Up to 4, each document has its own line. 5 rounds up to a top of 8 in steps of 2. With no
// documents the top is still 1, which keeps the bar heights from dividing by zero.
test.each([
  [3, [0, 1, 2, 3]],
  [5, [0, 2, 4, 6, 8]],
  [0, [0, 1]],
])('com %i documentos no maior dia, a escala é %j', (maior, marcas) =>
  expect(escalaDoGrafico([{ rotulo: 'a', enviados: maior, concluidos: 0 }]).marcas).toEqual(marcas),
)

// Each slot is (640 - 34) / 90, about 6.7 pixels, and a label needs 42, so one in seven is shown.
// Point 84 is skipped because it lies only about 34 pixels before the last.
test('noventa dias mostram um rótulo a cada sete, e o último sem encostar no anterior', () => {
  const { comRotulo } = lugaresDoGrafico(90, 640)
  expect(Array.from({ length: 90 }, (_, i) => i).filter(comRotulo)).toEqual([
    0, 7, 14, 21, 28, 35, 42, 49, 56, 63, 70, 77, 89,
  ])
  // A month number outside the list is kept as it stands, and text that is neither a day nor a
  // month passes through unchanged.
  expect(['2026-12-05', '2026-12', '2026-13', 'outro'].map(textoDoRotulo)).toEqual([
    '05/12',
    'dez/26',
    '13/26',
    'outro',
  ])
})
