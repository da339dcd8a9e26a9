/*
 * Supplies the photo and video renderers for a report opened by link, looking up each path in
 * `enderecos`, together with the window that enlarges a photo. A click on a thumbnail puts its
 * title and address in the state, and closing the window empties it. The caller has to render
 * `janela` as well as pass `mostrar` on, or a click shows nothing.
 */
import { useState } from 'react'
import { Janela } from '@/data/ui/janelas/Janela'
import type { ComoMostrar } from '../../checklists/relatorio/RelatorioDoChecklist'

/**
 * The title's ending is the sole sign used here that a picture shows a correction, so it must
 * match this text exactly.
 */
const daCorrecao = (titulo: string): boolean => titulo.endsWith('depois da correção')

/** As fotos e os vídeos de quem abriu um link: pelos endereços que vieram com o relatório, e que vencem. */
export function useFotosDoLink(enderecos: Readonly<Record<string, string>>) {
  const [grande, setGrande] = useState<{ titulo: string; endereco: string } | null>(null)

  const mostrar: ComoMostrar = {
    foto(caminho, titulo) {
      const endereco = enderecos[caminho]
      const espera = 'grid size-28 place-items-center rounded-md bg-slate-100 p-2 text-center text-xs text-slate-600'
      if (!endereco)
        return (
          <span key={caminho} className={espera}>
            a foto ainda está chegando
          </span>
        )
      return (
        <button key={caminho} type="button" onClick={() => setGrande({ titulo, endereco })}>
          <img
            src={endereco}
            alt={daCorrecao(titulo) ? 'Depois da correção' : titulo}
            loading="lazy"
            className="size-28 rounded-md object-cover"
          />
        </button>
      )
    },
    // Without an address, a video titled as a correction draws nothing, while any other leaves a
    // note that it is still to come.
    video(caminho, titulo) {
      const endereco = enderecos[caminho]
      if (!endereco)
        return daCorrecao(titulo) ? null : (
          <span key={caminho} className="text-xs text-slate-600">
            o vídeo ainda está chegando
          </span>
        )
      return (
        // biome-ignore lint/a11y/useMediaCaption: gravado na hora, na rua, não tem legenda.
        <video
          key={caminho}
          src={endereco}
          aria-label={titulo}
          controls
          playsInline
          preload="metadata"
          className="h-40 rounded-md"
        />
      )
    },
  }

  const janela = (
    <Janela open={!!grande} size="lg" title={grande?.titulo} aoFechar={() => setGrande(null)}>
      {grande && <img src={grande.endereco} alt={grande.titulo} className="mx-auto max-h-[75dvh]" />}
    </Janela>
  )
  return { mostrar, janela }
}
