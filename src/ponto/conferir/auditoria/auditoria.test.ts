/*
 * Checks the exports and the rules behind the audit screens: the CSV text, the hours summary,
 * which AFD files and notices come out, the state of a workday and the class of a place. The cases
 * share a few people, two companies and a builder that makes a whole audit from a list of punches.
 * Most variety is in the AFD table, where each row names the number of files and how each notice
 * must begin.
 */
import { expect, test } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { resumirDia } from '@/escalas/batidas/turnosDeBatidas'
import { batidasDoTexto } from '../../frequencia/paraTestes'
import type { Ponto } from '../../tipos'
import { type Auditoria, exportarAfd, exportarMarcacoes, exportarResumoDeHoras } from './exportacoes'
import { situacaoDaJornada } from './jornadas'
import { type Cadastros, classeDoSelo, SEM_FILTROS } from './marcacoes'

const ALFA = { id: 'alfa', nome: 'Alfa', cnpj: '11.222.333/0001-81' }
const BETA = { id: 'beta', nome: 'Beta', cnpj: '' }
/**
 * The people cover the awkward records: a name that looks like a formula and holds quotes and a
 * semicolon, one person without a company, PIS values with nothing to declare, and two transfers.
 * Duda was at alfa through March, so a punch of 10 March counts there; Eva's month limit is
 * February but her last day is 10 March, which still puts that day at alfa.
 */
const PESSOAS = [
  { id: 'ana', nome: '=SOMA("a";1)', empresaId: 'alfa' },
  { id: 'bia', nome: 'Bia', empresaId: 'beta' },
  { id: 'caio', nome: 'Caio' },
  { id: 'fabio', nome: 'Fábio', empresaId: 'alfa', pis: '' },
  { id: 'gil', nome: 'Gil', empresaId: 'alfa', pis: '000.00000.00-0' },
  {
    id: 'duda',
    nome: 'Duda',
    empresaId: 'beta',
    empresasAnteriores: [{ ate: '2026-03', ultimoDia: '2026-03-31', empresaId: 'alfa' }],
  },
  {
    id: 'eva',
    nome: 'Eva',
    empresaId: 'beta',
    empresasAnteriores: [{ ate: '2026-02', ultimoDia: '2026-03-10', empresaId: 'alfa' }],
  },
]

/**
 * The period is the single day 2026-03-10, so punches of the neighbouring days act as the margin.
 * The default PIS is spread before the person, which lets a record override it. Only Ana has an
 * allocation, and escala changes her kind of schedule. The cast is needed because just the fields
 * used by these tests are filled in.
 */
const auditoriaDe = (lidas: Ponto[], filtros = {}, empresas = [ALFA, BETA], escala = '6x1'): Auditoria => ({
  lidas,
  periodo: { de: '2026-03-10', ate: '2026-03-10' },
  filtros: { ...SEM_FILTROS, ...filtros },
  cadastros: {
    pessoas: mapaPorId(PESSOAS.map(pessoa => ({ pis: '120', ...pessoa }))),
    empresas: mapaPorId(empresas),
    postos: new Map(),
    lotacoes: new Map([['ana', { tipoJornada: escala }]]),
  } as unknown as Cadastros,
})

const [MANUAL] = batidasDoTexto('E08:00:07') as [Ponto]
/**
 * MANUAL stays without an NSR, so it serves as the punch that does not enter the AFD. The variants
 * below add a number and a device, then change only the person or the device.
 */
const DE_ANA = { ...MANUAL, nsr: 1, dispositivoId: 'r1' }
const DE_BIA = { ...DE_ANA, nsr: 2, funcionarioId: 'bia' }
const DE_DUDA = { ...DE_ANA, funcionarioId: 'duda' }
const DE_EVA = { ...DE_ANA, funcionarioId: 'eva' }
const DE_CAIO = { ...DE_ANA, dispositivoId: 'r3', funcionarioId: 'caio' }

