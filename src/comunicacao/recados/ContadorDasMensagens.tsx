/*
 * Counts what the signed-in person has unread and hands the number to the parent through aoContar,
 * drawing nothing itself.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { PropsDoContador } from '@/shell/inicio/salas'
import { abreTela } from '../conversas/visibilidade'

/** Para a central, as conversas com algo por ler; para quem está na rua, as mensagens da dele. */
export function ContadorDasMensagens({ aoContar }: PropsDoContador) {
  const { ator, uid, isSuperAdmin } = useAuth()
  const abre = !!ator && !isSuperAdmin && abreTela(ator, 'mensagens')
  const { data: daCentral } = useCollection(
    abre && leColecaoInteira('mensagens', ator) ? 'mensagens_conversas' : semColecao,
    onde('porLer.central', '>', 0),
  )
  const { data: minha } = useDoc(abre ? 'mensagens_conversas' : semColecao, uid)
  // The central side counts conversations, the person's own counts messages. With three waiting at
  // the central, one of them the user's own holding 2 unread for campo, the total is 2 + 2 = 4.
  const porLer = daCentral.filter(({ threadUid }) => threadUid !== uid).length + (minha?.porLer.campo ?? 0)
  useEffect(() => aoContar(porLer), [aoContar, porLer])
  return null
}
