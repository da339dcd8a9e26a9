/*
 * Turns face boxes, pixels and landmarks into one verdict: a situation, the instruction to show
 * for it, and whether the reading may go on. Framing is judged from the box alone, while light,
 * sharpness and pose are judged from measurements taken beforehand by medirImagem and
 * poseDaCabeca. Checks run in a fixed order and the first failure is the one reported, so the
 * person gets one thing to correct at a time.
 */
import type { Descritor } from './descritor'
import { CONCORDANCIA_DAS_LEITURAS } from './faceLimiar'
import type { CaixaDoRosto, Ponto } from './marcos'

export const LADO_DA_AMOSTRA_DE_IMAGEM = 96

const INSTRUCOES = {
  'sem-rosto': 'Mostre o rosto para a câmera',
  longe: 'Aproxime o rosto da câmera',
  perto: 'Afaste um pouco o rosto',
  descentralizado: 'Centralize o rosto na moldura',
  estourado: 'Muita luz atrás de você — vire de costas para a janela',
  escuro: 'Está escuro — procure um lugar mais claro',
  tremido: 'Imagem tremida — segure o celular firme',
  torto: 'Endireite a cabeça',
  'de-lado': 'Olhe de frente para a câmera',
  ok: 'Perfeito — segure firme',
}

export type SituacaoDoRosto = keyof typeof INSTRUCOES

/**
 * S narrows the situations a check can return, so callers of avaliarCaptura need not handle
 * framing ones such as 'longe'.
 */
export interface Enquadramento<S extends SituacaoDoRosto = SituacaoDoRosto> {
  situacao: S
  instrucao: string
  pode: boolean
}

const veredito = <S extends SituacaoDoRosto>(situacao: S): Enquadramento<S> => ({
  situacao,
  instrucao: INSTRUCOES[situacao],
  pode: situacao === 'ok',
})

/**
 * The box and the frame must be in the same pixels. A frame with no size yet counts as having no
 * face, which also avoids dividing by zero.
 */
export function enquadrarRosto(caixa: CaixaDoRosto | null | undefined, largura: number, altura: number): Enquadramento {
  if (!caixa || !(largura > 0 && altura > 0)) return veredito('sem-rosto')
  const parte = caixa.width / largura
  if (parte < 0.26) return veredito('longe')
  if (parte > 0.78) return veredito('perto')
  // The worse axis decides. In a frame 640 wide, a face centred at x = 460 is off by 140 / 640 =
  // 0.22, so it is 'descentralizado'.
  const desvio = Math.max(
    Math.abs(caixa.x + caixa.width / 2 - largura / 2) / largura,
    Math.abs(caixa.y + caixa.height / 2 - altura / 2) / altura,
  )
  return veredito(desvio > 0.2 ? 'descentralizado' : 'ok')
}

export function dicaSemRosto(segundos: number): string | null {
  if (segundos < 4) return null
  if (segundos < 9) return 'Ainda não estou vendo seu rosto — procure um lugar mais claro'
  if (segundos < 15) return 'Tente com uma parede clara atrás de você, e sem luz forte pelas costas'
  return 'Se não passar, tire o boné/óculos e limpe a lente da câmera com um pano'
}

/** O enquadramento de cada quadro de uma câmera; quando o rosto tarda a aparecer, a instrução vira uma dica. */
export function criarGuiaDoRosto(): typeof enquadrarRosto {
  // Belongs to one guide, so each camera session needs its own, or it would inherit the wait of
  // another.
  let semRostoDesde: number | undefined
  return (caixa, largura, altura) => {
    const enquadramento = enquadrarRosto(caixa, largura, altura)
    // The clock starts at the first reading without a face, and any box clears it, even a badly
    // framed one. The hint replaces just the text; situacao and pode stay as judged.
    semRostoDesde = caixa ? undefined : (semRostoDesde ?? Date.now())
    const dica = semRostoDesde === undefined ? null : dicaSemRosto((Date.now() - semRostoDesde) / 1000)
    return dica ? { ...enquadramento, instrucao: dica } : enquadramento
  }
}

export function corDoEnquadramento(situacao: SituacaoDoRosto): string {
  if (situacao === 'ok') return '#10b981'
  return situacao === 'sem-rosto' ? '#ffffff' : '#f59e0b'
}

export interface MedidasDaImagem {
  luz: number
  /** A parte dos pixels quase brancos. */
  estouro: number
  nitidez: number
  /** Do décimo mais escuro ao décimo mais claro. */
  faixa: number
  /** A parte dos pixels quase pretos. */
  apagado: number
}

