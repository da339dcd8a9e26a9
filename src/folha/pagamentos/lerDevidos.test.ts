/*
 * Checks, against a test database, what lerDevidos lists as owed around a period and what
 * devidoNoDia recognises in a payment. The records are written once, before the tests; the
 * readings become lines of text compared with exact lists, so an extra row fails as much as a
 * missing one. A name in brackets marks the row for everybody paid together, a bare id the row for
 * one person. The order of the tests matters: the last one writes another payroll into the same
 * database.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { beforeAll, expect, test } from 'vitest'
import type { Ler } from '@/data/leituras/colecoes'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { ADIANTAMENTO_COM_LINHAS } from '../adiantamento/adiantamentoGuardado'
import { DECIMO_COM_LINHAS } from '../decimo/decimoFechado'
import { COMPLEMENTAR_COM_LINHAS } from '../diferencas/folhaComplementar'
import { FOLHA_COM_LINHAS } from '../folhaFechada'
import { devidoNoDia } from './devidoNoDia'
import { type Devido, lerDevidos } from './lerDevidos'

const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor
const AMBIENTE = lerOrgIdAtual()!
const RAIZ = `orgs/${AMBIENTE}`
const lidas: string[] = []
/**
 * Notes each collection asked for, so that a test can tell what was read and not just what came
 * out.
 */
const ler = ((colecao: string, ...filtros: Filtro[]) => {
  lidas.push(colecao)
  return banco.buscar(`${RAIZ}/${colecao}`, { filtros })
}) as Ler

const NOVEMBRO = { competencia: '2026-11', empresaId: 'e1' }
/**
 * The same amount goes under three names, so one builder serves the advance, the complementary
 * payroll and the 13th.
 */
const daPessoa = (funcionarioId: string, centavos: number) => ({
  funcionarioId,
  funcionarioNome: funcionarioId,
  nome: funcionarioId,
  centavos,
  liquidoCentavos: centavos,
  primeiraParcelaCentavos: centavos,
})
/**
 * The flat amounts are zero here: the net has to come from r.liquido, less what pagoAntes already
 * paid.
 */
const daFolha = (id: string, liquido: number, pagoAntes?: object[]) => ({
  ...daPessoa(id, 0),
  r: { liquido, ...(pagoAntes && { pagoAntes }) },
})

/**
 * Caio's 500 is paid on two days, 400 on 12-01 and the other 100 on 12-11. The reopened advance
 * must leave no row in the lists.
 */
const FECHADOS: [typeof FOLHA_COM_LINHAS, string, object][] = [
  [
    ADIANTAMENTO_COM_LINHAS,
    'novembro',
    { ...NOVEMBRO, dataPagamento: '2026-11-20', totalCentavos: 3, linhas: [daPessoa('ana', 1), daPessoa('bia', 2)] },
  ],
  [ADIANTAMENTO_COM_LINHAS, 'reaberto', { ...NOVEMBRO, reabertoEm: 'ontem', dataPagamento: '2026-11-20', linhas: [] }],
  [
    FOLHA_COM_LINHAS,
    'novembro',
    {
      ...NOVEMBRO,
      pagamentoEm: '2026-12-04',
      totalLiquidoCentavos: 30,
      linhas: [daFolha('ana', 10), daFolha('bia', 20)],
    },
  ],
  [
    FOLHA_COM_LINHAS,
    'em-dois-dias',
    {
      ...NOVEMBRO,
      empresaId: 'e2',
      pagaDesde: '2026-12-01',
      pagamentoEm: '2026-12-11',
      totalLiquidoCentavos: 500,
      linhas: [daFolha('caio', 500, [{ em: '2026-12-01', centavos: 400 }])],
    },
  ],
  [
    COMPLEMENTAR_COM_LINHAS,
    'outubro',
    {
      ...NOVEMBRO,
      competencia: '2026-10',
      pagamentoEm: '2026-12-04',
      totalLiquidoCentavos: 7,
      linhas: [daPessoa('ana', 7)],
    },
  ],
  [
    DECIMO_COM_LINHAS,
    'primeira',
    {
      ano: 2026,
      parcela: 'primeira',
      empresaId: 'e1',
      situacao: 'fechada',
      pagamentoEm: '2026-11-30',
      totais: { primeiraParcelaCentavos: 300 },
      linhas: [daPessoa('ana', 100), daPessoa('bia', 200)],
    },
  ],
] as never

