/** O telefone brasileiro enquanto se digita: "(21) 99876-5432". O código do país colado junto sai. */
export function mascaraDeTelefone(texto: unknown): string {
  const colados = String(texto ?? '').replace(/\D/g, '')
  const digitos = (colados.length > 11 ? colados.replace(/^55/, '') : colados).slice(0, 11)
  if (digitos.length <= 2) return digitos && `(${digitos}`
  const corte = digitos.length > 10 ? 7 : 6
  const fim = digitos.slice(corte)
  return `(${digitos.slice(0, 2)}) ${digitos.slice(2, corte)}${fim && `-${fim}`}`
}

/** Só o "+" diz que um número é de fora: sem ele, "51 987 654 321" é um celular de Porto Alegre. */
const DE_FORA = /^\s*\+(?!\s*55)/

/** O número daqui com o código do país, como a ligação e o WhatsApp o pedem; "" para o que é de fora ou não tem DDD. */
export function numeroComPais(telefone: unknown): string {
  const escrito = String(telefone ?? '')
  const digitos = escrito.replace(/\D/g, '').replace(/^0+/, '')
  if (DE_FORA.test(escrito)) return ''
  if (/^\d{10,11}$/.test(digitos)) return `55${digitos}`
  return /^55\d{10,11}$/.test(digitos) ? digitos : ''
}
