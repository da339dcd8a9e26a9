import { createHash } from 'node:crypto'
import { recusa } from '@nuvem/comum/erros'
import { reconhecer } from '@nuvem/servidor/arquivos/especies'

const PNG = /^data:image\/png;base64,([A-Za-z0-9+/]+={0,2})$/
const MAIOR_DESENHO = 300_000
const MAIOR_LADO = 2_000

export interface Desenho {
  bytes: Buffer
  hash: string
}

/** O desenho que a página manda. Um PNG pequeno pode abrir-se numa imagem enorme, e é a selagem que a abre. */
export function lerDesenho(endereco: string): Desenho {
  const bytes = Buffer.from(PNG.exec(endereco)?.[1] ?? '', 'base64')
  const ehPng = reconhecer(bytes)?.tipo === 'image/png' && bytes.length >= 33 && bytes.length <= MAIOR_DESENHO
  const [largura, altura] = ehPng ? [bytes.readUInt32BE(16), bytes.readUInt32BE(20)] : [0, 0]
  if (!largura || !altura || largura > MAIOR_LADO || altura > MAIOR_LADO)
    throw recusa('O desenho da assinatura não chegou inteiro. Desenhe de novo.')
  return { bytes, hash: createHash('sha256').update(bytes).digest('hex') }
}
