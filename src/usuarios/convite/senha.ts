export const palavrasDaSenha = [
  'Lagoa',
  'Serra',
  'Campo',
  'Vento',
  'Chuva',
  'Pedra',
  'Folha',
  'Areia',
  'Onda',
  'Nuvem',
  'Praia',
  'Tucano',
  'Garoa',
  'Trilha',
  'Flor',
  'Peixe',
] as const

/** Fácil de ditar pelo telefone; vale só até a primeira troca. */
export function gerarSenhaProvisoria(): string {
  const sorteio = crypto.getRandomValues(new Uint32Array(2))
  return `${palavrasDaSenha[sorteio[0]! % 16]}@${1000 + (sorteio[1]! % 9000)}`
}
