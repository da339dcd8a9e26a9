/*
 * Builds the list of expired documents from two sources: the guard documents judged by vigiaCnv
 * and the occupational exam date on each record. Both start from the people active on the given
 * day.
 */
import { type DocumentoVigiado, diasDeAvisoCnv, vigiaCnv, vigiaDoColaborador } from '@/cadastro/regularidade/vigiaCnv'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { situacaoDaValidade } from '@/cadastro/validades'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'

const NOMES: Readonly<Record<DocumentoVigiado, string>> = {
  CNV: 'carteira de vigilante (CNV)',
  Reciclagem: 'curso de atualização',
  'Curso de escolta': 'curso de escolta',
}

/** Os documentos de vigilante e os exames que já passaram da validade, de quem está na casa. */
export function documentosVencidos(funcionarios: readonly Funcionario[], hoje: Dia) {
  const ativas = funcionarios.filter(ficha => estaAtivaEm(ficha, hoje))
  const { pendencias, resumo } = vigiaCnv(
    ativas.map(ficha => vigiaDoColaborador(ficha, hoje)),
    hoje,
    diasDeAvisoCnv,
  )
  // One row per expired document, so a person can appear several times; the id joins person and
  // document to stay distinct.
  const deVigilante = pendencias.flatMap(({ id, nome, itens }) =>
    itens
      .filter(({ situacao }) => situacao === 'vencido')
      .map(({ doc }) => ({
        id: `${id} ${doc}`,
        nome,
        documento: NOMES[doc],
      })),
  )
  const exames = ativas
    .filter(({ asoValidade }) => situacaoDaValidade(asoValidade, hoje) === 'vencido')
    .map(({ id, nome }) => ({ id: `${id} ASO`, nome, documento: 'exame ocupacional (ASO)' }))
  // The sort is stable, so within one name the guard documents stay ahead of the exam. vencendo
  // comes from the guard summary alone, and pessoasSemData counts people, not documents.
  return {
    vencidos: [...deVigilante, ...exames].sort((a, b) => compararTexto(a.nome, b.nome)),
    vencendo: resumo.vencendo,
    pessoasSemData: pendencias.filter(({ itens }) => itens.some(({ situacao }) => situacao === 'sem-data')).length,
  }
}
