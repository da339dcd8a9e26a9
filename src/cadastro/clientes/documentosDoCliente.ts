import { apagarArquivo, armazenamentoDeArquivos, referenciaDeArquivo } from '../../../nuvem/cliente/arquivos'
import { UM_MEGA } from '../../../nuvem/comum/arquivos'
import { enviarComEndereco, nomeComCarimbo, pastaDoAmbiente } from '../../data/arquivos/enviarArquivo'
import { tipoPelaExtensao } from '../../data/arquivos/nomes'
import { tamanhoEmTexto } from '../../data/arquivos/tamanho'
import { addItem } from '../../data/gravacao/itens'

/** O aviso do envio diz "… anexada": os nomes são todos femininos. */
export const TIPOS_DE_DOCUMENTO = {
  contrato: 'Cópia do contrato',
  social: 'Cópia do contrato social',
  ata: 'Ata de assembleia',
  convencao: 'Convenção do condomínio',
  procuracao: 'Procuração',
  certidao: 'Certidão',
  carta: 'Carta ou notificação',
  outra: 'Outra documentação',
} as const

export type TipoDeDocumentoDoCliente = keyof typeof TIPOS_DE_DOCUMENTO

/** Coleção `clientes_documentos`. */
export interface DocumentoDoCliente {
  id: string
  clienteId: string
  tipo: string
  /** O nome do arquivo. */
  nome: string
  arquivoUrl: string
  caminho: string
  tamanhoBytes: number
  contentType: string
  enviadoPor: string
  enviadoEm: string
  observacao: string
  arquivado: boolean
}

export const nomeDoTipoDeDocumento = (tipo: string): string =>
  Object.hasOwn(TIPOS_DE_DOCUMENTO, tipo) ? TIPOS_DE_DOCUMENTO[tipo as TipoDeDocumentoDoCliente] : 'Documento'

const MAXIMO_EM_MEGAS = 10

export interface EnvioDoDocumento {
  clienteId: string
  tipo: TipoDeDocumentoDoCliente
  arquivo: File
  observacao: string
  /** O nome de quem envia. */
  por: string
}

/** Guarda o arquivo e o registra no cliente. Falha com a frase que se mostra. */
export async function enviarDocumentoDoCliente(envio: EnvioDoDocumento): Promise<void> {
  const { clienteId, tipo, arquivo, observacao, por } = envio
  if (arquivo.size > MAXIMO_EM_MEGAS * UM_MEGA)
    throw new Error(`"${arquivo.name}" tem ${tamanhoEmTexto(arquivo.size)} — o limite é ${MAXIMO_EM_MEGAS} MB.`)
  const { path, url } = await enviarComEndereco(
    pastaDoAmbiente('clientes', clienteId, nomeComCarimbo(arquivo.name, 'documento')),
    arquivo,
    arquivo.type || tipoPelaExtensao(arquivo.name),
    'do documento',
  )
  const documento: Omit<DocumentoDoCliente, 'id'> = {
    clienteId,
    tipo,
    nome: arquivo.name,
    arquivoUrl: url,
    caminho: path,
    tamanhoBytes: arquivo.size,
    contentType: arquivo.type,
    enviadoPor: por,
    enviadoEm: new Date().toISOString(),
    observacao: observacao.trim(),
    arquivado: false,
  }
  try {
    await addItem('clientes_documentos', documento)
  } catch (erro) {
    // Sem o registro ninguém mais acharia o arquivo. Se nem isto der certo, o erro a contar continua sendo o outro.
    await apagarArquivo(referenciaDeArquivo(armazenamentoDeArquivos, path)).catch(() => {})
    throw erro
  }
}
