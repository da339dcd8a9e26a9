/*
 * Turns a store and a path into a file reference, and carries out the file operations on that
 * reference against the server of the store's nuvem. The short operations (address, metadata,
 * delete, list) are typed JSON requests that pass through pedirComConta, while the bytes go up and
 * down on the route built by rotaDoArquivo. Both ways ask for the account token just before the
 * request goes out. An upload takes one of two transports, depending on whether the caller wants
 * to follow the bytes.
 */
import { ErroDaNuvem } from '../comum/erros'
import { type MetadadosDoArquivo, type RotasJson, rotaDoArquivo } from '../comum/rotas'
import { buscar, cabecalhoDaConta, erroDaResposta, pedir } from './http'
import { type Nuvem, nuvemAtual } from './nuvem'

export interface Armazenamento {
  readonly nuvem: Nuvem
}

/** Os arquivos do sistema desta página. */
export const armazenamentoDeArquivos: Armazenamento = {
  // A getter, so nuvemAtual() is asked at each use and not when the module loads. A reference
  // built early therefore follows whatever is current when the operation runs.
  get nuvem() {
    return nuvemAtual()
  },
}

export interface ReferenciaDeArquivo {
  readonly armazenamento: Armazenamento
  readonly caminho: string
  /** O último segmento do caminho. */
  readonly nome: string
}

/**
 * 'a/b/c.pdf' gives the name 'c.pdf'. Without a slash lastIndexOf gives -1, the slice starts at 0
 * and the whole path is the name; a path that ends in a slash gives an empty name.
 */
export const referenciaDeArquivo = (armazenamento: Armazenamento, caminho: string): ReferenciaDeArquivo => ({
  armazenamento,
  caminho,
  nome: caminho.slice(caminho.lastIndexOf('/') + 1),
})

type RotaDeArquivo = Extract<keyof RotasJson, `/api/arquivos/${string}`>

const pedirComConta = async <R extends RotaDeArquivo>(
  { nuvem }: Armazenamento,
  rota: R,
  corpo: RotasJson[R]['pede'],
): Promise<RotasJson[R]['responde']> => pedir(nuvem.endereco, rota, corpo, await nuvem.autenticacao.token())

/** O endereço que abre o arquivo sem conta: serve a imagens, quadros e links, e pode ficar guardado num registro. */
export async function urlDeDownload({ armazenamento, caminho }: ReferenciaDeArquivo): Promise<string> {
  // The answer's url is appended to the server address as it comes, so it has to begin with its
  // own slash.
  const { url } = await pedirComConta(armazenamento, '/api/arquivos/endereco', { caminho })
  return armazenamento.nuvem.endereco + url
}

/** Falha com "storage/object-not-found" quando o arquivo não existe. */
export const lerMetadadosDoArquivo = ({ armazenamento, caminho }: ReferenciaDeArquivo): Promise<MetadadosDoArquivo> =>
  pedirComConta(armazenamento, '/api/arquivos/metadados', { caminho })

export async function apagarArquivo({ armazenamento, caminho }: ReferenciaDeArquivo): Promise<void> {
  await pedirComConta(armazenamento, '/api/arquivos/apagar', { caminho })
}

/** Tudo o que está sob a pasta, em qualquer profundidade. */
export async function listarArquivos({ armazenamento, caminho }: ReferenciaDeArquivo): Promise<MetadadosDoArquivo[]> {
  return (await pedirComConta(armazenamento, '/api/arquivos/listar', { prefixo: caminho })).arquivos
}

export async function baixarBytesDoArquivo({ armazenamento, caminho }: ReferenciaDeArquivo): Promise<ArrayBuffer> {
  const { endereco, autenticacao } = armazenamento.nuvem
  const headers = cabecalhoDaConta(await autenticacao.token())
  return (await buscar(endereco + rotaDoArquivo(caminho), { headers })).arrayBuffer()
}

export interface OpcoesDoEnvio {
  /** O tipo do conteúdo; sem dizer, o do próprio arquivo. */
  contentType?: string
  /** Chamado enquanto os bytes sobem. */
  aoAndar?: (enviados: number, total: number) => void
  sinal?: AbortSignal
}

export async function guardarArquivo(
  { armazenamento, caminho }: ReferenciaDeArquivo,
  arquivo: Blob,
  { contentType = arquivo.type, aoAndar, sinal }: OpcoesDoEnvio = {},
): Promise<MetadadosDoArquivo> {
  const { endereco, autenticacao } = armazenamento.nuvem
  const url = endereco + rotaDoArquivo(caminho)
  // The default for contentType covers undefined, not an empty string: a Blob with no type arrives
  // here as '' and goes out as application/octet-stream.
  const headers = {
    ...cabecalhoDaConta(await autenticacao.token()),
    'content-type': contentType || 'application/octet-stream',
  }
  if (aoAndar && typeof XMLHttpRequest !== 'undefined') return enviarContando(url, arquivo, headers, aoAndar, sinal)
  const resposta = await buscar(url, { method: 'PUT', headers, body: arquivo, signal: sinal ?? null })
  // Without XMLHttpRequest the progress is told once, complete, after the server has answered.
  aoAndar?.(arquivo.size, arquivo.size)
  return resposta.json()
}

/** Só o pedido à moda antiga conta os bytes que sobem. */
function enviarContando(
  url: string,
  arquivo: Blob,
  cabecalhos: Record<string, string>,
  aoAndar: (enviados: number, total: number) => void,
  sinal?: AbortSignal,
): Promise<MetadadosDoArquivo> {
  return new Promise((pronto, falhou) => {
    const pedido = new XMLHttpRequest()
    pedido.open('PUT', url)
    pedido.responseType = 'json'
    for (const [nome, valor] of Object.entries(cabecalhos)) pedido.setRequestHeader(nome, valor)
    pedido.upload.onprogress = ({ loaded, total }) => aoAndar(loaded, total)
    // onload also fires for 4xx and 5xx answers, so the status is judged here. A 2xx whose body is
    // not valid JSON leaves response null and fails too.
    pedido.onload = () =>
      pedido.status >= 200 && pedido.status < 300 && pedido.response
        ? pronto(pedido.response)
        : falhou(erroDaResposta(pedido.status, pedido.response))
    pedido.onerror = () => falhou(new ErroDaNuvem('unavailable', 'A internet caiu no meio do envio. Tente de novo.'))
    // The signal's own reason goes first, so whoever interrupted the upload gets back the error
    // they gave.
    pedido.onabort = () => falhou(sinal?.reason ?? new ErroDaNuvem('cancelled', 'O envio foi interrompido.'))
    sinal?.addEventListener('abort', () => pedido.abort(), { once: true })
    pedido.send(arquivo)
  })
}
