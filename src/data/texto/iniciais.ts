const LIGACOES = new Set(['da', 'de', 'do', 'das', 'dos', 'e'])

/** "MD" para Maria das Dores: a primeira e a última palavra que dizem o nome. */
export function iniciais(nome: string | null | undefined): string {
  const primeiras = (nome ?? '')
    .trim()
    .split(/\s+/)
    .filter(palavra => /^\p{L}/u.test(palavra) && !LIGACOES.has(palavra.toLowerCase()))
    .map(palavra => [...palavra][0]!)
  return (primeiras.length > 1 ? primeiras[0]! + primeiras.at(-1)! : (primeiras[0] ?? '')).toLocaleUpperCase('pt-BR')
}
