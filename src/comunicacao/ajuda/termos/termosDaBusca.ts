import { paraComparar } from '@/data/texto/basico'
import { EXPRESSOES, type Expressao, SEM_SENTIDO, sinonimosDaPalavra } from './vocabulario'

export interface TermoDaBusca {
  /** Uma palavra, ou uma expressão inteira. */
  digitado: string
  /** Ela e os seus sinônimos. */
  alts: readonly string[]
  /** A última palavra, que ainda se digita. */
  ultimo: boolean
}

const daExpressao = ({ texto, sinonimos }: Expressao): TermoDaBusca => ({
  digitado: texto,
  alts: sinonimos,
  ultimo: false,
})

/** Onde começa, no fim da busca, a expressão que ainda se digita ("mandar em…"); -1 se não é ela. */
function comecoDaExpressao(busca: string, { texto }: Expressao): number {
  const corte = texto.lastIndexOf(' ')
  const comeco = ` ${texto.slice(0, corte)} `
  const onde = busca.lastIndexOf(comeco)
  if (onde < 0) return -1
  const resto = busca.slice(onde + comeco.length).trim()
  return resto.length >= 2 && texto.slice(corte + 1).startsWith(resto) ? onde : -1
}

/** O que a pessoa quis dizer: primeiro as expressões conhecidas, depois as palavras que sobram. */
export function termosDaBusca(consulta: string): TermoDaBusca[] {
  const acabada = /\s$/.test(consulta)
  let busca = ` ${paraComparar(consulta)} `
  const termos: TermoDaBusca[] = []

  for (const expressao of acabada ? [] : EXPRESSOES) {
    const onde = comecoDaExpressao(busca, expressao)
    if (onde < 0) continue
    termos.push(daExpressao(expressao))
    busca = `${busca.slice(0, onde)} `
    break
  }
  for (const expressao of EXPRESSOES) {
    const inteira = ` ${expressao.texto} `
    if (!busca.includes(inteira)) continue
    termos.push(daExpressao(expressao))
    busca = busca.replace(inteira, ' ')
  }

  const soltas = busca.split(' ').filter(palavra => palavra.length >= 2 && !SEM_SENTIDO.has(palavra))
  return [
    ...termos,
    ...soltas.map((digitado, i) => ({
      digitado,
      alts: sinonimosDaPalavra(digitado),
      ultimo: !acabada && i === soltas.length - 1,
    })),
  ]
}
