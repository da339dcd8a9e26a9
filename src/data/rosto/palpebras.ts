import { ARQUIVOS_DAS_PALPEBRAS, MODELO_DAS_PALPEBRAS } from './arquivosDosMotores'
import { centroDe, centrosDosOlhos, type MarcosDoRosto, olhos, type Ponto } from './marcos'
import { cargaUnica, carregarGrafo, ligarMotor, type ModeloEmGrafo } from './motor'
import { desenhar, type Quadro } from './quadro'

const LADO = 64
/** O lado do recorte sobre a largura do olho. */
const FOLGA = 2.3
/** Cada ponto são três números; os da pálpebra de baixo vão de canto a canto, e os da de cima começam ao lado do primeiro. */
const NUMEROS_POR_PONTO = 3
const CANTO = 8
const PARES = [1, 2, 3, 4, 5, 6, 7].map(debaixo => [debaixo, debaixo + CANTO] as const)

let modelo: ModeloEmGrafo | undefined

export const carregarPalpebras = cargaUnica(async () => {
  modelo = await carregarGrafo(MODELO_DAS_PALPEBRAS, [2, LADO, LADO, 3], ARQUIVOS_DAS_PALPEBRAS)
})

/** Começa a carregar, sem esperar: quem ainda não as tem prova que está ali de outro modo. */
export function prepararPalpebras(): void {
  carregarPalpebras().catch(erro => console.warn('[face] O modelo das pálpebras não carregou.', erro))
}

export const palpebrasProntas = (): boolean => !!modelo

const largura = (olho: readonly Ponto[]): number => Math.hypot(olho[3]!.x - olho[0]!.x, olho[3]!.y - olho[0]!.y)

/** O modelo só conhece o primeiro olho: o outro vai ao espelho. */
const recorteDoOlho = (quadro: Quadro, olho: readonly Ponto[], giro: number, espelhado: boolean): HTMLCanvasElement =>
  desenhar(LADO, LADO, pincel => {
    const centro = centroDe(olho)
    const escala = LADO / (FOLGA * largura(olho))
    pincel.translate(LADO / 2, LADO / 2)
    pincel.scale(espelhado ? -escala : escala, escala)
    pincel.rotate(-giro)
    pincel.translate(-centro.x, -centro.y)
    pincel.drawImage(quadro, 0, 0)
  })

function abertura(numeros: ArrayLike<number>, inicio: number): number {
  const entre = (a: number, b: number) => {
    const [x, y] = [a, b].map(ponto => inicio + ponto * NUMEROS_POR_PONTO) as [number, number]
    return Math.hypot(numeros[x]! - numeros[y]!, numeros[x + 1]! - numeros[y + 1]!)
  }
  return PARES.reduce((soma, par) => soma + entre(...par), 0) / PARES.length / entre(0, CANTO)
}

/** A altura dos olhos sobre a largura deles, pelas pálpebras. Os marcos do rosto desenham-nos abertos mesmo a quem os fecha. */
export async function aberturaDosOlhos(quadro: Quadro, marcos: MarcosDoRosto): Promise<number | undefined> {
  if (!modelo) return undefined
  const { tf } = await ligarMotor()
  const [um, outro] = centrosDosOlhos(marcos)
  const giro = Math.atan2(outro.y - um.y, outro.x - um.x)
  const recortes = olhos(marcos).map((olho, qual) => recorteDoOlho(quadro, olho, giro, qual === 1))
  const saida = tf.tidy(() =>
    modelo!.execute(tf.div(tf.stack(recortes.map(recorte => tf.browser.fromPixels(recorte))), 255)),
  )
  const numeros = await saida.data().finally(() => saida.dispose())
  return (abertura(numeros, 0) + abertura(numeros, numeros.length / 2)) / 2
}
