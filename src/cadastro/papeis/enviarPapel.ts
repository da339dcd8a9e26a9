/*
 * Uploads an employee's paper and records it in the collection. The file goes first, because the
 * record needs its path and address; if recording fails, the file is removed and the error goes on
 * to the caller.
 */
import { apagarArquivo, armazenamentoDeArquivos, referenciaDeArquivo } from '../../../nuvem/cliente/arquivos'
import { UM_MEGA } from '../../../nuvem/comum/arquivos'
import { enviarComEndereco, nomeComCarimbo, pastaDoAmbiente } from '../../data/arquivos/enviarArquivo'
import { tipoPelaExtensao } from '../../data/arquivos/nomes'
import { tamanhoEmTexto } from '../../data/arquivos/tamanho'
import { agoraEmISO } from '../../data/calendario/fuso'
import { addItem } from '../../data/gravacao/itens'
import type { DocumentoDaPessoa } from './situacaoDosPapeis'

/**
 * A file of exactly this size still passes; the check runs before anything is uploaded.
 */
const MAXIMO = 10 * UM_MEGA

interface PapelParaEnviar {
  funcionarioId: string
  tipo: string
  observacao: string
  enviadoPor: string
}

/** Guarda o arquivo e o seu registro; sem o registro, o arquivo também não fica. */
export async function enviarPapel(
  arquivo: File,
  { funcionarioId, tipo, observacao, enviadoPor }: PapelParaEnviar,
): Promise<DocumentoDaPessoa> {
  const { name: nome, size: tamanhoBytes } = arquivo
  if (tamanhoBytes > MAXIMO) throw new Error(`"${nome}" tem ${tamanhoEmTexto(tamanhoBytes)} — o limite é 10 MB.`)
  // Browsers leave the type empty when they don't recognise the file, so the extension decides.
  const contentType = arquivo.type || tipoPelaExtensao(nome)
  const lugar = pastaDoAmbiente('pessoal', 'documentos', funcionarioId, tipo, nomeComCarimbo(nome, 'documento'))
  const { path: caminho, url: arquivoUrl } = await enviarComEndereco(lugar, arquivo, contentType, 'do documento')
  const documento: Omit<DocumentoDaPessoa, 'id'> = {
    funcionarioId,
    tipo,
    nome,
    arquivoUrl,
    caminho,
    tamanhoBytes,
    contentType,
    enviadoPor,
    enviadoEm: agoraEmISO(),
    observacao: observacao.trim(),
    arquivado: false,
  }
  try {
    // The await has to stay inside the try, or a failed record would skip the removal of the file.
    return { id: await addItem('funcionarios_documentos', documento), ...documento }
  } catch (erro) {
    // Se nem apagar der, sobra um arquivo sem dono: a falha que a pessoa precisa ler é a primeira.
    await apagarArquivo(referenciaDeArquivo(armazenamentoDeArquivos, caminho)).catch(() => {})
    throw erro
  }
}
