import type { Dia } from '@/data/calendario/dias'
import { updateItem } from '@/data/gravacao/itens'
import { avisoDeQuemAindaCobreORenovado } from '@/escalas/agenda/cobrir/quemAindaCobre'
import type { LinhaDaFila, ResultadoDoLote } from './casarLoteDeDeclaracoes'
import { correcoesDoCadastro, type DivergenciaDaPf } from './declaracaoDaPf'
import { guardarDeclaracao } from './lerArquivo'

export interface QuemConfere {
  hoje: Dia
  nome: string
}

/**
 * Quem conferiu, quando, e os dias que a Polícia Federal corrigiu. Devolve o que dizer de quem, com a carteira renovada, volta ao lugar
 * em que outro ainda está; vazio, se não há ninguém.
 */
export async function registrarConferencia(
  linha: LinhaDaFila,
  divergencias: readonly DivergenciaDaPf[],
  { hoje, nome }: QuemConfere,
  declaracaoUrl: string,
): Promise<string> {
  const correcoes = correcoesDoCadastro(divergencias)
  await updateItem(linha.colecao, linha.id, {
    cnvConferidoEm: hoje,
    cnvConferidoPor: nome,
    ...(declaracaoUrl && { cnvDeclaracaoUrl: declaracaoUrl }),
    ...correcoes,
  })
  const vigilante = { ...linha, cargo: 'Vigilante' }
  const aviso = await avisoDeQuemAindaCobreORenovado(vigilante, { ...vigilante, ...correcoes })
  return aviso && `${linha.nome}: ${aviso}`
}

export interface LoteGravado {
  gravadas: number
  falharam: number
  /** De quem a conferência ficou sem o papel como prova, e o primeiro motivo. */
  semPapel: string[]
  motivoSemPapel: string
  /** De quem volta ao lugar em que outro ainda está. */
  aindaCobertos: string[]
}

/** Grava só as prontas, uma depois da outra; uma falha não para as outras. */
export async function gravarConferencias(
  resultados: readonly ResultadoDoLote[],
  arquivos: readonly File[],
  quem: QuemConfere,
  aoAndar: (feitas: number) => void,
): Promise<LoteGravado> {
  const lote: LoteGravado = { gravadas: 0, falharam: 0, semPapel: [], motivoSemPapel: '', aindaCobertos: [] }
  for (const [i, resultado] of resultados.entries()) {
    if (resultado.estado !== 'pronto') continue
    const { alvo, divergencias } = resultado
    let url = ''
    try {
      const arquivo = arquivos[i]
      if (!arquivo) throw new Error('o arquivo não estava mais disponível na tela')
      url = await guardarDeclaracao(alvo.id, arquivo)
    } catch (erro) {
      lote.semPapel.push(alvo.nome)
      lote.motivoSemPapel ||= (erro instanceof Error && erro.message) || 'erro no armazenamento'
    }
    try {
      const aviso = await registrarConferencia(alvo, divergencias, quem, url)
      if (aviso) lote.aindaCobertos.push(aviso)
      lote.gravadas++
    } catch {
      lote.falharam++
    }
    aoAndar(lote.gravadas + lote.falharam)
  }
  return lote
}

export const avisoDoLote = ({ gravadas, falharam }: LoteGravado): { texto: string; tipo: 'success' | 'error' } =>
  falharam
    ? { texto: `${gravadas} gravada(s), ${falharam} falharam — reanexe as que faltaram.`, tipo: 'error' }
    : { texto: `${gravadas} conferência(s) gravada(s) de uma vez.`, tipo: 'success' }

const NOMES_NO_AVISO = 5

/** Vazio quando todas as declarações ficaram guardadas. */
export function avisoDeFaltaDoPapel({ semPapel, motivoSemPapel }: LoteGravado): string {
  if (!semPapel.length) return ''
  const outros = semPapel.length - NOMES_NO_AVISO
  const nomes = semPapel.slice(0, NOMES_NO_AVISO).join(', ') + (outros > 0 ? ` e mais ${outros}` : '')
  return `A DECLARAÇÃO NÃO FICOU GUARDADA de ${semPapel.length} pessoa(s): ${nomes} (${motivoSemPapel}). A conferência foi gravada, mas sem o papel como prova — anexe de novo pela linha de cada um.`
}
