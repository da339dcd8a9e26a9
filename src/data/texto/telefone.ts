import { soDigitos } from './basico'

/** Só o "+" diz que um número é de fora: sem ele, "51 987 654 321" é um celular de Porto Alegre. */
export const ehTelefoneDeFora = (telefone: unknown): boolean =>
  /^\D*\+/.test(String(telefone ?? '')) && !soDigitos(telefone).startsWith('55')

/**
 * O telefone brasileiro enquanto se digita: "(21) 99876-5432". O código do país colado junto sai. O de fora fica como se
 * escreve: com a máscara, seria o de um desconhecido daqui.
 */
export function mascaraDeTelefone(texto: unknown): string {
  if (ehTelefoneDeFora(texto)) return String(texto)
  const colados = soDigitos(texto)
  const digitos = (colados.length > 11 ? colados.replace(/^55/, '') : colados).slice(0, 11)
  if (digitos.length <= 2) return digitos && `(${digitos}`
  const corte = digitos.length > 10 ? 7 : 6
  const fim = digitos.slice(corte)
  return `(${digitos.slice(0, 2)}) ${digitos.slice(2, corte)}${fim && `-${fim}`}`
}

/** Como se guarda onde a máscara é só da tela: os números, e o de fora com o "+". */
export const semMascaraDeTelefone = (texto: unknown): string =>
  ehTelefoneDeFora(texto) ? String(texto).trim() : soDigitos(texto)

/** O número daqui com o código do país, como a ligação e o WhatsApp o pedem; "" para o que é de fora ou não tem DDD. */
export function numeroComPais(telefone: unknown): string {
  const digitos = soDigitos(telefone).replace(/^0+/, '')
  if (ehTelefoneDeFora(telefone)) return ''
  if (/^\d{10,11}$/.test(digitos)) return `55${digitos}`
  return /^55\d{10,11}$/.test(digitos) ? digitos : ''
}
