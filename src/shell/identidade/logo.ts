/**
 * Turns an image file into a PNG data URL that fits inside the identity: decodes it, draws it
 * reduced on a canvas and refuses the result if its text is too long.
 */
const LADO_MAXIMO = 256
/**
 * Counts characters, not bytes: base64 spends 4 characters on every 3 bytes, so the PNG can reach
 * about 225,000 bytes.
 */
const MAIOR_TEXTO = 300_000

async function abrirImagem(arquivo: Blob): Promise<HTMLImageElement> {
  const endereco = URL.createObjectURL(arquivo)
  try {
    const imagem = new Image()
    imagem.src = endereco
    await imagem.decode()
    return imagem
  } catch {
    throw new Error('Não consegui ler a imagem — use PNG, JPG ou WebP.')
  } finally {
    // Only after decoding has succeeded or failed: revoked earlier, the address could stop the
    // image from loading.
    URL.revokeObjectURL(endereco)
  }
}

/** Reduz, nunca amplia. */
export function tamanhoDaLogo(largura: number, altura: number): [largura: number, altura: number] {
  const escala = Math.min(1, LADO_MAXIMO / Math.max(largura, altura))
  // A canvas with a zero side has no image to encode, hence the floor of 1.
  return [Math.max(1, Math.round(largura * escala)), Math.max(1, Math.round(altura * escala))]
}

/** A logo pronta para ir dentro da identidade; a recusa vem na frase que a pessoa lê. */
export async function carregarLogo(arquivo: Blob): Promise<string> {
  const imagem = await abrirImagem(arquivo)
  const tela = document.createElement('canvas')
  ;[tela.width, tela.height] = tamanhoDaLogo(imagem.naturalWidth, imagem.naturalHeight)
  const pincel = tela.getContext('2d')
  if (!pincel) throw new Error('Este aparelho não conseguiu preparar a imagem. Tente outro navegador.')
  pincel.drawImage(imagem, 0, 0, tela.width, tela.height)
  const texto = tela.toDataURL('image/png')
  if (texto.length > MAIOR_TEXTO)
    throw new Error('A logo ficou pesada mesmo reduzida — use uma imagem mais simples (fundo liso, poucas cores).')
  return texto
}
