/*
 * Runs payroll calculations on small in-memory collections and compares the results with exact
 * values in centavos. Builders such as `lancado`, `faltou`, `guardado` and `era` make raw rows,
 * `contextoDe` turns them into a calculation context, and `conta` calculates the first employee
 * while checking that the sums close. Tests about a month already paid work in two steps: they
 * freeze a line from a context without a closing, store it with `guardado`, then build a second
 * context with today's data and ask `diferencasDaLinha` what is still owed. The later tests run
 * the whole month through `calcularMes` or `calcularMesDeUmaVez` and read the findings of
 * `checkupDoMes`. The builders return plain objects that are joined by spreading, so a collection
 * given twice is replaced by the last one, not merged.
 */
import { describe, expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { convencao, ligadas, SINDICATOS } from '@/convencoes/regua/paraTestes'
import { baseComPublicadas, fonteDaBase } from '@/data/base/fonte'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, diaDaSemana, diasDoMes, type Mes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { linhaDoDecimoFechado } from '../decimo/decimoFechado'
import type { Acerto, Acertos } from '../diferencas/acertos'
import { NO_AJUSTE_ANUAL } from '../diferencas/devolucaoDoImposto'
import { irrfAMais, irrfPelaFicha } from '../diferencas/irrfAMais'
import { linhaComplementarDaPessoa } from '../diferencas/linhaComplementarDaPessoa'
import { deveAParte, diferencasDaLinha } from '../diferencas/mudancasDepoisDoPagamento'
import type { FolhaComplementar } from '../diferencas/tipos'
import { type LinhaAFechar, montarFolhaFechada } from '../fechamento/montarFolhaFechada'
import { comoLinha, linhaDaPessoaReaberta, refazerLinhaPaga } from '../fechamento/planoDoFechamento'
import { reciboDeFerias, valoresCongeladosDasFerias } from '../ferias/recibo'
import { FOLHA_COM_LINHAS, type FolhaFechada, type LinhaDaFolhaFechada } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import { checkupDoMes } from '../previa/checkupDoMes'
import { pontosAConferir } from '../previa/lista/linhasDaPrevia'
import { comoFoiCalculado } from '../previa/pessoa/comoFoiCalculado'
import { calcularMes, calcularMesDeUmaVez, type LinhaDoMes } from './calcularMes'
import { contextoDoAcervo } from './contextoDoAcervo'
import { estimativaRetroativaDeRisco } from './estimativaRetroativaDeRisco'
import { resultadoDeTeste } from './paraTestes'
import { calcularPessoaDaPrevia, comSalario } from './pessoaDaPrevia'
import { adiantamentoPedido, somasFecham } from './resultado'
import { resumoDoResultado } from './resumoDoResultado'
import type { ResultadoDaFolha } from './tipos'

/**
 * Every expectation built on this record depends on its two amounts: 30% of 250240 is 75072, and
 * together they make 325312, the monthly remuneration from which many figures below come. One day
 * of it is 325312 / 30, or 10844 after rounding. Changing the salary or the flag here shifts
 * results in tests that never mention them.
 */
const ANA: Funcionario = {
  id: 'ana',
  nome: 'Ana',
  empresaId: 'e1',
  admissao: '2024-03-04',
  vinculo: 'CLT - Prazo Indeterminado',
  salarioCentavos: 250240,
  adicionalPericulosidade: true,
}

/**
 * Keys are collection names as the context builder asks for them, and values are loose objects.
 * Rows therefore need only the fields a case depends on, and malformed data can be passed on
 * purpose.
 */
type Colecoes = Record<string, object[]>

/**
 * `ficha` is laid over ANA, so a case states just what differs from her. The date of `hoje` is
 * fixed in February 2027, after the months most cases calculate, which keeps results independent
 * of the clock and makes 2026 a past year for anything that looks at today.
 */
function contextoDe(ficha: Partial<Funcionario> = {}, colecoes: Colecoes = {}, competencia = '2026-11') {
  // `colecoes` is spread last, so a case that passes `empresas` or `funcionarios` replaces the
  // default list entirely. In that situation the `ficha` argument has no effect on the employees,
  // because the list that contained it is gone.
  const todas: Colecoes = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [{ ...ANA, ...ficha }],
    ...colecoes,
  }
  // A collection nobody supplied reads as empty instead of failing. Each row gets its position as
  // `id`, but the row is spread afterwards, so an `id` of its own wins; rows that others refer to,
  // such as posts and closings, must bring one.
  const acervo = <T>(colecao: string) => (todas[colecao] ?? []).map((dados, i) => ({ id: `${i}`, ...dados }) as T)
  return contextoDoAcervo(acervo, { competencia, empresaId: 'e1', hoje: '2027-02-10' })
}

/** Toda conta deste arquivo passa pelas somas, e a explicação dela tem de dar o líquido. */
function conta(...argumentos: Parameters<typeof contextoDe>) {
  // Takes the same three arguments as `contextoDe` and calculates the first employee in the
  // context. Employees the context leaves out are not there to be taken, so a case where the
  // person belongs to another company in that month cannot go through here.
  const contexto = contextoDe(...argumentos)
  const pessoa = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
  // Checked before any case looks at its own figures, so a result whose earnings, discounts and
  // net do not add up fails even when the fields the case lists happen to match.
  expect(somasFecham(pessoa.r)).toBe(true)
  // The steps shown to explain a calculation are signed amounts, and adding them all from zero
  // must give the net pay exactly. A new earning or discount that changes the net without a step
  // of its own breaks this for every case that uses it. The same result is passed as `agora`, so
  // nothing differs between what was calculated and what is current.
  expect(comoFoiCalculado({ ...pessoa, agora: pessoa }).reduce((soma, { centavos }) => soma + centavos, 0)).toBe(
    pessoa.r.liquido,
  )
  return pessoa.r
}

/**
 * Ties a row to Ana by her id. It is spread first in most rows, so a later field can still
 * override it, and a case that gives the employee another id leaves these rows pointing at nobody.
 */
const dela = { funcionarioId: 'ana' }
/**
 * Each pair becomes an active entry for November 2026. `resto` is spread last, so a case can
 * change the month, the status or the company. The amount defaults to zero because entries
 * measured in time give `quantidadeMinutos` instead: 210 minutes is the 3:30 of overtime used
 * below.
 */
const lancado = (...lancamentos: [natureza: string, resto: object][]) => ({
  lancamentos_previa: lancamentos.map(([natureza, resto]) => ({
    ...dela,
    natureza,
    competencia: '2026-11',
    situacao: 'ativo',
    valorCentavos: 0,
    ...resto,
  })),
})
/**
 * One absence row per date, and an empty list when called with none. The result holds the
 * `ocorrencias` key, the same one `atestado` fills, so spreading both into one object keeps only
 * the later of the two.
 */
const faltou = (...dias: Dia[]) => ({ ocorrencias: dias.map(data => ({ ...dela, data, status: 'Falta' })) })
/**
 * A certificate needs two rows that agree on person and first day: the occurrence with its period,
 * and the detail with the reason. Both dates are inclusive, so from 25 October to 8 November is 15
 * days.
 */
const atestado = (data: Dia, dataFim: Dia) => ({
  ocorrencias: [{ ...dela, data, dataFim, status: 'Atestado' }],
  ocorrencias_detalhe: [{ ...dela, data, motivo: 'atestado' }],
})
/**
 * Builds a stored closing as two collections, the header and one row per line, tied by
 * `registroId` and `versao`. The header declares how many lines to expect, and a header whose
 * lines are absent makes the context throw, as a later test shows. `id` and `empresaId` come after
 * the header fields, so the caller cannot override them here; cases about another company change
 * the header after it is built.
 */
const guardado = (colecao: string, cabecalho: { competencia: string } & Record<string, unknown>, linhas: object[]) => {
  // The key is the month plus the company. A different month for the same company therefore gives
  // a different record, while two closings of the same month would share one key.
  const id = `${cabecalho.competencia}__e1`
  return {
    [colecao]: [{ ...cabecalho, id, empresaId: 'e1', linhasGuardadas: { versao: 'v', total: linhas.length } }],
    [`${colecao}_linhas`]: linhas.map(linha => ({
      registroId: id,
      versao: 'v',
      competencia: cabecalho.competencia,
      linha,
    })),
  }
}

// The reference case that later figures are compared with. 250240 plus 75072 is 325312; less 27897
// of INSS and no income tax leaves 297415. FGTS is 8%, 26024.96 rounded to 26025. The tax month is
// December because November's pay is taxed in the month it is paid.
test('o vigilante com periculosidade e mais nada', () =>
  expect(conta()).toMatchObject({
    periculosidade: 75072,
    inss: 27897,
    irrf: 0,
    fgts: 26025,
    liquido: 297415,
    competenciaIrrf: '2026-12',
  }))

/**
 * Switches off the hazard pay of the record, leaving the salary alone. With a salary of R$
 * 3.000,00 each day is then worth R$ 100,00, which makes most expected values countable by hand.
 */
const SIMPLES = { adicionalPericulosidade: false }
/**
 * One child, aged six in November 2026, which is enough for one family quota. Whether the quota is
 * paid still depends on the monthly earnings: Ana's default pay passes the ceiling, so cases that
 * want it also lower the salary.
 */
const FILHO = { filhosSalarioFamilia: [{ nascimento: '2020-01-01' }] }
/**
 * The current salary and the `muda` of the last change must agree, while `antes` supplies the
 * amount for the days before it. In a full month this gives 15 days at R$ 2.000,00 and 15 at R$
 * 3.000,00: 1.000,00 plus 1.500,00, or R$ 2.500,00.
 */
const AUMENTO_NO_DIA_16: Partial<Funcionario> = {
  salarioCentavos: 300_000,
  vigenciasContratuais: [
    {
      aPartirDe: '2026-11-16',
      motivo: 'outro',
      em: 'x',
      antes: { salarioCentavos: 200_000 },
      muda: { salarioCentavos: 300_000 },
    },
  ],
}
/** No dia 21; só o banco tem periculosidade. */
const mudouDePosto = (de: string, para: string) => ({
  postos: [
    { id: 'banco', nome: 'Banco' },
    { id: 'sede', nome: 'Sede' },
  ],
  postos_risco: [{ id: 'banco', adicionalPericulosidade: true }],
  escalas: [
    { ...dela, postoId: de, status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2026-11-21' } },
    { ...dela, postoId: para, status: 'Ativo', criadoEm: new Date('2026-11-21T12:00:00Z') },
  ],
})
/**
 * Returns the list for the `ferias` key, with both dates inclusive. The base is the monthly
 * remuneration the receipt used, which may be lower than today's salary; that gap is what produces
 * a vacation difference. `valores` comes last and can add averages, discounts or the calculation
 * date.
 */
const feriasPagas = (inicio: Dia, fim: Dia, remuneracaoBaseCentavos: number, valores: object = {}) => [
  { ...dela, inicio, fim, status: 'Paga', valores: { remuneracaoBaseCentavos, porCompetencia: [], ...valores } },
]
/** O recibo levou R$ 100,00 do empréstimo de R$ 400,00. */
const emprestimoPelaMetade = {
  descontos: [{ competencia: '2026-11', valorCentavos: 100_00 }],
  descontosQueNaoCouberam: [{ competencia: '2026-11', valorCentavos: 300_00 }],
}

/**
 * Records that a field held `valor` up to and including `ate`; from the next day the current value
 * of the object applies. `campo` can be a path, as with the fares of the transport voucher. The
 * result holds the whole `anteriores` list, so spreading two of these into one object keeps only
 * the second.
 */
const era = (campo: string, ate: Dia, valor: unknown) => ({ anteriores: [{ campo, ate, valor }] })

// Salário de R$ 3.000,00; só o banco tem periculosidade.
test.each<[string, object, Partial<Funcionario>, number[]]>([
  [
    'mudou de posto em 2 de dezembro',
    { postoId: 'sede', ...era('postoId', '2026-12-01', 'banco') },
    {},
    [90_000, 3000],
  ],
  ['nunca saiu do banco', { postoId: 'banco' }, {}, [90_000, 90_000]],
  [
    'só mudou de posto e de adicional no dia 31, que é do último avo, como no salário',
    { postoId: 'sede', ...era('postoId', '2026-12-30', 'banco') },
    { opcaoAdicional: 'periculosidade', ...era('opcaoAdicional', '2026-12-30', null) },
    [90_000, 87_000],
  ],
  [
    'passou a recebê-la pela ficha no dia 31 de dezembro',
    { postoId: 'sede' },
    { adicionalPericulosidade: true, ...era('adicionalPericulosidade', '2026-12-30', null) },
    [0, 3000],
  ],
  [
    'saiu em 30 de dezembro, e a ficha mudou no dia seguinte',
    { postoId: 'sede' },
    { desligamentoEm: '2026-12-30', ...era('adicionalPericulosidade', '2026-12-30', true) },
    [90_000, 90_000],
  ],
  [
    'só a recebe pela ficha, desde 1º de dezembro',
    { postoId: 'sede' },
    { adicionalPericulosidade: true, ...era('adicionalPericulosidade', '2026-11-30', null) },
    [0, 90_000],
  ],
  [
    'só a recebe pela ficha, desde 15 de dezembro',
    { postoId: 'sede' },
    { adicionalPericulosidade: true, ...era('adicionalPericulosidade', '2026-12-14', null) },
    [0, 48_000],
  ],
  [
    'mudou de posto no dia 11 de dezembro, e no dia 21 passou a recebê-la pela ficha',
    { postoId: 'sede', ...era('postoId', '2026-12-10', 'banco') },
    { adicionalPericulosidade: true, ...era('adicionalPericulosidade', '2026-12-20', false) },
    [90_000, 60_000],
  ],
  [
    'foi promovida em 16 de dezembro, de R$ 2.000,00, e com o salário passou a recebê-la',
    { postoId: 'sede' },
    {
      adicionalPericulosidade: true,
      ...era('adicionalPericulosidade', '2026-12-15', false),
      vigenciasContratuais: [
        {
          aPartirDe: '2026-12-16',
          motivo: 'promocao',
          em: 'x',
          antes: { salarioCentavos: 200_000 },
          muda: { salarioCentavos: 300_000 },
        },
      ],
    },
    [0, 45_000],
  ],
  [
    'saiu em 10 de dezembro, e a ficha mudou depois',
    { postoId: 'sede' },
    { desligamentoEm: '2026-12-10', ...era('adicionalPericulosidade', '2026-12-12', true) },
    [90_000, 30_000],
  ],
])('em novembro e em dezembro, quem %s', (_, lotacao, ficha, esperada) => {
  // Posts and their risk come from the move helper, but its two assignments are replaced by a
  // single one with its own history. The post change then has to be read from `anteriores`, not
  // from an old assignment that ended.
  const colecoes = { ...mudouDePosto('banco', 'sede'), escalas: [{ ...dela, status: 'Ativo', ...lotacao }] }
  const daAna = { ...SIMPLES, salarioCentavos: 300_000, ...ficha }
  // Hazard pay on R$ 3.000,00 is R$ 900,00 a month, or R$ 30,00 per day. Leaving the bank on 2
  // December leaves one day there: 3000. Moving on the 11th and getting it from the record on the
  // 21st gives 10 days plus 10 days: 60000. The 31st falls in the thirtieth share, so a change on
  // that day moves exactly one share, as in 29 times 3000, or 87000.
  expect(['2026-11', '2026-12'].map(mes => conta(daAna, colecoes, mes).periculosidade)).toEqual(esperada)
})

/**
 * The bank applies up to the 30th and the head office just on the 31st. A 31-day month is still
 * paid in thirty shares, and the last one goes to the post of the 31st, which gives 29 and 1.
 */
const noDia31 = { ...dela, postoId: 'sede', status: 'Ativo', ...era('postoId', '2026-12-30', 'banco') }
test.each<[string, Colecoes, string, object[] | undefined]>([
  [
    'mudou no dia 21',
    mudouDePosto('banco', 'sede'),
    '2026-11',
    [
      { postoId: 'banco', dias: 20 },
      { postoId: 'sede', dias: 10 },
    ],
  ],
  ['mudou no mês anterior', mudouDePosto('banco', 'sede'), '2026-12', undefined],
  [
    'mudou no dia 31',
    { escalas: [noDia31] },
    '2026-12',
    [
      { postoId: 'banco', dias: 29 },
      { postoId: 'sede', dias: 1 },
    ],
  ],
])(
  'a linha de quem %s guarda os dias de cada posto, e quem se reabre sozinho fica com os pagos',
  (_, colecoes, mes, postos) => {
    const contexto = contextoDe(SIMPLES, colecoes, mes)
    const pessoa = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
    // Passes one line through the same closing step that a whole payroll uses and takes the frozen
    // result. Comparing two lines frozen this way shows differences in content, not differences
    // between a live line and a stored one.
    const congelar = (linha: LinhaAFechar) =>
      montarFolhaFechada({ competencia: mes, fechadaPor: 'Rosa', fechadaEm: 'x', linhas: [linha] }).linhas[0]!
    const paga = congelar(comoLinha(pessoa))
    expect(paga).toMatchObject({ postoId: 'sede' })
    // The days per post are kept just when the month had more than one. For a single post the
    // field stays undefined, and `postoId` alone says where the person was.
    expect(paga.postos).toEqual(postos)
    // Stands for a calculation made today that places the person somewhere else for the whole
    // month. Reopening the person must ignore it and give back the post and the days that were
    // paid, or the cost of a closed month would move to another post.
    const depois = { ...pessoa, postoId: 'outro', postos: [{ postoId: 'outro', dias: 30 }] }
    expect(congelar(linhaDaPessoaReaberta(contexto, depois, paga))).toEqual(paga)
  },
)

test.each<[string, object, number, Partial<Funcionario>?]>([
  ['começou no dia 1º', { adicionalPericulosidade: true, vigenteDe: '2026-11-01' }, 900_00],
  ['começou no dia 16', { adicionalPericulosidade: true, vigenteDe: '2026-11-16' }, 450_00],
  [
    'começou no dia 21, de quem entrou no 11',
    { adicionalPericulosidade: true, vigenteDe: '2026-11-21' },
    300_00,
    { admissao: '2026-11-11' },
  ],
  [
    'acabou no dia 10',
    { vigenteDe: '2026-11-11', historico: [{ adicionalPericulosidade: true, vigenteAte: '2026-11-10' }] },
    300_00,
  ],
])('a periculosidade do posto que %s paga-se pelos dias dela', (_, risco, esperada, ficha) => {
  const colecoes = {
    postos: [{ id: 'banco', nome: 'Banco' }],
    postos_risco: [{ id: 'banco', ...risco }],
    escalas: [{ ...dela, postoId: 'banco', status: 'Ativo' }],
  }
  // Counts R$ 30,00 for each day on which the post carried the risk and the person was employed.
  // Starting on the 16th gives 15 days, or R$ 450,00; starting on the 21st for someone admitted on
  // the 11th gives 10 days, or R$ 300,00, so the admission does not stretch or shrink the value of
  // a day.
  expect(conta({ ...SIMPLES, salarioCentavos: 300_000, ...ficha }, colecoes).periculosidade).toBe(esperada)
})

test.each<[string, object, [de: Dia, ate: Dia], number]>([
  ['a periculosidade só começou no dia 16', { adicionalPericulosidade: true }, ['2026-11-19', '2026-11-22'], 520_00],
  ['nenhum dos que ficam a tem', { adicionalPericulosidade: true }, ['2026-11-16', '2026-11-30'], 1950_00],
  ['a insalubridade só começou no dia 16', { insalubridadePct: 20 }, ['2026-11-16', '2026-11-30'], 1662_10],
])(
  'a licença registrada, ou desfeita, depois de pago o mês vale o que os dias dela renderam: %s',
  (_, risco, [inicio, fim], valorCentavos) => {
    // The risk begins in the middle of the month, so a day's value depends on its date. Leave from
    // the 19th to the 22nd takes four days at R$ 130,00, or R$ 520,00. With 20% for unhealthy
    // work, worth R$ 324,20 a month, the second half takes 15 times R$ 100,00 plus R$ 162,10, or
    // R$ 1.662,10.
    const colecoes = {
      postos: [{ id: 'banco', nome: 'Banco' }],
      postos_risco: [{ id: 'banco', ...risco, vigenteDe: '2026-11-16' }],
      escalas: [{ ...dela, postoId: 'banco', status: 'Ativo' }],
    }
    const licenca = { ...dela, motivo: 'licenca-nao-remunerada', inicio, fim, fimBusca: fim }
    const comLicenca = { ...colecoes, escalas_zeradas: [licenca] }
    const ficha = { ...SIMPLES, salarioCentavos: 300_000 }
    // Pays the month with the data of `antes`, stores that line as the closing, then compares it
    // with the data of `depois`. The first context has no closing in it, so the paid line comes
    // from a live calculation.
    const propostas = (antes: Colecoes, depois: Colecoes) => {
      const pago = contextoDe(ficha, antes)
      const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
      const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
      const hoje = contextoDe(ficha, { ...depois, ...fechada })
      return diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha).propostas
    }
    expect(propostas(colecoes, comLicenca)).toMatchObject([{ natureza: 'afastamentoAnterior', valorCentavos }])
    // The same pair in the opposite order: leave that was deducted and later withdrawn returns
    // exactly the amount that recording it late would have taken. If the two directions priced a
    // day differently, correcting and undoing would leave a remainder.
    expect(propostas(comLicenca, colecoes)).toMatchObject([{ natureza: 'estornoAfastamentoAnterior', valorCentavos }])
  },
)

/**
 * Four days of unpaid leave, both ends included. `fimBusca` repeats the end date here; open-ended
 * leave in other cases has a null `fim` and a far-future `fimBusca` instead.
 */
