import type { Faixa, Plano } from './plano'

/** Contagens que param no teto: nenhuma custa mais do que ele. */
export interface Contagens {
  /** Os documentos da coleção gravados ou apagados desde a sequência que a página conhece. */
  mudados(teto: number): number | Promise<number>
  bytesDosMudados(): number | Promise<number>
  naFaixa(indice: number | null, faixa: Faixa, teto: number): number | Promise<number>
}

const POUCOS = 20
/** A diferença é lida de uma vez; acima disto vai a resposta inteira, que se lê em fatias. */
const TETOS = [100, 1_000, 10_000]
const MAXIMO_DE_BYTES = 8 * 1_048_576

async function linhasDoPlano(plano: Plano, contar: Contagens, teto: number): Promise<number> {
  let linhas = plano.ids?.length ?? 0
  for (const faixa of plano.faixas)
    if (linhas < teto) linhas += await contar.naFaixa(plano.indice, faixa, teto - linhas)
  return linhas
}

/** Se ler o que mudou na coleção custa menos do que responder à consulta de novo. */
export async function compensaADiferenca(plano: Plano, contar: Contagens): Promise<boolean> {
  for (const teto of TETOS) {
    const mudados = await contar.mudados(teto)
    if (mudados <= POUCOS) return true
    if ((await linhasDoPlano(plano, contar, mudados)) < mudados) return false
    if (mudados < teto) return (await contar.bytesDosMudados()) <= MAXIMO_DE_BYTES
  }
  return false
}
