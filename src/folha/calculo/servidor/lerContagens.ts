/*
 * Gathers the records behind the counts of INSS leave, either for everyone in a month or for one
 * person, and hands them to `contagensDosPeriodos` person by person. The zeroed schedules are read
 * first, because they decide whose absences, reasons and holidays are worth reading. Those three
 * then load in parallel, limited to these people.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto, porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { type ContagensPorPessoa, contagensDosPeriodos } from '../../salario/fatosDeAfastamento'
import { buscasDaFolha } from '../registrosDaFolha'

/** Os mesmos registros de que a folha do mês as conta. */
function buscasDoMes(competencia: Mes) {
  const { zeradas, motivos } = buscasDaFolha(competencia)
  // The punch records are bounded by whole calendar days: for 2024-02, from 2024-02-01 to
  // 2024-02-29.
  const { ocorrencias, ferias } = buscasDoPonto({ de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) })
  return { zeradas, motivos, ocorrencias, ferias }
}

/**
 * Filters by person alone, with no dates, so the counts rest on the whole history. The return type
 * ties it to the same four searches as the month's.
 */
function buscasDaPessoa(funcionarioId: string): ReturnType<typeof buscasDoMes> {
  const dela = <Nome extends string>(colecao: Nome): Busca<Nome> => ({
    colecao,
    filtros: [['funcionarioId', '==', funcionarioId]],
  })
  return {
    zeradas: dela('escalas_zeradas'),
    motivos: dela('ocorrencias_detalhe'),
    ocorrencias: dela('ocorrencias_do_ponto'),
    ferias: dela('ferias'),
  }
}

/** De cada afastamento pelo INSS, desde quando correm os dias da empresa, e quantos já se tinham gastado. */
export async function lerContagens(
  banco: Banco,
  ambiente: string,
  pedido: { competencia: Mes } | { funcionarioId: string },
  soEstes: readonly Filtro[] = [],
): Promise<ContagensPorPessoa> {
  const buscas = 'competencia' in pedido ? buscasDoMes(pedido.competencia) : buscasDaPessoa(pedido.funcionarioId)
  // `soEstes` goes only into the first search; the later ones are narrowed by `delas`, whose ids
  // come from what that search let through.
  const buscar = <T extends { id: string }>({ colecao, filtros }: Busca, ...mais: readonly Filtro[]) =>
    banco.buscar<T>(caminhoDaColecao(ambiente, colecao), { filtros: [...filtros, ...mais] })

  const zeradas = porPessoa(await buscar<EscalaZerada>(buscas.zeradas, ...soEstes))
  // One INSS period is enough to keep the person, and all their periods go on to the count, not
  // just that one.
  const afastadas = [...zeradas].filter(([, periodos]) => periodos.some(({ motivo }) => afastamentoPeloInss(motivo)))
  // With nobody on INSS leave the other three reads are skipped, and no `in` filter is built from
  // an empty list.
  if (!afastadas.length) return {}
  const delas: Filtro = ['funcionarioId', 'in', afastadas.map(([id]) => id)]
  const [ocorrencias, motivos, ferias] = await Promise.all([
    buscar<Ocorrencia>(buscas.ocorrencias, delas).then(porPessoa),
    buscar<DetalheDaOcorrencia>(buscas.motivos, delas).then(mapaPorId),
    buscar<Ferias>(buscas.ferias, delas).then(porPessoa),
  ])
  return Object.fromEntries(
    afastadas.map(([id, periodos]) => {
      // The absence is spread last, so its own fields win over the detail's. One with no readable
      // detail passes through unchanged.
      const ausencias = (ocorrencias.get(id) ?? []).map(ausencia => ({ ...motivos.get(ausencia.id), ...ausencia }))
      return [id, contagensDosPeriodos({ ausencias, periodos, ferias: ferias.get(id) })]
    }),
  )
}