/**
 * Once sent, it is expected on the day of enviadoEm, 11-09, and not on that of data, 11-06.
 */
const DIARIA = { funcionarioId: 'ana', funcionarioNome: 'ana', data: '2026-11-06', valorCentavos: 220 }

beforeAll(async () => {
  for (const [forma, id, corpo] of FECHADOS)
    await banco.transacao(t => gravarComLinhas(t, AMBIENTE, forma, id, corpo as never))
  const ferias = { empresaId: 'e1', funcionarioId: 'ana', funcionarioNome: 'ana' }
  const valores = { liquidoCentavos: 1_000 }
  // The vacation still to be registered starts on 12-10 and is expected on 12-08, with the amount
  // in previa; the one without previa or valores gives no row. Among the daily rates, the one in
  // a_pagar gives none either, and the one sent on 10-09 is too old for the periods read below.
  const registros = {
    'ferias/pagas': { ...ferias, status: 'Paga', inicio: '2026-12-07', pagoEm: '2026-12-03', valores },
    'ferias/por-registrar': {
      ...ferias,
      status: 'Programada',
      inicio: '2026-12-10',
      previa: { liquidoCentavos: 2_000 },
    },
    'ferias/sem-recibo': { ...ferias, status: 'Programada', inicio: '2026-12-10' },
    'extras/enviada': { ...DIARIA, status: 'enviado', enviadoEm: '2026-11-09T13:00:00Z' },
    'extras/de-ha-muito': { ...DIARIA, status: 'enviado', enviadoEm: '2026-10-09T13:00:00Z' },
    'extras/por-enviar': { ...DIARIA, status: 'a_pagar' },
    'funcionarios/davi': { nome: 'davi', empresaId: 'e1' },
    'rescisoes/davi': {
      funcionarioId: 'davi',
      situacao: 'confirmada',
      dtDeslig: '2026-11-25',
      origem: { calculo: { desligamento: '2026-11-25' } },
      termo: { liquidoCentavos: 5_000 },
    },
  }
  for (const [caminho, dados] of Object.entries(registros)) await banco.gravar(`${RAIZ}/${caminho}`, dados)
})

const resumo = (devidos: readonly Devido[]) =>
  devidos.map(({ oQue, funcionarioId, nome, em, centavos }) =>
    [oQue, funcionarioId ?? `(${nome})`, em.slice(5), centavos].join(' '),
  )

const DE_TODOS = [
  'adiantamento (2 pessoas) 11-20 3',
  'salario (2 pessoas) 12-04 30',
  'salario (caio) 12-01 400',
  'salario (caio) 12-11 100',
  'decimo (2 pessoas) 11-30 300',
  'ferias (ana) 12-03 1000',
  'ferias (ana) 12-08 2000',
  'rescisao (davi) 12-04 5000',
]
const DA_ANA = [
  'adiantamento ana 11-20 1',
  'salario ana 12-04 10',
  'complementar ana 12-04 7',
  'decimo ana 11-30 100',
  'ferias ana 12-03 1000',
  'ferias ana 12-08 2000',
  'diaria ana 11-09 220',
]

