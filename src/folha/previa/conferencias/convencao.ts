/*
 * Checks salaries against the agreement's wage floor and the minimum wage, and reports which
 * collective agreement, if any, governs each person's hours. People are first reduced to the shape
 * the agreement rules expect, including the other places they worked in the month. A memoised
 * reader then gives the agreement for each place, and the reasons it returns feed several of the
 * warnings. The same steps serve `seguiaConvencaoVencida` for one person alone.
 */
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { mudancasDoCampo, valeDesde } from '@/cadastro/contrato/vigenciaContratual'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { ehAprendiz } from '@/cadastro/vinculo'
import { parteDoPiso, pisosDaFolha } from '@/convencoes/pisosDaFolha'
import { desdeQuandoOsPisosSaoDeAntes } from '@/convencoes/regua/pisosDeAntes'
import { casoNaRegua, reguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import type { EnquadramentoNaData, MotivoDoEnquadramento } from '@/convencoes/regua/tipos'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { emFatias } from '@/data/trabalho/emFatias'
import type { ContextoDaFolha } from '../../calculo/contexto'
import { lugarDaPessoa, ondeEstaEm, type PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { avosDoVinculo, diaDoAvo } from '../../salario/avosDoMes'
import { salarioMinimoDaCompetencia, salarioMinimoEstimado } from '../../tabelas/salarioMinimo'
import { type Conferencias, comONome } from './conferencia'

/** Os outros postos e empresas em que a pessoa esteve no mês: as horas extras e noturnas de lá pagam-se pela convenção de lá. */
function porOndePassou(contexto: ContextoDaFolha, { func, empresaId, postos, r }: PessoaDaPrevia) {
  const { competencia } = contexto
  const mudou = postos || empresaNoDia(func, `${competencia}-01`) !== func.empresaId
  // Other places matter only for overtime and night pay, so without either, or without a change of
  // workplace or company, the day-by-day walk is skipped.
  if (!mudou || !(r.horaExtra || r.adicionalNoturno)) return []
  const ondeEsta = ondeEstaEm(func, lugarDaPessoa(contexto, func))
  const saida = dataDaSaida(func)
  // Takes one reference day per twelfth of the employment in this month and asks where the person
  // was. The same place may come up repeatedly; `motivosDe` collapses the repeats in a set.
  return avosDoVinculo(competencia, func.admissao, saida).flatMap(avo => {
    const onde = ondeEsta?.(diaDoAvo(competencia, avo, saida))
    if (!onde) return []
    // A place with no company of its own keeps the person's company, and an unknown workplace
    // becomes null.
    return { empresaId: onde.empresaId || empresaId, posto: contexto.postos.get(onde.postoId ?? '') ?? null }
  })
}

/**
 * Takes the context first so the result can be passed straight to `emFatias`. A missing salary
 * becomes 0 here, since the rules expect a number.
 */
const comoARegua = (contexto: ContextoDaFolha) => (pessoa: PessoaDaPrevia) => {
  const { func, empresaId, postoId, salarioContratualCentavos, horasPorSemana } = pessoa
  return {
    nome: func.nome,
    cargo: func.cargo,
    empresaId,
    vinculo: func.vinculo,
    horasPorSemana,
    enquadramentoSindical: func.enquadramentoSindical,
    aumentos: mudancasDoCampo(func, 'salarioCentavos').map(mudanca => valeDesde(mudanca, 'salarioCentavos')),
    posto: contexto.postos.get(postoId ?? '') ?? null,
    passouPor: porOndePassou(contexto, pessoa),
    salarioCentavos: salarioContratualCentavos ?? 0,
  }
}

type PessoaNaRegua = ReturnType<ReturnType<typeof comoARegua>>

/**
 * Returns a reader that remembers its answers, so people in the same situation share one lookup.
 * The memory lives as long as the reader: create one and reuse it over the whole list. The
 * agreement is read as of the first day of the month.
 */
function leitorDoEnquadramento({ competencia, config, convencoes, regua }: ContextoDaFolha) {
  const lembrar = criarMemoria<EnquadramentoNaData | undefined>()
  const dia1 = `${competencia}-01`
  return (pessoa: PessoaNaRegua) => {
    const { posto } = pessoa
    return lembrar(casoNaRegua(pessoa, posto?.id, dia1), () =>
      reguaDaPessoa({ config, convencoes, regua, pessoa, posto }, competencia)?.enquadramento(dia1),
    )
  }
}

/** Por onde se pagam as horas do mês, em cada posto e empresa em que a pessoa esteve. */
const motivosDe = (pessoa: PessoaNaRegua, enquadramentoDe: ReturnType<typeof leitorDoEnquadramento>) =>
  new Set([pessoa, ...pessoa.passouPor].map(onde => enquadramentoDe({ ...pessoa, ...onde })?.motivo))

/**
 * True if even one of the places the person worked at falls under an expired agreement. It builds
 * a fresh reader on each call, so a loop over many people would lose the shared memory that
 * `daConvencao` keeps.
 */
export const seguiaConvencaoVencida = (contexto: ContextoDaFolha, pessoa: PessoaDaPrevia): boolean =>
  motivosDe(comoARegua(contexto)(pessoa), leitorDoEnquadramento(contexto)).has('vencida')

export const COM_A_CONVENCAO_VENCIDA =
  'com a convenção vencida e sem a nova: a hora extra e o noturno saem por Parâmetros DP. Cadastre a nova versão em Sindicatos e Convenções ou, se a de antes continua a valer até lá, prolongue o fim dela'

/**
 * The table's figure for the month wins. Without one, the larger of the typed value and the
 * estimate is used: 150000 typed and 155000 estimated give 155000, so an outdated typed value
 * cannot lower the threshold.
 */
export function minimoDoMes({ competencia, baseLegal, config }: ContextoDaFolha): number {
  const digitado = config.risco?.salarioMinimoCentavos ?? 0
  return (
    salarioMinimoDaCompetencia(competencia, baseLegal) ||
    Math.max(digitado, salarioMinimoEstimado(competencia, baseLegal))
  )
}

/** O salário contra o piso e o mínimo, e a convenção por onde se paga. */
export const daConvencao: Conferencias = async (contexto, { pessoas }) => {
  const naRegua = await emFatias(pessoas, comoARegua(contexto))
  const enquadramentoDe = leitorDoEnquadramento(contexto)
  // Kept in the same order as `naRegua`, because `comOMotivo` pairs the two by index; filtering or
  // sorting one alone would put reasons on the wrong names.
  const motivos = naRegua.map(pessoa => motivosDe(pessoa, enquadramentoDe))
  // Someone who worked under several agreements can appear in more than one of the lists.
  const comOMotivo = (motivo: MotivoDoEnquadramento) =>
    naRegua.flatMap(({ nome }, i) => (motivos[i]!.has(motivo) ? nome : []))
  const comPisosDeAntes = naRegua.filter(pessoa => {
    const desde = desdeQuandoOsPisosSaoDeAntes(enquadramentoDe(pessoa), contexto.convencoes)
    // Apprentices are left out, as is anyone with a raise on or after the day the old floors went
    // stale. With `desde` at 2026-05-01, a raise that same day clears the person and one on
    // 2026-04-30 does not.
    return desde && !ehAprendiz(pessoa) && !pessoa.aumentos.some(dia => dia >= desde)
  })
  // Computed once, for both the comparison and the message, so the figure shown is the one
  // applied.
  const minimoCentavos = minimoDoMes(contexto)
  return [
    {
      nivel: 'ressalva',
      chave: 'abaixo-do-piso',
      casos: pisosDaFolha(naRegua, contexto).abaixo.map(({ nome, pisoCentavos }) =>
        comONome(nome, `(piso de ${formatarCentavos(pisoCentavos)})`),
      ),
      oQue: 'abaixo do piso da convenção',
    },
    {
      nivel: 'ressalva',
      chave: 'pisos-de-antes',
      casos: comPisosDeAntes.map(({ nome }) => nome),
      oQue: 'com a convenção nova ainda sem salários novos: o piso que se confere é o de antes. Em Sindicatos e Convenções, ponha na versão o reajuste (0, se não houve) ou a tabela nova',
    },
    {
      nivel: 'ressalva',
      chave: 'convencao-vencida',
      casos: comOMotivo('vencida'),
      oQue: COM_A_CONVENCAO_VENCIDA,
    },
    {
      nivel: 'ressalva',
      chave: 'sem-convencao',
      casos: comOMotivo('sem-instrumento'),
      oQue: 'sem convenção: a hora extra e o noturno saem por Parâmetros DP. Em Sindicatos e Convenções, anexe a convenção à empresa',
    },
    {
      nivel: 'ressalva',
      chave: 'convencao-por-escolher',
      casos: comOMotivo('ambigua'),
      oQue: 'com mais de uma convenção: a hora extra e o noturno saem por Parâmetros DP. Em Sindicatos e Convenções, abra-as na aba Pessoas e diga qual é a do posto',
    },
    {
      nivel: 'ressalva',
      chave: 'abaixo-do-minimo',
      // The minimum shrinks with the person's share of a full workload: at 150000 and a share of
      // 0.5 the threshold is 75000, so 74999 is reported and 75000 is not. Missing or zero
      // salaries are skipped here and block closing in `daConta`.
      caso: ({ func, salarioContratualCentavos: salario, horasPorSemana }) =>
        !!salario &&
        salario < Math.round(minimoCentavos * parteDoPiso(func, horasPorSemana)) &&
        `(${formatarCentavos(salario)})`,
      oQue: `com salário abaixo do mínimo de ${formatarCentavos(minimoCentavos)}: só pode ser menor com jornada menor`,
    },
  ]
}
