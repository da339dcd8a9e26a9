/*
 * Moves an INSS follow-up from a cancelled leave to the leave in force that took its place. The
 * pure function picks which stored record a given period should inherit; the async one applies
 * that choice environment by environment and person by person, with one batch of writes per
 * environment. A follow-up belongs to a period by having the same id, so moving it means saving it
 * under the new id and deleting the old one.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { agruparPor } from '@/data/empresa/agruparPor'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from '../acompanhamento'

type Periodo = Pick<PeriodoZerado, 'id' | 'inicio' | 'fim' | 'motivo' | 'canceladoEm'>

/**
 * ISO dates compare as text, so a period with no end that starts on 2024-05-01 shares a day with
 * one ending on or after that date.
 */
const SEM_FIM = '9999-12-31'

const temDiaComum = (a: Periodo, b: Periodo): boolean =>
  a.inicio <= (b.fim || SEM_FIM) && b.inicio <= (a.fim || SEM_FIM)

/**
 * O primeiro dia e o motivo de um afastamento só se corrigem cancelando-o e lançando-o de novo: o acompanhamento do cancelado é
 * do que ficou no lugar dele, se nenhum outro em vigor já o tem.
 */
export function acompanhamentoQueSegue(
  novo: Periodo,
  daPessoa: readonly Periodo[],
  guardados: readonly AfastamentoInss[],
): AfastamentoInss | undefined {
  const temSeu = ({ id }: Periodo) => guardados.some(guardado => guardado.id === id)
  if (novo.canceladoEm || !afastamentoPeloInss(novo.motivo) || temSeu(novo)) return undefined
  // A cancelled period is out of the running when an overlapping one in force already has its own
  // follow-up.
  const jaSeguiu = (cancelado: Periodo) =>
    daPessoa.some(outro => !outro.canceladoEm && temSeu(outro) && temDiaComum(outro, cancelado))
  // The latest cancellation comes first; with no candidate, cancelado is undefined and the
  // function returns undefined.
  const [cancelado] = daPessoa
    .filter(periodo => periodo.canceladoEm && temSeu(periodo) && temDiaComum(periodo, novo) && !jaSeguiu(periodo))
    .sort((a, b) => b.canceladoEm!.localeCompare(a.canceladoEm!))
  return guardados.find(({ id }) => id === cancelado?.id)
}

/** Os que ficaram num afastamento cancelado antes de seguirem sozinhos. */
export async function levarAcompanhamentosDeCancelados(banco: Banco): Promise<void> {
  for (const { id: ambiente } of await banco.buscar('orgs')) {
    const acompanhamentos = caminhoDaColecao(ambiente, COLECAO_AFASTAMENTOS_INSS)
    const lote = banco.lote()
    const porPessoa = agruparPor(
      await banco.buscar<AfastamentoInss>(acompanhamentos),
      ({ funcionarioId }) => funcionarioId,
    )
    for (const [funcionarioId, dela] of porPessoa) {
      const periodos = await banco.buscar<Periodo>(caminhoDaColecao(ambiente, 'escalas_zeradas'), {
        filtros: [['funcionarioId', '==', funcionarioId]],
      })
      // Updated in memory as records move, because the batch is only written at the end: otherwise
      // two periods could inherit the same record.
      let guardados = dela
      for (const periodo of periodos.toSorted((a, b) => a.inicio.localeCompare(b.inicio))) {
        const segue = acompanhamentoQueSegue(periodo, periodos, guardados)
        if (!segue) continue
        const { id: deAntes, ...acompanhamento } = segue
        // Comparing by identity works because segue is an element of this very list.
        guardados = guardados.map(guardado => (guardado === segue ? { ...guardado, id: periodo.id } : guardado))
        lote.gravar(`${acompanhamentos}/${periodo.id}`, acompanhamento).apagar(`${acompanhamentos}/${deAntes}`)
      }
    }
    await banco.escrever(lote)
  }
}
