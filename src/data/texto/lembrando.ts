const MAXIMO_DE_LEMBRANCAS = 4096

/** Um mês de milhares de pessoas lê os mesmos poucos nomes e dias centenas de milhares de vezes. */
export function lembrando<T extends object | number | string | boolean | null>(
  ler: (texto: string) => T,
): (texto: string) => T {
  const lidos = new Map<string, T>()
  return texto => {
    let lido = lidos.get(texto)
    if (lido === undefined) {
      if (lidos.size >= MAXIMO_DE_LEMBRANCAS) lidos.clear()
      lido = ler(texto)
      lidos.set(texto, lido)
    }
    return lido
  }
}
