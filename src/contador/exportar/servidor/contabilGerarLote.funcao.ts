/*
 * Generates the lots that bring the office up to date with a company's month. A single transaction
 * reads the earlier lots and the current book, maps categories to accounts, writes the new lots
 * with their hashes and audit notes, and settles the pending lot divergence. A missing account
 * refuses the whole request before anything is written. When nothing changed, the list of numbers
 * comes back empty.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { sha256Hex } from '@/data/texto/sha256'
import { responsaveisDaEmpresa } from '../../convidar/servidor/responsaveisDaEmpresa'
import { ehContadorAdmitido } from '../../direitos'
import { lerEmpresa } from '../../servidor/empresaDaCentral'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { umMes } from '../../servidor/umMes'
import { valoresDaEmpresa } from '../../trava/servidor/registrosDaCentral'
import { chaveDoDePara, chavesDoDePara } from '../../valores/dePara'
import { arquivoNeutroDoLote } from '../arquivoDoLote'
import { contasDoMes } from '../contasDoMes'
import type { Categorias } from '../fatosContabeis'
import { lancamentosDoMes } from '../livroDoMes'
import { lotesDoMes } from '../lotesDoMes'
import { EXPORTACOES, type LoteDeExportacao } from '../tipos'
import { resolverDivergenciaDoLote } from './divergenciaDoLote'
import { lerLivroDoMes } from './lerLivroDoMes'

function fraseDoQueFalta(semConta: string[], categorias: Categorias): string {
  // Goes from category to label through the mapping key, because `semConta` has only category ids
  // and the user needs the names shown in the chart of accounts.
  const faltam = chavesDoDePara([...categorias.values()])
    .filter(({ chave }) => semConta.some(categoria => chaveDoDePara(categoria) === chave))
    .map(({ rotulo }) => rotulo.replace(/^De-para: /, ''))
  return `Falta publicar, em Plano de contas, a conta do escritório de: ${faltam.join('; ')}.`
}

export default funcaoDaCentral({
  entrada: z.object({ empresaId: umId, competencia: umMes }),
  quem: ehContadorAdmitido,
  async executar({ empresaId, competencia }, contexto) {
    const { banco, ator } = contexto
    const { orgId, nome: geradoPorNome } = ator
    const empresa = await lerEmpresa(contexto, empresaId)
    const colecao = `orgs/${orgId}/${EXPORTACOES}` as const
    const daEmpresa: Filtro = ['empresaId', '==', empresaId]
    return banco.transacao(async t => {
      // Searches all months, since numbering runs per company: if the last lot is 7, for whatever
      // month, the next is 8. With none, it starts at 1.
      const [ultimo] = await t.buscar<LoteDeExportacao>(colecao, {
        filtros: [daEmpresa],
        limite: 1,
        ordem: [['numero', 'desc']],
      })
      // The comparison needs only this month's lots, but all of them, because what stands is found
      // by replaying them.
      const anteriores = await t.buscar<LoteDeExportacao>(colecao, {
        filtros: [daEmpresa, ['competencia', '==', competencia]],
      })
      // Must be taken before the book is read. A change that arrives during the reading then has a
      // later time, and its divergence stays open.
      const agora = new Date()
      // Pela transação: do que mudasse entre esta leitura e o primeiro lote do mês, ninguém saberia que ficou de fora.
      const livro = await lerLivroDoMes(t, orgId, empresaId, competencia)
      const { contaDe, ...contas } = contasDoMes({
        empresaId,
        competencia,
        anteriores,
        hoje: hoje(),
        valores: await valoresDaEmpresa(banco, orgId, empresaId),
        responsaveis: await responsaveisDaEmpresa(banco, orgId, empresaId),
      })
      const { semConta, ...doMes } = lancamentosDoMes(livro, contaDe)
      // Throwing inside the transaction leaves no lot behind with blank accounts.
      if (semConta.length) throw recusa(fraseDoQueFalta(semConta, livro.categorias))
      const lotes = lotesDoMes({
        ...doMes,
        ...contas,
        empresa,
        competencia,
        anteriores,
        geradoPorNome,
        primeiroNumero: (ultimo?.numero ?? 0) + 1,
        agora,
      })
      for (const { id, ...lote } of lotes) {
        // The hash covers the neutral file built from header and entries, so it can only be
        // computed once they are numbered.
        const hash = await sha256Hex(arquivoNeutroDoLote(lote.cabecalho, lote.lancamentos))
        t.criar(`${colecao}/${id}`, { ...lote, hash })
        anotarNaCentral(t, ator, {
          acao: 'gerar-lote',
          empresaId,
          alvo: `Lote nº ${lote.numero}, ${mesBr(competencia)}`,
        })
      }
      // Runs even with no new lot: the book was just found equal to what was exported, so an older
      // warning no longer applies.
      await resolverDivergenciaDoLote(t, orgId, { empresaId, competencia }, agora.toISOString())
      return { numeros: lotes.map(({ numero }) => numero), foraDoLote: doMes.foraDoLote }
    })
  },
})
