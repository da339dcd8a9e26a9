/*
 * Counts open reconciliations and approval requests for the signed-in person. Both reads are hooks
 * and must run on every render, so someone without the right reads `semColecao` instead of
 * skipping the call, and the returned count is then forced to zero.
 */
import { onde } from '@nuvem/cliente/banco'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { conciliacoesAbertas, type SessaoDeConciliacao, veAlertasFinanceiros } from '@/financeiro/conciliacao/abertas'
import { useAuth } from '@/sessao/contexto'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'

/** Quanto espera por esta pessoa em duas telas do menu. */
export function useContadoresDoCabecalho(): { conciliacao: number; aprovacoes: number } {
  const { uid, role, permissoes, isSuperAdmin } = useAuth()
  const veConciliacao = veAlertasFinanceiros(role, permissoes, isSuperAdmin)
  // The role must be one of the team's, and a super admin gets no approvals count even with such a
  // role.
  const decide = !!uid && !isSuperAdmin && !!role && papeisDaEquipe.includes(role)
  const { data: sessoes } = useCollection<SessaoDeConciliacao>(
    veConciliacao ? 'conciliacoes' : semColecao,
    onde('estado', '==', 'aberta'),
  )
  const { data: pedidos } = useCollection(
    decide ? 'aprovacoes' : semColecao,
    onde('aprovadores', 'array-contains', uid ?? ''),
  )
  return {
    conciliacao: veConciliacao ? conciliacoesAbertas(sessoes, hoje()).length : 0,
    aprovacoes: decide ? pedidos.length : 0,
  }
}
