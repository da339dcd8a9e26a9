/**
 * Shrinks a picked image by letting the browser decode it and redrawing it on a canvas. The blob
 * is read as a data URL, loaded into an image element and drawn on a canvas sized to fit the
 * longest side allowed. From that canvas the two exporters take either a JPEG data URL or a Blob.
 * Failures to read, decode or encode reach the caller as promise rejections with a message ready
 * for the screen.
 */
export const lerComoDataUrl = (arquivo: Blob): Promise<string> =>
  new Promise((pronto, falhou) => {
    const leitor = new FileReader()
    leitor.onload = () => pronto(String(leitor.result))
    leitor.onerror = () => falhou(new Error('Não consegui ler a foto.'))
    leitor.readAsDataURL(arquivo)
  })

export const abrirImagem = (endereco: string, crossOrigin?: 'anonymous'): Promise<HTMLImageElement> =>
  new Promise((pronto, falhou) => {
    const imagem = new Image()
    // Must be set before src, because assigning src starts the load with the mode in force at that
    // moment.
    if (crossOrigin) imagem.crossOrigin = crossOrigin
    imagem.onload = () => pronto(imagem)
    imagem.onerror = () => falhou(new Error('O arquivo não é uma imagem que eu consiga abrir.'))
    imagem.src = endereco
  })

/** Reduz, nunca amplia. */
export function tamanhoReduzido(largura: number, altura: number, ladoMaximo: number): [number, number] {
  // With a limit of 900, 4000 x 3000 gets a scale of 0.225 and becomes 900 x 675; 400 x 300 stays
  // as it is, since the scale stops at 1.
  const escala = Math.min(1, ladoMaximo / Math.max(largura, altura))
  // The floor of 1 saves very thin images: 5000 x 2 at a limit of 900 would round to a height of
  // 0, which leaves nothing to draw on.
  return [Math.max(1, Math.round(largura * escala)), Math.max(1, Math.round(altura * escala))]
}

export async function desenharReduzida(arquivo: Blob, ladoMaximo: number, fundo?: string): Promise<HTMLCanvasElement> {
  const imagem = await abrirImagem(await lerComoDataUrl(arquivo))
  const tela = document.createElement('canvas')
  ;[tela.width, tela.height] = tamanhoReduzido(imagem.naturalWidth, imagem.naturalHeight, ladoMaximo)
  const pincel = tela.getContext('2d')
  if (!pincel) throw new Error('Sem suporte a canvas neste aparelho.')
  // The background goes in before the image, or it would cover it.
  if (fundo) {
    pincel.fillStyle = fundo
    pincel.fillRect(0, 0, tela.width, tela.height)
  }
  pincel.drawImage(imagem, 0, 0, tela.width, tela.height)
  return tela
}

/** A foto do celular num JPEG pequeno, para guardar ou enviar. */
export async function comprimirFoto(arquivo: Blob, ladoMaximo = 900, qualidade = 0.7): Promise<string> {
  // O JPEG não tem transparência: sem fundo, um PNG recortado sairia preto.
  return (await desenharReduzida(arquivo, ladoMaximo, '#fff')).toDataURL('image/jpeg', qualidade)
}

const QUALIDADE_DO_ARQUIVO = 0.85

/** Uma cópia menor da imagem, como arquivo. Com transparência sai em WebP, ou em PNG onde o navegador não o escreve. */
export async function reduzirImagem(
  arquivo: Blob,
  ladoMaximo: number,
  manterTransparencia = false,
): Promise<{ blob: Blob }> {
  const tela = await desenharReduzida(arquivo, ladoMaximo, manterTransparencia ? undefined : '#fff')
  const tipo = manterTransparencia ? 'image/webp' : 'image/jpeg'
  // toBlob answers null when it cannot encode the canvas, hence the check that follows.
  const blob = await new Promise<Blob | null>(pronto => tela.toBlob(pronto, tipo, QUALIDADE_DO_ARQUIVO))
  if (!blob) throw new Error('O arquivo não é uma imagem que eu consiga abrir.')
  return { blob }
}
