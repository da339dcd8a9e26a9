import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { COLECOES_DA_REINF, type EventoReinf } from '../tipos'

export const COM_HORA_MARCADA: Filtro = ['proximaVezEm', '>', '']

/** Os da Reinf cuja hora de ir, ou de ser consultados, já chegou. */
export const eventosDaVez = (banco: Banco, orgId: string) =>
  banco.buscar<EventoReinf>(`orgs/${orgId}/${COLECOES_DA_REINF.eventos}`, {
    filtros: [COM_HORA_MARCADA, ['proximaVezEm', '<=', agoraEmISO()]],
  })
