import { apagarArquivo, armazenamentoDeArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { agoraEmISO } from '../calendario/fuso'
import { addItem } from '../gravacao/itens'
import { enviarComEndereco, nomeComCarimbo, pastaDoAmbiente } from './enviarArquivo'
import { tipoPelaExtensao } from './nomes'
import { tamanhoEmTexto } from './tamanho'

/** Um papel na pasta de alguém: o arquivo e o que se sabe dele. */
export interface DocumentoGuardado {
  id: string
  tipo: string
  /** O nome do arquivo. */
  nome: string
  arquivoUrl: string
  /** O lugar no espaço de arquivos. */
  caminho: string
  tamanhoBytes: number
  contentType: string
  enviadoPor: string
  enviadoEm: string
  observacao: string
  /** Arquivado já não conta, mas continua guardado. */
  arquivado: boolean
  demo?: boolean
}

const MAXIMO_EM_MEGAS = 10

export interface EnvioDoDocumento {
  colecao: string
  /** Onde o arquivo fica, dentro do ambiente. */
  pasta: readonly string[]
  arquivo: File
  /** De quem é e o que é; `enviadoPor` é o nome de quem envia. */
  registro: { tipo: string; observacao: string; enviadoPor: string; [dono: string]: string }
}

/** Guarda o arquivo e o registra. Falha com a frase que se mostra, e então nem o arquivo fica. */
export async function enviarDocumento({ colecao, pasta, arquivo, registro }: EnvioDoDocumento): Promise<void> {
  const { name: nome, size: tamanhoBytes } = arquivo
  if (tamanhoBytes > MAXIMO_EM_MEGAS * UM_MEGA)
    throw new Error(`"${nome}" tem ${tamanhoEmTexto(tamanhoBytes)} — o limite é ${MAXIMO_EM_MEGAS} MB.`)
  const { path: caminho, url: arquivoUrl } = await enviarComEndereco(
    pastaDoAmbiente(...pasta, nomeComCarimbo(nome, 'documento')),
    arquivo,
    arquivo.type || tipoPelaExtensao(nome),
    'do documento',
  )
  const documento: Omit<DocumentoGuardado, 'id'> = {
    ...registro,
    nome,
    arquivoUrl,
    caminho,
    tamanhoBytes,
    contentType: arquivo.type,
    enviadoEm: agoraEmISO(),
    observacao: registro.observacao.trim(),
    arquivado: false,
  }
  try {
    await addItem(colecao, documento)
  } catch (erro) {
    // Sem o registro ninguém mais acharia o arquivo. Se nem isto der certo, o erro a contar continua sendo o outro.
    await apagarArquivo(referenciaDeArquivo(armazenamentoDeArquivos, caminho)).catch(() => {})
    throw erro
  }
}
