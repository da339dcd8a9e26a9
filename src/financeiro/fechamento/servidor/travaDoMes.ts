/*
 * Reads the month up to which the finances are closed and returns it with the helpers that address
 * a month's record and move the lock. Everything goes through the caller's transaction, and mover
 * checks nothing itself, so callers must refuse bad months first.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { FECHAMENTOS_DO_FINANCEIRO } from '../fechamentoDoMes'

export async function lerTravaDoMes(t: Transacao, ator: Ator) {
  const dp = `orgs/${ator.orgId}/config/dp` as const
  // Keeps the year and month of a longer stored date: 2024-05-31 becomes 2024-05.
  const antes = (await t.ler<{ fechadoAte?: Mes }>(dp))?.fechadoAte?.slice(0, 7) ?? ''
  return {
    fechadoAte: antes,
    registroDe: (mes: Mes) => `orgs/${ator.orgId}/${FECHAMENTOS_DO_FINANCEIRO}/${mes}` as const,
    mover(fechadoAte: Mes, motivo?: string) {
      t.mesclar(dp, { fechadoAte })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'config',
        docId: 'dp',
        antes: { fechadoAte: antes },
        depois: { fechadoAte, ...(motivo && { motivo }) },
      })
      return { fechadoAte }
    },
  }
}
