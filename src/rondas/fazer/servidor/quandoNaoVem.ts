/*
 * Works out the hours in which each person is not expected at work, for the days around today. It
 * reads assignments first, keeps only people with a schedule of their own, then gathers their
 * shifts, absences, vacations and posts, and turns the resulting days into periods off duty. All
 * reads go through the caller's transaction.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { diasEntre, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { diasSeguidos } from '@/escalas/agenda/quadro'
import { ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { foraDeServico } from '../foraDeServico'
import { lerDeCadaUm } from './lerDeCadaUm'

/** A volta que o telefone entrega dias depois julga-se por quem então vinha. */
const DIAS_ATRAS = 7
/**
 * diasQueContam adds one more day, so the period ends nine days from today.
 */
const DIAS_A_FRENTE = 8

/** Com um dia a mais de cada lado, que dá as horas dos turnos vizinhos. */
export const diasQueContam = (): Periodo => ({
  de: somarDias(hoje(), -DIAS_ATRAS - 1),
  ate: somarDias(hoje(), DIAS_A_FRENTE + 1),
})

/** Em que horas não se espera cada uma destas pessoas. Não está quem não tem escala própria, como um supervisor. */
export async function lerQuandoNaoVem(
  t: Transacao,
  raiz: string,
  fichas: readonly Funcionario[],
): Promise<ReadonlyMap<string, PeriodoEmMs[]>> {
  const periodo = diasQueContam()
  // Both ends count, hence the 1: from eight days back to nine ahead there are 17 days between,
  // and 18 in the list.
  const dias = diasSeguidos(periodo.de, diasEntre(periodo.de, periodo.ate)! + 1)
  // Groups the records by person; someone without records has no entry, which is why the lookups
  // below fall back to an empty list.
  const dasPessoas = async <T extends { funcionarioId: string }>(
    colecao: string,
    ids: readonly string[],
    filtros?: Parameters<typeof lerDeCadaUm>[4],
  ) =>
    agruparPor(
      await lerDeCadaUm<T>(t, `${raiz}/${colecao}`, 'funcionarioId', ids, filtros),
      ({ funcionarioId }) => funcionarioId,
    )
  const lotacoes = await dasPessoas<Lotacao>(
    'escalas',
    fichas.map(({ id }) => id),
  )
  // One assignment in force, with a post and a working pattern, is enough, unless the person
  // counts as a freelancer.
  const temEscala = ({ id, vinculo }: Funcionario) =>
    lotacoes.get(id)?.some(uma => {
      const { postoId, tipoJornada } = uma
      return lotacaoEmVigor(uma) && postoId && tipoJornada && !ehFreelancer({ vinculo, tipoJornada })
    })
  const comEscala = fichas.filter(temEscala)
  // Leaves before the remaining reads when nobody has a schedule.
  if (!comEscala.length) return new Map()

  const ids = comEscala.map(({ id }) => id)
  const buscas = buscasDoPonto(periodo)
  const turnos = await dasPessoas<Turno>('turnos', ids, [
    ['data', '>=', periodo.de],
    ['data', '<=', periodo.ate],
  ])
  const ocorrencias = await dasPessoas<Ocorrencia>('ocorrencias', ids, buscas.ocorrencias.filtros)
  const ajustes = await dasPessoas<AjusteDeFrequencia>('frequencia_ajustes', ids, buscas.ajustes.filtros)
  const ferias = await dasPessoas<Ferias>('ferias', ids, buscas.ferias.filtros)
  // Posts come from past and present assignments and from shifts, since someone may cover a post
  // they are not assigned to.
  const lugares = [...ids.flatMap(id => lotacoesVividas(lotacoes.get(id)!)), ...[...turnos.values()].flat()]
  const postosIds = [...new Set(lugares.flatMap(({ postoId }) => postoId || []))]
  const postos = await lerDeCadaUm<Posto>(t, `${raiz}/postos`, CAMPO_ID, postosIds)
  const config = await t.ler<NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`)
  return new Map(
    comEscala.map(ficha => {
      // Attendance adjustments are converted to absences and judged together with the recorded
      // occurrences.
      const dela = {
        ficha,
        lotacoes: lotacoes.get(ficha.id)!,
        turnos: turnos.get(ficha.id) ?? [],
        ocorrencias: [...(ocorrencias.get(ficha.id) ?? []), ...ausenciasDaFrequencia(ajustes.get(ficha.id) ?? [])],
        ferias: ferias.get(ficha.id) ?? [],
      }
      return [ficha.id, foraDeServico(diasDaEscala({ ...dela, postos, config, dias }))]
    }),
  )
}
