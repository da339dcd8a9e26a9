/*
 * Exercises the import of clock punches from end to end: reading a sheet into punches, finding
 * whose they are, deciding which enter and giving them a type. The usual path is planilha,
 * separarPorDono and avaliadorDaImportacao, whose preview is turned into stored punches and often
 * fed back in. Many tests import the same source twice and expect nothing new the second time, so
 * ids and types must come out stable. Hours in the cells are local, three hours behind UTC, which
 * is why the Date.UTC calls add 3.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import { resumirDias } from '@/escalas/batidas/turnosDeBatidas'
import type { Lotacao } from '@/escalas/tipos'
import { postosDasBatidas } from '../../batidas/postosDasBatidas'
import { apurarMes, batidasDoTexto } from '../../frequencia/paraTestes'
import type { Batida } from '../../tipos'
import { idDaImportada } from './batidaImportada'
import { diaDaJornada, porQueODiaNaoEntra } from './diaDaImportacao'
import { lerArquivoDeBatidas } from './lerArquivoDeBatidas'
import { lerDataDaPlanilha, lerHorarioDaPlanilha, lerPlanilhaDeBatidas } from './planilhaDeBatidas'
import { avaliadorDaImportacao, separarPorDono } from './previaDaImportacao'
import { tiposDasBatidasImportadas } from './tiposDasBatidas'

/**
 * Skips the reading of a file: the first argument is row 1 of the sheet, already split into cells.
 */
const planilha = (...linhas: string[]) => lerPlanilhaDeBatidas(linhas.map(linha => linha.split(';')))

test('um CSV do Windows guarda as saídas, e a noite acaba no dia seguinte', async () => {
  // In latin1 the é of Zé isn't valid UTF-8, so the name survives only if the encoding is
  // recognised. The title and the blank line push the headings to row 3 and the data to row 4,
  // hence L4 below. The upper-case extension must be accepted too.
  const csv =
    'Relatório;;\n\nData;PIS/PASEP;Matrícula;Nome;Entrada;Saída;Horas\n5/3/24;123.45678.91-9;007;Zé;22:00;06:00;08:00'
  const { lido } = await lerArquivoDeBatidas(new File([Buffer.from(csv, 'latin1')], 'PONTO.CSV'))
  // 22:00 on 5 March is 01:00 UTC on the 6th. The exit at 06:00 is earlier on the clock than the
  // entry, so it goes to the next day, 09:00 UTC.
  expect(lido.batidas.map(({ ms }) => new Date(ms).toISOString())).toEqual([
    '2024-03-06T01:00:00.000Z',
    '2024-03-06T09:00:00.000Z',
  ])
  // Keys are kept in a normal form: the PIS loses its punctuation and matrícula 007 its zeros.
  expect(lido.batidas[0]).toMatchObject({ grupo: 'L4', chaves: [{ valor: '12345678919' }, { valor: '7' }] })
  expect([lido.ignoradas, lido.nomes.get('12345678919')]).toEqual([3, 'Zé'])
})

// The headings hold decoys: other dates, other CPFs, other people's names. An exact heading beats
// one that merely begins the same, so 09/03/2024, Bia and 222 lose to the columns further right.
// In the last row Dia holds a weekday, and the date has to come from the other column.
test.each([
  [
    'o dia, antes da data de admissão',
    'Nome da empresa;Código da empresa;Data de Admissão do funcionário;Nome do funcionário;CPF do funcionário;Dia;Entrada 1',
    'Casa Azul;77;01/03/2024;Zé;111;05/03/2024;08:00',
  ],
  [
    'a data da batida, sem um título igual',
    'Empregador;Código do Horário;Data Nasc.;Data Demissão;Data da marcação;CPF da mãe;CPF do empregado;Empregado;Hora',
    'Casa Azul;77;01/03/1990;;05/03/2024;222;111;Zé;08:00',
  ],
  [
    'os títulos iguais, depois dos que só começam assim',
    'Data da importação;Nome do gestor;CPF do gestor;Data;Nome;CPF;Hora',
    '09/03/2024;Bia;222;05/03/2024;Zé;111;08:00',
  ],
  ['a data, e não o dia da semana', 'Nome;CPF;Dia;Data do ponto;Hora', 'Zé;111;Ter;05/03/2024;08:00'],
])('o relatório de outro programa: %s', (_, titulos, linha) => {
  const { batidas, nomes } = planilha(titulos, linha)
  // CPF 111 is padded to 11 digits, since numeric cells lose their leading zeros.
  const chaves = [{ tipo: 'cpf', valor: '00000000111' }]
  expect(batidas).toEqual([expect.objectContaining({ chaves, ms: Date.parse('2024-03-05T11:00:00Z') })])
  expect([...nomes.values()]).toEqual(['Zé'])
})

