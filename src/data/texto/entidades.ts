const NOMEADAS: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }
const ULTIMO_CARACTERE = 0x10ffff

/** O texto de um XML como se lê: "A &amp; B" é "A & B". */
export const resolverEntidades = (texto: string): string =>
  texto.replace(/&(?:(amp|lt|gt|quot|apos)|#(\d+|x[\da-f]+));/gi, (inteira, nome?: string, numero?: string) => {
    if (nome) return NOMEADAS[nome.toLowerCase()]!
    const codigo = Number(`0${numero}`)
    return codigo <= ULTIMO_CARACTERE ? String.fromCodePoint(codigo) : inteira
  })
