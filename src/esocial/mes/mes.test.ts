import { expect, test } from 'vitest'
import type { EncargosDaEmpresa } from '@/cadastro/empresas/encargos'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { fonteDaBase } from '@/data/base/fonte'
import { lerXml, todosOsNos } from '@/data/servidor/governo/lerXml'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import type { ReciboDeFeriasDoMes, ResultadoDaFolha } from '@/folha/calculo/tipos'
import type { DecimoFechado } from '@/folha/decimo/decimoFechado'
import type { FolhaFechada } from '@/folha/folhaFechada'
import { empresaPronta } from '../empregador/paraTestes'
import { contextoDeEnsaio } from '../montagem/contexto'
import { errosDoEvento, testeComEsquemas } from '../montagem/paraTestes'
import { linhasDoPadrao } from '../rubricas/linhasDoPadrao'
import { entradaDaRubrica, montarS1010 } from '../rubricas/montarS1010'
import { apurarRemuneracao } from '../servidor/governo/ensaio/apuracao'
import { totaisEmXml } from '../servidor/governo/ensaio/totaisEmXml'
import { lerTotalizador, registroDoTotalizador } from '../servidor/governo/totalizadores'
import type { EventoEsocial } from '../tipos'
import { registroDoPeriodo } from './conferirPeriodo'
import { declaradasAntesDaSaida } from './demonstrativos'
import { estadoDoMes } from './estadoDoMes'
import { comOMesEmQueSeDeclarou } from './feriasPagasAntes'
import { montarS1200, montarS1210, montarS1280, montarS1298, montarS1299 } from './montarPeriodicos'
import type { DadosDoPeriodo } from './periodo'
import { esperaPelasRubricas, esperaPelosDemonstrativos, planoDoPeriodo } from './planoDoPeriodo'
import { irrfPagoPorCpf } from './propostasDoS1210'
import { linhaDaConferencia, somarLinhasDaConferencia, valoresDasGuias } from './totaisDoMes'

const empresa = empresaPronta({ planoDeSaude: { cnpjOperadora: '11444777000161' }, classTrib: '03' })
const tabela = linhasDoPadrao(empresa, [], '2026-12').map(
  (linha): RubricaDaEmpresa => ({
    ...linha,
    id: linha.dados.codRubr,
    codigo: linha.dados.codRubr,
    tipo: 'rubrica',
    empresaId: empresa.id,
  }),
)
const ANA = {
  id: 'ana',
  nome: 'Ana',
  cpf: '529.982.247-25',
  matricula: '7',
  vinculo: 'CLT',
  status: 'Ativo',
} as Funcionario

function dados(
  resto: Partial<DadosDoPeriodo> = {},
  ficha: Partial<Funcionario> = {},
  mudado: Partial<ResultadoDaFolha> = {},
): DadosDoPeriodo {
  const base = resultadoDeTeste()
  const plano = { descricao: 'Plano', referencia: '', valorCentavos: 50_00, verba: 'descontoPlanoDeSaude' }
  const r = {
    ...base,
    descontosRecorrentes: [...base.descontosRecorrentes, plano],
    adiantamentos: base.adiantamentos + 50_00,
    liquido: base.liquido - 50_00,
    ...mudado,
  }
  const folha = (competencia: string, pagamentoEm: string) =>
    ({
      competencia,
      pagamentoEm,
      fechadaEm: '2026-05-01T12:00:00Z',
      linhas: [{ funcionarioId: 'ana', funcionarioNome: 'Ana', r }],
    }) as FolhaFechada
  const folhas = [folha('2026-04', '2026-05-06'), folha('2026-05', '2026-06-05')]
  return {
    perApur: '2026-05',
    empresa,
    tabela,
    folhas,
    eventos: [],
    pessoas: new Map([['ana', { ...ANA, ...ficha }]]),
    ...resto,
  }
}

const comRubrica = (verba: string, mudanca: object) => ({
  tabela: tabela.map(l => (l.dados.verba === verba ? { ...l, dados: { ...l.dados, ...mudanca } } : l)),
})
const chaves = (lista: { chave: string }[]) => lista.map(({ chave }) => chave)

