/*
 * Applies one manual decision to several records in sequence. A failed write is noted and the loop
 * goes on, but a refused change throws at once and leaves the earlier records written.
 */
import type { ExcecaoDaRegua, Funcionario } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { mudancaDatadaDoInstrumento } from '../../regua/excecoes'

export async function gravarExcecaoManual(
  fichas: readonly Funcionario[],
  decisao: Omit<ExcecaoDaRegua, 'em'>,
): Promise<string> {
  const falhas: string[] = []
  for (const ficha of fichas) {
    const mudanca = mudancaDatadaDoInstrumento(ficha.enquadramentoSindical, { ...decisao, em: agoraEmISO() })
    if ('erro' in mudanca) throw new Error(mudanca.erro)
    await gravarEdicao('funcionarios', ficha.id, ficha, { enquadramentoSindical: mudanca.lista }).catch(erro =>
      falhas.push(`${ficha.nome}: ${mensagemDeErro(erro, 'gravar')}`),
    )
  }
  // With 5 records and 1 failure the message starts "Gravou 4 de 5."; at most two failures are
  // spelled out.
  if (falhas.length)
    throw new Error(`Gravou ${fichas.length - falhas.length} de ${fichas.length}. ${falhas.slice(0, 2).join('; ')}`)
  return `Exceção gravada para ${fichas.length} pessoa(s).`
}