/**
 * Measures sharpness: flat areas give values near 0 and edges give large ones, so blur lowers the
 * variance. Border pixels lack a neighbour and are skipped, and an image under 3 pixels on a side
 * yields 0.
 */
function varianciaDoLaplaciano(lumas: Float64Array, largura: number, altura: number): number {
  let [soma, quadrados, n] = [0, 0, 0]
  for (let y = 1; y < altura - 1; y++)
    for (let x = 1; x < largura - 1; x++, n++) {
      const i = y * largura + x
      const valor = 4 * lumas[i]! - lumas[i - 1]! - lumas[i + 1]! - lumas[i - largura]! - lumas[i + largura]!
      soma += valor
      quadrados += valor * valor
    }
  return n ? quadrados / n - (soma / n) ** 2 : 0
}

export function medirImagem(imagem: { data: ArrayLike<number>; width: number; height: number }): MedidasDaImagem {
  const { data, width, height } = imagem
  const n = width * height
  // An image without pixels gets values that avaliarLuz judges as 'escuro'.
  if (!n) return { luz: 0, estouro: 0, nitidez: 0, faixa: 0, apagado: 1 }
  const lumas = new Float64Array(n).map(
    (_, i) => 0.299 * data[4 * i]! + 0.587 * data[4 * i + 1]! + 0.114 * data[4 * i + 2]!,
  )
  // Sorts a copy, because the sharpness measure needs the lumas in their original positions.
  const emOrdem = lumas.slice().sort()
  const percentil = (q: number) => emOrdem[Math.floor(q * (n - 1))]!
  return {
    luz: lumas.reduce((soma, luma) => soma + luma, 0) / n,
    estouro: lumas.filter(luma => luma > 245).length / n,
    nitidez: varianciaDoLaplaciano(lumas, width, height),
    faixa: percentil(0.9) - percentil(0.1),
    apagado: lumas.filter(luma => luma < 12).length / n,
  }
}

export interface PoseDaCabeca {
  inclinacaoGraus: number
  /** Onde a ponta do nariz fica entre os olhos: 0 no primeiro, 1 no segundo. */
  yaw: number
}

/**
 * In the 68-point layout the nose starts at point 27, so index 3 is point 30, the tip. The list
 * must not be empty.
 */
export const pontaDoNariz = (nariz: readonly Ponto[]): Ponto => nariz[3] ?? nariz[Math.floor(nariz.length / 2)]!

/**
 * The first eye must be the one further left in the image; swapped, a level head would measure 180
 * degrees. With eyes at x = 100 and 200 and the nose at 125, yaw is 0.25, which avaliarCaptura
 * calls 'de-lado'.
 */
export function poseDaCabeca(olho: Ponto, outroOlho: Ponto, nariz: Ponto): PoseDaCabeca {
  const dx = outroOlho.x - olho.x
  const dy = outroOlho.y - olho.y
  return { inclinacaoGraus: Math.abs((Math.atan2(dy, dx) * 180) / Math.PI), yaw: dx ? (nariz.x - olho.x) / dx : 0.5 }
}

type MedidasDaLuz = Pick<MedidasDaImagem, 'luz' | 'estouro'> & Partial<MedidasDaImagem>
export type DefeitoDaCaptura = 'estourado' | 'escuro' | 'tremido' | 'torto' | 'de-lado'

export function avaliarLuz(medidas: MedidasDaLuz): Enquadramento<'estourado' | 'escuro' | 'ok'> {
  // The defaults make a measurement that was not taken pass its check.
  const { luz, estouro, faixa = Infinity, apagado = 0 } = medidas
  if (estouro > 0.25) return veredito('estourado')
  return veredito(luz < 25 || faixa < 26 || apagado > 0.35 ? 'escuro' : 'ok')
}

export function avaliarCaptura(medidas: MedidasDaImagem & PoseDaCabeca): Enquadramento<DefeitoDaCaptura | 'ok'> {
  // Light comes first because low contrast also lowers nitidez, and a dark image would be reported
  // as shaken.
  const luz = avaliarLuz(medidas)
  if (!luz.pode) return luz
  if (medidas.nitidez < 15) return veredito('tremido')
  if (medidas.inclinacaoGraus > 15) return veredito('torto')
  return veredito(medidas.yaw < 0.32 || medidas.yaw > 0.68 ? 'de-lado' : 'ok')
}

/** Nulo quando as duas não concordam: a pessoa se mexeu. */
export function mediaDeDuasLeituras(a: Descritor, b: Descritor, distancia: number): Float32Array | null {
  if (!(distancia <= CONCORDANCIA_DAS_LEITURAS)) return null
  return new Float32Array(Math.min(a.length, b.length)).map((_, i) => (a[i]! + b[i]!) / 2)
}