// One bad hour costs the whole row: 08:00;12:00;07:00 gives no punch, although the first two hours
// are readable. The headings are row 1, so the refused row is 2, and the single punch expected is
// the one from row 3.
test.each([
  ['32/01/2024;1;08:00', 'data "32/01/2024" ilegível'],
  ['01/02/2024;;08:00', 'sem CPF, PIS ou matrícula legível'],
  ['01/02/2024;1;24:00', 'horário "24:00" ilegível'],
  ['01/02/2024;1;08:00;12:00;07:00', 'horários fora de ordem'],
])('a linha %s é recusada, e a leitura continua', (linha, motivo) => {
  const { recusadas, batidas } = planilha('Data;CPF;Entrada 1;Saída 1;Entrada 2', linha, '02/02/2024;1;08:00')
  expect(recusadas).toMatchObject([{ linha: 2, motivo: expect.stringContaining(motivo) }])
  expect(batidas).toHaveLength(1)
})

test('células', () => {
  // 45000 is a spreadsheet's serial date. 15000 would be a day in 1941, and comes back empty
  // instead of as a date.
  expect([45000, '2024-03-05T10:00', 15000].map(lerDataDaPlanilha)).toEqual(['2023-03-15', '2024-03-05', ''])
  // A number is read by its fraction of a day, 0.5 × 1440 = 720 minutes, and the date part of
  // 45000.5 doesn't count. Seconds are dropped: 8 × 60 + 5 = 485. A blank cell gives null, which
  // must stay distinct from the NaN of an unreadable one.
  expect([0.5, 45000.5, '8:05:59', ' '].map(lerHorarioDaPlanilha)).toEqual([720, 720, 485, null])
  expect([-1, 8, 8.5].map(lerHorarioDaPlanilha)).toEqual([Number.NaN, Number.NaN, Number.NaN])
  expect(planilha('Data;CPF;Total').recusadas[0]!.motivo).toContain('não achei o cabeçalho')
})

// The numbers are hours and the letters are groups. Results keep the order of the input, but
// jornadas are numbered in time: 22 is listed first and is still Entrada1, after the day from 8 to
// 17. Groups outweigh the gaps: 6a 8a 18a stay together across ten hours, while 19b opens another
// jornada just one hour later.
test.each([
  ['22 8 12 13 17', 'Entrada1 Entrada0 SaídaAlmoço0 RetornoAlmoço0 Saída0'],
  ['22 30 46 54', 'Entrada0 Saída0 Entrada1 Saída1'],
  ['8 32 41', 'Entrada0 Entrada1 Saída1'],
  ['6a 8a 18a 19b', 'Entrada0 SaídaAlmoço0 RetornoAlmoço0 Entrada1'],
])('os tipos das batidas das horas %s', (horas, esperado) => {
  const lidas = horas.split(' ').map(h => ({ ms: Number.parseInt(h, 10) * 3_600_000, grupo: h.match(/[ab]/)?.[0] }))
  const tipos = tiposDasBatidasImportadas(lidas).map(({ tipo, jornada }) => tipo.replace(' ', '') + jornada)
  expect(tipos.join(' ')).toBe(esperado)
})

test('cada batida vai para a ficha do vínculo daquele dia, ou para nenhuma, e o que já existe não volta', () => {
  // Two fichas share CPF 111 and the date chooses between them: on 5 March 2024 antiga had already
  // left, so nova gets the punches.
  const fichas = [
    { id: 'antiga', cpf: '111', desligamentoEm: '2023-12-31' },
    { id: 'nova', cpf: '111', admissao: '2024-01-01' },
    { id: 'outra', cpf: '222', matricula: '9' },
    { id: 'sem-pis', cpf: '444' },
    { id: 'do-pis', cpf: '555', pis: '222' },
  ] as Funcionario[]
  // The repeated row counts once. The last row has outra's matrícula 9 but another CPF, and so
  // must reach nobody.
  const lido = planilha(
    'Data;CPF;Matrícula;Entrada;Saída',
    '05/03/2024;111;;22:00;06:00',
    '05/03/2024;111;;22:00;06:00',
    '06/03/2024;111;;22:00;06:00',
    '05/03/2024;333;9;08:00',
  )
  const { donos, semDono } = separarPorDono(lido, fichas)
  expect(semDono).toMatchObject([{ chave: { valor: '00000000333' }, batidas: 1 }])
  // A PIS column can find a ficha by its CPF, as 444 does with sem-pis. A true PIS comes first,
  // though: 222 goes to do-pis, not to outra, whose CPF it is.
  const peloPis = planilha('Data;PIS;Entrada', '05/03/2024;444;08:00', '05/03/2024;222;08:00')
  expect(separarPorDono(peloPis, fichas).donos.map(({ ficha }) => ficha.id)).toEqual(['sem-pis', 'do-pis'])
  // Stored at 01:00:37 and read at 01:00, it is the same punch, so the Entrada is refused as
  // existe. The 06:00 exit enters even though the period ends on the 5th, because it belongs to
  // the jornada begun that night.
  const pontos = [{ id: 'x', funcionarioId: 'nova', tipo: 'Entrada' as const, data: '2024-03-06T01:00:37.000Z' }]
  expect(
    donos.map(avaliadorDaImportacao({ de: '2024-03-05', ate: '2024-03-05', pontos, agora: new Date() })),
  ).toMatchObject([
    {
      entram: [{ funcionarioId: 'nova', tipo: 'Saída', data: '2024-03-06T09:00:00.000Z' }],
      naoEntram: ['existe', 'fora-do-periodo', 'fora-do-periodo'],
    },
  ])
})

