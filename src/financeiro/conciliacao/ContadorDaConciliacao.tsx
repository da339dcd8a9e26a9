/*
 * Counts the open reconciliations that still have pending lines and passes the number to the
 * parent through aoContar, rendering nothing itself.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import type { PropsDoContador } from '@/shell/inicio/salas'
import { conciliacoesAbertas, veAlertasFinanceiros } from './abertas'

export function ContadorDaConciliacao({ aoContar }: PropsDoContador) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Hooks cannot be called conditionally, so a user without the right gets semColecao in place of
  // the real collection.
  const { data: sessoes } = useCollection(
    veAlertasFinanceiros(role, permissoes, isSuperAdmin) ? 'conciliacoes' : semColecao,
    onde('estado', '==', 'aberta'),
  )
  const abertas = conciliacoesAbertas(sessoes, hoje()).length
  useEffect(() => aoContar(abertas), [aoContar, abertas])
  return null
}
