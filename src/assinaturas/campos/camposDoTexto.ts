const CAMPO = /\{\{\s*([a-z\d_]+)\s*\}\}/gi

/** Os campos que um texto usa, como "nome" em "{{ Nome }}", cada um uma vez. */
export const camposDoTexto = (texto: string): string[] => [
  ...new Set([...texto.matchAll(CAMPO)].map(([, campo = '']) => campo.toLowerCase())),
]

/** Uma frase para cada nome entre chaves que não é de campo nenhum, como "{{função}}": ninguém o preenche. */
export const camposMalEscritos = (texto: string): string[] =>
  [...new Set(texto.match(/\{\{[^{}]*\}\}/g))]
    .filter(entreChaves => !camposDoTexto(entreChaves).length)
    .map(escrito => `${escrito} sairia assim mesmo no papel: entre chaves, só letras sem acento, números e "_".`)

/** O que falta fica à vista, entre colchetes: um papel com um vão em branco passa por pronto. */
export function preencherCamposDoTexto(
  texto: string,
  valores: Readonly<Record<string, string | undefined>>,
): { texto: string; faltaram: string[] } {
  const valorDe = (campo: string) => (Object.hasOwn(valores, campo) && valores[campo]?.trim()) || ''
  return {
    texto: texto.replace(CAMPO, (_, campo: string) => {
      const chave = campo.toLowerCase()
      return valorDe(chave) || `[${chave}]`
    }),
    faltaram: camposDoTexto(texto).filter(campo => !valorDe(campo)),
  }
}
