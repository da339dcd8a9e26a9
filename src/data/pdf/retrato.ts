/*
 * O próprio navegador desenha o papel, como imagem vetorial, e a página do PDF é um pedaço dela. Uma imagem assim não busca
 * nada fora de si: antes, as fotos e a fonte do papel entram nela.
 */

const comoDados = (arquivo: Blob): Promise<string> =>
  new Promise((pronto, falhou) => {
    const leitor = new FileReader()
    leitor.onload = () => pronto(String(leitor.result))
    leitor.onerror = () => falhou(leitor.error)
    leitor.readAsDataURL(arquivo)
  })

export async function enderecoEmDados(endereco: string): Promise<string> {
  const resposta = await fetch(endereco)
  if (!resposta.ok) throw new Error(`${endereco}: ${resposta.status}`)
  return comoDados(await resposta.blob())
}

/** A foto que não vier sai do papel, como na tela. */
async function embutirFotos(documento: Document): Promise<void> {
  await Promise.all(
    [...documento.images].map(async imagem => {
      // Sem isto, o Safari desenha o papel antes de abrir as fotos, e o lugar delas fica vazio.
      imagem.decoding = 'sync'
      if (!imagem.src || imagem.src.startsWith('data:')) return
      const dados = await enderecoEmDados(imagem.src).catch(() => '')
      imagem.removeAttribute('srcset')
      imagem.src = dados
    }),
  )
}

const imagemPronta = async (endereco: string): Promise<HTMLImageElement> => {
  const imagem = new Image()
  imagem.src = endereco
  await imagem.decode()
  return imagem
}

/** O que o XML não aceita: quebras coladas de outros programas, e o emoji que um limite de tamanho partiu ao meio. */
const FORA_DO_XML = /[^\t\n\r\x20-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu

/** O papel montado, pronto para ser desenhado em qualquer tamanho. */
export async function retratar(documento: Document, largura: number, altura: number): Promise<HTMLImageElement> {
  await embutirFotos(documento)
  const papel = new XMLSerializer().serializeToString(documento.documentElement).replace(FORA_DO_XML, ' ')
  const desenho = `<svg xmlns="http://www.w3.org/2000/svg" width="${largura}" height="${altura}"><foreignObject x="0" y="0" width="${largura}" height="${altura}">${papel}</foreignObject></svg>`
  return imagemPronta(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(desenho)}`)
}

/**
 * O Safari só abre uma imagem que está por trás de alguma coisa depois de a desenhar, e abre-a só para aquele tamanho: `desenhar`
 * faz tudo como ficará no fim.
 */
export async function abrirFundosNoSafari(desenhar: () => void): Promise<void> {
  if (!navigator.vendor.startsWith('Apple')) return
  desenhar()
  await new Promise(pronto => setTimeout(pronto, 200))
}