test('a matrícula 12 de uma empresa não leva as batidas à 12 de outra', () => {
  // Ana's PIS here is 111 and the sheet says 999, so what leads to her is matrícula 12 together
  // with a name that agrees, ANA P LIMA.
  const [ana, rui] = [
    { id: 'ana', nome: 'Ana Lima', pis: '111', matricula: '12' },
    { id: 'rui', nome: 'Thiago Reis', matricula: '12' },
  ] as [Funcionario, Funcionario]
  const lido = planilha(
    'Nome da empresa;PIS;Matrícula;Nome;Data;Entrada',
    'Alfa;999;12;ANA P LIMA;05/03/2024;08:00',
    'Beta;222;12;TIAGO REIS;05/03/2024;09:00',
  )
  // Com uma só empresa escolhida no alto, as fichas da outra não se veem.
  const daAlfa = separarPorDono(lido, [ana])
  // Ana is the one 12 in sight, but TIAGO REIS isn't her name, so his row is left without an owner
  // instead of going to her.
  expect(daAlfa.donos).toMatchObject([{ ficha: ana, lidas: [{ linha: 2 }] }])
  expect(daAlfa.semDono).toMatchObject([{ nome: 'TIAGO REIS', batidas: 1 }])
  expect(separarPorDono(lido, [ana, rui]).donos).toMatchObject([
    { ficha: ana, lidas: [{ linha: 2 }] },
    { ficha: rui, lidas: [{ linha: 3 }] },
  ])
})

// The matrícula is 12 on both sides in every row, so the name decides. Abbreviations, initials,
// titles, accents and missing particles are tolerated; a different first name isn't, even with the
// same surname. M DOS SANTOS fails on the surname, since the initial would fit Maria.
test.each([
  ['Mª DAS GRACAS SOUZA', 'Maria das Graças Souza', true],
  ['FCO CHAGAS LIMA', 'Francisco das Chagas Lima', true],
  ['J CARLOS REIS', 'José Carlos Reis', true],
  ['VIG. JOSE REIS', 'José Reis', true],
  ['DRA ANA LIMA', 'Ana Lima', true],
  ['JOAO SILVA', 'Maria Silva', false],
  ['ANA SOUZA', 'Carlos Souza', false],
  ['M DOS SANTOS', 'Maria dos Anjos', false],
  ['Mª SOUZA', 'Carlos da Silva', false],
  // A Ana e o José da casa dizem que estes são nomes inteiros.
  ['ANA SOUZA', 'Adriana Souza', false],
  ['JOSE CARLOS SILVA', 'Carlos Silva', false],
])('o relógio escreve "%s" ao lado da matrícula de %s', (noRelogio, nome, ehEla) => {
  // Their matrículas are their own names, so these two can't take the punches of number 12.
  const outros = ['Ana Prado', 'José Prado'].map(nome => ({ id: nome, nome, matricula: nome }))
  const fichas = [{ id: 'ela', nome, matricula: '12' }, ...outros] as Funcionario[]
  const { donos } = separarPorDono(planilha('Matrícula;Nome;Data;Entrada', `12;${noRelogio};05/03/2024;08:00`), fichas)
  expect(donos.map(({ ficha }) => ficha.id)).toEqual(ehEla ? ['ela'] : [])
})

/**
 * Runs one import for Ana against the punches already stored. At least one row must reach her
 * ficha, or donos[0] would be undefined.
 */
function importar(linhas: string[], pontos: Batida[], horarios = 'Entrada;Saída') {
  const { donos } = separarPorDono(planilha(`Data;CPF;${horarios}`, ...linhas), [
    { id: 'ana', cpf: '111' } as Funcionario,
  ])
  return avaliadorDaImportacao({ de: '2025-12-31', ate: '2026-01-02', pontos, agora: new Date() })(donos[0]!)
}
/**
 * Takes just the punches that enter. Those in acertam are left out, so a test whose import
 * corrects types must apply them itself before adding up hours.
 */
const comoFicam = ({ entram }: ReturnType<typeof importar>) =>
  entram.map((batida): Batida => ({ ...batida, id: idDaImportada(batida), metodo: 'importado' }))

/**
 * Both rows hold 07:00 on 1 January, once as exit and once as entry: two real punches in the same
 * minute.
 */