testeComEsquemas('cada evento da folha, e o da rubrica, passa no seu esquema', () => {
  const contexto = contextoDeEnsaio(empresa)!
  const linha = {
    funcionarioId: 'ana',
    nome: 'Ana',
    brutoCentavos: 2000_00,
    primeiraParcelaCentavos: 2000_00,
    inssCentavos: 150_00,
    irrfCentavos: 0,
    segundaParcelaCentavos: 0,
  }
  const decimos = [{ ano: 2026, parcela: 'anual', pagamentoEm: '2026-12-18', linhas: [linha] } as DecimoFechado]
  const mes = planoDoPeriodo(dados())
  const ano = planoDoPeriodo(dados({ perApur: '2026', folhas: [], decimos }))
  expect([...mes.remuneracoes, ...mes.pagamentos, ...ano.remuneracoes].map(({ pendencias }) => pendencias)).toEqual([
    [],
    [],
    [],
  ])
  expect(mes.pagamentos[0]!.entrada).toMatchObject({
    pagamentos: [{ perRef: '2026-04' }],
    infoIRComplem: { planSaude: [{ vlrSaudeTitCentavos: 50_00 }] },
  })
  const montados = [
    montarS1200(mes.remuneracoes[0]!.entrada, contexto),
    montarS1200(ano.remuneracoes[0]!.entrada, { ...contexto, retificacao: { nrRecibo: `1.1.${'1'.repeat(19)}` } }),
    montarS1210(mes.pagamentos[0]!.entrada, contexto),
    montarS1280({ perApur: '2026-05', percRedContrib: 0, fatorMes: 12.5, fator13: 100 }, contexto),
    montarS1298({ perApur: '2026' }, contexto),
    montarS1299(
      { perApur: '2026-05', evtRemun: true, evtPgtos: false, evtInfoComplPer: true, transDCTFWeb: true },
      contexto,
    ),
    ...tabela.map(rubrica => montarS1010(entradaDaRubrica(rubrica), contexto)),
  ]
  expect(montados.flatMap<unknown>(montado => (montado.ok ? errosDoEvento(montado.xml) : montado.pendencias))).toEqual(
    [],
  )
})

test.each<[string, DadosDoPeriodo, string[] | undefined, string[] | undefined]>([
  ['o líquido não bate', dados({}, {}, { liquido: 1 }), ['folha.soma_nao_fecha'], ['folha.soma_nao_fecha']],
  [
    'saiu no mês, e ainda recebe o anterior',
    dados({}, { status: 'Desligado', desligamentoEm: '2026-05-10' }),
    undefined,
    [],
  ],
  ['é estagiária', dados({}, { vinculo: 'Estágio' }), undefined, undefined],
  [
    'há consignado',
    dados(comRubrica('descontoPlanoDeSaude', { natRubr: '9253' })),
    ['S-1200.econsignado'],
    ['S-1210.econsignado'],
  ],
  ['há pensão', dados(comRubrica('descontoPlanoDeSaude', { codIncIRRF: '51' })), [], ['S-1210.pensao']],
  ['a pensão só está na ficha', dados({}, { pensaoAlimenticiaCentavos: 300_00 }), [], ['S-1210.pensao_sem_rubrica']],
  [
    'a pensão acabou depois do mês que se paga',
    dados({}, { anteriores: [{ campo: 'pensaoAlimenticiaCentavos', ate: '2026-06-30', valor: 300_00 }] }),
    [],
    ['S-1210.pensao_sem_rubrica'],
  ],
  ['falta a rubrica do acidente', dados({}, {}, { baseFgtsDoAcidente: 900_00 }), ['rubrica.acidente'], []],
  [
    'falta a rubrica da maternidade',
    dados({}, {}, { maternidade: { centavos: 900_00, inssPatronal: 259_20 } }),
    ['rubrica.maternidade'],
    [],
  ],
  ['falta a operadora', dados({ empresa: empresaPronta() }), [], ['empresa.plano_de_saude']],
  [
    'abril foi do sistema anterior',
    dados({
      empresa: empresaPronta({ jaNoGoverno: { desde: '2020-01', quemEnvia: 'este', primeiraCompetencia: '2026-05' } }),
    }),
    [],
    undefined,
  ],
])('as pendências quando %s', (_, periodo, daRemuneracao, doPagamento) => {
  const { remuneracoes, pagamentos } = planoDoPeriodo(periodo)
  expect([remuneracoes, pagamentos].map(([proposta]) => proposta && chaves(proposta.pendencias))).toEqual([
    daRemuneracao,
    doPagamento,
  ])
})

