/**
 * Turns a text into Code 128 symbols, and those into bars measured in modules. `codigo128` first
 * reduces the text to printable ASCII, then moves between set B, one character per symbol, and set
 * C, two digits per symbol. `barrasDoCodigo` takes the finished list, check symbol and stop
 * included, and an empty list gives no bars and zero modules.
 */
const COMECA_EM_B = 104
const COMECA_EM_C = 105
const PASSA_PARA_B = 100
const PASSA_PARA_C = 99
const FIM = 106
/**
 * In set B the symbol is the character code minus this: 'A' is 65, so 33.
 */
const PRIMEIRA_DO_B = 32

/** Só as letras que o código de barras sabe escrever. */
const soDoConjuntoB = (texto: string): string =>
  texto
    .normalize('NFD')
    .replace(/[^\x20-\x7E]/g, '')
    .trim()

/**
 * The pattern also matches nothing, so `exec` does not return null here and the count is 0 where
 * there is no digit.
 */
const algarismosSeguidos = (texto: string, lugar: number): number => /^\d*/.exec(texto.slice(lugar))![0].length

/** Os símbolos Code 128 do texto, do começo ao fim; algarismos vão de dois em dois quando isso o encurta. */
export function codigo128(numero: string): number[] {
  const texto = soDoConjuntoB(numero)
  if (!texto) return []
  const noComeco = algarismosSeguidos(texto, 0)
  let emPares = noComeco >= 4 && noComeco % 2 === 0
  const valores = [emPares ? COMECA_EM_C : COMECA_EM_B]
  // Has no step of its own, because changing set adds a symbol without consuming any text.
  for (let lugar = 0; lugar < texto.length; ) {
    const seguidos = algarismosSeguidos(texto, lugar)
    // Changing to C costs a symbol, and coming back costs another unless the digits end the text.
    // So 4 digits pay off at the end, and 6 are needed elsewhere. An odd run fails the test,
    // writes one digit in B and is even on the next turn.
    const compensa = seguidos % 2 === 0 && (seguidos >= 6 || (seguidos >= 4 && lugar + seguidos === texto.length))
    if (emPares && seguidos >= 2) {
      valores.push(Number(texto.slice(lugar, lugar + 2)))
      lugar += 2
    } else if (emPares || compensa) {
      valores.push(emPares ? PASSA_PARA_B : PASSA_PARA_C)
      emPares = !emPares
    } else valores.push(texto.charCodeAt(lugar++) - PRIMEIRA_DO_B)
  }
  // The start symbol and the one after it both weigh 1, then 2, 3 and so on. For 'P' the sum is
  // 104 + 48 = 152, and 152 % 103 = 49.
  const soma = valores.reduce((total, valor, i) => total + valor * Math.max(1, i), 0)
  return [...valores, soma % 103, FIM]
}

/** A largura de cada barra e de cada espaço dos símbolos de 0 a 106, em módulos. */
const DESENHOS =
  '212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321 232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112'.split(
    ' ',
  )

export interface Barra {
  /** Em módulos, do começo do código. */
  x: number
  largura: number
}

export function barrasDoCodigo(valores: readonly number[]): { lista: Barra[]; modulos: number } {
  const lista: Barra[] = []
  let modulos = 0
  for (const valor of valores)
    for (const [i, largura] of Array.from(DESENHOS[valor]!, Number).entries()) {
      // Widths alternate between bar and space, starting with a bar. Spaces are not listed, but
      // still move the position forward.
      if (i % 2 === 0) lista.push({ x: modulos, largura })
      modulos += largura
    }
  return { lista, modulos }
}
