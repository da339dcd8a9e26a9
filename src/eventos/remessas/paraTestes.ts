const trocar = (registro: string, posicao: number, texto: string): string =>
  registro.slice(0, posicao - 1) + texto + registro.slice(posicao - 1 + texto.length)

/** O arquivo que o banco devolveria desta remessa: o que disse de cada favorecido, pela ordem dos Pix. */
export function retornoDoBanco(remessa: string, ocorrencias: readonly string[], hora = '101500'): string {
  let ordem = 0
  return remessa
    .split('\r\n')
    .filter(Boolean)
    .map(registro => {
      if (registro[7] === '0') return trocar(trocar(registro, 143, '2'), 152, hora)
      return registro[13] === 'A' && registro[7] === '3'
        ? trocar(registro, 231, (ocorrencias[ordem++] ?? '').padEnd(10))
        : registro
    })
    .join('\r\n')
}
