/*
 * Checks that the instrument picked by the rule reaches the November 2026 payroll, and that later
 * changes do not rewrite that month by accident. calcular builds collections in memory around one
 * employee and runs the month; folha cuts the result down to the night premium, the meal voucher
 * per paid unit and the wage floor named by the check-up. Several tests compare these with
 * DE_ANTES or DA_CONVENCAO, the figures without and with the convention's clauses.
 */
import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { expect, onTestFinished, test, vi } from 'vitest'
import { aplicarCategoriasDosCargos } from '@/cadastro/cargos/categoriasDosCargos'
import { cargosNaData, comOPassado, comOsTirados, mudancasNosCargos } from '@/cadastro/cargos/passadoDosCargos'
import type { Cargo } from '@/cadastro/tipos'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { montarFolhaFechada } from '@/folha/fechamento/montarFolhaFechada'
import { comoLinha } from '@/folha/fechamento/planoDoFechamento'
import { checkupDoMes } from '@/folha/previa/checkupDoMes'
import type { Clausulas, Instrumento } from '../instrumentos'
import { versaoSeguinte } from '../sindicatos/instrumentos/edicao'
import { chaveLigada, mudarChave } from './chaves'
import { acordo, convencao, ligadas, SINDICATOS, versoes } from './paraTestes'

const politica = (id: string, valorCentavos: number, resto: object = {}) => ({
  id,
  nome: id,
  categoria: 'vigilancia',
  uf: 'RJ',
  municipios: [],
  vigenteDe: '2026-01-01',
  situacao: 'ativa',
  alimentacao: [{ id: 'vr', tipo: 'VR', nome: 'Tíquete', valorCentavos, unidade: 'plantao', clausula: '' }],
  ...resto,
})
/**
 * Citing velha leads to nova from 2026-10-01 on, so November pays 5000 and not 4000. do-estado
 * matches the state of the post and gives 3000 when no clause decides.
 */
const politicasBeneficio = [
  politica('do-estado', 3000),
  politica('velha', 4000, { uf: 'SP', substituidaPor: { id: 'nova', aPartirDe: '2026-10-01' } }),
  politica('nova', 5000, { uf: 'SP', vigenteDe: '2026-10-01' }),
]
const tabela = (id: string, uf: string, centavos: number) => ({
  id,
  nome: id,
  uf,
  categoria: 'vigilancia',
  vigenteDe: '2026-01-01',
  pisos: [{ funcao: 'vigilante', centavos }],
})

const ANA = {
  id: 'ana',
  nome: 'Ana',
  cargo: 'Vigilante',
  empresaId: 'e1',
  admissao: '2024-03-04',
  salarioCentavos: 220_000,
  usaVR: true,
  vinculo: 'CLT - Prazo Indeterminado',
}

/**
 * mais replaces whole collections, not single records: passing postos drops the default p1.
 */
