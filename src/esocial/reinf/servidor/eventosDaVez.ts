import type { Banco } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { COLECOES_DA_REINF, type EventoReinf } from '../tipos'

/** Os da Reinf cuja hora de ir, ou de ser consultados, já chegou. */
export const eventosDaVez = (banco: Banco, orgId: string) =>
  banco.buscar<EventoReinf>(`orgs/${orgId}/${COLECOES_DA_REINF.eventos}`, {
    filtros: [
      ['proximaVezEm', '>', ''],
      ['proximaVezEm', '<=', agoraEmISO()],
    ],
  })