test('a diferença que se paga noutro mês não repete nele o imposto nem o plano de saúde da folha', () => {
  const periodo = dados({}, {}, { irrf: 80_00, pagoAntes: [{ em: '2026-04-30', centavos: 1000_00 }] })
  const { infoIRComplem, pagamentos } = planoDoPeriodo(periodo).pagamentos[0]!.entrada
  expect([infoIRComplem, pagamentos]).toMatchObject([undefined, [{ perRef: '2026-04', dtPgto: '2026-05-06' }]])
  const folhas = periodo.folhas.slice(0, 1)
  const impostoEm = (mesDoPagamento: string) => [...irrfPagoPorCpf({ ...periodo, folhas, mesDoPagamento }).values()]
  expect(['2026-04', '2026-05'].map(impostoEm)).toEqual([[80_00], []])
})

test.each([
  ['o contrato de então', '2026-06-10', '2026-06-01', ['G7']],
  ['o novo, se já era dele o mês', '2026-05-20', '2026-05-10', ['8']],
  ['nada, se nesse mês saiu do anterior', '2026-06-10', '2026-05-10', []],
])('de quem foi readmitido declara-se %s', (_, admissao, desligamentoEm, matriculas) => {
  const contrato = { admissao: '2024-01-02', desligamentoEm, matricula: '7', matriculaNoEsocial: 'G7' }
  const { remuneracoes } = planoDoPeriodo(dados({}, { matricula: '8', admissao, contratosAnteriores: [contrato] }))
  expect(remuneracoes.map(({ entrada }) => entrada.matricula)).toEqual(matriculas)
})

test('a folha que foi ao governo antes de se desligar a pessoa fica declarada; a que foi no desligamento, não', () => {
  const doMes = [{ ideDmDev: 'FOLHA-2026-05' }]
  const evento = (codigo: string, entrada: EventoEsocial['entrada']) =>
    ({
      id: codigo,
      codigo,
      entrada,
      situacao: 'aceito',
      competencia: '2026-05',
      referencia: { funcionarioId: 'ana' },
    }) as const
  const [remuneracao, saida] = [evento('S-1200', { demonstrativos: doMes }), evento('S-2299', { doMes })]
  const declaradas = (...eventos: EventoEsocial[]) =>
    planoDoPeriodo(
      dados({ declaradas: declaradasAntesDaSaida(eventos) }, { status: 'Desligado', desligamentoEm: '2026-05-10' }),
    ).remuneracoes.length
  expect([declaradas(), declaradas(remuneracao), declaradas(remuneracao, saida)]).toEqual([0, 1, 0])
})

test('o mês inteiro em acidente de trabalho informa a base do FGTS, e não tem pagamento', () => {
  const [modelo] = tabela
  const informativa = { codRubr: 'ACID', natRubr: '9932', tpRubr: '3', codIncCP: '00', codIncFGTS: '11', verba: null }
  const comEla = [...tabela, { ...modelo!, codigo: 'ACID', dados: { ...modelo!.dados, ...informativa } }]
  const zerados = Object.entries(resultadoDeTeste()).map(([campo, valor]) => [
    campo,
    typeof valor === 'number' ? 0 : valor,
  ])
  const r = { ...Object.fromEntries(zerados), descontosRecorrentes: [], baseFgtsDoAcidente: 2000_00 }
  const { remuneracoes, pagamentos } = planoDoPeriodo(dados({ tabela: comEla }, {}, r))
  expect(remuneracoes).toMatchObject([
    { pendencias: [], entrada: { demonstrativos: [{ itens: [{ codRubr: 'ACID', vrRubrCentavos: 2000_00 }] }] } },
  ])
  expect(pagamentos).toEqual([])
  expect(linhaDaConferencia({ r })).toMatchObject({ baseCp: 0, baseFgts: 2000_00 })
})

const daLicenca = { codRubr: 'MAT', natRubr: '4050', codIncCP: '21', verba: null }
const comEla = [...tabela, { ...tabela[0]!, codigo: 'MAT', dados: { ...tabela[0]!.dados, ...daLicenca } }]

test.each([
  ['sem rubrica', undefined],
  ['por uma rubrica da empresa', { codRubr: '009', ideTabRubr: 'TARVO', nome: 'Função' }],
])('a licença-maternidade leva também a gratificação de todo mês, %s', (_, rubrica) => {
  const gratificacao = { id: 'g', natureza: 'gratificacao', descricao: null, referencia: null, rubrica } as const
  const { proventos, liquido } = resultadoDeTeste()
  const r: Partial<ResultadoDaFolha> = {
    lancamentos: [{ ...gratificacao, valorCentavos: 600_00, pedidoCentavos: 600_00, contaComoSalario: true }],
    proventos: proventos + 600_00,
    liquido: liquido + 550_00,
    maternidade: { centavos: proventos + 600_00, inssPatronal: 0 },
  }
  const daLicenca = { codRubr: 'MAT', vrRubrCentavos: proventos + 600_00 }
  expect(planoDoPeriodo(dados({ tabela: comEla }, {}, r)).remuneracoes).toMatchObject([
    { pendencias: [], entrada: { demonstrativos: [{ itens: [daLicenca, {}, {}] }] } },
  ])
})

