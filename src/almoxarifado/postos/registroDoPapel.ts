/*
 * Turns a post's assets into the lines of an exit or custody paper and assembles the record to be
 * stored. For an exit, assets are sorted into groups and the groups flattened into lines; custody
 * goes straight from assets to lines. The record then adds totals and a code to the lines, while
 * the version is worked out beforehand from the papers already issued. The functions keep no
 * state, and the write rule runs the same totals, code and version again to check a new paper.
 */
import type { Dia } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { estaBaixado } from '../bens/filtrarAtivos'
import { rotulosDaPropriedade } from '../bens/vocabulario'
import type { Ativo, DestinoNoPapel, ItemDoPapel, PapelDeDesmobilizacao, PropriedadeDoBem } from '../tipos'
import { bensDoPosto, postoBaseDoBem } from './patrimonioPosto'

/**
 * The keys are what a refusal stores and the write rule accepts; removing one makes new refusals
 * with that reason fail.
 */
export const motivosSemAssinatura = {
  'recusou-assinar': 'O representante do contratante recusou-se a assinar',
  'ninguem-presente': 'Não havia representante do contratante no local',
  'sem-poderes': 'A pessoa presente declarou não ter poderes para assinar',
  outro: 'Outro motivo',
} as const

export type MotivoSemAssinatura = keyof typeof motivosSemAssinatura

/** O bem como está agora: o papel que o leva não muda mais. */
export function itemDoPapel(ativo: Ativo, destino: DestinoNoPapel): ItemDoPapel {
  const { id, patrimonio, categoria, marca, modelo, serie, imei, numeroLinha } = ativo
  const { propriedade = 'empresa', condicao, estado, posseNome, valorAquisicaoCentavos } = ativo
  // Copies values instead of pointing to the asset, so later edits to the asset leave the line
  // alone. Missing details become null, an asset without a serial falls back to its IMEI and then
  // its line number, and one without a holder is located by its owner's label.
  return {
    ativoId: id,
    patrimonio,
    categoria,
    propriedade,
    destino,
    marca: marca || null,
    modelo: modelo || null,
    serie: serie || imei || numeroLinha || null,
    condicao: condicao || null,
    estado: estado ?? null,
    onde: posseNome || rotulosDaPropriedade[propriedade] || '—',
    valorCentavos: valorAquisicaoCentavos || 0,
  }
}

export interface GruposDaDesmobilizacao {
  recolher: readonly Ativo[]
  devolverAoCliente: readonly Ativo[]
  devolverAoLocador: readonly Ativo[]
  comPessoas: readonly Ativo[]
  emTerceiros: readonly Ativo[]
}

/**
 * Key order is also the order of lines on the paper, because GRUPOS is read from it.
 */
const DESTINO_DO_GRUPO: Readonly<Record<keyof GruposDaDesmobilizacao, DestinoNoPapel>> = {
  recolher: 'recolher',
  devolverAoCliente: 'devolver-cliente',
  devolverAoLocador: 'devolver-locador',
  comPessoas: 'com-pessoas',
  emTerceiros: 'em-terceiros',
}
const GRUPOS = Object.keys(DESTINO_DO_GRUPO) as (keyof GruposDaDesmobilizacao)[]

export const itensDaDesmobilizacao = (grupos: GruposDaDesmobilizacao): ItemDoPapel[] =>
  GRUPOS.flatMap(grupo => grupos[grupo].map(ativo => itemDoPapel(ativo, DESTINO_DO_GRUPO[grupo])))

const GRUPO_DO_DONO: Readonly<Record<PropriedadeDoBem, keyof GruposDaDesmobilizacao>> = {
  empresa: 'recolher',
  cliente: 'devolverAoCliente',
  locado: 'devolverAoLocador',
}

/**
 * Repair is tested first, then possession by a person, and ownership last. A customer's radio in
 * repair therefore lands in emTerceiros, and one held by Ana in comPessoas, not among the returns
 * to the customer.
 */
function grupoDoBem({ estado, posseTipo, propriedade = 'empresa' }: Ativo): keyof GruposDaDesmobilizacao {
  if (estado === 'manutencao') return 'emTerceiros'
  return posseTipo === 'pessoa' ? 'comPessoas' : GRUPO_DO_DONO[propriedade]
}

