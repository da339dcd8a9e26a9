/** O que está errado em cada campo, na ordem em que se diz; o que está certo fica vazio. */
export type ErrosPorCampo<Campo extends string = string> = { readonly [campo in Campo]?: string | false | null }

/** Para a regra que responde uma frase só. */
export const primeiroErro = (erros: ErrosPorCampo): string | null => Object.values(erros).find(Boolean) || null

/** Para a regra que responde uma lista: de cada campo, vale a primeira frase. */
export function porCampo<Campo extends string>(lista: readonly { campo: Campo; texto: string | false | null }[]) {
  const erros: { [campo in Campo]?: string } = {}
  for (const { campo, texto } of lista) if (texto) erros[campo] ??= texto
  return erros
}
