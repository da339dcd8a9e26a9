/*
 * Writes one and the same partial update to the Gestor documents that match some filters, and uses
 * it to end a sector's live charges with the reason `setor-desligado`. Ended charges stay as they
 * are, because the filter lets through only `SITUACOES_VIVAS`.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { camposDoFim, SITUACOES_VIVAS } from '../cobranca'
import type { SetorDoGestor } from '../setores'

type DoGestor = 'gestor_cobrancas' | 'gestor_relatorios'

export async function mudarTodos(
  banco: Banco,
  colecao: `orgs/${string}/${DoGestor}`,
  filtros: Filtro[],
  campos: PartesDe<DoGestor>,
): Promise<void> {
  // Each page gets its own batch, written before the next page is taken.
  for await (const pagina of banco.paginas(colecao, { filtros }, 200)) {
    const lote = banco.lote()
    for (const { id } of pagina) lote.atualizar(`${colecao}/${id}`, campos)
    await banco.escrever(lote)
  }
}

/** Um setor desligado já não tem rodada que feche as cobranças dele. */
export const fecharAsDoSetor = (banco: Banco, ambiente: string, setor: SetorDoGestor): Promise<void> =>
  mudarTodos(
    banco,
    `orgs/${ambiente}/gestor_cobrancas`,
    [
      ['setor', '==', setor],
      ['situacao', 'in', SITUACOES_VIVAS],
    ],
    camposDoFim('setor-desligado', new Date().toISOString()),
  )
