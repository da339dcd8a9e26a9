import { strFromU8, unzipSync } from 'fflate'

const LINHA_OU_CELULA = /<[^\s<>/"]*table-(row|cell)((?:\s+[^\s=]+="[^"]*")*)\s*>\s*(<\/)?/g
const VEZES = /number-(?:rows|columns)-repeated="([^"]*)"/

/** Quantas células preenchidas um .ods põe na memória: as iguais guardam-se uma vez só, com o número delas. */
export function celulasDoOds(bytes: Uint8Array): number {
  const abas = unzipSync(bytes, { filter: ({ name }) => /content\.xml$/i.test(name) })
  let celulas = 0
  for (const aba of Object.values(abas)) {
    let linhas = 1
    for (const [, qual, atributos = '', semNada] of strFromU8(aba).matchAll(LINHA_OU_CELULA)) {
      const vezes = Number(VEZES.exec(atributos)?.[1]) || 1
      if (qual === 'row') linhas = vezes
      else if (!semNada || atributos.includes('value-type=')) celulas += linhas * vezes
    }
  }
  return celulas
}
