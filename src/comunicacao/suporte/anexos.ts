import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { enviarArquivo, nomeComCarimbo } from '@/data/arquivos/enviarArquivo'
import { tipoPelaExtensao } from '@/data/arquivos/nomes'
import type { AnexoDoSuporte } from '../contratos'
import { acaoDoSuporte } from './acaoDoSuporte'
import { MAIOR_ANEXO, pastaDeQuemEnvia } from './pastaDosAnexos'

const enviados = new WeakMap<File, AnexoDoSuporte>()

/** Tentar de novo não manda outra vez o que já subiu: é também o que faz da segunda mensagem a mesma. */
export async function enviarAnexoDoSuporte(arquivo: File, uid: string): Promise<AnexoDoSuporte> {
  const pasta = pastaDeQuemEnvia(uid)
  const antes = enviados.get(arquivo)
  if (antes?.caminho.startsWith(pasta)) return antes
  const { name: nome, size } = arquivo
  if (size > MAIOR_ANEXO) throw new Error(`"${nome}" passa de ${MAIOR_ANEXO / UM_MEGA} MB.`)
  const tipo = arquivo.type || tipoPelaExtensao(nome)
  const caminho = pasta + nomeComCarimbo(nome, 'anexo')
  await enviarArquivo(caminho, arquivo, { contentType: tipo }, 'O envio do anexo')
  const anexo = { caminho, nome, tipo }
  enviados.set(arquivo, anexo)
  return anexo
}

export async function buscarAnexoDoSuporte(pedidoId: string, { caminho }: AnexoDoSuporte): Promise<Blob> {
  const { endereco } = await acaoDoSuporte({ acao: 'anexo', pedidoId, caminho })
  const resposta = await fetch(nuvemAtual().endereco + endereco)
  if (!resposta.ok) throw new Error('O arquivo não chegou. Tente de novo em instantes.')
  return resposta.blob()
}

/** Um endereço deste aparelho com os bytes do anexo; quem o pede o solta. */
export const abrirAnexoDoSuporte = async (pedidoId: string, anexo: AnexoDoSuporte): Promise<string> =>
  URL.createObjectURL(await buscarAnexoDoSuporte(pedidoId, anexo))
