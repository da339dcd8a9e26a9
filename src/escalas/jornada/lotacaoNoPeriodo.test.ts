/*
 * Checks, for one person and mostly in November 2026, which lotação answers for a period, which
 * hours apply on a day and which postos were occupied. Small builders create lotações that differ
 * only in what a case is about, and tables feed lists of them to the functions under test. Results
 * are flattened into short strings or arrays for sampled days, so a row shows the whole month at
 * once. The builders are layered: the later ones fix hours and dates on top of the first.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import type { Lotacao } from '../tipos'
import { folgaNaData, jornadaNaData } from './jornadaPorData'
import { horasPorSemanaDaPessoa, lotacaoDoMes, postosNoPeriodo } from './lotacaoNoPeriodo'

/**
 * 15:00 UTC is noon at UTC-3, so converting the timestamp to a local day there keeps the date
 * passed in, well away from midnight.
 */
const aoMeioDia = (dia: Dia) => `${dia}T15:00:00.000Z`
/**
 * The posto id doubles as the lotação id, so a list should not repeat a posto. Passing `encerrada`
 * makes the lotação inactive and puts that day in `em`, which diaEmQueFoiEncerrada falls back on
 * because no encerradaEm is set. The closing day is exclusive: closed on 2026-11-15, it last
 * applies on the 14th. `resto` is spread last and can override the defaults.
 */
const lotada = (postoId: string, tipoJornada: string, de: Dia, encerrada?: Dia, resto?: Partial<Lotacao>): Lotacao => ({
  id: postoId,
  funcionarioId: 'ana',
  postoId,
  tipoJornada,
  status: encerrada ? 'Inativo' : 'Ativo',
  criadoEm: Instante.deData(new Date(aoMeioDia(de))),
  alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: aoMeioDia(encerrada ?? de) },
  ...resto,
})
/**
 * Starts well before November, so only its closing day decides how much of the month it covers.
 */
const antiga = (encerrada: Dia, resto?: Partial<Lotacao>) => lotada('banco', '12x36', '2026-01-05', encerrada, resto)
/**
 * Has no noPostoDesde, so it may also answer for days before its creation when no lotação that has
 * already started is open. With the old one closed on the 15th and this one created on the 20th,
 * days 15 to 19 already read 5x2.
 */
const nova = (de: Dia, resto?: Partial<Lotacao>) => lotada('loja', '5x2', de, undefined, resto)

// O posto de novembro, e a jornada dos dias 1, 14, 15 e 30.
test.each<[string, Lotacao[], string | undefined, Dia?]>([
  ['transferida depois do mês', [antiga('2026-12-01'), nova('2026-12-01')], 'banco: 12x36 12x36 12x36 12x36'],
  ['transferida no meio dele', [antiga('2026-11-15'), nova('2026-11-15')], 'loja: 12x36 12x36 5x2 5x2'],
  ['a nova criada antes de encerrar a antiga', [nova('2026-11-10'), antiga('2026-11-15')], 'loja: 12x36 12x36 5x2 5x2'],
  ['a nova cadastrada com atraso', [antiga('2026-11-15'), nova('2026-11-20')], 'loja: 12x36 12x36 5x2 5x2'],
  [
    'a nova datada de antes de existir',
    [antiga('2026-11-15'), nova('2026-11-15', { jornadasAnteriores: [{ ate: '2026-11-09', tipoJornada: '12x36' }] })],
    'loja: 12x36 5x2 5x2 5x2',
  ],
  ['tirada do posto no meio do mês', [antiga('2026-11-15')], 'banco: 12x36 12x36 - -'],
  ['tirada do posto antes dele', [antiga('2026-11-01')], undefined],
  ['desligada com data à frente', [antiga('2026-11-10')], 'banco: 12x36 12x36 12x36 12x36', '2026-11-30'],
  ['desligada meses depois de sair do posto', [antiga('2026-08-01')], undefined, '2026-11-30'],
  [
    'também noutro posto, mas só a partir de dezembro',
    [lotada('adega', '5x2', '2026-12-02'), lotada('banco', '12x36', '2026-01-05')],
    'banco: 12x36 12x36 12x36 12x36',
  ],
  [
    'a criada por engano não conta',
    [lotada('doca', '6x1', '2026-12-02', '2026-12-02'), nova('2026-12-03')],
    'loja: 5x2 5x2 5x2 5x2',
  ],
])('%s', (_, lotacoes, esperado, desligamentoEm) => {
  // A dismissal lifts the end of the lotações closed last, if at most 90 days separate the two
  // dates. Closed on 2026-11-10 and dismissed on the 30th is 20 days, so the whole month keeps its
  // jornada; closed on 2026-08-01 it is 121 days, and the month has no lotação.
  const lotacao = lotacaoDoMes(lotacoes, { id: 'ana', desligamentoEm }, '2026-11')
  const dias = ['01', '14', '15', '30'].map(
    dia => (lotacao && jornadaNaData(lotacao, `2026-11-${dia}`).tipoJornada) ?? '-',
  )
  // An undefined lotação short-circuits to undefined, which is what the rows without a posto in
  // the month expect. A dash instead means a lotação was found but that day has no jornada.
  expect(lotacao && `${lotacao.postoId}: ${dias.join(' ')}`).toBe(esperado)
})

