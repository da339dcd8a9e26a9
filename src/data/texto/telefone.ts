/** O telefone brasileiro enquanto se digita: "(21) 99876-5432". O código do país colado junto sai. */
export function mascaraDeTelefone(texto: unknown): string {
  const colados = String(texto ?? '').replace(/\D/g, '')
  const digitos = (colados.length > 11 ? colados.replace(/^55/, '') : colados).slice(0, 11)
  if (digitos.length <= 2) return digitos && `(${digitos}`
  const corte = digitos.length > 10 ? 7 : 6
  const fim = digitos.slice(corte)
  return `(${digitos.slice(0, 2)}) ${digitos.slice(2, corte)}${fim && `-${fim}`}`
}
