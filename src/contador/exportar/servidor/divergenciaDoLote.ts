import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { DIVERGENCIAS, type DivergenciaDaCentral } from '../../valores/tipos'
import { EXPORTACOES, type LoteDeExportacao } from '../tipos'

interface MesDaEmpresa {
  empresaId: string
  competencia: Mes
}

const caminhoDaDivergencia = (orgId: string, { empresaId, competencia }: MesDaEmpresa) =>
  `orgs/${orgId}/${DIVERGENCIAS}/${empresaId}__${competencia}__${EXPORTACOES}` as const

/** Se o mês já saiu num lote que não leva a mudança feita em `criadaEm`. */
export const abrirDivergenciaDoLote = (
  banco: Banco,
  orgId: string,
  mes: MesDaEmpresa,
  criadaEm: string,
): Promise<void> =>
  banco.transacao(async t => {
    const caminho = caminhoDaDivergencia(orgId, mes)
    const guardada = await t.ler<DivergenciaDaCentral>(caminho)
    if (guardada && guardada.criadaEm >= criadaEm) return
    // Um lote pesa até 1 MB: com a divergência aberta, já não se lê.
    if (guardada?.situacao === 'aberta') {
      t.atualizar(caminho, { criadaEm })
      return
    }
    const { empresaId, competencia } = mes
    const [ultimo] = await t.buscar<LoteDeExportacao>(`orgs/${orgId}/${EXPORTACOES}`, {
      filtros: [
        ['empresaId', '==', empresaId],
        ['competencia', '==', competencia],
      ],
      ordem: [['numero', 'desc']],
      limite: 1,
    })
    if (!ultimo || criadaEm < ultimo.geradoEm) return
    t.gravar(caminho, {
      empresaId,
      competencia,
      colecao: EXPORTACOES,
      docId: ultimo.id,
      resumo: `O livro de ${mesBr(competencia)} mudou depois do lote nº ${ultimo.numero}: gere outro lote do mês.`,
      criadaEm,
      origem: 'depois_do_lote',
      situacao: 'aberta',
    } satisfies Omit<DivergenciaDaCentral, 'id'>)
  })

/** `lidoEm` é de antes de se ler o livro: a mudança que chegou depois continua por exportar. */
export async function resolverDivergenciaDoLote(
  t: Transacao,
  orgId: string,
  mes: MesDaEmpresa,
  lidoEm: string,
): Promise<void> {
  const caminho = caminhoDaDivergencia(orgId, mes)
  const guardada = await t.ler<DivergenciaDaCentral>(caminho)
  if (guardada?.situacao === 'aberta' && guardada.criadaEm < lidoEm) t.atualizar(caminho, { situacao: 'resolvida' })
}
