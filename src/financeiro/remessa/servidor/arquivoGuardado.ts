import type { Dia } from '@/data/calendario/dias'

/** O arquivo como saiu. Leva chaves Pix: só o servidor lê a coleção. */
export interface ArquivoGuardado {
  conteudo: string
  nomeArquivo: string
  dataPagamento: Dia
  /** A empresa da conta que paga. */
  empresaId: string
  despesasIds: string[]
}

export const caminhoDoArquivo = (ambiente: string, id: string) => `orgs/${ambiente}/remessas_arquivos/${id}` as const
