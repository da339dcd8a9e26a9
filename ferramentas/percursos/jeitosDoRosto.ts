/** Como um rosto se mostra à câmera falsa. "na mão" é uma fotografia que alguém segura; só "piscando" prova que está vivo. */
export type Jeito = 'parada' | 'na mão' | 'piscando'

export interface Momento {
  /** A de `setTransform`, num quadro de 640 × 480. */
  matriz: readonly [a: number, b: number, c: number, d: number, e: number, f: number]
  olhosFechados: boolean
}

const momento = (anda = 0, giro = 0, cresce = 0, olhosFechados = false): Momento => {
  const [a, b] = [(1 + cresce) * Math.cos(giro), (1 + cresce) * Math.sin(giro)]
  return { matriz: [a, b, -b, a, 320 + anda - 320 * a + 240 * b, 240 - 320 * b - 240 * a], olhosFechados }
}

const QUADROS = 60
const emCadaQuadro = (fazer: (volta: number) => Momento): Momento[] =>
  Array.from({ length: QUADROS }, (_, i) => fazer((i / QUADROS) * 2 * Math.PI))

const GIRO = (3 * Math.PI) / 180

export const JEITOS: Record<Jeito, readonly Momento[]> = {
  parada: [momento(), momento()],
  'na mão': emCadaQuadro(volta =>
    momento(26 * Math.sin(volta), GIRO * Math.sin(2 * volta), 0.04 * Math.sin(3 * volta)),
  ),
  piscando: emCadaQuadro(volta => momento(0, 0, 0, volta > 1.5 * Math.PI)),
}
