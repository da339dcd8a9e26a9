/*
 * Pins down the rules around closing, reopening and re-closing a monthly payroll sheet, from which
 * closing is in force to what a person has already been paid. Small builders make the sheets:
 * folha turns an id and a map of net amounts into a closed sheet, and reaberta lays the result of
 * reabrirFolha over it. The tests then pass these sheets through the history, comparison, group
 * and blocking functions and check exact numbers or fragments of the messages. Nothing is mutated
 * between tests, so the shared maio sheet keeps its three people and its total of 600.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { Empresa } from '@/cadastro/tipos'
import { resultadoDeTeste } from '../calculo/paraTestes'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { Acerto } from '../diferencas/acertos'
import {
  type FolhaFechada,
  fechamentosDaCompetencia,
  folhaFechadaVigente,
  type LinhaDaFolhaFechada,
  partesDoIdDaFolha,
} from '../folhaFechada'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import { avisoDosMesesPagosNoutroSistema } from './aumentoPagoNoutroSistema'
import { compararFechadaComAgora } from './compararComAgora'
import { validarDiaDoPagamento } from './diaDoPagamento'
import {
  avisoDaEmpresaSemCnpj,
  empresasPorFechar,
  pessoasPorEmpresa,
  resumoDaContaDePessoas,
  resumoDaFolhaDoGrupo,
  temFolhaNoMes,
} from './folhaDoGrupo'
import { historicoDaFolha } from './historico'
import { fgtsAcumulado, mesesPagosNoutroSistema, mesesReabertosOuNuncaFechados } from './mesesDaFolha'
import { memoriaDaConta, montarFolhaFechada } from './montarFolhaFechada'
import { oQueSePagouAntes } from './partesDoPagamento'
import type { PlanoDoFechamento } from './planoDoFechamento'
import {
  limparReaberturaAoFechar,
  manterLinhasPagas,
  reabrirFolha,
  reabrirPessoaNaFolha,
  versaoAntesDaReabertura,
} from './reabertura'
import {
  travaDaDiferencaSalarial,
  travaDaEmpresa,
  travaDasHorasDasFerias,
  travaDeReabrirQuemRecebeuAsHoras,
  travaDeReabrirQuemRecebeuDeVolta,
} from './travasDoFechamento'

const MOTIVO = 'batida corrigida'
/**
 * The zero before n is fixed, so n must be a single digit. The odd time of day matters: its digits
 * reappear in the id of the stored version checked further down.
 */
const dia = (n: number) => `2026-06-0${n}T14:03:27.512Z`
const linha = (id: string, r: Partial<ResultadoDaFolha>) => ({
  funcionarioId: id,
  funcionarioNome: id,
  postoNome: 'Portaria',
  faltas: 0,
  r: resultadoDeTeste(r),
})

/**
 * Cost is set to twice the net, so a wrong total shows up at once: nets adding to 616 must cost
 * 1232. Month and company come out of the id, where '2026-05__a' is company a and a bare '2026-05'
 * is the sheet for all companies.
 */
function folha(id: string, liquidos: Record<string, number>, em = dia(5)): FolhaFechada {
  const linhas = Object.entries(liquidos).map(([quem, liquido]) => linha(quem, { liquido, custoTotal: 2 * liquido }))
  const { competencia, empresaId } = partesDoIdDaFolha(id)
  return { id, ...montarFolhaFechada({ competencia, empresaId, fechadaPor: 'Rosa', fechadaEm: em, linhas }) }
}

/**
 * reabrirFolha returns just the fields that change, so they are spread over the sheet. The default
 * instant is one day after the default closing, which keeps the history in order.
 */
const reaberta = (fechada: FolhaFechada, em = dia(6)) => ({
  ...fechada,
  ...reabrirFolha(fechada, MOTIVO, 'Rui', em).corpo,
})
const maio = folha('2026-05__a', { ana: 100, bia: 200, caio: 300 })