const NOITE = '31/12/2025;111;19:00;07:00'
const DIA = '01/01/2026;111;07:00;19:00'
test.each([
  ['na mesma planilha', [[NOITE, DIA]]],
  ['com a mais nova primeiro', [[DIA, NOITE]]],
  ['com uma linha repetida', [[NOITE, DIA, NOITE]]],
  ['em duas planilhas', [[NOITE], [DIA]]],
  ['em duas planilhas, a de depois primeiro', [[DIA], [NOITE]]],
  [
    'uma batida por linha',
    [['31/12/2025;111;19:00', '01/01/2026;111;;07:00', '01/01/2026;111;07:00', '01/01/2026;111;;19:00']],
  ],
])('quem sai de um turno e entra logo noutro fica com a saída e a entrada: %s', (_, planilhas) => {
  const pontos: Batida[] = []
  for (const linhas of planilhas) pontos.push(...comoFicam(importar(linhas, pontos)))
  // Four ids, because the exit and the entry at 07:00 have to be told apart by id as well.
  expect(new Set(pontos.map(({ id }) => id)).size).toBe(4)
  expect(resumirDias(pontos)).toMatchObject([
    { data: '2025-12-31', trabalhadoMin: 720 },
    { data: '2026-01-01', trabalhadoMin: 720 },
  ])
  expect(importar(planilhas.flat(), pontos)).toMatchObject({ entram: [], acertam: [] })
  // As que se importaram quando só uma das duas entrava.
  const semASaida = pontos.filter(({ data, tipo }) => !data.includes('T10') || tipo === 'Entrada')
  if (planilhas[0]!.length < 4) expect(importar([NOITE, DIA], semASaida).entram).toMatchObject([{ tipo: 'Saída' }])
})

const QUATRO = 'Entrada;Saída Almoço;Retorno Almoço;Saída'
// E, A, R and S are the types that enter, in order; the space just parts the days for the reader.
// The column gives the type with one exception: 12:00 under Saída Almoço becomes S when nothing
// follows it, for it ended the day. 13:00 under Retorno Almoço stays R even when it is the last.
test.each([
  ['a entrada de ontem', 'Entrada;Saída', ['31/12/2025;111;;17:00', '01/01/2026;111;08:00;17:00'], 'S ES'],
  ['a entrada de ontem e a saída de hoje', 'Entrada;Saída', ['31/12/2025;111;;17:00', '01/01/2026;111;08:00'], 'S E'],
  ['a volta do almoço', QUATRO, ['01/01/2026;111;08:00;12:00;;17:00'], 'EAS'],
  ['a saída do almoço', QUATRO, ['01/01/2026;111;08:00;;13:00;17:00'], 'ERS'],
  ['a saída', QUATRO, ['01/01/2026;111;08:00;12:00;13:00'], 'EAR'],
  ['tudo o que era do meio', QUATRO, ['01/01/2026;111;08:00;;;17:00'], 'ES'],
  ['nada, que só trabalhou de manhã', QUATRO, ['01/01/2026;111;08:00;12:00'], 'ES'],
  ['as duas saídas', QUATRO, ['01/01/2026;111;08:00;;13:00'], 'ER'],
])('a planilha de quem esqueceu %s não lhe inventa outras horas', (_, horarios, linhas, tipos) => {
  const { entram } = importar(linhas, [], horarios)
  const sigla = { Entrada: 'E', 'Saída Almoço': 'A', 'Retorno Almoço': 'R', Saída: 'S' }
  expect(entram.map(({ tipo }) => sigla[tipo]).join('')).toBe(tipos.replace(' ', ''))
})

test('a planilha com três pares de colunas traz também as horas de quem voltou depois da saída', () => {
  const colunas = 'Ent 1;Sai 1;Ent 2;Sai 2;Ent 3;Sai 3'
  // The first day is 4 + 4 + 2 hours, 600 minutes; the empty third pair leaves the second at 480.
  const linhas = ['31/12/2025;111;08:00;12:00;13:00;17:00;18:30;20:30', '01/01/2026;111;08:00;12:00;13:00;17:00;;']
  const pontos = comoFicam(importar(linhas, [], colunas))
  expect(resumirDias(pontos)).toMatchObject([{ trabalhadoMin: 600, batidaFaltando: undefined }, { trabalhadoMin: 480 }])
  expect(importar(linhas, pontos, colunas)).toMatchObject({ entram: [], acertam: [] })
})