const LICENCA_DO_5_AO_8 = {
  escalas_zeradas: [
    { ...dela, motivo: 'licenca-nao-remunerada', inicio: '2026-11-05', fim: '2026-11-08', fimBusca: '2026-11-08' },
  ],
}
/**
 * A day job of eight hours net of the break, at a post whose risk rows are given by the case.
 * `registroExterno` covers all of November so that scheduled days without punches count as worked
 * and do not turn into absences that would disturb the expected differences. Calling it with no
 * argument gives a post without risk.
 */
const naDoca = (...riscos: object[]) => ({
  escalas: [
    {
      ...dela,
      postoId: 'doca',
      status: 'Ativo',
      tipoJornada: '5x2',
      horaEntrada: '08:00',
      horaSaida: '17:00',
      intervaloMin: 60,
      registroExterno: [{ inicio: '2026-11-01', fim: '2026-11-30' }],
    },
  ],
  postos: [{ id: 'doca', nome: 'Doca' }],
  postos_risco: riscos.map(risco => ({ id: 'doca', ...risco })),
})
/**
 * The punches add up to 13 hours against the 8 of the schedule, so the day has 5 hours of
 * overtime. The amount of that overtime depends on the hazard pay, which is what the case using it
 * looks at.
 */
const COM_EXTRAS = { ...naDoca(), pontos: batidasDoTexto('E08:00 A12:00 R13:00 S22:00', '2026-11-04') }
const COM_PERICULOSIDADE = { adicionalPericulosidade: true }
const INSALUBRE = { insalubridadePct: 20 }
/**
 * The top level holds the rate in force from the 16th, and the history holds the rate up to the
 * 15th. Half a month at 20% is worth R$ 162,10.
 */
const ATE_O_DIA_15 = {
  insalubridadePct: 0,
  vigenteDe: '2026-11-16',
  historico: [{ ...INSALUBRE, vigenteAte: '2026-11-15' }],
}

test.each<[string, [object, Colecoes], [object, Colecoes], propostas: [string, number][], outras: number[]]>([
  [
    'a periculosidade tirada desde o dia 16, com uma licença de quatro dias',
    [COM_PERICULOSIDADE, {}],
    [era('adicionalPericulosidade', '2026-11-15', true), LICENCA_DO_5_AO_8],
    [['afastamentoAnterior', 520_00]],
    [-450_00],
  ],
  [
    'a periculosidade posta desde o dia 16, com a licença desfeita',
    [{}, LICENCA_DO_5_AO_8],
    [{ ...COM_PERICULOSIDADE, ...era('adicionalPericulosidade', '2026-11-15', false) }, {}],
    [['estornoAfastamentoAnterior', 400_00]],
    [450_00],
  ],
  [
    'a insalubridade do posto tirada desde o dia 16, com a licença',
    [{}, naDoca(INSALUBRE)],
    [{}, { ...naDoca(ATE_O_DIA_15), ...LICENCA_DO_5_AO_8 }],
    [['afastamentoAnterior', 443_23]],
    [-162_10],
  ],
  [
    'a periculosidade tirada a quem fez horas extras',
    [COM_PERICULOSIDADE, COM_EXTRAS],
    [{}, COM_EXTRAS],
    [],
    [-900_00, -40_01],
  ],
])('num mês já pago, ninguém paga sem que se decida %s', (_, antes, depois, propostas, outras) => {
  // Builds the contexts before and after from the same base record, so only what a case puts in
  // its pair can differ. The closing is optional because the paid line has to be calculated before
  // there is one.
  const contexto = ([ficha, colecoes]: typeof antes, fechada: Colecoes = {}) =>
    contextoDe({ ...SIMPLES, salarioCentavos: 300_000, ...ficha }, { ...colecoes, ...fechada })
  const pago = contexto(antes)
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const hoje = contexto(
    depois,
    guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha]),
  )
  const achado = diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)
  // Leave is proposed at what was paid for those days, while a change in the risk pay waits for a
  // decision. In the first case four days at R$ 130,00 give R$ 520,00; with the leave undone and
  // no risk pay on those days, four at R$ 100,00 give R$ 400,00. At the dock it is 4/30 of R$
  // 3.324,20, or R$ 443,23.
  expect(achado.propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos])).toEqual(propostas)
  // Signed, so a negative number means the person was paid more than today's data gives. Losing
  // hazard pay costs R$ 900,00 and also lowers what was calculated on it: five hours at time and a
  // half on R$ 900,00 / 220 are R$ 30,68, and the paid rest on them R$ 9,33, together R$ 40,01.
  expect(achado.outras.map(({ de, para }) => para - de)).toEqual(outras)
})

const NA_SEDE = { ...dela, postoId: 'sede', status: 'Ativo' }
/**
 * One journey a day, so the fare is also the daily cost. In November, 19 working days at R$ 6,00
 * give R$ 114,00, which is under 6% of R$ 3.000,00; at R$ 18,00 the cost passes that limit and the
 * discount stops at R$ 180,00.
 */
const rota = (tarifaCentavos: number) => [{ id: 't', descricao: '', tarifaCentavos, viagensDia: 1 }]

// O cadastro mudou em dezembro. Em novembro há dois feriados em dias de semana.
test.each<[string, (r: ResultadoDaFolha) => number, Partial<Funcionario>, Colecoes, number[]]>([
  [
    'o FAP da empresa',
    r => r.inssPatronal,
    { salarioCentavos: 200_000 },
    {
      empresas: [
        {
          id: 'e1',
          regimeTributario: 'presumido',
          cnaePreponderante: '8011101',
          fap: 2,
          ...era('fap', '2026-11-30', 1),
        },
      ],
    },
    [57_600, 63_600],
  ],
  [
    'o piso do cargo, de que sai a insalubridade',
    r => r.insalubridade,
    { cargo: 'Zelador', insalubridadePct: 20 },
    {
      config: [
        {
          id: 'dp',
          risco: { baseInsalubridade: 'piso-categoria' },
          cargos: [
            { nome: 'Zelador', salarioBaseCentavos: 260_000, ...era('salarioBaseCentavos', '2026-11-30', 200_000) },
          ],
        },
      ],
    },
    [40_000, 52_000],
  ],
  [
    'a rota do vale, de R$ 6,00 para R$ 18,00',
    r => r.descontoVT,
    {
      salarioCentavos: 300_000,
      usaVT: true,
      valeTransporte: { trechos: rota(1800) as never },
      ...era('valeTransporte.trechos', '2026-11-30', rota(600)),
    },
    { escalas: [{ ...NA_SEDE, tipoJornada: '5x2', registroExterno: [{ inicio: '2026-11-01', fim: '2026-12-31' }] }] },
    [11_400, 18_000],
  ],
  [
    'o posto, que já não fecha nos feriados; de dezembro não há ponto',
    r => r.descontoFaltas,
    { salarioCentavos: 300_000, pontoDesde: '2026-11-01' },
    {
      postos: [{ id: 'sede', nome: 'Sede', ...era('fechaNoFeriado', '2026-11-30', true) }],
      escalas: [{ ...NA_SEDE, tipoJornada: '12x36', diaBase: '2026-11-02', horaEntrada: '07:00', horaSaida: '19:00' }],
      pontos: [4, 6, 8, 10, 12, 14, 16, 18, 22, 24, 26, 28, 30].flatMap(dia =>
        batidasDoTexto('E07:00 S19:00', `2026-11-${String(dia).padStart(2, '0')}`),
      ),
    },
    [0, 150_000],
  ],
])('cada mês se paga pelo que valia nele: %s', (_, valor, ficha, colecoes, esperado) =>
  expect(['2026-11', '2026-12'].map(mes => valor(conta({ ...SIMPLES, ...ficha }, colecoes, mes)))).toEqual(esperado),
)

test('a conta diz por que quem tem filhos ficou sem a cota, e de onde vem o salário que mudou no mês', () => {
  // Finds one step of the explanation by its label, and gives undefined when there is no such
  // step. That lets the test tell a step shown with a zero amount from a step that is not shown.
  const passo = (qual: string, ficha: Partial<Funcionario>) => {
    const contexto = contextoDe(ficha)
    const pessoa = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
    return comoFoiCalculado({ ...pessoa, agora: pessoa }).find(({ rotulo }) => rotulo === qual)
  }
  // With a child on record, a quota of zero still has to appear, with its reason. Without children
  // the step is left out altogether, as the next check requires.
  expect(passo('Salário-família', FILHO)).toMatchObject({
    centavos: 0,
    como: expect.stringContaining('passou do teto'),
  })
  expect(passo('Salário-família', {})).toBeUndefined()
  expect(passo('Salário', {})?.como).toBe('30/30 avos')
  // Hazard pay on the record now, but not up to the 15th. The wording must change with it: for a
  // full month it speaks of the thirty shares paid, and here of just the days on which it was due.
  const desdeODia16 = { adicionalPericulosidade: true, ...era('adicionalPericulosidade', '2026-11-15', false) }
  expect(passo('Periculosidade', {})?.como).toBe('30% do salário, nos 30 avos pagos')
  expect(passo('Periculosidade', desdeODia16)?.como).toBe('30% do salário, só nos dias em que se devia')
  expect(passo('Salário', AUMENTO_NO_DIA_16)?.como).toContain('R$ 2.000,00 do avo 1 ao 15, R$ 3.000,00 do avo 16 ao 30')
})

// Each row is checked by `toMatchObject`, so fields it does not list are not compared, though
// `conta` still verifies the sums. Shares of the month explain many figures: admission on the 11th
// leaves 20 of 30, so 250240 becomes 166827 and 75072 becomes 50048. An absence takes 10844 from
// the base, leaving 314468. A discount of 300000 against a net of 297415 is taken up to the net,
// and 2585 waits for the next month. A quota of 6754 for 19 days is 4278.
test.each<[string, Partial<Funcionario>, Colecoes, object]>([
  [
    'admitida no dia 11: os adicionais seguem os avos',
    { admissao: '2026-11-11' },
    {},
    { avosPagos: 20, salarioBase: 166827, periculosidade: 50048 },
  ],
  [
    'a falta vale 1/30 do mês cheio e sai da base',
    {},
    faltou('2026-11-10'),
    { descontoFaltas: 10844, baseInssCentavos: 314468, fgts: 25157 },
  ],
  [
    'acima do teto do INSS',
    { ...SIMPLES, salarioCentavos: 1_200_000 },
    {},
    { inss: 98809, baseIrrfCentavos: 1_101_191, irrf: 211_955 },
  ],
  [
    'dependentes e pensão abatem a base, e a redução do imposto se mede no rendimento com o prêmio',
    { ...SIMPLES, salarioCentavos: 600_000, dependentesIrrf: 2, pensaoAlimenticiaCentavos: 50_000 },
    {
      ...faltou('2026-11-10'),
      ...lancado(['gratificacao', { valorCentavos: 20_000 }], ['premio', { valorCentavos: 30_000 }]),
    },
    { inss: 64151, baseIrrfCentavos: 477_931, irrf: 26577, fgts: 48000, liquido: 539_272 },
  ],
  [
    'o aprendiz tem 2% de FGTS',
    { ...SIMPLES, salarioCentavos: 100_000, vinculo: 'Jovem Aprendiz' },
    {},
    { fgts: 2000 },
  ],
  [
    'sem registro do adiantamento, quem estava de férias no dia dele não o recebeu',
    { ...SIMPLES, salarioCentavos: 200_000, adiantamentoQuinzenalPct: 40 },
    { ferias: feriasPagas('2026-11-16', '2026-11-25', 200_000) },
    { salarioBase: 133_333, adiantamentoQuinzenal: 0 },
  ],
  ['a cota de quem ganha pouco', { ...SIMPLES, ...FILHO, salarioCentavos: 170_000 }, {}, { salarioFamilia: 6754 }],
  [
    'a cota de quem entrou a meio do mês, pelos dias de contrato',
    { ...SIMPLES, ...FILHO, salarioCentavos: 162_100, admissao: '2026-11-12' },
    {},
    { salarioFamilia: 4278, salarioFamiliaExplicacao: expect.stringMatching(/^1 cota de R\$\s67,54, 19\/30 avos — /) },
  ],
  [
    'a cota de quem saiu a meio do mês',
    { ...SIMPLES, ...FILHO, salarioCentavos: 162_100, status: 'Desligado', desligamentoEm: '2026-11-05' },
    {},
    { salarioFamilia: 1126 },
  ],
  [
    'no mês em que volta do INSS, a cota é do INSS',
    { ...SIMPLES, ...FILHO, salarioCentavos: 162_100 },
    {
      escalas_zeradas: [
        { ...dela, inicio: '2026-09-01', fim: '2026-11-10', fimBusca: '2026-11-10', motivo: 'inss-doenca' },
      ],
    },
    { salarioFamilia: 0, salarioFamiliaExplicacao: 'No mês em que o benefício acaba, quem paga a cota é o INSS.' },
  ],
  [
    'no mês em que o INSS assume, a empresa paga a cota inteira',
    { ...SIMPLES, ...FILHO, salarioCentavos: 162_100 },
    {
      escalas_zeradas: [
        { ...dela, inicio: '2026-11-01', fim: '2026-12-20', fimBusca: '2026-12-20', motivo: 'inss-doenca' },
      ],
    },
    { salarioFamilia: 6754 },
  ],
  [
    'as faltas que se lhe devolvem não lhe tiram a cota',
    { ...SIMPLES, ...FILHO, salarioCentavos: 170_000 },
    lancado(['estornoFaltasAnteriores', { valorCentavos: 60_000, referencia: '2026-10' }]),
    { salarioFamilia: 6754 },
  ],
  ['meio mês não põe ninguém abaixo do teto da cota', { ...FILHO, admissao: '2026-11-21' }, {}, { salarioFamilia: 0 }],
  [
    '3:30 de extra, com o DSR',
    {},
    lancado(['horaExtraMes', { quantidadeMinutos: 210 }]),
    { horaExtra: 7763, dsrHoraExtra: 2363 },
  ],
  [
    'o reembolso só muda o líquido',
    {},
    lancado(['reembolso', { valorCentavos: 5000 }]),
    { proventos: 325312, inss: 27897, liquido: 302415 },
  ],
  [
    'o prêmio não entra no INSS',
    {},
    lancado(['premio', { valorCentavos: 5000 }]),
    { proventos: 330312, baseInssCentavos: 325312 },
  ],
  [
    'o desconto maior que o líquido fica para depois',
    {},
    lancado(['descontoAvulso', { valorCentavos: 300_000 }]),
    { liquido: 0, descontoAdiado: 2585, lancamentos: [{ valorCentavos: 297415, pedidoCentavos: 300_000 }] },
  ],
  [
    'e a folha diz de que descontos da ficha não coube tudo',
    {
      descontosRecorrentes: [
        { descricao: 'Empréstimo', valorCentavos: 300_000 },
        { descricao: 'Farmácia', valorCentavos: 50_00 },
      ],
    },
    {},
    {
      descontoAdiado: 7585,
      descontosRecorrentes: [{ descricao: 'Empréstimo', valorCentavos: 297415 }],
      descontosQueNaoCouberam: [
        { descricao: 'Empréstimo', valorCentavos: 2585 },
        { descricao: 'Farmácia', valorCentavos: 50_00 },
      ],
    },
  ],
  [
    'o desconto que não coube no recibo das férias também',
    { descontosRecorrentes: [{ descricao: 'Empréstimo', valorCentavos: 400_00 }] },
    {
      ferias: feriasPagas('2026-11-01', '2026-11-30', 325_312, { ...emprestimoPelaMetade, calculadoEm: '2026-10-29' }),
    },
    { liquido: 0, descontosRecorrentes: [], descontoAdiado: 300_00 },
  ],
  [
    'e o que só se registrou na ficha depois de pagas as férias do mês inteiro',
    {
      descontosRecorrentes: [
        { descricao: 'Empréstimo', valorCentavos: 400_00 },
        { descricao: 'Farmácia', valorCentavos: 50_00 },
      ],
    },
    {
      ferias: feriasPagas('2026-11-01', '2026-11-30', 325_312, {
        descontos: [{ descricao: 'Empréstimo (mensal)', competencia: '2026-11', valorCentavos: 400_00 }],
        calculadoEm: '2026-10-29',
      }),
    },
    { descontoAdiado: 50_00, descontosQueNaoCouberam: [{ descricao: 'Farmácia', valorCentavos: 50_00 }] },
  ],
  [
    'mas não o de um recibo antigo, que o mandou lançar à mão',
    { descontosRecorrentes: [{ descricao: 'Empréstimo', valorCentavos: 400_00 }] },
    { ferias: feriasPagas('2026-11-01', '2026-11-30', 325_312, emprestimoPelaMetade) },
    { liquido: 0, descontosRecorrentes: [], descontoAdiado: 0 },
  ],
  [
    'e o mês seguinte o desconta',
    {},
    guardado('folhas_fechadas', { competencia: '2026-10' }, [
      { ...dela, r: resultadoDeTeste({ descontoAdiado: 2585, competenciaIrrf: '2026-11' }) },
    ]),
    { descontoDoMesAnterior: 2585, liquido: 294830 },
  ],
  [
    'mas não de quem foi readmitida nele: saiu do acerto',
    {
      admissao: '2026-11-01',
      contratosAnteriores: [{ admissao: '2024-03-04', desligamentoEm: '2026-10-30', matricula: '1' }],
    },
    guardado('folhas_fechadas', { competencia: '2026-10' }, [
      { ...dela, r: resultadoDeTeste({ descontoAdiado: 2585, competenciaIrrf: '2026-11' }) },
    ]),
    { descontoDoMesAnterior: 0 },
  ],
  [
    'afastada pelo INSS: a empresa paga 15 dias',
    {},
    { escalas_zeradas: [{ ...dela, inicio: '2026-11-06', fim: null, fimBusca: '9999-12-31', motivo: 'inss-doenca' }] },
    { avosPagos: 20, avosDeAfastamento: 10 },
  ],
  [
    'promovida ao voltar da licença: todos os dias pagos são do salário novo',
    { ...SIMPLES, ...AUMENTO_NO_DIA_16 },
    {
      escalas_zeradas: [
        {
          ...dela,
          inicio: '2026-10-20',
          fim: '2026-11-15',
          fimBusca: '2026-11-15',
          motivo: 'licenca-nao-remunerada',
        },
      ],
    },
    { avosPagos: 15, salarioBase: 150_000 },
  ],
  [
    'mudou de posto no dia 21: a periculosidade do antigo é pelos dias passados nele',
    { ...SIMPLES, salarioCentavos: 300_000 },
    mudouDePosto('banco', 'sede'),
    { salarioBase: 300_000, periculosidade: 60_000 },
  ],
  [
    'mudou para um posto com o mesmo adicional: os avisos são os do posto em que ficou',
    { ...SIMPLES, salarioCentavos: 300_000 },
    {
      ...mudouDePosto('banco', 'sede'),
      postos_risco: ['banco', 'sede'].map(id => ({ id, adicionalPericulosidade: true })),
    },
    { periculosidade: 90_000, avisos: [expect.stringContaining('O posto Sede')] },
  ],
  [
    'saiu no dia 20, com férias que iam até o fim do mês: recebe os dias que trabalhou',
    { ...SIMPLES, salarioCentavos: 300_000, desligamentoEm: '2026-11-20' },
    { ferias: feriasPagas('2026-11-16', '2026-11-30', 300_000) },
    { avosPagos: 15, salarioBase: 150_000 },
  ],
  [
    'aumento no dia em que sai de férias: os dias trabalhados são do salário velho',
    { ...SIMPLES, ...AUMENTO_NO_DIA_16 },
    { ferias: feriasPagas('2026-11-16', '2026-11-30', 300_000) },
    { avosPagos: 15, salarioBase: 100_000, diferencaDeFerias: 0 },
  ],
  [
    'aumento no dia em que volta de férias: os dias trabalhados são do novo, e os das férias não devem diferença',
    { ...SIMPLES, ...AUMENTO_NO_DIA_16 },
    { ferias: feriasPagas('2026-11-01', '2026-11-15', 200_000) },
    { avosPagos: 15, salarioBase: 150_000, diferencaDeFerias: 0 },
  ],
  [
    'volta de férias para um posto com periculosidade: os dias trabalhados a recebem inteira',
    { ...SIMPLES, salarioCentavos: 300_000 },
    { ...mudouDePosto('sede', 'banco'), ferias: feriasPagas('2026-11-01', '2026-11-20', 300_000) },
    { avosPagos: 10, periculosidade: 30_000, diferencaDeFerias: 0 },
  ],
  [
    'passou ao 12x36 no dia 11: a extra do domingo de antes paga-se como a de domingo',
    { ...SIMPLES, salarioCentavos: 220_000 },
    {
      escalas: [
        {
          ...dela,
          status: 'Ativo',
          tipoJornada: '12x36',
          diaBase: '2026-11-11',
          jornadasAnteriores: [{ ate: '2026-11-10', tipoJornada: '6x1', horaEntrada: '08:00', horaSaida: '17:00' }],
        },
      ],
      pontos: batidasDoTexto('E08:00 A12:00 R13:00 S18:00', '2026-11-08'),
    },
    { minutosHoraExtra: 60, horaExtraDomFer: 2000, horaExtra: 2000 },
  ],
  [
    'o segundo posto que acabou no mês não tira dias da periculosidade do primeiro',
    { ...SIMPLES, salarioCentavos: 300_000 },
    {
      postos: [{ id: 'banco', nome: 'Banco' }],
      postos_risco: [{ id: 'banco', adicionalPericulosidade: true }],
      escalas: [
        { ...dela, postoId: 'banco', postoNome: 'Banco', status: 'Ativo' },
        { ...dela, postoId: 'a', postoNome: 'A', status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2026-11-21' } },
      ],
    },
    { periculosidade: 90_000 },
  ],
  [
    'o vale não é cobrado nem pago no dia da falta',
    { usaVT: true, usaVR: true, perfilBeneficioId: 'vigilante' },
    faltou('2026-11-10'),
    { vtDiasPagos: 14, descontoVT: 13440, diasComBeneficio: 14, descontoVR: 8400, custoVREmpresa: 33600 },
  ],
  [
    'o vale que não se desconta é custo da empresa',
    { usaVT: true, perfilBeneficioId: 'vigilante' },
    lancado(['naoDescontar', { verbaZerada: 'descontoVT' }]),
    { descontoVT: 0, custoVTEmpresa: 14400 },
  ],
])('%s', (_, ficha, colecoes, esperado) => expect(conta(ficha, colecoes)).toMatchObject(esperado))

// The meal discount of this month is R$ 90,00: 15 days at R$ 6,00. A return of R$ 90,00 fits in
// it, one of R$ 100,00 leaves R$ 10,00 to be entered by hand, and the notice goes away once an
// entry of that amount exists.
test.each<[string, number, object, falta: string[]]>([
  ['cabe no desconto do mês', -90_00, {}, []],
  ['não cabe', -100_00, {}, ['R$ 10,00']],
  ['não cabe, e o resto já se lançou', -100_00, lancado(['estornoDescontoAnterior', { valorCentavos: 10_00 }]), []],
])('o vale descontado a mais devolve-se, e %s', (_, descontoNaFolhaCentavos, colecoes, falta) => {
  // The agreed adjustment and the part that goes through the payroll discount are separate fields.
  // The second is negative because it lowers the discount of the month.
  const acertos = [{ ...dela, centavos: 100_00, descontoNaFolhaCentavos }]
  const pedido = { id: 'p', competencia: '2026-11', empresaId: 'e1', beneficio: 'VR', estado: 'aprovado', acertos }
  const ficha = { usaVR: true, perfilBeneficioId: 'vigilante' }
  const { descontoVR, avisos } = conta(ficha, { beneficios_pedidos: [pedido], ...colecoes })
  // The discount stops at zero in all the cases. Going below it would turn a discount into an
  // earning, so the rest is reported as a notice instead.
  expect(descontoVR).toBe(0)
  // Picks the amounts out of the notice text and gives an empty list when no notice mentions one.
  // The currency formatter puts a non-breaking space after the symbol, so it is replaced before
  // comparing with plain text.
  expect(
    avisos.flatMap(aviso => /lance os (R\$\s[\d,]+) que faltam/.exec(aviso)?.[1]?.replace(/\s/, ' ') ?? []),
  ).toEqual(falta)
})

// O recibo pagou a R$ 2.000,00, e no dia 16 o salário passou a R$ 3.000,00: cada dia de férias daí em diante deve R$ 33,33 e o terço.
test.each([
  ['todas depois do aumento', '2026-11-16', '2026-11-30', 1000_00, 666_67],
  ['cinco dias antes e cinco depois', '2026-11-11', '2026-11-20', 1666_67, 222_23],
  ['o mês inteiro', '2026-11-01', '2026-11-30', 0, 666_67],
  ['desde o mês anterior', '2026-10-27', '2026-11-25', 500_00, 444_44],
])('aumento em mês de férias, %s', (_, inicio, fim, salarioBase, diferencaDeFerias) => {
  const ferias = feriasPagas(inicio, fim, 200_000)
  // From the 16th to the 30th there are 15 vacation days at R$ 33,33, or R$ 500,00, plus a third:
  // R$ 666,67. With five days on each side, the five later ones give R$ 166,67 plus R$ 55,56, or
  // R$ 222,23. The worked days are priced apart: ten at the old salary and ten at the new make R$
  // 1.666,67.
  expect(conta({ ...SIMPLES, ...AUMENTO_NO_DIA_16 }, { ferias })).toMatchObject({ salarioBase, diferencaDeFerias })
})

// The average of R$ 200,00 rises in the same proportion as the salary, from 2.000,00 to 3.000,00,
// so it gains R$ 100,00. The monthly gap becomes R$ 1.100,00; half of it is R$ 550,00, and with
// the third R$ 733,33.
test('a média das horas, paga nas férias, sobe com o aumento', () => {
  const ferias = feriasPagas('2026-11-16', '2026-11-30', 200_000, { mediaVariaveisCentavos: 200_00 })
  expect(conta({ ...SIMPLES, ...AUMENTO_NO_DIA_16 }, { ferias }).diferencaDeFerias).toBe(733_33)
})

test('a periculosidade que só se soube em janeiro mostra-se também no 13º, e o aumento não se conta nela', () => {
  // The closed thirteenth salary was calculated on R$ 3.000,00 with no additional pay. These three
  // equal amounts are what today's figure is compared with.
  const semAdicional = { brutoCentavos: 3000_00, salarioCentavos: 3000_00, remuneracaoCentavos: 3000_00 }
  const decimo = {
    decimos_fechados: [{ id: 'd', ano: 2026, parcela: 'anual', situacao: 'fechada', linhasGuardadas: { versao: 'v' } }],
    decimos_fechados_linhas: [{ registroId: 'd', versao: 'v', ano: 2026, linha: { ...dela, ...semAdicional } }],
  }
  // December is calculated with the thirteenth salary already closed but without hazard pay, then
  // frozen as paid. The difference below can therefore come just from what is put on the record
  // afterwards.
  const pago = contextoDe({ ...SIMPLES, salarioCentavos: 3000_00 }, decimo, '2026-12')
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-12', fechadaEm: '2027-01-04' }, [linha])
  // Recalculates December with another record and keeps only the differences whose label belongs
  // to the thirteenth salary. Those of the monthly pay itself are left out of this comparison.
  const noDecimo = (ficha: Partial<Funcionario>) => {
    const contexto = contextoDe(ficha, { ...decimo, ...fechada }, '2026-12')
    return diferencasDaLinha(contexto, contexto.fechadasDoMes[0]!, linha).outras.filter(({ rotulo }) =>
      rotulo.startsWith('13º'),
    )
  }
  const rotulo = '13º de 2026, com o adicional de hoje'
  // 30% is applied to the R$ 3.000,00 that the thirteenth salary used, not to today's R$ 3.300,00,
  // which gives R$ 3.900,00. A raise granted since then does not enter, and a raise alone produces
  // no entry at all, as the next check shows.
  expect(noDecimo({ adicionalPericulosidade: true, salarioCentavos: 3300_00 })).toEqual([
    { rotulo, de: 3000_00, para: 3900_00, porDecidir: true },
  ])
  expect(noDecimo({ ...SIMPLES, salarioCentavos: 3300_00 })).toEqual([])

  // A que se soube antes de fechar dezembro já está na folha dele, e não deixa recado: só a conta do 13º a mostra.
  const aTempo = contextoDe({ adicionalPericulosidade: true, salarioCentavos: 3000_00 }, decimo, '2026-12')
  const naFolha = comoLinha(calcularPessoaDaPrevia(aTempo, aTempo.funcionarios[0]!)) as LinhaDaFolhaFechada
  // The first line was frozen with hazard pay already known, so the monthly payroll has nothing
  // left to say about it and the thirteenth salary must be signalled separately. The second was
  // frozen without it and gives false.
  expect([deveAParte(aTempo, naFolha), deveAParte(pago, linha)]).toEqual([true, false])
})

test('as horas que chegam depois de fechado o mês devem-se nas férias dele, também nos dias vendidos', () => {
  // The average known when the receipt was calculated, on 13 November, before the month was over.
  // Hours that come in later change the average for the same vacation, and `mediaDepoisCentavos`
  // carries the new one.
  const valores = { mediaVariaveisCentavos: 200_00, calculadoEm: '2026-11-13' }
  // The same vacation with ten days sold on top of the fifteen taken. Only the values passed in
  // `depois` differ between the paid state and today's.
  const ferias = (depois: object) =>
    feriasPagas('2026-11-16', '2026-11-30', 200_000, { ...valores, ...depois }).map(umas => ({
      ...umas,
      diasAbono: 10,
    }))
  const ficha = { ...SIMPLES, salarioCentavos: 200_000 }
  const pago = contextoDe(ficha, { ferias: ferias({}) })
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
  const hoje = contextoDe(ficha, { ferias: ferias({ mediaDepoisCentavos: 500_00 }), ...fechada })
  // R$ 300,00 por mês: por 15 dias gozados e 10 vendidos, com o terço.
  const devido = (contexto: typeof hoje, lancados: Acerto[] = []) => {
    // `lancados` are adjustments already made, and what they cover is taken out of the proposals.
    // The closing always comes from `hoje`, while the context being compared can be another one.
    const { propostas, outras } = diferencasDaLinha(contexto, hoje.fechadasDoMes[0]!, linha, lancados)
    return [propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos]), outras]
  }
  const [gozados, vendidos] = [
    ['diferencaSalarial', 200_00],
    ['abonoAnterior', 133_33],
  ] as const
  // The average rose by R$ 300,00 a month. Fifteen days taken are worth R$ 150,00 plus a third, or
  // R$ 200,00; ten days sold are worth R$ 100,00 plus a third, or R$ 133,33. They stay as two
  // proposals because each has its own nature.
  expect(devido(hoje)).toEqual([[gozados, vendidos], []])
  const [{ motivo } = {}] = diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha).propostas
  expect(motivo).toContain('só chegaram depois do fechamento')
  // Turns an expected proposal into an adjustment already entered in the December payroll. It must
  // keep the same person and nature as the proposal, since the two are matched to find out what
  // remains.
  const lancar = ([natureza, valorCentavos]: typeof gozados | typeof vendidos): Acerto => ({
    funcionarioId: linha.funcionarioId,
    natureza,
    valorCentavos,
    em: '2026-12-10',
    vale: true,
    naFolhaDe: '2026-12',
  })
  expect(devido(hoje, [lancar(gozados), lancar(vendidos)])).toEqual([[], []])

  // Fechado com essas horas, que depois se desconsideraram: os dias vendidos, ainda por pagar, já nada devem.
  const comAsHoras = comoLinha(calcularPessoaDaPrevia(hoje, hoje.funcionarios[0]!)) as LinhaDaFolhaFechada
  expect(diferencasDaLinha(pago, hoje.fechadasDoMes[0]!, comAsHoras).propostas).toEqual([])
})

