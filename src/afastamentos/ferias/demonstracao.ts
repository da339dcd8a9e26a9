/*
 * Demo data: finds the active employee whose vacation ended most recently before today and sets
 * that ficha back to the on-vacation status. It reads employees and vacations already in the
 * collection and returns one document, or none when nobody fits.
 */
import { SITUACAO_ATIVO, SITUACAO_FERIAS } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import type { Ferias } from '../tipos'

/** A última pessoa que voltou de férias ficou com a ficha por atualizar. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['afastamentos/decimo'],
  gerar(hoje, acervo) {
    const fichas = mapaPorId(acervo<Funcionario>('funcionarios'))
    const ultima = acervo<Ferias>('ferias')
      .filter(({ fim, funcionarioId }) => {
        // A vacation whose employee is not found is dropped by the status test.
        const ficha = fichas.get(funcionarioId)
        return fim < hoje && ficha?.status === SITUACAO_ATIVO && !ficha.desligamentoEm
      })
      .sort((a, b) => compararTexto(a.fim, b.fim))
      .at(-1)
    return ultima ? [documento('funcionarios', { id: ultima.funcionarioId, status: SITUACAO_FERIAS })] : []
  },
}
