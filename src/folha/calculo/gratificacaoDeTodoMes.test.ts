/*
 * Checks how a gratificação that repeats every month behaves as salary: by days worked, in
 * vacations, leave, overtime, absences, payslip lines and the 13º. Small in-memory collections
 * become a payroll context, and one person is calculated from it. The later tests go one step
 * further: they close a month with one set of facts, build the context again with another, and
 * compare what the Prévia proposes or merely reports. Expected amounts are in centavos, written
 * with the underscore where the decimal comma would be.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { linhasDoDemonstrativo } from '../contracheques/linhasDoDemonstrativo'
import { type LinhaDoDecimoFechado, montarDecimoFechado } from '../decimo/decimoFechado'
import { diferencasDaLinha } from '../diferencas/mudancasDepoisDoPagamento'
import { comoLinha } from '../fechamento/planoDoFechamento'
import { idDaFolhaFechada, type LinhaDaFolhaFechada } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import { comoFoiCalculado } from '../previa/pessoa/comoFoiCalculado'
import { contextoDoAcervo } from './contextoDoAcervo'
import { calcularPessoaDaPrevia } from './pessoaDaPrevia'
import { somasFecham } from './resultado'

/* Marina ganha R$ 2.800,00 e uma gratificação de R$ 600,00 que repete sem fim. */

type Colecoes = Record<string, object[]>

const dela = { funcionarioId: 'marina' }
const MARINA = { id: 'marina', nome: 'Marina', empresaId: 'e1', admissao: '2023-08-01', salarioCentavos: 2800_00 }
const SEM_FIM = { recorrente: true, ate: null } as const
/**
 * The default applies only when no argument is given. A caller that passes its own object must
 * repeat `recorrente` and `ate`, or the entry loses its repetition.
 */
const gratificacao = (resto: Partial<LancamentoDaPrevia> = SEM_FIM) => ({
  ...{ ...dela, id: 'g', natureza: 'gratificacao', competencia: '2026-01', situacao: 'ativo', valorCentavos: 600_00 },
  descricao: 'Lidera a equipe',
  ...resto,
})

/**
 * A collection passed in replaces the default one whole, it is not merged. A case that brings its
 * own `lancamentos_previa` must therefore include the gratificação again if it still wants it.
 */
function contextoDe(ficha: Partial<Funcionario> = {}, colecoes: Colecoes = {}, competencia = '2026-06') {
  const todas: Colecoes = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [{ ...MARINA, ...ficha }],
    lancamentos_previa: [gratificacao()],
    ...colecoes,
  }
  // The position in the list serves as id only for records without one of their own, because
  // `dados` is spread after it.
  const acervo = <T>(colecao: string) => (todas[colecao] ?? []).map((dados, i) => ({ id: `${i}`, ...dados }) as T)
  return contextoDoAcervo(acervo, { competencia, empresaId: 'e1', hoje: '2027-02-10' })
}

/**
 * Every case that goes through here also proves that the sums of the result close, whatever fields
 * it then compares.
 */
function conta(...argumentos: Parameters<typeof contextoDe>) {
  const contexto = contextoDe(...argumentos)
  const pessoa = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
  expect(somasFecham(pessoa.r)).toBe(true)
  return pessoa
}

/**
 * `remuneracaoBaseCentavos` is the monthly pay the receipt was based on. The payroll compares it
 * with the pay of those days now, and only a rise produces diferencaDeFerias.
 */
const feriasPagas = (inicio: string, fim: string, remuneracaoBaseCentavos: number, resto: object = {}) => ({
  ferias: [
    { ...dela, inicio, fim, status: 'Paga', valores: { remuneracaoBaseCentavos, porCompetencia: [] }, ...resto },
  ],
})
const afastada = (motivo: string, inicio: string, fim: string) => ({
  escalas_zeradas: [{ ...dela, motivo, inicio, fim, fimBusca: fim }],
})
/**
 * It has no competencia, so whoever uses it must add one. The 600 minutes are the ten hours of the
 * overtime case.
 */
const lancarHoras = { ...dela, id: 'h', natureza: 'horaExtraMes', quantidadeMinutos: 600, situacao: 'ativo' }
const FILHO = { filhosSalarioFamilia: [{ nascimento: '2020-01-01' }] }

