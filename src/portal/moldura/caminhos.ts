/** O caminho depois de "/portal/" e do código: a tela, e o registro aberto nela. */
export function lerCaminho(caminho: string): { tela: string; id: string } {
  const [tela = '', ...resto] = caminho.split('/').filter(Boolean)
  try {
    return { tela, id: decodeURIComponent(resto.join('/')) }
  } catch {
    return { tela, id: '' }
  }
}
