/*
 * Fills in the nature of the requested rubrics, either with one code chosen for all of them or
 * with the high-confidence suggestion for each. Every rubric is judged on its own, so a refusal
 * carries its reason and the others still go through.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { comOutroConteudo } from '@/convencoes/rubricas/servidor/conteudo'
import { codigosPedidos, paraCadaRubrica } from '@/convencoes/rubricas/servidor/emLote'
import { naTabelaDaEmpresa } from '@/convencoes/rubricas/servidor/tabelaDaEmpresa'
import { validarRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { umId } from '@/data/servidor/umId'
import { sugestoesDaTabela } from '../sugestao/sugerirNatureza'

/** A sugestão é refeita aqui. Com `natRubr`, as rubricas sem natureza recebem essa, que alguém escolheu. */
export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    codigos: codigosPedidos,
    natRubr: z
      .string()
      .regex(/^\d{4}$/)
      .optional(),
  }),
  executar: ({ empresaId, codigos, natRubr: escolhida }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, async tabela => {
      // Computed once before the loop, so natures accepted in this batch do not influence the
      // suggestions of the rubrics after them.
      const sugestoes = sugestoesDaTabela(tabela.linhas)
      const { feitas, recusadas } = await paraCadaRubrica(tabela, codigos, linha => {
        const { codigo, dados, iniValid, desativada } = linha
        if (dados.natRubr || desativada) return { motivo: desativada ? 'Está desativada.' : 'Já tem natureza.' }
        const sugestao = sugestoes.get(codigo)
        // A chosen nature wins over any suggestion. Without one, a 'media' suggestion counts as
        // none.
        const natRubr = escolhida ?? (sugestao?.confianca === 'alta' ? sugestao.natRubr : null)
        if (!natRubr) return { motivo: 'Não há sugestão de confiança alta para ela.' }
        // The schema checks just for four digits; here the nature is validated together with the
        // rest of the row, and nothing is stored if that fails.
        const validada = validarRubrica({ ...dados, natRubr }, { iniValid, ideTabRubr: dados.ideTabRubr })
        if (!validada.ok) return { motivo: validada.motivos.join(' ') }
        tabela.guardar(comOutroConteudo(linha, validada.dados))
        return null
      })
      return { alteradas: feitas, recusadas }
    }),
})