function calcular(chaves: object, instrumentos: Instrumento[], mais: Record<string, object[]> = {}) {
  const dela = { funcionarioId: 'ana' }
  const colecoes: Record<string, object[]> = {
    instrumentos,
    sindicatos: SINDICATOS,
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    config: [{ id: 'dp', politicasBeneficio, ...chaves }],
    convencoes: [tabela('do-lugar', 'RJ', 230_000), tabela('citada', 'SP', 240_000)],
    funcionarios: [ANA],
    postos: [{ id: 'p1', nome: 'Cais', uf: 'RJ', municipio: 'Niterói' }],
    escalas: [{ ...dela, id: 'l', postoId: 'p1', status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-11-01' }],
    lancamentos_previa: [
      {
        ...dela,
        id: 'n',
        natureza: 'adicionalNoturnoMes',
        competencia: '2026-11',
        situacao: 'ativo',
        valorCentavos: 0,
        quantidadeMinutos: 525,
      },
    ],
    ...mais,
  }
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-11', empresaId: 'e1', hoje: '2026-11-01' })
  return { contexto, mes: calcularMesDeUmaVez(contexto) }
}

async function folha(...pedido: Parameters<typeof calcular>) {
  const { contexto, mes } = calcular(...pedido)
  const { r, beneficios } = mes.pessoas[0]!
  const piso = (await checkupDoMes(contexto, mes)).achados.find(({ chave }) => chave === 'abaixo-do-piso')?.casos[0]
  // The finding is a text with an amount, and keeping only its digits leaves centavos. No finding
  // gives undefined, and a month with no voucher paid gives 0 / 0, which is NaN.
  return [r.adicionalNoturno, beneficios.vr.brutoCentavos / beneficios.vr.pagos, piso?.replace(/\D/g, '')]
}

const QUEM = { por: 'u', porNome: 'Rosa', em: '2026-12-05T12:00:00Z' }

/** Os parâmetros depois de um cargo mudar, pelo caminho por que se gravam. */
function depoisDeMudar(guardado: Cargo, mudanca: Partial<Cargo>, valeDesde: ValeDesde) {
  const antes = { cargos: [guardado], categoriaDosCargos: {} }
  const nomeAntes = () => guardado.nome
  const novos = aplicarCategoriasDosCargos(antes, [{ ...guardado, ...mudanca }], nomeAntes, () => undefined, QUEM)
  const depois = { ...antes, ...novos }
  // Dates the change: with '2026-12-01' November still sees the old job, and with SEMPRE the new
  // values count for November too.
  return { ...depois, cargos: comOPassado(depois.cargos, mudancasNosCargos(antes, depois, nomeAntes), () => valeDesde) }
}

const CLAUSULAS = {
  beneficioPoliticaId: 'velha',
  bibliotecaConvencaoId: 'citada',
  adicionais: { noturnoPercentual: 30 },
}
const CCT = convencao('cct', { versoes: versoes(CLAUSULAS) })
/**
 * No company is listed now, but ['e1'] held until 2026-11-30, so in November the accord still
 * covers the employee.
 */
const ACORDO_DE_ANTES = {
  ...acordo('x'),
  empresaIds: [],
  anteriores: [{ campo: 'empresaIds', ate: '2026-11-30', valor: ['e1'] }],
}
/**
 * The premiums fit 525 minutes taken as ten night hours of 52.5 minutes, at 220_000 / 220 = 1000
 * an hour: 20% gives 2000 and the 30% of the clauses gives 3000. Both floors are above the salary
 * of 220_000, so the check-up has a finding in either case.
 */
const [DE_ANTES, DA_CONVENCAO] = [
  [2000, 3000, '230000'],
  [3000, 5000, '240000'],
]

// An accord that says nothing still displaces the convention, so the figures fall back to
// DE_ANTES; with soma on, the convention's clauses count again. Two conventions for the same place
// leave neither chosen.
test.each([
  ['sem a chave', {}, [CCT], DE_ANTES],
  ['com a chave', ligadas(), [CCT], DA_CONVENCAO],
  ['num lugar ambíguo', ligadas(), [CCT, convencao('outra')], DE_ANTES],
  ['num acordo que nada diz', ligadas(), [CCT, acordo('x')], DE_ANTES],
  ['num acordo de que a empresa só saiu em dezembro', ligadas(), [CCT, ACORDO_DE_ANTES], DE_ANTES],
  ['no mesmo acordo, com a soma', ligadas('soma'), [CCT, acordo('x')], DA_CONVENCAO],
  ['citando a política que não existe', ligadas(), [acordo('x', { beneficioPoliticaId: 'sumiu' })], DE_ANTES],
])('o noturno, o vale e o piso %s', async (_, chaves, instrumentos, esperado) =>
  expect(await folha(chaves, instrumentos)).toEqual(esperado),
)

test('quem trabalha 20 horas por semana só está abaixo do piso se ganha menos do que a parte dele', async () => {
  const lotacao = { id: 'l', funcionarioId: 'ana', postoId: 'p1', status: 'Ativo', tipoJornada: '5x2' }
  // Four hours on five days make 20 a week, and 230_000 × 20 / 44 is 104_545: a salary of 110_000
  // passes and 100_000 is reported.
  const escalas = [{ ...lotacao, horaEntrada: '08:00', horaSaida: '12:00', intervaloMin: 0 }]
  const pisoDeQuemGanha = async (salarioCentavos: number) =>
    (await folha({}, [], { escalas, funcionarios: [{ ...ANA, salarioCentavos }] }))[2]
  expect(await Promise.all([110_000, 100_000].map(pisoDeQuemGanha))).toEqual([undefined, '104545'])
})

const VIGILANTE = { nome: 'Vigilante', categoriaSindical: 'Vigilância patrimonial' }
const ASSEIO = { categoriaSindical: 'Asseio e conservação' }
const SO_VIGILANTES = acordo('x', CLAUSULAS, { abrangencia: { funcoes: ['Vigilante'], postoIds: [] } })
const comCargo = (cargo: string) => ({ funcionarios: [{ ...ANA, cargo }] })

// In the second row the job was always in the other category, so no vigilancia policy or table
// fits: the premium stays at 2000, no voucher is paid (NaN) and there is no floor to compare. In
// the last row the accord must still recognise the job by its former name.
test.each([
  ['noutra categoria desde dezembro', depoisDeMudar(VIGILANTE, ASSEIO, '2026-12-01'), {}, DA_CONVENCAO],
  ['noutra categoria desde sempre', depoisDeMudar(VIGILANTE, ASSEIO, SEMPRE), {}, [2000, Number.NaN, undefined]],
  ['com outro nome na tabela', depoisDeMudar(VIGILANTE, { nome: 'Guarda' }, SEMPRE), {}, DA_CONVENCAO],
  [
    'com outro nome também na ficha, num acordo que cita o antigo',
    depoisDeMudar(VIGILANTE, { nome: 'Guarda' }, SEMPRE),
    comCargo('Guarda'),
    DA_CONVENCAO,
  ],
])('novembro de quem tem o cargo %s', async (_, mudados, mais, esperado) =>
  expect(await folha({ ...ligadas('abrangencia'), ...mudados }, [CCT, SO_VIGILANTES], mais)).toEqual(esperado),
)

test('o piso que o cargo ganhou em dezembro não muda a insalubridade de novembro', () => {
  const risco = { baseInsalubridade: 'piso-categoria' }
  const insalubridadeCom = (valeDesde: ValeDesde) =>
    calcular(
      {
        risco,
        ...depoisDeMudar({ ...VIGILANTE, salarioBaseCentavos: 200_000 }, { salarioBaseCentavos: 260_000 }, valeDesde),
      },
      [],
      { funcionarios: [{ ...ANA, insalubridadePct: 20 }] },
    ).mes.pessoas[0]!.r.insalubridade
  // 20% of 200_000 is 40_000, and 20% of 260_000 is 52_000.
  expect([insalubridadeCom('2026-12-01'), insalubridadeCom(SEMPRE)]).toEqual([40_000, 52_000])
})

test('o cargo tirado da tabela em dezembro ainda diz o piso e a categoria de novembro', async () => {
  // comOsTirados receives no date, so the clock is what places the removal in December. Only Date
  // is faked, which leaves real timers for the awaited calls.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-05T12:00:00-03:00') })
  onTestFinished(() => void vi.useRealTimers())
  const zelador: Cargo = { ...VIGILANTE, nome: 'Zelador', salarioBaseCentavos: 200_000 }
  const depois = { cargos: [], cargosTirados: comOsTirados({ cargos: [zelador] }, []) }
  const [novembro, dezembro] = ['2026-11-30', '2026-12-31'].map(dia => cargosNaData(depois, dia).cargos)
  expect([novembro, dezembro]).toEqual([[zelador], []])
  expect((await folha({ ...ligadas(), ...depois }, [CCT], comCargo('Zelador')))[0]).toBe(DA_CONVENCAO[0])
})

test('a chave que se desliga em dezembro continua a contar em novembro, ainda aberto', async () => {
  const desligada = mudarChave({
    config: ligadas('soma'),
    acao: 'desligar',
    quem: 'Rosa',
    agoraISO: '2026-12-05T12:00:00Z',
    hoje: '2026-12-05',
  })
  // Narrows the result to the branch with a patch, and makes a refusal fail the test with its own
  // message.
  if ('erro' in desligada) throw new Error(desligada.erro)
  expect(await folha(desligada.patch, [CCT, acordo('x')])).toEqual(DA_CONVENCAO)
  expect(['2026-11', '2026-12'].map(mes => chaveLigada(desligada.patch, mes))).toEqual([true, false])
})

test.each([
  ['sem a chave, que ligou depois', {}, ligadas('soma'), {}, DE_ANTES],
  ['com a chave, que desligou depois', ligadas('soma'), {}, {}, DA_CONVENCAO],
  ['com a soma, que desligou depois', ligadas('soma'), ligadas(), {}, DA_CONVENCAO],
  ['sem a chave, e foi reaberto', {}, ligadas('soma'), { reabertaEm: '2026-12-10T12:00:00Z' }, DA_CONVENCAO],
  ['sem a chave, e a pessoa foi reaberta', {}, ligadas('soma'), { pessoasReabertas: ['ana'] }, DA_CONVENCAO],
])('refazer o mês que fechou %s', async (_, noFechamento, hoje, reabertura, esperado) => {
  const instrumentos = [CCT, acordo('x')]
  // The month is closed under one set of switches and recalculated under another. It must keep
  // those it closed with, unless the month or the person was reopened. The silent accord is what
  // makes the outcomes differ, since here the convention's figures need soma.
  const pagas = calcular(noFechamento, instrumentos).mes.pessoas.map(comoLinha)
  const { linhas, ...cabecalho } = montarFolhaFechada({
    competencia: '2026-11',
    fechadaPor: 'Rosa',
    fechadaEm: '2026-12-01T12:00:00Z',
    linhas: pagas,
  })
  // Header and line are tied by registroId and by versao 'v'; total is 1 because there is one
  // person.
  const fechado = {
    folhas_fechadas: [{ ...cabecalho, ...reabertura, id: '2026-11', linhasGuardadas: { versao: 'v', total: 1 } }],
    folhas_fechadas_linhas: [{ id: 'l', registroId: '2026-11', versao: 'v', competencia: '2026-11', linha: linhas[0] }],
  }
  expect((await folha(hoje, instrumentos, fechado)).slice(0, 2)).toEqual(esperado.slice(0, 2))
})

test('no lugar ambíguo vale a convenção escolhida na ficha do posto, se o cadastro não lhe dá outra', async () => {
  // The post chose the table 'citada', which CCT cites in its clauses, so CCT is picked and gives
  // 3000. Once the other convention lists p1 in postosQueEscolheram, that link wins and the
  // premium is 2000.
  const postos = [{ id: 'p1', uf: 'RJ', municipio: 'Niterói', convencoes: { vigilancia: 'citada' } }]
  const noturnoCom = async (outra: Partial<Instrumento>) =>
    (await folha(ligadas(), [CCT, convencao('outra', outra)], { postos }))[0]
  expect([await noturnoCom({}), await noturnoCom({ postosQueEscolheram: ['p1'] })]).toEqual([3000, 2000])
})

const DE_2025 = { id: 'a', vigenteDe: '2025-01-01', vigenteAte: '2025-12-31', situacao: 'ativa' } as const
const AUMENTO = { aPartirDe: '2026-02-01', dtEf: '2026-01-01', muda: { salarioCentavos: 220_000 }, antes: {}, em: '' }

// A reajuste of 0 in the new version is a stated answer and lists nobody, while leaving it out
// lists the employee. A raise for dissidio already on the file also clears the warning.
test.each<[string, de2025: Clausulas, naNova: Clausulas, ficha: object, nomes: string[]]>([
  ['com a tabela de 2025', { bibliotecaConvencaoId: 'de-2025' }, {}, {}, ['Ana']],
  ['sem tabela, e 2025 teve reajuste', { reajuste: { percentual: 5 } }, {}, {}, ['Ana']],
  ['com o reajuste', { bibliotecaConvencaoId: 'de-2025' }, { reajuste: { percentual: 4 } }, {}, []],
  ['de um ano sem reajuste', { reajuste: { percentual: 5 } }, { reajuste: { percentual: 0 } }, {}, []],
  ['com a tabela nova', { bibliotecaConvencaoId: 'de-2025' }, { bibliotecaConvencaoId: 'citada' }, {}, []],
  [
    'com o aumento já na ficha',
    { bibliotecaConvencaoId: 'de-2025' },
    {},
    { vigenciasContratuais: [{ ...AUMENTO, motivo: 'dissidio' }] },
    [],
  ],
])(
  'a versão nova, %s: antes de fechar a folha, diz-se quem ficou com o salário de antes',
  async (_, de2025, naNova, ficha, nomes) => {
    const anterior = { ...DE_2025, clausulas: de2025 }
    const nova = versaoSeguinte([anterior], '2026-01-10')
    // naNova is spread last so that it overrides whatever the new version already brings.
    const ativa = { ...nova, situacao: 'ativa' as const, clausulas: { ...nova.clausulas, ...naNova } }
    // DE_2025 carries the id 'a', so the table's own id is set again after the spread; otherwise
    // the 'de-2025' cited in the clauses would match no table.
    const { contexto, mes } = calcular(ligadas(), [convencao('cct', { versoes: [anterior, ativa] })], {
      convencoes: [{ ...tabela('de-2025', 'RJ', 210_000), ...DE_2025, id: 'de-2025' }, tabela('citada', 'RJ', 215_000)],
      funcionarios: [{ ...ANA, ...ficha }],
    })
    const { achados } = await checkupDoMes(contexto, mes)
    expect(achados.find(({ chave }) => chave === 'pisos-de-antes')?.casos ?? []).toEqual(nomes)
  },
)