// Only the listed fields are compared. Admission on the 23rd leaves 8 avos: 2800 × 8/30 = 746,67
// and 600 × 8/30 = 160,00. Vacations from the 16th to the 30th, paid on 2800, miss 600 × 15/30 =
// 300,00, plus a third, 400,00. Ten extra hours are 3400 ÷ 220 × 1,5 × 10 = 231,82, and an absence
// is 3400 ÷ 30 = 113,33. For the salário-família ceiling, 1300 + 600 fits and 1700 + 600 does not;
// counting the 600 twice would give 2500 and lose the benefit.
test.each<[string, Partial<Funcionario>, Colecoes, object]>([
  ['no mês inteiro', {}, {}, { proventos: 3400_00, remuneracaoMensal: 3400_00 }],
  [
    'admitida no dia 23',
    { admissao: '2026-06-23' },
    {},
    { salarioBase: 746_67, gratificacao: 160_00, proventos: 906_67 },
  ],
  ['de férias o mês todo', {}, feriasPagas('2026-06-01', '2026-06-30', 3400_00), { proventos: 0, liquido: 0 }],
  [
    'com as férias pagas antes de haver gratificação: a diferença dos dias delas, com o terço',
    {},
    feriasPagas('2026-06-16', '2026-06-30', 2800_00),
    { gratificacao: 300_00, diferencaDeFerias: 400_00 },
  ],
  [
    'encerrada a meio das férias: o recibo já a pagou',
    {},
    {
      ...feriasPagas('2026-05-17', '2026-06-15', 3400_00),
      lancamentos_previa: [gratificacao({ ...SEM_FIM, ate: '2026-05', encerradoAPartirDe: '2026-06' })],
    },
    { proventos: 1400_00, diferencaDeFerias: 0 },
  ],
  ['no mês que o INSS paga inteiro', {}, afastada('inss-doenca', '2026-05-01', '2026-07-10'), { proventos: 0 }],
  [
    'acidentada: o FGTS dos dias do INSS é também o dela',
    {},
    afastada('inss-acidente', '2026-05-01', '2026-07-10'),
    { proventos: 0, baseFgtsDoAcidente: 3400_00 },
  ],
  [
    'em licença-maternidade',
    {},
    afastada('maternidade', '2026-05-01', '2026-08-28'),
    { maternidade: { centavos: 3400_00 } },
  ],
  [
    'com dez horas extras',
    {},
    { lancamentos_previa: [gratificacao(), { ...lancarHoras, competencia: '2026-06' }] },
    { horaExtra: 231_82 },
  ],
  [
    'com uma falta',
    {},
    { ocorrencias: [{ ...dela, data: '2026-06-10', status: 'Falta' }] },
    { descontoFaltas: 113_33 },
  ],
  [
    'o adiantamento e o adicional de risco são do salário só',
    { adiantamentoQuinzenalPct: 40, adicionalPericulosidade: true },
    {},
    { adiantamentoQuinzenal: 1120_00, periculosidade: 840_00 },
  ],
  ['passa do teto do salário-família', { ...FILHO, salarioCentavos: 1700_00 }, {}, { salarioFamilia: 0 }],
  ['conta uma vez para esse teto', { ...FILHO, salarioCentavos: 1300_00 }, {}, { salarioFamilia: 6754 }],
  [
    'até um mês dito ao lançar: uma soma em partes, que se paga inteira',
    { admissao: '2026-06-23' },
    { lancamentos_previa: [gratificacao({ recorrente: true, ate: '2026-08' })] },
    { proventos: 1346_67, remuneracaoMensal: 2800_00 },
  ],
])('a gratificação de todo mês, %s', (_, ficha, colecoes, esperado) =>
  expect(conta(ficha, colecoes).r).toMatchObject(esperado),
)

test('é uma linha dela no holerite, e a explicação diz de quantos dias', () => {
  const pessoa = conta({ admissao: '2026-06-23' })
  const { proventos } = linhasDoDemonstrativo(pessoa.r)
  // The comparison is exact, so a third line among the proventos would fail it too.
  expect(proventos.map(({ descricao, centavos }) => [descricao, centavos])).toEqual([
    ['Salário', 746_67],
    ['Gratificação', 160_00],
  ])
  const como = comoFoiCalculado({ ...pessoa, agora: pessoa }).find(({ rotulo }) => rotulo === 'Gratificação')?.como
  // The formatted amount carries a non-breaking space after R$. It is swapped for a plain one so
  // that the expected text can be typed normally.
  expect(como?.replace('\u00a0', ' ')).toBe('Lidera a equipe (8/30 avos de R$ 600,00)')
})

/** O que a Prévia diz do mês que se pagou sem isto, ou com isto, depois de se saber. */
function depoisDePago(antes: Colecoes, depois: Colecoes, ficha: Partial<Funcionario> = {}, competencia = '2026-06') {
  // The closed line is not written by hand: it is the result of calculating the month with the
  // facts of `antes`, so both sides of the comparison come from the same calculation.
  const linha = comoLinha(conta(ficha, antes, competencia)) as LinhaDaFolhaFechada
  const [id, versao] = [idDaFolhaFechada(competencia, 'e1'), 'v']
  const doMes = { competencia, empresaId: 'e1', fechadaEm: '2027-01-04T12:00:00Z' }
  // The same `versao` goes on the header and on the row, tying the stored line to its closed
  // payroll.
  const fechada = {
    folhas_fechadas: [{ ...doMes, id, linhasGuardadas: { versao, total: 1 } }],
    folhas_fechadas_linhas: [{ registroId: id, versao, competencia, linha }],
  }
  // `depois` does not inherit from `antes`. Passing an empty object therefore undoes the earlier
  // fact, which is how the case of the cancelled leave works. The ficha is the same on both sides.
  const hoje = contextoDe(ficha, { ...fechada, ...depois }, competencia)
  const { propostas, outras } = diferencasDaLinha(hoje, hoje.fechadasDoMes[0]!, linha)
  return {
    propostas: propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos]),
    outras: outras.map(({ rotulo, de, para }) => [rotulo.split(' — ')[0], de, para]),
  }
}

