/*
 * Draws a face as a palette PNG, from ovals painted one over another. The seed settles the colours
 * and measures, each oval writes palette indexes into a shared buffer of points, and png packs the
 * buffer at the end. What is painted later covers what was there, so the order of the calls is the
 * depth of the drawing, from the hair behind to the mouth.
 */
import { png } from './foto'
import { criarSorteio } from './sorteio'

const LARGURA = 240
const ALTURA = 320
const LINHA = LARGURA + 1

const FUNDOS = [0xdbe4ee, 0xe8e3da, 0xd7e6df, 0xe4dfec]
const PELES = [0xf1cdb0, 0xe0ac84, 0xc68a5e, 0x9c6540, 0x7a4b2c, 0x5c3620]
const CABELOS = [0x1d1713, 0x2f2119, 0x4a3222, 0x6b4a2e, 0x8d8a86]
const CAMISAS = [0x27364b, 0x3c4a3e, 0x5b3040, 0xf3f4f6, 0x3f5f86]

const emPartes = (cor: number) => [cor >> 16, (cor >> 8) & 255, cor & 255]
/**
 * A part of 0.16 takes 16% off each channel: 200 becomes 168.
 */
const escurecida = (cor: number, parte: number) => emPartes(cor).map(c => Math.round(c * (1 - parte)))

interface Oval {
  x: number
  y: number
  rx: number
  ry: number
  /** Só se pinta a parte entre estas duas alturas. */
  deY?: number
  /**
   * The row of deY is painted and the row of ateY is not.
   */
  ateY?: number
}

/** Uma pessoa desenhada, de frente e na proporção de uma foto 3x4: sempre a mesma para a mesma semente. */
export function retratoDeExemplo(semente: string, sexo: 'M' | 'F'): Uint8Array {
  const sorteio = criarSorteio(`retrato de ${semente}`)
  const pele = sorteio.um(PELES)
  const cabelo = sorteio.um(CABELOS)
  const camisa = sorteio.um(CAMISAS)
  // Three bytes for each colour, in the same order as the indexes named below; moving one without
  // the other swaps the colours.
  const cores = [
    ...emPartes(sorteio.um(FUNDOS)),
    ...emPartes(pele),
    ...escurecida(pele, 0.16),
    ...emPartes(cabelo),
    ...emPartes(camisa),
    ...escurecida(camisa, 0.2),
    255,
    255,
    255,
    38,
    28,
    24,
    176,
    92,
    84,
  ]
  const [, PELE, SOMBRA, CABELO, CAMISA, GOLA, BRANCO, ESCURO, BOCA] = [0, 1, 2, 3, 4, 5, 6, 7, 8] as const
  // The zeros serve twice: as the filter byte that opens each row and as index 0, the background.
  const pontos = Buffer.alloc(LINHA * ALTURA)
  const oval = (cor: number, { x, y, rx, ry, deY = 0, ateY = ALTURA }: Oval) => {
    // The bounds keep the row inside the image and within ry of the centre, so the square root
    // never gets a negative number.
    for (let linha = Math.max(0, deY, Math.ceil(y - ry)); linha < Math.min(ALTURA, ateY, y + ry); linha++) {
      // Half the width of the oval at this row: with rx and ry of 10, six rows from the centre, it
      // is 8.
      const meia = rx * Math.sqrt(1 - ((linha - y) / ry) ** 2)
      const [de, ate] = [Math.max(0, Math.round(x - meia)), Math.min(LARGURA, Math.round(x + meia))]
      if (ate > de) pontos.fill(cor, linha * LINHA + 1 + de, linha * LINHA + 1 + ate)
    }
  }
  const rosto = { rx: sorteio.inteiro(50, 58), ry: sorteio.inteiro(66, 74) }
  const meio = LARGURA / 2
  const alto = 140
  // Skin starts at this row and the hair above it stays in sight: with ry 70 and a draw of 25, row
  // 95.
  const testa = alto - rosto.ry + sorteio.inteiro(20, 32)
  const comprido = sexo === 'F' && sorteio.chance(0.7)

  // Long hair goes first, to stay behind the shoulders, neck and face.
  if (comprido) oval(CABELO, { x: meio, y: alto + 26, rx: rosto.rx + 22, ry: rosto.ry + 46 })
  oval(CAMISA, { x: meio, y: ALTURA + 22, rx: 112, ry: 96 })
  oval(GOLA, { x: meio, y: ALTURA - 72, rx: 42, ry: 26 })
  oval(SOMBRA, { x: meio, y: alto + rosto.ry, rx: 27, ry: 44 })
  oval(CABELO, { x: meio, y: alto - 12, rx: rosto.rx + 9, ry: rosto.ry + 8, ateY: alto + (sexo === 'F' ? 26 : 6) })
  oval(SOMBRA, { x: meio - rosto.rx, y: alto + 6, rx: 8, ry: 14 })
  oval(SOMBRA, { x: meio + rosto.rx, y: alto + 6, rx: 8, ry: 14 })
  oval(PELE, { x: meio, y: alto, ...rosto, deY: testa })
  const barba = sexo === 'M' && sorteio.chance(0.35)
  if (barba) {
    // The beard covers the lower face with the hair colour, and the next oval opens skin again
    // around the mouth.
    oval(CABELO, { x: meio, y: alto, ...rosto, deY: alto + 26 })
    oval(PELE, { x: meio, y: alto + 16, rx: rosto.rx - 12, ry: 26, deY: alto + 20 })
  }
  for (const lado of [-1, 1]) {
    const x = meio + lado * 22
    oval(CABELO, { x, y: alto - 17, rx: 13, ry: 3.5 })
    oval(BRANCO, { x, y: alto - 3, rx: 9, ry: 5 })
    oval(ESCURO, { x, y: alto - 3, rx: 4.2, ry: 4.6 })
  }
  oval(SOMBRA, { x: meio, y: alto + 17, rx: 7, ry: 9 })
  oval(BOCA, { x: meio, y: alto + 40, rx: sorteio.inteiro(15, 21), ry: 4.5, deY: alto + 39 })
  return png(LARGURA, ALTURA, cores, pontos)
}
