/*
 * Checks, uploads and records the files attached to equipment. `enviarArquivos` drives the batch:
 * for each task `enviarAnexo` validates and uploads the file, then `gravarAnexo` writes one record
 * per item, all pointing to the same upload. The upload has to come first because the record
 * carries its address and path.
 */
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { enviarComEndereco, pastaDoAmbiente } from '@/data/arquivos/enviarArquivo'
import { nomeSeguroDeArquivo, tipoPelaExtensao } from '@/data/arquivos/nomes'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { normalizarTexto } from '@/data/texto/basico'
import { MAIOR_ANEXO } from '../../bens/anexosDoBem'
import type { AutorDoEvento } from '../../bens/montarEvento'
import type { TipoDeAnexo } from '../../tipos'

export const TIPOS_DE_ANEXO: Readonly<Record<TipoDeAnexo, string>> = {
  foto: 'Foto',
  nota: 'Nota fiscal',
  manual: 'Manual ou ficha técnica',
  laudo: 'Laudo ou calibração',
  apolice: 'Apólice ou garantia',
  outro: 'Outro',
}

export interface AnexoEnviado {
  url: string
  caminho: string
  miniaturaUrl?: string
  miniaturaCaminho?: string
  nome: string
  tamanho: number
  contentType: string
  tipo: TipoDeAnexo
}

const MAIOR_NOME = 120
/**
 * Used when the browser reports no type, as may happen with HEIC. It runs on the raw name, hence
 * the `i` flag.
 */
const SEM_TIPO_ACEITO = /\.(pdf|jpe?g|png|webp|heic|heif)$/i

/**
 * Returns null when the file is accepted, otherwise the message to show. A file of exactly
 * `MAIOR_ANEXO` bytes passes.
 */
export function validarAnexo({ name, size, type }: Pick<File, 'name' | 'size' | 'type'>): string | null {
  if (!size) return 'O arquivo está vazio.'
  if (size > MAIOR_ANEXO)
    return `O arquivo tem ${tamanhoEmTexto(size)} e o limite é ${MAIOR_ANEXO / UM_MEGA} MB. Se for uma foto, tire de novo com menos qualidade; se for PDF, comprima.`
  // A reported type decides alone; the extension counts just when the type is empty.
  const tipo = type.toLowerCase()
  // Um SVG é um programa, e não uma foto.
  const aceito = tipo ? tipo === 'application/pdf' || /^image\/(?!svg)/.test(tipo) : SEM_TIPO_ACEITO.test(name)
  return aceito
    ? null
    : 'Aceito PDF e imagem (JPG, PNG, HEIC). Documento do Word ou planilha não — se for esse o caso, exporte como PDF.'
}

/**
 * The first match wins, so the extension rule stays last: `nota.jpg` is a `nota`, not a `foto`.
 * The patterns are lowercase and unaccented because they run on normalized text.
 */
const PELO_NOME: readonly [RegExp, TipoDeAnexo][] = [
  [/nota|nf|danfe|fiscal|cupom/, 'nota'],
  [/manual|ficha|datasheet|especifica/, 'manual'],
  [/laudo|calibra|certificad|aferic/, 'laudo'],
  [/apolice|seguro|garantia/, 'apolice'],
  [/\.(jpe?g|png|webp|heic|heif)$/, 'foto'],
]

export const tipoDoAnexo = (nome: string): TipoDeAnexo =>
  PELO_NOME.find(([palavras]) => palavras.test(normalizarTexto(nome)))?.[1] ?? 'outro'

export async function enviarAnexo(
  ativoId: string,
  arquivo: File,
  tipo: TipoDeAnexo,
  miniatura?: Blob | null,
): Promise<AnexoEnviado> {
  const problema = validarAnexo(arquivo)
  if (problema) throw new Error(problema)
  // The time prefix keeps two files of the same name from sharing a path.
  const nomeSeguro = `${Date.now()}-${nomeSeguroDeArquivo(arquivo.name) || 'anexo'}`
  const caminho = (nome: string) => pastaDoAmbiente('patrimonio', ativoId, nome)
  const contentType = arquivo.type || tipoPelaExtensao(arquivo.name)
  const { url, path } = await enviarComEndereco(caminho(nomeSeguro), arquivo, contentType, 'do arquivo')
  const enviado: AnexoEnviado = {
    url,
    caminho: path,
    nome: arquivo.name.slice(0, MAIOR_NOME),
    tamanho: arquivo.size,
    contentType: arquivo.type,
    tipo,
  }
  if (!miniatura) return enviado
  try {
    const tipoDaMini = miniatura.type || 'image/jpeg'
    const mini = await enviarComEndereco(caminho(`mini-${nomeSeguro}`), miniatura, tipoDaMini, 'da miniatura')
    return { ...enviado, miniaturaUrl: mini.url, miniaturaCaminho: mini.path }
  } catch (erro) {
    // The main file is already up, so a failed thumbnail costs just the preview.
    console.warn('[patrimônio] miniatura não subiu', erro)
    return enviado
  }
}

/**
 * `compartilhado` is written just when true; otherwise the field is absent, not false. A missing
 * author becomes empty strings.
 */
export const gravarAnexo = (
  ativoId: string,
  anexo: AnexoEnviado,
  autor: AutorDoEvento | null | undefined,
  clienteId: string | null,
  compartilhado = false,
): Promise<string> =>
  addItem('patrimonio_anexos', {
    ...anexo,
    ativoId,
    clienteId,
    enviadoEm: agoraEmISO(),
    enviadoPorUid: autor?.uid ?? '',
    enviadoPorNome: autor?.nome ?? '',
    ...(compartilhado && { compartilhado }),
  })

export interface TarefaDeEnvio {
  arquivo: File
  tipo: TipoDeAnexo
  mini?: Blob
}
export interface BemComAnexos {
  id: string
  clienteId: string | null
}

interface Envio {
  ativos: readonly BemComAnexos[]
  tarefas: readonly TarefaDeEnvio[]
  autor: AutorDoEvento | null | undefined
  aoAndar: (passo: string) => void
}

/** Cada arquivo sobe uma vez só, e todos os bens o mostram. O que falha não impede os seguintes. */
export async function enviarArquivos({ ativos, tarefas, autor, aoAndar }: Envio) {
  const falhas: TarefaDeEnvio[] = []
  // Holds the reason of the last failure, while `falhas` keeps every failed task.
  let motivo = ''
  // The file is stored under the first item's folder, and the records of the others point there
  // too.
  const [primeiro] = ativos
  for (const [i, tarefa] of tarefas.entries()) {
    aoAndar(`Enviando arquivo ${i + 1} de ${tarefas.length}…`)
    try {
      const anexo = await enviarAnexo(primeiro!.id, tarefa.arquivo, tarefa.tipo, tarefa.mini)
      for (const { id, clienteId } of ativos) await gravarAnexo(id, anexo, autor, clienteId, ativos.length > 1)
    } catch (erro) {
      falhas.push(tarefa)
      motivo = (erro instanceof Error && erro.message) || 'falha no envio'
    }
  }
  return { falhas, motivo }
}
