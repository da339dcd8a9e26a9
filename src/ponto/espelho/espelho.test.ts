/*
 * Checks the monthly espelho from the raw punches to the printed sheet, mostly through tables of
 * cases. A single helper builds the line of one fictitious employee, and the tests compare its
 * numbers, the text of the paper and the retrato that tells which days changed. Other groups cover
 * which month opens first, fitting on one page in a real browser, when an answered paper is
 * published again, the wording of portal answers, and how schedule changes are announced. The
 * default admission on the last day of March leaves one working day to reckon with, which keeps
 * the expected figures small.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { planejarPublicacao } from '@/comunicacao/publicados/publicado'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { conteudoDoPapel } from '@/data/papel/documentoLayout'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { batidasDoTexto } from '../frequencia/paraTestes'
import type { AjusteDeFrequencia } from '../tipos'
import { esteveEm, montadorDoEspelho } from './linhasDoEspelho'
import { mesEmConferencia } from './mesEmConferencia'
import { montarEspelho } from './papel/espelho'
import { resumoDoEspelho } from './papel/resumo'
import { diasQueMudaram, retratoDoPapel } from './retratoDoMes'
import { contagemDoPortal, textoDaRespostaAnterior } from './textosDoPortal'

/**
 * The tag in the name proves that the paper escapes HTML: it must come out as text. The admission
 * on 31 March cuts the month down to a single day.
 */
const ANA = { id: 'ana', nome: 'Ana <b>', status: 'Ativo', admissao: '2026-03-31', cargo: 'Porteiro' } as Funcionario
/**
 * The third posto changed client within the month: it was solar's until 20 March and cais's
 * afterwards.
 */
const POSTOS = [
  { id: 'a', nome: 'Almoxarifado', clienteId: 'solar' },
  { id: 'p', nome: 'Portaria', clienteId: 'cais' },
  {
    id: 'v',
    nome: 'Vestiário',
    clienteId: 'cais',
    anteriores: [{ campo: 'clienteId', ate: '2026-03-20', valor: 'solar' }],
  },
] as Posto[]
/**
 * Supplies 07:00–19:00 for a lotação at posto p with blank hours, which is where the expected 720
 * minutes come from.
 */
const CONTRATO = {
  id: 'k',
  clienteId: 'cais',
  status: 'Ativo',
  enderecos: [{ postoId: 'p' }],
  funcoes: [{ funcao: 'Porteiro', quantidade: 1, horaInicio: '07:00', horaFim: '19:00' }],
} as Contrato
/**
 * Drops the styles, turns each run of tags into one space and collapses repeated spaces, so
 * expected texts can be written as a plain sentence across table cells.
 */
const texto = (html: string) =>
  html
    .replace(/<style[\s\S]*?<\/style>/g, '')
    .replace(/(<[^>]+>)+/g, ' ')
    .replace(/ +/g, ' ')

// In these cases the previous month stays open through the 10th and gives way on the 11th. Having
// one person whose punches began in that month is enough to keep it, but if all of them began
// later, as with 4 January, the current month opens at once.
test.each([
  ['2026-12-01', [], '2026-11'],
  ['2027-01-10', ['2026-12-31', '2027-01-04'], '2026-12'],
  ['2027-01-10', ['2027-01-04'], '2027-01'],
  ['2027-01-11', ['2026-12-31'], '2027-01'],
])('em %s, com ponto desde %j, o espelho abre em %s', (hoje, desde, mes) =>
  expect(
    mesEmConferencia(
      hoje,
      desde.map(pontoDesde => ({ pontoDesde })),
    ),
  ).toBe(mes),
)

/**
 * Each case states just what differs from a night shift of 22:00–06:00 without a break, 480
 * minutes. The punch text is laid on batidasEm, unless ready-made pontos replace it, and lancada
 * becomes a manual entry on 31 March.
 */
