/** De cada coleção, os arquivos que a acompanham inteira. A construção põe a lista aqui (ferramentas/base/colecoesInteiras.ts). */
export const colecoesInteiras: Readonly<Record<string, readonly string[]>> = {}
