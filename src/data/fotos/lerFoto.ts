import { comprimirFoto } from '@/data/aparelho/fotos'
import { sha256Hex } from '@/data/texto/sha256'
import { tamanhoMaximoDaFoto } from './limites'

/** O risco de uma porta, ou os algarismos de um painel, ainda se veem. */
const LADO_DA_FOTO = 1280
const QUALIDADE = 0.72

/** A foto pronta para a fila: pequena, e dentro do que o servidor aceita. */
export async function fotoParaAFila(arquivo: Blob): Promise<string> {
  const dataUrl = await comprimirFoto(arquivo, LADO_DA_FOTO, QUALIDADE)
  if (dataUrl.length * 0.75 >= tamanhoMaximoDaFoto)
    throw new Error('A foto ficou grande demais. Tente de novo, um pouco mais longe.')
  return dataUrl
}

/** O resumo dos bytes da imagem, que mostra se a mesma foto serviu duas vezes; nulo onde o aparelho não o calcula. */
export async function impressaoDigitalDaFoto(dataUrl: string): Promise<string | null> {
  try {
    const binario = atob(dataUrl.slice(dataUrl.indexOf(',') + 1))
    return await sha256Hex(Uint8Array.from(binario, letra => letra.charCodeAt(0)).buffer)
  } catch (erro) {
    console.warn('impressão digital da foto do painel', erro)
    return null
  }
}

/** O fim do nome de uma foto: com o momento nele, um caminho nunca serve a duas. */
export const momentoNoNome = (): string => Date.now().toString(36)
