/*
 * Gathers for one person what the schedule calculation needs: four readings run in parallel, then
 * the posts they mention are fetched by id. `dias` must be in ascending order and not empty,
 * because its first and last items bound the shift and absence queries.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { leitorDaRaiz } from '@/data/servidor/leitorDoAmbiente'
import type { FeriadosDoAmbiente } from '../../agenda/feriadosDosPostos'
import { lerAusencias } from '../../agenda/servidor/lerAusencias'
import { lotacoesVividas } from '../../jornada/lotacoesVividas'
import type { RegistrosDaEscala } from '../diasDaEscala'

/** O que `diasDaEscala` pergunta: só os registros da própria pessoa, e os postos em que ela trabalha. */
export async function lerRegistrosDaEscala(
  banco: Banco | Transacao,
  raiz: string,
  ficha: Funcionario,
  dias: readonly Dia[],
): Promise<RegistrosDaEscala> {
  const ler = leitorDaRaiz(banco, raiz)
  const [de, ate] = [dias[0]!, dias.at(-1)!]
  const [lotacoes, turnos, ausencias, config] = await Promise.all([
    ler('escalas', ['funcionarioId', '==', ficha.id]),
    ler('turnos', ['funcionarioId', '==', ficha.id], ['data', '>=', de], ['data', '<=', ate]),
    lerAusencias(ler, { de, ate }, ficha.id),
    banco.ler<NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`),
  ])
  // Repeated posts collapse in the set, and a missing `postoId` becomes an empty array, which
  // flatMap drops.
  const seus = new Set([...lotacoesVividas(lotacoes), ...turnos].flatMap(({ postoId }) => postoId || []))
  // The posts can only be asked for after the parallel readings; with none, no query is sent.
  const postos = seus.size ? await ler('postos', [CAMPO_ID, 'in', [...seus]]) : []
  return { ficha, lotacoes, turnos, ...ausencias, postos, config, dias }
}
