/*
 * Joins the question tables of the areas into one flat list, marks each question with its area,
 * and answers lookups by id or by area from that list.
 */
import { perguntasDaEmpresa } from './perguntas/daEmpresa'
import { perguntasDaOperacao } from './perguntas/daOperacao'
import { perguntasDoDp } from './perguntas/doDp'
import { perguntasDoFinanceiro } from './perguntas/doFinanceiro'
import { perguntasDoFiscal } from './perguntas/doFiscal'
import { type AreaDaImplantacao, areasDaImplantacao, type PerguntaDaArea, type PerguntaDaImplantacao } from './tipos'

/**
 * The Record type demands an entry for every area, so a new area without its table does not
 * compile.
 */
const DE_CADA_AREA: Record<AreaDaImplantacao, readonly PerguntaDaArea[]> = {
  empresas: perguntasDaEmpresa,
  fiscal: perguntasDoFiscal,
  financeiro: perguntasDoFinanceiro,
  dp: perguntasDoDp,
  operacao: perguntasDaOperacao,
}

/**
 * The order comes from areasDaImplantacao, not from the keys above. Each question is copied, so
 * the tables themselves never gain a setor.
 */
export const perguntasDaImplantacao: readonly PerguntaDaImplantacao[] = areasDaImplantacao.flatMap(({ id: setor }) =>
  DE_CADA_AREA[setor].map(pergunta => ({ ...pergunta, setor })),
)

/**
 * An unknown id gives null. The second parameter lets a caller search a list other than the full
 * one.
 */
export const perguntaPorId = (
  id: string,
  perguntas: readonly PerguntaDaImplantacao[] = perguntasDaImplantacao,
): PerguntaDaImplantacao | null => perguntas.find(pergunta => pergunta.id === id) ?? null

export const perguntasDaArea = (area: AreaDaImplantacao): PerguntaDaImplantacao[] =>
  perguntasDaImplantacao.filter(({ setor }) => setor === area)

/** Tem CPF ou dinheiro: só se abre com o código mandado por e-mail. */
export const areaProtegida = (area: AreaDaImplantacao): boolean =>
  perguntasDaArea(area).some(({ campos }) => campos.some(({ tipo }) => tipo === 'cpf' || tipo === 'dinheiro'))
