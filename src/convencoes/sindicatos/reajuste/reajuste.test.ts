/*
 * Checks the salary adjustment that a collective agreement orders: the line proposed for each
 * person, what the registration cannot reach and has to be paid by hand, and what payroll proposes
 * for months already closed. Small builders make a person's record, history and agreement, and the
 * tests feed them to the real calculators and compare the cents. Most cases run in memory on one
 * fixed day; the last one writes to a test database, where its steps build on each other. The
 * amounts follow one rule: the greatest of today's salary, the earlier salary with the percentage,
 * and the floor.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { contratoCoerente } from '@/cadastro/contrato/coerencia'
import { corrigirMudancaDeContrato } from '@/cadastro/contrato/corrigirMudanca'
import { registrarMudancaDeContrato } from '@/cadastro/contrato/registrarMudanca'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { type Mes, somarDias } from '@/data/calendario/dias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import type { Acerto } from '@/folha/diferencas/acertos'
import { diferencasDaLinha } from '@/folha/diferencas/mudancasDepoisDoPagamento'
import { mesesPagosNoutroSistema } from '@/folha/fechamento/mesesDaFolha'
import { montarFolhaFechada } from '@/folha/fechamento/montarFolhaFechada'
import { comoLinha } from '@/folha/fechamento/planoDoFechamento'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Instrumento } from '../../instrumentos'
import { acordo, convencao, ligadas, versoes } from '../../regua/paraTestes'
import { cadastrosDeTeste, vigilante } from '../paraTestes'
import { cargosPorSubir } from './cargosPorSubir'
import {
  diferencasDeAntesDoReajuste,
  diferencasDeQuemSaiu,
  reajustesPagosNoutroSistema,
} from './diferencasDeAntesDoReajuste'
import { calculadoraDoReajuste, versaoDoReajuste } from './linhasDoReajuste'
import { registrarReajuste } from './registrarReajuste'

/**
 * Empty on purpose: no post carries a risk here, so hazard pay in the results comes from the
 * person's own record.
 */
const RISCOS = new Map()
/**
 * Requests are expected to start on this day, so it has to equal the hoje that cadastrosDeTeste
 * uses. It falls after the start of the version, which is why dtEf goes back to 2026-01-01.
 */
const HOJE = '2026-06-10'
/**
 * Percentage and floor table together, so either can win. 200_010 with 5% is 210_010.5, rounded to
 * 210_011, above the floor of 190_000; 170_000 with 5% is 178_500, and the floor wins.
 */
const CCT = convencao('cct', { versoes: versoes({ reajuste: { percentual: 5 }, bibliotecaConvencaoId: 'tabela' }) })
/**
 * The same record goes into the registers and into the calculator, because the steps are worked
 * out from both. Other agreements and settings come in only where a case needs them.
 */
const calcular = (ficha: Funcionario, outros: Instrumento[] = [], config = {}) =>
  calculadoraDoReajuste(cadastrosDeTeste([CCT, ...outros], [ficha], config), CCT, CCT.versoes![0]!)(ficha)
/**
 * A history with a single change. The default new salary equals the 200_010 of the standard
 * record, so history and record agree. It has no motivoTexto, so a 'dissidio' made here matches no
 * agreement's name and counts as one entered by hand on the record, which blocks the line.
 */
const mudou = (aPartirDe: string, motivo: string, muda: object = { salarioCentavos: 200_010 }) => ({
  vigenciasContratuais: [
    { aPartirDe, motivo, muda, antes: { salarioCentavos: 150_000, cargo: 'Vigia' }, em: aPartirDe },
  ],
})
const semanais = (qtdHrsSem: number) => ({ esocial: { jornada: { qtdHrsSem } } })
/**
 * Matches part of the reason only, so dates and the rest of the sentence stay out of the
 * comparison. A blocked line carries no request to register.
 */
const travada = (texto: string) => ({ situacao: 'travada', pedido: null, trava: expect.stringContaining(texto) })

