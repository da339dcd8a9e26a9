import {
  armazenamentoDeArquivos,
  baixarBytesDoArquivo,
  referenciaDeArquivo,
  urlDeDownload,
} from '@nuvem/cliente/arquivos'
import { lerComoDataUrl } from '@/data/aparelho/fotos'
import { copiaLocalDaFoto } from './filaDeFotos'

const lembrados = new Map<string, string>()

/** O que um `<img>` abre: a cópia deste aparelho ou o endereço no servidor; nulo quando a foto ainda está a caminho. */
export async function enderecoDaFoto(caminho: string): Promise<string | null> {
  const pronto = (await copiaLocalDaFoto(caminho)) ?? lembrados.get(caminho)
  if (pronto) return pronto
  try {
    const endereco = await urlDeDownload(referenciaDeArquivo(armazenamentoDeArquivos, caminho))
    lembrados.set(caminho, endereco)
    return endereco
  } catch {
    return null
  }
}

/** A foto inteira, como "data:", para um papel que se imprime ou se guarda. */
export async function fotoParaOPapel(caminho: string): Promise<string | null> {
  const local = await copiaLocalDaFoto(caminho)
  if (local) return local
  try {
    const bytes = await baixarBytesDoArquivo(referenciaDeArquivo(armazenamentoDeArquivos, caminho))
    return await lerComoDataUrl(new Blob([bytes], { type: 'image/jpeg' }))
  } catch {
    return enderecoDaFoto(caminho)
  }
}
