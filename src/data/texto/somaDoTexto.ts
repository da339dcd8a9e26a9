const PRIMO = 0x01000193

/** Oito letras que mudam com o texto. Diz se ele é o mesmo, e não prova nada a quem o quiser forjar. */
export function somaDoTexto(texto: string, base = 0x811c9dc5): string {
  let soma = base
  for (let i = 0; i < texto.length; i++) soma = Math.imul(soma ^ texto.charCodeAt(i), PRIMO) >>> 0
  return soma.toString(16).padStart(8, '0')
}