// Each row overrides fields of the standard record and names only the part of the line that
// matters. In the promotion row the old 150_000 gives 157_500 with 5%, and the floor is 190_000;
// both are below the current 200_010, so nothing is due and the reason is shown. Last year's
// adjustment falls before the start of the version and is not counted. With 22 hours the floor is
// halved to 95_000, while 36 hours keep it whole.
test.each<[string, Partial<Funcionario>, object]>([
  ['o percentual', {}, { novoCentavos: 210_011, pedido: { aPartirDe: HOJE, dtEf: '2026-01-01', motivo: 'dissidio' } }],
  ['o piso, quando é maior', { salarioCentavos: 170_000 }, { novoCentavos: 190_000, peloPiso: true }],
  ['o dissídio do ano passado não impede', mudou('2025-02-01', 'dissidio'), { situacao: 'entra' }],
  ['já reajustado', mudou('2026-02-01', 'dissidio'), travada('Já tem o reajuste')],
  ['promovido na vigência', mudou('2026-02-01', 'promocao'), travada('O salário mudou')],
  ['com outra mudança hoje', mudou(HOJE, 'funcao', { cargo: 'Vigilante' }), travada('outra mudança')],
  ['admitido na vigência', { admissao: '2026-01-01' }, travada('Admissão')],
  ['sem salário', { salarioCentavos: 0 }, travada('sem salário')],
  ['a parte do piso, com 22 horas', { salarioCentavos: 80_000, ...semanais(22) }, { novoCentavos: 95_000 }],
  ['o piso inteiro, com 36 horas', { salarioCentavos: 80_000, ...semanais(36) }, { novoCentavos: 190_000 }],
  ['aprendiz', { vinculo: 'Jovem Aprendiz', salarioCentavos: 81_000 }, travada('Aprendiz')],
  [
    'com menos horas desde maio',
    { salarioCentavos: 80_000, ...semanais(22), ...mudou('2026-05-01', 'jornada', { salarioCentavos: 80_000 }) },
    { novoCentavos: 95_000, soDesde: '2026-05-01' },
  ],
])('reajuste: %s', (_, campos, linha) => expect(calcular(vigilante('a', campos))).toMatchObject(linha))

// The answer is null and not a blocked line: the version does not reach these people on their last
// step, so there is no reason to show.
test('quem não é empregado não segue convenção', () => {
  const vinculos = ['PJ / Terceirizado', 'Estágio', 'Freelancer']
  expect(vinculos.map(vinculo => calcular(vigilante('a', { vinculo })))).toEqual([null, null, null])
})

/**
 * The salary stays at the standard 200_010 unless overridden, so the monthly gap in the cases
 * below is 210_011 - 200_010 = 10_001.
 */
const saiu = (id: string, desligamentoEm: string, resto = {}) =>
  vigilante(id, { status: 'Desligado', desligamentoEm, ...resto })

/**
 * Gives each person a closed assignment at the same post, since the calculation looks for the one
 * held on the day of leaving. The fields after the spread replace those of the test registers, and
 * hoje is a parameter so that a case can run before the version starts.
 */
function diferencas(pessoas: Funcionario[], confirmadas: Rescisao[] = [], hoje = HOJE) {
  const lotacao = { postoId: 'p1', status: 'Encerrado' } as unknown as Lotacao
  const todasAsLotacoes = new Map(pessoas.map(({ id }) => [id, [{ ...lotacao, id, funcionarioId: id }]]))
  const cadastros = { ...cadastrosDeTeste([CCT], pessoas), todasAsLotacoes, hoje }
  return diferencasDeQuemSaiu(
    cadastros,
    { confirmadas, riscos: RISCOS, baseLegal: fonteDaBase() },
    CCT,
    CCT.versoes![0]!,
  )
}

// Three people stay out: one still works, one left the day before the version began with no notice
// period, and one already had the adjustment in February.
test('quem saiu na vigência, antes de o reajuste se registrar, aparece à parte com a diferença do mês', () => {
  const pessoas = [
    vigilante('ativa'),
    saiu('antes', '2025-12-31'),
    saiu('em-maio', '2026-05-20'),
    saiu('promovida', '2026-05-20', { salarioCentavos: 300_000, ...mudou('2026-03-01', 'promocao') }),
    saiu('reajustada', '2026-05-20', mudou('2026-02-01', 'dissidio')),
  ]
  // For the promoted person the gap is measured on the salary before March: the floor of 190_000
  // beats 157_500, and 190_000 - 150_000 = 40_000. It ends on the eve of the promotion, because
  // the later salary is above what the version orders.
  expect(diferencas(pessoas)).toEqual([
    { id: 'em-maio', nome: 'em-maio', saiuEm: '2026-05-20', diferencaCentavos: 10_001 },
    { id: 'promovida', nome: 'promovida', saiuEm: '2026-05-20', diferencaCentavos: 40_000, ate: '2026-02-28' },
  ])
})

// One person yields several contracts here. The current one has no leaving day and drops out; the
// ended one is rebuilt as it stood on its last day.
test('de quem foi readmitido, o contrato que acabou na vigência também conta, com o salário e o acerto de então', () => {
  const voltou = (id: string, desligamentoEm: string, vigenciasContratuais: object[] = []) => {
    const antes = { salarioCentavos: 200_010 }
    // The rehire salary starts the day after the old contract ended, so the cut at desligamentoEm
    // leaves this change out and the old contract goes back to 200_010. Dated on the leaving day
    // itself, it would put 300_000 into the old contract.
    const comeco = {
      aPartirDe: somarDias(desligamentoEm, 1),
      motivo: 'outro',
      muda: { salarioCentavos: 300_000 },
      antes,
      em: '2026-05-01',
    }
    return vigilante(id, {
      admissao: '2026-05-01',
      salarioCentavos: 300_000,
      contratosAnteriores: [{ admissao: '2024-01-10', desligamentoEm, matricula: '1', rescisaoId: `termo-${id}` }],
      vigenciasContratuais: [...vigenciasContratuais, comeco] as Funcionario['vigenciasContratuais'],
    })
  }
  const pessoas = [
    voltou('com-aviso', '2026-03-10'),
    voltou('antes', '2025-12-31'),
    voltou('reajustada', '2026-03-10', mudou('2026-02-01', 'dissidio').vigenciasContratuais),
  ]
  // The id has to match the rescisaoId kept in the former contract, or the projected date is not
  // found. There is no soNoAviso in the result because this person left after the version had
  // started.
  const confirmadas = [{ id: 'termo-com-aviso', origem: { dataProjetada: '2026-04-12' } }] as Rescisao[]
  expect(diferencas(pessoas, confirmadas)).toEqual([
    { id: 'com-aviso', nome: 'com-aviso', saiuEm: '2026-03-10', diferencaCentavos: 10_001, avisoAte: '2026-04-12' },
  ])
})

