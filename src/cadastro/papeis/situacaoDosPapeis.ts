/*
 * Crosses the papers a person must have with the documents stored for them, and gives each
 * requirement one state, a next step and a place in the order of urgency. The requirements come
 * from papeisExigidos, the expiry dates from the person's record and not from the document, and
 * the totals are then taken from the sorted list.
 */
import type { DocumentoGuardado } from '@/data/arquivos/documentoGuardado'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import type { Funcionario } from '../tipos'
import { type SituacaoDaValidade, situacaoDaValidade } from '../validades'
import { type PapelExigido, papeisExigidos } from './papeisExigidos'

/** Coleção `funcionarios_documentos`: um registro por arquivo. */
export interface DocumentoDaPessoa extends DocumentoGuardado {
  funcionarioId: string
}

export type SituacaoDoPapel = 'falta-papel' | 'vencido' | 'vencendo' | 'papel-sem-data' | 'ok'

export interface EstadoDoPapel {
  exigencia: PapelExigido
  temPapel: boolean
  /**
   * Null when the paper does not expire or when the record holds no date; only the second case
   * leads to papel-sem-data.
   */
  validade: Dia | null
  situacao: SituacaoDoPapel
  oQueFazer: string
}

export interface ResumoDosPapeis {
  itens: EstadoDoPapel[]
  faltando: EstadoDoPapel[]
  vencidos: EstadoDoPapel[]
  /** De 0 a 100, só dos obrigatórios. */
  completo: number
}

const O_QUE_FAZER: Record<SituacaoDoPapel, string> = {
  'falta-papel': 'Anexar o documento.',
  vencido:
    'Renovar e anexar o documento novo. O antigo fica guardado: documento vencido continua sendo prova do período em que valeu.',
  vencendo: 'Providenciar a renovação antes de vencer.',
  'papel-sem-data':
    'O documento está guardado, mas a ficha não tem a validade — sem ela ninguém é avisado quando ele vencer. Preencha a data que está no papel.',
  ok: '',
}

const PELA_VALIDADE: Record<SituacaoDaValidade, SituacaoDoPapel> = {
  'sem-data': 'papel-sem-data',
  vencido: 'vencido',
  vencendo: 'vencendo',
  ok: 'ok',
}

/**
 * The key order of O_QUE_FAZER is the sort order of the screen, so moving a key there changes
 * which papers come first.
 */
const ORDEM = Object.keys(O_QUE_FAZER)

/** O que há, o que falta e o que venceu na pasta da pessoa, do mais urgente ao que está em dia. */
export function situacaoDosPapeis(
  ficha: Funcionario,
  documentos: readonly DocumentoDaPessoa[],
  hoje: Dia,
  diasDeAviso = 30,
): ResumoDosPapeis {
  const guardados = documentos.filter(documento => !documento.arquivado && documento.arquivoUrl)
  // The comparison is strict: with depoisDe 2025-12-05, an upload on that same day still belongs
  // to the old contract and one on 2025-12-06 counts.
  const estaGuardado = ({ tipo, depoisDe = '' }: PapelExigido) =>
    guardados.some(guardado => guardado.tipo === tipo && (!depoisDe || diaNoFuso(guardado.enviadoEm) > depoisDe)) ||
    // A declaração da Polícia Federal prova o mesmo que a carteira.
    (tipo === 'cnv' && !!ficha.cnvDeclaracaoUrl)
  const itens = papeisExigidos(ficha, hoje)
    .map((exigencia): EstadoDoPapel => {
      const { validadeCampo } = exigencia
      const temPapel = estaGuardado(exigencia)
      // The || also turns an empty string into null, so a blank date is handled like an absent
      // one.
      const validade = (validadeCampo && ficha[validadeCampo]) || null
      // A requirement without validadeCampo is in order as soon as it is stored. That is also how
      // papers of someone who left stop expiring, since papeisExigidos strips the field from them.
      const emDia = validadeCampo ? PELA_VALIDADE[situacaoDaValidade(validade, hoje, diasDeAviso)] : 'ok'
      const situacao = temPapel ? emDia : 'falta-papel'
      return { exigencia, temPapel, validade, situacao, oQueFazer: O_QUE_FAZER[situacao] }
    })
    .sort(
      (a, b) =>
        ORDEM.indexOf(a.situacao) - ORDEM.indexOf(b.situacao) ||
        Number(b.exigencia.obrigatorio) - Number(a.exigencia.obrigatorio) ||
        compararTexto(a.exigencia.rotulo, b.exigencia.rotulo),
    )
  const obrigatorios = itens.filter(({ exigencia }) => exigencia.obrigatorio)
  // Only ok counts, so a mandatory paper that is stored but about to expire, or has no date,
  // lowers the percentage as a missing one does.
  const emOrdem = obrigatorios.filter(({ situacao }) => situacao === 'ok').length
  return {
    itens,
    faltando: obrigatorios.filter(({ situacao }) => situacao === 'falta-papel'),
    vencidos: itens.filter(({ situacao }) => situacao === 'vencido'),
    completo: obrigatorios.length ? Math.round((emOrdem / obrigatorios.length) * 100) : 100,
  }
}
