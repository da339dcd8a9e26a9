import { createHash } from 'node:crypto'
import { crc32, type Inflate, inflateSync } from 'node:zlib'
import { recusa } from '@nuvem/comum/erros'

const PNG = /^data:image\/png;base64,([A-Za-z0-9+/]+={0,2})$/
const INICIO = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
const MAIOR_DESENHO = 300_000
/** O quadro da página tem 120 mil. Abrir um desenho prende a linha que atende a todos. */
const MAIS_PONTOS = 1_000_000
/** De cada espécie de cor, quantos bytes tem um ponto; a paleta não entra, porque quadro nenhum a usa. */
const BYTES_DO_PONTO: Readonly<Record<number, number>> = { 0: 1, 2: 3, 4: 2, 6: 4 }
const MAIOR_FILTRO = 4

export interface Desenho {
  bytes: Buffer
  hash: string
}

function parte(tipo: string, dados: Buffer): Buffer {
  const inteira = Buffer.alloc(12 + dados.length)
  inteira.writeUInt32BE(dados.length, 0)
  inteira.write(tipo, 4, 'latin1')
  dados.copy(inteira, 8)
  inteira.writeUInt32BE(crc32(inteira.subarray(4, -4)), 8 + dados.length)
  return inteira
}

/** Os pontos, e a compressão em que vieram, cortada onde eles acabam. */
function abrirPontos(comprimidos: Buffer, tamanho: number) {
  const opcoes = { maxOutputLength: tamanho, info: true }
  const { buffer, engine } = inflateSync(comprimidos, opcoes) as unknown as { buffer: Buffer; engine: Inflate }
  return { pontos: buffer, soEles: comprimidos.subarray(0, engine.bytesWritten) }
}

/** O mesmo desenho, só com os pontos dele; nulo quando não se abre por inteiro. */
function refazer(png: Buffer): Buffer | null {
  if (png.length > MAIOR_DESENHO || png.length < 33 || !png.subarray(0, 8).equals(INICIO)) return null
  const cabecalho = png.subarray(16, 29)
  const [largura, altura] = [cabecalho.readUInt32BE(0), cabecalho.readUInt32BE(4)]
  const [bits, cor = 0, , , entrelacado] = cabecalho.subarray(8)
  const doPonto = BYTES_DO_PONTO[cor]
  const quantos = largura * altura
  if (!quantos || quantos > MAIS_PONTOS || !doPonto || bits !== 8 || entrelacado) return null

  const pedacos: Buffer[] = []
  for (let i = 33; i + 12 <= png.length; i += 12 + png.readUInt32BE(i))
    if (png.toString('latin1', i + 4, i + 8) === 'IDAT') pedacos.push(png.subarray(i + 8, i + 8 + png.readUInt32BE(i)))
  const linha = 1 + largura * doPonto
  try {
    const { pontos, soEles } = abrirPontos(Buffer.concat(pedacos), linha * altura)
    if (pontos.length !== linha * altura) return null
    for (let i = 0; i < pontos.length; i += linha) if (pontos[i]! > MAIOR_FILTRO) return null
    return Buffer.concat([INICIO, parte('IHDR', cabecalho), parte('IDAT', soEles), parte('IEND', Buffer.alloc(0))])
  } catch {
    return null
  }
}

/** O desenho que a página manda. Um que só parecesse uma imagem seria aceito, e o PDF final nunca sairia. */
export function lerDesenho(endereco: string): Desenho {
  const bytes = refazer(Buffer.from(PNG.exec(endereco)?.[1] ?? '', 'base64'))
  if (!bytes) throw recusa('O desenho da assinatura não chegou inteiro. Desenhe de novo.')
  return { bytes, hash: createHash('sha256').update(bytes).digest('hex') }
}