// Each entry holds the leaving day, the projected end of notice and, for one person, its corrected
// value. Whoever has no projected end is judged by the leaving day alone, so a resignation on
// 2025-12-20 gives nothing.
test('o aviso indenizado conta como tempo de serviço: o reajuste que começa no meio dele é devido nos dias que faltavam', () => {
  const avisos = {
    'aviso-passa': ['2025-12-20', '2026-01-22'],
    'aviso-acaba-antes': ['2025-11-20', '2025-12-31'],
    'pediu-demissao': ['2025-12-20', null],
    'saiu-depois': ['2026-05-20', '2026-06-22'],
    retificada: ['2025-12-20', '2026-01-22', '2026-01-01'],
  } as const
  const pessoas = Object.entries(avisos).map(([id, [saiuEm]]) => saiu(id, saiuEm, { rescisaoId: `termo-${id}` }))
  // The corrected origin is added only when there is one, since its presence makes it win over the
  // first. That is why 'retificada' counts up to 2026-01-01 and not to 2026-01-22.
  const confirmadas = Object.entries(avisos).map(([id, [, dataProjetada, corrigida]]) => ({
    id: `termo-${id}`,
    origem: { dataProjetada },
    ...(corrigida && { origemRetificada: { dataProjetada: corrigida } }),
  })) as Rescisao[]
  const quem = (id: string, saiuEm: string) => ({ id, nome: id, saiuEm, diferencaCentavos: 10_001 })
  // Both ends count: from 2026-01-01 to 2026-01-22 are 22 days, and 10_001 x 22 / 30 gives 7_334;
  // a single day gives 333. Whoever left within the version gets the monthly gap without this
  // split.
  expect(diferencas([...pessoas, saiu('sem-termo', '2025-12-20')], confirmadas)).toEqual([
    { ...quem('aviso-passa', '2025-12-20'), avisoAte: '2026-01-22', soNoAviso: { dias: 22, centavos: 7_334 } },
    { ...quem('retificada', '2025-12-20'), avisoAte: '2026-01-01', soNoAviso: { dias: 1, centavos: 333 } },
    { ...quem('saiu-depois', '2026-05-20'), avisoAte: '2026-06-22' },
  ])
  // On this day the version has not started, so the list is empty even for those whose notice
  // would run into it.
  expect(diferencas(pessoas, confirmadas, '2025-12-28')).toEqual([])
})

// With its own percentage, the acordo leaves the convention nothing to give: the person is still
// reached, so the line exists, but as 'sem-mudanca'. The 200_010 salary is above the floor too, so
// the table adds nothing.
test('quem segue um acordo só recebe o reajuste da convenção com a soma ligada, e se o acordo não tem o seu', () => {
  const ficha = vigilante('a')
  expect(calcular(ficha, [acordo('act')])).toBeNull()
  expect(calcular(ficha, [acordo('act')], ligadas('soma'))).toMatchObject({ novoCentavos: 210_011 })
  expect(calcular(ficha, [acordo('act', { reajuste: { percentual: 9 } })], ligadas('soma'))).toMatchObject({
    situacao: 'sem-mudanca',
  })
})

// The two agreements share the work: the convention gives only the percentage and the acordo only
// the floor. The raise from 150_000 to 157_500 belongs to the first, so the second must open a new
// request instead of correcting that entry.
test('com a soma ligada, o reajuste da convenção já dado não impede o piso do acordo, que é outro registro', () => {
  const act = acordo('act', { bibliotecaConvencaoId: 'tabela' })
  const cct = convencao('cct', { versoes: versoes({ reajuste: { percentual: 5 } }) })
  const [dado] = mudou('2026-03-10', 'dissidio', { salarioCentavos: 157_500 }).vigenciasContratuais
  // motivoTexto ties the entry to the convention by name. Without it the entry would count as
  // entered by hand, and the acordo's line would be blocked.
  const ana = vigilante('a', {
    salarioCentavos: 157_500,
    vigenciasContratuais: [{ ...dado!, dtEf: '2026-01-01', motivoTexto: 'cct' }],
  })
  const doAcordo = calculadoraDoReajuste(cadastrosDeTeste([cct, act], [ana], ligadas('soma')), act, act.versoes![0]!)
  expect(doAcordo(ana)).toMatchObject({
    novoCentavos: 190_000,
    corrige: null,
    pedido: { aPartirDe: HOJE, dtEf: '2026-01-01' },
  })
})

