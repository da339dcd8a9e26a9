/*
 * Sends a letter to a client's addresses on behalf of the signed-in person and records how it
 * went. pdfEnviado prepares an attachment from that person's own folder; enviarEAnotar sends the
 * letter and hands the outcome to the caller's anotar, which decides where it is stored. Addresses
 * reach that record masked.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Carta } from '@nuvem/servidor/correio/smtp'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { DestinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { IdDoAviso } from '@/data/salas/aviso'
import { motivoDoErro } from '@/sessao/erros/frases'
import { enviarAvisoOuRecusar, type PedidoDeAviso } from './enviarAviso'

type Anexo = NonNullable<Carta['anexos']>[number]

/** O que fica anotado de cada vez que se mandou algo ao cliente. */
export interface EnvioAnotado {
  ok: boolean
  em: string
  porNome: string
  paraMascarado: string
  /**
   * Present only when ok is false.
   */
  erro?: string
}

export const caminhoDoPdf = z.string().max(500)

/** Só o que a própria pessoa subiu para enviar: outro caminho mandaria para fora qualquer arquivo que ela lê. */
export async function pdfEnviado({ ator, lerArquivo }: Contexto, caminho: string, nome: string): Promise<Anexo> {
  const pasta = `orgs/${ator.orgId}/relatorios/${ator.uid}/`
  // After the folder, only letters, digits, _ and - may come before .pdf, so a subfolder or ".."
  // does not pass.
  if (!caminho.startsWith(pasta) || !/^[\w-]+\.pdf$/.test(caminho.slice(pasta.length)))
    throw recusa('O PDF não está na sua pasta de envios — gere-o de novo.')
  return { nome: `${nome.replace(/[^\w-]+/g, '-')}.pdf`, bytes: await lerArquivo(caminho), tipo: 'application/pdf' }
}

export const mascarar = (emails: readonly string[]) =>
  emails.map(email => email.replace(/^(.{1,2})[^@]*@/, '$1***@')).join(', ')

interface EnvioAoCliente {
  aviso: IdDoAviso
  origem: PedidoDeAviso['origem']
  destino: DestinoDoEnvio
  carta: Omit<Carta, 'para'>
}

/** O desfecho fica anotado, saia a carta ou não. */
export async function enviarEAnotar(
  contexto: Contexto,
  { aviso, origem, destino, carta }: EnvioAoCliente,
  anotar: (envio: EnvioAnotado) => Promise<unknown>,
): Promise<{ em: string; paraMascarado: string }> {
  const { ator } = contexto
  const envio = { em: agoraEmISO(), porNome: ator.nome, paraMascarado: mascarar(destino.emails) }
  try {
    // Inside the try, so that this refusal is recorded too.
    recusarSe(destino.motivo)
    const { recusados } = await enviarAvisoOuRecusar(contexto, {
      ambiente: ator.orgId,
      aviso,
      origem,
      carta,
      para: destino.emails,
      paraPorSetor: destino.porSetor,
    })
    // On success, the addresses the server refused leave the record; on failure, all the intended
    // ones stay.
    envio.paraMascarado = mascarar(destino.emails.filter(email => !recusados.includes(email)))
  } catch (erro) {
    await anotar({ ...envio, ok: false, erro: motivoDoErro(erro) })
    throw erro
  }
  // Outside the try: if recording fails here, a letter that went out is not recorded as failed.
  await anotar({ ...envio, ok: true })
  return { em: envio.em, paraMascarado: envio.paraMascarado }
}
