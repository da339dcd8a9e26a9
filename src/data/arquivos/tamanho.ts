const UNIDADES = ['bytes', 'KB', 'MB', 'GB', 'TB']

/** "350 KB", "10,4 MB". */
export function tamanhoEmTexto(bytes: number): string {
  let valor = bytes
  let unidade = 0
  // 1.023,6 KB já se escreve "1 MB": arredondado daria "1.024 KB".
  while (valor >= 1_023.5 && unidade < UNIDADES.length - 1) {
    valor /= 1_024
    unidade++
  }
  const casas = unidade > 1 && valor < 100 ? 1 : 0
  return `${valor.toLocaleString('pt-BR', { maximumFractionDigits: casas })} ${UNIDADES[unidade]}`
}