/** O que a folha propõe pagar por um mês fechado antes de a ficha mudar. */
function diferencaNaFolha(competencia: Mes, paga: Funcionario, agora: Funcionario, lancados: Acerto[] = []) {
  const mes = { competencia, empresaId: 'e1', hoje: HOJE }
  const colecoes: Record<string, object[]> = { empresas: [{ id: 'e1', nome: 'Alfa' }], funcionarios: [paga] }
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  // The month is calculated and closed with the old record first; this is the amount that the
  // later comparison takes as paid.
  const pagas = calcularMesDeUmaVez(contextoDoAcervo(acervo, mes)).pessoas.map(comoLinha)
  const { linhas, ...fechada } = montarFolhaFechada({
    competencia,
    fechadaPor: 'Rosa',
    fechadaEm: `${HOJE}T12:00:00Z`,
    linhas: pagas,
  })
  // The reader looks into this object at each call, so swapping the record here changes what the
  // next context sees. It has to come after the closing and before the new context, or both sides
  // would hold the same salary and no difference would appear.
  colecoes.funcionarios = [agora]
  // The lines are stored apart from the closed payroll and found again by registroId and versao,
  // so both have to repeat the values given here; the total is 1 because there is one person.
  colecoes.folhas_fechadas = [{ ...fechada, id: competencia, linhasGuardadas: { versao: 'v', total: 1 } }]
  colecoes.folhas_fechadas_linhas = [{ id: 'l', registroId: competencia, versao: 'v', competencia, linha: linhas[0] }]
  const contexto = contextoDoAcervo(acervo, mes)
  const { propostas } = diferencasDaLinha(contexto, contexto.fechadasDoMes[0]!, linhas[0]!, lancados)
  return propostas.map(({ natureza, valorCentavos }) => [natureza, valorCentavos])
}

/** A ficha com o reajuste registrado como a prévia o regista, se o servidor o aceita. */
function reajustar(ficha: Funcionario, percentual: number, pisoCentavos: number) {
  const cct = convencao('cct', { versoes: versoes({ reajuste: { percentual }, bibliotecaConvencaoId: 'tabela' }) })
  const cadastros = cadastrosDeTeste([cct], [ficha])
  // Replaces the test table with a single floor for the role. A floor of 0 leaves the percentage
  // to decide alone.
  const convencoes = [{ ...cadastros.convencoes[0]!, tabelaDeFuncoes: [{ nome: 'Vigilante', centavos: pisoCentavos }] }]
  const { pedido, corrige } = calculadoraDoReajuste({ ...cadastros, convencoes }, cct, cct.versoes![0]!)(ficha)!
  // The same choice the preview makes: with corrige set only the value of the existing entry
  // changes, otherwise a new entry is added. A blocked line has no request, so this helper serves
  // only records that can be adjusted.
  const mudanca = corrige
    ? corrigirMudancaDeContrato(ficha, pedido!.novo)
    : registrarMudancaDeContrato(ficha, pedido!, { em: HOJE }, HOJE)
  if (!mudanca.ok) throw new Error(mudanca.erro)
  // The salary on the record and the history have to move together; the coherence check that
  // follows compares the record before and after.
  const depois = { ...ficha, ...pedido!.novo, vigenciasContratuais: mudanca.lista! } as Funcionario
  expect(contratoCoerente(ficha, depois, HOJE, () => [])).toBe(true)
  return depois
}

// 825_00 with 5% is 866_25, below 875_00, which is half of the 1750_00 floor for 22 hours.
test('quem trabalha 22 horas por semana fica com a parte delas do piso novo', () => {
  const parcial = vigilante('a', { salarioCentavos: 825_00, ...semanais(22) })
  expect(reajustar(parcial, 5, 1750_00).salarioCentavos).toBe(875_00)
})

// For the new hire the gap is 120_00 a month, and February from the 10th counts 21 of 30 parts:
// 84_00. For the other, 162_100 with 5% is 170_205, the floor of 175_000 wins, and 50_00 is
// missing above the 170_000 already paid. That legal raise has another motive than 'dissidio', so
// it counts as an advance and does not block.
test('quem entrou na vigência recebe o piso desde a admissão; quem teve um adiantamento, o que falta para o reajuste', () => {
  const nova = vigilante('a', { admissao: '2026-02-10', salarioCentavos: 200_000 })
  expect(diferencaNaFolha('2026-02', nova, reajustar(nova, 6, 212_000))).toEqual([['diferencaSalarial', 84_00]])
  const doMinimo = { muda: { salarioCentavos: 170_000 }, antes: { salarioCentavos: 162_100 } }
  const adiantada = vigilante('a', {
    salarioCentavos: 170_000,
    vigenciasContratuais: [{ aPartirDe: '2026-01-01', motivo: 'lei', em: '2026-01-01', ...doMinimo }],
  })
  const reajustada = reajustar(adiantada, 5, 175_000)
  expect(reajustada.vigenciasContratuais).toMatchObject([{}, { aPartirDe: HOJE, dtEf: '2026-01-01' }])
  expect(diferencaNaFolha('2026-01', adiantada, reajustada)).toEqual([['diferencaSalarial', 50_00]])
})

