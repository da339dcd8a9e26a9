import { compararTexto } from '../../texto/basico'

export const estilosDaTabela = {
  caixa: 'overflow-x-auto rounded-lg border border-slate-200 bg-white shadow-xs',
  // Bordas separadas: com elas juntas, a sombra das colunas presas não aparece.
  tabela: 'w-full border-separate border-spacing-0 text-left text-sm',
  th: 'border-b border-slate-200 bg-slate-50 px-3 py-2 text-xs font-semibold whitespace-nowrap text-slate-600',
  td: 'celula border-b border-slate-100 bg-inherit px-3 align-middle in-[tr:last-child]:border-b-0',
  numero: 'text-right tabular-nums whitespace-nowrap',
  linha: 'bg-white',
  /** O nome de uma linha que se abre tem a cara de um link. */
  queAbre: 'font-medium text-marca-700',
  linhaClicavel: 'cursor-pointer bg-white hover:bg-slate-50',
}

export type ValorDeOrdem = string | number | boolean | Date | null | undefined

const semValor = (valor: ValorDeOrdem) =>
  valor === null || valor === undefined || valor === '' || (typeof valor !== 'string' && Number.isNaN(Number(valor)))

const comparar = (a: ValorDeOrdem, b: ValorDeOrdem) =>
  typeof a === 'string' || typeof b === 'string' ? compararTexto(a, b) : Number(a) - Number(b)

export type Direcao = 'crescente' | 'decrescente'

/** Quem não tem valor fica no fim nas duas direções; empates guardam a ordem em que vieram. */
export function ordenarLinhas<L>(
  linhas: readonly L[],
  valorDe: (linha: L) => ValorDeOrdem,
  direcao: Direcao = 'crescente',
): L[] {
  const sinal = direcao === 'crescente' ? 1 : -1
  return linhas
    .map(linha => ({ linha, valor: valorDe(linha) }))
    .sort((a, b) => {
      const vazioA = semValor(a.valor)
      const vazioB = semValor(b.valor)
      return vazioA || vazioB ? Number(vazioA) - Number(vazioB) : sinal * comparar(a.valor, b.valor)
    })
    .map(({ linha }) => linha)
}

const PARTE_MAXIMA_DA_FIXA = 0.35

/** Uma ponta larga demais não fica presa: cobriria o que se quer ver ao rolar. Sem medida, fica. */
export function colunaFicaPresa(larguraDaColuna: number, larguraDaTabela: number): boolean {
  const medidas = [larguraDaColuna, larguraDaTabela].every(largura => Number.isFinite(largura) && largura > 0)
  return !medidas || larguraDaColuna <= PARTE_MAXIMA_DA_FIXA * larguraDaTabela
}

export interface ColunaQueCede {
  largura: number
  peso: number
  minimoPx: number
}

/** Tira das colunas o que falta de espaço, pelos pesos, sem passar do mínimo de nenhuma. */
export function larguraDasQueCedem(colunas: readonly ColunaQueCede[], falta: number): number[] {
  const larguras = colunas.map(({ largura }) => largura)
  let restante = falta
  while (restante > 0.5) {
    const livres = colunas.map((coluna, i) => ({ ...coluna, i })).filter(c => c.peso > 0 && larguras[c.i]! > c.minimoPx)
    if (livres.length === 0) break
    const pesos = livres.reduce((soma, { peso }) => soma + peso, 0)
    const aTirar = restante
    for (const { i, peso, minimoPx } of livres) {
      const corte = Math.min((aTirar * peso) / pesos, larguras[i]! - minimoPx)
      larguras[i]! -= corte
      restante -= corte
    }
  }
  return larguras
}
