const SEPARADORES = [';', '\t', '|', ',']
const ENTRE_ASPAS = /(^|[;\t|,\r\n]) *"[^"]*(?:""[^"]*)*"/g
const COMECO = 20_000

/**
 * O separador do cabeçalho. Contar no arquivo todo não serve: "Rua A, 50" e "2.150,00" põem mais vírgulas nele do que
 * pontos e vírgulas. Um título acima da tabela tem vírgulas que a linha seguinte não tem.
 */
export function separadorDoCsv(texto: string): string {
  const linhas = texto
    .slice(0, COMECO)
    .replace(ENTRE_ASPAS, '$1')
    .split(/[\r\n]+/)
    .filter(linha => linha.trim())
  for (const [i, linha] of linhas.entries()) {
    const quantos = (separador: string) => linha.split(separador).length - 1
    const [maisUsado] = SEPARADORES.filter(
      separador => quantos(separador) && (linhas[i + 1] ?? linha).includes(separador),
    ).sort((a, b) => quantos(b) - quantos(a))
    if (maisUsado) return maisUsado
  }
  return ';'
}

/** Espaços em volta das aspas não fazem parte da célula, e uma quebra de linha dentro dela é uma só. */
export function arrumarAspas(texto: string, separador: string): string {
  const limite = separador === '|' ? '\\|' : separador
  const celula = new RegExp(`(^|${limite}|[\\r\\n]) *"([^"]*(?:""[^"]*)*)" *(?=${limite}|[\\r\\n]|$)`, 'g')
  return texto.replace(celula, (_, antes: string, dentro: string) => `${antes}"${dentro.replace(/\r\n?/g, '\n')}"`)
}