// The 6% falls on the original 200_000, not on the 210_000 already given, which would make
// 222_600. The entry keeps its dates and changes only its value. For February 120_00 is due,
// 100_00 was already posted, and 20_00 remains.
test('o percentual que o sindicato corrigiu troca o valor do reajuste já dado, e a folha só propõe o que falta', () => {
  const ana = vigilante('a', { salarioCentavos: 200_000 })
  const comCinco = reajustar(ana, 5, 0)
  const comSeis = reajustar(comCinco, 6, 0)
  const [dado] = comCinco.vigenciasContratuais!
  expect(comSeis.vigenciasContratuais).toEqual([{ ...dado, muda: { salarioCentavos: 212_000 } }])
  const posto = { natureza: 'diferencaSalarial', valorCentavos: 100_00, em: HOJE, vale: true, origem: 'diferenca' }
  expect(diferencaNaFolha('2026-02', ana, comSeis, [posto as Acerto])).toEqual([['diferencaSalarial', 20_00]])
})

// Until 2026-02-09 the salary was 200_000 and 210_000 was due, so 100_00 is missing, or 130_00
// with the 30% hazard pay. Whoever had no raise is absent, because the registration reaches back
// to the start of the version.
test('quem teve outro aumento no meio aparece à parte, com o que faltou até ele e a periculosidade', () => {
  const promovido = (para: number) => ({
    vigenciasContratuais: [
      {
        aPartirDe: '2026-02-10',
        motivo: 'promocao',
        em: '2026-02-10',
        muda: { salarioCentavos: para },
        antes: { salarioCentavos: 200_000 },
      },
    ],
    salarioCentavos: para,
  })
  const pessoas = [
    vigilante('promovido', promovido(260_000)),
    vigilante('com-risco', { ...promovido(260_000), adicionalPericulosidade: true }),
    vigilante('adiantado', promovido(205_000)),
    vigilante('sem-aumento'),
  ]
  const riscos = { riscos: RISCOS, baseLegal: fonteDaBase() }
  const faltou = (id: string, diferencaCentavos: number) => ({ id, nome: id, diferencaCentavos, ate: '2026-02-09' })
  expect(diferencasDeAntesDoReajuste(cadastrosDeTeste([CCT], pessoas), riscos, CCT, CCT.versoes![0]!)).toEqual([
    faltou('adiantado', 100_00),
    faltou('com-risco', 130_00),
    faltou('promovido', 100_00),
  ])
  // 205_000 is still below 210_000, so this person gets both: the registration from the day of the
  // advance and the amount by hand for the days before it.
  expect(calcular(pessoas[2]!)).toMatchObject({ novoCentavos: 210_000, soDesde: '2026-02-10' })
})

// 6% of 250_000 is 150_00 a month, 195_00 with hazard pay, times two months. The February hire
// rises from 180_000 to the 190_000 floor and gets 15 of 30 parts: 50_00. The promoted person has
// no line to register, since 265_000 is below the current 270_000, and so does not appear.
test('dos meses que outro sistema pagou, o reajuste aparece à parte, antes e depois de registrado', () => {
  const com = (id: string, resto: Partial<Funcionario> = {}) => vigilante(id, { salarioCentavos: 250_000, ...resto })
  const promovida = {
    salarioCentavos: 270_000,
    vigenciasContratuais: [
      {
        aPartirDe: '2026-05-10',
        motivo: 'promocao',
        em: '2026-05-10',
        muda: { salarioCentavos: 270_000 },
        antes: { salarioCentavos: 250_000 },
      },
    ],
  }
  const antes = [
    com('ana'),
    com('com-risco', { adicionalPericulosidade: true }),
    com('entrou-em-fevereiro', { admissao: '2026-02-16', salarioCentavos: 180_000 }),
    com('promovida', promovida),
  ]
  const naEmpresa = (mes: Mes) => ({ id: `${mes}__e1`, competencia: mes, empresaId: 'e1' })
  // The records start in March, and the expected results cover January and February, the months of
  // the version before them.
  const paga = mesesPagosNoutroSistema([naEmpresa('2026-03'), naEmpresa('2026-04')])
  const riscos = { riscos: RISCOS, baseLegal: fonteDaBase() }
  const cct = convencao('cct', { versoes: versoes({ reajuste: { percentual: 6 }, bibliotecaConvencaoId: 'tabela' }) })
  const ver = (pessoas: Funcionario[]) =>
    reajustesPagosNoutroSistema(cadastrosDeTeste([cct], pessoas), riscos, paga, cct, cct.versoes![0]!)
  const deJaneiroEFevereiro = { de: '2026-01', ate: '2026-02' }
  const devidos = [
    { id: 'ana', nome: 'ana', ...deJaneiroEFevereiro, porMesCentavos: 150_00, centavos: 300_00 },
    { id: 'com-risco', nome: 'com-risco', ...deJaneiroEFevereiro, porMesCentavos: 195_00, centavos: 390_00 },
    {
      id: 'entrou-em-fevereiro',
      nome: 'entrou-em-fevereiro',
      de: '2026-02',
      ate: '2026-02',
      porMesCentavos: 100_00,
      centavos: 50_00,
    },
  ]
  expect(ver(antes)).toEqual(devidos)
  // The promoted person is left out because there is no request to register for that record. For
  // the others the list must not change after registration: the calculation sets aside the
  // retroactive date to recover what was known when those months were paid.
  expect(ver(antes.slice(0, -1).map(ficha => reajustar(ficha, 6, 190_000)))).toEqual(devidos)
})

