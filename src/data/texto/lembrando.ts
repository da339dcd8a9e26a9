const MAXIMO_DE_LEMBRANCAS = 4096
/** Nada limita o que se escreve num campo: milhares de textos de um megabyte enchiam a memória do servidor de todos. */
const MAXIMO_DE_LETRAS = 2_000_000

/** Um mês de milhares de pessoas lê os mesmos poucos nomes e dias centenas de milhares de vezes. */
export function lembrando<T extends object | number | string | boolean | null>(
  ler: (texto: string) => T,
): (texto: string) => T {
  const lidos = new Map<string, T>()
  let letras = 0
  return texto => {
    let lido = lidos.get(texto)
    if (lido === undefined) {
      letras += texto.length
      if (lidos.size >= MAXIMO_DE_LEMBRANCAS || letras > MAXIMO_DE_LETRAS) {
        lidos.clear()
        letras = texto.length
      }
      lido = ler(texto)
      lidos.set(texto, lido)
    }
    return lido
  }
}
