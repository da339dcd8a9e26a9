/*
 * Decides from face boxes whether a selfie is well framed, and when it may be taken without a tap.
 * It holds no state and touches no browser API: avaliarEnquadramento turns one look at the video
 * into a verdict, and contagemParaDisparo takes that verdict, the previous count and the time, and
 * returns the next count. The caller must keep the returned count and pass it back on the next
 * look. Face boxes are in video pixels, while the stage is in screen pixels and is converted
 * before the two are compared.
 */
import { avaliarLuz, type MedidasDaImagem } from '@/data/rosto/enquadramentoFacial'
import type { CaixaDoRosto } from '@/data/rosto/marcos'

/** O pedaço da tela em que o vídeo aparece, cobrindo-o todo, e o oval dentro dele, em pixels. */
export interface Palco {
  largura: number
  altura: number
  oval: { x: number; y: number; raioX: number; raioY: number }
}

export type SituacaoDoEnquadramento =
  'sem-rosto' | 'varios' | 'perto' | 'fora' | 'longe' | 'descentralizado' | 'escuro' | 'estourado' | 'ok'

export interface VereditoDoEnquadramento {
  situacao: SituacaoDoEnquadramento
  instrucao: string
  rosto: CaixaDoRosto | null
  /** A foto pode sair sozinha. */
  pode: boolean
}

const INSTRUCOES: Readonly<Record<SituacaoDoEnquadramento, string>> = {
  'sem-rosto': 'Mostre o rosto para a câmera',
  varios: 'Só uma pessoa na foto',
  perto: 'Afaste-se um pouco',
  fora: 'Coloque o rosto dentro do oval',
  longe: 'Aproxime-se',
  descentralizado: 'Centralize o rosto',
  escuro: 'Mais luz no rosto',
  estourado: 'Luz forte atrás de você — vire para a luz',
  ok: 'Isso! Fique parado',
}
const INTEIRO_NO_OVAL = 'Coloque o rosto inteiro dentro do oval'

const PARTE_DE_OUTRO_ROSTO = 0.5
/** A caixa do detector passa das orelhas: num rosto que enche o oval, é um terço mais larga do que ele. */
const LARGURA_NO_OVAL = { longe: 0.75, perto: 1.5 }
/**
 * How far a face may pass the visible area, as a share of its own size: a box 150 wide may stick
 * out by 18 pixels.
 */
const FOLGA_DA_BORDA = 0.12
/**
 * Share of the longer video side. In a 640 by 480 video, a box closer than 6.4 pixels to the edge
 * of the frame counts as cut, since the face may go on outside it.
 */
const BEIRA_DO_VIDEO = 0.01
const RAIO_DO_CENTRO = 0.35

/**
 * Adding the pairs lets a single finite check catch NaN or infinity in either value.
 * rostoPrincipal filters with this before sorting, so a broken box cannot win and the caller's
 * array is not reordered.
 */
const ehRosto = ({ x, y, width, height }: CaixaDoRosto): boolean =>
  Number.isFinite(x + y) && width > 0 && height > 0 && Number.isFinite(width + height)

/** O maior: quem segura o celular está mais perto do que quem passa atrás. */
export const rostoPrincipal = (rostos: readonly CaixaDoRosto[]): CaixaDoRosto | null =>
  rostos.filter(ehRosto).sort((a, b) => b.width * b.height - a.width * a.height)[0] ?? null

interface Entrada {
  rostos: readonly CaixaDoRosto[]
  video: { largura: number; altura: number }
  palco: Palco | null
  /** A pessoa se vê como num espelho. */
  espelhado: boolean
  luz?: Pick<MedidasDaImagem, 'luz' | 'estouro'> | null
}

/** O palco nas medidas do vídeo, que o cobre e por isso sobra de dois lados. */
function noVideo({ video, palco, espelhado }: Entrada) {
  if (!palco || !(palco.largura > 0 && palco.altura > 0 && video.largura > 0 && video.altura > 0)) return null
  // The larger ratio is the one that makes the video cover the stage. A 1280 by 720 video on a 360
  // by 480 stage gives max(0.281, 0.667), so 540 by 720 video pixels are visible, starting at x =
  // 370.
  const escala = Math.max(palco.largura / video.largura, palco.altura / video.altura)
  const [largura, altura] = [palco.largura / escala, palco.altura / escala]
  const vista = { x: (video.largura - largura) / 2, y: (video.altura - altura) / 2, largura, altura }
  const { x, y, raioX, raioY } = palco.oval
  // Detector boxes are not mirrored but the person's view is, so the oval's horizontal position is
  // flipped. For a centred oval the flip changes nothing.
  const centroX = vista.x + (espelhado ? palco.largura - x : x) / escala
  return {
    vista,
    oval: { x: centroX, y: vista.y + y / escala, raioX: raioX / escala, raioY: raioY / escala },
  }
}

type NoVideo = NonNullable<ReturnType<typeof noVideo>>

