import { getCbo } from '@brazilian-utils/brazilian-utils/get-cbo'

// O pacote não lista as ocupações, só responde por código. A página não paga por isso: na construção, este arquivo é
// trocado pela lista pronta (ferramentas/base/ocupacoes.ts).
export const ocupacoes: { codigo: string; titulo: string }[] = []
for (let numero = 0; numero < 1_000_000; numero++) {
  const achada = getCbo(String(numero).padStart(6, '0'))
  if (achada) ocupacoes.push({ codigo: achada.code, titulo: achada.description.replace(/\s+/g, ' ') })
}