test.each([
  ['dez dias', { centavos: 1084_37, inssPatronal: 312_30 }, [1084_37, 1668_27, 500_48]],
  ['o mês inteiro', { centavos: 3253_12, inssPatronal: 936_90 }, [3253_12]],
])('o salário-maternidade de %s vai na sua rubrica, e o governo o deduz sem diferença', (_, maternidade, proventos) => {
  const periodo = dados({ tabela: comEla }, {}, { maternidade })
  const { remuneracoes, pagamentos } = planoDoPeriodo(periodo)
  const { entrada, pendencias, referencia } = remuneracoes[0]!
  expect(pendencias).toEqual([])
  expect(entrada.demonstrativos[0]!.itens.map(item => item.vrRubrCentavos)).toEqual([...proventos, 278_97, 50_00])
  expect(pagamentos).toEqual(planoDoPeriodo(dados()).pagamentos)

  const { xml } = montarS1200(entrada, contextoDeEnsaio(empresa)!) as { xml: string }
  const tabelas = { encargos: { inssPatronalPct: 28.8, fgtsPct: 8 } as EncargosDaEmpresa, baseLegal: fonteDaBase() }
  const rubricas = new Map(comEla.map(linha => [linha.codigo, linha.dados]))
  const apurado = { ...apurarRemuneracao(lerXml(xml), { ...tabelas, rubricas }), idEvento: 'ID', recibo: '1', cnpj: '' }
  const eventos = ['S-1200', 'S-1299'].map(
    (codigo): EventoEsocial => ({ id: codigo, codigo, situacao: 'aceito', competencia: '2026-05', referencia }),
  )
  const totalizadores = eventos.flatMap(evento =>
    todosOsNos(lerXml(`<r>${totaisEmXml(evento.codigo, apurado)}</r>`), 'tot')
      .flatMap(lerTotalizador)
      .map(total => registroDoTotalizador(total, evento, '')),
  )
  const { conferencia } = registroDoPeriodo({ ...periodo, ...tabelas, eventos, totalizadores }, 'falso', '')
  expect(conferencia).toMatchObject({
    trabalhador: { conferidos: 6, diferencas: [] },
    empresa: { conferidos: 2, diferencas: [] },
  })
  const { dctfweb } = conferencia!.guias!
  expect(dctfweb.deducoesCentavos).toBe(Math.min(maternidade.centavos, dctfweb.previdenciaCentavos))
  expect(valoresDasGuias({ folha: conferencia!.totais!, irrfFolhaCentavos: 0 }).dctfweb).toEqual(dctfweb)
})

test('do 13º, a parte da licença-maternidade vai na rubrica dela; sem ela, a remuneração não sai', () => {
  const [modelo] = tabela
  const daLicenca = {
    codRubr: 'MAT13',
    natRubr: '4051',
    codIncCP: '22',
    codIncIRRF: '12',
    codIncFGTS: '12',
    verba: null,
  }
  const comEla = [...tabela, { ...modelo!, codigo: 'MAT13', dados: { ...modelo!.dados, ...daLicenca } }]
  const doAno = { brutoCentavos: 2000_00, primeiraParcelaCentavos: 1000_00, inssCentavos: 157_23, irrfCentavos: 0 }
  const linha = { ...doAno, funcionarioId: 'ana', segundaParcelaCentavos: 842_77, maternidadeCentavos: 666_67 }
  const decimos = [{ ano: 2026, parcela: 'anual', pagamentoEm: '2026-12-18', linhas: [linha] } as DecimoFechado]
  const remuneracao = (usada: typeof tabela) =>
    planoDoPeriodo(dados({ perApur: '2026', folhas: [], decimos, tabela: usada })).remuneracoes[0]!
  const { entrada, pendencias } = remuneracao(comEla)
  expect(pendencias).toEqual([])
  expect(entrada.demonstrativos[0]!.itens.slice(0, 2)).toMatchObject([
    { codRubr: 'MAT13', vrRubrCentavos: 666_67 },
    { codRubr: 'TV202', vrRubrCentavos: 1333_33 },
  ])
  expect(remuneracao(tabela).pendencias).toMatchObject([
    {
      chave: 'rubrica.maternidade',
      oQueFalta: expect.stringContaining('natureza 4051, com INSS 22, IRRF 12 e FGTS 12'),
    },
  ])
})

