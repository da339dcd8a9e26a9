import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { gravarEmLevas } from './chamadas'

/** Uma recusa não segura as outras: o erro diz quantas foram, e por que a primeira não foi. */
export async function mudarEmLote(
  mudancas: readonly (Pick<Despesa, 'id'> & Pick<EscritaDeDespesa, 'campos'>)[],
  seFalhar: string,
): Promise<void> {
  const recusas = await gravarEmLevas(mudancas.map(({ id, campos }) => ({ op: 'mudar', id, campos }))).catch(causa => {
    throw new Error(seFalhar, { cause: causa })
  })
  if (!recusas.length) return
  const feitas = mudancas.length > 1 ? ` ${mudancas.length - recusas.length} de ${mudancas.length} gravados.` : ''
  throw new Error(`${seFalhar}${feitas} ${recusas[0]!.erro}`)
}