test('a folga trocada na lotação antiga e a presença lançada na nova valem as duas para o mês que passou', () => {
  const trocada = { data: '2026-11-12', trabalha: false }
  const presenca = { inicio: '2026-11-02', fim: '2026-11-06', loteId: 'lote' }
  const lotacoes = [
    antiga('2026-12-01', { diasAjustados: [trocada, { data: '2026-12-10', trabalha: true }] }),
    nova('2026-12-01', { registroExterno: [presenca] }),
  ]
  // Arrays must match in length here, so this also proves that the adjustment of 2026-12-10 is
  // gone: by then the new lotação is in force, and an adjustment from the old one counts only on
  // days the old one covers. The registroExterno entries are gathered from both. The change of
  // jornada falls on the period's last day, so jornadasAnteriores stays empty.
  expect(lotacaoDoMes(lotacoes, { id: 'ana' }, '2026-11')).toMatchObject({
    jornadasAnteriores: [],
    diasAjustados: [trocada],
    registroExterno: [presenca],
  })
})

/**
 * Without diasFolga in `resto`, the days off come from the 5x2 pattern, which is why the 14th is a
 * day off for these lotações.
 */
const meio = (postoId: string, horaEntrada: string, horaSaida: string, de: Dia, encerrada?: Dia, resto?: object) =>
  lotada(postoId, '5x2', de, encerrada, { horaEntrada, horaSaida, ...resto })
const manha = (encerrada?: Dia, resto?: object) => meio('banco', '08:00', '12:00', '2026-01-05', encerrada, resto)
/**
 * Joined with the morning one it gives 08–17, and the gap from 12:00 to 13:00 becomes the 60
 * minutes after the slash. That is 8 hours over 5 days, 40 a week, which fits in one jornada;
 * ending at 22:00 instead would make 65, and only one lotação would answer.
 */
const tarde = (de: Dia, encerrada?: Dia) => meio('loja', '13:00', '17:00', de, encerrada)

// Os dias 2, 10, 12 e 30 são de trabalho; o 14, um sábado.
test.each<[string, Lotacao[], string, Dia?]>([
  ['em dois postos', [manha(), tarde('2026-02-01')], '08–17/60 08–17/60 08–17/60 folga 08–17/60'],
  ['chegou ao segundo no dia 11', [manha(), tarde('2026-11-11')], '08–12 08–12 08–17/60 folga 08–17/60'],
  [
    'chegou no dia 11 ao que vem antes no alfabeto',
    [meio('adega', '13:00', '17:00', '2026-11-11'), manha()],
    '08–12 08–12 08–17/60 folga 08–17/60',
  ],
  [
    'desde o dia 11 também trabalha à tarde, e ao sábado, no que vem antes no alfabeto',
    [
      lotada('adega', '6x1', '2026-11-11', undefined, { horaEntrada: '13:00', horaSaida: '17:00', diasFolga: [0] }),
      manha(),
    ],
    '08–12 08–12 08–17/60 13–17 08–17/60',
  ],
  [
    'desde o dia 11 também faz plantões, que não cabem na mesma semana',
    [
      lotada('adega', '12x36', '2026-11-11', undefined, {
        horaEntrada: '07:00',
        horaSaida: '19:00',
        diaBase: '2026-11-12',
      }),
      manha(),
    ],
    '08–12 08–12 07–19 07–19 07–19',
  ],
  ['deixou o segundo no dia 11', [manha(), tarde('2026-02-01', '2026-11-11')], '08–17/60 08–17/60 08–12 folga 08–12'],
  [
    'trocou a folga de um deles',
    [
      manha(undefined, {
        diasAjustados: [
          { data: '2026-11-12', trabalha: false },
          { data: '2026-11-14', trabalha: true },
        ],
      }),
      tarde('2026-02-01'),
    ],
    '08–17/60 08–17/60 13–17 08–12 08–17/60',
  ],
  [
    'o mesmo emprego escrito duas vezes',
    [manha(), meio('loja', '09:00', '13:00', '2026-02-01')],
    '08–12 08–12 08–12 folga 08–12',
  ],
  ['a segunda sem horas', [manha(), lotada('loja', '5x2', '2026-02-01')], '08–12 08–12 08–12 folga 08–12'],
  [
    'a segunda de diária',
    [manha(), lotada('loja', 'Freelancer', '2026-02-01', undefined, { horaEntrada: '13:00', horaSaida: '17:00' })],
    '08–12 08–12 08–12 folga 08–12',
  ],
  ['mais de 44 horas', [manha(), meio('loja', '13:00', '22:00', '2026-02-01')], '08–12 08–12 08–12 folga 08–12'],
  [
    'desligada, com as duas encerradas antes do último dia',
    [manha('2026-11-10'), tarde('2026-02-01', '2026-11-10')],
    '08–17/60 08–17/60 08–17/60 folga 08–17/60',
    '2026-11-30',
  ],
])('a jornada de quem tem várias lotações: %s', (_, lotacoes, esperado, desligamentoEm) => {
  // Adjustments apply per posto before the hours are joined. On the 12th the morning is switched
  // off, leaving 13–17; on the 14th it is switched on while the afternoon keeps its Saturday off,
  // leaving 08–12.
  const lotacao = lotacaoDoMes(lotacoes, { id: 'ana', desligamentoEm }, '2026-11')!
  const dias = ['02', '10', '12', '14', '30'].map(numero => {
    const dia = `2026-11-${numero}`
    const { horaEntrada, horaSaida, intervaloMin } = jornadaNaData(lotacao, dia)
    const horas = `${horaEntrada?.slice(0, 2)}–${horaSaida?.slice(0, 2)}${intervaloMin ? `/${intervaloMin}` : ''}`
    return folgaNaData(lotacao, dia) ? 'folga' : horas
  })
  expect(dias.join(' ')).toBe(esperado)
})

