/*
 * Classifies the workforce against the union agreements as of today, then pairs each person's
 * result with a comparison of what the optional rules would do to their money. The classification
 * stands alone for callers that need no money; the full rows reuse it and look up record, post,
 * shift type and hours by person id. A table of labels and tones turns the reason for a
 * classification into display text.
 */
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { regrasNaData } from '../../regua/chaves'
import { comOCadastroDoDia } from '../../regua/comOCadastroDoDia'
import { type ComparacaoDoDinheiro, compararDinheiro, type MudancaNoDinheiro } from '../../regua/compararDinheiro'
import { enquadramentoPorPessoa, type LinhaDoEnquadramento } from '../../regua/enquadramentoPorPessoa'
import type { MotivoDoEnquadramento } from '../../regua/tipos'
import { type Cadastros, horasNoDia, postoDaLotacao } from '../cadastros'

/**
 * Typing this as a Record over the whole reason type makes the compiler demand a label and tone
 * whenever a reason is added.
 */
export const VEREDITOS: Readonly<Record<MotivoDoEnquadramento, { rotulo: string; tom: Tom }>> = {
  ok: { rotulo: 'Convenção do lugar', tom: 'ok' },
  acordo: { rotulo: 'Acordo da empresa', tom: 'ok' },
  excecao: { rotulo: 'Exceção manual', tom: 'info' },
  'sem-sindicato': { rotulo: 'Sem sindicato da categoria', tom: 'info' },
  ambigua: { rotulo: 'Mais de uma convenção', tom: 'atencao' },
  vencida: { rotulo: 'Convenção vencida', tom: 'grave' },
  'sem-instrumento': { rotulo: 'Sem convenção', tom: 'atencao' },
  'sem-categoria': { rotulo: 'Função sem categoria', tom: 'atencao' },
}

export interface LinhaDaPessoa extends LinhaDoEnquadramento {
  dinheiro: ComparacaoDoDinheiro
}

export function enquadrarOQuadro(cadastros: Cadastros): LinhaDoEnquadramento[] {
  const { regua, config, hoje, pessoas, empresas, postos } = comOCadastroDoDia(cadastros, cadastros.hoje)
  return enquadramentoPorPessoa({
    ...regua,
    ...regrasNaData(config, hoje),
    pessoas,
    empresas,
    data: hoje,
    funcoes: config.cargos,
    enquadramentoDeHoje: config,
    postoDaPessoa: id => postoDaLotacao(cadastros, id),
    nomesDosPostos: new Map([...postos].map(([id, { nome }]) => [id, nome])),
  })
}

export function linhasDasPessoas(cadastros: Cadastros): LinhaDaPessoa[] {
  const fichas = mapaPorId(cadastros.pessoas)
  const { hoje } = cadastros
  // Built once so that one comparer serves each row; the month is cut from the day, so
  // '2025-03-14' gives '2025-03'.
  const dinheiroDe = compararDinheiro({ ...comOCadastroDoDia(cadastros, hoje), competencia: hoje.slice(0, 7) })
  return enquadrarOQuadro(cadastros)
    .map(linha => {
      // The assertion relies on each row's id being present in cadastros.pessoas; otherwise the
      // calls below would receive undefined.
      const ficha = fichas.get(linha.id)!
      // Someone without a lotação still gets a row, with tipoJornada undefined.
      const { tipoJornada } = cadastros.lotacoes.get(linha.id) ?? {}
      const horas = horasNoDia(cadastros, ficha, hoje)
      return { ...linha, dinheiro: dinheiroDe(ficha, postoDaLotacao(cadastros, linha.id), tipoJornada, horas) }
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

/** As somas mexem também no reajuste e nas garantias. */
export const mudaAlgumTema = (mudanca: MudancaNoDinheiro | null): boolean =>
  mudanca !== null && (mudanca.muda || mudanca.mudaReajuste || mudanca.mudaGarantias)
