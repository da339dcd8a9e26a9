import { useEffect, useLayoutEffect, useRef } from 'react'
import { carregarFonteDoPapel } from '@/data/fontes/carregarFontes'
import { ajustarTextos } from '@/data/papel/ajuste'
import { type DesenhoDoLayout, FONTES_DO_LAYOUT, LARGURA_DA_FAIXA } from '@/data/papel/desenho'
import { ESTILO_DAS_FAIXAS } from '@/data/papel/estilo'
import { type DadosDaFaixa, htmlDaFaixa } from '@/data/papel/faixas'

/** Pontos da tela por décimo de milímetro, sem ampliar. */
const PONTOS_POR_DECIMO = 96 / 254

export const zoomNaLargura = (largura: number): number => largura / LARGURA_DA_FAIXA

// No papel, o rodapé desenhado guarda distância do corpo.
const ESTILO = `*{box-sizing:border-box}.papel{line-height:1.4;transform-origin:0 0}${ESTILO_DAS_FAIXAS}.faixa{margin:0}`

export type QualFaixa = 'topo' | 'rodape'

interface Props {
  desenho: DesenhoDoLayout
  qual: QualFaixa
  dados: DadosDaFaixa
  /** Em pontos da tela. */
  largura: number
  /** Recebe os textos que não cabem na caixa, nem diminuídos. */
  aoSobrar?: (ids: string[]) => void
}

/** A faixa como ela sai no papel, na largura pedida. Fica à parte da página: os estilos de uma não chegam à outra. */
export function FaixaDesenhada({ desenho, qual, dados, largura, aoSobrar }: Props) {
  const caixa = useRef<HTMLDivElement>(null)
  const zoom = zoomNaLargura(largura)
  const { fonte, corTexto } = desenho.tema
  const html = `<style>${ESTILO}</style><div class="papel" style="width:${LARGURA_DA_FAIXA / 10}mm;font-family:${FONTES_DO_LAYOUT[fonte].pilha};color:${corTexto};transform:scale(${zoom / PONTOS_POR_DECIMO})">${htmlDaFaixa(desenho, qual, dados)}</div>`

  useEffect(carregarFonteDoPapel, [])
  useLayoutEffect(() => {
    const raiz = caixa.current!.shadowRoot ?? caixa.current!.attachShadow({ mode: 'open' })
    raiz.innerHTML = html
    aoSobrar?.(ajustarTextos(raiz))
  }, [html, aoSobrar])

  return (
    <div
      ref={caixa}
      aria-hidden
      className="overflow-hidden bg-white"
      style={{ width: largura, height: (desenho[qual]?.altura ?? 0) * zoom }}
    />
  )
}