test.each([
  ['já se conhecia quando se pagou o mês', AUMENTO_NO_DIA_16, []],
  ['se registrou depois', { salarioCentavos: 200_000 }, [666_67]],
])('o aumento que só valeu nas férias se deve uma vez: o que %s', (_, fichaPaga, devido) => {
  const ferias = feriasPagas('2026-11-16', '2026-11-30', 200_000)
  // The paid line is calculated with the record of that time, and the vacation is already known in
  // both cases. When the raise was known too, its difference is inside the line and nothing
  // remains; when it came later, R$ 666,67 is due for the 15 days.
  const contexto = contextoDe({ ...SIMPLES, ...fichaPaga }, { ferias })
  const linha = comoLinha(calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
  const hoje = contextoDe({ ...SIMPLES, ...AUMENTO_NO_DIA_16 }, { ferias, ...fechada })
  const { propostas, outras } = diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)
  // The amounts and the undecided differences are checked together, so the same raise cannot
  // appear once as a proposal and again as a vacation difference to be decided.
  expect([propostas.map(({ valorCentavos }) => valorCentavos), outras]).toEqual([devido, []])
})

test.each([
  ['', {}],
  [', também na linha que não guarda os salários', { salariosDoMes: undefined }],
])('com as férias registradas depois de pago o mês, o aumento só deve o que é dele%s', (_, antiga) => {
  const pago = contextoDe({ ...SIMPLES, salarioCentavos: 200_000 })
  const pessoa = calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)
  // In the second case the line has no record of the salaries of the month, as a line stored
  // without that field would be. Both must give the same answer, so the comparison has to manage
  // without it.
  const linha = { ...comoLinha(pessoa), ...antiga } as LinhaDaFolhaFechada
  const hoje = contextoDe(
    { ...SIMPLES, ...AUMENTO_NO_DIA_16 },
    {
      ferias: feriasPagas('2026-11-01', '2026-11-10', 150_000),
      ...guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha]),
    },
  )
  // The raise counts for the 15 days from the 16th: R$ 500,00. The vacation from the 1st to the
  // 10th was priced at R$ 1.500,00 a month when the salary was R$ 2.000,00, so it owes ten days of
  // the gap, R$ 166,67, plus a third: R$ 222,23. That one is reported apart and not added to the
  // raise.
  expect(diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)).toMatchObject({
    propostas: [{ natureza: 'diferencaSalarial', valorCentavos: 500_00 }],
    outras: [{ rotulo: 'Salário' }, { rotulo: 'Diferença de férias', para: 222_23 }],
  })
})

test.each([
  ['o aumento desfeito depois de pago', AUMENTO_NO_DIA_16, { salarioCentavos: 200_000 }, -500_00],
  ['o salário corrigido sem data', { salarioCentavos: 200_000 }, { salarioCentavos: 210_000 }, 100_00],
])('%s não vira lançamento, mas diz-se quanto é', (_, fichaPaga, fichaDeHoje, para) => {
  const pago = contextoDe({ ...SIMPLES, ...fichaPaga })
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
  const hoje = contextoDe({ ...SIMPLES, ...fichaDeHoje }, fechada)
  // The month paid with the raise came to R$ 2.500,00 and is worth R$ 2.000,00 without it, hence
  // the negative R$ 500,00. A salary corrected without a date gives R$ 100,00. Neither is turned
  // into a proposal: one would take money back, and the other does not say from when it applies.
  expect(diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)).toMatchObject({ propostas: [], outras: [{ para }] })
})

test.each([
  [
    'desde o dia 16 dele aparece pelos dias, e continua por rever até alguém decidir',
    '2026-11-15',
    [{ rotulo: 'Periculosidade', de: 0, para: 450_00, porDecidir: true }],
  ],
  ['desde o mês seguinte não lhe diz respeito', '2026-11-30', []],
])('num mês já pago, a periculosidade registrada depois e que vale %s', (_, ate, outras) => {
  const antes = { ...SIMPLES, salarioCentavos: 300_000 }
  const pago = contextoDe(antes)
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  // Today's record has the hazard pay and its history says until when it did not apply. Ending the
  // history on the 15th leaves 15 days at R$ 30,00, or R$ 450,00; ending it on the 30th leaves no
  // day of November, so nothing is reported.
  const hoje = contextoDe(
    { ...antes, adicionalPericulosidade: true, ...era('adicionalPericulosidade', ate, false) },
    guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha]),
  )
  expect(diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)).toMatchObject({ propostas: [], outras })
})

// If the unpaid hazard pay were counted in the price of an absence, the person would lose R$
// 130,00 for a day that was paid at R$ 100,00. The additional part has to stay among the undecided
// differences, next to the hazard pay it depends on.
test('a periculosidade registrada depois de pago o mês não cobra as faltas por um dinheiro que ainda não se pagou', () => {
  const ficha = { ...SIMPLES, salarioCentavos: 300_000 }
  const pago = contextoDe(ficha, faltou('2026-11-12'))
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
  const diferencas = (daFicha: object, ...faltas: Dia[]) => {
    const hoje = contextoDe({ ...ficha, ...daFicha }, { ...fechada, ...faltou(...faltas) })
    const { propostas, outras } = diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)
    // Proposals have a nature and an amount, while the other differences have a before and an
    // after. Both are reduced to one signed number so that a single comparison covers the two
    // lists.
    return [propostas, outras].map(lista => lista.map(um => ('natureza' in um ? um.valorCentavos : um.para - um.de)))
  }
  // The absence was already deducted at R$ 100,00. Hazard pay would add R$ 900,00 and make that
  // absence R$ 30,00 dearer. With a second absence, R$ 100,00 is proposed at the salary actually
  // paid, and the undecided part grows to R$ 60,00 for the two days.
  expect(diferencas({ adicionalPericulosidade: true }, '2026-11-12')).toEqual([[], [900_00, -30_00]])
  expect(diferencas({ adicionalPericulosidade: true }, '2026-11-12', '2026-11-13')).toEqual([
    [100_00],
    [900_00, -60_00],
  ])
  expect(diferencas({}, '2026-11-12', '2026-11-13')).toEqual([[100_00], []])
})

/**
 * Chains several raises: each one starts from the salary of the previous, and the first from R$
 * 2.000,00. The dates have to be given in ascending order and there must be at least one, because
 * the current salary is taken from the last pair.
 */
const aumentos = (...datados: [dia: Dia, salarioCentavos: number][]): Partial<Funcionario> => ({
  salarioCentavos: datados.at(-1)![1],
  vigenciasContratuais: datados.map(([aPartirDe, salarioCentavos], i) => ({
    aPartirDe,
    motivo: 'outro',
    em: aPartirDe,
    antes: { salarioCentavos: datados[i - 1]?.[1] ?? 200_000 },
    muda: { salarioCentavos },
  })),
})

test.each<[string, Dia]>([
  ['só apanha dias de férias', '2026-11-15'],
  ['apanha também dias trabalhados', '2026-11-25'],
])('fechada de novo, a linha fica com os salários que já se conheciam: o aumento posterior %s', (_, dia) => {
  const ferias = feriasPagas('2026-11-10', '2026-11-20', 200_000)
  // Without a paid line it produces the first closing; with one it closes the same person again
  // from that line. Both start from a fresh calculation, so any difference comes from what the
  // second closing keeps of the first.
  const refazer = (ficha: Partial<Funcionario>, paga?: LinhaDaFolhaFechada) => {
    const contexto = contextoDe({ ...SIMPLES, ...ficha }, { ferias })
    const pessoa = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
    return (paga ? refazerLinhaPaga(contexto, pessoa, paga) : comoLinha(pessoa)) as LinhaDaFolhaFechada
  }
  const paga = refazer(aumentos(['2026-11-10', 300_000]))
  const refeita = refazer(aumentos(['2026-11-10', 300_000], [dia, 400_000]), paga)
  // The raise applies to the 11 vacation days from the 10th to the 20th: 11 times R$ 33,33 is R$
  // 366,67, and with the third R$ 488,89.
  expect(paga.r.diferencaDeFerias).toBe(488_89)
  // The whole result is compared, not just the salary. A raise to R$ 4.000,00 that became known
  // after payment has to be paid as a difference, so letting it into the closed line would count
  // it twice.
  expect(refeita.r).toEqual(paga.r)
})

test('fechado o posto com data num mês já pago, devolvem-se as seis faltas de depois dela; desfeito, nada', () => {
  // A Monday-to-Friday assignment with no punches at all, so its scheduled days are deducted as
  // absences in the paid month. That is what gives the closed post something to return.
  const escalas = [{ ...dela, id: 'l', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }]
  const comPosto = (posto: object) => ({ escalas, postos: [{ id: 'p', nome: 'Cais', ...posto }] })
  const pago = contextoDe(SIMPLES, comPosto({}))
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
  const propostas = (posto: object) => {
    const hoje = contextoDe(SIMPLES, { ...comPosto(posto), ...fechada })
    return diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha).propostas
  }
  const fechou = { campo: 'status', ate: '2026-11-22', valor: 'Ativo' }
  // The post was active up to the 22nd. The weekdays after that are the 23rd to the 27th and the
  // 30th, six absences at R$ 83,41, or R$ 500,48. Absences before the closing date stay deducted,
  // because the post was still open.
  expect(propostas({ status: 'Inativo', anteriores: [fechou] })).toMatchObject([
    { natureza: 'estornoFaltasAnteriores', valorCentavos: 500_48 },
  ])
  expect(propostas({ status: 'Ativo' })).toEqual([])
})

test('a batida entregue depois de pago o mês diz que a falta descontada tem um turno inteiro; tirada a falta, devolve-se', () => {
  const escalas = [{ ...dela, id: 'l', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }]
  const faltas = faltou('2026-11-30')
  // The late punches cover eight hours on the very day that was deducted as an absence. They enter
  // only in the second context, so the paid line knows nothing of them.
  const bateu = batidasDoTexto('E08:00 S16:00', '2026-11-30')
  const pontos = ['02', '03', '04'].flatMap(dia => batidasDoTexto('E08:00 S16:00', `2026-11-${dia}`))
  const pago = contextoDe(SIMPLES, { escalas, pontos, ...faltas })
  const linha = comoLinha(calcularPessoaDaPrevia(pago, pago.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha])
  const conferir = (colecoes: Colecoes) => {
    const hoje = contextoDe(SIMPLES, { escalas, pontos: [...pontos, ...bateu], ...colecoes, ...fechada })
    return diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)
  }
  // While the absence stays on record it is still the decision in force, so no money is proposed
  // and the date is merely pointed out. Once it is removed, the amount becomes a proposal and the
  // date leaves the list.
  expect(conferir(faltas)).toMatchObject({ propostas: [], faltasComBatidas: ['2026-11-30'] })
  expect(conferir({})).toMatchObject({
    propostas: [{ natureza: 'estornoFaltasAnteriores' }],
    faltasComBatidas: [],
  })
})

