/*
 * Records which other job titles count towards a posto's planned functions. comOsCargos builds the
 * changed lines as copies, and gravarCargosDoPosto applies it to the contract first and then to
 * the posto, awaiting each write.
 */
import { onde } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { funcaoNormalizada, linhaCobreFuncao } from '../jornada/funcaoDoPosto'
import type { LinhaPrevista, Posto } from '../tipos'

/** Para cada cargo, a função por que ele conta; vazia, nenhuma. */
export type FuncaoDeCadaCargo = Readonly<Record<string, string>>

const comOsCargos = (linhas: readonly LinhaPrevista[], escolhas: FuncaoDeCadaCargo): LinhaPrevista[] =>
  linhas.map(linha => {
    // With { Vigia: 'Vigilante' }, the Vigilante line gains 'Vigia' in contaTambem unless
    // linhaCobreFuncao finds it already covered. A title with an empty function matches no line.
    const novos = Object.entries(escolhas)
      .filter(([, funcao]) => funcao && funcaoNormalizada(funcao) === funcaoNormalizada(linha.funcao))
      .map(([cargo]) => cargo)
      .filter(cargo => !linhaCobreFuncao(linha, funcaoNormalizada(cargo)))
    return novos.length ? { ...linha, contaTambem: [...(linha.contaTambem ?? []), ...novos] } : linha
  })

/** Também no contrato, ou o próximo "Puxar do contrato" desfaria a escolha. Responde se ele foi gravado. */
export async function gravarCargosDoPosto(
  { id, contratoId, previstos }: Pick<Posto, 'id' | 'contratoId' | 'previstos'>,
  escolhas: FuncaoDeCadaCargo,
): Promise<boolean> {
  const [contrato] = contratoId ? await lerUmaVez('contratos', onde(CAMPO_ID, '==', contratoId)) : []
  // Without a contract, or with one that has no lines, this write is skipped and the result is
  // false, but the posto is still written. If this write throws, the posto's never starts.
  if (contrato?.funcoes?.length)
    await gravarEdicao('contratos', contrato.id, contrato, { funcoes: comOsCargos(contrato.funcoes, escolhas) })
  const comEles = { previstos: comOsCargos(previstos ?? [], escolhas), valeDesde: SEMPRE }
  await gravarEdicao('postos', id, { previstos }, comEles)
  return !!contrato?.funcoes?.length
}