test('vale o fechamento da empresa; reaberto ou ausente, o de todas, que conta uma vez só', () => {
  // Company a has its own closing, but it is reopened, so the sheet for all companies answers for
  // it. Company b keeps its own, and a blank id also lands on the sheet for all.
  const fechadas = [reaberta(maio), folha('2026-05', { ana: 7 }), folha('2026-05__b', { eva: 9 })]
  expect(['a', 'b', ' '].map(id => folhaFechadaVigente(fechadas, '2026-05', id)?.id)).toEqual([
    '2026-05',
    '2026-05__b',
    '2026-05',
  ])
  const doMes = { competencia: '2026-05', empresasComGente: ['a', 'b', 'c', null] }
  // Companies a and c and the people with no company all resolve to the same '2026-05' sheet. Its
  // 7 must appear once, next to the 9 of company b.
  expect(
    fechamentosDaCompetencia({ ...doMes, fechadas }).flatMap(({ linhas }) => linhas.map(l => l.r.liquido)),
  ).toEqual([7, 9])
  // Company a is closed here, but b, c and the people with no company have no closing at all. The
  // month then gives an empty list instead of a partial one.
  expect(fechamentosDaCompetencia({ ...doMes, fechadas: [maio] })).toEqual([])
})

test('a memória traz o que não é zero, com os descontos negativos', () => {
  const descontosRecorrentes = [{ descricao: 'Plano', referencia: '', valorCentavos: 50 }]
  // Object.values flattens each row in key order, so the test also fixes label before amount. The
  // 50 given as a positive discount must come out as -50, both for the advance and for the
  // recurring item.
  expect(memoriaDaConta(resultadoDeTeste({ adiantamentos: 50, descontosRecorrentes })).map(Object.values)).toEqual([
    ['Salário base', 250240],
    ['Periculosidade', 75072],
    ['INSS', -27897],
    ['Adiantamentos', -50],
    ['Plano', -50],
  ])
})

// A payment day may fall in the sheet's month or the next one, which for December means January of
// the following year. Blank text is accepted as "no day yet", with neither date nor error. June
// has no 31st, so that text is refused as a date before any question of range.
test.each([
  ['5/6/2026', '2026-05', '2026-06-05', null],
  ['15/01/2027', '2026-12', '2027-01-15', null],
  [' ', '2026-05', null, null],
  [
    '01/08/2026',
    '2026-05',
    null,
    'O pagamento da folha de 05/2026 tem de cair neste mês ou no seguinte (01/08/2026 está fora).',
  ],
  ['31/06/2026', '2026-05', null, '"31/06/2026" não é uma data válida — use dd/mm/aaaa.'],
])('pagamento em "%s" da folha de %s', (texto, mes, iso, erro) =>
  expect(validarDiaDoPagamento(texto, mes)).toEqual({ iso, erro }),
)

// Each row breaks one condition while the others hold, so the message shows which check answered.
// The first motive has 13 characters but only 9 after trimming, one below the minimum. In the last
// row ana is in the sheet, yet the company-wide reopening takes precedence over reopening her
// alone.
test.each([
  ['com nove letras', reabrirFolha(maio, '  123456789  ', 'Rui', dia(6)), 'pelo menos 10 letras'],
  ['sem dono', reabrirFolha(maio, MOTIVO, ' ', dia(6)), 'não fica com dono'],
  ['duas vezes', reabrirFolha(reaberta(maio), MOTIVO, 'Rui', dia(7)), 'já está reaberta'],
  ['quem não foi pago', reabrirPessoaNaFolha(maio, 'eva', MOTIVO, 'Rui', dia(6)), 'não está nesta folha'],
  ['alguém no mês reaberto', reabrirPessoaNaFolha(reaberta(maio), 'ana', MOTIVO, 'Rui', dia(7)), 'empresa inteira'],
])('não se reabre %s', (_, { erro }, frase) => expect(erro).toContain(frase))