// The expected row shows the escaping at work: the apostrophe comes before the equals sign, inner
// quotes are doubled and the semicolon stays inside its cell. The negative coordinates get a
// decimal comma but no apostrophe, and a confidence of 0.876 is rounded to 88%.
test('o CSV das marcações não deixa um nome virar fórmula', () => {
  const [csv] = exportarMarcacoes(
    auditoriaDe([{ ...DE_ANA, confianca: 0.876, geo: { lat: -22.9, lng: -43.494, precisaoM: 5 } }]),
  ).arquivos
  expect(csv!.conteudo.split('\n')).toEqual([
    expect.stringMatching(/^\uFEFFNSR;DataHora;Colaborador;.+;Hash$/),
    '"1";"10/03/2026, 08:00:07";"\'=SOMA(""a"";1)";"";"";"120";"Alfa";"Entrada";"facial";"88%";"Não";"";"";"";"-22,9";"-43,494";"";"";""',
  ])
})

// In the first case the night begun on 9 March, 22:00 to 05:00, adds nothing although it ends
// inside the period; the night begun on the 10th gives 22:00 to 06:00, or 8 hours on one day. The
// second case runs from 07:00 to 07:00 of the next day, which gives 24 hours under a 24x48
// schedule.
test.each([
  [
    'a noite que começa no período conta inteira, e a da véspera não',
    '6x1',
    [...batidasDoTexto('E22:00 +S05:00', '2026-03-09'), ...batidasDoTexto('E22:00 +S06:00')],
    '"1";"8h00"',
  ],
  ['um plantão de 24 horas não perde a saída', '24x48', batidasDoTexto('E07:00 +S07:00'), '"1";"24h00"'],
])('resumo de horas: %s', (_, escala, batidas, fim) => {
  // Only the end of the text is compared, which holds the last two columns of the last row: days
  // with records and hours worked.
  expect(exportarResumoDeHoras(auditoriaDe(batidas, {}, [ALFA], escala)).arquivos[0]!.conteudo.slice(-fim.length)).toBe(
    fim,
  )
})

