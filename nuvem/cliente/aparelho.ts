/** O que o aplicativo instalado põe na página que ele mostra. O navegador comum não tem nada disto. */
export interface PonteDoAplicativo {
  /** Grava na pasta temporária do aplicativo e devolve o endereço do arquivo. */
  gravarTemporario(nome: string, base64: string): Promise<string>
  compartilhar(pedido: { titulo: string; arquivo: string }): Promise<void>
  /** Enquanto alguém ouve, o botão voltar do aparelho não faz mais nada. Devolve como parar. */
  ouvirBotaoVoltar?(ouvinte: () => void): () => void
}

declare global {
  var ponteDoAplicativo: PonteDoAplicativo | undefined
}

/** Dentro do aplicativo instalado, que se apresenta assim à página. */
export const ehAplicativoNativo = (): boolean => /\bTarvoApp\b/.test(globalThis.navigator?.userAgent ?? '')

/** Abre a folha de compartilhar do aparelho com o arquivo. */
export async function compartilharNoAparelho(nome: string, base64: string): Promise<void> {
  const ponte = globalThis.ponteDoAplicativo
  if (!ponte) throw new Error('Compartilhar não está disponível neste aparelho. Atualize o aplicativo.')
  await ponte.compartilhar({ titulo: nome, arquivo: await ponte.gravarTemporario(nome, base64) })
}

/** No navegador comum não há esse botão: quem volta é o histórico. */
export const ouvirBotaoVoltar = (ouvinte: () => void): (() => void) =>
  globalThis.ponteDoAplicativo?.ouvirBotaoVoltar?.(ouvinte) ?? (() => {})
