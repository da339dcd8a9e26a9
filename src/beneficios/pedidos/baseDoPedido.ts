/*
 * Declares which records a month's order needs and turns them into one base, indexed by person and
 * by post. The searches and the records share the same keys, so the results of one feed the other
 * directly. People, leave and occurrences are grouped once, while settings, posts and union rules
 * are looked up through `noMes`, which rebuilds them as they stood in a given month and remembers
 * the answer.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Instrumento, Sindicato } from '@/convencoes/instrumentos'
import { chaveLigada } from '@/convencoes/regua/chaves'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto, porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { EscalaZerada, Lotacao, Posto } from '@/escalas/tipos'

/**
 * `buscasDoPedido` is typed by these keys, so a new field here does not compile until it has its
 * search.
 */
export interface RegistrosDoPedido {
  config: readonly Partial<ParametrosDoDp>[]
  empresas: readonly Empresa[]
  funcionarios: readonly Funcionario[]
  escalas: readonly Lotacao[]
  zeradas: readonly EscalaZerada[]
  postos: readonly Posto[]
  ferias: readonly Ferias[]
  ocorrencias: readonly Ocorrencia[]
  motivos: readonly DetalheDaOcorrencia[]
  sindicatos: readonly Sindicato[]
  instrumentos: readonly Instrumento[]
}

/** Férias e ausências desde o mês anterior ao do pedido: é dele que sai o abatimento. */
export function buscasDoPedido(competencia: Mes): Record<keyof RegistrosDoPedido, Busca> {
  const busca = (colecao: string, ...filtros: Filtro[]): Busca => ({ colecao, filtros })
  // For 2025-03 this is 2025-02-01. The zeroed schedules use the same start, so one that ended
  // before it is not fetched.
  const de = `${mesAnterior(competencia)}-01`
  const { ferias, ocorrencias } = buscasDoPonto({ de, ate: ultimoDiaDoMes(competencia) })
  // Occurrences and their details use the same filters on two collections, because they are joined
  // by id when the base is built.
  return {
    config: busca('config', [CAMPO_ID, '==', 'dp']),
    empresas: busca('empresas'),
    funcionarios: busca('funcionarios'),
    escalas: busca('escalas'),
    zeradas: busca('escalas_zeradas', ['fimBusca', '>=', de]),
    postos: busca('postos'),
    ferias,
    ocorrencias: { ...ocorrencias, colecao: 'ocorrencias' },
    motivos: { ...ocorrencias, colecao: 'ocorrencias_detalhe' },
    sindicatos: busca('sindicatos'),
    instrumentos: busca('instrumentos'),
  }
}

export function montarBaseDoPedido(registros: RegistrosDoPedido, hoje: Dia, baseLegal: BaseParaCalculo) {
  const { funcionarios, postos, sindicatos, instrumentos } = registros
  // Saved settings override the defaults field by field, and with no record the defaults stand
  // alone. The merge is shallow: a saved list replaces the default list whole.
  const config: ParametrosDoDp = { ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] }
  const motivos = mapaPorId(registros.motivos)
  const postosById = mapaPorId(postos)
  // `noMes` is asked again for each person in the calculation, so the work is done once per month
  // and not once per call.
  const lembrar = criarMemoria<{ config: ParametrosDoDp; postosById: typeof postosById; regua: ReguaSindical | null }>()
  // A company without `ativo` counts as active. Each occurrence is spread after its details, so
  // its own fields win when both have the same one, and an occurrence with no details stays as it
  // is.
  return {
    registros,
    config,
    hoje,
    baseLegal,
    funcionarios,
    empresas: registros.empresas.filter(({ ativo }) => ativo !== false),
    escalas: porPessoa(registros.escalas),
    postosById,
    /** Os cadastros como eram no mês. O pedido de um abate o que sobrou do anterior: a mesma base julga os dois. */
    noMes: (mes: Mes) =>
      lembrar(mes, () => {
        const dia = diaDeReferencia(mes)
        const doMes = todosNaData(postos, dia)
        return {
          config: cargosNaData(config, dia),
          postosById: doMes === postos ? postosById : mapaPorId(doMes),
          regua: chaveLigada(config, mes) ? { sindicatos, instrumentos: todosNaData(instrumentos, dia) } : null,
        }
      }),
    calendarios: calendariosDosPostos(postos, config),
    feriasPorPessoa: porPessoa(registros.ferias),
    zeradasPorPessoa: porPessoa(registros.zeradas),
    ocorrPorPessoa: porPessoa<Ausencia>(registros.ocorrencias.map(fato => ({ ...motivos.get(fato.id), ...fato }))),
  }
}

/** Tudo de que sai a compra de um mês, já separado por pessoa: a mesma na página, no servidor e na demonstração. */
export type BaseDoPedido = ReturnType<typeof montarBaseDoPedido>