/**
 * From 08:00 to 17:48 less 60 minutes is 8 h 48 min, which over 5 days is exactly 44 hours. Adding
 * another 20-hour posto goes past one jornada, hence the null results.
 */
const deDia = (postoId: string, de: Dia, encerrada?: Dia, resto?: object) =>
  meio(postoId, '08:00', '17:48', de, encerrada, { intervaloMin: 60, ...resto })
/**
 * Setting noPostoDesde makes the arrival day known, so this lotação does not answer for earlier
 * days. Alone it gives 20 hours, but a short wait for a replacement posto keeps the earlier
 * result: leaving the day posto after the 10th and getting another on the 21st gives null on the
 * 15th too. If the replacement starts in December, the 15th gives 20.
 */
const aNoite = (postoId = 'loja', de = '2026-02-01', encerrada?: Dia) =>
  meio(postoId, '18:00', '22:00', de, encerrada, { noPostoDesde: de })

/**
 * Only weekday 6, Saturday, is left to work, so this adds 4 hours to the 20 of the night posto. In
 * the row with three postos, the 12th already has the same 24 hours as the 15th; the drop shows
 * only against the 10th, so each posto left must be compared.
 */
const aosSabados = (postoId: string, de: Dia, encerrada?: Dia) =>
  meio(postoId, '08:00', '12:00', de, encerrada, { diasFolga: [0, 1, 2, 3, 4, 5] })

