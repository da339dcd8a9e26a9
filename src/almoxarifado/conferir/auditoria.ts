/*
 * Holds the rules of an audit as functions that neither read nor write stored data. novaAuditoria
 * freezes the list of expected items, classificarLeitura judges each label against it,
 * anotarLeitura adds the reading, and resultadoDaAuditoria derives the counts from those two lists
 * whenever they are needed. Sessions are copied and never mutated, and the time is passed in by
 * the caller.
 */
import { compararTexto } from '@/data/texto/basico'
import { diasDesde } from '../bens/diasDoBem'
import { lugarAlmoxarifado as lugarDoBemNoAlmoxarifado } from '../bens/vocabulario'
import type { Ativo, AuditoriaDePosto, ItemEsperadoDaAuditoria, LeituraDaAuditoria, LugarDoBem } from '../tipos'

export interface LugarDaAuditoria {
  id: string
  nome: string
  clienteId: string | null
}

export interface QuemAudita {
  uid: string
  nome: string
}

/** O almoxarifado central, como um lugar que se audita. */
export const lugarAlmoxarifado: LugarDaAuditoria = { id: 'almoxarifado', nome: 'Almoxarifado', clienteId: null }

export const ehOAlmoxarifado = (lugarId: string): boolean => lugarId === lugarAlmoxarifado.id

/** O lugar como os acontecimentos de um bem o guardam. */
export const lugarParaOBem = ({ postoId, postoNome }: Pick<AuditoriaDePosto, 'postoId' | 'postoNome'>): LugarDoBem =>
  ehOAlmoxarifado(postoId) ? lugarDoBemNoAlmoxarifado : { tipo: 'posto', id: postoId, nome: postoNome }

// O que se espera achar

const postoDoBem = ({ postoBaseId, posseTipo, posseId }: Ativo): string | null =>
  postoBaseId || (posseTipo === 'posto' ? (posseId ?? null) : null)

/** Por que o bem não deve estar no lugar agora; nulo quando deve. */
function explicacaoDaAusencia({ estado, posseTipo, posseNome }: Ativo): string | null {
  // The holder is tested before the state, so an item under maintenance but held by Ana reads "com
  // Ana". An empty posseNome falls back to a general phrase.
  if (posseTipo === 'pessoa') return `com ${posseNome || 'alguém da equipe'}`
  if (estado === 'manutencao') return posseNome ? `na ${posseNome}` : 'na assistência'
  if (estado === 'extraviado') return 'já registrado como extraviado'
  return estado === 'baixado' ? 'baixado' : null
}

function esperadosDoLugar(ativos: readonly Ativo[], lugarId: string): ItemEsperadoDaAuditoria[] {
  // The almoxarifado goes by current holder and leaves out written-off items. A post goes by base
  // post first and by holder only when there is no base, so an item based at p1 and carried by Ana
  // is still expected at p1, with an explanation.
  const daqui = ehOAlmoxarifado(lugarId)
    ? (ativo: Ativo) => ativo.posseTipo === 'almoxarifado' && ativo.estado !== 'baixado'
    : (ativo: Ativo) => postoDoBem(ativo) === lugarId
  return ativos.filter(daqui).map(ativo => {
    const { id, patrimonio, categoria, marca, modelo, serie, vistoEm } = ativo
    const explicacao = explicacaoDaAusencia(ativo)
    // This is a snapshot: later changes to the asset do not alter what the audit expected.
    // presencaEsperada is false exactly when there is an explanation, and the explicacao key is
    // left out altogether when there is none.
    return {
      ativoId: id,
      patrimonio: patrimonio ?? '',
      categoria: categoria ?? '',
      marca: marca ?? '',
      modelo: modelo ?? '',
      serie: serie ?? '',
      presencaEsperada: !explicacao,
      ...(explicacao && { explicacao }),
      vistoEm: vistoEm ?? null,
    }
  })
}

/**
 * The id is left for the caller to supply. An absent person is stored as empty strings, which
 * display code has to treat as no name.
 */
export const novaAuditoria = (
  ativos: readonly Ativo[],
  { id, nome, clienteId }: LugarDaAuditoria,
  quem: Partial<QuemAudita> | null,
  abertaEm: string,
): Omit<AuditoriaDePosto, 'id'> => ({
  postoId: id,
  postoNome: nome,
  clienteId,
  abertaEm,
  abertaPorUid: quem?.uid ?? '',
  abertaPorNome: quem?.nome ?? '',
  esperados: esperadosDoLugar(ativos, id),
  leituras: [],
  fechadaEm: null,
})

// O que se lê