test('o afastamento que chegou depois desconta os dias pelo salário de cada um', () => {
  const ficha = { ...SIMPLES, ...aumentos(['2026-11-16', 300_000]) }
  const contexto = contextoDe(ficha)
  const linha = comoLinha(calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)) as LinhaDaFolhaFechada
  const licenca = { inicio: '2026-11-21', fim: '2026-11-30', fimBusca: '2026-11-30', motivo: 'licenca-nao-remunerada' }
  const hoje = contextoDe(ficha, {
    escalas_zeradas: [{ ...dela, ...licenca }],
    ...guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [linha]),
  })
  // The ten days from the 21st are all after the raise of the 16th, so each is deducted at R$
  // 100,00: R$ 1.000,00. An average salary for the month, R$ 2.500,00, would have given R$ 833,33.
  expect(diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)).toMatchObject({
    propostas: [{ natureza: 'afastamentoAnterior', valorCentavos: 1000_00 }],
    outras: [],
  })
})

test('o afastamento que toma também o mês seguinte inteiro não se desconta nele: refaz-se a pessoa', () => {
  const contexto = contextoDe(SIMPLES)
  const linha = comoLinha(calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)) as LinhaDaFolhaFechada
  // Varies the end of the leave and, if asked, the absences already deducted in the paid month.
  // The latter is written straight into the frozen result, since just its amount matters for the
  // comparison.
  const propostas = (fim: Dia, descontoFaltas = 0) => {
    const licenca = { inicio: '2026-11-21', fim, fimBusca: fim, motivo: 'licenca-nao-remunerada' }
    const paga = { ...linha, r: { ...linha.r, descontoFaltas } }
    const hoje = contextoDe(SIMPLES, {
      escalas_zeradas: [{ ...dela, ...licenca }],
      ...guardado('folhas_fechadas', { competencia: '2026-11', fechadaEm: '2026-12-02' }, [paga]),
    })
    const { propostas, outras } = diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, paga)
    return [propostas.map(({ valorCentavos }) => valorCentavos), outras.map(({ rotulo }) => rotulo.split(' — ')[1])]
  }
  // Ten days of November at a salary of R$ 2.502,40 are R$ 834,13. Ending on 30 December leaves
  // the 31st to be paid, so there is still a December payroll to deduct from. Ending in January
  // takes all of December, and the proposal gives way to a message that asks for the person to be
  // reopened.
  expect(propostas('2026-12-30')).toEqual([[834_13], []])
  expect(propostas('2027-01-10')).toEqual([
    [],
    [
      'Em 12/2026 não há salário de que descontar: reabra só esta pessoa em 11/2026, e o INSS e o FGTS também se corrigem.',
    ],
  ])
  // As faltas que afinal eram afastamento devolvem-se com ele descontado.
  expect(propostas('2027-01-10', 1200_00)).toEqual([[1200_00, 834_13], []])
})

/**
 * An absence entered for the day and punches from 10:10 onwards by the same person. The two
 * contradict each other on purpose, as happens when someone arrives after being marked absent.
 */
const chegouAs10 = {
  ...faltou('2026-11-10'),
  pontos: batidasDoTexto('E10:10 S17:00', '2026-11-10').map(uma => ({ ...uma, ...dela })),
}

// O dia 10 zerou-se para o posto inteiro, depois de a central lhe ter lançado a falta às 8h15.
test.each([
  ['trabalhou, num dia que se paga', 'pago', chegouAs10, { descontoFaltas: 0, avosPagos: 30, vtDiasPagos: 19 }, []],
  [
    'trabalhou, num dia que não se paga',
    'nao-pago',
    chegouAs10,
    { descontoFaltas: 0, avosPagos: 29, vtDiasPagos: 19 },
    ['ponto-em-dia-zerado'],
  ],
  [
    'não veio, num dia que se paga',
    'pago',
    faltou('2026-11-10'),
    { descontoFaltas: 0, avosPagos: 30, vtDiasPagos: 18 },
    [],
  ],
])('no dia zerado, quem %s', async (_, salario, colecoes, esperado, achados) => {
  // One zeroed day, placed both inside the assignment and in the collection of zeroed periods,
  // which adds `fimBusca`. Whether the day is paid depends on `salario`, and not on the reason.
  const dia = { id: 'z', inicio: '2026-11-10', fim: '2026-11-10', motivo: 'outro', salario }
  const mesFora = { registroExterno: [{ inicio: '2026-11-01', fim: '2026-11-30' }] }
  const contexto = contextoDe(
    { ...SIMPLES, salarioCentavos: 300_000, usaVT: true, valeTransporte: { trechos: rota(600) as never } },
    {
      ...colecoes,
      escalas: [{ ...NA_SEDE, ...mesFora, tipoJornada: '5x2', horaEntrada: '08:00', escalaZerada: [dia] }],
      escalas_zeradas: [{ ...dela, ...dia, fimBusca: dia.fim }],
    },
  )
  const mes = calcularMesDeUmaVez(contexto)
  // An unpaid day lowers the shares from 30 to 29 and a paid one does not, whether or not the
  // person came. Transport follows attendance instead: 19 days for who came, 18 for who did not.
  // The absence is never deducted, as the schedule for that day was cancelled.
  expect(mes.pessoas[0]?.r).toMatchObject(esperado)
  const doDia = ['ponto-em-dia-zerado', 'falta-com-batidas']
  const { achados: todos } = await checkupDoMes(contexto, mes)
  // Only the two findings about this day are compared. Punches on an unpaid zeroed day must be
  // reported, since someone worked and is not being paid for it; on a paid day neither finding may
  // appear.
  expect(todos.flatMap(({ chave }) => (doDia.includes(chave) ? chave : []))).toEqual(achados)
})

// R$ 3.000,00, doente desde o dia 10; o INSS concedeu os dias desde 25 como acidente.
test.each([
  ['já sem os dias do INSS', 'inss-doenca', []],
  ['inteiro', null, [['afastamentoAnterior', 600_00]]],
])('o FGTS da doença que era acidente falta na guia do mês que se pagou %s', (_, motivo, esperadas) => {
  // The certificate covers 10 to 24 September, the 15 days that the company pays, and the benefit
  // starts on the 25th. A null reason leaves the zeroed period out altogether, which is the case
  // where the month was paid in full.
  const setembro = (motivo: string | null, mais: Colecoes = {}) => {
    const periodo = { ...dela, inicio: '2026-09-25', fim: '2026-10-19', fimBusca: '2026-10-19', motivo }
    const colecoes = { ...atestado('2026-09-10', '2026-09-24'), ...(motivo && { escalas_zeradas: [periodo] }), ...mais }
    return contextoDe({ ...SIMPLES, salarioCentavos: 300_000 }, colecoes, '2026-09')
  }
  const antes = setembro(motivo)
  const linha = comoLinha(calcularPessoaDaPrevia(antes, antes.funcionarios[0]!)) as LinhaDaFolhaFechada
  const fechada = guardado('folhas_fechadas', { competencia: '2026-09', fechadaEm: '2026-10-02' }, [linha])
  const corrigido = setembro('inss-acidente', fechada)
  const { propostas, outras } = diferencasDaLinha(corrigido, corrigido.fechadasDoMes[0]!, linha)
  // Paid in full, the month owes back the six days from the 25th to the 30th: R$ 600,00. When
  // those days had already been left out, only the FGTS remains.
  expect(propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos])).toEqual(esperadas)
  // An accident at work keeps FGTS due while the person is away, unlike an ordinary illness. The
  // six days are worth R$ 600,00, and 8% of that is R$ 48,00. It is not pay, so it comes as a
  // message about the deposit and not as a proposal.
  expect(outras.map(({ rotulo }) => rotulo)).toEqual([
    `FGTS do acidente de trabalho: reabra só esta pessoa, e ${formatarCentavos(48_00)} vão na guia`,
  ])
})

test.each([
  ['passam pelo dia 31 devem também a diferença dele', '2026-10-22', '2026-10-12', '2026-11-10', 666_67, 444_44],
  [
    'vão até o fim de fevereiro só devem a dos dias que ele tem',
    '2026-02-25',
    '2026-02-19',
    '2026-02-28',
    1333_33,
    177_77,
  ],
  ['entram em março, também', '2026-02-28', '2026-02-27', '2026-03-28', 1866_67, 44_44],
])('no aumento, as férias que %s', (_, aPartirDe, inicio, fim, salarioBase, diferencaDeFerias) => {
  const mudanca = { ...AUMENTO_NO_DIA_16.vigenciasContratuais![0]!, aPartirDe }
  const ficha = { ...SIMPLES, salarioCentavos: 300_000, vigenciasContratuais: [mudanca] }
  // The month calculated is the one in which the vacation starts. In October, ten days from the
  // 22nd to the 31st give R$ 444,44, so the 31st counts for the difference even though the salary
  // has thirty shares. In February the four days from the 25th to the 28th give R$ 177,77, and no
  // days are invented to reach thirty.
  const r = conta(ficha, { ferias: feriasPagas(inicio, fim, 200_000) }, inicio.slice(0, 7))
  expect(r).toMatchObject({ salarioBase, diferencaDeFerias })
})

test.each([
  ['o mês inteiro', '2026-10-20', {}, 325312],
  ['do dia 21 em diante', '2026-11-21', {}, 108437],
  ['com um desconto no salário', '2026-10-20', lancado(['descontoSalarial', { valorCentavos: 100_00 }]), 315312],
])('licença-maternidade %s: separa a parte dela, e a conta não muda', (_, inicio, outras, centavos) => {
  const licenca = { ...dela, inicio, fim: null, fimBusca: '9999-12-31', motivo: 'maternidade' }
  // Takes the maternity part out of the result so that the rest can be compared with a month
  // without leave. A full month gives 325312, ten days give a third of it, 108437, and a salary
  // discount of R$ 100,00 lowers the part by the same amount.
  const { maternidade, ...r } = conta({}, { ...outras, escalas_zeradas: [licenca] })
  expect(maternidade?.centavos).toBe(centavos)
  // Everything except the notices must be equal: the leave says who bears the cost, not how much
  // the person receives. The notices are emptied on both sides because leave may add some of its
  // own.
  expect({ ...r, avisos: [] }).toEqual({ ...conta({}, outras), avisos: [] })
})

test('a licença que passa dos 120 dias paga até o fim o que a pessoa costumava ganhar além do salário', () => {
  // From 1 July to 27 December there are 180 days, and the first 120 end on 28 October. November
  // lies entirely in the extension, which is why it is one of the months checked.
  const licenca = { ...dela, inicio: '2026-07-01', fim: '2026-12-27', fimBusca: '2026-12-27', motivo: 'maternidade' }
  const variaveisAntes = [{ competencia: '2026-06', centavos: 600_00 }]
  const mediaEm = (mes: Mes) =>
    conta({}, { escalas_zeradas: [{ ...licenca, variaveisAntes }] }, mes).lancamentos.map(
      ({ natureza, valorCentavos }) => [natureza, valorCentavos],
    )
  const inteira = [['mediaDaMaternidade', 600_00]]
  // August is inside the 120 days, October crosses their end and November is past it. All three
  // must carry the whole average of R$ 600,00; a split in October or a drop in November would
  // change the person's pay in the middle of the leave.
  expect(['2026-08', '2026-10', '2026-11'].map(mediaEm)).toEqual([inteira, inteira, inteira])
})

test('o que um afastamento longo deixou por descontar não leva o primeiro salário de quem volta', () => {
  const plano = [{ descricao: 'Plano de saúde', valorCentavos: 300_00 }]
  const ficha = { ...SIMPLES, salarioCentavos: 200_000, descontosRecorrentes: plano }
  const liquidos: number[] = []
  // The debt left by the leave, R$ 1.500,00, stands in an October result. Each turn of the loop
  // stores the last result as the previous month's closing, so the amount that did not fit travels
  // on by itself.
  let r = resultadoDeTeste({ descontoAdiado: 1500_00, competenciaIrrf: '2026-11' })
  for (const [antes, mes] of [
    ['2026-10', '2026-11'],
    ['2026-11', '2026-12'],
    ['2026-12', '2027-01'],
  ] as const) {
    r = conta(ficha, guardado('folhas_fechadas', { competencia: antes }, [{ ...dela, r }]), mes)
    liquidos.push(r.liquido)
  }
  // The salary leaves R$ 1.844,31 after INSS. In the first month the old debt and the plan may not
  // leave less than R$ 600,00, which is 30% of the salary, so R$ 944,31 of the debt is taken. The
  // second takes the remaining R$ 555,69 and leaves R$ 988,62. The third has just the R$ 300,00
  // plan: R$ 1.544,31.
  expect(liquidos).toEqual([600_00, 988_62, 1544_31])
})

test.each([
  ['o empréstimo', { descontosRecorrentes: [{ descricao: 'Empréstimo consignado', valorCentavos: 600_00 }] }, 600_00],
  ['o adiantamento do dia 20', { adiantamentoQuinzenalPct: 30 }, 600_00],
  ['um adiantamento que sozinho já deixava menos', { adiantamentoQuinzenalPct: 50 }, 344_31],
])('a pensão atrasada e %s, juntos, também não', (_, desconto, liquido) => {
  const pensao = { descricao: 'Pensão alimentícia', valorCentavos: 500_00 }
  const atrasada = {
    descontoAdiado: 500_00,
    descontosQueNaoCouberam: [{ ...pensao, referencia: '' }],
    competenciaIrrf: '2026-11',
  }
  const folha = guardado('folhas_fechadas', { competencia: '2026-10' }, [{ ...dela, r: resultadoDeTeste(atrasada) }])
  const r = conta(
    { ...SIMPLES, salarioCentavos: 200_000, ...desconto },
    { ...folha, ...lancado(['descontoAvulso', pensao]) },
  )
  // The overdue pension is collected in full in every case, and what shares the month with it
  // gives way so that R$ 600,00 remains, 30% of the salary. The last case ends below that because
  // the advance of half the salary had already been received.
  expect([r.descontoDoMesAnterior, r.liquido]).toEqual([500_00, liquido])
})

/**
 * A supplementary payroll for October paid on 1 December, the same month in which November's
 * salary is paid. The payment date is on both the header and the line, and cases that change it
 * have to change the two together.
 */
const COMPLEMENTAR = {
  folhas_complementares: [
    {
      id: 'c1',
      competencia: '2026-10',
      numero: 1,
      pagamentoEm: '2026-12-01',
      linhasGuardadas: { versao: 'v', total: 1 },
    },
  ],
  folhas_complementares_linhas: [
    {
      registroId: 'c1',
      versao: 'v',
      pagamentoEm: '2026-12-01',
      linha: {
        ...dela,
        verbas: [{ natureza: 'diferencaSalarial', valorCentavos: 100_000 }],
        inssCentavos: 14_000,
        irrfCentavos: 0,
      },
    },
  ],
}
/**
 * A termination whose month of payment is decided by the argument and not by the date the person
 * left. That is what lets the same amounts fall in December, where they add to the salary for tax,
 * or in January, where they do not.
 */
const acertoPagoEm = (pagamentoEm: string, situacao = 'confirmada') => {
  const verba = { id: 'saldo', tipo: 'provento', natureza: 'salarial', centavos: 163_300 }
  const inss = { id: 'inss', tipo: 'desconto', natureza: 'liquido', centavos: 12_266 }
  const origem = { calculo: { pagamentoEm } }
  return { rescisoes: [{ ...dela, situacao, dtDeslig: '2026-12-01', origem, termo: { verbas: [verba, inss] } }] }
}
/**
 * An October closing with the same base and INSS as the supplementary payroll above. Two different
 * sources of the same money must therefore lead to the same tax on November. `cabecalho` can add
 * the payment date, and the second argument can override the result.
 */
const outubro = (cabecalho: object, r: object) =>
  guardado('folhas_fechadas', { competencia: '2026-10', ...cabecalho }, [
    { ...dela, r: resultadoDeTeste({ baseInssCentavos: 100_000, inss: 14_000, irrf: 0, lancamentos: [], ...r }) },
  ])
const OUTUBRO_EM_DEZEMBRO = outubro({ pagamentoEm: '2026-12-01' }, {})

// Novembro, de R$ 4.900,00, paga-se em dezembro; sozinha, é isenta.
test.each<[string, Colecoes, irrf: number]>([
  ['nenhum', {}, 0],
  ['uma complementar', COMPLEMENTAR, 348_14],
  ['a folha do mês anterior, que atrasou', OUTUBRO_EM_DEZEMBRO, 348_14],
  ['a de outubro, fechada sem o dia e de imposto de novembro', outubro({}, { competenciaIrrf: '2026-11' }), 0],
  ['o acerto de quem saiu dia 1º', acertoPagoEm('2026-12-09'), 611_27],
  ['o acerto, pago em janeiro', acertoPagoEm('2027-01-04'), 0],
  ['o acerto que se desfez', acertoPagoEm('2026-12-09', 'desfeita'), 0],
])('o IRRF da folha soma o que mais se paga no mês: %s', (_, colecoes, irrf) =>
  expect(conta({ ...SIMPLES, salarioCentavos: 490_000 }, colecoes).irrf).toBe(irrf),
)

const MATRIZ = { id: 'e1', cnpj: '12345678000191' }
/**
 * Shares the first eight digits of the CNPJ with the head office, and these identify the company;
 * the digits after them tell its establishments apart. The other employer below differs in the
 * first eight.
 */
const FILIAL = { id: 'e2', cnpj: '12345678000272' }
const OUTRO_EMPREGADOR = { id: 'e2', cnpj: '98765432000110' }

test.each([
  ['de outro CNPJ', OUTRO_EMPREGADOR, 385_10, 0],
  ['de uma filial', FILIAL, 1653_34, 611_27],
])('o IRRF só soma o que paga o mesmo empregador: a empresa %s', (_, outra, daFolha, depoisDoAcerto) => {
  const ficha = { ...SIMPLES, salarioCentavos: 600_000 }
  const empresas = [MATRIZ, outra]
  const outubro = guardado('folhas_fechadas', { competencia: '2026-10', pagamentoEm: '2026-12-01' }, [
    { ...dela, r: conta(ficha) },
  ])
  // The October header moves to the second company but keeps its id, so its stored lines still
  // match. Whether its payment counts for the tax is then decided by the CNPJ of that company.
  const folhas_fechadas = [{ ...outubro.folhas_fechadas![0], empresaId: 'e2' }]
  // R$ 6.000,00 alone withholds R$ 385,10. With a branch as the other payer, October's amount
  // joins the base and the tax rises to R$ 1.653,34. With another employer each payroll is taxed
  // by itself.
  expect(conta(ficha, { ...outubro, empresas, folhas_fechadas }).irrf).toBe(daFolha)

  // Em dezembro passou para a outra, e saiu dela.
  const transferida = {
    ...ficha,
    salarioCentavos: 490_000,
    empresaId: 'e2',
    empresasAnteriores: [{ empresaId: 'e1', ate: '2026-11', ultimoDia: '2026-11-30', transferenciaId: 't' }],
  }
  expect(conta(transferida, { empresas, ...acertoPagoEm('2026-12-09') }).irrf).toBe(depoisDoAcerto)
})

test('o mês fechado que somou o pagamento de outro empregador não passa a dever imposto', () => {
  const ficha = { ...SIMPLES, salarioCentavos: 490_000 }
  const daOutra = COMPLEMENTAR.folhas_complementares.map(complementar => ({ ...complementar, empresaId: 'e2' }))
  // The month is paid while the second company counts as a branch, so the supplementary payroll
  // enters the tax: R$ 348,14.
  const paga = conta(ficha, { ...COMPLEMENTAR, folhas_complementares: daOutra, empresas: [MATRIZ, FILIAL] })
  expect(paga.irrf).toBe(348_14)
  const aDevolver = (folhas_complementares: object[]) => {
    const contexto = contextoDe(ficha, { ...COMPLEMENTAR, folhas_complementares, empresas: [MATRIZ, OUTRO_EMPREGADOR] })
    return irrfAMais(contexto, contexto.funcionarios[0]!, paga)
  }
  // Today the other company is a different employer, but the payment that was added still exists,
  // so nothing is to be returned. Only when that payment disappears does the withheld R$ 348,14
  // become an excess.
  expect(aDevolver(daOutra)).toBe(0)
  expect(aDevolver([])).toBe(348_14)
})

/**
 * The same supplementary payroll, but with the tax already withheld in it. This lets a case see
 * what happens when the monthly payroll closes lower and the sum of the month no longer owes that
 * tax.
 */
const COM_IMPOSTO = {
  ...COMPLEMENTAR,
  folhas_complementares_linhas: COMPLEMENTAR.folhas_complementares_linhas.map(guardada => ({
    ...guardada,
    linha: { ...guardada.linha, irrfCentavos: 348_14 },
  })),
}

test.each([
  ['uma complementar, e fica isenta', COM_IMPOSTO, 300_000, 348_14],
  ['uma complementar, e ainda paga imposto', COM_IMPOSTO, 490_000, 0],
  [
    'a folha do outro mês, que se pagou com ela',
    outubro({ pagamentoEm: '2026-12-01' }, { irrf: 80_00 }),
    300_000,
    80_00,
  ],
])(
  'a folha que fecha de novo com menos devolve o que se reteve por ela: %s',
  (_, colecoes, salarioCentavos, aDevolver) => {
    const ficha = { ...SIMPLES, salarioCentavos }
    const contexto = contextoDe(ficha, colecoes)
    // At R$ 3.000,00 the month and the supplementary payroll together are exempt, so everything
    // withheld comes back: R$ 348,14, or R$ 80,00 when the other payroll held it. At R$ 4.900,00
    // the tax is due and the result is zero.
    expect(irrfAMais(contexto, contexto.funcionarios[0]!, conta(ficha, colecoes))).toBe(aDevolver)
  },
)

