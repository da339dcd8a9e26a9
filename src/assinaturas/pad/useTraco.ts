import { type RefObject, useEffect, useRef, useState } from 'react'
import SignaturePad from 'signature_pad'

/** O desenho sai sempre deste tamanho, qualquer que seja o da tela em que foi feito. */
export const IMAGEM = { largura: 600, altura: 200 }

const COR = '#0f172a'
const PONTA = { fina: 1.2, grossa: 4.5 }
/** Um toque sem querer também deixa marca; uma assinatura tem mais do que isso. */
const MENOR_TRACO = 5

const temAssinatura = (traco: SignaturePad): boolean =>
  traco.toData().reduce((soma, { points }) => soma + points.length, 0) >= MENOR_TRACO

/** Acerta a caneta ao quadro da tela, que muda quando o telefone gira, e redesenha o que já estava feito. */
function acertarEscala(quadro: HTMLCanvasElement, traco: SignaturePad, antes: number): number {
  const escala = quadro.clientWidth ? IMAGEM.largura / quadro.clientWidth : antes
  if (escala === antes) return antes
  const feito = traco.toData()
  quadro.width = IMAGEM.largura
  quadro.height = IMAGEM.altura
  quadro.getContext('2d')?.scale(escala, escala)
  traco.minWidth = PONTA.fina / escala
  traco.maxWidth = PONTA.grossa / escala
  traco.dotSize = PONTA.grossa / escala
  const mudou = antes / escala
  traco.fromData(
    feito.map(grupo => ({
      ...grupo,
      minWidth: traco.minWidth,
      maxWidth: traco.maxWidth,
      dotSize: traco.dotSize,
      points: grupo.points.map(ponto => ({ ...ponto, x: ponto.x * mudou, y: ponto.y * mudou })),
    })),
  )
  return escala
}

interface Traco {
  quadro: RefObject<HTMLCanvasElement | null>
  assinado: boolean
  apagar: () => void
  imagem: () => string
}

export function useTraco(): Traco {
  const quadro = useRef<HTMLCanvasElement>(null)
  const traco = useRef<SignaturePad>(null)
  const [assinado, setAssinado] = useState(false)

  useEffect(() => {
    const elemento = quadro.current!
    const novo = new SignaturePad(elemento, { penColor: COR })
    traco.current = novo
    let escala = acertarEscala(elemento, novo, 0)
    const observador = new ResizeObserver(() => {
      escala = acertarEscala(elemento, novo, escala)
    })
    observador.observe(elemento)
    novo.addEventListener('endStroke', () => setAssinado(temAssinatura(novo)))
    return () => {
      observador.disconnect()
      novo.off()
    }
  }, [])

  return {
    quadro,
    assinado,
    apagar: () => {
      traco.current?.clear()
      setAssinado(false)
    },
    imagem: () => quadro.current!.toDataURL('image/png'),
  }
}
