/*
 * Reads the newest messages of one conversation and hands them over oldest first, widening the
 * window by 100 each time more are asked for.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { OrigemDaConversa } from '../tipos'

const MENSAGENS = { oficial: 'wa_mensagens', qr: 'wa_qr_mensagens' } as const
const POR_VEZ = 100

/** As últimas mensagens de uma conversa, da mais antiga para a mais nova. */
export function useMensagensDaConversa(origem: OrigemDaConversa, conversaId: string) {
  const [quantas, setQuantas] = useState(POR_VEZ)
  const { data, carregando, erro } = useCollection(
    MENSAGENS[origem],
    onde('conversaId', '==', conversaId),
    ordenarPor('em', 'desc'),
    limitar(quantas),
  )
  // The query sorts newest first so that the limit keeps the latest ones. `reverse()` works in
  // place, hence the copy of `data`.
  const mensagens = useMemo(() => [...data].reverse(), [data])
  return {
    mensagens,
    carregando,
    erro: erro && mensagemDeErro(erro, 'ler as mensagens'),
    aoPedirMais: data.length >= quantas ? () => setQuantas(quantas + POR_VEZ) : undefined,
  }
}
