import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { compararTexto } from '@/data/texto/basico'
import { numero, texto, umDe } from '@/frota/regras/valores'
import { MODELOS_PRONTOS, NATUREZAS } from './modelosProntos'

export type Natureza = keyof typeof NATUREZAS

export const TIPOS_DE_CAMPO = {
  texto: 'Texto',
  numero: 'Número',
  data: 'Data',
  'sim-nao': 'Sim ou não',
  escolha: 'Escolha',
} as const

export interface CampoExtra {
  id: string
  rotulo: string
  tipo: keyof typeof TIPOS_DE_CAMPO
  obrigatorio: boolean
  opcoes: string[]
}

/** O que uma espécie de serviço pede: uma ordem nova começa por aqui. */
export interface ModeloDeOrdem {
  id: string
  nome: string
  natureza: Natureza
  escopo: string
  garantias: string
  instrucoes: string[]
  riscos: string[]
  epis: string[]
  materiais: string[]
  checklist: { texto: string; obrigatorio: boolean }[]
  sla: { respostaHoras: number; solucaoHoras: number }
  exigeFotos: boolean
  exigeAceite: boolean
  campos: CampoExtra[]
  /** Da empresa, e não do sistema. */
  proprio?: boolean
  /** As palavras do contrato e do posto que sugerem um modelo do sistema. */
  sugerirPara?: string
}

/** Coleção `ordens_servico_modelos`: o que a empresa mudou num modelo do sistema, ou um modelo dela. */
export type MudancaDeModelo = Partial<Omit<ModeloDeOrdem, 'proprio' | 'sugerirPara'>> & {
  id: string
  desativado?: boolean
}

export const CAMPOS_DO_MODELO = [
  ...(['nome', 'natureza', 'escopo', 'garantias', 'instrucoes', 'riscos', 'epis', 'materiais'] as const),
  ...(['checklist', 'sla', 'exigeFotos', 'exigeAceite', 'campos'] as const),
]

const modeloPronto = (id: string): ModeloDeOrdem | undefined => MODELOS_PRONTOS.find(modelo => modelo.id === id)
const MODELO_PADRAO = MODELOS_PRONTOS.at(-1)!

const MAIOR_TEXTO = 5_000
const cheio = (valor: unknown): valor is string => typeof valor === 'string' && valor.trim() !== ''

function lerCampoExtra(valor: unknown): CampoExtra[] {
  const { id, rotulo, tipo, obrigatorio, opcoes } = comoMapa(valor)
  if (typeof id !== 'string' || !cheio(rotulo)) return []
  return [
    {
      id,
      rotulo,
      tipo: umDe(tipo, Object.keys(TIPOS_DE_CAMPO) as CampoExtra['tipo'][], 'texto'),
      obrigatorio: obrigatorio === true,
      opcoes: comoLista(opcoes).filter(cheio),
    },
  ]
}

/** Os campos da mudança que se podem usar; o que está estragado fica como no modelo do sistema. */
export function limparModelo(mudanca: object): Partial<ModeloDeOrdem> {
  const cru = mudanca as Record<string, unknown>
  const limpo: Partial<ModeloDeOrdem> = {}
  if (cheio(cru.nome)) limpo.nome = cru.nome
  if (typeof cru.natureza === 'string' && Object.hasOwn(NATUREZAS, cru.natureza))
    limpo.natureza = cru.natureza as Natureza
  for (const campo of ['escopo', 'garantias'] as const)
    if (typeof cru[campo] === 'string') limpo[campo] = texto(cru[campo], MAIOR_TEXTO)
  for (const campo of ['instrucoes', 'riscos', 'epis', 'materiais'] as const)
    if (Array.isArray(cru[campo])) limpo[campo] = cru[campo].filter(cheio)
  if (Array.isArray(cru.checklist))
    limpo.checklist = cru.checklist.map(comoMapa).flatMap(item => {
      return cheio(item.texto) ? { texto: item.texto, obrigatorio: item.obrigatorio !== false } : []
    })
  const [respostaHoras, solucaoHoras] = [
    numero(comoMapa(cru.sla).respostaHoras) ?? 0,
    numero(comoMapa(cru.sla).solucaoHoras) ?? 0,
  ]
  if (respostaHoras > 0 && solucaoHoras > 0) limpo.sla = { respostaHoras, solucaoHoras }
  for (const campo of ['exigeFotos', 'exigeAceite'] as const)
    if (typeof cru[campo] === 'boolean') limpo[campo] = cru[campo]
  if (Array.isArray(cru.campos)) limpo.campos = cru.campos.flatMap(lerCampoExtra)
  return limpo
}

/** Os modelos que se escolhem: os do sistema com o texto da empresa por cima, e os dela. */
export function modelosDeOrdem(mudancas: readonly Partial<MudancaDeModelo>[]): ModeloDeOrdem[] {
  const porId = new Map(mudancas.flatMap(mudanca => (mudanca.id ? [[mudanca.id, mudanca] as const] : [])))
  const doSistema = MODELOS_PRONTOS.filter(({ id }) => !porId.get(id)?.desativado).map(modelo => ({
    ...modelo,
    ...limparModelo(porId.get(modelo.id) ?? {}),
  }))
  const { sugerirPara: _, ...padrao } = MODELO_PADRAO
  const daEmpresa = [...porId].flatMap(([id, mudanca]) =>
    mudanca.desativado || modeloPronto(id) ? [] : { ...padrao, ...limparModelo(mudanca), id, proprio: true },
  )
  return [...doSistema, ...daEmpresa].sort((a, b) => compararTexto(a.nome, b.nome))
}

/** Os que saíram da escolha, com o texto que tinham. */
export function modelosDesativados(mudancas: readonly Partial<MudancaDeModelo>[]): ModeloDeOrdem[] {
  const fora = mudancas.filter(({ desativado }) => desativado)
  const ids = new Set(fora.map(({ id }) => id))
  return modelosDeOrdem(fora.map(mudanca => ({ ...mudanca, desativado: false }))).filter(({ id }) => ids.has(id))
}

/** Do mais particular ao mais comum: "brigadista vigilante" é brigada. */
const ORDEM_DAS_SUGESTOES = MODELOS_PRONTOS.slice(0, -1).map(({ id }) => id)

/** O modelo que as palavras do contrato e do posto pedem. */
export function sugerirModelo(palavras: string, modelos: readonly ModeloDeOrdem[]): ModeloDeOrdem {
  const desarmada = /desarmad/i.test(palavras)
  const serve = (id: string) =>
    !(desarmada && id === 'vigilancia-armada') && new RegExp(modeloPronto(id)!.sugerirPara!, 'i').test(palavras)
  const sugerido = ORDEM_DAS_SUGESTOES.find(id => modelos.some(modelo => modelo.id === id) && serve(id))
  const escolhido = sugerido ?? MODELO_PADRAO.id
  return modelos.find(({ id }) => id === escolhido) ?? modelos[0] ?? MODELO_PADRAO
}
