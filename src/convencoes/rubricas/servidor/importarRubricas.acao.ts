/*
 * Merges imported rubric rows into one company's table inside a single transaction.
 * compararImportacao first sorts the rows against the current table; the loop then applies each
 * one in a fixed order: content, nature suggestion, usage in the previous system and finally the
 * verba link. Each step starts from the row returned by the step before it, so no step drops what
 * an earlier one stored.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { ehMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { compararImportacao } from '../importar/compararImportacao'
import { recusaDaLigacao } from '../ligacoes/moverVerba'
import { rubricaDaVerba } from '../rubricaDaEmpresa'
import { identificadorDaTabela } from '../tabela/validarRubrica'
import { camposDaRubrica, comOutroConteudo, texto } from './conteudo'
import { naTabelaDaEmpresa } from './tabelaDaEmpresa'

const marca = z.boolean().nullable()

const linha = z.object({
  origem: texto.optional(),
  dados: camposDaRubrica,
  extra: z
    .object({
      vaiAoEsocial: marca,
      usada: marca,
      naturezaDaSugestao: texto.nullable(),
      iniValid: texto.nullable(),
      marcas: z.object({ cp: marca, irrf: marca, fgts: marca }).nullable(),
    })
    .partial()
    .optional(),
})

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    /** Sem ele, as rubricas valem deste mês em diante. */
    iniValid: z.string().refine(ehMes).optional(),
    atualizarExistentes: z.boolean().optional(),
    trazerSemNatureza: z.boolean().optional(),
    origem: z.object({ tipo: z.enum(['planilha', 'xml', 'alterdata']), arquivo: z.string().max(260) }),
    linhas: z.array(linha),
  }),
  executar: ({ empresaId, origem, linhas, iniValid = hoje().slice(0, 7), ...opcoes }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, tabela => {
      const ideTabRubr = identificadorDaTabela(tabela.empresa, tabela.linhas)
      const { erro, itens, contagem } = compararImportacao(linhas, tabela.linhas, { ...opcoes, iniValid, ideTabRubr })
      // Thrown before any row is touched, so a refused import leaves the table as it was.
      if (erro) throw new RecusaDoEsocial(erro)

      let usoAnotado = 0
      for (const { estado, codigo, dados, iniValid, extra } of itens) {
        const guardada = tabela.comOCodigo(codigo)
        // A deactivated rubric is skipped as well: importing its code again does not bring it back
        // into use.
        if (estado === 'fora' || estado === 'recusada' || guardada?.desativada) continue
        // An existing row without new dados is stored as the same object, which gravar sees as
        // unchanged. A new row starts with verba null because the link is made only at the end of
        // the loop.
        let linha = guardada
          ? tabela.guardar(dados ? comOutroConteudo(guardada, dados) : guardada)
          : tabela.criar({ iniValid, fimValid: null, dados: { ...dados!, verba: null }, origemDaLinha: origem })
        if (dados && extra?.naturezaDaSugestao === dados.natRubr)
          linha = tabela.guardar({ ...linha, naturezaDaSugestao: dados.natRubr })
        // Only an explicit true or false counts; null or missing keeps the earlier note. New rows
        // are noted too but not counted in usoAnotado.
        if (typeof extra?.usada === 'boolean' && extra.usada !== linha.usoNoSistemaAnterior?.usada) {
          linha = tabela.guardar({ ...linha, usoNoSistemaAnterior: { usada: extra.usada, arquivo: origem.arquivo } })
          if (guardada) usoAnotado++
        }
        const verba = dados?.verba
        // The import never takes a verba from a rubric that already has it. tabela.linhas reflects
        // earlier iterations, so when two rows bring the same verba the first one linked keeps it.
        if (verba && !rubricaDaVerba(tabela.linhas, verba) && !recusaDaLigacao(linha, verba))
          tabela.moverVerba(verba, linha)
      }
      return { criadas: contagem.entra, pendentes: contagem.pendente, atualizadas: contagem.atualiza, usoAnotado }
    }),
})
