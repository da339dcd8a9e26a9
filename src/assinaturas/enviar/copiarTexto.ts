/** Diz se o texto chegou à área de transferência; o navegador pode recusar. */
export async function copiarTexto(texto: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(texto)
    return true
  } catch (erro) {
    console.warn('[assinaturas] a cópia pela área de transferência falhou', erro)
  }
  // The older copy command works on a selection, so the text goes into a temporary textarea,
  // invisible but still selectable.
  const caixa = document.createElement('textarea')
  Object.assign(caixa, { value: texto, readOnly: true })
  Object.assign(caixa.style, { position: 'fixed', opacity: '0' })
  document.body.append(caixa)
  try {
    caixa.select()
    // The command returns false when refused, and that becomes the answer.
    return document.execCommand('copy')
  } catch (erro) {
    console.warn('[assinaturas] a cópia pelo modo antigo também falhou', erro)
    return false
  } finally {
    // Runs after either return.
    caixa.remove()
  }
}
