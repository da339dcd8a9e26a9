/*
 * Applies a list of verba-to-code links chosen by a person, in one transaction for the company. A
 * conflict found by rubricaEmDuasVerbas rejects the whole request before the table is read. After
 * that each link stands alone: the valid ones are saved and the others come back with their
 * reason.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import type { Ator } from '@/sessao/permissoes/ator'
import { type Ligacao, rubricaEmDuasVerbas } from '../ligacoes/escolhas'
import { codigoDoSistema, recusaDaLigacao } from '../ligacoes/moverVerba'
import { nomeDaVerba, rubricaDaVerba } from '../rubricaDaEmpresa'
import { naTabelaDaEmpresa, type TabelaDaEmpresa } from './tabelaDaEmpresa'

function ligar(tabela: TabelaDaEmpresa, { verba, codigo, seAinda }: Ligacao, ator: Ator): string | null {
  const deAgora = rubricaDaVerba(tabela.linhas, verba)?.codigo ?? codigoDoSistema(verba)
  // seAinda is the code the caller expects the verba to have now. If it expects 100 and the verba
  // already goes out as 205, the link is refused rather than overwriting the newer choice.
  if (seAinda && deAgora !== seAinda)
    return `Depois disso, "${nomeDaVerba(verba)}" passou a sair com o código ${deAgora}, e fica assim.`
  // The system code is handled before the table lookup, so it is accepted even when no row carries
  // it.
  if (codigo === codigoDoSistema(verba)) {
    tabela.devolverAoSistema(verba, ator)
    return null
  }
  const linha = tabela.comOCodigo(codigo)
  const recusa = linha ? recusaDaLigacao(linha, verba) : `A rubrica ${codigo} não está na tabela da empresa.`
  if (recusa) return recusa
  tabela.moverVerba(verba, linha)
  // Recorded as a decision so that ligarSozinho receives it among the manuais.
  tabela.decidir(verba, codigo, ator)
  return null
}

/** Pedir o código com que a verba já sai é decidir mantê-lo. */
export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    ligacoes: z
      .array(
        z.object({
          verba: z.string().max(60),
          codigo: z.string().min(1).max(30),
          seAinda: z.string().max(30).optional(),
        }),
      )
      .min(1)
      .max(300),
  }),
  executar({ empresaId, ligacoes }, contexto) {
    const repetida = rubricaEmDuasVerbas(ligacoes)
    if (repetida) throw new RecusaDoEsocial(repetida)
    return naTabelaDaEmpresa(contexto, empresaId, tabela => {
      const ligadas = [] as Ligacao[]
      const recusadas = [] as (Ligacao & { motivo: string })[]
      for (const ligacao of ligacoes) {
        const motivo = ligar(tabela, ligacao, contexto.ator)
        if (motivo) recusadas.push({ ...ligacao, motivo })
        else ligadas.push(ligacao)
      }
      return { ligadas, recusadas }
    })
  },
})
