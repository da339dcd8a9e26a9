/** O CEP enquanto se digita: "20920-040". */
export function mascaraDeCep(texto: unknown): string {
  const digitos = String(texto ?? '')
    .replace(/\D/g, '')
    .slice(0, 8)
  return digitos.length > 5 ? `${digitos.slice(0, 5)}-${digitos.slice(5)}` : digitos
}