function linhaDeAna({
  batidas = '',
  escalas = [{}] as Partial<Lotacao>[],
  lancada = '',
  batidasEm = '2026-03-31',
  pontos = batidasDoTexto(batidas, batidasEm),
  turnos = [] as Partial<Turno>[],
  admissao = ANA.admissao,
}) {
  const lotacao = {
    funcionarioId: 'ana',
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '6x1',
    horaEntrada: '22:00',
    horaSaida: '06:00',
    intervaloMin: 0,
  }
  const ajustes = lancada ? [{ data: '2026-03-31', status: lancada } as AjusteDeFrequencia] : []
  // The clock is fixed on 10 April, so March is over and an exit on the morning of 1 April already
  // belongs to the past.
  return montadorDoEspelho({
    mes: '2026-03',
    agora: new Date('2026-04-10T12:00Z'),
    postos: POSTOS,
    clientes: [],
    empresas: [],
    contratos: [CONTRATO],
    calendarios: calendariosDosPostos(POSTOS, null),
    escalas: escalas.map((resto, i) => ({ id: `l${i}`, ...lotacao, ...resto }) as Lotacao),
  }).linhaDe(
    { ...ANA, admissao },
    {
      pontos: new Map([['ana', pontos]]),
      ajustes: new Map([['ana', ajustes]]),
      ocorrencias: new Map(),
      ferias: new Map(),
    },
    turnos.map(turno => ({ funcionarioId: 'ana', data: '2026-03-31', ...turno }) as Turno),
  )
}

// In the punch text, E and S are entry and exit, + means the next day and - the day before, m a
// punch typed by hand and x one that was disregarded. From 22:00 to 06:10 there are 490 minutes
// against 480 expected, so the balance is 10 and the paper shows 8h10. With no record the whole
// shift is owed, -480. A forgotten exit yields zero hours, not a guess, and a disregarded punch
// stays listed on the paper without counting.
test.each([
  ['nada', {}, { semRegistro: true, diasTrabalhados: 0, saldoMin: -480 }, '31/03 ter Falta Total'],
  [
    'a última noite do mês',
    { batidas: 'E22:00 +S06:10' },
    { semBatida: false, diasTrabalhados: 1, saldoMin: 10 },
    '31/03 ter 22:00 06:10 (+1) 8h10 Total',
  ],
  [
    'um plantão de 24 horas',
    { batidas: 'E07:00 +S07:00', escalas: [{ tipoJornada: '24x48', horaEntrada: '07:00', horaSaida: '07:00' }] },
    { trabalhadoMin: 1440 },
    '07:00 07:00 (+1) 24h00',
  ],
  [
    'entrada na véspera, para a jornada da meia-noite',
    { batidas: '-E23:57 S08:00', escalas: [{ horaEntrada: '00:00', horaSaida: '08:00' }] },
    { diasTrabalhados: 1 },
    '31/03 ter 23:57 (−1) 08:00',
  ],
  [
    'outra saída no dia 1º, depois da noite que veio do mês anterior',
    { batidas: 'E22:00 +S06:00 +S07:30', batidasEm: '2026-02-28', admissao: '2026-01-05' },
    { freq: { diasComBatidaFaltando: [{ data: '2026-03-01', falta: 'entrada' }] } },
    '01/03 dom 07:30 0h00',
  ],
  ['a saída esquecida', { batidas: 'E22:00' }, { trabalhadoMin: 0 }, '22:00 0h00 sem saída'],
  ['a saída que o DP digitou', { batidas: 'E22:00 +S06:10m' }, { trabalhadoMin: 490 }, '22:00 06:10* (+1) 8h10 Total'],
  [
    'as duas batidas que o DP corrigiu, e a saída bateu-se horas depois',
    { batidas: 'E22:00m E22:25x +S06:00m +S08:30x' },
    { trabalhadoMin: 480 },
    '22:00* 06:00* (+1) 8h00 desconsideradas: 22:25, 08:30 (+1) Total',
  ],
  [
    'uma entrada que era a saída',
    { batidas: 'E22:00 +E06:00x +S06:00m' },
    { trabalhadoMin: 480 },
    '22:00 06:00* (+1) 8h00 desconsiderada: 06:00 (+1) Total',
  ],
  [
    'uma noite inteira que não era dela',
    { batidas: 'E22:00x +S06:00x' },
    { semBatida: true },
    '31/03 ter Falta · desconsideradas: 22:00, 06:00 (+1) Total',
  ],
  [
    'presença lançada',
    { lancada: 'presente' },
    { semRegistro: false, semBatida: true, saldoMin: 0 },
    '22:00–06:00 (horário da escala — presença lançada pelo DP) 8h00',
  ],
  [
    'um turno publicado mais tarde',
    { batidas: 'E23:00 +S07:00', turnos: [{ horario: '23:00–07:00' }] },
    { freq: { atrasos: 0 } },
    '8h00 Total',
  ],
  [
    'mudado depois de posto',
    { escalas: [{ anteriores: [{ campo: 'postoId', ate: '2026-04-01', valor: 'a' }] }] },
    { postoNome: 'Almoxarifado' },
    'Ana &lt;b&gt;',
  ],
  ['duas lotações', { escalas: [{}, { postoId: 'a' }] }, { outrasLotacoes: 1 }, 'Ana &lt;b&gt;'],
  [
    'um horário que só o contrato diz',
    { escalas: [{ horaEntrada: '', horaSaida: '' }] },
    { esperadoMin: 720 },
    'Horário 07:00–19:00',
  ],
  [
    'uma escala desconhecida',
    { escalas: [{ tipoJornada: 'Xis' }] },
    { freq: { apuravel: false } },
    'Mês sem apuração. Jornada',
  ],
])('o mês de quem tem %s', (_, caso, naLinha, noPapel) => {
  const linha = linhaDeAna(caso)
  // Compares the listed fields alone, so a case need not describe the whole line.
  expect(linha).toMatchObject(naLinha)
  expect(texto(montarEspelho(linha.pessoaDoEspelho.params))).toContain(noPapel)
})