/** Os bens de um posto que a empresa deixa. O extraviado não entra: assinar que se devolveu o que sumiu não prova nada. */
export function gruposParaSair(ativos: readonly Ativo[], postoId: string): GruposDaDesmobilizacao {
  const bens = bensDoPosto(ativos, postoId).filter(({ estado }) => estado !== 'extraviado')
  // Each asset has exactly one group, so none is listed twice.
  const doGrupo = (grupo: keyof GruposDaDesmobilizacao) => bens.filter(ativo => grupoDoBem(ativo) === grupo)
  return {
    recolher: doGrupo('recolher'),
    devolverAoCliente: doGrupo('devolverAoCliente'),
    devolverAoLocador: doGrupo('devolverAoLocador'),
    comPessoas: doGrupo('comPessoas'),
    emTerceiros: doGrupo('emTerceiros'),
  }
}

/** O que é do cliente e a empresa guarda naquele posto. */
export const itensEmCustodia = (ativos: readonly Ativo[], postoId: string): ItemDoPapel[] =>
  ativos
    .filter(ativo => ativo.propriedade === 'cliente' && !estaBaixado(ativo) && postoBaseDoBem(ativo) === postoId)
    .map(ativo => itemDoPapel(ativo, 'custodia'))

type TipoDoPapel = PapelDeDesmobilizacao['tipo']
type Emitido = Pick<PapelDeDesmobilizacao, 'postoId' | 'tipo' | 'situacao'> & { versao?: number }

/**
 * Cancelled papers don't count; refused ones do, since they were still issued.
 */
export const papeisQueValem = <P extends Emitido>(papeis: readonly P[], postoId: string, tipo: TipoDoPapel): P[] =>
  papeis.filter(papel => papel.postoId === postoId && papel.tipo === tipo && papel.situacao !== 'cancelado')

/**
 * Takes the highest valid version and not the number of papers: with 1 cancelled and 2 valid, the
 * next is 3. The leading 0 makes the first paper version 1, and a paper without a version counts
 * as 1.
 */
export const proximaVersaoDoPapel = (papeis: readonly Emitido[], postoId: string, tipo: TipoDoPapel): number =>
  Math.max(0, ...papeisQueValem(papeis, postoId, tipo).map(({ versao = 1 }) => versao)) + 1

const LETRAS_DO_CODIGO = 6

/**
 * Symbols are removed before the last six characters are taken, so they never use up a place:
 * "xy-9b" gives "CUS-00XY9B" for custody.
 */
export const codigoDoPapel = (id: string, tipo: TipoDoPapel): string =>
  `${tipo === 'custodia' ? 'CUS' : 'DES'}-${id
    .replace(/[^A-Za-z0-9]/g, '')
    .slice(-LETRAS_DO_CODIGO)
    .toUpperCase()
    .padStart(LETRAS_DO_CODIGO, '0')}`

/**
 * Amounts are in cents, split by owner. The returned keys must match the record's field names, as
 * the write rule compares them one by one.
 */
export const totaisDoPapel = (itens: readonly Pick<ItemDoPapel, 'propriedade' | 'valorCentavos'>[]) => {
  const total = (dono: PropriedadeDoBem) =>
    somaDe(itens, ({ propriedade, valorCentavos }) => (propriedade === dono ? valorCentavos : 0))
  return {
    totalItens: itens.length,
    totalEmpresaCentavos: total('empresa'),
    totalClienteCentavos: total('cliente'),
    totalLocadoCentavos: total('locado'),
  }
}

export interface EmissaoDoPapel
  extends Pick<
    PapelDeDesmobilizacao,
    'id' | 'tipo' | 'postoId' | 'postoNome' | 'clienteId' | 'clienteNome' | 'empresaId' | 'itens' | 'versao'
  > {
  substituiId?: string | null
  agoraMs: number
  porUid: string
  porNome: string
  /** Quando se combinou recolher, e por quem. */
  dataPrevista?: Dia
  responsavel?: string
}

/**
 * Expects the version already computed with proximaVersaoDoPapel; it is stored as given.
 */
export function registroDoPapel(emissao: EmissaoDoPapel): PapelDeDesmobilizacao {
  // These fields are pulled out because they are stored under other names or only when filled.
  // Totals and code are spread after the rest, so they prevail over anything the caller passed
  // under the same names.
  const { agoraMs, porUid, porNome, substituiId, dataPrevista, responsavel, ...papel } = emissao
  return {
    ...papel,
    ...totaisDoPapel(papel.itens),
    codigo: codigoDoPapel(papel.id, papel.tipo),
    baseValor: 'aquisicao',
    emitidoEm: paraISO(agoraMs),
    emitidoPorUid: porUid,
    emitidoPorNome: porNome,
    substituiId: substituiId ?? null,
    situacao: 'emitido',
    ...(dataPrevista && { dataPrevista }),
    ...(responsavel && { responsavel }),
  }
}
