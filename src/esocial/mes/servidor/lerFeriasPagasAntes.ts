import type { Ferias } from '@/afastamentos/tipos'
import { type CompetenciaDoEsocial, contaNoMes } from '@/cadastro/esocial/competencia'
import type { Mes } from '@/data/calendario/dias'
import { filtrosDasPagasAntes } from '@/folha/ferias/recibosDoMes'
import { type FolhaFechada, linhaDaPessoa } from '@/folha/folhaFechada'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial } from '../../tipos'
import { levaAsFerias } from '../feriasPagasAntes'
import type { Periodo } from './lerPeriodo'

/** Em qualquer empresa: quem passou a esta pode ter recebido as férias da anterior. */
export async function lerRemuneracoes(
  { banco, orgId, ambiente }: Periodo,
  pessoas: readonly string[],
  meses: readonly Mes[],
): Promise<EventoEsocial[]> {
  if (!pessoas.length) return []
  return banco.buscar<EventoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.eventos}`, {
    filtros: [
      ['competencia', 'in', [...new Set(meses)]],
      ['codigo', '==', 'S-1200'],
      ['ambiente', '==', ambiente],
      ['referencia.funcionarioId', 'in', [...new Set(pessoas)]],
    ],
  })
}

const chaveDoMes = (empresaId: string | undefined, competencia: string | undefined) => `${empresaId} ${competencia}`

/** Diz se uma empresa já fechou um mês no governo, ou está a fechá-lo. */
export function fechadosNoGoverno(registros: readonly CompetenciaDoEsocial[], ambiente: string) {
  const fechados = new Set(
    registros
      .filter(um => um.ambiente === ambiente && ['fechando', 'fechada'].includes(um.situacao))
      .map(um => chaveDoMes(um.empresaId, um.competencia)),
  )
  return (empresaId: string | undefined, competencia: string | undefined): boolean =>
    fechados.has(chaveDoMes(empresaId, competencia))
}

/**
 * As férias que se pagaram no mês da folha e só começam depois. O mês que já fechou no governo sem elas fica como está; e, se
 * fechou inteiras o mês em que começam, declará-las também aqui contaria duas vezes.
 */
export async function lerFeriasPagasAntes(periodo: Periodo, folha: FolhaFechada): Promise<Ferias[]> {
  const { banco, orgId, empresa, ambiente, perApur } = periodo
  const lidas = await banco.buscar<Ferias>(`orgs/${orgId}/ferias`, { filtros: filtrosDasPagasAntes(perApur) })
  const pagas = lidas.filter(({ funcionarioId }) => linhaDaPessoa(folha, funcionarioId))
  if (!pagas.length) return []
  const meses = [...new Set([perApur, ...pagas.map(({ inicio }) => inicio.slice(0, 7))])]
  const pessoas = pagas.map(({ funcionarioId }) => funcionarioId)
  const remuneracoes = await lerRemuneracoes(periodo, pessoas, meses)
  const registros = await banco.buscar<CompetenciaDoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.competencias}`, {
    filtros: [['competencia', 'in', meses]],
  })
  const fechou = fechadosNoGoverno(registros, ambiente)
  return pagas.filter(({ id }) => {
    const comElas = remuneracoes.filter(evento => levaAsFerias(evento, id))
    if (comElas.some(({ competencia }) => competencia === perApur)) return true
    return (
      !fechou(empresa.id, perApur) &&
      !comElas.some(evento => contaNoMes(evento) && fechou(evento.empresaId, evento.competencia))
    )
  })
}
