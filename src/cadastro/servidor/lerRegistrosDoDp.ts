/*
 * Gathers what the deadline calculation needs from one environment into a single object, and can
 * then narrow that object to what one person may see. The main reader works in two parallel
 * batches, the second starting only once the first has resolved, and joins absences to their
 * details in memory at the end. The months in eSocial come from a helper that runs inside the
 * second batch and makes two reads of its own. The narrowing step touches no database: it takes
 * the finished object and a filter function, replaces four of the lists and keeps the rest as
 * read.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { DIAS_DE_AUSENCIAS_NOS_PRAZOS } from '@/afastamentos/ausencias/prazosDosAfastamentos'
import { mesesQueDizemQuemPaga } from '@/afastamentos/decimo/parcelasAFechar'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from '@/afastamentos/inss/acompanhamento'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { EscalaZerada, Posto, RiscoDoPosto } from '@/escalas/tipos'
import type { EventoPorGerar } from '@/esocial/porGerar'
import type { EventoEsocial } from '@/esocial/tipos'
import { COLECAO_DECIMOS_FECHADOS, type DecimoFechado } from '@/folha/decimo/decimoFechado'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { ambienteDoEsocial, type ConfigDoEsocial } from '../esocial/ambiente'
import type { CompetenciaDoEsocial } from '../esocial/competencia'
import type { ParametrosDoDp } from '../parametros'
import { type RegistrosDoDp, SITUACOES_PARADAS } from '../prazos/apurarPrazos'
import type { Empresa, Funcionario } from '../tipos'

/** Do mês que ninguém começou não há registro: são os dos outros que dizem que ele falta. */
const MESES_NO_ESOCIAL = 12

/** Só das empresas que ainda têm o eSocial ligado aqui. */
async function lerMesesNoEsocial(banco: Banco, ambiente: string, hoje: Dia): Promise<CompetenciaDoEsocial[]> {
  // The cut is a year and month, compared as text, which sorts in date order. With `hoje` at
  // 2025-03-15 it is '2024-03', so the whole of that month comes in too.
  const desde = somarMeses(hoje, -MESES_NO_ESOCIAL).slice(0, 7)
  // Indexed by document id, because a company's configuration is stored under the company's own
  // id.
  const configs = mapaPorId(await banco.buscar<ConfigDoEsocial>(`orgs/${ambiente}/esocial_config`))
  const meses = await banco.buscar<CompetenciaDoEsocial>(`orgs/${ambiente}/esocial_competencias`, {
    filtros: [['competencia', '>=', desde]],
  })
  // The switch lives in another collection, so the query can't filter by it. A company with no
  // configuration arrives here as undefined, and `ambienteDoEsocial` decides what that means.
  return meses.filter(({ empresaId }) => ambienteDoEsocial(configs.get(empresaId)) !== 'desligado')
}

/** Tudo o que a conta dos prazos lê, do ambiente inteiro: quem responde a uma pessoa recorta por `registrosAoAlcance`. */
export async function lerRegistrosDoDp(banco: Banco, ambiente: string, hoje: Dia): Promise<RegistrosDoDp> {
  // Serves for a collection and also for a single document: 'config/dp' is read through it with
  // `ler`.
  const lista = (colecao: string) => `orgs/${ambiente}/${colecao}`
  // Absences and their details must share this cut: they are joined by id below, and a later one
  // for the details would leave older absences without theirs.
  const desde = somarDias(hoje, -DIAS_DE_AUSENCIAS_NOS_PRAZOS)
  // Names and reads are matched by position alone, so a new read goes in the same place in both
  // lists. If one read fails the whole call fails, and no partial result reaches the calculation.
  const [fichas, ferias, motivos, ausencias, eventosParados, parametros, base, postos, riscos] = await Promise.all([
    banco.buscar<Funcionario>(lista('funcionarios')),
    banco.buscar<Ferias>(lista('ferias')),
    banco.buscar<DetalheDaOcorrencia>(lista('ocorrencias_detalhe'), { filtros: [['data', '>=', desde]] }),
    banco.buscar<Ocorrencia>(lista('ocorrencias'), { filtros: [['data', '>=', desde]] }),
    banco.buscar<EventoEsocial>(lista('esocial_eventos'), { filtros: [['situacao', 'in', SITUACOES_PARADAS]] }),
    banco.ler<ParametrosDoDp>(lista('config/dp')),
    baseDoAmbiente(banco, ambiente),
    banco.buscar<Posto>(lista('postos')),
    banco.buscar<RiscoDoPosto>(lista('postos_risco')),
  ])
  // The thirteenth salaries go back to last year: on 2025-01-10 the filter is `ano` >= 2024, so
  // those of the year just ended still count in January.
  const [eventosPorGerar, mesesNoEsocial, zerados, acompanhamentos, empresas, decimos, folhasDoFimDoAno, rescisoes] =
    await Promise.all([
      banco.buscar<EventoPorGerar>(lista('esocial_por_gerar')),
      lerMesesNoEsocial(banco, ambiente, hoje),
      banco.buscar<EscalaZerada>(lista('escalas_zeradas'), { filtros: [['fimBusca', '>=', desde]] }),
      banco.buscar<AfastamentoInss>(lista(COLECAO_AFASTAMENTOS_INSS)),
      banco.buscar<Empresa>(lista('empresas')),
      banco.buscar<DecimoFechado>(lista(COLECAO_DECIMOS_FECHADOS), {
        filtros: [['ano', '>=', Number(hoje.slice(0, 4)) - 1]],
      }),
      banco.buscar<CabecalhoDaFolha>(lista(FOLHA_COM_LINHAS.colecao), {
        filtros: [['competencia', 'in', mesesQueDizemQuemPaga(hoje)]],
      }),
      banco.buscar<Rescisao>(lista(COLECAO_RESCISOES), { filtros: [['situacao', '==', 'confirmada']] }),
    ])
  // An absence and its detail are two documents with the same id.
  const detalhes = mapaPorId(motivos)
  // The absence is spread after its detail, so it wins in a field that both have; with no detail,
  // it stands as it is. A detail without its absence is left out. Missing parameters become an
  // empty object.
  return {
    hoje,
    fichas,
    ferias,
    empresas,
    decimos,
    folhasDoFimDoAno,
    rescisoes,
    ausencias: ausencias.map(fato => ({ ...detalhes.get(fato.id), ...fato })),
    zerados,
    acompanhamentos,
    eventosParados,
    eventosPorGerar,
    mesesNoEsocial,
    postos,
    riscos,
    parametros: parametros ?? {},
    linhasDaBase: base.linhas,
  }
}

/** Só o que passa nos limites de alguém; um evento do eSocial é da empresa, como as fichas. */
export const registrosAoAlcance = (
  registros: RegistrosDoDp,
  alcanca: <T extends { id: string }>(colecao: ColecaoConhecida, lista: readonly T[]) => readonly T[],
): RegistrosDoDp => ({
  ...registros,
  fichas: alcanca('funcionarios', registros.fichas),
  eventosParados: alcanca('funcionarios', registros.eventosParados),
  eventosPorGerar: alcanca('funcionarios', registros.eventosPorGerar ?? []),
  postos: alcanca('postos', registros.postos),
})