const DEZ_DIAS = afastada('licenca-nao-remunerada', '2026-06-11', '2026-06-20')
/**
 * Ten days from the 11th to the 20th straddle this raise: five at 3400 ÷ 30 and five at 3700 ÷ 30
 * make 566,67 + 616,67, which rounds to 1183,33 when summed before rounding.
 */
const AUMENTO_NO_DIA_16: Partial<Funcionario> = {
  salarioCentavos: 3100_00,
  vigenciasContratuais: [
    {
      ...{ aPartirDe: '2026-06-16', motivo: 'outro', em: '2026-06-16T12:00:00Z' },
      ...{ antes: { salarioCentavos: 2800_00 }, muda: { salarioCentavos: 3100_00 } },
    },
  ],
}

// Without a raise, ten days of leave are 3400 × 10/30 = 1133,33, owed back in one direction or the
// other. In the case of the absences, five days are worth 566,67 both as absence and as vacation,
// so removing one and adding the other leaves nothing to propose.
test.each<[string, Parameters<typeof depoisDePago>, ReturnType<typeof depoisDePago>]>([
  [
    'dez dias de licença levam também os dela',
    [{}, DEZ_DIAS],
    { propostas: [['afastamentoAnterior', 1133_33]], outras: [] },
  ],
  [
    'e devolvem-se com ela, se a licença se desfaz',
    [DEZ_DIAS, {}],
    { propostas: [['estornoAfastamentoAnterior', 1133_33]], outras: [] },
  ],
  [
    'com um aumento a meio deles, cada dia vale o que rendeu',
    [{}, DEZ_DIAS, AUMENTO_NO_DIA_16],
    { propostas: [['afastamentoAnterior', 1183_33]], outras: [] },
  ],
  [
    'as faltas descontadas que afinal eram férias já as paga o recibo',
    [
      {
        ocorrencias: ['08', '09', '10', '11', '12'].map(dia => ({ ...dela, data: `2026-06-${dia}`, status: 'Falta' })),
      },
      feriasPagas('2026-06-08', '2026-06-12', 3400_00),
    ],
    { propostas: [], outras: [] },
  ],
  [
    'as férias que o recibo já paga tiram-na da folha com o salário',
    [{}, feriasPagas('2026-06-01', '2026-06-30', 3400_00)],
    {
      propostas: [],
      outras: [
        ['Salário', 2800_00, 0],
        ['Gratificação', 600_00, 0],
      ],
    },
  ],
])('o que só se soube depois de pago o mês: %s', (_, argumentos, esperado) =>
  expect(depoisDePago(...argumentos)).toEqual(esperado),
)

/**
 * `parte` overrides the plain 2800 line. If the 13º cannot be built, this returns false instead of
 * a line.
 */
function decimoQueFechou(parte: Partial<LinhaDoDecimoFechado>) {
  const linha = { ...dela, brutoCentavos: 2800_00, salarioCentavos: 2800_00, ...parte } as LinhaDoDecimoFechado
  const pedido = { ano: 2026, parcela: 'anual', empresaId: 'e1', pagamentoEm: '2026-12-18', agoraIso: '' } as const
  const montado = montarDecimoFechado({ ...pedido, linhas: [linha] })
  return montado.ok && montado.doc.linhas[0]
}

test.each<[string, Partial<LinhaDoDecimoFechado>, unknown[]]>([
  [
    'lançada depois de ele fechar',
    { remuneracaoCentavos: 2800_00 },
    [['13º de 2026, com o adicional de hoje', 2800_00, 3400_00]],
  ],
  ['com que ele fechou', { brutoCentavos: 3400_00, remuneracaoCentavos: 3400_00, gratificacaoCentavos: 600_00 }, []],
])('o 13º e a gratificação de dezembro, %s', (_, parte, outras) => {
  // The first case closes on 2800 and today's pay is 3400, so one row shows the change. The second
  // closed with the 600 already inside and must show none.
  const fechado = {
    decimos_fechados: [{ id: 'd', ano: 2026, parcela: 'anual', situacao: 'fechada', linhasGuardadas: { versao: 'v' } }],
    decimos_fechados_linhas: [{ registroId: 'd', versao: 'v', ano: 2026, linha: decimoQueFechou(parte) }],
  }
  // The closed 13º is given on both sides because the second context would otherwise not contain
  // it. Rows about other things are then filtered out by their label.
  const achadas = depoisDePago(fechado, fechado, {}, '2026-12').outras
  expect(achadas.filter(([rotulo]) => String(rotulo).startsWith('13º'))).toEqual(outras)
})
