import { armazenamentoDeArquivos, lerMetadadosDoArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { lugarDoArquivo } from '@nuvem/comum/arquivos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { enviarArquivo, passoDoEnvio } from '@/data/arquivos/enviarArquivo'
import { pedirParaFicar } from '@/data/offline/pedirParaFicar'
import { quemEstaAqui } from '@/data/offline/quemEstaAqui'
import { temServidor } from '@/data/offline/useTemServidor'
import { lerFalha } from '@/sessao/erros/falha'
import {
  abrirFoto,
  caminhosNaFila,
  descartar,
  type FotoNaFila,
  guardar,
  mudarSeAindaFor,
  primeiroErro,
  queNaoSubiram,
  tudoNoDisco,
} from './guardadas'
import { TAMANHO_MAXIMO_DO_VIDEO, tamanhoMaximoDaFoto } from './limites'

export interface FotoParaGuardar {
  /** Onde o arquivo vai ficar. Leva o momento no nome: um caminho nunca serve a duas fotos. */
  caminho: string
  /** Uma imagem, ou um vídeo em MP4 ou WebM. */
  dataUrl: string
}

export interface ResultadoDoEnvio {
  enviadas: number
  pendentes: number
  erros: string[]
}

/** Guarda no aparelho, antes de gravar o registro que cita as fotos. Elas sobem com `enviarFotosPendentes`, ou sozinhas. */
export async function guardarFotosNaFila(fotos: readonly FotoParaGuardar[]): Promise<void> {
  const { uid } = quemEstaAqui()
  pedirParaFicar()
  for (const { caminho, dataUrl } of fotos)
    await guardar({
      caminho,
      dataUrl,
      tentativas: 0,
      ultimoErro: null,
      guardadaEm: Date.now(),
      ambiente: lugarDoArquivo(caminho).ambiente,
      uid,
    })
}

/** As fotos de um registro que o servidor recusou, ou que a pessoa trocou. */
export async function descartarDaFila(caminhos: readonly string[]): Promise<void> {
  for (const caminho of caminhos) await descartar(caminho)
}

/** Falso quando o que está na fila se perde ao fechar a página. */
export const filaPersistente = tudoNoDisco

export async function fotosEsperandoEnvio(): Promise<{ quantas: number; motivo: string | null }> {
  const dono = quemEstaAqui()
  return { quantas: (await caminhosNaFila(dono)).length, motivo: await primeiroErro(dono) }
}

/** As desta pessoa que o servidor recusou, ou que não passaram no caminho. */
export const fotosQueNaoSubiram = () => queNaoSubiram(quemEstaAqui())

/** A imagem que ainda está neste aparelho, como "data:". `dono` é quem a guardou. */
export const copiaLocalDaFoto = async (caminho: string, dono = quemEstaAqui()): Promise<string | null> =>
  (await abrirFoto(caminho, dono))?.dataUrl ?? null

export function lerDataUrl(dataUrl: string): Blob {
  // Há vírgulas também antes dos bytes: "data:video/webm;codecs=vp8,opus;base64,…".
  const virgula = dataUrl.indexOf(',', dataUrl.indexOf(';base64'))
  const tipo = /^data:([^;,]+)/.exec(dataUrl.slice(0, virgula))?.[1] ?? 'image/jpeg'
  const binario = atob(dataUrl.slice(virgula + 1))
  const bytes = new Uint8Array(binario.length)
  for (let i = 0; i < binario.length; i++) bytes[i] = binario.charCodeAt(i)
  return new Blob([bytes], { type: tipo })
}

const ESPERA_DA_CONFERENCIA_MS = 20_000

const NAO_SE_VE: ReadonlySet<string> = new Set(['storage/object-not-found', 'storage/unauthorized'])

/** Outra aba, ou um envio cuja resposta se perdeu, pode já ter levado a foto. */
async function jaChegou(caminho: string, { size }: Blob): Promise<boolean> {
  const referencia = referenciaDeArquivo(armazenamentoDeArquivos, caminho)
  try {
    const { tamanho } = await passoDoEnvio('A conferência da foto', ESPERA_DA_CONFERENCIA_MS, () =>
      lerMetadadosDoArquivo(referencia),
    )
    return tamanho === size
  } catch (erro) {
    const { cause } = erro as Error
    // Quem perdeu o acesso já não lê as suas, e ainda as entrega.
    if (cause instanceof ErroDaNuvem && NAO_SE_VE.has(cause.code)) return false
    throw erro
  }
}

async function enviar({ caminho, dataUrl, ambiente, uid }: FotoNaFila): Promise<void> {
  const arquivo = lerDataUrl(dataUrl)
  if (await jaChegou(caminho, arquivo)) return
  const aqui = quemEstaAqui()
  if (aqui.uid !== uid || aqui.ambiente !== ambiente) throw new Error('outra pessoa entrou antes de ela subir')
  if (arquivo.type.startsWith('video/')) {
    if (arquivo.size >= TAMANHO_MAXIMO_DO_VIDEO) throw new Error('o vídeo passou do tamanho máximo')
    const contentType = /mp4/i.test(arquivo.type) ? 'video/mp4' : 'video/webm'
    await enviarArquivo(caminho, arquivo, { contentType }, 'O envio do vídeo')
  } else {
    if (arquivo.size >= tamanhoMaximoDaFoto) throw new Error('a foto passou do tamanho máximo, mesmo comprimida')
    await enviarArquivo(caminho, arquivo, { contentType: 'image/jpeg' }, 'O envio da foto da avaria')
  }
}

const motivoDe = (erro: unknown): string => {
  const { frase, codigo } = lerFalha(erro)
  return frase || codigo || 'motivo não informado'
}

async function enviarUmaAUma(): Promise<ResultadoDoEnvio> {
  const tentadas = new Set<string>()
  const erros: string[] = []
  let enviadas = 0
  while (true) {
    // A cada foto, de novo: outra pessoa pode ter entrado, e as fotos guardadas durante o envio vão nele.
    const dono = quemEstaAqui()
    const caminhos = await caminhosNaFila(dono)
    // Sem servidor, a volta dele começa outro envio.
    const caminho = temServidor() && caminhos.find(c => !tentadas.has(c))
    if (!caminho) return { enviadas, pendentes: caminhos.length, erros }
    tentadas.add(caminho)
    const foto = await abrirFoto(caminho, dono)
    if (!foto) continue
    try {
      await enviar(foto)
      await mudarSeAindaFor(foto, null)
      enviadas++
    } catch (erro) {
      const ultimoErro = motivoDe(erro)
      erros.push(ultimoErro)
      await mudarSeAindaFor(foto, { tentativas: foto.tentativas + 1, ultimoErro })
    }
  }
}

let emCurso: Promise<ResultadoDoEnvio> | null = null

/** Manda as fotos que esperam, uma a uma; quem chama durante um envio recebe o resultado dele. Nunca falha. */
export function enviarFotosPendentes(): Promise<ResultadoDoEnvio> {
  emCurso ??= enviarUmaAUma().finally(() => {
    emCurso = null
  })
  return emCurso
}
