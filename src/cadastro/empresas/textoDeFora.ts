// Caracteres que não se veem, que mudam o sentido da escrita ou que abrem uma marca de página.
const INDESEJADOS = /[\p{Cc}\u200B-\u200F\u202A-\u202E\u2066-\u2069<>]/gu

/** O texto de um serviço de fora, pronto para entrar num formulário. */
export function textoLimpo(valor: unknown, limite = 160): string {
  if (typeof valor !== 'string' && typeof valor !== 'number') return ''
  return String(valor).replace(INDESEJADOS, ' ').replace(/\s+/g, ' ').trim().slice(0, limite)
}

/** Os dígitos do texto; com a largura, os zeros da frente que o serviço perdeu voltam. */
export function digitosDeFora(valor: unknown, largura?: number): string {
  const digitos = textoLimpo(valor).replace(/\D/g, '')
  return largura && digitos ? digitos.padStart(largura, '0').slice(-largura) : digitos
}

const FICAM_MINUSCULAS = new Set('de da do das dos e em a o à no na km'.split(' '))
const FICAM_MAIUSCULAS = new Set('ii iii iv vi vii viii ix xi xii br rj sp mg es df sl ss lj bl qd lt'.split(' '))

function capitalizarPalavra(palavra: string, lugar: number): string {
  const minuscula = palavra.toLowerCase()
  if (FICAM_MAIUSCULAS.has(minuscula)) return palavra
  if (lugar > 0 && FICAM_MINUSCULAS.has(minuscula)) return minuscula
  return minuscula.replace(/\p{L}/u, letra => letra.toUpperCase())
}

/** "RUA DA CONSOLACAO" vira "Rua da Consolacao"; o que já tem minúsculas fica como está. */
export const capitalizarSeMaiusculas = (texto: string): string =>
  /\p{Ll}/u.test(texto) ? texto : texto.split(' ').map(capitalizarPalavra).join(' ')