export function classificarLeitura(
  ativoId: string | null,
  ativos: readonly Ativo[],
  { esperados }: Pick<AuditoriaDePosto, 'esperados'>,
  quando: string,
): LeituraDaAuditoria {
  const ativo = ativoId ? ativos.find(({ id }) => id === ativoId) : undefined
  // A null id and an id that no asset has end the same way, as desconhecido with a null ativoId.
  if (!ativo) return { ativoId: null, situacao: 'desconhecido', quando }
  const leitura = { ativoId: ativo.id, patrimonio: ativo.patrimonio ?? '', quando }
  // Must come before the expected list, because a post's list includes its written-off items and
  // they would otherwise pass as confere.
  if (ativo.estado === 'baixado') return { ...leitura, situacao: 'baixado' }
  // Items with an explained absence match as well, since they are on the list too.
  if (esperados.some(item => item.ativoId === ativo.id)) return { ...leitura, situacao: 'confere' }
  return { ...leitura, situacao: 'outro-lugar', onde: ativo.posseNome || ativo.postoBaseNome || 'outro lugar' }
}

/**
 * Limits how much of an arbitrary scanned text is kept, counted after trimming.
 */
const MAIOR_CODIGO = 80
/** Uma etiqueta que ninguém conhece fica anotada pelo que diz. */
export const codigoDesconhecido = (texto: string): string => texto.trim().slice(0, MAIOR_CODIGO)

/**
 * Known assets are compared by id alone, whatever the time or outcome. Unknown labels are equal
 * only when both carry the same non-empty code, so two readings without a code are both kept.
 */
const mesmaLeitura = (a: LeituraDaAuditoria, b: LeituraDaAuditoria): boolean =>
  a.ativoId ? a.ativoId === b.ativoId : !b.ativoId && !!a.codigo && a.codigo === b.codigo

/** A auditoria com mais esta leitura, ou a mesma, se já a tinha. */
export const anotarLeitura = <A extends Pick<AuditoriaDePosto, 'leituras'>>(
  auditoria: A,
  leitura: LeituraDaAuditoria,
): A =>
  auditoria.leituras.some(feita => mesmaLeitura(feita, leitura))
    ? auditoria
    : { ...auditoria, leituras: [...auditoria.leituras, leitura] }

// O resultado

export interface ResultadoDaAuditoria {
  /**
   * conferidos and naoLidos split the items that should be present, so together they add up to
   * esperadosNoPosto. Explained items stay in comExplicacao even when their label was read.
   */
  conferidos: ItemEsperadoDaAuditoria[]
  naoLidos: ItemEsperadoDaAuditoria[]
  comExplicacao: ItemEsperadoDaAuditoria[]
  apareceram: LeituraDaAuditoria[]
  baixadosLidos: LeituraDaAuditoria[]
  desconhecidas: LeituraDaAuditoria[]
  esperadosNoPosto: number
  /** Nulo quando não se esperava nada. */
  percentual: number | null
}

export function resultadoDaAuditoria({
  esperados,
  leituras,
}: Pick<AuditoriaDePosto, 'esperados' | 'leituras'>): ResultadoDaAuditoria {
  // Unknown labels put null in this set, which matches no expected item.
  const lidos = new Set(leituras.map(({ ativoId }) => ativoId))
  const presentes = esperados.filter(({ presencaEsperada }) => presencaEsperada)
  const conferidos = presentes.filter(({ ativoId }) => lidos.has(ativoId))
  const daSituacao = (qual: LeituraDaAuditoria['situacao']) => leituras.filter(({ situacao }) => situacao === qual)
  // The percentage leaves out explained items: 1 read of 3 present gives 33. With none expected it
  // is null, which avoids dividing by zero.
  return {
    conferidos,
    naoLidos: presentes.filter(({ ativoId }) => !lidos.has(ativoId)),
    comExplicacao: esperados.filter(({ presencaEsperada }) => !presencaEsperada),
    apareceram: daSituacao('outro-lugar'),
    baixadosLidos: daSituacao('baixado'),
    desconhecidas: daSituacao('desconhecido'),
    esperadosNoPosto: presentes.length,
    percentual: presentes.length ? Math.round((conferidos.length / presentes.length) * 100) : null,
  }
}

const fraseDosQueFaltam = (n: number, emAndamento: boolean): string => {
  if (emAndamento) return n === 1 ? 'falta 1' : `faltam ${n}`
  return n === 1 ? '1 não foi encontrado' : `${n} não foram encontrados`
}

