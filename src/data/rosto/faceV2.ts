import { ARQUIVOS_DO_SEGUNDO_MOTOR, MODELO_V2 } from './arquivosDosMotores'
import { comPrazo } from './comPrazo'
import { type Descritor, descritorParaGravar } from './descritor'
import { falhaDaCarga } from './falhaDaCarga'
import { centroDe, centrosDosOlhos, type Ponto } from './marcos'
import { cargaUnica, carregarGrafo, ligarMotor } from './motor'
import { desenhar, type Quadro } from './quadro'

const LADO = 112
const PRAZO_MS = 3500

/** Onde o modelo espera os olhos, a ponta do nariz e os cantos da boca. */
const GABARITO: readonly Ponto[] = [
  { x: 38.29, y: 51.7 },
  { x: 73.53, y: 51.5 },
  { x: 56.03, y: 71.74 },
  { x: 41.55, y: 92.37 },
  { x: 70.73, y: 92.2 },
]

let pronto = false

export const motorV2Pronto = (): boolean => pronto

export const carregarMotorV2 = cargaUnica(async () => {
  try {
    const modelo = await carregarGrafo(MODELO_V2, [1, LADO, LADO, 3], ARQUIVOS_DO_SEGUNDO_MOTOR)
    pronto = true
    return modelo
  } catch (erro) {
    throw falhaDaCarga(erro)
  }
})

/** Começa a carregar, sem esperar: nada deixa de funcionar sem o segundo motor. */
export function prepararMotorV2(): void {
  carregarMotorV2().catch(erro => console.warn('[face] O segundo motor não carregou.', erro))
}

/** O giro, a escala e o deslocamento que levam os pontos mais perto do gabarito (mínimos quadrados). */
function alinhamento(pontos: readonly Ponto[]): DOMMatrix2DInit {
  const de = centroDe(pontos)
  const para = centroDe(GABARITO)
  let [direto, cruzado, norma] = [0, 0, 0]
  for (const [i, ponto] of pontos.entries()) {
    const x = ponto.x - de.x
    const y = ponto.y - de.y
    const u = GABARITO[i]!.x - para.x
    const v = GABARITO[i]!.y - para.y
    direto += x * u + y * v
    cruzado += x * v - y * u
    norma += x * x + y * y
  }
  const a = direto / norma
  const b = cruzado / norma
  return { a, b, c: -b, d: a, e: para.x - a * de.x + b * de.y, f: para.y - b * de.x - a * de.y }
}

export const recorteAlinhado = (quadro: Quadro, positions: readonly Ponto[]): HTMLCanvasElement =>
  desenhar(LADO, LADO, pincel => {
    pincel.setTransform(alinhamento([...centrosDosOlhos({ positions }), ...[30, 48, 54].map(i => positions[i]!)]))
    pincel.drawImage(quadro, 0, 0)
  })

export async function calcularDescriptorV2(
  quadro: Quadro,
  positions: readonly Ponto[],
): Promise<{ descriptorV2: number[] } | null> {
  const recorte = recorteAlinhado(quadro, positions)
  const [{ tf }, modelo] = await Promise.all([ligarMotor(), carregarMotorV2()])
  const saida = tf.tidy(() => modelo.execute(tf.expandDims(tf.cast(tf.browser.fromPixels(recorte), 'float32'))))
  const numeros = Array.from(await saida.data().finally(() => saida.dispose()))
  const norma = Math.hypot(...numeros)
  return norma > 0 ? { descriptorV2: descritorParaGravar(numeros.map(numero => numero / norma)) } : null
}

/** Para quem segue sem ele: nulo se o segundo motor falha ou se atrasa. */
export const descriptorV2SeHouver = (quadro: Quadro, positions: readonly Ponto[]): Promise<number[] | null> =>
  comPrazo(calcularDescriptorV2(quadro, positions), PRAZO_MS, 'O segundo motor demorou demais.').then(
    lido => lido?.descriptorV2 ?? null,
    () => null,
  )

/** Um menos o cosseno: a escala não é a do primeiro motor. */
export function distanciaV2(a: Descritor, b: Descritor): number {
  let [produto, deA, deB] = [0, 0, 0]
  for (let i = 0; i < Math.min(a.length, b.length); i++) {
    produto += a[i]! * b[i]!
    deA += a[i]! ** 2
    deB += b[i]! ** 2
  }
  return 1 - produto / Math.sqrt(deA * deB)
}
