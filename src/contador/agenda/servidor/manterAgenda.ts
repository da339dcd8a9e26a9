/*
 * Rebuilds the obligations of three months for each company that has someone attending it,
 * comparing what the legal base yields now with what is stored. New ones enter as a_fazer, changed
 * ones get fresh data, and stored ones the base no longer yields are retired. Each company has its
 * own transaction, so its reads and writes stay together.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { SITUACAO_SUBSTITUIDA } from '@/data/base/agenda'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { marcaDoAmbiente } from '@/data/contador/servidor/publicados'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { quemAtende } from '../../convidar/vinculo'
import { type AcessoDoContador, VINCULOS } from '../../tipos'
import { AGENDA, type ObrigacaoDaEmpresa, obrigacoesDoMes } from '../obrigacoes'

const oQueABaseDiz = ({ nome, vencimento, meta, explicacao, observacao, fonte }: ObrigacaoDaEmpresa): string =>
  [nome, vencimento, meta, explicacao, observacao, fonte?.norma, fonte?.url].join('|')

/** O mês passado, este e o próximo, das empresas que algum contador atende. O que alguém marcou ou anexou fica. */
export async function manterAgenda(banco: Banco, orgId: string): Promise<void> {
  if (!(await marcaDoAmbiente(banco, orgId)).acesso) return
  const vinculos = await banco.buscar<AcessoDoContador>(`orgs/${orgId}/${VINCULOS}`)
  const agora = Date.now()
  const empresas = new Set(vinculos.flatMap(um => um.empresas))
  const { linhas } = await baseDoAmbiente(banco, orgId)
  const mes = hoje().slice(0, 7)
  // In January 2025 this gives 2024-12, 2025-01 and 2025-02.
  const meses = [mesAnterior(mes), mes, proximaCompetencia(mes)]
  const colecao = `orgs/${orgId}/${AGENDA}` as const
  for (const empresaId of [...empresas].filter(id => quemAtende(vinculos, id, agora).length))
    await banco.transacao(async t => {
      const guardadas = await t.buscar<ObrigacaoDaEmpresa>(colecao, {
        filtros: [
          ['empresaId', '==', empresaId],
          ['competencia', 'in', meses],
        ],
      })
      const porRever = mapaPorId(guardadas)
      for (const nova of meses.flatMap(competencia => obrigacoesDoMes(empresaId, competencia, linhas))) {
        const { id, ...dados } = nova
        const antiga = porRever.get(id)
        // Whatever is still in porRever after the loop was not produced by the base this time.
        porRever.delete(id)
        const entra = !antiga || antiga.situacao === SITUACAO_SUBSTITUIDA
        if (entra) t.mesclar(`${colecao}/${id}`, { ...dados, situacao: 'a_fazer' })
        else if (oQueABaseDiz(antiga) !== oQueABaseDiz(nova)) t.mesclar(`${colecao}/${id}`, dados)
      }
      // Obligations already marked, or with a comprovante, are kept as they are.
      for (const { id, situacao, comprovante } of porRever.values())
        if (situacao === 'a_fazer' && !comprovante) t.atualizar(`${colecao}/${id}`, { situacao: SITUACAO_SUBSTITUIDA })
    })
}