/** O que hoje falta acertar do mês que se pagou com esse resultado. */
function porAcertar(
  ficha: Partial<Funcionario>,
  r: ResultadoDaFolha,
  competencia = '2026-11',
  colecoes: Colecoes = {},
  baseLegal = fonteDaBase(),
) {
  // Stores the given result as the paid line and compares it with the record, collections and
  // tables of today. The result must be calculated by the caller beforehand, since passing today's
  // record there would hide the difference being looked for.
  const linha = { ...dela, funcionarioNome: 'Ana', faltas: 0, salarioContratualCentavos: ficha.salarioCentavos, r }
  const fechada = guardado('folhas_fechadas', { competencia }, [linha])
  // The tables are replaced after the context is built, so a case can pay with one table and
  // compare with another without changing anything else.
  const contexto = { ...contextoDe(ficha, { ...colecoes, ...fechada }, competencia), baseLegal }
  const [folha] = contexto.fechadasDoMes
  const { propostas, outras } = diferencasDaLinha(contexto, folha!, folha!.linhas[0]!)
  // Proposals come first, as nature and amount; the other differences follow as the last part of
  // their label with both values. The length of an item therefore tells the two kinds apart in the
  // expected lists.
  return [
    ...propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos]),
    ...outras.map(({ rotulo, de, para }) => [rotulo.split(' — ').at(-1), de, para]),
  ]
}

/**
 * Gives each field in `campos` a history entry saying that it was `era`, zero by default, up to
 * the end of `mes`. Without this the change has no date, and an undated change is reported for a
 * check by hand instead of being proposed.
 */
const desde = (mes: string, campos: Partial<Funcionario>, era = 0): Partial<Funcionario> => ({
  ...campos,
  anteriores: Object.keys(campos).map(campo => ({ campo, ate: `${mes}-31`, valor: era })),
})

/**
 * A pension on the record lowers the tax just when it is actually discounted. The constant below
 * is the discount that pays it, so cases can give one without the other.
 */
const PENSAO = { pensaoAlimenticiaCentavos: 1500_00 }
const DESCONTO_DA_PENSAO = { descontosRecorrentes: [{ descricao: 'Pensão alimentícia', valorCentavos: 1500_00 }] }

// De R$ 6.000,00, retêm-se R$ 385,10; com dois dependentes, R$ 280,83.
test.each<[string, mes: string, ficha: Partial<Funcionario>, ReturnType<typeof porAcertar>, antes?: object]>([
  ['os dependentes', '2026-09', desde('2026-08', { dependentesIrrf: 2 }), [['estornoIrrfAnterior', 104_27]]],
  ['os que só valem do mês seguinte em diante', '2026-09', desde('2026-09', { dependentesIrrf: 2 }), []],
  [
    'os dependentes, e a folha seguinte já se paga noutro ano',
    '2026-11',
    desde('2026-08', { dependentesIrrf: 2 }),
    [[expect.stringContaining('declaração anual'), 385_10, 280_83]],
  ],
  [
    'os dependentes, sem se saber desde quando',
    '2026-09',
    { dependentesIrrf: 2 },
    [[expect.stringContaining('confira à mão'), 385_10, 280_83]],
  ],
  [
    'os dependentes, sem se saber desde quando, de quem já teve uma pensão com data',
    '2026-09',
    { dependentesIrrf: 2, anteriores: [{ campo: 'pensaoAlimenticiaCentavos', ate: '2026-02-28', valor: 500_00 }] },
    [[expect.stringContaining('confira à mão'), 385_10, 280_83]],
  ],
  [
    'a pensão, que só abate o imposto quando se paga',
    '2026-09',
    desde('2026-08', PENSAO),
    [[expect.stringContaining('lance o desconto'), 0, 1500_00]],
  ],
  [
    'a pensão que a folha já descontava',
    '2026-09',
    desde('2026-08', PENSAO),
    [['estornoIrrfAnterior', 372_18]],
    DESCONTO_DA_PENSAO,
  ],
  [
    'a pensão, que só coube em parte e segue sozinha para o mês seguinte',
    '2026-09',
    PENSAO,
    [],
    { salarioCentavos: 150_000, ...PENSAO, ...DESCONTO_DA_PENSAO },
  ],
])('registrados depois de o mês se pagar: %s', (_, mes, campos, acertos, antes = {}) => {
  // `antes` is part of what was paid, while `campos` exists only today. Two dependants recorded
  // late lower the tax from R$ 385,10 to R$ 280,83, so R$ 104,27 is proposed for return.
  const ficha = { ...SIMPLES, salarioCentavos: 600_000, ...antes }
  // The month is paid with the older record and compared with the newer one. In the last row the
  // fields are on both sides, so nothing may be proposed even though the pension did not fit in
  // full.
  expect(porAcertar({ ...ficha, ...campos }, conta(ficha, {}, mes), mes)).toEqual(acertos)
})

// Dos 19 dias úteis de novembro, descontaram-se R$ 150,14 de transporte, o teto, e R$ 114,00 de refeição.
test.each<[string, voltou: number, Colecoes, number[]]>([
  ['nenhum', 1, {}, []],
  ['os de um atestado até o dia 15', 16, atestado('2026-11-01', '2026-11-15'), [108_14]],
  [
    'o mês inteiro no INSS',
    31,
    { escalas_zeradas: [{ ...dela, inicio: '2026-10-01', fim: null, fimBusca: '9999-12-31', motivo: 'inss-doenca' }] },
    [264_14],
  ],
])('os vales descontados por dias que afinal não os davam devolvem-se: %s', (_, voltou, colecoes, devolvidos) => {
  const ficha = { ...SIMPLES, usaVT: true, usaVR: true, perfilBeneficioId: 'vigilante' }
  const escalas = [{ ...dela, id: 'l', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }]
  // One eight-hour day for each weekday from the given day on; 0 and 6 are Sunday and Saturday. A
  // start of 31 leaves no punches at all, as the month has 30 days.
  const pontosDesde = (primeiro: number) =>
    diasDoMes('2026-11')
      .slice(primeiro - 1)
      .filter(dia => ![0, 6].includes(diaDaSemana(dia)))
      .flatMap(dia => batidasDoTexto('E08:00 S16:00', dia))
  const r = conta(ficha, { escalas, pontos: pontosDesde(1) })
  // The certificate up to the 15th takes away nine working days. Ten remain: meals return 9 times
  // R$ 6,00, or R$ 54,00. Transport costs R$ 9,60 a day, so ten days are R$ 96,00, and of the R$
  // 150,14 discounted R$ 54,14 comes back. Together that is R$ 108,14; multiplying the daily fare
  // by nine would be wrong because the limit had already cut the discount.
  const acertos = porAcertar(ficha, r, '2026-11', { escalas, pontos: pontosDesde(voltou), ...colecoes })
  expect(acertos.flatMap(([natureza, valor]) => (natureza === 'estornoDescontoAnterior' ? valor : []))).toEqual(
    devolvidos,
  )
})

test('a tabela do imposto que sai depois de fechada a folha não passa por dependentes registrados tarde', () => {
  const ficha = { ...SIMPLES, salarioCentavos: 600_000, dependentesIrrf: 2 }
  const contexto = contextoDe(ficha, {}, '2026-12')
  const { linhas } = contexto.baseLegal
  const atual = linhas.findLast(({ chave }) => chave === 'folha.irrf.tabela_mensal')!
  // Only the two deductions change and the tax bands stay, so any difference in the result comes
  // from them.
  const valor = { ...(atual.valor as object), dependente_centavos: 250_00, simplificado_centavos: 700_00 }
  // The new table starts on 1 January 2027. December's salary is paid in January, so it belongs to
  // the new table even though the month worked is in 2026.
  const nova = { ...atual, valor, linhaId: 'nova', vigencia: { inicio: '2027-01-01', fim: null } } as typeof atual
  const publicada = { ...contexto, baseLegal: { ...contexto.baseLegal, linhas: [nova, ...linhas] } }
  const r = conta(ficha, {}, '2026-12')
  // Says that the person had two dependants up to November and has the given number since. With
  // two, nothing changed on the record and the answer must be null, although the published table
  // did change; with four, there is a dated change and less tax.
  const pelaFicha = (dependentesIrrf: number) => {
    const { funcionarios } = contextoDe({ ...ficha, ...desde('2026-11', { dependentesIrrf }, 2) }, {}, '2026-12')
    return irrfPelaFicha(publicada, funcionarios[0]!, r)
  }
  expect(pelaFicha(2)).toBeNull()
  expect(pelaFicha(4)).toMatchObject({ semData: false })
  expect(pelaFicha(4)!.centavos).toBeLessThan(r.irrf)
  // R$ 120,82 a mais de deduções, a 27,5%.
  expect(porAcertar(ficha, r, '2026-12')).toEqual([])
  // Two dependants now deduct R$ 500,00 instead of R$ 379,18. The extra R$ 120,82 at 27,5% is R$
  // 33,23, which takes the tax from R$ 280,83 to R$ 247,60. It is reported as a change that asks
  // for the person to be reopened.
  expect(porAcertar(ficha, r, '2026-12', {}, publicada.baseLegal)).toEqual([
    ['para o acertar, reabra só esta pessoa', 280_83, 247_60],
  ])
  // Dos R$ 617,24 do mês com a complementar de R$ 1.000,00, já paga pela tabela nova, a folha tinha retido R$ 280,83.
  const complementar = {
    folhas_complementares: [{ ...COMPLEMENTAR.folhas_complementares[0]!, pagamentoEm: '2027-01-20' }],
    folhas_complementares_linhas: COMPLEMENTAR.folhas_complementares_linhas.map(guardada => ({
      ...guardada,
      linha: { ...guardada.linha, irrfCentavos: 336_41 },
    })),
  }
  // The supplementary payroll withheld R$ 336,41 and the monthly one R$ 280,83, together the R$
  // 617,24 due by the new table. The later payment has already settled the gap, so nothing may be
  // reported.
  expect(porAcertar(ficha, r, '2026-12', complementar, publicada.baseLegal)).toEqual([])
})

/** A mesma base, com outro valor publicado para o ano. */
function comOutraTabela(chave: string, mudar: (valor: never) => object) {
  // Works on a copy: rows with another key, or with no value, are passed through as they are, and
  // the matching ones get a new object. Other tests ask for the same base, so changing a row in
  // place would affect them.
  const base = fonteDaBase()
  const linhas = base.linhas.map(linha =>
    linha.chave === chave && linha.valor ? { ...linha, valor: mudar(linha.valor as never) } : linha,
  )
  return { ...base, linhas }
}
const TABELA_DO_INSS = 'folha.inss_empregado.tabela'
type Faixas = { faixas: { aliquota: number }[] }
/**
 * Halves each rate and keeps the rest of the table, such as its limits. A contribution calculated
 * with it is half the usual one, which makes the expected amounts easy to recognise.
 */
const PELA_METADE = ({ faixas, ...resto }: Faixas) => ({
  ...resto,
  faixas: faixas.map(faixa => ({ ...faixa, aliquota: faixa.aliquota / 2 })),
})
/**
 * One band without an upper limit, at a rate of zero. No salary or deduction can then produce any
 * tax.
 */
const SEM_IMPOSTO = ({ faixas: _, ...resto }: Faixas) => ({
  ...resto,
  faixas: [{ ate_centavos: null, aliquota: 0, deduzir_centavos: 0 }],
})

// Trinta dias de férias de quem ganha R$ 6.000,00: R$ 8.000,00 com o terço, e a folha não tem salário de que abater o INSS delas.
test.each<[string, string, (valor: never) => object, Mes, ReturnType<typeof porAcertar>]>([
  ['do imposto', 'folha.irrf.tabela_mensal', SEM_IMPOSTO, '2027-01', [['devolva-o num reembolso', 985_72, 0]]],
  ['do imposto do ano passado', 'folha.irrf.tabela_mensal', SEM_IMPOSTO, '2026-11', [[NO_AJUSTE_ANUAL, 985_72, 0]]],
  ['do INSS', 'folha.inss_empregado.tabela', PELA_METADE, '2026-11', [['devolva-o num reembolso', 921_51, 460_76]]],
])('as férias pagas antes de sair a tabela %s', (_, chave, mudar, mes, acertos) => {
  const ficha = { ...SIMPLES, salarioCentavos: 600_000, dependentesIrrf: 1 }
  const ferias = { remuneracaoBaseCentavos: 600_000, mediaVariaveisCentavos: 0, diasGozados: 30, diasAbono: 0 }
  const datas = { inicioISO: `${mes}-01`, pagamentoISO: `${mes}-01` }
  // The receipt is calculated with the tables known at the time of payment and then frozen. The
  // payroll reads the frozen values, so a table published later shows up as a difference and not
  // as a new receipt.
  const recibo = reciboDeFerias({ ...ferias, ...datas, ...ficha, adiantar13: false, descontos: [] }, fonteDaBase())
  const valores = valoresCongeladosDasFerias(recibo, 600_000, 0)
  const colecoes = { ferias: feriasPagas(`${mes}-01`, `${mes}-30`, 600_000, valores) }
  const r = conta(ficha, colecoes, mes)
  // Os dependentes que só depois se registraram não são a tabela.
  const deHoje = { ...ficha, dependentesIrrf: 3 }
  // Today's record has three dependants and the receipt was made with one. With the same tables
  // nothing is reported, because the comparison asks what the new table changes and not what the
  // record changes.
  expect(porAcertar(deHoje, r, mes, colecoes)).toEqual([])
  // With no tax, the whole R$ 985,72 was too much. In the year still running it can be refunded,
  // while for the year before it goes to the annual adjustment. With half the rates, INSS falls
  // from R$ 921,51 to R$ 460,76.
  expect(porAcertar(deHoje, r, mes, colecoes, comOutraTabela(chave, mudar))).toEqual(acertos)
})

test('o 13º fechado antes de sair a tabela diz-se na folha de dezembro', () => {
  const ficha = { ...SIMPLES, salarioCentavos: 600_000 }
  const entrada = { ano: 2026, admissao: '2020-01-10', desligamento: null, remuneracaoCentavos: 600_000 }
  // The closed line comes from the real calculation, so the expected value can be read from its
  // own INSS and tax instead of being written as a number.
  const linha = linhaDoDecimoFechado({ parcela: 'anual', funcionarioId: 'ana', entrada }, fonteDaBase())
  const pago = {
    decimos_fechados: [{ id: 'd', ano: 2026, parcela: 'anual', situacao: 'fechada', linhasGuardadas: { versao: 'v' } }],
    decimos_fechados_linhas: [{ registroId: 'd', versao: 'v', ano: 2026, linha }],
  }
  const r = conta(ficha, {}, '2026-12')
  const comImposto = (base?: BaseParaCalculo) => porAcertar(ficha, r, '2026-12', pago, base)
  expect(comImposto()).toEqual([])
  // The last item is taken because the month's own tax difference is also in the list. The
  // thirteenth salary kept INSS plus tax; with an empty tax table just the INSS should have been
  // kept, and that is the pair compared.
  expect(comImposto(comOutraTabela('folha.irrf.tabela_mensal', SEM_IMPOSTO)).at(-1)).toEqual([
    'para os acertar, reabra o 13º',
    linha.inssCentavos + linha.irrfCentavos,
    linha.inssCentavos,
  ])
})

// O imposto é o de dezembro, em que se pagam a folha de novembro e a complementar.
test.each([
  ['muda de faixa do INSS', 280_000, 310_000, fonteDaBase()],
  ['passa do teto do INSS', 840_000, 900_000, fonteDaBase()],
  ['começa a pagar imposto', 490_000, 540_000, fonteDaBase()],
  ['recebe depois de sair outra tabela do INSS', 650_000, 720_000, comOutraTabela(TABELA_DO_INSS, PELA_METADE)],
])('o aumento de quem %s custa o mesmo pela folha reaberta e por uma complementar', (_, de, para, baseLegal) => {
  // The raise was granted on 8 December but applies from 1 November. The November payroll was paid
  // on the 4th at the old salary, so the same money can reach the person in two ways: by closing
  // November again or by a supplementary payroll.
  const vigencia = { aPartirDe: '2026-12-08', dtEf: '2026-11-01', motivo: 'dissidio', em: '2026-12-08T12:00:00.000Z' }
  const mudanca = { ...vigencia, muda: { salarioCentavos: para }, antes: { salarioCentavos: de } }
  const ficha = { ...SIMPLES, salarioCentavos: para, vigenciasContratuais: [mudanca] } as Partial<Funcionario>
  const r = conta({ ...SIMPLES, salarioCentavos: de })
  const paga = { ...dela, funcionarioNome: 'Ana', faltas: 0, salarioContratualCentavos: de, r }
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11', pagamentoEm: '2026-12-04' }, [paga])
  const contexto = { ...contextoDe(ficha, fechada), baseLegal }
  const [folha] = contexto.fechadasDoMes
  // The supplementary line is built from the differences found in the closed month. There are no
  // earlier adjustments or other supplementary payrolls here, so it has to carry the whole raise.
  const { linha } = linhaComplementarDaPessoa(diferencasDaLinha(contexto, folha!, folha!.linhas[0]!), {
    ...{ contexto, fechada: folha!, pagamentoEm: '2026-12-20', acertos: new Map() },
    ...{ podeAfastamento: false, comAfastamento: new Set() },
    pagamentos: { fechadas: [folha!], complementares: [], rescisoes: [] },
  })
  // Calculates November as if it were open, with no closing in the context. The salary and the
  // collections given are the only things that vary between the two ways being compared.
  const reaberta = (salario: object, colecoes: Colecoes = {}) => {
    const deHoje = { ...contextoDe({ ...SIMPLES, ...salario }, colecoes), baseLegal }
    return calcularPessoaDaPrevia(deHoje, deHoje.funcionarios[0]!).r
  }
  const pagamento = { pagamentoEm: '2026-12-20' }
  const cabecalho = { ...pagamento, competencia: '2026-11', numero: 1, canceladaEm: null }
  const { folhas_complementares_linhas: linhas = [], ...complementar }: Colecoes = guardado(
    'folhas_complementares',
    cabecalho,
    [linha!],
  )
  // The stored lines need the payment date as well as the header, and `guardado` does not write it
  // on them.
  const complementarPaga = {
    ...complementar,
    folhas_complementares_linhas: linhas.map(uma => ({ ...uma, ...pagamento })),
  }
  const [soReaberta, comAComplementar] = [
    reaberta(ficha),
    // O aumento já pago fica na complementar: a folha fecha de novo com o salário de antes.
    reaberta({ salarioCentavos: de }, complementarPaga),
  ]
  const { inss, irrf, fgts, liquido } = comAComplementar
  // Each part is compared by itself: INSS, tax, FGTS and net. Equal nets could hide an error in
  // one part made up by another, and crossing a band or reaching the INSS ceiling is exactly where
  // that would happen.
  expect([
    linha!.inssCentavos + inss,
    linha!.irrfCentavos + irrf,
    linha!.fgtsCentavos + fgts,
    linha!.liquidoCentavos + liquido,
  ]).toEqual([soReaberta.inss, soReaberta.irrf, soReaberta.fgts, soReaberta.liquido])
})

test('a pensão que o recibo das férias do mês inteiro descontou não se volta a descontar', () => {
  const ficha = { ...SIMPLES, ...PENSAO, ...DESCONTO_DA_PENSAO }
  // The receipt names the pension with a suffix that the record does not have, and gives the month
  // it belongs to. The comparison must recognise it as the same discount, or it would ask for R$
  // 1.500,00 a second time.
  const descontos = [{ descricao: 'Pensão alimentícia (mensal)', competencia: '2026-11', valorCentavos: 1500_00 }]
  const colecoes = { ferias: feriasPagas('2026-11-01', '2026-11-30', 250_240, { descontos }) }
  expect(porAcertar(ficha, conta(ficha, colecoes), '2026-11', colecoes)).toEqual([])
})

test('o plano de que a pessoa já tinha saído devolve-se também quando foi o recibo das férias do mês inteiro que o descontou', () => {
  const plano = { id: 'p', tipo: 'saude', nome: 'Plano', desde: '2026-01', valorCentavos: 300_00, porAdesao: true }
  const outros = [{ ...plano, desconto: { modo: 'fixo', centavos: 120_00 } }]
  const vale = { de: '2026-01', ate: null, autorizadoEm: '2026-01-02', por: null, em: '' }
  const adesao = { beneficioId: 'p', tipo: 'saude', ...vale }
  const ficha = { ...SIMPLES, perfilBeneficioId: 'x', outrosBeneficios: [adesao] }
  const noRecibo = { descricao: 'Plano (mensal)', competencia: '2026-11', valorCentavos: 120_00 }
  // Besides the description, the discount on the receipt says which benefit it came from. That
  // link is what allows the amount to be traced to a plan the person had already left.
  const descontos = [{ ...noRecibo, verba: 'descontoPlanoDeSaude', beneficioId: 'p', tipoDoBeneficio: 'saude' }]
  const colecoes = {
    config: [{ id: 'dp', perfis: [{ id: 'x', nome: 'Perfil', outros }] }],
    ferias: feriasPagas('2026-11-01', '2026-11-30', 250_240, { descontos }),
  }
  // The month is always paid with the membership open; only today's record gets an end. Without an
  // end nothing is owed, and with the end in October the R$ 120,00 of November comes back.
  const saiuEm = (ate: string | null) =>
    porAcertar({ ...ficha, outrosBeneficios: [{ ...adesao, ate }] }, conta(ficha, colecoes), '2026-11', colecoes)
  expect([saiuEm(null), saiuEm('2026-10')]).toEqual([[], [['estornoDescontoAnterior', 120_00]]])
})