test('a remuneração espera as rubricas, e o pagamento, a versão mais nova da remuneração', () => {
  const { remuneracoes, pagamentos } = planoDoPeriodo(dados())
  const s1010 = { id: 'r', codigo: 'S-1010', situacao: 'rascunho', referencia: { codRubr: 'TV001' } } as const
  const espera = esperaPelasRubricas(dados(), [s1010], 'falso')(remuneracoes[0]!)
  expect(espera.dependeDe).toEqual(['r'])
  expect(chaves(espera.faltas)).toContain('rubrica.fora_do_governo.TV501')

  const abril = planoDoPeriodo(dados({ perApur: '2026-04' })).remuneracoes[0]!
  const versoes = [
    { ...abril, id: 'v2', versao: 2, situacao: 'rascunho' },
    { ...abril, id: 'v1', situacao: 'aceito' },
  ] as const
  expect(esperaPelosDemonstrativos(versoes)(pagamentos[0]!)).toEqual({ dependeDe: ['v2'], faltas: [] })
  expect(chaves(esperaPelosDemonstrativos([])(pagamentos[0]!).faltas)).toEqual(['S-1210.sem_remuneracao'])
})

test.each([
  ['aceito', '2026-02'],
  ['excluido', undefined],
] as const)('das férias pagas na véspera, a remuneração que está %s diz que se declararam em %s', (situacao, mes) => {
  const entrada = { demonstrativos: [{ ideDmDev: 'FERf1' }] }
  const remuneracao = { id: 'r', codigo: 'S-1200', competencia: '2026-02', situacao, entrada }
  const recibo = { feriasId: 'f1', inicio: '2026-03-02' } as ReciboDeFeriasDoMes
  expect(comOMesEmQueSeDeclarou([remuneracao])(recibo).declaradoEm).toBe(mes)
})

test('as férias entram nas duas bases, e as deduções param na previdência', () => {
  const ferias = { recibos: [], inssDoMesCentavos: 400, inssRetidoCentavos: 300, baseInssCentavos: 3000, dias: 20 }
  const folha = somarLinhasDaConferencia([
    linhaDaConferencia({ r: resultadoDeTeste({ baseInssCentavos: 1000, ferias }) }),
    linhaDaConferencia({}),
  ])
  expect(folha).toMatchObject({ trabalhadores: 2, ilegiveis: 1, baseCp: 4000, baseFgts: 4000, inssSegurados: 400 })
  const s5011 = { valores: { totalCr: 1000_00, salarioMaternidade: 1500_00, cr_108201: 1000_00 } }
  expect(valoresDasGuias({ folha, s5011, s5012: { valores: { irrf: 200_00 } } })).toMatchObject({
    dctfweb: { deducoesCentavos: 1000_00, totalCentavos: 200_00 },
    codigosDeReceita: [{ rotulo: 'Código de receita 1082-01' }],
  })
})

const admissao = (situacao: EventoEsocial['situacao']): EventoEsocial => ({
  id: situacao,
  codigo: 'S-2200',
  chave: 'a',
  situacao,
})

test.each<[Partial<CompetenciaDoEsocial> | null, EventoEsocial[], string, string[]]>([
  [null, [], 'vazio', ['nada gerado para este mês', 'movimento de pessoal: 1 admissão aceita']],
  [
    { situacao: 'fechada' },
    [],
    'fechado_sem_conferencia',
    ['fechado — os totais do governo ainda não foram conferidos', 'movimento de pessoal: 1 admissão aceita'],
  ],
  [
    { situacao: 'fechada' },
    [admissao('rejeitado')],
    'pendencia',
    ['1 evento recusado', 'movimento de pessoal: 1 admissão recusada'],
  ],
])('o estado do mês com o registro %j e os abertos %j', (registro, abertos, estado, motivos) => {
  const mes = {
    competencia: '2026-05',
    registro: registro as CompetenciaDoEsocial,
    abertos,
    lidos: [admissao('aceito')],
    completo: true,
  }
  expect(estadoDoMes(mes)).toMatchObject({ estado, motivos })
})
