/*
 * Shows a badge naming the people now in this reconciliation, or nothing when the list is empty.
 */
import { useAgora } from '@/data/calendario/useAgora'
import { emLista } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useAuth } from '@/sessao/contexto'
import { presentesNaSessao } from '../casar/sessao'
import type { SessaoDeConciliacao } from '../casar/tipos'

export function PresencaNaConciliacao({ sessao }: { sessao: SessaoDeConciliacao }) {
  const { ator } = useAuth()
  // The user's own uid and the current time go into presentesNaSessao, so the names are worked out
  // again whenever the clock value changes.
  const nomes = presentesNaSessao(sessao.presenca, ator?.uid, useAgora()).map(({ nome }) => nome)
  if (!nomes.length) return null
  return (
    <Selo quebra tom="aCaminho">
      {emLista(nomes)} {nomes.length > 1 ? 'estão' : 'está'} nesta conciliação agora
    </Selo>
  )
}
