const LARGURA = 420
const MARGEM = 1

/** O QR como endereço de imagem; nulo se não houver código ou o desenho falhar: o papel sai só com o "copia e cola". */
export async function qrDoPixPng(codigo: string | null | undefined): Promise<string | null> {
  if (!codigo) return null
  try {
    const { encode } = await import('uqr')
    const { size, data } = encode(codigo, { ecc: 'M', border: MARGEM })
    const tela = Object.assign(document.createElement('canvas'), { width: LARGURA, height: LARGURA })
    const pincel = tela.getContext('2d')!
    const borda = (modulo: number) => Math.round((modulo * LARGURA) / size)
    for (const [y, linha] of data.entries())
      for (const [x, escuro] of linha.entries()) {
        pincel.fillStyle = escuro ? '#000' : '#fff'
        pincel.fillRect(borda(x), borda(y), borda(x + 1) - borda(x), borda(y + 1) - borda(y))
      }
    return tela.toDataURL('image/png')
  } catch {
    return null
  }
}