test('fechada de novo só para os marcados: os outros ficam como foram pagos, e o histórico conta cada passo uma vez', () => {
  const anterior = reaberta(maio)
  // The new count brings eva, who was never paid, changes ana and bia, and loses caio. With only
  // ana marked, each of the four takes a different path through manterLinhasPagas.
  const novo = folha(maio.id, { eva: 5, ana: 111, bia: 222 }, dia(7))
  const fechada = {
    ...novo,
    ...limparReaberturaAoFechar(manterLinhasPagas(novo, anterior, new Set(['ana'])), anterior),
  }
  // eva stays at 5 because there is no paid line to return to, ana takes the new 111, bia goes
  // back to 200, and caio is appended with 300. The total is 5 + 111 + 200 + 300 = 616.
  expect(fechada.linhas.map(({ r }) => r.liquido)).toEqual([5, 111, 200, 300])
  expect(fechada).toMatchObject({ totalLiquidoCentavos: 616, totalCustoCentavos: 1232, reabertaEm: null })
  // Reading the history of a sheet that already stores its steps must not add the last closing
  // again. The second closing shows 616, the total after the paid lines were put back, not the
  // total of the raw new count.
  expect(
    historicoDaFolha(reaberta(fechada, dia(8))).map(({ tipo, liquidoCentavos }) => [tipo, liquidoCentavos]),
  ).toEqual([
    ['fechada', 600],
    ['reaberta', null],
    ['fechada', 616],
    ['reaberta', null],
  ])
  // The id carries the 17 digits of the closing instant, 2026-06-05T14:03:27.512Z, and not those
  // of the reopening or of the moment of storing.
  expect(versaoAntesDaReabertura(anterior, maio.id, 'Rui', dia(7))).toMatchObject({
    id: '2026-05__a__v20260605140327512',
    corpo: { linhas: maio.linhas, reaberturaMotivo: MOTIVO },
  })
})

test('a comparação põe primeiro a maior diferença, e quem saiu deve tudo', () => {
  // caio is missing now, so his net goes from 300 to 0. ana has the same net but a new overtime
  // item, which is enough to list her. bia is unchanged and eva was not in the closed sheet, so
  // neither gets a row; toMatchObject also checks the array length.
  const agora = [linha('ana', { liquido: 100, horaExtra: 9 }), linha('bia', { liquido: 200 }), linha('eva', {})]
  expect(compararFechadaComAgora(maio, agora)).toMatchObject([
    { funcionarioId: 'caio', diferenca: -300, verbas: [{ de: 300, para: 0 }] },
    { funcionarioId: 'ana', diferenca: 0, verbas: [{ rotulo: 'Hora extra', de: 0, para: 9 }] },
  ])
})

test('o mês reaberto é um buraco: não deposita FGTS e aparece ao lado dos nunca fechados', () => {
  // The sheets are given out of order on purpose, and the first and last months must still be
  // right. The reopened January counts for nothing, leaving two months of 26025 each, or 52050.
  const fechadas = [folha('2026-03', { ana: 1 }), folha('2025-12', { ana: 1 }), reaberta(folha('2026-01', { ana: 1 }))]
  expect(fgtsAcumulado(fechadas, 'ana')).toEqual({
    centavos: 52050,
    meses: 2,
    daPrimeira: '2025-12',
    daUltima: '2026-03',
  })
  // The scan starts at the oldest sheet, December 2025, and stops before the month asked for, so
  // May is not listed as missing. March is closed and appears in neither list.
  expect(mesesReabertosOuNuncaFechados(fechadas, '2026-05')).toEqual({
    reabertas: ['2026-01'],
    nuncaFechadas: ['2026-02', '2026-04'],
    desde: '2025-12',
  })
})

