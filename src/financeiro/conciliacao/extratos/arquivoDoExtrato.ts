/*
 * Reads OFX files into statements and stores them in an account's history without duplicates. A
 * file is decoded and split by account, and each part with transactions can then be saved: look
 * for an equal record, upload the file, add the record. If the save fails, the history is checked
 * again, because a colleague may have stored the same file in between. Other functions read a
 * stored file back and describe a file or record for the activity log.
 */
import { onde } from '@nuvem/cliente/banco'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { enviarExtrato } from '@/data/arquivos/envios'
import { tipoPelaExtensao } from '@/data/arquivos/nomes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { assumirRecusa } from '@/data/offline/pendencias'
import { sha256Hex } from '@/data/texto/sha256'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ContaFinanceira } from '../../contas/tipos'
import { chaveDoArquivo, contasDoOfx, lerOfx } from '../casar/lerOfx'
import type { Extrato } from '../casar/tipos'
import type { ExtratoImportado } from '../tipos'
import type { OndeFoiAAtividade } from './atividades'
import { bancoDoExtrato } from './contaDoExtrato'

export interface ArquivoLido {
  fonte: 'arquivo'
  extrato: Extrato
  arquivo: File
  hash: string
  /**
   * Set only when the file holds more than one account; it says which of them this statement is.
   */
  contaNoArquivo?: string
}

const comLancamentos = ({ extrato }: { extrato: Extrato }) => extrato.transacoes.length > 0

/** Um extrato de cada conta que o arquivo traz: as linhas de duas nunca se misturam. */
export async function lerArquivoDoExtrato(arquivo: File): Promise<ArquivoLido[]> {
  const bytes = await arquivo.arrayBuffer()
  // Fora de https o navegador não calcula o resumo.
  const hash = await sha256Hex(bytes).catch(() => '')
  const texto = decodificarTexto(bytes)
  const lido = { fonte: 'arquivo' as const, arquivo, hash }
  const contas = contasDoOfx(texto)
  // With one account, or none declared, the whole text is read as one statement. A file without
  // transactions gives an empty list, not an error.
  if (contas.length < 2) return [{ ...lido, extrato: lerOfx(texto) }].filter(comLancamentos)
  // The parts share the same File and hash, so only the account tells them apart.
  const extratos = contas.map(conta => ({ ...lido, extrato: lerOfx(texto, conta), contaNoArquivo: conta }))
  return extratos.filter(comLancamentos)
}

/**
 * Passes the stored account back to the parser, so a file with several accounts yields the same
 * part that was imported. Throws when the server answers with an error status.
 */
export async function relerExtratoGuardado({ arquivoUrl, contaNoArquivo }: ExtratoImportado): Promise<Extrato> {
  const resposta = await fetch(arquivoUrl)
  // fetch rejects only on network failures; without this check an error page would be parsed as a
  // statement.
  if (!resposta.ok) throw new Error(`o servidor de arquivos respondeu ${resposta.status}`)
  return lerOfx(decodificarTexto(await resposta.arrayBuffer()), contaNoArquivo)
}

/**
 * The extension wins, and the browser's type is used only when the extension says nothing
 * specific. The result may be an empty string, so the upload adds its own fallback.
 */
export function tipoDoArquivo({ name, type }: File): string {
  const peloNome = tipoPelaExtensao(name)
  return peloNome === 'application/octet-stream' ? type : peloNome
}

/**
 * Empty strings become null for the company, agency and account number.
 */
export const dadosDoArquivo = ({ arquivo, extrato }: ArquivoLido, conta: ContaFinanceira): OndeFoiAAtividade => ({
  contaId: conta.id,
  contaApelido: conta.apelido,
  empresaId: conta.empresaId || null,
  bancoNome: bancoDoExtrato(extrato.banco, conta),
  agencia: conta.agencia || null,
  contaNumero: conta.conta || null,
  nomeArquivo: arquivo.name,
})

export const dadosDoGuardado = (guardado: ExtratoImportado): OndeFoiAAtividade => {
  const { contaId, contaApelido, empresaId, bancoNome, agencia, contaNumero, nomeArquivo, id } = guardado
  return { contaId, contaApelido, empresaId, bancoNome, agencia, contaNumero, nomeArquivo, extratoId: id }
}

/**
 * The query narrows by hash and the key decides. Files without a digest all share the empty hash,
 * so for them chaveDoArquivo compares name and size. The account must match too, and an excluded
 * record does not block importing the file again.
 */
async function jaNoHistorico({ arquivo, hash }: ArquivoLido, conta: ContaFinanceira) {
  const chave = chaveDoArquivo({ hash, nomeArquivo: arquivo.name, tamanhoBytes: arquivo.size })
  const parecidos = await lerUmaVez('extratos_importados', onde('hash', '==', hash))
  return parecidos.find(um => um.contaId === conta.id && !um.excluido && chaveDoArquivo(um) === chave)
}

/** Põe o arquivo no histórico da conta. `igual` é o que já lá estava, também se um colega o acaba de importar. */
export async function guardarNoHistorico(
  lido: ArquivoLido,
  conta: ContaFinanceira,
  ator: Ator,
): Promise<{ extratoId: string; igual?: ExtratoImportado }> {
  const igual = await jaNoHistorico(lido, conta)
  if (igual) return { extratoId: igual.id, igual }
  try {
    return { extratoId: await subir(lido, conta, ator) }
  } catch (erro) {
    // An error in this second look is swallowed so that the caller gets the original one.
    const doColega = await jaNoHistorico(lido, conta).catch(() => undefined)
    if (!doColega) throw erro
    // Reached only when the equal record was found, so the failed save can be treated as settled.
    assumirRecusa(erro)
    return { extratoId: doColega.id, igual: doColega }
  }
}

async function subir(lido: ArquivoLido, conta: ContaFinanceira, ator: Ator): Promise<string> {
  const { arquivo, extrato, hash, contaNoArquivo } = lido
  // The upload comes first because the record stores the resulting URL and path.
  const { url, path } = await enviarExtrato(
    conta.id,
    arquivo,
    arquivo.name,
    tipoDoArquivo(arquivo) || 'application/x-ofx',
  )
  // contaNoArquivo is left out when undefined, so its absence marks a file read whole.
  return addItem('extratos_importados', {
    ...dadosDoArquivo(lido, conta),
    tamanhoBytes: arquivo.size,
    hash,
    arquivoUrl: url,
    arquivoPath: path,
    transacoes: extrato.transacoes.length,
    de: extrato.de,
    ate: extrato.ate,
    ...(contaNoArquivo !== undefined && { contaNoArquivo }),
    importadoPor: ator.nome || ator.email || 'usuário',
    importadoPorEmail: ator.email,
    importadoPorUid: ator.uid,
    importadoEm: agoraEmISO(),
  })
}
