import { formatosDoDeck } from './formatos'
import { limitarNumero } from './numeros'
import type { ChaveDoFormato, ContextoDoSlide } from './tipos'

/*
 * Um slide nunca mede o que desenhou: a mesma página serve ao estúdio, às miniaturas, ao arquivo e ao papel. Cada layout
 * estima pelo comprimento dos textos quanto espaço vão pedir, e escolhe antes de escrever uma escala em que tudo cabe.
 */

export interface Caixa {
  largura: number
  altura: number
}

/** Largura média de um caractere, para cada ponto do tamanho da letra. */
export const LARGURA_DO_CARACTERE = { corpo: 0.53, forte: 0.58, numero: 0.66 } as const

const ESCALAS_DE_CRESCIMENTO: readonly number[] = [1.3, 1.2, 1.1]
const ESCALAS_DE_AJUSTE: readonly number[] = [1, 0.93, 0.86, 0.79, 0.72, 0.66, 0.6, 0.56, 0.52, 0.48, 0.44, 0.4, 0.36]

/** O slide sem as margens do corpo dele. */
export const caixaDoConteudo = ({ W, H, retrato }: Pick<ContextoDoSlide, 'W' | 'H' | 'retrato'>): Caixa =>
  retrato ? { largura: W - 176, altura: H - 230 } : { largura: W - 220, altura: H - 206 }

const CAIXA_DOS_DADOS: Readonly<Record<ChaveDoFormato, Caixa>> = {
  tela: { largura: 1380, altura: 694 },
  a4Paisagem: { largura: 1380, altura: 925 },
  a4Retrato: { largura: 955, altura: 1370 },
}

/** A caixa dos layouts que desenham os dados da proposta. */
export function caixaDosDados({ W, H, formato }: Pick<ContextoDoSlide, 'W' | 'H' | 'formato'>): Caixa {
  const { largura, altura } = CAIXA_DOS_DADOS[formato]
  const { w, h } = formatosDoDeck[formato]
  return { largura: Math.max(100, largura - (w - W)), altura: Math.max(100, altura - (h - H)) }
}

/** Quanto um layout de tamanhos fixos encolhe para o espaço que a moldura deixou; 1 sem recuos. */
export function escalaDosRecuos(contexto: Pick<ContextoDoSlide, 'W' | 'H' | 'formato'>): number {
  const cheia = CAIXA_DOS_DADOS[contexto.formato]
  const { largura, altura } = caixaDosDados(contexto)
  return Math.min(largura / cheia.largura, altura / cheia.altura)
}

export const semNegrito = (texto: string): string => texto.replaceAll('**', '')

export function linhasEstimadas(
  texto: string,
  largura: number,
  tamanho: number,
  fator: number = LARGURA_DO_CARACTERE.corpo,
): number {
  const limpo = semNegrito(texto)
  if (!limpo.trim()) return 0
  const util = Math.max(10, largura) * 0.97
  const espaco = tamanho * 0.3
  const linhasDoParagrafo = (paragrafo: string): number => {
    let linhas = 1
    let corrida = 0
    for (const palavra of paragrafo.match(/\S+/g) ?? []) {
      let resto = palavra.length * tamanho * fator
      if (corrida && corrida + espaco + resto <= util) {
        corrida += espaco + resto
        continue
      }
      if (corrida) linhas++
      for (; resto > util; resto -= util) linhas++
      corrida = resto
    }
    return linhas
  }
  return limpo.split('\n').reduce((soma, paragrafo) => soma + linhasDoParagrafo(paragrafo), 0)
}

export const alturaEstimada = (
  texto: string,
  largura: number,
  tamanho: number,
  alturaDaLinha: number,
  fator?: number,
): number => linhasEstimadas(texto, largura, tamanho, fator) * tamanho * alturaDaLinha

/** A maior escala em que o conteúdo cabe; quando nenhuma serve, a menor. */
export const escolherEscala = (cabe: (escala: number) => boolean, teto = 1): number =>
  [...ESCALAS_DE_CRESCIMENTO.filter(escala => escala <= teto), ...ESCALAS_DE_AJUSTE].find(cabe) ??
  ESCALAS_DE_AJUSTE.at(-1)!

/** Na folha em pé sobra altura: o conteúdo pode crescer mais. */
export const tetoDaEscala = ({ retrato }: Pick<ContextoDoSlide, 'retrato'>, teto: number): number =>
  retrato ? Math.max(1.3, teto) : teto

export function tamanhoDoNumero(texto: string, largura: number, maximo: number, minimo: number): number {
  const caracteres = Math.max(1, semNegrito(texto).length)
  return Math.round(limitarNumero(largura / (caracteres * LARGURA_DO_CARACTERE.numero), minimo, maximo, maximo))
}

/** Números lado a lado saem do mesmo tamanho: o do mais comprido. */
export const tamanhoComumDosNumeros = (
  textos: readonly string[],
  largura: number,
  maximo: number,
  minimo: number,
): number =>
  Math.min(
    Math.round(maximo),
    ...textos.filter(texto => texto.trim()).map(texto => tamanhoDoNumero(texto, largura, maximo, minimo)),
  )

/** Quantos dos limites, em ordem crescente, o valor passa. */
export const degrausPassados = (valor: number, limites: readonly number[]): number =>
  limites.filter(limite => valor > limite).length

export const degrauDoComprimento = (texto: string, limites: readonly number[]): number =>
  degrausPassados(texto.trim().length, limites)

export function alturaPorCaracteres(caracteres: number, tamanho: number, largura: number, alturaDaLinha = 1.4): number {
  if (!(caracteres > 0)) return 0
  const porLinha = Math.max(8, Math.floor(largura / (tamanho * 0.52)))
  return Math.ceil(caracteres / porLinha) * tamanho * alturaDaLinha
}

/** O primeiro degrau, do mais folgado ao mais apertado, cuja altura cabe; o último, se nenhum cabe. */
export function primeiroDegrauQueCabe(
  degraus: number,
  alturaDoDegrau: (degrau: number) => number,
  disponivel: number,
): number {
  for (let degrau = 0; degrau < degraus - 1; degrau++) if (alturaDoDegrau(degrau) <= disponivel) return degrau
  return degraus - 1
}

/**
 * Quanto encolhe o que tem tantas linhas quantas vierem, como os postos de uma proposta; 1 se já cabe. Letra miúda ainda se
 * amplia; linha cortada não se lê. `altura` é a de antes de encolher, com a largura que sobra em cada escala.
 */
export const escalaQueCabe = (altura: (escala: number) => number, disponivel: number): number =>
  escolherEscala(candidata => altura(candidata) * candidata <= disponivel)

/** O bloco que enche o resto do slide, encolhido por inteiro no mesmo lugar. */
export const encolhido = (bloco: string, escala: number): string =>
  escala === 1 ? bloco : `<div class="tk-encolhido" style="--escala:${escala.toFixed(3)}">${bloco}</div>`

/** "01", "02"… */
export const numeroDoPasso = (indice: number): string => String(indice + 1).padStart(2, '0')