test('o relógio só deu uma das duas do minuto, sem dizer qual: a planilha traz a outra, e acerta as que ele trocou', () => {
  // The sheet has six punches and the clock five, because 08:00 on 1 January is both an exit and
  // an entry and the clock gave it once. That puts the later types out of step, so the missing
  // punch has to enter and the swapped ones be corrected.
  const turnos = ['31/12/2025;111;19:00;08:00', '01/01/2026;111;08:00;16:00', '02/01/2026;111;06:00;13:00']
  const horas = ['31/12/2025;111;19:00', '01/01/2026;111;08:00', '01/01/2026;111;16:00', '02/01/2026;111;06:00']
  const pontos = comoFicam(importar([...horas, '02/01/2026;111;13:00'], [], 'Hora'))
  const depois = importar(turnos, pontos)
  // Corrections are applied by id before the new punches join. Then 19:00 to 08:00 gives 13 hours,
  // 08:00 to 16:00 gives 8 and 06:00 to 13:00 gives 7.
  const tipoDe = new Map(depois.acertam.map(batida => [idDaImportada(batida), batida.tipo]))
  const ficam = [
    ...pontos.map(batida => ({ ...batida, tipo: tipoDe.get(batida.id) ?? batida.tipo })),
    ...comoFicam(depois),
  ]
  expect(resumirDias(ficam)).toMatchObject([13, 8, 7].map(horas => ({ trabalhadoMin: horas * 60 })))
})

// 12:00;12:00 falls on Sai 1 and Ent 2, an exit and an entry, and both stay. 08:00;08:00 falls on
// Ent 1 and Sai 1, a turn of no length, and counts once. The remaining hours then take their types
// from their order and not from their columns: 12:00 under Ent 2 becomes the second of
// ORDEM_DAS_BATIDAS.
test.each([
  ['08:00;12:00;12:00;17:00', '08:00 12:00 12:00 17:00'],
  ['08:00;08:00;12:00;13:00;17:00', '08:00 12:00 13:00 17:00'],
  ['08:00;08:00', '08:00'],
])('da linha %s entram %s', (horas, esperadas) => {
  const lido = planilha('Data;CPF;Ent 1;Sai 1;Ent 2;Sai 2;Ent 3', `05/03/2024;111;${horas}`)
  const { donos } = separarPorDono(lido, [{ id: 'ana', cpf: '111' } as Funcionario])
  const avaliar = avaliadorDaImportacao({ de: '2024-03-05', ate: '2024-03-05', pontos: [], agora: new Date() })
  const { entram } = avaliar(donos[0]!)
  expect(entram.map(({ data }) => horaDoInstante(data)).join(' ')).toBe(esperadas)
  expect(entram.map(({ tipo }) => tipo)).toEqual(ORDEM_DAS_BATIDAS.slice(0, entram.length))
})

test('o relógio antigo não acrescenta nada a um dia já batido no novo', () => {
  const lido = planilha('Data;CPF;Entrada;Saída', '10/03/2026;111;07:55;17:04', '11/03/2026;111;07:55;17:04')
  const { donos } = separarPorDono(lido, [{ id: 'ana', cpf: '111' } as Funcionario])
  // The 10th is complete, so 07:55 and 17:04 are refused as dia-batido. The 11th has a lone
  // Entrada, which isn't enough to shut the day, and both old punches enter.
  const pontos = [...batidasDoTexto('E08:00 A12:00 R13:00 S17:00'), ...batidasDoTexto('E08:00', '2026-03-11')]
  const avaliar = avaliadorDaImportacao({ de: '2026-03-10', ate: '2026-03-11', pontos, agora: new Date('2026-04-01') })
  expect(donos.map(avaliar)).toMatchObject([{ dias: 1, batidas: 2, naoEntram: ['dia-batido', 'dia-batido'] }])
})

// Hours run on from 5 March: 24 is midnight and 31 is 07:00. After 19 23 the 23:00 punch is stored
// as the exit, and must become Saída Almoço once 24 and 31 arrive. In the last row midnight had
// gone in as the entry and turns into the return from lunch.
test.each([
  ['19', '23 24 31', 'Saída Almoço,Retorno Almoço,Saída', ''],
  ['19 23', '24 31', 'Retorno Almoço,Saída', 'Saída Almoço'],
  ['19 23', '19 23 24 31', 'Retorno Almoço,Saída', 'Saída Almoço'],
  ['19 23 24', '31', 'Saída', ''],
  ['24 31', '19 23 24 31', 'Entrada,Saída Almoço', 'Retorno Almoço'],
])(
  'o relógio lido no meio da noite (%s) e de novo depois (%s) dá uma jornada só',
  (antes, depois, novas, acertadas) => {
    // Date.UTC carries hours past 23 into the next day: 31 + 3 = 34 is 10:00 UTC on the 6th.
    const lidas = (horas: string) =>
      horas.split(' ').map((hora, linha) => ({ linha, chaves: [], ms: Date.UTC(2024, 2, 5, Number(hora) + 3) }))
    const ficha = { id: 'ana', nome: 'Ana' } as Funcionario
    const importar = (horas: string, pontos: Batida[]) =>
      avaliadorDaImportacao({ de: '2024-03-05', ate: '2024-03-06', pontos, agora: new Date() })({
        ficha,
        lidas: lidas(horas),
      })
    const pontos = importar(antes, []).entram.map(batida => ({
      ...batida,
      id: idDaImportada(batida),
      metodo: 'importado' as const,
    }))
    const { entram, acertam } = importar(depois, pontos)
    expect([entram, acertam].map(lista => lista.map(({ tipo }) => tipo).join())).toEqual([novas, acertadas])
  },
)