// The last column lists the client and posto pairs under which the person must be found. A change
// of client at the same posto gives two pairs but one name on paper; two simultaneous postos give
// two pairs, while the paper names just the main one.
test.each<[string, Partial<Lotacao>[], string, [cliente: string, posto: string][]]>([
  [
    'mudou de posto',
    [{ anteriores: [{ campo: 'postoId', ate: '2026-03-15', valor: 'a' }] }],
    'Posto Almoxarifado até 15/03; Portaria desde 16/03 Escala',
    [
      ['solar', 'a'],
      ['cais', 'p'],
    ],
  ],
  [
    'ficou no posto que passou a outro cliente',
    [{ postoId: 'v' }],
    'Posto Vestiário Escala',
    [
      ['solar', 'v'],
      ['cais', 'v'],
    ],
  ],
  [
    'trabalha em dois',
    [{}, { postoId: 'a' }],
    'Posto Almoxarifado Escala',
    [
      ['solar', 'a'],
      ['cais', 'p'],
    ],
  ],
])('quem %s acha-se em cada cliente, e o papel diz os postos', (_, escalas, noPapel, onde) => {
  // The January admission makes all of March count; with the default one, the first half of the
  // month would fall outside.
  const linha = linhaDeAna({ escalas, admissao: '2026-01-05' })
  const clientes = ['', 'solar', 'cais']
  // Tries the clients in order and, within each, the three postos, so the expected pairs must
  // follow that order. The blank client is skipped here and checked on its own below.
  const achada = clientes.flatMap(cliente =>
    ['a', 'p', 'v'].flatMap(posto => (cliente && esteveEm(linha, cliente, posto) ? [[cliente, posto]] : [])),
  )
  expect(achada).toEqual(onde)
  expect(esteveEm(linha, '', '')).toBe(true)
  expect(texto(montarEspelho(linha.pessoaDoEspelho.params))).toContain(noPapel)
})

test('uma batida corrigida depois muda o retrato só daquele dia; um turno publicado mais tarde, nenhum', () => {
  const doMes = (caso: Parameters<typeof linhaDeAna>[0]) => linhaDeAna(caso).pessoaDoEspelho.retrato
  // The entry at 22:30 is late for the 22:00 schedule, which gives the published shift further
  // down something to excuse.
  const assinado = doMes({ batidas: 'E22:30 +S06:10' })
  expect(diasQueMudaram('2026-03', assinado, doMes({ batidas: 'E22:00 +S06:10' }))).toEqual(['2026-03-31'])
  // This shift starts at 22:30 and would clear the lateness, yet the retrato must not move:
  // otherwise publishing a roster later would flag signed papers as outdated.
  const publicado = { batidas: 'E22:30 +S06:10', turnos: [{ horario: '22:30–06:30', estado: 'publicado' as const }] }
  expect(diasQueMudaram('2026-03', assinado, doMes(publicado))).toEqual([])
  // With no earlier retrato there is nothing to compare, so no day is reported.
  expect(diasQueMudaram('2026-03', undefined, assinado)).toEqual([])
})

