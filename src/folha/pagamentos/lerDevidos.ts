import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import { restosDasCanceladas } from '@/afastamentos/ferias/pagoPelasCanceladas'
import { prazoLegalDePagamentoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, type Mes, mesAnterior, type Periodo, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import type { Ler } from '@/data/leituras/colecoes'
import { pluralizar } from '@/data/texto/basico'
import type { Extra } from '@/escalas/tipos'
import { ADIANTAMENTO_COM_LINHAS, type CabecalhoDoAdiantamento } from '../adiantamento/adiantamentoGuardado'
import { primeiroDiaDoAdiantamento } from '../adiantamento/adiantamentosPagos'
import type { LinhaDoAdiantamento } from '../adiantamento/tipos'
import { comAsLinhas, comAsLinhasLidas, filtrosDasRescisoes } from '../calculo/registrosDaFolha'
import {
  competenciaDoDecimo,
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  type LinhaDoDecimoFechado,
  O_QUE_A_PARCELA_PAGA,
  recebidoPelaParcela,
} from '../decimo/decimoFechado'
import { COMPLEMENTAR_COM_LINHAS } from '../diferencas/folhaComplementar'
import type { CabecalhoDaComplementar, LinhaDaComplementar } from '../diferencas/tipos'
import {
  type DiasDoPagamento,
  type ParteDoPagamento,
  partesUmaAUma,
  recebidoPelaLinha,
  sePagouEntre,
} from '../fechamento/partesDoPagamento'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../folhaFechada'
import { COLECAO_RESCISOES, vencimentoDaRescisao } from '../rescisao/rescisaoConfirmada'

export type OQueAFolhaDeve = 'adiantamento' | 'salario' | 'complementar' | 'ferias' | 'decimo' | 'rescisao'
export type OQueSeDeve = OQueAFolhaDeve | 'diaria'

/** O que uma pessoa tem a receber num dia, como se fechou: o que o banco levou por ela é este valor, ao centavo. */
export interface Devido {
  oQue: OQueSeDeve
  competencia: Mes
  empresaId: string | null
  /** Nulo na soma do que todos recebem juntos: o banco pode levá-la numa linha só. */
  funcionarioId: string | null
  nome: string
  /** Aqueles por que o banco ainda a pode chamar, ou já a chama: servem para a reconhecer, e nenhuma tela os mostra. */
  outrosNomes?: readonly string[]
  /** Quantas recebem juntas, quando são várias. */
  pessoas?: number
  em: Dia
  centavos: number
  /** O turno que uma diária paga: ela não tem folha, nem conta, que o diga. */
  turno?: Pick<Extra, 'data' | 'postoId' | 'postoNome'>
}

export const ehPelaFolha = <D extends Devido>(devido: D): devido is D & { oQue: OQueAFolhaDeve } =>
  devido.oQue !== 'diaria'

/** Quanto uma linha do banco se afasta do dia em que o dinheiro era devido. */
export const DIAS_DE_ATRASO = 10
const DIAS_DE_AVANCO = 3
/** Uma diária não tem dia de pagamento: só se sabe quando se mandou pagar. */
const DIAS_DA_DIARIA = 30
const DIAS_ATE_SE_MANDAR_PAGAR = 60

/** Os dias em que o que se paga num período, ou num dia, podia ser devido. */
export const quandoSeDevia = (oQue: OQueSeDeve, { de, ate }: Periodo): Periodo => ({
  de: somarDias(de, -(oQue === 'diaria' ? DIAS_DA_DIARIA : DIAS_DE_ATRASO)),
  ate: somarDias(ate, DIAS_DE_AVANCO),
})

/** O que se fechou há mais tempo já não se paga. */
const MESES_PARA_TRAS = 12
/** Entre o começo das férias e o pagamento delas, que costuma vir antes e pode vir tarde. */
const DIAS_EM_VOLTA_DAS_FERIAS = 45

interface Fechado<C, Linha> extends Pick<Devido, 'oQue'> {
  colecoes: { colecao: string; linhas: string }
  procurar: (periodo: Periodo) => Filtro[]
  /** Por onde se acham as linhas de uma pessoa sem ler as das outras. */
  campo: 'competencia' | 'ano'
  /** Onde cada linha guardada diz o que a pessoa recebe. */
  valores: readonly string[]
  competencia: (fechado: C) => Mes
  /** Nulo no que se reabriu ou cancelou, e no que se fechou sem dizer o dia. */
  dias: (fechado: C) => DiasDoPagamento | null
  juntos: (fechado: C) => number
  partes: (linha: Linha, fechado: C) => readonly ParteDoPagamento[]
}

type ComEmpresa = { id: string; empresaId: string | null } & Partial<Cabecalho>
type DaPessoa = { funcionarioId: string } & ({ funcionarioNome: string } | { nome: string })

const nomeDaLinha = (linha: DaPessoa) => ('nome' in linha ? linha.nome : linha.funcionarioNome)

const pelaCompetencia = ({ de, ate }: Periodo): Filtro[] => [
  ['competencia', '>=', mesAnterior(de.slice(0, 7), MESES_PARA_TRAS)],
  ['competencia', '<=', proximaCompetencia(ate.slice(0, 7))],
]

const ADIANTAMENTO: Fechado<CabecalhoDoAdiantamento, LinhaDoAdiantamento> = {
  oQue: 'adiantamento',
  colecoes: ADIANTAMENTO_COM_LINHAS,
  procurar: pelaCompetencia,
  campo: 'competencia',
  competencia: ({ competencia }) => competencia,
  dias: adiantamento => (adiantamento.reabertoEm ? null : { pagamentoEm: primeiroDiaDoAdiantamento(adiantamento) }),
  juntos: ({ totalCentavos }) => totalCentavos,
  valores: ['linha.centavos'],
  partes: ({ centavos }, adiantamento) => [{ em: primeiroDiaDoAdiantamento(adiantamento), centavos }],
}

const SALARIO: Fechado<CabecalhoDaFolha, LinhaDaFolhaFechada> = {
  oQue: 'salario',
  colecoes: FOLHA_COM_LINHAS,
  procurar: pelaCompetencia,
  campo: 'competencia',
  competencia: ({ competencia }) => competencia,
  dias({ reabertaEm, pagamentoEm, pagaDesde, pagaAte, pagoNoutrosDias }) {
    if (reabertaEm || !pagamentoEm) return null
    // Quem se fechou de novo sozinho, por menos, recebeu mais do que diz o total.
    return { pagaDesde: pagaDesde ?? (pagoNoutrosDias?.length ? pagamentoEm : undefined), pagamentoEm, pagaAte }
  },
  juntos: ({ totalLiquidoCentavos }) => totalLiquidoCentavos,
  valores: ['linha.r.liquido'],
  // O banco levou o que se pagou, ainda que a folha depois tenha fechado por menos.
  partes: ({ r }, { pagamentoEm }) =>
    pagamentoEm ? partesUmaAUma(recebidoPelaLinha(r.liquido, r), pagamentoEm, r) : [],
}

const COMPLEMENTAR: Fechado<CabecalhoDaComplementar, LinhaDaComplementar> = {
  oQue: 'complementar',
  colecoes: COMPLEMENTAR_COM_LINHAS,
  procurar: ({ de, ate }) => [
    ['pagamentoEm', '>=', de],
    ['pagamentoEm', '<=', ate],
  ],
  campo: 'competencia',
  competencia: ({ competencia }) => competencia,
  dias: ({ canceladaEm, pagamentoEm }) => (canceladaEm ? null : { pagamentoEm }),
  juntos: ({ totalLiquidoCentavos }) => totalLiquidoCentavos,
  valores: ['linha.liquidoCentavos'],
  partes: ({ liquidoCentavos: centavos }, { pagamentoEm: em }) => [{ em, centavos }],
}

const DECIMO: Fechado<DecimoFechado, LinhaDoDecimoFechado> = {
  oQue: 'decimo',
  colecoes: DECIMO_COM_LINHAS,
  procurar: ({ de, ate }) => [
    ['ano', '>=', Number(de.slice(0, 4)) - 1],
    ['ano', '<=', Number(ate.slice(0, 4))],
  ],
  campo: 'ano',
  competencia: competenciaDoDecimo,
  dias: ({ situacao, pagaDesde, pagamentoEm }) => (situacao === 'fechada' ? { pagaDesde, pagamentoEm } : null),
  juntos: ({ parcela, totais }) => totais[O_QUE_A_PARCELA_PAGA[parcela]],
  valores: Object.values(O_QUE_A_PARCELA_PAGA).map(valor => `linha.${valor}`),
  partes: (linha, { parcela, pagamentoEm }) => partesUmaAUma(recebidoPelaParcela(parcela, linha), pagamentoEm, linha),
}

/**
 * De todos, um por um e juntos. De uma pessoa só, de quem recebe um certo valor, ou de ninguém em particular, os cabeçalhos já
 * dizem o que foi de todos.
 */
type SoDe = string | { centavos: number } | null | undefined

const ehDele = ({ funcionarioId, centavos }: Devido, soDe: SoDe): boolean => {
  if (soDe === undefined || !funcionarioId) return true
  return typeof soDe === 'string' ? funcionarioId === soDe : centavos === soDe?.centavos
}

const juntosDe = (pessoas: number) => ({
  funcionarioId: null,
  nome: pluralizar(pessoas, 'pessoa', 'pessoas'),
  ...(pessoas > 1 && { pessoas }),
})

export const chaveDoPagamento = ({ oQue, competencia, empresaId, em }: Devido): string =>
  [oQue, competencia, empresaId, em].join('/')

/** Cada um, e por dia o que o banco pode levar de uma vez. */
function comOsJuntos(devidos: readonly Devido[]): Devido[] {
  const juntos = [...agruparPor(devidos, chaveDoPagamento).values()].map((deles): Devido => {
    const pessoas = new Set(deles.map(({ funcionarioId }) => funcionarioId)).size
    return {
      ...deles[0]!,
      ...(pessoas > 1 && juntosDe(pessoas)),
      funcionarioId: null,
      centavos: somaDe(deles, ({ centavos }) => centavos),
    }
  })
  return [...devidos, ...juntos]
}

async function lerFechados<C extends ComEmpresa, Linha extends DaPessoa>(
  { oQue, colecoes, procurar, campo, valores, competencia, dias, juntos, partes }: Fechado<C, Linha>,
  ler: Ler,
  periodo: Periodo,
  soDe: SoDe,
): Promise<Devido[]> {
  const lidos = await ler<C>(colecoes.colecao, ...procurar(periodo))
  const cabecalhos = lidos.filter(um => {
    const seus = dias(um)
    return seus && sePagouEntre(seus, periodo)
  })
  const comum = (um: C) => ({ oQue, competencia: competencia(um), empresaId: um.empresaId })
  // O total do que se pagou em vários dias não é o de nenhum deles.
  const basta = (um: C) => soDe !== undefined && !dias(um)?.pagaDesde && !dias(um)?.pagaAte
  const [resumidos, inteiros] = [cabecalhos.filter(basta), cabecalhos.filter(um => !basta(um))]
  const linhasDe = (quais: readonly C[], ...filtros: Filtro[]) =>
    quais.length ? ler<LinhaGuardada<Linha> & { id: string }>(colecoes.linhas, ...filtros) : []
  const quando = [...new Set(resumidos.map(um => (um as Record<string, unknown>)[campo]))]
  const quais: Filtro[] =
    typeof soDe === 'string'
      ? [['funcionarioId', '==', soDe]]
      : soDe
        ? valores.map(valor => [valor, '==', soDe.centavos])
        : []
  const [deTodos, ...deAlguns] = await Promise.all([
    linhasDe(inteiros, ['registroId', 'in', inteiros.map(({ id }) => id)]),
    ...quais.map(qual => linhasDe(resumidos, qual, [campo, 'in', quando])),
  ])
  const daPessoa = [...mapaPorId(deAlguns.flat()).values()]
  const deCadaUm = (fechados: readonly (C & { linhas: Linha[] })[]) =>
    fechados.flatMap(um =>
      um.linhas.flatMap(linha =>
        partes(linha, um).map(
          (parte): Devido => ({
            ...comum(um),
            ...parte,
            funcionarioId: linha.funcionarioId,
            nome: nomeDaLinha(linha),
          }),
        ),
      ),
    )
  return [
    ...comOsJuntos(deCadaUm(comAsLinhas(inteiros, deTodos))),
    ...deCadaUm(comAsLinhasLidas(resumidos, daPessoa)),
    ...resumidos.map(um => ({
      ...comum(um),
      ...juntosDe(um.linhasGuardadas?.total ?? 0),
      em: dias(um)!.pagamentoEm,
      centavos: juntos(um),
    })),
  ]
}

/**
 * Antes de se registrar o pagamento, o dinheiro sai pela prévia que se imprimiu, até o dia que a lei manda. O das que se cancelaram
 * depois de pagas saiu na mesma, enquanto outras não o contarem.
 */
async function lerFerias(ler: Ler, { de, ate }: Periodo): Promise<Devido[]> {
  const lidas = await ler(
    'ferias',
    ['inicio', '>=', somarDias(de, -DIAS_EM_VOLTA_DAS_FERIAS)],
    ['inicio', '<=', somarDias(ate, DIAS_EM_VOLTA_DAS_FERIAS)],
  )
  const restos = [...agruparPor(lidas, ({ funcionarioId }) => funcionarioId).values()].flatMap(restosDasCanceladas)
  const canceladasJaPagas = new Set(restos.map(({ canceladas }) => canceladas.id))
  return comOsJuntos(
    lidas.flatMap(({ status, inicio, empresaId, funcionarioId, funcionarioNome: nome, ...ferias }) => {
      const paga = status === 'Paga'
      const recibo = paga
        ? ferias.valores
        : (status === 'Programada' || canceladasJaPagas.has(ferias.id)) && ferias.previa
      if (!recibo) return []
      const em = (paga && ferias.pagoEm) || prazoLegalDePagamentoDasFerias(inicio)
      const [competencia, centavos] = [inicio.slice(0, 7), recibo.liquidoCentavos]
      return { oQue: 'ferias', competencia, empresaId, funcionarioId, nome, em, centavos }
    }),
  )
}

async function lerRescisoes(ler: Ler, { de, ate }: Periodo): Promise<Devido[]> {
  const meses = [mesAnterior(de.slice(0, 7)), ate.slice(0, 7)] as const
  const confirmadas = await ler(COLECAO_RESCISOES, ...filtrosDasRescisoes(...meses))
  const ids = confirmadas.map(({ funcionarioId }) => funcionarioId)
  const fichas = ids.length ? await ler('funcionarios_quadro', [CAMPO_ID, 'in', ids]) : []
  const fichaDe = mapaPorId(fichas)
  return comOsJuntos(
    confirmadas.map(({ funcionarioId, dtDeslig, termo, origem: { calculo } }) => {
      const { nome = '', empresaId = null } = fichaDe.get(funcionarioId) ?? {}
      const em = vencimentoDaRescisao(calculo.desligamento, calculo.pagamentoEm).vencimento
      const [competencia, centavos] = [dtDeslig.slice(0, 7), termo.liquidoCentavos]
      return { oQue: 'rescisao', competencia, empresaId, funcionarioId, nome, em, centavos }
    }),
  )
}

/** As dos postos, que alguém mandou pagar. Cada uma sai num Pix. */
async function lerDiarias(ler: Ler, { de }: Periodo, soDe: SoDe): Promise<Devido[]> {
  if (soDe === null) return []
  const enviadas = await ler(
    'extras',
    ['status', '==', 'enviado'],
    ['data', '>=', somarDias(de, -DIAS_ATE_SE_MANDAR_PAGAR)],
    ...(typeof soDe === 'string' ? [['funcionarioId', '==', soDe] satisfies Filtro] : []),
  )
  return enviadas.map(
    ({ data, postoId, postoNome, funcionarioId, funcionarioNome, empresaDaPessoa, enviadoEm, valorCentavos }) => ({
      oQue: 'diaria',
      competencia: data.slice(0, 7),
      empresaId: empresaDaPessoa ?? null,
      funcionarioId,
      nome: funcionarioNome,
      em: diaNoFuso(enviadoEm),
      centavos: valorCentavos ?? 0,
      turno: { data, postoId, postoNome },
    }),
  )
}

/**
 * O que se devia às pessoas em volta de um período, para reconhecer cada linha do banco. Com `soDe`, o que se devia a uma, ou só
 * deste valor, ou, com nulo, só o que todos recebem juntos: as linhas de uma folha são milhares.
 */
export async function lerDevidos(ler: Ler, pago: Periodo, soDe?: SoDe): Promise<Devido[]> {
  const [periodo, dasDiarias] = [quandoSeDevia('salario', pago), quandoSeDevia('diaria', pago)]
  const lidos = await Promise.all([
    lerFechados(ADIANTAMENTO, ler, periodo, soDe),
    lerFechados(SALARIO, ler, periodo, soDe),
    lerFechados(COMPLEMENTAR, ler, periodo, soDe),
    lerFechados(DECIMO, ler, periodo, soDe),
    lerFerias(ler, periodo),
    lerRescisoes(ler, periodo),
    lerDiarias(ler, dasDiarias, soDe),
  ])
  return lidos.flat().filter(devido => {
    const { em, centavos } = devido
    const { de, ate } = ehPelaFolha(devido) ? periodo : dasDiarias
    return ehDele(devido, soDe) && centavos > 0 && em >= de && em <= ate
  })
}
