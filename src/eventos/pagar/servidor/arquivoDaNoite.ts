import type { Dia } from '@/data/calendario/dias'

/** O arquivo como saiu, com o id da remessa. Leva chaves Pix: só o servidor lê a coleção. */
export interface ArquivoDaNoite {
  conteudo: string
  nomeArquivo: string
  dataPagamento: Dia
}

export const caminhoDoArquivoDaNoite = (ambiente: string, remessaId: string) =>
  `orgs/${ambiente}/eventos_remessas_arquivos/${remessaId}` as const