const ATE_MARCO = { ate: '2026-03-31' }
// The salary of 170_000 makes 178_500 with 5%, so the 190_000 floor decides. Months in which the
// version did not reach the person are not owed by either route. When the person moved out of
// reach in April there is no line at all, yet the 200_00 a month up to March is still owed by
// hand.
test.each<[string, Partial<Funcionario>, Partial<Lotacao>, object | null, object[]]>([
  [
    'foi aprendiz até março',
    {
      anteriores: [{ ...ATE_MARCO, campo: 'vinculo', valor: 'Jovem Aprendiz' }],
      ...mudou('2026-04-01', 'promocao', { salarioCentavos: 170_000 }),
    },
    {},
    { novoCentavos: 190_000, soDesde: '2026-04-01' },
    [],
  ],
  [
    'veio em abril de uma empresa que a versão não alcança',
    { empresasAnteriores: [{ transferenciaId: 't', empresaId: 'e0', ate: '2026-03', ultimoDia: '2026-03-31' }] },
    {},
    { novoCentavos: 190_000, soDesde: '2026-04-01' },
    [],
  ],
  [
    'passou em abril para uma empresa que ela não alcança',
    {
      empresaId: 'e0',
      empresasAnteriores: [{ transferenciaId: 't', empresaId: 'e1', ate: '2026-03', ultimoDia: '2026-03-31' }],
    },
    {},
    null,
    [{ diferencaCentavos: 200_00, ...ATE_MARCO }],
  ],
  [
    'veio em abril de um posto de outro estado',
    {},
    { anteriores: [{ ...ATE_MARCO, campo: 'postoId', valor: 'em-minas' }] },
    { novoCentavos: 190_000, soDesde: '2026-04-01' },
    [],
  ],
])('a versão só manda nos dias em que alcançava a pessoa: %s', (_, campos, naLotacao, linha, aMao) => {
  const ana = vigilante('a', { salarioCentavos: 170_000, ...campos })
  const deTeste = cadastrosDeTeste([CCT], [ana])
  const emMinas = { id: 'em-minas', nome: 'Mina', uf: 'MG', municipio: 'Betim' } as Posto
  // Built on copies of the maps, so the extra post in another state and the changed assignment
  // belong to this case alone.
  const cadastros = {
    ...deTeste,
    postos: new Map([...deTeste.postos, [emMinas.id, emMinas]]),
    lotacoes: new Map([['a', { ...deTeste.lotacoes.get('a')!, ...naLotacao }]]),
  }
  const versao = CCT.versoes![0]!
  const calculada = calculadoraDoReajuste(cadastros, CCT, versao)(ana)
  // A null expectation passes through as null and demands that there be no line; otherwise only
  // the named fields are compared.
  expect(calculada).toEqual(linha && expect.objectContaining(linha))
  const riscos = { riscos: RISCOS, baseLegal: fonteDaBase() }
  expect(diferencasDeAntesDoReajuste(cadastros, riscos, CCT, versao)).toMatchObject(aMao)
})

/**
 * The agreement covers no company today, but did until each given day. With no days it has no past
 * coverage either.
 */
const semAnexos = (...ate: string[]): Partial<Instrumento> => ({
  anexos: [],
  anteriores: ate.map(fim => ({ campo: 'anexos', ate: fim, valor: CCT.anexos })),
})
/**
 * The reverse: no coverage until the end of March, and the agreement's own attachments from then
 * on.
 */