/**
 * 4 March 2024 is a Monday; counted from it, a 12x36 works on the 4th, the 6th, the 8th and so on.
 */
const DOZE_POR_36 = { tipoJornada: '12x36', diaBase: '2024-03-04' }
const CINCO_NOITES = { tipoJornada: '5x2', diasFolga: [0, 6] }
// 79 is 07:00 on the 7th, counted from midnight on the 4th. What follows decides what the second
// 79 is: with 91 and the scheduled 115 after it, 79 to 91 is an extra turn; with 115 127 it is a
// double touch and falls away. The = gives both rows the same nsr, one record read twice, so no
// extra turn may come from it.
test.each([
  ['emendou o dia na folga', DOZE_POR_36, '19 31 67 79 79 91 115', 'ES ES ES E'],
  ['tocou duas vezes ao sair', DOZE_POR_36, '19 31 67 79 79 115 127', 'ES ES ES'],
  ['e cobriu a noite da folga', DOZE_POR_36, '19 31 67 79 79 91 103', 'ES ES ES'],
  ['a mesma linha duas vezes', DOZE_POR_36, '19 31 67 79= 79= 91 115', 'ES ES E E'],
  ['pode ter entrado na noite seguinte', CINCO_NOITES, '19 31 67 79 79 91 115', 'ES ES E E'],
  ['tocou duas vezes ao entrar, antes da folga', CINCO_NOITES, '94 102 118 118 126 190', 'ES ES E'],
])('duas batidas do relógio no mesmo minuto: %s', (_, jornada, horas, turnos) => {
  const lidas = horas.split(' ').map((hora, linha) => ({
    linha,
    nsr: hora.endsWith('=') ? 0 : linha,
    chaves: [],
    ms: Date.UTC(2024, 2, 4, Number.parseInt(hora, 10) + 3),
  }))
  const ficha = { id: 'ana', nome: 'Ana' } as Funcionario
  const escalas = [{ ...jornada, id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' }] as Lotacao[]
  const importar = (pontos: Batida[]) =>
    avaliadorDaImportacao({ de: '2024-03-04', ate: '2024-03-11', pontos, escalas, agora: new Date() })({ ficha, lidas })
  const { entram } = importar([])
  expect(entram.map(({ tipo }) => tipo[0]).join('')).toBe(turnos.replaceAll(' ', ''))
  const gravadas = entram.map((batida): Batida => ({ ...batida, id: idDaImportada(batida), metodo: 'importado' }))
  // A double touch that was dropped the first time must not enter the second time either.
  expect(importar(gravadas)).toMatchObject({ entram: [], acertam: [] })
})

test('o arquivo que começa na saída da véspera não troca as entradas pelas saídas, seja qual for o que se importa primeiro', () => {
  const lidas = '22 30 46 54 70 78 94 102 118 126'.split(' ').map((hora, linha) => ({
    linha,
    nsr: linha,
    chaves: [],
    ms: Date.UTC(2024, 2, 4, Number(hora) + 3),
  }))
  const ficha = { id: 'ana', nome: 'Ana' } as Funcionario
  const noites = { ...CINCO_NOITES, horaEntrada: '22:00', horaSaida: '06:00' }
  const escalas = [{ ...noites, id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' }] as Lotacao[]
  const periodo = { de: '2024-03-04', ate: '2024-03-11', escalas, agora: new Date() }
  const importar = (quais: typeof lidas, pontos: Batida[]) =>
    avaliadorDaImportacao({ ...periodo, pontos })({ ficha, lidas: quais })
  // An odd cut makes the later part begin with an exit that has no entry. With 1, nine punches
  // remain: that exit and (9 - 1) / 2 = 4 whole nights. Read as an entry, it would swap the pairs
  // after it. Its own day has no minutes, hence the filter.
  for (const corte of [1, 3, 5]) {
    const depois = comoFicam(importar(lidas.slice(corte), []))
    expect(resumirDias(depois).filter(({ trabalhadoMin }) => trabalhadoMin)).toHaveLength((9 - corte) / 2)
    // The earlier part has to complete the cut night without changing the type of anything already
    // stored.
    const antes = importar(lidas.slice(0, corte), depois)
    expect(antes.acertam).toEqual([])
    const todas = [...comoFicam(antes), ...depois]
    expect(resumirDias(todas).map(({ trabalhadoMin }) => trabalhadoMin)).toEqual([480, 480, 480, 480, 480])
    expect(importar(lidas, todas)).toMatchObject({ entram: [], acertam: [] })
  }
})

test('o plantão de 24 horas é todo do dia em que começou, e o relógio antigo não o repete', () => {
  // The exit is on the next calendar day, 24 hours and 5 minutes after the entry, but it counts
  // for the day of the entry. That makes the first day complete, and so shut to the old clock.
  const plantao = batidasDoTexto('E07:00 +S07:05').map(batida => ({ ...batida, metodo: 'facial' as const }))
  const [{ data }, saida] = plantao as [Batida, Batida]
  const dia = diaNoFuso(data)
  expect(diaDaJornada(saida, plantao)).toBe(dia)
  expect(porQueODiaNaoEntra({ id: 'ana' } as Funcionario, plantao)(dia)).toBe('dia-batido')
})

test('na planilha, o plantão de 24 horas não dura os minutos que a saída tem a mais que a entrada', () => {
  // 07:00 to 07:00 has to be 1440 minutes and not 0, and 06:55 to 07:05 has to be 1450 and not 10.
  // Both dates are working days of a 24x48 that starts on the 4th.
  const linhas = ['04/03/2024;111;07:00;07:00', '07/03/2024;111;06:55;07:05']
  const { donos } = separarPorDono(planilha('Data;CPF;Entrada;Saída', ...linhas), [
    { id: 'ana', cpf: '111' } as Funcionario,
  ])
  const lotacao = { ...DOZE_POR_36, tipoJornada: '24x48', id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' }
  const importar = (pontos: Batida[]) =>
    avaliadorDaImportacao({
      ...{ de: '2024-03-04', ate: '2024-03-07', agora: new Date(), pontos },
      escalas: [lotacao as Lotacao],
    })(donos[0]!)
  const pontos = comoFicam(importar([]))
  // The ceiling of 28 hours, 1680 minutes, leaves room for a turn of 1450.
  expect(resumirDias(pontos, { tetoTurnoMin: 28 * 60 })).toMatchObject([
    { trabalhadoMin: 1440 },
    { trabalhadoMin: 1450 },
  ])
  expect(importar(pontos)).toMatchObject({ entram: [], acertam: [] })
})

// In a 24x48 the exit at 06:55 is the next day's, 1435 minutes after 07:00. Lunch takes 60 from
// 1440, and lunch with dinner 120. In a 5x2, 08:00;07:00 is instead taken for swapped hours: both
// are refused as fora-de-ordem and no day is left.
test.each([
  ['sai minutos antes da hora', '24x48', 'Entrada;Saída', ['04/03/2024;111;07:00;06:55'], '1435', 0],
  ['bate o almoço', '24x48', QUATRO, ['04/03/2024;111;07:00;12:00;13:00;07:00'], '1380', 0],
  [
    'bate o almoço e o jantar',
    '24x48',
    'Ent 1;Sai 1;Ent 2;Sai 2;Ent 3;Sai 3',
    ['04/03/2024;111;07:00;12:00;13:00;19:00;20:00;07:00'],
    '1320',
    0,
  ],
  [
    'faz dois seguidos',
    '24x48',
    'Entrada;Saída',
    ['04/03/2024;111;07:00;07:00', '05/03/2024;111;07:00;07:00'],
    '1440 1440',
    0,
  ],
  ['não faz plantões, e tem as horas trocadas', '5x2', 'Entrada;Saída', ['04/03/2024;111;08:00;07:00'], '', 2],
])(
  'da planilha de quem %s, uma linha por arquivo, ficam as horas que trabalhou',
  (_, tipoJornada, horarios, linhas, minutos, trocadas) => {
    // tipoJornada comes after the spread so that it replaces the 12x36, while diaBase stays.
    const escalas = [{ ...DOZE_POR_36, tipoJornada, id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' }]
    const pontos: Batida[] = []
    const importar = (linha: string) => {
      const { donos } = separarPorDono(planilha(`Data;CPF;${horarios}`, linha), [
        { id: 'ana', cpf: '111' } as Funcionario,
      ])
      const periodo = { de: '2024-03-04', ate: '2024-03-07', agora: new Date() }
      return avaliadorDaImportacao({ ...periodo, pontos, escalas: escalas as Lotacao[] })(donos[0]!)
    }
    // In the case of two shifts in a row, the first one's exit is already stored when the entry of
    // the same minute arrives; the entry must join it without correcting it.
    for (const linha of linhas) {
      const lida = importar(linha)
      expect(lida.acertam).toEqual([])
      expect(lida.naoEntram.filter(motivo => motivo === 'fora-de-ordem')).toHaveLength(trocadas)
      pontos.push(...comoFicam(lida))
    }
    expect(
      resumirDias(pontos, { tetoTurnoMin: 28 * 60 })
        .map(dia => dia.trabalhadoMin)
        .join(' '),
    ).toBe(minutos)
    for (const linha of linhas) expect(importar(linha)).toMatchObject({ entram: [], acertam: [] })
  },
)

// 12:05 is past the end of the morning and 12:55 is before the afternoon begins, but the exit
// belongs to manha and the entry to tarde. In the last row 15:00 and 15:15 are a pause within the
// afternoon, and must not send any punch to the morning post.
test.each([
  [
    'do relógio',
    'Hora',
    ['08:00', '12:05', '12:55', '17:00'].map(hora => `04/03/2024;111;${hora}`),
    'manha manha tarde tarde',
  ],
  ['da planilha', QUATRO, ['04/03/2024;111;08:00;12:05;12:55;17:00'], 'manha manha tarde tarde'],
  [
    'de quem só trabalhou à tarde, e parou',
    'Hora',
    ['13:00', '15:00', '15:15', '17:00'].map(hora => `04/03/2024;111;${hora}`),
    'tarde tarde tarde tarde',
  ],
])('quem faz a manhã num posto e a tarde noutro tem em cada um as suas horas: %s', (_, horarios, linhas, esperados) => {
  const escalas = [
    { postoId: 'manha', horaEntrada: '08:00', horaSaida: '12:00' },
    { postoId: 'tarde', horaEntrada: '13:00', horaSaida: '17:00' },
  ].map(
    horas => ({ ...horas, id: horas.postoId, funcionarioId: 'ana', tipoJornada: '5x2', status: 'Ativo' }) as Lotacao,
  )
  const { donos } = separarPorDono(planilha(`Data;CPF;${horarios}`, ...linhas), [
    { id: 'ana', cpf: '111' } as Funcionario,
  ])
  const importar = (pontos: Batida[]) =>
    avaliadorDaImportacao({ de: '2024-03-04', ate: '2024-03-04', pontos, escalas, agora: new Date() })(donos[0]!)
  const gravadas = comoFicam(importar([]))
  const postos = postosDasBatidas(gravadas, gravadas, { lotacoes: escalas, turnos: [] })
  expect(gravadas.map(({ id }) => postos.get(id)).join(' ')).toBe(esperados)
  expect(importar(gravadas)).toMatchObject({ entram: [], acertam: [] })
})

const COMERCIAL = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
// The expected text is day:hours. Tuesday has just 41, its 17:00 exit; plain alternation would
// pair it with 56 and count 15 hours through the night, so the 5th has to be empty and Wednesday
// start at 56. The schedule helps without ruling: under COMERCIAL, 20 32 44 56 are still nights of
// 12 hours.
test.each([
  ['a entrada de terça', COMERCIAL, '8 17 41 56 65 80 89 104 113', '4:9 6:9 7:9 8:9'],
  ['a entrada de terça, e bate o almoço', COMERCIAL, '8 12 13 17 36 37 41 56 60 61 65 80 84 85 89', '4:8 6:8 7:8'],
  ['a entrada de terça e a saída de quarta', COMERCIAL, '8 17 41 56 80 89', '4:9 7:9'],
  [
    'a entrada de terça, e não tem horário na escala',
    { tipoJornada: '5x2' },
    '8 17 41 56 65 80 89 104 113',
    '4:9 6:9 7:9 8:9',
  ],
  ['nada, em noites de 12 horas sem horário na escala', DOZE_POR_36, '19 31 67 79 115 127', '4:12 6:12 8:12'],
  [
    'a entrada da segunda noite',
    { ...CINCO_NOITES, horaEntrada: '22:00', horaSaida: '06:00' },
    '22 30 54 70 78 94 102',
    '4:8 6:8 7:8',
  ],
  ['nada, mas a escala está velha', COMERCIAL, '20 32 44 56 68 80 92 104', '4:12 5:12 6:12 7:12'],
  [
    'a entrada de terça, e cobriu a noite de domingo',
    COMERCIAL,
    '8 17 41 56 65 80 89 104 113 164 176',
    '4:9 6:9 7:9 8:9 10:12',
  ],
  ['nada, em plantões de 24 horas', { ...DOZE_POR_36, tipoJornada: '24x48' }, '7 31 79 103', '4:24 7:24'],
  ['nada, e faz 12x36 com a escala velha', COMERCIAL, '20 32 68 80 116 128', '4:12 6:12 8:12'],
])('pelo relógio, a semana de quem esqueceu %s', (_, jornada, horas, trabalhadas) => {
  const lidas = horas
    .split(' ')
    .map((hora, linha) => ({ linha, nsr: linha, chaves: [], ms: Date.UTC(2024, 2, 4, Number(hora) + 3) }))
  const ficha = { id: 'ana', nome: 'Ana' } as Funcionario
  const escalas = [{ ...jornada, id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' }] as Lotacao[]
  const importar = (pontos: Batida[]) =>
    avaliadorDaImportacao({ de: '2024-03-04', ate: '2024-03-11', pontos, escalas, agora: new Date() })({ ficha, lidas })
  const gravadas = comoFicam(importar([]))
  const { dias } = apurarMes({ mes: '2024-03', batidas: gravadas, jornada })
  // The list starts on the 1st, so i + 1 is the day of the month; days without hours are left out.
  expect(
    dias.flatMap(({ trabalhadoMin }, i) => (trabalhadoMin ? `${i + 1}:${trabalhadoMin / 60}` : [])).join(' '),
  ).toBe(trabalhadas)
  expect(importar(gravadas)).toMatchObject({ entram: [], acertam: [] })
})
