/*
 * Finds, for a bank line, the owed daily payment outside the payroll that it settles. The owed
 * entries are indexed once, by day and by amount plus first name. The returned function goes from
 * the line to an employee, from the employee to the entries due that day, and then skips as many
 * as other bank outflows have already taken. With no match, or none left over, it answers null.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { palavras } from '@/data/texto/basico'
import { devidoNoDia } from '@/folha/pagamentos/devidoNoDia'
import { type Devido, ehPelaFolha } from '@/folha/pagamentos/lerDevidos'
import { documentoDoMemo, nomeAparece } from '../linhas/memo'
import type { LinhaPorExplicar } from './baixasDaLinha'
import type { procuradorDeSaidas } from './saidasDoBanco'

const chave = (centavos: number, palavra = '') => `${centavos}:${palavra}`

/** Quem acha a diária de um posto que se mandou pagar, e que nenhuma linha do banco levou ainda. */
export function procuradorDaDiariaDoPosto(
  devidos: readonly Devido[],
  saidas: ReturnType<typeof procuradorDeSaidas>,
): (linha: LinhaPorExplicar) => Devido | null {
  const diarias = devidos.filter(um => !ehPelaFolha(um))
  const diariasNoDia = devidoNoDia(diarias)
  const porNome = agruparPor(diarias, ({ centavos, nome }) => chave(centavos, palavras(nome)[0]))
  const peloNome = (centavos: number, memo: string) =>
    palavras(memo)
      .flatMap(palavra => porNome.get(chave(centavos, palavra)) ?? [])
      .find(({ nome }) => nomeAparece(nome, memo))?.funcionarioId

  return ({ data, valorCentavos, memo, funcionario }) => {
    if (!diarias.length) return null
    const centavos = -valorCentavos
    // Nem todo banco escreve o CPF de quem recebe.
    const funcionarioId = funcionario?.id ?? (documentoDoMemo(memo) ? null : peloNome(centavos, memo))
    const enviadas = funcionarioId ? diariasNoDia({ data, centavos, funcionarioId }) : []
    if (!enviadas.length) return null
    const peloCpf = funcionario ? saidas.paraODocumento(funcionario.cpfDigitos, centavos) : []
    // Counts the outflows that used up one of these same entries; the count is then the index of
    // the next free one. With two entries sent and one outflow found the answer is enviadas[1],
    // with two outflows it is null.
    const jaPagas = [...peloCpf, ...saidas.paraONome(enviadas[0]!.nome, centavos)].filter(
      ({ daFolha, em }) =>
        daFolha && diariasNoDia({ data: em, centavos, funcionarioId }).some(um => enviadas.includes(um)),
    )
    return enviadas[jaPagas.length] ?? null
  }
}
