/** Copia na hora, sem esperar por nada: a janela que se abre em seguida ainda conta o toque. */
export function copiarJa(texto: string): boolean {
  const caixa = document.createElement('textarea')
  Object.assign(caixa, { value: texto, readOnly: true })
  Object.assign(caixa.style, { position: 'fixed', opacity: '0' })
  document.body.append(caixa)
  try {
    caixa.select()
    return document.execCommand('copy')
  } catch (erro) {
    console.warn('[cópia] o modo antigo também falhou', erro)
    return false
  } finally {
    caixa.remove()
  }
}

/** Diz se o texto chegou à área de transferência; o navegador pode recusar. */
export async function copiarTexto(texto: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(texto)
    return true
  } catch (erro) {
    console.warn('[cópia] a área de transferência recusou', erro)
    return copiarJa(texto)
  }
}

export const NAO_COPIOU = 'O navegador não deixou copiar. Tente de novo.'

/**
 * Copia um texto que ainda vem do servidor, e diz se copiou. O Safari só copia dentro do toque: recebe já a promessa, e
 * não o texto que chega depois. Os que não aceitam promessas copiam no fim.
 */
export async function copiarQuandoChegar(texto: Promise<string>): Promise<boolean> {
  const noToque = entregarPromessa(texto).then(
    () => true,
    () => false,
  )
  const pronto = await texto
  return (await noToque) || copiarTexto(pronto)
}

async function entregarPromessa(texto: Promise<string>): Promise<void> {
  const conteudo = texto.then(pronto => new Blob([pronto], { type: 'text/plain' }))
  // Quem diz a falha do servidor é quem espera o texto.
  conteudo.catch(() => {})
  await navigator.clipboard.write([new ClipboardItem({ 'text/plain': conteudo })])
}
