import { ErroDaNuvem } from '../comum/erros'

export interface VersaoDoAplicativo {
  versao: string
  compilacao: string
}

type Parar = () => void

/** O que o aplicativo instalado põe na página que ele mostra. O navegador comum não tem nada disto. */
export interface PonteDoAplicativo {
  /** Grava na pasta temporária do aplicativo e devolve o endereço do arquivo. */
  gravarTemporario(nome: string, base64: string): Promise<string>
  compartilhar(pedido: { titulo: string; arquivo: string }): Promise<void>
  /** Enquanto alguém ouve, o botão voltar do aparelho não faz mais nada. Devolve como parar. */
  ouvirBotaoVoltar?(ouvinte: () => void): Parar
  versao?(): Promise<VersaoDoAplicativo>
}

declare global {
  var ponteDoAplicativo: PonteDoAplicativo | undefined
}

const ponte = (): PonteDoAplicativo | undefined => globalThis.ponteDoAplicativo

/** Dentro do aplicativo instalado, que se apresenta assim à página. */
export const ehAplicativoNativo = (): boolean => /\bTarvoApp\b/.test(globalThis.navigator?.userAgent ?? '')

/** Falha no navegador e nos aplicativos antigos, que não sabem a própria versão. */
export async function versaoDoAplicativo(): Promise<VersaoDoAplicativo> {
  const versao = await ponte()?.versao?.()
  if (!versao) throw new ErroDaNuvem('failed-precondition', 'Versão do aplicativo: não disponível neste aparelho.')
  return versao
}

/** Abre a folha de compartilhar do aparelho com o arquivo. */
export async function compartilharNoAparelho(nome: string, base64: string): Promise<void> {
  const aplicativo = ponte()
  if (!aplicativo) throw new Error('Compartilhar não está disponível neste aparelho. Atualize o aplicativo.')
  await aplicativo.compartilhar({ titulo: nome, arquivo: await aplicativo.gravarTemporario(nome, base64) })
}

/** No navegador comum não há esse botão: quem volta é o histórico. */
export const ouvirBotaoVoltar = (ouvinte: () => void): Parar => ponte()?.ouvirBotaoVoltar?.(ouvinte) ?? (() => {})

/** Falso onde o aparelho não vibra. */
export const vibrar = (padrao: number | number[]): boolean => globalThis.navigator?.vibrate?.(padrao) ?? false

/** O que o aparelho sabe da rede. Ligado a ela não quer dizer que o servidor responde. */
export const temRede = (): boolean => globalThis.navigator?.onLine !== false

export function ouvirRede(ouvinte: (temRede: boolean) => void): Parar {
  const avisar = () => ouvinte(temRede())
  globalThis.addEventListener('online', avisar)
  globalThis.addEventListener('offline', avisar)
  return () => {
    globalThis.removeEventListener('online', avisar)
    globalThis.removeEventListener('offline', avisar)
  }
}
