import { onde } from '@nuvem/cliente/banco'
import { useEffect, useReducer, useState } from 'react'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import type { LiberacaoDeEmergencia } from '../tipos'
import { aplicarLiberacoes, type ContextoDaMudanca } from './liberacoes'
import type { VeredictoDaLei } from './veredicto'

export const LIBERACOES = 'liberacoes_emergencia'

/** Traz também as desligadas e as que vencem com a tela aberta: quem decide é `liberacaoValendo`. */
export function useLiberacoesValendo(): LiberacaoDeEmergencia[] {
  // Desde a hora cheia, para que as caixas abertas na mesma tela dividam uma leitura só.
  const [desde] = useState(() => `${agoraEmISO().slice(0, 13)}:00:00.000Z`)
  const { data } = useCollection<LiberacaoDeEmergencia>(LIBERACOES, onde('valeAte', '>=', desde))
  // A trava volta sozinha: a tela se redesenha quando a próxima liberação vence.
  const [, redesenhar] = useReducer((vez: number) => vez + 1, 0)
  const proximoFim = Math.min(...data.map(({ valeAte }) => Date.parse(valeAte)).filter(fim => fim > agoraEmMs()))
  useEffect(() => {
    if (!Number.isFinite(proximoFim)) return
    const relogio = setTimeout(redesenhar, proximoFim - agoraEmMs() + 50)
    return () => clearTimeout(relogio)
  }, [proximoFim])
  return data
}

export const useVeredictoLiberado = (veredicto: VeredictoDaLei, contexto: ContextoDaMudanca): VeredictoDaLei =>
  aplicarLiberacoes(veredicto, useLiberacoesValendo(), agoraEmISO(), contexto)