// The months paid elsewhere end where this system's closings begin for her company: a first
// closing in March leaves January and February. If her company has closed nothing, the limit is
// the month of pontoDesde, April. A sheet for all companies counts as her company's too. In the
// last case January belonged to company b, which was already closing here, so only February is
// left over.
test.each([
  ['a empresa fechou março, e ela chegou em abril', ['2026-03__a', '2026-04__a'], {}, ['2026-01', '2026-02']],
  ['a empresa ainda não fechou nenhum', ['2025-11__b'], {}, ['2026-01', '2026-02', '2026-03']],
  ['a folha fecha com todas as empresas', ['2026-02'], {}, ['2026-01']],
  [
    'em janeiro ela ainda era da outra, que já fechava aqui',
    ['2025-11__b', '2026-03__a'],
    { empresasAnteriores: [{ transferenciaId: 't', empresaId: 'b', ate: '2026-01', ultimoDia: '2026-01-31' }] },
    ['2026-02'],
  ],
])('os meses que outro sistema lhe pagou: %s', (_, fechados, resto, deFora) => {
  // An id without '__' gives undefined after the split, and the ?? turns it into null, the mark of
  // a sheet for all companies.
  const pagos = mesesPagosNoutroSistema(
    fechados.map(id => ({ id, competencia: id.slice(0, 7), empresaId: id.split('__')[1] ?? null })),
  )
  const ana = { empresaId: 'a', pontoDesde: '2026-04-10', ...resto }
  const meses = ['2026-01', '2026-02', '2026-03', '2026-04', '2026-05']
  expect(meses.filter(mes => pagos(ana, mes))).toEqual(deFora)
})

// Amounts are in centavos, so 300_00 reads R$ 300,00, and undefined drops the amount from the
// sentence. Two months are joined with "e", three in a row become a range with "a". The whitespace
// replacement is there because currency formatting may put a non-breaking space after R$.
test.each([
  [['2026-01', '2026-02'], 300_00, '01/2026 e 02/2026 foram pagos noutro sistema: a diferença deles (R$ 300,00) não'],
  [['2026-02'], undefined, '02/2026 foi pago noutro sistema: a diferença dele não'],
  [['2026-01', '2026-02', '2026-03'], undefined, '01/2026 a 03/2026 foram pagos noutro sistema: a diferença deles não'],
])('o aviso de %j com %s', (meses, centavos, texto) =>
  expect(avisoDosMesesPagosNoutroSistema(meses, centavos).replace(/\s/g, ' ')).toBe(
    `${texto} aparece na Prévia da Folha. Lance-a à mão.`,
  ),
)

const acerto = (natureza: Acerto['natureza'], naFolhaDe = '2026-07'): Acerto => ({
  ...{ funcionarioId: 'ana', empresaId: 'a', em: dia(9), valorCentavos: 100, vale: true },
  natureza,
  naFolhaDe,
})

// With no closed sheets both refunds can still be cancelled, and the message names both months.
// Once the June sheet is closed one of the two is out of reach, so the advice to cancel has to
// disappear.
test('quem recebeu imposto de volta em duas folhas só se reabre se as duas devoluções ainda se cancelam', () => {
  const devolvido = [acerto('estornoIrrfAnterior', '2026-07'), acerto('estornoIrrfAnterior', '2026-06')]
  const trava = (...fechadas: FolhaFechada[]) => travaDeReabrirQuemRecebeuDeVolta(devolvido, fechadas, '2026-07-20')
  expect(trava()).toContain('Cancele antes o lançamento na folha de 07/2026 e o lançamento na folha de 06/2026')
  expect(trava(folha('2026-06__a', { ana: 1 }))).not.toContain('Cancele')
})