const SO_DESDE_ABRIL = { anteriores: [{ ...ATE_MARCO, campo: 'anexos', valor: [] }] }
const PELA_EXCECAO = {
  enquadramentoSindical: [{ instrumentoId: 'cct', desde: '2026-04-01', motivo: 'parecer', por: 'DP', em: '' }],
}
const desdeAbril = { novoCentavos: 210_011, soDesde: '2026-04-01' }
// Columns: this agreement, the other one or null, the person, the expected line and what goes by
// hand. With no other agreement, a coverage declared only in April still counts from the start of
// the version, so soDesde is null. In the last case April belongs to the other agreement: the
// registration starts on 2026-05-01, January to March go by hand at 100_01 a month, and April is
// owed by neither.
test.each<[string, Partial<Instrumento>, Partial<Instrumento> | null, Partial<Funcionario>, object | null, object[]]>([
  ['trocou em abril a outra por esta', SO_DESDE_ABRIL, semAnexos('2026-03-31'), {}, desdeAbril, []],
  [
    'trocou em abril esta pela outra',
    semAnexos('2026-03-31'),
    SO_DESDE_ABRIL,
    {},
    null,
    [{ diferencaCentavos: 100_01, ...ATE_MARCO }],
  ],
  ['só em abril disse que a seguia', SO_DESDE_ABRIL, null, {}, { novoCentavos: 210_011, soDesde: null }, []],
  ['segue a outra, e a pessoa esta, por exceção', semAnexos(), {}, PELA_EXCECAO, desdeAbril, []],
  [
    'trocou em abril a outra, que então acabava, por esta',
    SO_DESDE_ABRIL,
    { ...semAnexos('2026-03-31'), versoes: versoes({}, { vigenteAte: '2026-03-31' }) },
    {},
    desdeAbril,
    [],
  ],
  [
    'seguiu a outra só em abril',
    {
      anteriores: [ATE_MARCO, { ate: '2026-04-30', valor: [] }].map(um => ({
        valor: CCT.anexos,
        campo: 'anexos',
        ...um,
      })),
    },
    {
      anexos: [],
      anteriores: [
        { ...ATE_MARCO, valor: [] },
        { ate: '2026-04-30', valor: CCT.anexos },
      ].map(um => ({ campo: 'anexos', ...um })),
    },
    {},
    { novoCentavos: 210_011, soDesde: '2026-05-01' },
    [{ diferencaCentavos: 100_01, ...ATE_MARCO }],
  ],
])('o reajuste é dos dias em que se seguia a convenção: a empresa %s', (_, desta, daOutra, campos, linha, aMao) => {
  const cct = { ...CCT, ...desta }
  const outra = daOutra && { ...convencao('outra'), ...daOutra }
  const ana = vigilante('a', campos)
  const cadastros = cadastrosDeTeste(outra ? [cct, outra] : [cct], [ana])
  const versao = cct.versoes![0]!
  expect(calculadoraDoReajuste(cadastros, cct, versao)(ana)).toEqual(linha && expect.objectContaining(linha))
  const riscos = { riscos: RISCOS, baseLegal: fonteDaBase() }
  expect(diferencasDeAntesDoReajuste(cadastros, riscos, cct, versao)).toMatchObject(aMao)
})

// 170_000 with 5% is 178_500, below both floors. One registration carries one value, 190_000 from
// May, so the 100_00 a month up to 180_000 from January to April is left over. The role table is
// emptied so that only the dated floors count.
test('do piso que sobe em dois degraus, o registro dá o último, e o primeiro lança-se à mão', () => {
  const ana = vigilante('a', { salarioCentavos: 170_000 })
  const cadastros = cadastrosDeTeste([CCT], [ana])
  const pisos = [
    { funcao: 'vigilante', centavos: 180_000, aPartirDe: '2026-01-01' },
    { funcao: 'vigilante', centavos: 190_000, aPartirDe: '2026-05-01' },
  ]
  const comDegraus = { ...cadastros, convencoes: [{ ...cadastros.convencoes[0]!, tabelaDeFuncoes: [], pisos }] }
  const versao = CCT.versoes![0]!
  expect(calculadoraDoReajuste(comDegraus, CCT, versao)(ana)).toMatchObject({
    novoCentavos: 190_000,
    soDesde: '2026-05-01',
  })
  const riscos = { riscos: RISCOS, baseLegal: fonteDaBase() }
  expect(diferencasDeAntesDoReajuste(comDegraus, riscos, CCT, versao)).toMatchObject([
    { diferencaCentavos: 100_00, ate: '2026-04-30' },
  ])
})

// An ended version is returned only while there is no other; a later one takes its place even
// before it starts. It is listed first here, so the choice cannot depend on the order of the list.
test('a versão que acabou não dá reajuste a ninguém, e cede o lugar à seguinte', () => {
  const [velha] = versoes(
    { reajuste: { percentual: 5 } },
    { id: 'velha', vigenteDe: '2025-01-01', vigenteAte: '2025-12-31' },
  )
  const cct = convencao('cct', { versoes: [velha!] })
  expect(versaoDoReajuste(cct, HOJE)).toBe(velha)
  expect(calculadoraDoReajuste(cadastrosDeTeste([cct], []), cct, velha!)(vigilante('a'))).toMatchObject(
    travada('A versão acabou em 31/12/2025'),
  )
  const [nova] = versoes({ reajuste: { percentual: 5 } }, { vigenteDe: '2026-07-01' })
  expect(versaoDoReajuste({ ...cct, versoes: [nova!, velha!] }, HOJE)).toBe(nova)
})

