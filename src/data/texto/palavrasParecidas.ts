/** Quantas letras separam as duas palavras; trocar duas vizinhas de lugar conta uma. Acima do máximo, para de contar. */
export function distanciaDeEdicao(a: string, b: string, maximo: number): number {
  if (Math.abs(a.length - b.length) > maximo) return maximo + 1
  let antes: number[] = []
  let anterior = Array.from({ length: b.length + 1 }, (_, j) => j)
  for (let i = 1; i <= a.length; i++) {
    const linha = [i]
    let menor = Number.POSITIVE_INFINITY
    for (let j = 1; j <= b.length; j++) {
      const igual = a[i - 1] === b[j - 1]
      let custo = Math.min(anterior[j]! + 1, linha[j - 1]! + 1, anterior[j - 1]! + Number(!igual))
      if (i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1]) custo = Math.min(custo, antes[j - 2]! + 1)
      linha.push(custo)
      menor = Math.min(menor, custo)
    }
    if (menor > maximo) return maximo + 1
    antes = anterior
    anterior = linha
  }
  return anterior[b.length]!
}

export const toleranciaDaPalavra = ({ length }: string): 0 | 1 | 2 => (length >= 8 ? 2 : length >= 4 ? 1 : 0)

/** Se a palavra da busca, com algum erro de digitação, é esta ou o começo dela. */
export function palavraParecida(daBusca: string, palavra: string): boolean {
  const tolerancia = toleranciaDaPalavra(daBusca)
  if (!tolerancia) return false
  if (distanciaDeEdicao(daBusca, palavra, tolerancia) <= tolerancia) return true
  return [-1, 0, 1]
    .map(sobra => daBusca.length + sobra)
    .some(
      n => n >= 3 && n < palavra.length && distanciaDeEdicao(daBusca, palavra.slice(0, n), tolerancia) <= tolerancia,
    )
}

export const aUmaEdicao = (a: string, b: string): boolean => a === b || distanciaDeEdicao(a, b, 1) <= 1
