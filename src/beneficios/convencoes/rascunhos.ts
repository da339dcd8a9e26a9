/*
 * Creates policy drafts from three sources: the conventions table, a read PDF or a blank form. The
 * first two share one conversion, which fills in what was read, marks unread clauses to be checked
 * and writes notes for whoever reviews the draft. Each source then adds its own provenance, first
 * history event and unique id. Only the table path also returns the changed list; the PDF and
 * blank ones return just the policy, and the caller has to add it. Everything leaves here as
 * "rascunho", and activation is a separate step.
 */
import { categoriaValida, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import type { QuemRespondeu } from '@/cadastro/parametros'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { PoliticaBeneficio, RegraBeneficio } from '../tipos'
import { TETO_LEGAL_DO_VT_PCT } from '../transporte/regraDeDesconto'
import { acharPolitica, idUnico, type Politicas, type Resultado, recusa } from './lista'
import { comEvento, DE_TODOS } from './procedencia'

export interface AlimentacaoLida {
  /**
   * Must be a positive integer. With any other value the whole meal rule is dropped, including the
   * discount and the hours.
   */
  centavosPorDia: number
  unidade?: 'plantao' | 'dia'
  clausula?: string | null
  jornadaMinimaHoras?: number | null
  valeExtraAcimaDeHoras?: number | null
  refeitorio?: RegraBeneficio['refeitorioDoTomador']
  descontoModo?: 'ate' | 'fixo'
  descontoPct?: number | null
}

/** Um registro da tabela de convenções (tem `id`) ou o que se leu de um PDF. */
export interface ConvencaoImportada extends Partial<Pick<ConvencaoDaBiblioteca, 'id' | 'tipo' | 'municipios'>> {
  categoria?: string | null
  uf?: string | null
  abrangencia?: string[]
  vigenteDe?: Dia | null
  vigenteAte?: Dia | null
  registroMediador?: string | null
  solicitacaoMediador?: string | null
  sindicatoLaboral?: string | null
  sindicatoPatronal?: string | null
  alimentacao?: AlimentacaoLida | null
  vt?: { descontoPct: number } | null
  naoLido?: string[]
}

const A_CONFERIR = 'cláusula a conferir'

/**
 * 6 hours give 360 and 7.5 give 450. Zero, negative and missing values give null, so the limit is
 * left out of the rule instead of being stored as 0.
 */
const emMinutos = (horas: number | null | undefined) => (horas && horas > 0 ? Math.round(horas * 60) : null)

function regraLida(lida: AlimentacaoLida | null | undefined): RegraBeneficio | null {
  if (!lida || !Number.isInteger(lida.centavosPorDia) || lida.centavosPorDia <= 0) return null
  const clausula = lida.clausula?.trim() || A_CONFERIR
  const minima = emMinutos(lida.jornadaMinimaHoras)
  const extra = emMinutos(lida.valeExtraAcimaDeHoras)
  // Spreading null adds nothing, so an unread limit leaves neither its field nor its clause. A
  // discount that was not read is stored as 0, and the unit is `dia` unless the text said
  // `plantao`.
  return {
    id: 'alimentacao',
    tipo: 'VR',
    nome: 'Auxílio alimentação/refeição (lido da convenção)',
    valorCentavos: lida.centavosPorDia,
    unidade: lida.unidade === 'plantao' ? 'plantao' : 'dia',
    clausula,
    ...(minima && { jornadaMinimaMin: minima, jornadaMinimaClausula: A_CONFERIR }),
    ...(extra && { valeExtraAcimaDeMin: extra, valeExtraClausula: A_CONFERIR }),
    ...(lida.refeitorio && { refeitorioDoTomador: lida.refeitorio, refeitorioClausula: A_CONFERIR }),
    desconto: {
      modo: lida.descontoModo === 'ate' ? 'ate' : 'fixo',
      percentual: Number.isFinite(lida.descontoPct) ? lida.descontoPct! : 0,
      arredondamento: 'comercial',
      clausula,
    },
  }
}

/**
 * A percentage above the legal ceiling is cut down to it, so the stored number may be lower than
 * the one in the text.
 */
export const clausulaDoVt = (pct: number, clausula: string): NonNullable<PoliticaBeneficio['vt']> => ({
  descontoPct: Math.min(pct, TETO_LEGAL_DO_VT_PCT),
  base: 'salarioBase',
  arredondamentoTeto: 'paraBaixo',
  clausula,
})

/**
 * The notes depend on what was found: a missing rule, transport discount or municipality changes
 * or adds a warning, so nobody takes an absence for a confirmed value.
 */
const notasDoRascunho = (regra: RegraBeneficio | null, temVt: boolean, municipios: readonly string[]): string[] => [
  'RASCUNHO lido automaticamente — confira cada número e cláusula no texto antes de ativar.',
  regra
    ? `O leitor leu "${regra.unidade === 'plantao' ? 'por plantão' : 'por dia'}": confira no texto se a convenção paga por PLANTÃO ou por dia, a jornada mínima, o vale extra acima de 12h, o refeitório, se o desconto é FIXO ou "até" — e escreva o número de cada cláusula.`
    : 'O leitor não achou o valor do auxílio alimentação — preencha à mão.',
  ...(temVt ? [] : ['Desconto de VT não lido — vale o dos Parâmetros DP até alguém preencher.']),
  ...(municipios.length
    ? []
    : ['Abrangência sem município: vale para o estado inteiro — confira se a base é municipal.']),
]

function rascunhoDaConvencao(lida: ConvencaoImportada): PoliticaBeneficio {
  // The presence of an id separates the two sources, and three things depend on it: where the
  // municipalities come from, whether the transport discount is used, and the recorded origin.
  const daTabela = typeof lida.id === 'string'
  const categoria = categoriaValida(lida.categoria) ? lida.categoria : 'outra'
  const registro = lida.registroMediador || lida.solicitacaoMediador || null
  const municipios = [...((daTabela ? lida.municipios : lida.abrangencia) ?? [])]
  const uf = (lida.uf ?? '').trim().toUpperCase()
  const vigenteDe = lida.vigenteDe ?? ''
  const regra = regraLida(lida.alimentacao)
  // A discount present in a table record is ignored; the draft then carries the note that it was
  // not read.
  const vt = !daTabela && Number.isFinite(lida.vt?.descontoPct) ? clausulaDoVt(lida.vt!.descontoPct, A_CONFERIR) : null
  // The id prefers the registration, then the start date, then a fixed word, with other characters
  // turned into hyphens: "RJ000000/0000" gives "rascunho-RJ000000-0000". Different conventions can
  // share it, so callers pass it through `idUnico`.
  return {
    id: `rascunho-${(registro || vigenteDe || 'convencao').replace(/[^a-z0-9]+/gi, '-')}`,
    nome: `${NOMES_DAS_CATEGORIAS[categoria]} — ${municipios[0] || uf || '?'} ${vigenteDe.slice(0, 4)} (rascunho)`,
    // Como convenção, o acordo de uma empresa valeria para todas as do grupo.
    ...(lida.tipo === 'act' && { instrumento: 'ACT', empresaIds: [] }),
    categoria,
    registro,
    uf,
    municipios,
    vigenteDe,
    vt,
    convencaoId: lida.id ?? null,
    sindicatoLaboral: lida.sindicatoLaboral ?? null,
    sindicatoPatronal: lida.sindicatoPatronal ?? null,
    vigenteAte: lida.vigenteAte || null,
    situacao: 'rascunho',
    origem: daTabela ? 'tabela' : 'pdf',
    alimentacao: regra ? [regra] : [],
    arredondamentoConfirmado: false,
    observacoes: notasDoRascunho(regra, vt !== null, municipios),
  }
}

/**
 * Adds at the end without checking the id, which must already be unique in the list.
 */
export const comORascunho = (politicas: Politicas, novo: PoliticaBeneficio, mudanca = 'criado'): Resultado => ({
  ok: true,
  politicas: [...politicas, novo],
  mudancas: [mudanca],
  idNovo: novo.id,
})

interface Pedido {
  politicas: Politicas
  quem: QuemRespondeu
}

export function criarDaTabela({ registro, politicas, quem }: Pedido & { registro: ConvencaoDaBiblioteca }): Resultado {
  const rascunho = rascunhoDaConvencao(registro)
  // Sem registro o id sai da data de início, que muitas convenções dividem.
  const repetido = rascunho.registro
    ? acharPolitica(politicas, rascunho.id)
    : politicas.find(politica => politica?.convencaoId === registro.id)
  if (repetido) return recusa('Já existe um rascunho desta convenção.')
  const detalhe = `rascunho criado da tabela de convenções (${registro.nome}) — não se aplica até alguém conferir e ativar`
  return comORascunho(politicas, {
    ...rascunho,
    id: idUnico(rascunho.id, politicas),
    procedencia: { [DE_TODOS]: { origem: 'tabela', detalhe: registro.nome, ...quem } },
    historico: comEvento({}, quem, 'criada', detalhe),
  })
}

export function rascunhoDoPdf(pedido: Pedido & { lido: ConvencaoImportada; arquivo: string }): PoliticaBeneficio {
  const { lido, arquivo, politicas, quem } = pedido
  // The id and notes are taken out to be rebuilt: the id against the current list, and the notes
  // with what the reader did not find.
  const { id, observacoes = [], ...rascunho } = rascunhoDaConvencao(lido)
  const faltou = lido.naoLido?.length ? [`O leitor não achou no PDF: ${lido.naoLido.join(', ')}.`] : []
  const detalhe = `lida do PDF "${arquivo}" por ${quem.porNome} — rascunho, não se aplica até alguém conferir e ativar`
  return {
    ...rascunho,
    id: idUnico(id, politicas),
    observacoes: [...observacoes, ...faltou],
    procedencia: { [DE_TODOS]: { origem: 'pdf', detalhe: arquivo, ...quem } },
    historico: comEvento({}, quem, 'importada', detalhe),
  }
}

/**
 * State and start are left empty for the user to fill in. The id is checked against the list, so
 * several blank drafts can coexist.
 */
export const rascunhoEmBranco = ({ politicas, quem }: Pedido): PoliticaBeneficio => ({
  id: idUnico('rascunho-manual', politicas),
  nome: 'Nova convenção (rascunho)',
  categoria: 'outra',
  uf: '',
  municipios: [],
  vigenteDe: '',
  vigenteAte: null,
  alimentacao: [],
  situacao: 'rascunho',
  origem: 'manual',
  arredondamentoConfirmado: false,
  historico: comEvento({}, quem, 'criada', 'rascunho criado à mão — não se aplica até alguém conferir e ativar'),
})
