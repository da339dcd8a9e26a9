/*
 * Decides a slide's background and the colours that must change to stay readable on it. The
 * slide's own choice comes first; when it is missing or can't be used, a highlighted variant takes
 * the theme's cover, and the rest get the theme's plain background. The result says whether it is
 * dark and, if it is a single colour, which one, and `coresSobreOFundo` works from that.
 */
import { contrasteEntreCores } from '@/data/ui/cor'
import { ehEscura, normalizarCor } from './cores'
import { imagemValida } from './imagens'
import { limitarNumero } from './numeros'
import { BRANCO, QUASE_PRETO } from './temas'
import type { ContextoDoDeck, LayoutDeSlide, SlideDoDeck, TemaResolvido } from './tipos'

export interface FundoDesenhado {
  /** A declaração de estilo. */
  estilo: string
  escuro: boolean
  /** Quando o fundo é de uma cor só. */
  cor?: string
}

const deUmaCor = (cor: string, escuro = ehEscura(cor)): FundoDesenhado => ({
  estilo: `background:${cor}`,
  escuro,
  cor,
})

/**
 * The theme's text colour over the main one answers whether it is dark: white text means a dark
 * background. The comparison is exact, so it has to be written "#ffffff".
 */
const daMarca = (tema: TemaResolvido): FundoDesenhado => deUmaCor(tema.prim, tema.sobrePrim === '#ffffff')
const escuro = (tema: TemaResolvido): FundoDesenhado => deUmaCor(tema.escuro, true)

function fundoEscolhido(
  { fundo }: SlideDoDeck,
  tema: TemaResolvido,
  imagens: ContextoDoDeck['imagens'],
): FundoDesenhado | null {
  switch (fundo.t) {
    case 'cor': {
      const cor = normalizarCor(fundo.cor)
      // Null isn't an error here: it sends `estiloDoFundo` on to the next choice.
      return cor ? deUmaCor(cor) : null
    }
    case 'marca':
      return daMarca(tema)
    case 'escuro':
      return escuro(tema)
    case 'gradiente': {
      const de = normalizarCor(fundo.de)
      const para = normalizarCor(fundo.para)
      if (!de || !para) return null
      const angulo = limitarNumero(fundo.angulo, 0, 360, 135)
      // Only the starting colour decides whether it is dark, and with no `cor` the contrast checks
      // don't apply.
      return { estilo: `background:linear-gradient(${angulo}deg,${de},${para})`, escuro: ehEscura(de) }
    }
    case 'imagem': {
      const imagem = imagemValida(imagens[fundo.id])
      if (!imagem) return null
      // A percentage turned into opacity: 45 becomes rgba(0,0,0,0.45). The veil is a gradient
      // between two equal colours because CSS accepts a plain colour only in the last background
      // layer.
      const veu = `rgba(0,0,0,${limitarNumero(fundo.escurecer, 0, 90, 45) / 100})`
      return {
        estilo: `background:linear-gradient(${veu},${veu}),url('${imagem}') center/cover no-repeat`,
        escuro: true,
      }
    }
    default:
      return null
  }
}

/** O fundo que o slide escolheu; sem ele, o de destaque da variante, e por fim o do tema. */
export function estiloDoFundo(
  slide: SlideDoDeck,
  layout: LayoutDeSlide | undefined,
  tema: TemaResolvido,
  { imagens }: Pick<ContextoDoDeck, 'imagens'>,
): FundoDesenhado {
  const escolhido = fundoEscolhido(slide, tema, imagens)
  if (escolhido) return escolhido
  if (layout?.destaque?.(slide.variante)) {
    if (tema.capa === 'marca') return daMarca(tema)
    if (tema.capa === 'escuro') return escuro(tema)
  }
  // Also reached by a highlighted variant whose theme cover is neither "marca" nor "escuro".
  return deUmaCor(tema.fundo)
}

/** O tema escolheu as cores para o fundo dele; num slide de outra cor, mudam as que não se leriam ali. */
export function coresSobreOFundo({ escuro, cor }: FundoDesenhado, tema: TemaResolvido): string {
  // True when the contrast falls below the minimum; gradients and images have no single colour to
  // measure, so it is false for them.
  const some = (daLetra: string, minimo: number) => cor !== undefined && contrasteEntreCores(daLetra, cor) < minimo
  if (escuro) return some(tema.primSobreEscuro, 4) ? `;--prim-escuro:${BRANCO}` : ''
  // A theme with a dark background has light text, which would vanish here, where the slide is
  // light; hence the swap even without a measured colour.
  const doTexto =
    ehEscura(tema.fundo) || some(tema.texto2, 4)
      ? `;--texto:${QUASE_PRETO};--texto2:rgba(15,23,42,.85);--borda:rgba(15,23,42,.3);--sup:rgba(255,255,255,.4);--fundo:${cor ?? BRANCO}`
      : ''
  // The main colour is checked apart from the text, with a lower minimum of 3, so either set of
  // declarations can come out alone or both together.
  return some(tema.prim, 3) ? `${doTexto};--prim:${QUASE_PRETO};--sobre-prim:${BRANCO}` : doTexto
}

export const ehDaCorPrincipal = ({ cor }: FundoDesenhado, { prim }: TemaResolvido): boolean =>
  cor?.toLowerCase() === prim.toLowerCase()

export function aparenciaDoSlide(
  contexto: ContextoDoDeck,
  slide: SlideDoDeck,
  layout: LayoutDeSlide | undefined,
): { escuro: boolean; daMarca: boolean } {
  const fundo = estiloDoFundo(slide, layout, contexto.tema, contexto)
  return { escuro: fundo.escuro, daMarca: ehDaCorPrincipal(fundo, contexto.tema) }
}