test('o que se devia às pessoas em volta de um extrato, a cada uma e a todas juntas', async () => {
  const periodo = { de: '2026-11-21', ate: '2026-12-10' }
  const [todos, daAna, juntos, deDez, deCem] = await Promise.all([
    lerDevidos(ler, periodo),
    lerDevidos(ler, periodo, 'ana'),
    lerDevidos(ler, periodo, null),
    lerDevidos(ler, periodo, { centavos: 10 }),
    lerDevidos(ler, periodo, { centavos: 100 }),
  ])
  const outros = [
    'adiantamento bia 11-20 2',
    'salario bia 12-04 20',
    'salario caio 12-01 400',
    'salario caio 12-11 100',
  ]
  const doFim = ['decimo bia 11-30 200', 'rescisao davi 12-04 5000']
  const complementar = ['complementar (ana) 12-04 7']
  expect(resumo(todos).sort()).toEqual([...DE_TODOS, ...complementar, ...DA_ANA, ...outros, ...doFim].sort())
  // Only the reading without a third argument names her here; the others give the count.
  const semNome = ['complementar (1 pessoa) 12-04 7']
  expect(resumo(daAna).sort()).toEqual([...DE_TODOS, ...semNome, ...DA_ANA].sort())
  expect(resumo(juntos).sort()).toEqual([...DE_TODOS, ...semNome].sort())
  // An amount adds, to the rows for everybody, just the people owed exactly that.
  expect(resumo(deDez).sort()).toEqual([...DE_TODOS, ...semNome, 'salario ana 12-04 10'].sort())
  // Caio's 100 is what is left of his 500: the match is by what falls on each day, not by the
  // whole net.
  expect(resumo(deCem).sort()).toEqual(
    [...DE_TODOS, ...semNome, 'decimo ana 11-30 100', 'salario caio 12-11 100'].sort(),
  )
})

test('para uma linha sem nome não se leem as linhas das folhas', async () => {
  // The test before this one has already filled it.
  lidas.length = 0
  await lerDevidos(ler, { de: '2026-11-21', ate: '2026-11-21' }, null)
  expect(lidas.filter(colecao => colecao.endsWith('_linhas'))).toEqual([])
})

// The salary is due on 12-04: 12-01 and 12-14 are accepted, 11-30 is not. The daily rate was sent
// on 11-09, so 12-09, 30 days on, still matches and 12-10 no longer does. Bia's 20 is not
// recognised as Ana's, because the person is part of the key.
test.each([
  ['no dia', '2026-12-04', 10, 'ana', ['salario']],
  ['três dias antes', '2026-12-01', 10, 'ana', ['salario']],
  ['quatro dias antes', '2026-11-30', 10, 'ana', []],
  ['dez dias depois', '2026-12-14', 10, 'ana', ['salario']],
  ['a diária que se mandou pagar há um mês', '2026-12-09', 220, 'ana', ['diaria']],
  ['a de há mais tempo', '2026-12-10', 220, 'ana', []],
  ['o de outra pessoa', '2026-12-04', 20, 'ana', []],
  ['o de todos', '2026-12-04', 30, null, ['salario']],
  ['um centavo a mais', '2026-12-04', 31, null, []],
])(
  'reconhece-se um pagamento pela pessoa, pelo dia e pelo centavo: %s',
  async (_, data, centavos, funcionarioId, quais) => {
    const devidos = await lerDevidos(ler, { de: data, ate: data })
    // With a null person the key is "/30", which only a row without funcionarioId can have.
    expect(devidoNoDia(devidos)({ data, centavos, funcionarioId }).map(({ oQue }) => oQue)).toEqual(quais)
  },
)

test('a diferença que uma pessoa recebeu sozinha, meses depois dos outros, também se reconhece', async () => {
  const daAna = daFolha('ana', 310, [{ em: '2026-12-04', centavos: 10 }])
  // Ana's net is 310, of which 10 was paid on 12-04; the other 300 falls on diferencaEm.
  const linhas = [daFolha('bia', 20), { ...daAna, r: { ...daAna.r, diferencaEm: '2027-01-12' } }]
  const folha = { ...NOVEMBRO, empresaId: 'e3', pagamentoEm: '2026-12-04', pagaAte: '2027-01-12', linhas }
  // Written here and not in FECHADOS, so that it is not yet there when the exact lists above are
  // compared.
  await banco.transacao(t => gravarComLinhas(t, AMBIENTE, FOLHA_COM_LINHAS, 'com-diferenca', folha as never))
  // Not sorted before comparing: the person's row has to come ahead of the one for everybody.
  for (const soDe of [undefined, 'ana'])
    expect(resumo(await lerDevidos(ler, { de: '2027-01-12', ate: '2027-01-13' }, soDe))).toEqual([
      'salario ana 01-12 300',
      'salario (ana) 01-12 300',
    ])
})
