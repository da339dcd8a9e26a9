/*
 * Watches for a portal left open and moves between three verdicts: carry on, warn, leave. Gestures
 * and a five-second clock both measure the idle time through parado, which also counts the mark
 * shared with other tabs. Once the warning shows, only continuar or a newer mark from elsewhere
 * holds the exit back.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  gastarGraca,
  gracaDaInatividade,
  type LimitesDaInatividade,
  marcarAtividade,
  ultimaMarca,
  vereditoDaInatividade,
} from './inatividade'

const INTERVALO_MS = 5_000
const GESTOS = ['pointerdown', 'keydown', 'wheel', 'touchmove', 'input', 'scroll']

/** Sai sozinho de um portal esquecido aberto; `coberto` enquanto a saída não acaba, para quem chegou não ver nada. */
export function useSaidaPorInatividade(
  limites: LimitesDaInatividade,
  compartilhado: boolean,
  aoParar: () => void,
): { avisando: boolean; coberto: boolean; continuar: () => void } {
  // Starts from the stored mark, so reopening does not restart the count; with no mark, it starts
  // now.
  const [aoAbrir] = useState(() => ultimaMarca(compartilhado) || Date.now())
  const ultima = useRef(aoAbrir)
  const marcadaEm = useRef(0)
  const [veredito, setVeredito] = useState(() => vereditoDaInatividade(Date.now() - aoAbrir, limites))

  // The latest of the three instants wins. A grace period may end in the future, hence the floor
  // at zero.
  const parado = () =>
    Math.max(0, Date.now() - Math.max(gracaDaInatividade(), ultima.current, ultimaMarca(compartilhado)))
  const conferir = useEffectEvent(() => {
    const agora = vereditoDaInatividade(parado(), limites)
    setVeredito(agora)
    if (agora === 'sai') aoParar()
  })
  const marcar = () => {
    ultima.current = Date.now()
    marcadaEm.current = ultima.current
    marcarAtividade(compartilhado)
  }
  const aoMexer = useEffectEvent(() => {
    // Quem esbarra na tela pode não ser quem a deixou aberta: o aviso pede uma resposta.
    if (vereditoDaInatividade(parado(), limites) !== 'segue') return conferir()
    ultima.current = Date.now()
    // Each gesture updates the ref, but the shared mark is written at most once every five
    // seconds, since scrolling fires many events.
    if (ultima.current - marcadaEm.current >= INTERVALO_MS) marcar()
  })
  const aoAparecer = useEffectEvent(() => {
    if (document.visibilityState !== 'visible') return
    if (gracaDaInatividade() > Date.now()) {
      gastarGraca()
      marcar()
    }
    conferir()
  })

  useEffect(() => {
    const mexeu = () => aoMexer()
    const apareceu = () => aoAparecer()
    // Scroll events from inner elements do not bubble; capture lets the window see them.
    const opcoes = { capture: true, passive: true }
    for (const gesto of GESTOS) addEventListener(gesto, mexeu, opcoes)
    document.addEventListener('visibilitychange', apareceu)
    const relogio = setInterval(() => conferir(), INTERVALO_MS)
    conferir()
    return () => {
      for (const gesto of GESTOS) removeEventListener(gesto, mexeu, opcoes)
      document.removeEventListener('visibilitychange', apareceu)
      clearInterval(relogio)
    }
  }, [])

  return {
    avisando: veredito === 'avisa',
    coberto: veredito === 'sai',
    continuar: () => {
      marcar()
      setVeredito('segue')
    },
  }
}