// With a table the role is compared with the floor of 190_000; without one, what counts is whether
// its base is still the 200_010 that people earned before. An empty sentence means there is
// nothing to warn about.
test.each<[string, number, string | undefined, string]>([
  [
    'abaixo da tabela nova',
    180_000,
    'tabela',
    'Em Cargos e Salários, Vigilante continua a R$ 1.800,00: mude-o lá também',
  ],
  ['já no piso novo', 190_000, 'tabela', ''],
  ['sem tabela, no salário que as pessoas tinham', 200_010, undefined, 'Vigilante continua a R$ 2.000,10'],
  ['sem tabela, já mudado', 210_011, undefined, ''],
])('depois do reajuste, o cargo %s', (_, salarioBaseCentavos, bibliotecaConvencaoId, frase) => {
  const cadastros = cadastrosDeTeste([], [], { cargos: [{ nome: 'Vigilante', salarioBaseCentavos }] })
  const [versao] = versoes({ reajuste: { percentual: 5 }, bibliotecaConvencaoId })
  const dita = cargosPorSubir(cadastros, versao!, [{ cargo: 'Vigilante', atualCentavos: 200_010 }])
  // Currency text may hold a non-breaking space, which the pattern turns into a plain one. An
  // empty expectation demands an exactly empty answer.
  expect(frase ? dita.replace(/\s/g, ' ') : dita).toEqual(frase && expect.stringContaining(frase))
})

// A percentage of 0 counts as none, and without a table either the version is dropped; the draft
// is dropped by its status despite its 5%.
test('o rascunho e a versão sem percentual nem tabela não têm prévia', () => {
  const lista = [
    ...versoes({ reajuste: { percentual: 0 } }),
    ...versoes({ reajuste: { percentual: 5 } }, { situacao: 'rascunho' }),
  ]
  expect(versaoDoReajuste(convencao('c', { versoes: lista }), HOJE)).toBeNull()
})

test('a ficha que mudou ou sumiu depois da prévia fica de fora, e registrar de novo não soma outra vez', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('RH')
  const ficha = (id: string) => `orgs/${AMBIENTE_DE_TESTE}/funcionarios/${id}`
  await servidor.banco.gravar(ficha('a'), { ...vigilante('a') })
  // Stored with another salary than the one used for the preview below, as if it had been edited
  // in between; 'c' is not stored at all.
  await servidor.banco.gravar(ficha('b'), { ...vigilante('b', { salarioCentavos: 250_000 }) })
  const linhas = ['a', 'b', 'c'].map(id => calcular(vigilante(id))!)
  // The call rejects although 'a' was registered: the failures do not undo what was written, and
  // the message names each one left out with its reason.
  await expect(registrarReajuste(linhas, calcular, HOJE)).rejects.toThrow(
    '1 reajuste(s) registrado(s). Ficaram de fora: b: a ficha mudou desde a prévia; c: a ficha não existe mais.',
  )
  await expect(registrarReajuste(linhas.slice(0, 1), calcular, HOJE)).rejects.toThrow('(Já tem o reajuste')
  // Still 210_011 after the second attempt; a repeated 5% would have given 220_512.
  expect(await servidor.banco.ler(ficha('a'))).toMatchObject({
    salarioCentavos: 210_011,
    vigenciasContratuais: [{ dtEf: '2026-01-01' }],
  })

  const corrigida = convencao('cct', { versoes: versoes({ reajuste: { percentual: 6 } }) })
  const comSeis = calculadoraDoReajuste(
    cadastrosDeTeste([corrigida], [vigilante('a')]),
    corrigida,
    corrigida.versoes![0]!,
  )
  // Calculated from the stored record, which already has the adjustment, so the line is a
  // correction of that entry and not a second raise.
  const linha = comSeis((await servidor.banco.ler<Funcionario>(ficha('a')))!)!
  const evento = `orgs/${AMBIENTE_DE_TESTE}/esocial_eventos/s2206`
  // An eSocial contract change event for the same person, dated the day of the registration. While
  // it is only sent the correction is refused; once accepted it goes through.
  const doDia = { codigo: 'S-2206', referencia: { funcionarioId: 'a' }, entrada: { dtAlteracao: HOJE } }
  await servidor.banco.gravar(evento, { ...doDia, situacao: 'enviado' })
  await expect(registrarReajuste([linha], comSeis, HOJE)).rejects.toThrow('está a caminho do governo')
  await servidor.banco.atualizar(evento, { situacao: 'aceito' })
  await registrarReajuste([linha], comSeis, HOJE)
  // 200_010 with 6% gives 212_011. There is still one entry, and its earlier salary is the
  // original one, so the second percentage replaced the first.
  expect(await servidor.banco.ler(ficha('a'))).toMatchObject({
    salarioCentavos: 212_011,
    vigenciasContratuais: [{ aPartirDe: HOJE, antes: { salarioCentavos: 200_010 } }],
  })
})
