/*
 * Finds content that overflows its slide by measuring rendered slides in the background, and
 * returns the findings by slide object. Results are cached per context and slide, so an edited
 * slide, being a new object, is measured again while untouched ones are not.
 */
import { useEffect, useMemo, useReducer } from 'react'
import { htmlDoSlide } from '../apresentacao/comporSlide'
import { formatosDoDeck } from '../apresentacao/formatos'
import { variaveisDoTema } from '../apresentacao/temas'
import type { ContextoDoDeck, SlideDoDeck } from '../apresentacao/tipos'
import { layoutsPorId } from '../layouts/catalogo'
import { medirTransbordos, type Transbordos } from './folha/transbordos'

const PAUSA_MS = 900

/** Um slide que não mudou, desenhado com o mesmo, não se mede outra vez. */
const medidos = new WeakMap<ContextoDoDeck, WeakMap<SlideDoDeck, Transbordos | null>>()

function medidosCom(contexto: ContextoDoDeck): WeakMap<SlideDoDeck, Transbordos | null> {
  // Weak keys let the results go once a context or slide is no longer used.
  const ja = medidos.get(contexto) ?? new WeakMap()
  medidos.set(contexto, ja)
  return ja
}

async function medir(contexto: ContextoDoDeck, slide: SlideDoDeck): Promise<void> {
  const { w, h } = formatosDoDeck[contexto.formato]
  const html = htmlDoSlide({ ...contexto, modo: 'editor' }, slide, 1, 1, layoutsPorId.get(slide.layout))
  const achados = await medirTransbordos({
    classe: `tk-deck ti-${contexto.tema.estiloTitulo}`,
    largura: w,
    altura: h,
    estilo: variaveisDoTema(contexto.tema),
    slides: [{ id: slide.id, html }],
  })
  // null records that nothing was found, so has() still counts the slide as measured.
  medidosCom(contexto).set(slide, achados.get(slide.id) ?? null)
}

/**
 * Gives the browser 30 ms between slides to handle input and paint.
 */
const respirar = () => new Promise(pronto => setTimeout(pronto, 30))

/** O que não cabe em cada slide. Mede-se numa pausa de quem edita, um de cada vez. */
export function useTransbordos(
  contexto: ContextoDoDeck,
  slides: readonly SlideDoDeck[],
): ReadonlyMap<SlideDoDeck, Transbordos> {
  // The cache is not React state; this counter is what triggers a redraw and a fresh map.
  const [medicoes, contarMedicao] = useReducer((n: number) => n + 1, 0)

  useEffect(() => {
    let parou = false
    const relogio = setTimeout(async () => {
      const faltam = slides.filter(slide => !slide.oculto && !medidosCom(contexto).has(slide))
      for (const slide of faltam) {
        await medir(contexto, slide)
        await respirar()
        // Checked after measuring, so a finished result stays cached for the next round.
        if (parou) return
      }
      if (faltam.length) contarMedicao()
    }, PAUSA_MS)
    return () => {
      // Clearing the timer cannot stop a loop already running; the flag does.
      parou = true
      clearTimeout(relogio)
    }
  }, [contexto, slides])

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada medição pode ter achado mais.
  return useMemo(() => {
    const ja = medidosCom(contexto)
    return new Map(slides.flatMap(slide => (ja.get(slide) ? [[slide, ja.get(slide)!]] : [])))
  }, [contexto, slides, medicoes])
}
