/*
 * Removes rubrics from the company's table, with a separate verdict for each code. Closings and
 * usage are read before the loop. Each row must then pass three checks in order: its standing with
 * the government and its verba, the codes of closed payrolls, and the launches that still use it.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { codigosDasVerbas } from '@/folha/contracheques/codigosDasVerbas'
import { COLECAO_DECIMOS_FECHADOS, type DecimoFechado } from '@/folha/decimo/decimoFechado'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { podeDesativarLinha } from '../podeDesativarLinha'
import { podeTirarRubrica } from '../tabela/situacaoDaRubrica'
import { codigosPedidos, paraCadaRubrica } from './emLote'
import { lerUsos } from './lerUsos'
import { naTabelaDaEmpresa, type TabelaDaEmpresa } from './tabelaDaEmpresa'

/** O contracheque de um fechamento não guarda os códigos: eles saem da tabela, como estava na hora de fechar. */
async function codigosJaFechados({ t, colecao, empresa, linhas }: TabelaDaEmpresa): Promise<Set<string>> {
  const [folhas, decimos] = await Promise.all([
    t.buscar<CabecalhoDaFolha>(colecao(FOLHA_COM_LINHAS.colecao)),
    t.buscar<DecimoFechado>(colecao(COLECAO_DECIMOS_FECHADOS)),
  ])
  // A closed thirteenth salary has a year but no month, so it is placed in December: 2025 becomes
  // 2025-12.
  const fechamentos = [...folhas, ...decimos.map(decimo => ({ ...decimo, competencia: `${decimo.ano}-12` }))]
  // A closing without empresaId counts for this company too. linhas was taken before the batch
  // began, so the codes come from the table with no row removed yet.
  return new Set(
    fechamentos
      .filter(({ empresaId }) => !empresaId || empresaId === empresa.id)
      .flatMap(({ competencia, fechadaEm }) => [
        ...codigosDasVerbas(linhas, empresa.id, competencia, fechadaEm).values(),
      ]),
  )
}

const JA_FECHADA = {
  motivo: 'Os contracheques de uma folha já fechada saem com este código, e ficariam sem ele.',
  oQueFazer: 'Se ela não serve mais, desative-a.',
}

export default acaoDoEsocial({
  entrada: z.object({ empresaId: umId, codigos: codigosPedidos }),
  executar: ({ empresaId, codigos }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, async tabela => {
      const jaFechados = await codigosJaFechados(tabela)
      const usosDe = await lerUsos(tabela, contexto.ator.orgId, codigos)
      const { feitas, recusadas } = await paraCadaRubrica(tabela, codigos, (linha, eventos) => {
        const { motivo } = podeTirarRubrica(linha, eventos)
        if (motivo) return { motivo }
        if (jaFechados.has(linha.codigo)) return JA_FECHADA
        // O que já se lançou com ela iria ao governo com um código que a tabela não tem. A ligada por engano a uma verba sai.
        const { desativada: _, ...ativa } = linha
        // The row is judged as if active, so being deactivated already does not affect the answer.
        // The events go in empty because podeTirarRubrica has already examined them.
        const emUso = podeDesativarLinha(ativa, [], { ...usosDe(linha), verbaAte: null })
        if (!emUso.pode) return emUso
        tabela.tirar(linha)
        return null
      })
      return { tiradas: feitas, recusadas }
    }),
})