test('o pé diz quando se emitiu, e o que é o asterisco só onde há algum; emitido outro dia, o papel é o mesmo', () => {
  const papel = (batidas: string, emitidoEm?: Date) =>
    montarEspelho({ ...linhaDeAna({ batidas }).pessoaDoEspelho.params, emitidoEm })
  // 12:14 UTC is 09:14 in Brasília time, the hour the footer must print.
  const em = new Date('2026-11-02T12:14Z')
  const comDigitada = papel('E22:00 +S06:10m', em)
  expect(texto(comDigitada)).toContain(' * Incluída à mão, e não pelo relógio. Emitido em 02/11/2026, 09:14. ')
  // A typed 22:01 next to the clock's 22:00 must not bring the footnote, so the mere presence of a
  // manual punch is not what triggers it.
  const doRelogio = texto(papel('E22:00 E22:01m +S06:10', em))
  expect(doRelogio).toContain(' Emitido em 02/11/2026, 09:14. ')
  expect(doRelogio).not.toContain('Incluída')
  const deHoje = papel('E22:00 +S06:10m')
  expect(texto(deHoje)).toContain(` Emitido em ${diaBr(hoje())}, `)
  // The two sheets differ in their issue date and must still count as the same content, or
  // reprinting on another day would look like a change.
  expect(conteudoDoPapel(deHoje)).toBe(conteudoDoPapel(comDigitada))
})

test.each([
  ['no papel', {}],
  [
    'pela assinatura eletrônica',
    { paraAssinaturaEletronica: true, assinaturaDaEmpresa: { nome: 'Rita Prado', cargo: 'Setor Pessoal' } },
  ],
])('31 dias, com um aviso e um nome comprido, cabem numa folha, assinada %s', async (_, comoSeAssina) => {
  // Fills all 31 days with five punches, typed and disregarded ones included, for the tallest
  // rows. The 10th has an entry alone, which adds the missing-punch warning and its extra line.
  const pontos = diasDoMes('2026-03').flatMap(dia =>
    batidasDoTexto(dia === '2026-03-10' ? 'E08:00' : 'E08:00m A12:00 R13:00 S17:00 S17:20x', dia),
  )
  const DE_DIA = { tipoJornada: '6x1', horaEntrada: '08:00', horaSaida: '17:00' }
  const { params } = linhaDeAna({ pontos, escalas: [DE_DIA], admissao: '2025-01-05' }).pessoaDoEspelho
  const nome = 'Companhia Nacional de Vigilância Patrimonial e Segurança Eletrônica do Norte Fluminense Ltda.'
  const html = montarEspelho({ ...params, ...comoSeAssina, empresa: { nome, cnpj: '11.222.333/0001-81' } })
  expect(texto(html)).toContain('Um dia está com batida faltando: 10/03')
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage()
    // Neutralises the print call in the page, which would otherwise ask for a dialog while the PDF
    // is being made.
    await pagina.setContent(html.replaceAll('window.print()', 'void 0'))
    // The sheet's own CSS page size has to rule, since another format would change how many pages
    // come out.
    const pdf = await pagina.pdf({ preferCSSPageSize: true, printBackground: true })
    expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(1)
  } finally {
    // Closes the browser even when an expectation fails, so no process is left behind.
    await navegador.close()
  }
})

test('do que se publicou antes de haver retrato, o papel diz que dias mudaram', () => {
  const doMes = (batidas: string) => {
    const { params, retrato } = linhaDeAna({ batidas }).pessoaDoEspelho
    return { papel: montarEspelho(params), retrato }
  }
  const [publicado, agora] = [doMes('E22:30 +S06:10'), doMes('E22:30 +S06:30')]
  // When the published paper matches the current one, the current retrato comes back as it is.
  expect(retratoDoPapel('2026-03', publicado.papel, publicado)).toBe(publicado.retrato)
  // Here the exit went from 06:10 to 06:30, so the papers differ and the old retrato has to be
  // worked out from the HTML, closely enough to point to 31 March alone.
  const deAntes = retratoDoPapel('2026-03', publicado.papel, agora)
  expect(diasQueMudaram('2026-03', deAntes, agora.retrato)).toEqual(['2026-03-31'])
})

