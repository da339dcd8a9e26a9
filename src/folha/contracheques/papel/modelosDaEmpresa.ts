/*
 * Lets a company have its own payslip models, each one a catalogue design plus a small style. A
 * model is found by id, its style is normalised and turned partly into extra CSS and partly into
 * drawing options, and the result goes to the renderer under the base design's id. The same
 * lookups feed the choice lists, the factory model of each document type and the switch to two
 * copies per sheet.
 */
import { corSobre } from '@/data/papel/faixas'
import { ehCorDaMarca } from '@/data/ui/cor'
import type { DocumentoDePagamento, TipoDeDocumentoDePagamento } from '../documento'
import { GRUPOS_DE_MODELOS, MODELO_PADRAO, MODELOS_DE_CONTRACHEQUE, modeloDeContracheque } from './modelos'
import { renderizarContracheques } from './renderizar'

const DA_EMPRESA = 'Da empresa'

/**
 * The keys are what a style stores; familia is the CSS text, and cssDoEstilo writes a font rule
 * only when it is not empty.
 */
export const FONTES = {
  sistema: { rotulo: 'Sem serifa', familia: '' },
  serifada: { rotulo: 'Com serifa', familia: 'Georgia,"Times New Roman",serif' },
  maquina: { rotulo: 'Máquina de escrever', familia: '"Courier New",monospace' },
}

export interface EstiloDoModelo {
  /** Nula: a da empresa de cada contracheque. */
  cor: string | null
  fonte: keyof typeof FONTES
  listrado: boolean
  mostrarLogo: boolean
  mostrarCpf: boolean
  mostrarFgts: boolean
}

/** Um modelo pronto para imprimir. O do catálogo é a sua própria base, e não tem estilo. */
export interface ModeloEmUso {
  id: string
  nome: string
  /**
   * Catalogue id that is really drawn. For a catalogue model it equals id; for a company model id
   * is its own and only base is known to the renderer.
   */
  base: string
  estilo?: EstiloDoModelo
}

/**
 * With estilo mandatory, its presence is what tells a company model from a catalogue one in
 * modeloParaAsVias.
 */
export type ModeloDaEmpresa = Required<ModeloEmUso>

/**
 * Accepts partial or damaged data and returns a full style. Stripes need an exact true, while the
 * three mostrar fields stay on unless exactly false, so a missing field never hides anything:
 * listrado 'sim' becomes false and mostrarCpf 0 becomes true. Object.hasOwn keeps inherited names
 * such as toString from passing as a font.
 */
export const normalizarEstilo = (estilo?: Partial<EstiloDoModelo> | null): EstiloDoModelo => ({
  cor: ehCorDaMarca(estilo?.cor) ? estilo.cor : null,
  fonte: estilo?.fonte && Object.hasOwn(FONTES, estilo.fonte) ? estilo.fonte : 'sistema',
  listrado: estilo?.listrado === true,
  mostrarLogo: estilo?.mostrarLogo !== false,
  mostrarCpf: estilo?.mostrarCpf !== false,
  mostrarFgts: estilo?.mostrarFgts !== false,
})

/**
 * Pieces that do not apply come out as null, false or an empty text and are filtered away. CPF and
 * FGTS are absent because the drawing itself leaves them out, through options.
 */
const cssDoEstilo = ({ cor, fonte, listrado, mostrarLogo }: EstiloDoModelo): string =>
  [
    cor && `body{--cor:${cor};--sobre:${corSobre(cor)}}`,
    FONTES[fonte].familia && `body{font-family:${FONTES[fonte].familia}}`,
    listrado && 'tbody tr:nth-child(even){background:#f1f5f9}',
    !mostrarLogo && '.marca img{display:none}',
  ]
    .filter(Boolean)
    .join('\n')

/**
 * Catalogue models pass through the same normalising: without a style they show everything and add
 * no colour rule, so the first document's company colour remains.
 */
export function renderizarNoModelo(modelo: ModeloEmUso, docs: readonly DocumentoDePagamento[]): string {
  const estilo = normalizarEstilo(modelo.estilo)
  const { mostrarCpf, mostrarFgts } = estilo
  return renderizarContracheques(modelo.base, docs, { mostrarCpf, mostrarFgts, cssExtra: cssDoEstilo(estilo) })
}

export const serveAoTipo = (base: string, tipo: TipoDeDocumentoDePagamento): boolean =>
  !!modeloDeContracheque(base)?.tipos.includes(tipo)

/**
 * The catalogue is searched first, so a company model cannot take over one of its ids. A company
 * model whose base is no longer in the catalogue counts as not found.
 */
export function acharModelo(id: unknown, daEmpresa: readonly ModeloDaEmpresa[] = []): ModeloEmUso | null {
  const doCatalogo = modeloDeContracheque(id)
  if (doCatalogo) return { id: doCatalogo.id, nome: doCatalogo.nome, base: doCatalogo.id }
  return daEmpresa.find(modelo => modelo.id === id && modeloDeContracheque(modelo.base)) ?? null
}

/**
 * Gives "1. Clássico" for the catalogue and the bare name for an id outside it.
 */
export function rotuloDoModelo({ id, nome }: Pick<ModeloEmUso, 'id' | 'nome'>): string {
  const numero = modeloDeContracheque(id)?.numero
  return numero ? `${numero}. ${nome}` : nome
}

/** Para as listas de escolha: os da empresa primeiro, e depois o catálogo. */
export function modelosPorGrupo(daEmpresa: readonly ModeloDaEmpresa[]) {
  // A model with an unknown base has no formato to borrow and drops out of the list, in line with
  // acharModelo.
  const proprios = daEmpresa.flatMap(({ id, nome, base }) => {
    const formato = modeloDeContracheque(base)?.formato
    return formato ? { id, nome, formato, grupo: DA_EMPRESA } : []
  })
  const todos = [...proprios, ...MODELOS_DE_CONTRACHEQUE].map(modelo => ({ ...modelo, rotulo: rotuloDoModelo(modelo) }))
  // Groups left empty are removed, so a company without models sees no heading of its own.
  return [DA_EMPRESA, ...GRUPOS_DE_MODELOS]
    .map(grupo => ({ grupo, modelos: todos.filter(modelo => modelo.grupo === grupo) }))
    .filter(({ modelos }) => modelos.length)
}

/**
 * Types not listed here start from MODELO_PADRAO.
 */
const DE_FABRICA: Partial<Record<TipoDeDocumentoDePagamento, string>> = {
  adiantamento: 'adiantamento',
  decimo1: 'decimo',
  decimo2: 'decimo',
  ferias: 'ferias',
}

/**
 * The assertion holds only while the ids above and MODELO_PADRAO exist in CATALOGO.
 */
export const modeloDeFabrica = (tipo: TipoDeDocumentoDePagamento): ModeloEmUso =>
  acharModelo(DE_FABRICA[tipo] ?? MODELO_PADRAO)!

export const EM_DUAS_VIAS = 'duas-vias'

/** Só um desenho cabe duas vezes na folha; o estilo da empresa vai junto. */
export const modeloParaAsVias = (modelo: ModeloEmUso, vias: 1 | 2): ModeloEmUso =>
  vias === 1 ? modelo : { ...modelo, id: modelo.estilo ? modelo.id : EM_DUAS_VIAS, base: EM_DUAS_VIAS }