function estaCortado({ x, y, width, height }: CaixaDoRosto, { vista }: NoVideo, video: Entrada['video']): boolean {
  const [folgaX, folgaY] = [width * FOLGA_DA_BORDA, height * FOLGA_DA_BORDA]
  const beira = Math.max(video.largura, video.altura) * BEIRA_DO_VIDEO
  return (
    x < vista.x - folgaX ||
    y < vista.y - folgaY ||
    x + width > vista.x + vista.largura + folgaX ||
    y + height > vista.y + vista.altura + folgaY ||
    x < beira ||
    y < beira ||
    x + width > video.largura - beira ||
    y + height > video.altura - beira
  )
}

/**
 * The order of the checks chooses which advice the person gets first, because one face can fail
 * several of them. Position and size come before light, so light is judged on a face that is
 * already in place.
 */
export function avaliarEnquadramento(entrada: Entrada): VereditoDoEnquadramento {
  const { rostos, video, luz } = entrada
  const rosto = rostoPrincipal(rostos)
  const lugar = noVideo(entrada)
  const veredito = (situacao: SituacaoDoEnquadramento, instrucao = INSTRUCOES[situacao]) => ({
    situacao,
    instrucao,
    rosto,
    pode: situacao === 'ok',
  })
  if (!rosto || !lugar) return veredito('sem-rosto')
  // Compares by identity, which works because rostoPrincipal returns one of the objects in this
  // same array.
  const outros = rostos.filter(outro => outro !== rosto && ehRosto(outro))
  if (outros.some(({ width }) => width >= rosto.width * PARTE_DE_OUTRO_ROSTO)) return veredito('varios')
  const { oval } = lugar
  // Face width over oval width. With a horizontal radius of 110, a face 200 wide gives 0.91 and
  // passes, 90 gives 0.41 and is longe, and 340 gives 1.55 and is perto.
  const parte = rosto.width / (2 * oval.raioX)
  if (parte > LARGURA_NO_OVAL.perto) return veredito('perto')
  if (estaCortado(rosto, lugar, video)) return veredito('fora', INTEIRO_NO_OVAL)
  // Distance between centres in units of the oval's radii, so 1 is the rim of the oval in any
  // direction. A face 50 pixels to the side with radius 110 gives 0.45: inside, but past the 0.35
  // allowed.
  const desvio = Math.hypot(
    (rosto.x + rosto.width / 2 - oval.x) / oval.raioX,
    (rosto.y + rosto.height / 2 - oval.y) / oval.raioY,
  )
  if (desvio > 1) return veredito('fora')
  if (parte < LARGURA_NO_OVAL.longe) return veredito('longe')
  if (desvio > RAIO_DO_CENTRO) return veredito('descentralizado')
  // Light that could not be measured does not block the photo; the verdict is then ok.
  const comLuz = luz && Number.isFinite(luz.luz) && Number.isFinite(luz.estouro)
  return veredito(comLuz ? avaliarLuz({ luz: luz.luz, estouro: luz.estouro }).situacao : 'ok')
}

export interface Contagem {
  /** Desde quando o rosto está parado e bem enquadrado. */
  desde: number | null
  ultimo: CaixaDoRosto | null
  disparada: boolean
}

export const SEM_CONTAGEM: Contagem = { desde: null, ultimo: null, disparada: false }
export const PARADO_POR_MS = 1_500

const MEXEU = 0.12

/**
 * Both the centre and the width may change by up to 12% of the previous width. For a face 150 wide
 * that is 18 pixels, so a shift of 60 counts as movement.
 */
const estaParado = (antes: CaixaDoRosto, agora: CaixaDoRosto): boolean =>
  Math.hypot(
    antes.x + antes.width / 2 - agora.x - agora.width / 2,
    antes.y + antes.height / 2 - agora.y - agora.height / 2,
  ) <=
    antes.width * MEXEU && Math.abs(antes.width - agora.width) <= antes.width * MEXEU

/** Dispara uma vez, depois de o rosto ficar parado; só volta a disparar se ele se perder antes. */
export function contagemParaDisparo(
  antes: Contagem,
  { pode, rosto }: Pick<VereditoDoEnquadramento, 'pode' | 'rosto'>,
  agora: number,
): { contagem: Contagem; segundos: number | null; disparar: boolean } {
  // A bad verdict of any kind clears the whole count, including disparada, and this is what allows
  // another shot later.
  if (!pode || !rosto || !ehRosto(rosto) || !Number.isFinite(agora))
    return { contagem: SEM_CONTAGEM, segundos: null, disparar: false }
  if (antes.disparada) return { contagem: { ...antes, ultimo: rosto }, segundos: null, disparar: false }
  const { ultimo, desde: comecou } = antes
  // Each face is compared with the one from the look before, not with the first. A clock that
  // moved backwards also restarts the count.
  const continua = ultimo && comecou !== null && comecou <= agora && estaParado(ultimo, rosto)
  const desde = continua ? comecou : agora
  const disparar = agora - desde >= PARADO_POR_MS
  // Rounds up, so the screen never shows 0: with 1,500 ms left it says 2, and with 900 ms left it
  // says 1.
  const faltam = Math.max(1, Math.ceil((PARADO_POR_MS - (agora - desde)) / 1_000))
  return { contagem: { desde, ultimo: rosto, disparada: disparar }, segundos: disparar ? null : faltam, disparar }
}
