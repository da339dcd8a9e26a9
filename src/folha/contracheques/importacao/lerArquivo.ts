/*
 * Takes an uploaded file through to its receipts and a suggested payroll type. Extension and size
 * are checked before anything is read, then the sheet is parsed and, for a CSV, checked for
 * truncation. Failures don't throw; they come back as a result with a message and no receipts.
 */
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { PROGRAMA_DE_FORA } from '../../programaDeFora'
import { lerRecibos, NADA_LIDO, type PlanilhaLida } from './lerRecibos'
import { type SugestaoDeTipo, sugerirTipoDaImportacao } from './sugerirTipo'
import { terminaNoMeioDaLinha } from './textoCortado'

/**
 * A null `erro` doesn't mean there are receipts: required columns may still be listed in
 * `lido.faltam`.
 */
export interface ArquivoDeContracheques {
  nome: string
  lido: PlanilhaLida
  sugestao: SugestaoDeTipo
  erro: string | null
}

const MB = 1_048_576
const TETO_EM_MB = 25

export async function lerArquivoDeContracheques(arquivo: File): Promise<ArquivoDeContracheques> {
  const { name: nome, size } = arquivo
  const recusa = (erro: string) => ({ nome, erro, lido: NADA_LIDO, sugestao: { tipo: 'mensal' as const, porque: '' } })
  if (!/\.(xlsx?|csv)$/i.test(nome))
    return recusa(
      `Este arquivo não é planilha (.xls ou .xlsx). No ${PROGRAMA_DE_FORA}, exporte como "XLS/XLSX Dados Arquivo".`,
    )
  if (size > TETO_EM_MB * MB)
    return recusa(`O arquivo tem ${Math.round(size / MB)} MB — o teto é ${TETO_EM_MB} MB. Exporte uma empresa por vez.`)
  try {
    const { abas, linhas } = await lerPlanilha(arquivo, { cruas: true })
    if (!abas.length || !linhas.length) return recusa('A planilha está vazia.')
    const lido = lerRecibos(linhas)
    // The parsed rows don't show how the file ended, so a CSV is read again as text; other formats
    // pass an empty one.
    const texto = /\.csv$/i.test(nome) ? decodificarTexto(new Uint8Array(await arquivo.arrayBuffer())) : ''
    // With no receipts the check is skipped, so missing columns are reported as such and not as a
    // cut file.
    if (lido.recibos.length && terminaNoMeioDaLinha(texto, lido))
      return recusa('O arquivo termina no meio de uma linha — está incompleto. Exporte de novo.')
    return { nome, lido, sugestao: sugerirTipoDaImportacao(lido, nome), erro: null }
  } catch (erro) {
    const mensagem = (erro instanceof Error && erro.message) || 'formato desconhecido'
    return recusa(
      `Não consegui abrir a planilha (${mensagem}). Confira se é o arquivo exportado pelo ${PROGRAMA_DE_FORA}.`,
    )
  }
}
