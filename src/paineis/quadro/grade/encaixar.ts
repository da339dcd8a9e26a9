import { colunasDaGrade } from './gradeDaTv'

/** A altura de uma linha da grade: um cartão toma quantas o que ele diz pedir. */
export const LINHA_PX = 4
export const ENTRE_CARTOES_PX = 16

const UM_QUARTO = 3

interface Medida {
  colunas: number
  /** O que ele diz, em pixels. */
  altura: number
}

interface Lugar {
  coluna: number
  linha: number
  colunas: number
  linhas: number
}

/** O mais alto que houver, sem passar à frente da anterior: lê-se e anda-se pelas peças na mesma ordem. */
function proximoLugar(fundos: readonly number[], colunas: number, anterior = { coluna: -1, linha: 0 }) {
  return Array.from({ length: colunasDaGrade - colunas + 1 }, (_, coluna) => ({
    coluna,
    linha: Math.max(anterior.linha, ...fundos.slice(coluna, coluna + colunas)),
  }))
    .filter(({ coluna, linha }) => linha > anterior.linha || coluna > anterior.coluna)
    .reduce((melhor, outro) => (outro.linha < melhor.linha ? outro : melhor))
}

/** Cada peça acaba onde acaba o que ela diz, e a seguinte sobe. Só os números lado a lado têm a altura do maior deles. */
export function encaixar(pecas: readonly Medida[]): Lugar[] {
  const fundos = Array.from({ length: colunasDaGrade }, () => 0)
  const lugares: Lugar[] = []
  for (const { colunas, altura } of pecas) {
    const { coluna, linha } = proximoLugar(fundos, colunas, lugares.at(-1))
    const lugar = { coluna, linha, colunas, linhas: Math.ceil((altura + ENTRE_CARTOES_PX) / LINHA_PX) }
    lugares.push(lugar)
    const iguais =
      colunas === UM_QUARTO ? lugares.filter(outro => outro.colunas === UM_QUARTO && outro.linha === linha) : [lugar]
    const linhas = Math.max(...iguais.map(outro => outro.linhas))
    for (const igual of iguais) {
      igual.linhas = linhas
      fundos.fill(linha + linhas, igual.coluna, igual.coluna + colunas)
    }
  }
  return lugares
}
