import { crc32, deflateSync } from 'node:zlib'
import { criarSorteio } from './sorteio'

const LARGURA = 320
const ALTURA = 240
/** Cada linha começa pelo número do filtro dela: zero, nenhum. */
const LINHA = LARGURA + 1
const ASSINATURA = Buffer.from('89504e470d0a1a0a', 'hex')

function bloco(nome: string, dados: Uint8Array): Buffer {
  const corpo = Buffer.concat([Buffer.from(nome), dados])
  const inteiro = Buffer.alloc(corpo.length + 8)
  inteiro.writeUInt32BE(dados.length)
  corpo.copy(inteiro, 4)
  inteiro.writeUInt32BE(crc32(corpo), corpo.length + 4)
  return inteiro
}

/** Oito bits por ponto, com paleta; cada linha de `pontos` começa por um zero. */
export function png(largura: number, altura: number, cores: readonly number[], pontos: Buffer): Buffer {
  const medidas = Buffer.alloc(13)
  medidas.writeUInt32BE(largura)
  medidas.writeUInt32BE(altura, 4)
  medidas.set([8, 3], 8)
  return Buffer.concat([
    ASSINATURA,
    bloco('IHDR', medidas),
    bloco('PLTE', Uint8Array.from(cores)),
    bloco('IDAT', deflateSync(pontos)),
    bloco('IEND', new Uint8Array()),
  ])
}

/** Uma assinatura desenhada, como o quadro de assinar a entrega. */
export function assinaturaDeExemplo(semente: string): string {
  const sorteio = criarSorteio(semente)
  const [largura, altura] = [240, 80]
  const [voltas, subida] = [sorteio.inteiro(4, 8), sorteio.inteiro(14, 26)]
  const pontos = Buffer.alloc((largura + 1) * altura)
  for (let t = 0; t <= 1; t += 0.0005) {
    const x = 20 + Math.round(t * 190 + 9 * Math.cos(t * voltas * 6.28))
    const y = 40 + Math.round(subida * (1 - t / 2) * Math.sin(t * voltas * 6.28))
    pontos.fill(1, y * (largura + 1) + x + 1, y * (largura + 1) + x + 3)
  }
  return `data:image/png;base64,${png(largura, altura, [255, 255, 255, 30, 41, 59], pontos).toString('base64')}`
}

/** Uma parede, o chão e alguns volumes, em menos de 2 kB: um PNG que se abre, diferente a cada semente. */
export function fotoDeExemplo(semente: string): Uint8Array {
  const sorteio = criarSorteio(semente)
  const pontos = Buffer.alloc(LINHA * ALTURA)
  const pintar = (cor: number, x: number, y: number, largura: number, altura: number) => {
    for (let linha = y; linha < Math.min(ALTURA, y + altura); linha++)
      pontos.fill(cor, linha * LINHA + 1 + x, linha * LINHA + 1 + Math.min(LARGURA, x + largura))
  }
  const chao = sorteio.inteiro(130, 180)
  pintar(1, 0, chao, LARGURA, ALTURA)
  for (let cor = 2; cor < 8; cor++) {
    const altura = sorteio.inteiro(20, 100)
    pintar(cor, sorteio.inteiro(0, 260), chao + sorteio.inteiro(0, 40) - altura, sorteio.inteiro(25, 110), altura)
  }
  const cores = Array.from({ length: 8 }, () => sorteio.inteiro(70, 205)).flatMap(cinza =>
    [0, 0, 0].map(() => cinza + sorteio.inteiro(-20, 20)),
  )
  return png(LARGURA, ALTURA, cores, pontos)
}
