import {
  armazenamentoDeArquivos,
  guardarArquivo,
  type ReferenciaDeArquivo,
  referenciaDeArquivo,
  urlDeDownload,
} from '@nuvem/cliente/arquivos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { segurarAPagina } from '../trabalho/trabalhoEmAndamento'
import { nomeSeguroDeArquivo } from './nomes'

const ESPERA_MS = 60_000
// Um celular com sinal fraco ainda sobe 20 kB por segundo.
const BYTES_POR_MS = 20

/** Faz um passo do envio; a falha diz qual foi: "O envio do anexo demorou demais — …". */
export async function passoDoEnvio<T>(
  rotulo: string,
  esperaMs: number,
  trabalho: (sinal: AbortSignal) => Promise<T>,
): Promise<T> {
  const sinal = AbortSignal.timeout(esperaMs)
  const demorou = new Promise<never>((_, falhar) =>
    sinal.addEventListener('abort', () => falhar(sinal.reason), { once: true }),
  )
  try {
    return await Promise.race([trabalho(sinal), demorou])
  } catch (erro) {
    if (sinal.aborted)
      throw new Error(`${rotulo} demorou demais — verifique a internet e tente de novo.`, { cause: erro })
    const motivo = erro instanceof ErroDaNuvem ? erro.message : 'Tente de novo.'
    throw new Error(`${rotulo} não deu certo. ${motivo}`, { cause: erro })
  }
}

/** Põe o arquivo no caminho dado, sem deixar a página recarregar no meio. */
export async function enviarArquivo(
  caminho: string,
  arquivo: Blob,
  { contentType }: { contentType?: string },
  rotulo: string,
  esperaMs = ESPERA_MS + Math.ceil(arquivo.size / BYTES_POR_MS),
): Promise<ReferenciaDeArquivo> {
  const referencia = referenciaDeArquivo(armazenamentoDeArquivos, caminho)
  const soltar = segurarAPagina()
  try {
    await passoDoEnvio(rotulo, esperaMs, sinal =>
      guardarArquivo(referencia, arquivo, { sinal, ...(contentType ? { contentType } : {}) }),
    )
    return referencia
  } finally {
    soltar()
  }
}

export interface ArquivoEnviado {
  path: string
  url: string
}

/** Envia e lê o endereço, que é o que os registros guardam. `oQue` completa "O envio …": "do anexo", "da foto". */
export async function enviarComEndereco(
  path: string,
  arquivo: Blob,
  contentType: string,
  oQue: string,
  esperaDaLeituraMs = ESPERA_MS,
): Promise<ArquivoEnviado> {
  const referencia = await enviarArquivo(path, arquivo, { contentType }, `O envio ${oQue}`)
  return { path, url: await passoDoEnvio(`A leitura ${oQue}`, esperaDaLeituraMs, () => urlDeDownload(referencia)) }
}

export const pastaDoAmbiente = (...segmentos: string[]): string => ['orgs', lerOrgIdAtual(), ...segmentos].join('/')

/** O instante na frente separa dois envios do mesmo arquivo; as telas não o mostram. */
export const nomeComCarimbo = (nome: string, semNome: string): string =>
  `${Date.now()}-${nomeSeguroDeArquivo(nome) || semNome}`
