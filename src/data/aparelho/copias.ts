const DE_UMA_VERSAO = 'tarvo-'

/** O que o aparelho guarda de cada versão da página. As outras cópias, como a dos modelos do rosto, atravessam todas. */
export const copiaDaVersao = (versao: string): string => DE_UMA_VERSAO + versao

export const COPIA_DOS_MODELOS = 'modelos-do-rosto'

export const ehDeUmaVersao = (copia: string): boolean => copia.startsWith(DE_UMA_VERSAO)

/** Um proxy às vezes devolve uma página no lugar do arquivo: essa não pode ficar guardada para sempre. */
export const ehPagina = ({ headers }: Response): boolean => !!headers.get('content-type')?.includes('html')
