/*
 * Sorts the people of a CSV into those who enter the agenda and those left out with a reason. Rows
 * that survive parsing are normalised, then looked up in two indexes: the agenda, and the rows
 * accepted so far. Nothing is saved here; the caller gets both lists.
 */
import type { ContatoDeAssinatura } from '../tipos'
import { type DadosDoContato, indiceDeContatos, normalizarContato, problemasDoContato } from './contato'
import { type LinhaDaPlanilha, lerPlanilhaDeContatos, type ProblemaDaPlanilha } from './planilhaDeContatos'

export interface ContatosDaPlanilha {
  entram: (DadosDoContato & { linha: number })[]
  naoEntram: ProblemaDaPlanilha[]
}

/** As outras colunas são de quem fez a planilha: uma "Grupos" não diz os grupos desta agenda. */
const contatoDaLinha = ({ nome, email, celular, cpf, empresa, cargo, observacao, obs }: LinhaDaPlanilha['valores']) =>
  normalizarContato({ nome, email, celular, cpf, empresa, cargo, observacao: observacao || obs })

/** Quem da planilha entra na agenda; de cada um dos outros, por que não. */
export function importarContatos(texto: string, agenda: readonly ContatoDeAssinatura[]): ContatosDaPlanilha {
  const { linhas, problemas } = lerPlanilhaDeContatos(texto)
  const entram: ContatosDaPlanilha['entram'] = []
  const naoEntram = [...problemas]
  const daAgenda = indiceDeContatos(agenda)
  const daPlanilha = indiceDeContatos<ContatosDaPlanilha['entram'][number]>()
  for (const { linha, valores } of linhas) {
    const contato = { ...contatoDaLinha(valores), linha }
    const defeitos = problemasDoContato(contato)
    const jaEsta = daAgenda.achar(contato)
    const repete = daPlanilha.achar(contato)
    // The first reason found wins: defects, then the agenda, then a repeated row.
    const porque =
      (defeitos.length && defeitos.join('; ')) ||
      (jaEsta && `já está na agenda como "${jaEsta.nome}"`) ||
      (repete && `repete a linha ${repete.linha} (${repete.nome})`)
    if (porque) naoEntram.push({ linha, motivo: `Linha ${linha} (${contato.nome || 'sem nome'}): ${porque}.` })
    else {
      entram.push(contato)
      // Only accepted rows enter this index, so a row that matches a rejected one is not called a
      // repeat.
      daPlanilha.juntar(contato)
    }
  }
  // A problem of the whole file has a null line, which counts as 0 and sorts first.
  return { entram, naoEntram: naoEntram.sort((a, b) => (a.linha ?? 0) - (b.linha ?? 0)) }
}
