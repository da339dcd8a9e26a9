/**
 * Writes an amount in centavos as Portuguese words. extenso refuses what is out of range, splits
 * the amount into reais and centavos and sends both through inteiroPorExtenso, which cuts a number
 * into millions, thousands and units for abaixoDeMil to look up in the tables. The tables are
 * indexed by the digit or number itself, so their leading spaces matter: they create the empty
 * entries that are later filtered out.
 */
const ATE_DEZENOVE =
  ' um dois três quatro cinco seis sete oito nove dez onze doze treze quatorze quinze dezesseis dezessete dezoito dezenove'.split(
    ' ',
  )
/**
 * Two leading spaces leave positions 0 and 1 empty, which puts "vinte" at 2.
 */
const DEZENAS = '  vinte trinta quarenta cinquenta sessenta setenta oitenta noventa'.split(' ')
const CENTENAS = ' cento duzentos trezentos quatrocentos quinhentos seiscentos setecentos oitocentos novecentos'.split(
  ' ',
)

const UM_BILHAO_DE_REAIS = 100_000_000_000

function abaixoDeMil(n: number): string {
  // Exactly 100 is "cem"; the table's "cento" serves 101 to 199.
  if (n === 100) return 'cem'
  const resto = n % 100
  const dezena = resto < 20 ? [ATE_DEZENOVE[resto]] : [DEZENAS[Math.floor(resto / 10)], ATE_DEZENOVE[resto % 10]]
  return [CENTENAS[Math.floor(n / 100)], ...dezena].filter(Boolean).join(' e ')
}

function inteiroPorExtenso(n: number, centenaExataComE: boolean): string {
  if (n === 0) return 'zero'
  // Stays below 1000 because extenso stops short of a billion reais, so abaixoDeMil never runs
  // past its tables.
  const milhoes = Math.floor(n / 1_000_000)
  const milhares = Math.floor(n / 1000) % 1000
  const unidades = n % 1000
  const grupos = [
    milhoes && `${abaixoDeMil(milhoes)} ${milhoes === 1 ? 'milhão' : 'milhões'}`,
    milhares && (milhares === 1 ? 'mil' : `${abaixoDeMil(milhares)} mil`),
  ].filter(Boolean)
  if (!unidades) return grupos.join(' ')
  // 1,005 gives "mil e cinco" and 1,234 "mil duzentos e trinta e quatro"; 1,200 takes the "e" only
  // with centenaExataComE.
  const ligacao = grupos.length && (unidades < 100 || (centenaExataComE && unidades % 100 === 0)) ? ' e ' : ' '
  return [grupos.join(' '), abaixoDeMil(unidades)].filter(Boolean).join(ligacao)
}

/**
 * O valor em palavras, como sai em recibos; `zeroReais` escreve "zero reais e cinquenta centavos", e sem
 * `centenaExataComE` é "mil duzentos"; "" para o que não é um valor inteiro abaixo de um bilhão de reais.
 */
export function extenso(centavos: number, { zeroReais = false, centenaExataComE = true } = {}): string {
  if (!Number.isInteger(centavos) || centavos < 0 || centavos >= UM_BILHAO_DE_REAIS) return ''
  const reais = Math.floor(centavos / 100)
  const resto = centavos % 100
  // 1,000,000 needs "de" before "reais", while 1,001,000 does not.
  const milhaoExato = reais > 0 && reais % 1_000_000 === 0
  // Zero reais are left out when there are centavos, unless zeroReais asks for them: 50 gives
  // "cinquenta centavos", and 0 still gives "zero real".
  const partes = [
    (reais || !resto || zeroReais) &&
      `${inteiroPorExtenso(reais, centenaExataComE)}${milhaoExato ? ' de' : ''} ${reais === 1 || (!reais && !zeroReais) ? 'real' : 'reais'}`,
    resto && `${inteiroPorExtenso(resto, centenaExataComE)} ${resto === 1 ? 'centavo' : 'centavos'}`,
  ]
  return partes.filter(Boolean).join(' e ')
}
