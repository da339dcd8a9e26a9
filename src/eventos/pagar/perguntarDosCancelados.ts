import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { arquivosCancelados, perguntaDosCancelados } from './arquivosCancelados'

export const CONFIRA_O_BANCO = 'Confira no banco o arquivo cancelado, e gere de novo.'

/** Os arquivos cancelados de que a pessoa disse que o banco não os pagou; nulo, se prefere conferir antes. */
export async function perguntarDosCancelados(presencas: readonly PresencaDeEvento[]): Promise<string[] | null> {
  const arquivos = arquivosCancelados(presencas)
  if (arquivos.length && !(await pedirConfirmacao(perguntaDosCancelados(arquivos)))) return null
  return arquivos.map(({ remessaId }) => remessaId)
}
