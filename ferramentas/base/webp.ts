import type { Page } from '@playwright/test'

interface Medidas {
  largura: number
  altura: number
}

/** Roda dentro da página: o navegador já sabe reduzir uma imagem e gravá-la em WebP. */
async function reduzir({ png, largura, altura }: Medidas & { png: string }): Promise<string> {
  const foto = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob(), {
    resizeWidth: largura,
    resizeHeight: altura,
    resizeQuality: 'high',
  })
  const quadro = Object.assign(document.createElement('canvas'), { width: largura, height: altura })
  quadro.getContext('2d')!.drawImage(foto, 0, 0)
  return quadro.toDataURL('image/webp', 0.8).split(',')[1]!
}

/** O que a página mostra agora. Ela tem de ter sido aberta com `bypassCSP`. */
export async function fotografarEmWebp(pagina: Page, medidas: Medidas): Promise<Buffer> {
  const png = (await pagina.screenshot()).toString('base64')
  return Buffer.from(await pagina.evaluate(reduzir, { png, ...medidas }), 'base64')
}