test.each([
  ['lançada numa folha aberta', {}, [], true],
  ['lançada numa folha que já se pagou', {}, [folha('2026-07__a', { ana: 1 })], false],
  ['levada por um acerto de saída por pagar', { situacao: 'Pendente' }, [], true],
  ['levada por um acerto de saída que se pagou', { situacao: 'Paga' }, [], false],
])('só se manda cancelar a diferença que ainda se cancela: %s', (_, custo, fechadas, cancela) => {
  // The casts let the test give only the fields these cases need. An empty custo has no situacao,
  // so in the first two rows the outcome depends on the sheets alone.
  const noTermo = { situacao: 'confirmada', contas: { custo } } as Rescisao
  const acertos = new Map([['ana', [{ ...acerto('diferencaSalarial'), noTermo }]]])
  const contexto = { fechadas, hoje: '2026-07-20' }
  const plano = {
    escolhidos: null,
    pagas: new Map([['ana', linha('ana', {})]]),
    contexto,
  } as unknown as PlanoDoFechamento
  const trava = travaDaDiferencaSalarial(plano, [{ func: { id: 'ana', nome: 'Ana' } } as PessoaDaPrevia], acertos)
  // The block itself is expected in all four rows; what varies is whether it offers cancelling as
  // a way out. If no block came back, the optional calls would give undefined and the comparison
  // would fail.
  expect([trava?.includes('já foi paga ou lançada'), trava?.includes('ou cancele antes')]).toEqual([true, cancela])
})

test('as horas que chegaram depois das férias, já acertadas à parte, não se pagam outra vez por o mês se refazer', () => {
  const comFerias = (mediaDepoisCentavos: number | null, diferencaDeFerias: number) =>
    linha('ana', {
      diferencaDeFerias,
      ferias: { recibos: [{ feriasId: 'f', mediaDepoisCentavos }] } as ResultadoDaFolha['ferias'],
    }) as LinhaDaFolhaFechada
  // The paid line knows nothing of the late hours, while the rebuilt one brings 30,00 of them and
  // a holiday difference of 20,00.
  const [paga, refeita] = [comFerias(null, 0), comFerias(30_00, 20_00)]
  const contexto = { fechadas: [], hoje: '2026-07-20' }
  const plano = {
    escolhidos: new Set(['ana']),
    pagas: new Map([['ana', paga]]),
    contexto,
  } as unknown as PlanoDoFechamento
  const ferias = [{ id: 'f', valores: { mediaDepoisCentavos: 30_00 } }] as Ferias[]
  // Both ends of the same rule are checked together: closing again with the new line, and
  // reopening the person beforehand.
  const travas = (acertos: Acerto[], nova = refeita, antes = paga) => [
    !!travaDasHorasDasFerias(plano, [nova], new Map([['ana', acertos]])),
    !!travaDeReabrirQuemRecebeuAsHoras(acertos, antes, ferias, contexto),
  ]
  expect(travas([acerto('diferencaSalarial')])).toEqual([true, true])
  expect(travas([acerto('horaExtraAnterior')])).toEqual([false, false])
  // With the arguments swapped, the paid line already carries the hours and the new one adds none,
  // so nothing would be paid twice.
  expect(travas([acerto('diferencaSalarial')], paga, refeita)).toEqual([false, false])
})

/**
 * This CNPJ has 13 digits where 14 are needed, so the company counts as having none.
 */
const inicial = { id: 'x', nome: 'Grupo', cnpj: '1234567890123' }
const empresas = [
  inicial,
  { id: 'a', nome: 'Alfa', cnpj: '12.ABC.345/01DE-35' },
  { id: 'b', nome: 'Beta', cnpj: '11222333000181' },
  { id: 'c', nome: 'Parada', cnpj: '11222333000181', ativo: false },
]

test('o grupo lista as empresas ativas com CNPJ, também o de letras, e soma uma vez o fechamento de todas', () => {
  const resumo = (fechadas: FolhaFechada[]) => resumoDaFolhaDoGrupo({ empresas, fechadas, competencia: '2026-05' })
  expect(resumo([]).empresas.map(({ nome }) => nome)).toEqual(['Alfa', 'Beta'])
  // The sheet for all companies serves more than one of them but is added once: 3 + 1 people and
  // 600 + 9 = 609.
  expect(resumo([maio, folha('2026-05', { eva: 9 })])).toMatchObject({ fechadas: 3, pessoas: 4, liquidoCentavos: 609 })
  expect(avisoDaEmpresaSemCnpj(inicial, empresas)).toContain('Alfa (12.ABC.345/01DE-35); Beta (11.222.333/0001-81).')
})

