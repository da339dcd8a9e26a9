/*
 * Decides which screen is showing and moves to the next by timer, by arrow key or on request.
 * Screens report themselves silent through aoSilenciar, and the rotation is worked out again from
 * that on each render. The current place is found by id, so it survives changes to the list.
 */
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import type { TelaDoPainelTv } from '../quadro/tipos'

/** Que tela está no ar: revezam-se as que têm novidade e, se nenhuma tem, fica a primeira. */
export function useRodizio(telas: readonly TelaDoPainelTv[]) {
  const [telaId, mostrar] = useState('')
  const [pausado, setPausado] = useState(false)
  const [caladas, setCaladas] = useState<ReadonlySet<string>>(new Set())

  const aoSilenciar = useCallback((id: string, calada: boolean) => {
    setCaladas(antes => {
      // Returning the same set tells React that nothing changed and avoids another render.
      if (antes.has(id) === calada) return antes
      const agora = new Set(antes)
      if (calada) agora.add(id)
      else agora.delete(id)
      return agora
    })
  }, [])

  const comNovidade = telas.filter(({ id }) => !caladas.has(id))
  const noRodizio = comNovidade.length ? comNovidade : telas.slice(0, 1)
  // At the start, or when the current screen falls silent, the id is not found and the first takes
  // its place.
  const lugar = Math.max(
    0,
    noRodizio.findIndex(({ id }) => id === telaId),
  )
  const atual = noRodizio[lugar]
  const reveza = noRodizio.length > 1

  // Stepping back from 0 gives -1, which at() reads as the last; stepping on from the last wraps
  // to 0. Needs at least one screen.
  const andar = (passo: 1 | -1) => mostrar(noRodizio.at((lugar + passo) % noRodizio.length)!.id)
  const alternar = () => setPausado(!pausado)

  const proxima = useEffectEvent(() => andar(1))
  // Quantas se revezam também conta: uma que volta ao rodízio não encurta o tempo da que está no ar.
  const relogio = reveza && !pausado && `${atual!.id}/${atual!.segundos}/${noRodizio.length}`
  const segundos = atual?.segundos ?? 0
  useEffect(() => {
    if (!relogio) return
    const espera = setTimeout(proxima, segundos * 1000)
    return () => clearTimeout(espera)
  }, [relogio, segundos])

  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    if (evento.key === 'ArrowRight') andar(1)
    else if (evento.key === 'ArrowLeft') andar(-1)
    else if (evento.key === ' ') {
      // Keeps the space bar from also scrolling the page or pressing a focused button.
      evento.preventDefault()
      alternar()
    }
  })
  useEffect(() => {
    if (!reveza) return
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    window.addEventListener('keydown', ouvir)
    return () => window.removeEventListener('keydown', ouvir)
  }, [reveza])

  return { atual, noRodizio, reveza, pausado, mostrar, andar, alternar, aoSilenciar }
}