// The last column is how many papers must be published again. A new company name, posto or PIS
// gives 0, while another punch, a disregarded one or other scheduled hours give 1.
test.each([
  ['outro nome da empresa', {}, { empresa: { nome: 'Beta', cnpj: '2' } }, 0],
  ['outro posto', {}, { postoNome: 'Doca' }, 0],
  ['outro nome e outro PIS', {}, { funcionario: { ...ANA, nome: 'Ana Lima', pis: '123' } }, 0],
  ['outra batida', { batidas: 'E22:00 +S06:20' }, {}, 1],
  ['uma batida desconsiderada', { batidas: 'E22:00 E22:05x +S06:10' }, {}, 1],
  ['outras horas na escala', { escalas: [{ horaSaida: '05:00' }] }, {}, 1],
])('com %s, o espelho já respondido só se publica de novo se o ponto for outro', (_, caso, mudanca, pedeOutra) => {
  // The changes are spread last, so a case may replace even the company set here.
  const papel = (deAgora: object, mudado: object) => {
    const { params } = linhaDeAna({ batidas: 'E22:00 +S06:10', ...deAgora }).pessoaDoEspelho
    return montarEspelho({ ...params, empresa: { nome: 'Alfa', cnpj: '1' }, ...mudado })
  }
  const novo = {
    id: 'd',
    funcionarioId: 'ana',
    empresaId: 'e',
    tipo: 'espelho' as const,
    referencia: '2026-03',
    titulo: '',
    hash: 'novo',
    html: papel(caso, mudanca),
  }
  // The hashes differ in each case, so a result of 0 has to come from comparing the contents.
  // Having opened the paper without answering protects it just as an answer does.
  const publicar = (ciencia: { em: string } | null, abertoEm: string | null) =>
    planejarPublicacao([novo], new Map([['d', { hash: 'antigo', html: papel({}, {}), ciencia, abertoEm }]])).publicar
  expect(publicar({ em: '2026-04-02' }, '2026-04-02')).toHaveLength(pedeOutra)
  expect(publicar(null, '2026-04-02')).toHaveLength(pedeOutra)
  // O que ninguém viu ainda vai com os dados de agora.
  expect(publicar(null, null)).toHaveLength(1)
})

// 18 presences plus 2 external ones show as 20. A balance of -5 prints as -0h05 and zero takes a
// plus sign, while a month with neither presences nor absences shows 0%.
test.each([
  [
    { presentes: 18, externos: 2, atrasos: 1, faltas: 1, saldoMin: -5 },
    /91% presença 20 Presenças \(2 pelo sistema anterior\) .+ -0h05 Banco/,
  ],
  [{ faltas: 0, saldoMin: 0, horasAbonadasPorHoraMin: 90 }, / 0% presença .+1h30 Horas abonadas .+ \+0h00 Banco/],
])('o resumo de %j', (numeros, esperado) => {
  expect(texto(resumoDoEspelho({ ...linhaDeAna({}).freq, ...numeros }))).toMatch(esperado)
})

test('as respostas do portal', () => {
  const em = '2026-04-02T12:00:00Z'
  const resposta = (resto: object) => ({
    id: '',
    funcionarioId: '',
    tipo: 'espelho' as const,
    referencia: '',
    ciencia: null,
    abertoEm: em,
    ...resto,
  })
  // An acknowledgement without a resposta counts as agreement. The four papers are therefore one
  // agreed, one refused, one opened without an answer and one never opened, which makes two
  // unanswered.
  const publicados = [{ ciencia: { em } }, { ciencia: { em, resposta: 'discordo' } }, {}, { abertoEm: null }].map(
    resposta,
  )
  expect(contagemDoPortal(publicados, 0)).toBe(
    '4 publicado(s) · 1 concordaram · 0 com ressalva · 1 não concordaram · 2 sem resposta (1 nem abriram)',
  )
  expect(textoDaRespostaAnterior(resposta({ motivo: 'apagado', substituidoEm: em, substituidoPor: 'Rui' }))).toBe(
    'só abriu · respondida em 02/04/2026 às 09:00 · papel apagado em 02/04/2026 às 09:00 por Rui',
  )
})