test('cancelada a complementar que a folha somou, o imposto que ficou por reter diz-se a quem corrige o mês', () => {
  const ficha = { ...SIMPLES, salarioCentavos: 670_000 }
  const linhas = COM_IMPOSTO.folhas_complementares_linhas.map(guardada => ({
    ...guardada,
    linha: { ...guardada.linha, irrfCentavos: 441_30 },
  }))
  const folhas = (canceladaEm: string | null) => ({
    folhas_complementares: COMPLEMENTAR.folhas_complementares.map(uma => ({ ...uma, canceladaEm })),
    folhas_complementares_linhas: linhas,
  })
  // Calculated while the supplementary payroll was valid, so its income and the R$ 441,30 withheld
  // in it entered the tax of the month.
  const r = conta(ficha, folhas(null))
  expect(porAcertar(ficha, r, '2026-11', folhas(null))).toEqual([])
  // Once it is cancelled, the paid tax is compared with what the salary owes alone. The second
  // amount is calculated here and not written out, so the check follows the tables in use.
  expect(porAcertar(ficha, r, '2026-11', folhas('x'))).toEqual([
    [expect.stringContaining('reabra só esta pessoa'), r.irrf, conta(ficha).irrf],
  ])
})

test.each([
  ['o certo', 348_14, []],
  ['a menos, com dependentes que já não há', 300_00, [[expect.stringContaining('reabra só esta pessoa'), 0, 48_14]]],
  ['a mais, sem os que há', 400_00, [[expect.stringContaining('declaração anual'), 0, -51_86]]],
])('a complementar paga depois da folha reteve %s', (_, irrfCentavos, acertos) => {
  const ficha = { ...SIMPLES, salarioCentavos: 490_000 }
  const [guardada] = COMPLEMENTAR.folhas_complementares_linhas
  const folhas_complementares_linhas = [{ ...guardada, linha: { ...guardada!.linha, irrfCentavos } }]
  const colecoes = { ...COMPLEMENTAR, folhas_complementares_linhas }
  // The salary alone withholds nothing, but with the supplementary payroll the month owes R$
  // 348,14. Withholding R$ 300,00 leaves R$ 48,14 short, and R$ 400,00 leaves R$ 51,86 too much,
  // shown as a negative number.
  expect(porAcertar(ficha, conta(ficha), '2026-11', colecoes)).toEqual(acertos)
})

test('o que se paga depois de fechada a folha não muda o imposto dela', () => {
  const ficha = { ...SIMPLES, salarioCentavos: 490_000 }
  const fechada = (r: object) => guardado('folhas_fechadas', { competencia: '2026-11' }, [{ ...dela, r }])
  // The closed result decides what entered the tax. A supplementary payroll that was not in it is
  // ignored, and in the next line one that was in it keeps its effect even though its record is
  // not supplied.
  expect(conta(ficha, { ...COMPLEMENTAR, ...fechada(conta(ficha)) }).irrf).toBe(0)
  expect(conta(ficha, fechada(conta(ficha, COMPLEMENTAR))).irrf).toBe(348_14)
})

test('mudou o dia do pagamento: novembro e dezembro pagam-se juntos, e o que fecha por último soma o outro', () => {
  const salario = (aPartirDe: string, forma: string) => ({ aPartirDe, salario: { forma, n: 5 } })
  // Payment dates have a starting month. November is still paid on the fifth working day of
  // December, and December on its own last working day, so the two salaries fall in the same month
  // for tax.
  const diasDePagamento = { e1: [salario('2026-01', 'diaUtil'), salario('2026-12', 'ultimoDiaUtil')] }
  const config = [{ id: 'dp', diasDePagamento }]
  const ficha = { ...SIMPLES, salarioCentavos: 490_000 }
  const dezembro = { ...dela, r: conta(ficha, { config }, '2026-12') } as unknown as LinhaDaFolhaFechada
  const folha = { competencia: '2026-12', empresaId: 'e1', pagamentoEm: '2026-12-31' }
  const { folhas_fechadas, folhas_fechadas_linhas } = guardado('folhas_fechadas', folha, [dezembro])
  // The fields used to look up stored lines are produced by the same definition that the closing
  // uses, and are then copied to each row. Without them the context would not find December's
  // payroll when calculating November.
  const aVista = FOLHA_COM_LINHAS.procura?.(dezembro, folha as FolhaFechada)
  const linhas = folhas_fechadas_linhas!.map(linha => ({ ...linha, ...aVista }))
  // R$ 4.900,00 alone would be exempt. November is calculated here after December was closed, so
  // it carries the tax of the two together.
  expect(conta(ficha, { config, folhas_fechadas: folhas_fechadas!, folhas_fechadas_linhas: linhas }).irrf).toBe(1518_14)
})

test('fechado de novo depois de uma complementar, o mês não passa do teto do INSS', () => {
  const [cabecalho] = COMPLEMENTAR.folhas_complementares
  const [linha] = COMPLEMENTAR.folhas_complementares_linhas
  const deNovembro = {
    folhas_complementares: [{ ...cabecalho, competencia: '2026-11' }],
    folhas_complementares_linhas: [{ ...linha, competencia: '2026-11' }],
  }
  const ficha = { ...SIMPLES, salarioCentavos: 900_000 }
  const doTeto = conta(ficha).inss
  // The supplementary payroll for the same month already withheld R$ 140,00 and the salary alone
  // reaches the ceiling, so the monthly payroll withholds that much less. The tax month plays no
  // part here: INSS follows the month worked, which is why the row was moved to November.
  expect(conta(ficha, deNovembro).inss).toBe(doTeto - 14_000)
  expect(conta(ficha, { folhas_complementares: [{ ...cabecalho, canceladaEm: 'x' }] }).inss).toBe(doTeto)

  // Cancelada depois disso, o que a folha deixou de reter por ela diz-se a quem corrige o mês.
  const linha11 = { ...dela, funcionarioNome: 'Ana', faltas: 0, salarioContratualCentavos: 900_000 }
  const fechada = guardado('folhas_fechadas', { competencia: '2026-11' }, [{ ...linha11, r: conta(ficha, deNovembro) }])
  // The same paid month is compared with the supplementary payroll valid and then cancelled.
  // Valid, the INSS of the two adds up to the ceiling and nothing is said.
  const outras = (canceladaEm: string | null) => {
    const folhas_complementares = deNovembro.folhas_complementares.map(uma => ({ ...uma, canceladaEm }))
    const contexto = contextoDe(ficha, { ...deNovembro, folhas_complementares, ...fechada })
    const [folha] = contexto.fechadasDoMes
    return diferencasDaLinha(contexto, folha!, folha!.linhas[0]!).outras
  }
  // After the cancellation the monthly payroll is R$ 140,00 short of the ceiling. It is marked as
  // waiting for a decision, and the income tax that depended on the same payment is reported next
  // to it.
  const inss = { rotulo: expect.stringContaining('INSS do mês'), de: doTeto - 14_000, para: doTeto, porDecidir: true }
  const imposto = expect.objectContaining({ rotulo: expect.stringContaining('declaração anual') })
  expect([outras(null), outras('x')]).toEqual([[], [imposto, inss]])
})

test('readmitida: o mês da volta só paga o contrato novo, e os de antes se refazem pelo que valia', () => {
  const contratosAnteriores = [{ admissao: '2024-03-04', desligamentoEm: '2026-11-05', matricula: '1' }]
  // October belongs to the earlier contract and gives 30 shares. In November the new contract runs
  // from the 21st, which gives 10; the five days of the old one are not added, since they are
  // settled by its termination. December gives 30 again.
  const avosEm = (mes: string) => conta({ admissao: '2026-11-21', contratosAnteriores }, {}, mes).avosPagos
  expect(['2026-10', '2026-11', '2026-12'].map(avosEm)).toEqual([30, 10, 30])
})

/**
 * The amount paid is deliberately different from the 100096 that 40% of the salary would give, so
 * a case shows whether the figure came from the closing or from the record.
 */
const PAGO = [{ ...dela, centavos: 90_000, pct: 36 }]

// With a closing, its rows decide: the amount paid, or nothing for someone who is not in it. A
// reopened closing also gives nothing. Only without one is the percentage of the record used, and
// not for a person admitted after the cut-off. The amount stands even when R$ 2.500,00 of other
// discounts leave no room for it.
test.each<[string, Colecoes, number, Dia?]>([
  ['sem fechamento, o percentual da ficha', {}, 100_096],
  ['sem fechamento, admitida depois do corte, nada', {}, 0, '2026-11-20'],
  ['fechado, o que foi pago', guardado('adiantamentos_fechados', { competencia: '2026-11' }, PAGO), 90_000],
  [
    'fechado, o que foi pago, ainda que não caiba',
    {
      ...guardado('adiantamentos_fechados', { competencia: '2026-11' }, PAGO),
      ...lancado(['descontoAvulso', { valorCentavos: 250_000 }]),
    },
    90_000,
  ],
  ['fechado sem ela, nada', guardado('adiantamentos_fechados', { competencia: '2026-11' }, []), 0],
  ['reaberto, nada', guardado('adiantamentos_fechados', { competencia: '2026-11', reabertoEm: 'ontem' }, PAGO), 0],
])('adiantamento: %s', (_, colecoes, centavos, admissao) =>
  expect(adiantamentoPedido(conta({ adiantamentoQuinzenalPct: 40, ...(admissao && { admissao }) }, colecoes))).toBe(
    centavos,
  ),
)

test('férias em dois meses: o INSS é o do mês inteiro, menos o que o recibo descontou', () => {
  const ferias = [
    { ...dela, inicio: '2026-11-21', fim: '2026-12-10', diasGozados: 20, diasAbono: 0, status: 'Programada' },
  ]
  const r = conta({}, { ferias })
  // The month has 20 shares of salary and 10 vacation days. INSS for the two bases together is
  // 32235; the receipt had already withheld 10844, so the payroll takes the remaining 21391.
  // Calculating each part by itself would apply the lower bands twice and withhold too little.
  expect(r).toMatchObject({ avosPagos: 20, baseInssCentavos: 216875, inss: 21391, fgts: 28917 })
  expect(r.ferias).toMatchObject({
    dias: 10,
    baseInssCentavos: 144584,
    inssDoMesCentavos: 32235,
    inssRetidoCentavos: 10844,
  })
  expect(conta({}, { ferias }, '2026-12').avosFerias).toBe(10)
})

describe('o ponto', () => {
  // A twelve-hour night shift every other day. Counting from the 28th, the shifts fall on the even
  // days of November, a fact that several expected numbers below depend on.
  const escalas = [
    {
      ...dela,
      postoId: 'p1',
      status: 'Ativo',
      tipoJornada: '12x36',
      diaBase: '2026-11-28',
      horaEntrada: '19:00',
      horaSaida: '07:00',
      intervaloMin: 0,
    },
  ]
  // The plus sign puts a punch on the following day. The second shift starts on 30 November and
  // ends an hour late on 1 December, so part of its time lies outside the month although the shift
  // belongs to November.
  const pontos = [...batidasDoTexto('E19:00 +S07:00', '2026-11-28'), ...batidasDoTexto('E19:00 +S08:00', '2026-11-30')]
  const ficha = { pontoDesde: '2026-11-26' }

  // Each night from 22:00 to 05:00 has seven clock hours, which count as eight because a night
  // hour lasts 52 minutes and 30 seconds: 16 for the two shifts. At 20% of 325312 / 220 that is
  // 4732. The shift of the 26th has no punches, and the clock was already in use, so it costs one
  // day: 10844.
  test('paga as noites e a extra do plantão que vira o mês, e desconta o dia sem batida', () =>
    expect(conta(ficha, { escalas, pontos })).toMatchObject({
      horasNoturnasDePagamento: 16,
      adicionalNoturno: 4732,
      minutosHoraExtra: 60,
      descontoFaltas: 10844,
    }))

  // Staying on through the day off from 07:05 to 19:00 is 715 minutes, all of them overtime. A
  // shift by itself on a day off, from 13:00 to 23:00, lasts ten hours and does not pass the
  // twelve of the schedule, so it gives none.
  test.each([
    ['a dobra de quem fica de dia na folga é toda extra', 'E19:00 +S07:00 +E07:05 +S19:00', 715],
    ['um plantão solto na folga só paga o que passa da jornada', '+E13:00 +S23:00', 0],
  ])('%s', (_, texto, minutosHoraExtra) =>
    expect(conta(ficha, { escalas, pontos: batidasDoTexto(texto, '2026-11-28') })).toMatchObject({ minutosHoraExtra }),
  )

  const emLote = (inicio: Dia, fim: Dia) => ({ escalas: [{ ...escalas[0]!, registroExterno: [{ inicio, fim }] }] })
  const disseODp = (status: string) => ({ frequencia_ajustes: [{ ...dela, data: '2026-11-24', status }] })
  // An assignment that was registered on the 20th, nine days after the return described by
  // `DE_VOLTA`. The days between the two dates have no assignment to say what was expected, yet
  // they still have to be looked at.
  const tarde = { ...escalas[0]!, id: 'nova', criadoEm: new Date('2026-11-20T12:00:00Z') }
  // The earlier assignment ended in June. It shows that the person had a schedule before, which
  // separates someone who came back from someone whose first assignment was simply registered on
  // the 20th.
  const deAntes = {
    ...{ ...escalas[0]!, id: 'antiga', status: 'Inativo', criadoEm: new Date('2024-03-04T12:00:00Z') },
    alteracaoDaEscala: { encerradaEm: '2026-06-10' },
  }
  const REGISTRADA_TARDE = { escalas: [tarde] }
  const VOLTOU = { escalas: [deAntes, tarde] }
  const DE_DIARIAS = { escalas: [{ ...deAntes, tipoJornada: 'Freelancer' }, tarde] }
  // The clock start is older than the current admission, so it belongs to an earlier period. Taken
  // by itself it would suggest that the person was already punching during the days after the
  // return.
  const DE_VOLTA = { admissao: '2026-11-11', pontoDesde: '2024-03-04' }
  // A escala pedia trabalho nos dias pares, e o relógio só começou no dia 26.
  test.each<[string, Colecoes, Partial<Funcionario>, quantos: number]>([
    ['sem mais nada', {}, {}, 12],
    ['no posto que só então se registrou', { escalas: [{ ...escalas[0]!, criadoEm: new Date('2026-11-26') }] }, {}, 12],
    ['com os primeiros dias dados em lote', emLote('2026-11-01', '2026-11-15'), {}, 12],
    ['com um deles dado por presente', disseODp('presente'), {}, 12],
    ['com um deles abonado', disseODp('abono'), {}, 11],
    ['com um deles por falta', faltou('2026-11-24'), {}, 11],
    ['com as batidas de um, importadas', { pontos: batidasDoTexto('E19:00 +S07:00', '2026-11-24') }, {}, 11],
    ['de férias até ao dia 10', { ferias: feriasPagas('2026-10-12', '2026-11-10', 250240) }, {}, 7],
    [
      'de licença sem salário até ao dia 10',
      { escalas_zeradas: [{ ...dela, inicio: '2026-11-01', fim: '2026-11-10', fimBusca: '2026-11-10' }] },
      {},
      7,
    ],
    ['que entrou no dia 20', {}, { admissao: '2026-11-20' }, 3],
    ['que já tinha o relógio', {}, { pontoDesde: '2026-10-01' }, 0],
    ['que voltou no dia 11, e só se registrou no dia 20', VOLTOU, DE_VOLTA, 4],
    ['que deixou as diárias no dia 11, e só se registrou no dia 20', DE_DIARIAS, DE_VOLTA, 4],
    ['que saiu do escritório no dia 20', REGISTRADA_TARDE, { pontoDesde: '2024-03-04' }, 0],
  ])('os dias de trabalho de antes do relógio, sem batidas, de quem está %s', (_, colecoes, resto, quantos) => {
    const contexto = contextoDe({ ...ficha, ...resto }, { escalas, ...colecoes })
    const { apuracao } = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
    // The even days from the 2nd to the 24th are 12. Vacation or leave up to the 10th leaves the 7
    // from the 12th on, and admission on the 20th leaves 3. A return on the 11th with registration
    // on the 20th leaves the 12th, 14th, 16th and 18th.
    expect(apuracao.semBatidasAntesDoRelogio).toHaveLength(quantos)
  })

  // Work paid as a daily rate, dated the 29th, which is the day off after the night shift of the
  // 28th. The two constants below move it to the day of the shift or give it a schedule.
  const DIARIA = { ...dela, data: '2026-11-29', status: 'a_pagar' }
  const NO_PLANTAO = { ...DIARIA, data: '2026-11-28' }
  const DE_DIA = { ...DIARIA, horario: '07:00–19:00' }
  // Time covered by the daily rate must not be paid again as overtime. Agreed until 19:00 and
  // worked until 21:00, just 120 minutes are extra. The lunch punched as an exit does not cut the
  // rate short, while a separate stretch from 14:00 to 20:00 outside the agreed hours leaves 360
  // minutes to be entered. Ten minutes are ignored and eleven count in full.
  test.each<
    [string, texto: string, diaria: object | null, minutosHoraExtra: number, horasNoturnas: number, porLancar: number]
  >([
    ['emendada ao plantão', 'E19:00 +S07:00 +E07:05 +S19:00', DE_DIA, 0, 8, 0],
    ['com duas horas além do combinado', 'E19:00 +S07:00 +E07:00 +S21:00', DE_DIA, 120, 8, 0],
    ['com o almoço batido como saída', '+E07:00 +S12:00 +E13:00 +S20:00', DE_DIA, 60, 0, 0],
    [
      'e, no mesmo dia, outra que a folha paga',
      '+E07:00 +S12:00 +E14:00 +S20:00',
      { ...DIARIA, horario: '07:00–12:00' },
      0,
      0,
      360,
    ],
    ['solta, de noite', '+E19:00 +S23:59', { ...DIARIA, horario: '19:00–07:00' }, 0, 0, 0],
    ['sem horário', '+E13:00 +S23:00', DIARIA, 0, 0, 0],
    ['sem horário, antes do seu plantão', 'E08:00 S16:00 E19:00 +S07:00', NO_PLANTAO, 0, 8, 0],
    ['sem horário, emendada ao seu plantão', 'E15:30 +S07:00', NO_PLANTAO, 0, 8, 0],
    ['sem horário nem batidas dela', 'E19:00 +S08:00', NO_PLANTAO, 60, 8, 0],
    ['recusada', 'E19:00 +S07:00 +E07:05 +S19:00', { ...DE_DIA, status: 'cancelado' }, 715, 8, 0],
    ['que se paga na folha', '+E13:00 +S23:00', null, 0, 1.14, 600],
    ['que se paga na folha, mas só dos poucos minutos que a lei não conta', '+E13:00 +S13:10', null, 0, 0, 0],
    ['que se paga na folha, e passa deles', '+E13:00 +S13:11', null, 0, 0, 11],
  ])(
    'a cobertura paga como diária não se paga outra vez: %s',
    (_, texto, diaria, minutosHoraExtra, noturnas, porLancar) => {
      const colecoes = { escalas, pontos: batidasDoTexto(texto, '2026-11-28'), extras: diaria ? [diaria] : [] }
      const r = conta(ficha, colecoes)
      // Night hours are compared with a tolerance because one clock hour of night work is 1.142857
      // reduced hours. Minutes of overtime are whole numbers and must match exactly.
      expect([r.minutosHoraExtra, r.horasNoturnasDePagamento]).toEqual([minutosHoraExtra, expect.closeTo(noturnas, 1)])
      const contexto = contextoDe(ficha, colecoes)
      const { folgasTrabalhadas } = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!).apuracao
      // Only time that no payment covers yet is listed, under the day off. An empty list is
      // expected both when the daily rate covers it and when there are too few minutes to count.
      expect(folgasTrabalhadas).toEqual(porLancar ? [{ data: '2026-11-29', minutos: porLancar }] : [])
    },
  )

  test('a diária do dia 1º, emendada ao último plantão, não vira hora extra do mês que acabou', () => {
    const diaria = { ...DIARIA, data: '2026-12-01', horario: '07:00–11:00' }
    const colecoes = { escalas, pontos: batidasDoTexto('E19:00 +S11:00', '2026-11-30') }
    // The shift ended at 07:00 and the person left at 11:00, so four hours are overtime: 240. With
    // a daily rate for 1 December covering those hours they disappear, even though the rate is
    // dated in the month after the one calculated.
    expect(conta(ficha, colecoes).minutosHoraExtra).toBe(240)
    expect(conta(ficha, { ...colecoes, extras: [diaria] }).minutosHoraExtra).toBe(0)
  })

  test('o contrato que passou a outro cliente, com o posto, ainda diz o horário do mês de antes', () => {
    const colecoes = {
      escalas: [{ ...dela, postoId: 'p', status: 'Ativo', tipoJornada: '6x1' }],
      pontos: batidasDoTexto('E07:00 S14:00', '2026-11-10'),
    }
    // Post and contract now belong to another client, but their history says that up to 30
    // November they belonged to the first. The contract of November has to be found through the
    // client of that month.
    const dono = { clienteId: 'novo', anteriores: [{ campo: 'clienteId', ate: '2026-11-30', valor: 'c' }] }
    const funcoes = [{ funcao: 'Vigilante', horaInicio: '07:00', horaFim: '13:00' }]
    const extras = [{ clienteId: 'c' }, dono].map(
      deles =>
        conta(
          { ...ficha, cargo: 'Vigilante' },
          {
            ...colecoes,
            postos: [{ id: 'p', nome: 'Sede', contratoId: 'k', ...deles }],
            contratos: [{ id: 'k', funcoes, ...deles }],
          },
        ).minutosHoraExtra,
    )
    // Both must give the same overtime. If the moved contract were not recognised, its hours from
    // 07:00 to 13:00 would be lost and the measure of the day would fall back on something else.
    expect(extras).toEqual([75, 75])
  })

  test('quem foi desligado no mês seguinte ainda é medido pela lotação que tinha', () => {
    const encerradas = escalas.map(escala => ({ ...escala, status: 'Inativo' }))
    const desligada = { ...ficha, status: 'Desligado' as const, desligamentoEm: '2026-12-02' }
    // On termination the assignments become inactive, but in November the person still worked
    // under them. The entire result is compared, so neither the shifts nor the absences of that
    // month may change.
    expect(conta(desligada, { escalas: encerradas, pontos })).toEqual(conta(ficha, { escalas, pontos }))
  })

  test('o que veio depois de um fechamento antecipado conta uma vez só, no mês seguinte, mesmo reaberto', () => {
    // The payroll was closed with attendance counted up to the 29th and then reopened. Reopening
    // does not lift the cut, because what came after it has been left for December.
    const cortado = {
      escalas,
      pontos,
      ...guardado('folhas_fechadas', { competencia: '2026-11', apuradoAte: '2026-11-29', reabertaEm: 'ontem' }, []),
    }
    // The salary covers the whole month, but just the shift of the 28th counts for night hours: 8
    // and not 16. The shift of the 30th, with its extra hour, comes after the cut.
    expect(conta(ficha, cortado)).toMatchObject({
      salarioBase: 250240,
      horasNoturnasDePagamento: 8,
      minutosHoraExtra: 0,
    })
    // December receives the shift of the 30th, with 8 night hours and 60 minutes. Without a cut,
    // as the next line checks, it receives nothing, so the same shift is never paid in both
    // months.
    expect(conta(ficha, cortado, '2026-12')).toMatchObject({ horasNoturnasDePagamento: 8, minutosHoraExtra: 60 })
    expect(conta(ficha, { escalas, pontos }, '2026-12').horasNoturnasDePagamento).toBe(0)
  })

  test('o corte não tira os últimos dias de quem sai no mês, nem os de quem muda de empresa no seguinte', () => {
    const corte = { competencia: '2026-11', apuradoAte: '2026-11-29' }
    const saiu = { ...ficha, desligamentoEm: '2026-11-30' }
    // Someone who leaves in the month has no following payroll to receive the remaining days, so
    // the cut is ignored and the result equals that of a month without one.
    expect(conta(saiu, { escalas, pontos, ...guardado('folhas_fechadas', corte, []) })).toEqual(
      conta(saiu, { escalas, pontos }),
    )
    const daE0Ate = { transferenciaId: 't', empresaId: 'e0', ate: '2026-11', ultimoDia: '2026-11-30' }
    const veioDaE0 = { ...ficha, empresasAnteriores: [daE0Ate] }
    // Built by hand because the cut was made by the previous company, and `guardado` always writes
    // the default one. The December payroll of the new company still has to pay the extra hour
    // left behind.
    const daE0 = { ...corte, id: '2026-11__e0', empresaId: 'e0', linhasGuardadas: { versao: 'v', total: 0 } }
    expect(conta(veioDaE0, { escalas, pontos, folhas_fechadas: [daE0] }, '2026-12').minutosHoraExtra).toBe(60)
  })
})

