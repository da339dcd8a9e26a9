/*
 * Shrinks a photo until it fits a byte limit. encaixarFoto walks through sizes and qualities and
 * asks an injected encoder for each attempt, so the search can run without a browser;
 * codificadorJpeg is the canvas encoder. A photo that does not fit is returned as a result with a
 * reason, while an encoder failure is thrown to the caller.
 */
import { tamanhoReduzido } from '@/data/aparelho/fotos'

export interface FotoCodificada {
  /** Quantos são. */
  bytes: number
  dados: Uint8Array<ArrayBuffer>
}

export type CodificadorDeFoto = (largura: number, altura: number, qualidade: number) => Promise<FotoCodificada>

export type FotoEncaixada =
  | (FotoCodificada & { ok: true; largura: number; altura: number; qualidade: number; tentativas: number })
  | { ok: false; motivo: string; tentativas: number }

interface Pedido {
  largura: number
  altura: number
  codificar: CodificadorDeFoto
  limite: number
  /** O lado maior a tentar, do maior ao menor. */
  escada: readonly number[]
  /** Da melhor à pior. */
  qualidades: readonly number[]
}

const VAZIA = 'A foto veio vazia. Tire de novo.'
const NAO_COUBE =
  'Não consegui deixar a foto num tamanho que dê para enviar. Tire de novo, com mais luz e o aparelho parado.'

/** A maior e melhor cópia da foto que cabe no limite; nunca a amplia. */
export async function encaixarFoto(pedido: Pedido): Promise<FotoEncaixada> {
  const { largura, altura, codificar, limite, escada, qualidades } = pedido
  // Written as a negation so that NaN fails as well; the second test stops infinity.
  if (!(largura > 0 && altura > 0) || !Number.isFinite(largura + altura))
    return { ok: false, motivo: VAZIA, tentativas: 0 }
  const lado = Math.max(largura, altura)
  // The Set removes the repeated first step when the photo is larger than the whole ladder. With
  // steps 1280, 1024, 800 and 640, a photo of side 2000 tries those four, and one of side 900
  // tries 900, 800 and 640.
  const lados = new Set([Math.min(lado, escada[0] ?? lado), ...escada.filter(degrau => degrau < lado)])
  let tentativas = 0
  for (const maior of lados) {
    const [l, a] = tamanhoReduzido(largura, altura, maior)
    for (const qualidade of qualidades) {
      tentativas++
      const foto = await codificar(l, a, qualidade)
      // Zero bytes counts as a failed attempt, not as a very small photo.
      if (foto.bytes > 0 && foto.bytes <= limite)
        return { ok: true, ...foto, largura: l, altura: a, qualidade, tentativas }
    }
  }
  return { ok: false, motivo: NAO_COUBE, tentativas }
}

export const codificadorJpeg =
  (imagem: HTMLImageElement | HTMLVideoElement): CodificadorDeFoto =>
  async (largura, altura, qualidade) => {
    // A new canvas for each attempt. With a video as the source, each attempt draws the frame
    // showing at that moment.
    const tela = Object.assign(document.createElement('canvas'), { width: largura, height: altura })
    const pincel = tela.getContext('2d')
    if (!pincel) throw new Error('o navegador não deixou desenhar a foto')
    // O JPEG não tem transparência: sem fundo, um PNG recortado sairia preto.
    pincel.fillStyle = '#fff'
    pincel.fillRect(0, 0, largura, altura)
    pincel.drawImage(imagem, 0, 0, largura, altura)
    const blob = await new Promise<Blob | null>(pronto => tela.toBlob(pronto, 'image/jpeg', qualidade))
    if (!blob) throw new Error('o navegador não gerou a imagem')
    return { bytes: blob.size, dados: new Uint8Array(await blob.arrayBuffer()) }
  }
