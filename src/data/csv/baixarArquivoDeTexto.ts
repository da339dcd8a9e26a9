/** Salva o texto como um arquivo do navegador. */
export function baixarArquivoDeTexto(conteudo: string, nome: string, tipo = 'text/plain'): void {
  const endereco = URL.createObjectURL(new Blob([conteudo], { type: `${tipo};charset=utf-8;` }))
  const link = document.createElement('a')
  link.href = endereco
  link.download = nome
  document.body.append(link)
  link.click()
  link.remove()
  URL.revokeObjectURL(endereco)
}