// As horas por semana nos dias 10, 15 e 30 de novembro.
test.each<[string, Lotacao[], (number | null)[]]>([
  [
    'de dia e de noite, e entre dois postos de dia só de noite',
    [deDia('banco', '2026-01-05', '2026-11-11'), aNoite(), deDia('doca', '2026-11-21')],
    [null, null, null],
  ],
  ['de dia e de noite, e depois só de noite', [deDia('banco', '2026-01-05', '2026-11-11'), aNoite()], [null, 20, 20]],
  [
    'de dia e de noite, e só no mês seguinte volta a trabalhar de dia',
    [deDia('banco', '2026-01-05', '2026-11-11'), aNoite(), deDia('doca', '2026-12-01')],
    [null, 20, 20],
  ],
  [
    'em três postos, deixa dois em dias diferentes e passa a outros dois, um de cada vez',
    [
      deDia('banco', '2026-01-05', '2026-11-11'),
      aNoite(),
      aosSabados('feira', '2026-01-05', '2026-11-13'),
      aosSabados('praca', '2026-11-14'),
      deDia('doca', '2026-11-21'),
    ],
    [null, null, null],
  ],
  [
    'doze horas em cada um de dois postos, e troca um deles',
    [
      meio('banco', '08:00', '12:00', '2026-01-05', '2026-11-11', { diasFolga: [0, 2, 4, 6] }),
      meio('loja', '14:00', '18:00', '2026-01-05', undefined, { diasFolga: [0, 2, 4, 6] }),
      meio('doca', '08:00', '12:00', '2026-11-21', undefined, { diasFolga: [0, 2, 4, 6] }),
    ],
    [24, 24, 24],
  ],
  [
    'só de noite durante meses',
    [deDia('banco', '2026-01-05', '2026-09-11'), aNoite(), deDia('doca', '2026-11-21')],
    [20, 20, null],
  ],
  [
    'de dia e de noite, e depois de noite e umas manhãs',
    [
      deDia('banco', '2026-01-05', '2026-11-11'),
      aNoite(),
      meio('doca', '08:00', '12:00', '2026-11-21', undefined, { diasFolga: [0, 1, 2, 3, 6] }),
    ],
    [null, 20, 28],
  ],
  [
    'de dia, depois uns dias de noite noutro posto, e outra vez de dia',
    [
      deDia('banco', '2026-01-05', '2026-11-11'),
      aNoite('loja', '2026-11-11', '2026-11-21'),
      deDia('doca', '2026-11-21'),
    ],
    [44, 20, 44],
  ],
  [
    'num posto só, com menos horas uns dias',
    [
      deDia('banco', '2026-01-05', undefined, {
        jornadasAnteriores: [
          { ate: '2026-11-10', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 },
          { ate: '2026-11-20', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00' },
        ],
      }),
    ],
    [40, 20, 44],
  ],
])('a hora vale pelas horas por semana: quem trabalha %s', (_, lotacoes, horas) =>
  expect(['10', '15', '30'].map(dia => horasPorSemanaDaPessoa({ id: 'ana' }, lotacoes, `2026-11-${dia}`))).toEqual(
    horas,
  ),
)

// Both ends of a stay are inclusive, and so is `ate` in `anteriores`: a posto held until the 15th
// gives 01–15 and the next starts on the 16th. An empty posto value yields no stay, leaving days
// 10 to 19 out. A dismissal on the 18th cuts the stay there even though the lotação was closed on
// the 20th.
test.each<[string, Lotacao[], string, Dia?]>([
  ['ficou', [antiga('2026-12-01'), nova('2026-12-01')], 'banco/B 01–30'],
  ['mudou no meio do mês', [antiga('2026-11-15'), nova('2026-11-16')], 'banco/B 01–14, loja/L 15–30'],
  [
    'foi mudada na mesma lotação',
    [nova('2026-01-05', { anteriores: [{ campo: 'postoId', ate: '2026-11-15', valor: 'banco' }] })],
    'banco/B 01–15, loja/L 16–30',
  ],
  [
    'passou pela reserva técnica',
    [
      nova('2026-01-05', {
        anteriores: [
          { campo: 'postoId', ate: '2026-11-09', valor: 'banco' },
          { campo: 'postoId', ate: '2026-11-19', valor: '' },
        ],
      }),
    ],
    'banco/B 01–09, loja/L 20–30',
  ],
  ['ganhou um segundo posto', [manha(), tarde('2026-11-11')], 'banco/B 01–30, loja/L 11–30'],
  ['estava num posto que passou a outro cliente', [lotada('doca', '6x1', '2026-01-05')], 'doca/D 01–20, doca/E 21–30'],
  ['saiu da empresa', [antiga('2026-11-20')], 'banco/B 01–18', '2026-11-18'],
  ['já não tinha posto', [antiga('2026-11-01')], ''],
])('os postos e os clientes do mês de quem %s', (_, lotacoes, esperado, desligamentoEm) => {
  // Changes the client of 'doca' from the 21st while the lotação stays the same. The split into
  // two stays therefore depends on asking for the client day by day, not just when a lotação
  // starts or ends.
  const clienteEm = (postoId: string, dia: Dia) =>
    postoId === 'doca' && dia > '2026-11-20' ? 'E' : postoId[0]!.toUpperCase()
  const novembro = { de: '2026-11-01', ate: '2026-11-30' }
  // Stays are clipped to this period, so one begun in January is reported from day 01.
  const estadas = postosNoPeriodo(lotacoes, { id: 'ana', desligamentoEm }, novembro, clienteEm)
  const textos = estadas.map(
    ({ postoId, clienteId, de, ate }) => `${postoId}/${clienteId} ${de.slice(8)}–${ate.slice(8)}`,
  )
  // Joining keeps the returned order, so order of arrival is checked too, and no stays at all give
  // an empty string.
  expect(textos.join(', ')).toBe(esperado)
})
