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
const escurecida = (cor: number, parte: number) => emPartes(cor).map(c => Math.round(c * (1 - parte)))

/** Uma pessoa desenhada, de frente e na proporção de uma foto 3x4: sempre a mesma para a mesma semente. */
export function retratoDeExemplo(semente: string, sexo: 'M' | 'F'): Uint8Array {
  const sorteio = criarSorteio(`retrato de ${semente}`)
  const pele = sorteio.um(PELES)
  const cabelo = sorteio.um(CABELOS)
  const camisa = sorteio.um(CAMISAS)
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
  const pontos = Buffer.alloc(LINHA * ALTURA)
  const oval = (cor: number, cx: number, cy: number, rx: number, ry: number, deY = 0, ateY = ALTURA) => {
    for (let y = Math.max(0, deY, Math.ceil(cy - ry)); y < Math.min(ALTURA, ateY, cy + ry); y++) {
      const meia = rx * Math.sqrt(1 - ((y - cy) / ry) ** 2)
      const [de, ate] = [Math.max(0, Math.round(cx - meia)), Math.min(LARGURA, Math.round(cx + meia))]
      if (ate > de) pontos.fill(cor, y * LINHA + 1 + de, y * LINHA + 1 + ate)
    }
  }
  const rosto = { rx: sorteio.inteiro(50, 58), ry: sorteio.inteiro(66, 74) }
  const meio = LARGURA / 2
  const alto = 140
  const testa = alto - rosto.ry + sorteio.inteiro(20, 32)
  const comprido = sexo === 'F' && sorteio.chance(0.7)

  if (comprido) oval(CABELO, meio, alto + 26, rosto.rx + 22, rosto.ry + 46)
  oval(CAMISA, meio, ALTURA + 22, 112, 96)
  oval(GOLA, meio, ALTURA - 72, 42, 26)
  oval(SOMBRA, meio, alto + rosto.ry, 27, 44)
  oval(CABELO, meio, alto - 12, rosto.rx + 9, rosto.ry + 8, 0, alto + (sexo === 'F' ? 26 : 6))
  oval(SOMBRA, meio - rosto.rx, alto + 6, 8, 14)
  oval(SOMBRA, meio + rosto.rx, alto + 6, 8, 14)
  oval(PELE, meio, alto, rosto.rx, rosto.ry, testa)
  const barba = sexo === 'M' && sorteio.chance(0.35)
  if (barba) {
    oval(CABELO, meio, alto, rosto.rx, rosto.ry, alto + 26)
    oval(PELE, meio, alto + 16, rosto.rx - 12, 26, alto + 20)
  }
  for (const lado of [-1, 1]) {
    const x = meio + lado * 22
    oval(CABELO, x, alto - 17, 13, 3.5)
    oval(BRANCO, x, alto - 3, 9, 5)
    oval(ESCURO, x, alto - 3, 4.2, 4.6)
  }
  oval(SOMBRA, meio, alto + 17, 7, 9)
  oval(BOCA, meio, alto + 40, sorteio.inteiro(15, 21), 4.5, alto + 39)
  return png(LARGURA, ALTURA, cores, pontos)
}
