import { rotaDoArquivo } from '@nuvem/comum/rotas'

export type TipoDoAnexo = 'pdf' | 'imagem' | 'outro'

/** O nome como vai para o caminho: sem acento, sem branco e sem nada que um sistema de arquivos estranhe. */
export const nomeSeguroDeArquivo = (nome: string): string =>
  nome
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\w.-]/g, '_')
    .slice(-80)

const PASTA_DOS_ARQUIVOS = rotaDoArquivo('')

/** O caminho com que o arquivo foi guardado; aceita também o próprio caminho. */
export function caminhoProtegidoDe(endereco: string): string {
  const semParametros = endereco.replace(/[?#].*$/s, '')
  const [, codificado] = semParametros.split(PASTA_DOS_ARQUIVOS)
  if (codificado === undefined) return semParametros
  try {
    return decodeURIComponent(codificado)
  } catch {
    return codificado
  }
}

/** Um endereço sem assinatura não abre sozinho: os bytes só vêm para quem prova que pode ler o arquivo. */
export function eCaminhoProtegido(endereco: string): string {
  const caminho = caminhoProtegidoDe(endereco)
  const assinado = /[?&]s=/.test(endereco)
  return !assinado && /^(orgs|plataforma)\/./.test(caminho) ? caminho : ''
}

const CARIMBO = /^(?:\w+-)?\d{10,}-/

/** O nome que a pessoa reconhece, sem o instante que foi posto na frente dele ao guardar. */
export function nomeDoAnexo(endereco: string): string {
  const ultimo = caminhoProtegidoDe(endereco).split('/').findLast(Boolean) ?? ''
  return ultimo.replace(CARIMBO, '') || ultimo || 'anexo'
}

const TIPOS: Readonly<Record<string, string>> = {
  pdf: 'application/pdf',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  gif: 'image/gif',
  heic: 'image/heic',
  heif: 'image/heif',
  bmp: 'image/bmp',
  csv: 'text/csv',
  txt: 'text/plain',
  mp4: 'video/mp4',
  webm: 'video/webm',
  zip: 'application/zip',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
}

/** Nunca HTML nem SVG: o arquivo baixado abre com a origem desta página. */
export function tipoPelaExtensao(nome: string): string {
  const extensao = nome.slice(nome.lastIndexOf('.') + 1).toLowerCase()
  return Object.hasOwn(TIPOS, extensao) ? TIPOS[extensao]! : 'application/octet-stream'
}

export function tipoDoAnexo(endereco: string): TipoDoAnexo {
  const tipo = tipoPelaExtensao(nomeDoAnexo(endereco))
  if (tipo === 'application/pdf') return 'pdf'
  return tipo.startsWith('image/') ? 'imagem' : 'outro'
}
