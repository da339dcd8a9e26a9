/*
 * Common access to the Reinf collections through a mesa: building a path, finding the company's
 * environment, reading its events and changing one of them. Reads and writes use the mesa
 * received, so they belong to the same unit of work as the caller's.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { type AmbienteDoEsocial, ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { type MesaDoEsocial, semIndefinidos } from '../../eventos/servidor/mesa'
import { COLECOES_DA_REINF, type ConfigDaReinf, EM_ABERTO, type EventoReinf } from '../tipos'

export const caminhoNaReinf = <Qual extends keyof typeof COLECOES_DA_REINF>(
  { raiz }: MesaDoEsocial,
  colecao: Qual,
  id: string,
) => `${raiz}/${COLECOES_DA_REINF[colecao]}/${id}` as const

export const ambienteDaReinf = async (mesa: MesaDoEsocial, empresaId: string): Promise<AmbienteDoEsocial> =>
  ambienteDoEsocial(await mesa.ler<ConfigDaReinf>(COLECOES_DA_REINF.config, empresaId))

/**
 * The company filter is always applied; the extra ones only narrow the result.
 */
export const eventosDaReinf = (mesa: MesaDoEsocial, empresaId: string, ...filtros: Filtro[]) =>
  mesa.buscar<EventoReinf>(COLECOES_DA_REINF.eventos, ['empresaId', '==', empresaId], ...filtros)

/** Só os do ambiente em que a empresa está: os de outro esperam que ela volte a ele. */
export const eventosEmAberto = async (mesa: MesaDoEsocial, empresaId: string) =>
  eventosDaReinf(
    mesa,
    empresaId,
    ['situacao', 'in', [...EM_ABERTO]],
    ['ambiente', '==', await ambienteDaReinf(mesa, empresaId)],
  )

/**
 * The change is partial: a field left out stays as stored, while clearing one, such as
 * proximaVezEm, takes an explicit null.
 */
export function mudarEventoDaReinf(mesa: MesaDoEsocial, id: string, mudanca: Partial<EventoReinf>): void {
  mesa.t.atualizar(caminhoNaReinf(mesa, 'eventos', id), semIndefinidos(mudanca))
}