/**
 * The extra fields come last, so a case may override the 5x2 pattern or the hours.
 */
const jornadaDe = (postoId: string, horaEntrada: string, horaSaida: string, resto: Partial<Lotacao> = {}) => ({
  ...{ postoId, postoNome: postoId, tipoJornada: '5x2', horaEntrada, horaSaida },
  ...resto,
})
/**
 * 15:00 UTC is midday in Brasília, far enough from midnight for the time zone not to shift the
 * date.
 */
const noDia = (dia: Dia) => Instante.deData(new Date(`${dia}T15:00:00Z`))
const encerrada = (em: Dia): Partial<Lotacao> => ({
  status: 'Inativo',
  alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: `${em}T15:00:00.000Z` },
})
const MANHA = jornadaDe('a', '08:00', '12:00')
/**
 * With days 0, 2, 4 and 6 off, three working days are left: 1, 3 and 5.
 */
const TRES_TARDES = { tipoJornada: 'Escala Especial', diasFolga: [0, 2, 4, 6] }

// An earlier schedule valid until the 15th means a change on the 16th, whereas a lotação created
// or closed on the 11th changes that very day. Alternating between mornings and afternoons through
// the week is no change. When the old posto is closed days after the new one began, a single
// change is announced, on the closing day.
test.each<[string, Partial<Lotacao>[], string[]]>([
  ['tem manhãs num posto e três tardes noutro', [MANHA, jornadaDe('p', '13:00', '17:00', TRES_TARDES)], []],
  [
    'desde o dia 16 entra mais cedo no das tardes',
    [
      MANHA,
      jornadaDe('p', '13:00', '17:00', {
        jornadasAnteriores: [{ ate: '2026-03-15', tipoJornada: '5x2', horaEntrada: '14:00', horaSaida: '17:00' }],
      }),
    ],
    ['em 16/03: antes, 5x2 14:00–17:00; depois, 5x2 13:00–17:00.'],
  ],
  [
    'desde o dia 11 também está noutro',
    [MANHA, jornadaDe('p', '13:00', '17:00', { ...TRES_TARDES, criadoEm: noDia('2026-03-11') })],
    ['em 11/03: antes, 5x2 08:00–12:00; depois, 5x2 08:00–12:00 e Escala Especial 13:00–17:00.'],
  ],
  [
    'no dia 11 deixou os dois',
    [
      { ...MANHA, ...encerrada('2026-03-11') },
      { ...jornadaDe('p', '13:00', '17:00', TRES_TARDES), ...encerrada('2026-03-11') },
    ],
    ['em 11/03: antes, 5x2 08:00–12:00 e Escala Especial 13:00–17:00; depois, sem escala.'],
  ],
  [
    'passou de um posto a outro',
    [{ ...MANHA, ...encerrada('2026-03-11') }, jornadaDe('p', '13:00', '22:00', { criadoEm: noDia('2026-03-11') })],
    ['em 11/03: antes, 5x2 08:00–12:00; depois, 5x2 13:00–22:00.'],
  ],
  [
    'passou de um posto a outro, e só dias depois lhe encerraram o primeiro',
    [{ ...MANHA, ...encerrada('2026-03-16') }, jornadaDe('p', '09:00', '13:00', { criadoEm: noDia('2026-03-11') })],
    ['em 16/03: antes, 5x2 08:00–12:00; depois, 5x2 09:00–13:00.'],
  ],
])('o espelho só diz que a escala mudou quando mudou: quem %s', (_, escalas, mudancas) => {
  const { params } = linhaDeAna({ escalas, admissao: '2025-01-05' }).pessoaDoEspelho
  // Takes each announcement up to the first full stop followed by a space. match gives null when
  // there is none, so the fallback turns that into the expected empty list.
  expect(texto(montarEspelho(params)).match(/(?<=Escala mudou ).*?\.(?= )/g) ?? []).toEqual(mudancas)
})