export function textoDoResultadoDaAuditoria(resultado: ResultadoDaAuditoria, emAndamento: boolean): string {
  const { conferidos, naoLidos, comExplicacao, apareceram, esperadosNoPosto } = resultado
  const explicados = comExplicacao.length
  // Returns before the other parts are built, so items that turned up from elsewhere are not
  // mentioned when none was expected.
  if (!esperadosNoPosto)
    return explicados
      ? `Nenhum item era esperado no posto agora — os ${explicados} do contrato estão com a equipe ou fora para conserto.`
      : 'Este posto não tem equipamento da empresa cadastrado.'
  const deFora = apareceram.length
  // Parts that do not apply are false and get filtered out before joining, so no stray separators
  // remain. With 1 of 3 read in an open session this begins "1 de 3 conferidos · faltam 2".
  const partes = [
    `${conferidos.length} de ${esperadosNoPosto} conferidos`,
    naoLidos.length > 0 && fraseDosQueFaltam(naoLidos.length, emAndamento),
    deFora > 0 &&
      (deFora === 1 ? '1 apareceu aqui vindo de outro lugar' : `${deFora} apareceram aqui vindos de outro lugar`),
    explicados > 0 && `${explicados} com ausência explicada`,
  ]
  return `${partes.filter(Boolean).join(' · ')}.`
}

/**
 * The order is fixed: from elsewhere, then written off, then unknown.
 */
export const inesperadosDaAuditoria = ({
  apareceram,
  baixadosLidos,
  desconhecidas,
}: ResultadoDaAuditoria): LeituraDaAuditoria[] => [...apareceram, ...baixadosLidos, ...desconhecidas]

export function descreverInesperado({ situacao, patrimonio, onde, codigo }: LeituraDaAuditoria): {
  titulo: string
  detalhe: string
} {
  if (situacao === 'outro-lugar')
    return { titulo: patrimonio || 'Bem', detalhe: `registrado em ${onde || 'outro lugar'}` }
  if (situacao === 'baixado')
    return { titulo: patrimonio || 'Bem', detalhe: 'consta como baixado e continua circulando' }
  // Reached by whatever is neither outro-lugar nor baixado; callers pass unexpected readings, so
  // in practice this is desconhecido.
  return {
    titulo: codigo ? `Etiqueta ${codigo}` : 'Etiqueta sem cadastro',
    detalhe: 'não é de nenhum bem desta empresa',
  }
}

export function faltasPorTipo({ naoLidos }: ResultadoDaAuditoria): { tipo: string; quantos: number }[] {
  const porTipo = new Map<string, number>()
  for (const { categoria } of naoLidos) {
    // Blank or whitespace-only categories are grouped under one heading.
    const tipo = categoria.trim() || 'Sem tipo'
    porTipo.set(tipo, (porTipo.get(tipo) ?? 0) + 1)
  }
  // Largest count first, with ties ordered by name so the result does not depend on reading order.
  return [...porTipo]
    .map(([tipo, quantos]) => ({ tipo, quantos }))
    .sort((a, b) => b.quantos - a.quantos || compararTexto(a.tipo, b.tipo))
}

/** "visto hoje", no fim da linha de um bem que ainda não se leu. */
export function fraseDaUltimaConferencia(vistoEm: string | null, agoraMs: number): string {
  const dias = diasDesde(vistoEm, agoraMs)
  if (dias === null) return 'nunca conferido'
  // A date slightly ahead of agoraMs could give a negative count, and <= 0 shows that as today as
  // well.
  return dias <= 0 ? 'visto hoje' : `visto pela última vez há ${dias} ${dias === 1 ? 'dia' : 'dias'}`
}

// Fechar

export function motivoParaNaoFecharAuditoria(
  { fechadaEm }: Pick<AuditoriaDePosto, 'fechadaEm'>,
  quem: Partial<QuemAudita> | null,
): string | null {
  // Returns the reason for refusing, or null when closing is allowed. A closed audit is refused
  // before identity is looked at, and both uid and name are required.
  if (fechadaEm) return 'Esta auditoria já foi fechada.'
  return quem?.uid && quem.nome
    ? null
    : 'Para fechar a auditoria é preciso estar identificado — o aparelho do posto pode ler as etiquetas, mas quem assina o resultado é uma pessoa.'
}

/**
 * Only builds the closed copy, without checking whether closing is allowed; that is what
 * motivoParaNaoFecharAuditoria answers. The new fields come after the spread, so they replace the
 * null fechadaEm of the open session.
 */
export const fecharAuditoria = <A extends object>(
  auditoria: A,
  quem: Partial<QuemAudita> | null,
  fechadaEm: string,
  observacao: string,
) => ({
  ...auditoria,
  fechadaEm,
  fechadaPorUid: quem?.uid ?? '',
  fechadaPorNome: quem?.nome ?? '',
  observacao: observacao.trim(),
})