// Each row gives the audit, the number of files and the openings of the notices in the order they
// must appear. Changing the order of the pushes in exportarAfd breaks these cases.
test.each<[string, Auditoria, number, string[]]>([
  ['sem empresa cadastrada', auditoriaDe([DE_ANA], {}, []), 0, ['Cadastre a empresa']],
  ['duas empresas e nenhuma escolhida', auditoriaDe([DE_ANA]), 0, ['Escolha a empresa no filtro']],
  ['a única empresa', auditoriaDe([DE_ANA], {}, [ALFA]), 1, []],
  ['relógio dividido, sem escolha', auditoriaDe([DE_ANA, DE_BIA], {}, [ALFA]), 0, ['Este período tem relógio']],
  [
    'relógio dividido, com escolha',
    auditoriaDe([DE_ANA, DE_BIA, { ...DE_ANA, dispositivoId: 'r2' }], { empresa: 'alfa' }),
    2,
    ['Um relógio registrou', '2 arquivos'],
  ],
  ['quem depois se transferiu, na empresa de então', auditoriaDe([DE_DUDA], { empresa: 'alfa' }), 1, []],
  ['e na de agora', auditoriaDe([DE_DUDA], { empresa: 'beta' }), 0, ['Nenhuma marcação com NSR']],
  ['quem se transferiu a meio do mês, na de origem', auditoriaDe([DE_EVA], { empresa: 'alfa' }), 1, []],
  [
    'só as entradas, que não são o arquivo inteiro',
    auditoriaDe([DE_ANA], { tipo: 'Entrada' }, [ALFA]),
    1,
    ['Atenção: há filtro'],
  ],
  ['um relógio só, que tem o arquivo dele inteiro', auditoriaDe([DE_ANA], { aparelho: 'r1' }, [ALFA]), 1, []],
  [
    'pessoa sem PIS',
    auditoriaDe([{ ...DE_ANA, funcionarioId: 'fabio' }], {}, [ALFA]),
    1,
    ['1 marcação saiu no AFD com o PIS zerado: 1 pessoa está sem PIS na ficha (Fábio)'],
  ],
  ['PIS só de zeros', auditoriaDe([{ ...DE_ANA, funcionarioId: 'gil' }], {}, [ALFA]), 1, ['1 marcação saiu no AFD']],
  ['pessoa sem empresa, na única que há', auditoriaDe([DE_CAIO], {}, [ALFA]), 1, []],
  [
    'pessoa sem empresa, num grupo',
    auditoriaDe([DE_ANA, DE_CAIO], { empresa: 'alfa' }),
    1,
    ['1 marcação ficou fora do AFD: 1 pessoa está sem empresa na ficha (Caio)'],
  ],
  [
    'pessoa sem empresa, para quem só vê uma',
    { ...auditoriaDe([DE_CAIO], {}, [ALFA]), limites: { empresas: true } },
    0,
    ['1 marcação ficou fora'],
  ],
  [
    'de quem só vê alguns postos',
    { ...auditoriaDe([DE_ANA], {}, [ALFA]), limites: { postos: true } },
    1,
    ['O seu acesso'],
  ],
  [
    'de quem só vê algumas empresas',
    { ...auditoriaDe([DE_ANA], {}, [ALFA]), limites: { empresas: true } },
    1,
    ['O seu acesso é limitado a algumas empresas'],
  ],
  [
    'só batidas sem NSR ou da margem',
    auditoriaDe([MANUAL, { ...DE_ANA, data: '2026-03-11T03:00:00.000Z' }], {}, [ALFA]),
    0,
    ['Nenhuma marcação com NSR'],
  ],
])('AFD: %s', (_, auditoria, quantos, comecos) => {
  const { arquivos, avisos } = exportarAfd(auditoria)
  // Checks two things at once: how many files came out and that each splits into three pieces at
  // CRLF.
  expect(arquivos.map(({ conteudo }) => conteudo.split('\r\n').length)).toEqual(Array(quantos).fill(3))
  // Each notice is cut to the length of its expected opening. A notice beyond those expected has
  // no length to cut by, stays whole and makes the comparison fail.
  expect(avisos.map(([texto], i) => texto.slice(0, comecos[i]?.length))).toEqual(comecos)
})

// The same open shape can end in two states, depending on the hour: two hours after the return
// from lunch it is still running, and ten hours after it the exit counts as missing. The open
// stretch then disappears, and only the closed one remains.
test.each([
  ['E08:00 A12:00 R13:00', '15:00', 'Em curso', ['08:00 às 12:00', 'Desde 13:00']],
  ['E06:00 A12:00 R13:00', '23:00', 'Sem saída', ['06:00 às 12:00']],
  ['E08:00 A12:00 S17:00', '23:00', 'Intervalo incompleto', ['08:00 às 17:00']],
  ['S17:00', '23:00', 'Sem entrada', []],
])('a jornada %s, às %s: %s', (batidas, hora, texto, trechos) => {
  // The offset fixes the hour in Brazilian time, so the result does not depend on the machine's
  // time zone. No ceiling for the shift is passed here, unlike in the table.
  const situacao = situacaoDaJornada(
    resumirDia('2026-03-10', batidasDoTexto(batidas)),
    Date.parse(`2026-03-10T${hora}-03:00`),
  )
  expect([situacao.texto, situacao.trechos.map(({ titulo }) => titulo)]).toEqual([texto, trechos])
})

// The first case matters most: foraDoLocal decides even when the recorded status says the GPS was
// validated.
test.each([
  [{ geolocalizacao: 'GPS Validado', foraDoLocal: true }, 'fora'],
  [{ geolocalizacao: 'Em Trânsito' }, 'fraca'],
  [{ geolocalizacao: 'Sem Sinal GPS' }, 'sem-gps'],
  [{}, 'sem-cerca'],
] as const)('o local de %j é %s', (ponto, classe) => expect(classeDoSelo(ponto)).toBe(classe))