test('o salário congelado vence o aumento retroativo', () => {
  const aumento = {
    aPartirDe: '2026-12-20',
    dtEf: '2026-11-01',
    motivo: 'dissidio',
    em: 'x',
    antes: { salarioCentavos: 250240 },
    muda: { salarioCentavos: 270_000 },
  }
  const ficha = { ...ANA, salarioCentavos: 270_000, vigenciasContratuais: [aumento] }
  // The raise applies back to 1 November, so the record alone gives the new salary. Fixing the
  // salary must also put aside the dated changes; otherwise they would bring the raise back into a
  // month that is meant to keep the old amount.
  expect([conta(ficha).salarioBase, conta(comSalario(ficha, 250240)).salarioBase]).toEqual([270_000, 250240])
})

test('quem entra na folha, e a conta que quebra não derruba as outras', async () => {
  // One record for each way of being placed or left out. The children of the last one are a number
  // where a list is expected, which makes the calculation throw on purpose.
  const outros = [
    { id: 'sai', desligamentoEm: '2026-11-20' },
    { id: 'saiu', desligamentoEm: '2026-10-20' },
    { id: 'entra', admissao: '2026-12-01' },
    { id: 'estagio', vinculo: 'Estágio' },
    { id: 'de-outra', empresaId: 'e2' },
    { id: 'de-nenhuma', empresaId: '' },
    { id: 'quebrada', nome: 'Bia', filhosSalarioFamilia: 3 },
  ]
  const contexto = contextoDe(
    {},
    { empresas: [{ id: 'e1' }, { id: 'e2' }], funcionarios: [ANA, ...outros.map(outro => ({ ...ANA, ...outro }))] },
  )
  const memoria = criarMemoriaPorPessoa<LinhaDoMes>()
  const mes = await calcularMes(contexto, { memoria })
  const ids = Object.values(mes).map(lista => lista.map(({ func }: { func: Funcionario }) => func.id))
  // The lists come in the order paid, leaving, not paid here, failed. Whoever left in October,
  // starts in December or belongs to another company, or to none, appears in no list. The failure
  // stays with its own person and the others are still calculated.
  expect(ids).toEqual([['ana'], ['sai'], ['estagio'], ['quebrada']])
  expect(await checkupDoMes(contexto, mes)).toMatchObject({ pode: false, motivo: expect.stringContaining('Bia') })
  // The context is a new object, yet the same result object comes back. What decides whether a
  // calculation is reused is the person's own inputs, not the identity of the context. Changing
  // the cut of attendance alters those inputs and has to give a new result.
  expect((await calcularMes({ ...contexto }, { memoria })).pessoas[0]).toBe(mes.pessoas[0])
  expect((await calcularMes({ ...contexto, apuradoAte: '2026-11-10' }, { memoria })).pessoas[0]).not.toBe(
    mes.pessoas[0],
  )
})

test.each([
  ['2026-11-18', false],
  ['2026-11-25', true],
])('saiu no dia 20: a batida de %s é ressalva? %s', async (dia, ehRessalva) => {
  const contexto = contextoDe({ desligamentoEm: '2026-11-20' }, { pontos: batidasDoTexto('E07:00 S15:00', dia) })
  const { ressalvas } = await checkupDoMes(contexto, await calcularMes(contexto))
  // Punches up to the last day are normal, and only those after the 20th are a caveat. The person
  // is in the list of those leaving, so the check has to look beyond the people paid by this
  // payroll.
  expect(ressalvas.some(({ chave }) => chave === 'batidas-depois-da-saida')).toBe(ehRessalva)
})

test('com milhares, as primeiras pessoas chegam antes da conta das outras, e na ordem', async () => {
  // There are 600 people because partial results are only sent from 500 up. The numbers in the
  // names all have four digits, so ordering them as text gives the same order as ordering them as
  // numbers.
  const funcionarios = Array.from({ length: 600 }, (_, i) => ({ ...ANA, id: `${i}`, nome: `Ana ${1_000 + i}` }))
  const chegadas: string[][] = []
  const mes = await calcularMes(contextoDe({}, { funcionarios }), {
    aoTerAsPrimeiras: ({ pessoas }) => chegadas.push(pessoas.map(({ func }) => func.id)),
  })
  const ids = mes.pessoas.map(({ func }) => func.id)
  expect(ids).toHaveLength(600)
  // The first call comes at 25 people and each following one at four times as many: 25, 100 and
  // 400. The next would be at 1600, which 600 people never reach, so the full month comes just as
  // the returned value.
  expect(chegadas).toEqual([ids.slice(0, 25), ids.slice(0, 100), ids.slice(0, 400)])
})

// The header says there is one line and none is found. Treating that as an empty closing would
// mean that nobody received an advance, and the payroll would then leave it undiscounted, so
// building the context has to throw.
test('um fechamento lido sem todas as linhas não passa por vazio', () =>
  expect(() =>
    contextoDe(
      {},
      { ...guardado('adiantamentos_fechados', { competencia: '2026-11' }, PAGO), adiantamentos_fechados_linhas: [] },
    ),
  ).toThrow('mudou enquanto era lida'))

const COM_PENSAO = { pensaoAlimenticiaCentavos: 50_000 }
/**
 * An entry of 210 minutes that belongs to a company the person is no longer in. It must be pointed
 * out, since this payroll does not pay it.
 */
const DA_OUTRA = lancado(['horaExtraMes', { quantidadeMinutos: 210, empresaId: 'e0' }])

test('15 dias de atestado e a pensão já descontada não são ressalva', async () => {
  const descontada = lancado(['descontoAvulso', { valorCentavos: 50_000, descricao: 'Pensão do Davi' }])
  // From 25 October to 8 November there are exactly 15 days, the limit the company pays. One more
  // day, as in the checkup table below, is what produces the finding. The pension has a matching
  // entry of the same amount.
  const contexto = contextoDe(COM_PENSAO, { ...atestado('2026-10-25', '2026-11-08'), ...descontada })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(achados.filter(({ chave }) => ['inss-sem-zerar', 'pensao-sem-desconto'].includes(chave))).toEqual([])
})

test('quem mudou de empresa depois de pago continua, naquele mês, na que pagou e com os lançamentos dela', () => {
  const extra = lancado(['horaExtraMes', { quantidadeMinutos: 210, empresaId: 'e1' }])
  const pago = guardado('folhas_fechadas', { competencia: '2026-11' }, [{ ...dela, r: resultadoDeTeste() }])
  // The record already says the second company, but the closed line proves who paid November. The
  // entry of the first company still counts, giving the same 7763 as the 3:30 of overtime
  // elsewhere.
  expect(conta({ empresaId: 'e2' }, { ...extra, ...pago }).horaExtra).toBe(7763)
  // In the following month there is no closed line to keep the person, so the first company no
  // longer lists anyone.
  expect(contextoDe({ empresaId: 'e2' }, pago, '2026-12').funcionarios).toEqual([])
})

/** Com a régua dos sindicatos ligada. */
const emResende = (...instrumentos: object[]): Colecoes => ({
  config: [{ id: 'dp', ...ligadas() }],
  sindicatos: SINDICATOS,
  instrumentos,
  postos: [{ id: 'p', uf: 'RJ', municipio: 'Resende' }],
  escalas: [{ ...dela, postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }],
})
/**
 * Bases the unhealthy-work pay on the national minimum wage. In a year for which no minimum wage
 * is available there is then nothing to calculate it on, and that must stop the closing.
 */
const NO_MINIMO = { config: [{ id: 'dp', risco: { baseInsalubridade: 'minimo-nacional' } }] }

