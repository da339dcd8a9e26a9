import { useEffect, useState } from 'react'
import { htmlDoSlide } from '../apresentacao/comporSlide'
import { formatosDoDeck } from '../apresentacao/formatos'
import { variaveisDoTema } from '../apresentacao/temas'
import type { ContextoDoDeck, SlideDoDeck } from '../apresentacao/tipos'
import { layoutsPorId } from '../layouts/catalogo'
import { medirTransbordos, type Transbordos } from './folha/transbordos'

const PAUSA_MS = 900

const respirar = () => new Promise(pronto => setTimeout(pronto, 30))

/** O que não cabe em cada slide. Mede-se numa pausa, um de cada vez, e só os que mudaram. */
export function useTransbordos(contexto: ContextoDoDeck, slides: readonly SlideDoDeck[]) {
  const [medidos, setMedidos] = useState({ contexto, doSlide: new Map<SlideDoDeck, Transbordos | null>() })

  useEffect(() => {
    const ja = medidos.contexto === contexto ? medidos.doSlide : new Map<SlideDoDeck, Transbordos | null>()
    const faltam = slides.filter(slide => !ja.has(slide) && !slide.oculto)
    if (!faltam.length) return
    let parou = false
    const relogio = setTimeout(async () => {
      const { w, h } = formatosDoDeck[contexto.formato]
      const doSlide = new Map([...ja].filter(([slide]) => slides.includes(slide)))
      for (const slide of faltam) {
        const html = htmlDoSlide({ ...contexto, modo: 'editor' }, slide, 1, 1, layoutsPorId.get(slide.layout))
        const achados = await medirTransbordos({
          classe: `tk-deck ti-${contexto.tema.estiloTitulo}`,
          largura: w,
          altura: h,
          estilo: variaveisDoTema(contexto.tema),
          slides: [{ id: slide.id, html }],
        })
        if (parou) return
        doSlide.set(slide, achados.get(slide.id) ?? null)
        await respirar()
        if (parou) return
      }
      setMedidos({ contexto, doSlide })
    }, PAUSA_MS)
    return () => {
      parou = true
      clearTimeout(relogio)
    }
  }, [contexto, slides, medidos])

  return medidos.doSlide
}