test('falta fechar quem deve o mês e não o fechou; a sem CNPJ só conta se for a única', () => {
  const faltam = (doGrupo: typeof empresas, ...ids: string[]) =>
    empresasPorFechar(
      doGrupo,
      ids.map(id => folha(id, { eva: 9 })),
      '2026-05',
    ).map(({ nome }) => nome)
  // A closing for all companies settles Alfa and Beta at once, while a closing for a alone still
  // leaves Beta.
  expect([faltam(empresas), faltam(empresas, '2026-05__a'), faltam(empresas, '2026-05')]).toEqual([
    ['Alfa', 'Beta'],
    ['Beta'],
    [],
  ])
  expect(faltam([inicial])).toEqual(['Grupo'])
})

test('a empresa desativada no dia 4 de janeiro ainda deve dezembro, e janeiro só lhe fica se já o fechou', () => {
  // An earlier value holds up to and including ate, so this company was active through 3 January;
  // a null there counts as active.
  const anteriores = [{ campo: 'ativo', ate: '2027-01-03', valor: null }]
  const duas = [empresas[1]!, { ...empresas[2]!, ativo: false, anteriores }]
  const doMes = (competencia: string, fechadas: FolhaFechada[] = []) =>
    resumoDaFolhaDoGrupo({ empresas: duas, fechadas, competencia }).empresas.map(({ nome }) => nome)
  expect(['2026-12', '2027-01'].map(mes => doMes(mes))).toEqual([['Alfa', 'Beta'], ['Alfa']])
  expect(doMes('2027-01', [folha('2027-01__b', { eva: 9 })])).toEqual(['Alfa', 'Beta'])
  expect(temFolhaNoMes({ ativo: false, anteriores: [{ ...anteriores[0]!, ate: '2026-12-30' }] }, '2026-12')).toBe(true)
  const trava = (empresaId: string, doGrupo: object[]) =>
    travaDaEmpresa({ competencia: '2026-12', fechadas: [], empresaId, empresas: doGrupo as Empresa[] })
  // Both companies owe December, so a blank company is ambiguous. It is accepted below, where the
  // only other company is inactive.
  expect(trava('', duas)).toContain('QUAL empresa')
  expect(trava('b', duas)).toBeNull()
  expect(trava('', [empresas[1]!, empresas[3]!])).toBeNull()
})

// People all in one company need no breakdown, hence null. ' b' is counted together with 'b', the
// larger group comes first, and the blank id goes to the last part.
test.each([
  [['a', 'a'], null],
  [['a', 'b', ' b', ''], '4 pessoas = 2 Beta + 1 Alfa + 1 sem empresa no cadastro'],
])('a conta de pessoas de %j', (ids, frase) => {
  const pessoas = ids.map(empresaId => ({ empresaId }))
  expect(resumoDaContaDePessoas(ids.length, pessoasPorEmpresa(pessoas, empresas))).toBe(frase)
})

test('o que alguém já recebeu num dia só seu não se paga outra vez, reaberto o mês antes do novo dia dos outros', () => {
  const noDia5 = { em: '2026-05-05', centavos: 1000_00 }
  const reaberta = { dia: '2026-06-15', reabertaEm: '2026-06-14T15:00:00Z' }
  // The net of 1100,00 includes the 1000,00 of 5 May, so 100,00 was due on 23 May, before the
  // reopening of 14 June, and counts as received. These local names hide the helpers of the same
  // name.
  const linha = { ...reaberta, centavos: 1100_00, pagoAntes: [noDia5], diferencaEm: '2026-05-23' }
  const recebido = [noDia5, { em: '2026-05-23', centavos: 100_00 }]
  expect(oQueSePagouAntes('2026-06-23', linha)).toEqual({ pagoAntes: recebido })
  // A difference set for 20 June falls after the reopening, so it had not been paid yet and only
  // the first part remains.
  expect(oQueSePagouAntes('2026-06-23', { ...linha, diferencaEm: '2026-06-20' })).toEqual({ pagoAntes: [noDia5] })
})
