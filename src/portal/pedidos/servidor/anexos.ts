/*
 * Checks, stores and reopens the files attached to an order. Incoming base64 is decoded and
 * recognised by its bytes, then written under a random path; what the order keeps is a record with
 * that path. Reopening goes the other way, from the record in the order to the stored bytes.
 */
import { randomUUID } from 'node:crypto'
import { buffer } from 'node:stream/consumers'
import { recusarSe } from '@nuvem/comum/erros'
import { reconhecer } from '@nuvem/servidor/arquivos/especies'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { textoLimpo } from '@/cadastro/empresas/textoDeFora'
import { agoraEmISO } from '@/data/calendario/fuso'
import { MAXIMO_DE_ANEXOS } from '../assuntos'
import type { AnexoDoPedido, PedidoDoPortal } from '../tipos'

export const MAIOR_ANEXO = 2 * 1024 * 1024
const MAXIMO_NO_PEDIDO = 12
const EXTENSOES: Readonly<Record<string, string>> = {
  'application/pdf': 'pdf',
  'image/jpeg': 'jpg',
  'image/png': 'png',
}

/**
 * Base64 writes 3 bytes as 4 characters, so 2097152 bytes need 2796204; the cap of 2796208 stops
 * larger text before it is decoded.
 */
export const AnexosRecebidos = z
  .array(z.object({ nome: z.string().max(200), base64: z.string().max(Math.ceil(MAIOR_ANEXO / 3) * 4 + 4) }))
  .max(MAXIMO_DE_ANEXOS)
  .default([])
export type AnexosRecebidos = z.output<typeof AnexosRecebidos>

const BASE64 = /^[A-Za-z0-9+/]+={0,2}$/

/** O arquivo vale pelos bytes dele, diga o que disser quem o manda. */
function conferir({ nome, base64 }: AnexosRecebidos[number]) {
  // Must come before decoding, because Buffer.from doesn't throw on foreign characters. An empty
  // string also fails here.
  recusarSe(!BASE64.test(base64) && 'Um dos arquivos chegou estragado. Tire-o e junte outra vez.')
  const bytes = Buffer.from(base64, 'base64')
  const tipo = reconhecer(bytes)?.tipo ?? ''
  const extensao = EXTENSOES[tipo]
  recusarSe(!extensao && 'Este tipo de arquivo não entra aqui. Mande uma foto ou um PDF.')
  recusarSe(bytes.length > MAIOR_ANEXO && 'O arquivo é grande demais. O limite é 2 MB.')
  // "../relógio.exe" holding a PNG loses its folders and its extension and ends as "relógio.png".
  const base = textoLimpo(nome.replace(/^.*[\\/]/, ''), 80).replace(/\.[^.]*$/, '') || 'arquivo'
  return { bytes, tipo, nome: `${base}.${extensao}` }
}

/** Guarda os arquivos antes do pedido que os cita: o que ficar sem pedido é apagado depois. */
export async function guardarAnexos(
  { arquivos }: Pick<Meios, 'arquivos'>,
  ambiente: string,
  lado: AnexoDoPedido['lado'],
  recebidos: AnexosRecebidos,
): Promise<AnexoDoPedido[]> {
  // All are checked before the first is stored, so one bad file means none is written.
  const conferidos = recebidos.map(conferir)
  const guardados: AnexoDoPedido[] = []
  for (const { bytes, tipo, nome } of conferidos) {
    const id = randomUUID().replaceAll('-', '')
    const caminho = `orgs/${ambiente}/portal/${id}.${EXTENSOES[tipo]}`
    await arquivos.guardar({ caminho, bytes, tipo })
    guardados.push({ id, nome, tipo, bytes: bytes.length, lado, em: agoraEmISO(), caminho })
  }
  return guardados
}

export const juntarAnexos = (
  { anexos }: Pick<PedidoDoPortal, 'anexos'>,
  novos: readonly AnexoDoPedido[],
): AnexoDoPedido[] => {
  // The limit covers old and new together: 10 already there plus 3 new ones is refused.
  recusarSe(anexos.length + novos.length > MAXIMO_NO_PEDIDO && 'Este pedido já tem arquivos demais.')
  return [...anexos, ...novos]
}

export interface AnexoAberto {
  nome: string
  tipo: string
  base64: string
}

export async function abrirAnexo(
  { arquivos }: Pick<Meios, 'arquivos'>,
  { anexos }: Pick<PedidoDoPortal, 'anexos'>,
  anexoId: string,
): Promise<AnexoAberto> {
  // Looked up only in this order's list, so the id of a file from another order finds nothing.
  const anexo = anexos.find(({ id }) => id === anexoId)
  recusarSe(!anexo && 'Este arquivo não existe mais.')
  const bytes = await buffer(await arquivos.abrir(await arquivos.ler(anexo!.caminho)))
  return { nome: anexo!.nome, tipo: anexo!.tipo, base64: bytes.toString('base64') }
}