// Each row gives the record, the collections, the month, whether the month can still be closed,
// and one finding that must be present. Other findings may appear beside it. A missing salary or
// an entry for someone who is leaving blocks the closing, while an outdated table or a missing
// discount is a caveat. The same entry of another company is a caveat for who stays and a block
// for who leaves.
test.each<[string, Partial<Funcionario>, Colecoes, string, boolean, string]>([
  ['sem salário', { salarioCentavos: undefined }, {}, '2026-11', false, 'sem-salario'],
  [
    'insalubridade num ano sem salário mínimo',
    { insalubridadePct: 20 },
    NO_MINIMO,
    '2027-01',
    false,
    'adicional-sem-base',
  ],
  ['tabela do ano anterior', {}, {}, '2027-01', true, 'tabela-inss'],
  ['adiantamento sem registro', { adiantamentoQuinzenalPct: 40 }, {}, '2026-11', true, 'adiantamento-sem-fechar'],
  [
    'adiantamento pago e reaberto, que a folha não desconta',
    {},
    guardado(
      'adiantamentos_fechados',
      { competencia: '2026-11', dataPagamento: '2026-11-20', reabertoEm: 'ontem' },
      PAGO,
    ),
    '2026-11',
    true,
    'adiantamento-reaberto',
  ],
  [
    'salário mínimo digitado e vencido',
    {},
    { config: [{ id: 'dp', risco: { salarioMinimoCentavos: 151_800 } }] },
    '2026-11',
    true,
    'minimo-digitado',
  ],
  [
    'salário mínimo digitado no ano anterior',
    {},
    { config: [{ id: 'dp', risco: { salarioMinimoCentavos: 162_100 } }] },
    '2027-01',
    true,
    'minimo-digitado',
  ],
  [
    'salário-família digitado no ano anterior',
    {},
    { config: [{ id: 'dp', salarioFamilia: { tetoCentavos: 198_038, cotaCentavos: 6_754 } }] },
    '2027-01',
    true,
    'tabela-familia',
  ],
  [
    'convenção que acabou em dezembro, sem a nova',
    { cargo: 'Vigilante' },
    emResende(convencao('cct')),
    '2027-01',
    true,
    'convencao-vencida',
  ],
  [
    'empresa nova, a que ninguém anexou a convenção',
    { cargo: 'Vigilante' },
    emResende(convencao('cct', { anexos: [] })),
    '2026-11',
    true,
    'sem-convencao',
  ],
  [
    'duas convenções no mesmo lugar, sem a escolha do posto',
    { cargo: 'Vigilante' },
    emResende(convencao('cct'), convencao('outra')),
    '2026-11',
    true,
    'convencao-por-escolher',
  ],
  ['salário abaixo do mínimo', { salarioCentavos: 1600_00 }, {}, '2026-11', true, 'abaixo-do-minimo'],
  [
    'atestado que vem de outubro e passa dos 15 dias sem zerar a escala',
    {},
    atestado('2026-10-25', '2026-11-09'),
    '2026-11',
    true,
    'inss-sem-zerar',
  ],
  [
    'noites de antes de o relógio começar, dadas em lote',
    { pontoDesde: '2026-11-23' },
    {
      escalas: [
        {
          ...dela,
          postoId: 'p',
          status: 'Ativo',
          tipoJornada: '12x36',
          diaBase: '2026-11-01',
          criadoEm: new Date('2026-11-10T12:00:00Z'),
          registroExterno: [{ inicio: '2026-11-01', fim: '2026-11-22' }],
        },
      ],
    },
    '2026-11',
    true,
    'dias-antes-do-relogio',
  ],
  [
    'saiu para almoçar e não bateu a volta',
    {},
    {
      escalas: [
        { ...dela, postoId: 'p', status: 'Ativo', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
      ],
      pontos: batidasDoTexto('E08:00 A12:00 S17:00', '2026-11-10'),
    },
    '2026-11',
    true,
    'meio-intervalo',
  ],
  ['pensão só na ficha', COM_PENSAO, {}, '2026-11', true, 'pensao-sem-desconto'],
  [
    'lotada num posto que fechou no fim do mês',
    {},
    {
      postos: [{ id: 'p', status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-11-20', valor: 'Ativo' }] }],
      escalas: [{ ...dela, postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }],
    },
    '2026-11',
    true,
    'posto-fechado',
  ],
  [
    'lotada num posto que fechou, e aos sábados noutro',
    {},
    {
      postos: [{ id: 'p', status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-11-20', valor: 'Ativo' }] }],
      escalas: [
        { ...dela, id: 'p', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' },
        { ...dela, id: 'q', postoId: 'q', status: 'Ativo', tipoJornada: '6x1', diasFolga: [0, 1, 2, 3, 4, 5] },
      ],
    },
    '2026-11',
    true,
    'posto-fechado',
  ],
  ['lançamento da empresa antiga', {}, DA_OUTRA, '2026-11', true, 'lancamento-de-outra-empresa'],
  ['o mesmo, de quem sai', { desligamentoEm: '2026-11-20' }, DA_OUTRA, '2026-11', false, 'lancamento-de-outra-empresa'],
  [
    'lançamento de quem saiu antes do mês',
    { desligamentoEm: '2026-10-20' },
    lancado(['reembolso', { valorCentavos: 90_00 }]),
    '2026-11',
    false,
    'lancamento-de-quem-sai',
  ],
  [
    'férias marcadas dentro da licença',
    {},
    {
      escalas_zeradas: [
        { ...dela, inicio: '2026-10-10', fim: '2027-02-06', fimBusca: '2027-02-06', motivo: 'maternidade' },
      ],
      ferias: [{ ...dela, inicio: '2026-11-03', fim: '2026-12-02', diasGozados: 30, status: 'Programada' }],
    },
    '2026-11',
    false,
    'ferias-na-licenca',
  ],
  [
    'vale-transporte caro para o salário',
    { usaVT: true, perfilBeneficioId: 'vigilante' },
    { config: [{ id: 'dp', pedidoBeneficio: { vtAcimaDoSalarioPct: 5 } }] },
    '2026-11',
    true,
    'vt-acima-do-salario',
  ],
  [
    'batida de ficha apagada',
    { id: 'outra' },
    { pontos: batidasDoTexto('E08:00', '2026-11-10') },
    '2026-11',
    true,
    'batidas-sem-dono',
  ],
  [
    'falta lançada antes de chegarem as batidas do dia',
    {},
    {
      ...faltou('2026-11-10'),
      pontos: batidasDoTexto('E08:00 S17:00', '2026-11-10').map(uma => ({ ...uma, ...dela })),
    },
    '2026-11',
    true,
    'falta-com-batidas',
  ],
  [
    'batida que chegou dias depois',
    {},
    { pontos: batidasDoTexto('E08:00 S17:00', '2026-11-10').map(uma => ({ ...uma, ...dela, chegouTarde: true })) },
    '2026-11',
    true,
    'batidas-tardias',
  ],
  [
    'batida tardia de um dia que o fechamento antecipado deixou para este mês',
    {},
    {
      pontos: batidasDoTexto('E08:00 S17:00', '2026-10-30').map(uma => ({ ...uma, ...dela, chegouTarde: true })),
      ...guardado('folhas_fechadas', { competencia: '2026-10', apuradoAte: '2026-10-29' }, []),
    },
    '2026-11',
    true,
    'batidas-tardias',
  ],
  [
    'cadastrada, ou com o desligamento desfeito, depois de fechar o mês anterior',
    { admissao: '2026-10-20' },
    guardado('folhas_fechadas', { competencia: '2026-10' }, [{ funcionarioId: 'bia', r: resultadoDeTeste() }]),
    '2026-11',
    true,
    'sem-o-mes-anterior',
  ],
])('checkup: %s', async (_, ficha, colecoes, competencia, pode, chave) => {
  const contexto = contextoDe(ficha, colecoes, competencia)
  const checkup = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(checkup.pode).toBe(pode)
  expect(checkup.achados.map(achado => achado.chave)).toContain(chave)
})

test.each([
  ['está no termo confirmado', '2026-11-10', 'lanc-descontoAvulso-0', undefined],
  ['chegou depois dele', '2026-11-10', 'saldo', ['Ana: Rádio (R$ 100,00)']],
  ['o termo do mês anterior levou', '2026-10-30', 'lanc-descontoAvulso-0', undefined],
  ['esse termo não levou', '2026-10-30', 'saldo', ['Ana: Rádio (R$ 100,00)']],
])('de quem saiu, o desconto que %s', async (_, dtDeslig, id, porAcertar) => {
  // The entry has the same id as the one in the November list, which links what the termination
  // took into account with what still stands in the payroll.
  const lancamentos = [{ id: 'd', natureza: 'descontoAvulso', valorCentavos: 100_00 }]
  // The termination must both have considered the entry and show it in its final document. In the
  // cases where the only item is the balance, the discount was not collected there, and it remains
  // to be settled.
  const rescisao = {
    ...{ ...dela, situacao: 'confirmada', dtDeslig },
    origem: { calculo: { pagamentoEm: '2026-11-18', variaveisDoMes: { lancamentos } } },
    termo: { verbas: [{ id, tipo: 'desconto', natureza: 'liquido', centavos: 100_00 }] },
  }
  const contexto = contextoDe(
    { nome: 'Ana', desligamentoEm: dtDeslig },
    { ...lancado(['descontoAvulso', { id: 'd', valorCentavos: 100_00, descricao: 'Rádio' }]), rescisoes: [rescisao] },
  )
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  const achado = achados.find(({ chave }) => chave === 'lancamento-de-quem-sai')
  // The formatter uses a non-breaking space in the amount, and it is replaced to compare with
  // ordinary text. With no finding the whole expression is undefined, which is what the settled
  // cases expect.
  expect(achado?.casos.map(caso => caso.replace('\u00a0', ' '))).toEqual(porAcertar)
})

test('a ausência que espera aprovação diz-se, com os dias deste mês; a que se decidiu, não', async () => {
  // The absence starts in October and ends on 2 November, so only two of its days concern this
  // month. It is waiting for approval; the other one differs in its status and must not be
  // mentioned.
  const ausencia = { ...dela, status: 'Atestado', data: '2026-10-30', dataFim: '2026-11-02', aprovacao: 'pendente' }
  const decidida = { ...ausencia, data: '2026-11-10', dataFim: '2026-11-10', aprovacao: 'aprovada' }
  const contexto = contextoDe({ nome: 'Ana' }, { ocorrencias: [ausencia, decidida] })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(achados.find(({ chave }) => chave === 'ausencia-por-aprovar')?.casos).toEqual(['Ana: 01/11, 02/11'])
})

test.each([
  ['', {}],
  ['; já se lançaram 8h00 de hora extra', lancado(['horaExtraMes', { quantidadeMinutos: 480 }])],
])('de quem trabalhou na folga diz-se quanto a folha não paga, e em que dia%s', async (jaLancadas, lancamentos) => {
  // Eight hours net of the break, from Monday to Friday. The 14th, 21st and 28th are Saturdays,
  // and the 23rd is a Monday.
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  const contexto = contextoDe(
    { nome: 'Hugo' },
    {
      ...lancamentos,
      escalas: [{ ...dela, postoId: 'p', status: 'Ativo', ...jornada }],
      // O sábado de oito horas não se paga; no de dez, pagam-se as duas que passam da jornada.
      pontos: [
        ...batidasDoTexto('E08:00 S12:00 E13:00 S17:00', '2026-11-14'),
        ...batidasDoTexto('E08:00 S12:00 E13:00 S19:00', '2026-11-21'),
      ].map((batida, i) => ({ ...batida, ...dela, id: `b${i}` })),
      // Deste ninguém disse as horas, e o da segunda não é de folga.
      frequencia_ajustes: ['2026-11-23', '2026-11-28'].map(data => ({ ...dela, id: data, data, status: 'presente' })),
    },
  )
  const mes = calcularMesDeUmaVez(contexto)
  const { achados } = await checkupDoMes(contexto, mes)
  // Eight hours of the first Saturday are unpaid. On the second, ten were worked and the two
  // beyond the daily limit already go as overtime, so eight are listed again. The 28th has a
  // presence without punches, so it has a date but no hours. Hours already entered are added as
  // information and not subtracted.
  const horas = `8h00 em 14/11, 8h00 em 21/11 e 28/11${jaLancadas}`
  expect(achados.find(({ chave }) => chave === 'folga-trabalhada')?.casos).toEqual([`Hugo: ${horas}`])
  // The same sentence has to appear in the points to check for that person, so that the list and
  // the checkup do not tell different stories.
  expect(pontosAConferir(mes.pessoas[0]!)).toContainEqual(expect.stringContaining(`(${horas})`))
})

test.each<[string, object, object, string[] | undefined]>([
  ['remanejada', {}, { remanejoId: 'r' }, ['Ana: 2 dias em Hospital']],
  ['a cobrir outra', {}, { cobre: { nome: 'Bia' } }, ['Ana: 2 dias em Hospital']],
  ['por diária', {}, { avisoClt: true }, undefined],
  ['e recusou', {}, { estado: 'recusado' }, undefined],
  ['e não apareceu', {}, { semComparecimento: { em: '2026-11-10T12:00:00Z' } }, undefined],
  ['e estava de atestado', {}, { data: '2026-11-12' }, undefined],
  ['e tinha a escala zerada', {}, { data: '2026-11-13' }, undefined],
  ['e já tinha saído', { status: 'Desligado', desligamentoEm: '2026-11-09' }, {}, undefined],
  ['e já recebe o seu adicional', { adicionalPericulosidade: true }, {}, undefined],
])('de quem esteve uns dias num posto insalubre, %s, diz-se se a conta não o paga', async (_, ficha, como, casos) => {
  // `como` is spread last here, and this object comes after the dates further down. A case that
  // gives a `data` therefore moves all three shifts to that one day, which is how the certificate
  // and the zeroed day are tested.
  const turno = { ...dela, postoId: 'hospital', origem: 'avulso', estado: 'publicado', ...como }
  // The post has the risk from the 10th only, so of the three shifts on the 9th, 10th and 11th
  // just two count. A person who already receives hazard pay is not reported, nor is one who
  // refused, did not appear or is paid by the day.
  const contexto = contextoDe(
    { adicionalPericulosidade: false, ...ficha },
    {
      postos: [{ id: 'hospital', nome: 'Hospital' }],
      postos_risco: [{ id: 'hospital', insalubridadePct: 40, vigenteDe: '2026-11-10' }],
      turnos: ['2026-11-09', '2026-11-10', '2026-11-11'].map(data => ({ id: data, data, ...turno })),
      ...atestado('2026-11-12', '2026-11-12'),
      escalas_zeradas: [{ ...dela, inicio: '2026-11-13', fim: '2026-11-13', fimBusca: '2026-11-13', motivo: 'outro' }],
    },
  )
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(achados.find(({ chave }) => chave === 'risco-noutro-posto')?.casos).toEqual(casos)
})

test.each([
  [{}, 'Ana'],
  [lancado(['adicionalNoturnoMes', { quantidadeMinutos: 420 }]), 'Ana: já se lançaram 7h00 de adicional noturno'],
])('a noite sem horário diz também as horas que já se lançaram por ela', async (lancamentos, caso) => {
  // The shift is at night, but the presence was recorded without punches, so the night hours
  // cannot be measured. The finding names the person and adds any hours already entered by hand,
  // leaving the comparison to whoever reads it.
  const noturna = { tipoJornada: '12x36', diaBase: '2026-11-10', horaEntrada: '19:00', horaSaida: '07:00' }
  const contexto = contextoDe(SIMPLES, {
    escalas: [{ ...dela, postoId: 'p', status: 'Ativo', ...noturna }],
    frequencia_ajustes: [{ ...dela, data: '2026-11-10', status: 'presente' }],
    ...lancamentos,
  })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(achados.find(({ chave }) => chave === 'noites-sem-batidas')?.casos).toEqual([caso])
})

test.each([
  [[], ['Ana: R$ 100,00 de saldo do 13º descontados a mais; devolva com um reembolso.']],
  [[30_00], ['Ana: R$ 100,00 de saldo do 13º descontados a mais; devolva com um reembolso.']],
  [[30_00, 100_00], []],
])('do saldo do 13º cobrado a mais, com reembolsos de %j, fala-se até se devolver', async (reembolsos, textos) => {
  // The charge of R$ 100,00 was made in the October payroll for the thirteenth salary of 2025.
  // That thirteenth was closed again in November, after the charge, so the amount collected is no
  // longer owed.
  const cobranca = { id: 'saldo13-2025-e1', natureza: 'descontoSaldoDoDecimo', pedidoCentavos: 100_00 }
  const linha = { ...dela, r: resultadoDeTeste({ lancamentos: [cobranca as never] }) }
  const outubro = guardado('folhas_fechadas', { competencia: '2026-10' }, [linha])
  const contexto = contextoDe(SIMPLES, {
    ...outubro,
    folhas_fechadas_linhas: outubro.folhas_fechadas_linhas!.map(um => ({ ...um, cobrouDecimo: true })),
    decimos_fechados: [
      {
        ...{ id: 'd', empresaId: 'e1', ano: 2025, parcela: 'anual', situacao: 'fechada' },
        ...{ pagamentoEm: '2025-12-19', fechadaEm: '2026-11-05T12:00:00Z' },
      },
    ],
    ...lancado(...reembolsos.map((valorCentavos): [string, object] => ['reembolso', { valorCentavos }])),
  })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  // The finding has a key of its own for each person. A refund of R$ 30,00 does not reduce the
  // text, as it may be for something else, and one of R$ 100,00 makes it go away even when the
  // other is there too.
  expect(achados.flatMap(({ chave, texto }) => (chave === 'saldo-do-decimo-ana' ? texto : []))).toEqual(textos)
})

/**
 * Two single shifts, on the 10th and 11th, at a post that is not the person's own. The risk is
 * left out so that each case can say which one the hospital has.
 */
const NO_HOSPITAL = {
  postos: [{ id: 'hospital', nome: 'Hospital' }],
  turnos: ['2026-11-10', '2026-11-11'].map(data => ({
    ...dela,
    id: data,
    data,
    postoId: 'hospital',
    origem: 'avulso',
  })),
}
/**
 * Worth R$ 648,40 a month, twice the 20% rate and less than Ana's hazard pay of R$ 750,72. That
 * order, 324,20, 648,40, 750,72, decides which post gives more in the comparisons below.
 */
const MUITO_INSALUBRE = { insalubridadePct: 40 }
const PERIGOSO = { adicionalPericulosidade: true }

// A insalubridade de 40% é de R$ 648,40 por mês: por dois dias, R$ 43,23.
test.each<[string, [natureza: string, resto: object], string | undefined]>([
  [
    'pela rubrica',
    ['gratificacao', { valorCentavos: 43_23, rubrica: { codRubr: '32', ideTabRubr: 'P', nome: 'Adic. Insalub. 40%' } }],
    undefined,
  ],
  ['no motivo', ['gratificacao', { valorCentavos: 43_23, descricao: 'Adicional de risco no Hospital' }], undefined],
  ['pelos dias do mês', ['gratificacao', { valorCentavos: 41_82, descricao: 'Insalubridade' }], undefined],
  [
    'por um dia só',
    ['gratificacao', { valorCentavos: 21_61, descricao: 'Insalubridade' }],
    'Ana: 2 dias em Hospital; já se lançaram R$ 21,61',
  ],
  [
    'de outubro',
    ['diferencaSalarial', { valorCentavos: 43_23, referencia: '2026-10', descricao: 'Insalubridade' }],
    'Ana: 2 dias em Hospital',
  ],
  [
    'com outro motivo',
    ['gratificacao', { valorCentavos: 43_23, descricao: 'Plantão extra' }],
    'Ana: 2 dias em Hospital',
  ],
  [
    'como reembolso de outra coisa',
    ['reembolso', { valorCentavos: 80_00, descricao: 'Curso de periculosidade' }],
    'Ana: 2 dias em Hospital',
  ],
])('o adicional do posto onde se esteve, lançado à mão %s, só se pergunta se falta', async (_, lancamento, caso) => {
  const colecoes = { ...NO_HOSPITAL, postos_risco: [{ id: 'hospital', ...MUITO_INSALUBRE }], ...lancado(lancamento) }
  const contexto = contextoDe({ adicionalPericulosidade: false }, colecoes)
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  // Two days at 40% are R$ 43,23. An entry counts towards it if its item or description speaks of
  // the risk and it belongs to this month. An entry for just one day, R$ 21,61, keeps the question
  // open and is quoted in it; unrelated ones are not quoted.
  expect(achados.find(({ chave }) => chave === 'risco-noutro-posto')?.casos).toEqual(caso && [caso])
})

test.each<[string, Partial<Funcionario>, object, object, boolean]>([
  ['menor no seu posto', {}, INSALUBRE, MUITO_INSALUBRE, true],
  ['igual no seu posto', {}, MUITO_INSALUBRE, MUITO_INSALUBRE, false],
  ['maior no seu posto', {}, PERIGOSO, MUITO_INSALUBRE, false],
  ['menor na ficha', INSALUBRE, {}, MUITO_INSALUBRE, true],
  ['menor na ficha, e de outra espécie', INSALUBRE, {}, PERIGOSO, true],
  ['na ficha, e escolheu ficar com ele', { ...INSALUBRE, opcaoAdicional: 'insalubridade' }, {}, PERIGOSO, false],
])('quem tem um adicional %s, e esteve uns dias noutro, compara-se', async (_, ficha, noSeu, noOutro, falta) => {
  // The usual post and the hospital each have their own risk, and the assignment is to the usual
  // one. The difference matters just when the other post gives more, and not when the person has
  // chosen which additional pay to keep.
  const contexto = contextoDe(
    { adicionalPericulosidade: false, ...ficha },
    {
      ...NO_HOSPITAL,
      postos: [...NO_HOSPITAL.postos, { id: 'sede', nome: 'Sede' }],
      postos_risco: [
        { id: 'sede', ...noSeu },
        { id: 'hospital', ...noOutro },
      ],
      escalas: [{ ...dela, postoId: 'sede', status: 'Ativo' }],
    },
  )
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(achados.some(({ chave }) => chave === 'risco-noutro-posto')).toBe(falta)
})

test('quem cobriu dois turnos no mesmo dia deve-se um dia de adicional, o do posto que mais dá', async () => {
  // The first shift of the hospital is used three times, once at another post and twice at the
  // same one, all on the 10th. They must count as a single day, valued by the post with the higher
  // rate: R$ 21,61. The R$ 10,00 already entered does not cover it.
  const [turno] = NO_HOSPITAL.turnos
  const contexto = contextoDe(SIMPLES, {
    postos: [...NO_HOSPITAL.postos, { id: 'clinica', nome: 'Clínica' }],
    postos_risco: [
      { id: 'clinica', ...INSALUBRE },
      { id: 'hospital', ...MUITO_INSALUBRE },
    ],
    turnos: [{ ...turno, id: 'c', postoId: 'clinica' }, turno!, { ...turno, id: 'noite' }],
    ...lancado(['gratificacao', { valorCentavos: 10_00, descricao: 'Insalubridade' }]),
  })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  expect(achados.find(({ chave }) => chave === 'risco-noutro-posto')?.casos).toEqual([
    `Ana: 1 dia em Hospital; já se lançaram ${formatarCentavos(10_00)}`,
  ])
})

/**
 * With the flag of the default record on, this says that hazard pay was off up to the 15th. The
 * calculation then pays 15 days, or R$ 375,36.
 */
const DESDE_O_DIA_16 = era('adicionalPericulosidade', '2026-11-15', false)
const NUM_POSTO_PERIGOSO = {
  postos: [{ id: 'p', nome: 'Banco' }],
  postos_risco: [{ id: 'p', ...PERIGOSO }],
  escalas: [{ ...dela, postoId: 'p', status: 'Ativo' }],
}
const NO_HOSPITAL_INSALUBRE = { ...NO_HOSPITAL, postos_risco: [{ id: 'hospital', ...MUITO_INSALUBRE }] }

// A periculosidade é de R$ 750,72 por mês; a insalubridade, de R$ 324,20 a 20%, e de R$ 648,40 a 40%.
test.each<[string, Partial<Funcionario>, object, number, number | undefined]>([
  ['marcado depois na ficha', {}, {}, 750_72, 750_72],
  ['marcado depois no posto', SIMPLES, NUM_POSTO_PERIGOSO, 750_72, 750_72],
  ['que a conta não paga', SIMPLES, {}, 750_72, undefined],
  ['dos dias antes de se marcar', DESDE_O_DIA_16, {}, 375_36, undefined],
  ['do mês todo, marcado no dia 16', DESDE_O_DIA_16, {}, 750_72, 375_36],
  ['do posto que o deixou de ter no dia 21', SIMPLES, mudouDePosto('banco', 'sede'), 500_48, 500_48],
  ['da sede, antes de passar para o banco', SIMPLES, mudouDePosto('sede', 'banco'), 500_48, undefined],
  ['de quem entrou no dia 16', { admissao: '2026-11-16' }, {}, 375_36, 375_36],
  ['que falta do posto onde se esteve', { ...SIMPLES, ...INSALUBRE }, NO_HOSPITAL_INSALUBRE, 21_61, undefined],
  ['por inteiro, do posto onde se esteve', { ...SIMPLES, ...INSALUBRE }, NO_HOSPITAL_INSALUBRE, 43_23, 324_20],
])('o adicional %s, lançado à mão, diz-se se a conta já o paga', async (_, ficha, colecoes, valorCentavos, naConta) => {
  const aMao = lancado(['gratificacao', { valorCentavos, descricao: 'Adicional de risco' }])
  const contexto = contextoDe(ficha, { ...colecoes, ...aMao })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  // The finding quotes both amounts, the calculated and the manual. It appears when they cover the
  // same days. A manual R$ 375,36 for the days before the 16th completes the month and is not
  // reported, while R$ 750,72 for the whole month overlaps with the 375,36 calculated. Likewise R$
  // 21,61 is just the gap between two rates, and R$ 43,23 is a full payment on top of one.
  expect(achados.find(({ chave }) => chave === 'risco-em-dobro')?.casos).toEqual(
    naConta && [`Ana: ${formatarCentavos(naConta)} na conta e ${formatarCentavos(valorCentavos)} à mão`],
  )
  expect(achados.some(({ chave }) => chave === 'risco-noutro-posto')).toBe(false)
})

// Por 10 dias na sede, R$ 250,24.
test.each([
  ['ainda falta o do novo', 'banco', 0, true],
  ['à mão, lança-se o dos dias no novo', 'banco', 250_24, false],
  ['à mão, e não recebia nenhum, também', 'livre', 250_24, false],
  ['à mão, por menos dias que os que lá esteve, ainda falta', 'livre', 175_17, true],
])('de quem passou no dia 21 para um posto vendido com periculosidade, %s', async (_, de, valorCentavos, falta) => {
  // The posts are taken apart from the rest so that each can say what was sold to the client. The
  // role in `previstos` has to be the same as the job on the record for the comparison to apply.
  const { postos, ...colecoes } = mudouDePosto(de, 'sede')
  const ficha = { ...SIMPLES, cargo: 'Vigilante' }
  const contexto = contextoDe(ficha, {
    ...colecoes,
    postos: postos.map(posto => ({
      ...posto,
      previstos: [{ funcao: 'Vigilante', quantidade: 1, periculosidade: true }],
    })),
    ...lancado(['gratificacao', { valorCentavos, descricao: 'Periculosidade na sede' }]),
  })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  // Ten days from the 21st are a third of R$ 750,72, or R$ 250,24. An entry of R$ 175,17 pays
  // seven of them, so the question stays. What the earlier post paid does not count for the days
  // at the new one.
  expect(achados.some(({ chave }) => chave === 'risco-vendido')).toBe(falta)
  // The days at the old post are calculated and those at the new one entered by hand. They do not
  // overlap, so this must not be taken for a double payment.
  expect(achados.some(({ chave }) => chave === 'risco-em-dobro')).toBe(false)
})

test('o resumo junta o DSR em "Outros proventos", e só quando há resto', () => {
  const rotulos = { salario: 'S', periculosidade: 'P', insalubridade: 'I', horaExtra: 'H', noturno: 'N', faltas: 'F' }
  const valores = (r = resultadoDeTeste()) => resumoDoResultado(r, rotulos).proventos.map(({ centavos }) => centavos)
  expect(valores()).toEqual([250240, 75072, 325312])
  // With nothing beyond salary and hazard pay there are three rows, the last being the total. An
  // amount of 100 adds a row before the total; a row of zero is never shown.
  expect(valores(resultadoDeTeste({ dsrHoraExtra: 100, proventos: 325412 }))).toEqual([250240, 75072, 100, 325412])
})

/**
 * The description is what identifies this entry as payment of the risk. Its amount comes from each
 * case, and zero means that nothing had been paid by hand.
 */
const A_MAO = { id: 'l', natureza: 'gratificacao' as const, descricao: 'Periculosidade', referencia: null }

/**
 * Entered in November but referring to October, for the same amount that is missing. It does not
 * say what it is for, so on its own it can just raise a doubt.
 */
const EM_NOVEMBRO = {
  ...{ id: 'd', funcionarioId: 'ana', natureza: 'diferencaSalarial', situacao: 'ativo', criadoEm: '' },
  ...{ competencia: '2026-11', referencia: '2026-10', valorCentavos: 375_36 },
} as LancamentoDaPrevia
/**
 * The same entry with a description that names the hazard pay, which is enough to settle October.
 */
const DO_ADICIONAL = { ...EM_NOVEMBRO, descricao: 'Periculosidade do Cofre, que faltou em outubro' }
const NUMA_COMPLEMENTAR = {
  ...{ competencia: '2026-10', canceladaEm: null },
  linhas: [{ funcionarioId: 'ana', verbas: [{ ...EM_NOVEMBRO, rotulo: 'Diferença', motivo: 'periculosidade' }] }],
} as unknown as FolhaComplementar

// Half a month was paid in October, so half of R$ 750,72 is expected: R$ 375,36. An entry of R$
// 300,00 by hand leaves R$ 75,36. An adjustment that names the risk, in the next payroll or in a
// supplementary one, leaves nothing, while an unnamed one keeps the estimate and sets a flag. A
// cancelled entry has no effect.
test.each<[string, number, Partial<Acertos>, object | null]>([
  ['meio mês pago espera meio adicional, e mês reaberto não conta', 0, {}, { estimadoCentavos: 375_36 }],
  ['o que se lançou à mão já se pagou', 300_00, {}, { estimadoCentavos: 75_36 }],
  ['o que se acertou na folha seguinte também', 0, { lancamentos: [DO_ADICIONAL] }, null],
  ['e numa complementar', 0, { complementares: [NUMA_COMPLEMENTAR] }, null],
  [
    'ao lado de outra diferença do mês, que pode ser esta',
    0,
    { lancamentos: [EM_NOVEMBRO] },
    { estimadoCentavos: 375_36, outraDiferenca: true },
  ],
  [
    'o acerto cancelado não conta',
    0,
    { lancamentos: [{ ...DO_ADICIONAL, situacao: 'cancelado' }] },
    { estimadoCentavos: 375_36 },
  ],
])('risco registrado tarde no posto: %s', (_, valorCentavos, feitos, outubro) => {
  const acertos = { lancamentos: [], complementares: [], ...feitos }
  const lancamentos = [{ ...A_MAO, valorCentavos, pedidoCentavos: valorCentavos }]
  // The October line shows no hazard pay and 15 shares. The estimate has to follow the shares
  // actually paid, not the calendar days since the risk began in January.
  const linhas = [
    {
      ...dela,
      funcionarioNome: 'Ana',
      postoNome: '',
      postoId: null,
      faltas: 0,
      memoria: [],
      r: resultadoDeTeste({ periculosidade: 0, avosPagos: 15, lancamentos }),
    },
  ]
  const pessoa = {
    func: { ...ANA, ...SIMPLES },
    postoRisco: { id: 'p1', nome: 'Cofre', adicionalPericulosidade: true, vigenteDe: '2026-01-01' },
  }
  // Both months have the same line, but September was reopened. Its values are no longer final, so
  // only October may appear in the estimate.
  const fechadas = [
    { competencia: '2026-10', linhas },
    { competencia: '2026-09', linhas, reabertaEm: 'ontem' },
  ]
  const contexto = { competencia: '2026-11', config: PARAMETROS_DO_DP_PADRAO, baseLegal: baseComPublicadas([]) }
  // The monthly amount is given even when no past month is left to settle. In that case
  // `retroativo` is an empty list, and the item itself stays.
  expect(estimativaRetroativaDeRisco([pessoa], contexto, fechadas, acertos)).toEqual([
    expect.objectContaining({
      origem: 'periculosidade do posto Cofre',
      mensalCentavos: 75072,
      retroativo: outubro ? [{ competencia: '2026-10', ...outubro }] : [],
    }),
  ])
})
